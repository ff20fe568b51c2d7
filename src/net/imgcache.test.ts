import { afterEach, expect, test, vi } from 'vitest';
import { PATIENCE_MS } from '../settings/patience';
import { imgCacheGet } from './imgcache';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a store that never opens is done without, so that maps and cities are painted anew', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('indexedDB', { open: () => ({}) });
  const picture = imgCacheGet('world-1');
  await vi.advanceTimersByTimeAsync(PATIENCE_MS);
  expect(await picture).toBeNull();
});
