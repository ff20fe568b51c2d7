/*
 * Lays out the heaps of wood and ore beside each tower and moves cubes in an arc from the wood
 * heap to their places in the tower. Both parts find heap positions through the same slot
 * function, so a flight starts where the heap stands. Heaps are rewritten as a whole from the
 * towers' counts, while flights are worked out afresh from the plan and the second of the phase,
 * with no state kept between frames.
 */
import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import type { Point3 } from '../../art/models/kit';
import { clamp, ease } from '../../core/math';
import { CUBE_SIZE, cubeHash, MATERIAL_COLORS, shade } from './kit';
import { PHASE_SECONDS } from './marks';
import { countUpTo } from './plan';
import type { TowerView } from './types';
import type { CubeRealmView } from './view';
import { commit, putBox } from './viewkit';

/** Each tower's piles of wood and ore, and the cubes that fly from them to their places. */

/** Cubes that a pile shows at the most, in layers of three by three. */
export const PILE_CUBES = 36;
const LAYER = 9;
const EDGE = 0.47;

export const FLIGHT_SECONDS = 0.9;
export const FLYING_CUBES = 24;

/** The place of a pile's cube; 0 is the wood, 1 the ore. */
export function pileSlot({ piles }: Pick<TowerView, 'piles'>, ore: number, n: number): Point3 {
  const [x, y, z] = piles[ore === 1 ? 1 : 0];
  // Past the last slot, everything sits on slot 35. Slot 14 is in layer 1 with s = 5: one cube
  // towards +x, none along z, and its centre 1.5 cubes up.
  const i = clamp(n, 0, PILE_CUBES - 1);
  const s = i % LAYER;
  return [
    x + ((s % 3) - 1) * CUBE_SIZE,
    y + (Math.floor(i / LAYER) + 0.5) * CUBE_SIZE,
    z + (Math.floor(s / 3) - 1) * CUBE_SIZE,
  ];
}

export function layPiles(view: CubeRealmView): void {
  view.site.pilesStale = false;
  let slot = 0;
  for (const tower of view.towers) {
    for (const [ore, count] of [tower.wood, tower.ore].entries()) {
      const color = MATERIAL_COLORS[ore === 1 ? (tower.plan?.material ?? 1) : 0] ?? MATERIAL_COLORS[0];
      for (let n = 0; n < Math.min(PILE_CUBES, count); n++) {
        const [x, y, z] = pileSlot(tower, ore, n);
        const tone = shade(color, 0.84 + 0.24 * cubeHash(tower.id * 97 + n, ore + 3));
        putBox(view.site.piles, slot++, x, y, z, EDGE, EDGE, EDGE, tone);
      }
    }
  }
  commit(view.site.piles, slot);
}

const matrix = new Matrix4();
const place = new Vector3();
const turned = new Quaternion();
const euler = new Euler();
const size = new Vector3(CUBE_SIZE, CUBE_SIZE, CUBE_SIZE);
const tone = new Color();
const end = new Color();

/** Cubes in the air at a moment of the phase. */
export function stepFlying({ towers, site: { flying } }: CubeRealmView, s: number): void {
  let slot = 0;
  for (const tower of towers) {
    const { plan, result, cubes } = tower;
    if (!plan || !result || result.lost > 0 || plan.laid.length === 0) continue;
    // The plan's times rise, so the cubes in the air are one unbroken run. At second 100, those
    // launched after 99.1 and up to 100 are flying.
    const landed = countUpTo(plan.laid, (s - FLIGHT_SECONDS) / PHASE_SECONDS);
    const launched = countUpTo(plan.laid, s / PHASE_SECONDS);
    for (let k = landed; k < launched && slot < FLYING_CUBES; k++) {
      const p = clamp((s - (plan.laid[k] ?? 0) * PHASE_SECONDS) / FLIGHT_SECONDS, 0, 1);
      const e = ease(p);
      // The newest launch leaves from index `tower.wood`, just above what remains. With 10 left, 5
      // launched and 3 landed, k = 4 starts at 10 and k = 3 at 11.
      const from = pileSlot(tower, 0, Math.min(PILE_CUBES - 1, tower.wood + launched - 1 - k));
      const to = cubes.at(plan.from + k);
      const flat = Math.hypot(to[0] - from[0], to[2] - from[2]);
      // The sine makes this height vanish at both ends. Going 10 across and 8 up gives 0.8 + 1.2 +
      // 2 = 4.
      const arc = 0.8 + 0.12 * flat + 0.25 * Math.max(0, to[1] - from[1]);
      place.set(
        from[0] + (to[0] - from[0]) * e,
        from[1] + (to[1] - from[1]) * e + Math.sin(Math.PI * p) * arc,
        from[2] + (to[2] - from[2]) * e,
      );
      matrix.compose(place, turned.setFromEuler(euler.set(5 * p, 3 * p, 0)), size);
      flying.setMatrixAt(slot, matrix);
      tone.setHex(MATERIAL_COLORS[0]).lerp(end.setHex(cubes.blueprint.colors[plan.from + k] ?? 0), e);
      flying.setColorAt(slot++, tone);
    }
  }
  commit(flying, slot);
}
