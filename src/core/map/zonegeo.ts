import { DEGREE } from '../math';
import { PORTAL_SPOTS } from '../tables/worldboss';
import type { Zone } from '../tables/zones';
import type { Point } from '../types/hero';
import { polarPoint } from './layout';

/** The shapes of the hunting grounds: wedges at home, wobbling rings in the New Realm, and two far fronts. */

export const BELT_RADII = [70, 92, 116, 142, 170, 200, 236] as const;
const BELT_WOBBLE = [2.5, 7, 8, 8, 8, 8, 5] as const;
/** Belt roads leave the city in these directions. */
export const BELT_ANGLES = [45, 165, 240, 315] as const;
/** Half the side of the New Realm's square island. */
export const RIM_HALF = 310;
/** Whatever lies farther out belongs to the fronts. */
const OUTER_RING = 900;
/** Keeps scattered things in open-ended zones inside the island's rim. */
export const EDGE_DEPTH = 1.3;
/** The shared pit, in shares of its zone's length. */
export const PIT_FROM = 0.35;
export const PIT_TO = 0.75;

const SAMPLES = 720;

const RINGS: readonly Float32Array[] = BELT_RADII.map((radius, k) => {
  const ring = new Float32Array(SAMPLES + 1);
  for (let j = 0; j <= SAMPLES; j++) {
    const a = (j / SAMPLES) * 2 * Math.PI;
    const wave = 0.55 * Math.sin(3 * a + 1.7 * k) + 0.3 * Math.sin(7 * a + 2.9 * k) + 0.15 * Math.sin(13 * a + 0.8 * k);
    ring[j] = radius + (BELT_WOBBLE[k] ?? 0) * wave;
  }
  return ring;
});

export function beltRadius(k: number, angle: number): number {
  const ring = RINGS[k];
  if (!ring) return BELT_RADII[BELT_RADII.length - 1] ?? 0;
  let f = (angle / (2 * Math.PI)) % 1;
  if (f < 0) f += 1;
  const x = f * SAMPLES;
  const j = Math.floor(x);
  const from = ring[j] ?? 0;
  return from + ((ring[j + 1] ?? ring[0] ?? from) - from) * (x - j);
}

/** How many belts out a point lies; negative inside the first. */
export function beltAt(x: number, z: number): number {
  const n = Math.sqrt(x * x + z * z);
  const a = Math.atan2(z, x);
  let r0 = beltRadius(0, a);
  if (n < r0) return (n - r0) / 30;
  for (let k = 0; k < BELT_RADII.length - 1; k++) {
    const r1 = beltRadius(k + 1, a);
    if (n < r1) return k + (n - r0) / (r1 - r0);
    r0 = r1;
  }
  return BELT_RADII.length - 1 + (n - r0) / 30;
}

/** From the centre to the island's square rim, pulled in by `pad`. */
export function squareEdge(angle: number, pad = 0): number {
  return (RIM_HALF - pad) / Math.max(Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle)));
}

export function beltOuter(zone: Zone, angle: number): number {
  return zone.edge ? squareEdge(angle, 12) : beltRadius((zone.belt ?? 0) + 1, angle);
}

export function beltPoint(zone: Zone, depth: number, degrees: number): Point {
  const a = degrees * DEGREE;
  const inner = beltRadius(zone.belt ?? 0, a);
  const r = inner + (beltOuter(zone, a) - inner) * depth;
  return [Math.cos(a) * r, Math.sin(a) * r];
}

export function beltOutline(zone: Zone, pad = 0, n = 180): [inner: Point[], outer: Point[]] {
  const inner: Point[] = [];
  const outer: Point[] = [];
  for (let j = 0; j < n; j++) {
    const a = (j / n) * 2 * Math.PI;
    const near = beltRadius(zone.belt ?? 0, a) - pad;
    const far = zone.edge ? squareEdge(a, -pad) : beltRadius((zone.belt ?? 0) + 1, a) + pad;
    inner.push([Math.cos(a) * near, Math.sin(a) * near]);
    outer.push([Math.cos(a) * far, Math.sin(a) * far]);
  }
  return [inner, outer];
}

export function beyondRing(x: number, z: number): boolean {
  return x * x + z * z > OUTER_RING * OUTER_RING;
}

export const zoneLength = (zone: Zone): number => zone.far - zone.near;

/** Straight sides: the home zones lie so close that any bulge would reach into a neighbour. */
export function zoneHalfWidth(zone: Zone, depth: number): number {
  return zone.w0 + (zone.w1 - zone.w0) * Math.max(0, depth);
}

const skyFrontRadius = (zone: Zone): number => zone.w1;

/** How much of an open sector's axis its outline shows: up to the island's rim. */
function edgeSpan(zone: Zone): number {
  return zone.edge ? (squareEdge(zone.angle * DEGREE, 12) - zone.near) / zoneLength(zone) : 1;
}

/** Pulls the far corners of an open sector back onto the island. */
function tidyOutline(points: readonly Point[]): Point[] {
  return points.map(([x, z]) => {
    const over = Math.max(Math.abs(x), Math.abs(z)) / RIM_HALF;
    return over > 1 ? [x / over, z / over] : [x, z];
  });
}

const originX = (zone: Zone): number => zone.front?.ox ?? 0;
const originZ = (zone: Zone): number => zone.front?.oz ?? 0;

/** A point at a depth of 0 to 1 and a side of -1 to 1; always the same one. */
export function sectorPoint(zone: Zone, depth: number, side: number): Point {
  if (zone.belt !== undefined) return beltPoint(zone, depth, zone.angle + 180 * side);
  const along = zone.near + zoneLength(zone) * depth;
  let half = zoneHalfWidth(zone, depth);
  if (zone.front?.sky) {
    // On the round isle the width follows the circle.
    const r = skyFrontRadius(zone);
    const off = along - (zone.near + zone.far) / 2;
    half = Math.sqrt(Math.max(0, r * r - off * off));
  }
  const across = half * side;
  const { cos, sin } = zone;
  return [along * cos - across * sin + originX(zone), along * sin + across * cos + originZ(zone)];
}

/** How deep in the zone a point lies: 0 at its near end, 1 at its far end. */
export function zoneDepthOf(zone: Zone, x: number, z: number): number {
  if (zone.belt !== undefined) {
    const a = Math.atan2(z, x);
    const inner = beltRadius(zone.belt, a);
    return (Math.sqrt(x * x + z * z) - inner) / (beltOuter(zone, a) - inner);
  }
  const along = (x - originX(zone)) * zone.cos + (z - originZ(zone)) * zone.sin;
  return (along - zone.near) / zoneLength(zone);
}

function beltDist(zone: Zone, x: number, z: number): number {
  const belt = zone.belt ?? 0;
  const n = Math.sqrt(x * x + z * z);
  if (n > OUTER_RING) return n - OUTER_RING;
  const a = Math.atan2(z, x);
  let d = beltRadius(belt, a) - n;
  if (!zone.edge) d = Math.max(d, n - beltRadius(belt + 1, a));
  if (zone.holes) for (const hole of zone.holes) if (n > hole.near - 12) d = Math.max(d, -zoneDist(hole, x, z));
  return d;
}

/** Metres from a point to the zone, negative inside. */
export function zoneDist(zone: Zone, x: number, z: number): number {
  if (zone.belt !== undefined) return beltDist(zone, x, z);
  if (!zone.front && beyondRing(x, z)) return Math.sqrt(x * x + z * z) - OUTER_RING;
  const dx = x - originX(zone);
  const dz = z - originZ(zone);
  const { cos, sin } = zone;
  const along = dx * cos + dz * sin;
  const across = Math.abs(dz * cos - dx * sin);
  if (zone.front?.sky) {
    const off = along - (zone.near + zone.far) / 2;
    return Math.sqrt(off * off + across * across) - skyFrontRadius(zone);
  }
  const c = Math.max(0, (along - zone.near) / zoneLength(zone));
  if (zone.edge) return Math.max(zone.near - along, across - zoneHalfWidth(zone, c));
  return Math.max(zone.near - along, along - zone.far, across - zoneHalfWidth(zone, Math.min(1, c)));
}

function skyOutline(zone: Zone, pad: number, segments: number): [u: number, v: number][] {
  const r = skyFrontRadius(zone) + pad;
  const middle = (zone.near + zone.far) / 2;
  return Array.from({ length: 4 * segments }, (_, j) => {
    const a = Math.PI + (2 * Math.PI * j) / (4 * segments);
    return [middle + r * Math.cos(a), r * Math.sin(a)];
  });
}

function wedgeOutline(zone: Zone, pad: number, segments: number): [u: number, v: number][] {
  const span = edgeSpan(zone);
  const count = zone.edge ? Math.ceil(segments * span) : segments;
  const left: [number, number][] = [];
  const right: [number, number][] = [];
  for (let j = 0; j <= count; j++) {
    const q = (j / count) * span;
    const half = zoneHalfWidth(zone, q) + pad;
    const u = zone.near + zoneLength(zone) * q + (j === 0 ? -pad : j === count ? pad : 0);
    left.push([u, -half]);
    right.push([u, half]);
  }
  return [...left, ...right.reverse()];
}

/** The zone's outline, grown outward by `pad`; the first point is not repeated. */
export function zoneOutline(zone: Zone, pad = 0, segments = 14): Point[] {
  if (zone.belt !== undefined) {
    const [inner, outer] = beltOutline(zone, pad);
    const seam = [outer[0], inner[0]].filter((point) => point !== undefined);
    return [...outer, ...seam, ...inner.reverse()];
  }
  const { cos, sin } = zone;
  const frame = zone.front?.sky ? skyOutline(zone, pad, segments) : wedgeOutline(zone, pad, segments);
  const points = frame.map(([u, v]): Point => [u * cos - v * sin + originX(zone), u * sin + v * cos + originZ(zone)]);
  return zone.edge ? tidyOutline(points) : points;
}

export const zoneCentre = (zone: Zone): Point => sectorPoint(zone, 0.5, 0);

export function zoneSize(zone: Zone): number {
  if (zone.belt !== undefined) return Math.PI * (zone.far ** 2 - zone.near ** 2);
  return zoneLength(zone) * (zone.w0 + zone.w1);
}

/** How far down the pit a point lies, 0 outside to 1 at its floor. */
export function pitDepth(zone: Zone, x: number, z: number): number {
  if (!zone.pit) return 0;
  const f = zoneDepthOf(zone, x, z);
  const across = Math.abs(z * zone.cos - x * zone.sin);
  if (f < PIT_FROM || f > PIT_TO || across > 1.22 * zoneHalfWidth(zone, f)) return 0;
  return Math.min(1, (f - PIT_FROM) / 0.1, (PIT_TO - f) / 0.1);
}

/** Where heroes step onto a front. */
export function frontGatePoint(zone: Zone): Point {
  return sectorPoint(zone, zone.front?.sky ? 0.06 : 0, 0);
}

/** Where the road to a front leaves the home map. */
export function passPoint(zone: Zone): Point {
  return polarPoint(294, zone.angle);
}

export function frontIconSpots(zone: Zone): readonly Point[] {
  return zone.front?.sky ? PORTAL_SPOTS : [passPoint(zone)];
}

/** The front's label hangs at the way in that is nearest to the viewer. */
export function passLabelPoint(zone: Zone, x: number, z: number): Point {
  let best: Point = passPoint(zone);
  let least = Number.POSITIVE_INFINITY;
  for (const spot of frontIconSpots(zone)) {
    const d = (spot[0] - x) ** 2 + (spot[1] - z) ** 2;
    if (d < least) {
      least = d;
      best = spot;
    }
  }
  return best;
}
