import type { CueName } from '../../art/sound/cues';
import type { AtmosphereName } from './land/def';

/** What the dungeons look and sound like, in tables. */

export const VIEWER_BG = 0x86b3a6;
/** Whatever comes through a portal, or out of a creature. */
export const SPIRIT_COLOR = 0xb4ffe0;
/** For hazards without a colour of their own, and the ground under a slam. */
export const WARN_COLOR = 0xffb040;

/** What is heard around, by dungeon. */
export const DUNGEON_AMBIENCE: Readonly<Record<string, string>> = {
  avorman: 'forest',
  volkan: 'lava',
  selale: 'shore',
  buzul: 'ice',
  magara: 'cave',
  zirve: 'ice',
};

interface SlamPalette {
  readonly ring: number;
  readonly debris: number;
  readonly smoke: number;
}

const FOREST_SLAM: SlamPalette = { ring: 0xd8ffb0, debris: 0x8a7c5a, smoke: 0x9a8c6a };
const SLAM_PALETTES: Readonly<Record<string, SlamPalette>> = {
  avorman: FOREST_SLAM,
  volkan: { ring: 0xffc070, debris: 0x5a3a28, smoke: 0x4a3c36 },
  selale: { ring: 0xc8f4ff, debris: 0x6a7a68, smoke: 0x9ab4b0 },
  buzul: { ring: 0xe8f6ff, debris: 0x9aaabb, smoke: 0xe4ecf2 },
  magara: { ring: 0xd8b4ff, debris: 0x4a4250, smoke: 0x6a6070 },
  zirve: { ring: 0xe0f0ff, debris: 0x8a9ab0, smoke: 0xdce6f0 },
};
export const slamPalette = (dungeon: string): SlamPalette => SLAM_PALETTES[dungeon] ?? FOREST_SLAM;

/** What a dungeon throws at its visitors, by effect: its colour on the ground, and how it begins and lands. */
export const HAZARDS: Readonly<Record<string, { readonly color: number; readonly cues: readonly [CueName, CueName] }>> =
  {
    atesTopu: { color: 0xff6a20, cues: ['breath', 'explode'] },
    gayzer: { color: 0x8fe0ff, cues: ['whoosh', 'slam'] },
    buzSarkiti: { color: 0xa8e4ff, cues: ['whoosh', 'slam'] },
    tasSarkit: { color: 0xd8b48a, cues: ['thud', 'slam'] },
    ayazGullesi: { color: 0xbfe6ff, cues: ['missile', 'explode'] },
  };

export const DAYLIGHT: Readonly<Record<AtmosphereName, number>> = { gunduz: 0.85, gunBatimi: 0.32, gece: 0.08 };

/** From which camp on the camera comes round, and how far: seen from behind, a castle's gate is nothing but walls. */
export const COMES_ROUND: Readonly<Record<string, { readonly camp: number; readonly turn: number }>> = {
  zirve: { camp: 6, turn: 2.05 },
};

/** A run is always seen in the same light: day more often than sunset, and that more often than night. */
export function atmosphereForSeed(seed: number): AtmosphereName {
  const draw = (Math.imul(seed ^ 2_654_435_769, 2_246_822_507) >>> 0) % 100;
  return draw < 55 ? 'gunduz' : draw < 80 ? 'gunBatimi' : 'gece';
}

/** Which attacks a creature shows for a blow and for a slam, where it isn't its first. */
const SLAMS_WITH_SECOND = new Set([
  ...['golKurbagasi', 'obsidyenAkrep', 'magmaDevi', 'volkanKaplumbagasi'],
  ...['sazBalikcili', 'caglayanYilani', 'selaleDevi', 'buzdisiMors', 'karAdami', 'buzulMamutu'],
  ...['isikYem', 'sarkitGolemi', 'kayaYutan', 'ayazMuhafizi'],
  ...['kiragiGargoyli', 'ayazDevi', 'kiragiEjderi', 'satoBekcisi'],
]);
const STRIKES_WITH_SECOND = new Set(['yosunGolemi', 'uluGeyik']);
/** They never slam: one of so many blows is their second attack. */
const STRIKES_WITH_BOTH = new Set(['lavSemenderi', 'kayaYengeci', 'buzTilkisi', 'magaraYarasasi', 'kristalOrumcek']);
const SECOND_SHARE = 1 / 3;

export function strikeOf(creature: string): number {
  const second = STRIKES_WITH_SECOND.has(creature) || (STRIKES_WITH_BOTH.has(creature) && Math.random() < SECOND_SHARE);
  return second ? 1 : 0;
}
export const slamOf = (creature: string): number => (SLAMS_WITH_SECOND.has(creature) ? 1 : 0);
