import type { KingRoute } from '../../core/types/cube';
import { CUBE_KING_NIGHTS, CUBE_TIER_FLOORS } from './record';

/** What a phase of the Cube Realm is reckoned with. Lists go by pickaxe tier, sky tier, shape or level, as their line says. */

// Work and wages

/** More of the job that the lord pays for: how willingly it is done, and how well. */
export const CUBE_FOCUS_WANT = 0.5;
export const CUBE_FOCUS_BONUS = 0.25;
/** Share of all points that goes to the city's pool. */
export const CUBE_CITY_CUT = 0.2;
/** Points of a hero for being there, in twentieths, and their factor by sky tier. */
export const CUBE_SHIFT_POINTS = 0.5;
export const CUBE_TIER_POINTS = [1, 1.15, 1.3, 1.5, 1.75] as const;
/** Weight of a job that the tower needs now. */
export const CUBE_NEED_WEIGHT = 3;
export const CHEST_CHANCE = 0.3;
export const ISLE_CHEST_CHANCE = 0.35;
/** Chests of the isles hold so many times the points. */
export const CUBE_DEEP_CHEST = 2;

/** Build work of a hero of rating 1 in one phase; a floor takes one unit. */
export const CUBE_WORK = 0.5;
export const CUBE_INSTALL_WORK = 0.25;
export const CUBE_RECHARGE_WORK = 0.02;
/** Wood of a defence level, by kind and level. */
export const CUBE_INSTALL_WOOD = [
  [0, 15, 30, 60],
  [0, 10, 20, 40],
  [0, 10, 20, 40],
] as const;

// Arms, by pickaxe tier, sky tier or level

export const CUBE_PICK_POWER = [1, 1.2, 1.45, 1.75, 2.1, 2.5] as const;
/** Extra strength of bows and turrets with each sky tier. */
export const CUBE_RANGED_TIER = 0.1;
export const CUBE_TURRET_POWER = [0, 1, 2, 3.5] as const;
export const CUBE_TURRET_SHAPE = [1.15, 1, 1] as const;
export const CUBE_TURRET_KING = 0.5;
/** So much less often heroes fall off a high tower, with each level of its turret. */
export const CUBE_TURRET_COVER = 0.2;
/** Material from each kill of the turret; wood comes four times as much. */
export const CUBE_TURRET_ORE = 0.25;
export const CUBE_TORCH_BONUS = [0, 0.1, 0.2, 0.35] as const;
export const CUBE_TORCH_WORK = [0, 0.1, 0.2, 0.35] as const;
export const CUBE_SPIKE_CAP = [0, 5, 9, 14] as const;
export const CUBE_SPIKE_WOOD = 4;
export const CUBE_BRIDGE_HELP = 0.25;

// The night's waves

export const CUBE_WAVE_GROWTH = 0.09;
export const CUBE_KING_WAVE = 1.25;
export const CUBE_RED_WAVE = 1.5;
/**
 * Share of the creatures that fly over spikes, and share that never finds the base, by sky tier. So few fly that a night behind
 * good guards and spikes can be a clean one.
 */
export const CUBE_FLYERS = [0, 0.02, 0.03, 0.04, 0.05] as const;
export const CUBE_TIER_SHIELD = [0, 0.08, 0.16, 0.24, 0.32] as const;

// The tower's base, by shape

/** Base that one creature destroys. */
export const CUBE_HIT = 0.03;
export const CUBE_WARD_STEP = 0.1;
export const CUBE_SHAPE_STURDY = [1, 0.9, 1.25] as const;
/** Wood of a full repair, in twenties. */
export const CUBE_REPAIR_WOOD = [1, 0.8, 1.3] as const;
export const CUBE_COLLAPSE = 0.25;
export const CUBE_COLLAPSE_SHAPE = [1, 1.15, 0.8] as const;
export const CUBE_BASE_AFTER = 0.5;
export const CUBE_FALL_SHAPE = [1, 0.7, 0.85] as const;
export const CUBE_STORM = 0.12;

// The Square King

export const CUBE_KING_TIER = [12, 15, 19, 24, 30] as const;
export const CUBE_NEAR_BONUS = 1.5;
export const CUBE_CROWN_RANGED = 1.5;
export const CUBE_GUARD_CUT = 0.5;
/** Shares of his health at which his guards come down, and at which his crown lies open. */
export const CUBE_KING_STEPS = [2 / 3, 1 / 3] as const;
/** Base that a whole night of his blows destroys. */
export const CUBE_POUND = 0.45;
export const CUBE_CROWN_POUND = 1.5;
export const CUBE_SECOND_POUND = 0.5;
export const CUBE_KING_POINTS = 0.3;

export function cubeSkyTier(floors: number): number {
  let tier = 0;
  while (floors >= (CUBE_TIER_FLOORS[tier + 1] ?? Number.POSITIVE_INFINITY)) tier++;
  return tier;
}

export interface FloorCost {
  readonly wood: number;
  readonly mat: number;
  /** Material needed besides wood, 0 for none. */
  readonly t: number;
}

const SHAPE_COST = [1, 0.9, 1.15] as const;

/** What a floor is made of; the ground tier needs wood alone, each later one an ore of its own. */
export function floorCost(floor: number, shape: number): FloorCost {
  const size = SHAPE_COST[shape] ?? 1;
  const tier = cubeSkyTier(floor);
  return { wood: size * (9 + 1.1 * floor), mat: tier > 0 ? size * (3 + 0.25 * floor) : 0, t: tier };
}

/** Half a bridge. */
export const BRIDGE_HALF = { wood: 40, t: 2, mat: 10, work: 1.5 } as const;

/** The King's phase when the night begins: each night has its own, unless his wounds have brought on a later one. */
export function cubeKingStartPhase(night: number, hp: number, max: number): number {
  const wounded = CUBE_KING_STEPS.filter((step) => hp <= step * max + 1e-9).length;
  return Math.max(CUBE_KING_NIGHTS.indexOf(night), wounded, 0);
}

/** The King's health and phase after a share of the night, as the round foresaw it. */
export function cubeKingPhase(
  { p0, d }: Pick<KingRoute, 'p0' | 'd'>,
  before: number,
  after: number,
  max: number,
  progress: number,
): { hp: number; p: number } {
  let last = 2;
  while (last > p0 && !((d[last] ?? 0) > 0)) last--;
  let start = 0;
  let from = before;
  for (let p = p0; ; p++) {
    const length = d[p] ?? 0;
    const to = p >= last ? after : Math.min(from, max * (CUBE_KING_STEPS[p] ?? 0));
    if (p >= last || progress <= start + length) {
      const share = length > 0 ? Math.min(1, Math.max(0, progress - start) / length) : 1;
      return { hp: from + (to - from) * share, p };
    }
    start += length;
    from = to;
  }
}
