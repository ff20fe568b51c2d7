/*
 * Makes and changes sounds as whole buffers. Constants, points and functions all go through
 * `toCurve` and are then read by time in seconds. Oscillators, noise, `biquad` and `reverb` return
 * new buffers, while `mixInto`, `applyEnv` and `scaleInPlace` write into the one they are given
 * and return it. `finishSound` returns a new buffer but also centres its input in place. A
 * finished sound can then be turned into a file by `encodeWav`.
 */
import { TAU } from '../../../core/math';
import { mulberry32, type Random } from '../../../core/rand';

/** What every sound is made of: oscillators, noise, ringing partials, filters and rooms, on whole buffers of samples. */

/** One channel at SAMPLE_RATE, within -1 and 1 once it is finished. */
export type Samples = Float32Array<ArrayBuffer>;
/** A value over time in seconds. */
export type Course = (t: number) => number;
/** A constant, a function of time, or points in time with straight lines between them. */
export type Curve = number | Course | readonly (readonly [number, number])[];

export const SAMPLE_RATE = 44100;

/** Filters lose their shape above this. */
const HIGHEST = 0.45 * SAMPLE_RATE;

/**
 * A negative time counts as 0, so a sound can't be placed before the start of its target.
 */
export const toSamples = (seconds: number): number => Math.max(0, Math.round(seconds * SAMPLE_RATE));
export const silence = (seconds: number): Samples => new Float32Array(toSamples(seconds));
export const soundRandom = (seed: number): Random => mulberry32(seed);
export const randBetween = (r: Random, a: number, b: number): number => a + r() * (b - a);

/**
 * Points must be in order of time. Before the first its value holds, after the last the last one
 * does, and no points give 0. [0, 100] and [1, 200] give 125 at 0.25.
 */
function alongPoints(points: readonly (readonly [number, number])[]): Course {
  return (t) => {
    let [before, value] = points[0] ?? [0, 0];
    for (const [at, next] of points) {
      // The comparison spares a division by zero at the first point, where `at` and `before` are
      // the same.
      if (t < at) return at > before ? value + ((next - value) * (t - before)) / (at - before) : next;
      [before, value] = [at, next];
    }
    return value;
  };
}

export function toCurve(curve: Curve): Course {
  if (typeof curve === 'function') return curve;
  return typeof curve === 'number' ? () => curve : alongPoints(curve);
}

// Voices

/** Rounds off the step of a saw or a square, which would otherwise ring with tones that nobody played. */
function polyBlep(phase: number, step: number): number {
  // Just after the jump: the correction goes from -1 to 0 within one step.
  if (phase < step) {
    const x = phase / step;
    return x + x - x * x - 1;
  }
  // Just before the jump: from 0 to 1. Taken from a saw, both halves lead it through 0 instead of
  // leaping from 1 to -1. With a step of 0 neither branch is entered, so nothing is divided by it.
  if (phase > 1 - step) {
    const x = (phase - 1) / step;
    return x * x + x + x + 1;
  }
  return 0;
}

export type Wave = 'sine' | 'tri' | 'saw' | 'square';

interface OscOptions {
  readonly type?: Wave;
  readonly freq?: Curve;
  readonly amp?: Curve;
  /** Where in its cycle the wave starts, 0 to 1. */
  readonly phase?: number;
  /** The part of a square's cycle that is up. */
  readonly pw?: number;
}

function waveAt(type: Wave, p: number, step: number, pw: number): number {
  switch (type) {
    case 'sine':
      return Math.sin(TAU * p);
    case 'tri':
      return 1 - 4 * Math.abs(p - 0.5);
    case 'saw':
      return 2 * p - 1 - polyBlep(p, step);
    default:
      // The second correction is shifted so that the falling edge counts as phase 0: with `pw`
      // 0.3, p = 0.3 becomes 0.
      return (p < pw ? 1 : -1) + polyBlep(p, step) - polyBlep((p + 1 - pw) % 1, step);
  }
}

export function osc(seconds: number, options: OscOptions = {}): Samples {
  const { type = 'sine', phase = 0, pw = 0.5 } = options;
  const freq = toCurve(options.freq ?? 440);
  const amp = toCurve(options.amp ?? 1);
  const out = silence(seconds);
  let p = phase;
  for (let i = 0; i < out.length; i++) {
    const t = i / SAMPLE_RATE;
    const f = freq(t);
    // A step of at most 0.5 keeps the two halves of `polyBlep` from overlapping.
    out[i] = waveAt(type, p, Math.min(0.5, Math.abs(f) / SAMPLE_RATE), pw) * amp(t);
    // Adding up the phase lets the pitch change at any sample without a break in the wave.
    p += f / SAMPLE_RATE;
    // Rounding down also brings a phase below zero, from a negative pitch, back between 0 and 1.
    p -= Math.floor(p);
  }
  return out;
}

/** White holds all pitches alike, pink falls towards the high ones, brown is only a rumble. */
export type NoiseColor = 'white' | 'pink' | 'brown';

interface NoiseOptions {
  readonly color?: NoiseColor;
  readonly amp?: Curve;
  readonly r?: Random;
}

/**
 * Sums running averages of different lengths. They live in the closure, so each noise starts with
 * fresh ones.
 */
function pinkNoise(): (w: number) => number {
  let [b0, b1, b2, b3, b4, b5, b6] = [0, 0, 0, 0, 0, 0, 0];
  return (w) => {
    b0 = 0.99886 * b0 + 0.0555179 * w;
    b1 = 0.99332 * b1 + 0.0750759 * w;
    b2 = 0.969 * b2 + 0.153852 * w;
    b3 = 0.8665 * b3 + 0.3104856 * w;
    b4 = 0.55 * b4 + 0.5329522 * w;
    b5 = -0.7616 * b5 - 0.016898 * w;
    const sum = b0 + b1 + b2 + b3 + b4 + b5 + b6 + 0.5362 * w;
    // Set after the sum, because it carries this sample's share over to the next.
    b6 = 0.115926 * w;
    return 0.11 * sum;
  };
}

function brownNoise(): (w: number) => number {
  let s = 0;
  return (w) => {
    // The division pulls the sum back towards zero; with input between -1 and 1 it can't leave
    // that range.
    s = (s + 0.02 * w) / 1.02;
    return 3.5 * s;
  };
}

export function noise(seconds: number, { color = 'white', amp = 1, r = Math.random }: NoiseOptions = {}): Samples {
  const tint = color === 'pink' ? pinkNoise() : color === 'brown' ? brownNoise() : (w: number) => w;
  const loud = toCurve(amp);
  const out = silence(seconds);
  // One draw a sample, whatever the color. A longer noise therefore shifts what later sounds get
  // from the same `r`.
  for (let i = 0; i < out.length; i++) out[i] = tint(2 * r() - 1) * loud(i / SAMPLE_RATE);
  return out;
}

interface PartialsOptions {
  readonly f0?: number;
  readonly ratios?: readonly number[];
  /** Seconds until a partial has lost two thirds of its strength. */
  readonly decays?: number | readonly number[];
  /**
   * By index; a missing one is silent. Without a list the strengths are 1, 1/2, 1/3 and so on.
   */
  readonly amps?: readonly number[];
  readonly r?: Random;
  /**
   * The largest shift as a part of the pitch: 0.004 is 0.4 percent up or down.
   */
  readonly detune?: number;
}

/** Something struck: a bell, a blade, a splinter of ice. */
export function partials(seconds: number, options: PartialsOptions = {}): Samples {
  const { f0 = 440, ratios = [1], decays = 0.3, amps, r = Math.random, detune = 0.004 } = options;
  const out = silence(seconds);
  ratios.forEach((ratio, k) => {
    const f = f0 * ratio * (1 + (2 * r() - 1) * detune);
    // Above half the sample rate a tone would fold back as a wrong lower one. A partial left out
    // here has made one draw instead of two, which changes the numbers for those after it.
    if (f >= HIGHEST) return;
    // A single decay is shortened for higher partials, 0.3 at ratio 4 to 0.15; a list is used
    // unchanged.
    const tau = typeof decays === 'number' ? decays / Math.sqrt(ratio) : (decays[k] ?? 0.1);
    const a = amps ? (amps[k] ?? 0) : 1 / (k + 1);
    const start = TAU * r();
    // After seven decays less than a thousandth is left, so the rest needn't be computed.
    const n = Math.min(out.length, Math.ceil(7 * tau * SAMPLE_RATE));
    // The last 50 ms, or a quarter if that is shorter, run straight down towards zero, so a
    // partial cut by the end of the buffer doesn't click.
    const m = Math.min(2205, Math.floor(n / 4));
    for (let i = 0; i < n; i++) {
      const weight = i >= n - m ? (n - i) / m : 1;
      const value = Math.sin((TAU * f * i) / SAMPLE_RATE + start) * Math.exp(-i / (SAMPLE_RATE * tau));
      out[i] = (out[i] ?? 0) + a * value * weight;
    }
  });
  return out;
}

// Filters

export type FilterKind = 'lp' | 'hp' | 'bp' | 'peak';

/** The five factors of a second-order filter, for one pitch and sharpness. */
function factors(kind: FilterKind, f: number, q: number, gain: number): [number, number, number, number, number] {
  const w0 = (TAU * f) / SAMPLE_RATE;
  const c = Math.cos(w0);
  const alpha = Math.sin(w0) / (2 * q);
  if (kind === 'peak') {
    // Decibels, used by 'peak' alone. The middle of the band is multiplied by the square of this:
    // 4 decibels give about 1.58.
    const a = 10 ** (gain / 40);
    const a0 = 1 + alpha / a;
    return [(1 + alpha * a) / a0, (-2 * c) / a0, (1 - alpha * a) / a0, (-2 * c) / a0, (1 - alpha / a) / a0];
  }
  const a0 = 1 + alpha;
  const [a1, a2] = [(-2 * c) / a0, (1 - alpha) / a0];
  // The middle of the band passes at full strength for any `q`; a sharper one lets less of the
  // surroundings through.
  if (kind === 'bp') return [alpha / a0, 0, -alpha / a0, a1, a2];
  const edge = (kind === 'lp' ? 1 - c : 1 + c) / 2 / a0;
  return [edge, (kind === 'lp' ? 2 : -2) * edge, edge, a1, a2];
}

/**
 * The four remembered samples stay when the factors change, so a moving filter runs on without
 * starting anew.
 */
export function biquad(input: Samples, kind: FilterKind, frequency: Curve, q: Curve = 0.707, gain = 0): Samples {
  const out = new Float32Array(input.length);
  const freq = toCurve(frequency);
  const sharp = toCurve(q);
  let [b0, b1, b2, a1, a2] = [0, 0, 0, 0, 0];
  let [x1, x2, y1, y2] = [0, 0, 0, 0];
  for (let i = 0; i < input.length; i++) {
    // Courses are read once in 16 samples, about every 0.36 ms, which saves most of the work.
    if (i % 16 === 0) {
      const t = i / SAMPLE_RATE;
      // Keeps the pitch between 15 and 19845 Hertz. The sharpness is held up as well, since 0
      // would be divided by in `factors`.
      const f = Math.min(HIGHEST, Math.max(15, freq(t)));
      [b0, b1, b2, a1, a2] = factors(kind, f, Math.max(0.1, sharp(t)), gain);
    }
    const x = input[i] ?? 0;
    const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
    out[i] = y;
  }
  return out;
}

interface FormantOptions {
  readonly pitch?: Curve;
  /** Hertz, sharpness and strength of each band that the throat lets through. */
  readonly formants?: readonly (readonly [number, number, number])[];
  readonly vibrato?: number;
  readonly vibratoRate?: number;
  readonly breath?: number;
  readonly r?: Random;
}

const THROAT = [
  [700, 6, 1],
  [1200, 8, 0.6],
  [2600, 10, 0.3],
] as const;

export function formantVoice(seconds: number, options: FormantOptions = {}): Samples {
  const { formants = THROAT, vibrato = 0, vibratoRate = 6, breath = 0.05, r = Math.random } = options;
  const pitch = toCurve(options.pitch ?? 300);
  // A vibrato of 0.02 moves 300 Hertz between 294 and 306.
  const freq = (t: number): number => pitch(t) * (1 + vibrato * Math.sin(TAU * vibratoRate * t));
  // Breath is mixed in before the bands, so it sounds through the same throat.
  const source = mixInto(osc(seconds, { type: 'saw', freq }), noise(seconds, { r }), 0, breath);
  const out = silence(seconds);
  for (const [hertz, q, gain] of formants) mixInto(out, biquad(source, 'bp', hertz, q), 0, gain);
  return out;
}

// Rooms

interface ReverbOptions {
  readonly size?: number;
  readonly damp?: number;
  readonly mix?: number;
  readonly tail?: number;
}

/**
 * Delays in samples before `size` stretches them; as they differ, the echoes don't fall together.
 * At size 0.6 the first becomes 1071, about 24 ms.
 */
const COMBS = [1116, 1188, 1277, 1356, 1422, 1491] as const;
const ALL_PASSES = [556, 441] as const;

/** Many echoes side by side, each duller than the one before. */
function comb(input: Samples, wet: Samples, delay: number, feedback: number, damp: number): void {
  const line = new Float32Array(delay);
  let s = 0;
  let at = 0;
  for (let i = 0; i < wet.length; i++) {
    // Read before it is overwritten: this is what went in `delay` samples ago.
    const o = line[at] ?? 0;
    s = o * (1 - damp) + s * damp;
    // Past the end of the input silence goes in, and the echoes ring on through the tail.
    line[at] = (input[i] ?? 0) + s * feedback;
    wet[i] = (wet[i] ?? 0) + o;
    at = (at + 1) % delay;
  }
}

/** Smears the echoes until they no longer can be counted. */
function smear(wet: Samples, delay: number): void {
  const line = new Float32Array(delay);
  let at = 0;
  for (let i = 0; i < wet.length; i++) {
    const b = line[at] ?? 0;
    const v = wet[i] ?? 0;
    wet[i] = b - v;
    line[at] = v + 0.5 * b;
    at = (at + 1) % delay;
  }
}

export function reverb(input: Samples, options: ReverbOptions = {}): Samples {
  const { size = 0.6, damp = 0.35, mix = 0.25, tail = 0.6 } = options;
  const n = input.length;
  const dry = input.slice();
  const k = Math.min(441, n);
  // Fades the last 10 ms of a copy, so that a sound cut short doesn't send a click into the echoes
  // and the caller's buffer stays untouched.
  for (let j = 0; j < k; j++) dry[n - 1 - j] = ((dry[n - 1 - j] ?? 0) * j) / k;
  const wet = new Float32Array(n + toSamples(tail));
  // The feedback must stay below 1 or the echoes would never die. Size 0.97 gives about 0.95; from
  // about 1.16 on it would be too much.
  for (const d of COMBS) comb(dry, wet, Math.round(d * (0.6 + 0.6 * size)), 0.7 + 0.26 * size, damp);
  for (const delay of ALL_PASSES) smear(wet, delay);
  // Six combs were added up, hence the division by 6. A mix of 0.25 keeps 0.875 of the dry sound.
  for (let i = 0; i < wet.length; i++) wet[i] = (dry[i] ?? 0) * (1 - mix / 2) + ((wet[i] ?? 0) * mix) / 6;
  return wet;
}

export const caveReverb = (input: Samples, mix = 0.38): Samples => reverb(input, { size: 0.97, tail: 1, mix });

// Putting it together

/** Adds a sound into another one; what lies past the end is dropped. */
export function mixInto(target: Samples, source: Samples, offset = 0, gain = 1): Samples {
  const from = toSamples(offset);
  // Below zero when the offset lies past the end; then nothing is added.
  const n = Math.min(source.length, target.length - from);
  for (let i = 0; i < n; i++) target[from + i] = (target[from + i] ?? 0) + (source[i] ?? 0) * gain;
  return target;
}

export type Mix = readonly (readonly [sound: Samples, offset?: number, gain?: number])[];

export function mixLayers(seconds: number, layers: Mix): Samples {
  const out = silence(seconds);
  // An offset or gain left out arrives as undefined and gets the default of `mixInto`.
  for (const [sound, offset, gain] of layers) mixInto(out, sound, offset, gain);
  return out;
}

/**
 * Changes the sound itself. Time counts from its own start, not from where it is mixed in later.
 */
export function applyEnv(sound: Samples, curve: Curve): Samples {
  const loud = toCurve(curve);
  for (let i = 0; i < sound.length; i++) sound[i] = (sound[i] ?? 0) * loud(i / SAMPLE_RATE);
  return sound;
}

export function scaleInPlace(sound: Samples, factor: number): Samples {
  for (let i = 0; i < sound.length; i++) sound[i] = (sound[i] ?? 0) * factor;
  return sound;
}

export function peakOf(sound: Samples): number {
  let most = 0;
  for (const value of sound) most = Math.max(most, Math.abs(value));
  return most;
}

interface FinishOptions {
  readonly peak?: number;
  readonly fadeIn?: number;
  readonly fadeOut?: number;
  readonly trim?: boolean;
}

/** Takes away what only shifts the loudspeaker, which would click at the ends. */
function centre(sound: Samples): void {
  let [x1, y1] = [0, 0];
  for (let i = 0; i < sound.length; i++) {
    const x = sound[i] ?? 0;
    // A constant input fades out: 1 becomes 1, 0.995, 0.990 and so on, while quick changes pass.
    y1 = x - x1 + 0.995 * y1;
    x1 = x;
    sound[i] = y1;
  }
}

/** The end of what can be heard, with a little air after it. */
function lastHeard(sound: Samples): number {
  const least = 0.0015 * peakOf(sound);
  let end = sound.length;
  // Stops at 50 ms at the latest. In pure silence `least` is 0, nothing is below it, and the whole
  // length stays.
  while (end > 2205 && Math.abs(sound[end - 1] ?? 0) < least) end--;
  return Math.min(sound.length, end + toSamples(0.01));
}

export function finishSound(sound: Samples, options: FinishOptions = {}): Samples {
  const { peak = 0.89, fadeIn = 0.001, fadeOut = 0.02, trim = true } = options;
  // The order matters: centring comes before the search for the end, the fades need the trimmed
  // ends, and the peak is measured last because fades may lower it.
  centre(sound);
  const out = sound.slice(0, trim ? lastHeard(sound) : sound.length);
  const end = out.length;
  const rise = Math.min(end, toSamples(fadeIn));
  for (let j = 0; j < rise; j++) out[j] = ((out[j] ?? 0) * j) / rise;
  // At most half the sound, so a very short one isn't all fade.
  const fall = Math.min(toSamples(fadeOut), Math.floor(end / 2));
  for (let j = 0; j < fall; j++) out[end - 1 - j] = ((out[end - 1 - j] ?? 0) * j) / fall;
  const most = peakOf(out);
  return most > 0 ? scaleInPlace(out, peak / most) : out;
}

/** A sound as a file of 16 bits a sample. */
export function encodeWav(samples: Samples, rate = SAMPLE_RATE): ArrayBuffer {
  const bytes = new ArrayBuffer(44 + 2 * samples.length);
  const view = new DataView(bytes);
  const word = (at: number, text: string): void => {
    for (let i = 0; i < text.length; i++) view.setUint8(at + i, text.charCodeAt(i));
  };
  word(0, 'RIFF');
  // The size that follows the first 8 bytes: the rest of the header, 36, and the samples.
  view.setUint32(4, 36 + 2 * samples.length, true);
  word(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  // Format 1 means plain samples without compression; then come one channel, the rate, bytes a
  // second, bytes a sample and bits a sample.
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, 2 * rate, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  word(36, 'data');
  view.setUint32(40, 2 * samples.length, true);
  samples.forEach((value, i) => {
    const held = Math.min(1, Math.max(-1, value));
    // The range reaches one step further down than up, so each side has its own factor and both
    // ends are met exactly.
    view.setInt16(44 + 2 * i, Math.trunc(held * (held < 0 ? 32768 : 32767)), true);
  });
  return bytes;
}
