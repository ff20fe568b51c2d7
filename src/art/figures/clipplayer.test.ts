import { BufferGeometry, Mesh } from 'three';
import { expect, test } from 'vitest';
import type { Clip, MotionRecord } from '../models/motion';
import { ClipPlayer } from './clipplayer';

const BITE: Clip = { dur: 1, hit: 0.5, body: { fx: [[0, 0], [0.5, 1], [1, 0]] } }; // biome-ignore format: one track
const FALL: Clip = { dur: 2, hit: 1, hold: true, body: { rx: [[0, 0], [1, 1.5]] } }; // biome-ignore format: one track
const MOTION: MotionRecord = {
  kind: 'walk',
  ch: [],
  cycle: 1,
  bob: 0,
  s: 1,
  atk: { every: 4, light: BITE, heavy: BITE, die: FALL },
};

function player(): { clips: ClipPlayer; blows: boolean[] } {
  const clips = new ClipPlayer(new Mesh(new BufferGeometry()), MOTION);
  const blows: boolean[] = [];
  clips.onImpact = ({ heavy }) => blows.push(heavy);
  return { clips, blows };
}

test('a blow that comes unannounced lands a moment after it', () => {
  const { clips, blows } = player();
  clips.fire(1, 0, true);
  clips.step(0.13);
  expect(blows).toEqual([]);
  clips.step(0.02);
  expect(blows).toEqual([true]);
});

test('a wind-up waits for the attack, then lands at once', () => {
  const { clips, blows } = player();
  clips.prime(0.8, true, 0.1);
  expect(clips.busy).toBe(false);
  clips.prime(0.3, true, 0.1);
  for (let i = 0; i < 10; i++) clips.step(0.1);
  expect([clips.wait, blows]).toEqual([true, []]);
  clips.fire(1, 0, false);
  expect(blows).toEqual([false]);
});

test('a wind-up without a target is given up', () => {
  const { clips, blows } = player();
  clips.prime(0.3, true, 0.1);
  for (let i = 0; i < 6; i++) clips.prime(0, false, 0.1);
  expect([clips.clip, blows]).toEqual([null, []]);
});

test('a frozen blow stands still for its moment of real time', () => {
  const { clips } = player();
  clips.swing(1, 0);
  clips.stop = 0.07;
  clips.step(0.5, 0.05);
  expect(clips.u).toBe(0);
  clips.step(0.5, 0.05);
  clips.step(0.2, 0.05);
  expect(clips.u).toBeCloseTo(0.2);
});

test('the dead strike nobody, lie still and stay down', () => {
  const { clips, blows } = player();
  clips.play(FALL);
  for (let i = 0; i < 30; i++) clips.step(0.1);
  clips.fire(1, 0);
  clips.apply(1);
  expect([clips.clip, clips.still, blows]).toEqual([FALL, 1, []]);
  expect(clips.mesh.rotation.x).toBeCloseTo(1.5);
});
