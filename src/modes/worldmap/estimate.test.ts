/*
 * Drives askEstimate with a mocked call and a bare map, moving the faked performance clock and the
 * server clock to see when an unchanged question is sent again and which answer stays.
 */
import { expect, test, vi } from 'vitest';
import { setServerClock } from '../../net/serverclock';
import { askEstimate } from './estimate';
import type { WorldMapWindow } from './window';

const call = vi.hoisted(() => vi.fn<() => Promise<object>>());
vi.mock('../../net/api', () => ({ call }));

test('while its card is open a chance is asked for again where no answer came, and each minute: the last answer stands until then', async () => {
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
  expect([call.mock.calls.length, map.estErr, map.est]).toEqual([2, '', { win: 2 }]);
  // The device has slept, and the page's clock stood still.
  setServerClock(60_000);
  // Neither error wipes the win of 2, yet both shorten the wait to 10 seconds. So these are calls
  // 3 and 4, and the draw after the loop makes the fifth.
  for (const err of ['wait', 'server']) {
    call.mockResolvedValueOnce({ err });
    await draw();
    expect([map.estErr, map.est]).toEqual(['', { win: 2 }]);
    vi.advanceTimersByTime(10_000);
  }
  call.mockResolvedValue({ win: 0 });
  await draw();
  vi.useRealTimers();
  setServerClock(0);
  expect([call.mock.calls.length, map.est]).toEqual([5, { win: 0 }]);
});
