import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { minuteTick } from '../step/minute';
import { mostLoot, raidSpoils } from './raiddefence';

test('one good minute of a city changes the loot that is foretold by little, as it comes and as it is forgotten', () => {
  const city = newCity(3);
  const loot = Array.from({ length: 70 }, (_, minute) => {
    city.treasury = 1e7;
    city.income.tax = minute === 30 ? 5000 : 1000;
    minuteTick(city, 60);
    return raidSpoils(city, 'treasury', { attack: 1, defence: 1, hour: 1 }).loot.gold;
  });
  // A new city has no half hour behind it.
  const known = loot.slice(15);
  const steps = known.slice(1).map((gold, i) => Math.abs(gold / (known[i] ?? 0) - 1));
  expect(Math.max(...known)).toBeGreaterThan(1.1 * Math.min(...known));
  expect(Math.max(...steps)).toBeLessThan(0.02);
});

test.each([
  ['saves little', 1e5],
  ['is on the verge of a rich target', 3.2e5],
  ['hoards', 1e7],
])('what raiders may take at most, as they set out, holds until they are there: of a lord who %s', (_, saved) => {
  const city = newCity(3);
  city.treasury = saved;
  const shares = Array.from({ length: 150 }, (_, minute) => {
    // Good and bad hours.
    city.income.tax = 1000 + 300 * Math.sin(minute / 12);
    city.treasury += 0.6 * city.income.tax;
    const foretold = mostLoot(city, 'treasury', 15);
    minuteTick(city, 60);
    return { foretold, loot: raidSpoils(city, 'treasury', { attack: 1, defence: 1, hour: 1 }).loot.gold };
  }).flatMap(({ loot }, minute, all) => (minute < 45 ? [] : loot / (all[minute - 15]?.foretold ?? 0)));
  expect(Math.max(...shares)).toBeLessThanOrEqual(1);
  // Nor does it frighten him for nothing.
  expect(Math.min(...shares)).toBeGreaterThan(0.5);
});
