import { Color, DoubleSide, DynamicDrawUsage, InstancedMesh, MeshBasicMaterial, Object3D, RingGeometry } from 'three';
import { commitInstances } from '../../art/combat/kit';
import type { CityView } from '../city';
import type { MonsterFigure } from '../types';

/** Rings on the ground under the elite and under those who attack, all drawn at once. */

const MOST = 96;
const TINTS = { elite: new Color(0xc070ff), fury: new Color(0xff5030) } as const;

function makeRings(): InstancedMesh {
  // Six strokes, so that its turning shows.
  const stroke = new RingGeometry(0.82, 1, 6, 1).rotateX(-Math.PI / 2);
  const glow = new MeshBasicMaterial({ opacity: 0.72, transparent: true, depthWrite: false, side: DoubleSide });
  const rings = new InstancedMesh(stroke, glow, MOST);
  rings.instanceMatrix.setUsage(DynamicDrawUsage);
  rings.frustumCulled = false;
  rings.renderOrder = 2;
  return rings;
}

const spot = new Object3D();

function lay(rings: InstancedMesh, n: number, { who, ring, x, z, sc }: MonsterFigure, time: number): void {
  const turn = time + who.id;
  spot.position.set(x, 0.06, z);
  spot.scale.setScalar(1.25 * sc * (1 + 0.06 * Math.sin(3 * turn)));
  spot.rotation.y = 0.6 * turn;
  spot.updateMatrix();
  rings.setMatrixAt(n, spot.matrix);
  rings.setColorAt(n, TINTS[ring ?? 'fury']);
}

/** Each frame, once all figures stand where they belong. */
export function drawRings(view: CityView): void {
  const { beasts, scene, time, drawing } = view;
  let n = 0;
  for (const figure of beasts.shown) {
    if (!figure.ring || n === MOST) continue;
    if (!beasts.rings) {
      beasts.rings = makeRings();
      scene.add(beasts.rings);
    }
    lay(beasts.rings, n++, figure, time);
  }
  const { rings } = beasts;
  if (!rings) return;
  if (n !== rings.count) drawing.dirty = true;
  commitInstances(rings, n);
}
