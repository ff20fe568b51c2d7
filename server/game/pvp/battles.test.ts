/*
 * Checks on an in-memory database that a lord's awaited heroes come from open battles alone,
 * leaving out a void one and another lord's.
 */
import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { openBattles } from './battles';

test('a lord’s heroes are awaited where his alliance is still to fight', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
  const battles = openBattles(db);
  const battle = { kind: 'war', hill: -1, a: 7, b: 8, by: null, payer: 0 } as const;
  const sign = (at: number, state: 'open' | 'void', account: number, heroes: number[]): void =>
    battles.sign(battles.open({ ...battle, at, state }).id, account, 7, heroes);
  sign(100, 'open', 1, [3, 4]);
  sign(150, 'open', 1, [5]);
  sign(100, 'void', 1, [6]);
  sign(100, 'open', 2, [9]);
  expect(battles.awaited(1, 7)).toEqual([
    { at: 100, heroes: [3, 4] },
    { at: 150, heroes: [5] },
  ]);
  // Alliance 8 fights in the same battles, but the alliance he signed for counts, and that was 7.
  expect(battles.awaited(1, 8)).toEqual([]);
});
