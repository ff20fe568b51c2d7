/*
 * Checks that a cue asked for while its maker fails to load still arrives.
 */
import { expect, test, vi } from 'vitest';
import { FakeContext } from './made/fakeaudio';
import { makeAllCues, makeCue } from './madecues';

const line = vi.hoisted(() => ({ down: true }));
vi.mock('./render', () => ({
  // The getter reads the flag on each access, so the same mock fails first and works later.
  get renderAny() {
    if (line.down) throw new TypeError('Failed to fetch');
    return () => new Float32Array(9);
  },
}));

test('whoever is offline at his first touch hears the game once the line is back', async () => {
  vi.useFakeTimers();
  const context = new FakeContext() as unknown as AudioContext;
  makeAllCues(context);
  const heard = vi.fn();
  void makeCue(context, 'click').then(heard);
  await vi.advanceTimersByTimeAsync(1000);
  line.down = false;
  await vi.waitFor(() => expect(heard).toHaveBeenCalled(), 60_000);
});
