/*
 * Plays heroes through renting a stall and selling at it, and follows the gold between purse,
 * treasury and the books of the Bazaar. Each test starts with a city without heroes, to which
 * `trader` adds level 10 ones with a chosen purse and a bag of 1000.
 */
import { beforeEach, expect, it } from 'vitest';
import { BAZAAR_STALLS } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { rentStall, sellAtStall, stallRent } from './bazaar';

let city: City;
/**
 * 500 times the city's price factor for level 10, if no festival halves it; every trader here has
 * that level.
 */
const FEE = stallRent(newCity(1), 10);

function trader(gold: number): Hero {
  const hero = Object.assign(newHero(city, 10, 'warrior', 'greedy'), { gold, bag: 1000 });
  city.heroes.push(hero);
  return hero;
}

/** Comes home again and again until he makes up his mind. */
function rents(hero: Hero): number {
  // A greedy hero takes a stall with a chance of 0.16 per call, so 200 failures in a row are as
  // good as impossible. The second call finds his own stall and costs nothing.
  for (let n = 0; n < 200; n++) if (rentStall(city, hero) >= 0) return rentStall(city, hero);
  return -1;
}

beforeEach(() => {
  city = newCity(5);
  city.heroes = [];
  Object.assign(city.plots[0] ?? {}, { level: 3 });
});

it('a stall costs twice its rent in the purse, and is paid once', () => {
  const poor = trader(2 * FEE - 1);
  const { rng } = city;
  expect(rents(poor)).toBe(-1);
  // No dice were thrown: the purse is looked at before the chance.
  expect(city.rng).toBe(rng);
  const hero = trader(2 * FEE);
  expect(rents(hero)).toBe(0);
  expect(hero.gold).toBe(FEE);
  expect(city.treasury).toBe(500 + FEE);
  expect(city.bazaar).toMatchObject({ opened: 1 });
});

it('full is full, until an owner leaves the city', () => {
  const owners = BAZAAR_STALLS.map(() => trader(1e6));
  expect(owners.map(rents)).toEqual(BAZAAR_STALLS.map((_, i) => i));
  const late = trader(1e6);
  const { rng } = city;
  expect(rents(late)).toBe(-1);
  expect(city.rng).toBe(rng);
  // His stall, number 4, is cleared only when the next hero asks for one.
  city.heroes = city.heroes.filter((hero) => hero !== owners[4]);
  expect(rents(late)).toBe(4);
});

it('loot and unwanted finds bring more than at the market, and tax', () => {
  const hero = trader(1e6);
  const stall = rents(hero);
  Object.assign(hero, { gold: 0, goods: { sand: 1, ley: 1 } });
  city.offers['sand'] = 0;
  const before = city.treasury;
  // A stall that isn't his sells nothing.
  sellAtStall(city, hero, stall + 1);
  expect(hero.bag).toBe(1000);
  sellAtStall(city, hero, stall);
  const value = hero.earned;
  // The 1.2 is the stall's markup of 0.2; the sand comes on top.
  expect(value).toBeGreaterThan(1000 * 0.6 * 1.2);
  expect(hero).toMatchObject({ bag: 0, goods: { ley: 1 } });
  expect(hero.gold).toBeCloseTo(0.9 * value);
  // The tax is all that the sale brings the treasury.
  expect(city.treasury - before).toBeCloseTo(city.bazaar?.tax ?? 0);
  expect(city.bazaar?.sales).toBe(value);
});
