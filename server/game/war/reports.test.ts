import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { openDeeds } from '../deeds';
import { sweepAll } from '../sweeps';
import { openReports } from './reports';

test('a report that can’t be read keeps no others from being read and counted', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
  const open = () => openReports(db, { head: () => ({}), rights: () => new Set(), read: () => {}, face: () => '' });
  const raid = { side: 'att', part: 'treasury', won: true };
  open().add(1, raid, {});
  db.prepare("INSERT INTO war_reports (account, time, brief, more) VALUES (2, ?, '{', '{}')").run(Date.now());
  const reports = open();
  expect(openDeeds(db).ofWeek()).toEqual(new Map([[1, { raid: 1, def: 0 }]]));
  expect([reports.unread(1), reports.unread(2)]).toEqual([1, 0]);
  // What the list no longer shows can't be opened, and goes while the server runs.
  for (let i = 0; i < 60; i++) reports.add(2, raid, {});
  expect(reports.unread(2)).toBe(50);
  db.exec('UPDATE war_reports SET time = 0 WHERE account = 2');
  sweepAll(db);
  expect([reports.unread(1), reports.unread(2)]).toEqual([1, 0]);
});
