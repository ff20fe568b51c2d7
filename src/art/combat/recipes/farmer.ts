/*
 * Builds the visuals and sounds of four combat moves. The particle presets are made once, when the
 * module loads, and shared by all casts. A recipe reads positions, themes and helpers from its
 * context, then books slashes, trails, bursts, decals and sounds in one pass; nothing waits, so
 * the order on screen comes from the delay values and not from the order of the calls. What a
 * recipe returns is the moment its blow counts as landed, in the same clock as those delays. Many
 * delays are sums of earlier flight times, so changing one duration moves the steps that hang on
 * it.
 */
import { Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import {
  above,
  castOrigin,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  smokePreset,
  spiralBurst,
} from '../vocab';
import { arcPoint, velocityTo } from './paths';
import type { Recipe, RecipeTable } from './types';

/** Hay, pumpkins, crows and a harvest. */

const { DOT, GLOW, SHARD, SKULL } = SHAPE;

const FA_CHAFF = particlePreset(SHARD, 0xfff0a0, 0xc89a30, {
  life: [0.6, 1],
  size: [0.06, 0.11],
  grow: 0.8,
  drag: 1.4,
  gravity: 5,
  spin: [-10, 10],
  additive: 0,
});
/**
 * Shared by the preset below and by the throw in fa_seed, which adds upward speed to make up for
 * this pull. Were the two to differ, seeds would miss their spots.
 */
const FA_SEED_GRAVITY = 9;
const FA_SEED = particlePreset(DOT, 0xc09058, 0x7a5228, {
  size: [0.12, 0.14],
  alphaEnd: 1,
  gravity: FA_SEED_GRAVITY,
  additive: 0,
});
const FA_LEAVES = particlePreset(SHARD, 0xa8e868, 0x3a8a2a, {
  life: [0.4, 0.65],
  size: [0.08, 0.12],
  grow: 0.8,
  drag: 2,
  gravity: 3,
  spin: [-8, 8],
  additive: 0,
});
/**
 * No life is set here: fa_seed passes PUMPKIN_GROWS, so the pumpkin vanishes at the instant its
 * burst begins.
 */
const FA_PUMPKIN = particlePreset(DOT, 0xff9a2a, 0xe06a10, { size: [0.26, 0.32], grow: 2, alphaEnd: 1, additive: 0 });
const FA_PUMPKIN_GLOW = particlePreset(GLOW, 0xfff0a0, 0xffb020, { size: [0.14, 0.16], grow: 2, alphaEnd: 0.8 });
const FA_PULP = particlePreset(DOT, 0xffa040, 0xc05010, { size: [0.05, 0.09], drag: 0.8, gravity: 12, additive: 0 });
const FA_DIRT_SMOKE = smokePreset(0x8a6a4a, 0x3a2a1a, { alpha: 0.45 });
/**
 * The short life suits the stamps laid around the circle, where a crow is redrawn again and again.
 * The dive replaces it with its own flight time.
 */
const FA_CROW = particlePreset(SHARD, 0x2a2230, 0x161219, {
  life: 0.08,
  size: [0.2, 0.22],
  alphaEnd: 1,
  spin: [-4, 4],
  additive: 0,
});
const FA_FEATHERS = particlePreset(SHARD, 0x3a3046, 0x1a141e, {
  life: [0.6, 1],
  size: [0.05, 0.09],
  drag: 3,
  gravity: 1.5,
  spin: [-6, 6],
  additive: 0,
});
const FA_SCARE_SKULL = particlePreset(SKULL, 0xe8d8ff, 0x7a4ac0, {
  life: 0.75,
  size: 0.42,
  grow: 1.5,
  alpha: 0.85,
  drag: 2,
  gravity: -1,
});
/**
 * Life is left to fa_combine, which knows how long the drive takes.
 */
const FA_HARVEST_GLOW = particlePreset(GLOW, 0xfff6c8, 0xd8a030, { size: [1, 1.1], alpha: 0.32, alphaEnd: 0.1 });
/**
 * Negative gravity makes the motes drift upward.
 */
const FA_GRAIN_MOTES = particlePreset(GLOW, 0xfff2a0, 0xd8a030, {
  life: [1, 1.5],
  size: [0.1, 0.16],
  grow: 0.3,
  drag: 1,
  gravity: -1.4,
});

/** A fork of hay, swung up from under the target and thrown over the shoulder. */
const fa_pitch: Recipe = (ctx) => {
  const { v, P, th, from, target, dir, voice, lite } = ctx;
  const lands = 0.1;
  const chest = pointAt(ctx, target, 0.8);
  const fork = placeAt(ctx, target, 0.6, -0.9);
  // Back against the attack and up. With a level dir of length 1 the vector before scaling is 1
  // back and 1.3 up, so the hay leaves at about 52 degrees.
  const toss = new Vector3(-dir.x, 1.3, -dir.z).normalize();
  // A negative distance along dir puts the heap behind the thrower.
  const heap = placeAt(ctx, from, 0, -2.2);

  // Shared by the three tines and the broad glow behind them, so that they sweep as one fork.
  // Change the arc or start here and not in a single slash.
  const swing = { axisX: dir, axisY: UP, start: -0.35, arc: 2.9, delay: 0.05 };
  for (const tine of [-1, 0, 1]) {
    // The middle tine is 0, which counts as false, and so turns white; the outer two take the
    // theme's core colour.
    const color = tine ? th.core : 0xffffff;
    const look = { radius: 1.15, width: 0.13, duration: 0.2, growth: 0.1, intensity: 1.4, color };
    v.slash(placeAt(ctx, target, 0.6, -0.9, 0.22 * tine), { ...swing, ...look });
  }
  v.slash(fork, { ...swing, radius: 1.1, width: 0.7, duration: 0.22, color: th.edge, intensity: 0.6 });

  v.burst(FA_CHAFF, chest, scaledCount(ctx, 16), { dir: toss, spread: 0.5, speed: [6, 11], delay: lands });
  // The hay leaves at 0.1 and flies for 0.4, so it reaches the heap at 0.5. The dust, the chaff
  // and the landing sound carry that 0.5 as a plain number and must be moved along with this
  // flight.
  const flight = { delay: lands, duration: 0.4, arc: 2.6, length: 0.22, width: 0.45 };
  v.trail(chest, pointAt(ctx, heap, 0.3), { ...flight, color: th.edge, intensity: 1.1 });
  const onHeap = { flat: true, speed: [1.5, 3], radius: 0.2, sizeMul: 0.8, delay: 0.5 } as const;
  v.burst(P.DUST, heap, scaledCount(ctx, 4), onHeap);
  v.burst(FA_CHAFF, pointAt(ctx, heap, 0.2), scaledCount(ctx, 4), { speed: [1, 3], up: 2, delay: 0.5 });

  P.impact(v, chest, lite ? null : target, th, { size: 0.85, delay: lands, dir: toss });
  hitPoints(ctx).forEach((hit, i) => {
    // The first point is passed over because the larger impact on the chest already stands for it.
    // The rest follow at 0.02 steps: 0.12 for the second, 0.14 for the third.
    if (i) P.impact(v, hit, null, th, { size: 0.55, delay: lands + 0.02 * i });
    v.burst(th.star, above(ctx, hit, 0.6), scaledCount(ctx, 2), { speed: [0.4, 1.2], delay: 0.16 });
  });
  const strength = { radius: 0.4, up: 0.8, jitter: 0.3, delay: lands };
  v.burst(th.mote, pointAt(ctx, from, 0.6), scaledCount(ctx, 5), strength);

  v.sound(`hup${voice}`, from, 0, { gain: 0.6 });
  v.sound('savurmaAgir', from);
  v.sound('vurusOrta', target, lands);
  if (!lite) v.sound('inis', heap, 0.5, { gain: 0.4 });
  return lands;
};

const SEED_FLIGHT = 0.26;
const PUMPKIN_GROWS = 0.28;

/** Seeds that sprout, swell into pumpkins and burst. */
const fa_seed: Recipe = (ctx) => {
  const { v, P, th, U, R, from, target, lite } = ctx;
  const hand = castOrigin(ctx, 1.1, 0.3);
  const seeds = lite ? 3 : 5;
  // The single source for when pumpkin k bursts: thrown 0.02 after the one before, then flight,
  // then growth. Pumpkin 0 bursts at 0.54 and pumpkin 4 at 0.62. Decals, impacts, sounds and the
  // returned time all go through it.
  const burstsAt = (k: number): number => 0.02 * k + SEED_FLIGHT + PUMPKIN_GROWS;
  // The first seed goes exactly to the target and the others scatter around it. The floor of 0.5
  // keeps the upper bound above the lower bound of 0.4 when R is small.
  const spots = Array.from({ length: seeds }, (_, k) =>
    k ? ringPoint(ctx, target, randomIn(0, TAU), randomIn(0.4, Math.max(0.5, 0.85 * R))) : target,
  );
  spots.forEach((spot, k) => {
    const thrown = 0.02 * k;
    const sprouts = thrown + SEED_FLIGHT;
    const delay = burstsAt(k);
    const straight = velocityTo(hand, pointAt(ctx, spot, 0.1), SEED_FLIGHT, U);
    // A straight throw would sag by half of gravity times time squared, so half of gravity times
    // time is added to the upward speed. Here that is 9 * 0.26 / 2 = 1.17, and it cancels the fall
    // exactly at the end of the flight.
    const vel = { ...straight, y: straight.y + (FA_SEED_GRAVITY * SEED_FLIGHT) / 2 };
    // Life equals the flight time, so the seed disappears on its spot just as the leaves shoot up.
    v.burst(FA_SEED, hand, 1, { vel, life: SEED_FLIGHT, delay: thrown });
    const shoots = { dir: UP, spread: 0.6, speed: [1.5, 3], delay: sprouts } as const;
    v.burst(FA_LEAVES, spot, scaledCount(ctx, 3), shoots);
    const pumpkin = pointAt(ctx, spot, 0.25);
    v.burst(FA_PUMPKIN, pumpkin, 1, { life: PUMPKIN_GROWS, delay: sprouts });
    // Starts 0.05 after the pumpkin and lives 0.05 less, so both end together at the burst.
    v.burst(FA_PUMPKIN_GLOW, pumpkin, 1, { life: PUMPKIN_GROWS - 0.05, delay: sprouts + 0.05 });

    v.burst(th.glow, pumpkin, 1, { sizeMul: 1.3, delay });
    v.burst(th.spark, pumpkin, scaledCount(ctx, 5), { speed: [4, 8], up: 2, delay });
    v.burst(FA_PULP, pumpkin, scaledCount(ctx, 4), { speed: [2, 5], up: 3, delay });
    v.decal(DECAL.SHOCKWAVE, spot, { r0: 0.25, r1: 0.9, duration: 0.35, color: th.edge, alpha: 0.7, delay });
    if (!lite) v.burst(FA_DIRT_SMOKE, pumpkin, 1, { up: 0.6, delay: delay + 0.04 });
  });
  const first = burstsAt(0);
  const field = { r0: 0.9 * R, r1: R, duration: 0.6, color: th.edge, alpha: 0.3 };
  // The field is marked when the first seed comes down; the scorch waits for the first burst.
  v.decal(DECAL.AOE, target, { ...field, delay: SEED_FLIGHT });
  const burnt = { r0: 0.5 * R, r1: 0.6 * R, duration: 1.6, color: 0x40200a, alpha: 0.5 };
  if (!lite) v.decal(DECAL.SCORCH, target, { ...burnt, delay: first });

  // Whoever is struck is struck by the pumpkin next to him.
  for (const hit of hitPoints(ctx)) {
    // Squared distance on the ground is enough to find the nearest, and height is left out. On a
    // tie indexOf takes the earlier spot, which is also the one that bursts sooner.
    const far = spots.map(({ x, z }) => (x - hit.x) ** 2 + (z - hit.z) ** 2);
    const nearest = far.indexOf(Math.min(...far));
    P.impact(v, hit, null, th, { size: 0.6, delay: burstsAt(nearest) + 0.02 });
  }

  v.sound('savurma', from, 0, { gain: 0.6 });
  v.sound('fitil', target, SEED_FLIGHT, { gain: 0.6 });
  v.sound('patlama', target, first);
  // A second, softer blast on the last pumpkin closes the series: 0.62 with five seeds, 0.58 with
  // three.
  v.sound('atesPatlama', target, burstsAt(seeds - 1), { gain: 0.6 });
  return first;
};

const CROWS_CIRCLE = 0.3;
const CROW_DIVES = 0.16;

/** A scarecrow's skull, and crows that circle and dive. */
const fa_crow: Recipe = (ctx) => {
  const { v, th, U, R, from, hits, lite } = ctx;
  const crows = lite ? 3 : 5;
  const before = placeAt(ctx, from, 0.6, 1.5);
  // With nobody hit, the crows dive at a point in front of the scarecrow. That keeps the list from
  // being empty, which the sound at prey[0] below relies on. The cap limits how many dives are
  // drawn, fewer in lite.
  const prey = hits.length ? hits.slice(0, lite ? 4 : 8) : [before];

  v.burst(FA_SCARE_SKULL, pointAt(ctx, from, 2.1), 1, { up: 0.6 });
  const head = pointAt(ctx, from, 1.5);
  for (const e of [0, 1, 2]) v.burst(th.ring, head, 1, { sizeMul: 1.2 + 0.5 * e, delay: 0.08 * e });
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.5, color: th.edge, alpha: 0.85, delay: 0.04 };
  v.decal(DECAL.SHOCKWAVE, from, wave);
  if (!lite) {
    const second = { r0: 0.3, r1: 0.9 * R, duration: 0.45, color: th.core, alpha: 0.5, delay: 0.18 };
    v.decal(DECAL.SHOCKWAVE, from, second);
    v.decal(DECAL.SOFT, from, { r0: 0.7 * R, r1: R, duration: 1.2, color: 0x6a4aa0, alpha: 0.35 });
  }

  // The points that come back are used by crow number as the places the dives start from, with the
  // scarecrow's head standing in where there is none.
  const flock = spiralBurst(ctx, FA_CROW, from, { n: crows, r: 1.1, h: 2.3, dur: CROWS_CIRCLE });
  prey.forEach((hit, a) => {
    const crow = a % crows;
    // More prey than crows means further waves, 0.12 apart, with 0.03 between crows of one wave.
    // With five crows, prey 6 goes to crow 1 in the second wave: 0.3 + 0.12 + 0.03 = 0.45.
    const delay = CROWS_CIRCLE + 0.12 * Math.floor(a / crows) + 0.03 * crow;
    const start = flock[crow] ?? head;
    // The speed is reckoned to cover the way in CROW_DIVES, and the crow's life is that same span,
    // so it is gone on reaching its prey. Both trails share the timing too.
    const vel = velocityTo(start, hit, CROW_DIVES, U);
    v.burst(FA_CROW, start, 1, { vel, life: CROW_DIVES, delay });
    const dive = { delay, duration: CROW_DIVES };
    v.trail(start, hit, { ...dive, length: 0.1, width: 0.22, color: 0x221a2a, additive: 0 });
    v.trail(start, hit, { ...dive, length: 0.08, width: 0.08, color: th.edge, intensity: 1.2 });
    const pecks = delay + CROW_DIVES;
    v.burst(FA_FEATHERS, hit, scaledCount(ctx, 4), { speed: [1.5, 3.5], up: 1, delay: pecks });
    v.burst(th.spark, hit, scaledCount(ctx, 3), { speed: [2, 5], delay: pecks });
    v.burst(th.glow, hit, 1, { sizeMul: 0.5, delay: pecks });
  });

  v.sound('yaratikAci', from, 0, { gain: 0.8 });
  v.sound('savurma', from, CROWS_CIRCLE, { gain: 0.6 });
  v.sound('vurusHafif', prey[0], CROWS_CIRCLE + CROW_DIVES, { gain: 0.7 });
  // This moment belongs to the scare itself. The first peck comes later, at 0.46, and retiming the
  // crows does not move the returned value.
  return 0.12;
};

/**
 * Sets the size of the glowing field, the fence, the scatter of stalks and the motes together. It
 * is a fixed size and does not grow with R.
 */
const FIELD_RADIUS = 2.2;
const REAPER_STARTS = 0.05;

/** A reaper of light drives through the foes, and grain stands around the farmer. */
const fa_combine: Recipe = (ctx) => {
  const { v, P, th, U, R, from, target, dir, right, voice, lite, keep } = ctx;
  // Distance on the ground in units of U. The floor of 0.5 keeps the drive forward even when
  // farmer and target stand on one spot.
  const reach = Math.max(0.5, Math.hypot(target.x - from.x, target.z - from.z) / U);
  const length = reach + 0.6 * R + 0.8;
  // At least 9, and faster for distant targets so that the reaper needs no more than about 0.45 to
  // get there. A reach of 9 gives a speed of 20.
  const speed = Math.max(9, reach / 0.45);
  const drive = length / speed;
  // The drive begins 0.3 ahead of the farmer, so that much is taken off the way. Reach 9 at speed
  // 20 gives 0.05 + 8.7 / 20 = 0.485. Very near targets are held to 0.1.
  const lands = Math.max(0.1, REAPER_STARTS + (reach - 0.3) / speed);
  const start = placeAt(ctx, from, 0, 0.3);
  const end = placeAt(ctx, from, 0, 0.3 + length);

  const vel = dir.clone().multiplyScalar(speed);
  // The lamps live exactly as long as the drive, so at the given speed they go out at its end.
  const lamps = { radius: 0.35, vel, life: drive, delay: REAPER_STARTS };
  v.burst(FA_HARVEST_GLOW, pointAt(ctx, start, 0.9), scaledCount(ctx, 3), lamps);
  const swath = { delay: REAPER_STARTS, duration: drive, length: 0.3, width: 2.2, color: th.edge, intensity: 0.5 };
  v.trail(pointAt(ctx, start, 0.4), pointAt(ctx, end, 0.4), swath);

  const stations = lite ? 3 : 6;
  for (let k = 0; k < stations; k++) {
    // Runs from 0 at the start to 1 at the end, and sets both place and time of a station. There
    // must be at least two stations, or this divides by zero.
    const f = k / (stations - 1);
    const place = arcPoint(start, end, 0, f);
    const delay = REAPER_STARTS + f * drive;
    const reel = { normal: right, arc: 1.8 * Math.PI, radius: 0.55, width: 0.22, growth: 0, intensity: 1.1 };
    // Each reel turns 1.6 times as long as the gap between stations, so one is still turning when
    // the next begins and the row reads as a single rolling drum.
    const turns = (1.6 * drive) / (stations - 1);
    v.slash(pointAt(ctx, place, 0.6), { ...reel, duration: turns, color: th.core, delay });
    const cutter = { toward: dir, arc: 2.4, radius: 0.8 * R, width: 0.45, duration: 0.2, intensity: 1.2 };
    v.slash(pointAt(ctx, place, 0.25), { ...cutter, normal: UP, color: th.edge, delay });
    if (k % 2 === 0) v.sound('savurma', place, delay, { gain: 0.5 });
  }
  const way = { t0: REAPER_STARTS, t1: REAPER_STARTS + drive };
  v.line(FA_CHAFF, start, end, scaledCount(ctx, 20), { ...way, radius: 0.6, speed: [1.5, 3], up: 3.5 });
  v.line(P.DUST, start, end, scaledCount(ctx, 8), { ...way, radius: 0.4, sizeMul: 0.8 });
  for (const hit of hitPoints(ctx)) {
    // How far along the drive this foe stands, found by projecting his offset onto dir. Sideways
    // distance does not count.
    const ahead = ((hit.x - from.x) * dir.x + (hit.z - from.z) * dir.z) / U;
    // The blow falls as the reaper passes. With length 11 and drive 0.55, a foe 5.8 ahead is
    // halfway: 0.05 + 0.5 * 0.55 = 0.325. The clamp gives foes behind the start the first moment
    // and those past the end the last.
    const delay = REAPER_STARTS + Math.min(1, Math.max(0, (ahead - 0.3) / length)) * drive;
    P.impact(v, hit, null, th, { size: 0.7, dir, delay });
    const crown = above(ctx, hit, 0.6);
    v.burst(th.star, crown, scaledCount(ctx, 2), { speed: [0.4, 1.2], delay: delay + 0.05 });
  }

  const field = { r0: 0.8 * FIELD_RADIUS, r1: FIELD_RADIUS, duration: 2.2, delay: REAPER_STARTS };
  v.decal(DECAL.SOFT, from, { ...field, color: 0xffd84a, alpha: 0.3, additive: 1 });
  const fence = { r0: 0.85 * FIELD_RADIUS, r1: 0.9 * FIELD_RADIUS, duration: 1.8, spin: 0.6, delay: REAPER_STARTS };
  if (!lite) v.decal(DECAL.RUNE, from, { ...fence, color: th.edge, alpha: 0.4 });
  for (let stalk = lite ? 5 : 12; stalk > 0; stalk--) {
    // The square root spreads the stalks evenly over the disc; without it they would crowd at the
    // middle. A draw of 0.25 lands at half the radius, which encloses a quarter of the area.
    const foot = ringPoint(ctx, from, randomIn(0, TAU), FIELD_RADIUS * Math.sqrt(Math.random()));
    const look = { duration: 0.15, length: 1.2, width: 0.07, color: th.core, intensity: 1.2 };
    const delay = REAPER_STARTS + randomIn(0, 0.4);
    v.trail(foot, pointAt(ctx, foot, randomIn(0.35, 0.6)), { ...look, delay });
  }
  const motes = { flat: true, radius: FIELD_RADIUS, up: 0.6, jitter: 1.2, delay: 0.15 };
  v.burst(FA_GRAIN_MOTES, from, scaledCount(ctx, 18), motes);

  keep(2.2);
  v.sound(`hiya${voice}`, from, 0, { gain: 0.6 });
  v.sound('savurmaAgir', from, REAPER_STARTS, { gain: 0.8 });
  v.sound('sokDalgasi', from, REAPER_STARTS, { gain: 0.4 });
  v.sound('vurusAgir', target, lands);
  v.sound('buyuParilti', from, 0.25, { gain: 0.5 });
  return lands;
};

/**
 * The shorthand makes the constant names the keys of the table, so renaming a recipe also changes
 * the key it is found under.
 */
export const FARMER_RECIPES: RecipeTable = { fa_pitch, fa_seed, fa_crow, fa_combine };
