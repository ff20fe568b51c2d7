/*
 * Pins down the rounding and stepping of prices and the size of hordes with tables of inputs and
 * results.
 */
import { describe, expect, it } from 'vitest';
import { hordeSize, niceRound, niceStep } from './tuning';

describe('tuning', () => {
  it.each([
    [0, 1],
    [7, 8],
    [9.5, 10],
    [1000, 1000],
    [1090, 1000],
    [1100, 1200],
    [96_000, 100_000],
  ])('rounds %d to the price ladder', (value, price) => {
    expect(niceRound(value)).toBe(price);
  });

  it.each([
    [1, -1, 1],
    [8, 1, 10],
    [1000, -1, 800],
    [250, 2, 400],
  ])('moves a price of %d by %d', (price, steps, moved) => {
    expect(niceStep(price, steps)).toBe(moved);
  });

  // Wave 9 alone would allow five; below 600,000 castle 6 holds it to two and castle 9 to four.
  it('keeps hordes small for a poor city with a great castle', () => {
    expect([hordeSize(9, 6, 100_000), hordeSize(9, 9, 100_000), hordeSize(9, 6, 600_000), hordeSize(0, 5, 0)]).toEqual([
      2, 4, 5, 2,
    ]);
  });
});
