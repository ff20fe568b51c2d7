import type { InstancedMesh } from 'three';
import type { DebrisCube, Ground } from './types';
import type { CubeRealmView } from './view';
import { instances } from './viewkit';

/** Small cubes that fly about and fall: all of them share one list, in which the newest push out the oldest. */

export class Rubble {
  readonly cubes: DebrisCube[] = [];
  readonly mesh: InstancedMesh;

  constructor({ scene, look }: Ground) {
    this.mesh = instances(look.box, look.cubes, MOST);
    scene.add(this.mesh);
  }
}

const MOST = 340;
const rand = Math.random;

export function addRubble(view: CubeRealmView, cube: DebrisCube): void {
  if (view.rubble.cubes.length >= MOST) view.rubble.cubes.shift();
  view.rubble.cubes.push(cube);
}

/** Throws cubes out from a point. */
export function burstCubes(
  view: CubeRealmView,
  x: number,
  y: number,
  z: number,
  count: number,
  colors: readonly number[],
  speed: number,
  up: number,
): void {
  for (let i = 0; i < count; i++) {
    const a = 2 * Math.PI * rand();
    const [cos, sin] = [Math.cos(a), Math.sin(a)];
    const v = speed * (0.4 + 0.8 * rand());
    addRubble(view, {
      x: x + 0.6 * cos,
      y,
      z: z + 0.6 * sin,
      vx: v * cos,
      vy: up * (0.5 + 0.7 * rand()),
      vz: v * sin,
      turn: 6 * rand(),
      life: 1.6 + rand(),
      color: colors[i % colors.length] ?? 0xffffff,
    });
  }
}
