/*
 * Checks how an escort joins a caravan and how it gets home again. One test calls meet directly on
 * a mocked desk and feeds the squad kept by the first call into the second. The other opens the
 * squads on a real database in a temporary folder, writes a row that is due and runs the looks
 * that were put into onRoad.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../../src/core/spans';
import { closeDatabase, openDatabase } from '../../database';
import type { Play } from '../play';
import { meet } from './ambush';
import type { SquadDesk, StoredSquad } from './squadbook';
import { openSquads } from './squads';

test.each([
  ['his own gate, and he is home', 1, true],
  ['an ally’s, and he rides home from there', 2, false],
])('an escort rides with its caravan to %s', (_, receiver, isHome) => {
  const [keep, remove, order] = [vi.fn(), vi.fn(), vi.fn()];
  const desk = {
    play: { order },
    war: { tellLord() {} },
    squads: { keep, remove },
    caravans: { find: () => ({ id: 5, sender: 3, receiver, arrive: 900 }) },
  } as unknown as SquadDesk;
  const party = [{ name: 'Alp', heroId: 4 }];
  const squad = { id: 6, account: 1, caravan: 5, mode: 'escort', state: 'out', party, depart: 0, arrive: 700 };
  meet(desk, squad as unknown as StoredSquad);
  const [riding, until] = keep.mock.lastCall ?? [];
  expect([riding.state, until]).toEqual(['station', 900]);
  meet(desk, riding);
  expect(remove.mock.calls).toEqual(isHome ? [[6]] : []);
  expect(order.mock.calls.map(([, , name]) => name)).toEqual(isHome ? ['_raidBack'] : []);
  // At his own gate nothing is kept a second time, so the 'station' of the first call is still the
  // last one.
  expect(keep.mock.lastCall?.[0].state).toBe(isHome ? 'station' : 'back');
});

test.each([
  ['has its way home before it', 0],
  ['is home by now where no server ran', 2 * HOUR_MS],
])('an escort that has ridden along for long %s', (_, late) => {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-escort-'));
  const db = openDatabase(folder);
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1)');
  const onRoad: ((now: number) => void)[] = [];
  const war = { marches: [], robbers: [], tellLord() {} };
  const caravans = { onRoad, find: () => ({ id: 5, sender: 3, receiver: 2 }) };
  openSquads(db, { together: (work: () => void) => work() } as unknown as Play, { war, caravans } as never);
  // The way out took one hour, from three to two hours before end, so the way home must take one
  // hour too.
  const end = Date.now() - late;
  const squad = { mode: 'escort', state: 'station', party: [{ heroId: 4 }] };
  const road = { depart: end - 3 * HOUR_MS, arrive: end - 2 * HOUR_MS };
  db.prepare('INSERT INTO squads (account, caravan, due, squad) VALUES (1, 5, ?, ?)').run(
    end,
    JSON.stringify({ ...squad, ...road }),
  );
  for (const look of onRoad) look(Date.now());
  const { back } = db.prepare("SELECT squad ->> 'back' AS back FROM squads").get() as { back: number };
  // Counted from the due time, back is an hour after end in both cases; counted from the clock,
  // the second would give 3.
  expect(Math.round((back - end) / HOUR_MS)).toBe(1);
  closeDatabase(db);
  rmSync(folder, { recursive: true });
});
