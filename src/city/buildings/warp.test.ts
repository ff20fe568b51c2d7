/*
 * Checks the clocks that queueClock hands out, and warpEvent when there is neither gate nor hero.
 */
import { expect, test } from 'vitest';
import type { CityView } from '../city';
import { queueClock, warpEvent } from './warp';

test.each([
  [1, [0, -0.9, -1.8, -2.7, -3.6, -3.6]],
  [-1, [0, -0.45, -0.9, -1.35, -1.8, -1.8]],
] as const)('heroes who cross together (%i) queue up, but none waits for long', (dir, clocks) => {
  // The one walking the other way, at -3, must not count: the first clock is still 0. Later ones
  // fall by 0.9 or 0.45 until the longest wait holds them.
  const walkers: { dir: 1 | -1; t: number }[] = [{ dir: dir === 1 ? -1 : 1, t: -3 }];
  for (const clock of clocks) {
    expect(queueClock(walkers, dir)).toBeCloseTo(clock);
    walkers.push({ dir, t: queueClock(walkers, dir) });
  }
});

test('without a portal or a figure only the sound plays', () => {
  const cues: string[] = [];
  const view = {
    people: { heroes: new Map(), walkers: [] },
    places: { gate: null },
    onSfx: (cue: string) => cues.push(cue),
  };
  warpEvent(view as unknown as CityView, 4, true);
  expect([cues, view.people.walkers]).toEqual([['warp'], []]);
});
