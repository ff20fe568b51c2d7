import { beforeEach, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { RELICS } from '../../core/tables/relics';
import type { City } from '../../core/types/city';
import { arenaChampions, arenaFight, arenaTick, pickChampion } from './arena';

let city: City;

beforeEach(() => {
  city = newCity(11);
  city.plots[12] = { type: 'arena', level: 3, revenue: 0, builtAt: 0 };
  for (const level of [30, 20, 10, 5]) city.heroes.push(newHero(city, level, 'warrior', 'normal'));
});

it('sends the picked heroes first, then the strongest', () => {
  const weakest = city.heroes[0];
  pickChampion(city, weakest?.id ?? 0);
  expect(arenaChampions(city).map(({ level }) => level)).toEqual([1, 30, 20, 10, 5]);
  pickChampion(city, weakest?.id ?? 0);
  expect(arenaChampions(city)[0]?.level).toBe(30);
});

it('fights a minute after an arena stands, then every ten minutes, and moves both ratings by the same', () => {
  const { arena } = city;
  city.plots[12] = { type: null, level: 0, revenue: 0, builtAt: 0 };
  arenaTick(city, 5000);
  expect(arena.season).toBe(1);
  city.plots[12] = { type: 'arena', level: 3, revenue: 0, builtAt: 0 };
  const before = new Map(arena.rivals.map(({ name, rating }) => [name, rating]));
  arenaTick(city, 59);
  expect(arena.season).toBe(1);
  arenaTick(city, 1);
  expect(arena).toMatchObject({ season: 2, timer: 600, pending: true });
  const { last } = arena;
  if (!last) throw new Error('no match');
  expect(arena.rating).toBe(1000 + last.ratingDelta);
  const rival = arena.rivals.find(({ name }) => name === last.rival);
  const moved = (before.get(last.rival) ?? 0) - last.ratingDelta + 4;
  expect(rival?.rating).toBe(Math.min(moved, arena.rating + 50));
  expect(city.treasury).toBe(500 + last.reward);
  expect(last.theirs).toHaveLength(5);
  arenaTick(city, 599);
  expect(arena.season).toBe(2);
  arenaTick(city, 1);
  expect(arena.season).toBe(3);
});

it.each([
  [350, 5],
  [0, 0],
])('a rival who stands %i points above him sends heroes some %i levels above his own', (points, levels) => {
  const { arena } = city;
  for (const rival of arena.rivals) rival.rating = arena.rating + points;
  arenaFight(city);
  const { ours = [], theirs = [] } = arena.last ?? {};
  const above = theirs.map(({ level }, i) => level - (ours[i]?.level ?? 0) - levels);
  expect(above.filter((by) => Math.abs(by) > 2)).toEqual([]);
});

it('meets the best rival in a grand tournament, whose victory brings a relic', () => {
  const { arena } = city;
  arena.season = 6;
  // Whoever lost all his strength on the way cannot win.
  arena.rating = 5000;
  for (const hero of city.heroes) hero.weapon = 9;
  arenaFight(city);
  expect(arena.last).toMatchObject({ rival: arena.rivals[2]?.name, grand: true });
  const { won, relic, reward } = arena.last ?? {};
  expect(reward).toBe(Math.round(1.5 * 3 * (won ? 220 + 270 : 50 + 60)));
  expect(Boolean(relic)).toBe(won);
});

it('pays gold to a city that has every relic', () => {
  for (const { id, max } of RELICS) city.relics[id] = max;
  city.arena.season = 6;
  let wins = 0;
  while (city.arena.wins === wins && city.arena.season < 300) {
    city.arena.season = 6 * Math.ceil(city.arena.season / 6);
    wins = 0;
    const before = city.treasury;
    arenaFight(city);
    if (!city.arena.last?.won) continue;
    expect(city.arena.last.relic).toBeNull();
    expect(city.treasury).toBeGreaterThan(before + city.arena.last.reward);
    return;
  }
  throw new Error('never won');
});
