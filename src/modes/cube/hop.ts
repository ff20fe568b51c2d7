import type { Point3 } from '../../art/models/kit';
import { clamp, ease } from '../../core/math';
import { onIsle } from './chests';
import { PHASE_SECONDS } from './marks';
import type { HeroFigure } from './types';
import type { CubeRealmView } from './view';

/** A hero's leap to a sky isle and back, around the moment at which its chest opens. */

const BEFORE = 1.6;
const AFTER = 2.2;
const LEAP = 1.2;

function leap(from: Point3, to: Point3, f: number, height: number): Point3 {
  const u = clamp(f, 0, 1);
  const e = ease(u);
  const mid = (a: number, b: number): number => a + (b - a) * e;
  return [mid(from[0], to[0]), mid(from[1], to[1]) + Math.sin(Math.PI * u) * height, mid(from[2], to[2])];
}

/** Where a leaping hero is; null while he keeps his feet on the ground. `home` is the place he comes back to. */
export function hopFor(view: CubeRealmView, fig: HeroFigure, home: Point3): Point3 | null {
  const { tower } = fig;
  for (const [i, id] of tower.hoppers.entries()) {
    const chest = tower.chests[i];
    if (id !== fig.id || !chest) continue;
    const t = view.clock.seconds - chest.at * PHASE_SECONDS;
    if (t < -BEFORE || t > AFTER) continue;
    const isle = onIsle(view, tower, i, -1);
    if (t < LEAP - BEFORE) {
      fig.hopFrom ??= [fig.x, fig.y, fig.z];
      return leap(fig.hopFrom, isle, (t + BEFORE) / LEAP, 1.4);
    }
    fig.hopFrom = null;
    return t < 1 ? isle : leap(isle, home, (t - 1) / LEAP, 1.1);
  }
  fig.hopFrom = null;
  return null;
}
