import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { DAY_MS } from '../../../src/core/spans';
import { openDatabase } from '../../database';
import type { AllyDesk } from './desk';
import { openMuster } from './muster';

const folder = mkdtempSync(join(tmpdir(), 'muster-'));
const db = openDatabase(folder);
db.exec(`
  CREATE TABLE members (account INTEGER, ally INTEGER);
  CREATE TABLE cities (account INTEGER);
  CREATE TABLE sites (account INTEGER, x INTEGER, y INTEGER);
  CREATE TABLE war_lords (account INTEGER, lord TEXT);
  INSERT INTO members VALUES (1, 1), (2, 2), (3, 3);
  INSERT INTO cities VALUES (1), (2), (3);
`);
afterAll(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

const MONDAY = 100 * DAY_MS;

test.each([
  ['in a week like any other', [-1, -2, -20], [true, true, false]],
  ['when the first is back after a rest of all', [0.5, -11, -25], [true, true, false]],
  ['when all are back', [0.5, 1, 1], [true, true, true]],
])('who plays is known %s', (_, days, awake) => {
  db.exec('DELETE FROM war_lords');
  const seen = db.prepare('INSERT INTO war_lords VALUES (?, ?)');
  for (const [i, day] of days.entries()) seen.run(i + 1, JSON.stringify({ seen: MONDAY + day * DAY_MS }));
  const muster = openMuster({ db } as AllyDesk);
  expect([1, 2, 3].map((ally) => muster.awake(ally, MONDAY))).toEqual(awake);
});

test('what is made for those who are there reckons with each who plays again', () => {
  db.exec(`DELETE FROM war_lords; DELETE FROM members; INSERT INTO members VALUES (1, 1);
    INSERT INTO war_lords VALUES (1, '{"seen":1}')`);
  let here: [number, number][] = [[1, 0]];
  const desk = {
    db,
    members: { sharers: () => new Map(here) },
    play: { towns: { card: (id: number) => ({ id }) } },
  } as unknown as AllyDesk;
  const { parts } = openMuster(desk);
  // The first rested when it was measured, and the second has gone since.
  expect(parts(1, () => 7, { 1: 0, 2: 5 })).toEqual({ 1: 7 });
  expect(parts(1, () => 7, { 1: 3, 2: 5 })).toEqual({ 1: 3 });
  here = [...here, [2, 0]];
  expect(parts(1, () => 7, { 1: 0, 2: 5 })).toEqual({ 1: 7, 2: 5 });
  // Who only rests changes nothing.
  const known = { 1: 3, 2: 0 };
  expect(parts(1, () => 7, known)).toBe(known);
});
