/*
 * Schedules four spells as particles, decals, trails, projectiles and sounds, each returning the
 * second at which it strikes. A spell first settles where its light comes from and when it lands,
 * then hangs the rest of its effects on that moment. The orbs feed the end points of their
 * circling into the shots that follow, while the meteor is split into small forerunners, a falling
 * head and a separate blast. Those helpers pass times forward, the arrival from one being the
 * delay of the next. Blink alone is centred on the caster and not on a target.
 */
import type { Vector3 } from 'three';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import {
  above,
  castOrigin,
  headStars,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  smokePreset,
  spiralBurst,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** Fire, a leap through space, orbs and a meteor. */

const { GLOW, SHARD } = SHAPE;
/**
 * Shared by the core of the great meteor's trail and the second wave of its blast, so the two read
 * as the same heat.
 */
const FLAME_WHITE = 0xfff0c0;

const MA_FIRE = particlePreset(GLOW, 0xffd27a, 0xd8361a, {
  life: [0.3, 0.55],
  size: [0.35, 0.55],
  grow: 1.4,
  drag: 2,
  gravity: -3,
});
const MA_SMOKE = smokePreset(0x5a4a40, 0x2a221e, { life: [0.8, 1.2], alpha: 0.55, gravity: -1.4 });
const MA_EMBERS = particlePreset(GLOW, 0xffc070, 0xc02a10, {
  life: [0.9, 1.5],
  size: [0.14, 0.22],
  grow: 0.2,
  drag: 1.2,
  gravity: -2,
});
const MA_ORB = particlePreset(GLOW, 0xf4e8ff, 0x9a5aff, { life: [0.14, 0.18], size: 0.6, grow: 0.4 });
/**
 * Lives 0.07 to 0.09 seconds while fireStreak aims for one about every 0.02, so several overlap
 * and the head looks like one solid light.
 */
const MA_STREAK = particlePreset(GLOW, 0xfff4d0, 0xff5a1a, { life: [0.07, 0.09], size: 1, grow: 0.3 });
const MA_SHARD = particlePreset(SHARD, 0xf0e0ff, 0x8a4ae0, {
  life: [0.4, 0.65],
  size: [0.12, 0.2],
  grow: 0.4,
  drag: 2.2,
  gravity: 2,
  spin: [-10, 10],
});

/** The bright head of something that falls burning; answers when it has arrived. */
function fireStreak(
  { v }: RecipeContext,
  a: Vector3,
  b: Vector3,
  t0: number,
  duration: number,
  sizeMul: number,
): number {
  const t1 = t0 + duration;
  // Aims for one glow per 0.02 seconds, 12 for a fall of 0.24 and 25 for one of 0.5, before v.n
  // adjusts the number. The floor is applied after v.n, so at least five glows are left however
  // far it cuts them.
  v.line(MA_STREAK, a, b, 1 + Math.max(4, v.n(Math.round(duration / 0.02))), { t0, t1, sizeMul });
  return t1;
}

/**
 * A burning ball thrown from the hand. Its landing time is worked out up front from the distance,
 * and the projectile, the flames behind it and the blast are all fitted to it.
 */
function fireball(ctx: RecipeContext): number {
  const { v, th, U, from, target, R, lite } = ctx;
  const hand = castOrigin(ctx, 1.2, 0.35);
  const spot = pointAt(ctx, target, 0.35);
  // A tenth of a second to gather, then 18 hero units a second: 9 units land at 0.6. Below 2.7
  // units the floor of 0.25 holds, which leaves the ball at least 0.15 seconds in the air.
  const hit = Math.max(0.25, 0.1 + hand.distanceTo(spot) / (18 * U));
  v.converge(th.inflow, hand, scaledCount(ctx, 8), { radius: 0.7, time: 0.1 });
  // Leaves at 0.1, the moment the fire drawn into the hand has arrived. The duration takes that
  // start off again, so the ball lands at hit.
  v.shoot('bomb', hand, spot, {
    delay: 0.1,
    duration: hit - 0.1,
    arc: 0.7,
    scale: 0.85,
    tint: 0xff8a2a,
    emissive: 1,
    trails: [
      { width: 0.6, length: 0.25, color: 0xff7a2a, intensity: 1.4 },
      { width: 0.22, length: 0.12, color: 0xfff2c0, intensity: 1.3 },
    ],
  });
  const flames = { t0: 0.1, t1: hit, radius: 0.2, sizeMul: 0.6 };
  v.line(MA_FIRE, above(ctx, hand, 0.4), spot, scaledCount(ctx, 8), flames);
  v.burst(th.glow, spot, 1, { delay: hit, sizeMul: lite ? 1.6 : 2.4 });
  v.burst(MA_FIRE, spot, scaledCount(ctx, 12), { delay: hit, radius: 0.5, speed: [1, 3], up: 1.5 });
  v.burst(th.spark, spot, scaledCount(ctx, 14), { delay: hit, speed: [4, 9], up: 2.5 });
  const wave = { r0: 0.3, r1: 1.05 * R, duration: 0.45, color: th.edge, alpha: lite ? 0.5 : 0.85 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit, ...wave });
  // The first point gets no flames of its own here, and a single point leaves the loop with
  // nothing to do.
  for (const point of hitPoints(ctx).slice(1)) {
    v.burst(MA_FIRE, point, scaledCount(ctx, 2), { delay: hit + 0.03, up: 1 });
  }
  if (!lite) {
    const scorch = { r0: 0.45 * R, r1: 0.55 * R, duration: 1.6, color: 0x40180a, alpha: 0.6 };
    v.decal(DECAL.SCORCH, target, { delay: hit, ...scorch });
    v.burst(MA_SMOKE, spot, scaledCount(ctx, 5), { delay: hit + 0.08, radius: 0.4, up: 1 });
  }
  v.sound('atesTopu', from, 0, { gain: 0.7 });
  v.sound('atesPatlama', target, hit);
  return hit;
}

/** The mage vanishes and comes back in a burst of shards. */
function blink(ctx: RecipeContext): number {
  // Everything turns on back, the time of the return: light is drawn in until 0.16, and the glow,
  // rings, shards and shockwave go out from that same instant.
  const { v, P, th, from, hits, R, lite } = ctx;
  const back = 0.16;
  const heart = pointAt(ctx, from, 0.8);
  v.decal(DECAL.VORTEX, from, { r0: 0.5, r1: 1.3, duration: 0.66, color: th.edge, alpha: 0.8, spin: -7 });
  v.converge(th.inflow, heart, scaledCount(ctx, 14), { radius: 1.6, time: back });
  const sky = pointAt(ctx, from, 5);
  // The beam comes down from five units up between 0.12 and 0.2 seconds, so the burst at 0.16 goes
  // off while it is still falling and hides the moment of the return. The second, narrower trail
  // puts a bright core inside it.
  v.trail(sky, from, { delay: 0.12, duration: 0.08, length: 0.5, width: 0.7, color: th.core, intensity: 1.8 });
  v.trail(sky, from, { delay: 0.12, duration: 0.08, length: 0.4, width: 0.22, intensity: 1.6 });
  v.burst(th.glow, heart, 1, { delay: back, sizeMul: 2.6 });
  for (let k = 0; k < 3; k++) {
    v.burst(th.ring, pointAt(ctx, from, 0.3 + 0.6 * k), 1, { delay: back + 0.04 * k, sizeMul: 1.6 - 0.3 * k });
  }
  v.burst(MA_SHARD, heart, scaledCount(ctx, 18), { delay: back, flat: true, speed: [5, 9], up: 1.5 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: back, r0: 0.3, r1: R, duration: 0.45, color: th.edge, alpha: 0.9 });
  if (!lite) {
    const streak = { duration: 0.12, length: 0.3, width: 0.5, color: th.edge };
    // Starts 2.2 units behind the caster and ends at him, as if he had come in at speed along his
    // facing.
    v.trail(placeAt(ctx, from, 0.9, -2.2), pointAt(ctx, from, 0.9), { delay: back, ...streak });
  }
  // Targets are struck together at 0.2 whatever their distance, so one call to headStars can serve
  // them all.
  for (const hit of hits) P.impact(v, hit, null, th, { delay: 0.2, size: 0.6 });
  headStars(ctx, hits, 0.22);
  v.sound('golgeGecis', from, 0, { gain: 0.8 });
  v.sound('golgeBelirme', from, back);
  v.sound('sokDalgasi', from, 0.18, { gain: 0.6 });
  return back;
}

/** Three orbs circle the mage, then fly at whom he meant. */
function orbs(ctx: RecipeContext): number {
  const { v, P, th, U, from, dir } = ctx;
  v.decal(DECAL.RUNE, from, { r0: 0.9, r1: 1.1, duration: 0.9, color: th.edge, alpha: 0.65, spin: 2.5 });
  v.converge(th.inflow, pointAt(ctx, from, 1.3), scaledCount(ctx, 10), { radius: 1.2, time: 0.12 });
  // Starting the angle from dir ties the circle to the aim instead of a fixed compass point. The
  // dur of 0.3 has to match the launch delay below, or the orbs would leave before or after their
  // circle is done.
  const circle = { n: 3, r: 0.85, h: 1.3, dur: 0.3, spin: 1.6, step: 0.025, a0: Math.atan2(dir.z, dir.x) };
  const points = hitPoints(ctx);
  const landings = spiralBurst(ctx, MA_ORB, from, circle).map((orb, i) => {
    // Orbs are dealt out in turn: with two points the third orb goes back to the first. With no
    // points the remainder is NaN and the lookup undefined, so the orb is aimed at its own place.
    const aim = points[i % points.length] ?? orb;
    // Launches follow each other by 0.08 seconds at 24 hero units a second, so 6 units take 0.25;
    // the floor of 0.12 covers targets nearer than about 2.9. Each orb also arcs higher than the
    // last, which keeps their paths apart.
    const hit = v.shoot('bomb', orb, aim, {
      delay: 0.3 + 0.08 * i,
      duration: Math.max(0.12, orb.distanceTo(aim) / (24 * U)),
      arc: 0.4 + 0.35 * i,
      scale: 0.5,
      tint: th.edge,
      emissive: 1,
      trails: [
        { width: 0.3, length: 0.16, color: th.edge, intensity: 1.5 },
        { width: 0.1, length: 0.08, intensity: 1.2 },
      ],
    });
    v.burst(th.ring, aim, 1, { delay: hit, sizeMul: 1.2 });
    // Only the first orb hands over a point at height zero; the other two pass null in its place.
    P.impact(v, aim, i ? null : pointAt(ctx, aim, 0), th, { delay: hit, size: 0.85 });
    v.sound('buyuIsabet', aim, hit, { gain: 0.7 });
    return hit;
  });
  v.sound('buyuParilti', from, 0, { gain: 0.8 });
  v.sound('runAktif', from, 0.05, { gain: 0.5 });
  // Answers with the landing of the first orb thrown. The fallback of 0.3 is the moment it would
  // have been launched.
  return landings[0] ?? 0.3;
}

/** One of the small meteors that come before the great one. */
function smallMeteor(ctx: RecipeContext, start: number): void {
  const { v, th, target, R } = ctx;
  // Between 35 and 75 percent of the radius out, so the small ones fall inside the marked area but
  // leave its middle to the great meteor.
  const ground = ringPoint(ctx, target, randomIn(0, 2 * Math.PI), R * randomIn(0.35, 0.75));
  const [sky, spot] = [placeAt(ctx, ground, 11, -2), pointAt(ctx, ground, 0.2)];
  const streak = { delay: start, duration: 0.24, length: 0.1, width: 0.45, color: 0xffa040, intensity: 1.4 };
  v.trail(sky, spot, streak);
  // Must keep the start and the 0.24 seconds of the trail above, or the bright head would part
  // from its tail.
  const hit = fireStreak(ctx, sky, spot, start, 0.24, 0.9);
  v.burst(th.glow, spot, 1, { delay: hit, sizeMul: 1.3 });
  v.burst(MA_FIRE, spot, scaledCount(ctx, 5), { delay: hit, speed: [1, 2.5], up: 1.2 });
  v.decal(DECAL.SHOCKWAVE, ground, { delay: hit, r0: 0.2, r1: 1.2, duration: 0.35, color: th.edge, alpha: 0.7 });
  v.sound('atesPatlama', ground, hit, { gain: 0.45 });
}

/**
 * Marks the ground, drops three small meteors and then the great one. The small ones start 0.08
 * seconds apart and land at 0.24, 0.32 and 0.4, all before the main hit at 0.62.
 */
function meteor(ctx: RecipeContext): number {
  const { v, th, target, R, keep } = ctx;
  v.decal(DECAL.RUNE, target, { r0: 0.85 * R, r1: R, duration: 1.1, color: th.edge, alpha: 0.75, spin: 2 });
  v.decal(DECAL.AOE, target, { r0: 0.9 * R, r1: R, duration: 0.75, color: th.edge, alpha: 0.45 });
  for (let k = 0; k < 3; k++) smallMeteor(ctx, 0.08 * k);
  const [sky, spot] = [placeAt(ctx, target, 16, -4), pointAt(ctx, target, 0.35)];
  // Shared by both trails and the burning head. The flames further down write the same span out as
  // 0.12 to 0.62, so a change here has to be made there too.
  const fall = { delay: 0.12, duration: 0.5 };
  v.trail(sky, spot, { ...fall, length: 0.15, width: 1, color: 0xff7a2a, intensity: 1.6 });
  v.trail(sky, spot, { ...fall, length: 0.2, width: 0.35, color: FLAME_WHITE, intensity: 1.2 });
  v.line(MA_FIRE, sky, spot, scaledCount(ctx, 12), { t0: 0.12, t1: 0.62, radius: 0.5, sizeMul: 1.2 });
  const hit = fireStreak(ctx, sky, spot, fall.delay, fall.duration, 2.6);
  // Needs the arrival time from fireStreak, so the head has to be scheduled before the blast.
  meteorBlast(ctx, spot, hit);
  v.sound('atesTopu', target, 0.05);
  v.sound('atesPatlama', target, hit);
  v.sound('vurusAgir', target, hit, { gain: 0.7 });
  v.sound('sokDalgasi', target, hit + 0.03, { gain: 0.8 });
  keep(hit + 1.6);
  return hit;
}

/**
 * Draws the landing in layers: glow, flames, sparks and debris at hit, a paler second wave 0.08
 * seconds later, smoke after 0.1 and embers after 0.15. Flames and smoke start from spot, a little
 * above the ground, while the decals lie at the target itself. Most widths follow R, so a larger
 * area gets a larger blast.
 */
function meteorBlast(ctx: RecipeContext, spot: Vector3, hit: number): void {
  const { v, P, th, target, hits, R } = ctx;
  v.burst(th.glow, spot, 1, { delay: hit, sizeMul: 3.8 });
  v.burst(MA_FIRE, spot, scaledCount(ctx, 22), { delay: hit, radius: 0.35 * R, speed: [1, 4], up: 3 });
  v.burst(th.spark, spot, scaledCount(ctx, 30), { delay: hit, speed: [6, 13], up: 3 });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 14), { delay: hit, dir: UP, spread: 1, speed: [4, 9] });
  const scorch = { r0: 0.6 * R, r1: 0.75 * R, duration: 3, color: 0x3a1408, alpha: 0.8 };
  v.decal(DECAL.SCORCH, target, { delay: hit, ...scorch });
  const wave = { r0: 0.4, r1: 1.3 * R, duration: 0.55, color: th.edge, alpha: 0.95 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit, ...wave });
  const second = { r0: 0.4, r1: 0.8 * R, duration: 0.45, color: FLAME_WHITE, alpha: 0.6 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit + 0.08, ...second });
  // Capped at 2.2, which is reached at an R of 5.2; an R of 2 gives 1.4.
  P.dustRing(v, target, { delay: hit, size: Math.min(2.2, 0.9 + 0.25 * R) });
  for (const struck of hits) v.burst(MA_FIRE, struck, scaledCount(ctx, 2), { delay: hit + 0.05, up: 1 });
  const smoke = { delay: hit + 0.1, radius: 0.3 * R, up: 2, sizeMul: 1.4 };
  v.burst(MA_SMOKE, spot, scaledCount(ctx, 10), smoke);
  const embers = { delay: hit + 0.15, radius: 0.45 * R, up: 1.5, speed: [0.3, 1.2], jitter: 0.8 } as const;
  v.burst(MA_EMBERS, spot, scaledCount(ctx, 16), embers);
}

/**
 * The only export; the falling head, the small meteors and the blast are helpers reached through
 * these spells.
 */
export const MAGE_RECIPES: RecipeTable = {
  ma_fireball: fireball,
  ma_blink: blink,
  ma_orbs: orbs,
  ma_meteor: meteor,
};
