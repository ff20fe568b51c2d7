/*
 * Checks that `bestHero` gives a tie at 9 points to hero 5 in the first tower, not hero 6 in the
 * second, and that zero points make no star.
 */
import { expect, it } from 'vitest';
import type { CubeRoundResult } from '../../core/types/cube';
import { bestHero } from './star';

const round = (...teams: [h: number[], hp: number[]][]) =>
  ({ t: teams.map(([h, hp]) => ({ h, hp })) }) as unknown as CubeRoundResult;

it('is the hero with the most points, and of equals the first', () => {
  expect(
    bestHero(
      round(
        [
          [4, 5],
          [3, 9],
        ],
        [
          [6, 7],
          [9, 2],
        ],
      ),
    ),
  ).toEqual({ id: 5, k: 0, points: 9 });
  expect(bestHero(round([[4], [0]]))).toBeNull();
});
