/*
 * Turns a point into smooth random values by gradient noise and sums them in octaves. buildTables
 * fills the shared tables once while the module loads; gradNoise reads them, and fbm and
 * ridgedNoise call it at rising frequency and halving strength.
 */
import { mulberry32 } from '../rand';

/** One noise field for every map, from one fixed seed: all devices compute the same land. */

const PERM = new Uint8Array(512);
/** The gradient of each entry of the permutation. */
const GRAD_X = new Float64Array(512);
const GRAD_Y = new Float64Array(512);

function buildTables(): void {
  // Shuffle first, then angles: both draw from one generator, so another order would change the
  // land.
  const draw = mulberry32(20261008);
  const p = Array.from({ length: 256 }, (_, i) => i);
  for (let i = 255; i > 0; i--) {
    const j = Math.floor(draw() * (i + 1));
    [p[i], p[j]] = [p[j] as number, p[i] as number];
  }
  // Doubled, so that an entry plus (j & 255) + 1, at most 511, needs no second wrap.
  for (let i = 0; i < 512; i++) PERM[i] = p[i & 255] as number;
  const angles = p.map(() => draw() * 2 * Math.PI);
  for (let i = 0; i < 512; i++) {
    const angle = angles[PERM[i] as number] as number;
    GRAD_X[i] = Math.cos(angle);
    GRAD_Y[i] = Math.sin(angle);
  }
}
buildTables();

/**
 * Runs from 0 to 1 with slope and curvature zero at both ends, so cell borders leave no crease.
 */
const fade = (t: number): number => t * t * t * (t * (6 * t - 15) + 10);

/** Gradient noise, about -1.4 to 1.4. */
export function gradNoise(x: number, y: number): number {
  const i = Math.floor(x);
  const j = Math.floor(y);
  const fx = x - i;
  const fy = y - j;
  const a = (PERM[i & 255] as number) + (j & 255);
  const b = (PERM[(i & 255) + 1] as number) + (j & 255);
  const da = (GRAD_X[a] as number) * fx + (GRAD_Y[a] as number) * fy;
  const db = (GRAD_X[b] as number) * (fx - 1) + (GRAD_Y[b] as number) * fy;
  const dc = (GRAD_X[a + 1] as number) * fx + (GRAD_Y[a + 1] as number) * (fy - 1);
  const dd = (GRAD_X[b + 1] as number) * (fx - 1) + (GRAD_Y[b + 1] as number) * (fy - 1);
  const u = fade(fx);
  const top = da + (db - da) * u;
  const bottom = dc + (dd - dc) * u;
  return (top + (bottom - top) * fade(fy)) * 1.4;
}

export function fbm(x: number, y: number, octaves: number): number {
  let sum = 0;
  let whole = 0;
  let amp = 1;
  let f = 1;
  for (let s = 0; s < octaves; s++) {
    sum += amp * gradNoise(x * f + 17.3 * s, y * f - 9.1 * s);
    whole += amp;
    amp /= 2;
    f *= 2.03;
  }
  // Dividing by the summed weights, 1.75 for three octaves, keeps the range of a single layer.
  return sum / whole;
}

export function ridgedNoise(x: number, y: number, octaves: number): number {
  let sum = 0;
  let whole = 0;
  let amp = 1;
  let f = 1;
  for (let s = 0; s < octaves; s++) {
    // Crests lie where the noise crosses zero: there k is 1.
    const k = 1 - Math.abs(gradNoise(x * f + 5.7 * s, y * f + 13.9 * s));
    sum += amp * k * k;
    whole += amp;
    amp /= 2;
    f *= 2.1;
  }
  return sum / whole;
}
