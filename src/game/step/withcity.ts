import { dist2 } from '../../core/math';
import { cityChanged, isRealm } from '../../core/state/city';
import { heroClass } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { cityTerrain } from '../land/isleterrain';
import { keepLand, useLandOf } from '../land/obstacles';
import { eventsFrom } from './events';
import { countMonsters, keepLists, lookUpIn, monsterById, monstersChanged } from './fieldlists';
import { clearStepCache, engagedBoss, helpedBoss, layCacheAside, stepCache } from './stepcache';

/**
 * Roads, walls, who is who and how many hunt where: the rules look all that up for one city at a time. A world step turns
 * the look-ups to its own city; whoever else has something to do in a city does it through `withCity`.
 */

const ENGAGE_DIST2 = 12 * 12;

/** The zone a hero hunts in or walks to, -1 for none. */
function boundZone(hero: Hero): number {
  if (hero.state === 'dead' || hero.state === 'gone') return -1;
  if (hero.zone >= 0) return hero.zone;
  return hero.goal.k === 'zone' ? (hero.goal.zone ?? -1) : -1;
}

export function countHeroes(city: City): void {
  for (const hero of city.heroes) {
    const zone = boundZone(hero);
    const count = zone >= 0 ? stepCache.counts[zone] : undefined;
    if (count) count.heroes++;
    if (hero.state === 'hunting' && heroClass(hero)?.role) stepCache.supporters++;
  }
}

export function findFoughtBosses(city: City): void {
  for (const hero of city.heroes) {
    if (hero.state !== 'hunting' || hero.zone < 0 || hero.target < 0) continue;
    const boss = monsterById.get(hero.target);
    if (!boss?.boss || boss.hp <= 0 || boss.zone !== hero.zone) continue;
    if (dist2(hero.x, hero.z, boss.x, boss.z) <= ENGAGE_DIST2) engagedBoss.set(hero.zone, boss);
  }
  if (!isRealm(city)) return;
  for (let i = 0; i < city.zones.length; i++) {
    const zone = city.zones[i];
    if (!zone?.helpBoss || (zone.help ?? 0) <= city.time) continue;
    const boss = monsterById.get(zone.helpBoss);
    if (boss && boss.hp > 0) helpedBoss.set(i, boss);
  }
}

let here: City | null = null;

/** Says whose step runs, null for none, so that events are marked as his; gives whose ran before. */
export function stepsIn(city: City | null): City | null {
  const before = here;
  here = city;
  eventsFrom(city);
  return before;
}

/** Whoever acts between steps may have changed anything. */
function anythingChanged(): void {
  monstersChanged();
  cityChanged();
}

/** Another city lives for a moment. Afterwards the look-ups answer as before. */
export function aside<T>(act: () => T): T {
  const ways = [layCacheAside(), keepLand(), keepLists()];
  try {
    return act();
  } finally {
    for (const back of ways) back();
  }
}

/** Does something in a city. Afterwards the look-ups answer for the city of before, even when it went wrong. */
export function withCity<T>(city: City, act: () => T): T {
  if (city === here) return act();
  const before = stepsIn(city);
  try {
    return aside(() => {
      anythingChanged();
      clearStepCache(city);
      useLandOf(city, cityTerrain(city));
      lookUpIn(city);
      countMonsters(city);
      countHeroes(city);
      findFoughtBosses(city);
      return act();
    });
  } finally {
    stepsIn(before);
    anythingChanged();
  }
}
