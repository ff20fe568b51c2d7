/*
 * Checks the two functions that steer guards, feeding each waypoint straight back in as the next
 * position, so no frame time or scene is involved.
 */
import { expect, test } from 'vitest';
import type { Monster } from '../../core/types/monster';
import { guardGoal, streetStep } from './guards';

const at = (x: number, z: number): Monster => ({ x, z }) as Monster;

test('a soldier walks around the square, not through it', () => {
  let [x, z] = [50, 0];
  let nearest = 50;
  for (let step = 0; step < 40 && Math.hypot(x + 40, z) > 0.3; step++) {
    [x, z] = streetStep(x, z, [-40, 0]);
    nearest = Math.min(nearest, Math.hypot(x, z));
  }
  expect([x, z]).toEqual([-40, 0]);
  expect(nearest).toBeCloseTo(10.5);
});

test('guards stand in two rows before the gate, and close in on one who broke through', () => {
  const rows = [0, 1, 2, 3].map(() => guardGoal(at(70, 70), [50, 0])).map(([x, z]) => Math.hypot(x, z));
  // The rows alternate because each call raises the count kept for that gate.
  expect(rows.map((r) => Math.round(10 * r) / 10)).toEqual([49.8, 48.2, 49.8, 48.2]);
  const [x, z] = guardGoal(at(30, 0), [50, 0]);
  // Seven from the raider towards the post: 30 + 20 × 7 / 20 = 37.
  expect([x, z]).toEqual([37, 0]);
});
