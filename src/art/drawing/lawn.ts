import type { Rgb } from '../../core/color';
import { clamp, ease } from '../../core/math';
import { canvasPen, type Noise, parseRgb, twoOctaveNoise } from './paint';

/** The grass that everything else is painted onto. */

/** Smooth chance between whole points, 0 up to 1; the same for a seed on every device. */
export function hashNoise2(seed: number): Noise {
  const salt = Math.imul(seed, 982451653);
  const at = (i: number, j: number): number => {
    const r = (Math.imul(i, 374761393) + Math.imul(j, 668265263) + salt) | 0;
    const mixed = Math.imul(r ^ (r >>> 13), 1274126177);
    return ((mixed ^ (mixed >>> 16)) >>> 0) / 4294967296;
  };
  return (x, y) => {
    const i = Math.floor(x);
    const j = Math.floor(y);
    const u = x - i;
    const v = y - j;
    const fx = ease(u);
    const fy = ease(v);
    const a = at(i, j);
    const b = at(i + 1, j);
    const c = at(i, j + 1);
    return a + (b - a) * fx + (c - a) * fy + (a - b - c + at(i + 1, j + 1)) * fx * fy;
  };
}

/** Duller than the plain colour, and where it is light warmer, where it is dark cooler. */
function lawnEnds(color: number | string): [dark: Rgb, light: Rgb] {
  const [r, g, b] = parseRgb(color);
  const luma = 0.3 * r + 0.59 * g + 0.11 * b;
  const dull = (channel: number): number => (channel + (luma - channel) * 0.22) * 0.97;
  const end = (fr: number, fg: number, fb: number): Rgb => [
    Math.min(255, dull(r) * fr),
    Math.min(255, dull(g) * fg),
    Math.min(255, dull(b) * fb),
  ];
  return [end(0.88, 0.96, 1.04), end(1.06, 1.03, 0.9)];
}

/** Rows that a slice of it takes. */
const SLICE_ROWS = 16;

/** A square of lawn that covers -half to half metres both ways. */
export function* growLawn(
  color: number | string,
  half: number,
  size: number,
  seed: number,
): Generator<void, HTMLCanvasElement> {
  const [dark, light] = lawnEnds(color);
  const broad = hashNoise2(seed);
  const soft = hashNoise2(seed + 1);
  const fine = hashNoise2(seed + 2);
  const spots = hashNoise2(seed + 3);
  const pen = canvasPen(size);
  const image = pen.createImageData(size, size);
  const { data } = image;
  const metre = (2 * half) / size;
  for (let row = 0, o = 0; row < size; row++) {
    if (row % SLICE_ROWS === 0) yield;
    const z = (row + 0.5) * metre - half;
    for (let column = 0; column < size; column++, o += 4) {
      const x = (column + 0.5) * metre - half;
      const t = clamp((twoOctaveNoise(broad, x / 17, z / 17) - 0.3) / 0.4, 0, 1);
      const s = Math.max(0, (spots(x / 8.5, z / 8.5) - 0.62) / 0.38);
      const grain = 0.92 + 0.12 * soft(x / 5.5, z / 5.5) + 0.06 * (fine(x / 1.6, z / 1.6) - 0.5);
      const bright = grain * (1 - 0.13 * s * s);
      data[o] = (dark[0] + (light[0] - dark[0]) * t) * bright;
      data[o + 1] = (dark[1] + (light[1] - dark[1]) * t) * bright;
      data[o + 2] = (dark[2] + (light[2] - dark[2]) * t) * bright;
      data[o + 3] = 255;
    }
  }
  pen.putImageData(image, 0, 0);
  return pen.canvas;
}
