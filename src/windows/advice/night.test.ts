import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { longerNights } from './night';

test.each([
  ['once a single one brings its price', 1000, 'raise:1'],
  ['not while it brings less', 0.1, undefined],
])('a lord is told to raise his inn for longer nights: %s', (_, tax, key) => {
  const city = newCity(1);
  city.treasury = 1e6;
  Object.assign(city.plots[0] ?? {}, { level: 10 });
  Object.assign(city.plots[1] ?? {}, { type: 'inn', level: 1 });
  city.incomeHist = [{ ...city.income, tax }];
  expect(longerNights(city)?.key).toBe(key);
});
