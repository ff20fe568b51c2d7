/*
 * Checks `chestList` with one seed and one team id, so that the results differ by the number of
 * chests and by `f0` alone.
 */
import { expect, it } from 'vitest';
import type { CubeTeamResult } from '../../core/types/cube';
import { chestList } from './chests';

const found = (ch: number, f0: number) => chestList(77, { id: 3, ch, f0 } as CubeTeamResult);

it('spreads the chests over the day, one in each part of it', () => {
  const chests = found(5, 14);
  for (const [e, { at }] of chests.entries()) {
    // Five chests make parts of 0.16 each: the first chest lies between 0.08 and 0.24.
    expect(at).toBeGreaterThan(0.08 + (0.8 * e) / 5);
    expect(at).toBeLessThan(0.08 + (0.8 * (e + 1)) / 5);
  }
  expect(found(5, 14)).toEqual(chests);
});

it('puts chests on sky isles only for towers in the clouds, and pays more for them', () => {
  // The clouds begin between an `f0` of 11 and one of 12.
  expect(found(12, 11).some(({ floats }) => floats)).toBe(false);
  const high = found(12, 12);
  expect(high.filter(({ floats }) => floats).map(({ points }) => points)).toContain(12);
  expect(high.filter(({ floats }) => !floats).map(({ points }) => points)).toContain(6);
});

it('shows no more than twelve', () => {
  expect(found(40, 0)).toHaveLength(12);
});
