/*
 * Builds mid-sized sounds out of the oscillators, noise and filters in dsp. Functions of time,
 * here called courses, steer pitch, filter and loudness; noise or a wave is filtered first and
 * then shaped by an envelope, which is written into the freshly made buffer. Recipes hand in one
 * Random, and the pieces draw from it in the order of the calls, so moving a call or adding a draw
 * changes the sounds made after it.
 */
import { ease, TAU } from '../../../core/math';
import type { Random } from '../../../core/rand';
import {
  applyEnv,
  biquad,
  type Course,
  type Curve,
  type FilterKind,
  mixInto,
  mixLayers,
  type NoiseColor,
  noise,
  osc,
  partials,
  randBetween,
  SAMPLE_RATE,
  type Samples,
  silence,
  toCurve,
} from './dsp';
import { masterAt } from './loudness';

/** Larger pieces that the recipes share: how sounds rise and fall, blows, rumbles, bells, wind and voices. */

/** All effects are equally loud when they are finished; how loud one is played is said in its recipe. */
export const masterStage = (sound: Samples): Samples => masterAt(sound, -16);

// Courses over time

/** From one value to another, evenly for the ear: by steps of the same ratio where both are above zero. */
export function ramp(from: number, to: number, seconds: number): Course {
  // Equal ratios: from 100 to 400 Hertz the middle is 200, not 250. Where an end is zero or below,
  // a ratio makes no sense and a straight line is taken.
  const even = from > 0 && to > 0;
  return (t) => {
    // Holds the end values before 0 and after `seconds`, which must be above zero.
    const k = Math.min(1, Math.max(0, t / seconds));
    return even ? from * (to / from) ** k : from + (to - from) * k;
  };
}

/** Up within the attack; after every further `decay` seconds a third is left. */
export const attackDecay =
  (attack: number, decay: number): Course =>
  (t) =>
    t < attack ? t / attack : Math.exp((attack - t) / decay);

/**
 * The lowest of three lines wins: the rise, the level 1 and the fall to zero at `length`. If the
 * slopes meet early the top stays below 1: length 1 with 0.8 for both reaches 0.625.
 */
export const swell =
  (length: number, attack: number, release: number): Course =>
  (t) =>
    Math.max(0, Math.min(1, t / attack, (length - t) / release));

/** A value that drifts between two bounds, reaching about `rate` new places a second. */
export function wander(r: Random, rate: number, low: number, high: number): Course {
  // The one draw from `r`. After it the course depends on `t` alone, so it may be read at any
  // moment, in any order and more than once.
  const seed = Math.floor(r() * 65536);
  const place = (k: number): number => {
    // Hashes a place number to a fraction from 0 up to 1; the same `k` gives the same place again,
    // which joins neighbouring stretches without a jump.
    const x = Math.sin((k + 1) * 12.9898 + seed * 0.618) * 43758.5453;
    return x - Math.floor(x);
  };
  return (t) => {
    const k = Math.floor(t * rate);
    // With a rate of 5, t = 0.5 gives 2.5: halfway from place 2 to place 3.
    const x = t * rate - k;
    const soft = ease(x);
    return low + (high - low) * (place(k) + (place(k + 1) - place(k)) * soft);
  };
}

// Shaping

export function saturate(sound: Samples, drive: number): Samples {
  // Dividing by this keeps a full sample at 1 while soft ones are lifted: at drive 2, 0.1 becomes
  // about 0.2. The drive must not be 0. The input stays as it was.
  const top = Math.tanh(drive);
  return sound.map((value) => Math.tanh(drive * value) / top);
}

export function tremolo(sound: Samples, rate: Curve, depth: number): Samples {
  const speed = toCurve(rate);
  let phase = 0;
  return sound.map((value, i) => {
    // The phase is summed up rather than computed from the time, so a changing rate bends the wave
    // without jumps.
    phase += speed(i / SAMPLE_RATE) / SAMPLE_RATE;
    // The factor swings between 1 - depth and 1; a depth of 0.6 never goes below 0.4.
    return value * (1 - depth * (0.5 + 0.5 * Math.sin(TAU * phase)));
  });
}

// Blows

export function thump(from: number, to: number, decay: number, length = Math.max(0.12, 6 * decay)): Samples {
  // The pitch falls faster than the loudness, so the drop is heard while the blow is still strong.
  // From 120 to 42 with decay 0.12, about 71 Hertz are left after 0.048 seconds.
  const freq = (t: number): number => to + (from - to) * Math.exp(-t / (0.4 * decay));
  return osc(length, { freq, amp: attackDecay(0.002, decay) });
}

interface CrackleOptions {
  /** Clicks a second. */
  readonly density?: number;
  readonly amp?: number;
  readonly r?: Random;
}

export function crackle(length: number, { density = 300, amp = 1, r = Math.random }: CrackleOptions = {}): Samples {
  const out = silence(length);
  const count = Math.round(density * length);
  for (let n = 0; n < count; n++) {
    const at = Math.floor(r() * out.length);
    // Squaring makes small clicks more frequent than big ones; sizes run from a quarter of `amp`
    // up to all of it, with either sign.
    const size = amp * (0.25 + 0.75 * r() ** 2) * (r() < 0.5 ? -1 : 1);
    // Twelve samples, each 0.6 of the one before, so the last is below half a percent. Clicks that
    // overlap add up.
    for (let i = 0; i < 12 && at + i < out.length; i++) out[at + i] = (out[at + i] ?? 0) + size * 0.6 ** i;
  }
  return out;
}

export function clickBurst(
  r: Random,
  length: number,
  kind: FilterKind,
  hertz: number,
  q: number,
  decay: number,
  color: NoiseColor = 'white',
): Samples {
  // The envelope comes after the filter, so it also cuts off the ringing of a sharp filter.
  return applyEnv(biquad(noise(length, { color, r }), kind, hertz, q), attackDecay(0.0006, decay));
}

interface SweepOptions {
  readonly q?: number;
  /** When it is loudest, as a part of its length. */
  readonly peak?: number;
}

/** Air that something cuts through. */
export function sweep(r: Random, length: number, from: number, to: number, options: SweepOptions = {}): Samples {
  const { q = 1, peak = 0.5 } = options;
  const top = peak * length;
  // A squared sine, flat at both ends and at the top. With length 0.5 and peak 0.7 the top is at
  // 0.35 seconds, and half is reached at 0.175.
  const loud = (t: number): number =>
    Math.sin((Math.PI / 2) * (t < top ? t / top : (length - t) / (length - top))) ** 2;
  return applyEnv(biquad(noise(length, { color: 'pink', r }), 'bp', ramp(from, to, length), q), (t) => 2.5 * loud(t));
}

export const NOTES = {
  C4: 261.63,
  G4: 392,
  A4: 440,
  C5: 523.25,
  D5: 587.33,
  E5: 659.26,
  G5: 783.99,
  A5: 880,
  C6: 1046.5,
  D6: 1174.66,
  E6: 1318.51,
  G6: 1567.98,
  A6: 1760,
  C7: 2093,
} as const;

/**
 * Ratios and strengths belong together by index.
 */
const BELL = { ratios: [1, 2, 2.76, 5.4], amps: [1, 0.45, 0.25, 0.1] } as const;

export function chime(r: Random, hertz: number, length: number, gain: number): Samples {
  // Higher partials die sooner: for 0.9 seconds the lowest gets 0.288 and the highest about 0.124.
  // A list is taken by `partials` as it stands, so the square root is applied here.
  const decays = BELL.ratios.map((ratio) => (0.32 * length) / Math.sqrt(ratio));
  const rung = partials(length, { f0: hertz, ...BELL, decays, r, detune: 0.0015 });
  // Partials start at random points of their waves; without this rise of 2 ms the bell could begin
  // with a click.
  return applyEnv(rung, (t) => gain * Math.min(1, t / 0.002));
}

// Through a filter, under an envelope

/** Noise through one filter under one envelope. */
export function air(
  r: Random,
  length: number,
  color: NoiseColor,
  [kind, hertz, q]: readonly [FilterKind, Curve, number],
  loud: Curve,
): Samples {
  return applyEnv(biquad(noise(length, { color, r }), kind, hertz, q), loud);
}

/** Crackling through one filter under one envelope. */
export function grit(
  r: Random,
  length: number,
  density: number,
  [kind, hertz, q]: readonly [FilterKind, Curve, number],
  loud: Curve,
  amp = 1,
): Samples {
  return applyEnv(biquad(crackle(length, { density, amp, r }), kind, hertz, q), loud);
}

export const times =
  (factor: number, course: Course): Course =>
  (t) =>
    factor * course(t);

// Things that go on

/** A throat or a fire: noise in a band that never stands still, torn by a slow flutter. */
export function roar(r: Random, length: number, low: number, high: number): Samples {
  const air = biquad(noise(length, { color: 'brown', r }), 'bp', wander(r, 7, low, high), 1.1);
  // The pitch lies well below the band, so the filter after it picks out overtones of the saw.
  const growl = osc(length, { type: 'saw', freq: wander(r, 9, low * 0.3, low * 0.5) });
  const throat = biquad(growl, 'bp', wander(r, 5, low, high), 1.6);
  // The flutter reaches above 1 on purpose of the next step: `saturate` presses such peaks back to
  // about 1.
  return saturate(applyEnv(mixInto(air, throat, 0, 0.35), wander(r, 16, 0.5, 1.3)), 2.2);
}

type Hit = readonly [at: number, gain: number, decay: number];

export function impacts(r: Random, length: number, hits: readonly Hit[]): Samples {
  const out = silence(length);
  for (const [at, gain, decay] of hits) {
    // After six decays almost nothing is left. A blow near the end gets what remains, and one at
    // or past the end is skipped without drawing random numbers.
    const rest = Math.min(length - at, 6 * decay);
    if (rest <= 0) continue;
    // The blow starts bright and is dull after two decays.
    const body = biquad(noise(rest, { color: 'brown', r }), 'lp', ramp(randBetween(r, 700, 1100), 120, decay * 2), 0.9);
    mixInto(out, applyEnv(body, attackDecay(0.008, decay)), at, gain);
    mixInto(out, thump(randBetween(r, 75, 105), 34, 0.5 * decay), at, 0.5 * gain);
  }
  return out;
}

export function subRumble(r: Random, length: number, hertz: number): Samples {
  const deep = osc(length, { freq: wander(r, 5, 0.8 * hertz, 1.25 * hertz), amp: 0.7 });
  return mixInto(deep, biquad(noise(length, { color: 'brown', r }), 'lp', 2 * hertz, 0.9), 0, 0.9);
}

export function windHowl(r: Random, length: number): Samples {
  const out = silence(length);
  for (const [low, high, q, gain] of [
    [180, 420, 2.5, 1.2],
    [420, 980, 7, 1.3],
    [700, 1500, 10, 0.6],
  ] as const) {
    // Each band has its own courses for pitch and loudness, so they swell independently; the
    // higher ones are sharper and whistle more.
    const band = biquad(noise(length, { color: 'pink', r }), 'bp', wander(r, 0.9, low, high), q);
    mixInto(out, applyEnv(band, wander(r, 1.2, 0.35, 1)), 0, 2 * gain);
  }
  return out;
}

/** Bubbles that rise: each a short whistle upwards. */
export function bubbles(r: Random, length: number, count: number, low: number, high: number): Samples {
  const out = silence(length);
  for (let n = 0; n < count; n++) {
    const f = randBetween(r, low, high);
    const d = randBetween(r, 0.06, 0.12);
    const amp = (t: number): number => Math.sin(Math.PI * Math.min(1, t / d)) ** 2;
    const bubble = osc(d, { freq: ramp(f, f * randBetween(r, 1.8, 2.6), d), amp });
    // A bubble lasts at most 0.12 seconds, so starting 0.2 before the end leaves it whole.
    mixInto(out, bubble, randBetween(r, 0, length - 0.2), randBetween(r, 0.4, 1));
  }
  return out;
}

// Voices

/** Three bands of the throat in Hertz, of a man's voice. */
const VOWELS = {
  a: [730, 1090, 2440],
  e: [530, 1840, 2480],
  i: [290, 2190, 2950],
  o: [500, 860, 2410],
  u: [320, 800, 2240],
  m: [260, 1150, 2200],
} as const;
export type Vowel = keyof typeof VOWELS;

interface VowelOptions {
  readonly d: number;
  readonly v1: Vowel;
  readonly v2?: Vowel;
  /**
   * Seconds and Hertz, before `pitchScale` is applied.
   */
  readonly pitch: readonly (readonly [number, number])[];
  /** Seconds of breath before the voice sets in. */
  readonly h?: number;
  readonly breathEnd?: number;
  readonly nasal?: boolean;
  readonly tense?: number;
}

/**
 * Sharpness and strength, matched by index to the three Hertz values of a vowel.
 */
const OPEN_BANDS = [
  [5, 1],
  [8, 0.65],
  [10, 0.35],
] as const;
const NASAL_BANDS = [
  [4, 1],
  [10, 0.12],
  [12, 0.05],
] as const;

/**
 * A saw and breath form one source, which runs through three throat bands and a chest band side by
 * side. Pitch and throat are scaled apart: a `formantScale` of 1.2 moves 730 Hertz to 876 and
 * leaves the melody alone.
 */
export function vowel(r: Random, pitchScale: number, formantScale: number, options: VowelOptions): Samples {
  const { d, v1, v2 = v1, h = 0, breathEnd = 0, nasal = false, tense = 0 } = options;
  // How far `v1` has turned into `v2`: 0 until the breath is over, 1 at the end. The lower bound
  // prevents dividing by zero when `h` equals `d`.
  const way = (t: number): number => Math.min(1, Math.max(0, (t - h) / Math.max(0.01, d - h)));
  const pitch = toCurve(options.pitch.map(([t, hertz]) => [t, hertz * pitchScale] as const));
  const shiver = wander(r, 25, 0.985, 1.015);
  const source = biquad(osc(d, { type: 'saw', freq: (t) => pitch(t) * shiver(t) }), 'lp', 3800 * formantScale, 0.7);
  // Shapes the voice before the breath is mixed in, so the breath is still heard where the voice
  // is silent.
  applyEnv(source, (t) => Math.min(1, Math.max(0, (t - 0.8 * h) / 0.025)) * Math.min(1, (d - t) / 0.06));
  const breath = (t: number): number =>
    (t < h ? 0.9 * Math.min(1, t / 0.01) : 0) + breathEnd * Math.max(0, (t - (d - 0.12)) / 0.12) + 0.04;
  // Breath joins before the bands and so takes on the colour of the vowel.
  mixInto(source, applyEnv(noise(d, { color: 'pink', r }), breath), 0, 1.2);
  const layers = (nasal ? NASAL_BANDS : OPEN_BANDS).map(([q, gain], k) => {
    const from = VOWELS[v1][k] ?? 0;
    const to = VOWELS[v2][k] ?? 0;
    return [biquad(source, 'bp', (t) => (from + (to - from) * way(t)) * formantScale, q), 0, gain] as const;
  });
  const chest = [biquad(source, 'lp', 500, 0.7), 0, nasal ? 0.4 : 0.12] as const;
  const out = mixLayers(d, [...layers, chest]);
  return tense ? saturate(out, 1 + 3 * tense) : out;
}
