/*
 * Drives the mixer against one fake audio context whose clock and state the tests set by hand.
 * They share that clock, the output and the mixer's memory of started cues, so what one test plays
 * still counts in the next.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { FakeContext, FakeNode } from './made/fakeaudio';
import { makeCue } from './madecues';
import { duckMusic, playCue, setListener } from './mixer';
import { audioOutput, openOutput } from './output';
import { setMuted } from './volume';

const clock = new FakeContext();
/**
 * Taking the list empties it, so each call counts only what started since the last one.
 */
const heard = (): number => clock.started.splice(0).length;

beforeAll(async () => {
  vi.stubGlobal('AudioContext', function context() {
    return clock;
  });
  const nodes = ['Gain', 'Delay', 'BiquadFilter', 'DynamicsCompressor', 'AudioBufferSource', 'StereoPanner'];
  for (const name of nodes) vi.stubGlobal(`${name}Node`, FakeNode);
  openOutput();
  // Made beforehand, because a missing cue would start only after a promise, too late for these
  // synchronous counts.
  for (const cue of ['hit', 'click'] as const) await makeCue(clock as unknown as AudioContext, cue);
});

test('twenty blows in one moment are one, and a muted or sleeping game plays nothing later', () => {
  for (let i = 0; i < 20; i++) playCue('hit');
  expect(heard()).toBe(1);
  // This is past the 0.06 gap of 'hit', so only muting or suspension can explain the silence.
  clock.currentTime += 0.07;
  setMuted(true);
  playCue('hit');
  setMuted(false);
  clock.state = 'suspended';
  playCue('hit');
  clock.state = 'running';
  expect(heard()).toBe(0);
  playCue('hit');
  expect(heard()).toBe(1);
});

test('in a crowd the city falls silent before the interface does', () => {
  setListener(0, 0, 60, 0);
  for (let i = 0; i < 60; i++) playCue('click', { x: i, z: 0 });
  const crowd = heard();
  expect(crowd).toBeGreaterThan(10);
  expect(crowd).toBeLessThan(30);
  playCue('click');
  expect(heard()).toBe(1);
});

test('the music steps back as far as the loudest cue wants', () => {
  const gain = audioOutput()?.duck.gain;
  const steps: number[] = [];
  vi.spyOn(gain as AudioParam, 'setTargetAtTime').mockImplementation((value) => {
    steps.push(value);
    return gain as AudioParam;
  });
  duckMusic(0.55, 1.2);
  duckMusic(0.35, 2.5);
  duckMusic(0.6, 1);
  // The third call asks for 0.6 while 0.35 still holds, so 0.35 is set again.
  expect(steps.filter((value) => value < 1)).toEqual([0.55, 0.35, 0.35]);
});
