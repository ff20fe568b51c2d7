import Libsql from 'libsql';
import { expect, test, vi } from 'vitest';
import { DAY_MS } from '../../../src/core/spans';
import { openDeeds } from '../deeds';
import { sweepAll } from '../sweeps';
import { testReports } from './testreports';

test('a report that can’t be read keeps no others from being read and counted', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
  const raid = { side: 'att', part: 'treasury', won: true };
  testReports(db).add(1, raid, {});
  db.prepare("INSERT INTO war_reports (account, time, brief, more) VALUES (2, ?, '{', '{}')").run(Date.now());
  const reports = testReports(db);
  expect(openDeeds(db).ofWeek()).toEqual(new Map([[1, { raid: 1, def: 0 }]]));
  expect([reports.unread(1), reports.unread(2)]).toEqual([1, 0]);
  for (let i = 0; i < 60; i++) reports.add(2, raid, {});
  expect(reports.unread(2)).toBe(50);
});

test('a scout who was seen is news for a week', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1)');
  const reports = testReports(db);
  const id = reports.add(1, { scout: 2, foe: 'Bo' }, {});
  expect(reports.spy(1)).toEqual({ id, name: 'Bo' });
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * DAY_MS);
  expect(reports.spy(1)).toBeUndefined();
  clock.mockRestore();
});

const [NOW, THEN, OLD] = [Date.now(), Date.now() - 60 * DAY_MS, Date.now() - 50 * DAY_MS];

test.each([
  ['is there every day', { seen: NOW }, 0],
  // The list shows no more.
  ['has been away since', { seen: THEN }, 50],
  ['came back yesterday', { seen: NOW, left: THEN, back: NOW - DAY_MS }, 50],
  ['came back weeks ago', { seen: NOW, left: THEN, back: NOW - 20 * DAY_MS }, 0],
])('of old reports, whose lord %s finds those that he may not have read', (_who, lord, left) => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1)');
  const reports = testReports(db);
  db.prepare('INSERT INTO war_lords (account, lord) VALUES (1, ?)').run(JSON.stringify(lord));
  for (let i = 0; i < 60; i++) reports.add(1, {}, {});
  db.prepare('UPDATE war_reports SET time = ?').run(OLD);
  reports.add(1, {}, {});
  sweepAll(db);
  const { n } = db.prepare('SELECT count(*) AS n FROM war_reports').get() as { n: number };
  expect(n).toBe(Math.max(1, left));
});
