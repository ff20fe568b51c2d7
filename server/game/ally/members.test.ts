import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { closeDatabase, openDatabase } from '../../database';
import { openMembers } from './members';

test('a list knows at once who has joined, also when that is undone', () => {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-members-'));
  const db = openDatabase(folder);
  db.exec(
    "CREATE TABLE accounts (id INTEGER PRIMARY KEY, name TEXT); INSERT INTO accounts VALUES (1, 'Ada'), (2, 'Bert')",
  );
  const members = openMembers(db);
  const names = (): string[] => members.list(1).map(({ name }) => name);
  const join1 = (account: number): unknown =>
    db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, 1, 'member', 0)").run(account);
  db.exec("INSERT INTO alliances (tag, name, fold, made) VALUES ('A', 'Alpha', 'alpha', 0)");
  expect(names()).toEqual([]);
  join1(1);
  expect(names()).toEqual(['Ada']);
  const undone = db.transaction(() => {
    join1(2);
    expect(names()).toEqual(['Ada', 'Bert']);
    throw new Error('full');
  });
  expect(undone).toThrow('full');
  expect(names()).toEqual(['Ada']);
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});
