import { clamp } from '../../core/math';
import { PHASE_MS } from '../../game/cube/record';
import { onIsle } from './chests';
import type { CubeRealmView, HeroFigure } from './types';

/** A hero's leap to a sky isle and back, around the moment at which its chest opens. */

type Spot = readonly [x: number, y: number, z: number];

const SECONDS = PHASE_MS / 1000;
const BEFORE = 1.6;
const AFTER = 2.2;
const LEAP = 1.2;

function leap(from: Spot, to: Spot, f: number, height: number): Spot {
  const u = clamp(f, 0, 1);
  const e = u * u * (3 - 2 * u);
  const mid = (a: number, b: number): number => a + (b - a) * e;
  return [mid(from[0], to[0]), mid(from[1], to[1]) + Math.sin(Math.PI * u) * height, mid(from[2], to[2])];
}

/** Where a leaping hero is; null while he keeps his feet on the ground. `home` is the place he comes back to. */
export function hopFor(view: CubeRealmView, fig: HeroFigure, home: Spot): Spot | null {
  const { tv } = fig;
  for (const [i, id] of tv.hop.entries()) {
    const chest = tv.ch[i];
    if (id !== fig.id || !chest) continue;
    const t = view.T - chest.u * SECONDS;
    if (t < -BEFORE || t > AFTER) continue;
    const isle = onIsle(view, tv, i, -1);
    if (t < LEAP - BEFORE) {
      fig.hop0 ??= [fig.x, fig.y, fig.z];
      return leap(fig.hop0, isle, (t + BEFORE) / LEAP, 1.4);
    }
    fig.hop0 = null;
    return t < 1 ? isle : leap(isle, home, (t - 1) / LEAP, 1.1);
  }
  fig.hop0 = null;
  return null;
}
