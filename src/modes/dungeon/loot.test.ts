/*
 * Checks which rows `lootRows` makes of a run record, from a plain one to one full of finds.
 */
import { expect, it } from 'vitest';
import type { DungeonRunRecord } from '../../core/types/dungeon';
import { lootRows } from './loot';

const RUN: DungeonRunRecord = {
  t: 0,
  d: 0,
  ok: true,
  names: [],
  fallen: 0,
  room: 6,
  gold: 1500,
  cut: 300,
  xp: 90,
  dur: 125,
  set: { d: 0, seed: 1, ref: { dps: 1, hp: 1 }, team: [] },
};

it('tells only what a run has brought', () => {
  expect(lootRows(RUN).map(({ short }) => short)).toEqual(['💰 1,500', '⭐ 90']);
  // Ids that name nothing add no row, not even `constructor` and `toString`, which plain objects
  // inherit.
  const unknown = { ...RUN, art: 'no such thing', mat: 'constructor', good: '', nk: 'toString' };
  expect(lootRows(unknown)).toHaveLength(2);
  const rich = lootRows({ ...RUN, key: 1, nk: 'ember', rec: 1, set: { ...RUN.set, lv: 3 } });
  expect(rich.map(({ short }) => short).slice(2)).toEqual([
    expect.stringContaining('🧿'),
    expect.stringContaining('🔥'),
    '🏆 2:05',
    '',
  ]);
  // Level 3 is paid for the two levels above the first.
  expect(rich[5]?.text).toContain('+8%');
});
