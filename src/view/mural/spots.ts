import { CITY_RADII, polarPoint } from '../../core/layout';

/** Where the painted panels hang on the wall, and where one stands to see them. */

/** Directions of the eight panels, in the home city and in the New Realm. */
export const MURAL_SPOTS: readonly [readonly number[], readonly number[]] = [
  [0, 28, 61, 84, 133, 180, 225, 332],
  [0, 28, 61, 84, 133, 180, 225, 332],
];
/** Degrees that a panel spans, its width along the wall, and its height. */
export const MURAL_SPAN = 11;
export const MURAL_WIDTH = 10.18;
export const MURAL_H = 2.99;
/** Middle of a panel on a wall of height 1, and its distance from the stones. */
export const MURAL_Y = 2;
export const MURAL_LIFT = 0.02;

/** A point of the ground before a panel's inner (0) or outer (1) face, and the panel's direction in radians. */
export function muralViewSpot(world: 0 | 1, panel: number, face: 0 | 1): { x: number; z: number; a: number } {
  const degrees = MURAL_SPOTS[world][panel] ?? 0;
  const [x, z] = polarPoint(CITY_RADII.wallR + (face ? 1 : -1), degrees);
  return { x, z, a: (degrees * Math.PI) / 180 };
}
