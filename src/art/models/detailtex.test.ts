/*
 * Checks that painting stays held back when one promise replaces another: the first never
 * resolves, so painted pixels can arrive only if the second call wakes the waiting loop and its
 * own promise is then fulfilled.
 */
import { expect, test, vi } from 'vitest';
import { detailTexture, paintDetailAfter, uDetailTex } from './detailtex';

vi.mock('./detailpaint', () => ({
  NEUTRAL: 128,
  SIZE: 1,
  *paintDetail() {
    yield;
    return new Uint8Array([1, 2, 3, 4]);
  },
}));

test('surfaces get their structure although the view that was to come first has given way to another one', async () => {
  paintDetailAfter(new Promise(() => {}));
  detailTexture();
  const bare = uDetailTex.value;
  await new Promise((done) => setTimeout(done, 5));
  let shown = (): void => {};
  paintDetailAfter(new Promise<void>((done) => (shown = done)));
  await new Promise((done) => setTimeout(done, 5));
  expect(uDetailTex.value).toBe(bare);
  shown();
  await vi.waitFor(() => expect(uDetailTex.value).not.toBe(bare));
});
