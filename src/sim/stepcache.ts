import type { City } from '../core/types/city';
import type { Hero } from '../core/types/hero';
import type { Monster } from '../core/types/monster';
import type { Zone } from '../core/zones';

/**
 * What the sub-steps of one city step share, gathered once at its start instead of by each of them.
 * Working storage: never saved, worth nothing between steps, reused to spare the collector.
 */

export interface ZoneCount {
  /** Living heroes in the zone or on their way to it. */
  heroes: number;
  plain: number;
  boss: boolean;
  moon: number;
  moonBoss: boolean;
  mini: boolean;
  rivals: number;
  elites: number;
}

export const stepCache = {
  /** Steps since the city was founded; sub-steps that run every n-th step test it. */
  tickIndex: 0,
  /** Rises with every step of any city: what was worked out under another stamp is stale. */
  stamp: 0,
  quiet: false,
  zones: [] as readonly Zone[],
  counts: [] as ZoneCount[],
  /** Attackers at the city, everything with zone -1. */
  wallFoes: 0,
  /** Hunting heroes whose class heals, strengthens or guards others. */
  supporters: 0,
};

/** The heroes and monsters of the city whose step runs. */
export let heroById = new Map<number, Hero>();
export let monsterById = new Map<number, Monster>();
/** By zone: the boss that a hero is fighting. */
export const engagedBoss = new Map<number, Monster>();
/** By zone: the boss that an ally helps to fight. */
export const helpedBoss = new Map<number, Monster>();

const emptyCount = (): ZoneCount => ({
  heroes: 0,
  plain: 0,
  boss: false,
  moon: 0,
  moonBoss: false,
  mini: false,
  rivals: 0,
  elites: 0,
});

interface Lookups {
  heroes: Map<number, Hero>;
  monsters: Map<number, Monster>;
}
const lookups = new WeakMap<City, Lookups>();

/** Filling a map anew costs far more than finding that nothing has changed since the last step. */
function matchIds<T extends { id: number }>(known: Map<number, T>, list: readonly T[]): void {
  let same = known.size === list.length;
  for (let i = 0; same && i < list.length; i++) {
    const one = list[i];
    same = one !== undefined && known.get(one.id) === one;
  }
  if (same) return;
  known.clear();
  for (const one of list) known.set(one.id, one);
}

/** Turns the lookups to a city, and brings them up to date with its lists. */
export function lookUpIn(city: City): void {
  let own = lookups.get(city);
  if (!own) {
    own = { heroes: new Map(), monsters: new Map() };
    lookups.set(city, own);
  }
  heroById = own.heroes;
  monsterById = own.monsters;
  matchIds(heroById, city.heroes);
  matchIds(monsterById, city.monsters);
}

export function clearStepCache(zones: readonly Zone[]): void {
  stepCache.stamp++;
  stepCache.zones = zones;
  stepCache.wallFoes = 0;
  stepCache.supporters = 0;
  engagedBoss.clear();
  helpedBoss.clear();
  while (stepCache.counts.length < zones.length) stepCache.counts.push(emptyCount());
  for (const count of stepCache.counts) {
    count.heroes = 0;
    count.plain = 0;
    count.boss = false;
    count.moon = 0;
    count.moonBoss = false;
    count.mini = false;
    count.rivals = 0;
    count.elites = 0;
  }
}

/** Heroes in the zone or bound for it in this step. */
export function zoneHeroCount(zone: number): number {
  return stepCache.counts[zone]?.heroes ?? 0;
}
