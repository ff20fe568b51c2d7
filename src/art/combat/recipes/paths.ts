import { Vector3 } from 'three';
import type { Point } from '../../effects/points';

/** The speed that carries a particle from one point to another in so many seconds, in hero units. */
export const velocityTo = (from: Point, to: Point, seconds: number, unit: number): Point => ({
  x: (to.x - from.x) / (unit * seconds),
  y: (to.y - from.y) / (unit * seconds),
  z: (to.z - from.z) / (unit * seconds),
});

/** On an arch that is `h` world units high in its middle. */
export const arcPoint = (from: Point, to: Point, h: number, t: number): Vector3 =>
  new Vector3(
    from.x + t * (to.x - from.x),
    from.y + t * (to.y - from.y) + h * 4 * t * (1 - t),
    from.z + t * (to.z - from.z),
  );
