/*
 * Draws four golden shows around the priest or the target by queuing effects and sounds on `v` in
 * one go, with delays in seconds from the cast. Each recipe fetches the same gold theme, fixes the
 * moment when its light arrives, and times the gathering before it and the waves after it around
 * that moment, which it also returns. Ward and prayer measure themselves by the reach to allies,
 * light and verdict by the radius R of the skill. Only the number and placing of some lights are
 * random.
 */
import { WHITE } from '../../../core/color';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { randomIn } from '../../effects/points';
import type { Theme } from '../../effects/types';
import { above, allyReach, cachedTheme, hitPoints, particlePreset, pointAt, ringPoint, scaledCount } from '../vocab';
import type { Recipe, RecipeContext, RecipeTable } from './types';

/** Light from above, always golden. */

const PR_GOLD = 0xffc23a;
/**
 * Used just for the waves of the prayer, which sets healing apart from the gold of the rest.
 */
const PR_HEAL_GREEN = 0x8ee870;
const { GLOW, SPARK } = SHAPE;

const PR_LIGHT_MOTES = particlePreset(GLOW, 0xfff6d0, 0xffb020, {
  life: [0.8, 1.2],
  size: [0.12, 0.2],
  grow: 0.3,
  drag: 2.5,
  gravity: 1.6,
});
/**
 * The strong drag holds a dot near the spot where it was put, so that the dome keeps its shape
 * while the dots live.
 */
const PR_WARD_DOT = particlePreset(GLOW, 0xfff8e0, 0xffb830, {
  life: [1.3, 1.5],
  size: [0.16, 0.22],
  grow: 0.4,
  alpha: 0.95,
  drag: 9,
});
/**
 * Negative gravity lets these rise, whereas the motes of the pillar have a positive one and sink.
 */
const PR_BLESS_MOTES = particlePreset(GLOW, 0xeaffc8, 0xffc840, {
  life: [1, 1.5],
  size: [0.13, 0.2],
  grow: 0.3,
  alpha: 0.9,
  drag: 1.4,
  gravity: -2,
});
const PR_VERDICT_SPARKS = particlePreset(SPARK, WHITE, 0xffb020, {
  life: [0.35, 0.5],
  size: [0.1, 0.14],
  grow: 0.4,
  drag: 2.2,
  stretch: 0.09,
});
const PR_SUN = particlePreset(GLOW, WHITE, 0xffc030, {
  life: [0.75, 0.8],
  size: [1.5, 1.6],
  grow: 0.6,
  alpha: 0.95,
  drag: 9,
});

/**
 * Takes no notice of the theme in the context, so the priest stays golden whatever colours the
 * caster has.
 */
const priestTheme = (ctx: RecipeContext): Theme => cachedTheme(ctx, 0xfff4c8, PR_GOLD);

/** A pillar of light on the target. */
const pr_light: Recipe = (ctx) => {
  const { v, P, R, from, target, lite } = ctx;
  const gold = priestTheme(ctx);
  // The two beams need this same time to come down, so the flash on the chest begins as they
  // arrive.
  const delay = 0.2;
  const chest = pointAt(ctx, target, 0.8);
  v.decal(DECAL.RUNE, target, { r0: 0.8 * R, r1: R, duration: 1, color: PR_GOLD, alpha: 0.7, spin: 1.2 });
  const sky = pointAt(ctx, target, 12);
  v.trail(sky, target, { duration: delay, length: 0.8, width: 1.4, color: PR_GOLD, intensity: 1.3 });
  // A thin, brighter core inside the wide golden beam; it names no colour and takes the default.
  v.trail(sky, target, { duration: delay, length: 0.6, width: 0.45, intensity: 1.7 });
  const falling = { radius: 0.7, speed: [0.2, 0.6], jitter: 0.4, delay: 0.1 } as const;
  v.burst(PR_LIGHT_MOTES, pointAt(ctx, target, 3.2), scaledCount(ctx, 12), falling);

  v.burst(gold.glow, chest, 1, { sizeMul: 1.8, delay });
  P.impact(v, chest, lite ? null : target, gold, { size: 0.9, delay });
  v.burst(gold.star, pointAt(ctx, target, 1.7), scaledCount(ctx, 3), { speed: [0.5, 1.3], delay: 0.25 });
  // The first point is skipped, as the target already has the full impact. Up to three others
  // flash at 0.24, 0.28 and 0.32 s, and with one point or none the loop does nothing.
  for (const [j, hit] of hitPoints(ctx).slice(1, 4).entries()) {
    const struck = delay + 0.04 * (j + 1);
    v.burst(gold.glow, hit, 1, { sizeMul: 0.8, delay: struck });
    v.burst(gold.spark, hit, scaledCount(ctx, 3), { speed: [2, 5], up: 1, delay: struck });
  }
  const wave = { r0: 0.3, r1: 1.1 * R, duration: 0.45, color: PR_GOLD, alpha: 0.7, delay };
  if (!lite) v.decal(DECAL.SHOCKWAVE, target, wave);
  v.burst(gold.star, pointAt(ctx, from, 1.9), scaledCount(ctx, 2), { speed: [0.3, 0.8], delay: 0.32 });

  v.sound('runAktif', target, 0, { gain: 0.5 });
  v.sound('buyuIsabet', target, delay);
  v.sound('buyuParilti', from, 0.3, { gain: 0.35 });
  return delay;
};

/** Points of light in each ring of the dome, from the ground to the top. */
const DOME_RINGS = [12, 11, 8, 5, 1] as const;

/** A dome of lights over the priest, and a wave as far as it protects. */
const pr_ward: Recipe = (ctx) => {
  const { v, from, keep } = ctx;
  const gold = priestTheme(ctx);
  const reach = allyReach(ctx, 8);
  // The dome grows with the reach but stops at 2.2: a reach of 3 gives 1.8, a reach of 5 would
  // give 3 and is cut. The wave on the ground below shows the real reach.
  const size = Math.min(2.2, 0.6 * reach);
  const delay = 0.3;
  v.decal(DECAL.RUNE, from, { r0: 0.9 * size, r1: 1.05 * size, duration: 2.2, color: PR_GOLD, alpha: 0.7, spin: 0.8 });
  DOME_RINGS.forEach((lights, j) => {
    // The angle above the ground, from 0 for the first ring to a right angle for the last. The 4
    // is the index of the last ring, so it has to follow the length of the list. Ring 2 stands at
    // 45 degrees and has about 0.71 of the full radius and height.
    const steep = ((j / 4) * Math.PI) / 2;
    // The single light on the top is not scaled, so the dome is closed at any level of detail.
    const count = lights === 1 ? 1 : scaledCount(ctx, lights);
    // Each ring starts at its own random angle, so the lights don't line up in columns.
    const a0 = randomIn(0, TAU);
    for (let i = 0; i < count; i++) {
      const angle = a0 + (TAU * i) / count;
      const place = ringPoint(ctx, from, angle, size * Math.cos(steep), size * Math.sin(steep) + 0.05);
      // The rings light up from below at 0.04, 0.105, 0.17, 0.235 and 0.3 s; the last is the
      // moment of the glow and the wave.
      v.burst(PR_WARD_DOT, place, 1, { delay: 0.04 + 0.065 * j });
    }
  });
  for (const r of [0, 1, 2]) {
    // Half a circle is enough for three ribs, because each one runs on to the opposite side.
    const angle = (r * Math.PI) / 3 + randomIn(-0.2, 0.2);
    // The arc is as high as the dome is wide, so the ribs meet at its top.
    const rib = { duration: 0.3, length: 0.5, arc: size, width: 0.14, color: PR_GOLD, intensity: 1.4 };
    const [a, b] = [angle, angle + Math.PI].map((side) => ringPoint(ctx, from, side, size, 0.05));
    // Two angles give two points, so both are there; the check is for the type checker.
    if (a && b) v.trail(a, b, { ...rib, delay: 0.05 + 0.06 * r });
  }

  v.burst(gold.glow, pointAt(ctx, from, size), 1, { sizeMul: 1.5, delay });
  v.burst(gold.star, pointAt(ctx, from, size + 0.3), scaledCount(ctx, 3), { speed: [0.4, 1], delay: 0.35 });
  const foot = { r0: 0.9 * size, r1: 1.15 * size, duration: 0.45, color: WHITE, alpha: 0.6, delay };
  v.decal(DECAL.SHOCKWAVE, from, foot);
  v.decal(DECAL.SHOCKWAVE, from, { r0: 0.5, r1: reach, duration: 0.8, color: PR_GOLD, alpha: 0.5, delay });
  const rim = { radius: 0.9 * reach, flat: true, shell: true, up: 1.2, speed: [0.1, 0.3], jitter: 0.4 } as const;
  v.burst(gold.mote, pointAt(ctx, from, 0.2), scaledCount(ctx, 14), { ...rim, delay: 0.4 });

  keep(2.3);
  v.sound('runAktif', from, 0, { gain: 0.6 });
  v.sound('metalCarpma', from, delay, { gain: 0.35 });
  v.sound('buyuParilti', from, 0.35, { gain: 0.5 });
  return delay;
};

/** Light gathers over the priest and comes down on all friends. */
const pr_prayer: Recipe = (ctx) => {
  const { v, from } = ctx;
  const gold = priestTheme(ctx);
  const reach = allyReach(ctx, 9);
  const delay = 0.45;
  const circle = { r0: 0.75 * reach, r1: 0.85 * reach, duration: 1.9, color: PR_GOLD, alpha: 0.6, spin: 0.6 };
  v.decal(DECAL.RUNE, from, circle);
  // The motes need exactly the delay to reach the priest, so they arrive together with the beam.
  v.converge(gold.inflow, pointAt(ctx, from, 1.3), scaledCount(ctx, 14), { radius: 2, time: delay });
  // The beam starts at 0.33 s and takes 0.12 s, which makes 0.45 s, the delay. Change one and the
  // other two have to follow.
  const [sky, beam] = [pointAt(ctx, from, 11), { delay: 0.33, duration: 0.12 }];
  v.trail(sky, from, { ...beam, length: 0.9, width: 0.8, color: PR_GOLD, intensity: 1.3 });
  v.trail(sky, from, { ...beam, length: 0.7, width: 0.25, intensity: 1.6 });

  const rays = scaledCount(ctx, 6);
  const a0 = randomIn(0, TAU);
  for (let k = 0; k < rays; k++) {
    // An even share of the circle, moved by at most 0.25 radians. Six rays are about 1.05 apart,
    // so neighbours can't change places.
    const angle = a0 + (TAU * k) / rays + randomIn(-0.25, 0.25);
    const place = ringPoint(ctx, from, angle, reach * randomIn(0.55, 0.85));
    // The rays fall one after another: the first starts at 0.5 s, the sixth at 0.8 s and lands at
    // 0.94 s. The value returned is earlier, as it belongs to the beam on the priest.
    const falls = 0.5 + 0.06 * k;
    const ray = { delay: falls, duration: 0.14, length: 0.6, width: 0.22, color: PR_GOLD, intensity: 1.4 };
    v.trail(pointAt(ctx, place, 10), place, ray);
    // The 0.14 is the duration of the ray above; the glow and the green wave would miss the
    // landing if only one of them changed.
    const lands = falls + 0.14;
    v.burst(gold.glow, pointAt(ctx, place, 0.3), 1, { sizeMul: 0.8, delay: lands });
    const heals = { r0: 0.1, r1: 0.8, duration: 0.4, color: PR_HEAL_GREEN, alpha: 0.6, delay: lands };
    v.decal(DECAL.SHOCKWAVE, place, heals);
  }
  const blessing = { radius: 0.85 * reach, flat: true, up: 1.4, speed: [0.1, 0.4], jitter: 0.6, delay } as const;
  v.burst(PR_BLESS_MOTES, pointAt(ctx, from, 0.2), scaledCount(ctx, 26), blessing);
  v.burst(gold.ring, pointAt(ctx, from, 1.9), 1, { sizeMul: 1.2, delay });
  v.burst(gold.star, pointAt(ctx, from, 2), scaledCount(ctx, 3), { speed: [0.4, 1.1], delay: 0.5 });
  v.decal(DECAL.SHOCKWAVE, from, { r0: 0.5, r1: reach, duration: 0.9, color: PR_HEAL_GREEN, alpha: 0.5, delay });

  v.sound('sarj', from, 0, { gain: 0.5 });
  v.sound('runAktif', from, 0.2, { gain: 0.55 });
  v.sound('buyuParilti', from, delay, { gain: 0.6 });
  return delay;
};

/** A sun over the priest whose rays strike all around him. */
const pr_verdict: Recipe = (ctx) => {
  const { v, P, R, from, hits, keep } = ctx;
  const gold = priestTheme(ctx);
  const sun = pointAt(ctx, from, 4.5);
  const delay = 0.4;
  v.decal(DECAL.RUNE, from, { r0: 0.85 * R, r1: R, duration: 1.5, color: PR_GOLD, alpha: 0.75, spin: 1.8 });
  v.converge(gold.inflow, sun, scaledCount(ctx, 20), { radius: 3, time: delay });
  v.burst(PR_SUN, sun, 1, { delay: 0.05 });

  const rays = scaledCount(ctx, 8);
  const a0 = randomIn(0, TAU);
  for (let k = 0; k < rays; k++) {
    // These end at 0.42 s, just after the burst of the sun at 0.4 s. The wide beam below is 0.02 s
    // quicker and arrives exactly with it.
    const ray = { delay: 0.32, duration: 0.1, length: 0.35, width: 0.3, color: PR_GOLD, intensity: 1.5 };
    // The ends stay just inside R, so the strikes don't promise more range than the rune shows.
    v.trail(sun, ringPoint(ctx, from, a0 + (TAU * k) / rays, 0.95 * R, 0.05), ray);
  }
  v.trail(sun, from, { delay: 0.32, duration: 0.08, length: 0.5, width: 1.1, intensity: 1.3 });

  v.burst(gold.glow, sun, 1, { sizeMul: 3, delay });
  v.burst(gold.star, sun, scaledCount(ctx, 4), { speed: [1, 2.5], delay });
  v.burst(PR_VERDICT_SPARKS, pointAt(ctx, from, 0.5), scaledCount(ctx, 28), { flat: true, speed: [10, 16], delay });
  const shine = { r0: 0.6 * R, r1: 0.9 * R, duration: 1.2, color: PR_GOLD, alpha: 0.45, additive: 1, delay };
  v.decal(DECAL.SOFT, from, shine);
  v.decal(DECAL.SHOCKWAVE, from, { r0: 0.4, r1: 1.35 * R, duration: 0.6, color: PR_GOLD, alpha: 0.95, delay });
  // A smaller white echo, 0.08 s behind the golden wave; it is over at 0.93 s, before the golden
  // one ends at 1 s.
  const second = { r0: 0.4, r1: 0.9 * R, duration: 0.45, color: WHITE, alpha: 0.6, delay: 0.48 };
  v.decal(DECAL.SHOCKWAVE, from, second);
  // At most eight foes get an impact, from 0.44 to 0.58 s, which bounds the cost in a crowd. None
  // get a ground point, as the waves already cover the floor.
  hits.slice(0, 8).forEach((hit, i) => {
    P.impact(v, hit, null, gold, { size: 0.6, delay: 0.44 + 0.02 * i });
    v.burst(gold.star, above(ctx, hit, 0.6), scaledCount(ctx, 2), { speed: [0.3, 1], delay: 0.5 });
  });

  keep(1.9);
  v.sound('sarj', from, 0, { gain: 0.6 });
  v.sound('runAktif', from, 0.05, { gain: 0.5 });
  v.sound('patlama', from, delay, { gain: 0.7 });
  v.sound('sokDalgasi', from, 0.43, { gain: 0.8 });
  return delay;
};

/**
 * The keys have to equal the ids of the skills, for that is how a recipe is looked up.
 */
export const PRIEST_RECIPES: RecipeTable = { pr_light, pr_ward, pr_prayer, pr_verdict };
