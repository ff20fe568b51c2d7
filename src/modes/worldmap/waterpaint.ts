/*
 * Colours one point of the sea in the shared pen: depth picks the base colour, slow noise varies
 * its brightness, then either surf or whitecaps are laid on top. The order matters, since penSet
 * starts the colour that the later mixes build on.
 */
import type { Rgb } from '../../core/color';
import { fbm, gradNoise } from '../../core/map/noise';
import { MAP_H, MAP_W } from '../../core/map/terrain';
import { smoothstep } from '../../core/math';
import { cellHash, penMix, penScale, penSet } from '../mapkit/pen';
import { FINE_CELL } from './landpaint';

/** The sea of the world map: its depths, its surf and its whitecaps. */

const DEEP: Rgb = [24, 52, 88];
const SEA: Rgb = [38, 84, 128];
const SHALLOW: Rgb = [70, 130, 162];
const LAGOON: Rgb = [104, 178, 186];
const FOAM: Rgb = [228, 240, 234];

/** Waves that run up the beach, and the line where they break; `a` is the way to the shore. */
function paintSurf(x: number, y: number, a: number, cell: number): void {
  penMix(LAGOON, 0.5 * smoothstep(16, 1.5, a));
  const n = gradNoise(x / 6.3 + 0.7, y / 6.3 - 3.1);
  const wave = cell < FINE_CELL ? smoothstep(0.8, 0.97, Math.sin(1.1 * a - 1.7 * n)) : 0;
  if (wave > 0) {
    const gaps = smoothstep(-0.5, 0.35, gradNoise(x / 17 + 9.4, y / 17 + 2.8));
    penMix(FOAM, 0.36 * wave * smoothstep(12, 4, a) * smoothstep(1.2, 2.4, a) * gaps);
  }
  const line = Math.max(1.15, 0.9 * cell) + 0.5 * n;
  penMix(FOAM, 0.78 * smoothstep(line, 0.25 * line, a));
}

function paintWhitecaps(x: number, y: number, h: number, cell: number): void {
  const a = Math.floor(x / 11);
  const b = Math.floor(y / 6.5);
  if (cellHash(a, b, 7) >= 0.26) return;
  // For hashes from 0 to 1 the crest's centre lies 3.3 to 7.7 into the 11-wide cell. With a
  // half-length of 2.4 it can't cross into the next column.
  const dx = x - (a + 0.3 + 0.4 * cellHash(a, b, 8)) * 11;
  const dy = y - (b + 0.3 + 0.4 * cellHash(a, b, 6)) * 6.5 - 0.4 * Math.sin(1.5 * dx);
  const half = 0.3 + 0.35 * cell;
  if (Math.abs(dx) >= 2.4 || Math.abs(dy) >= half) return;
  const shape = (1 - Math.abs(dy) / half) * (1 - Math.abs(dx) / 2.4);
  penMix(FOAM, 0.2 * shape * smoothstep(-0.34, -0.2, h) * Math.min(1, 0.9 / cell));
}

export function paintWater(x: number, y: number, h: number, slope: number, cell: number): void {
  if (h < -0.07) {
    penSet(SEA);
    penMix(DEEP, smoothstep(-0.07, -0.4, h));
  } else {
    penSet(SHALLOW);
    // At -0.07 this gives pure SEA, as the deep branch does, so no seam shows.
    penMix(SEA, smoothstep(-0.005, -0.07, h));
  }
  penScale(1 + 0.06 * fbm(x / 70 + 3.3, y / 70 - 8.1, 3));
  // Depth over slope estimates the way to the shore: 0.02 deep at slope 0.002 gives 10, which is
  // surf. The floor prevents division by zero on a flat seabed.
  const shore = -h / Math.max(slope, 0.0011);
  if (shore < 16) paintSurf(x, y, shore, cell);
  else if (cell < FINE_CELL && h > -0.34) paintWhitecaps(x, y, h, cell);
  const outside = Math.max(-x, x - MAP_W, -y, y - MAP_H);
  if (outside > 20) penMix(DEEP, smoothstep(20, 128, outside));
}
