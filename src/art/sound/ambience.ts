import { clamp } from '../../core/math';
import { isTouchDevice } from '../../settings/gfx';
import { makeSound } from './madecues';
import { audioOutput, type Output } from './output';
import { decodeSample, entryOf, filesOf, LOCAL_SOUNDS, type SoundEntry, soundIndex } from './samples';
import { synthTone } from './synth';
import { isMuted } from './volume';

/** What lies under the game's sounds: the air of the land in view, birds by day, crickets at night, and the rain. */

/** How much of a land's birds and crickets is heard; elsewhere there are none. */
const NATURE: Readonly<Record<string, number>> = {
  meadow: 0.7,
  forest: 0.5,
  highland: 0.4,
  shore: 0.35,
  rocks: 0.3,
  ruins: 0.2,
  timeless: 0.2,
  crystal: 0.1,
};
/** The air of lands is made here where nobody has recorded it. */
const LAND = 'z.';
/** Seconds of silence after which a loop gives back what it took. */
const RELEASE = 120;
const GLIDE = 1.2;
const RAIN_GLIDE = 0.8;
const STEPS = 20;

interface LandHeard {
  readonly key: string;
  /** How fully the camera is in it. */
  readonly w: number;
}

interface Loop {
  readonly key: string;
  readonly entry: SoundEntry | null;
  state: 'idle' | 'loading' | 'playing' | 'failed';
  wanted: number;
  set: number;
  seen: number;
  quiet: number;
  source: AudioBufferSourceNode | null;
  gain: GainNode | null;
}

const loops = new Map<string, Loop>();
let theme: '' | 'yd' = '';
let generation = 0;
let natureIn = 2;
let rain: GainNode | null = null;
let rainStep = 0;

/** The New Realm has its own air and music: `yd`, or nothing for the home city. */
export function setSoundTheme(prefix: '' | 'yd'): void {
  theme = prefix;
}
export const soundTheme = (): '' | 'yd' => theme;

// Loops

function resolve(key: string): { name: string; entry: SoundEntry | null } | null {
  const recorded = soundIndex()?.amb;
  for (const name of theme ? [`${theme}.${key}`, key] : [key]) {
    const entry = entryOf(recorded, name);
    if (entry) return { name, entry };
  }
  return key.startsWith(LAND) ? { name: key, entry: null } : null;
}

function loopOf(key: string): Loop | null {
  const found = resolve(key);
  if (!found) return null;
  const { name, entry } = found;
  let loop = loops.get(name);
  if (!loop) {
    loop = {
      key: name,
      entry,
      state: 'idle',
      wanted: 0,
      set: 0,
      seen: 0,
      quiet: 0,
      source: null,
      gain: null,
    };
    loops.set(name, loop);
  }
  return loop;
}

/** The place where the sound after `length` samples looks most like the one at the start. */
function bestSeam(buffer: AudioBuffer, length: number, hint: number): number {
  const from = Math.max(9, Math.round(0.6 * hint));
  const to = Math.min(Math.round(1.4 * hint), buffer.length - length - 9);
  const channels = Array.from({ length: buffer.numberOfChannels }, (_, i) => buffer.getChannelData(i));
  let best = Math.round(hint);
  let least = Number.POSITIVE_INFINITY;
  for (let at = from; at <= to; at++) {
    let cost = 0;
    for (const samples of channels) {
      for (let k = at - 8; k <= at + 8; k++) cost += ((samples[k] ?? 0) - (samples[k + length] ?? 0)) ** 2;
    }
    if (cost < least) [best, least] = [at, cost];
  }
  return best;
}

const HEARD = 0.0001;

/** Where a recording repeats without a seam, in seconds. */
function findLoopPoints(buffer: AudioBuffer, n?: number, p?: number): { start: number; end: number } {
  const { sampleRate, duration } = buffer;
  if (n !== undefined && p !== undefined && n + p <= duration) {
    const length = Math.round(n * sampleRate);
    const start = bestSeam(buffer, length, p * sampleRate);
    return { start: start / sampleRate, end: (start + length) / sampleRate };
  }
  const samples = buffer.getChannelData(0);
  const head = samples.subarray(0, Math.ceil(0.3 * sampleRate)).findIndex((value) => Math.abs(value) >= HEARD);
  const start = Math.max(0, head) / sampleRate;
  let last = samples.length;
  while (last > 0 && Math.abs(samples[last - 1] ?? 0) < HEARD) last--;
  const end = last ? last / sampleRate : duration;
  return { start, end: n !== undefined && start + n <= duration ? start + n : end };
}

function apply(loop: Loop, context: AudioContext): void {
  const { wanted, set, gain, entry } = loop;
  if (!gain || (Math.abs(wanted - set) <= 0.02 && wanted > 0 === set > 0)) return;
  if (wanted === 0) loop.quiet = context.currentTime;
  loop.set = wanted;
  gain.gain.setTargetAtTime(wanted * (entry?.g ?? 1), context.currentTime, GLIDE);
}

const bufferOf = ({ context }: Output, { key, entry }: Loop): Promise<AudioBuffer | null> =>
  entry
    ? decodeSample(context, LOCAL_SOUNDS + (filesOf(entry)[0] ?? ''), isTouchDevice())
    : makeSound(context, key, 0).catch(() => null);

async function begin(loop: Loop, output: Output): Promise<void> {
  loop.state = 'loading';
  const { context, effects } = output;
  const buffer = await bufferOf(output, loop);
  if (!buffer) {
    loop.state = 'failed';
    return;
  }
  const { start, end } = loop.entry
    ? findLoopPoints(buffer, loop.entry.n, loop.entry.p)
    : { start: 0, end: buffer.duration };
  loop.gain = new GainNode(context, { gain: 0 });
  loop.source = new AudioBufferSourceNode(context, { buffer, loop: true, loopStart: start, loopEnd: end });
  loop.source.connect(loop.gain).connect(effects);
  loop.source.start(0, start + Math.random() * (end - start));
  loop.state = 'playing';
  loop.set = 0;
  loop.quiet = context.currentTime;
  apply(loop, context);
}

/** Wants a loop at a level from 0 to 1; false when there is none and something else has to stand in for it. */
function setAmbienceLoop(key: string, level: number): boolean {
  const output = audioOutput();
  const loop = output && loopOf(key);
  if (!loop || loop.state === 'failed') return false;
  loop.wanted = level;
  loop.seen = generation;
  if (loop.state === 'idle' && level > 0) void begin(loop, output);
  else apply(loop, output.context);
  return true;
}

function hasAmbience(key: string): boolean {
  const loop = loopOf(key);
  return loop !== null && loop.state !== 'failed';
}

function release(loop: Loop): void {
  loop.source?.stop();
  loop.gain?.disconnect();
  loop.source = loop.gain = null;
  loop.state = 'idle';
}

/** Whatever nobody wanted this time fades out, and goes after a long silence. */
function sweep({ context }: Output): void {
  for (const loop of loops.values()) {
    if (loop.seen !== generation) {
      loop.wanted = 0;
      apply(loop, context);
    }
    if (loop.state === 'playing' && loop.set === 0 && context.currentTime - loop.quiet > RELEASE) release(loop);
  }
}

// Birds and crickets

function bird(loud: number): void {
  const base = 2300 + 1200 * Math.random();
  const chirps = 2 + Math.floor(3 * Math.random());
  for (let i = 0; i < chirps; i++) {
    synthTone({
      hertz: base + 300 * Math.random(),
      lasts: 0.07,
      wave: 'sine',
      gain: 0.025 * loud,
      sweep: 900 + 600 * Math.random(),
      delay: i * (0.09 + 0.05 * Math.random()),
    });
  }
}

function cricket(loud: number): void {
  const hertz = 4100 + 300 * Math.random();
  for (const delay of [0, 0.06, 0.12]) synthTone({ hertz, lasts: 0.035, wave: 'sine', gain: 0.012 * loud, delay });
}

/** Calls once in a while; gives the seconds until the next one. */
function callNature(daylight: number, wet: number, loud: number, recorded: { day: boolean; night: boolean }): number {
  if (wet > 0.3 || loud < 0.25) return 3;
  if (daylight > 0.4) {
    if (!recorded.day) bird(loud);
    return 4 + 9 * Math.random();
  }
  if (daylight >= 0.2) return 2;
  if (!recorded.night) cricket(loud);
  return 0.8 + 1.2 * Math.random();
}

const NOWHERE: LandHeard = { key: '', w: 0 };

export function updateAmbience(dt: number, daylight: number, wet: number, land: LandHeard = NOWHERE): void {
  const output = audioOutput();
  // A stopped clock would keep the birds and let them all sing at once.
  if (output?.context.state !== 'running' || isMuted()) return;
  generation++;
  const dry = 1 - clamp(1.5 * wet, 0, 1);
  const loud = 1 - land.w * (1 - (NATURE[land.key] ?? 0));
  if (land.key) setAmbienceLoop(LAND + land.key, land.w * (1 - 0.4 * clamp(wet, 0, 1)));
  const recorded = {
    day: setAmbienceLoop('day', clamp((daylight - 0.25) / 0.3, 0, 1) * dry * loud),
    night: setAmbienceLoop('night', clamp((0.3 - daylight) / 0.15, 0, 1) * dry * loud),
  };
  setAmbienceLoop('rain', Math.round(wet * STEPS) / STEPS);
  sweep(output);
  natureIn -= dt;
  if (natureIn <= 0) natureIn = callNature(daylight, wet, loud, recorded);
}

/** All loops fade out: another place than the city is on screen. */
export function ambienceIdle(): void {
  generation++;
  const output = audioOutput();
  if (output) sweep(output);
}

// Rain

function makeRain({ context, effects, noise }: Output): GainNode {
  const source = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
  const gain = new GainNode(context, { gain: 0 });
  source
    .connect(new BiquadFilterNode(context, { type: 'highpass', frequency: 500 }))
    .connect(new BiquadFilterNode(context, { type: 'lowpass', frequency: 3800 }))
    .connect(gain)
    .connect(effects);
  source.start();
  return gain;
}

export function setRainLevel(level: number): void {
  const output = audioOutput();
  const step = Math.round(level * STEPS) / STEPS;
  if (!output || step === rainStep) return;
  rainStep = step;
  const recorded = hasAmbience('rain');
  if (!rain && !recorded && step > 0) rain = makeRain(output);
  rain?.gain.setTargetAtTime(recorded ? 0 : 0.09 * step, output.context.currentTime, RAIN_GLIDE);
}
