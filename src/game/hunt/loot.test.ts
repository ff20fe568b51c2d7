import { beforeEach, describe, expect, it } from 'vitest';
import { xpToNext } from '../../core/formulas/formulas';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ALTAR } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroDied } from '../heroes/death';
import { gainXp } from '../heroes/gain';
import { loadCity } from '../saves/migrate';
import { prepareStep } from '../step/step';
import { killMonster, lootGold } from './loot';
import { spawnMonster } from './spawn';

let city: City;

function hunter(cls = 'warrior', wishes: Partial<Hero> = {}): Hero {
  const hero = newHero(city, 5, cls, 'normal');
  Object.assign(hero, { state: 'hunting', zone: 2, x: 150, z: -150, hp: 100 }, wishes);
  city.heroes.push(hero);
  return hero;
}

const prey = (level = 5) => spawnMonster(city, 'lancer', level, 2, 150, -150, false);

beforeEach(() => {
  city = newCity(7);
  city.heroes = [];
  prepareStep(city);
});

describe('ordinary kills', () => {
  it('pays eight times the gold and six times the experience for an elite', () => {
    const [plain, proud] = [hunter(), hunter()];
    killMonster(city, prey(), plain);
    const elite = prey();
    elite.el = 1;
    killMonster(city, elite, proud);
    expect(proud.bag / plain.bag).toBeCloseTo(8);
    expect(proud.xp / plain.xp).toBeCloseTo(6);
    expect(plain).toMatchObject({ kills: 1, tripKills: 1 });
  });

  it('splits a party kill evenly in gold and by worth in experience', () => {
    const killer = hunter();
    const companion = hunter();
    const away = hunter('warrior', { x: 150, z: -190 });
    const ids = [killer.id, companion.id, away.id];
    city.parties = [{ id: 900, name: 0, ids, made: 0, kills: 0, bosses: 0, z: 2 }];
    for (const hero of [killer, companion, away]) hero.party = 900;
    prepareStep(city);
    killMonster(city, prey(), killer);
    expect(killer.bag).toBeGreaterThan(0);
    expect(companion.bag).toBeCloseTo(killer.bag);
    expect(companion.xp).toBeCloseTo(killer.xp);
    expect(away.bag).toBe(0);
    expect(killer.kills + companion.kills).toBe(1);
  });

  it('gives the city half the worth of what its towers kill', () => {
    const hero = hunter();
    killMonster(city, prey(), hero);
    const before = city.treasury;
    killMonster(city, prey());
    expect(city.treasury - before).toBeCloseTo(hero.bag / 2);
    expect(city.income.service).toBeCloseTo(hero.bag / 2);
  });
});

describe('bosses', () => {
  const bossOf = (zone: number, type: string, dmgBy: Record<string, number>) =>
    Object.assign(spawnMonster(city, type, 26, zone, 150, -150, true), { dmgBy });

  it('shares a bounty by damage and gives back what nobody can take', () => {
    const heroes = [hunter(), hunter(), hunter()];
    const damage = Object.fromEntries(heroes.map((hero, i) => [hero.id, i === 2 ? 334 : 333]));
    const purses = heroes.map((hero) => hero.gold);
    const zone = city.zones[2];
    if (zone) zone.bounty = 1000;
    killMonster(city, bossOf(2, 'golem', damage), heroes[0]);
    expect(heroes.map((hero, i) => hero.gold - (purses[i] ?? 0))).toEqual([333, 333, 334]);
    expect(zone).toMatchObject({ bounty: 0, bossKills: 1 });

    if (zone) zone.bounty = 1000;
    for (const hero of heroes) hero.state = 'gone';
    const before = city.treasury;
    killMonster(city, bossOf(2, 'golem', damage));
    expect(city.treasury - before).toBe(1000);
  });

  it.each([
    ['a young city', 0, 2060],
    ['a rich one', 10_000, 200_000],
  ])('pays %s for a world boss what it notices, and what its lord has read', (_, tax, prize) => {
    city.time = 1e6;
    city.incomeHist = [{ tax, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    const before = city.treasury;
    const boss = bossOf(ALTAR, 'worldboss', { [hunter().id]: 5 });
    const told = lootGold(city, boss);
    killMonster(city, boss);
    expect([told, city.treasury - before]).toEqual([prize, prize]);
  });

  it('names the best of a crowd in which nobody did a tenth', () => {
    const heroes = Array.from({ length: 12 }, () => hunter());
    const damage = Object.fromEntries(heroes.map(({ id }, i) => [id, i === 7 ? 60 : 50]));
    killMonster(city, bossOf(2, 'golem', damage));
    expect(city.log.map(({ msg }) => msg).join()).toContain(`defeated by ${heroes[7]?.name}`);
  });

  it.each([
    ['alone has all its materials', 0, [2, 3]],
    ['with neighbours who did nine tenths has none', 900, [0]],
  ])('whoever fells it %s', (_, theirs, due) => {
    city = newCity(7, 1);
    prepareStep(city);
    const hero = hunter('warrior', { zone: 6 });
    killMonster(city, bossOf(6, 'elderwyrm', { [hero.id]: 100, '-2': theirs }), hero);
    expect(due).toContain(Object.values(city.mats ?? {}).reduce((sum, n) => sum + n, 0));
  });

  it('pays nothing when only neighbours fought for it', () => {
    city = newCity(7, 1);
    prepareStep(city);
    const hero = hunter('warrior', { zone: 6 });
    killMonster(city, bossOf(6, 'elderwyrm', { '-2': 500 }));
    expect(hero.bag).toBe(0);
    expect(city.zones[6]).toMatchObject({ bossKills: 0 });
    expect(city.zones[6]?.bossTimer).toBeGreaterThan(400);
    expect(city.totals.bosses).toBe(0);
  });
});

it.each([
  [3, 6, 0],
  [8, 10, 1],
])('raises from level %i to %i in one go, with %i lines of news', (from, to, lines) => {
  const hero = hunter('warrior', { level: from });
  let xp = 0;
  for (let level = from; level < to; level++) xp += xpToNext(level);
  const before = city.log.length;
  gainXp(city, hero, xp);
  expect(hero.level).toBe(to);
  expect(hero.xp).toBeCloseTo(0);
  expect(city.log.length - before).toBe(lines);
});

it('raises a hero no higher than a saved record lets him stand', () => {
  const hero = hunter('warrior', { level: 498 });
  gainXp(city, hero, 100 * xpToNext(498));
  const [saved] = loadCity(JSON.parse(JSON.stringify(city)))?.heroes ?? [];
  expect(saved).toMatchObject({ level: hero.level, xp: hero.xp });
  expect(hero.xp).toBeLessThan(xpToNext(hero.level));
});

it.each([
  ['in the first zone', { zone: 0 }, 0, undefined],
  ['in a farther zone', { zone: 3 }, 3, 3],
  ['on the road', { zone: -1, state: 'moving' as const }, 2, 2],
  ['on a mission', { zone: -1, state: 'moving' as const, goal: { k: 'mission' as const } }, 2, undefined],
])('a hero who falls %s remembers it', (_where, wishes, killerZone, shunned) => {
  const hero = hunter('warrior', { ...wishes, bag: 50 });
  city.time = 1e6;
  heroDied(city, hero, spawnMonster(city, 'lancer', 9, killerZone, 150, -150, false));
  expect(hero).toMatchObject({ state: 'dead', hp: 0, bag: 0, deaths: 1, target: -1 });
  const [where, until = Number.POSITIVE_INFINITY] = hero.shun ?? [];
  expect(where).toBe(shunned);
  expect(until).toBeGreaterThan(city.time);
  expect(hero.story.some((line) => line.p === 1)).toBe(true);
  expect(city.log.at(-1)?.kind).toBe('bad');
});
