import { expect, test } from 'vitest';
import { inSlices } from './slices';

test('work that is left in the middle puts in order what it had begun', async () => {
  const room = new AbortController();
  let open = false;
  function* work(): Generator<void> {
    open = true;
    try {
      room.abort();
      for (;;) yield;
    } finally {
      open = false;
    }
  }
  await expect(inSlices(work(), room.signal)).rejects.toThrow();
  expect(open).toBe(false);
});
