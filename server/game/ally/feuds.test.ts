/*
 * The feuds run on a database in a temporary folder, with a desk that has only the parts each test
 * reaches. Rows are written by hand or made by `tick`, and the outcome is read through `record`,
 * `rival` or plain SQL. The tests share the database: the first creates the tables that the others
 * use, so it has to run before them.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { raceSlot } from '../../../src/game/online/race';
import { FEUD_FINAL_SHARE } from '../../../src/game/online/season';
import { closeDatabase, openDatabase } from '../../database';
import { asOf } from '../moment';
import type { AllyDesk } from './desk';
import { openFeuds } from './feuds';
import type { Muster } from './muster';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-feuds-'));
const db = openDatabase(folder);
// The database is closed before the folder it lies in is removed.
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
  // Points for Tuesday and Saturday only; the days between stay idle.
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
  // The Army has 0.9 of each day's points: 270 for Tuesday's 300, and 90 more once Saturday has
  // its 100. Tuesday's share stays 270 throughout.
  expect(seen).toEqual([
    [270, 270],
    [270, 270],
    [270, 270],
    [270, 360],
    [270, 360],
  ]);
});

test('alliances meet others of like power, each week another one, and whoever has no equal meets the Lords’ Army', () => {
  const monday = Date.parse('2026-11-16T12:00+03:00');
  // The leading 0 lets an alliance's number serve as the index of its power.
  const powers = [0, 1000, 900, 500, 100];
  const alliances = powers.slice(1).map((_, i) => ({ id: i + 1, tag: 'TAG', name: 'Name' }));
  db.exec('INSERT OR IGNORE INTO alliances VALUES (1), (2), (3), (4)');
  const desk = {
    db,
    changed: () => {},
    chat: { say: () => {} },
    play: { apart: (_: string, act: () => void) => act() },
    members: { alliances: () => alliances, count: () => 3 },
  };
  const muster = { awake: () => true, strength: (id: number) => ({ dps: powers[id] }) };
  const feuds = openFeuds(desk as unknown as AllyDesk, muster as unknown as Muster, () => {});
  vi.useFakeTimers({ toFake: ['Date'] });
  const rivals = [0, 7].map((days) => {
    vi.setSystemTime(monday + days * DAY_MS);
    feuds.tick(Date.now());
    // The result is set by hand, as this desk lacks what ending a feud calls for, such as
    // `sharers`.
    db.exec("UPDATE feuds SET res = 'd'");
    return alliances.map(({ id }) => feuds.rival(id));
  });
  // In the first week 1000 meets 900, and 100 is less than a third of 500, so both of these meet
  // the Army. In the second, 1000 passes over 900 for 500, and for 900 there is only 100 left,
  // which is too weak.
  expect(rivals).toEqual([
    [2, 1, 0, 0],
    [3, 0, 1, 0],
  ]);
});

test('a battle of Saturday that is made up for on Sunday still counts in the feud that has ended meanwhile', () => {
  const monday = Date.parse('2026-12-07T12:00+03:00');
  db.exec(`DELETE FROM feuds; INSERT OR IGNORE INTO alliances VALUES (5);
    INSERT INTO feuds (ally, week, foe, tag, name) VALUES (5, '2026-12-07', 0, 'RLM', '')`);
  const desk = {
    db,
    changed: () => {},
    chat: { say: () => {} },
    play: { together: (act: () => void) => act() },
    members: { alliance: () => null, sharers: () => new Map() },
  };
  const [saturday, sunday] = [monday + 5 * DAY_MS, monday + 6 * DAY_MS];
  vi.useFakeTimers({ toFake: ['Date'], now: saturday });
  const feuds = openFeuds(desk as unknown as AllyDesk, {} as Muster, () => {});
  feuds.tick(saturday);
  // Its machine has slept.
  vi.setSystemTime(sunday);
  // This tick comes after the gap, so the feud stays open for another minute although its end has
  // passed.
  feuds.tick(sunday);
  // The battle counts as of Saturday. With no points on either side its share would be 0, so the
  // least amount applies and decides the feud.
  asOf(saturday, () => feuds.fieldWon({ id: 9, ally: 5, foe: 0, fighters: 3, weekly: true }));
  feuds.tick(sunday + 2 * MINUTE_MS);
  expect(db.prepare('SELECT res, us FROM feuds').get()).toMatchObject({ res: 'w', us: FEUD_FINAL_SHARE.aiMin });
});
