import { expect, test } from 'vitest';
import { takesTurn } from './framerate';

test('frames keep an even rhythm below the full rate', () => {
  const loop = { slot: 1000 };
  const slot = 1000 / 30;
  expect(takesTurn(loop, 1000 + slot - 4.1, 30)).toBe(false);
  expect(takesTurn(loop, 1000 + slot - 3.9, 30)).toBe(true);
  expect(loop.slot).toBeCloseTo(1000 + slot);
  // A little late: the rhythm holds. Very late: it starts anew.
  takesTurn(loop, 1000 + 2.4 * slot, 30);
  expect(loop.slot).toBeCloseTo(1000 + 2 * slot);
  takesTurn(loop, 2000, 30);
  expect(loop.slot).toBe(2000);
  takesTurn(loop, 2017, 60);
  expect(loop.slot).toBe(2017);
});
