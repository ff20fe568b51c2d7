/*
 * Stages a spirit wolf, a totem, a storm and a drum by queuing effects and sounds on `v`, timed in
 * seconds from the cast. Each recipe chooses one leading moment, such as the closing of the jaws
 * or the first bolt, derives its other delays from it and returns it. Totem and drum draw ally
 * effects as far as `allyReach` says, while the wolf and the storm centre on the target. The
 * presets and the two direction vectors outlive a cast and must not be changed by a recipe.
 */
import { Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn, UP } from '../../effects/points';
import {
  above,
  allyReach,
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

/** A wolf's spirit, a totem, a storm and a drum. */

const { GLOW, SPARK } = SHAPE;
const DOWN: Readonly<Vector3> = new Vector3(0, -1, 0);

const SH_WOOD = 0x5a3a1e;
const SH_SPIRIT_PUFF = particlePreset(GLOW, 0xe6f6ff, 0x5aa8e0, {
  life: [0.5, 0.8],
  size: [0.25, 0.35],
  alpha: 0.7,
  drag: 2,
  gravity: -0.8,
});
const SH_HOP_FLASH = particlePreset(GLOW, 0xffffff, 0x7ac0ff, {
  life: [0.5, 0.6],
  size: [0.4, 0.45],
  grow: 0.3,
  alpha: 0.85,
});
const SH_TOTEM_EYES = particlePreset(GLOW, 0xf0ffd0, 0x7ae050, { life: [2, 2.2], size: [0.12, 0.14], grow: 0.2 });
const SH_TOTEM_GLOW = particlePreset(GLOW, 0xeaffd0, 0x5ac040, {
  life: [2.2, 2.4],
  size: [0.55, 0.65],
  grow: 0.3,
  alpha: 0.9,
});
const SH_TOTEM_MOTES = particlePreset(GLOW, 0xd8ffb0, 0x4aa040, {
  life: [1, 1.6],
  size: [0.12, 0.18],
  grow: 0.3,
  drag: 1.2,
  gravity: -1.4,
});
const SH_STORM_CLOUD = smokePreset(0x4a5468, 0x262c3a, {
  life: [1.8, 2.2],
  size: [1.3, 1.7],
  grow: 1.3,
  alpha: 0.85,
  drag: 4,
  gravity: 0,
});
const SH_CLOUD_FLASH = particlePreset(GLOW, 0xeaf4ff, 0x6d9cff, {
  life: [0.12, 0.16],
  size: [1.6, 2],
  grow: 0.4,
  alpha: 0.9,
});
const SH_RAIN = particlePreset(SPARK, 0xd8ecff, 0x7a9ce0, {
  life: [0.4, 0.55],
  size: [0.035, 0.05],
  grow: 0.2,
  alpha: 0.75,
  gravity: 4,
  stretch: 0.05,
});
/**
 * Cloned because `multiplyScalar` would otherwise stretch DOWN itself, which the lower jaw also
 * uses. At 13 a second for 0.4 to 0.55 s, a drop covers about 5 to 7, close to the 6.9 from which
 * the storm lets it fall.
 */
const SH_RAIN_VEL = DOWN.clone().multiplyScalar(13);
const SH_DRUM_MOTES = particlePreset(GLOW, 0xc8fff0, 0x3aa0ff, {
  life: [1, 1.5],
  size: [0.13, 0.2],
  grow: 0.3,
  alpha: 0.9,
  drag: 1.4,
  gravity: -2,
});

/** A wolf of light bounds to the target and closes its jaws. */
const sh_spirit: Recipe = (ctx) => {
  const { v, th, R, from, target, dir, lite } = ctx;
  const delay = 0.3;
  // Fewer hops when lite, but each then takes longer: three of 0.1 s or two of 0.15 s, so the wolf
  // arrives at 0.3 s either way.
  const hops = lite ? 2 : 3;
  const start = placeAt(ctx, from, 0.45, 0.4);
  const throat = pointAt(ctx, target, 1);
  v.burst(SH_SPIRIT_PUFF, start, scaledCount(ctx, 6), { radius: 0.3, up: 0.5, speed: [0.2, 0.6] });
  v.line(th.mote, start, throat, scaledCount(ctx, 8), { t0: 0, t1: delay, radius: 0.25, sizeMul: 0.8 });
  let paw = start;
  for (let r = 1; r <= hops; r++) {
    // The hops between land on a straight low line to the target; only the last one rises to the
    // throat.
    const next = r === hops ? throat : arcPoint(start, pointAt(ctx, target, 0.45), 0, r / hops);
    const duration = delay / hops;
    const hop = { delay: (r - 1) * duration, duration, arc: 0.6 };
    v.trail(paw, next, { ...hop, length: 0.25, width: 0.7, color: th.edge, intensity: 1.1 });
    v.trail(paw, next, { ...hop, length: 0.18, width: 0.22, intensity: 1.5 });
    // Marks where the paws touch down; the last hop has none, as the bite follows there.
    if (r < hops) v.burst(SH_HOP_FLASH, pointAt(ctx, next, 0.05), 1, { delay: r * duration });
    // The next hop begins where this one ended, without which the trail would break up.
    paw = next;
  }
  // Both jaws share the plane of the dash and of up. Opposite signs of the arc make them sweep
  // against each other, and starting at 0.26 s they are already moving when the glow of the bite
  // comes at 0.3 s.
  const jaw = { axisX: dir, axisY: UP, radius: 0.9, width: 0.45, duration: 0.2, growth: -0.6, intensity: 1.5 };
  v.slash(throat, { ...jaw, arc: 2.1, toward: UP, color: th.core, delay: 0.26 });
  v.slash(throat, { ...jaw, arc: -2.1, toward: DOWN, color: th.core, delay: 0.26 });
  v.burst(th.glow, throat, 1, { sizeMul: 1.2, delay });
  v.burst(th.spark, throat, scaledCount(ctx, 14), { dir, spread: 0.9, speed: [4, 8], up: 1, delay });
  // Leaves out the first point, since the target has had its bite, and lets the sparks jump to
  // three more at most.
  for (const [j, hit] of hitPoints(ctx).slice(1, 4).entries()) {
    const struck = delay + 0.04 * (j + 1);
    v.burst(th.glow, hit, 1, { sizeMul: 0.7, delay: struck });
    v.burst(th.spark, hit, scaledCount(ctx, 3), { speed: [2, 5], up: 1, delay: struck });
  }
  const wave = { r0: 0.3, r1: R, duration: 0.4, color: th.edge, alpha: 0.6, delay };
  if (!lite) v.decal(DECAL.SHOCKWAVE, target, wave);

  v.sound('yaratikSaldiri', from, 0, { gain: 0.6 });
  v.sound('kilicVurus', target, delay, { gain: 0.8 });
  return delay;
};

const POLE_HEIGHT = 2.7;
const POLE_RISES = 0.3;

/** A carved pole with wings and three pairs of eyes; it pulses as far as it protects. */
const sh_totem: Recipe = (ctx) => {
  const { v, P, th, from, keep } = ctx;
  const reach = allyReach(ctx, 8);
  const delay = POLE_RISES;
  // Set to one side of the shaman, so that the pole doesn't hide the figure.
  const foot = placeAt(ctx, from, 0, -0.2, 0.85);
  const top = pointAt(ctx, foot, POLE_HEIGHT);
  const crown = pointAt(ctx, foot, POLE_HEIGHT + 0.15);

  const wood = { length: 2.3, width: 0.45, color: SH_WOOD, additive: 0 };
  v.trail(foot, top, { ...wood, duration: delay });
  // A ribbon narrows toward its tail; the second one runs down and fills the foot.
  v.trail(top, foot, { ...wood, duration: 0.04, delay: delay - 0.02 });
  v.trail(foot, top, { duration: delay, length: 2.2, width: 0.14, color: th.edge, intensity: 1.4 });
  // The wings and eyes spread along the screen, so they are seen from the front whichever way the
  // shaman faces.
  const across = screenSide(ctx);
  for (const side of [-1, 1]) {
    // With side -1 or 1 the same call gives the mirrored point, so a wing or an eye is described
    // just once.
    const beside = (far: number, h: number) => offsetPoint(ctx, foot, side * far * across.x, side * far * across.z, h);
    const wing = beside(0.8, 3.05);
    v.trail(top, wing, { delay, duration: 0.12, length: 2, width: 0.3, color: th.edge, intensity: 1.2 });
    for (const h of [0.9, 1.6, 2.3]) {
      // The eyes open as the growing pole passes them: at height 0.9 of 2.7 that is 0.1 s, at 2.3
      // about 0.26 s.
      v.burst(SH_TOTEM_EYES, beside(0.11, h), 1, { delay: (delay * h) / POLE_HEIGHT });
    }
  }
  v.burst(SH_TOTEM_GLOW, crown, 1, { delay });
  // Pulses leave at 0.3, 1 and 1.7 s, with alpha falling from 0.5 to 0.38 and 0.26. The last wave
  // ends at 2.5 s, still within the 2.8 s asked for below.
  for (const j of [0, 1, 2]) {
    const pulse = delay + 0.7 * j;
    v.burst(th.ring, crown, 1, { sizeMul: 1.3, delay: pulse });
    const wave = { r0: 0.5, r1: reach, duration: 0.8, color: th.edge, alpha: 0.5 - 0.12 * j, delay: pulse };
    v.decal(DECAL.SHOCKWAVE, from, wave);
  }
  v.decal(DECAL.RUNE, foot, { r0: 1.1, r1: 1.3, duration: 2.5, color: th.edge, alpha: 0.65, spin: 0.7 });
  P.dustRing(v, foot, { size: 0.7, delay: 0.09 });
  v.burst(P.DEBRIS, foot, scaledCount(ctx, 6), { dir: UP, spread: 0.8, speed: [3, 6] });
  const rim = { radius: 0.9 * reach, flat: true, shell: true, up: 1.2, speed: [0.1, 0.3], jitter: 0.8 } as const;
  v.burst(th.mote, pointAt(ctx, from, 0.2), scaledCount(ctx, 16), { ...rim, delay: 0.4 });
  const rising = { radius: 0.35, up: 1.2, speed: [0.2, 0.5], jitter: 1.5, delay } as const;
  v.burst(SH_TOTEM_MOTES, pointAt(ctx, foot, 0.3), scaledCount(ctx, 10), rising);

  keep(2.8);
  v.sound('vurusOrta', foot, 0.09, { gain: 0.7 });
  v.sound('runAktif', foot, delay, { gain: 0.6 });
  return delay;
};

/** Seconds between the first bolt and each. */
const BOLTS = [0, 0.14, 0.3, 0.47] as const;

/** A cloud over the target, rain, and four bolts. */
const sh_storm: Recipe = (ctx) => {
  const { v, th, R, from, target, hits, voice, keep } = ctx;
  const first = 0.18;
  const cloud = { radius: Math.max(1.2, 0.9 * R), flat: true, speed: [0.2, 0.6] } as const;
  v.burst(SH_STORM_CLOUD, pointAt(ctx, target, 7.5), scaledCount(ctx, 12), cloud);
  const rain = { radius: R, flat: true, speed: [0.2, 0.6], vel: SH_RAIN_VEL, jitter: 0.7, delay: 0.1 } as const;
  v.burst(SH_RAIN, pointAt(ctx, target, 6.9), scaledCount(ctx, 24), rain);

  // Three at most, one for each bolt after the first.
  const others = hitPoints(ctx).slice(1, BOLTS.length);
  BOLTS.forEach((after, k) => {
    const delay = first + after;
    // Bolt 0 belongs to the target, bolt k to the foe before it in `others`. With too few foes
    // this is undefined and the bolt takes a random spot, so four bolts fall even when nobody is
    // hit.
    const struck = k ? others[k - 1] : target;
    // A function, so that a random spot is drawn only when a bolt has no foe.
    const anywhere = () => ringPoint(ctx, target, randomIn(0, TAU), randomIn(0.3, 0.8 * R));
    const ground = struck ? pointAt(ctx, struck, 0) : anywhere();
    // The upper end is shifted by up to 0.8 each way, so the bolts slant a little and don't come
    // down as plumb lines.
    const cloudy = offsetPoint(ctx, pointAt(ctx, ground, 7.1), randomIn(-0.8, 0.8), randomIn(-0.8, 0.8));
    v.bolt(cloudy, pointAt(ctx, ground, 0.05), { width: k ? 0.35 : 0.5, amp: 0.55, color: 0xbfe0ff, delay });
    v.burst(SH_CLOUD_FLASH, cloudy, 1, { delay });
    v.burst(th.glow, pointAt(ctx, ground, 0.4), 1, { sizeMul: k ? 1 : 1.6, delay });
    v.burst(th.spark, pointAt(ctx, ground, 0.3), scaledCount(ctx, 7), { speed: [3, 7], up: 2, delay });
    const wave = { r0: 0.2, r1: k ? 1 : 1.6, duration: 0.3, color: th.edge, alpha: 0.8, delay };
    v.decal(DECAL.SHOCKWAVE, ground, wave);
    v.sound('simsek', ground, delay, { gain: k ? 0.5 : 0.8 });
  });
  // The wave and the burnt ground belong to the first bolt and start with it at 0.18 s.
  const wave = { r0: 0.4, r1: 1.2 * R, duration: 0.5, color: th.edge, alpha: 0.9, delay: first };
  v.decal(DECAL.SHOCKWAVE, target, wave);
  const burnt = { r0: 0.4 * R, r1: 0.55 * R, duration: 2, color: 0x1c2236, alpha: 0.6, delay: first };
  v.decal(DECAL.SCORCH, target, burnt);
  for (const hit of hits.slice(0, 6)) {
    const dazed = { speed: [0.3, 0.9], delay: first + 0.1 } as const;
    v.burst(th.star, above(ctx, hit, 0.6), scaledCount(ctx, 1), dazed);
  }

  keep(2.3);
  v.sound(`hah${voice}`, from, 0, { gain: 0.5 });
  v.sound('gokGurultusu', target, 0.35, { gain: 0.7 });
  return first;
};

/** Three beats through the ground, the last one the strongest. */
const sh_drum: Recipe = (ctx) => {
  const { v, P, th, R, from, hits, voice, keep } = ctx;
  const first = 0.15;
  v.decal(DECAL.RUNE, from, { r0: 0.8 * R, r1: 0.95 * R, duration: 1.6, color: th.edge, alpha: 0.7, spin: 1.4 });
  for (const beat of [0, 1, 2]) {
    // The beats fall at 0.15, 0.4 and 0.65 s.
    const delay = first + 0.25 * beat;
    const strong = beat === 2;
    const wave = { r0: 0.4, r1: (strong ? 1.35 : 1.1) * R, duration: 0.5, alpha: 0.85, delay };
    v.decal(DECAL.SHOCKWAVE, from, { ...wave, color: strong ? 0xffe0b0 : th.edge });
    // The growth is chosen so that the ring ends at R: for R = 3 it is 4, and 0.6 times 1 + 4
    // makes 3. The arc is just short of a full circle.
    const skin = { radius: 0.6, arc: 1.95 * Math.PI, width: 0.35, duration: 0.3, growth: R / 0.6 - 1 };
    v.slash(pointAt(ctx, from, 0.4), { ...skin, color: th.edge, intensity: 1.2, delay });
    v.burst(th.glow, pointAt(ctx, from, 0.9), 1, { sizeMul: strong ? 1.8 : 1.2, delay });
    P.dustRing(v, from, { size: strong ? 1.1 : 0.8, delay });
    v.sound(strong ? 'vurusAgir' : 'vurusOrta', from, delay, { gain: 0.7 });
  }
  // The time of the third beat, two steps of 0.25 s after the first; it has to move along with the
  // step in the loop.
  const last = first + 0.5;
  v.burst(P.DEBRIS, from, scaledCount(ctx, 10), { dir: UP, spread: 1, speed: [3, 7], delay: last });
  const reach = allyReach(ctx, 9);
  const around = { radius: 0.85 * reach, flat: true, up: 1.5, speed: [0.1, 0.4], jitter: 0.8, delay: 0.4 } as const;
  v.burst(SH_DRUM_MOTES, pointAt(ctx, from, 0.3), scaledCount(ctx, 30), around);
  hits.slice(0, 8).forEach((hit, i) => {
    // Spreads the foes over the beats by their index, 0.03 s after each: the first is hit at 0.18
    // s, the second at 0.43 s, the third at 0.68 s, and the fourth goes with the first again.
    P.impact(v, hit, null, th, { size: 0.6, delay: first + 0.25 * (i % 3) + 0.03 });
  });

  keep(1.75);
  v.sound(`hup${voice}`, from, 0, { gain: 0.6 });
  v.sound('gokGurultusu', from, last, { gain: 0.5 });
  v.sound('sokDalgasi', from, last, { gain: 0.6 });
  return first;
};

/**
 * As the keys are the ids of the skills, a renamed constant would no longer be found under its
 * skill.
 */
export const SHAMAN_RECIPES: RecipeTable = { sh_spirit, sh_totem, sh_storm, sh_drum };
