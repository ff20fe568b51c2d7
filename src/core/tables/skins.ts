/*
 * Builds a fixed catalogue of looks from a short list of pairs, then derives lookup tables from it
 * by id, by position and by class. An id leads through SKIN_BY_ID to a tier number, and that
 * number leads to prices and bonuses in SKIN_TIERS, so skins of one tier share the same values.
 * The tables are filled once at load from SKINS, which is why they stand below it.
 */
import { t } from '../i18n';
import { said, spoken, type Words } from '../said';

/** Other looks for the hero classes, two for each. */

export interface SkinTier {
  readonly gems: number;
  readonly gold: number;
  readonly atk: number;
  readonly hp: number;
  readonly def: number;
}
/**
 * Tier 1 sits at index 0 and tier 2 at index 1, so readers must subtract one.
 */
export const SKIN_TIERS: readonly [SkinTier, SkinTier] = [
  { gems: 200, gold: 25_000, atk: 0.04, hp: 0.04, def: 0.03 },
  { gems: 500, gold: 150_000, atk: 0.08, hp: 0.08, def: 0.06 },
];

export interface Skin {
  readonly id: string;
  readonly cls: string;
  readonly icon: string;
  readonly tier: 1 | 2;
}
/**
 * The class is part of the id, so the berserker's and the warrior's 'dragon' stay two separate
 * keys.
 */
const pair = (cls: string, first: [string, string], second: [string, string]): Skin[] => [
  { id: `${cls}.${first[0]}`, cls, icon: first[1], tier: 1 },
  { id: `${cls}.${second[0]}`, cls, icon: second[1], tier: 2 },
];
export const SKINS: readonly Skin[] = [
  ...pair('streamer', ['neon', '🌃'], ['idol', '🌟']),
  ...pair('golem', ['moss', '🌿'], ['magma', '🌋']),
  ...pair('berserker', ['wolf', '🐺'], ['dragon', '🐉']),
  ...pair('cyborg', ['chrome', '🛡️'], ['quantum', '⚛️']),
  ...pair('farmer', ['harvest', '🌻'], ['pumpkin', '🎃']),
  ...pair('pirate', ['ghost', '☠️'], ['admiral', '⚓']),
  ...pair('priest', ['moon', '🌙'], ['sun', '☀️']),
  ...pair('bard', ['court', '🎭'], ['flame', '🔥']),
  ...pair('shaman', ['bone', '💀'], ['spirit', '👻']),
  ...pair('warrior', ['silver', '⚜️'], ['dragon', '🐲']),
  ...pair('ranger', ['leaf', '🍃'], ['frost', '❄️']),
  ...pair('mage', ['time', '⏳'], ['cosmos', '🌌']),
  ...pair('tank', ['bronze', '🔔'], ['obsidian', '🌑']),
  ...pair('rogue', ['raven', '🪶'], ['lotus', '🪷']),
  ...pair('engineer', ['steam', '⚙️'], ['tesla', '⚡']),
  ...pair('medic', ['field', '🩹'], ['angel', '😇']),
  ...pair('gambler', ['velvet', '🎩'], ['jackpot', '💰']),
];
export const SKIN_BY_ID: Readonly<Record<string, Skin>> = Object.fromEntries(SKINS.map((s) => [s.id, s]));
/**
 * Positions follow the order of SKINS; inserting a pair in the middle shifts the index of every
 * later skin.
 */
export const SKIN_INDEX: Readonly<Record<string, number>> = Object.fromEntries(SKINS.map((s, i) => [s.id, i]));
export const SKIN_CLASSES: readonly string[] = [...new Set(SKINS.map((s) => s.cls))];
export const skinsOfClass = (cls: string): Skin[] => SKINS.filter((s) => s.cls === cls);
/**
 * An unknown id counts as tier 0, which looks up index -1, finds nothing and gives null.
 */
export const skinTierOf = (id: string): SkinTier | null => SKIN_TIERS[(SKIN_BY_ID[id]?.tier ?? 0) - 1] ?? null;
export const skinCalled = (id: string): Words => said(`skin.name.${id}`);
export const skinName = (id: string) => spoken(skinCalled(id));
export const skinDesc = (id: string) => t(`skin.desc.${id}`);
/**
 * Takes a position as in SKIN_INDEX, not an id; a position outside the list costs 0.
 */
export const skinGemPrice = (index: number): number => skinTierOf(SKINS[index]?.id ?? '')?.gems ?? 0;
