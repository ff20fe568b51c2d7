import { Color, InstancedMesh, type Material, Matrix4, Sphere, Vector3 } from 'three';
import type { Point3 } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { CUBE_MAX_FLOORS } from '../../game/cube/record';
import { blueprintFor, castleRow, countForTop, SHAPE } from './blueprint';
import { CUBE_SIZE, recolorCube } from './kit';
import type { CubeTower, Ground, TowerBlueprint } from './types';
import type { CubeRealmView } from './view';

/** A tower as it stands: one mesh that holds every cube it can ever have, and draws those that have been laid. */

const DOOR = 0x4a3020;
const LINTEL = 0xc8a040;
/** Fallen cubes that are told of, at the least; the others only vanish. */
const FALLEN = 24;

/** Tells whether a cube belongs to the door, which looks at the middle of the island. */
function doorOf({ shape, width, x, y, z }: TowerBlueprint, cx: number, cz: number): (i: number) => boolean {
  if (shape === SHAPE.spiral) return () => false;
  const castle = shape === SHAPE.castle;
  const angle = Math.atan2(-cz, -cx);
  const onX = Math.abs(Math.cos(angle)) >= Math.abs(Math.sin(angle));
  const sign = (onX ? Math.cos(angle) : Math.sin(angle)) < 0 ? -1 : 1;
  const face = (sign * ((castle ? castleRow(0).width : width) - 1)) / 2;
  const [out, cross] = onX ? [x, z] : [z, x];
  const half = castle ? 1 : 0;
  return (i) => out[i] === face && (y[i] ?? 0) <= 2 && Math.abs(cross[i] ?? 0) <= half;
}

export const LOOM = 1.4;
/** From afar a tower is drawn larger than it is, or nobody would find it; at night its lit windows show it. */
export const loom = ({ cam, light }: Pick<CubeRealmView, 'cam' | 'light'>): number =>
  1 + LOOM * clamp((cam.dist - 80) / 80, 0, 1) * (1 - light.dark);

/** Raises nothing yet: all cubes are in their places, and none is shown. */
export function raiseTower(
  { look: { box }, shadows }: Pick<Ground, 'look' | 'shadows'>,
  material: Material,
  shape: number,
  x: number,
  z: number,
  look: string | undefined,
): CubeTower {
  const blueprint = blueprintFor(shape);
  const mesh = new InstancedMesh(box, material, blueprint.count);
  const at = (i: number): Point3 => {
    const k = Math.min(blueprint.count - 1, Math.max(0, i));
    return [
      x + (blueprint.x[k] ?? 0) * CUBE_SIZE,
      ((blueprint.y[k] ?? 0) + 0.5) * CUBE_SIZE,
      z + (blueprint.z[k] ?? 0) * CUBE_SIZE,
    ];
  };
  const isDoor = doorOf(blueprint, x, z);
  const matrix = new Matrix4().makeScale(CUBE_SIZE, CUBE_SIZE, CUBE_SIZE);
  const tone = new Color();
  for (let i = 0; i < blueprint.count; i++) {
    mesh.setMatrixAt(i, matrix.setPosition(...at(i)));
    const door = (blueprint.y[i] ?? 0) < 2 ? DOOR : LINTEL;
    mesh.setColorAt(i, tone.setHex(isDoor(i) ? door : recolorCube(blueprint.colors[i] ?? 0, look, i)));
  }
  mesh.count = 0;
  mesh.castShadow = shadows;
  mesh.receiveShadow = shadows;
  const middle = ((CUBE_MAX_FLOORS + 4) * CUBE_SIZE) / 2;
  mesh.boundingSphere = new Sphere(new Vector3(x, middle, z), middle + (blueprint.width + 4) * CUBE_SIZE);

  const tower: CubeTower = {
    x,
    z,
    blueprint,
    mesh,
    at,
    shown: -1,
    half: (blueprint.width / 2) * CUBE_SIZE,
    setCount(wanted) {
      const count = Math.min(blueprint.count, Math.max(0, Math.floor(wanted)));
      const fallen: Point3[] = [];
      const step = Math.max(1, Math.floor((tower.shown - count) / FALLEN));
      for (let i = count; i < tower.shown; i += step) fallen.push(at(i));
      tower.shown = count;
      mesh.count = count;
      return fallen;
    },
    setTop: (top) => tower.setCount(countForTop(blueprint, top)),
  };
  return tower;
}
