import { MINUTE_MS } from '../../src/core/spans';
import type { Database } from '../database';
import { statements } from '../statements';
import { every } from './faults';
import type { Orders } from './orders';

/** What lords have won and couldn't be given at once: it is written down and tried again until they have it. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS owed (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    /* What he gets, as JSON. */
    what TEXT NOT NULL,
    /* When it is tried again. */
    next INTEGER NOT NULL
  );
`;
const TICK_MS = 1000;
const PAUSE_MS = 5 * MINUTE_MS;

/** Gives one lord what he is owed. */
export type Give<T> = (account: number, what: T) => void;

interface Debt {
  readonly id: number;
  readonly account: number;
  readonly kind: string;
  readonly what: string;
}

export interface Owed {
  /** Names a kind and how one lord gets it; `what` must be plain data. The function that comes back gives it. */
  owed<T>(kind: string, give: Give<T>): Give<T>;
  close(): void;
}

export function openOwed(db: Database, orders: Pick<Orders, 'together' | 'apart'>): Owed {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  // Whoever has left the game meanwhile is owed nothing.
  const add = change('INSERT INTO owed (account, kind, what, next) SELECT id, ?2, ?3, ?4 FROM accounts WHERE id = ?1');
  const due = all<Debt>('SELECT id, account, kind, what FROM owed WHERE next <= ? ORDER BY id');
  const postpone = change('UPDATE owed SET next = ? WHERE id = ?');
  const end = change('DELETE FROM owed WHERE id = ?');
  const ways = new Map<string, Give<unknown>>();

  function settle({ id, account, kind, what }: Debt): void {
    const settled = orders.apart(`What ${account} is owed (${kind})`, () => {
      const give = ways.get(kind);
      if (!give) throw new Error('Nobody knows how to give it');
      end(id);
      give(account, JSON.parse(what));
    });
    if (!settled) postpone(Date.now() + PAUSE_MS, id);
  }
  const clock = every(TICK_MS, 'What lords are owed', () => due(Date.now()).forEach(settle));

  return {
    owed<T>(kind: string, give: Give<T>): Give<T> {
      ways.set(kind, (account, what) => give(account, what as T));
      return (account, what) =>
        orders.together(() => {
          if (!orders.apart(`What ${account} gets (${kind})`, () => give(account, what)))
            add(account, kind, JSON.stringify(what), Date.now() + PAUSE_MS);
        });
    },
    close: () => clearInterval(clock),
  };
}
