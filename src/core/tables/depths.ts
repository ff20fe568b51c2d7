import { polarPoint } from '../map/layout';
import type { Point } from '../types/hero';

/** The dig field below the land: where it lies, what is found there, and what it takes to dig. */

export const DEPTHS_CENTER: Point = polarPoint(1750, 190);
export const DEPTHS_HALF = 320;
export const inDepths = (x: number, z: number): boolean =>
  Math.abs(x - DEPTHS_CENTER[0]) <= DEPTHS_HALF && Math.abs(z - DEPTHS_CENTER[1]) <= DEPTHS_HALF;
/** The spot below a point of the city map. */
export const depthsPos = (x: number, z: number): Point => [DEPTHS_CENTER[0] + x, DEPTHS_CENTER[1] + z];

/** Radius and direction of the tunnel mouths, in the order in which they open. */
export const DEPTHS_MOUTHS: readonly Point[] = [
  [85, 75],
  [90, 205],
  [100, 340],
  [110, 150],
  [115, 265],
  [100, 22],
];
export const depthsMouthCount = (guild: number): number => (guild > 0 ? Math.min(6, guild + 1) : 0);
export const maxVeins = (guild: number): number => 30 + 10 * Math.max(1, guild);
export const depthsFindMul = (guild: number): number => 1 + 0.15 * Math.max(0, guild - 1);

export const VEIN_KIND_CHANCE = [0.81, 0.14, 0.05] as const;
export const VEIN_KIND_MUL = [1, 2.5, 6, 4] as const;
export const VEIN_RESPAWN = [60, 120] as const;
export const VEIN_ORE_SHARE = 0.2;
export const VEIN_XP_SHARE = 0.5;
export const VEIN_APPROACH_R = 1.6;

/** Mining kits 0 to 5. */
export const kitOfGuild = (guild: number): number => Math.min(5, guild);
export const KIT_DIG_MUL = [0, 1, 1.2, 1.4, 1.6, 1.8] as const;
export const KIT_FIND_BONUS = [0, 0, 0.1, 0.2, 0.35, 0.5] as const;
export const KIT_PRICE_MINUTES = [0, 8, 20, 45, 90, 180] as const;
export const KIT_ICONS = ['', '⛏️', '🔦', '⛑️', '🪢', '💎'] as const;
/** Drill rigs 0 to 3, and the guild levels that sell them. */
export const RIG_FIND_MUL = [1, 1.5, 2, 2.5] as const;
export const RIG_GUILD_LEVEL = [3, 4, 5] as const;
export const RIG_PRICE_MINUTES = [0, 240, 600, 1500] as const;

/** Value in kills, and weight of the draw. */
export const ANTIQUES = [
  { id: 'coin', icon: '🪙', mul: 12, w: 5 },
  { id: 'ring', icon: '💍', mul: 16, w: 4 },
  { id: 'tablet', icon: '📜', mul: 22, w: 3 },
  { id: 'idol', icon: '🗿', mul: 30, w: 2 },
  { id: 'crown', icon: '👑', mul: 40, w: 1 },
] as const;
export const ANTIQUE_CHANCE = 0.025;

export const DEPTHS_ORES = ['orik', 'eter'] as const;
export const ORE_FIND_CHANCE = { orik: 0.008, eter: 0.006 } as const;
export const DEEP_VEIN_ORE_MUL = { orik: 1.5, eter: 3 } as const;
export const HOME_ORE_MUL = 0.5;
export const OFFLINE_ORE_MUL = 0.25;

export const DEEP_AMBUSH_CHANCE = [0.03, 0.12] as const;
export const DEEP_MONSTERS = ['deepbat', 'deepcrawler', 'deepgolem'] as const;
export const DEEP_MONSTER_HP_MUL = 2.5;
export const DEEP_MONSTER_LEVEL_ADD = 4;
export const DEEP_MONSTER_RANK_STEP = 0.15;
export const DEEP_AMBUSH_DMG = 0.45;
export const DEEP_AMBUSH_DMG_STEP = 0.15;

export const MINE_MOTIVES = ['stuck', 'grief', 'save', 'prim', 'ad', 'luck'] as const;
export type MineMotive = (typeof MINE_MOTIVES)[number];
export const MINE_MOTIVE_WEIGHT: Readonly<Record<MineMotive, number>> = {
  stuck: 0.3,
  grief: 0.35,
  save: 0.25,
  prim: 0.6,
  ad: 0.12,
  luck: 0.15,
};
export const MINE_BONUS_TRAIT_MUL: Readonly<Record<string, number>> = { greedy: 1.5, cautious: 0.8 };
export const MINE_TRAIT_CHANCE: Readonly<Record<string, number>> = { cautious: 0.08, brave: -0.08 };
export const MINE_CHANCE_MAX = 0.7;
export const MINE_BONUS_STEPS = [0, 0.1, 0.25, 0.5, 1] as const;
