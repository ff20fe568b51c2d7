import { expect, test } from 'vitest';
import { resolveField } from '../battles/resolve';
import { breachOdds, fieldOdds } from './odds';
import { PVP_TACTICS } from './pvp';

// As battles that were fought out have ended, by the power of the squads beside that of those who hold the gate.
test.each([
  ['half as strong at a gate that stands', 0.5, 8, 0, 8],
  ['half as strong again at a gate that stands', 1.5, 8, 0, 5],
  ['three times as strong at a weak gate', 3, 4, 2, 1],
  ['three times as strong at a strong gate', 3, 12, 0, 2],
  ['ten times as strong at a gate that outlasts the battle', 10, 18, 0, 0],
  ['equals where it is broken', 1, 0, 0, 4],
  ['twice as strong where it is broken', 2, 0, 2, 0],
])('%s', (_, lead, gate, odds, fall) => {
  expect(breachOdds(8, 1000 * lead, 1000, gate)).toEqual({ odds, fall });
});

// Shares are told in steps of a twentieth, which don't come out even.
test.each([
  [17, 2],
  [18, 1],
  [22, 1],
  [23, 0],
])('a chance is told by the percentage that stands beside it: %i steps', (steps, odds) => {
  expect(fieldOdds(steps * 0.05)).toBe(odds);
});

// Both sides choose each tactic as often.
test.each([
  ['hardly ever loses to a somewhat weaker enemy', 0.84, 2, [0.8, 1]],
  ['wins some battles against an equal', 1, 1, [0.35, 0.75]],
  ['hardly ever beats a somewhat stronger enemy', 1.21, 0, [0, 0.2]],
])('an alliance %s', (_, share, odds, [least = 0, most = 1]) => {
  const army = (mul: number) =>
    ['warrior', 'paladin', 'ranger', 'mage', 'priest', 'rogue'].map((cls) => ({
      name: cls,
      cls,
      level: 20,
      hp: 1000 * mul,
      atk: 60 * mul,
      cd: 1.2,
    }));
  const battles = PVP_TACTICS.flatMap((a) => PVP_TACTICS.map((b) => [a, b] as const));
  const won = Array.from({ length: 10 * battles.length }, (_, seed) => {
    const [a = 'charge', b = 'charge'] = battles[seed % battles.length] ?? [];
    return resolveField({
      v: 4,
      seed,
      a: { f: army(1), tac: a, name: '' },
      b: { f: army(share), tac: b, name: '' },
    }).won;
  });
  const rate = won.filter(Boolean).length / won.length;
  expect(fieldOdds(share)).toBe(odds);
  expect(rate).toBeGreaterThanOrEqual(least);
  expect(rate).toBeLessThanOrEqual(most);
});
