/*
 * Builds four gadget attacks as effects queued with delays from one common start. Mines and the
 * orbital strike work from fixed blast times, the coil passes lightning along the hit points in
 * order, and the rockets report the earliest landing that v.shoot gives them. Positions come from
 * the placing helpers in recipe units, and U appears where raw vectors are moved or measured. Each
 * recipe returns the delay of its first blow; the coil and the strike also pass keep a later time.
 */
import type { Vector3 } from 'three';
import { clamp, TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn } from '../../effects/points';
import { castOrigin, hitPoints, particlePreset, placeAt, pointAt, ringPoint, scaledCount, smokePreset } from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** Mines, a coil, rockets and a strike from orbit. */

const { GLOW } = SHAPE;

const EN_BLAST = particlePreset(GLOW, 0xfff0b0, 0xff3a0a, {
  life: [0.22, 0.4],
  size: [0.35, 0.55],
  grow: 1.3,
  drag: 2.5,
  gravity: -2.5,
});
const EN_SMOKE = smokePreset(0x5c5652, 0x34302e, { life: [0.6, 0.9], size: [0.35, 0.55], alpha: 0.6 });
const EN_BLINK = particlePreset(GLOW, 0xff3020, 0xff0000, { life: [0.07, 0.08], size: 0.3, grow: 0.4 });
/**
 * The long life holds the coil together: sparks are born between 0 and 0.12, and the earliest fade
 * at 0.75, well after the last winding has appeared.
 */
const EN_COIL_SPARK = particlePreset(GLOW, 0xe6f6ff, 0x3a8cff, { life: [0.75, 0.85], size: [0.1, 0.12], alpha: 0.9 });
const EN_COIL_FLASH = particlePreset(GLOW, 0xffffff, 0x5ab8ff, {
  life: [0.55, 0.65],
  size: [0.45, 0.5],
  grow: 0.6,
  alpha: 0.9,
});
const EN_ORBITAL_EMBERS = particlePreset(GLOW, 0xffd0e0, 0xff2a6a, {
  life: [0.5, 0.8],
  size: [0.1, 0.16],
  grow: 0.3,
  drag: 1.2,
  gravity: -2,
});

/** Mines that blink where they land, and blow up one after the other. */
function mines(ctx: RecipeContext): number {
  const { v, th, target, hits, R, lite } = ctx;
  const hand = castOrigin(ctx, 1, 0.3);
  for (let i = 0; i < (lite ? 2 : 4); i++) {
    const struck = hits[i];
    // Mines go to the hits first. When there are fewer hits than mines, the lookup is undefined
    // and the rest fall at random between 0.2 and 0.75 of R around the target.
    const mine = struck
      ? placeAt(ctx, struck, 0.45, -0.25)
      : ringPoint(ctx, target, randomIn(0, TAU), R * randomIn(0.2, 0.75), 0.12);
    const ground = pointAt(ctx, mine, 0);
    // Blasts follow one another at 0.42, 0.5, 0.58 and 0.66.
    const blast = 0.42 + 0.08 * i;
    // Time on the ground: the blast less the landing, where 0.26 is the flight and 0.05 * i the
    // launch delay. The first mine waits 0.16 and the fourth 0.25. Changing either number in the
    // shot below means changing it here.
    const wait = blast - (0.26 + 0.05 * i);
    // Stick is 1.1 times the wait, so the mine stays visible slightly past its blast and does not
    // vanish before the flash covers it.
    const landed = v.shoot('bomb', hand, mine, {
      delay: 0.05 * i,
      duration: 0.26,
      arc: 0.9 + 0.2 * i,
      scale: 0.85,
      pitchSpin: 9,
      stick: 1.1 * wait,
      tint: 0x9a9286,
      emissive: 0.15,
    });
    v.burst(EN_BLINK, mine, 1, { delay: landed + 0.02 });
    v.burst(th.glow, mine, 1, { delay: blast, sizeMul: 1.1 });
    v.burst(EN_BLAST, mine, scaledCount(ctx, 4), { delay: blast, radius: 0.2, speed: [0.5, 1.5] });
    v.burst(th.spark, mine, scaledCount(ctx, 7), { delay: blast, speed: [4, 8], up: 2 });
    v.burst(EN_SMOKE, mine, scaledCount(ctx, 2), { delay: blast + 0.04, radius: 0.25, up: 0.8 });
    if (!lite) {
      // The second blink comes at 65 percent of the wait, about 0.1 after landing for the first
      // mine.
      v.burst(EN_BLINK, mine, 1, { delay: landed + 0.65 * wait });
      const wave = { r0: 0.15, r1: 0.9, duration: 0.3, color: th.edge, alpha: 0.7 };
      v.decal(DECAL.SHOCKWAVE, ground, { delay: blast, ...wave });
      v.decal(DECAL.SCORCH, ground, { delay: blast, r0: 0.4, r1: 0.55, duration: 1.6, color: th.edge, alpha: 0.6 });
    }
    v.sound(i % 2 ? 'patlama' : 'atesPatlama', mine, blast, { gain: i ? 0.4 : 0.7 });
  }
  v.sound('fitil', hand, 0, { gain: 0.5 });
  // The blast time of mine 0, so it must follow the 0.42 in the loop.
  return 0.42;
}

/** A coil springs up beside the engineer and sends lightning from one to the next. */
function tesla(ctx: RecipeContext): number {
  const { v, th, from, lite, keep } = ctx;
  const ready = 0.16;
  const base = placeAt(ctx, from, 0, -0.15, 0.75);
  const top = pointAt(ctx, base, 1.75);
  v.trail(base, top, { duration: 0.08, length: 0.9, width: 0.16, color: 0x9fb4c8, intensity: 0.9 });
  // At least two windings, because the loop divides by windings - 1; with one, u would be 0 / 0
  // and the position NaN.
  const windings = Math.max(2, scaledCount(ctx, 20));
  for (let j = 0; j < windings; j++) {
    const u = j / (windings - 1);
    // As u goes from 0 to 1 the sparks climb from 0.25 to 1.55 and turn 7 pi, three and a half
    // times round. The delay rises with them, so the coil winds itself up from the bottom.
    v.burst(EN_COIL_SPARK, ringPoint(ctx, base, 7 * Math.PI * u, 0.22, 0.25 + 1.3 * u), 1, { delay: 0.12 * u });
  }
  v.burst(EN_COIL_FLASH, top, 1, { delay: 0.1 });
  v.burst(th.glow, top, 1, { delay: ready, sizeMul: 1.3 });
  v.burst(th.spark, top, scaledCount(ctx, 10), { delay: ready, speed: [2, 5] });
  v.decal(DECAL.AOE, base, { delay: ready, r0: 1.2, r1: 1.35, duration: 0.9, color: th.edge, alpha: 0.35 });
  if (!lite) {
    for (let k = 0; k < 2; k++) {
      const ground = ringPoint(ctx, base, randomIn(0, TAU), randomIn(0.5, 0.9));
      v.bolt(top, ground, { delay: 0.06 + 0.08 * k, duration: 0.1, amp: 0.2, width: 0.1, color: th.core });
    }
  }
  // Start of the chain: the first bolt leaves the top of the coil, and later ones leave the point
  // struck before.
  let last = top;
  for (const [i, point] of hitPoints(ctx).entries()) {
    const delay = ready + 0.07 * i;
    v.bolt(last, point, { delay, color: th.edge, width: 0.3, amp: 0.45 });
    // Strikes the same link again just as the next link begins, so the chain seems to hang
    // together while it grows.
    if (!lite) v.bolt(last, point, { delay: delay + 0.07, duration: 0.12, color: th.edge, width: 0.18, amp: 0.45 });
    v.burst(th.glow, point, 1, { delay: delay + 0.02, sizeMul: 0.8 });
    v.burst(th.spark, point, scaledCount(ctx, 8), { delay: delay + 0.02, speed: [3, 6], up: 1 });
    v.sound('buyuIsabet', point, delay + 0.02, { gain: 0.45 });
    // Has to come after both bolts, or they would run from the point to itself.
    last = point;
  }
  v.sound('metalCarpma', base, 0.02, { gain: 0.4 });
  v.sound('simsek', top, ready, { gain: 0.7 });
  keep(1.1);
  // The first point flares now: ready plus 0.02.
  return 0.18;
}

/** Rockets from both shoulders. */
function rockets(ctx: RecipeContext): number {
  const { v, th, from, lite } = ctx;
  const each = lite ? 1 : 2;
  let first = 9;
  for (const [i, point] of hitPoints(ctx).entries()) {
    for (let d = 0; d < each; d++) {
      // Numbers the rockets across the points, which spaces their launches by 0.05 and alternates
      // the shoulder. With two per point, point 1 gets rockets 2 and 3.
      const rocket = i * each + d;
      const side = rocket % 2 ? 1 : -1;
      const delay = 0.04 + 0.05 * rocket;
      const start = placeAt(ctx, from, 1.35, -0.25, side * (0.25 + 0.1 * d));
      // The second rocket of a pair lands 0.2 to the side, while d = 0 leaves the aim on the
      // point. The clone keeps that shift out of point, and U is needed because this adds to a raw
      // vector.
      const aim = point.clone().addScaledVector(ctx.right, 0.2 * side * d * ctx.U);
      const hit = v.shoot('arrow', start, aim, {
        delay,
        duration: randomIn(0.36, 0.46),
        arc: randomIn(1.2, 2.2),
        scale: 0.5,
        tint: 0xd0b090,
        emissive: 0.5,
        trails: [
          { width: 0.16, length: 0.08, color: 0xffd080, intensity: 1.8 },
          { width: 0.3, length: 0.4, color: 0xd8d2c8, intensity: 0.9, additive: 0 },
        ],
      });
      v.burst(EN_BLAST, start, 1, { delay, sizeMul: 0.4 });
      v.burst(EN_BLAST, aim, scaledCount(ctx, 2), { delay: hit, speed: [0.5, 2] });
      v.burst(th.spark, aim, scaledCount(ctx, 5), { delay: hit, speed: [3, 7], up: 1 });
      v.burst(EN_SMOKE, aim, 1, { delay: hit + 0.03, up: 0.6, sizeMul: 0.8 });
      if (i < 2 && d === 0) v.sound('atesPatlama', aim, hit, { gain: 0.45 });
      // Random flight times can reverse the order: rocket 0 may land at 0.5 and rocket 1, launched
      // 0.05 later, at 0.45. Hence the minimum instead of the first result.
      first = Math.min(first, hit);
    }
  }
  v.sound('atesTopu', from, 0.04, { gain: 0.35 });
  if (!lite) v.sound('atesTopu', from, 0.15, { gain: 0.25 });
  return first;
}

/** One beam of the strike from orbit. */
function orbitalBeam(ctx: RecipeContext, ground: Vector3, delay: number, smoke: boolean): void {
  // The beam drops from a height of 24 in 0.03. Its scorch mark lasts 2.6, a number that orbital
  // repeats in its call to keep.
  const { v, th } = ctx;
  const sky = pointAt(ctx, ground, 24);
  const low = pointAt(ctx, ground, 0.15);
  v.trail(sky, ground, { delay, duration: 0.03, length: 0.1, width: 1.1, color: th.edge, intensity: 1.7 });
  v.trail(sky, ground, { delay, duration: 0.03, length: 0.09, width: 0.4, intensity: 1.5 });
  v.burst(th.glow, low, 1, { delay, sizeMul: 1.3 });
  v.burst(th.spark, low, scaledCount(ctx, 7), { delay, speed: [3, 8], up: 3 });
  const embers = { delay: delay + 0.05, radius: 0.3, up: 1.2, jitter: 0.1 };
  v.burst(EN_ORBITAL_EMBERS, low, scaledCount(ctx, 3), embers);
  if (smoke) v.burst(EN_SMOKE, low, 1, { delay: delay + 0.1, up: 0.8 });
  v.decal(DECAL.SCORCH, ground, { delay, r0: 0.55, r1: 0.7, duration: 2.6, color: th.edge, alpha: 0.85 });
}

/** A mark from orbit, then beams that walk across the target. */
function orbital(ctx: RecipeContext): number {
  const { v, P, th, U, target, right, hits, R, lite, keep } = ctx;
  const start = 0.3;
  const beams = lite ? 5 : 9;
  // Time from the first beam to the last: 0.4 for nine beams, 0.2 for five. The 0.05 is the same
  // step used to launch them in the loop.
  const span = 0.05 * (beams - 1);
  const width = 1.6 * R;
  v.decal(DECAL.RUNE, target, { r0: 1.15 * R, r1: 0.85 * R, duration: 0.55, color: th.edge, alpha: 0.85, spin: -3 });
  v.decal(DECAL.AOE, target, { r0: 0.9 * R, r1: R, duration: 0.5, color: th.edge, alpha: 0.4 });
  const mark = { duration: 0.06, length: 0.3, width: 0.08, color: 0xffd0e0, intensity: 1.4 };
  v.trail(pointAt(ctx, target, 24), target, mark);
  v.burst(th.glow, pointAt(ctx, target, 0.1), 1, { delay: 0.06, sizeMul: 0.5 });
  for (let j = 0; j < beams; j++) {
    // Spreads the beams evenly from -0.8 * R to 0.8 * R along right; of nine, beam 4 strikes the
    // centre.
    const ground = placeAt(ctx, target, 0, 0, (j / (beams - 1) - 0.5) * width);
    orbitalBeam(ctx, ground, start + 0.05 * j, j % 2 === 0);
  }
  for (const hit of hits) {
    // How far the hit lies to the side of the target: the ground offset projected on right, then
    // divided by U to match width.
    const aside = ((hit.x - target.x) * right.x + (hit.z - target.z) * right.z) / U;
    // Reverses the beam layout to find when the strike passes this hit. One level with the centre
    // gets 0.3 + 0.4 * 0.5 = 0.5, the time of beam 4; clamp ties hits outside the row to the first
    // or last beam.
    P.impact(v, hit, null, th, { delay: start + span * clamp(aside / width + 0.5, 0, 1), size: 0.7 });
  }
  const wave = { r0: 0.4, r1: 1.3 * R, duration: 0.5, color: th.edge, alpha: 0.8 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: start, ...wave });
  v.sound('runAktif', target, 0, { gain: 0.6 });
  v.sound('sarj', target, 0.04, { gain: 0.5 });
  v.sound('simsek', target, start, { gain: 0.8 });
  v.sound('atesPatlama', target, start, { gain: 0.7 });
  v.sound('sokDalgasi', target, 0.4, { gain: 0.6 });
  if (!lite) {
    P.dustRing(v, target, { delay: start + span, size: 1.2 });
    v.sound('atesPatlama', target, start + span, { gain: 0.5 });
  }
  // The last beam falls at start + span and its scorch mark lasts 2.6, which gives 3.3 in full and
  // 3.1 in lite.
  keep(start + span + 2.6);
  return start;
}

export const ENGINEER_RECIPES: RecipeTable = {
  en_mines: mines,
  en_tesla: tesla,
  en_rockets: rockets,
  en_orbital: orbital,
};
