/*
 * Builds a short looping background for each named land out of filtered noise, steady tones and
 * scattered small sounds. renderBed looks up a recipe in BEDS, gets its layers from the Random it
 * is given, mixes and filters them over eight seconds, folds the last second under the first, and
 * only then sets the loudness. Everything in a recipe is made at the longer length WHOLE, because
 * closeLoop needs that extra second to hide the join.
 */
import { TAU } from '../../core/math';
import type { Random } from '../../core/rand';
import { air, bubbles, chime, clickBurst, grit, ramp, subRumble, wander, windHowl } from './made/blocks';
import {
  biquad,
  type Course,
  type Mix,
  mixInto,
  mixLayers,
  osc,
  partials,
  randBetween,
  reverb,
  type Samples,
  scaleInPlace,
  silence,
  toSamples,
} from './made/dsp';
import { loudness } from './made/loudness';

/** The air of each land: wind, leaves, waves, drips. Quiet loops without a seam that lie under everything else. */

const LENGTH = 7;
/** The end runs on under the beginning for so long. */
const SEAM = 1;
/**
 * Eight seconds: seven that are heard, and one that closeLoop folds under the start.
 */
const WHOLE = LENGTH + SEAM;
/**
 * Decibels as `loudness` counts them. Every land is brought to this one value, so the strengths in
 * a recipe only weigh its layers against each other.
 */
const LEVEL = -34;

/** Goes up and down in whole turns, so that the loop can close. */
const tide =
  (turns: number, low: number, phase = 0): Course =>
  (t) =>
    low + (1 - low) * (0.5 - 0.5 * Math.cos((TAU * turns * t) / LENGTH + phase)) ** 2;

/** Something now and then: `count` times a loop, never across its end. */
function sometimes(r: Random, count: number, make: () => Samples): Samples {
  // Starts fall from second 1 up to second 6, so a sound of at most one second is over by second 7
  // and stays clear of the stretch that is folded. A longer one would run into it.
  const out = silence(WHOLE);
  for (let n = 0; n < count; n++) mixInto(out, make(), SEAM + r() * (LENGTH - SEAM - 1), randBetween(r, 0.3, 1));
  return out;
}

type Bed = (r: Random) => Mix;

/**
 * Whatever swings or hums steadily has to fit the seven seconds a whole number of times: `tide`
 * takes whole turns, and 110 Hz makes 770 waves in a loop, so the folded tail meets the beginning
 * in step.
 */
const BEDS = {
  'z.meadow': (r) => [
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.7, 260, 620), 0.8], wander(r, 0.5, 0.4, 1)), 0, 1],
    [air(r, WHOLE, 'white', ['bp', 4600, 3], tide(21, 0.1)), 0, 0.05],
  ],
  'z.forest': (r) => [
    [air(r, WHOLE, 'pink', ['bp', wander(r, 1.2, 1900, 3600), 0.7], wander(r, 1.4, 0.15, 1)), 0, 1],
    [air(r, WHOLE, 'brown', ['lp', 420, 0.7], wander(r, 0.5, 0.4, 1)), 0, 0.5],
    [
      sometimes(r, 4, () => partials(0.2, { f0: randBetween(r, 380, 620), ratios: [1, 2.3], decays: 0.03, r })),
      0,
      0.05,
    ],
  ],
  'z.highland': (r) => [
    [windHowl(r, WHOLE), 0, 1],
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.9, 500, 1200), 1.4], wander(r, 0.7, 0.2, 1)), 0, 0.7],
  ],
  'z.shore': (r) => [
    [air(r, WHOLE, 'pink', ['lp', 1500, 0.7], tide(2, 0.12)), 0, 1],
    [air(r, WHOLE, 'white', ['hp', 2600, 0.7], tide(2, 0.02, -0.7)), 0, 0.16],
    [air(r, WHOLE, 'brown', ['lp', 260, 0.7], 1), 0, 0.6],
  ],
  'z.rocks': (r) => [
    [air(r, WHOLE, 'brown', ['bp', wander(r, 0.8, 160, 380), 1.6], wander(r, 0.6, 0.4, 1)), 0, 2],
    [sometimes(r, 5, () => clickBurst(r, 0.12, 'bp', randBetween(r, 1300, 2400), 2, 0.012)), 0, 0.12],
  ],
  'z.ruins': (r) => [
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.6, 210, 260), 12], wander(r, 0.6, 0.3, 1)), 0, 4],
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.5, 315, 345), 14], wander(r, 0.5, 0, 1)), 0, 3],
    [air(r, WHOLE, 'brown', ['lp', 300, 0.7], 1), 0, 0.4],
  ],
  'z.timeless': (r) => [
    [osc(WHOLE, { freq: 110, amp: tide(1, 0.3) }), 0, 0.5],
    [osc(WHOLE, { freq: 165, amp: tide(2, 0.1) }), 0, 0.35],
    [osc(WHOLE, { freq: 277, amp: tide(3, 0) }), 0, 0.2],
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.5, 700, 2200), 6], tide(2, 0.1)), 0, 0.8],
  ],
  'z.crystal': (r) => [
    [air(r, WHOLE, 'white', ['bp', wander(r, 0.8, 5200, 7800), 4], tide(3, 0.2)), 0, 0.12],
    [sometimes(r, 9, () => chime(r, 1318 * 2 ** (Math.floor(r() * 8) / 5), 0.95, 0.4)), 0, 0.25],
    [osc(WHOLE, { freq: 220, amp: tide(1, 0.4) }), 0, 0.12],
  ],
  'z.lava': (r) => [
    [subRumble(r, WHOLE, 58), 0, 1],
    [air(r, WHOLE, 'brown', ['lp', wander(r, 4, 180, 420), 0.9], wander(r, 3, 0.4, 1)), 0, 1.6],
    [bubbles(r, WHOLE, 26, 70, 160), 0, 0.5],
    [grit(r, WHOLE, 22, ['bp', 1500, 1.2], 1), 0, 0.6],
  ],
  'z.ice': (r) => [
    [air(r, WHOLE, 'pink', ['bp', wander(r, 0.7, 1100, 1900), 6], wander(r, 0.8, 0.1, 1)), 0, 2],
    [air(r, WHOLE, 'white', ['hp', 5200, 0.7], wander(r, 1, 0.2, 1)), 0, 0.06],
    [
      sometimes(r, 5, () => partials(0.3, { f0: randBetween(r, 2300, 4200), ratios: [1, 1.52], decays: 0.04, r })),
      0,
      0.06,
    ],
  ],
  'z.cave': (r) => {
    // Called anew for each drop, so each gets its own pitch. With f at 1000 the glide is given
    // 1000 and 1700 Hz.
    const drip = (): Samples => {
      const f = randBetween(r, 700, 1500);
      // Two milliseconds of rise keep the onset from clicking; after 0.12 s the decay is down to
      // exp(-6), about 0.0025, so the cut at the end isn't heard.
      return osc(0.12, { freq: ramp(f, 1.7 * f, 0.05), amp: (t) => Math.min(1, t / 0.002) * Math.exp(-t / 0.02) });
    };
    return [
      [air(r, WHOLE, 'brown', ['bp', wander(r, 0.5, 90, 170), 2], wander(r, 0.5, 0.5, 1)), 0, 2.4],
      [reverb(sometimes(r, 6, drip), { size: 0.98, mix: 0.6, tail: 0 }), 0, 0.5],
    ];
  },
} satisfies Record<string, Bed>;

type BedName = keyof typeof BEDS;
export const BED_NAMES = Object.keys(BEDS) as BedName[];
/**
 * Asks for own keys only, so an inherited name such as 'toString' is no bed.
 */
export const isBed = (name: string): name is BedName => Object.hasOwn(BEDS, name);

/** Lays the end under the beginning, each as strong as the other is weak. */
function closeLoop(sound: Samples): Samples {
  // A copy, so the fade below can write to it while it still reads the untouched tail from
  // `sound`.
  const out = sound.slice(0, toSamples(LENGTH));
  const seam = toSamples(SEAM);
  for (let i = 0; i < seam; i++) {
    // A quarter turn across the seam. At i = 0 only the tail sounds, and it carries straight on
    // from the loop's last sample; halfway both stand at 0.707, and the squares always add up to
    // 1, which keeps noise evenly strong.
    const way = (Math.PI / 2) * (i / seam);
    out[i] = (out[i] ?? 0) * Math.sin(way) + (sound[out.length + i] ?? 0) * Math.cos(way);
  }
  return out;
}

export function renderBed(name: BedName, r: Random): Samples {
  const layers: Mix = BEDS[name](r);
  // The filter has to run before the loop is closed: it starts from rest, and that start is faded
  // out under the tail. Filtering the closed loop would put a new step at the join.
  const loop = closeLoop(biquad(mixLayers(WHOLE, layers), 'hp', 40, 0.7));
  // Decibels to a factor: a loop measured at -28 is 6 too loud, and 10 ** (-6 / 20) is about 0.5.
  return scaleInPlace(loop, 10 ** ((LEVEL - loudness(loop)) / 20));
}
