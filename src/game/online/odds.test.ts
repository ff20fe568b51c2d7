import { expect, test } from 'vitest';
import { breachOdds } from './odds';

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
