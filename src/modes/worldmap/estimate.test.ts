import { expect, test, vi } from 'vitest';
import { askEstimate } from './estimate';
import type { WorldMapWindow } from './window';

const call = vi.hoisted(() => vi.fn<() => Promise<object>>());
vi.mock('../../net/api', () => ({ call }));

test('a chance that no answer came for is asked for again while its card is open, and what is known isn’t', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const map = { est: null, estKey: '', estErr: '', render() {} } as unknown as WorldMapWindow;
  const draw = () => askEstimate(map, { to: 7, part: 'treasury', ids: [], w: 0, rally: 3 });
  call.mockResolvedValueOnce({ err: 'net' }).mockResolvedValue({ win: 2 });
  await draw();
  await draw();
  expect([call.mock.calls.length, map.estErr !== '']).toEqual([1, true]);
  vi.advanceTimersByTime(10_000);
  await draw();
  await draw();
  vi.useRealTimers();
  expect([call.mock.calls.length, map.estErr, map.est]).toEqual([2, '', { win: 2 }]);
});
