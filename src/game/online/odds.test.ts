import { expect, test } from 'vitest';
import { breachOdds } from './odds';

// As wars that were played out have ended, by the power of the squads beside that of those who hold the gate.
test.each([
  ['half as strong at a gate that stands', 0.5, true, 0, 8],
  ['equals at a gate that stands', 1, true, 0, 3],
  ['equals where it is broken', 1, false, 0, 1],
  ['twice as strong where it is broken', 2, false, 2, 0],
  ['three times as strong at a gate that stands', 3, true, 2, 0],
])('%s', (_, lead, gate, odds, fall) => {
  expect(breachOdds(8, 1000 * lead, 1000, gate)).toEqual({ odds, fall });
});
