/*
 * Pins single points of the price, horde, chance and fee formulas, mostly where a curve bends or a
 * limit takes hold.
 */
import { describe, expect, it } from 'vitest';
import { drillPrice, hordeSize, innAwayCap, niceRound, niceStep, plusChance, warpFeeBase } from './tuning';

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
    // 1100 lies midway between the steps 1000 and 1200 and goes up, 1090 goes down.
    expect(niceRound(value)).toBe(price);
  });

  it.each([
    [1, -1, 1],
    [8, 1, 10],
    [1000, -1, 800],
    [250, 2, 400],
  ])('moves a price of %d by %d', (price, steps, moved) => {
    // The ladder ends at 1: a step down from there stays.
    expect(niceStep(price, steps)).toBe(moved);
  });

  it('keeps hordes small for a poor city with a great castle', () => {
    // Against the first call, the second raises only the middle argument and the third only the
    // last.
    expect([hordeSize(9, 6, 100_000), hordeSize(9, 9, 100_000), hordeSize(9, 6, 600_000), hordeSize(0, 5, 0)]).toEqual([
      2, 4, 5, 2,
    ]);
  });

  it('bends its curves where they should', () => {
    expect([2, 3, 10].map(plusChance)).toEqual([1, 0.88, 0.1]);
    expect([0, 5, 6, 10].map((l) => innAwayCap(l) / 3600)).toEqual([1, 8, 12, 24]);
    expect(drillPrice(101) / drillPrice(100)).toBeCloseTo(1.15);
    expect([warpFeeBase(85, 1), warpFeeBase(95, 3), warpFeeBase(85, 1, 2)]).toEqual([150_000, 175_000, 300_000]);
  });
});
