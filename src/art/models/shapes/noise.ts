import { ease, lerp } from '../../../core/math';
import { mulberry32 } from '../../../core/rand';

/** Chance and noise that give the same shapes and colours every time. */

/** Called, it draws a number in [0, 1); each method takes one draw. */
export interface Rng {
  (): number;
  range(a: number, b: number): number;
  /** A whole number from 0 to n - 1. */
  int(n: number): number;
  pick<T>(list: readonly T[]): T;
  sign(): 1 | -1;
}

export function makeRng(seed = 1): Rng {
  const draw = mulberry32(seed >>> 0 || 1);
  return Object.assign(() => draw(), {
    range: (a: number, b: number) => a + (b - a) * draw(),
    int: (n: number) => Math.floor(draw() * n),
    // Callers pick from lists that hold something.
    pick: <T>(list: readonly T[]) => list[Math.floor(draw() * list.length)] as T,
    sign: () => (draw() < 0.5 ? -1 : 1) as 1 | -1,
  });
}

/** A number in [0, 1) for a whole-numbered point. */
function latticeHash(ix: number, iy: number, iz: number): number {
  let h = Math.imul(ix, 374761393) ^ Math.imul(iy, 668265263) ^ Math.imul(iz, 2147483647);
  h = Math.imul(h ^ (h >>> 13), 1274126177);
  return ((h ^ (h >>> 16)) >>> 0) / 4294967296;
}

/** Smooth noise in [0, 1) with features of about one unit. */
export function valueNoise3(x: number, y: number, z: number): number {
  const ix = Math.floor(x);
  const iy = Math.floor(y);
  const iz = Math.floor(z);
  const fx = ease(x - ix);
  const fy = ease(y - iy);
  const fz = ease(z - iz);
  const row = (dy: number, dz: number): number =>
    lerp(latticeHash(ix, iy + dy, iz + dz), latticeHash(ix + 1, iy + dy, iz + dz), fx);
  return lerp(lerp(row(0, 0), row(1, 0), fy), lerp(row(0, 1), row(1, 1), fy), fz);
}

export function valueNoise2(x: number, y: number): number {
  return valueNoise3(x, y, 0.5);
}

/** Noise with finer noise on top, in [0, 1). */
export function fbmNoise2(x: number, y: number, octaves = 4): number {
  let sum = 0;
  let weight = 0;
  let amplitude = 0.5;
  let u = x;
  let v = y;
  for (let i = 0; i < octaves; i++) {
    sum += amplitude * valueNoise2(u, v);
    weight += amplitude;
    u = u * 2.03 + 11.7;
    v = v * 2.03 - 5.3;
    amplitude *= 0.5;
  }
  return sum / weight;
}
