/*
 * Checks on a real database which caravans a lord is told of and what robbers take out of a load.
 * Both tests share one database, so the second finds the tables and rows of the first and uses ids
 * from 20 on.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import type { WarCaravan } from '../../../src/net/records/war';
import { closeDatabase, openDatabase } from '../../database';
import { openCaravans } from './caravans';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-caravans-'));
const db = openDatabase(folder);
afterAll(() => {
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});

test('a lord hears only of caravans that will be his, and of those that he has sent to somebody', () => {
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY)');
  const names = ['', 'Ada', 'Bo', 'Cem', 'Ece'];
  const told: ((account: number) => readonly WarCaravan[])[] = [];
  // Only what openCaravans touches here is faked. Lord 9 has no name and so counts as gone, 3
  // blocks 1, and 4 has no realm.
  const needs = {
    play: {
      accounts: { byId: (id: number) => (names[id] ? { name: names[id] } : undefined) },
      // Ece has begun a New Age since.
      towns: { card: (id: number) => ({ realm: id !== 4 }) },
    },
    world: { layers: [] },
    war: { caravans: told },
    ties: { blocks: (account: number, other: number) => account === 3 && other === 1 },
  };
  const caravans = openCaravans(db, needs as unknown as Parameters<typeof openCaravans>[1]);
  // An arrival at 9e15 lies so far ahead that the running clock never finds these caravans due.
  const add = db.prepare("INSERT INTO caravans VALUES (?, ?, ?, 1, '{}', 0, 9e15, '[0,0,1,1]', 0)");
  // The last two from and to somebody who has left the game.
  for (const [i, road] of [
    [1, 2],
    [1, 3],
    [1, 4],
    [9, 2],
    [2, 9],
  ].entries())
    add.run(i + 1, ...road);
  const seen = (account: number): string[] =>
    told.flatMap((of) => of(account)).map(({ id, direction, name }) => `${id} ${direction} ${name}`);
  // Ada sees all that she has sent, also to Cem and Ece, who will not get theirs. Bo misses 4 and
  // 5, whose other lord is gone.
  expect([1, 2, 3, 4].map(seen)).toEqual([['1 from Bo', '2 from Cem', '3 from Ece'], ['1 to Ada'], [], []]);
  caravans.close();
});

test('robbers take finds along, also of a small load, and leave the others', () => {
  const needs = { play: { together: (work: () => unknown) => work() }, world: { layers: [] }, war: { caravans: [] } };
  const caravans = openCaravans(db, needs as unknown as Parameters<typeof openCaravans>[1]);
  const add = db.prepare("INSERT INTO caravans VALUES (?, 1, 2, 100, ?, 0, 9e15, '[0,0,1,1]', 0)");
  const loads = [{ sand: 1 }, { sand: 3, grain: 3 }, {}];
  const took = loads.map((load, i) => {
    add.run(20 + i, JSON.stringify(load));
    const { gold = 0, goods = {} } = caravans.rob(20 + i) ?? {};
    return [gold, goods, caravans.find(20 + i)?.goods];
  });
  // 30 of 100 gold fits a share of three tenths. One find gives 0.3, rounded up to 1; six give
  // 1.8, rounded up to 2, one of either good. A good that is used up stays in the load with 0.
  expect(took).toEqual([
    [30, { sand: 1 }, { sand: 0 }],
    [30, { sand: 1, grain: 1 }, { sand: 2, grain: 2 }],
    [30, {}, {}],
  ]);
  caravans.close();
});
