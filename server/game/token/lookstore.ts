import type { Database } from '../../database';
import { statements } from '../../statements';

/** Numbered looks, those of them that are for sale, and what is paid for but not settled. */

const SCHEMA = `
  /* Numbered looks. Those of lords who are gone are never sold again. */
  CREATE TABLE IF NOT EXISTS token_copies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    look TEXT NOT NULL,
    serial INTEGER NOT NULL,
    account INTEGER REFERENCES accounts ON DELETE SET NULL,
    lock INTEGER NOT NULL DEFAULT 0,
    UNIQUE (look, serial)
  );
  CREATE TABLE IF NOT EXISTS token_listings (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    copy INTEGER NOT NULL UNIQUE REFERENCES token_copies ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    pvn INTEGER NOT NULL,
    /* A city is being asked about it. */
    busy INTEGER NOT NULL DEFAULT 1
  );
  CREATE TABLE IF NOT EXISTS token_orders (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    look TEXT NOT NULL,
    pvn INTEGER NOT NULL,
    /* The numbered copy that it is about, 0 for none. */
    copy INTEGER NOT NULL,
    n INTEGER NOT NULL DEFAULT 0
  );
`;

export interface Copy {
  readonly id: number;
  readonly look: string;
  readonly serial: number;
  readonly account: number | null;
  /** Until then it can't be sold on. */
  readonly lock: number;
}

export interface Listing {
  readonly id: number;
  readonly copy: number;
  readonly account: number;
  readonly pvn: number;
  readonly busy: number;
}

export interface LookOrder {
  readonly id: number;
  readonly account: number;
  readonly kind: 'buy' | 'list' | 'unlist' | 'mbuy';
  readonly look: string;
  readonly pvn: number;
  /** The numbered copy that it is about, 0 for none. */
  readonly copy: number;
  /** Number of the order to the city. */
  readonly n: number;
}

export interface LookStore {
  copy(id: number): Copy | undefined;
  copiesOf(look: string): Copy[];
  heldBy(account: number): Copy[];
  /** Its number in the store. */
  addCopy(look: string, serial: number, account: number): number;
  dropCopy(id: number): void;
  passOn(id: number, account: number, lock: number): void;
  listing(id: number): Listing | undefined;
  listings(): Listing[];
  list(copy: number, account: number, pvn: number): void;
  unlist(copy: number): void;
  /** 1 while a city is asked about it. */
  setBusy(copy: number, busy: 0 | 1): void;
  /** A buyer who has left the game has taken his order with him: what he wanted can be bought again. */
  release(): void;
  orders(): LookOrder[];
  addOrder(order: Omit<LookOrder, 'id' | 'n'>): number;
  setNumber(id: number, n: number): void;
  /** False for one that is gone. */
  endOrder(id: number): boolean;
}

export function openLookStore(db: Database): LookStore {
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  return {
    copy: one('SELECT * FROM token_copies WHERE id = ?'),
    copiesOf: all('SELECT * FROM token_copies WHERE look = ?'),
    heldBy: all('SELECT * FROM token_copies WHERE account = ?'),
    addCopy: insert('INSERT INTO token_copies (look, serial, account) VALUES (?, ?, ?)'),
    dropCopy: change('DELETE FROM token_copies WHERE id = ?'),
    passOn: change('UPDATE token_copies SET account = ?2, lock = ?3 WHERE id = ?1'),
    listing: one('SELECT * FROM token_listings WHERE id = ?'),
    listings: all('SELECT * FROM token_listings'),
    list: change('INSERT INTO token_listings (copy, account, pvn) VALUES (?, ?, ?)'),
    unlist: change('DELETE FROM token_listings WHERE copy = ?'),
    setBusy: change('UPDATE token_listings SET busy = ?2 WHERE copy = ?1'),
    release: change('UPDATE token_listings SET busy = 0 WHERE copy NOT IN (SELECT copy FROM token_orders)'),
    orders: all('SELECT * FROM token_orders'),
    addOrder: insert(
      'INSERT INTO token_orders (account, kind, look, pvn, copy) VALUES (@account, @kind, @look, @pvn, @copy)',
    ),
    setNumber: change('UPDATE token_orders SET n = ?2 WHERE id = ?1'),
    endOrder: change('DELETE FROM token_orders WHERE id = ?'),
  };
}
