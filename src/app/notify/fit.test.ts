import { expect, test } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/spans';
import { fitSchedule, type NotificationCandidate } from './fit';
import { notifyPrefs } from './prefs';

const noon = new Date(2026, 0, 5, 12).getTime();
const prefs = { ...notifyPrefs(), on: true, ev: true, off: [], qs: 22, qe: 9 };
const note = (
  id: number,
  cat: string,
  at: number,
  more: Partial<NotificationCandidate> = {},
): NotificationCandidate => ({
  id,
  cat,
  at,
  title: cat,
  body: 'soon',
  ...more,
});
const told = (all: readonly NotificationCandidate[]): string[] =>
  fitSchedule(all, prefs, noon).map(({ title }) => title);

test('the evenings of the week are told before what comes each day', () => {
  const hour = (n: number): number => noon + n * HOUR_MS;
  const day = ['event', 'slot', 'streak', 'build'].map((cat, i) => note(i, cat, hour(i + 2)));
  expect(told([...day].reverse())).toEqual(['event', 'slot', 'streak']);
  expect(told([note(1, 'slot', hour(5)), note(2, 'event', hour(5)), note(3, 'boss', hour(5) + 1)])).toEqual([
    'boss',
    'event',
    'slot',
  ]);
});

test('one note each morning is enough', () => {
  const morning = noon + DAY_MS - 3 * HOUR_MS;
  expect(told([note(1, 'cap', morning), note(2, 'daily', morning + HOUR_MS)])).toEqual(['daily']);
});

test('a note that had to wait says what is so by then', () => {
  const at = noon + HOUR_MS;
  const due = at + 40 * MINUTE_MS;
  const from = due + 30 * MINUTE_MS;
  const slot = note(2, 'slot', due, { until: at + 4 * HOUR_MS, late: { from, body: 'has begun' } });
  expect(fitSchedule([note(1, 'event', at), slot], prefs, noon)).toMatchObject([
    { at, body: 'soon' },
    { at: from, body: 'has begun' },
  ]);
});
