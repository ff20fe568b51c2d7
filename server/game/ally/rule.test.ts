import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import { closeDatabase, openDatabase } from '../../database';
import type { AllyDesk } from './desk';
import { openRule } from './rule';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-rule-'));
const db = openDatabase(folder);
afterAll(() => {
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});

test('a leader who stays away gives way to another, but nobody stays away while the server rests', () => {
  db.exec(`CREATE TABLE alliances (id); CREATE TABLE members (account, ally, role); CREATE TABLE war_lords (account, lord);
    CREATE TABLE ally_outcasts (ally, account, joined, time, who, gone, PRIMARY KEY (ally, account))`);
  const now = Date.now();
  /**
   * Days from his last visit to the server's start, those for which it had rested by then, and for which it has run since.
   * `asleep`: only its machine has rested.
   */
  const led = (last: number, rest: number, on = 0, asleep = false): boolean => {
    const say = vi.fn();
    const list = [1, 2].map((id) => ({ id, ally: 1, name: '', role: id === 1 ? 'leader' : 'member', joined: 0 }));
    const room = {
      db,
      play: { together: (work: () => void) => work() },
      members: { of: () => list[0], list: () => list },
      chat: { say },
      told: () => {},
      changed: () => {},
    };
    db.exec("DELETE FROM members; INSERT INTO members VALUES (1, 1, 'leader'), (2, 1, 'member')");
    const lord = JSON.stringify({ seen: now - last * DAY_MS });
    db.prepare('REPLACE INTO war_lords (rowid, account, lord) VALUES (1, 1, ?)').run(lord);
    const visits = { seen: () => now, back: () => 0, latest: () => now - rest * DAY_MS };
    const needs = { ...visits, holdBack: () => {}, left: () => {}, breakOff: () => {} };
    const clock = vi.spyOn(Date, 'now').mockReturnValue(asleep ? now - rest * DAY_MS : now);
    const { mend } = openRule(room as unknown as AllyDesk, needs);
    clock.mockRestore();
    mend(now + on * DAY_MS + 11 * MINUTE_MS);
    return say.mock.calls.length > 0;
  };
  expect([led(10, 0), led(10.1, 6.6), led(-1, 60, 10), led(-1, 60, 11)]).toEqual([true, false, false, true]);
  expect([led(10.1, 6.6, 0, true), led(17, 6.6, 0, true)]).toEqual([false, true]);
});
