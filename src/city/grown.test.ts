/*
 * Lets a mocked module fail twice and then load, and checks with fake timers that needGrown
 * rejects at the first failure while loadGrown stays pending until the third try.
 */
import { expect, test, vi } from 'vitest';
import { onMissed } from '../settings/patience';
import { grownParts, loadGrown, needGrown } from './grown';

const line = vi.hoisted(() => ({ tries: 0 }));
vi.mock('./grownparts', () => ({
  get GROWN_PARTS() {
    // Counts reads for the whole file: the first two throw as a lost connection would, the third
    // gives an object.
    if (++line.tries <= 2) throw new TypeError('Failed to fetch');
    return {};
  },
}));

test('a file that can’t be had is asked for until it comes; whoever stands before the gate is told at once', async () => {
  vi.useFakeTimers();
  const [hang, missed] = [vi.fn(), vi.fn()];
  onMissed(missed);
  void loadGrown().then(hang);
  await expect(needGrown()).rejects.toThrow('fetch');
  expect([grownParts(), hang.mock.calls.length, missed.mock.calls.length]).toEqual([null, 0, 0]);
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(missed).toHaveBeenCalledOnce());
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(hang).toHaveBeenCalledOnce());
  expect(grownParts()).not.toBeNull();
  await needGrown();
});
