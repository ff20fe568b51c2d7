import { expect, test } from 'vitest';
import type { FieldBattleInput, FieldBattleResult, FieldFighter, TimelineEntry } from '../../../src/core/types/battle';
import { storyOf, type Troop } from './army';

const army = (n: number): FieldFighter[] =>
  Array.from({ length: n }, (_, i) => ({ name: `Hero ${i}`, cls: 'warrior', level: 10, hp: 10, atk: 1, cd: 1 }));

test('a Colossus is named for its deeds, and its pilots are still counted among those who stand', () => {
  const at = (t: number, side: 0 | 1, a: number, b: number, dmg: number, more: Partial<TimelineEntry> = {}) =>
    ({ t, side, a, b, dmg, crit: false, ...more }) as TimelineEntry;
  const timeline = [
    at(1, 0, 0, 4, 0, { ko: 1, p: [0, 1], h: [20] }),
    ...[0, 1, 2, 3, 4].map((foe) => at(2 + foe, 0, 4, foe, 10)),
    at(7, 1, 5, 2, 10),
    at(8, 1, 5, 4, 20),
    at(8, 0, 0, 4, 0, { ko: 2, p: [0, 1], h: [5, 5] }),
    at(9, 1, 5, 0, 5),
  ];
  const input = { v: 4, seed: 1, a: { f: army(4), tac: 'charge', name: 'Ada' }, b: { f: army(12), tac: 'charge' } };
  const troop: Troop = { f: [], absent: [], bare: [], own: new Map() };
  const result = { timeline, broke: [null, null] } as unknown as FieldBattleResult;
  const story = storyOf(input as FieldBattleInput, result, [troop, troop], { id: 1, kind: 'week', hill: -1 });
  expect(story.filter(({ t, side }) => t > 0 && side === 0)).toMatchObject([
    { t: 6, key: 'pvp.sys.star', args: { name: '#kolos', owner: 'Ada' } },
    { t: 9, key: 'pvp.sys.half', args: { us: 1 } },
  ]);
});
