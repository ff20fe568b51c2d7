import { type BufferGeometry, Euler, Quaternion, Vector3 } from 'three';
import { distanceBetween, lerpPoint, type Point3 } from '../kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, extrudeGeo, leafOutline } from './geo';
import { eulerQuat, flatParts, type PartList, type ShapePart } from './merge';

/** Parts laid between points, around circles and on both sides. */

/** Fields of the part, next to what shapes a span. */
export interface SpanOptions extends Partial<ShapePart> {
  /** Depth of a box or leaf. */
  readonly d?: number | undefined;
  /** Radius at the far end. */
  readonly r1?: number | undefined;
  readonly seg?: number | undefined;
  /** Turn of a leaf about its own length. */
  readonly roll?: number | undefined;
  /** A limb that ends in a tip. */
  readonly point?: boolean | undefined;
}

export function shapePart(
  geo: BufferGeometry,
  color: number,
  pos: Point3 = [0, 0, 0],
  rot: Point3 = [0, 0, 0],
  extra: Partial<ShapePart> = {},
): ShapePart {
  return { geo, color, pos, rot, ...extra };
}

const UP = new Vector3(0, 1, 0);
const way = new Vector3();

/** The shortest turn that lays +y onto a direction; none for no direction. */
export function standAlong([x, y, z]: Point3): Quaternion {
  return new Quaternion().setFromUnitVectors(UP, way.set(x, y, z).normalize());
}

/** Turns about z, then x, then y: a thing is tilted first and then faced about the vertical. */
export function tiltQuat(x: number, y: number, z = 0): Quaternion {
  return new Quaternion().setFromEuler(new Euler(x, y, z, 'YXZ'));
}

interface SpanFrame {
  readonly start: Point3;
  readonly length: number;
  readonly rotation: Quaternion;
  readonly midpoint: Point3;
}

export function spanFrame(from: Point3, to: Point3): SpanFrame {
  return {
    start: from,
    length: distanceBetween(from, to),
    rotation: standAlong([to[0] - from[0], to[1] - from[1], to[2] - from[2]]),
    midpoint: lerpPoint(from, to, 0.5),
  };
}

export function boxSpan(from: Point3, to: Point3, width: number, color: number, opts: SpanOptions = {}): ShapePart {
  const { length, rotation, midpoint } = spanFrame(from, to);
  return { geo: boxGeo(width, length, opts.d ?? width), color, pos: midpoint, quat: rotation, ...opts };
}

/** `radius` at the start, `r1` at the end. */
export function cylSpan(from: Point3, to: Point3, radius: number, color: number, opts: SpanOptions = {}): ShapePart {
  const { length, rotation, midpoint } = spanFrame(from, to);
  const geo = cylGeo(opts.r1 ?? radius, radius, length, opts.seg ?? 6);
  return { geo, color, pos: midpoint, quat: rotation, ...opts };
}

/** Its base at the start, its tip at the end. */
export function coneSpan(from: Point3, to: Point3, radius: number, color: number, opts: SpanOptions = {}): ShapePart {
  const { length, rotation, midpoint } = spanFrame(from, to);
  return { geo: coneGeo(radius, length, opts.seg ?? 5), color, pos: midpoint, quat: rotation, ...opts };
}

export function leafSpan(from: Point3, to: Point3, width: number, color: number, opts: SpanOptions = {}): ShapePart {
  const { start, length, rotation } = spanFrame(from, to);
  if (opts.roll) rotation.multiply(new Quaternion().setFromAxisAngle(UP, opts.roll));
  return { geo: extrudeGeo(leafOutline(length, width), opts.d ?? 0.025), color, pos: start, quat: rotation, ...opts };
}

/** A limb that thins along its points, with a ball in every bend. */
export function limbChain(
  points: readonly Point3[],
  r0: number,
  r1: number,
  color: number,
  opts: SpanOptions = {},
): ShapePart[] {
  const parts: ShapePart[] = [];
  const count = points.length - 1;
  for (let s = 0; s < count; s++) {
    const from = points[s] as Point3;
    const to = points[s + 1] as Point3;
    const start = r0 + ((r1 - r0) * s) / count;
    const end = r0 + ((r1 - r0) * (s + 1)) / count;
    if (opts.point && s === count - 1) parts.push(coneSpan(from, to, start, color, opts));
    else parts.push(cylSpan(from, to, start, color, { ...opts, r1: end }));
    if (s > 0) parts.push({ geo: ballGeo(start * 1.02, 0), color, pos: from, glow: opts.glow });
  }
  return parts;
}

export function times<T>(count: number, make: (k: number) => T): T[] {
  return Array.from({ length: count }, (_, k) => make(k));
}

/** Places things around a circle: x = sin, z = cos. An open arc includes both of its ends. */
export function radial(
  count: number,
  make: (sin: number, cos: number, i: number, angle: number) => PartList,
  start = 0,
  arc = Math.PI * 2,
): PartList[] {
  const steps = arc >= Math.PI * 2 - 1e-6 ? count : Math.max(1, count - 1);
  const made: PartList[] = [];
  for (let i = 0; i < count; i++) {
    const angle = start + (arc * i) / steps;
    const parts = make(Math.sin(angle), Math.cos(angle), i, angle);
    if (parts) made.push(parts);
  }
  return made;
}

/** Once for +x, then once for -x. */
export function mirrored(make: (side: 1 | -1) => PartList): PartList[] {
  return [make(1), make(-1)];
}

/** Moves parts as one rigid thing; the given ones stay as they are. */
export function placeGroup(parts: PartList, angles: Point3, offset: Point3, scale = 1): ShapePart[] {
  const group = eulerQuat(angles);
  return flatParts(parts).map((part) => {
    const { pos = [0, 0, 0], rot, quat, scale: own = 1 } = part;
    const [x, y, z] = way
      .set(...pos)
      .multiplyScalar(scale)
      .applyQuaternion(group)
      .toArray();
    return {
      ...part,
      pos: [x + offset[0], y + offset[1], z + offset[2]],
      quat: group.clone().multiply(quat ?? eulerQuat(rot ?? [0, 0, 0])),
      rot: undefined,
      scale: typeof own === 'number' ? own * scale : [own[0] * scale, own[1] * scale, own[2] * scale],
    };
  });
}
