import { expect, test, vi } from 'vitest';
import { call } from '../../net/api';
import type { WarMarch, WarRally } from '../../net/records/war';
import type { GameUi } from '../gameui';
import { flagOdds } from './rallyodds';

vi.mock('../../net/api', () => ({ call: vi.fn(async () => ({ err: 'busy' })) }));

test('a rally’s odds are asked anew when another ally has taken the place of one who left', () => {
  const ui = { outlooks: new Map() } as unknown as GameUi;
  const march = { id: 1, to: 2, rally: 9 } as WarMarch;
  const askedFor = (...squads: [string, number][]): number => {
    const heroes = squads.reduce((sum, [, n]) => sum + n, 0);
    flagOdds(ui, march, { part: 'treasury', heroes, squads } as unknown as WarRally);
    return vi.mocked(call).mock.calls.length;
  };
  expect([askedFor(['Ada', 3], ['Bo', 5]), askedFor(['Ada', 3], ['Bo', 5])]).toEqual([1, 1]);
  expect(askedFor(['Ada', 3], ['Ece', 5])).toBe(2);
});
