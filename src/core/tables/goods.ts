import { t } from '../i18n';
import { percent } from '../math';
import { type Named, named } from '../said';
import type { City } from '../types/city';

/** Things that heroes find and the Steward keeps in the storehouse. */

export interface Good extends Named {
  readonly id: string;
  readonly desc: string;
  readonly src: string;
  readonly icon: string;
  readonly ask: number;
  /** Chance of a find per kill, in the zones of `home` by world. */
  readonly drop: number;
  readonly home: readonly [readonly number[], readonly number[]];
  /** Crystal and ores: used by buildings and machines, not by heroes. */
  readonly raw?: boolean;
}
/** Seconds that sand takes off a build, and that a drum or charm works. */
export const SAND_TIME = 600;
/** Work that is nearly done needs no help. */
export const WORTH_SKIPPING = 60;
export const BUFF_TIME = 300;
export const DRUM_BONUS = 0.2;
export const CHARM_BONUS = 0.25;
/** Books teach less and less beyond this level: half as much after so many. */
export const TOME_SOFTCAP = 200;
const TOME_HALF = 20;
const FIGURES = {
  min: SAND_TIME / 60,
  buff: BUFF_TIME / 60,
  drum: percent(DRUM_BONUS),
  charm: percent(CHARM_BONUS),
  top: TOME_SOFTCAP,
  half: TOME_HALF,
};
const good = (
  id: string,
  icon: string,
  ask: number,
  drop: number,
  home: Good['home'] = [[], []],
  raw = false,
): Good => ({
  id,
  ...named(`data.good.${id}.name`),
  desc: t(`data.good.${id}.desc`, FIGURES),
  src: t(`data.good.${id}.src`),
  icon,
  ask,
  drop,
  home,
  ...(raw ? { raw } : {}),
});
export const GOODS: readonly Good[] = [
  good('sand', '⏳', 1, 0.0004, [
    [2, 3],
    [1, 6],
  ]),
  good('tome', '📘', 1.5, 0.0002, [[1, 5], [2]]),
  good('drum', '🥁', 1.2, 0.00015, [[4], [3, 7]]),
  good('charm', '🍀', 1.2, 0.00015, [[0], [0]]),
  good('ley', '🔮', 8, 0, [[], []], true),
  good('orik', '🟠', 6, 0, [[], []], true),
  good('eter', '🔷', 9, 0, [[], []], true),
];
export const GOOD_BY_ID: Readonly<Record<string, Good>> = Object.fromEntries(GOODS.map((g) => [g.id, g]));

export const AD_PRICE_RATIO = 0.5;
const tomeFalloff = (level: number): number =>
  level <= TOME_SOFTCAP ? 1 : 0.5 ** ((level - TOME_SOFTCAP) / TOME_HALF);
export const tomeXpMul = (level: number): number => 0.5 * tomeFalloff(level);
export const tomePct = (level: number): number => {
  const pct = tomeXpMul(level) * 100;
  return pct >= 10 ? Math.round(pct) : Number(pct.toPrecision(2));
};
export const xpLevel = (level: number): number => Math.min(level, TOME_SOFTCAP);

/** Ley crystals that each level of the Warp Machine takes. */
export const WARP_LEY_COST = [0, 3, 5, 8] as const;
export const TURTLE_MIN_CHANCE = 0.03;
export const TURTLE_MIN_CHANCE_CAUTIOUS = 0.07;

export function buffActive(city: City, id: 'drum' | 'charm'): boolean {
  return (city.buffs?.[id] ?? 0) > city.time;
}

// Alliance quests
export const ALLY_QUEST_KINDS = ['boss', 'mission', 'tax'] as const;
export const ALLY_QUEST_ICONS = { boss: '👑', mission: '📜', tax: '💰' } as const;
export const allyQuestReward = (l: number) => ({
  gold: 20 + 10 * l,
  h1: Number(l >= 3) + Number(l >= 7),
  chest: Number(l >= 5) + Number(l >= 9),
  mvpGold: 10 + 5 * l,
  mvpRelic: l >= 6 ? 1 : 0,
});
export const allyAtkPerk = (l: number): number => 0.01 * (l - 1);
export const ALLY_PERK_LEVELS = [3, 5, 6, 7, 9] as const;
