import { expect, it, vi } from 'vitest';
import { newCity } from '../../core/newcity';
import { dispatchCommand } from '../../rules/commands';
import type { GameUi } from '../gameui';
import { featureActions } from './features';

vi.mock('../../net/flags', () => ({ ageFlag: () => true }));

it('a node of the New Age can be bought with its points', () => {
  const home = Object.assign(newCity(3), { agePts: 50 });
  const order = (name: string, ...args: unknown[]) => dispatchCommand(home, 0, name, args);
  featureActions['ageBuy']?.({ home, order } as unknown as GameUi, 'gold', {} as Element);
  expect(home.ageTree).toEqual({ gold: 1 });
  expect(home.agePts).toBeLessThan(50);
});
