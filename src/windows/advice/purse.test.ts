import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { minuteTick } from '../../game/step/minute';
import { cityUpkeep } from '../../game/town/economy';
import { freeGold, leavesWages } from './purse';

test('what he can pay leaves the next wages there at any moment, and their payment changes nothing', () => {
  const city = Object.assign(newCity(1), { treasury: 3000 });
  city.heroes = Array.from({ length: 9 }, () => newHero(city, 6));
  city.incomeHist = Array.from({ length: 9 }, () => ({ ...city.income, tax: 900 }));
  const { build, wages } = cityUpkeep(city);
  expect(wages).toBeGreaterThan(0);
  for (const left of [60, 30, 0.1]) {
    city.minuteTimer = left;
    expect(freeGold(city)).toBeLessThanOrEqual(3000 - build - wages);
  }
  const before = freeGold(city);
  minuteTick(city, 0.1);
  expect(city.treasury).toBeLessThan(3000);
  expect(Math.abs(freeGold(city) - before)).toBeLessThan(2);
  const { treasury } = city;
  expect([treasury, treasury - build - wages].map((cost) => leavesWages(city, cost))).toEqual([false, true]);
});
