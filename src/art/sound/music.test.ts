/*
 * Runs the music clock for one tick with a track whose first play is refused, then stops and
 * restarts it. The error's name decides whether the restart plays the track again.
 */
import { expect, test, vi } from 'vitest';
import { FakeContext, FakeNode } from './made/fakeaudio';
import { startMusic, stopMusic } from './music';
import { openOutput } from './output';

const { track } = vi.hoisted(() => ({
  track: { gain: { gain: { setTargetAtTime() {} } }, loud: 1, state: 'ready', element: { play: vi.fn(), pause() {} } },
}));
vi.mock('./tracks', () => ({ musicTrack: () => track }));

// The rows share the music module's state: the failed row goes first and leaves no current track,
// so the second starts without an extra play.
test.each([
  ['that this browser can not play is left out', 'NotSupportedError', 'failed', 1],
  ['that the page has paused before it began plays on when the page is back', 'AbortError', 'ready', 2],
])('a recorded track %s', async (_what, name, state, plays) => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', function context() {
    return new FakeContext();
  });
  for (const node of [
    'Gain',
    'Delay',
    'BiquadFilter',
    'DynamicsCompressor',
    'AudioBufferSource',
    'StereoPanner',
    'Oscillator',
  ])
    vi.stubGlobal(`${node}Node`, FakeNode);
  openOutput();
  track.state = 'ready';
  track.element.play
    .mockReset()
    .mockRejectedValueOnce(Object.assign(new Error(), { name }))
    .mockResolvedValue(undefined);
  startMusic();
  // One tick of 250 ms picks the track, and its refusal is handled before the restart.
  await vi.advanceTimersByTimeAsync(250);
  stopMusic();
  startMusic();
  stopMusic();
  expect([track.state, track.element.play.mock.calls.length]).toEqual([state, plays]);
});
