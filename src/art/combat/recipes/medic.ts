/*
 * Schedules four healing and fighting effects out of particles, decals, trails, lightning and
 * sounds. Each recipe sets one or two beats at the start, such as a bite and a return home, and
 * places the rest around them by delay. Three of them work outwards from the caster; the flask
 * alone is thrown at a target. Green motes are the common sign of healing and appear after the
 * blow in the three that start from the caster. Each returns the time of its first blow, not the
 * later moment when the healing shows.
 */
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import {
  cachedTheme,
  castOrigin,
  headStars,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  smokePreset,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** A flask of gas, adrenaline, nanites and a green pulse. */

const { DOT, GLOW, SHARD, SPARK } = SHAPE;

const ME_GLASS = particlePreset(SHARD, 0xeafffa, 0x8ff0d8, {
  life: [0.35, 0.55],
  size: [0.06, 0.1],
  grow: 0.6,
  drag: 1,
  gravity: 12,
  spin: [-12, 12],
});
const ME_GAS = smokePreset(0x86e070, 0x3a7a30, { life: [0.8, 1.2], size: [0.6, 0.9], alpha: 0.5, gravity: -0.4 });
const ME_SPORE = particlePreset(DOT, 0xd0ffb0, 0x5ad060, {
  life: [0.6, 1],
  size: [0.07, 0.13],
  grow: 1.2,
  alpha: 0.9,
  drag: 1.5,
  gravity: -2.2,
});
const ME_RED_MOTE = particlePreset(GLOW, 0xffd0d0, 0xff3040, {
  life: [0.6, 0.9],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 1.4,
  gravity: -2.2,
});
/**
 * Same size, life and drag as the red motes, with a slightly weaker upward pull, so that in
 * adrenaline the two mix as one cloud.
 */
const ME_HEAL_MOTE = particlePreset(GLOW, 0xeaffea, 0x3ed86a, {
  life: [0.6, 0.9],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 1.4,
  gravity: -1.8,
});
const ME_ADREN_SPARK = particlePreset(SPARK, 0xffb0b0, 0xff2030, {
  life: [0.25, 0.4],
  size: [0.05, 0.07],
  grow: 0.3,
  drag: 2,
  stretch: 0.05,
});
const ME_NANO = particlePreset(DOT, 0xeaffff, 0x3ad8ff, { life: [0.3, 0.45], size: [0.06, 0.09], grow: 0.8, drag: 2 });
/**
 * Pairs red with green where the outgoing swarm is pale blue, so the way back can be told from the
 * way out.
 */
const ME_NANO_RETURN = particlePreset(DOT, 0xff6a7a, 0x6aff9a, { life: [0.3, 0.4], size: [0.08, 0.12], grow: 0.8 });
/**
 * Grows from faint to opaque, since its one use is a converge: the light is strongest where it
 * gathers.
 */
const ME_PULSE_INFLOW = particlePreset(GLOW, 0x7dff6a, 0xeaffe0, {
  life: [0.4, 0.7],
  size: [0.12, 0.2],
  grow: 0.4,
  alpha: 0.3,
  alphaEnd: 1,
});

/** A flask that bursts into a cloud which heals. */
function bomb(ctx: RecipeContext): number {
  const { v, th, from, target, hits, R, lite, keep } = ctx;
  const spot = pointAt(ctx, target, 0.25);
  // The landing time is taken from the projectile itself, so glass, gas and sounds follow if the
  // throw is made longer or shorter.
  const hit = v.shoot('bomb', castOrigin(ctx, 1.2, 0.3), spot, {
    duration: 0.36,
    arc: 1.4,
    pitchSpin: 8,
    tint: 0x9fffe0,
    emissive: 0.35,
    trails: [{ width: 0.12, length: 0.2, color: th.edge }],
  });
  v.burst(th.glow, spot, 1, { delay: hit, sizeMul: 1.2 });
  v.burst(ME_GLASS, spot, scaledCount(ctx, 8), { delay: hit, speed: [2, 5], up: 2 });
  const cloud = { delay: hit, flat: true, radius: 0.5 * R, speed: [0.5, 1.5], up: 0.3, jitter: 0.2 } as const;
  v.burst(ME_GAS, spot, scaledCount(ctx, 8), cloud);
  v.decal(DECAL.SOFT, target, { delay: hit, r0: 0.7 * R, r1: 0.85 * R, duration: 2, color: 0x6ad050, alpha: 0.5 });
  // Spores wait a tenth of a second and start from a slightly wider circle than the gas, so they
  // seem to rise out of a cloud that is already there.
  const spores = { delay: hit + 0.1, flat: true, radius: 0.6 * R, up: 0.6, jitter: 0.6 };
  v.burst(ME_SPORE, spot, scaledCount(ctx, 10), spores);
  if (!lite) {
    v.decal(DECAL.SHOCKWAVE, target, { delay: hit, r0: 0.3, r1: R, duration: 0.4, color: th.edge, alpha: 0.7 });
    for (const struck of hits) {
      v.burst(ME_SPORE, struck, scaledCount(ctx, 2), { delay: hit + 0.15, radius: 0.2, up: 0.5 });
    }
  }
  v.sound('savurma', from, 0, { gain: 0.5 });
  v.sound('dumanPuf', target, hit);
  v.sound('patlama', target, hit, { gain: 0.35 });
  // Equals the end of the green patch on the ground, which starts at hit and lasts two seconds.
  keep(hit + 2);
  return hit;
}

/** A jab at the chest and two heartbeats. */
function adrenaline(ctx: RecipeContext): number {
  // Uses neither R nor the list of hits: the waves have fixed sizes because the effect belongs to
  // the caster alone. The needle arrives at about 0.09, just ahead of the first heartbeat.
  const { v, th, from, voice, lite } = ctx;
  const [beat, second] = [0.12, 0.32];
  const heart = pointAt(ctx, from, 1);
  const needle = placeAt(ctx, from, 1, 0, 0.25);
  v.trail(placeAt(ctx, from, 1.35, 0, 0.75), needle, { duration: 0.09, length: 0.1, width: 0.06, intensity: 1.6 });
  v.burst(th.star, needle, 1, { delay: 0.08, sizeMul: 0.6 });
  v.burst(th.glow, heart, 1, { delay: beat, sizeMul: 1.4 });
  v.burst(th.glow, heart, 1, { delay: second });
  // What both heartbeats have in common. The second is made weaker by its own values, reaching 2
  // units at 0.6 alpha where the first reaches 2.6 at 0.85.
  const wave = { r0: 0.3, duration: 0.35, color: th.edge };
  v.decal(DECAL.SHOCKWAVE, from, { ...wave, delay: beat, r1: 2.6, alpha: 0.85 });
  v.decal(DECAL.SHOCKWAVE, from, { ...wave, delay: second, r1: 2, alpha: 0.6 });
  if (!lite) {
    v.decal(DECAL.SHOCKWAVE, from, { delay: second, r0: 0.5, r1: 3.3, duration: 0.8, color: th.edge, alpha: 0.35 });
  }
  const rush = { delay: beat, radius: 0.35, dir: UP, spread: 0.3, speed: [4, 7], jitter: 0.25 } as const;
  v.burst(ME_ADREN_SPARK, pointAt(ctx, from, 0.4), scaledCount(ctx, 10), rush);
  const rise = { radius: 0.5, speed: [0.2, 0.6], jitter: 0.4 } as const;
  const belly = pointAt(ctx, from, 0.6);
  v.burst(ME_RED_MOTE, belly, scaledCount(ctx, 12), { ...rise, delay: beat, up: 1.4 });
  // Green motes come at 0.22, halfway between the beats at 0.12 and 0.32, so healing seems to
  // follow the jab.
  v.burst(ME_HEAL_MOTE, belly, scaledCount(ctx, 10), { ...rise, delay: 0.22, up: 1.2 });
  v.sound(`ah${voice}`, from, 0.06, { gain: 0.45 });
  v.sound('vurusOrta', heart, beat, { gain: 0.6 });
  v.sound('vurusOrta', heart, second, { gain: 0.4 });
  return beat;
}

/** Nanites stream to whom they eat, and bring back what heals. */
function nanites(ctx: RecipeContext): number {
  const { v, th, from, hits, R, lite, keep } = ctx;
  // Swarms reach their prey at bite whatever the distance. The value of home is when the first
  // stream gets back, 0.4 plus 0.32 seconds.
  const [bite, home] = [0.22, 0.72];
  const heart = pointAt(ctx, from, 1);
  const around = (_: unknown, j: number) => ringPoint(ctx, from, 1.57 * j + randomIn(0, 0.6), 0.6 * R, 0.7);
  // With nobody hit the swarm flies to four made-up points, so the effect still shows. It also
  // means prey is never empty, which the division below and the sound at prey[0] depend on.
  const prey = hits.length ? hits : Array.from({ length: 4 }, around);
  // Keeps the total number of particles roughly level beyond four targets. With eight the share is
  // 0.5, so a request for 6 becomes 3 before scaling; count still gives each target at least one.
  const share = Math.min(1, 4 / prey.length);
  const count = (n: number): number => Math.max(1, scaledCount(ctx, Math.round(n * share)));
  v.decal(DECAL.AOE, from, { r0: 0.9 * R, r1: R, duration: 0.6, color: th.edge, alpha: 0.3 });
  v.burst(th.glow, heart, 1, { sizeMul: 0.9 });
  for (const [i, point] of prey.entries()) {
    // With a dozen to eat the last streams would leave after they arrive.
    const delay = Math.min(0.02 * i, bite - 0.02);
    const arc = randomIn(-0.3, 0.6);
    const stream = { delay, duration: bite - delay, arc, length: 0.14, width: 0.12, color: th.edge, intensity: 1.3 };
    v.trail(heart, point, stream);
    v.line(ME_NANO, heart, point, count(6), { t0: delay, t1: bite, radius: 0.15, speed: [0.2, 0.6] });
    v.burst(ME_NANO, point, count(5), { delay: bite, radius: 0.3, speed: [0.5, 1.5], jitter: 0.15 });
    v.burst(th.spark, point, count(4), { delay: bite, speed: [2, 4] });
    if (lite) continue;
    const back = 0.4 + 0.03 * i;
    // The negated arc bends the way home to the opposite side, so it does not retrace the way out.
    const blood = { duration: 0.32, arc: -arc, length: 0.22, width: 0.1, color: 0xff5a6a, intensity: 1.2 };
    v.trail(point, heart, { delay: back, ...blood });
    v.line(ME_NANO_RETURN, point, heart, count(5), { t0: back, t1: back + 0.32, radius: 0.12 });
  }
  const motes = { delay: home, radius: 0.5, up: 1.2, speed: [0.2, 0.6], jitter: 0.3 } as const;
  v.burst(ME_HEAL_MOTE, pointAt(ctx, from, 0.7), scaledCount(ctx, 10), motes);
  // Built from the same two colours as the heal motes, so the flash at the heart matches them and
  // not the recipe's own theme.
  v.burst(cachedTheme(ctx, 0xeaffea, 0x3ed86a).glow, heart, 1, { delay: home, sizeMul: 1.1 });
  v.sound('buyuParilti', from, 0, { gain: 0.6 });
  v.sound('buyuIsabet', prey[0], bite, { gain: 0.5 });
  // Belongs to the returning streams, which lite leaves out, so the sound goes with them.
  if (!lite) v.sound('sarj', from, 0.42, { gain: 0.45 });
  keep(home + 1);
  return bite;
}

/** A green pulse gathers, and bursts over the ground with lightning. */
function pulse(ctx: RecipeContext): number {
  const { v, P, th, from, hits, R, lite, keep } = ctx;
  const out = 0.22;
  const heart = pointAt(ctx, from, 1);
  v.converge(ME_PULSE_INFLOW, heart, scaledCount(ctx, 16), { radius: 1.6, time: out });
  v.burst(th.glow, heart, 1, { delay: out, sizeMul: 2.2 });
  const ring = { color: th.edge, r0: 0.4 };
  // The r0 written after the spread replaces the 0.4 from ring. Put the spread last and this band
  // would start at the caster instead of near the rim.
  v.decal(DECAL.AOE, from, { ...ring, delay: out, r0: 0.95 * R, r1: R, duration: 0.6, alpha: 0.35 });
  v.decal(DECAL.SHOCKWAVE, from, { ...ring, delay: out, r1: 1.1 * R, duration: 0.55, alpha: 0.95 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.3, r0: 0.4, r1: 0.8 * R, duration: 0.45, alpha: 0.6 });
  if (!lite) {
    v.decal(DECAL.SHOCKWAVE, from, { ...ring, delay: 0.38, r1: 1.25 * R, duration: 0.6, alpha: 0.5 });
    P.dustRing(v, from, { delay: out });
  }
  const bolts = lite ? 4 : 8;
  for (let j = 0; j < bolts; j++) {
    // An even share of the circle for each bolt, nudged by up to 0.2 radians; the far end is
    // nudged again, so the bolts lean and do not look like spokes.
    const angle = (2 * Math.PI * j) / bolts + randomIn(-0.2, 0.2);
    const end = ringPoint(ctx, from, angle + randomIn(-0.25, 0.25), R * randomIn(0.6, 0.9), 0.3);
    // The delay repeats every four bolts, so with eight of them those on opposite sides strike
    // together, the last pair at 0.28.
    const bolt = { delay: out + 0.02 * (j % 4), color: th.edge, width: 0.2 };
    v.bolt(ringPoint(ctx, from, angle, 0.6, 0.6), end, bolt);
  }
  const low = pointAt(ctx, from, 0.5);
  v.burst(th.spark, low, scaledCount(ctx, 18), { delay: out, flat: true, speed: [6, 11], up: 1 });
  for (const [i, hit] of hits.entries()) {
    // Cycles through four delays from 0.28 to 0.37, so a crowd is struck in ripples and nobody
    // waits longer than that, however many are hit.
    const delay = 0.28 + 0.03 * (i % 4);
    v.burst(th.spark, hit, scaledCount(ctx, 6), { delay, speed: [2, 5], up: 1 });
    headStars(ctx, [hit], delay + 0.05, 0.5);
  }
  const motes = { delay: 0.32, flat: true, radius: 0.5 * R, up: 1.4, speed: [0.2, 0.6], jitter: 0.5 } as const;
  v.burst(ME_HEAL_MOTE, low, scaledCount(ctx, 20), motes);
  v.sound('sarj', from, 0, { gain: 0.6 });
  v.sound('simsek', from, out, { gain: 0.8 });
  v.sound('sokDalgasi', from, out, { gain: 0.8 });
  v.sound('buyuParilti', from, 0.37, { gain: 0.6 });
  keep(1.62);
  return out;
}

/**
 * The only export; the keys are the way to the four recipes above.
 */
export const MEDIC_RECIPES: RecipeTable = {
  me_bomb: bomb,
  me_adren: adrenaline,
  me_nano: nanites,
  me_pulse: pulse,
};
