import type { Bone } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { ballGeo, boxGeo } from '../../../../art/models/shapes/geo';
import type { ShapePart } from '../../../../art/models/shapes/merge';

/** Short words for what all creatures of the volcano are put together from. */

/** A ball stretched to three radii. */
export function egg(
  pos: Point3,
  radii: Point3,
  color: number,
  extra: Partial<ShapePart> = {},
  detail: 0 | 1 | 2 = 1,
): ShapePart {
  return { geo: ballGeo(1, detail), color, pos, scale: radii, ...extra };
}

export function ball(
  pos: Point3,
  radius: number,
  color: number,
  extra: Partial<ShapePart> = {},
  detail: 0 | 1 | 2 = 0,
): ShapePart {
  return { geo: ballGeo(radius, detail), color, pos, ...extra };
}

/** Shines by itself: eyes, joints, lava. */
export function ember(
  pos: Point3,
  radius: number,
  color: number,
  extra: Partial<ShapePart> = {},
  detail: 0 | 1 | 2 = 0,
): ShapePart {
  return ball(pos, radius, color, { glow: 1, ...extra }, detail);
}

export function block(
  size: Point3,
  pos: Point3,
  rot: Point3,
  color: number,
  extra: Partial<ShapePart> = {},
): ShapePart {
  return { geo: boxGeo(...size), color, pos, rot, ...extra };
}

/** How a puff rises: where in its round it starts, how high it gets, rounds a second. */
type Puff = readonly [start: number, rise: number, rate: number];

/** Smoke drifts up and back, swells and thins out; the dead smoke no more. */
export function driftSmoke(
  bone: Bone,
  [start, rise, rate]: Puff,
  aside: number,
  back: number,
  t: number,
  dead: number,
): void {
  const c = (rate * t + start) % 1;
  bone.position.y += c * rise;
  bone.position.x += aside * c * Math.sin(5 * c + 9 * start);
  bone.position.z -= back * c;
  const body = Math.max(0, Math.sin(Math.PI * Math.min(1, 1.15 * c))) ** 0.7;
  bone.scale.setScalar(Math.max(0.001, body * (0.45 + 0.9 * c) * (1 - dead)));
}
