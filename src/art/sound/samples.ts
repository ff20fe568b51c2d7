import { server } from '../../net/address';
import { isTouchDevice } from '../../settings/gfx';
import type { Bank } from './banks';

/** Recorded sounds, where a deployment has some: an index names their files. Without it the game makes all by itself. */

export interface SoundEntry {
  readonly f: string | readonly string[];
  /** Gain. */
  readonly g?: number;
  /** How far the pitch strays. */
  readonly r?: number;
  /** A loop's length in seconds, and about where it starts. */
  readonly n?: number;
  readonly p?: number;
}
type Section = Readonly<Record<string, SoundEntry | undefined>>;
interface SoundIndex {
  readonly sfx?: Section;
  readonly voice?: Section;
  readonly amb?: Section;
  music?: Section;
  /** Sounds of effects that are recorded, each in a file of its name: `kilicVurus` in `kilicVurus.wav`. */
  readonly wav?: readonly string[];
}

export const LOCAL_SOUNDS = `${import.meta.env?.BASE_URL ?? '/'}ses/`;
export const musicBase = (): string => (server.base ? `${server.base}/ses/` : LOCAL_SOUNDS);

/** `?synth` plays only what is made here. */
const synthOnly = new URLSearchParams(globalThis.location?.search ?? '').has('synth');
const SMALL_RATE = 22050;

let index: SoundIndex | null = null;
let loading: Promise<void> | null = null;
let voices: Promise<Map<string, AudioBuffer[]>> | null = null;
const banks = new Map<string, Bank>();

export const soundIndex = (): SoundIndex | null => index;
export const recordedCue = (name: string): Bank | undefined => banks.get(name);

export const filesOf = ({ f }: SoundEntry): readonly string[] => (typeof f === 'string' ? [f] : f);
export const entryOf = (section: Section | undefined, key: string): SoundEntry | undefined =>
  section && Object.hasOwn(section, key) ? section[key] : undefined;

async function fetchSoundIndex(base: string): Promise<SoundIndex | null> {
  try {
    const answer = await fetch(`${base}index.json`, { cache: 'no-cache' });
    if (!answer.ok || !answer.headers.get('content-type')?.includes('json')) return null;
    const found: unknown = await answer.json();
    return found !== null && typeof found === 'object' ? (found as SoundIndex) : null;
  } catch {
    return null;
  }
}

/** All channels in one, as loud as they were together. */
function mixDown(context: AudioContext, buffer: AudioBuffer): AudioBuffer {
  const { numberOfChannels, length, sampleRate } = buffer;
  if (numberOfChannels < 2) return buffer;
  const mono = context.createBuffer(1, length, sampleRate);
  const out = mono.getChannelData(0);
  const part = 1 / Math.sqrt(numberOfChannels);
  for (let channel = 0; channel < numberOfChannels; channel++) {
    buffer.getChannelData(channel).forEach((value, i) => {
      out[i] = (out[i] ?? 0) + part * value;
    });
  }
  return mono;
}

function decoderAt(context: AudioContext, rate: number): BaseAudioContext {
  try {
    return rate ? new OfflineAudioContext(1, 1, rate) : context;
  } catch {
    return context;
  }
}

export async function decodeSample(
  context: AudioContext,
  url: string,
  mono: boolean,
  rate = 0,
): Promise<AudioBuffer | null> {
  try {
    const answer = await fetch(url);
    if (!answer.ok) return null;
    const buffer = await decoderAt(context, rate).decodeAudioData(await answer.arrayBuffer());
    return mono ? mixDown(context, buffer) : buffer;
  } catch {
    return null;
  }
}

/** One file after the other: a start doesn't flood the network. */
async function takesOf(context: AudioContext, entry: SoundEntry, rate = 0): Promise<AudioBuffer[]> {
  const takes: AudioBuffer[] = [];
  for (const file of filesOf(entry).slice(0, isTouchDevice() ? 2 : 4)) {
    const take = await decodeSample(context, LOCAL_SOUNDS + file, true, rate);
    if (take) takes.push(take);
  }
  return takes;
}

async function load(context: AudioContext, settled: () => void): Promise<void> {
  const found = await fetchSoundIndex(LOCAL_SOUNDS);
  if (!found) return;
  index = found;
  if (server.base) {
    const shipped = found.music;
    found.music = {};
    void fetchSoundIndex(musicBase()).then((theirs) => {
      found.music = theirs ? (theirs.music ?? {}) : shipped;
      if (theirs) settled();
    });
  } else settled();
  for (const [name, entry] of Object.entries(found.sfx ?? {})) {
    if (!entry) continue;
    const buffers = await takesOf(context, entry);
    if (buffers.length) banks.set(name, { buffers, gain: entry.g ?? 1, stray: entry.r ?? 0.04, last: -1 });
  }
}

/** Loads what there is, once; `settled` is called when the list of music is known. */
export function loadSoundIndex(context: AudioContext, settled: () => void): Promise<void> {
  loading ??= synthOnly ? Promise.resolve() : load(context, settled);
  return loading;
}

async function decodeVoices(context: AudioContext): Promise<Map<string, AudioBuffer[]>> {
  await loading;
  const found = new Map<string, AudioBuffer[]>();
  for (const [key, entry] of Object.entries(index?.voice ?? {})) {
    if (!entry) continue;
    const takes = await takesOf(context, entry, isTouchDevice() ? SMALL_RATE : 0);
    const { g = 1 } = entry;
    if (g !== 1) {
      for (const take of takes) {
        const samples = take.getChannelData(0);
        for (let i = 0; i < samples.length; i++) samples[i] = (samples[i] ?? 0) * g;
      }
    }
    if (takes.length) found.set(key, takes);
  }
  return found;
}

/** Recorded shouts of the heroes by group and sound. */
export function loadVoiceBanks(context: AudioContext): Promise<Map<string, AudioBuffer[]>> {
  voices ??= decodeVoices(context);
  return voices;
}

/** The effects' sounds that lie here as files. */
export async function recordedSounds(): Promise<readonly string[]> {
  await loading;
  return index?.wav ?? [];
}
