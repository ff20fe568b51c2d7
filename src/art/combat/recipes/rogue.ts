/*
 * Shows the rogue vanish, streak to a spot behind the target and strike back with two crossed
 * cuts. The recipe queues it all in one call, on two moments: `out`, when the streak ends and the
 * rogue appears, and `hit`, when the blow lands, which is also what it returns.
 */
import { DECAL, SHAPE } from '../../effects/ids';
import { UP } from '../../effects/points';
import { particlePreset, placeAt, pointAt, scaledCount, smokePreset } from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** A step through the shadows. */

const RO_SHADOW = 0x1b0d30;
const SWIRL = 0x7a3cff;

const RO_SHADOW_SMOKE = smokePreset(0x2e1a4a, 0x120820, {
  life: [0.5, 0.8],
  size: [0.5, 0.75],
  grow: 1.9,
  alpha: 0.85,
  drag: 3.2,
  gravity: -1.4,
  spin: [-1.5, 1.5],
});
const RO_STAR = particlePreset(SHAPE.STAR, 0xffffff, 0xc8b0ff, {
  life: [0.3, 0.4],
  size: [0.6, 0.7],
  grow: 0.6,
  spin: [-4, 4],
});

/** The rogue comes out behind the target and cuts back at it. */
function step(ctx: RecipeContext): number {
  const { v, P, th, from, target, dir, lite } = ctx;
  const [out, hit] = [0.16, 0.28];
  // The end lies 1.3 beyond the target along the line of the cast, so the streak passes through
  // it.
  const [start, end] = [pointAt(ctx, from, 0.8), placeAt(ctx, target, 0.8, 1.3)];
  const ground = pointAt(ctx, end, 0);
  v.decal(DECAL.VORTEX, from, { r0: 0.9, r1: 1.2, duration: 0.6, color: SWIRL });
  v.burst(RO_SHADOW_SMOKE, start, scaledCount(ctx, 8), { radius: 0.3, speed: [0.5, 1.5] });
  v.burst(th.glow, start, 1, { sizeMul: 1.2 });
  // Three streaks at different heights make up a body; lite keeps the middle one.
  for (const h of lite ? [0.8] : [0.4, 0.8, 1.2]) {
    // Starting at 0.02 s and lasting 0.14 s, the streaks end exactly at `out`, when the second
    // vortex opens.
    const way = { delay: 0.02, duration: out - 0.02 };
    const [a, b] = [pointAt(ctx, from, h), pointAt(ctx, end, h)];
    v.trail(a, b, { ...way, length: 0.16, width: 0.7, color: RO_SHADOW, additive: 0 });
    v.trail(a, b, { ...way, length: 0.12, width: 0.22, color: th.core, intensity: 1.3 });
  }
  v.line(th.mote, start, end, scaledCount(ctx, 8), { t0: 0.02, t1: out, radius: 0.3 });
  v.decal(DECAL.VORTEX, ground, { delay: out, r0: 0.8, r1: 1.2, duration: 0.5, color: SWIRL });
  v.burst(RO_SHADOW_SMOKE, end, scaledCount(ctx, 6), { delay: out, radius: 0.3, speed: [0.5, 1.5] });
  v.burst(th.ring, end, 1, { delay: out });
  // Cloned first, because `negate` works in place and would turn round the direction in the
  // context.
  const back = dir.clone().negate();
  const chest = pointAt(ctx, target, 0.85);
  for (const [i, tilt] of [0.85, -0.85].entries()) {
    // Tilting up by 0.85 radians, about 49 degrees, to either side gives two planes that cross
    // like an X. The cuts start at 0.24 and 0.29 s, on either side of the impact at 0.28 s.
    const cut = { normal: UP.clone().applyAxisAngle(back, tilt), toward: back, delay: 0.24 + 0.05 * i, arc: 2.4 };
    // A broad dark cut beneath the bright one, as an edge of shadow; lite goes without.
    if (!lite) v.slash(chest, { ...cut, radius: 1.05, width: 0.5, duration: 0.22, color: RO_SHADOW, additive: 0 });
    v.slash(chest, { ...cut, radius: 1.1, width: 0.2, duration: 0.22, color: th.core, intensity: 1.5 });
  }
  P.impact(v, chest, lite ? null : target, th, { delay: hit, dir: back });
  v.burst(RO_STAR, chest, 1, { delay: hit, sizeMul: 1.5 });
  v.burst(th.star, pointAt(ctx, target, 1.6), scaledCount(ctx, 2), { delay: 0.31, speed: [0.4, 1.2] });
  v.sound('golgeGecis', from);
  v.sound('golgeBelirme', end, out, { gain: 0.8 });
  v.sound('hancerSaplanma', target, hit, { gain: 1.1 });
  v.sound('kritikVurus', target, 0.29, { gain: lite ? 0.5 : 0.8 });
  return hit;
}

/**
 * The key is the id of the skill and is independent of the name of the function.
 */
export const ROGUE_RECIPES: RecipeTable = { ro_step: step };
