/*
 * Plays four songs as light and sound. Particle looks are built once, when the module loads, and
 * shared by all casts; a recipe only reads them and queues bursts, trails, decals and sounds with
 * delays in seconds from the start of the cast. Each recipe returns the moment its main effect
 * begins, such as the first note landing or the third drumbeat. The two songs that reach for
 * allies take their width from `allyReach`, while foes are drawn from the hits, of which only the
 * first few are used.
 */
import { WHITE } from '../../../core/color';
import { TAU } from '../../../core/math';
import { DECAL, SHAPE } from '../../effects/ids';
import { flatDir, UP } from '../../effects/points';
import {
  above,
  allyReach,
  cachedTheme,
  castOrigin,
  hitPoints,
  offsetPoint,
  particlePreset,
  pointAt,
  scaledCount,
  screenSide,
  spiralBurst,
} from '../vocab';
import { arcPoint } from './paths';
import type { Recipe, RecipeTable } from './types';

/** Four songs, each in a colour of its own. */

const { DOT, GLOW, RING, STAR } = SHAPE;

/**
 * The order counts: the first foe gets the first colour. The tune serves at most four foes, one
 * for each entry, so a fifth colour would need a larger slice there.
 */
const BA_NOTE_COLORS = [0x7ad0ff, 0xff7ad0, 0xffe060, 0x7affa8] as const;
const BA_MARCH = 0xff9a28;
const BA_LULLABY = 0x9a80ff;
const BA_SAGA = 0xffc030;

/**
 * Three looks for each colour: dots and stars take turns along the stream, and the ring marks the
 * landing.
 */
const BA_NOTES = BA_NOTE_COLORS.map((color) => ({
  color,
  dot: particlePreset(DOT, color, color, {
    life: [0.35, 0.45],
    size: [0.2, 0.24],
    grow: 0.4,
    drag: 2,
    gravity: -0.6,
  }),
  star: particlePreset(STAR, WHITE, color, { life: [0.3, 0.4], size: [0.26, 0.3], grow: 0.2, spin: [-4, 4] }),
  ring: particlePreset(RING, WHITE, color, { life: [0.25, 0.3], size: 0.35, grow: 4, alpha: 0.9, rotate: false }),
}));
const BA_MARCH_EMBERS = particlePreset(DOT, 0xffe0a0, 0xff8a20, {
  life: [0.8, 1.2],
  size: [0.18, 0.24],
  grow: 0.3,
  drag: 1.5,
  gravity: -1.6,
});
const BA_MARCH_FLARE = particlePreset(GLOW, 0xffe0b0, 0xff5020, {
  life: [0.5, 0.6],
  size: [1, 1.2],
  grow: 0.8,
  alpha: 0.9,
});
const BA_MARCH_MOTES = particlePreset(GLOW, 0xffc080, 0xe03018, {
  life: [0.7, 1.1],
  size: [0.12, 0.2],
  grow: 0.2,
  drag: 1.2,
  gravity: -2.4,
});
const BA_DREAM_DOTS = particlePreset(DOT, 0xe8e0ff, 0x9a80ff, {
  life: [1, 1.4],
  size: [0.18, 0.22],
  grow: 0.3,
  drag: 0.8,
  gravity: -0.3,
});
const BA_SLEEP_MOTES = particlePreset(GLOW, 0xe8e0ff, 0x8a70ff, {
  life: [1.2, 1.8],
  size: [0.14, 0.22],
  grow: 0.3,
  alpha: 0.9,
  drag: 2,
  gravity: 0.5,
});
const BA_SLEEP_STARS = particlePreset(STAR, 0xf0eaff, 0x9a80ff, {
  life: [0.9, 1.2],
  size: [0.18, 0.24],
  grow: 0.6,
  drag: 1.5,
  spin: [-1.5, 1.5],
});
const BA_SAGA_BEADS = particlePreset(DOT, 0xfff4c0, 0xffc030, { life: [0.14, 0.18], size: [0.2, 0.24], grow: 0.6 });
const BA_SAGA_MOTES = particlePreset(GLOW, 0xf0ffc0, 0xffc030, {
  life: [1, 1.5],
  size: [0.13, 0.2],
  grow: 0.3,
  alpha: 0.9,
  drag: 1.4,
  gravity: -2.2,
});

/**
 * Shared by the notes, the trail beneath them and the value returned, so that sight and landing
 * stay together.
 */
const TUNE_FLIGHT = 0.28;

/** Streams of notes, one colour for each foe. */
const ba_tune: Recipe = (ctx) => {
  const { v, th, U, from, lite } = ctx;
  const lute = castOrigin(ctx, 1.2, 0.3);
  // At least two, so that even the thinnest stream has one dot halfway and one star at the foe.
  const notes = Math.max(2, scaledCount(ctx, 6));
  if (!lite) v.burst(th.ring, lute, 1);
  hitPoints(ctx)
    .slice(0, 4)
    .forEach((hit, k) => {
      const look = BA_NOTES[k];
      if (!look) return;
      // Streams start 0.08 apart. The fourth leaves at 0.24 and lands at 0.52, after the returned
      // time, which is that of the first.
      const starts = 0.08 * k;
      const lands = starts + TUNE_FLIGHT;
      const way = flatDir(lute, hit);
      for (let e = 1; e <= notes; e++) {
        const f = e / notes;
        // A full sine wave over the flight is zero at the end, so the last note falls on the foe
        // itself. It is widest, 0.4, at a quarter and three quarters of the way; odd streams swing
        // to the other side.
        const sway = Math.sin(TAU * f) * (k % 2 ? 0.4 : -0.4);
        // Swapping x and z and turning one sign gives the direction at right angles to the flight
        // on the ground, so the sway goes sideways and never speeds up or slows down a note.
        const place = offsetPoint(ctx, arcPoint(lute, hit, 0.5 * U, f), -way.z * sway, way.x * sway);
        // Notes appear one by one along a path that is already known; none of them moves from lute
        // to foe. The delay follows f, which makes them seem to fly.
        v.burst(e % 2 ? look.dot : look.star, place, 1, { delay: starts + TUNE_FLIGHT * f - 0.02 });
      }
      const staff = { delay: starts, duration: TUNE_FLIGHT, arc: 0.5, length: 0.18, width: 0.12 };
      v.trail(lute, hit, { ...staff, color: look.color, intensity: 1.3 });
      v.burst(look.ring, hit, 1, { delay: lands });
      v.burst(th.spark, hit, scaledCount(ctx, 3), { speed: [2, 4], delay: lands });
      v.burst(th.star, above(ctx, hit, 0.6), scaledCount(ctx, 2), { speed: [0.3, 0.8], delay: lands + 0.04 });
      v.sound('vurusHafif', hit, lands, { gain: 0.5 });
    });
  v.sound('buyuParilti', from, 0, { gain: 0.6 });
  return TUNE_FLIGHT;
};

/** Three beats of a drum, and fire in all hearts around. */
const ba_march: Recipe = (ctx) => {
  const { v, th, from, voice } = ctx;
  const reach = allyReach(ctx, 9);
  for (const beat of [0, 1, 2]) {
    // Beats fall at 0, 0.22 and 0.44. Wave, hoop, ring, embers and drum all use the same delay and
    // so stay in time.
    const delay = 0.22 * beat;
    const wave = { r0: 0.4, r1: reach, duration: 0.55, color: BA_MARCH, alpha: 0.75 - 0.1 * beat, delay };
    v.decal(DECAL.SHOCKWAVE, from, wave);
    const color = beat === 2 ? 0xffe0a0 : BA_MARCH;
    const hoop = { radius: 0.7, arc: 1.9 * Math.PI, width: 0.3, duration: 0.35, growth: 2, intensity: 1.3 };
    v.slash(pointAt(ctx, from, 1), { ...hoop, color, delay });
    v.burst(th.ring, pointAt(ctx, from, 1.3), 1, { sizeMul: 1.2, delay });
    const out = { flat: true, speed: [2, 3.2], up: 0.6, delay } as const;
    v.burst(BA_MARCH_EMBERS, pointAt(ctx, from, 1.2), scaledCount(ctx, 6), out);
    v.sound('vurusOrta', from, delay, { gain: 0.55 });
  }
  const low = pointAt(ctx, from, 0.3);
  const around = { radius: 0.85 * reach, flat: true, up: 1.6, speed: [0.1, 0.3], jitter: 0.6 } as const;
  v.burst(BA_MARCH_EMBERS, low, scaledCount(ctx, 22), { ...around, delay: 0.15 });
  // The third beat, 2 * 0.22. Flare, motes, shout and the returned time wait for it, so a new
  // tempo in the loop needs a new number here.
  const delay = 0.44;
  v.burst(BA_MARCH_FLARE, pointAt(ctx, from, 1), 1, { sizeMul: 1.8, delay });
  const rising = { radius: 0.6, up: 1.8, speed: [0.2, 0.6], jitter: 0.4, delay } as const;
  v.burst(BA_MARCH_MOTES, low, scaledCount(ctx, 14), rising);
  v.sound(`yasasin${voice}`, from, delay, { gain: 0.7 });
  return delay;
};

/** Slow waves, and sleep over the heads that they reach. */
const ba_lullaby: Recipe = (ctx) => {
  const { v, th, R, from, hits, voice, keep } = ctx;
  const night = { r0: 0.8 * R, r1: R, duration: 2.4, color: BA_LULLABY, alpha: 0.35, additive: 1 };
  v.decal(DECAL.SOFT, from, night);
  for (const w of [0, 1, 2]) {
    const delay = 0.35 * w;
    const wave = { r0: 0.4, r1: 1.1 * R, duration: 1.1, color: BA_LULLABY, alpha: 0.6 - 0.12 * w, delay };
    v.decal(DECAL.SHOCKWAVE, from, wave);
    // Growth is worked out so that 0.6 * (1 + growth) is 1.05 R: with R at 6 it is 9.5, which
    // takes 0.6 to 6.3, close to the 6.6 of the wave on the ground.
    const hoop = { radius: 0.6, arc: 1.9 * Math.PI, width: 0.35, duration: 0.9, growth: (1.05 * R) / 0.6 - 1 };
    v.slash(pointAt(ctx, from, 0.9), { ...hoop, color: BA_LULLABY, delay });
  }
  const drifting = { flat: true, speed: [0.8, 1.6], up: 0.3, jitter: 0.8 } as const;
  v.burst(BA_DREAM_DOTS, pointAt(ctx, from, 1.3), scaledCount(ctx, 12), drifting);
  hits.slice(0, 8).forEach((hit, i) => {
    // Sleep comes over one head after another, from 0.3 for the first to 0.72 for the eighth;
    // further hits get no sign. With no hits the waves still play.
    const delay = 0.3 + 0.06 * i;
    const settling = { radius: 0.4, speed: [0.05, 0.2], jitter: 0.6, delay } as const;
    v.burst(BA_SLEEP_MOTES, above(ctx, hit, 1.1), scaledCount(ctx, 4), settling);
    v.burst(th.ring, hit, 1, { sizeMul: 0.8, delay });
    const snores = { dir: UP, spread: 0.5, speed: [0.4, 0.7], jitter: 0.6, delay: delay + 0.2 } as const;
    v.burst(BA_SLEEP_STARS, above(ctx, hit, 0.7), scaledCount(ctx, 2), snores);
  });

  // Just past the 2.4 that the dark circle on the ground lasts.
  keep(2.5);
  v.sound(`hmm${voice}`, from, 0, { gain: 0.6 });
  v.sound('buyuParilti', from, 0.1, { gain: 0.35 });
  v.sound('buyuParilti', from, 0.7, { gain: 0.25 });
  return 0.3;
};

/** Golden wings over the bard, and three waves of glory. */
const ba_saga: Recipe = (ctx) => {
  const { v, R, from, hits, voice, keep } = ctx;
  const glory = cachedTheme(ctx, 0xfff2c0, BA_SAGA);
  const reach = allyReach(ctx, 10);
  const delay = 0.36;
  v.decal(DECAL.RUNE, from, { r0: 0.85 * R, r1: R, duration: 1.7, color: BA_SAGA, alpha: 0.75, spin: 1.2 });
  const root = pointAt(ctx, from, 2.6);
  // `multiplyScalar` changes the vector in place and returns it. The same `wing` then serves both
  // sides, its sign turned by `side`.
  const wing = screenSide(ctx).multiplyScalar(1.1);
  for (const side of [-1, 1]) {
    const tip = offsetPoint(ctx, root, side * wing.x, side * wing.z);
    // From the tip inward, so that the feathers are broad at the root.
    const beat = { duration: 0.25, arc: 0.45 };
    v.trail(tip, root, { ...beat, length: 0.9, width: 0.55, color: BA_SAGA, intensity: 1.2 });
    v.trail(tip, root, { ...beat, length: 0.7, width: 0.18, intensity: 1.5 });
    v.burst(glory.glow, tip, 1, { sizeMul: 0.7, delay: 0.25 });
  }
  // `dur` is the moment of the first wave, so the spiral of beads fills the wait before it.
  const strings = { n: Math.max(2, scaledCount(ctx, 3)), r: 0.9, h: 1.5, dur: delay, spin: 1.4, step: 0.05 };
  spiralBurst(ctx, BA_SAGA_BEADS, from, strings);

  for (const j of [0, 1, 2]) {
    // The waves sing at 0.36, 0.58 and 0.8. Each is smaller than the last, 1.35, 1.25 and 1.15 of
    // R, and the middle one is white.
    const sings = delay + 0.22 * j;
    const color = j === 1 ? WHITE : BA_SAGA;
    const wave = { r0: 0.4, r1: (1.35 - 0.1 * j) * R, duration: 0.6, alpha: 0.9 - 0.15 * j, delay: sings };
    v.decal(DECAL.SHOCKWAVE, from, { ...wave, color });
    v.burst(glory.ring, pointAt(ctx, from, 1.3), 1, { sizeMul: 1.6, delay: sings });
  }
  v.burst(glory.glow, pointAt(ctx, from, 1.2), 1, { sizeMul: 2.4, delay });
  v.burst(glory.star, pointAt(ctx, from, 2.4), scaledCount(ctx, 4), { speed: [1, 2], delay });
  const around = { radius: 0.8 * reach, flat: true, up: 1.8, speed: [0.1, 0.4], jitter: 0.6, delay } as const;
  v.burst(BA_SAGA_MOTES, pointAt(ctx, from, 0.2), scaledCount(ctx, 30), around);
  hits.slice(0, 8).forEach((hit, i) => {
    // Foes are shared out in turn among the three waves, each lit 0.05 after its own: the fifth
    // has i = 4, so 4 % 3 = 1 and 0.63, after the wave at 0.58. The 0.41 and 0.22 have to follow
    // the timing of the waves.
    const struck = 0.41 + 0.22 * (i % 3);
    v.burst(glory.glow, hit, 1, { sizeMul: 0.8, delay: struck });
    v.burst(glory.spark, hit, scaledCount(ctx, 4), { speed: [3, 6], up: 1, delay: struck });
    const crown = above(ctx, hit, 0.6);
    v.burst(glory.star, crown, scaledCount(ctx, 2), { speed: [0.3, 1], delay: struck + 0.05 });
  });

  keep(1.76);
  v.sound(`yasasin${voice}`, from, 0, { gain: 0.7 });
  v.sound('odul', from, 0.05, { gain: 0.5 });
  v.sound('sokDalgasi', from, delay, { gain: 0.7 });
  v.sound('sokDalgasi', from, 0.8, { gain: 0.45 });
  return delay;
};

/**
 * Shorthand makes the names of the constants the keys of the table, so renaming a recipe also
 * renames its key.
 */
export const BARD_RECIPES: RecipeTable = { ba_tune, ba_march, ba_lullaby, ba_saga };
