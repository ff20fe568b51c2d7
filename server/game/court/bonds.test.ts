import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { BONDS } from '../../../src/game/court/court';
import { openBonds } from './bonds';

const LORDS = 17;
/** As many names as a page shows. */
const SHOWN = 12;

test('in a large alliance every stone gets its bonds, and they end with the stone', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY)');
  const lords = Array.from({ length: LORDS }, (_, i) => i + 1);
  for (const id of lords) db.prepare('INSERT INTO accounts VALUES (?)').run(id);
  const gone = new Set<number>();
  const ties = { ally: () => 1, members: () => lords.map((id) => ({ id })) } as unknown as Parameters<
    typeof openBonds
  >[1]['ties'];
  const bonds = openBonds(db, { ties, nameOf: (id) => `Lord ${id}`, hasCourt: (id) => !gone.has(id) });
  for (let place = 0; place < BONDS.own; place++) {
    for (const id of lords) {
      const [first] = bonds.of(id).cand.slice(0, SHOWN);
      expect(bonds.bind(id, first?.u ?? 0)).toBe('');
    }
  }
  expect(lords.map((id) => bonds.on(id).length)).toEqual(lords.map(() => BONDS.own));

  const [friend = 0] = bonds.on(1);
  expect(bonds.of(friend).mine).toHaveLength(BONDS.own);
  gone.add(1);
  expect(bonds.of(friend).mine).toHaveLength(BONDS.own - 1);
  expect(lords.filter((id) => bonds.on(id).includes(1))).toEqual([]);
});
