/*
 * Turns four attacks into timed sets of particles, decals, trails, thrown models and sounds, all
 * scheduled in one pass when a recipe is called. Each recipe fixes its key moments first and
 * passes them on as delays in seconds, so the order of the calls matters less than the numbers
 * they share. Places are reckoned from the caster or the target in hero units, with U as the world
 * length of one unit. The number returned is the moment of the main or first hit, and must move
 * with the delays around it. The lite flag thins out the effects but leaves that moment alone.
 */
import type { Vector3 } from 'three';
import { clamp, TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { flatDir, randomIn, UP } from '../../effects/points';
import { headStars, hitPoints, particlePreset, placeAt, pointAt, ringPoint, scaledCount, smokePreset } from '../vocab';
import { velocityTo } from './paths';
import type { RecipeContext, RecipeTable } from './types';

/** A boulder, plates of stone, a cage and fire from below. */

const { DOT, GLOW, SHARD } = SHAPE;
/** Of plates and cage bars. */
const GO_STONE = 0x8f8170;
/** Hero units a second. */
const ROLL_SPEED = 9;

const GO_GRIT = particlePreset(DOT, 0xb0a28a, 0x6b5f52, {
  life: [0.45, 0.75],
  size: [0.05, 0.1],
  drag: 0.6,
  gravity: 12,
  additive: 0,
});
/**
 * The plates recipe passes a life of its own, equal to the flight time, in place of this range. An
 * alphaEnd of 0.9 keeps the plate almost solid until it strikes.
 */
const GO_PLATE = particlePreset(SHARD, 0xe2d4b8, 0x9a8a72, {
  life: [0.4, 0.7],
  size: [0.3, 0.36],
  grow: 0.9,
  alphaEnd: 0.9,
  spin: [-16, 16],
  additive: 0,
});
/**
 * Goes from half transparent to opaque because both uses are converge calls: the chips thicken as
 * they close in, where a usual fade would lose them just before they meet.
 */
const GO_CHIP = particlePreset(SHARD, 0xd8ccb4, 0x8a7a63, {
  life: [0.4, 0.7],
  size: [0.12, 0.2],
  grow: 0.6,
  alpha: 0.5,
  alphaEnd: 1,
  spin: [-10, 10],
  additive: 0,
});
const GO_MAGMA = particlePreset(DOT, 0xffe2a0, 0xff4a10, {
  life: [0.55, 0.9],
  size: [0.07, 0.13],
  grow: 0.5,
  drag: 0.5,
  gravity: 11,
});
const GO_EMBERS = particlePreset(GLOW, 0xffd08a, 0xe0400e, {
  life: [1, 1.6],
  size: [0.1, 0.18],
  grow: 0.2,
  drag: 1,
  gravity: -2.2,
});
const GO_HEAT = particlePreset(GLOW, 0xffc070, 0xff5a1a, {
  life: [0.9, 1.3],
  size: [0.8, 1.1],
  grow: 1.4,
  alpha: 0.45,
  gravity: -0.5,
});
const GO_SMOKE = smokePreset(0x7a6c5c, 0x3e352c, { alpha: 0.5 });
/**
 * Lives at least 0.07 seconds while hurl sets its glows under 0.06 apart, so one still burns when
 * the next appears. A shorter life or wider spacing would break the fire into separate flashes.
 */
const GO_BOULDER_GLOW = particlePreset(GLOW, 0xffe2a8, 0xff8a2a, {
  life: [0.07, 0.08],
  size: 0.55,
  grow: 0,
  alpha: 0.85,
  alphaEnd: 0.6,
});

/** A boulder on its way, fire in its cracks; answers when it has arrived. */
function hurl({ v }: RecipeContext, a: Vector3, b: Vector3, delay: number, duration: number, arc = 0): number {
  const stone = { scale: 1.5, rollSpin: 11, tint: 0xff8a2a, emissive: 0.06 };
  const landed = v.shoot('rock', a, b, { ...stone, delay, duration, arc });
  // One glow about every 0.05 seconds, with a floor of four steps for very short flights. A throw
  // of 0.3 seconds gives six steps, and seven glows because both ends are included.
  const steps = Math.max(4, Math.round(duration / 0.05));
  for (let s = 0; s <= steps; s++) {
    const u = s / steps;
    // Even steps get size 0.8 and odd ones 1.2, which makes the fire flicker without any
    // randomness.
    const glow = { delay: delay + u * duration, sizeMul: 0.8 + 0.4 * (s % 2) };
    // Uses the same ends and arc as the shoot call above, so the glow stays on the stone. Change
    // the arc in one and the fire leaves the boulder.
    v.burst(GO_BOULDER_GLOW, v.pathPoint(a, b, arc, u), 1, glow);
  }
  return landed;
}

/** A boulder torn from the ground lands before the target and rolls on through it. */
function boulder(ctx: RecipeContext): number {
  const { v, P, th, U, from, target, dir, R, voice, lite } = ctx;
  // Horizontal distance in hero units; height is ignored. The floor of 0.3 keeps the landing point
  // ahead of the caster even when the target stands on the same spot.
  const far = Math.max(0.3, Math.hypot(target.x - from.x, target.z - from.z) / U);
  // Normally lands 1.2 units short of the target, but never nearer to the caster than 45 percent
  // of the way. At a distance of 5 that is 3.8; at a distance of 1 it is 0.45, where the plain
  // subtraction would give a point behind the caster.
  const landing = Math.max(0.45 * far, far - 1.2);
  // Covers the rest of the way to the target, then the radius and 1.6 units more. With a distance
  // of 5, a landing at 3.8 and R of 1, the roll is 3.8 units long.
  const roll = far - landing + R + 1.6;
  const pit = placeAt(ctx, from, 0, 0, 0.7);
  const down = placeAt(ctx, from, 0, landing);
  const end = placeAt(ctx, from, 0, landing + roll);
  const [lifted, low, last] = [pointAt(ctx, pit, 0.7), pointAt(ctx, down, 0.6), pointAt(ctx, end, 0.6)];
  v.burst(P.DEBRIS, pit, scaledCount(ctx, 6), { dir: UP, spread: 0.6, speed: [3, 6] });
  v.burst(P.DUST, pit, scaledCount(ctx, 4), { flat: true, radius: 0.3, speed: [1.5, 3], sizeMul: 0.8 });
  const landed = hurl(ctx, lifted, low, 0.05, 0.3, 1.6);
  // The roll begins at the time and place where the throw ended, so two separate projectiles look
  // like one boulder. Both must share the point low, or the stone would jump.
  const stopped = hurl(ctx, low, last, landed, roll / ROLL_SPEED);
  // The moment the rolling stone reaches the target, from the same speed that sets the length of
  // the roll. A gap of 1.2 units adds about 0.13 seconds to the landing time.
  const hit = landed + (far - landing) / ROLL_SPEED;
  P.dustRing(v, down, { delay: landed, size: 0.8 });
  // Dust and grit are spread over the roll's own start and end times, so they rise under the stone
  // as it passes and not all at once.
  const track = { t0: landed, t1: stopped };
  v.line(P.DUST, down, end, scaledCount(ctx, 8), { ...track, radius: 0.3, up: 0.3, sizeMul: 0.8 });
  v.line(GO_GRIT, down, end, scaledCount(ctx, 10), { ...track, speed: [1.5, 3], up: 2.5 });
  const rubble = { delay: hit, dir: UP, spread: 0.9, speed: [3, 7] } as const;
  v.burst(P.DEBRIS, pointAt(ctx, target, 0.4), scaledCount(ctx, 8), rubble);
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit, r0: 0.3, r1: 1.1 * R, duration: 0.45, color: th.edge, alpha: 0.8 });
  for (const point of hitPoints(ctx)) {
    // Projects the point onto the line of the roll and measures it from the landing, in hero
    // units; this relies on dir having length one. A point 4.7 units ahead with a landing at 3.8
    // gives 0.9, so it is struck 0.1 seconds after landing. The clamp below ties points before the
    // landing or past the end to the start or finish of the roll.
    const along = ((point.x - from.x) * dir.x + (point.z - from.z) * dir.z) / U - landing;
    P.impact(v, point, null, th, { delay: landed + clamp(along, 0, roll) / ROLL_SPEED, size: 0.8, dir });
  }
  v.burst(P.DEBRIS, last, scaledCount(ctx, 6), { delay: stopped, speed: [2, 5], up: 2 });
  v.sound(`hup${voice}`, from, 0, { gain: 0.6 });
  v.sound('savurmaAgir', from, 0.05);
  v.sound('inis', down, landed, { gain: 0.8 });
  v.sound('vurusAgir', target, hit);
  if (!lite) {
    v.burst(GO_SMOKE, last, scaledCount(ctx, 3), { delay: stopped, radius: 0.3, up: 0.6 });
    v.sound('vurusOrta', end, stopped, { gain: 0.5 });
  }
  return hit;
}

/** Plates of stone gather around the golem and fly out, two at each. */
function plates(ctx: RecipeContext): number {
  const { v, P, th, cls, U, from, voice, lite } = ctx;
  const armed = 0.2;
  const chest = pointAt(ctx, from, 0.9);
  v.converge(GO_CHIP, chest, scaledCount(ctx, 16), { radius: 1.8, time: armed });
  // Three rings climb the body at heights 0.35, 0.75 and 1.15, each 0.03 seconds later and a
  // little smaller than the one below.
  for (let k = 0; k < 3; k++) {
    v.burst(th.ring, pointAt(ctx, from, 0.35 + 0.4 * k), 1, { delay: armed + 0.03 * k, sizeMul: 1.3 - 0.2 * k });
  }
  v.burst(cls.glow, chest, 1, { delay: armed, sizeMul: 1.6 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: armed, r0: 0.3, r1: 1.6, duration: 0.4, color: th.edge, alpha: 0.7 });
  if (!lite) {
    v.decal(DECAL.SOFT, from, { delay: armed, r0: 0.9, r1: 1.1, duration: 1.4, color: GO_STONE, alpha: 0.35 });
  }
  // A start value far later than an ordinary hit, so that Math.min replaces it with the first real
  // one.
  let first = 9;
  for (const [i, point] of hitPoints(ctx).entries()) {
    for (const second of [0, 1]) {
      // The side flips with the sum of the two indices: the first target gets its plates from one
      // side and then the other, the next target in the opposite order. The second plate also
      // starts 0.3 units higher, so the pair does not overlap.
      const start = placeAt(ctx, from, 1 + 0.3 * second, 0, (i + second) % 2 ? 0.45 : -0.45);
      const delay = 0.24 + 0.07 * i + 0.05 * second;
      // Flies at 20 hero units a second, so 4 units take 0.2 seconds. Anything nearer than 2.8
      // units takes the floor of 0.14, or the plate would be gone before it could be seen.
      const flight = Math.max(0.14, start.distanceTo(point) / (20 * U));
      const hit = delay + flight;
      // Life and velocity both come from the same flight time, so the plate ends where and when
      // the impact is drawn. Neither drag nor gravity is given to velocityTo, so adding them to
      // GO_PLATE would upset the aim.
      v.burst(GO_PLATE, start, 1, { delay, life: flight, vel: velocityTo(start, point, flight, U) });
      const wake = { duration: flight, length: 0.1, width: 0.3, color: th.edge, intensity: 0.8 };
      v.trail(start, point, { delay, ...wake });
      P.impact(v, point, null, th, { delay: hit, size: second ? 0.5 : 0.75, dir: flatDir(start, point) });
      // Grit, sound and the returned time belong to the first plate of each pair; the second adds
      // only a smaller impact.
      if (second) continue;
      v.burst(GO_GRIT, point, scaledCount(ctx, 5), { delay: hit, speed: [2, 4], up: 2 });
      v.sound('vurusOrta', point, hit, { gain: 0.7 });
      first = Math.min(first, hit);
    }
  }
  v.sound(`hah${voice}`, from, 0, { gain: 0.6 });
  v.sound('metalCarpma', from, armed, { gain: 0.7 });
  v.sound('savurma', from, 0.24, { gain: 0.7 });
  return first;
}

/** Bars of stone slam down around the target and close over it. */
function cage(ctx: RecipeContext): number {
  const { v, P, th, target, R, lite, keep } = ctx;
  const shut = 0.42;
  const bars = lite ? 4 : 6;
  const heart = pointAt(ctx, target, 0.8);
  const circle = { r0: 0.8 * R, r1: 0.95 * R, duration: 1.32, color: th.edge, alpha: 0.8, spin: 1.8 };
  v.decal(DECAL.RUNE, target, circle);
  // One random turn for the whole ring: the cage faces a new way each time while its bars stay
  // evenly spaced.
  const turn = randomIn(0, TAU);
  for (let i = 0; i < bars; i++) {
    const foot = ringPoint(ctx, target, turn + (TAU * i) / bars, 0.85 * R);
    const top = pointAt(ctx, foot, 2.3);
    const delay = 0.04 + 0.03 * i;
    // The delay is taken off the time the bar stands, so early and late bars vanish together. With
    // six bars the first stands for 0.78 seconds and the last, which starts 0.15 later, for 0.63.
    const bar = { scale: 2.6, stick: 0.4 + shut - delay, tint: GO_STONE, tintMix: 0.75 };
    v.shoot('crystal', pointAt(ctx, foot, 5), foot, { ...bar, delay, duration: 0.06 });
    const light = { color: th.core, intensity: 1.5 };
    v.trail(top, foot, { ...light, delay, duration: 0.06, length: shut - delay, width: 0.16 });
    // Starts at 0.34 and runs 0.08 seconds, so the beams meet at the heart exactly when the cage
    // shuts at 0.42. The chips drawn in below, 0.32 plus 0.1, keep the same appointment; move shut
    // and both need new numbers.
    v.trail(top, heart, { ...light, delay: 0.34, duration: 0.08, length: 0.08, width: 0.4 });
    v.burst(P.DEBRIS, foot, scaledCount(ctx, 2), { delay, dir: UP, spread: 0.7, speed: [2, 5] });
    v.burst(th.glow, top, 1, { delay: delay + 0.06, sizeMul: 0.6 });
  }
  v.converge(GO_CHIP, heart, scaledCount(ctx, 12), { delay: 0.32, radius: 0.9 * R, time: 0.1, flat: true });
  v.burst(th.glow, heart, 1, { delay: shut, sizeMul: 2 });
  v.burst(P.DEBRIS, heart, scaledCount(ctx, 14), { delay: shut, dir: UP, spread: 1, speed: [4, 8] });
  v.burst(th.spark, heart, scaledCount(ctx, 16), { delay: shut, speed: [5, 10], up: 2 });
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.45, color: th.edge, alpha: 0.9 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: shut, ...wave });
  // Dust grows with the radius up to a cap of 1.8, reached at an R of about 3.3; an R of 2 gives
  // 1.4.
  P.dustRing(v, target, { delay: shut, size: Math.min(1.8, 0.8 + 0.3 * R) });
  if (!lite) {
    v.decal(DECAL.AOE, target, { r0: 0.9 * R, r1: R, duration: shut, color: th.edge, alpha: 0.35 });
    const scorch = { r0: 0.4 * R, r1: 0.5 * R, duration: 2, color: 0x3a2a18, alpha: 0.5 };
    v.decal(DECAL.SCORCH, target, { delay: shut, ...scorch });
  }
  const points = hitPoints(ctx);
  for (const [i, point] of points.entries()) P.impact(v, point, null, th, { delay: shut + 0.02 * i, size: 0.7 });
  headStars(ctx, points, 0.5);
  v.sound('runAktif', target, 0, { gain: 0.7 });
  v.sound('inis', target, 0.08, { gain: 0.6 });
  v.sound('vurusAgir', target, shut);
  v.sound('sokDalgasi', target, 0.44, { gain: 0.7 });
  // Matches the scorch, which begins at shut and lasts two seconds, the latest decal to end here.
  keep(shut + 2);
  return shut;
}

/** Magma bursts out around the golem, then a pillar of fire. */
function titan(ctx: RecipeContext): number {
  const { v, P, th, U, from, hits, R, voice, lite, keep } = ctx;
  const erupts = 0.34;
  const chest = pointAt(ctx, from, 1.1);
  v.decal(DECAL.SCORCH, from, { r0: 0.5 * R, r1: 0.75 * R, duration: 2.6, color: 0x2a1006, alpha: 0.7 });
  const heat = { r0: 0.35 * R, r1: 0.6 * R, duration: 1.6, color: th.edge, alpha: 0.55, additive: 1 };
  v.decal(DECAL.SOFT, from, heat);
  v.decal(DECAL.RUNE, from, { r0: 0.55 * R, r1: 0.62 * R, duration: 1.4, color: th.edge, alpha: 0.6, spin: 0.8 });
  v.converge(th.inflow, chest, scaledCount(ctx, 16), { radius: 2.4, time: 0.28 });
  // The last of the six jets starts at 0.28 seconds, so the ground is already breaking open all
  // around before the eruption at 0.34.
  for (let j = 0; j < (lite ? 3 : 6); j++) {
    const delay = 0.03 + 0.05 * j;
    // The inner Math.max keeps the upper bound above the lower one. With an R of 0.5, 0.7 times R
    // would be 0.35, less than the 0.5 the range starts from.
    const jet = ringPoint(ctx, from, randomIn(0, TAU), randomIn(0.5, Math.max(0.6, 0.7 * R)));
    v.burst(GO_MAGMA, jet, scaledCount(ctx, 4), { delay, dir: UP, spread: 0.45, speed: [4, 7] });
    v.burst(th.glow, pointAt(ctx, jet, 0.2), 1, { delay, sizeMul: 0.6 });
  }
  // Delay and duration add up to 0.34, the value of erupts, so the pillar reaches its top as the
  // blast goes off. The two trails that share it form a wide coloured column around a thin pale
  // core.
  const pillar = { delay: 0.22, duration: 0.12 };
  const top = pointAt(ctx, from, 4.5);
  v.trail(from, top, { ...pillar, length: 0.35, width: 1.3, color: th.edge, intensity: 1.4 });
  v.trail(from, top, { ...pillar, length: 0.25, width: 0.4, color: 0xfff0c0, intensity: 1.5 });
  v.burst(th.glow, chest, 1, { delay: 0.3, sizeMul: 3 });
  v.burst(GO_HEAT, chest, scaledCount(ctx, 4), { delay: erupts, radius: 0.35 });
  const wave = { r0: 0.4, r1: 1.15 * R, duration: 0.5, color: th.edge, alpha: 0.95 };
  v.decal(DECAL.SHOCKWAVE, from, { delay: erupts, ...wave });
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.42, r0: 0.4, r1: 0.8 * R, duration: 0.45, alpha: 0.5 });
  const out = { delay: erupts, flat: true, radius: 0.6 };
  v.burst(P.DEBRIS, from, scaledCount(ctx, 16), { ...out, speed: [4, 8], up: 4 });
  v.burst(th.spark, pointAt(ctx, from, 0.3), scaledCount(ctx, 20), { ...out, speed: [6, 11], up: 1.5 });
  P.dustRing(v, from, { delay: erupts, size: Math.min(2.2, 1 + 0.4 * R) });
  v.burst(GO_EMBERS, chest, scaledCount(ctx, 16), { delay: erupts, radius: 1.2, up: 0.6, jitter: 1.2 });
  for (const hit of hits) {
    // The blow spreads from the golem at 12 hero units a second, so a target 3 units away is
    // struck at 0.62. Stars are asked for one target at a time because each has a delay of its
    // own.
    const delay = 0.37 + Math.hypot(hit.x - from.x, hit.z - from.z) / U / 12;
    P.impact(v, hit, null, th, { delay, size: 0.6 });
    headStars(ctx, [hit], delay + 0.05);
  }
  v.sound(`hah${voice}`, from, 0, { gain: 0.7 });
  v.sound('atesTutusma', from, 0.03, { gain: 0.8 });
  v.sound('inis', from, erupts, { gain: 0.8 });
  v.sound('vurusAgir', from, erupts);
  v.sound('sokDalgasi', from, 0.36);
  keep(erupts + 2);
  return erupts;
}

/**
 * The only export, so the recipes are reached through these keys and hurl stays a private helper.
 */
export const GOLEM_RECIPES: RecipeTable = {
  go_boulder: boulder,
  go_plates: plates,
  go_cage: cage,
  go_titan: titan,
};
