import { describe, expect, it } from 'vitest';
import { dayKey, dayTime, hillDayWindow, liveEventAt, raidHourWindow, weekStartKey } from './calendar';
import { HOUR_MS } from './spans';

const at = (iso: string): number => Date.parse(iso);
const iso = (ms: number): string => new Date(ms).toISOString().slice(0, 16);

describe('calendar', () => {
  it('turns the day at midnight in UTC+3', () => {
    expect(dayKey(at('2026-02-28T20:59:59Z'))).toBe('2026-02-28');
    expect(dayKey(at('2026-02-28T21:00:00Z'))).toBe('2026-03-01');
    expect(iso(dayTime('2026-03-01', 0))).toBe('2026-02-28T21:00');
  });

  it('starts the week on Monday, Sunday included', () => {
    expect(['2026-03-01', '2026-03-02', '2026-03-08'].map(weekStartKey)).toEqual([
      '2026-02-23',
      '2026-03-02',
      '2026-03-02',
    ]);
  });

  it.each([
    ['2026-03-03T12:00:00Z', '2026-03-04T18:00', false],
    ['2026-03-04T18:30:00Z', '2026-03-04T18:00', true],
    ['2026-03-04T19:00:00Z', '2026-03-11T18:00', false],
  ])('at %s shows the Hill Day of %s', (now, from, open) => {
    const window = hillDayWindow(at(now));
    expect([iso(window.from), window.open]).toEqual([from, open]);
  });

  it('moves on to tomorrow once the raid hour is over', () => {
    expect(raidHourWindow(at('2026-03-04T18:59:59Z')).on).toBe(true);
    expect(iso(raidHourWindow(at('2026-03-04T19:00:00Z')).from)).toBe('2026-03-05T18:00');
  });

  it('changes the live event on Monday at midnight UTC', () => {
    const sunday = liveEventAt(at('2026-03-08T23:00:00Z'));
    expect([sunday.left, iso(sunday.next.from)]).toEqual([HOUR_MS, '2026-03-09T00:00']);
    expect(liveEventAt(sunday.next.from).id).toBe(sunday.next.id);
  });
});
