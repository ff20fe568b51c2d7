import { expect, it, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { skyFrontZone } from '../../game/hunt/tension';
import { dispatchCommand, type GivenArgs, type PlayerOrderName, packOrder } from '../../game/orders/commands';
import { buttonOf } from '../action';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { ManageTab } from './manage';

vi.mock('../../net/flags', () => ({ ageFlag: () => true }));

it('a node of the New Age can be bought with its points', () => {
  const home = Object.assign(newCity(3), { agePts: 50 });
  const order = <N extends PlayerOrderName>(name: N, ...args: GivenArgs<N>) =>
    dispatchCommand(home, 0, name, packOrder(name, ...args));
  const { actions } = new ManageTab({ home, s: home, order } as unknown as Ui);
  const { ageBuy = () => {} } = actions;
  buttonOf(ageBuy).run('gold', {} as Element);
  expect(home.ageTree).toEqual({ gold: 1 });
  expect(home.agePts).toBeLessThan(50);
});

it('a New Age that waited for heroes begins in a calm moment, unless it was called off', () => {
  const home = newCity(3);
  const realm = newCity(4, 1);
  home.realm = realm;
  Object.assign(realm.zones[skyFrontZone(realm)] ?? {}, { bossKills: 1 });
  const [hero] = home.heroes;
  if (hero) hero.mis = 1;
  dispatchCommand(home, 0, 'ageWait', [true, true]);
  const ui = stillUi(home);
  const began = vi.fn();
  ui.onAge = began;
  const tab = new ManageTab(ui);
  tab.update(1);
  expect(ui.autoQ).toHaveLength(0);
  if (hero) hero.mis = undefined;
  tab.update(1);
  tab.update(1);
  expect([ui.autoQ.length, began.mock.calls.length]).toEqual([1, 0]);
  const [{ re } = { re: () => {} }] = ui.autoQ.splice(0);
  re();
  dispatchCommand(home, 0, 'ageWait', [false, true]);
  re();
  expect(began).toHaveBeenCalledOnce();
});
