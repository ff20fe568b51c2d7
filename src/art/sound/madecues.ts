import { insist } from '../../settings/patience';
import type { Bank } from './banks';
import { CUE_NAMES, CUES, type CueName } from './cues';
import { openBakery } from './made/bakery';
import type { Samples } from './made/dsp';
import { variantSeed } from './made/registry';

/** The cues that are made here: each once a visit, on a thread of its own. */

const RATE = 44100;
/** A short sound is heard so often that it needs a second take. */
const SHORT = 0.6;
const SEED = 1;
/** Tunes and signals keep their pitch; blows and steps never sound twice alike. */
const STRAY = 0.03;

const bakery = openBakery(() => new Worker(new URL('./bake.worker.ts', import.meta.url), { type: 'module' }));
const made = new Map<CueName, Bank>();
const wanted = new Map<CueName, Promise<Bank>>();

const loadMaker = () => Promise.all([import('./render'), import('./made/dsp')]);
let maker: ReturnType<typeof loadMaker> | null = null;

async function makeByHand(name: string, seed: number): Promise<Samples> {
  // Whoever is offline at his first touch hears them later.
  maker ??= insist(loadMaker);
  const [{ renderAny }, { soundRandom }] = await maker;
  // Each in a task of its own: between two of them the city is drawn.
  await new Promise((resolve) => setTimeout(resolve));
  return renderAny(name, soundRandom(seed));
}

/** Samples of a cue or of a land's air. */
export async function makeSound(
  context: AudioContext,
  name: string,
  take: number,
  urgent = false,
): Promise<AudioBuffer> {
  const seed = variantSeed(name, SEED, take);
  const samples = (await bakery.ask({ id: name, seed }, urgent)) ?? (await makeByHand(name, seed));
  const buffer = context.createBuffer(1, samples.length, RATE);
  buffer.copyToChannel(samples, 0);
  return buffer;
}

const lengthOf = (name: CueName): number => Math.max(...CUES[name].layers.map(({ at = 0, lasts }) => at + lasts));

async function make(context: AudioContext, name: CueName, urgent: boolean): Promise<Bank> {
  const short = lengthOf(name) < SHORT;
  const first = await makeSound(context, name, 0, urgent);
  const bank: Bank = { buffers: [first], gain: 1, stray: short && !CUES[name].hall ? STRAY : 0, last: -1 };
  made.set(name, bank);
  if (short) void makeSound(context, name, 1).then((second) => bank.buffers.push(second));
  return bank;
}

export const madeCue = (name: CueName): Bank | undefined => made.get(name);

/** The cue as soon as it is there; one that somebody waits for is made before all others. */
export function makeCue(context: AudioContext, name: CueName, urgent = true): Promise<Bank> {
  const known = wanted.get(name);
  if (known) {
    if (urgent) bakery.hurry(({ id }) => id === name);
    return known;
  }
  const bank = make(context, name, urgent);
  wanted.set(name, bank);
  return bank;
}

export function makeAllCues(context: AudioContext): void {
  for (const name of CUE_NAMES) void makeCue(context, name, false);
}
