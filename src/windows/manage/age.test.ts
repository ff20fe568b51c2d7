import { expect, it, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { dispatchCommand, type GivenArgs, type PlayerOrderName, packOrder } from '../../game/orders/commands';
import { buttonOf } from '../action';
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
