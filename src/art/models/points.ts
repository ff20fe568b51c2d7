import type { Point3 } from './kit';

/** Points and directions as three numbers. */

/** A point that its owner may still move. */
export type OwnPoint = [x: number, y: number, z: number];

export function subVec(a: Point3, b: Point3): OwnPoint {
  return [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
}

export function addScaled(point: Point3, direction: Point3, k = 1): OwnPoint {
  return [point[0] + direction[0] * k, point[1] + direction[1] * k, point[2] + direction[2] * k];
}

export const moved = ([x, y, z]: Point3, dx: number, dy: number, dz: number): OwnPoint => [x + dx, y + dy, z + dz];

export function dotVec(a: Point3, b: Point3): number {
  return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

export function crossVec(a: Point3, b: Point3): OwnPoint {
  return [a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]];
}

/** Length 1, except for no direction at all. */
export function unitVec([x, y, z]: Point3): OwnPoint {
  const length = Math.hypot(x, y, z) || 1;
  return [x / length, y / length, z / length];
}
