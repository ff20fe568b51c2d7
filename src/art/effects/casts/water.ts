/*
 * Builds four effects of nature: a stream of water or lava along a path, a geyser, a ring-shaped
 * wave and a lightning stroke. The stream is drawn piece by piece as its front moves on, and
 * checks at each step whether it can be seen. The other three queue their whole course at once
 * behind a single visibility check, and pass a small record of places and times to their helpers.
 * Each of them opens with a warning of `warn` seconds and does its damage from then on. Hits are
 * returned whether or not anything is drawn.
 */
import { Vector3 } from 'three';
import { clamp } from '../../../core/math';
import { DECAL } from '../ids';
import { type Point, randomIn, UP } from '../points';
import type { VFXSystem } from '../system';
import type { EffectHit, EffectNeeds, EffectResult, EffectTable } from '../types';
import { above, anyAngle, around, toVec } from './kit';
import { openingRipples, pathHits, polyPath, shakeUnlessOff, sidePoint, stepAlong, tickHits } from './nature';
import {
  BOIL_BUBBLES,
  CINDERS,
  FIRE_THEME,
  FLAME_PUFF,
  FOAM,
  JET_CORE,
  LAVA_BLOB,
  SMOKE_PUFF,
  SPRAY_MIST,
  STEAM_PUFF,
  STORM_SPARKS,
  STORM_THEME,
  WATER_BLOB,
  WATER_DROPS,
  WATER_JET,
  WATER_THEME,
  WAVE_SWELL,
} from './naturelooks';

/** Streams, geysers, waves and thunderstorms. */

// What runs down a channel: lava, or water (`su`)

interface Front {
  /**
   * This and way are the same two vectors for each front, overwritten at the next step, so a front
   * has to be used up at once and not kept.
   */
  readonly at: Vector3;
  readonly way: Vector3;
  readonly width: number;
  /**
   * Without vfx.unit, like width.
   */
  readonly speed: number;
  /**
   * Counts the steps along the course. The looks use its remainder to put the costlier or
   * longer-lasting parts on only some of the steps.
   */
  readonly index: number;
  /** A point of the front, by its share of the width; the same object every time. */
  readonly side: (share: number) => Vector3;
  /** The front's own speed, or a part of it. */
  readonly drift: (share: number) => Vector3;
}

/**
 * A path of fewer than two points has no direction to run in and gives an empty result. Otherwise
 * the looks, the sounds and the hits all follow from the same course and pace.
 */
function akinti(vfx: VFXSystem, options: EffectNeeds<'path'>): EffectResult {
  const { path, speed = 6, width = 4, kind } = options;
  if (path.length < 2) return { duration: 0, hits: [] };
  const { unit } = vfx;
  const course = polyPath(path);
  const pace = speed * unit;
  const time = course.L / pace;
  const water = kind === 'su';
  // Four vectors are made once and reused for the whole stream, which spares new ones at each
  // step. The price is that a result of side or drift holds only until the next call of the same
  // function.
  const [at, way, point, vel] = [new Vector3(), new Vector3(), new Vector3(), new Vector3()];
  const side = (share: number): Vector3 => sidePoint(point, at, way, share * width * unit, 0.2 * unit);
  const drift = (share: number): Vector3 => vel.copy(way).multiplyScalar(speed * share);
  // The fronts set hardly any delays of their own, so the timing of the stream rests on when
  // stepAlong makes these calls. A step out of sight is skipped without ending the stream.
  stepAlong(vfx, { delay: 0, length: course.L, speed: pace, step: 0.9 * unit }, (s, index) => {
    course.at(s, at, way);
    if (!vfx.isVisible(at, (width + 3) * unit)) return;
    const front = { at, way, width, speed, index, side, drift };
    if (water) waterFront(vfx, front);
    else lavaFront(vfx, front);
  });
  const gap = water ? 1.9 : 1.1;
  // For a course of 24 at a pace of 6 the front runs for 4 seconds, so water sounds at 0, 1.9 and
  // 3.8. The 0.01 lets a sound at the very end still play despite rounding.
  for (let t = 0; t < time + 0.01; t += gap) {
    // Each sound gets a vector of its own, because it is queued for later and the shared ones
    // would have moved on by then.
    const place = course.at(t * pace, new Vector3());
    if (water) vfx.sound('selAkisi', place, t, { gain: 0.9 });
    else vfx.sound(t ? 'atesTopu' : 'atesTutusma', place, t, { gain: 0.6 });
  }
  return { duration: time + 1, hits: pathHits(course, 0, pace, 3 * unit, (width / 2) * unit) };
}

function waterFront(vfx: VFXSystem, { at, width, index, side, drift }: Front): void {
  for (let j = 0; j < 5; j++) {
    // Splits the width into five lanes and picks one point in each: j = 0 falls between -0.48 and
    // -0.32, j = 4 between 0.32 and 0.48. The front is thus filled from edge to edge without
    // clumps.
    const edge = side((j + randomIn(0.1, 0.9)) / 5 - 0.5);
    const splash = { speed: [0.2, 1], up: randomIn(0.4, 1.6), sizeMul: randomIn(1.1, 1.7) } as const;
    vfx.burst(WATER_BLOB, edge, 1, { ...splash, vel: drift(randomIn(0.4, 0.65)) });
    // Even steps put rings in lanes 0, 2 and 4, odd ones in 1 and 3, like the fields of a
    // chessboard.
    if (j % 2 !== index % 2) continue;
    vfx.decal(DECAL.SHOCKWAVE, edge, { r0: 0.2, r1: randomIn(0.9, 1.5), duration: 0.45, color: 0xeafcff, alpha: 0.9 });
  }
  // vel holds the shared vector of drift, so drift must not be called again before the mist below
  // has been sent off.
  const spray = { dir: UP, vel: drift(0.7) };
  const drops = { spread: 0.9, speed: [2.5, 7], radius: 0.35 * width, sizeMul: 1.3 } as const;
  vfx.burst(WATER_DROPS, side(randomIn(-0.45, 0.45)), vfx.n(7), { ...spray, ...drops });
  const mist = { spread: 0.7, speed: [2, 5.5], radius: 0.3 * width, sizeMul: 1.2 } as const;
  vfx.burst(SPRAY_MIST, side(randomIn(-0.45, 0.45)), vfx.n(3), { ...spray, ...mist });
  const shine = { r0: 0.3 * width, r1: 0.55 * width, duration: 0.6, color: 0x7fe0f8, alpha: 0.5, additive: 1 };
  vfx.decal(DECAL.SOFT, at, shine);
  if (index % 2 === 0) vfx.burst(FOAM, side(randomIn(-0.4, 0.4)), 1, { delay: 0.15, speed: [0.2, 0.8], up: 0.6 });
  // Only every third step, 2.7 apart, leaves the wet stain and the foam. The stain lasts 3.2
  // seconds, so one at each step would pile up into a dark band.
  if (index % 3) return;
  vfx.decal(DECAL.SOFT, at, { r0: 0.45 * width, r1: 0.6 * width, duration: 3.2, color: 0x12343f, alpha: 0.26 });
  const foam = { r0: 0.5, r1: randomIn(1, 1.5), duration: 1.4, color: 0xe6f8ff, alpha: 0.3 };
  vfx.decal(DECAL.SOFT, side(randomIn(-0.35, 0.35)), foam);
}

function lavaFront(vfx: VFXSystem, { at, width, index, side, drift }: Front): void {
  for (let j = 0; j < 4; j++) {
    const edge = side((j + randomIn(0.1, 0.9)) / 4 - 0.5);
    const smoke = { speed: [0.2, 0.8], up: randomIn(0.8, 2.4), sizeMul: randomIn(0.4, 0.7) } as const;
    vfx.burst(SMOKE_PUFF, edge, 1, { ...smoke, vel: drift(randomIn(0.25, 0.5)) });
    // The same alternation as in the water, here with two of the four lanes glowing at each step.
    if (j % 2 !== index % 2) continue;
    const hot = { r0: 0.35, r1: randomIn(0.7, 1), duration: 0.4, color: 0xffb648, alpha: 0.9, additive: 1 };
    vfx.decal(DECAL.SOFT, edge, hot);
  }
  const up = { dir: UP, radius: 0.3 * width };
  const sparks = { spread: 0.8, speed: [2, 7], sizeMul: 1.3 } as const;
  // Kept for two bursts, which works only because side is not called again between them.
  const crest = side(randomIn(-0.45, 0.45));
  vfx.burst(FIRE_THEME.spark, crest, vfx.n(5), { ...up, ...sparks, vel: drift(0.5) });
  vfx.burst(CINDERS, crest, vfx.n(1), { ...up, spread: 0.5, speed: [1.5, 4] });
  const shine = { r0: 0.35 * width, r1: 0.58 * width, duration: 1.8, color: 0xff4a08, alpha: 0.42, additive: 1 };
  vfx.decal(DECAL.SOFT, at, shine);
  const flame = { delay: 0.15, speed: [0.2, 0.8], up: 1.4, sizeMul: 0.9 } as const;
  if (index % 2 === 0) vfx.burst(FLAME_PUFF, side(randomIn(-0.4, 0.4)), 1, flame);
  // Blobs and a scorch mark come at every fourth step, 3.6 apart, and share one spot so that the
  // blobs seem to leap out of the burn.
  if (index % 4) return;
  const spot = side(randomIn(-0.4, 0.4));
  vfx.burst(LAVA_BLOB, spot, vfx.n(3), { vel: drift(0.5), dir: UP, spread: 0.5, speed: [3, 6], life: 1 });
  vfx.decal(DECAL.SCORCH, spot, { r1: randomIn(0.8, 1.3), duration: 3, color: 0xff6a1a });
}

// The geyser

const PALE = 0xdff8ff;

interface Geyser {
  readonly position: Point;
  /**
   * A little above position, so that what spouts out does not start inside the ground. The flat
   * marks use position itself.
   */
  readonly vent: Point;
  readonly radius: number;
  /**
   * The full height. Single pushes of the column are lower while it rises and sinks.
   */
  readonly height: number;
  /** It boils for `warn` seconds, gushes for `duration` and is over at `end`. */
  readonly warn: number;
  readonly duration: number;
  readonly end: number;
}

/**
 * With the defaults it boils until 1.1 and gushes until 3.3. The first hit falls exactly at the
 * outbreak, and tickHits adds the later ones every 0.5.
 */
function gayzer(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 2.4, warn = 1.1, duration = 2.2, height = 7 } = options;
  const { unit } = vfx;
  const end = warn + duration;
  // The check is made around the middle of the column and takes in its height, so that a tall jet
  // is still drawn when its foot is out of view.
  if (vfx.isVisible(above(vfx, position, height / 2), (radius + height + 3) * unit)) {
    const vent = above(vfx, position, 0.2);
    const geyser = { position, vent, radius, height, warn, duration, end };
    boil(vfx, geyser);
    gush(vfx, geyser);
    // A push every 0.11 gives about 20 of them in the default 2.2 seconds.
    for (let i = 0; warn + 0.11 * i < end; i++) {
      const delay = warn + 0.11 * i;
      // The column starts at 0.55 of its height and is full after about 0.2 seconds. In the last
      // 0.4 seconds sinks brings it down again. With a height of 7 the first push reaches 3.85,
      // the second about 5.5 and the third all 7.
      const rises = Math.min(1, 0.55 + 2.2 * (delay - warn));
      const sinks = Math.min(1, 0.35 + 1.6 * (end - delay));
      waterColumn(vfx, geyser, height * rises * sinks, delay, i);
    }
    fallingWater(vfx, geyser);
    const calm = above(vfx, vent, 0.35 * height);
    vfx.burst(WATER_DROPS, calm, vfx.n(10), { delay: end, speed: [1, 3], radius: 0.5 });
    vfx.burst(WATER_BLOB, vent, vfx.n(6), { delay: end + 0.15, flat: true, speed: [1, 3], up: 0.4 });
    const wave = { r0: 0.3, r1: 0.9 * radius, duration: 0.5, color: PALE, alpha: 0.6 };
    vfx.decal(DECAL.SHOCKWAVE, position, { ...wave, delay: end + 0.2 });
    vfx.sound('sonme', position, end, { gain: 0.5 });
  }
  shakeUnlessOff(vfx, options, warn, 0.28, 0.3);
  const center = toVec(position);
  const reach = radius * unit;
  // The outbreak is entered by hand, and from: 1 below makes the ticks begin one beat later, so
  // that it is not counted twice.
  const hits: EffectHit[] = [{ time: warn, position: center, radius: reach, kind: 'damage' }];
  hits.push(...tickHits(position, reach, { start: warn, beat: 0.5, lasts: duration, from: 1 }));
  return { duration: end + 1, hits, area: { center, radius: reach, start: warn, duration } };
}

function boil(vfx: VFXSystem, { position, vent, radius, warn, end }: Geyser): void {
  vfx.decal(DECAL.SOFT, position, { r0: 0.5, r1: radius, duration: end + 2.6, color: 0x10303c, alpha: 0.45 });
  vfx.decal(DECAL.AOE, position, { r1: radius, duration: warn + 0.05, color: 0x7fe3ff, alpha: 0.85, spin: 0.3 });
  openingRipples(vfx, position, radius, warn, { base: 0.5, color: PALE, alpha: 0.55 });
  // The jitter is as long as the warning, so the bubbles and the steam are spread over the whole
  // of it instead of rising together.
  const slow = { flat: true, speed: [0, 0.4], jitter: warn } as const;
  vfx.burst(BOIL_BUBBLES, vent, vfx.n(16), { ...slow, radius: 0.45 * radius, up: 1.3 });
  vfx.burst(STEAM_PUFF, vent, vfx.n(6), { ...slow, radius: 0.5, up: 1.6, sizeMul: 0.7 });
  // A small spurt at 0.62 of the warning, 0.68 seconds by default, announces the outbreak.
  const spurt = 0.62 * warn;
  vfx.burst(WATER_DROPS, vent, vfx.n(8), { delay: spurt, dir: UP, spread: 0.35, speed: [3, 6] });
  vfx.burst(WATER_BLOB, vent, vfx.n(2), { delay: spurt, speed: [0.3, 1], up: 1, sizeMul: 0.6 });
  vfx.sound('zehirFokurtu', position, 0, { gain: 0.8, rate: 0.6 });
  vfx.sound('zehirFokurtu', position, 0.5 * warn, { gain: 0.9, rate: 0.7 });
  vfx.sound('dumanPuf', position, spurt, { gain: 0.3, rate: 1.5 });
}

function gush(vfx: VFXSystem, { position, vent, radius, warn: delay, duration }: Geyser): void {
  vfx.burst(WATER_THEME.glow, vent, 1, { delay, sizeMul: 3 });
  vfx.burst(WATER_THEME.star, vent, vfx.n(2), { delay, speed: [0.5, 2], sizeMul: 1.4 });
  vfx.burst(WATER_BLOB, vent, vfx.n(10), { delay, flat: true, speed: [2, 5], up: 0.6 });
  vfx.burst(WATER_DROPS, vent, vfx.n(14), { delay, dir: UP, spread: 1.2, speed: [4, 9] });
  vfx.decal(DECAL.SHOCKWAVE, position, { r0: 0.3, r1: radius + 1, duration: 0.45, color: PALE, delay });
  const second = { r0: 0.2, r1: 0.6 * radius, duration: 0.3, color: 0x4fd0f0 };
  vfx.decal(DECAL.SHOCKWAVE, position, { ...second, delay: delay + 0.05 });
  const pool = { r0: 0.6 * radius, r1: 0.95 * radius, duration: duration + 1.5, color: 0x4fb8d8, alpha: 0.3 };
  vfx.decal(DECAL.SOFT, position, { ...pool, additive: 1, delay });
  // The sound runs slower for a long eruption and faster for a short one, within limits: 2.2
  // seconds give a rate of about 1.05, while 4 seconds would give 0.575 and are held at 0.8.
  vfx.sound('gayzerFiskirma', position, delay, { rate: clamp(2.3 / duration, 0.8, 1.3) });
  vfx.sound('dumanPuf', position, delay, { gain: 0.7, rate: 1.15 });
}

/** One push of the column, which is so high by then. */
function waterColumn(vfx: VFXSystem, { position, vent }: Geyser, height: number, delay: number, i: number): void {
  const { unit } = vfx;
  const even = i % 2 === 0;
  // Each push ends at a slightly different height and place, so the column sways instead of
  // standing like a pillar.
  const top = above(vfx, position, height * randomIn(0.92, 1.06));
  top.x += randomIn(-0.25, 0.25) * unit;
  top.z += randomIn(-0.25, 0.25) * unit;
  const flow = { duration: 0.3, amp: 0.06, delay };
  // A push lasts 0.3 while the next one comes after 0.11, so two or three overlap and the column
  // has no gaps.
  vfx.bolt(vent, top, { ...flow, width: 1.5, color: 0x7fcbe8, intensity: 0.8, additive: 0.5 });
  vfx.bolt(vent, top, { ...flow, width: 0.6, color: 0xeafaff, intensity: 0.75, additive: 0.5 });
  if (even) vfx.trail(vent, top, { delay, duration: 0.26, length: 0.1, width: 0.8, intensity: 0.9 });
  // The speed grows with the height, so that a low push also throws its water less high: 7 gives
  // 20.25, and 3.85 gives about 12.4.
  const speed = (height + 1.1) / 0.4;
  // The jitter equals the gap between pushes, which turns separate bursts into a steady flow.
  const jet = { dir: UP, jitter: 0.11, delay };
  vfx.burst(WATER_JET, vent, vfx.n(6), { ...jet, spread: 0.05, speed: [0.8 * speed, 1.05 * speed] });
  vfx.burst(JET_CORE, vent, 1, { ...jet, spread: 0.03, speed: [0.8 * speed, speed] });
  // Foam hides where the column leaves the ground.
  vfx.burst(FOAM, vent, vfx.n(2), { delay, flat: true, speed: [0.8, 2], up: 0.5, radius: 0.5, life: 0.6 });
  if (!even) vfx.burst(WATER_BLOB, vent, 1, { delay, flat: true, speed: [1, 2.6], up: 0.5, sizeMul: 0.9 });
  vfx.burst(WATER_DROPS, vent, vfx.n(2), { ...jet, spread: 0.12, speed: [1.7 * height, 2.3 * height], life: 0.9 });
  // Drops the random part of the height but keeps the sideways shift, so the spray sits over the
  // head of this push at the height it was meant to have.
  top.y = position.y + height * unit;
  if (even) {
    const mist = { flat: true, speed: [0.8, 2.6], up: randomIn(0.5, 2.5), life: 1.25, sizeMul: 1.2 } as const;
    vfx.burst(SPRAY_MIST, top, vfx.n(3), { ...mist, delay: delay + 0.25 });
    const drops = { flat: true, speed: [1, 3.2], up: 1.5, life: 1.1 } as const;
    vfx.burst(WATER_DROPS, top, vfx.n(3), { ...drops, delay: delay + 0.25 });
  }
  // The extras at the top are spread over different pushes, every second, third or fourth, which
  // keeps the number of particles down and hides the rhythm.
  if (i % 3 === 0) vfx.burst(FOAM, top, 1, { delay: delay + 0.25, speed: [0.3, 1.2], radius: 0.6 });
  if (i % 4 === 0) vfx.burst(WATER_BLOB, top, 1, { delay: delay + 0.22, speed: [0.5, 1.5], up: 0.5, sizeMul: 1.3 });
}

function fallingWater(vfx: VFXSystem, { position, vent, radius, warn, duration }: Geyser): void {
  for (let left = vfx.n(12); left > 0; left--) {
    // The square root favours the outer part, where there is more ground to cover; a plain random
    // number would crowd the drops near the middle. The result lies between 0.2 and 0.95 of the
    // radius.
    const far = radius * vfx.unit * (0.2 + 0.75 * Math.sqrt(Math.random()));
    const at = around(vfx, position, anyAngle(), far);
    // The first drops land a second after the outbreak, and they go on landing for up to a second
    // after the column has ended. That is why the effect lasts until end + 1.
    const delay = warn + 1 + randomIn(0, duration);
    const ring = { r0: 0.1, r1: randomIn(0.5, 0.9), duration: 0.4, color: PALE, alpha: 0.7 };
    vfx.decal(DECAL.SHOCKWAVE, at, { ...ring, delay });
    const drops = { dir: UP, spread: 0.6, speed: [1.5, 3.5], life: 0.45 } as const;
    vfx.burst(WATER_DROPS, above(vfx, at, 0.15), 2, { ...drops, delay });
  }
  const foam = { flat: true, radius: 0.6 * radius, speed: [0.3, 1.2], up: 0.4, jitter: duration } as const;
  vfx.burst(FOAM, vent, vfx.n(7), { ...foam, delay: warn + 0.1 });
}

// The wave out of a pool

/** How far beyond its radius the wave runs out. */
const RUN_OUT = 1.1;

interface Wave {
  readonly position: Point;
  /** Just above the ground. */
  readonly heart: Point;
  /**
   * Without vfx.unit, as decals take it; places and hits multiply it in themselves.
   */
  readonly radius: number;
  readonly warn: number;
  /** Seconds that it takes to run out. */
  readonly crossing: number;
}

/** A ring on the ground slows down as it grows; this is when its front passes a share of the radius. */
const frontAt = ({ warn, crossing }: Wave, share: number): number =>
  warn + crossing * (1 - Math.cbrt(Math.max(0, 1 - share / RUN_OUT)));

/**
 * With the default radius of 9 the crossing takes 1.6 seconds, and frontAt puts the three hits at
 * about 0.98, 1.23 and 1.68, with radii 3, 6 and 9. The gaps grow because the ring slows down.
 */
function dalga(vfx: VFXSystem, options: EffectNeeds<'position'>): EffectResult {
  const { position, radius = 9, warn = 0.8 } = options;
  const wave = { position, heart: above(vfx, position, 0.3), radius, warn, crossing: 0.7 + 0.1 * radius };
  if (vfx.isVisible(position, (radius + 4) * vfx.unit)) {
    drawIn(vfx, wave);
    throwOut(vfx, wave);
    for (const share of [0.14, 0.28, 0.42, 0.56, 0.7, 0.84, 0.97]) crestSpray(vfx, wave, share);
    for (let left = vfx.n(7); left > 0; left--) {
      const share = randomIn(0.2, 0.95);
      const at = around(vfx, position, anyAngle(), share * radius * vfx.unit);
      const puddle = { r0: 0.15, r1: randomIn(0.8, 1.4), duration: 0.5, color: PALE, alpha: 0.55 };
      // The puddles follow the front and never come before it, as if its drops were falling behind
      // it.
      const delay = frontAt(wave, share) + randomIn(0.15, 0.7);
      vfx.decal(DECAL.SHOCKWAVE, at, { ...puddle, delay });
    }
  }
  shakeUnlessOff(vfx, options, warn, 0.32, 0.35);
  const center = toVec(position);
  // Each hit is a whole circle and not a ring, so a spot near the middle lies within all three.
  const hits = [1 / 3, 2 / 3, 1].map((share): EffectHit => {
    const time = frontAt(wave, share);
    return { time, position: center, radius: share * radius * vfx.unit, kind: 'damage' };
  });
  return { duration: frontAt(wave, 1) + 1.2, hits };
}

function drawIn(vfx: VFXSystem, { position, heart, radius, warn }: Wave): void {
  const light = { r0: 0.5, r1: 0.3 * radius, duration: warn + 0.15, color: 0x5fd8f0, alpha: 0.55, additive: 1 };
  vfx.decal(DECAL.SOFT, position, light);
  vfx.decal(DECAL.AOE, position, { r1: radius, duration: warn + 0.05, color: 0x7fe3ff, alpha: 0.6, spin: 0.2 });
  // Both rings shrink towards the middle. The second starts at 0.4 of the warning and takes 0.6 of
  // it, so it closes just as the wave breaks loose.
  for (const delay of [0, 0.4 * warn]) {
    const ring = { r0: 0.55 * radius, r1: 0.6, duration: 0.6 * warn, color: 0xbfefff, alpha: 0.6 };
    vfx.decal(DECAL.SHOCKWAVE, position, { ...ring, delay });
  }
  vfx.burst(WAVE_SWELL, heart, 1, { life: warn });
  // Time and jitter add up to the warning, so the last drops drawn in arrive by the time the wave
  // starts.
  const flow = { radius: 0.4 * radius, time: 0.75 * warn, jitter: 0.25 * warn, flat: true };
  vfx.converge(WATER_THEME.inflow, heart, vfx.n(14), flow);
  vfx.burst(BOIL_BUBBLES, heart, vfx.n(8), { flat: true, radius: 1.3, up: 1, speed: [0, 0.4], jitter: warn });
  // A warning shorter than 0.4 would give a negative delay, so the sound then starts at once.
  vfx.sound('savurmaAgir', position, Math.max(0, warn - 0.4), { gain: 0.9, rate: 0.7 });
}

function throwOut(vfx: VFXSystem, { position, heart, radius, warn: delay, crossing }: Wave): void {
  vfx.burst(WATER_THEME.glow, heart, 1, { delay, sizeMul: 3.8 });
  vfx.burst(WATER_THEME.star, heart, vfx.n(2), { delay, speed: [0.5, 2], sizeMul: 1.6 });
  vfx.burst(WATER_DROPS, heart, vfx.n(26), { delay, dir: UP, spread: 0.7, speed: [5, 11], life: 1 });
  vfx.burst(WATER_JET, heart, vfx.n(7), { delay, dir: UP, spread: 0.35, speed: [6, 11] });
  vfx.burst(SPRAY_MIST, heart, vfx.n(12), { delay, dir: UP, spread: 0.8, speed: [4, 8], life: 1.1 });
  vfx.burst(WATER_BLOB, heart, vfx.n(10), { delay, flat: true, speed: [2, 6], up: 0.6 });
  vfx.burst(FOAM, heart, vfx.n(5), { delay: delay + 0.1, speed: [0.5, 1.5], up: 1, radius: 1, jitter: 0.4 });
  // frontAt reckons with a ring that grows to this size within crossing, starting at warn, as the
  // first one below does. Changing its r1, duration or delay alone would part what is seen from
  // the hits and the spray.
  const far = RUN_OUT * radius;
  const rings = [
    { r0: 0.5, r1: far, duration: crossing, color: 0xeafcff, alpha: 1.9, delay },
    { r0: 0.3, r1: 0.92 * far, duration: 1.06 * crossing, color: 0x3fc4ea, alpha: 1.7, delay: delay + 0.03 },
    { r0: 0.2, r1: 0.8 * far, duration: 1.15 * crossing, color: 0x8fe6ff, alpha: 1.1, delay: delay + 0.1 },
  ];
  for (const ring of rings) vfx.decal(DECAL.SHOCKWAVE, position, ring);
  const wet = { r0: 0.25 * radius, r1: radius, duration: crossing + 2.6, color: 0x0e2a36, alpha: 0.32 };
  vfx.decal(DECAL.SOFT, position, { ...wet, delay });
  vfx.sound('dumanPuf', position, delay, { rate: 1.1 });
  vfx.sound('selAkisi', position, delay);
}

/** Drops all around the front, as fast as it is there. */
function crestSpray(vfx: VFXSystem, wave: Wave, share: number): void {
  const { position, radius, warn, crossing } = wave;
  const delay = frontAt(wave, share);
  // This is the slope of the curve behind frontAt: the front's distance is far * (1 - (1 - x) **
  // 3), with x the share of the crossing gone by. For a radius of 9 it falls from about 17 at
  // share 0.14 to about 4.5 at 0.97. If the curve in frontAt changes, this has to change with it.
  const speed = (RUN_OUT * radius * 3 * (1 - (delay - warn) / crossing) ** 2) / crossing;
  // One blob for each 1.8 of the circle's length, but at least five asked for: at radius 9, share
  // 0.56 gives 18, while share 0.14 would give 4 and is raised to 5.
  const count = vfx.n(Math.max(5, Math.round((2 * Math.PI * share * radius) / 1.8)));
  const first = anyAngle();
  const vel = new Vector3();
  for (let j = 0; j < count; j++) {
    // The angles are even but for a shift of at most 0.3 of a gap either way, so neighbours cannot
    // change places or coincide.
    const angle = first + (2 * Math.PI * (j + randomIn(-0.3, 0.3))) / count;
    const at = around(vfx, position, angle, (share * radius - 0.3) * vfx.unit, 0.3);
    vel.set(Math.cos(angle) * 0.85 * speed, randomIn(0.6, 1.6), Math.sin(angle) * 0.85 * speed);
    const blob = { vel, life: randomIn(0.45, 0.65), sizeMul: 0.8 + 0.5 * share };
    vfx.burst(WATER_BLOB, at, 1, { ...blob, delay: delay - 0.04 });
    if (j % 2) continue;
    // Comes after the blob's burst on purpose, since blob holds this same vector. The next pass
    // sets it anew, so the slowing does not build up.
    vel.multiplyScalar(0.7);
    vfx.burst(WATER_DROPS, at, 1, { vel, delay, dir: UP, spread: 0.5, speed: [2.5, 5.5] });
  }
}

// Lightning out of a cloud

const { core: STORM_CORE, edge: STORM_EDGE } = STORM_THEME;

interface Stroke {
  readonly target: Point;
  /** Just above the ground. */
  readonly ground: Vector3;
  /**
   * High above the target and a little to one side, which makes the bolt come down at a slant. The
   * feelers and both strokes start from this one point.
   */
  readonly cloud: Vector3;
  readonly radius: number;
  readonly warn: number;
}

/**
 * The single hit falls at warn, together with the first stroke. The second stroke and the arcs
 * over the ground are for show and add no hits.
 */
function saganakSimsek(vfx: VFXSystem, options: EffectNeeds<'target'>): EffectResult {
  const { target, radius = 2.2, warn = 0.9 } = options;
  const { unit } = vfx;
  const cloud = above(vfx, target, 24);
  cloud.x += randomIn(-3, 3) * unit;
  cloud.z += randomIn(-3, 3) * unit;
  if (vfx.isVisible(target, (radius + 8) * unit)) {
    const ground = above(vfx, target, 0.3);
    const stroke = { target, ground, cloud, radius, warn };
    stormWarning(vfx, stroke);
    strike(vfx, stroke);
    steam(vfx, stroke);
    const first = anyAngle();
    // Seven arcs leave at even angles from a random first one, so they cover the whole circle yet
    // lie differently each time.
    for (let j = 0; j < 7; j++) groundArc(vfx, stroke, first + (2 * Math.PI * j) / 7, j);
  }
  shakeUnlessOff(vfx, options, warn, 0.5, 0.35);
  return {
    duration: warn + 1.2,
    hits: [{ time: warn, position: toVec(target), radius: radius * unit, kind: 'damage' }],
  };
}

function stormWarning(vfx: VFXSystem, { target, ground, cloud, radius, warn }: Stroke): void {
  vfx.decal(DECAL.AOE, target, { r1: radius, duration: warn + 0.05, color: 0xbfd8ff, alpha: 0.9, spin: 0.6 });
  const light = { r0: 0.3, r1: 0.7 * radius, duration: warn + 0.1, color: 0x8fb4ff, alpha: 0.4, additive: 1 };
  vfx.decal(DECAL.SOFT, target, light);
  const crackle = { flat: true, radius: 0.85 * radius, up: 1.5, speed: [0.5, 2.5], jitter: 0.95 * warn } as const;
  vfx.burst(STORM_SPARKS, ground, vfx.n(12), crackle);
  // By default the sparks gather from 0.5 to 0.85, just before the stroke. The min and max fit
  // this into a warning shorter than 0.4, which would otherwise start before the cast.
  const flow = { radius, time: Math.min(0.35, warn), flat: true, delay: Math.max(0, warn - 0.4) };
  vfx.converge(STORM_THEME.inflow, ground, vfx.n(10), flow);
  // Two feelers come down before the stroke.
  const soon = Math.max(0, warn - 0.24);
  // With the default warning this feeler shows from 0.66 to 0.78 and gets 0.55 of the way down;
  // the next starts at 0.79 and gets to 0.82.
  const feel = { amp: 0.5, delay: soon, duration: 0.12, width: 0.22, color: 0xbfd0ff, intensity: 0.7 };
  vfx.bolt(cloud, cloud.clone().lerp(ground, 0.55), feel);
  const nearer = { delay: Math.max(0, warn - 0.11), duration: 0.1, width: 0.26, color: 0xdfe8ff, intensity: 0.9 };
  // nearer is spread last so that its values replace those of feel; only the amp is kept.
  vfx.bolt(cloud, cloud.clone().lerp(ground, 0.82), { ...feel, ...nearer });
  vfx.sound('simsekCat', target, soon, { gain: 0.35, rate: 1.4 });
}

function strike(vfx: VFXSystem, { target, ground, cloud, radius, warn: delay }: Stroke): void {
  // A second, thinner stroke comes while the first, which lasts 0.34, is still fading, and makes
  // the light flicker. Each stroke is a wide coloured bolt with a narrow, brighter one inside.
  const again = delay + 0.11;
  const main = { duration: 0.34, amp: 0.75, delay };
  vfx.bolt(cloud, ground, { ...main, width: 1.7, color: STORM_EDGE, intensity: 1.1 });
  vfx.bolt(cloud, ground, { ...main, width: 0.5, intensity: 1.9 });
  const second = { duration: 0.2, amp: 0.5, delay: again };
  vfx.bolt(cloud, ground, { ...second, width: 1, color: STORM_EDGE, intensity: 0.9 });
  vfx.bolt(cloud, ground, { ...second, width: 0.28, intensity: 1.5 });
  vfx.burst(STORM_THEME.glow, ground, 1, { delay, sizeMul: 6.5 });
  vfx.burst(STORM_THEME.glow, ground, 1, { delay: again, sizeMul: 3.5 });
  vfx.burst(STORM_THEME.star, ground, vfx.n(2), { delay, speed: [0.5, 2], sizeMul: 3 });
  vfx.burst(STORM_SPARKS, ground, vfx.n(24), { delay, speed: [5, 14], up: 2 });
  const late = { flat: true, radius: 0.9 * radius, up: 1, speed: [0.5, 2], jitter: 0.8 } as const;
  vfx.burst(STORM_SPARKS, ground, vfx.n(12), { ...late, delay: delay + 0.1 });
  const flash = { r0: 1.3 * radius, r1: 2.4 * radius, duration: 0.24, color: 0xdfe8ff, alpha: 0.7, additive: 1 };
  vfx.decal(DECAL.SOFT, target, { ...flash, delay });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: radius + 1.2, duration: 0.4, color: 0xdfeaff, delay });
  vfx.decal(DECAL.SHOCKWAVE, target, { r0: 0.2, r1: 0.6 * radius, duration: 0.25, delay });
  // The burn stays for 3.2 seconds and so outlasts the duration that the effect reports.
  vfx.decal(DECAL.SCORCH, target, { r1: 0.6 * radius, duration: 3.2, color: STORM_EDGE, delay });
  vfx.sound('simsek', target, delay);
  vfx.sound('simsekCat', target, delay + 0.04, { gain: 0.9 });
  vfx.sound('simsekCat', target, delay + 0.4, { gain: 0.4, rate: 1.3 });
}

/** The rain on the ground boils. */
function steam(vfx: VFXSystem, { target, ground, radius, warn: delay }: Stroke): void {
  const puff = { flat: true, radius: 0.6, speed: [0.8, 2.5], up: 2.2 } as const;
  vfx.burst(STEAM_PUFF, ground, vfx.n(10), { ...puff, delay: delay + 0.03 });
  // A slower, wider steam follows the first puff, spread over 0.6 seconds, so that the ground goes
  // on smoking for a while.
  const rest = { flat: true, radius: 0.6 * radius, speed: [0.2, 0.8], up: 1.4, jitter: 0.6, sizeMul: 0.8 } as const;
  vfx.burst(STEAM_PUFF, ground, vfx.n(6), { ...rest, delay: delay + 0.15 });
  vfx.burst(SPRAY_MIST, ground, vfx.n(8), { delay, dir: UP, spread: 0.9, speed: [3, 7] });
  vfx.sound('sonme', target, delay + 0.05, { gain: 0.6 });
}

/**
 * One size scales the width, the jaggedness and the time together: size 1 lasts 0.22, and the side
 * branch with 0.75 lasts 0.2.
 */
function crawl(vfx: VFXSystem, a: Point, b: Point, delay: number, size: number): void {
  const run = { duration: 0.14 + 0.08 * size, amp: 0.26 * size, delay };
  vfx.bolt(a, b, { ...run, width: 0.36 * size, color: STORM_EDGE, intensity: 0.9 });
  vfx.bolt(a, b, { ...run, width: 0.11 * size, intensity: 1.4 });
}

/** Lightning that runs outward over the ground, and turns aside at its end. */
function groundArc(vfx: VFXSystem, { target, radius, warn }: Stroke, course: number, j: number): void {
  // The arcs start one after another, from 0.03 to 0.39 after the stroke, so that the ground
  // crackles on instead of flashing once.
  const delay = warn + 0.03 + 0.06 * j;
  const reach = radius * vfx.unit;
  // The arcs are about 0.9 radians apart, so a shift of 0.3 either way cannot make two of them
  // cross on their way out.
  const angle = course + randomIn(-0.3, 0.3);
  const inner = around(vfx, target, angle, randomIn(0.2, 0.5) * vfx.unit, 0.22);
  const outer = around(vfx, target, angle, reach * randomIn(0.75, 1.1), 0.22);
  crawl(vfx, inner, outer, delay, 1);
  vfx.burst(STORM_SPARKS, outer, vfx.n(3), { delay, dir: UP, spread: 1, speed: [2, 5] });
  vfx.decal(DECAL.SHOCKWAVE, outer, { r0: 0.1, r1: 0.7, duration: 0.25, color: STORM_CORE, alpha: 0.6, delay });
  // Even and odd arcs turn to opposite sides. The end lies about as far out as the first part
  // reached, so the second part runs across the circle's edge rather than onward.
  const aside = angle + (j % 2 ? 1 : -1) * randomIn(0.5, 0.9);
  const end = around(vfx, target, aside, reach * randomIn(0.6, 1), 0.22);
  // The branch waits at least 0.18, by when the first part, lasting 0.22, has almost burnt out, so
  // the light seems to move on from one to the other.
  const later = delay + randomIn(0.18, 0.75);
  crawl(vfx, outer, end, later, 0.75);
  vfx.burst(STORM_SPARKS, end, 2, { delay: later, dir: UP, spread: 1, speed: [1.5, 4] });
}

export const WATER: EffectTable = { akinti, gayzer, dalga, saganakSimsek };
