import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { type RunForecast, runForecast } from './forecast';

const PLACE = 2;

/** Heroes with potions, before a dungeon in which so many creatures fell today. */
function realm(classes: readonly string[], kills: number, heroes = 12): City {
  const city = newCity(99, 1);
  city.heroes = Array.from({ length: heroes }, (_, i) => newHero(city, 200, classes[i % classes.length], 'brave'));
  for (const hero of city.heroes) hero.potions = 3;
  city.zin = { rng: 5, keys: {}, last: [], n: 0, ok: 0, got: 0, dn: [], dw: [], bt: [], kl: [[0, PLACE, kills]] };
  return city;
}

function forecast(city: City): RunForecast | null {
  const work = runForecast(city, PLACE);
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
  }
}

test.each([
  ['a team with healers wins', ['tank', 'warrior', 'ranger', 'priest'], 0, { odds: 2 }],
  ['rogues fall where many creatures have fallen', ['rogue'], 200, { odds: 0, late: false }],
  ['healers alone run out of time there', ['priest'], 200, { odds: 0, late: true }],
])('%s, and nothing happens in the city meanwhile', (_, classes, kills, expected) => {
  const city = realm(classes, kills);
  const before = JSON.stringify(city);
  expect(forecast(city)).toMatchObject(expected);
  expect(JSON.stringify(city)).toBe(before);
});

test('three heroes are no team', () => {
  expect(forecast(realm(['tank'], 0, 3))).toBeNull();
});

test('whoever is out of potions has bought some by the time they set out', () => {
  const city = realm(['tank', 'warrior', 'ranger', 'priest'], 60);
  city.plots[1] = { type: 'alchemist', level: 5, revenue: 0, builtAt: 0 };
  const stocked = forecast(city);
  for (const hero of city.heroes) hero.potions = 0;
  expect(forecast(city)).toEqual(stocked);
});
