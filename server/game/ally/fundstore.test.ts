/*
 * Checks at four moments around a keep war that minutes for the War Chest land in the week of a
 * war not yet over, and that the first look at a week fixes its member count. The cases share one
 * real database in a temporary folder, and only the clock is faked.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { openDatabase } from '../../database';
import { openFundStore } from './fundstore';

const folder = mkdtempSync(join(tmpdir(), 'funds-'));
const db = openDatabase(folder);
// The store's tables refer to alliances but don't create it. Each case has an alliance of its own,
// so its 600 minutes aren't added to those of another.
db.exec('CREATE TABLE alliances (id INTEGER PRIMARY KEY); INSERT INTO alliances VALUES (1), (2), (3), (4)');
afterAll(() => {
  vi.useRealTimers();
  db.close();
  rmSync(folder, { recursive: true });
});

/** The wars are on Thursdays, the 12th and the 19th. */
const WAR = '2026-11-12';
const NEXT = '2026-11-19';

test.each([
  [1, 'Monday morning', '2026-11-09T08:00+03:00', WAR],
  [2, 'during the war', '2026-11-12T21:30+03:00', WAR],
  [3, 'right after it', '2026-11-12T22:01+03:00', NEXT],
  [4, 'Sunday', '2026-11-15T23:00+03:00', NEXT],
])('%i: a War Chest filled on %s serves a war that is still to be fought', (ally, _, at, war) => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(at) });
  const funds = openFundStore(db);
  funds.add(ally, 'wch', 7, 600);
  funds.raise(ally, 'wch', 2);
  expect([WAR, NEXT].map((day) => funds.tier(ally, 'wch', day))).toEqual(
    [WAR, NEXT].map((day) => (day === war ? 2 : 0)),
  );
  // The week of the hearth begins on its Monday, with those who are members then.
  vi.setSystemTime(Date.parse(`${war}T12:00+03:00`));
  expect(funds.week(ally, 9).n).toBe(9);
  expect(funds.week(ally, 5).n).toBe(9);
  expect([funds.given(ally, 'wch'), funds.tier(ally, 'wch')]).toEqual([600, 2]);
});
