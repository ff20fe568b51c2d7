import { peakOf, SAMPLE_RATE, type Samples } from '../../src/art/sound/made/dsp';
import { loudness } from '../../src/art/sound/made/loudness';

/** Hears a sound as numbers: how long, how loud, how high, and how much it resembles another one. */

const WINDOW = 2048;
/** Third octaves from a drum's skin to a cymbal's hiss. */
const BANDS = 23;
const LOWEST = 60;
/** Moments that are looked at: close together at the beginning, where the ear listens most. */
const MOMENTS = Array.from({ length: 30 }, (_, k) => 3 * (k / 30) ** 1.8);
/** Decibels below the loudest spot at which a sound counts as silent. */
const FLOOR = -42;

export interface Heard {
  readonly sound: Samples;
  readonly name: string;
  readonly seconds: number;
  /** The largest sample; above 1 it tears. */
  readonly peak: number;
  readonly loudness: number;
  /** Steps at the very ends, which are heard as clicks. */
  readonly click: number;
  /** Decibels of each band over the whole sound, the strongest being 0. */
  readonly bands: readonly number[];
  /** The same moment by moment, and last how much of each moment is one tone rather than noise. */
  readonly picture: readonly Float64Array[];
}

const ANGLES = Array.from({ length: WINDOW / 2 }, (_, k) => (-2 * Math.PI * k) / WINDOW);
const COS = ANGLES.map(Math.cos);
const SIN = ANGLES.map(Math.sin);

/** Splits a stretch of samples into its pitches, in place. */
function fourier(re: Float64Array, im: Float64Array): void {
  const n = re.length;
  for (let i = 1, j = 0; i < n; i++) {
    let bit = n >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) [re[i], re[j]] = [re[j] ?? 0, re[i] ?? 0];
  }
  for (let size = 2; size <= n; size *= 2) {
    const [half, step] = [size / 2, n / size];
    for (let start = 0; start < n; start += size) {
      for (let k = 0; k < half; k++) {
        const [a, b] = [start + k, start + k + half];
        const [c, s] = [COS[k * step] ?? 0, SIN[k * step] ?? 0];
        const [x, y] = [re[b] ?? 0, im[b] ?? 0];
        const [u, v] = [x * c - y * s, x * s + y * c];
        re[b] = (re[a] ?? 0) - u;
        im[b] = (im[a] ?? 0) - v;
        re[a] = (re[a] ?? 0) + u;
        im[a] = (im[a] ?? 0) + v;
      }
    }
  }
}

/** Energy in each band, and the share of the four strongest pitches. */
function momentAt(sound: Samples, at: number): Float64Array {
  const re = new Float64Array(WINDOW);
  const im = new Float64Array(WINDOW);
  const from = Math.round(at * SAMPLE_RATE);
  for (let i = 0; i < WINDOW; i++) {
    re[i] = (sound[from + i] ?? 0) * (0.5 - 0.5 * Math.cos((2 * Math.PI * i) / WINDOW));
  }
  fourier(re, im);
  const moment = new Float64Array(BANDS + 1);
  const powers: number[] = [];
  for (let k = 1; k < WINDOW / 2; k++) {
    const power = (re[k] ?? 0) ** 2 + (im[k] ?? 0) ** 2;
    const band = Math.floor(3 * Math.log2((k * SAMPLE_RATE) / WINDOW / LOWEST));
    if (band >= 0 && band < BANDS) moment[band] = (moment[band] ?? 0) + power;
    powers.push(power);
  }
  const all = powers.reduce((sum, power) => sum + power, 1e-9);
  const strongest = powers.sort((a, b) => b - a).slice(0, 12);
  moment[BANDS] = strongest.reduce((sum, power) => sum + power, 0) / all;
  return moment;
}

const decibels = (energy: number, most: number): number =>
  Math.max(FLOOR, 10 * Math.log10(energy / (most + 1e-20) + 1e-12));

export function hear(name: string, sound: Samples): Heard {
  const picture = MOMENTS.map((at) => momentAt(sound, at));
  const sums = Array.from({ length: BANDS }, (_, band) =>
    picture.reduce((sum, moment) => sum + (moment[band] ?? 0), 0),
  );
  const most = Math.max(...picture.flatMap((moment) => [...moment.subarray(0, BANDS)]));
  for (const moment of picture)
    for (let band = 0; band < BANDS; band++) moment[band] = decibels(moment[band] ?? 0, most);
  return {
    sound,
    name,
    seconds: sound.length / SAMPLE_RATE,
    peak: peakOf(sound),
    loudness: loudness(sound),
    click: Math.max(Math.abs(sound[0] ?? 0), Math.abs(sound.at(-1) ?? 0)),
    bands: sums.map((sum) => decibels(sum, Math.max(...sums))),
    picture,
  };
}

/** Mean difference in decibels wherever one of the two can be heard; a tone and a noise differ the more. */
export function difference(a: Heard, b: Heard): number {
  let sum = 0;
  let heard = 0;
  a.picture.forEach((moment, i) => {
    const other = b.picture[i];
    if (!other) return;
    const tonal = 14 * Math.abs((moment[BANDS] ?? 0) - (other[BANDS] ?? 0));
    for (let band = 0; band < BANDS; band++) {
      const [x, y] = [moment[band] ?? FLOOR, other[band] ?? FLOOR];
      const weight = Math.max(x, y) - FLOOR;
      sum += weight * (Math.abs(x - y) + tonal);
      heard += weight;
    }
  });
  return heard ? sum / heard : 0;
}

const BARS = ' ▁▂▃▄▅▆▇█';
export const bars = ({ bands }: Heard): string =>
  bands.map((level) => BARS[Math.round((1 - level / FLOOR) * (BARS.length - 1))]).join('');
