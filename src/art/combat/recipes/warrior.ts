/*
 * Schedules four melee skills: a dash through the target, a triple spin, a planted banner and a
 * falling sword. Effects are queued at once with delays in seconds, and the returned number tells
 * when the skill lands. The first three recipes use fixed times, while the last takes its time
 * from the projectile it launches. Places are built from caster or target with offsets in hero
 * units for height, forward and sideways, so the shows turn with the caster.
 */
import { DECAL, SHAPE } from '../../effects/ids';
import { UP } from '../../effects/points';
import { above, headStars, hitPoints, particlePreset, placeAt, pointAt, scaledCount } from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** A lunge, a whirl, a banner and a verdict. */

/** The white heat along their blades. */
const WA_WARM_WHITE = 0xfff4e6;
const BANNER_GOLD = 0xffd36a;

/**
 * Negative gravity lets the embers rise from the foot of the banner instead of falling.
 */
const WA_BANNER_EMBERS = particlePreset(SHAPE.GLOW, 0xffb08a, 0xd02018, {
  life: [0.7, 1.1],
  size: [0.12, 0.2],
  grow: 0.2,
  drag: 1.2,
  gravity: -2.4,
});
const WA_VERDICT_EMBERS = particlePreset(SHAPE.GLOW, 0xfff0f0, 0xff5a4a, {
  life: [0.6, 1],
  size: [0.18, 0.3],
  grow: 0.4,
  alpha: 0.8,
  drag: 1,
  gravity: -1.6,
});

/** A dash through the target. */
function lunge(ctx: RecipeContext): number {
  const { v, P, th, from, target, dir, R, voice, lite } = ctx;
  // Time of the blow, shared by mote line, ring, sparks, main impact and blade sound.
  const hit = 0.12;
  const start = placeAt(ctx, from, 0.95, 0.3);
  const heart = pointAt(ctx, target, 0.95);
  const beyond = placeAt(ctx, target, 0.95, 1.8);
  // Flies to a point 1.8 beyond the target in 0.168 seconds. The blow at 0.12 comes after about
  // 71% of that time, so the streak is still moving on when it lands; ending it at the target
  // would look like a stop and not a dash.
  v.trail(start, beyond, { duration: 0.168, length: 0.16, width: 0.7, color: th.edge, intensity: 1.2 });
  v.trail(start, beyond, { duration: 0.168, length: 0.12, width: 0.22, color: WA_WARM_WHITE, intensity: 1.6 });
  v.line(th.mote, start, heart, scaledCount(ctx, 8), { t1: hit, radius: 0.25, sizeMul: 0.7 });
  v.burst(th.ring, heart, 1, { delay: hit, sizeMul: 1.1 });
  v.burst(th.spark, heart, scaledCount(ctx, 16), { delay: hit, dir, spread: 0.35, speed: [7, 13] });
  // The lite show passes null in place of the target, as the smaller impacts do in either show.
  P.impact(v, heart, lite ? null : target, th, { delay: hit, size: 1.05, dir });
  for (const [i, point] of hitPoints(ctx).entries()) {
    // Index 0 is skipped because the main target already has the large impact. The index still
    // counts, so the second point is struck at 0.15 and the third at 0.18.
    if (i) P.impact(v, point, null, th, { delay: hit + 0.03 * i, size: 0.6, dir });
  }
  v.burst(th.star, above(ctx, heart, 0.7), scaledCount(ctx, 3), { delay: 0.17, speed: [0.5, 1.4] });
  v.sound(`hiya${voice}`, from, 0, { gain: 0.7 });
  v.sound('atilma', from);
  v.sound('kilicVurus', target, hit);
  if (!lite) {
    P.dustRing(v, from, { size: 0.7 });
    v.decal(DECAL.SHOCKWAVE, target, { delay: hit, r0: 0.3, r1: 0.8 * R, duration: 0.4, color: th.edge, alpha: 0.6 });
    v.sound('vurusAgir', target, 0.14, { gain: 0.6 });
  }
  return hit;
}

/** Three rings of steel around the warrior. */
function whirl(ctx: RecipeContext): number {
  const { v, P, th, from, hits, R, voice, lite } = ctx;
  // Grows with the reach up to a cap: R = 3 gives 1.95, and from R = 4 on it stays at 2.6. The
  // shock wave on the ground still shows the full R.
  const r = Math.min(0.65 * R, 2.6);
  for (let k = 0; k < 3; k++) {
    // Each turn is higher and wider than the last: heights 0.6, 0.88 and 1.16, radii 0.85, 0.95
    // and 1.05 times r. A turn lasts 0.24 but the next starts after 0.12, so they overlap into one
    // spin. The arc stops just short of a full circle.
    v.slash(pointAt(ctx, from, 0.6 + 0.28 * k), {
      delay: 0.12 * k,
      duration: 0.24,
      normal: UP,
      radius: r * (0.85 + 0.1 * k),
      arc: 1.95 * Math.PI,
      width: 0.5,
      color: k === 1 ? WA_WARM_WHITE : th.core,
      intensity: 1.3,
      growth: 0.35,
    });
    v.sound('savurma', from, 0.12 * k, { gain: 0.8 });
  }
  v.burst(P.DUST, from, scaledCount(ctx, 10), {
    delay: 0.05,
    flat: true,
    radius: 0.5,
    speed: [3, 6],
    up: 0.3,
    jitter: 0.3,
    sizeMul: 0.8,
  });
  v.burst(th.spark, pointAt(ctx, from, 0.9), scaledCount(ctx, 22), {
    delay: 0.1,
    flat: true,
    shell: true,
    radius: 0.8 * r,
    speed: [4, 8],
    up: 1,
    jitter: 0.3,
  });
  v.decal(DECAL.SHOCKWAVE, from, { delay: 0.1, r0: 0.4, r1: R, duration: 0.45, color: th.edge, alpha: 0.75 });
  for (const [i, hit] of hits.entries()) {
    // Uses the rhythm of the slashes: the delays 0.15, 0.27 and 0.39 come 0.15 after the start of
    // turns one, two and three, and then repeat for further targets.
    P.impact(v, hit, null, th, { delay: 0.15 + 0.12 * (i % 3), size: 0.65 });
  }
  if (!lite) {
    const wave = { r0: 0.4, r1: 0.8 * R, duration: 0.4, color: WA_WARM_WHITE, alpha: 0.5 };
    v.decal(DECAL.SHOCKWAVE, from, { delay: 0.34, ...wave });
  }
  v.sound(`hah${voice}`, from, 0, { gain: 0.6 });
  v.sound('kilicVurus', from, 0.15);
  // Matches the start of the sparks and the first shock wave; the impacts on the targets begin
  // 0.05 later.
  return 0.1;
}

/** A banner falls from the sky and is planted beside the warrior. */
function banner(ctx: RecipeContext): number {
  const { v, P, th, from, hits, R, voice } = ctx;
  const planted = 0.18;
  // Stands 0.7 to the side so that the pole does not cover the warrior. Effects of the banner
  // itself use `foot`, while the rune circle stays centred on `from`.
  const foot = placeAt(ctx, from, 0, -0.2, 0.7);
  const gold = { width: 0.16, color: BANNER_GOLD, intensity: 1.6 };
  v.trail(pointAt(ctx, foot, 9), foot, { ...gold, duration: planted, length: 0.12 });
  // Starts at 0.12 and takes 0.06, so it reaches the ground at 0.18 together with the falling
  // streak. If `planted` changes, these two numbers must again add up to it.
  v.trail(pointAt(ctx, foot, 3.3), foot, { ...gold, delay: 0.12, duration: 0.06, length: 1.4 });
  // Three strips one below the other, at heights 3, 2.72 and 2.44, form the cloth. They run from
  // 1.3 behind up to the pole and start only once it is planted; the middle one is gold.
  for (let k = 0; k < 3; k++) {
    const h = 3 - 0.28 * k;
    v.trail(placeAt(ctx, foot, h - 0.15, -1.3), pointAt(ctx, foot, h), {
      delay: planted + 0.03 * k,
      duration: 0.2,
      length: 1.1,
      arc: 0.18,
      width: 0.42,
      color: k === 1 ? BANNER_GOLD : th.edge,
      intensity: 1.3,
    });
  }
  v.burst(th.glow, pointAt(ctx, foot, 3.1), 1, { delay: planted, sizeMul: 1.6 });
  const embers = { delay: planted, radius: 0.5, up: 1.5, speed: [0.3, 1], jitter: 0.8 } as const;
  v.burst(WA_BANNER_EMBERS, foot, scaledCount(ctx, 16), embers);
  v.decal(DECAL.SHOCKWAVE, foot, { delay: planted, r0: 0.2, r1: R, duration: 0.5, color: th.edge, alpha: 0.9 });
  const circle = { r0: 0.7 * R, r1: 0.85 * R, duration: 1.2, color: th.edge, alpha: 0.65, spin: 1.5 };
  v.decal(DECAL.RUNE, from, { delay: planted, ...circle });
  P.dustRing(v, foot, { delay: planted, size: 0.9 });
  const sparks = { delay: planted, flat: true, speed: [4, 8], up: 2 } as const;
  v.burst(th.spark, pointAt(ctx, foot, 0.3), scaledCount(ctx, 12), sparks);
  // Comes 0.05 after the planting, together with the last two sounds, so the effect on others
  // reads as its result.
  headStars(ctx, hits, 0.23);
  v.sound(`hiya${voice}`, from, 0, { gain: 0.7 });
  v.sound('metalCarpma', foot, planted);
  v.sound('runAktif', from, 0.23, { gain: 0.6 });
  v.sound('sokDalgasi', from, 0.23, { gain: 0.5 });
  return planted;
}

/** A giant sword falls from the sky and sticks in the target. */
function verdict(ctx: RecipeContext): number {
  const { v, P, th, target, R, keep } = ctx;
  // The sword is a dagger model at nine times its size, dropped from 17 up and 2.5 back. The later
  // effects hang on the returned time, so a change of flight moves them along; the two sounds
  // during the fall have fixed times.
  const hit = v.shoot('dagger', placeAt(ctx, target, 17, -2.5), pointAt(ctx, target, 0.2), {
    delay: 0.12,
    duration: 0.36,
    scale: 9,
    stick: 0.9,
    emissive: 0.3,
    tint: 0xffe6e0,
    trails: [
      { width: 1.6, length: 0.35, color: th.core, intensity: 1.6 },
      { width: 0.5, length: 0.5, intensity: 1.3 },
    ],
  });
  const circle = { r0: 0.85 * R, r1: R, duration: 1.1, color: th.edge, alpha: 0.75, spin: 2.5 };
  // Both circles start at once, before the sword arrives, and show where it will come down.
  v.decal(DECAL.RUNE, target, circle);
  v.decal(DECAL.AOE, target, { r0: 0.9 * R, r1: R, duration: 0.55, color: th.edge, alpha: 0.4 });
  const low = pointAt(ctx, target, 0.4);
  v.burst(th.glow, low, 1, { delay: hit, sizeMul: 3.4 });
  v.burst(th.spark, low, scaledCount(ctx, 34), { delay: hit, speed: [6, 13], up: 3 });
  v.burst(P.DEBRIS, target, scaledCount(ctx, 14), { delay: hit, dir: UP, spread: 1, speed: [4, 9] });
  const scorch = { r0: 0.55 * R, r1: 0.7 * R, duration: 2.8, color: th.edge, alpha: 0.8 };
  v.decal(DECAL.SCORCH, target, { delay: hit, ...scorch });
  const wave = { r0: 0.4, r1: 1.3 * R, duration: 0.55, color: th.edge, alpha: 0.95 };
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit, ...wave });
  // A second, smaller wave 0.08 later gives the blow an echo.
  v.decal(DECAL.SHOCKWAVE, target, { delay: hit + 0.08, r0: 0.4, r1: 0.8 * R, duration: 0.45, alpha: 0.6 });
  // Dust grows with the reach but is capped: R = 4 gives 1.9, and above R = 5.2 it stays at 2.2.
  P.dustRing(v, target, { delay: hit, size: Math.min(2.2, 0.9 + 0.25 * R) });
  const stars = { delay: hit + 0.05, speed: [1, 3], sizeMul: 1.3 } as const;
  v.burst(th.star, pointAt(ctx, target, 1.6), scaledCount(ctx, 5), stars);
  const embers = { delay: hit + 0.1, radius: 0.6, up: 0.8, jitter: 0.8 };
  v.burst(WA_VERDICT_EMBERS, pointAt(ctx, target, 2.5), scaledCount(ctx, 12), embers);
  v.sound('runAktif', target, 0, { gain: 0.6 });
  v.sound('okUcus', target, 0.15, { gain: 0.8 });
  v.sound('metalCarpma', target, hit);
  v.sound('vurusAgir', target, hit);
  v.sound('sokDalgasi', target, hit + 0.03, { gain: 0.8 });
  // Leaves time for the embers, which start 0.1 after the hit and live for up to 1 second.
  keep(hit + 1.3);
  return hit;
}

/**
 * The keys are what a skill is looked up by; the functions themselves are not exported.
 */
export const WARRIOR_RECIPES: RecipeTable = {
  wa_lunge: lunge,
  wa_whirl: whirl,
  wa_banner: banner,
  wa_verdict: verdict,
};
