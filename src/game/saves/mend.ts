import { sectionMaxHp, WALL_MAX_LEVEL, wallMaxHp } from '../../core/formulas/wall';
import { PLOT_SLOTS } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { isRecord } from '../../core/outside';
import { isWords } from '../../core/said';
import { isRealm } from '../../core/state/city';
import { newCity } from '../../core/state/newcity';
import { heroRecord, monsterRecord } from '../../core/state/records';
import { CLASS_BY_ID, TRAITS } from '../../core/tables/classes';
import { ERRANDS } from '../../core/tables/errands';
import { plainName } from '../../core/tables/names';
import type { City, Plot } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { fitFields, holdBack } from './clean';
import { CITY_MORE, CITY_MOST, HERO_MORE, HERO_MOST, MONSTER_MORE, PLOT_LEVEL_MAX, PLOT_MORE } from './examples';

/** Fills the gaps of a saved city: what is missing or broken in it takes the value that a new city has. */

function sameKind(value: unknown, sound: unknown): boolean {
  if (sound === null) return value !== undefined;
  if (typeof sound === 'number') return Number.isFinite(value);
  if (Array.isArray(sound)) return Array.isArray(value);
  return typeof sound === 'object' ? isRecord(value) : typeof value === typeof sound;
}

/** Gives a record every field of a sound one, in its kind; fields that the sound one lacks stay as they are. */
function mendRecord(record: object, sound: object): void {
  if (!isRecord(record)) return;
  const fields = sound as Readonly<Record<string, unknown>>;
  for (const key of Object.keys(fields)) {
    const good = fields[key];
    if (good === undefined) continue;
    const held = record[key];
    if (!sameKind(held, good)) record[key] = structuredClone(good);
    else if (isRecord(held) && isRecord(good)) mendRecord(held, good);
  }
}

/** More heroes and monsters than any city has, and more zones. */
const HEROES_MAX = 400;
const MONSTERS_MAX = 3000;
const ZONES_MAX = 100;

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
  const heroes = list.filter((hero) => isRecord(hero) && Number.isFinite(hero.id)).slice(0, HEROES_MAX);
  for (const hero of heroes) {
    fitFields(hero, HERO_MORE);
    mendRecord(hero, sound);
    holdBack(hero, HERO_MOST);
    hero.level = Math.max(1, hero.level);
    for (const line of hero.story) if (!isWords(line.s ?? '')) delete line.s;
    hero.name = plainName(hero.name);
    if (!Object.hasOwn(CLASS_BY_ID, hero.cls)) hero.cls = 'warrior';
    if (!Object.hasOwn(TRAITS, hero.trait)) hero.trait = 'normal';
    if (!Object.hasOwn(ERRANDS, hero.goal.k)) hero.goal = { k: 'idle' };
  }
  return heroes.map(heroRecord);
}

const MONSTER_REST: Partial<Monster> = { face: 0, target: -1, atkCd: 0, timer: 0, boss: false, dmgBy: null };

const isPlaced = ({ id, zone, level, hp, maxHp, x, z }: Monster): boolean =>
  Number.isFinite(id) &&
  Math.abs(zone) < ZONES_MAX &&
  Number.isFinite(level) &&
  Number.isFinite(hp) &&
  Number.isFinite(maxHp) &&
  Number.isFinite(x) &&
  Number.isFinite(z);

/** A monster that has lost its place or health is dropped: others come in its stead. */
function mendMonsters(list: readonly Monster[]): Monster[] {
  const monsters: Monster[] = [];
  for (const one of list) {
    if (!isRecord(one) || !isPlaced(one) || monsters.length >= MONSTERS_MAX) continue;
    fitFields(one, MONSTER_MORE);
    mendRecord(one, MONSTER_REST);
    const { x, z, hx, hz, tx, tz } = one;
    if (!Number.isFinite(hx)) one.hx = x;
    if (!Number.isFinite(hz)) one.hz = z;
    if (!Number.isFinite(tx)) one.tx = x;
    if (!Number.isFinite(tz)) one.tz = z;
    monsters.push(monsterRecord(one));
  }
  return monsters;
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

/** A wall of a level that there is, no sounder than new. */
function mendWall(city: City): void {
  const { wall } = city;
  if (!wall) return;
  wall.lv = clamp(wall.lv ?? 1, 1, WALL_MAX_LEVEL);
  const full = wallMaxHp(wall.lv, isRealm(city));
  wall.hp = clamp(wall.hp ?? full, 0, full);
  const most = sectionMaxHp(wall.lv);
  if (wall.sec) wall.sec = wall.sec.map((hp) => clamp(hp, 0, most));
}

/** Nobody walks in a party twice. */
function mendParties({ parties = [] }: City): void {
  for (const party of parties) party.ids = [...new Set(party.ids)];
}

/** A line whose values make no sense is told as it was written. */
function mendLog({ log }: City): void {
  for (const line of log) {
    if (!isWords({ k: '', p: line.p ?? {} })) delete line.p;
    if (!isWords(line.more ?? '')) delete line.more;
  }
}

export function mendCity(city: City): void {
  const sound = soundCity(isRealm(city) ? 1 : 0);
  if (!city.bellSet) city.bell = true;
  city.bellSet = true;
  if (isRecord(city.worldBoss)) city.worldBoss.kind ??= city.worldBoss.kills % 3;
  fitFields(city, CITY_MORE);
  mendRecord(city, sound);
  holdBack(city, CITY_MOST);
  for (const id of Object.keys(city.projB)) city.projB[id] = Math.min(city.projB[id] ?? 0, city.projects[id] ?? 0);
  mendWall(city);

  city.plots = city.plots.slice(0, PLOT_SLOTS.length).map((plot) => (isRecord(plot) ? plot : emptyPlot()));
  for (const plot of city.plots) {
    fitFields(plot, PLOT_MORE);
    mendRecord(plot, emptyPlot());
    plot.level = clamp(plot.level, 0, PLOT_LEVEL_MAX);
  }
  city.zones = city.zones.map((zone, i) => (isRecord(zone) ? zone : (sound.zones[i] ?? zone)));
  city.zones.forEach((zone, i) => {
    mendRecord(zone, sound.zones[i] ?? {});
  });
  city.incomeHist = city.incomeHist.filter(isRecord);
  for (const minute of [...city.incomeHist, ...(city.calm ?? [])]) mendRecord(minute, sound.income);

  const hero = soundHero();
  city.heroes = mendHeroes(city.heroes, hero);
  for (const list of ['inbox', 'innQ', 'innRest'] as const) {
    const waiting = city[list];
    if (waiting) city[list] = mendHeroes(waiting, hero);
  }
  city.monsters = mendMonsters(city.monsters);
  mendIds(city);
  mendParties(city);
  mendLog(city);
}
