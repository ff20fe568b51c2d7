import { expect, test, vi } from 'vitest';
import { calendarOrders } from './calendar';

/** What a city is told anew between two moments. */
function news(from: string, to: string): string[] {
  const before = calendarOrders(Date.parse(from)).map((order) => JSON.stringify(order));
  return calendarOrders(Date.parse(to)).flatMap((order) => (before.includes(JSON.stringify(order)) ? [] : order.c));
}

test.each([
  ['the day turns at midnight in UTC+3', '2026-03-10T20:59:59Z', '2026-03-10T21:00:00Z', ['_day']],
  ['and not at any other', '2026-03-10T21:00:00Z', '2026-03-11T20:59:59Z', []],
  ['the Cube Realm opens on Saturday', '2026-03-14T05:59:59Z', '2026-03-14T06:00:00Z', ['_kup']],
  ['and counts its phases', '2026-03-14T10:00:00Z', '2026-03-14T10:20:00Z', ['_kup']],
  ['until Sunday', '2026-03-15T06:00:00Z', '2026-03-15T20:00:00Z', []],
])('%s', (_what, from, to, commands) => {
  expect(news(from, to)).toEqual(commands);
});

test('a day that is over comes back only when the clock still says so after a while', () => {
  const told = (known: string): boolean =>
    calendarOrders(Date.parse('2026-03-10T12:00:00Z'), known).some(({ c }) => c === '_day');
  expect([told('2026-03-09'), told('2026-03-10'), told('2026-03-13')]).toEqual([true, true, false]);
  vi.spyOn(performance, 'now').mockReturnValue(3_600_000);
  expect(told('2026-03-13')).toBe(true);
});
