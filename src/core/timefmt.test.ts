import { expect, test } from 'vitest';
import { agoText, fmtClock, fmtLeft } from './timefmt';

test.each([
  [-3, '0:00'],
  [9.9, '0:09'],
  [245, '4:05'],
  [3845, '1:04:05'],
])('%s seconds read %s', (seconds, text) => {
  expect(fmtClock(seconds)).toBe(text);
});

test('a countdown shows its last second until it is over', () => {
  expect(fmtLeft(1)).toBe(fmtLeft(1000));
  expect(fmtLeft(0)).not.toBe(fmtLeft(1));
  expect(fmtLeft(59_999)).toBe(fmtLeft(60_000));
});

test('an age that cannot be told is "just now"', () => {
  expect(agoText(Number.NaN)).toBe(agoText(0));
  expect(agoText(3_600_000)).not.toBe(agoText(60_000));
});
