import { expect, test, vi } from 'vitest';
import type { WorldSnapshot } from '../../net/records/world';
import type { Shell } from '../context';
import { askForPlace, type WorldDoor } from './worldmap';

test('a lord without a place is asked for one, however late the server answers', async () => {
  vi.useFakeTimers();
  const answers: (Partial<WorldSnapshot> | null)[] = [null, null, { placed: false }];
  const place = vi.fn();
  const door = { snapshot: async () => answers.shift() ?? null, place } as unknown as WorldDoor;
  const held: Promise<unknown>[] = [];
  const ui = {
    complete: Promise.resolve(),
    later: (step: () => void) => step(),
    hold: (operation: Promise<unknown>) => held.push(operation),
  };
  const shell = { ui, placed: true, session: { halted: false } } as unknown as Shell;

  askForPlace(shell, door);
  expect(shell.placed).toBe(false);
  await vi.advanceTimersByTimeAsync(8000);
  // The game doesn't wait any longer.
  await held[0];
  expect([shell.placed, place.mock.calls.length]).toEqual([true, 0]);
  await vi.advanceTimersByTimeAsync(5000);
  expect([shell.placed, place.mock.calls.length]).toEqual([false, 1]);
  vi.useRealTimers();
});
