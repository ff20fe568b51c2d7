/*
 * Queues the slashes, particles, decals and sounds of four attacks in one go; nothing here waits,
 * and what comes later carries a larger delay counted from the same start. Steps that depend on an
 * earlier one add to its delay, as the slam of the axe builds on the number that v.shoot returns.
 * Vectors from the context are cloned before they are changed, because the vector methods work in
 * place and the context is shared. Each recipe returns a delay on that same timeline, and lite
 * cuts down the extras.
 */
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import {
  cachedTheme,
  castOrigin,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  scaledCount,
  smokePreset,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** Two cuts, a thrown axe, a roar and a frenzy. */

const { DOT, GLOW } = SHAPE;

/**
 * Shared by three recipes, which override speed, spread and direction at the call, so a change
 * here shows in the cuts, the slam and the frenzy alike.
 */
const BE_BLOOD = particlePreset(DOT, 0xd01a1a, 0x5a0808, {
  life: [0.45, 0.75],
  size: [0.05, 0.09],
  grow: 0.7,
  drag: 0.6,
  gravity: 13,
  additive: 0,
});
const BE_RED_MIST = smokePreset(0xa02020, 0x40080a, {
  life: [0.5, 0.8],
  size: [0.4, 0.6],
  alpha: 0.45,
  gravity: -0.3,
});
const BE_EMBERS = particlePreset(GLOW, 0xffb08a, 0xd01010, {
  life: [0.5, 0.8],
  size: [0.16, 0.26],
  grow: 0.3,
  drag: 1.4,
  gravity: -3.2,
});
const BE_AXE_DUST = particlePreset(DOT, 0xe0e0e0, 0x6a6a6a, { life: 0.5, size: 0.055, alphaEnd: 0.5, additive: 0 });
const BE_ROAR_BREATH = smokePreset(0xc03030, 0x501010, {
  life: [0.4, 0.6],
  size: [0.35, 0.5],
  alpha: 0.5,
  drag: 2.5,
  gravity: -0.2,
});

/** Two cuts that cross on the target, and blood. */
function cleave(ctx: RecipeContext): number {
  // The delays overlap on purpose: the cuts start at 0.06 and 0.18 and last 0.2, so the second is
  // under way before the first ends at 0.26.
  const { v, P, th, from, target, dir, right, R, voice, lite } = ctx;
  const chest = pointAt(ctx, target, 0.9);
  const middle = placeAt(ctx, target, 0.9, -0.4);
  const radius = 1.3 + 0.15 * R;
  // Adding 0.6 of UP lifts the spray, and normalize brings the length back to 1 so that the burst
  // speeds keep their meaning. A level unit dir gives about 0.86 forward and 0.51 up.
  const spray = dir.clone().addScaledVector(UP, 0.6).normalize();
  for (const [i, tilt] of [0.5, -0.5].entries()) {
    // Turns the plane of the cut around dir by tilt. With 0.5 and -0.5 radians the normals are
    // 0.88 of right plus or minus 0.48 of UP, so the two planes stand 1 radian apart and cross.
    const normal = right.clone().multiplyScalar(Math.cos(tilt)).addScaledVector(UP, Math.sin(tilt));
    const cut = { delay: 0.06 + 0.12 * i, duration: 0.2, normal, toward: dir, arc: 2.7 };
    v.slash(middle, { ...cut, radius, width: 0.65, color: th.edge, intensity: 1.3 });
    // A narrower slash at 1.02 times the radius runs with the wide one and is given no colour of
    // its own. Both spread the same cut object, so their timing cannot drift apart.
    v.slash(middle, { ...cut, radius: 1.02 * radius, width: 0.22, intensity: 1.4 });
    // Blood follows 0.04 after the start of its cut, at 0.1 and 0.22. The const assertion keeps
    // speed a pair instead of a plain number array.
    const blood = { delay: 0.1 + 0.12 * i, dir: spray, spread: 0.9, speed: [3, 6] } as const;
    v.burst(BE_BLOOD, chest, scaledCount(ctx, 8), blood);
  }
  v.burst(BE_RED_MIST, chest, scaledCount(ctx, 3), { delay: 0.1, radius: 0.3, up: 0.4 });
  for (const [i, point] of hitPoints(ctx).entries()) {
    const delay = 0.1 + 0.02 * i;
    P.impact(v, point, null, th, { delay, size: i ? 0.6 : 0.9, dir });
    // The first point is left out, as the cuts above already spray the chest of the target.
    if (i) v.burst(BE_BLOOD, point, scaledCount(ctx, 3), { delay, speed: [2, 4], up: 2 });
  }
  v.decal(DECAL.SHOCKWAVE, target, { delay: 0.1, r0: 0.3, r1: R, duration: 0.4, color: th.edge, alpha: 0.7 });
  if (!lite) {
    v.decal(DECAL.SCORCH, target, { delay: 0.2, r0: 0.4, r1: 0.7, duration: 1.8, color: 0x5a0808, alpha: 0.55 });
  }
  // The motes run from the chest of the target back to the caster, so the order of the two end
  // points in the call below matters.
  const life = { t0: 0.2, t1: 0.45, radius: 0.15, sizeMul: 0.8 };
  v.line(th.mote, chest, pointAt(ctx, from, 1), scaledCount(ctx, 8), life);
  v.sound(`hah${voice}`, from, 0, { gain: 0.6 });
  v.sound('savurmaAgir', from);
  v.sound('vurusAgir', target, 0.1);
  v.sound('savurma', from, 0.22, { gain: 0.7 });
  v.sound('kilicVurus', target, 0.24, { gain: 0.5 });
  // Equals the delay of the first impact, the mist and the shockwave above; move them together.
  return 0.1;
}

/** An axe is thrown, and the berserker leaps after it. */
function axe(ctx: RecipeContext): number {
  const { v, P, th, cls, U, from, target, dir, R, voice, lite } = ctx;
  const hand = castOrigin(ctx, 1.2, 0.35);
  const chest = pointAt(ctx, target, 0.9);
  // Flight time is distance over speed, with U turning world distance into recipe units: 6 units
  // at 24 take 0.25. Closer than 3.84 units the floor of 0.16 holds, so a throw at point-blank
  // range can still be seen. What follows is timed from the returned delay.
  const stuck = v.shoot('dagger', hand, chest, {
    duration: Math.max(0.16, hand.distanceTo(chest) / (24 * U)),
    scale: 3.2,
    pitchSpin: 24,
    stick: 0.45,
    tint: 0xd8d8e0,
    emissive: 0.25,
    trails: [{ width: 0.7, length: 0.08, color: 0xd8d8d8, intensity: 0.7 }],
  });
  v.line(BE_AXE_DUST, hand, chest, scaledCount(ctx, 14), { t1: stuck });
  v.burst(th.glow, chest, 1, { delay: stuck, sizeMul: 0.8 });
  // Sparks fly back towards the thrower, which needs a negated copy; negating dir itself would
  // turn it round for the rest of the recipe.
  const back = { delay: stuck, dir: dir.clone().negate(), spread: 0.8, speed: [4, 8], up: 1.5 } as const;
  v.burst(th.spark, chest, scaledCount(ctx, 10), back);
  // Both leap trails spread this object, and the slam reads its duration, so one change here moves
  // the streaks and the landing together.
  const leap = { delay: stuck, duration: 0.22, arc: 1.4, intensity: 1.3 };
  const start = pointAt(ctx, from, 0.9);
  v.trail(start, chest, { ...leap, length: 0.16, width: 0.9, color: cls.edge });
  v.trail(start, chest, { ...leap, length: 0.1, width: 0.3, color: 0xffd0c0 });
  P.dustRing(v, from, { delay: stuck, size: 0.6 });
  // The leap begins when the axe sticks and lands 0.22 later: an axe that sticks at 0.25 gives a
  // slam at 0.47.
  const slam = stuck + leap.duration;
  v.burst(cls.glow, chest, 1, { delay: slam, sizeMul: 1.8 });
  v.burst(BE_BLOOD, chest, scaledCount(ctx, 10), { delay: slam, speed: [2, 5], up: 3 });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 10), { delay: slam, dir: UP, spread: 1, speed: [3, 7] });
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.45, color: cls.edge, alpha: 0.9 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: slam, ...wave });
  if (!lite) P.dustRing(v, target, { delay: slam, size: 1.1 });
  for (const [i, point] of hitPoints(ctx).entries()) {
    // The slam uses the cls theme, while the axe hit above uses th, which keeps the two blows
    // apart in colour.
    P.impact(v, point, null, cls, { delay: slam + 0.02 * i, size: i ? 0.6 : 0.9 });
  }
  v.sound('hancerFirlat', from);
  v.sound('metalCarpma', target, stuck);
  v.sound(`hiya${voice}`, from, stuck, { gain: 0.7 });
  v.sound('atilma', from, stuck);
  v.sound('vurusAgir', target, slam);
  v.sound('inis', target, slam + 0.01, { gain: 0.6 });
  // The moment the axe sticks, not the slam, which comes 0.22 later.
  return stuck;
}

/** Red breath and rings of sound before him; each flares up when the wave is there. */
function roar(ctx: RecipeContext): number {
  const { v, P, th, cls, U, from, hits, dir, R, voice, lite } = ctx;
  const mouth = placeAt(ctx, from, 1.35, 0.35);
  v.burst(th.glow, mouth, 1, { sizeMul: 1.1 });
  v.burst(BE_ROAR_BREATH, mouth, scaledCount(ctx, 10), { dir, spread: 0.45, speed: [5, 9], jitter: 0.12 });
  v.burst(th.spark, mouth, scaledCount(ctx, 18), { dir, spread: 0.55, speed: [7, 13], jitter: 0.1 });
  // The rings step away from the mouth and widen, which draws a cone: distances 1.05, 1.75 and
  // 2.45, radii 0.65, 0.95 and 1.25, delays 0.05, 0.1 and 0.15. A normal along dir makes them face
  // the way he shouts.
  for (let k = 1; k <= 3; k++) {
    v.slash(placeAt(ctx, from, 1.35, 0.35 + 0.7 * k), {
      delay: 0.05 * k,
      duration: 0.22,
      normal: dir,
      start: 0,
      arc: 2 * Math.PI,
      radius: 0.35 + 0.3 * k,
      width: 0.16,
      color: th.edge,
      intensity: 1.2,
      growth: 0.3,
    });
  }
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.05, r0: 0.4, r1: 1.1 * R, duration: 0.5, color: th.edge, alpha: 0.9 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.2, r0: 0.4, r1: 0.9 * R, duration: 0.45, color: 0xff8a6a, alpha: 0.6 });
  const embers = { delay: 0.04, radius: 0.5, up: 1, jitter: 0.6 };
  v.burst(BE_EMBERS, pointAt(ctx, from, 0.4), scaledCount(ctx, 16), embers);
  v.burst(cls.glow, pointAt(ctx, from, 1), 1, { delay: 0.04, sizeMul: 1.6 });
  for (const hit of hits) {
    // Measured on the ground plane, so height does not count, and divided by U to be comparable
    // with R.
    const far = Math.hypot(hit.x - from.x, hit.z - from.z) / U;
    // The flare delay grows with distance from 0.05 to 0.45. A hit halfway to the edge of 1.1 * R
    // gets 0.25, and min holds anything beyond the edge at 0.45.
    const delay = 0.05 + 0.4 * Math.min(1, far / (1.1 * R));
    v.burst(th.glow, hit, 1, { delay, sizeMul: 0.6 });
    v.burst(th.spark, hit, scaledCount(ctx, 4), { delay, speed: [2, 5], up: 1.5 });
  }
  v.sound(`hiya${voice}`, from);
  v.sound('sokDalgasi', from, 0.05, { gain: 0.8 });
  if (!lite) {
    P.dustRing(v, from, { delay: 0.05 });
    v.sound('atesTutusma', from, 0.04, { gain: 0.4 });
  }
  return 0.12;
}

/** A storm of cuts in all directions, and a last burst. */
function frenzy(ctx: RecipeContext): number {
  const { v, P, th, U, from, hits, voice, lite } = ctx;
  const cuts = lite ? 5 : 9;
  // One clock for cuts, blood, sounds and impacts. Cut 0 falls at 0.1, and the last of nine at
  // 0.78.
  const cutAt = (i: number): number => 0.1 + 0.085 * i;
  const heart = pointAt(ctx, from, 0.95);
  for (let i = 0; i < cuts; i++) {
    // Turn goes round the vertical and tilt leans away from it, so the normal built below has
    // length 1. The limits 0.35 and 1.3 keep a cut from lying quite flat or standing quite
    // upright.
    const [turn, tilt] = [randomIn(0, 2 * Math.PI), randomIn(0.35, 1.3)];
    // A fresh copy for each cut; shifting heart itself would add up the offsets and let the storm
    // wander off.
    const middle = heart.clone();
    middle.x += randomIn(-0.3, 0.3) * U;
    middle.y += randomIn(-0.15, 0.25) * U;
    middle.z += randomIn(-0.3, 0.3) * U;
    v.slash(middle, {
      normal: { x: Math.cos(turn) * Math.sin(tilt), y: Math.cos(tilt), z: Math.sin(turn) * Math.sin(tilt) },
      delay: cutAt(i),
      duration: 0.16,
      radius: randomIn(1.1, 1.5),
      arc: randomIn(2.3, 3),
      width: 0.5,
      color: i % 2 ? th.core : th.edge,
      intensity: 1.3,
    });
    // Deals the cuts out in turn: with three hits, nine cuts give three to each. With no hits the
    // index is NaN and the lookup undefined, which the check below catches.
    const victim = hits[i % hits.length];
    if (victim) {
      const delay = cutAt(i) + 0.03;
      v.burst(BE_BLOOD, victim, scaledCount(ctx, 4), { delay, speed: [2, 5], up: 2 });
      v.burst(th.spark, victim, scaledCount(ctx, 4), { delay, speed: [3, 6], up: 1 });
    }
    if (i % 2 === 0) v.sound('savurma', from, cutAt(i), { gain: 0.7 });
  }
  // The modulo keeps a crowd inside the storm. With nine cuts, hit 10 shares the time of cut 1 and
  // lands at 0.215 instead of after the finale.
  for (const [i, hit] of hits.entries()) P.impact(v, hit, null, th, { delay: cutAt(i % cuts) + 0.03, size: 0.55 });
  // cutAt(cuts) is the slot after the last cut, so the finale follows the storm whatever the
  // count: 0.905 for nine cuts, 0.565 for five.
  frenzyEnd(ctx, cutAt(cuts) + 0.04);
  v.sound(`hiya${voice}`, from, 0, { gain: 0.8 });
  return cutAt(0);
}

/**
 * The closing burst, timed wholly from the delay passed in, so that a shorter storm brings it
 * forward unchanged.
 */
function frenzyEnd(ctx: RecipeContext, delay: number): void {
  const { v, P, th, from, R, lite, keep } = ctx;
  const heart = pointAt(ctx, from, 0.95);
  v.burst(th.glow, heart, 1, { delay, sizeMul: 2.4 });
  const sparks = { delay, flat: true, shell: true, radius: 0.6, speed: [6, 11], up: 1 } as const;
  v.burst(th.spark, heart, scaledCount(ctx, 24), sparks);
  v.burst(th.ring, pointAt(ctx, from, 0.5), 1, { delay, sizeMul: 1.6 });
  v.decal(DECAL.SHOCKWAVE, from, { delay, r0: 0.4, r1: 1.1 * R, duration: 0.5, color: th.edge, alpha: 0.95 });
  if (!lite) {
    P.dustRing(v, from, { delay, size: 1.2 });
    v.burst(BE_RED_MIST, heart, scaledCount(ctx, 5), { delay, radius: 0.7, up: 0.5 });
    v.decal(DECAL.SCORCH, from, { delay, r0: 0.5 * R, r1: 0.6 * R, duration: 1.8, color: 0x5a0808, alpha: 0.5 });
  }
  // The inflow of a second, green theme gathers on the berserker 0.05 after the burst, against the
  // outward sparks.
  const { inflow } = cachedTheme(ctx, 0xe0ffe0, 0x3ad86a);
  v.converge(inflow, heart, scaledCount(ctx, 14), { delay: delay + 0.05, radius: 1.8, time: 0.3 });
  v.sound('kesikFinal', from, delay);
  v.sound('vurusAgir', from, delay + 0.01, { gain: 0.6 });
  // Counted from the finale, so it follows the number of cuts: 1.905 for nine, 1.565 for five.
  keep(delay + 1);
}

/**
 * frenzyEnd is left out because it needs a delay from frenzy and returns nothing.
 */
export const BERSERKER_RECIPES: RecipeTable = {
  be_cleave: cleave,
  be_axe: axe,
  be_roar: roar,
  be_frenzy: frenzy,
};
