import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { raceSlot } from '../../../src/game/online/race';
import { closeDatabase, openDatabase } from '../../database';
import type { AllyDesk } from './desk';
import { openFeuds } from './feuds';
import type { Muster } from './muster';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-feuds-'));
const db = openDatabase(folder);
afterAll(() => {
  vi.useRealTimers();
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});

test('what the Lords’ Army has done on a day of the feud stays so, however idle the alliance is after it', () => {
  const monday = Date.parse('2026-11-09T12:00+03:00');
  db.exec(`CREATE TABLE alliances (id INTEGER PRIMARY KEY); INSERT INTO alliances VALUES (1);
    CREATE TABLE race_allies (day INTEGER, ally INTEGER, pts INTEGER);
    CREATE TABLE race_parts (account INTEGER, ally INTEGER, day INTEGER, pts INTEGER)`);
  const feuds = openFeuds({ db } as unknown as AllyDesk, {} as Muster, () => {});
  db.exec("INSERT INTO feuds (ally, week, foe, tag, name) VALUES (1, '2026-11-09', 0, 'RLM', '')");
  for (const [wd, pts] of [
    [1, 300],
    [5, 100],
  ] as const)
    db.prepare('INSERT INTO race_allies VALUES (?, 1, ?)').run(raceSlot(monday + wd * DAY_MS).day, pts);
  vi.useFakeTimers({ toFake: ['Date'] });
  const seen = [1, 2, 4, 5, 6].map((wd) => {
    vi.setSystemTime(monday + wd * DAY_MS + 11 * HOUR_MS);
    const { days, total } = feuds.record(1, 1);
    return [days[0]?.them, total.them];
  });
  expect(seen).toEqual([
    [270, 270],
    [270, 270],
    [270, 270],
    [270, 360],
    [270, 360],
  ]);
});
