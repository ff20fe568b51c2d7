/*
 * Checks that a moment before or during the weekly keep war yields that war, and its exact end
 * already the next week's.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '../spans';
import { keepWarWindow } from './keep';

// In the last case 22:30 UTC is 01:30 on Thursday at +03:00, so the war is that same evening's.
test.each([
  ['on the evening of the war, before it', '2026-10-15T20:59:00+03:00', '2026-10-15'],
  ['in its last minute', '2026-10-15T21:59:00+03:00', '2026-10-15'],
  ['at its end', '2026-10-15T22:00:00+03:00', '2026-10-22'],
  ['on a Friday', '2026-10-16T08:00:00+03:00', '2026-10-22'],
  ['late on Wednesday in London, Thursday in game time', '2026-10-14T22:30:00Z', '2026-10-15'],
])('the keep war %s', (_, now, day) => {
  const from = Date.parse(`${day}T21:00:00+03:00`);
  expect(keepWarWindow(Date.parse(now))).toEqual({ muster: from - 900_000, from, to: from + HOUR_MS });
});
