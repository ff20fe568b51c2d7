import { nameSeed, type Random } from '../../../core/rand';
import type { Samples } from './dsp';

/** The effects' sounds by their short names, and how the player treats each. */

/** Weapons, blows, magic, voices, creatures, rewards and nature. */
const CATEGORIES = ['silah', 'darbe', 'buyu', 'ses', 'yaratik', 'odul', 'doga'] as const;
type SoundCategory = (typeof CATEGORIES)[number];

interface SoundOptions {
  readonly gain: number;
  /** So many may start within a thirtieth of a second. */
  readonly limit: number;
  readonly priority: number;
  /** How far the pitch strays from play to play. */
  readonly rate: number;
  readonly loop: boolean;
}

export interface SoundRecipe extends SoundOptions {
  readonly id: string;
  readonly category: SoundCategory;
  readonly description: string;
  readonly render: (r: Random) => Samples;
}

const DEFAULTS: SoundOptions = { gain: 1, limit: 3, priority: 0, rate: 0.05, loop: false };

/** In the order in which they were registered. */
export const SOUNDS: Record<string, SoundRecipe | undefined> = Object.create(null);

export function registerSound(
  id: string,
  category: SoundCategory,
  description: string,
  options: Partial<SoundOptions>,
  render: (r: Random) => Samples,
): void {
  SOUNDS[id] = { ...DEFAULTS, ...options, id, category, description, render };
}

export const byCategory = (): Record<SoundCategory, SoundRecipe[]> =>
  Object.fromEntries(
    CATEGORIES.map((category) => [category, Object.values(SOUNDS).filter((one) => one?.category === category)]),
  ) as Record<SoundCategory, SoundRecipe[]>;

/** What a variant of a sound is made from: the same in every run. */
export const variantSeed = (id: string, seed: number, variant: number): number =>
  seed * 1000 + variant * 7919 + (nameSeed(id) % 100000);

/** One row of a table of sounds. */
export type SoundRow = readonly [
  category: SoundCategory,
  description: string,
  options: Partial<SoundOptions>,
  render: (r: Random) => Samples,
];
