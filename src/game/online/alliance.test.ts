import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { finishBuilds } from '../town/builds';
import { ALLY_FOUND, foundingPrice } from './alliance';
import { payAlliance } from './war';

test('what an alliance costs when the castle is high enough holds for his first two days, while his income grows', () => {
  const city = newCity(1);
  const earn = (gold: number): void => {
    city.priceMinute = gold;
    city.incomeHist = [{ tax: gold, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  };
  earn(150);
  const hall = city.plots.find(({ type }) => type === 'townhall');
  Object.assign(hall ?? {}, { level: 2, build: { to: ALLY_FOUND.hall, start: 0, end: 0 } });
  finishBuilds(city);
  expect(foundingPrice(city)).toBe(18_000);
  earn(600);
  city.treasury = 50_000;
  expect(payAlliance(city, ALLY_FOUND.minutes, ALLY_FOUND.least, 'found', 18_000)).toBe(18_000);
  // He comes back the next evening, perhaps only then with the gold.
  city.takings = { s: 0, g: 0, days: [500_000] };
  expect(foundingPrice(city)).toBe(18_000);
  city.takings.days.push(600_000);
  expect(foundingPrice(city)).toBe(72_000);
  // Whoever earns less by now pays less.
  city.takings.days = [];
  earn(110);
  expect(foundingPrice(city)).toBe(13_000);
});
