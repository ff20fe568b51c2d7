/*
 * Checks clearanceAt and biomeMix on the titan map. Both read the current level, so each test
 * calls setLevel first.
 */
import { expect, test } from 'vitest';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { biomeMix, clearanceAt } from './fields';

test('the edge of the ground is known from anywhere', () => {
  const level = levelOf({ map: 'titan' });
  setLevel(level);
  const last = level.arenas.at(-1) ?? { x: 0, z: 0, r: 0 };
  // On the road, on the rim of the last arena, and ten metres behind it.
  expect(clearanceAt(0, -25)).toBeCloseTo(8);
  expect(clearanceAt(last.x, last.z - last.r)).toBeCloseTo(0);
  expect(clearanceAt(last.x, last.z - last.r - 10)).toBeCloseTo(-10);
});

test('one land turns into the next step by step, on the road and beside it', () => {
  setLevel(levelOf({ map: 'titan' }));
  const shares = (x: number, z: number): number[] => {
    // Taken apart at once, because biomeMix reuses its record. Lands 0 and 2 with t = 0.25 give
    // [0.75, 0, 0.25, 0, 0].
    const { a, b, t } = biomeMix(x, z);
    return [0, 1, 2, 3, 4].map((land) => (a === land ? 1 - t : 0) + (b === land ? t : 0));
  };
  expect(shares(0, 0)).toEqual([1, 0, 0, 0, 0]);
  expect(shares(0, -330)).toEqual([0, 0, 1, 0, 0]);
  expect(shares(60, -780)).toEqual([0, 0, 0, 0, 1]);
  for (const x of [0, 40]) {
    let before = shares(x, 20);
    for (let z = 19; z > -900; z--) {
      const here = shares(x, z);
      const change = Math.max(...here.map((share, land) => Math.abs(share - (before[land] ?? 0))));
      // A metre changes each distance by at most 1, so t moves by no more than 2 / 36, about
      // 0.056, while the same two lands mix.
      expect(change, `from ${z + 1} to ${z} at ${x}`).toBeLessThan(0.08);
      before = here;
    }
  }
});
