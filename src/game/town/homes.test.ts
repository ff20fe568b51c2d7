import { beforeEach, expect, it } from 'vitest';
import { COMMONS_PLOT } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { homeReserve } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { prepareStep } from '../step/step';
import { finishBuilds } from './builds';
import { homeIndexOf } from './homeinfo';
import { goHome, homeArrive, homeWish, housePrice, leaveHome, porchSeat } from './homes';
import { homesTick } from './households';

let city: City;
let owner: Hero;
let friend: Hero;

/** Lets the houses live for some seconds, five at a time. */
function pass(seconds: number): void {
  for (let t = 0; t < seconds; t += 5) {
    city.time += 5;
    finishBuilds(city);
    homesTick(city, 5);
  }
}

beforeEach(() => {
  city = newCity(4);
  city.plots[COMMONS_PLOT] = { type: 'commons', level: 1, revenue: 0, builtAt: 0 };
  owner = newHero(city, 10, 'warrior', 'brave');
  friend = newHero(city, 12, 'ranger', 'brave');
  const stranger = newHero(city, 60, 'mage', 'cautious');
  for (const hero of [owner, friend, stranger]) hero.gold = 0;
  city.heroes = [owner, friend, stranger];
  prepareStep(city);
  pass(5);
});

function settle(): number {
  owner.gold = housePrice(city, owner) + homeReserve(owner.level);
  const wish = homeWish(city, owner);
  if (!wish) throw new Error('he has the gold and there is a lot');
  goHome(city, owner, wish);
  homeArrive(city, owner);
  return wish.plot;
}

it('follows a house from the first board to the day it is torn down', () => {
  const plot = settle();
  expect(owner.gold).toBe(homeReserve(owner.level));
  pass(100);
  expect(city.plots[plot]).toMatchObject({ type: 'home', level: 1 });
  expect(city.homes?.[plot]?.r).toEqual([owner.id, friend.id]);

  for (const hero of [owner, friend]) hero.gold = 5000;
  pass(5);
  expect(city.homes?.[plot]?.f).toBe(1500);
  const wish = homeWish(city, owner);
  expect(wish).toEqual({ plot, up: 2 });
  if (wish) goHome(city, owner, wish);
  homeArrive(city, owner);
  pass(65);
  expect(city.plots[plot]?.level).toBe(2);

  for (const hero of city.heroes) hero.gold = 0;
  leaveHome(city, owner);
  expect(city.homes?.[plot]?.o).toBe(friend.id);
  city.heroes = city.heroes.filter((hero) => hero !== owner && hero !== friend);
  pass(700);
  expect(city.plots[plot]?.type).toBe('home');
  pass(40);
  expect(city.plots[plot]).toMatchObject({ type: null, level: 0 });
  expect(city.homes).toEqual({});
});

it('saves neither gold for gear nor what would buy a lesson', () => {
  const plot = settle();
  pass(100);
  city.plots[1] = { type: 'academy', level: 5, revenue: 0, builtAt: 0 };
  for (const hero of [owner, friend]) Object.assign(hero, { gold: 5000, training: 100 });
  owner.outfit = 1;
  friend.training = 0;
  pass(5);
  expect([owner.gold, friend.gold]).toEqual([5000, 5000]);
  friend.training = 100;
  pass(5);
  expect(friend.gold).toBeLessThan(5000);
  expect(city.homes?.[plot]?.f).toBe(5000 - friend.gold);
});

it('shares the price of a new house while the treasury aids it', () => {
  city.edicts['homeaid'] = { until: 1e6, readyAt: 0 };
  city.treasury = 200;
  settle();
  expect(city.treasury).toBe(0);
  expect(owner.spent).toBe(400);
});

it('seats friends side by side on a porch and nobody during a horde', () => {
  const plot = settle();
  pass(100);
  expect(homeIndexOf(city, friend)).toBe(plot);
  Object.assign(owner, { state: 'busy', goal: { k: 'porch', plot, seat: 0 } });
  expect(porchSeat(city, friend, 90)).toEqual({ plot, seat: 1 });
  expect(porchSeat(city, friend, 30)).toBeUndefined();
  city.horde = { next: 0, wave: 1, on: { sec: 0, ids: [], n: 1, kills: 0, stole: 0, t0: 0 } };
  expect(porchSeat(city, friend, 90)).toBeUndefined();
});
