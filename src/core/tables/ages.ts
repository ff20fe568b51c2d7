import { t } from '../i18n';
import { clamp } from '../math';
import { type Named, named } from '../said';
import { DAY_MS, HOUR_S } from '../spans';
import type { City } from '../types/city';

/** What a lord takes along into each New Age. */

/** Gold at the start of an Age, by level. */
const START_GOLD = [0, 1500, 5000, 15_000, 40_000, 100_000] as const;
/** Companions who join the founders, one a level. */
const COMPANIONS = ['tank', 'medic', 'rogue', 'engineer'] as const;
const BUILD_STEP = 0.06;

export interface AgeNode extends Named {
  readonly id: string;
  readonly icon: string;
  readonly desc: string;
  /** Age points of each level. */
  readonly cost: readonly number[];
  readonly effect: (level: number) => string;
}

function node(id: string, icon: string, cost: readonly number[], amount: (level: number) => number): AgeNode {
  const key = `age.node.${id}`;
  return {
    id,
    ...named(`${key}.name`),
    icon,
    desc: t(`${key}.desc`),
    cost,
    effect: (level) => t(`${key}.effect`, { n: amount(level) }),
  };
}
export const AGE_NODES: readonly AgeNode[] = [
  node('gold', '💰', [8, 12, 18, 26, 38], (level) => START_GOLD[level] ?? 0),
  node('build', '🏗️', [8, 12, 18, 26, 38], (level) => Math.round(level * BUILD_STEP * 100)),
  node('offline', '🌙', [8, 12, 18, 26, 38], (level) => level),
  node('class', '🎭', [10, 16, 24, 36], (level) => level),
  node('banner', '🚩', [6, 12, 24], (level) => level),
];
export const AGE_NODE_BY_ID: Readonly<Record<string, AgeNode>> = Object.fromEntries(AGE_NODES.map((n) => [n.id, n]));
export const isAgeNodeId = (id: string): boolean => Object.hasOwn(AGE_NODE_BY_ID, id);

export const cityAge = (city: City): number => Math.max(1, Math.floor(city.age ?? 1));
export const ageTreePoints = (city: City): number => Math.max(0, Math.floor(city.agePts ?? 0));
export const ageNodeMax = (id: string): number => AGE_NODE_BY_ID[id]?.cost.length ?? 0;
export const ageNodeLevel = (city: City, id: string): number =>
  clamp(Math.floor(city.ageTree?.[id] ?? 0), 0, ageNodeMax(id));

/** What all that the tree still lacks costs; beyond it points buy nothing. */
export const ageTreeCost = (city: City): number =>
  AGE_NODES.flatMap(({ id, cost }) => cost.slice(ageNodeLevel(city, id))).reduce((sum, points) => sum + points, 0);

/** Factor of every construction time. */
export const ageBuildMul = (city: City): number => 1 - BUILD_STEP * ageNodeLevel(city, 'build');
export const ageOfflineSecs = (city: City): number => HOUR_S * ageNodeLevel(city, 'offline');
export const ageGoldBonus = (city: City): number => START_GOLD[ageNodeLevel(city, 'gold')] ?? 0;
export const ageClasses = (city: City): readonly string[] => COMPANIONS.slice(0, ageNodeLevel(city, 'class'));

/** Ready for looks that an age gives: the ages and banners that a city has reached, as `age:2` and `banner:1`. */
export function ageUnlocks(city: City): string[] {
  const ids: string[] = [];
  for (let n = 2; n <= cityAge(city); n++) ids.push(`age:${n}`);
  for (let n = 1; n <= ageNodeLevel(city, 'banner'); n++) ids.push(`banner:${n}`);
  return ids;
}

/** What an age's points are counted by, and how much of it counts at most. */
export const AGE_POINTS = {
  realm: { per: 2 },
  legend: { per: 2 },
  wb: { per: 3, most: 5 },
  level: { per: 10 },
  gold: { most: 10 },
  boss: { most: 12 },
  zone: { most: 12 },
  hall: {},
} as const;
/** No raids on a city whose lord has begun a new age. */
export const AGE_SHIELD_MS = DAY_MS;

/** Age points for gold, counted in the unit that the New Age sets. */
export const goldAgePoints = (n: number): number =>
  Math.min(AGE_POINTS.gold.most, Math.floor(2 * Math.log2(1 + Math.max(0, Math.floor(n)))));
