import type { City } from '../core/types/city';
import type { Hero } from '../core/types/hero';
import type { Monster } from '../core/types/monster';
import { stepCache } from './stepcache';

/**
 * Who stands in which field, in the order of the city's own lists. Gathered at the first question of a step, so that a
 * hero who looks for prey doesn't go through the monsters of all zones. Entries may have died or left since: look at
 * `hp`, `state` and `zone` before you use one.
 */

/** Field codes start at -5, the Depths. */
const FIRST = -5;
export const HORDE_FIELD = -4;

const monsterLists: Monster[][] = [];
const hunterLists: Hero[][] = [];
const NO_MONSTERS: readonly Monster[] = [];
const NO_HEROES: readonly Hero[] = [];

const gathered = {
  monsters: [] as readonly Monster[],
  monsterCount: -1,
  monsterStamp: -1,
  heroes: [] as readonly Hero[],
  heroCount: -1,
  heroStamp: -1,
};

function put<T>(lists: T[][], field: number, entry: T): void {
  const i = field - FIRST;
  while (lists.length <= i) lists.push([]);
  lists[i]?.push(entry);
}

function gatherMonsters({ monsters }: City): void {
  gathered.monsters = monsters;
  gathered.monsterCount = monsters.length;
  gathered.monsterStamp = stepCache.stamp;
  for (const list of monsterLists) list.length = 0;
  for (const monster of monsters) {
    if (monster.hp <= 0) continue;
    put(monsterLists, monster.zone, monster);
    // Horde raiders keep the zone they came from.
    if (monster.ag === 2) put(monsterLists, HORDE_FIELD, monster);
  }
}

/** The field's monsters; those of the horde for the horde's own code, wherever they stand. */
export function monstersIn(city: City, field: number): readonly Monster[] {
  const { monsters } = city;
  if (
    gathered.monsterStamp !== stepCache.stamp ||
    gathered.monsters !== monsters ||
    gathered.monsterCount !== monsters.length
  ) {
    gatherMonsters(city);
  }
  return monsterLists[field - FIRST] ?? NO_MONSTERS;
}

function gatherHunters({ heroes }: City): void {
  gathered.heroes = heroes;
  gathered.heroCount = heroes.length;
  gathered.heroStamp = stepCache.stamp;
  for (const list of hunterLists) list.length = 0;
  for (const hero of heroes) if (hero.state === 'hunting') put(hunterLists, hero.zone, hero);
}

/** The heroes who were hunting in the field when the step first asked. */
export function huntersIn(city: City, field: number): readonly Hero[] {
  const { heroes } = city;
  if (gathered.heroStamp !== stepCache.stamp || gathered.heroes !== heroes || gathered.heroCount !== heroes.length) {
    gatherHunters(city);
  }
  return hunterLists[field - FIRST] ?? NO_HEROES;
}
