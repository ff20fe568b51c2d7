import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { netIncomeText } from './income';

const minute = (tax: number, upkeep: number, once = 0) => ({ tax, shop: 10, service: once, once, spent: 500, upkeep });

test('the income that a lord reads is the usual minute after upkeep', () => {
  const city = newCity(3);
  city.income = minute(40, 20);
  expect(netIncomeText(city)).toBe('+30');
  city.incomeHist = [minute(100, 30), minute(200, 30, 5000)];
  expect(netIncomeText(city)).toBe('+130');
  city.incomeHist = [minute(0, 60)];
  expect(netIncomeText(city)).toBe('−50');
  // Long ago was a feast; since then the Steward buys what heroes bring.
  city.incomeHist = [minute(9000, 0), ...Array.from({ length: 5 }, () => ({ ...minute(0, 60), dues: 20 }))];
  expect(netIncomeText(city)).toBe('−70');
});
