import { Vector3 } from 'three';
import { DECAL } from '../ids';
import { type Point, randomIn } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectOptions, ShootOptions } from '../types';
import { above, anyAngle, around, toVec } from './kit';

/** What the dangers of nature have in common: ways and fronts, marks that warn of them, and their blows. Lengths are in world units. */

export interface PathLine {
  readonly L: number;
  /** The point at that length, and the direction over the ground there. */
  at(s: number, out: Vector3, dirOut?: Vector3): Vector3;
}

function measured(given: readonly Point[], length: (a: Point, b: Point) => number): PathLine {
  const points = given.map(toVec);
  const ends = [0];
  points.forEach((point, k) => {
    const before = points[k - 1];
    if (before) ends.push((ends[k - 1] ?? 0) + length(before, point));
  });
  const L = ends.at(-1) ?? 0;
  return {
    L,
    at(s, out, dirOut) {
      const along = Math.max(0, Math.min(L, s));
      let k = 0;
      while (k < points.length - 2 && (ends[k + 1] ?? L) < along) k++;
      const from = points[k] ?? out;
      const to = points[k + 1] ?? from;
      const far = (ends[k + 1] ?? 0) - (ends[k] ?? 0);
      if (dirOut) {
        dirOut.set(to.x - from.x, 0, to.z - from.z);
        if (dirOut.lengthSq() < 1e-8) dirOut.set(0, 0, 1);
        else dirOut.normalize();
      }
      return far > 1e-6 ? out.lerpVectors(from, to, (along - (ends[k] ?? 0)) / far) : out.copy(from);
    },
  };
}

/** A way through at least two points. */
export const polyPath = (points: readonly Point[]): PathLine =>
  measured(points, (a, b) => Math.hypot(b.x - a.x, b.y - a.y, b.z - a.z));

/** The same, measured over flat ground. */
export const groundPath = (points: readonly Point[]): PathLine =>
  measured(points, (a, b) => Math.hypot(b.x - a.x, b.z - a.z));

export interface StraightLane {
  readonly lane: PathLine;
  readonly start: Vector3;
  readonly end: Vector3;
  /** Its direction over the ground. */
  readonly way: Vector3;
}

/** From one point to another; a lane that leads nowhere is still a centimetre long. */
export function straightLane(from: Point, to: Point): StraightLane {
  const [start, end, way] = [toVec(from), toVec(to), new Vector3()];
  if (start.distanceTo(end) < 0.01) end.z += 0.01;
  const lane = polyPath([start, end]);
  lane.at(0, new Vector3(), way);
  return { lane, start, end, way };
}

interface Front {
  readonly delay: number;
  readonly length: number;
  readonly speed: number;
  readonly step: number;
}

/** Calls `fn` at every step that a front passes on its way. */
export function stepAlong(
  vfx: VFXSystem,
  { delay, length, speed, step }: Front,
  fn: (s: number, index: number) => void,
): void {
  let next = 0;
  let index = 0;
  const advance = (progress: number): void => {
    const front = progress * length + 1e-6;
    while (next <= front) {
      fn(next, index++);
      next += step;
    }
  };
  vfx.tween(length / speed, advance, delay);
}

/** A blow about every `spacing`, at the moment the front is there. */
export function pathHits(path: PathLine, start: number, speed: number, spacing: number, radius: number): EffectHit[] {
  const count = Math.max(1, Math.round(path.L / spacing));
  return Array.from({ length: count + 1 }, (_, j) => {
    const s = (path.L * j) / count;
    return { time: start + s / speed, position: path.at(s, new Vector3()), radius, kind: 'damage' };
  });
}

export function shakeUnlessOff(
  vfx: VFXSystem,
  { shake }: EffectOptions,
  delay: number,
  strength: number,
  duration: number,
): void {
  if (shake === false) return;
  if (delay <= 0) vfx.shake(strength, duration);
  else vfx.after(delay, () => vfx.shake(strength, duration));
}

/** So far across a lane (world units, to the right of its direction), and so high. */
export function sidePoint(out: Vector3, { x, y, z }: Point, way: Point, across: number, height: number): Vector3 {
  return out.set(x - way.z * across, y + height, z + way.x * across);
}

// Warnings on the ground

interface WarningLook {
  readonly color: number;
  readonly alpha: number;
}

interface LaneWarning extends WarningLook {
  readonly width: number;
  /** Of the front, which sets off after `warn` seconds. */
  readonly speed: number;
  readonly warn: number;
  /** From disc to disc, as a share of the width. */
  readonly spacing: number;
  readonly spin: number;
}

/**
 * Discs along a lane, each of which goes out as the front has passed it. `also` adds something to a disc, and gets its
 * place in the row from 0 to 1 and the seconds until it goes out.
 */
export function laneWarning(
  vfx: VFXSystem,
  path: PathLine,
  { width, speed, warn, color, alpha, spacing, spin }: LaneWarning,
  also?: (at: Vector3, share: number, until: number) => void,
): void {
  const count = Math.max(2, Math.ceil(path.L / (spacing * width)));
  const at = new Vector3();
  for (let j = 0; j < count; j++) {
    const s = (path.L * (j + 0.5)) / count;
    vfx.decal(DECAL.AOE, path.at(s, at), {
      r1: (0.5 * width) / vfx.unit,
      duration: warn + s / speed + 0.05,
      color,
      alpha,
      spin: j % 2 ? spin : -spin,
    });
    also?.(at, j / count, warn + s / speed);
  }
}

/** Three rings that close in on the target from `from` times the radius (effect units); the last has a colour of its own. */
export function closingRings(
  vfx: VFXSystem,
  target: Point,
  radius: number,
  warn: number,
  look: WarningLook & { readonly from: number; readonly lastColor: number },
): void {
  for (let k = 0; k < 3; k++) {
    vfx.decal(DECAL.SHOCKWAVE, target, {
      r0: look.from * radius,
      r1: (0.5 - 0.12 * k) * radius,
      duration: warn / 3 + 0.12,
      delay: (k * warn) / 3,
      color: k < 2 ? look.color : look.lastColor,
      alpha: look.alpha,
    });
  }
}

/** Three ripples, each a little wider than the one before: `base` is the first one's share of the radius (effect units). */
export function openingRipples(
  vfx: VFXSystem,
  centre: Point,
  radius: number,
  warn: number,
  { base, color, alpha }: WarningLook & { readonly base: number },
): void {
  for (let k = 0; k < 3; k++) {
    const r1 = (base + 0.15 * k) * radius;
    vfx.decal(DECAL.SHOCKWAVE, centre, { r0: 0.2, r1, duration: 0.5, delay: (k * warn) / 3, color, alpha });
  }
}

// What breaks off a ceiling

interface CeilingDrops {
  readonly count: number;
  readonly radius: number;
  readonly warn: number;
  /** Seconds from each drop to the next. */
  readonly stagger: number;
  readonly fall: number;
  /** Sizes of the first, which falls near the middle, and of those on the ring around it. */
  readonly first: readonly [number, number];
  readonly others: readonly [number, number];
  readonly sway: number;
  /** How far into the ground they go. */
  readonly sink: number;
  readonly stick: readonly [number, number];
  /** When they break, as a share of the time they stick. */
  readonly breaks: number;
  readonly look: ShootOptions;
  readonly hit: (land: Vector3, time: number, first: boolean) => void;
  readonly shatter: (land: Vector3, time: number, size: number, first: boolean) => void;
}

export function dropFromCeiling(vfx: VFXSystem, target: Point, drops: CeilingDrops): void {
  const { count, warn, stagger, fall, sway, sink, breaks, look, hit, shatter } = drops;
  const reach = drops.radius * vfx.unit;
  const base = anyAngle();
  for (let j = 0; j < count; j++) {
    const first = j === 0;
    const angle = first ? base : base + (2 * Math.PI * (j - 1)) / Math.max(1, count - 1) + randomIn(-0.3, 0.3);
    const land = around(vfx, target, angle, reach * (first ? randomIn(0, 0.15) : randomIn(0.45, 0.8)));
    const size = randomIn(...(first ? drops.first : drops.others));
    const stick = randomIn(...drops.stick);
    const time = warn + stagger * j;
    const start = above(vfx, land, 15);
    start.x += randomIn(-sway, sway) * vfx.unit;
    start.z += randomIn(-sway, sway) * vfx.unit;
    const flight = { delay: time - fall, duration: fall, stick, scale: size };
    vfx.shoot('crystal', start, above(vfx, land, -sink), { ...look, ...flight });
    hit(land, time, first);
    shatter(land, time + breaks * stick, size, first);
  }
}

/** A blow that hurts and stuns at once. */
export const stunningBlow = (time: number, target: Point, radius: number, stun: number): EffectHit[] => {
  const blow = { time, position: toVec(target), radius };
  return [
    { ...blow, kind: 'damage' },
    { ...blow, kind: 'stun', duration: stun },
  ];
};

interface Ticks {
  readonly start: number;
  readonly beat: number;
  readonly lasts: number;
  /** The first blow that counts: 1 leaves out the one at the start. */
  readonly from?: number;
}

/** Blows of a lasting area, one every `beat` from its start for as long as it lasts. */
export function tickHits(centre: Point, radius: number, { start, beat, lasts, from = 0 }: Ticks): EffectHit[] {
  const hits: EffectHit[] = [];
  const position = toVec(centre);
  for (let j = from; j * beat <= lasts + 1e-6; j++) {
    hits.push({ time: start + j * beat, position, radius, kind: 'damage', tick: true });
  }
  return hits;
}
