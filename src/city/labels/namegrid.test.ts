import { beforeEach, expect, test } from 'vitest';
import { clearNames, takeRoom, underName } from './namegrid';

const at = (wpx: number, wpy: number) => ({ wpx, wpy });

beforeEach(() => {
  clearNames();
  takeRoom(at(300, 119), false);
});

test.each([
  ['beside it in the same line', 350, 119, false],
  ['half over it, two cells away', 223, 119, false],
  ['just below it, in the next line', 310, 121, false],
  ['clear of it below', 300, 145, true],
  ['clear of it beside', 420, 119, true],
])('a name %s', (_, x, y, room) => {
  expect(takeRoom(at(x, y), false)).toBe(room);
});

test('a name of two lines keeps farther away', () => {
  expect(takeRoom(at(300, 149), false, 'lines')).toBe(false);
  expect(takeRoom(at(300, 156), false, 'lines')).toBe(true);
});

test('the chosen name is always written, and the numbers of houses wait below names', () => {
  const chosen = at(310, 121);
  expect(takeRoom(chosen, true)).toBe(true);
  expect([at(340, 130), at(400, 121), at(310, 160)].map((number) => underName(number))).toEqual([true, false, false]);
});
