/*
 * Checks how spans and moments read, often by comparing two outputs with each other, so that those
 * cases don't depend on the wording. Others expect English weekdays.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from './spans';
import {
  agoText,
  clockText,
  dayTimeText,
  durationText,
  fmtClock,
  fmtLeft,
  fmtWhen,
  hoursText,
  untilText,
} from './timefmt';

// Otherwise the time zone set by the last test would leak into later ones.
afterEach(() => vi.unstubAllEnvs());

test.each([
  [-3, '0:00'],
  [9.9, '0:09'],
  [245, '4:05'],
  [3845, '1:04:05'],
])('%s seconds read %s', (seconds, text) => {
  expect(fmtClock(seconds)).toBe(text);
});

test('a countdown shows its last second until it is over', () => {
  // Spans are rounded up to whole seconds, so 1 ms reads like 1000.
  expect(fmtLeft(1)).toBe(fmtLeft(1000));
  expect(fmtLeft(0)).not.toBe(fmtLeft(1));
  expect(fmtLeft(59_999)).toBe(fmtLeft(MINUTE_MS));
});

test('some seconds after a full hour no sentence says "0 min"', () => {
  expect(durationText(3 * HOUR_MS + 12_000)).toBe(durationText(3 * HOUR_MS));
  expect(durationText(3 * HOUR_MS + MINUTE_MS)).toContain('1');
  // A single second after full minutes is still told; after full hours, anything under a minute is
  // dropped.
  expect(durationText(2 * MINUTE_MS + 1000)).not.toBe(durationText(2 * MINUTE_MS));
});

test('an hour begins at its full minute, however little before it two clocks put it', () => {
  const nine = new Date(2026, 9, 15, 21).getTime();
  expect(clockText(nine - 40)).toBe(clockText(nine));
});

test('what lasts until tomorrow at the same time names the day', () => {
  const now = new Date(2026, 9, 15, 13, 35).getTime();
  // Two hours are less than half a day, so the time is enough; 24 hours are more.
  expect([2, 24].map((hours) => untilText(now + hours * HOUR_MS, now))).toEqual(['15:35', 'Friday 13:35']);
});

test('an age that cannot be told is "just now"', () => {
  expect(agoText(Number.NaN)).toBe(agoText(0));
  expect(agoText(HOUR_MS)).not.toBe(agoText(MINUTE_MS));
});

test('a moment that cannot be is left out, and stops nothing', () => {
  // A Date ends at 8.64e15 ms, so 9e15 is as invalid as NaN.
  expect([Number.NaN, Number.POSITIVE_INFINITY, 9e15].map(fmtWhen)).toEqual(['', '', '']);
  expect(fmtWhen(0)).toMatch(/\d/);
});

test.each([
  ['Europe/Istanbul', 'Thursday', '21:00', '22:00'],
  ['America/New_York', 'Thursday', '14:00', '15:00'],
  ['Asia/Tokyo', 'Friday', '03:00', '04:00'],
])("the game's hours are told in the clock of %s", (place, day, from, to) => {
  vi.stubEnv('TZ', place);
  const start = Date.parse('2026-10-15T21:00:00+03:00');
  expect(hoursText({ from: start, to: start + 3_600_000 })).toEqual({ day, from, to });
  // Minute 1260 of the game's day is 21:00 at +03:00, the same moment as `start`.
  expect(dayTimeText(21 * 60, start)).toBe(from);
});
