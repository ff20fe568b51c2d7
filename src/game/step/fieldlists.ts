import { MONSTERS, type MonsterDef } from '../../core/tables/monsters';
import { MOON_CREATURES, MOON_LORD } from '../../core/tables/moon';
import { DEPTHS, HORDE_LINE, WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { emptyCount, lookUpHeroes, stepCache, type ZoneCount } from './stepcache';

/**
 * Who stands in which field, in the order of the city's own lists. Entries may have died or left since they were
 * gathered: look at `hp`, `state` and `zone` before you use one. Working storage, never saved.
 */

/** The lowest of the places that are no zone. */
const FIRST = DEPTHS;

// Monsters: hundreds of them, of whom few come or go in a step, so their lists are kept from step to step

interface Field {
  readonly monsters: Monster[];
  readonly count: ZoneCount;
  /** Somebody came or went since it was counted. */
  changed: boolean;
}

interface Roster {
  readonly byId: Map<number, Monster>;
  readonly fields: Field[];
  /** The city's list as it was when the roster was last in order, and beside it what each of them is. */
  list: readonly Monster[] | null;
  readonly kinds: (MonsterDef | undefined)[];
  readonly ids: number[];
  /** Marks of those who may have somebody to fight in this step, and of those who will in the next. */
  awake: Uint8Array;
  later: Uint8Array;
  length: number;
  edition: number;
}

/** Two may share a mark: then the calm one is looked at for nothing. */
export const MARKS = 4096;

const newRoster = (): Roster => ({
  byId: new Map(),
  fields: [],
  list: null,
  kinds: [],
  ids: [],
  awake: new Uint8Array(MARKS),
  later: new Uint8Array(MARKS),
  length: 0,
  edition: 0,
});
const rosters = new WeakMap<City, Roster>();
let current = newRoster();
let currentCity: City | null = null;
let edition = 0;

/** The monsters of the city whose step runs. */
export let monsterById: Map<number, Monster> = current.byId;

/** Whoever may have changed monsters other than by the rules of a step says so, and all lists are made anew. */
export function monstersChanged(): void {
  edition++;
}

function fieldOf({ fields }: Roster, code: number): Field {
  const i = code - FIRST;
  while (fields.length <= i) fields.push({ monsters: [], count: emptyCount(), changed: true });
  return fields[i] as Field;
}

function enlist(roster: Roster, monster: Monster): void {
  roster.byId.set(monster.id, monster);
  roster.kinds.push(MONSTERS[monster.type]);
  roster.ids.push(monster.id);
  roster.awake[monster.id % MARKS] = 1;
  roster.later[monster.id % MARKS] = 1;
  const field = fieldOf(roster, monster.zone);
  field.monsters.push(monster);
  field.changed = true;
  // Horde raiders keep the zone they came from.
  if (monster.ag === 2) fieldOf(roster, HORDE_LINE).monsters.push(monster);
}

function gather(roster: Roster, { monsters }: City): void {
  roster.byId.clear();
  roster.kinds.length = 0;
  roster.ids.length = 0;
  for (const field of roster.fields) {
    field.monsters.length = 0;
    field.changed = true;
  }
  for (const monster of monsters) enlist(roster, monster);
  roster.list = monsters;
  roster.length = monsters.length;
  roster.edition = edition;
}

function rosterOf(city: City): Roster {
  let roster = current;
  if (city !== currentCity) {
    roster = rosters.get(city) ?? newRoster();
    if (!roster.list) rosters.set(city, roster);
  }
  const { monsters } = city;
  if (roster.list !== monsters || roster.length !== monsters.length || roster.edition !== edition) gather(roster, city);
  return roster;
}

/** Gives the way back to the city in whose lists is looked now. */
export function keepLists(): () => void {
  const [roster, city] = [current, currentCity];
  return () => {
    current = roster;
    currentCity = city;
    monsterById = roster.byId;
  };
}

/** Turns the lookups to a city, and brings them up to date with its lists. */
export function lookUpIn(city: City): void {
  current = rosterOf(city);
  currentCity = city;
  monsterById = current.byId;
  lookUpHeroes(city);
}

/** Puts a new monster at the end of the city's list and of its field's. */
export function addMonster(city: City, monster: Monster): void {
  const roster = rosterOf(city);
  city.monsters.push(monster);
  roster.length++;
  enlist(roster, monster);
}

function dropDead(monsters: Monster[]): void {
  let kept = 0;
  for (const monster of monsters) if (monster.hp > 0) monsters[kept++] = monster;
  monsters.length = kept;
}

/** Takes the dead off all lists. */
export function removeDead(city: City): void {
  const { monsters } = city;
  let first = 0;
  while (first < monsters.length && (monsters[first] as Monster).hp > 0) first++;
  if (first === monsters.length) return;
  const roster = rosterOf(city);
  const { kinds, ids } = roster;
  let kept = first;
  for (let i = first; i < monsters.length; i++) {
    const monster = monsters[i] as Monster;
    if (monster.hp > 0) {
      kinds[kept] = kinds[i];
      ids[kept] = monster.id;
      monsters[kept++] = monster;
      continue;
    }
    roster.byId.delete(monster.id);
    fieldOf(roster, monster.zone).changed = true;
    if (monster.ag === 2) fieldOf(roster, HORDE_LINE).changed = true;
  }
  monsters.length = kept;
  kinds.length = kept;
  ids.length = kept;
  roster.length = kept;
  for (const field of roster.fields) if (field.changed) dropDead(field.monsters);
}

const NO_MONSTERS: readonly Monster[] = [];

/** The field's monsters; those of the horde for the horde's own code, wherever they stand. */
export function monstersIn(city: City, field: number): readonly Monster[] {
  return rosterOf(city).fields[field - FIRST]?.monsters ?? NO_MONSTERS;
}

// Calm monsters: in most steps there is nothing to do for them, and they are too many to look at each just to see that

/** Somebody has given the monster a reason to fight. */
export function rouse({ id }: Monster): void {
  current.awake[id % MARKS] = 1;
}

export const monsterRoster = (city: City): Roster => rosterOf(city);

/** Those marked for later are awake in the next step. */
export function endTurns(roster: Roster): void {
  const { awake, later } = roster;
  awake.fill(0);
  roster.awake = later;
  roster.later = awake;
}

function countField({ monsters, count }: Field, mini: string | undefined): void {
  Object.assign(count, emptyCount());
  for (const monster of monsters) {
    const { type } = monster;
    if (type === MOON_LORD) count.moonBoss = true;
    else if (monster.moon && MOON_CREATURES.includes(type)) count.moon++;
    else if (monster.boss) count.boss = true;
    else if (type === 'rival') count.rivals++;
    else if (monster.el) count.elites++;
    else if (type !== 'lair') count.plain++;
    if (type === mini) count.mini = true;
  }
}

/** What stands in each zone and at the walls as the step begins. */
export function countMonsters(city: City): void {
  const roster = rosterOf(city);
  const { zones, counts } = stepCache;
  for (const field of roster.fields) {
    if (field.changed) countField(field, zones[roster.fields.indexOf(field) + FIRST]?.mini?.type);
    field.changed = false;
  }
  for (let i = 0; i < counts.length; i++) {
    const { count } = fieldOf(roster, i);
    const shown = counts[i] as ZoneCount;
    shown.heroes = 0;
    shown.plain = count.plain;
    shown.boss = count.boss;
    shown.moon = count.moon;
    shown.moonBoss = count.moonBoss;
    shown.mini = count.mini;
    shown.rivals = count.rivals;
    shown.elites = count.elites;
  }
  stepCache.wallFoes = fieldOf(roster, WALLS).monsters.length;
}

// Hunters: gathered at the first question of a step

const hunterLists: Hero[][] = [];
const NO_HEROES: readonly Hero[] = [];
const gathered = { heroes: [] as readonly Hero[], count: -1, stamp: -1 };

function gatherHunters({ heroes }: City): void {
  gathered.heroes = heroes;
  gathered.count = heroes.length;
  gathered.stamp = stepCache.stamp;
  for (const list of hunterLists) if (list.length > 0) list.length = 0;
  for (const hero of heroes) {
    if (hero.state !== 'hunting') continue;
    const i = hero.zone - FIRST;
    while (hunterLists.length <= i) hunterLists.push([]);
    hunterLists[i]?.push(hero);
  }
}

/** The heroes who were hunting in the field when the step first asked. */
export function huntersIn(city: City, field: number): readonly Hero[] {
  const { heroes } = city;
  if (gathered.stamp !== stepCache.stamp || gathered.heroes !== heroes || gathered.count !== heroes.length) {
    gatherHunters(city);
  }
  return hunterLists[field - FIRST] ?? NO_HEROES;
}
