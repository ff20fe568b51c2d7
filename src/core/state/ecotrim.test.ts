/*
 * Runs economyTrim on a new city whose bags, drills and spending are far too high. Whether any of
 * that is cut depends only on the treasury and the purses, so one test overfills those and the
 * other leaves them alone.
 */
import { expect, test } from 'vitest';
import type { City } from '../types/city';
import { economyTrim } from './ecotrim';
import { heroMaxHp } from './hero';
import { newCity } from './newcity';

function richCity(): City {
  const city = newCity(3);
  city.incomeHist = [{ tax: 900, shop: 50, service: 50, spent: 1e12, upkeep: 0, mis: 300, once: 0 }];
  for (const hero of city.heroes) {
    hero.bag = 1e9;
    hero.drill = 40;
    hero.hp = heroMaxHp(city, hero) / 2;
  }
  return city;
}

test('gold over the cap goes, and every other store follows it', () => {
  const city = richCity();
  city.treasury = 5e9;
  const [hero] = city.heroes;
  if (!hero) throw new Error('no hero');
  hero.gold = 1e9;
  const before = city.treasury + city.heroes.reduce((sum, one) => sum + one.gold, 0);
  const removed = economyTrim(city);
  expect(city.treasury + city.heroes.reduce((sum, one) => sum + one.gold, 0)).toBeCloseTo(before - removed);
  expect(city.treasury).toBeLessThan(1e6);
  expect(hero.gold).toBeLessThan(1e5);
  expect(hero.bag).toBeLessThan(1e5);
  expect(hero.drill).toBe(0);
  // The hero began at half health and stays there, though the lost drills change his maximum.
  expect(hero.hp).toBeCloseTo(heroMaxHp(city, hero) / 2);
  // Both were cut to the same treasury cap, hence the exact match.
  expect(city.incomeHist[0]?.spent).toBe(city.treasury);
});

test('a city within its caps keeps what it has, full bags too', () => {
  const city = richCity();
  const before = structuredClone(city);
  expect(economyTrim(city)).toBe(0);
  expect(city).toEqual(before);
  // Without heroes there is nothing to average, so even a huge treasury is left as it is.
  city.heroes = [];
  city.treasury = 1e12;
  expect(economyTrim(city)).toBe(0);
  expect(city.treasury).toBe(1e12);
});
