import { Vector3 } from 'three';

/** Small things that everybody who draws an effect needs. */

export interface Point {
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export const UP: Readonly<Vector3> = new Vector3(0, 1, 0);

/** Anywhere between two numbers; for looks only. */
export const randomIn = (a: number, b: number): number => a + Math.random() * (b - a);

/** The way from one point to another over flat ground, of length 1; +x when both are one. */
export function flatDir(from: Point, to: Point): Vector3 {
  const way = new Vector3(to.x - from.x, 0, to.z - from.z);
  return way.lengthSq() > 1e-8 ? way.normalize() : way.set(1, 0, 0);
}
