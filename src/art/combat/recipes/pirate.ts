/*
 * Builds four skill shows by queuing particles, trails, decals, projectiles and sounds on `v`
 * during a single call. Nothing here runs frame by frame: the times are seconds counted from the
 * cast, handed over as delays, so the order of the calls matters less than the sums behind those
 * delays. Each recipe takes its points from the context, works out when its missiles land, hangs
 * the later effects on that moment and returns the time of its first hit. The presets at the top
 * are shared between casts, while positions and random choices are made anew in each.
 */
import type { Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { flatDir, randomIn, UP } from '../../effects/points';
import {
  above,
  cachedTheme,
  castOrigin,
  hitPoints,
  offsetPoint,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  screenSide,
  smokePreset,
} from '../vocab';
import { arcPoint } from './paths';
import type { Recipe, RecipeTable } from './types';

/** Chain shot, kegs, an anchor and a ship from below. */

const { DOT, SHARD } = SHAPE;

const PI_CHAIN_GREY = 0x8d939b;
const PI_GUNSMOKE = smokePreset(0xd8d4cc, 0x8e8a84, { life: [0.6, 0.9], size: [0.4, 0.6], alpha: 0.65 });
const PI_BLACK_SMOKE = smokePreset(0x4a4038, 0x1e1a18, {
  life: [0.8, 1.2],
  size: [0.6, 0.9],
  alpha: 0.75,
  gravity: -1.2,
});
const PI_SEA_MIST = smokePreset(0xd6fff0, 0x5fbf9a, {
  life: [1.4, 2],
  size: [0.9, 1.3],
  alpha: 0.35,
  drag: 2,
  gravity: -0.2,
  spin: [-0.4, 0.4],
});
const PI_SPLINTERS = particlePreset(SHARD, 0x9a6a3a, 0x5a3a1e, {
  life: [0.5, 0.8],
  size: [0.1, 0.18],
  grow: 0.6,
  drag: 1,
  gravity: 14,
  spin: [-12, 12],
  additive: 0,
});
const PI_COINS = particlePreset(DOT, 0xffe066, 0xffb020, {
  life: [0.8, 1.1],
  size: [0.16, 0.2],
  grow: 0.8,
  gravity: 14,
  additive: 0,
});
/**
 * The life of 0.5 is only a default, since the anchor gives each link a life of its own.
 */
const PI_CHAIN_LINK = particlePreset(DOT, 0xb4bcc6, 0x7a828c, { life: 0.5, size: 0.13, alphaEnd: 0.8, additive: 0 });

/** Pairs of balls on a chain that cross on their way. */
const pi_chain: Recipe = (ctx) => {
  const { v, P, th, dir, lite } = ctx;
  const muzzle = castOrigin(ctx, 1, 0.55);
  const fire = cachedTheme(ctx, 0xfff2c0, 0xff8a30);
  v.burst(fire.glow, muzzle, 1, { sizeMul: 1.4 });
  v.burst(fire.spark, muzzle, scaledCount(ctx, 8), { dir, spread: 0.5, speed: [5, 10] });
  v.burst(PI_GUNSMOKE, muzzle, scaledCount(ctx, 6), { dir, spread: 0.6, speed: [1.5, 3.5], up: 0.4 });

  // A speed is given and no duration, so the flight time depends on the distance and has to be
  // read from what `shoot` returns.
  const ball = { speed: 26, arc: 0.3, scale: 0.6, rollSpin: 8, emissive: 0.15, tint: 0xffb040 };
  // At most three foes get a pair, each 0.08 s after the one before.
  const landings = hitPoints(ctx)
    .slice(0, 3)
    .map((hit, k) => {
      const delay = 0.08 * k;
      const way = flatDir(muzzle, hit);
      // Turning the flat direction (x, z) into (-z, x) gives its perpendicular on the ground. For
      // a shot along x, way is (1, 0, 0) and the shift is 0.35 along z.
      const [sx, sz] = [-0.35 * way.z, 0.35 * way.x];
      const beside = (point: Vector3, side: number): Vector3 => offsetPoint(ctx, point, side * sx, side * sz);
      // This ball starts on one side and ends on the other, and its twin does the reverse, so they
      // cross halfway. The two paths mirror each other and are equally long, which is why one
      // landing time serves for both.
      const lands = v.shoot('bomb', beside(muzzle, 1), beside(hit, -1), { ...ball, delay });
      v.shoot('bomb', beside(muzzle, -1), beside(hit, 1), { ...ball, delay });
      // The landing time counts from the cast, so the delay is taken off again to get the flight
      // alone. The chain then leaves and arrives together with its balls.
      const flight = { delay, duration: lands - delay, arc: 0.3 };
      v.trail(muzzle, hit, { ...flight, length: 0.1, width: 0.1, color: PI_CHAIN_GREY, additive: 0 });
      v.trail(muzzle, hit, { ...flight, length: 0.06, width: 0.3, color: th.core, intensity: 0.6 });
      const sweep = { normal: UP, toward: way, radius: 0.9, arc: 2.6, width: 0.22, duration: 0.2 };
      v.slash(hit, { ...sweep, color: 0xe8edf2, intensity: 1.2, delay: lands });
      // In lite mode there is no ground point, and the impact gets null in its place.
      P.impact(v, hit, lite ? null : pointAt(ctx, hit, 0), th, { size: 0.7, dir: way, delay: lands });
      v.sound('patlama', muzzle, delay, { gain: k ? 0.4 : 0.7 });
      v.sound('metalCarpma', hit, lands, { gain: 0.7 });
      return lands;
    });
  // The first pair has no delay, so its landing stands for the whole skill. The zero covers an
  // empty list only.
  return landings[0] ?? 0;
};

const KEG_FLIGHT = 0.42;

/** Three kegs of powder; now and then the last one is full of gold. */
const pi_keg: Recipe = (ctx) => {
  // Hands, colours and spots are settled before the loop, so that the three kegs share one throw
  // and one roll of luck.
  const { v, P, R, from, target, dir, lite } = ctx;
  const hand = castOrigin(ctx, 1.3, 0.2);
  const blast = cachedTheme(ctx, 0xfff0b0, 0xff5a10);
  const facing = Math.atan2(dir.z, dir.x);
  // The side kegs keep at least 0.8 from the target even when R is small; from about 1.15 upward R
  // decides.
  const aside = Math.max(0.8, 0.7 * R);
  const lucky = Math.random() < 0.3;
  // The order counts: index 0 is the target itself and gets the biggest blast, index 2 is the one
  // that may hold gold. The other two lie 1.1 to 1.6 radians to either side of the throwing
  // direction, roughly 63 to 92 degrees.
  const spots = [
    pointAt(ctx, target, 0.2),
    ringPoint(ctx, target, facing + randomIn(1.1, 1.6), aside, 0.2),
    ringPoint(ctx, target, facing - randomIn(1.1, 1.6), aside, 0.2),
  ];
  spots.forEach((spot, r) => {
    const delay = 0.07 * r;
    // Each keg starts 0.07 s later and also waits 0.1 s longer on the ground, so the blasts come
    // at 0.42, 0.59 and 0.76 s.
    const blows = delay + KEG_FLIGHT + 0.1 * r;
    const size = r ? 0.9 : 1.15;
    const gold = lucky && r === 2;
    const look = gold ? { tint: 0xffc030, emissive: 0.5 } : { tint: 0x8a5a2a, emissive: 0.15 };
    const trails = [{ width: 0.12, length: 0.16, color: 0xffb040, intensity: 1.3 }];
    // The keg lies for as long as its wait plus 0.02 s, so it vanishes just after its own flash
    // has begun and not before it.
    const flight = { delay, duration: KEG_FLIGHT, arc: 2.2, pitchSpin: 7, stick: 0.1 * r + 0.02 };
    v.shoot('keg', hand, spot, { ...flight, ...look, scale: 1.3, trails });

    const ground = pointAt(ctx, spot, 0);
    const middle = pointAt(ctx, spot, 0.5);
    v.burst(blast.glow, middle, 1, { sizeMul: 2.4 * size, delay: blows });
    v.burst(blast.spark, middle, scaledCount(ctx, 10), { speed: [5, 11], up: 3, delay: blows });
    const smoke = { speed: [1, 3], radius: 0.3, up: 0.8, delay: blows + 0.04 } as const;
    v.burst(PI_BLACK_SMOKE, middle, scaledCount(ctx, 5), smoke);
    v.burst(PI_SPLINTERS, middle, scaledCount(ctx, 5), { dir: UP, spread: 1.1, speed: [3, 7], delay: blows });
    const wave = { r0: 0.2, r1: 1.4 * size, duration: 0.4, color: blast.edge, alpha: 0.8, delay: blows };
    v.decal(DECAL.SHOCKWAVE, ground, wave);
    const burnt = { r0: 0.7 * size, r1: 0.9 * size, duration: 2.2, color: blast.edge, alpha: 0.7, delay: blows };
    if (!lite) v.decal(DECAL.SCORCH, ground, burnt);
    v.sound('atesPatlama', ground, blows, { gain: r ? 0.6 : 0.9 });
    // This leaves the callback for one keg only. Whatever must happen for plain kegs too belongs
    // above this line.
    if (!gold) return;

    const riches = cachedTheme(ctx, 0xfff6c0, 0xffc030);
    v.burst(riches.glow, middle, 1, { sizeMul: 2.2, delay: blows + 0.02 });
    v.burst(PI_COINS, middle, scaledCount(ctx, 14), { dir: UP, spread: 0.9, speed: [3, 6], delay: blows });
    const glint = { speed: [0.5, 1.5], sizeMul: 1.2, delay: blows + 0.05 } as const;
    v.burst(riches.star, pointAt(ctx, spot, 1.2), scaledCount(ctx, 3), glint);
    v.sound('altinlar', ground, blows + 0.05);
  });
  if (!lite) P.dustRing(v, target, { size: 1.2, delay: KEG_FLIGHT });
  v.sound('savurma', from, 0, { gain: 0.6 });
  v.sound('fitil', from, 0.02);
  // Equals the blast time of the first keg, which has neither delay nor wait.
  return KEG_FLIGHT;
};

const ANCHOR_FLIGHT = 0.42;
const ANCHOR_RESTS = 0.32;
const ANCHOR_RETURNS = 0.3;

/** An anchor on its chain, thrown high and dragged back. */
const pi_anchor: Recipe = (ctx) => {
  const { v, P, th, U, R, from, target, hits, lite } = ctx;
  const hand = castOrigin(ctx, 1.3, 0.3);
  const ground = pointAt(ctx, target, 0.5);
  const lands = ANCHOR_FLIGHT;
  // The anchor lands at 0.42 s, starts back at 0.74 s and is home at 1.04 s.
  const back = lands + ANCHOR_RESTS;
  const trails = [{ width: 0.6, length: 0.12, color: th.core, intensity: 0.7 }];
  const anchor = { scale: 1.7, emissive: 0.25, tint: 0x9ab8d0, trails };
  // A spin of TAU / lands makes one whole turn in the flight, whatever its duration. The anchor
  // sticks for exactly the rest, so it is gone when the second one, which plays the way back, sets
  // out from the same point.
  const thrown = { duration: lands, arc: 1.6, pitchSpin: TAU / lands, stick: ANCHOR_RESTS };
  v.shoot('anchor', hand, ground, { ...anchor, ...thrown });

  // Links appear behind the flying anchor, lie straight while it rests and go as it comes back.
  const links = scaledCount(ctx, 10);
  for (let k = 1; k <= links; k++) {
    // Dividing by links + 1 leaves out both ends, so no link sits in the hand or inside the
    // anchor. Ten links stand at 1/11 to 10/11 of the way.
    const f = k / (links + 1);
    // A link shows up when the anchor passes its place and goes 0.03 s after the landing, which
    // hides the change to the straight chain. Halfway, f is 0.5: it appears at 0.21 s and lives
    // for 0.24 s.
    const inFlight = { life: lands * (1 - f) + 0.03, delay: lands * f };
    // `arcPoint` wants its height in world units, hence the factor U on the same 1.6 that the
    // throw has as its arc.
    v.burst(PI_CHAIN_LINK, arcPoint(hand, ground, 1.6 * U, f), 1, inFlight);
    // The far links go first, as the anchor passes them on its way home. The one at f = 0.5 lives
    // 0.32 + 0.15 s from the landing and ends at 0.89 s.
    const taut = { life: ANCHOR_RESTS + ANCHOR_RETURNS * (1 - f), delay: lands };
    v.burst(PI_CHAIN_LINK, arcPoint(hand, ground, 0, f), 1, taut);
  }

  const low = pointAt(ctx, target, 0.4);
  v.burst(th.glow, low, 1, { sizeMul: 2.2, delay: lands });
  v.burst(th.spark, low, scaledCount(ctx, 14), { speed: [4, 9], up: 2, delay: lands });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 12), { dir: UP, spread: 0.9, speed: [4, 8], delay: lands });
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.5, color: th.edge, alpha: 0.9, delay: lands };
  v.decal(DECAL.SHOCKWAVE, target, wave);
  if (!lite) {
    v.decal(DECAL.SCORCH, target, { r0: 0.8, r1: 1, duration: 2, color: th.edge, alpha: 0.6, delay: lands });
    P.dustRing(v, target, { size: 1.3, delay: lands });
  }

  // The same look with the ends swapped, a lower arc and no spin, so that it reads as dragged and
  // not as thrown.
  v.shoot('anchor', ground, hand, { ...anchor, delay: back, duration: ANCHOR_RETURNS, arc: 0.4 });
  const dragged = { flat: true, delay: back } as const;
  const wide = { dir: flatDir(target, from), spread: 0.35, speed: [3, 6], radius: 0.5 } as const;
  v.burst(P.DUST, target, scaledCount(ctx, 6), { ...dragged, ...wide });
  // Works on `hits` and not on `hitPoints`, so with nobody hit the loop adds nothing and only the
  // effects on the target remain.
  hits.forEach((hit, i) => {
    P.impact(v, hit, null, th, { size: 0.55, delay: lands + 0.03 * i });
    v.burst(th.star, above(ctx, hit, 0.5), 1, { speed: [0.2, 0.6], delay: lands + 0.1 });
    const heels = { dir: flatDir(hit, from), spread: 0.3, speed: [3, 5] } as const;
    v.burst(P.DUST, pointAt(ctx, hit, 0), scaledCount(ctx, 2), { ...dragged, ...heels });
  });

  v.sound('hancerFirlat', from, 0, { gain: 0.9 });
  v.sound('savurmaAgir', from, 0.02, { gain: 0.7 });
  v.sound('metalCarpma', target, lands);
  v.sound('vurusAgir', target, lands);
  v.sound('savurma', target, back, { gain: 0.6 });
  return lands;
};

const GUNS = 6;

/** A drowned ship rises behind the pirate and fires its broadside. */
const pi_ship: Recipe = (ctx) => {
  const { v, from, right, voice, keep } = ctx;
  const sea = cachedTheme(ctx, 0xe6fff2, 0x3fd890);
  const keel = placeAt(ctx, from, 0, -2.8);
  // Broadside to the foes, but never seen from its bow alone.
  const side = screenSide(ctx);
  // The flip keeps the two directions from pointing against each other, since opposite ones would
  // add up to nothing and leave the ship without a length. These vector methods change `side`
  // itself and return it, so `side` must not be read again as the screen direction.
  const lies = side
    .multiplyScalar(side.dot(right) < 0 ? -1 : 1)
    .add(right)
    .setLength(3.2);
  const [stern, bow] = [offsetPoint(ctx, keel, -lies.x, -lies.z), offsetPoint(ctx, keel, lies.x, lies.z)];
  // Here t runs from 0 at the stern to 1 at the bow, and a height of 0 in `arcPoint` keeps the
  // line straight. The parts of the ship below are placed through this, so they turn and move with
  // the hull.
  const onBoard = (t: number, h: number) => pointAt(ctx, arcPoint(stern, bow, 0, t), h);

  // The radii are 0.9 and 1.1 times the half length of 3.2, so they have to change along with it.
  v.decal(DECAL.SOFT, keel, { r0: 2.88, r1: 3.52, duration: 2.6, color: 0x4fe0a0, alpha: 0.35, additive: 1 });
  const mist = { t0: 0, t1: 0.2, speed: [0.2, 0.6], radius: 0.4 } as const;
  v.line(PI_SEA_MIST, onBoard(0, 0.4), onBoard(1, 0.4), scaledCount(ctx, 10), mist);
  const plank = { duration: 0.22, length: 2.2 };
  const [rail, hull] = [
    { ...plank, width: 0.35, color: sea.core, intensity: 0.9 },
    { ...plank, width: 0.9, color: sea.edge, intensity: 0.6, arc: -0.9, delay: 0.04 },
  ];
  v.trail(onBoard(0, 1.7), onBoard(1, 1.5), rail);
  v.trail(onBoard(0, 1.3), onBoard(1, 1.3), hull);
  // Three masts at 0.25, 0.5 and 0.75 of the length, the middle one tallest, start at 0.1, 0.14
  // and 0.18 s. Each sail follows its mast by 0.06 s.
  [4.3, 4.9, 4.3].forEach((top, j) => {
    const t = 0.25 + 0.25 * j;
    const mast = { duration: 0.18, length: 2, width: 0.14, color: sea.core, intensity: 0.9 };
    // Downward, so that they are thin at the top.
    v.trail(onBoard(t, top), onBoard(t, 1.3), { ...mast, delay: 0.1 + 0.04 * j });
    const sail = { duration: 0.2, length: 1.9, width: 1.6, color: sea.edge, intensity: 0.35 };
    v.trail(onBoard(t, top - 0.3), onBoard(t + 0.06, 2), { ...sail, delay: 0.16 + 0.04 * j });
  });
  v.burst(sea.glow, onBoard(0.5, 4.9), 1, { sizeMul: 1.4, delay: 0.2 });

  const points = hitPoints(ctx);
  // Also the upper limit of the result: if no ball lands within a second, the recipe still returns
  // 1.
  let first = 1;
  for (let gun = 0; gun < GUNS; gun++) {
    // The guns go round the points in turn, so two foes get three shots each. An empty list makes
    // the index NaN, and the shot then falls back to `from`.
    const hit = points[gun % points.length] ?? from;
    // Six ports from 0.12 to 0.88 of the length, equally far from both ends. The step of 0.152
    // fits six guns, so a change of GUNS needs a new step.
    const port = onBoard(0.12 + 0.152 * gun, 1.15);
    const delay = 0.3 + 0.09 * gun;
    v.burst(sea.glow, port, 1, { sizeMul: 1.3, delay });
    const smoke = { dir: flatDir(port, hit), spread: 0.6, speed: [1, 2.5], up: 0.4, delay } as const;
    v.burst(PI_GUNSMOKE, port, scaledCount(ctx, 3), smoke);
    const trails = [{ width: 0.3, length: 0.14, color: sea.edge, intensity: 1.2 }];
    const ball = { speed: 22, arc: 1.2, scale: 0.6, tint: 0x9affd0, emissive: 0.9, trails };
    const lands = v.shoot('bomb', port, hit, { ...ball, delay });
    v.burst(sea.glow, hit, 1, { sizeMul: 1.8, delay: lands });
    v.burst(sea.spark, hit, scaledCount(ctx, 8), { speed: [4, 8], up: 2, delay: lands });
    const wave = { r0: 0.2, r1: 1.3, duration: 0.4, color: sea.edge, alpha: 0.8, delay: lands };
    v.decal(DECAL.SHOCKWAVE, pointAt(ctx, hit, 0), wave);
    v.sound('patlama', port, delay, { gain: 0.45 });
    v.sound('atesPatlama', hit, lands, { gain: 0.5 });
    // The smallest time is taken because a later gun may have a nearer foe and land before an
    // earlier one.
    first = Math.min(first, lands);
  }

  keep(2.6);
  v.sound('golgeBelirme', keel, 0, { gain: 0.7 });
  // The voice completes the name of the sound, so each possible voice needs a sound under the
  // joined name.
  v.sound(`haha${voice}`, from, 0.1, { gain: 0.7 });
  return first;
};

/**
 * The names of the constants become the keys by which a skill finds its recipe, so renaming one
 * changes the id it answers to.
 */
export const PIRATE_RECIPES: RecipeTable = { pi_chain, pi_keg, pi_anchor, pi_ship };
