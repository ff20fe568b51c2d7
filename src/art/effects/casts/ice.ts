/*
 * Builds four ice casts: icicles that drop on a circle, an avalanche down a straight lane, ground
 * ice that cracks and breaks, and a blizzard that circles a spot. The first three play a warning,
 * then an impact at the time warn, and their helpers receive that time as a delay; the blizzard
 * starts at once and lasts. Visibility checks guard visuals, while the returned duration, hits and
 * area are computed regardless. Sizes are in effect units for decals and bursts, and are
 * multiplied by vfx.unit for places, lanes and hits. The avalanche's helpers write into shared
 * scratch vectors, so the order of their calls matters.
 */
import { Vector3 } from 'three';
import { clamp } from '../../../core/math';
import { DECAL } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectNeeds, EffectResult, EffectTable } from '../types';
import { impact } from '../vocab';
import { above, anyAngle, around, toVec } from './kit';
import {
  dropFromCeiling,
  laneWarning,
  pathHits,
  type StraightLane,
  shakeUnlessOff,
  sidePoint,
  stepAlong,
  straightLane,
  stunningBlow,
  tickHits,
} from './nature';
import {
  BLIZZARD_FLAKES,
  BLIZZARD_PUFFS,
  BLIZZARD_STREAKS,
  FOAM,
  FROST_MOTES,
  ICE_CHIPS,
  ICE_GLINTS,
  ICE_MIST,
  ICE_SPLINTERS,
  ICE_THEME,
  SNOW_CHUNKS,
  SNOW_CLOUD,
  SNOW_PUFF,
  SPRAY_MIST,
  WATER_BLOB,
  WATER_DROPS,
  WATER_JET,
  WATER_THEME,
} from './naturelooks';

/** Icicles, avalanches, cracking ice and blizzards. */

const { core: ICE_CORE, edge: ICE_EDGE, glow, star, spark } = ICE_THEME;
const SNOW = 0xeaf6ff;
const ICE_BLOCK = { tint: 0xa8e4ff, tintMix: 0.88 } as const;

// Icicles

const ICICLE_TRAILS = [
  { width: 0.8, length: 0.12, color: ICE_EDGE, intensity: 0.9 },
  { width: 0.22, length: 0.1, color: 0xffffff, intensity: 1.3 },
];

function buzSarkiti(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 2.5, warn = 1.2 } = options;
  // A count of zero or less still drops one icicle.
  const count = Math.max(1, options.count ?? 5);
  // Half the warning, within limits: a warning of 0.4 gives a fall of 0.2 seconds, and from 0.68
  // on it stays at 0.34, so long warnings do not slow the icicles down.
  const fall = clamp(0.5 * warn, 0.15, 0.34);
  if (vfx.isVisible(target, (radius + 8) * vfx.unit)) {
    icicleWarning(vfx, target, radius, warn, fall);
    dropFromCeiling(vfx, target, {
      count,
      radius,
      warn,
      fall,
      stagger: 0.08,
      sway: 0.8,
      sink: 0.3,
      stick: [0.55, 0.85],
      breaks: 0.7,
      first: [3.6, 4],
      others: [2.5, 3.3],
      look: { tint: 0x9fe0ff, tintMix: 0.9, emissive: 0.4, trails: ICICLE_TRAILS },
      // The callbacks receive the landing place and time of a single icicle, so impact and
      // shattering follow the stagger and not the shared warning time.
      hit: (land, time, first) => icicleHit(vfx, land, time, first),
      shatter: (land, time, size) => icicleBreaks(vfx, land, time, size),
    });
    frozenCircle(vfx, target, radius, warn, count);
  }
  shakeUnlessOff(vfx, options, warn, 0.4, 0.35);
  // The 0.08 repeats the stagger above and has to change with it: five icicles and a warning of
  // 1.2 give 3 seconds. The blow covers the whole circle at the time warn; the number of icicles
  // plays no part in it.
  return { duration: warn + 0.08 * count + 1.4, hits: stunningBlow(warn, target, radius * vfx.unit, 0.6) };
}

function icicleWarning(vfx: VFXSystem, target: Point, radius: number, warn: number, fall: number): void {
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: 0x8fdcff, alpha: 0.95, spin: -0.3 });
  const rime = { r0: 0.5 * radius, r1: 0.9 * radius, duration: warn + 0.3, color: 0x9fdcff, alpha: 0.5 };
  vfx.decal(DECAL.FROST, target, { ...rime, additive: 0.55 });
  vfx.decal(DECAL.SOFT, target, { r0: 0.5, r1: 0.7 * radius, duration: warn, color: 0x0c1c2a, alpha: 0.45 });
  // The motes start 3.4 units up and get a negative upward speed, so they sink into the circle
  // during the warning.
  const motes = { flat: true, radius: 0.85 * radius, speed: [0, 0.5], up: -1.5, jitter: 0.85 * warn } as const;
  vfx.burst(FROST_MOTES, above(vfx, target, 3.4), vfx.n(14), motes);
  const chips = {
    flat: true,
    radius: 0.7 * radius,
    speed: [0, 0.5],
    jitter: 0.7 * warn,
    life: 0.8,
    sizeMul: 0.7,
  } as const;
  vfx.burst(ICE_CHIPS, above(vfx, target, 4), vfx.n(5), chips);
  vfx.sound('buzOlusum', target, 0, { gain: 0.9 });
  // The crack is heard 0.12 seconds before the icicles let go, at 0.74 for the default warning. A
  // very short warning plays it at once.
  vfx.sound('buzCatlama', target, Math.max(0, warn - fall - 0.12), { gain: 0.8, rate: 1.2 });
}

function icicleHit(vfx: VFXSystem, land: Point, delay: number, first: boolean): void {
  const low = above(vfx, land, 0.2);
  // The first icicle is the main one: it gets a larger impact, more chips and powder, and a
  // second, heavier sound below.
  impact(vfx, low, land, ICE_THEME, { size: first ? 1.3 : 0.9, delay });
  vfx.burst(ICE_CHIPS, low, vfx.n(first ? 10 : 6), { delay, dir: UP, spread: 1.1, speed: [3, 7] });
  const powder = { flat: true, speed: [1.5, 3.5], up: 0.5, sizeMul: 0.5, life: 0.7 } as const;
  vfx.burst(SNOW_PUFF, low, vfx.n(first ? 4 : 2), { ...powder, delay });
  vfx.burst(ICE_MIST, low, vfx.n(3), { delay, speed: [1.5, 4], up: 1.5 });
  vfx.sound('buzKirilma', land, delay, { gain: first ? 1.1 : 0.7 });
  if (first) vfx.sound('tasCarpma', land, delay, { gain: 0.7 });
}

function icicleBreaks(vfx: VFXSystem, land: Point, delay: number, size: number): void {
  // Chips come from three heights along the standing icicle, so it seems to break over its whole
  // length: for size 4 at 0.3, 1.42 and 2.54 units.
  for (const share of [0, 0.28, 0.56]) {
    const at = above(vfx, land, 0.3 + share * size);
    vfx.burst(ICE_CHIPS, at, vfx.n(4), { delay, speed: [1.5, 5], up: 1, sizeMul: 1.2 });
    vfx.burst(ICE_MIST, at, vfx.n(2), { delay, speed: [0.5, 2] });
  }
  const middle = above(vfx, land, 0.5 * size);
  vfx.burst(glow, middle, 1, { delay, sizeMul: 1.6 });
  vfx.burst(ICE_GLINTS, middle, vfx.n(2), { delay, speed: [0.5, 1.5] });
  vfx.sound('buzKirilma', land, delay, { gain: 0.45, rate: 1.25 });
}

function frozenCircle(vfx: VFXSystem, target: Point, radius: number, delay: number, count: number): void {
  const heart = above(vfx, target, 0.6);
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.4, r1: radius + 1, duration: 0.45, color: ICE_CORE, delay });
  // The inner ring waits for half of the stagger, 0.2 seconds for five icicles, and so falls
  // between the first and the last landing.
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 0.6 * radius, duration: 0.3, delay: delay + 0.04 * count });
  const rime = { r0: 0.6 * radius, r1: 1.05 * radius, duration: 2.8, color: 0x9fdcff, alpha: 0.95, additive: 0.55 };
  vfx.decal(DECAL.FROST, target, { ...rime, delay });
  vfx.burst(star, heart, vfx.n(2), { delay, speed: [0.5, 1.5], sizeMul: 1.6 });
  const after = { delay: delay + 0.05, radius: 0.4 * radius };
  vfx.burst(ICE_GLINTS, target, vfx.n(9), { ...after, flat: true, speed: [1, 3], up: 0.3 });
  vfx.burst(ICE_MIST, heart, vfx.n(10), { ...after, speed: [1.5, 4], up: 1.5 });
}

// The avalanche

interface Slide extends StraightLane {
  /**
   * Full width in effect units; shares of it run from -0.5 to 0.5 across the lane.
   */
  readonly width: number;
  /**
   * Effect units per second, multiplied by vfx.unit wherever it meets the lane's length.
   */
  readonly speed: number;
}

function cig(vfx: VFXSystem, options: EffectNeeds<'from' | 'to'>): EffectResult {
  const { width = 7, warn = 1.5, speed = 14, shake } = options;
  const { unit } = vfx;
  const slide = { ...straightLane(options.from, options.to), width, speed };
  const { lane, start, end } = slide;
  // When the front reaches the end: 42 units at speed 14 after a warning of 1.5 give 4.5 seconds.
  const stops = warn + lane.L / (speed * unit);
  // The lane and its upper end are tested apart, so the burst at the start is left out when only
  // the far part is in view.
  if (vfx.isVisibleSegment(start, end, (width + 2) * unit)) slideWarning(vfx, slide, warn);
  if (vfx.isVisible(start, (width + 3) * unit)) slideBreaks(vfx, start, width, warn);
  // A faint rumble lasts through the warning, then a strong jolt comes as the snow breaks loose.
  shakeUnlessOff(vfx, options, 0, 0.12, warn);
  shakeUnlessOff(vfx, options, warn, 0.6, 0.8);
  const at = new Vector3();
  // The front moves in steps of 1.1 units. Every fifth step shakes the camera, about every 0.39
  // seconds at speed 14, whether or not that stretch is visible; snow is drawn only where it is.
  stepAlong(vfx, { delay: warn, length: lane.L, speed: speed * unit, step: 1.1 * unit }, (s, index) => {
    if (index % 5 === 4 && shake !== false) vfx.shake(0.38, 0.5);
    if (vfx.isVisible(lane.at(s, at), (width + 4) * unit)) rollingSnow(vfx, slide, at, s, index);
  });
  // Runs on arrival, so slideEnds needs no delays and the visibility test uses the camera of that
  // moment.
  vfx.after(stops, () => {
    if (vfx.isVisible(end, (width + 4) * unit)) slideEnds(vfx, slide);
  });
  // Hits reach half the width to either side of the lane, and travel at the same speed and after
  // the same warning as the visible front.
  const hits = pathHits(lane, warn, speed * unit, 3 * unit, (width / 2) * unit);
  return { duration: stops + 1.6, hits };
}

function slideWarning(vfx: VFXSystem, { lane, start, way, width, speed }: Slide, warn: number): void {
  const { unit } = vfx;
  const discs = { spacing: 0.62, color: 0xdff2ff, alpha: 0.8, spin: 0.25 };
  laneWarning(vfx, lane, { width: width * unit, speed: speed * unit, warn, ...discs }, (at, share) => {
    const ripple = { r0: 0.3 * width, r1: 0.52 * width, duration: 0.5, color: SNOW, alpha: 0.16, additive: 1 };
    for (let run = 0; run < 3; run++) {
      // Three ripples run through the lane within the warning. At share 0.5 and a warning of 1.5
      // they start at 0.2, 0.7 and 1.2 seconds; even at share 1 the last starts at 1.4, before the
      // snow does.
      vfx.decal(DECAL.SOFT, at, { ...ripple, delay: ((run + 0.8 * share) * warn) / 3 });
    }
  });
  const trickle = { flat: true, radius: 0.4 * width, speed: [0.3, 1], up: 0.5, jitter: warn, sizeMul: 0.5 } as const;
  vfx.burst(SNOW_PUFF, start, vfx.n(6), trickle);
  const motes = { flat: true, radius: 0.45 * width, speed: [0.5, 2], jitter: warn } as const;
  vfx.burst(FROST_MOTES, above(vfx, start, 1.5), vfx.n(8), motes);
  // A few small lumps roll ahead as a first sign.
  for (let j = 0; j < 3; j++) {
    const from = sidePoint(new Vector3(), start, way, randomIn(-0.4, 0.4) * width * unit, 0.3 * unit);
    const to = from
      .clone()
      .addScaledVector(way, randomIn(2.5, 5) * unit)
      .setY(start.y + 0.15 * unit);
    vfx.shoot('rock', from, to, {
      delay: randomIn(0.2, Math.max(0.2, 0.8 * warn)),
      duration: randomIn(0.5, 0.8),
      arc: randomIn(0.4, 0.9),
      scale: randomIn(0.3, 0.5),
      pitchSpin: randomIn(8, 14),
      stick: 0.6,
      tint: 0xe6f4ff,
      tintMix: 0.85,
    });
  }
  vfx.sound('cigGurultu', start, Math.max(0, warn - 1.4));
}

function slideBreaks(vfx: VFXSystem, start: Point, width: number, delay: number): void {
  const powder = { flat: true, radius: 0.45 * width, speed: [1, 3], up: 1.5 } as const;
  vfx.burst(SNOW_PUFF, above(vfx, start, 0.8), vfx.n(8), { ...powder, delay });
  const chunks = { dir: UP, spread: 1.1, speed: [4, 10], radius: 0.4 * width } as const;
  vfx.burst(SNOW_CHUNKS, above(vfx, start, 0.5), vfx.n(12), { ...chunks, delay });
  vfx.decal(DECAL.SHOCKWAVE, start, { r0: 0.5, r1: 0.7 * width, duration: 0.5, color: SNOW, delay });
  vfx.sound('yerSarsinti', start, delay, { gain: 0.8 });
}

/**
 * Scratch vectors for the avalanche: rollingSnow and slideEnds overwrite them again and again, so
 * nothing may rely on their values across calls.
 */
const [spot, drift] = [new Vector3(), new Vector3()];

function rollingSnow(vfx: VFXSystem, slide: Slide, at: Point, s: number, index: number): void {
  const { way, width, speed } = slide;
  const { unit } = vfx;
  const side = (share: number, height: number): Vector3 =>
    sidePoint(spot, at, way, share * width * unit, height * unit);
  // Forward speed as a share of the front's speed, with an upward part. The result is drift
  // itself, so a burst has to be issued before along is called for the next one.
  const along = (share: number, up = 0): Vector3 =>
    drift
      .copy(way)
      .multiplyScalar(speed * share)
      .setY(up);
  // One puff in each quarter of the width keeps the front closed: the first lies between -0.475
  // and -0.275 of the width.
  for (let j = 0; j < 4; j++) {
    const puff = { vel: along(randomIn(0.45, 0.7), randomIn(0.5, 2.6)), sizeMul: randomIn(0.85, 1.25) };
    vfx.burst(SNOW_PUFF, side((j + randomIn(0.1, 0.9)) / 4 - 0.5, randomIn(0.4, 1.3)), 1, { ...puff, speed: [0, 1] });
  }
  const crest = { vel: along(0.5, randomIn(1.5, 3.5)), sizeMul: 1.3 };
  vfx.burst(SNOW_PUFF, side(randomIn(-0.4, 0.4), randomIn(1.8, 2.8)), 1, crest);
  // Both bursts of thrown pieces share this velocity, so along must not be called between them.
  const thrown = { vel: along(0.9), dir: UP };
  side(randomIn(-0.45, 0.45), 0.8);
  vfx.burst(SNOW_CHUNKS, spot, vfx.n(3), { ...thrown, spread: 0.9, speed: [2, 6], radius: 0.25 * width });
  vfx.burst(ICE_CHIPS, spot, vfx.n(2), { ...thrown, spread: 0.8, speed: [3, 6], radius: 0.3 * width });
  // Two units behind the front and a little late, so the cloud trails the snow.
  side(randomIn(-0.35, 0.35), randomIn(1.2, 2.4)).addScaledVector(way, -2 * unit);
  vfx.burst(SNOW_CLOUD, spot, 1, { delay: 0.25, speed: [0.2, 1], up: 0.8 });
  if (index % 3 === 0) {
    const left = { r0: 0.42 * width, r1: 0.56 * width, duration: 4.5, color: 0xeaf4fb, alpha: 0.55 };
    vfx.decal(DECAL.SOFT, at, left);
  }
  // Only even steps go on to the shine and a block. Of three blocks in a row one is ice, at steps
  // 0, 6, 12, and two are snow-coloured rock.
  if (index % 2) return;
  const shine = { r0: 0.35 * width, r1: 0.6 * width, duration: 0.6, color: 0xdff2ff, alpha: 0.35, additive: 1 };
  vfx.decal(DECAL.SOFT, at, shine);
  tumblingBlock(vfx, slide, side(randomIn(-0.45, 0.45), 0.5), s, index % 6 === 0);
}

/** Blocks are faster than the snow and tumble ahead of it. */
function tumblingBlock(vfx: VFXSystem, { lane, way, width, speed }: Slide, from: Point, s: number, ice: boolean): void {
  const { unit } = vfx;
  // Near the end the throw is cut so that it aims at most 1.5 units past the lane: at 17 of 20
  // units it is 4.5 or less. A throw of one unit or less is dropped.
  const far = Math.min(lane.L + 1.5 * unit - s, randomIn(4, 7) * unit);
  if (far <= unit) return;
  const end = lane.at(s + far, new Vector3());
  // Needs a vector of its own, since from is the caller's scratch vector and is still used below.
  const land = sidePoint(new Vector3(), end, way, randomIn(-0.45, 0.45) * width * unit, 0.15 * unit);
  const pace = speed * unit;
  // 15 to 35 percent faster than the front: 5.6 units at speed 14 take about 0.3 to 0.35 seconds
  // instead of 0.4.
  const flight = { duration: far / (pace * randomIn(1.15, 1.35)), arc: randomIn(0.8, 2.2), stick: randomIn(0.2, 0.5) };
  const turn = { pitchSpin: randomIn(8, 16), rollSpin: 3 };
  if (ice)
    vfx.shoot('crystal', from, land, { ...flight, ...turn, ...ICE_BLOCK, scale: randomIn(1.2, 1.8), emissive: 0.25 });
  else {
    const clod = { scale: randomIn(0.5, 1.1), tint: 0xe6f4ff, tintMix: 0.85, emissive: 0.05 };
    vfx.shoot('rock', from, land, { ...flight, ...turn, ...clod });
  }
  // Uses the middle of the pace range, 1.25, so the mist comes close to the landing but not
  // exactly with it.
  vfx.burst(ICE_MIST, land, vfx.n(2), { delay: far / (1.25 * pace), speed: [1, 3], up: 1.5 });
}

function slideEnds(vfx: VFXSystem, { end, way, width, speed }: Slide): void {
  const { unit } = vfx;
  // Clouds and puffs alternate by the parity of j, and drift is filled anew for each before its
  // burst.
  for (let j = vfx.n(8) - 1; j >= 0; j--) {
    sidePoint(spot, end, way, randomIn(-0.5, 0.5) * width * unit, randomIn(0.5, 2) * unit);
    drift
      .copy(way)
      .multiplyScalar(speed * randomIn(0.25, 0.5))
      .setY(randomIn(1, 3));
    vfx.burst(j % 2 ? SNOW_CLOUD : SNOW_PUFF, spot, 1, { vel: drift, sizeMul: 1.2 });
  }
  vfx.burst(ICE_MIST, above(vfx, end, 1.2), vfx.n(12), { speed: [2, 6], up: 2, radius: 0.35 * width });
  vfx.decal(DECAL.SHOCKWAVE, end, { r0: 1, r1: 0.75 * width, duration: 0.6, color: SNOW, alpha: 0.8 });
  vfx.sound('tasCarpma', end, 0, { gain: 0.9, rate: 0.8 });
  vfx.sound('dumanPuf', end, 0, { gain: 0.7, rate: 0.8 });
}

// Ice that gives way

/** When each crack comes, as a share of the warning, and how far it reaches. */
const CRACKS = [
  [0, 0.4],
  [0.3, 0.64],
  [0.58, 0.86],
  [0.82, 1.06],
] as const;

function buzCatlagi(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 3.5, warn = 1.4 } = options;
  if (vfx.isVisible(position, (radius + 5) * vfx.unit)) {
    // One random turn is the base for all cracks. The first crack and the large one in iceBreaks
    // use it unchanged, so the pattern stays in place when the ice gives way.
    const rot = anyAngle();
    vfx.decal(DECAL.AOE, position, { r1: radius, duration: warn + 0.05, color: 0x9fdcff, alpha: 0.55, spin: 0.2 });
    CRACKS.forEach(([when, size], f) => {
      // With a radius of 3.5 and a warning of 1.4, the second crack opens at 0.42 seconds and
      // reaches 2.24 units, the last at 1.15 seconds and 3.71 units, slightly past the circle.
      crackOpens(vfx, position, { far: size * radius, delay: when * warn, breaks: warn, rot: rot + 0.9 * f, nth: f });
      shakeUnlessOff(vfx, options, when * warn, 0.07 + 0.035 * f, 0.18);
    });
    iceBreaks(vfx, position, radius, warn, rot);
    waterRises(vfx, position, radius, warn);
    // Seven plates, one for each seventh of the circle; their reach is passed in world units,
    // unlike the radius above.
    for (let j = 0; j < 7; j++) icePlate(vfx, position, radius * vfx.unit, (2 * Math.PI * j) / 7, warn);
  }
  shakeUnlessOff(vfx, options, warn, 0.45, 0.35);
  // A single hit when the ice gives way; the earlier cracks only warn.
  const hit = { time: warn, position: toVec(position), radius: radius * vfx.unit, kind: 'damage' } as const;
  return { duration: warn + 1.6, hits: [hit] };
}

interface Crack {
  /** How far it reaches. */
  readonly far: number;
  /**
   * Seconds from the call until it opens; it must lie before breaks, or the decal would get too
   * short a life.
   */
  readonly delay: number;
  /** When the ice gives way. */
  readonly breaks: number;
  readonly rot: number;
  /** Later ones are louder. */
  readonly nth: number;
}

function crackOpens(vfx: VFXSystem, position: Point, { far, delay, breaks, rot, nth }: Crack): void {
  // However late a crack opens, it stays until 0.12 seconds after the break and so overlaps the
  // large crack that replaces it: opened at 0.42 with the break at 1.4, it lasts 1.1 seconds.
  vfx.decal(DECAL.CRACK, position, { r1: far, duration: breaks - delay + 0.12, color: 0xbfeaff, rot, delay });
  const light = { r0: 0.6 * far, r1: far, duration: 0.3, color: 0xcfefff, alpha: 0.5, additive: 1 };
  vfx.decal(DECAL.SOFT, position, { ...light, delay });
  const wave = { r0: 0.4 * far, r1: far, duration: 0.3, color: 0xdff6ff, alpha: 0.55 };
  vfx.decal(DECAL.SHOCKWAVE, position, { ...wave, delay });
  // Later cracks throw up chips in more places, from a base of 3 for the first to 6 for the
  // fourth.
  for (let left = vfx.n(3 + nth); left > 0; left--) {
    const at = around(vfx, position, anyAngle(), far * randomIn(0.4, 0.95) * vfx.unit, 0.15);
    vfx.burst(ICE_CHIPS, at, 2, { delay, dir: UP, spread: 0.8, speed: [1.5, 4], sizeMul: 0.8 });
    vfx.burst(spark, at, 2, { delay, dir: UP, spread: 0.9, speed: [2, 5] });
  }
  const mist = { flat: true, radius: 0.7 * far, up: 1, speed: [0.3, 1] } as const;
  vfx.burst(ICE_MIST, above(vfx, position, 0.25), vfx.n(2), { ...mist, delay });
  // From crack to crack the sound grows louder and deeper: gain 0.6 to 0.99, rate 1.15 down to
  // 0.88.
  vfx.sound('buzCatlama', position, delay, { gain: 0.6 + 0.13 * nth, rate: 1.15 - 0.09 * nth });
}

function iceBreaks(vfx: VFXSystem, position: Point, radius: number, delay: number, rot: number): void {
  const low = above(vfx, position, 0.25);
  // The dark disc stands for the open water; its start coincides with the break, just before
  // waterRises sends up the splash.
  vfx.decal(DECAL.SOFT, position, {
    r0: 0.5 * radius,
    r1: 0.92 * radius,
    duration: 4.4,
    color: 0x0a3144,
    alpha: 0.9,
    delay,
  });
  vfx.decal(DECAL.CRACK, position, { r1: 1.1 * radius, duration: 3.8, color: 0xbfeaff, rot, delay });
  vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.4, r1: radius + 1.3, duration: 0.5, color: ICE_CORE, delay });
  vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.3, r1: 0.7 * radius, duration: 0.35, delay });
  vfx.burst(glow, low, 1, { delay, sizeMul: 3.6 });
  vfx.burst(star, low, vfx.n(2), { delay, speed: [0.5, 2], sizeMul: 1.8 });
  const up = { delay, dir: UP };
  vfx.burst(ICE_CHIPS, low, vfx.n(28), { ...up, spread: 1, speed: [5, 12], radius: 0.5 * radius, sizeMul: 1.2 });
  vfx.burst(ICE_SPLINTERS, low, vfx.n(10), { ...up, spread: 0.8, speed: [5, 10], radius: 0.4 * radius });
  const glints = { flat: true, speed: [1.5, 3.5], radius: 0.4 * radius, up: 0.3 } as const;
  vfx.burst(ICE_GLINTS, low, vfx.n(6), { ...glints, delay: delay + 0.05 });
  vfx.sound('buzKirilma', position, delay, { gain: 1.2, rate: 0.8 });
  vfx.sound('buzCatlama', position, delay, { rate: 0.7 });
}

function waterRises(vfx: VFXSystem, position: Point, radius: number, breaks: number): void {
  const low = above(vfx, position, 0.25);
  // The water follows the ice in a fixed order after the break: jet at 0.04 seconds, light at
  // 0.05, blobs at 0.06, first wave at 0.08, foam at 0.15, second wave at 0.3, and small ripples
  // from 0.6 to 1.8.
  const delay = breaks + 0.04;
  const up = { delay, dir: UP };
  const narrow = { speed: [5, 11], radius: 0.25 * radius } as const;
  vfx.burst(WATER_DROPS, low, vfx.n(24), { ...up, ...narrow, spread: 0.55, life: 1 });
  vfx.burst(WATER_JET, low, vfx.n(14), { ...up, ...narrow, spread: 0.4, jitter: 0.12, sizeMul: 1.2 });
  vfx.burst(WATER_THEME.glow, low, 1, { delay, sizeMul: 2.6 });
  vfx.burst(SPRAY_MIST, low, vfx.n(12), { ...up, spread: 0.8, speed: [4, 8], life: 1.1 });
  const splash = { flat: true, speed: [2.5, 6], radius: 0.3 * radius, up: 0.8, sizeMul: 1.2 } as const;
  vfx.burst(WATER_BLOB, low, vfx.n(16), { ...splash, delay: breaks + 0.06 });
  const foam = { flat: true, radius: 0.5 * radius, speed: [0.3, 1], up: 0.6, jitter: 0.6 } as const;
  vfx.burst(FOAM, low, vfx.n(6), { ...foam, delay: breaks + 0.15 });
  const light = { r0: 0.3 * radius, r1: 0.8 * radius, duration: 1.3, color: 0x4fc8ea, alpha: 0.6, additive: 1 };
  vfx.decal(DECAL.SOFT, position, { ...light, delay: breaks + 0.05 });
  const wave = { r0: 0.3, r1: 0.95 * radius, duration: 0.7, color: 0xeafcff, alpha: 1.5 };
  vfx.decal(DECAL.SHOCKWAVE, position, { ...wave, delay: breaks + 0.08 });
  const second = { r0: 0.3, r1: 0.85 * radius, duration: 0.9, color: 0x6fd0f0, alpha: 0.7 };
  vfx.decal(DECAL.SHOCKWAVE, position, { ...second, delay: breaks + 0.3 });
  for (let left = vfx.n(5); left > 0; left--) {
    // Ripples stay within 60 percent of the radius, inside the dark disc.
    const at = around(vfx, position, anyAngle(), radius * randomIn(0.1, 0.6) * vfx.unit);
    const ripple = { r0: 0.15, r1: randomIn(0.8, 1.5), duration: 0.6, color: 0x8fe0f5, alpha: 0.55 };
    vfx.decal(DECAL.SHOCKWAVE, at, { ...ripple, delay: breaks + randomIn(0.6, 1.8) });
  }
  vfx.sound('dumanPuf', position, delay, { gain: 0.9, rate: 1.1 });
}

function icePlate(vfx: VFXSystem, position: Point, reach: number, course: number, delay: number): void {
  // Courses are about 0.9 radians apart and stray by 0.3 at most, so neighbouring plates never
  // cross. Start and landing use the same angle, which sends the plate straight outward.
  const angle = course + randomIn(-0.3, 0.3);
  const duration = randomIn(0.55, 0.85);
  const from = around(vfx, position, angle, reach * randomIn(0.1, 0.4), -0.2);
  const land = around(vfx, position, angle, reach * randomIn(0.6, 1.2), 0.1);
  const flight = { delay, duration, arc: randomIn(2.2, 4), pitchSpin: randomIn(7, 14), stick: randomIn(0.5, 1) };
  vfx.shoot('crystal', from, land, { ...flight, ...ICE_BLOCK, scale: randomIn(1.1, 1.9), emissive: 0.22 });
  // Mist and ring wait for this plate's own random flight time, so the landings do not all come at
  // once.
  const lands = delay + duration;
  vfx.burst(ICE_MIST, land, vfx.n(2), { delay: lands, speed: [0.8, 2], up: 1 });
  const ring = { r0: 0.1, r1: 0.8, duration: 0.35, color: 0xdff8ff, alpha: 0.6 };
  vfx.decal(DECAL.SHOCKWAVE, land, { ...ring, delay: lands });
}

// The blizzard

function karFirtinasi(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 5, duration = 4, clockwise = false } = options;
  const reach = radius * vfx.unit;
  // The sign for everything that turns: it sets the vortex decal's spin, the flakes' velocity and
  // the direction of the streaks.
  const turn = clockwise ? -1 : 1;
  const center = toVec(position);
  // The ground decals are tested for visibility once, at the cast, while the snow is attached in
  // either case with a radius of its own.
  if (vfx.isVisible(position, (radius + 4) * vfx.unit)) blizzardGround(vfx, position, radius, duration, turn);
  vfx.attach(center, swirl(vfx, reach, duration, turn), duration, 0.07, { radius: radius + 4 });
  const area = { center, radius: reach, start: 0, duration };
  return {
    duration: duration + 0.8,
    hits: tickHits(position, reach, { start: 0, beat: 1, lasts: duration, from: 1 }),
    area,
  };
}

function blizzardGround(vfx: VFXSystem, position: Point, radius: number, duration: number, turn: number): void {
  const rime = { color: 0xa8e0ff, additive: 0.55 };
  const middle = { r0: 0.25 * radius, r1: 0.5 * radius, duration: duration + 1.3, alpha: 0.6 };
  vfx.decal(DECAL.FROST, position, { ...rime, ...middle });
  const first = anyAngle();
  for (let j = 0; j < 6; j++) {
    const far = radius * randomIn(0.5, 0.62) * vfx.unit;
    const at = around(vfx, position, first + (2 * Math.PI * j) / 6, far);
    // Each patch starts 0.12 seconds after the one before and lives that much shorter, so all six
    // end together at duration + 1.25, which is 5.25 for a blizzard of 4 seconds.
    const patch = { r0: 0.18 * radius, r1: radius * randomIn(0.36, 0.44), duration: duration + 1.1 - 0.12 * j };
    vfx.decal(DECAL.FROST, at, { ...rime, ...patch, alpha: 0.5, delay: 0.15 + 0.12 * j });
  }
  const vortex = { r0: 0.5 * radius, r1: 1.05 * radius, duration: duration + 0.7, color: 0xcfeaff, alpha: 0.7 };
  vfx.decal(DECAL.VORTEX, position, { ...vortex, additive: 1, spin: 1.5 * turn });
  const haze = { r0: 0.5 * radius, r1: radius, duration: duration + 0.9, color: SNOW, alpha: 0.22 };
  vfx.decal(DECAL.SOFT, position, haze);
  // One gust per full second, 0.15 seconds ahead of it: 0.85, 1.85 and so on. A blizzard shorter
  // than a second has none.
  for (let t = 1; t <= duration; t++) {
    const gust = { r0: 0.55 * radius, r1: 1.02 * radius, duration: 0.6, color: 0xdff2ff, alpha: 0.45 };
    vfx.decal(DECAL.SHOCKWAVE, position, { ...gust, delay: t - 0.15 });
  }
  // Plays faster for short blizzards and slower for long ones: 4 seconds give rate 1, 2 seconds
  // are held at 1.25 and 8 seconds at 0.75.
  vfx.sound('tipi', position, 0, { rate: clamp(4.4 / (duration + 0.4), 0.75, 1.25) });
}

/** A flake's distance from the middle, and its speeds: around it, toward it and upward. */
interface Flake {
  /**
   * In world units already, unlike the height and speeds below, which blow multiplies by unit.
   */
  readonly far: number;
  readonly height: number;
  readonly speed: number;
  readonly inward?: number;
  readonly up?: number;
  readonly size?: number;
}

/** Snow on its way around, thinner at the start and at the end; written straight into the pool, for it is a lot. */
function swirl(vfx: VFXSystem, reach: number, duration: number, turn: number) {
  const { particles, unit } = vfx;
  // One pair per blizzard, refilled for each streak of wind.
  const [from, to] = [new Vector3(), new Vector3()];
  return ({ x, y, z }: Point, index: number, elapsed: number): void => {
    // Rises over the first half second and falls over the last 0.6: with a duration of 4 it is 0.5
    // both at 0.25 and at 3.7 seconds. The draws below compare it with a random number, so it acts
    // as the chance that a flake appears.
    const strength = Math.min(1, elapsed / 0.5) * Math.min(1, (duration - elapsed) / 0.6);
    // The storm opens from 45 percent of its reach to all of it within 0.7 seconds; halfway, at
    // 0.35, it is at 72.5 percent.
    const wide = reach * (0.45 + 0.55 * Math.min(1, elapsed / 0.7));
    const blow = (preset: typeof BLIZZARD_FLAKES, flake: Flake): void => {
      const { far, height, speed, inward = 0, up = 0, size = 1 } = flake;
      const angle = anyAngle();
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const [run, pull] = [speed * unit * turn, inward * unit];
      // The run part is at right angles to the radius and the pull part points to the middle. At
      // angle 0 the flake sits on +x, runs toward +z and is drawn toward -x; a turn of -1 reverses
      // the run alone.
      const [vx, vz] = [-sin * run - cos * pull, cos * run - sin * pull];
      const at = vfx.time;
      particles.emit(preset, x + cos * far, y + height * unit, z + sin * far, vx, up * unit, vz, at, -1, size);
    };
    for (let left = vfx.n(5); left > 0; left--) {
      if (Math.random() > strength) continue;
      // The square root favours the outer part, where there is more room to fill: a draw of 0.25
      // gives 0.625 and not 0.44.
      const share = 0.25 + 0.75 * Math.sqrt(Math.random());
      // Flakes farther out are faster; at a quarter of the width they have about 59 percent of the
      // drawn speed.
      const speed = randomIn(6, 10) * (0.45 + 0.55 * share);
      const drift = { height: randomIn(0.2, 2.8), inward: randomIn(0.5, 2), up: randomIn(-0.8, 0.8) };
      blow(BLIZZARD_FLAKES, { far: share * wide, speed, ...drift });
    }
    for (let left = 2; left > 0; left--) {
      if (Math.random() > strength) continue;
      const far = wide * randomIn(0.4, 1);
      blow(BLIZZARD_STREAKS, { far, height: randomIn(0.3, 2.4), speed: randomIn(10, 15), size: 1.4 });
    }
    if (Math.random() < 0.75 * strength) {
      const [far, height] = [wide * randomIn(0.3, 0.9), randomIn(0.6, 2.2)];
      blow(BLIZZARD_PUFFS, { far, height, speed: randomIn(3.5, 6), up: randomIn(0, 0.6) });
    }
    // A streak of wind is tried on every second call only, with the same fading chance.
    if (index % 2 || Math.random() > strength) return;
    const angle = anyAngle();
    // The streak's end lies 0.6 to 0.9 radians further on in the direction of the turn and up to
    // 15 percent nearer to the middle, so it follows the spin and curls inward.
    const next = angle + turn * randomIn(0.6, 0.9);
    const far = wide * randomIn(0.5, 1);
    const end = far * randomIn(0.85, 1);
    const height = y + randomIn(0.4, 2.2) * unit;
    from.set(x + Math.cos(angle) * far, height, z + Math.sin(angle) * far);
    to.set(x + Math.cos(next) * end, height + randomIn(-0.3, 0.3) * unit, z + Math.sin(next) * end);
    vfx.trail(from, to, { duration: 0.26, length: 0.14, width: 0.13, color: SNOW, intensity: 0.8 });
  };
}

/**
 * The keys are the function names, so renaming one changes the name its effect is found under.
 */
export const ICE: EffectTable = { buzSarkiti, cig, buzCatlagi, karFirtinasi };
