import { GEM_PRICES, type GemSpend } from '../../../src/game/online/gems';
import type { GemRecord } from '../../../src/net/records/gems';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { type Bought, openBought } from '../bought';
import type { Play } from '../play';

/** What lords have in gems and writs, how often they have bought what, and what is paid for but not settled. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS gems (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL DEFAULT 0,
    m50 INTEGER NOT NULL DEFAULT 0,
    m30 INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS gem_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    time INTEGER NOT NULL,
    change INTEGER NOT NULL,
    /* Gems that can be earned only once are marked by what they were for. */
    key TEXT,
    UNIQUE (account, key)
  );
  CREATE INDEX IF NOT EXISTS gem_log_of ON gem_log (account);
  /* Paid for, while the city hasn't told yet what it has used. */
  CREATE TABLE IF NOT EXISTS gem_orders (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    value INTEGER NOT NULL,
    paid INTEGER NOT NULL,
    period TEXT NOT NULL,
    /* Number of the order to the city. */
    n INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS hired_builders (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;
const SHOWN = 50;

/** Gems that are on their way into a city. */
export interface Purchase {
  readonly id: number;
  readonly account: number;
  readonly item: GemSpend;
  readonly value: number;
  readonly paid: number;
  readonly period: string;
  /** Number of the order to the city. */
  readonly n: number;
}

interface Purse {
  readonly n: number;
  readonly m50: number;
  readonly m30: number;
}

export interface GemPurses {
  of(account: number): Purse;
  log(account: number): GemRecord['log'];
  /** A movement of gems. */
  book(account: number, kind: string, n: number): void;
  /** Gives gems for something that can be had only once; false when it has been paid. */
  earn(account: number, kind: string, n: number, key: string): boolean;
  /** More or fewer writs in the bag. */
  pack(account: number, writ: 'm50' | 'm30', n: number): void;
  readonly bought: Bought;
  /** The day of the last gift for a streak of logins. */
  lastLogin(account: number): string | null;
  /** `order` gives the number of the order to the city. */
  addOrder(purchase: Omit<Purchase, 'id' | 'n'>, order: (id: number) => number): Purchase;
  /** False for one that has been settled before. */
  endOrder(id: number): boolean;
  openOrders(): Purchase[];
}

export function openGemPurses(db: Database, play: Play, changed: (account: number) => void): GemPurses {
  db.exec(SCHEMA);
  const { change, insert, one, all } = statements(db);
  const purse = one<Purse>('SELECT n, m50, m30 FROM gems WHERE account = ?');
  const add = change('INSERT INTO gems (account, n) VALUES (?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n');
  const pack = {
    m50: change('UPDATE gems SET m50 = m50 + ? WHERE account = ?'),
    m30: change('UPDATE gems SET m30 = m30 + ? WHERE account = ?'),
  };
  const note = change(
    'INSERT INTO gem_log (account, kind, time, change, key) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const lastLogin = one<{ key: string | null }>(
    "SELECT max(key) AS key FROM gem_log WHERE account = ? AND key LIKE 'login:%'",
  );
  const addOrder = insert(
    `INSERT INTO gem_orders (account, item, value, paid, period, n)
     VALUES (@account, @item, @value, @paid, @period, 0)`,
  );
  const numberOrder = change('UPDATE gem_orders SET n = ? WHERE id = ?');

  return {
    of: (account) => purse(account) ?? { n: 0, m50: 0, m30: 0 },
    log: all(`SELECT kind AS k, time AS t, change AS d FROM gem_log WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`),
    book(account, kind, n) {
      add(account, n);
      note(account, kind, Date.now(), n, null);
      changed(account);
    },
    earn: (account, kind, n, key) =>
      play.together(() => {
        if (!(n > 0) || !note(account, kind, Date.now(), n, key)) return false;
        add(account, n);
        changed(account);
        return true;
      }),
    pack(account, writ, n) {
      pack[writ](n, account);
      changed(account);
    },
    bought: openBought(
      db,
      'gem_uses',
      Object.entries(GEM_PRICES).map(([id, { per }]) => ({ id, per })),
    ),
    lastLogin: (account) => lastLogin(account)?.key?.slice('login:'.length) ?? null,
    addOrder(purchase, order) {
      const id = addOrder(purchase);
      const n = order(id);
      numberOrder(n, id);
      return { ...purchase, id, n };
    },
    endOrder: change('DELETE FROM gem_orders WHERE id = ?'),
    openOrders: all('SELECT * FROM gem_orders'),
  };
}
