/*
 * Schedules four skills built around the caster's body: a ram, a shout that pulls, a ground smash
 * and a protective dome. A recipe fixes its moment of impact first, then hangs bursts, decals and
 * sounds on that time or on small offsets from it, and returns it to the caller. The loops turn an
 * index into radius, height and delay, which makes waves spread and the dome grow. Where `lite` is
 * read, it drops decoration but leaves the timing as it is.
 */
import { DECAL, SHAPE } from '../../effects/ids';
import { flatDir, randomIn, UP } from '../../effects/points';
import {
  above,
  headStars,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  smokePreset,
} from '../vocab';
import type { RecipeContext, RecipeTable } from './types';

/** A charge, a bellow, waves of rock and a dome. */

const DOWN = { x: 0, y: -1, z: 0 } as const;

/**
 * Strong gravity brings the shards down again within their short life, while the dust below has a
 * slightly negative value and drifts upwards.
 */
const TA_ROCK_SHARD = particlePreset(SHAPE.SHARD, 0xb0906a, 0x6a5440, {
  life: [0.55, 0.8],
  size: [0.2, 0.34],
  grow: 0.3,
  drag: 0.6,
  gravity: 16,
  spin: [-9, 9],
  additive: 0,
});
const TA_DUST_SMOKE = smokePreset(0xc0a37e, 0x8a7258, {
  life: [0.6, 0.9],
  size: [0.6, 0.9],
  alpha: 0.6,
  gravity: -0.6,
});
const TA_DOME_RING = particlePreset(SHAPE.RING, 0xe8f6ff, 0x4aa8ff, {
  life: [1.8, 2.2],
  size: [0.36, 0.42],
  grow: 0,
  alpha: 0.95,
  alphaEnd: 0.15,
  rotate: false,
});
const TA_TAUNT_SPARK = particlePreset(SHAPE.SPARK, 0xffd0c0, 0xff2a1a, {
  life: [0.3, 0.45],
  size: [0.07, 0.1],
  grow: 0.2,
  drag: 3,
  gravity: -2,
  stretch: 0.05,
});

/** The tank rams the target behind its shield. */
function charge(ctx: RecipeContext): number {
  const { v, P, th, from, target, dir, right, R, voice, lite } = ctx;
  // Dust, trails, slash and main impact meet at this time, and it is also the returned value; the
  // trails use it as their whole duration.
  const hit = 0.16;
  const chest = pointAt(ctx, target, 0.9);
  const run = { t1: hit, radius: 0.3, up: 0.6, sizeMul: 0.8 };
  v.line(P.DUST, from, placeAt(ctx, target, 0, -0.5), scaledCount(ctx, 9), run);
  // Draws the shield front as three streaks. The middle one is wide, coloured and 0.45 high; the
  // outer two are thin, 0.35 to the side and 0.75 high. They stop 0.4 short of the target, where
  // the slash takes over.
  for (const side of [-1, 0, 1]) {
    const h = 0.45 + 0.3 * Math.abs(side);
    v.trail(placeAt(ctx, from, h, 0, 0.35 * side), placeAt(ctx, target, h, -0.4, 0.35 * side), {
      duration: hit,
      length: 0.12,
      intensity: 1.3,
      ...(side ? { width: 0.18 } : { width: 0.4, color: th.edge }),
    });
  }
  // With `right` as its normal the arc stands upright along the direction of the charge.
  v.slash(placeAt(ctx, target, 0.9, -0.3), {
    delay: hit,
    duration: 0.22,
    normal: right,
    toward: dir,
    radius: 1.1,
    arc: 2.6,
    width: 0.6,
    color: th.core,
    intensity: 1.5,
    growth: 0.3,
  });
  v.burst(th.ring, chest, 1, { delay: hit, sizeMul: 1.4 });
  v.burst(th.spark, chest, scaledCount(ctx, 18), { delay: hit, dir, spread: 0.6, speed: [6, 11], up: 1 });
  P.impact(v, chest, lite ? null : target, th, { delay: hit, size: 1.1, dir });
  // The first point is left out because the main target has just had the large impact. The others
  // follow 0.04 seconds later and are thrown outwards, away from the target.
  for (const point of hitPoints(ctx).slice(1)) {
    P.impact(v, point, null, th, { delay: 0.2, size: 0.55, dir: flatDir(target, point) });
  }
  v.burst(th.star, above(ctx, chest, 0.7), scaledCount(ctx, 4), { delay: 0.21, speed: [0.5, 1.5] });
  if (!lite) {
    v.decal(DECAL.SHOCKWAVE, target, { delay: hit, r0: 0.3, r1: R, duration: 0.45, color: th.edge, alpha: 0.8 });
    P.dustRing(v, target, { delay: hit, size: 0.9 });
  }
  v.sound(`hiya${voice}`, from, 0, { gain: 0.7 });
  v.sound('atilma', from);
  v.sound('metalCarpma', target, hit);
  v.sound('vurusAgir', target, 0.17, { gain: 0.8 });
  return hit;
}

/** The tank bellows: rings pulse out, and lines pull at whoever hears it. */
function taunt(ctx: RecipeContext): number {
  const { v, th, from, hits, R, voice } = ctx;
  const chest = pointAt(ctx, from, 1);
  v.burst(th.glow, chest, 1, { sizeMul: 1.8 });
  v.burst(th.ring, chest, 1, { delay: 0.04, sizeMul: 1.6 });
  // Later waves reach further but are weaker: they start at 0.12, 0.28 and 0.44, reach 0.75, 0.87
  // and 0.99 times R, and have alpha 0.85, 0.65 and 0.45. The rings at the body shrink in step.
  for (let k = 0; k < 3; k++) {
    const delay = 0.12 + 0.16 * k;
    const wave = { r0: 0.4, r1: R * (0.75 + 0.12 * k), duration: 0.5, color: th.edge, alpha: 0.85 - 0.2 * k };
    v.decal(DECAL.SHOCKWAVE, from, { delay, ...wave });
    v.burst(th.ring, pointAt(ctx, from, 0.5), 1, { delay, sizeMul: 2.4 - 0.3 * k });
  }
  const sparks = { delay: 0.12, flat: true, speed: [6, 11], up: 1 } as const;
  v.burst(th.spark, pointAt(ctx, from, 0.6), scaledCount(ctx, 16), sparks);
  for (const [i, hit] of hits.entries()) {
    const delay = 0.22 + 0.05 * (i % 4);
    const pull = { duration: 0.22, arc: 0.4, length: 0.16, width: 0.22, color: th.edge, intensity: 1.2 };
    // Runs from the struck one to the caster, the reverse of an attack; swapping the ends would
    // turn the pull into a shot.
    v.trail(hit, chest, { delay, ...pull });
    const anger = { delay, dir: UP, spread: 0.7, speed: [2, 4] } as const;
    v.burst(TA_TAUNT_SPARK, above(ctx, hit, 0.8), scaledCount(ctx, 4), anger);
  }
  v.sound('metalCarpma', from, 0, { gain: 0.8 });
  v.sound(`hah${voice}`, from, 0.04);
  v.sound('sokDalgasi', from, 0.12, { gain: 0.7 });
  // Same time as the first wave (k = 0) and the shock sound; keep the three equal.
  return 0.12;
}

/** A smash on the ground that throws up three rings of rock. */
function rockwave(ctx: RecipeContext): number {
  const { v, P, th, from, hits, right, R, voice, lite } = ctx;
  // The slash starts at 0 and lasts 0.18, so the ground breaks just before the swing has ended.
  const hit = 0.14;
  v.slash(placeAt(ctx, from, 0.9, 0.5), {
    duration: 0.18,
    normal: right,
    toward: DOWN,
    radius: 1,
    arc: 2.2,
    width: 0.5,
    color: th.core,
    intensity: 1.3,
    growth: 0.2,
  });
  v.burst(th.glow, placeAt(ctx, from, 0.2, 0.6), 1, { delay: hit, sizeMul: 1.8 });
  for (let ring = 1; ring <= 3; ring++) {
    const delay = hit + 0.1 * (ring - 1);
    // The full show has 6, 8 and 10 rocks from the inner ring to the outer one, since a longer
    // circle needs more to look closed. The lite show has 4 in each.
    const rocks = lite ? 4 : 4 + 2 * ring;
    for (let s = 0; s < rocks; s++) {
      // Even spacing, a small random shift, and one radian of turn per ring, so that the rocks do
      // not line up in spokes.
      const angle = (2 * Math.PI * s) / rocks + randomIn(-0.2, 0.2) + ring;
      // Rings lie at a third, two thirds and the whole of R, so the outermost marks the reach;
      // chance moves a rock between 0.85 and 1.05 of that.
      const spot = ringPoint(ctx, from, angle, ((R * ring) / 3) * randomIn(0.85, 1.05));
      v.burst(TA_ROCK_SHARD, spot, v.n(2), { delay, dir: UP, spread: 0.5, speed: [3.5, 6.5] });
      // Only every second rock smokes, which makes 12 puffs in the full show and 6 in the lite
      // one.
      if (s % 2 === 0) v.burst(TA_DUST_SMOKE, spot, 1, { delay, up: 0.6 });
    }
  }
  v.decal(DECAL.SHOCKWAVE, from, { delay: hit, r0: 0.3, r1: R, duration: 0.45, color: th.edge, alpha: 0.85 });
  if (!lite) {
    const scorch = { r0: 0.35 * R, r1: 0.45 * R, duration: 2, color: 0x4a3420, alpha: 0.6 };
    v.decal(DECAL.SCORCH, from, { delay: hit, ...scorch });
    P.dustRing(v, from, { delay: hit, size: 1.2 });
  }
  headStars(ctx, hits, 0.29);
  v.sound(`hah${voice}`, from, 0, { gain: 0.6 });
  v.sound('vurusAgir', from, hit);
  v.sound('inis', from, hit, { gain: 0.8 });
  v.sound('sokDalgasi', from, 0.19, { gain: 0.7 });
  return hit;
}

/** A dome of rings of light rises over the tank. */
function dome(ctx: RecipeContext): number {
  const { v, P, th, from, hits, R, keep } = ctx;
  const up = 0.15;
  // Keeps the dome between 1.8 and 3 hero units: a reach of 5 gives 3, a reach of 1 gives 1.8. The
  // shock wave below still ends at a multiple of the true R.
  const r = Math.min(Math.max(R, 1.8), 3);
  const circle = { r0: 0.85 * r, r1: r, duration: 2.2, color: th.edge, alpha: 0.75, spin: 1.2 };
  v.decal(DECAL.RUNE, from, circle);
  v.decal(DECAL.SOFT, from, { r0: 0.9 * r, r1: 1.05 * r, duration: 3, color: th.edge, alpha: 0.45, additive: 1 });
  for (let layer = 0; layer < 6; layer++) {
    // Six layers climb from 0 to 75 degrees in steps of 15. With r = 3 the lowest is 3 wide at
    // height 0 and the highest 0.78 wide at height 2.46; the factor 0.85 flattens the dome a
    // little.
    const slope = (layer / 6) * (Math.PI / 2);
    const [wide, high] = [r * Math.cos(slope), 0.85 * r * Math.sin(slope)];
    // The number shrinks with the circle, so gaps stay about even: 16, 15, 14, 11, 8 and 4 before
    // scaling. At least 3 remain, or a scaled-down top layer would no longer read as a circle.
    const rings = Math.max(3, scaledCount(ctx, Math.round(16 * Math.cos(slope))));
    for (let j = 0; j < rings; j++) {
      const spot = ringPoint(ctx, from, (2 * Math.PI * j) / rings + 0.3 * layer, wide, high);
      // Lower layers start first, which makes the dome rise; the tiny second term lets each layer
      // light up around its circle.
      v.burst(TA_DOME_RING, spot, 1, { delay: 0.06 * layer + 0.004 * j });
    }
  }
  const sparks = { delay: up, flat: true, speed: [5, 9], up: 1.5 } as const;
  v.burst(th.spark, pointAt(ctx, from, 0.5), scaledCount(ctx, 20), sparks);
  const wave = { r0: 0.8 * r, r1: 1.3 * R, duration: 0.5, color: th.edge, alpha: 0.85 };
  v.decal(DECAL.SHOCKWAVE, from, { delay: up, ...wave });
  for (const hit of hits) P.impact(v, hit, null, th, { delay: 0.2, size: 0.55, dir: flatDir(from, hit) });
  const motes = { delay: 0.3, radius: 0.8 * r, up: 1.2, speed: [0.1, 0.5], jitter: 1.2 } as const;
  v.burst(th.mote, from, scaledCount(ctx, 14), motes);
  const crown = pointAt(ctx, from, 0.85 * r);
  // Closes the open top at the dome's full height. Its delay of 0.36 is 6 * 0.06, the turn of a
  // seventh layer.
  v.burst(TA_DOME_RING, crown, 1, { delay: 0.36, sizeMul: 2 });
  v.burst(th.glow, crown, 1, { delay: 0.36, sizeMul: 2.2 });
  v.sound('runAktif', from, 0, { gain: 0.8 });
  v.sound('metalCarpma', from, up, { gain: 0.5 });
  v.sound('sokDalgasi', from, up, { gain: 0.7 });
  v.sound('buyuParilti', from, 0.3, { gain: 0.6 });
  keep(2.4);
  return up;
}

/**
 * The function names are themselves the skill ids here, so renaming a function changes its key in
 * the table.
 */
export const TANK_RECIPES: RecipeTable = { charge, taunt, rockwave, dome };
