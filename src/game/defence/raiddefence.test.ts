import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { minuteTick } from '../step/minute';
import { raidSpoils } from './raiddefence';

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
