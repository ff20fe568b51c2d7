import { isRealm } from '../core/city';
import { CLASS_BY_ID } from '../core/classes';
import { newCity } from '../core/newcity';
import { heroRecord, monsterRecord } from '../core/records';
import type { City, Plot } from '../core/types/city';
import type { Hero } from '../core/types/hero';
import type { Monster } from '../core/types/monster';

/** Fills the gaps of a saved city: what is missing or broken in it takes the value that a new city has. */

export const isRecord = (v: unknown): v is Record<string, unknown> =>
  typeof v === 'object' && v !== null && !Array.isArray(v);

function sameKind(value: unknown, sound: unknown): boolean {
  if (sound === null) return value !== undefined;
  if (typeof sound === 'number') return Number.isFinite(value);
  if (Array.isArray(sound)) return Array.isArray(value);
  return typeof sound === 'object' ? isRecord(value) : typeof value === typeof sound;
}

/** Gives a record every field of a sound one, in its kind; fields that the sound one lacks stay as they are. */
export function mendRecord(record: object, sound: object): void {
  if (!isRecord(record)) return;
  for (const [key, good] of Object.entries(sound)) {
    if (good === undefined) continue;
    const held = record[key];
    if (!sameKind(held, good)) record[key] = structuredClone(good);
    else if (isRecord(held) && isRecord(good)) mendRecord(held, good);
  }
}

export const emptyPlot = (): Plot => ({ type: null, level: 0, revenue: 0, builtAt: 0 });

/** Without the versions: a missing one says that a repair is still to be done. */
function soundCity(world: 0 | 1) {
  const { v, questV, geoV, ecoV, drillV, ...sound } = newCity(0, world);
  return { ...sound, heroes: [], log: [], lair: { ...sound.lair, timer: 600 }, eventTimer: 120 };
}

function soundHero(): Partial<Hero> {
  const { id, name, ...founder } = newCity(0).heroes[0] ?? {};
  return { ...founder, name: '', story: [], trait: 'normal' };
}

/** Heroes without an id are beyond help; those of a class that no longer exists become warriors. */
function mendHeroes(list: readonly Hero[], sound: Partial<Hero>): Hero[] {
  const heroes = list.filter((hero) => isRecord(hero) && Number.isFinite(hero.id));
  for (const hero of heroes) {
    mendRecord(hero, sound);
    if (!Object.hasOwn(CLASS_BY_ID, hero.cls)) hero.cls = 'warrior';
  }
  return heroes.map(heroRecord);
}

const MONSTER_NUMBERS = ['id', 'zone', 'level', 'hp', 'maxHp', 'x', 'z'] as const;
const MONSTER_REST: Partial<Monster> = { face: 0, target: -1, atkCd: 0, timer: 0, boss: false, dmgBy: null };

/** A monster that has lost its place or health is dropped: others come in its stead. */
function mendMonsters(list: readonly Monster[]): Monster[] {
  const monsters = list.filter((one) => isRecord(one) && MONSTER_NUMBERS.every((key) => Number.isFinite(one[key])));
  for (const monster of monsters) {
    const { x, z } = monster;
    mendRecord(monster, { ...MONSTER_REST, hx: x, hz: z, tx: x, tz: z });
  }
  return monsters.map(monsterRecord);
}

/** Everybody has an id of his own, and the counter stands above them all. */
function mendIds(city: City): void {
  const all: { id: number }[] = [...city.heroes, ...city.monsters];
  for (const { id } of all) city.nextId = Math.max(city.nextId, id + 1);
  const taken = new Set<number>();
  for (const one of all) {
    if (taken.has(one.id)) one.id = city.nextId++;
    taken.add(one.id);
  }
}

export function mendCity(city: City): void {
  const sound = soundCity(isRealm(city) ? 1 : 0);
  if (!city.bellSet) city.bell = true;
  city.bellSet = true;
  if (isRecord(city.worldBoss)) city.worldBoss.kind ??= city.worldBoss.kills % 3;
  mendRecord(city, sound);

  city.plots = city.plots.map((plot) => (isRecord(plot) ? plot : emptyPlot()));
  for (const plot of city.plots) mendRecord(plot, emptyPlot());
  city.zones = city.zones.map((zone, i) => (isRecord(zone) ? zone : (sound.zones[i] ?? zone)));
  city.zones.forEach((zone, i) => {
    mendRecord(zone, sound.zones[i] ?? {});
  });
  city.incomeHist = city.incomeHist.filter(isRecord);
  for (const minute of city.incomeHist) mendRecord(minute, sound.income);

  const hero = soundHero();
  city.heroes = mendHeroes(city.heroes, hero);
  for (const list of ['inbox', 'innQ', 'innRest'] as const) {
    const waiting = city[list];
    if (waiting) city[list] = mendHeroes(waiting, hero);
  }
  city.monsters = mendMonsters(city.monsters);
  mendIds(city);
}
