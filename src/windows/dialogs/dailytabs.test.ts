import { expect, test } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { newCity } from '../../core/state/newcity';
import { DAILY_FLAGS } from '../../game/goals/daily';
import { dispatchCommand } from '../../game/orders/commands';
import { earnRedo, rewards } from '../advice/chores';
import { stillUi } from '../testui';
import { loginTab, questsTab } from './dailytabs';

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

test('a day’s rewards go to the richer city, and in the other one they name it', () => {
  const home = newCity(3);
  const realm = newCity(4, 1);
  home.realm = realm;
  linkRealm(home);
  home.time = 1e6;
  home.incomeHist = [{ tax: 60_000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  home.daily = { day: '2024-01-01', quests: [{ id: 'edict', goal: 1, base: -1 }] };
  const seen = [home, realm].map((city) => {
    const ui = Object.assign(stillUi(home), { s: city });
    return [rewards(city) !== null, /Old Realm: .*1\.2M/.test(questsTab(ui)), /1\.2M/.test(questsTab(ui))];
  });
  expect(seen).toEqual([
    [true, false, true],
    [true, true, true],
  ]);
  // It may also pay his night once more.
  const redo = { g: [9e6, 0] as [number, number], n0: 0, until: home.time + 1800 };
  Object.assign(home.daily, { got: DAILY_FLAGS.double, redo });
  expect([home, realm].map((city) => earnRedo(city, true)?.way)).toEqual([
    { act: 'daily', v: '' },
    { act: 'daily', v: '' },
  ]);
});
