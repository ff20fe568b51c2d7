/*
 * Splits one rally's loot by the damage dealt and checks how many material pieces each squad gets,
 * and that no gold is lost.
 */
import { expect, test } from 'vitest';
import { lootOf } from './shares';

test.each<[string, mats: Readonly<Record<string, number>>, dealt: readonly number[], parts: readonly number[]]>([
  ['what can’t be divided goes to whoever has dealt most, not to who leads', { scale: 1 }, [10, 90], [0, 1]],
  ['three pieces go to the three who have dealt a third each', { scale: 3 }, [1, 33, 33, 33], [0, 1, 1, 1]],
  ['of several kinds nobody gets all single pieces', { scale: 1, frost: 1, void: 1 }, [34, 33, 33], [1, 1, 1]],
  ['where nobody has dealt anything, the first has all', { scale: 2 }, [0, 0], [2, 0]],
])('%s', (_, mats, dealt, parts) => {
  const loot = lootOf({ gold: 101, goods: {}, mats }, dealt);
  // Adds up all kinds, as what a squad is still owed carries over from one kind to the next.
  expect(loot.map((own) => Object.values(own.mats).reduce((sum, n) => sum + n, 0))).toEqual(parts);
  // For 10 and 90 dealt, 10.1 and 90.9 round down to 100, so one coin is left to hand out.
  expect(loot.reduce((sum, { gold }) => sum + gold, 0)).toBe(101);
});
