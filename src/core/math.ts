/** Angles and distances by fixed polynomials, so that every device gets the same result. */

export const PI = 3.141592653589793;
export const TAU = 6.283185307179586;
export const DEGREE = PI / 180;
const HALF_PI = 1.5707963267948966;

export type AreaKind = 'circle' | 'donut' | 'cone' | 'line';

/** Headings point along (sin h, cos h) in the (x, z) plane. */
export function wrapAngle(a: number): number {
  return a - TAU * Math.floor((a + PI) / TAU);
}

export function fastSin(angle: number): number {
  let a = wrapAngle(angle);
  if (a > HALF_PI) a = PI - a;
  else if (a < -HALF_PI) a = -PI - a;
  const s = a * a;
  return a * (1 - (s / 6) * (1 - (s / 20) * (1 - (s / 42) * (1 - (s / 72) * (1 - s / 110)))));
}

export function fastCos(a: number): number {
  return fastSin(a + HALF_PI);
}

function octant(u: number): number {
  const q = u * u;
  return u * (0.999866 + q * (-0.3302995 + q * (0.180141 + q * (-0.085133 + q * 0.0208351))));
}

export function fastAtan2(y: number, x: number): number {
  if (x === 0 && y === 0) return 0;
  const ax = Math.abs(x);
  const ay = Math.abs(y);
  let a = ax >= ay ? octant(ay / ax) : HALF_PI - octant(ax / ay);
  if (x < 0) a = PI - a;
  return y < 0 ? -a : a;
}

export function angleDiff(a: number, b: number): number {
  return wrapAngle(b - a);
}

export function turnToward(a: number, b: number, step: number): number {
  return wrapAngle(a + clamp(angleDiff(a, b), -step, step));
}

export function clamp(v: number, lo: number, hi: number): number {
  return v < lo ? lo : v > hi ? hi : v;
}

export const clamp01 = (v: number): number => clamp(v, 0, 1);

export const lerp = (a: number, b: number, share: number): number => a + (b - a) * share;

export const sum = (list: readonly number[]): number => list.reduce((all, n) => all + n, 0);

/** From one number of two digits to the next: 1 up to 99, 10 from 100 on. */
export const twoDigitStep = (n: number): number => 10 ** Math.max(0, Math.floor(Math.log10(Math.max(1, n))) - 1);

/** Two digits of what nobody can know more exactly, or needs to. */
export const rounded = (n: number): number => Number(n.toPrecision(2));

/** A share as a whole number of hundredths. */
export const percent = (share: number): number => Math.round(share * 100);

/** From 0 to 1 with a soft start and end. */
export const ease = (share: number): number => share * share * (3 - 2 * share);

/** The same for a share that may lie outside. */
export const smooth = (share: number): number => ease(clamp01(share));

export const smoothstep = (lo: number, hi: number, v: number): number => smooth((v - lo) / (hi - lo));

/** The middle one of a list, 0 of an empty one. */
export const median = (list: readonly number[]): number => [...list].sort((a, b) => a - b)[list.length >> 1] ?? 0;

/** The turn about the upright axis with which a figure looks along a way. */
export const facing = (dx: number, dz: number): number => Math.atan2(-dz, dx);

export function dist2(x1: number, z1: number, x2: number, z2: number): number {
  return (x2 - x1) * (x2 - x1) + (z2 - z1) * (z2 - z1);
}

export function dist(x1: number, z1: number, x2: number, z2: number): number {
  return Math.sqrt(dist2(x1, z1, x2, z2));
}

/** Where along the segment from a to b the point projects, 0 to 1. */
export function segT(px: number, pz: number, ax: number, az: number, bx: number, bz: number): number {
  const dx = bx - ax;
  const dz = bz - az;
  const len2 = dx * dx + dz * dz;
  return len2 <= 1e-9 ? 0 : clamp(((px - ax) * dx + (pz - az) * dz) / len2, 0, 1);
}

export function segDist(px: number, pz: number, ax: number, az: number, bx: number, bz: number): number {
  const u = segT(px, pz, ax, az, bx, bz);
  return dist(px, pz, ax + (bx - ax) * u, az + (bz - az) * u);
}

/** Ready for any game that strikes areas: whether a target of radius `margin` at (px, pz) stands inside one. */
export function areaHit(
  kind: AreaKind,
  cx: number,
  cz: number,
  r: number,
  inner: number,
  halfWidth: number,
  halfAngle: number,
  heading: number,
  px: number,
  pz: number,
  margin: number,
): boolean {
  const dx = px - cx;
  const dz = pz - cz;
  if (kind === 'circle') return dx * dx + dz * dz <= (r + margin) * (r + margin);
  if (kind === 'line') {
    const sin = fastSin(heading);
    const cos = fastCos(heading);
    const ahead = dx * sin + dz * cos;
    return ahead >= -margin && ahead <= r + margin && Math.abs(dz * sin - dx * cos) <= halfWidth + margin;
  }
  const d = Math.sqrt(dx * dx + dz * dz);
  if (kind === 'donut') return d <= r + margin && d >= inner - margin;
  if (kind !== 'cone' || d > r + margin) return false;
  return d <= margin + 0.5 || Math.abs(angleDiff(heading, fastAtan2(dx, dz))) <= halfAngle + margin / d;
}
