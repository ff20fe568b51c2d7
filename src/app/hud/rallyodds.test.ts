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

test('the odds that he reads are no older than a minute, also after a sleep', async () => {
  vi.useFakeTimers();
  const ui = { outlooks: new Map() } as unknown as GameUi;
  const march = { id: 3, to: 2, part: 'treasury', state: 'out' } as WarMarch;
  const readAfter = async (ms: number, win: 0 | 2): Promise<string> => {
    vi.mocked(call).mockResolvedValue({ win, fall: 1, gold: 0, mul: 1 } as never);
    vi.setSystemTime(Date.now() + ms);
    flagOdds(ui, march);
    await vi.advanceTimersByTimeAsync(0);
    return flagOdds(ui, march);
  };
  const [high, still, low] = [await readAfter(0, 2), await readAfter(50_000, 0), await readAfter(28 * 60_000, 0)];
  expect([high.includes('high'), still === high, low.includes('low')]).toEqual([true, true, true]);
  // The server answers only so many questions a minute.
  vi.mocked(call).mockResolvedValue({ err: 'wait' } as never);
  vi.setSystemTime(Date.now() + 70_000);
  flagOdds(ui, march);
  await vi.advanceTimersByTimeAsync(0);
  expect(flagOdds(ui, march)).toBe(low);
  vi.useRealTimers();
});
