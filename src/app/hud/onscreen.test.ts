import { expect, test, vi } from 'vitest';
import { OnScreen } from './onscreen';

test('an alarm waits until a sheet in a room has been read, but not as long as its lord leaves it open', () => {
  vi.stubGlobal('ResizeObserver', class {});
  vi.useFakeTimers();
  const onScreen = new OnScreen();
  const reads = [false, true, true, false, true].map((sheet) => {
    vi.advanceTimersByTime(20_000);
    onScreen.cover(true, sheet);
    return onScreen.reads;
  });
  vi.useRealTimers();
  vi.unstubAllGlobals();
  expect(reads).toEqual([false, true, false, false, true]);
});
