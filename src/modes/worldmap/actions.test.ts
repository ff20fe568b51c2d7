import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { act } from './actions';
import type { WorldMapWindow } from './window';

const call = vi.hoisted(() => vi.fn(async () => ({})));
vi.mock('../../net/api', () => ({ call, callOp: call }));

const HOUR = 3_600_000;

test.each([
  ['a city without a shield', 0, /2 (hours|saat)/],
  ['a new city that nobody may raid for days', 71 * HOUR, /2.*23/],
])('protection for %s is sold only after a question', (_, left, question) => {
  call.mockClear();
  const now = 1000;
  const ask = vi.fn();
  const war = { home: newCity(3), toast: vi.fn() };
  const map = {
    ask,
    busy: false,
    now: () => now,
    info: () => ({ shield: now + left }),
    render() {},
    opts: { war, track() {} },
  };
  act(map as unknown as WorldMapWindow, 'shield', 's2');
  expect(call).not.toHaveBeenCalled();
  const [{ text, run }] = ask.mock.calls[0] ?? [{}];
  expect(text).toMatch(question);
  run();
  expect(call).toHaveBeenCalledWith('requestShield', { kind: 's2' });
});
