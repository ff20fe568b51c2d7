import Libsql from 'libsql';
import { expect, test } from 'vitest';
import type { Woken } from './rules/jobs';
import { openTowns } from './towns';

test('what others see of a city is what the store has, also after a save that was undone', () => {
  const db = new Libsql(':memory:');
  db.exec(
    "CREATE TABLE accounts (id INTEGER PRIMARY KEY, name TEXT); INSERT INTO accounts VALUES (1, 'Ada'), (2, 'Bo')",
  );
  const towns = openTowns(db, {
    together: (work) => (db.inTransaction ? work() : db.transaction(work)()),
    apart: (_, work) => {
      work();
      return true;
    },
  });
  const save = (id: number, hall: number): void =>
    towns.enter(
      towns.get(id),
      { state: new Uint8Array(), at: 0, ev: 0, off: null, res: [], card: { hall } } as unknown as Woken,
      false,
    );
  const seen = (): unknown => [[1, 2].map((id) => towns.card(id)?.hall), towns.cards().map(({ hall }) => hall)];
  save(1, 3);
  expect(seen()).toEqual([[3, undefined], [3]]);
  const undone = db.transaction(() => {
    save(1, 4);
    save(2, 5);
    expect(seen()).toEqual([
      [4, 5],
      [4, 5],
    ]);
    throw new Error('full');
  });
  expect(undone).toThrow('full');
  for (const _ of [1, 2]) expect(seen()).toEqual([[3, undefined], [3]]);
});
