import Libsql from 'libsql';
import { expect, test, vi } from 'vitest';
import { Stopped } from '../faults';
import type { WarDesk } from './desk';
import { openScouts } from './scouts';

const FULL = "CREATE TRIGGER full BEFORE DELETE ON scouts BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END";

test.each([
  ['looks again when the server has stopped meanwhile', new Stopped('the rules have stopped'), '', 1],
  ['is gone when the city can never be read', new Error('broken'), '', 0],
  ['harms nobody while the store can forget nothing', new Error('broken'), FULL, 1],
])('a scout at his goal %s', async (_what, fault, trouble, left) => {
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  const look = vi.fn(() => Promise.reject(fault));
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
  const desk = {
    db,
    play: { look, towns: { card: () => null } },
    nameOf: () => 'Ada',
    dues: { onAnswer() {} },
    lords: { get: () => ({ shield: 0 }) },
  } as unknown as WarDesk;
  const scouts = openScouts(desk);
  db.exec('INSERT INTO scouts (account, target, depart, arrive, lv) VALUES (1, 2, 0, 0, 1)');
  db.exec(trouble);
  scouts.tick(1);
  await vi.waitFor(() => expect(look).toHaveBeenCalledOnce());
  await new Promise(setImmediate);
  expect(scouts.of(1)).toHaveLength(left);
  complaints.mockRestore();
});

test('a scout sees how the city will meet his lord’s raid, if that has been chosen against it', async () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2), (3)');
  const raid = (account: number, dtac?: string) => ({
    account,
    to: 2,
    state: 'out',
    part: 'treasury',
    dtac,
    party: [],
  });
  const trips = [raid(3, 'sortie')];
  const add = vi.fn();
  const play = { look: async () => ({}), towns: { card: () => null }, together: (what: () => void) => what() };
  const desk = {
    db,
    play,
    nameOf: () => 'Ada',
    dues: { onAnswer() {} },
    reports: { add },
    race: { score() {} },
    told() {},
    lords: { get: () => ({ shield: 0, def: 'gates' }) },
    trips: { all: () => trips },
  } as unknown as WarDesk;
  const scouts = openScouts(desk);
  const seen = async (): Promise<unknown> => {
    add.mockClear();
    db.exec('INSERT INTO scouts (account, target, depart, arrive, lv) VALUES (1, 2, 0, 0, 2)');
    scouts.tick(1);
    await vi.waitFor(() => expect(add).toHaveBeenCalledTimes(2));
    return add.mock.calls[0]?.[2].intel.tac;
  };
  expect(await seen()).toBe('gates');
  trips.push(raid(1, 'oil'));
  expect(await seen()).toBe('oil');
});
