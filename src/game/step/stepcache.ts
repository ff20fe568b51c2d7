import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';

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

/** The heroes of the city whose step runs. */
export let heroById = new Map<number, Hero>();
/** By zone: the boss that a hero is fighting. */
export let engagedBoss = new Map<number, Monster>();
/** By zone: the boss that an ally helps to fight. */
export let helpedBoss = new Map<number, Monster>();

export const emptyCount = (): ZoneCount => ({
  heroes: 0,
  plain: 0,
  boss: false,
  moon: 0,
  moonBoss: false,
  mini: false,
  rivals: 0,
  elites: 0,
});

const heroMaps = new WeakMap<City, Map<number, Hero>>();

/** Turns the lookup to a city. Filling a map anew costs far more than finding that nobody has come or gone. */
export function lookUpHeroes(city: City): void {
  const { heroes } = city;
  const own = heroMaps.get(city) ?? new Map<number, Hero>();
  if (own.size === 0) heroMaps.set(city, own);
  heroById = own;
  let same = own.size === heroes.length;
  for (let i = 0; same && i < heroes.length; i++) {
    const hero = heroes[i];
    same = hero !== undefined && own.get(hero.id) === hero;
  }
  if (same) return;
  own.clear();
  for (const hero of heroes) own.set(hero.id, hero);
}

let stamps = 0;

/** Lays aside what the step shares, while another city needs the room; gives the way back. */
export function layCacheAside(): () => void {
  const cache = { ...stepCache };
  const [heroes, engaged, helped] = [heroById, engagedBoss, helpedBoss];
  stepCache.counts = [];
  engagedBoss = new Map();
  helpedBoss = new Map();
  return () => {
    Object.assign(stepCache, cache);
    heroById = heroes;
    engagedBoss = engaged;
    helpedBoss = helped;
  };
}

export function clearStepCache(city: City): void {
  stepCache.stamp = ++stamps;
  stepCache.zones = cityZones(city);
  stepCache.supporters = 0;
  engagedBoss.clear();
  helpedBoss.clear();
  while (stepCache.counts.length < stepCache.zones.length) stepCache.counts.push(emptyCount());
}

/** Heroes in the zone or bound for it in this step. */
export function zoneHeroCount(zone: number): number {
  return stepCache.counts[zone]?.heroes ?? 0;
}
