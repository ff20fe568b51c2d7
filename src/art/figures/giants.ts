import { type BufferGeometry, Group, type Material, Mesh, MeshBasicMaterial, type Object3D } from 'three';
import { GUARDIAN_LOOK, keepModel } from '../models/bosses/keepmodels';
import { topOf } from '../models/kit';
import { colossusGeometry } from '../models/mech/colossus';
import { RigBossFigure } from './rigboss';
import { RigFigure } from './rigfigure';

/** The largest figures of the battles: keep guardians, gates and stones, walking bosses, and merged machines. */

const glowMat = new MeshBasicMaterial({ vertexColors: true });
/** Room above a thing for its bar of health. */
const BAR_ROOM = 0.35;

/** What a keep sends or guards, by its key; nothing for a key that no keep knows. */
export function keepFigure(key: string, material: Material): Object3D | null {
  const geometry = keepModel(key);
  if (!geometry) return null;
  const look = GUARDIAN_LOOK[key];
  if (look) return new RigBossFigure(geometry, look);
  const thing = new Mesh(geometry, material);
  thing.castShadow = true;
  thing.userData.barY = topOf(geometry) + BAR_ROOM;
  return thing;
}

export function colossusFigure(mark: number, material: Material, shadow: boolean): Object3D {
  const [body, glow] = colossusGeometry(mark);
  const giant = new Group();
  const hull = new Mesh(body, material);
  hull.castShadow = shadow;
  giant.add(hull, new Mesh(glow, glowMat));
  giant.userData.barY = topOf(body) + BAR_ROOM;
  giant.userData.rad = 1.8;
  return giant;
}

export const rigFigure = (geometry: BufferGeometry, scale: number, lift: number, color: number): Object3D =>
  new RigFigure(geometry, scale, lift, color);
