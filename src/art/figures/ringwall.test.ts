/*
 * Checks the ring wall's steering functions together: a walker repeatedly asks gateRoute for its
 * next point and moves through clampThroughGate, while ranged placement and path length are
 * checked on their own.
 */
import { expect, test } from 'vitest';
import { clampThroughGate, gatePathLength, gateRing, gateRoute } from './ringwall';

/** A wall of 50 m about the middle, its gate to the east. */
const ring = gateRing(50, 0);

test('who strikes is led through the gate, and who shoots stays on his side of the wall', () => {
  let at: readonly [number, number] = [20, 30];
  for (let step = 0; step < 400 && Math.hypot(70 - at[0], 20 - at[1]) > 1; step++) {
    const [x, z] = gateRoute(ring, ...at, 70, 20, 0.5, true);
    const far = Math.max(1, Math.hypot(x - at[0], z - at[1]) / 0.4);
    at = clampThroughGate(ring, ...at, at[0] + (x - at[0]) / far, at[1] + (z - at[1]) / far, 0.5);
  }
  expect(Math.hypot(70 - at[0], 20 - at[1])).toBeLessThan(1);
  // The archer's point lies at 50 - 0.75 - 0.5 - 0.6 - 0.001 = 48.149 from the middle.
  expect(Math.hypot(...gateRoute(ring, 20, 30, 70, 20, 0.5, false))).toBeLessThan(49);
});

test('the way to a target is straight on one side, and longer through the gate', () => {
  expect(gatePathLength(ring, 0, 0, 30, 39, 0.5)).toBeCloseTo(Math.hypot(30, 39));
  expect(gatePathLength(ring, 0, 45, 0, 60, 0.5)).toBeGreaterThan(100);
});
