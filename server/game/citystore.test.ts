import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { openCityStore } from './citystore';
import { sweepAll } from './sweeps';

test('a gift and what a season has brought wait for a lord who is away for weeks; other orders that his city has carried out don’t', () => {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1)');
  const store = openCityStore(db);
  store.put({
    account: 1,
    state: new Uint8Array(),
    at: 0,
    ep: 0,
    ev: 0,
    fresh: 0,
    off: null,
    lang: 'en',
    card: '',
  });
  db.exec('UPDATE cities SET heard = 1');
  for (const [i, c] of ['_gift', '_gift', '_season', '_shield'].entries()) {
    store.addEvent(1, { n: i + 1, w: 0, c, a: [] });
    store.answer(1, i + 1, null);
  }
  db.exec('UPDATE events SET time = 0');
  sweepAll(db);
  expect(store.unheard(1)).toEqual([
    [{ n: 2, w: 0, c: '_gift', a: [] }, null],
    [{ n: 3, w: 0, c: '_season', a: [] }, null],
  ]);
  expect(store.answerTo(1, 1)).toBeUndefined();
});
