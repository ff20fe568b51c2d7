import type { MapPoint, ObjectPlacement } from '../def';
import type { PlaceOptions } from '../place';

/** Words that the maps are written in. */

/** Points as a row of numbers, x and z in turn. */
export function route(numbers: readonly number[]): MapPoint[] {
  const points: MapPoint[] = [];
  for (let i = 0; i + 1 < numbers.length; i += 2) points.push([numbers[i] as number, numbers[i + 1] as number]);
  return points;
}

export const put = (type: string, x: number, z: number, details: PlaceOptions = {}): ObjectPlacement => {
  return { type, at: [x, z], ...details };
};

/** Several of a kind whose turn and size are left to chance. */
export const strew = (type: string, numbers: readonly number[], details: PlaceOptions = {}): ObjectPlacement[] =>
  route(numbers).map(([x, z]) => put(type, x, z, details));

/** One on each side of the middle line. */
export const pair = (type: string, x: number, z: number, details: PlaceOptions = {}): ObjectPlacement[] => [
  put(type, -x, z, details),
  put(type, x, z, details),
];

/** Around a centre: the first at angle `a0`, from +x toward +z. */
export function ring(
  n: number,
  r: number,
  a0: number,
  make: (dx: number, dz: number, i: number) => ObjectPlacement,
): ObjectPlacement[] {
  return Array.from({ length: n }, (_, i) => {
    const a = a0 + (Math.PI * 2 * i) / n;
    return make(r * Math.cos(a), r * Math.sin(a), i);
  });
}

/** The turn with which a thing at (x, z) looks at a point. */
export const facing = (x: number, z: number, tx: number, tz: number): number => Math.atan2(tx - x, tz - z);

/** The turn with which its right side points there: for what is longer than deep. */
export const sideways = (x: number, z: number, tx: number, tz: number): number => Math.atan2(z - tz, tx - x);
