import { expect, test, vi } from 'vitest';
import { grownParts, loadGrown } from './grown';

const line = vi.hoisted(() => ({ tries: 0 }));
vi.mock('./grownparts', () => ({
  get GROWN_PARTS() {
    if (++line.tries === 1) throw new TypeError('Failed to fetch');
    return {};
  },
}));

test('whoever waits for what a grown city shows gets it, although its file could not be had at first', async () => {
  vi.useFakeTimers();
  const hang = vi.fn();
  void loadGrown().then(hang);
  await vi.dynamicImportSettled();
  await vi.advanceTimersByTimeAsync(0);
  expect([grownParts(), hang.mock.calls.length]).toEqual([null, 0]);
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(hang).toHaveBeenCalledOnce());
  expect(grownParts()).not.toBeNull();
});
