import { expect, test } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { dispatchCommand } from '../../game/orders/commands';
import { stillUi } from '../testui';
import { loginTab } from './dailytabs';

test("the day's gift shows one amount, whatever the city earns meanwhile, before it is claimed and after", () => {
  const city = newCity(3);
  dispatchCommand(city, 0, '_day', ['2024-01-01', false]);
  const ui = stillUi(city);
  const today = (): string => /<div class="dcard.*?<div class="dcal"/.exec(loginTab(ui))?.[0] ?? '';
  const earn = (tax: number): string => {
    city.incomeHist = [{ tax, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    return today();
  };
  expect(earn(100)).toBe(earn(900));
  dispatchCommand(city, 0, 'dLogin', []);
  expect(earn(100)).toBe(earn(900));
});
