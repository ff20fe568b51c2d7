/** The colour of the pixel that is being painted; every step of the painter changes it. */

import type { Rgb } from '../../core/color';

export const pen = { r: 0, g: 0, b: 0 };

/** What the pen holds now, to come back to. */
export const colour = (): Rgb => [pen.r, pen.g, pen.b];

export function penSet([r, g, b]: Rgb): void {
  pen.r = r;
  pen.g = g;
  pen.b = b;
}

export function penMix([r, g, b]: Rgb, share: number): void {
  pen.r += (r - pen.r) * share;
  pen.g += (g - pen.g) * share;
  pen.b += (b - pen.b) * share;
}

/** Light on top of the colour. */
export function penAdd([r, g, b]: Rgb, share: number): void {
  pen.r += r * share;
  pen.g += g * share;
  pen.b += b * share;
}

export function penScale(f: number): void {
  pen.r *= f;
  pen.g *= f;
  pen.b *= f;
}

/** Chance of a place, 0 to 1: the same on every device. */
export function cellHash(a: number, b: number, salt: number): number {
  let r = Math.imul(a, 374761393) ^ Math.imul(b, 668265263) ^ Math.imul(salt, 1274126177);
  r = Math.imul(r ^ (r >>> 13), 1274126177);
  return ((r ^ (r >>> 16)) >>> 0) / 4294967296;
}
