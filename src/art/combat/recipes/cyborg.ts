/*
 * Turns four abilities into effects queued on one timeline, with no state kept between calls. Two
 * kinds of timing are used: the laser and the decoy run on fixed delays, while the fist and the
 * mech take the delay that v.shoot returns and hang the explosion on it. Helpers draw a single
 * beam and a single volley, and the recipes call them with a delay or a volley number. Each recipe
 * returns the delay of its first main blow, and lite drops smoke, scorch marks or a whole volley.
 */
import type { Vector3 } from 'three';
import { DECAL, SHAPE } from '../../effects/ids';
import { UP } from '../../effects/points';
import { castOrigin, headStars, hitPoints, particlePreset, placeAt, pointAt, scaledCount, smokePreset } from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** A laser, a rocket fist, a decoy of light and a mech. */

const { GLOW, SHARD, SPARK } = SHAPE;

const CY_EXHAUST = smokePreset(0x8a8480, 0x3a3634, {
  life: [0.5, 0.8],
  size: [0.25, 0.4],
  alpha: 0.55,
  gravity: -0.6,
});
const CY_SPARKS = particlePreset(SPARK, 0xffffff, 0xa0a8b8, {
  life: [0.25, 0.45],
  size: [0.05, 0.08],
  grow: 0.3,
  drag: 3,
  gravity: 8,
  stretch: 0.05,
});
/**
 * Serves both as the flame behind the flying fist, scaled to 0.6, and as the fireball of impacts,
 * so its size has to suit both.
 */
const CY_FLAME = particlePreset(GLOW, 0xffd27a, 0xe0401a, {
  life: [0.25, 0.45],
  size: [0.3, 0.45],
  grow: 1.4,
  drag: 2,
  gravity: -2.5,
});
/**
 * Alpha rises from 0.5 to 1 over the life, so the plates grow more solid as they close in.
 */
const CY_PLATES = particlePreset(SHARD, 0xf0f0f8, 0x8a90a0, {
  life: [0.4, 0.7],
  size: [0.13, 0.2],
  grow: 0.6,
  alpha: 0.5,
  alphaEnd: 1,
  spin: [-12, 12],
  additive: 0,
});
/**
 * The life of 0.09 is just under the 0.1 between bursts in the hologram, which leaves a short gap
 * and makes the decoy flicker. A longer life would close the gap.
 */
const CY_HOLO_FLICKER = particlePreset(GLOW, 0xd8fcff, 0x4ae8ff, { life: 0.09, size: 0.5, alpha: 0.4, alphaEnd: 0.35 });

/**
 * Two trails over the same path: a wide one in the edge colour and a narrow one inside it with no
 * colour given. Both cross in 0.03, which the callers add to the delay before the point flares.
 */
function laserBeam({ v, th }: RecipeContext, eye: Vector3, point: Vector3, delay: number): void {
  v.trail(eye, point, { delay, duration: 0.03, length: 0.09, width: 0.22, color: th.edge, intensity: 1.6 });
  v.trail(eye, point, { delay, duration: 0.03, length: 0.07, width: 0.07, intensity: 1.6 });
}

/** The eye sweeps from one side to the other and burns a line into the ground. */
function laser(ctx: RecipeContext): number {
  const { v, th, from, dir, right, lite } = ctx;
  const eye = placeAt(ctx, from, 1.25, 0.15);
  v.burst(th.glow, eye, 1, { sizeMul: 0.5 });
  v.converge(th.inflow, eye, scaledCount(ctx, 6), { radius: 0.6, time: 0.1 });
  // Signed angle from dir as seen by the caster: 0 straight ahead, positive towards right, and a
  // quarter of pi when both parts are equal. The clone matters, since sub would otherwise move the
  // hit point itself.
  const angle = (point: Vector3): number => {
    const way = point.clone().sub(from);
    return Math.atan2(way.dot(right), way.dot(dir));
  };
  // Sorting by angle makes the beam sweep one way instead of jumping about. The spread sorts a
  // copy and leaves the array from hitPoints in its own order.
  const points = [...hitPoints(ctx)].sort((a, b) => angle(a) - angle(b));
  for (const [i, point] of points.entries()) {
    // The beam reaches a new point every 0.14: 0.1, 0.24, 0.38 and so on. The 0.07 and the burn
    // duration of 0.14 below are the half and the whole of this step and must change with it.
    const delay = 0.1 + 0.14 * i;
    const ground = pointAt(ctx, point, 0);
    laserBeam(ctx, eye, point, delay);
    v.burst(th.glow, point, 1, { delay: delay + 0.03, sizeMul: 0.55 });
    v.burst(th.spark, point, scaledCount(ctx, 6), { delay: delay + 0.03, speed: [3, 6], up: 1.5 });
    if (!lite) {
      const scorch = { r0: 0.25, r1: 0.35, duration: 1.4, color: 0x301010, alpha: 0.6 };
      v.decal(DECAL.SCORCH, ground, { delay: delay + 0.03, ...scorch });
    }
    const next = points[i + 1];
    // The last point has nothing to sweep to, so it gets neither the halfway beam nor a burn line.
    if (!next) continue;
    // Halfway in place and in time, which makes separate flashes read as one moving beam.
    laserBeam(ctx, eye, point.clone().lerp(next, 0.5), delay + 0.07);
    const burn = { duration: 0.14, length: 0.3, width: 0.18, color: th.edge, intensity: 1.2 };
    // The burn starts as this point flares and arrives as the next one does: 0.13 plus 0.14 is
    // 0.27, the same as 0.24 plus 0.03. A height of 0.05 lifts it just off the ground.
    v.trail(pointAt(ctx, point, 0.05), pointAt(ctx, next, 0.05), { delay: delay + 0.03, ...burn });
  }
  v.sound('sarj', from, 0, { gain: 0.4 });
  v.sound('buyuIsabet', points[0], 0.1);
  v.sound('yanmaHasar', from, 0.24, { gain: 0.5 });
  return 0.1;
}

/** The fist itself flies. */
function fist(ctx: RecipeContext): number {
  const { v, P, th, U, from, target, dir, R, lite } = ctx;
  const arm = castOrigin(ctx, 1.05, 0.45);
  const chest = pointAt(ctx, target, 0.85);
  // The fist covers 30 units in one unit of time, so 9 units take 0.3; under 3.6 units the floor
  // of 0.12 applies. The returned delay drives the explosion, the sounds and the result.
  const hit = v.shoot('bomb', arm, chest, {
    duration: Math.max(0.12, arm.distanceTo(chest) / (30 * U)),
    scale: 1.5,
    rollSpin: 16,
    tint: th.edge,
    emissive: 0.6,
    trails: [
      { width: 0.55, length: 0.16, color: th.edge, intensity: 1.5 },
      { width: 0.18, length: 0.08, color: 0xfff0c0, intensity: 1.4 },
    ],
  });
  v.burst(th.glow, arm, 1, { sizeMul: 0.8 });
  // Exhaust leaves the arm backwards, against the flight; the clone keeps dir intact.
  const recoil = { dir: dir.clone().negate(), spread: 0.5, speed: [1, 2.5] } as const;
  v.burst(CY_EXHAUST, arm, scaledCount(ctx, 3), recoil);
  v.line(CY_FLAME, arm, chest, scaledCount(ctx, 6), { t1: hit, radius: 0.1, sizeMul: 0.6 });
  // Smoke starts 0.02 behind the flame on the same path, and both end when the fist arrives.
  v.line(CY_EXHAUST, arm, chest, scaledCount(ctx, 6), { t0: 0.02, t1: hit, radius: 0.1, sizeMul: 0.7 });
  v.burst(th.glow, chest, 1, { delay: hit, sizeMul: 2 });
  v.burst(CY_SPARKS, chest, scaledCount(ctx, 14), { delay: hit, speed: [6, 11], up: 2 });
  v.burst(CY_FLAME, chest, scaledCount(ctx, 8), { delay: hit, radius: 0.3, speed: [1, 3], up: 1 });
  v.burst(th.ring, chest, 1, { delay: hit, sizeMul: 1.2 });
  const wave = { r0: 0.3, r1: 1.2 * R, duration: 0.4, color: th.edge, alpha: 0.85 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit, ...wave });
  const points = hitPoints(ctx);
  // The first point is skipped because the chest has its own, larger explosion; the others follow
  // 0.03 later. The stars below still get the full list.
  for (const point of points.slice(1)) P.impact(v, point, null, th, { delay: hit + 0.03, size: 0.6 });
  headStars(ctx, points, hit + 0.06);
  if (!lite) {
    v.burst(CY_EXHAUST, chest, scaledCount(ctx, 4), { delay: hit + 0.06, radius: 0.3, up: 1 });
    const scorch = { r0: 0.4 * R, r1: 0.5 * R, duration: 1.6, color: 0x2a1a10, alpha: 0.6 };
    v.decal(DECAL.SCORCH, target, { delay: hit, ...scorch });
  }
  v.sound('atesTopu', from, 0, { gain: 0.7 });
  v.sound('metalCarpma', target, hit);
  v.sound('atesPatlama', target, hit + 0.01, { gain: 0.8 });
  return hit;
}

/** A decoy of light stands up beside the cyborg and bursts. */
function hologram(ctx: RecipeContext): number {
  const { v, th, from, hits, R, lite } = ctx;
  // The build-up ends here and the burst begins. Several later effects use plain numbers near it,
  // such as 0.48, 0.51 and 0.53, and have to be moved by hand if this changes.
  const bursts = 0.45;
  const foot = placeAt(ctx, from, 0, 0, 1.1);
  const body = pointAt(ctx, foot, 0.8);
  const ray = { duration: 0.08, length: 0.3, width: 0.12, color: th.core, intensity: 1.3 };
  v.trail(castOrigin(ctx, 1, 0.35), pointAt(ctx, foot, 1), ray);
  v.decal(DECAL.RUNE, foot, { r0: 0.5, r1: 0.6, duration: bursts, color: th.edge, alpha: 0.7, spin: 3 });
  for (let k = 0; k < 4; k++) {
    const delay = 0.02 + 0.1 * k;
    v.burst(CY_HOLO_FLICKER, pointAt(ctx, foot, 0.55), 1, { delay, sizeMul: 1.1 });
    v.burst(CY_HOLO_FLICKER, pointAt(ctx, foot, 1), 1, { delay, sizeMul: 0.85 });
    // Four stacked rings form the body, narrowing upwards from 0.42 to 0.27. They start 0.06
    // apart, but the duration shrinks by as much, so they end together at the burst: the top one
    // starts at 0.18 and lasts 0.27.
    v.slash(pointAt(ctx, foot, 0.3 + 0.3 * k), {
      delay: 0.06 * k,
      duration: bursts - 0.06 * k,
      normal: UP,
      start: 0,
      arc: 2 * Math.PI,
      growth: 0,
      radius: 0.42 - 0.05 * k,
      width: 0.07,
      color: th.core,
      intensity: 1.2,
    });
  }
  // Starts at 0.33 and takes 0.12, so the light arrives exactly at the burst at 0.45.
  v.converge(th.inflow, body, scaledCount(ctx, 10), { delay: 0.33, radius: 1.2, time: 0.12 });
  v.burst(th.glow, body, 1, { delay: bursts, sizeMul: 2.4 });
  v.burst(th.ring, body, 1, { delay: bursts, sizeMul: 1.6 });
  v.burst(th.ring, body, 1, { delay: 0.53, sizeMul: 2.4 });
  v.burst(th.spark, body, scaledCount(ctx, 20), { delay: bursts, flat: true, speed: [6, 11], up: 1 });
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.45, color: th.edge, alpha: 0.95 };
  v.decal(DECAL.SHOCKWAVE, foot, { delay: bursts, ...wave });
  if (!lite) v.decal(DECAL.SHOCKWAVE, foot, { delay: 0.51, r0: 0.3, r1: 0.7 * R, duration: 0.4, alpha: 0.6 });
  // Bolts go to two hits in lite and five otherwise, which bounds the cost in a crowd; the glow
  // below still marks every hit.
  for (const [i, hit] of hits.slice(0, lite ? 2 : 5).entries()) {
    v.bolt(body, hit, { delay: bursts + 0.02 * i, color: 0x9af4ff, width: 0.28, amp: 0.45 });
  }
  for (const hit of hits) v.burst(th.glow, hit, 1, { delay: 0.48, sizeMul: 0.6 });
  headStars(ctx, hits, 0.53);
  v.sound('runAktif', foot, 0, { gain: 0.6 });
  v.sound('buyuParilti', foot, 0.1, { gain: 0.5 });
  v.sound('simsek', foot, bursts);
  v.sound('sokDalgasi', foot, 0.47, { gain: 0.8 });
  return bursts;
}

/** Plates close around the cyborg, and launchers on both shoulders fire two volleys. */
function mech(ctx: RecipeContext): number {
  const { v, th, from, lite } = ctx;
  // The plates take this long to close, and the first shell leaves 0.04 later at 0.26, so a slower
  // closing needs later volleys too.
  const armed = 0.22;
  const core = pointAt(ctx, from, 1);
  v.converge(CY_PLATES, core, scaledCount(ctx, 18), { radius: 2, time: armed });
  v.burst(th.glow, core, 1, { delay: armed, sizeMul: 1.8 });
  v.burst(CY_SPARKS, core, scaledCount(ctx, 10), { delay: armed, speed: [3, 6], up: 1 });
  v.decal(DECAL.SHOCKWAVE, from, { delay: armed, r0: 0.3, r1: 1.5, duration: 0.4, color: th.edge, alpha: 0.7 });
  // fireVolley answers 9 when there are no points, and min brings that down to 1. The second
  // volley lands later and its answer is not used.
  const first = Math.min(1, fireVolley(ctx, 0));
  if (!lite) fireVolley(ctx, 1);
  v.sound('sarj', from, 0, { gain: 0.4 });
  v.sound('metalCarpma', from, armed, { gain: 0.8 });
  return first;
}

/** Answers when the first shell lands; those of the second volley are smaller. */
function fireVolley(ctx: RecipeContext, volley: 0 | 1): number {
  const { v, th, U, from } = ctx;
  // Starts above any expected landing time, so the first shell replaces it.
  let first = 9;
  for (const [i, point] of hitPoints(ctx).entries()) {
    // Shoulders alternate from point to point, and adding volley swaps them: point 0 is served
    // from -0.5 first and from 0.5 the second time.
    const launcher = placeAt(ctx, from, 1.6, 0.15, (i + volley) % 2 ? 0.5 : -0.5);
    // Shells leave 0.06 apart and volleys 0.3 apart, so point 2 of the second volley fires at
    // 0.68. From six points on, the end of the first volley overlaps the second.
    const delay = 0.26 + 0.3 * volley + 0.06 * i;
    const hit = v.shoot('bomb', launcher, point, {
      delay,
      duration: Math.max(0.12, launcher.distanceTo(point) / (28 * U)),
      arc: 0.5,
      scale: 0.8,
      tint: th.edge,
      emissive: 0.8,
      trails: [{ width: 0.32, length: 0.1, color: th.edge, intensity: 1.4 }],
    });
    // The first shell to leave need not land first. At 14 units it flies from 0.26 to 0.76, while
    // the next, at 3 units, flies from 0.32 to 0.44.
    first = Math.min(first, hit);
    v.burst(th.glow, launcher, 1, { delay, sizeMul: 0.5 });
    v.burst(th.glow, point, 1, { delay: hit, sizeMul: volley ? 1 : 1.5 });
    v.burst(th.spark, point, scaledCount(ctx, volley ? 5 : 8), { delay: hit, speed: [4, 8], up: 2 });
    if (!volley) {
      v.burst(CY_FLAME, point, scaledCount(ctx, 4), { delay: hit, radius: 0.25, speed: [1, 2.5], up: 1 });
      v.burst(CY_EXHAUST, point, scaledCount(ctx, 2), { delay: hit + 0.05, up: 1 });
      const wave = { r0: 0.2, r1: 0.9, duration: 0.35, color: th.edge, alpha: 0.75 };
      v.decal(DECAL.SHOCKWAVE, pointAt(ctx, point, 0), { delay: hit, ...wave });
    }
    // Sounds stop after two points per volley, so a crowd does not pile up loud copies.
    if (i < 2) {
      v.sound('atesTopu', launcher, delay, { gain: 0.5 });
      v.sound('atesPatlama', point, hit, { gain: 0.6 });
    }
  }
  return first;
}

export const CYBORG_RECIPES: RecipeTable = {
  cy_laser: laser,
  cy_fist: fist,
  cy_holo: hologram,
  cy_mech: mech,
};
