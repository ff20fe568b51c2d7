import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { statements } from './statements';

const db = new Libsql(':memory:');
db.exec('CREATE TABLE heroes (id INTEGER PRIMARY KEY, lord INTEGER, name TEXT)');
const { insert, one, any, change } = statements(db);
const add = insert('INSERT INTO heroes (lord, name) VALUES (@lord, @name)');
const find = one('SELECT * FROM heroes WHERE id = ? AND lord = ?');

test('a row has its columns and nothing else', () => {
  const id = add({ lord: 7, name: 'Kaya', level: true });
  expect(find(id, 7)).toEqual({ id, lord: 7, name: 'Kaya' });
});

test('what no column can hold is refused before the driver ends the process', () => {
  const has = any('SELECT 1 FROM heroes WHERE id = ?');
  for (const value of [true, {}, { id: 1 }, [1], new Date()]) expect(() => has(value)).toThrow(TypeError);
  // A list would have filled the place of the lord, too.
  expect(() => find([1, 7], 8)).toThrow(TypeError);
  expect(() => add({ lord: true, name: 'Mese' })).toThrow(TypeError);
  expect(change('DELETE FROM heroes WHERE name = ?')(null)).toBe(false);
});
