import type { Point3 } from '../../src/art/models/kit';
import { ballGeo, boxGeo } from '../../src/art/models/shapes/geo';
import type { PartList } from '../../src/art/models/shapes/merge';
import { gradientPainter } from '../../src/art/models/shapes/paint';
import { cylSpan, mirrored, shapePart } from '../../src/art/models/shapes/parts';
import type { Joint } from './make';

/** Parts that many bodies share. */

export type Side = 1 | -1;
export const left = (s: Side): string => (s === 1 ? 'l' : 'r');

export const part = (name: string, at: Point3, parts: PartList, inside = 'body'): Joint => ({
  name,
  at,
  parts,
  in: inside,
});
export const mirror = ([x, y, z]: Point3, s: Side): Point3 => [x * s, y, z];
export const both = (make: (s: Side) => Joint): Joint[] => [make(1), make(-1)];

/** Shoulder, elbow, hand, with a fist at the end. */
export function arm(
  s: Side,
  points: readonly [Point3, Point3, Point3],
  r: number,
  skin: number,
  shade: number,
  fist = 1.25,
): PartList {
  const [a, b, c] = points.map((p) => mirror(p, s)) as [Point3, Point3, Point3];
  return [
    cylSpan(a, b, r, skin, { r1: r * 0.86, seg: 6 }),
    cylSpan(b, c, r * 0.9, skin, { to: shade, r1: r * 1.05, seg: 6 }),
    shapePart(ballGeo(r * fist, 0), skin, c),
  ];
}

export function leg(s: Side, x: number, top: number, r: number, skin: number, foot: number, long = 1.5): PartList {
  return [
    cylSpan([x * s, top, 0], [x * 1.08 * s, 0.12, 0], r, skin, { r1: r * 0.85, seg: 6 }),
    shapePart(ballGeo(r * 1.3, 0), foot, [x * 1.1 * s, r * 0.55, r * 0.6], [0, 0, 0], { scale: [1, 0.6, long] }),
  ];
}

export const eyes = (x: number, y: number, z: number, size: number, color = 0xffe060): PartList =>
  mirrored((s) => [
    shapePart(ballGeo(size, 0), color, [x * s, y, z]),
    shapePart(boxGeo(size * 0.5, size, size * 0.5), 0x180c08, [x * s, y - size * 0.1, z + size * 0.85]),
  ]);

export const blob = (r: number, color: number, at: Point3, scale: Point3 = [1, 1, 1], low?: number): PartList =>
  shapePart(ballGeo(r, 1), color, at, [0, 0, 0], {
    scale,
    ...(low !== undefined && { paint: gradientPainter(low, color, at[1]) }),
  });
