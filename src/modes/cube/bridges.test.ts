/*
 * Checks how teams are paired and placed on the ring, how much of a half is shown at a given
 * moment, and what stepBridges forgets once a pair has parted. The first two groups call pure
 * functions with bare team objects. The last test runs the whole step on an island, then reads the
 * box count of the mesh and the news that was collected.
 */
import { describe, expect, it, vi } from 'vitest';
import type { CubeTeam, CubeTeamResult } from '../../core/types/cube';
import { Bridges, bridgePartner, ringAngles, shareShown, stepBridges } from './bridges';
import { islandAt } from './testnight';
import type { PhaseMoment } from './types';
import type { CubeRealmView } from './view';

// Puts each news line into the array that the view carries, so that the last test can read what
// was told.
vi.mock('./hud', () => ({
  feed: (view: CubeRealmView & { news: string[] }, line: string) => void view.news.push(line),
}));

type Team = Pick<CubeTeam, 'id' | 'br'>;

describe('the ring of towers', () => {
  it('brings partners together, closer than their neighbours', () => {
    const teams: Team[] = [{ id: 1, br: 4 }, { id: 2 }, { id: 3 }, { id: 4, br: 1 }, { id: 5 }];
    const angles = ringAngles(teams);
    const slot = (2 * Math.PI) / 5;
    // The ring order is 1, 4, 2, 3, 5, so teams 1 and 4 sit at 0.675 and 1.325 slots, and team 2
    // at 2.5.
    expect((angles[3] ?? 0) - (angles[0] ?? 0)).toBeCloseTo(0.65 * slot);
    expect((angles[1] ?? 0) - (angles[3] ?? 0)).toBeCloseTo(1.175 * slot);
    expect(new Set(angles).size).toBe(5);
  });

  it.each<[string, Team[]]>([
    ['nobody', [{ id: 1, br: 9 }, { id: 2 }]],
    ['itself', [{ id: 1, br: 1 }, { id: 2 }]],
    [
      'a team that builds to another one',
      [
        { id: 1, br: 2 },
        { id: 2, br: 3 },
        { id: 3, br: 2 },
      ],
    ],
  ])('knows no bridge to %s', (_, teams) => {
    expect(bridgePartner(teams, 0)).toBe(-1);
  });
});

describe('half a bridge', () => {
  const half = (bb: number, end: number) => ({ team: { bb } as CubeTeam, result: { bb: end } as CubeTeamResult });

  it.each([
    ['by day it has not begun', half(0.25, 0.75), 0.1, false, 0.25],
    ['by day it grows', half(0.25, 0.75), 0.5, false, 0.5],
    ['by day it is done', half(0.25, 0.75), 0.9, false, 0.75],
    ['at night it stands', half(1, 0), 0.89, true, 1],
    ['at night it falls', half(1, 0), 0.9, true, 0],
    ['without a record it stays', { team: { bb: 0.5 } as CubeTeam, result: null }, 0.9, false, 0.5],
  ] as const)('%s', (_, tower, fraction, night, share) => {
    expect(shareShown(tower, fraction, night)).toBe(share);
  });
});

it('is gone with its pair, and nothing of it is remembered when the two build anew', () => {
  const news: string[] = [];
  const view = Object.assign(islandAt(20, {}, news), { bridges: new Bridges() });
  const [a, b] = view.towers.map(({ team }) => team);
  if (!a || !b) throw new Error('two towers are needed');
  const boxes = (): number => {
    // At share 0 by day the shown half equals bb, so the test sets the shares directly through bb.
    stepBridges(view, { seconds: 1, share: 0, round: null, night: false, leapt: false } as PhaseMoment);
    return view.bridges.mesh?.count ?? 0;
  };
  Object.assign(a, { br: b.id, bb: 0.5 });
  Object.assign(b, { br: a.id, bb: 0.5 });
  expect(boxes()).toBeGreaterThan(0);
  for (const team of [a, b]) Object.assign(team, { br: undefined, bb: 0 });
  // Without the bridge the towers stand elsewhere.
  view.bridges.key = null;
  expect(boxes()).toBe(0);
  Object.assign(a, { br: b.id });
  Object.assign(b, { br: a.id });
  boxes();
  // Had the shares of 0.5 been kept, the drop to 0 would be told as two fallen halves.
  expect(news).toEqual([]);
});
