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
  // The one that he had, a gap, and that of his sleep; the evening is his to play.
  expect(shielded(20, 40, 50, 70, 500, 600, 1440)).toEqual([true, false, false, true, true, false, false]);
  // Whoever comes behind a robber finds his victim's shield.
  const robbed = stop + 40 * MINUTE_MS;
  asOf(robbed, () => lords.protect(id, robbed + 8 * HOUR_MS, 'raided'));
  expect(shielded(35, 50, 500, 600, 1440)).toEqual([false, true, true, false, false]);
});
