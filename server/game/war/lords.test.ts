import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { SLEEP_HALL } from '../../../src/game/online/war';
import { closeDatabase, openDatabase } from '../../database';
import { asOf } from '../moment';
import { openLords } from './lords';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-lords-'));
const db = openDatabase(folder);
db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
afterAll(() => {
  vi.useRealTimers();
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});

test.each([
  ['is still away', 1, false],
  ['is there first', 2, true],
])('what protected a city while no server ran is known of each hour, though its lord %s', (_, id, present) => {
  const stop = Date.UTC(2026, 10, 9, 19);
  vi.useFakeTimers({ toFake: ['Date'], now: stop });
  const lords = openLords(db);
  lords.change(id, { shield: stop + HOUR_MS / 2, raised: stop - HOUR_MS, seen: stop });
  vi.setSystemTime(stop + DAY_MS);
  lords.watch(id, present, SLEEP_HALL, Date.now());
  const shielded = (...minutes: number[]): boolean[] =>
    minutes.map((after) => lords.shielded(id, stop + after * MINUTE_MS));
  // The one that he had, a gap, that of his sleep, and none in the evening.
  expect(shielded(20, 40, 50, 70, 500, 600, 1440)).toEqual([true, false, false, true, true, false, false]);
  // Whoever comes behind a robber finds his victim's shield.
  const robbed = stop + 40 * MINUTE_MS;
  asOf(robbed, () => lords.protect(id, robbed + 8 * HOUR_MS, 'raided'));
  expect(shielded(35, 50, 500, 600, 1440)).toEqual([false, true, true, false, false]);
});

test.each([
  ['at once', 0],
  ['when those have turned back who were on the road already', 12 * MINUTE_MS],
])(
  'whoever has been home for five minutes ends his Sleep Shield %s, and has a new one an hour after he has left',
  (_, road) => {
    const noon = Date.UTC(2026, 10, 12, 9);
    vi.useFakeTimers({ toFake: ['Date'], now: noon });
    const lords = openLords(db);
    lords.change(1, { shield: 0, raised: 0, older: undefined, kind: 'newbie', slept: false, seen: noon });
    const watch = (present: boolean, minutes: number): boolean => {
      const now = noon + minutes * MINUTE_MS;
      vi.setSystemTime(now);
      lords.watch(1, present, SLEEP_HALL, now, () => now + road);
      return lords.shielded(1, now);
    };
    expect([watch(false, 59), watch(false, 60), watch(false, 200)]).toEqual([false, true, true]);
    const stay = (from: number, to: number): boolean =>
      Array.from({ length: to - from + 1 }, (_, i) => watch(true, from + i)).at(-1) === true;
    expect([stay(201, 206), stay(207, 207), stay(208, 220)]).toEqual([true, road > 0, false]);
    expect([watch(false, 278), watch(false, 279)]).toEqual([false, true]);
  },
);

test('what a lord has bought stays when he comes home', () => {
  const noon = Date.UTC(2026, 10, 13, 9);
  vi.useFakeTimers({ toFake: ['Date'], now: noon });
  const lords = openLords(db);
  lords.change(1, { shield: noon + HOUR_MS, kind: 'bought', slept: true, seen: noon - HOUR_MS });
  lords.watch(1, true, SLEEP_HALL, noon);
  expect(lords.shielded(1, noon + HOUR_MS - 1)).toBe(true);
});
