import { audioOutput, type Output } from './output';
import { entryOf, filesOf, musicBase, type SoundEntry, soundIndex } from './samples';

/** Recorded music, where a deployment has some: streamed, and kept by the browser once it is here. */

const CACHE = 'vd-ses-1';
/** A file of no samples: playing it during the player's touch opens the element for the music that comes later. */
const SILENT_WAV = 'data:audio/wav;base64,UklGRiQAAABXQVZFZm10IBAAAAABAAEARKwAAIhYAQACABAAZGF0YQAAAAA=';

export interface Track {
  readonly key: string;
  readonly element: HTMLAudioElement;
  readonly gain: GainNode;
  readonly loud: number;
  state: 'loading' | 'ready' | 'failed';
}

const tracks = new Map<string, Track>();
const primed: HTMLAudioElement[] = [];
/** A touch has opened them. */
let opened = false;

export function primeTracks(): void {
  if (opened) return;
  while (primed.length < 2) primed.push(new Audio(SILENT_WAV));
  const open = (): boolean => (opened = true);
  for (const element of primed) element.play().then(open, () => {});
}

const openCache = (): Promise<Cache | null> =>
  typeof caches === 'undefined' ? Promise.resolve(null) : caches.open(CACHE).catch(() => null);

async function fetchTrack(url: string): Promise<string | null> {
  try {
    const cache = await openCache();
    let answer = await cache?.match(url);
    if (!answer) {
      answer = await fetch(url);
      if (!answer.ok || !answer.headers.get('content-type')?.startsWith('audio/')) return null;
      await cache?.put(url, answer.clone()).catch(() => {});
    }
    return URL.createObjectURL(await answer.blob());
  } catch {
    return null;
  }
}

const addressOf = (entry: SoundEntry): string => new URL(musicBase() + (filesOf(entry)[0] ?? ''), location.href).href;

/** Drops what the list of music no longer names. */
export async function pruneTracks(): Promise<void> {
  const cache = await openCache();
  if (!cache) return;
  const wanted = Object.values(soundIndex()?.music ?? {}).map((entry) => entry && addressOf(entry));
  try {
    for (const { url } of await cache.keys()) if (!wanted.includes(url)) await cache.delete(url);
  } catch {
    // What stays too long only takes room.
  }
}

async function load(track: Track, entry: SoundEntry, { context }: Output): Promise<void> {
  const source = await fetchTrack(addressOf(entry));
  if (!source) {
    track.state = 'failed';
    return;
  }
  try {
    track.element.src = source;
    context.createMediaElementSource(track.element).connect(track.gain);
    track.state = 'ready';
  } catch {
    track.state = 'failed';
  }
}

/** The track of a key, which starts to load when it is asked for first; nothing when there is none. */
export function musicTrack(key: string): Track | null {
  const known = tracks.get(key);
  if (known) return known;
  const output = audioOutput();
  const entry = entryOf(soundIndex()?.music, key);
  if (!output || !entry) return null;
  const element = primed.pop() ?? new Audio();
  element.loop = true;
  element.preload = 'auto';
  const gain = new GainNode(output.context, { gain: 0 });
  gain.connect(output.music);
  const track: Track = { key, element, gain, loud: entry.g ?? 1, state: 'loading' };
  tracks.set(key, track);
  void load(track, entry, output);
  return track;
}
