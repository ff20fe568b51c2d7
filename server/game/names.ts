import type { Database } from '../database';
import { addColumn, statements } from '../statements';

/** When two names of lords are the same. */

/** No name is as long. Joining letters and marks takes the square of the marks: the rest is never looked at. */
const NAME_MAX = 100;

/** Letters as they are stored, also when a keyboard sends the letter and its mark apart. */
export const tidyName = (name: unknown): string =>
  typeof name === 'string' ? name.slice(0, NAME_MAX).normalize('NFC').trim() : '';

/** Without its cases; i, ı, I and İ are those of one letter. */
export const uncased = (text: string): string => text.replace(/[ıIİ]/g, 'i').toLowerCase();

/** Names that differ only in their case are one. */
export const nameKey = (name: string): string => uncased(tidyName(name));

/** Gives every account its key; the accounts of older stores have none yet. */
export function keyNames(db: Database): void {
  addColumn(db, 'accounts', 'called TEXT');
  const { change, all } = statements(db);
  const give = change('UPDATE accounts SET called = ? WHERE id = ?');
  const without = all<{ id: number; name: string }>('SELECT id, name FROM accounts WHERE called IS NULL');
  db.transaction(() => {
    for (const { id, name } of without()) give(nameKey(name), id);
  })();
  db.exec('CREATE UNIQUE INDEX IF NOT EXISTS accounts_called ON accounts (called)');
}

/** Finds an account by its name, however it is typed. */
export function nameFinder(db: Database): (name: string) => number | undefined {
  const find = statements(db).one<{ id: number }>('SELECT id FROM accounts WHERE called = ?');
  return (name) => find(nameKey(name))?.id;
}
