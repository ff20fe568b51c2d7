import { HOUSING_LIMIT } from '../../core/formulas/cityrules';
import { lordFame } from '../../core/formulas/formulas';
import { steadyIncome } from '../../core/formulas/income';
import { fmtNum, t } from '../../core/i18n';
import { called, type Named, named, said, type Words } from '../../core/said';
import { citiesOf, sumOf } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import { RELICS } from '../../core/tables/relics';
import { HERO_LEVEL_MAX } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';

/** Counters of a lord's life, over both his cities. Each has three named tiers, one above them, and then repeats for ever. */

export interface Achievement extends Named {
  readonly id: string;
  readonly icon: string;
  /** What there is to do for a threshold. */
  readonly what: (threshold: number) => string;
  readonly tiers: readonly [number, number, number];
  readonly value: (root: City) => number;
  /** The most there can ever be. */
  readonly max?: number;
}

export interface AchievementGain {
  def: Achievement;
  tier: number;
  gold: number;
  /** Where the gold lies. */
  city: City;
}

const achievement = (
  id: string,
  icon: string,
  tiers: Achievement['tiers'],
  value: Achievement['value'],
  max?: number,
): Achievement => ({
  id,
  icon,
  ...named(`game.ach.${id}.name`),
  what: (threshold) => t(`game.ach.${id}.what`, { n: fmtNum(threshold) }),
  tiers,
  value,
  ...(max === undefined ? {} : { max }),
});

function topLevel(root: City): number {
  let top = 0;
  for (const { heroes } of citiesOf(root)) for (const { level } of heroes) if (level > top) top = level;
  return top;
}

/** The same count in each of the lord's cities, taken together. */
const inAll =
  (count: (city: City) => number): Achievement['value'] =>
  (root) =>
    sumOf(root, count);

function relicCount({ relics }: City): number {
  let n = 0;
  for (const id in relics) n += relics[id] ?? 0;
  return n;
}

const ALL_RELICS = RELICS.reduce((sum, { max }) => sum + max, 0);

export const ACHIEVEMENTS: readonly Achievement[] = [
  achievement(
    'kills',
    '🗡️',
    [500, 5000, 25_000],
    inAll(({ totals }) => totals.kills),
  ),
  achievement(
    'bosses',
    '👑',
    [5, 25, 100],
    inAll(({ totals }) => totals.bosses),
  ),
  achievement(
    'wb',
    '🐉',
    [1, 5, 15],
    inAll(({ worldBoss }) => worldBoss.kills),
  ),
  achievement(
    'arena',
    '🏟️',
    [3, 15, 50],
    inAll(({ arena }) => arena.wins),
  ),
  achievement(
    'pop',
    '👥',
    [10, 30, 60],
    inAll(({ heroes }) => heroes.length),
    HOUSING_LIMIT,
  ),
  achievement('level', '⭐', [10, 25, 40], topLevel, HERO_LEVEL_MAX),
  achievement(
    'tax',
    '💰',
    [5000, 50_000, 500_000],
    inAll(({ totals }) => totals.tax),
  ),
  achievement(
    'trade',
    '🏪',
    [10_000, 100_000, 1_000_000],
    inAll(({ totals }) => totals.shop + totals.service),
  ),
  achievement('relics', '🏺', [1, 8, 20], relicCount, ALL_RELICS),
  achievement('fame', '🌟', [100, 500, 1500], lordFame),
  achievement(
    'lairs',
    '🕳️',
    [1, 10, 40],
    inAll(({ lair }) => lair.destroyed ?? 0),
  ),
  achievement('legends', '🎖️', [1, 5, 10], ({ legends }) => legends.length),
  achievement(
    'deaths',
    '💀',
    [10, 100, 500],
    inAll(({ totals }) => totals.deaths),
  ),
];

/** Levels with a name of their own: bronze, silver, gold, platinum. */
const NAMED = 4;

export const achLevel = (city: City, id: string): number => city.achievements[id] ?? 0;
export const achShownTier = (city: City, id: string): number => Math.min(NAMED, achLevel(city, id));

/** What the next level asks for; nothing when the achievement is finished. */
export function achThreshold({ tiers, max }: Achievement, level: number): number | undefined {
  if (level < tiers.length) return tiers[level];
  const next = tiers[2] * 5 * 2 ** (level - 3);
  if (max === undefined || next <= max) return next;
  return level === 3 && max > tiers[2] ? max : undefined;
}

export const achTierCalled = (level: number): Words => {
  const tier = { k: 'game.ach.tiers', i: Math.min(level, NAMED - 1) };
  return level < NAMED ? tier : said('game.ach.repeat', { tier, n: level - 2 });
};

const FIRST_REWARDS = [
  [250, 2],
  [1500, 5],
  [8000, 10],
] as const;

function achReward(city: City, level: number): readonly [gold: number, fame: number] {
  const fixed = FIRST_REWARDS[level];
  if (fixed) return fixed;
  const minutes = level === 3 ? 15 : 5;
  return [Math.round((minutes * Math.max(20, steadyIncome(city))) / 10) * 10, level === 3 ? 10 : 2];
}

/** The richer city has the gold, by its own income. */
function grant(root: City, def: Achievement, level: number): AchievementGain {
  const city = citiesOf(root).reduce((best, one) => (steadyIncome(one) > steadyIncome(best) ? one : best));
  const [gold, fame] = achReward(city, level);
  city.treasury += gold;
  root.fameBonus += fame;
  pushLog(city, line('game.ach.log', { name: called(def), tier: achTierCalled(level), gold, fame }), 'good');
  return { def, tier: level, gold, city };
}

/** Records every level reached. The named ones are all paid, of the repeats only one at a time. */
export function checkAchievements(root: City): AchievementGain[] {
  const gains: AchievementGain[] = [];
  for (const def of ACHIEVEMENTS) {
    const before = achLevel(root, def.id);
    const value = def.value(root);
    let level = before;
    let repeatPaid = false;
    for (let next = achThreshold(def, level); next !== undefined && value >= next; next = achThreshold(def, level)) {
      if (level < NAMED || !repeatPaid) gains.push(grant(root, def, level));
      if (level >= NAMED) repeatPaid = true;
      level++;
    }
    if (level !== before) root.achievements[def.id] = level;
  }
  return gains;
}
