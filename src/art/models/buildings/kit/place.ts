import type { BufferGeometry } from 'three';
import { type Placement, type Point3, placeParts, RIGHT_ANGLE } from '../../kit';

/** The sides of a building: front (+x), right (+z), back and left. */
export type Side = 'f' | 'r' | 'b' | 'l';

const TURN: Readonly<Record<Side, number>> = { f: 0, r: -RIGHT_ANGLE, b: Math.PI, l: RIGHT_ANGLE };

/**
 * Hangs parts that face +x onto a wall that stands `distance` from the middle.
 * The offset turns with the side: toward +z in front, -x on the right, -z behind, +x on the left.
 */
export function mountOnFace<T extends BufferGeometry[]>(
  parts: T,
  side: Side,
  distance: number,
  offset = 0,
  height = 0,
): T {
  const turn = TURN[side];
  const cos = Math.round(Math.cos(turn));
  const sin = Math.round(Math.sin(turn));
  return placeParts(parts, {
    x: distance * cos + offset * sin,
    y: height,
    z: offset * cos - distance * sin,
    ry: turn,
  });
}

/** Where a part that faces +x stands to look out of the wall on that side of z. */
export function sideWallPlace(side: number, x: number, z: number, y = 0): Placement {
  return { x, y, z, ry: -side * RIGHT_ANGLE };
}

/** On a cord between two points that hangs `sag` below the straight line in its middle. */
export const hangingPoint = (a: Point3, b: Point3, sag: number, t: number): [number, number, number] => [
  a[0] + (b[0] - a[0]) * t,
  a[1] + (b[1] - a[1]) * t - 4 * sag * t * (1 - t),
  a[2] + (b[2] - a[2]) * t,
];

/** Marks what shines by itself at night; it is drawn apart from the rest. */
export function markGlow(part: BufferGeometry): BufferGeometry {
  part.userData.glow = true;
  return part;
}

export const ofGlow = (parts: readonly BufferGeometry[], glow: boolean): BufferGeometry[] =>
  parts.filter(({ userData }) => Boolean(userData.glow) === glow);
