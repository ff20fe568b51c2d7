/*
 * Drives a SpriteMonster under a faked clock and reads the shown cell back from its texture
 * offset. Sides, the fallback to idle and the finality of 'die' are all checked through that one
 * number.
 */
import { PerspectiveCamera, Texture } from 'three';
import { expect, test, vi } from 'vitest';
import { SIDES, SpriteMonster, type SpriteSheet } from './sprite';

/**
 * Sides lie one after another, n cells each: an attack from cell 8 with 2 frames puts NE at 10.
 */
const clip = (first: number, n: number, loop = false) => ({
  at: Object.fromEntries(SIDES.map((side, k) => [side, first + k * n])) as SpriteSheet['clips']['idle']['at'],
  n,
  fps: 10,
  loop,
});
const SHEET: SpriteSheet = {
  cols: 8,
  rows: 8,
  w: 32,
  h: 32,
  ox: 16,
  oy: 30,
  px: 0.05,
  clips: { idle: clip(0, 1, true), attack: clip(8, 2), die: clip(24, 2) },
};

test('a drawn monster shows its side to the camera, strikes once, and lies still when it is dead', () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const monster = new SpriteMonster('imp', SHEET, 1, new Texture());
  const camera = new PerspectiveCamera();
  camera.position.set(0, 0, 20);
  camera.updateMatrixWorld();
  // The offset counts rows from the bottom, so 7 - 8 * y gives the row from the top.
  const cell = (): number => {
    monster.updateMatrixWorld(true);
    monster.face(camera, performance.now());
    const { x = 0, y = 0 } = monster.sprite.material.map?.offset ?? {};
    return Math.round(8 * x + 8 * (7 - 8 * y));
  };
  const seen = [0, 1, 2, 3, 4, 5, 6, 7].map((k) => {
    monster.rotation.y = (k * Math.PI) / 4;
    return SIDES[cell()];
  });
  expect(seen).toEqual([...SIDES]);
  monster.rotation.y = 0;
  expect([monster.strike(), monster.busy, cell()]).toEqual([false, true, 8]);
  vi.advanceTimersByTime(250);
  // 250 ms at 10 fps is frame 2 of 2. cell() must run first, since drawing is what ends the clip
  // and clears busy.
  expect([cell(), monster.busy]).toEqual([0, false]);
  monster.play('die');
  vi.advanceTimersByTime(9000);
  monster.strike();
  expect([cell(), monster.clip]).toEqual([25, 'die']);
  vi.useRealTimers();
});
