/*
 * Checks how the record of a past event becomes standing towers, and when a height counts as a new
 * record. The helper event casts loose objects to the record type, so that tests can pass
 * incomplete or broken teams.
 */
import { expect, it } from 'vitest';
import type { CubeEventRecord } from '../../core/types/cube';
import { isNewRecord } from './ceremony';
import { relicTeams } from './relics';

const event = (e: number, best: number, teams: readonly object[] = []): CubeEventRecord =>
  ({ e, best, teams }) as unknown as CubeEventRecord;

it('the last event leaves its towers as they stood, in the order of the teams', () => {
  // Team 4 comes first on purpose, to show the sorting. The values out of range show the limits:
  // 17.9 floors become 17, 99 become 30, and NaN for b gives the default 1.
  const { known, teams } = relicTeams(
    event(9, 20, [
      { id: 4, f: 17.9, fl: 20, pr: 0.5, b: 0.4, df: [3, 9, 2], dk: 99, pts: 50, sh: 2 },
      { id: 2, f: 99, fl: 12, b: Number.NaN, dep: -3, sh: 7 },
    ]),
  );
  expect(known).toBe(2);
  expect(teams).toMatchObject([
    { id: 2, fl: 30, pr: 0, base: 1, dep: 0, sh: 2, df: [0, 0, 0], dk: 0 },
    { id: 4, fl: 17, pr: 0.5, base: 0.4, df: [3, 3, 2], dk: 9, pts: 50 },
  ]);
});

// Without ids the teams are numbered by their place, and fl stands in for the floors.
it('an old record only knows the highest floors', () => {
  const { known, teams } = relicTeams(event(3, 12, [{ fl: 12, pts: 5 }, { fl: 8 }]));
  expect([known, teams.map(({ id, fl, base }) => [id, fl, base])]).toEqual([
    1,
    [
      [1, 12, 1],
      [2, 8, 1],
    ],
  ]);
});

it.each([
  ['the first event', 7, [event(9, 7)], true],
  ['nobody has built', 0, [event(9, 0)], false],
  ['as high as before', 12, [event(9, 12), event(8, 12)], false],
  ['higher than ever', 13, [event(9, 13), event(8, 12)], true],
  ['higher than the last, but not than ever', 20, [event(9, 13), event(8, 12)], false],
])('a record: %s', (_, best, last, fresh) => {
  const [latest] = last;
  if (!latest) throw new Error('no event');
  expect(isNewRecord({ best, last }, latest)).toBe(fresh);
});
