/*
 * Checks the lines that storyOf makes of a battle, once from a timeline written by hand and once
 * from one that resolveField produces. Both tests leave the troops without owners, so a star is
 * credited to the name of its side.
 */
import { expect, test } from 'vitest';
import type {
  FieldBattleInput,
  FieldBattleResult,
  FieldFighter,
  Fighter,
  TimelineEntry,
} from '../../../src/core/types/battle';
import { resolveField } from '../../../src/game/battles/resolve';
import { sysText } from '../../../src/windows/alliance/systext';
import { storyOf, type Troop, troopOf } from './army';
import { RULES } from './desk';

const army = (n: number): FieldFighter[] =>
  Array.from({ length: n }, (_, i) => ({ name: `Hero ${i}`, cls: 'warrior', level: 10, hp: 10, atk: 1, cd: 1 }));

test('a Colossus is named for its deeds, and its pilots are still counted among those who stand', () => {
  const at = (t: number, side: 0 | 1, a: number, b: number, dmg: number, more: Partial<TimelineEntry> = {}) =>
    ({ t, side, a, b, dmg, crit: false, ...more }) as TimelineEntry;
  // The Colossus takes place 4, right after the four heroes, and its fifth kill at second 6 makes
  // it the star. Hero 2 falls at 7, the end of the Colossus at 8 gives pilots 0 and 1 back with 5
  // hit points each, and hero 0 falls at 9: just then two of four are left.
  const timeline = [
    at(1, 0, 0, 4, 0, { ko: 1, p: [0, 1], h: [20] }),
    ...[0, 1, 2, 3, 4].map((foe) => at(2 + foe, 0, 4, foe, 10)),
    at(7, 1, 5, 2, 10),
    at(8, 1, 5, 4, 20),
    at(8, 0, 0, 4, 0, { ko: 2, p: [0, 1], h: [5, 5] }),
    at(9, 1, 5, 0, 5),
  ];
  // Twelve foes still have seven after five have fallen, so no line about their half joins those
  // expected.
  const input = { v: 4, seed: 1, a: { f: army(4), tac: 'charge', name: 'Ada' }, b: { f: army(12), tac: 'charge' } };
  const troop: Troop = { f: [], absent: [], bare: [], own: new Map() };
  const result = { timeline, broke: [null, null] } as unknown as FieldBattleResult;
  const story = storyOf(input as FieldBattleInput, result, [troop, troop], { id: 1, kind: 'week', hill: -1 });
  expect(story.filter(({ t, side }) => t > 0 && side === 0)).toMatchObject([
    { t: 6, key: 'pvp.sys.star', args: { name: '#kolos', owner: 'Ada' } },
    { t: 9, key: 'pvp.sys.half', args: { us: 1 } },
  ]);
});

const fighter = (name: string, hp: number): Fighter => ({ name, cls: 'warrior', level: 1, hp, atk: hp, cd: 1 });

test('a guard who fells many is named as one of his hill', () => {
  const input: FieldBattleInput = {
    ...RULES,
    seed: 1,
    a: { f: Array.from({ length: 6 }, () => fighter('Alp', 1)), tac: 'charge', name: 'Wolves' },
    b: { f: [fighter('Ekin', 1000)], tac: 'charge', name: '#g' },
  };
  const story = storyOf(input, resolveField(input), [troopOf([]), troopOf([])], { id: 1, kind: 'hill', hill: 1 });
  const star = story.find(({ key }) => key === 'pvp.sys.star');
  expect(star && sysText({ sys: star.key, args: star.args })).toContain('Ekin (Eagle Hill Guards)');
});
