/*
 * Draws and sounds six relic effects, each one a function that queues its trails, bursts, decals
 * and sounds in one pass and then ends. Nothing waits: order in time comes from the delays, in
 * seconds, so moving a line changes little while changing a delay changes the show. Most recipes
 * gather first, then hang the blast on one moment, which they pass to their helpers and also
 * return. Before returning, each calls `keep` with a longer time than that moment. Where `lite` is
 * read, it drops extras such as smoke, scorch marks or some of the pillars.
 */
import type { Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { DECAL } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import type { ParticlePreset } from '../../effects/types';
import {
  AN_AEGIS_MOTE,
  AN_AEGIS_SHARD,
  AN_HORN_MIST,
  AN_HORN_RING,
  AN_HORN_SPARK,
  AN_PHOENIX_EMBERS,
  AN_PHOENIX_FEATHER,
  AN_PHOENIX_FIRE,
  AN_PHOENIX_FLAME,
  AN_STAR_EMBERS,
  AN_STAR_SMOKE,
  AN_STAR_SPARK,
  AN_STORM_CLOUD,
  AN_STORM_SPARK,
  AN_VOID_CORE,
  AN_VOID_INFLOW,
  AN_VOID_SHARD,
  AN_VOID_SMOKE,
  starStreak,
} from '../relic';
import {
  above,
  castOrigin,
  hitPoints,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  screenSide,
  spiralBurst,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** What the six relics of old do when they wake. */

interface Beam {
  /**
   * Both trails of the beam start at this moment, with no offset between them.
   */
  readonly delay: number;
  /**
   * Tints the wide outer trail only; the heart is drawn without a colour of its own.
   */
  readonly color: number;
  /**
   * Width of the outer trail. The heart takes 0.3 of it, so 1.2 gives a heart of 0.36.
   */
  readonly width: number;
  /**
   * Becomes 0.1 when left out, just as the length becomes 0.5.
   */
  readonly duration?: number;
  /** Seconds it stands. */
  readonly length?: number;
}

/** A beam of light with a white heart. */
function lightBeam({ v }: RecipeContext, a: Vector3, b: Vector3, beam: Beam): void {
  const { duration = 0.1, length = 0.5, width } = beam;
  // The two defaults stand after the spread, so that a beam which leaves them out, or holds
  // undefined there, still gets a number.
  v.trail(a, b, { intensity: 1.7, ...beam, duration, length });
  // The heart is narrower and goes out sooner: a pillar 0.45 wide and 0.6 long in time gets a
  // heart of 0.135 and 0.48.
  v.trail(a, b, { delay: beam.delay, duration, length: 0.8 * length, width: 0.3 * width, intensity: 1.5 });
}

/** Motes that rise around the caster, wave after wave. */
function risingMotes(
  ctx: RecipeContext,
  preset: ParticlePreset,
  {
    waves,
    count,
    radius,
    start,
    pause,
  }: { waves: number; count: number; radius: number; start: number; pause: number },
): void {
  const low = pointAt(ctx, ctx.from, 0.3);
  for (let k = 0; k < waves; k++) {
    // Waves are spaced evenly from `start`. The full aegis passes 0.42, a pause of 0.4 and seven
    // waves, so its last one leaves at 0.42 + 0.4 * 6 = 2.82.
    const wave = { delay: start + pause * k, flat: true, radius, up: 1.2, speed: [0.1, 0.5], jitter: 0.3 } as const;
    ctx.v.burst(preset, low, scaledCount(ctx, count), wave);
  }
}

// Starfall

function star(ctx: RecipeContext): number {
  const { v, target, keep } = ctx;
  const low = pointAt(ctx, target, 0.35);
  // Both trails, the line of sparks and the streak share these two end points, which keeps the
  // whole star on one path.
  const sky = placeAt(ctx, target, 20, -7);
  v.trail(sky, low, { duration: 0.42, length: 0.3, width: 1.3, color: 0xffc84a, intensity: 1.7 });
  v.trail(sky, low, { duration: 0.42, length: 0.36, width: 0.45, intensity: 1.5 });
  v.line(AN_STAR_SPARK, sky, low, scaledCount(ctx, 16), { t1: 0.42, radius: 0.7, sizeMul: 0.9 });
  // The moment of impact comes from the streak, and rays, blast, sounds and `keep` all count from
  // it. The flight time of 0.42 is also written in the two trails and the sparks, so a change of
  // speed has to touch all four.
  const hit = starStreak(ctx, sky, low, 0, 0.42, 3.2);
  starRays(ctx, low, hit);
  starBlast(ctx, low, hit);
  v.sound('meteorDusus', target);
  v.sound('atesPatlama', target, hit);
  v.sound('vurusAgir', target, hit, { gain: 0.8 });
  v.sound('sokDalgasi', target, hit + 0.03, { gain: 0.9 });
  v.sound('buyuParilti', target, hit + 0.1, { gain: 0.6 });
  keep(hit + 2);
  return hit;
}

/** Eight rays over the ground, long and short by turns. */
function starRays(ctx: RecipeContext, middle: Vector3, delay: number): void {
  const { v, target, R } = ctx;
  for (let k = 0; k < 8; k++) {
    const long = k % 2 === 0;
    // The eight rays stand an eighth of a turn apart, the whole star turned by 0.2 radians. With R
    // at 4 the even ones reach 5 and the odd ones 3.
    const end = ringPoint(ctx, target, (k / 8) * TAU + 0.2, (long ? 1.25 : 0.75) * R, 0.25);
    const ray = { delay, duration: 0.12 };
    v.trail(middle, end, { ...ray, length: 0.55, width: long ? 0.5 : 0.3, color: 0xffd76a, intensity: 1.7 });
    v.trail(middle, end, { ...ray, length: 0.45, width: 0.14, intensity: 1.5 });
    // The extra 0.12 is the duration of the ray, so the sparks leave the tip when the ray has run
    // its course.
    v.burst(AN_STAR_SPARK, end, scaledCount(ctx, 2), { delay: delay + 0.12, speed: [0.5, 1.5] });
  }
  const column = { duration: 0.1, length: 0.6, width: 1.1, color: 0xffe9a8, intensity: 1.5 };
  v.trail(middle, pointAt(ctx, target, 9), { delay, ...column });
}

/**
 * Every delay here counts from `hit`, so the blast moves as a whole with the streak. There is no
 * shorter form for `lite`; apart from the two single glows, its bursts are thinned by
 * `scaledCount`.
 */
function starBlast(ctx: RecipeContext, middle: Vector3, hit: number): void {
  const { v, P, th, target, hits, R } = ctx;
  v.burst(th.glow, middle, 1, { delay: hit, sizeMul: 5 });
  v.burst(th.glow, pointAt(ctx, target, 1.2), 1, { delay: hit + 0.04, sizeMul: 3 });
  v.burst(AN_STAR_SPARK, middle, scaledCount(ctx, 34), { delay: hit, flat: true, speed: [4, 11], up: 2.5 });
  v.burst(th.spark, middle, scaledCount(ctx, 36), { delay: hit, speed: [7, 15], up: 4 });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 18), { delay: hit, dir: UP, spread: 1.1, speed: [5, 11] });
  const smoke = { delay: hit + 0.1, radius: 0.35 * R, up: 2, sizeMul: 1.5 };
  v.burst(AN_STAR_SMOKE, middle, scaledCount(ctx, 10), smoke);
  const embers = { delay: hit + 0.15, radius: 0.6 * R, up: 1.6, speed: [0.3, 1.3], jitter: 0.9 } as const;
  v.burst(AN_STAR_EMBERS, middle, scaledCount(ctx, 22), embers);
  const scorch = { r0: 0.55 * R, r1: 0.7 * R, duration: 3.2, color: 0x3a2408, alpha: 0.8 };
  v.decal(DECAL.SCORCH, target, { delay: hit, ...scorch });
  // The first and third shockwave spread this and so take the edge colour; the second doesn't and
  // has none. In the third, `r0` comes after the spread and replaces 0.4 with 0.3. Later waves are
  // smaller, 1.45, 0.95 and 0.6 of R, so they follow inside the first.
  const wave = { r0: 0.4, color: th.edge };
  v.decal(DECAL.SHOCKWAVE, target, { ...wave, delay: hit, r1: 1.45 * R, duration: 0.6, alpha: 0.95 });
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit + 0.07, r0: 0.4, r1: 0.95 * R, duration: 0.5, alpha: 0.7 });
  v.decal(DECAL.SHOCKWAVE, target, { ...wave, delay: hit + 0.16, r0: 0.3, r1: 0.6 * R, duration: 0.45, alpha: 0.6 });
  // Dust grows with the radius up to a ceiling: R at 4 gives 2.2, and from about 5.4 on it stays
  // at 2.6.
  P.dustRing(v, target, { delay: hit, size: Math.min(2.6, 1 + 0.3 * R) });
  for (const struck of hits) {
    v.burst(AN_STAR_SPARK, struck, scaledCount(ctx, 3), { delay: hit + 0.05, speed: [1, 3], up: 1 });
  }
}

/** Six pillars of light, and motes that heal for as long as the dome stands. */
function aegis(ctx: RecipeContext): number {
  const { v, th, from, lite, keep } = ctx;
  // The moment the dome stands, and the radius of its circle. The radius is fixed here and doesn't
  // follow `ctx.R`.
  const [up, r] = [0.22, 3];
  // The inflow takes exactly `up`, so it arrives as the first pillar rises.
  v.converge(th.inflow, pointAt(ctx, from, 0.9), scaledCount(ctx, 18), { radius: 2.2, time: up });
  for (let k = 0; k < 6; k++) {
    const foot = ringPoint(ctx, from, (k / 6) * TAU, r);
    // Pillars go up one after the other around the circle, the first at 0.22 and the sixth at
    // 0.37.
    const delay = up + 0.03 * k;
    lightBeam(ctx, foot, pointAt(ctx, foot, 3.4), { delay, color: th.edge, width: 0.45, length: 0.6 });
    v.burst(th.glow, pointAt(ctx, foot, 0.2), 1, { delay, sizeMul: 0.8 });
    if (!lite) v.burst(AN_AEGIS_SHARD, foot, scaledCount(ctx, 3), { delay, speed: [1, 2.5], up: 2 });
  }
  for (const [k, h] of [0.3, 1.1, 1.9].entries()) {
    // Rings get smaller towards the top, 2.2, 1.8 and 1.4, which gives the dome its rounded shape.
    v.burst(th.ring, pointAt(ctx, from, h), 1, { delay: up + 0.04 * k, sizeMul: 2.2 - 0.4 * k });
  }
  const wave = { r0: 0.4, r1: 1.05 * r, duration: 0.5, color: th.edge, alpha: 0.9 };
  v.decal(DECAL.SHOCKWAVE, from, { delay: up, ...wave });
  // The floor circle lasts from 0.22 to 3.32. That covers the last wave of motes at 2.82 and ends
  // before the 3.8 given to `keep`; the three should be changed together.
  v.decal(DECAL.AOE, from, { delay: up, r0: 0.98 * r, r1: r, duration: 3.1, color: th.edge, alpha: 0.35 });
  risingMotes(ctx, AN_AEGIS_MOTE, { waves: lite ? 3 : 7, count: 7, radius: 0.85 * r, start: up + 0.2, pause: 0.4 });
  v.sound('kubbeAcilis', from, 0.05);
  v.sound('runAktif', from, up, { gain: 0.7 });
  v.sound('sifaCani', from, up + 0.15, { gain: 0.8 });
  keep(3.8);
  return up;
}

/** Clouds gather over the caster, and lightning strikes one after the other. */
function storm(ctx: RecipeContext): number {
  const { v, th, from, lite, keep } = ctx;
  const first = 0.2;
  const points = hitPoints(ctx);
  const sky = pointAt(ctx, from, 13);
  const call = { duration: 0.12, length: 0.3, width: 0.4, color: th.edge, intensity: 1.6 };
  v.trail(castOrigin(ctx), sky, call);
  // The test for `lite` sits in the loop's condition, so a weak device draws no clouds over the
  // caster at all.
  for (let k = 0; k < 6 && !lite; k++) {
    const cloud = ringPoint(ctx, sky, randomIn(0, TAU), randomIn(0, 3.5), 12 + randomIn(-0.6, 0.6));
    v.burst(AN_STORM_CLOUD, cloud, scaledCount(ctx, 2), { delay: 0.02 * k, radius: 0.5 });
  }
  for (const [i, point] of points.entries()) {
    // Strikes follow the order of the points, 0.075 apart: the first at 0.2, the third at 0.35.
    const delay = first + 0.075 * i;
    // Each bolt starts from a random spot 0.5 to 2 aside from its point, so it comes down slanted
    // and no two look alike.
    const cloud = ringPoint(ctx, point, randomIn(0, TAU), randomIn(0.5, 2), 13);
    const ground = pointAt(ctx, point, 0);
    v.bolt(cloud, point, { delay, duration: 0.26, color: th.edge, width: 0.6, amp: 0.8 });
    // A thin second bolt between the same ends starts 0.05 later and ends at 0.25, just inside the
    // 0.26 of the wide one.
    v.bolt(cloud, point, { delay: delay + 0.05, duration: 0.2, width: 0.3, amp: 0.5 });
    v.burst(th.glow, point, 1, { delay, sizeMul: 2.4 });
    v.burst(AN_STORM_SPARK, point, scaledCount(ctx, 12), { delay, speed: [3, 8], up: 2 });
    v.decal(DECAL.SHOCKWAVE, ground, { delay, r0: 0.2, r1: 2, duration: 0.4, color: th.edge, alpha: 0.85 });
    if (!lite) v.decal(DECAL.SCORCH, ground, { delay, r0: 0.6, r1: 0.8, duration: 2, color: 0x141a2e, alpha: 0.7 });
    // Only the first four strikes are heard, with two sounds by turns, so that a large crowd
    // doesn't pile up thunder.
    if (i < 4) v.sound(i % 2 ? 'simsek' : 'simsekCat', point, delay, { gain: 0.6 });
  }
  v.sound('gokGurultusu', from, 0.08);
  v.sound('sokDalgasi', points[0], first, { gain: 0.5 });
  // Grows with the number of strikes, since the last one starts later: five points give 0.2 +
  // 0.375 + 1.6 = 2.175.
  keep(first + 0.075 * points.length + 1.6);
  return first;
}

// The phoenix

function phoenix(ctx: RecipeContext): number {
  const { v, th, from, hits, keep } = ctx;
  const rises = 0.34;
  const chest = pointAt(ctx, from, 0.9);
  // Dividing by `rises` keeps spin times duration at 2.2, so a slower rise turns just as far.
  const flames = { n: 3, dur: rises, spin: 2.2 / rises };
  spiralBurst(ctx, AN_PHOENIX_FLAME, from, { ...flames, r: 0.9, h: 0.4 });
  // The higher spiral starts a sixth of a turn on, half the gap between three evenly spaced arms,
  // so the two don't lie over each other.
  spiralBurst(ctx, AN_PHOENIX_FLAME, from, { ...flames, r: 0.7, h: 1.3, a0: TAU / 6 });
  v.converge(th.inflow, chest, scaledCount(ctx, 12), { radius: 2, time: rises });
  phoenixWings(ctx, chest);
  phoenixBlast(ctx, chest, rises);
  // This 0.42 is a plain number, as is the one for the second wave in `phoenixBlast`; neither
  // moves when `rises` is changed. Now they come 0.08 after the blast.
  for (const hit of hits) v.burst(AN_PHOENIX_FLAME, hit, scaledCount(ctx, 3), { delay: 0.42, radius: 0.2, up: 1 });
  risingMotes(ctx, AN_PHOENIX_EMBERS, { waves: 3, count: 8, radius: 1.6, start: rises + 0.15, pause: 0.3 });
  v.sound('atesTutusma', from);
  v.sound('atesPatlama', from, rises);
  v.sound('sokDalgasi', from, rises + 0.03, { gain: 0.7 });
  v.sound('sifaCani', from, rises + 0.2, { gain: 0.7 });
  keep(rises + 2);
  return rises;
}

/** Three feathers of fire on each side. */
function phoenixWings(ctx: RecipeContext, chest: Vector3): void {
  const { v, from, U } = ctx;
  const aside = screenSide(ctx);
  for (const side of [-1, 1]) {
    for (let k = 0; k < 3; k++) {
      // From the top feather down, the tips are 4.3, 3.4 and 2.5 high and 2.2, 3.3 and 4.4 aside,
      // so the lowest is the widest. `side` mirrors them. `addScaledVector` changes the vector it
      // is called on, here the one just made for the tip.
      const tip = pointAt(ctx, from, 4.3 - 0.9 * k).addScaledVector(aside, side * (2.2 + 1.1 * k) * U);
      const along = { t0: 0.28, t1: 0.54, radius: 0.12, speed: [0.1, 0.4] } as const;
      v.line(AN_PHOENIX_FIRE, chest, tip, scaledCount(ctx, 9), along);
      const quill = { duration: 0.2, length: 0.35, width: 0.5, color: 0xff9a2a, intensity: 1.4 };
      v.trail(chest, tip, { delay: 0.3, ...quill });
      // Feathers come loose at 0.54, the moment at which the line of fire reaches the tip.
      v.burst(AN_PHOENIX_FEATHER, tip, scaledCount(ctx, 3), { delay: 0.54, speed: [0.5, 1.8] });
    }
  }
}

/**
 * The part before the return for `lite` carries the blast itself: glow, beam, flames and both
 * waves. Scorch, dust and the ten late flames are extras, so anything that must be seen on each
 * device belongs above that return.
 */
function phoenixBlast(ctx: RecipeContext, chest: Vector3, delay: number): void {
  const { v, P, th, from, R, lite } = ctx;
  const low = pointAt(ctx, from, 0.4);
  v.burst(th.glow, chest, 1, { delay, sizeMul: 4.2 });
  lightBeam(ctx, from, pointAt(ctx, from, 8), { delay, color: 0xffc050, width: 1.2 });
  // Speed is tied to R so that the flames spread further over a larger area: R at 3 gives 6.6 to
  // 9.6.
  v.burst(AN_PHOENIX_FLAME, low, scaledCount(ctx, 40), { delay, flat: true, speed: [2.2 * R, 3.2 * R] });
  v.burst(th.spark, chest, scaledCount(ctx, 28), { delay, speed: [6, 13], up: 3 });
  v.decal(DECAL.SHOCKWAVE, from, { delay, r0: 0.4, r1: 1.1 * R, duration: 0.55, color: th.edge, alpha: 0.95 });
  const second = { r0: 0.4, r1: 0.75 * R, duration: 0.45, color: 0xfff0c0, alpha: 0.65 };
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.42, ...second });
  if (lite) return;
  v.decal(DECAL.SCORCH, from, { delay, r0: 0.5 * R, r1: 0.65 * R, duration: 2.6, color: 0x40180a, alpha: 0.75 });
  P.dustRing(v, from, { delay, size: 2 });
  for (let k = 0; k < 10; k++) {
    const spot = ringPoint(ctx, from, (k / 10) * TAU, 0.8 * R, 0.2);
    v.burst(AN_PHOENIX_FLAME, spot, scaledCount(ctx, 3), { delay: delay + 0.15, radius: 0.3, up: 1.5 });
  }
}

// The void

/** Everything falls into a black heart over the target, and comes out again. */
function rift(ctx: RecipeContext): number {
  const { v, th, target, hits, lite, keep } = ctx;
  // The radius never falls below 1.8, so the vortex stays readable when R is small: R at 1 gives
  // 1.8, R at 3 gives 3.
  const [opens, r] = [0.42, Math.max(ctx.R, 1.8)];
  const heart = pointAt(ctx, target, 1.1);
  v.decal(DECAL.VORTEX, target, { r0: 0.7 * r, r1: 1.15 * r, duration: 1.32, color: 0x1a0830, alpha: 0.9, spin: -9 });
  // The rune shrinks, from r to 0.6 r, and is gone at `opens`, just when the blast begins.
  v.decal(DECAL.RUNE, target, { r0: r, r1: 0.6 * r, duration: opens, color: th.edge, alpha: 0.85, spin: -5 });
  for (let k = 0; k < 4; k++) {
    const delay = 0.035 * k;
    // Later waves start nearer and get less time, so that all four arrive together at `opens`: the
    // last leaves at 0.105 from 1.9 away and takes 0.315.
    v.converge(AN_VOID_INFLOW, heart, scaledCount(ctx, 9), { delay, radius: 3.4 - 0.5 * k, time: opens - delay });
  }
  v.burst(AN_VOID_CORE, heart, 1, { sizeMul: 1.6 });
  if (!lite) v.burst(AN_VOID_SMOKE, heart, scaledCount(ctx, 8), { radius: 0.8, speed: [0.2, 0.8] });
  riftBlast(ctx, heart, opens, r);
  for (const hit of hits) v.burst(AN_VOID_SHARD, hit, scaledCount(ctx, 3), { delay: 0.46, speed: [2, 5], up: 1 });
  v.sound('golgeGecis', target);
  v.sound('olumSarj', target, 0, { gain: 0.6 });
  v.sound('kritikVurus', target, opens);
  v.sound('sokDalgasi', target, 0.44, { gain: 0.9 });
  v.sound('golgeBelirme', target, 0.52, { gain: 0.6 });
  keep(opens + 2);
  return opens;
}

function riftBlast(ctx: RecipeContext, heart: Vector3, delay: number, r: number): void {
  const { v, th, target, lite } = ctx;
  const sky = pointAt(ctx, target, 9);
  const column = { delay, duration: 0.1, length: 0.5 };
  v.trail(target, sky, { ...column, width: 1.5, color: th.edge, intensity: 1.6 });
  // Added light can't darken what is behind it, so this almost black strip asks for `additive: 0`.
  // It is narrower than the coloured column, which stays visible as a rim.
  v.trail(target, sky, { ...column, width: 0.9, color: 0x1a0830, additive: 0 });
  v.trail(target, sky, { ...column, delay: delay + 0.02, width: 0.25, intensity: 1.5 });
  v.burst(th.glow, heart, 1, { delay, sizeMul: 4.4 });
  v.burst(AN_VOID_SHARD, heart, scaledCount(ctx, 30), { delay, speed: [4, 10], up: 2 });
  v.burst(th.spark, heart, scaledCount(ctx, 22), { delay, speed: [6, 12], up: 2 });
  v.decal(DECAL.SHOCKWAVE, target, { delay, r0: 0.4, r1: 2.2 * r, duration: 0.6, color: th.edge, alpha: 0.95 });
  v.decal(DECAL.SHOCKWAVE, target, { delay: 0.49, r0: 0.4, r1: 1.3 * r, duration: 0.5, alpha: 0.65 });
  if (lite) return;
  v.decal(DECAL.CRACK, target, { delay, r0: 1.1 * r, r1: 1.3 * r, duration: 3, color: 0x12061e, alpha: 0.9 });
  v.burst(AN_VOID_SMOKE, heart, scaledCount(ctx, 8), { delay: delay + 0.05, radius: 0.6, speed: [1, 2.5], up: 0.6 });
  for (const [k, h] of [0.4, 1.1, 1.8].entries()) {
    v.burst(th.ring, pointAt(ctx, target, h), 1, { delay: delay + 0.04 * k, sizeMul: 2.4 - 0.4 * k });
  }
}

/** The call goes out in rings, and those who fell long ago stand up around the caster. */
function horn(ctx: RecipeContext): number {
  const { v, P, th, from, hits, R, voice, lite, keep } = ctx;
  const calls = 0.15;
  const mouth = castOrigin(ctx, 1.3, 0.5);
  for (let k = 0; k < 5; k++) {
    // Each ring lies 0.12 higher and half a hero unit further along `dir` than the one before.
    // With sizes from 0.7 to 1.9 they open like a cone in front of the mouth.
    const ring = above(ctx, mouth, 0.12 * k).addScaledVector(ctx.dir, 0.5 * k * ctx.U);
    v.burst(AN_HORN_RING, ring, 1, { delay: 0.05 * k, sizeMul: 0.7 + 0.3 * k });
  }
  for (let k = 0; k < 4; k++) {
    // Four waves, each wider and fainter: the last starts at 0.54, reaches 1.36 R and has an alpha
    // of 0.45.
    const wave = { r0: 0.4, r1: R * (1 + 0.12 * k), duration: 0.55, alpha: 0.9 - 0.15 * k };
    v.decal(DECAL.SHOCKWAVE, from, { ...wave, delay: calls + 0.13 * k, color: k % 2 ? 0xfff0d0 : th.edge });
  }
  v.burst(th.glow, pointAt(ctx, from, 1), 1, { delay: calls, sizeMul: 2.6 });
  P.dustRing(v, from, { delay: calls, size: 1.6 });
  const spirits = lite ? 3 : 5;
  for (let k = 0; k < spirits; k++) {
    // Dividing by the number of spirits spreads them evenly round the circle, whether there are
    // three or five.
    const foot = ringPoint(ctx, from, (k / spirits) * TAU + 0.4, 0.72 * R);
    const delay = 0.25 + 0.06 * k;
    const body = { duration: 0.25, length: 0.8, width: 0.8, color: 0x9ac4ff, intensity: 1.2 };
    v.trail(foot, pointAt(ctx, foot, 4.2), { delay, ...body });
    v.burst(AN_HORN_MIST, pointAt(ctx, foot, 0.8), scaledCount(ctx, 3), { delay, radius: 0.3 });
    v.decal(DECAL.RUNE, foot, { delay, r0: 0.8, r1: 1, duration: 1.3, color: 0x9ac4ff, alpha: 0.7, spin: 2 });
  }
  risingMotes(ctx, AN_HORN_SPARK, { waves: 3, count: 10, radius: 1.2, start: 0.2, pause: 0.3 });
  for (const hit of hits) v.burst(th.spark, hit, scaledCount(ctx, 5), { delay: 0.25, speed: [3, 6], up: 1 });
  v.sound('marsBorusu', from);
  // The voice is part of the sound's name, so each value of `voice` needs a sound to match.
  v.sound(`hiya${voice}`, from, 0.05, { gain: 0.7 });
  v.sound('yerSarsinti', from, calls, { gain: 0.8 });
  v.sound('sokDalgasi', from, 0.2, { gain: 0.6 });
  keep(2.15);
  return calls;
}

/**
 * Skills are looked up by these keys, which differ from the function names; `an_void`, for one,
 * runs `rift`.
 */
export const ANCIENT_RECIPES: RecipeTable = {
  an_star: star,
  an_aegis: aegis,
  an_storm: storm,
  an_phoenix: phoenix,
  an_void: rift,
  an_horn: horn,
};
