/*
 * Draws four hauntings: a dash through the target, thrown furniture, a possession and a collapsing
 * house. Each recipe books its trails, particles, decals and sounds in a single pass, timed by
 * delays, and returns when the blow counts as landed. Three use a fixed landing time and fit the
 * rest around it; the thrown furniture takes the earliest arrival reported by its projectiles. In
 * the two long ones the numbers are made to meet, with one stage ending where the next begins, so
 * durations there should be changed in pairs.
 */
import { WHITE } from '../../../core/color';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { UP } from '../../effects/points';
import {
  above,
  hitPoints,
  particlePreset,
  placeAt,
  pointAt,
  ringPoint,
  scaledCount,
  smokePreset,
  spiralBurst,
} from '../vocab';
import { arcPoint } from './paths';
import type { Recipe, RecipeTable } from './types';

/** What goes through walls, throws the furniture, slips into bodies and brings its house along. */

const { GLOW, SHARD, SKULL, STAR } = SHAPE;

/**
 * Negative gravity lets the stuff float upward, as with the mist and the skulls; shards and
 * splinters have a positive one and fall.
 */
const GH_ECTO = particlePreset(GLOW, 0xf0fffc, 0x5fe0c8, {
  life: [0.5, 0.9],
  size: [0.16, 0.26],
  grow: 0.4,
  alpha: 0.8,
  drag: 1.2,
  gravity: -1.6,
});
const GH_MIST = smokePreset(0xeafff8, 0xa8d8d0, {
  life: [0.6, 0.9],
  size: [0.45, 0.65],
  alpha: 0.45,
  gravity: -0.6,
});
const GH_SHARDS = particlePreset(SHARD, 0xf0ffff, 0x7fd8ff, {
  life: [0.35, 0.55],
  size: [0.08, 0.14],
  grow: 0.5,
  drag: 2,
  gravity: 6,
  spin: [-8, 8],
});
const GH_SPLINTERS = particlePreset(SHARD, 0xb08a5a, 0x5a3a1e, {
  life: [0.45, 0.7],
  size: [0.08, 0.14],
  grow: 0.6,
  drag: 1,
  gravity: 14,
  spin: [-12, 12],
  additive: 0,
});
const GH_STAR = particlePreset(STAR, 0xfff6c8, 0xffc040, {
  life: [0.45, 0.6],
  size: [0.2, 0.26],
  grow: 0.2,
  spin: [-5, 5],
});
const GH_SKULL = particlePreset(SKULL, 0xeafff8, 0x3fd8b0, {
  life: [0.8, 0.9],
  size: [0.55, 0.6],
  grow: 0.3,
  drag: 1,
  gravity: -1.2,
});
const GH_DARK_SMOKE = smokePreset(0x3a2a50, 0x150c20, { life: [0.9, 1.3], size: [0.7, 1], alpha: 0.6 });
const GH_WINDOW_LIGHT = particlePreset(GLOW, 0xfff6a8, 0xb0ff70, {
  life: [0.28, 0.36],
  size: [0.3, 0.36],
  grow: 0.1,
  alpha: 0.9,
});

/** Straight through the target and out behind it. */
const gh_phase: Recipe = (ctx) => {
  const { v, P, th, cls, from, target, dir, lite } = ctx;
  const lands = 0.14;
  const entry = pointAt(ctx, from, 0.9);
  const chest = pointAt(ctx, target, 0.9);
  const exit = placeAt(ctx, target, 0.9, 1.8);
  // Stretches the flight so that the streak passes the chest at exactly 0.14 and keeps its speed
  // beyond. With the chest 4 away and the exit 5.8 away it takes 0.14 * 5.8 / 4, about 0.2. The
  // small floor prevents a division by zero when the ghost stands inside its target.
  const out = (lands * entry.distanceTo(exit)) / Math.max(0.001, entry.distanceTo(chest));

  // A broad faint streak and a narrow bright one share the same path and time, giving a body with
  // a core.
  v.trail(entry, exit, { duration: out, length: 0.3, width: 1.2, color: cls.edge, intensity: 0.55 });
  v.trail(entry, exit, { duration: out, length: 0.2, width: 0.3, color: th.core, intensity: 1.2 });
  v.line(GH_ECTO, entry, exit, scaledCount(ctx, 12), { t0: 0, t1: out, radius: 0.35, speed: [0.2, 0.6] });
  v.burst(GH_MIST, entry, scaledCount(ctx, 6), { speed: [0.5, 1.5], radius: 0.3, up: 0.4 });
  v.burst(th.ring, exit, 1, { sizeMul: 1.2, delay: out });
  P.impact(v, chest, lite ? null : target, th, { size: 0.9, dir, delay: lands });
  v.burst(GH_SHARDS, chest, scaledCount(ctx, 8), { speed: [1, 3], up: 0.5, delay: lands });
  hitPoints(ctx).forEach((hit, i) => {
    // The first point already has the big impact on the chest.
    if (i) P.impact(v, hit, null, th, { size: 0.55, delay: lands + 0.03 * i });
  });

  v.sound('golgeGecis', from);
  v.sound('buyuIsabet', target, lands, { gain: 0.8 });
  return lands;
};

/** Barrels and knives rise around the ghost and fly at the foes. */
const gh_polter: Recipe = (ctx) => {
  const { v, P, th, cls, from, dir, voice, lite } = ctx;
  const facing = Math.atan2(dir.z, dir.x);
  // One object is thrown for each point, so this also caps the furniture at five.
  const points = hitPoints(ctx).slice(0, 5);
  v.decal(DECAL.SHOCKWAVE, from, { r0: 0.3, r1: 1.6, duration: 0.5, color: cls.edge, alpha: 0.5 });
  // Returned as it is when there is no point to throw at, and also the latest value this recipe
  // can give back.
  let first = 1;
  points.forEach((hit, k) => {
    // The half step keeps the objects out of the line straight ahead. Two of them rise a quarter
    // turn to either side of the ghost; a single one rises behind its back.
    const angle = facing + ((k + 0.5) / points.length) * TAU;
    const floor = ringPoint(ctx, from, angle, 1.1, 0.1);
    const air = ringPoint(ctx, from, angle, 1.1, 1.7 + 0.3 * (k % 2));
    const heavy = k % 2 === 0;
    const kind = heavy ? 'keg' : 'dagger';
    const look = { tint: 0x8a6040, emissive: 0.35, scale: heavy ? 0.9 : 1.4 };
    // Later objects take longer to rise, 0.26 for the first and 0.5 for the fifth, and so are
    // thrown one after the other.
    const rises = 0.26 + 0.06 * k;
    // Rise and throw are two projectiles of the same kind. The second starts where and when the
    // first ends, and both share the look; a different tint or scale would show as a jump in the
    // air.
    v.shoot(kind, floor, air, { ...look, duration: rises, pitchSpin: 2, rollSpin: 3 });
    if (!lite) v.burst(P.DUST, floor, scaledCount(ctx, 2), { up: 0.4, speed: [0.5, 1.2] });
    v.burst(cls.mote, air, scaledCount(ctx, 2), { radius: 0.2, delay: rises - 0.12 });

    const trails = [{ width: 0.18, length: 0.12, color: cls.edge, intensity: 0.9 }];
    const flight = { speed: 24, arc: 0.6, pitchSpin: heavy ? 9 : 16, trails, delay: rises };
    // Thrown at a set speed, so the arrival depends on the distance. Impact, splinters, star and
    // sound all hang on the time returned.
    const lands = v.shoot(kind, air, hit, { ...look, ...flight });
    P.impact(v, hit, null, th, { size: 0.6, delay: lands });
    v.burst(GH_SPLINTERS, hit, scaledCount(ctx, 4), { speed: [2, 5], up: 2, delay: lands });
    v.burst(GH_STAR, above(ctx, hit, 0.6), 1, { speed: [0.2, 0.5], delay: lands + 0.05 });
    v.sound('vurusOrta', hit, lands, { gain: 0.55 });
    first = Math.min(first, lands);
  });
  v.sound(`ooh${voice}`, from, 0, { gain: 0.7 });
  v.sound('savurma', from, 0.26, { gain: 0.6 });
  return first;
};

/**
 * The moment of the bang. The motes whirling inside the target start at 0.39 and run for 1.05,
 * which ends exactly here; change one and the other must follow.
 */
const POSSESSION_ENDS = 1.44;

/** Into the target, round and round inside it, and out with a bang. */
const gh_possess: Recipe = (ctx) => {
  const { v, P, th, U, R, from, target, hits, lite, keep } = ctx;
  const lands = 0.34;
  const start = pointAt(ctx, from, 1.1);
  const chest = pointAt(ctx, target, 0.9);
  const leap = { duration: lands, arc: 1.4 };
  v.trail(start, chest, { ...leap, length: 0.22, width: 0.7, color: th.edge, intensity: 1.1 });
  v.trail(start, chest, { ...leap, length: 0.16, width: 0.22, intensity: 1.2 });
  const motes = scaledCount(ctx, 9);
  // Both ends are included, so one mote more than the count is laid. The count must not be 0, or
  // the fraction below is no number.
  for (let e = 0; e <= motes; e++) {
    const f = e / motes;
    // The arc is multiplied by U here, while the trail above takes the bare 1.4, so that both
    // describe the same curve. Delays grow with f, and the motes appear in the wake of the leap.
    v.burst(th.mote, arcPoint(start, chest, 1.4 * U, f), 1, { speed: [0.2, 0.6], delay: lands * f });
  }

  v.burst(GH_SKULL, pointAt(ctx, target, 1.5), 1, { sizeMul: 1.3, delay: lands });
  v.burst(th.ring, chest, 1, { sizeMul: 1.3, delay: lands });
  P.impact(v, chest, null, th, { size: 0.8, delay: lands });
  // Runs from 0.34 to 1.74 and so stays under the target through the bang.
  const whirl = { r0: 1, r1: 1.3, duration: 1.4, color: th.edge, alpha: 0.8, spin: 3, delay: lands };
  v.decal(DECAL.VORTEX, target, whirl);
  const inside = { n: 1, r: 0.75, h: 0.9, dur: 1.05, spin: 1.4, step: lite ? 0.09 : 0.06, sizeMul: 1.3 };
  spiralBurst(ctx, th.mote, target, { ...inside, delay: lands + 0.05 });

  const delay = POSSESSION_ENDS;
  v.burst(th.glow, chest, 1, { sizeMul: 3, delay });
  v.burst(th.spark, chest, scaledCount(ctx, 18), { speed: [5, 11], up: 2, delay });
  v.burst(GH_SKULL, pointAt(ctx, target, 1.4), 1, { sizeMul: 1.8, delay });
  v.decal(DECAL.SHOCKWAVE, target, { r0: 0.3, r1: 1.1 * R, duration: 0.5, color: th.edge, alpha: 0.9, delay });
  const second = { r0: 0.3, r1: 0.7 * R, duration: 0.4, color: WHITE, alpha: 0.5, delay: delay + 0.06 };
  if (!lite) v.decal(DECAL.SHOCKWAVE, target, second);
  hits.forEach((hit, i) => {
    // Foes are struck one after another at 0.03 steps, without a limit: the eleventh follows 0.3
    // after the first.
    v.burst(th.glow, hit, 1, { sizeMul: 0.8, delay: delay + 0.03 * i });
    v.burst(th.spark, hit, scaledCount(ctx, 4), { speed: [3, 6], up: 1.5, delay: delay + 0.03 * i });
  });

  keep(delay + 1);
  v.sound('golgeGecis', from);
  v.sound('buyuIsabet', target, lands, { gain: 0.6 });
  v.sound('olumSarj', target, lands + 0.05, { gain: 0.7 });
  v.sound('patlama', target, delay, { gain: 0.8 });
  // The blow counts when the ghost enters, at 0.34, and not at the bang, which comes 1.1 later.
  return lands;
};

const WALLS = 8;
/**
 * The house stands until this moment; wall lengths, collapse, blast and the returned time are
 * taken from it.
 */
const MANOR_FALLS = 0.55;

/** A house of light stands up around the target and falls in on it. */
const gh_manor: Recipe = (ctx) => {
  const { v, P, th, R, from, target, hits, voice, lite, keep } = ctx;
  // Follows R up to a limit: R = 3 gives 2.4, and from R = 4 on it stays at 3.2, so the walls do
  // not drift too far apart for one house.
  const size = Math.min(0.8 * R, 3.2);
  const chest = pointAt(ctx, target, 0.8);
  const roof = pointAt(ctx, target, 5.4);
  const lands = MANOR_FALLS;
  const cellar = { r0: 0.8 * size, r1: 0.95 * size, duration: 0.75, color: th.edge, alpha: 0.7, spin: 1.5 };
  v.decal(DECAL.VORTEX, target, cellar);
  for (let k = 0; k < WALLS; k++) {
    const angle = (TAU * k) / WALLS + 0.2;
    // The walls go up one by one around the ring, the last of the eight starting at 0.14.
    const delay = 0.02 * k;
    const top = ringPoint(ctx, target, angle, size, 3.2);
    const foot = ringPoint(ctx, target, angle, size);
    const pillar = { width: 1.3, color: th.edge, intensity: 0.65 };
    // The ribbon's length is the time left until the fall, so walls that start later get a shorter
    // one: 0.55 for the first, 0.41 for the last. It has to stay above zero if walls are added or
    // the fall comes sooner.
    v.trail(foot, top, { ...pillar, delay, duration: 0.2, length: lands - delay });
    // Ribbons narrow toward their tail: a second one, downward, fills the foot.
    v.trail(top, foot, { ...pillar, delay: delay + 0.18, duration: 0.04, length: lands - delay - 0.2 });
    const falls = { delay: lands, duration: 0.16, length: 0.12, width: 0.6, color: th.core, intensity: 1.2 };
    // At the fall a bright streak runs from the top of the wall inward, to a quarter of the radius
    // and nearly to the ground.
    v.trail(top, ringPoint(ctx, target, angle, 0.25 * size, 0.3), falls);
    // Roof beams and windows belong to the even walls, which makes four of each.
    if (k % 2) continue;
    // Start and length add up to the fall: a beam begins at 0.2 + delay and gets 0.35 - delay,
    // together 0.55. The 0.35 is a plain number and does not follow MANOR_FALLS.
    const beam = { duration: 0.18, length: 0.35 - delay, width: 0.25, color: th.core, intensity: 0.9 };
    v.trail(top, roof, { ...beam, delay: 0.2 + delay });
    // Pillars stand about 0.79 apart, so 0.4 sets the window midway between two of them.
    const window = ringPoint(ctx, target, angle + 0.4, size, 1.6);
    v.burst(GH_WINDOW_LIGHT, window, 1, { delay: 0.22 });
    // The first light dies between 0.50 and 0.58; this second, smaller one overlaps it, so the
    // window flickers and is still lit when the house comes down.
    v.burst(GH_WINDOW_LIGHT, window, 1, { sizeMul: 0.8, delay: 0.4 });
  }
  v.burst(th.glow, roof, 1, { sizeMul: 1.5, delay: 0.35 });
  const around = { flat: true, radius: size, shell: true, speed: [0.3, 0.8], up: 0.3 } as const;
  v.burst(GH_DARK_SMOKE, chest, scaledCount(ctx, 12), around);
  // The motes set off at 0.08 and need 0.45, so they meet in the middle at 0.53, right before the
  // blast.
  v.converge(th.inflow, chest, scaledCount(ctx, 18), { radius: size, time: 0.45, flat: true, delay: 0.08 });

  const delay = lands;
  v.burst(th.glow, chest, 1, { sizeMul: 3.2, delay });
  const rubble = { dir: UP, spread: 1.2, speed: [4, 9], radius: 0.5 * size, delay } as const;
  v.burst(P.DEBRIS, target, scaledCount(ctx, 18), rubble);
  v.burst(GH_DARK_SMOKE, chest, scaledCount(ctx, 8), { flat: true, speed: [3, 6], delay });
  v.decal(DECAL.SHOCKWAVE, target, { r0: 0.4, r1: 1.15 * R, duration: 0.55, color: th.edge, alpha: 0.95, delay });
  const second = { r0: 0.4, r1: 0.7 * R, duration: 0.45, color: WHITE, alpha: 0.5, delay: delay + 0.08 };
  v.decal(DECAL.SHOCKWAVE, target, second);
  const burnt = { r0: 0.6 * size, r1: 0.75 * size, duration: 2.2, color: th.edge, alpha: 0.75, delay };
  if (!lite) v.decal(DECAL.SCORCH, target, burnt);
  P.dustRing(v, target, { size: 1.8, delay });
  hits.forEach((hit, i) => {
    // The stagger repeats after four foes and so never exceeds 0.09, however large the crowd.
    const struck = delay + 0.03 * (i % 4);
    v.burst(th.glow, hit, 1, { sizeMul: 0.9, delay: struck });
    v.burst(th.spark, hit, scaledCount(ctx, 4), { speed: [3, 7], up: 2, delay: struck });
  });

  // Lasts as long as the scorch mark, which stays for 2.2 after the fall.
  keep(lands + 2.2);
  v.sound(`ooh${voice}`, from, 0, { gain: 0.6 });
  v.sound('olumCani', target, 0.05, { gain: 0.7 });
  v.sound('gokGurultusu', target, 0.15, { gain: 0.5 });
  v.sound('sokDalgasi', target, lands);
  v.sound('vurusAgir', target, lands);
  return lands;
};

/**
 * The constant names double as keys, so a renamed recipe would be listed under a new key.
 */
export const GHOST_RECIPES: RecipeTable = { gh_phase, gh_polter, gh_possess, gh_manor };
