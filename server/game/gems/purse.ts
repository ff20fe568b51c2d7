import { dayKey, weekStartKey } from '../../../src/core/calendar';
import { GEM_PRICES, type GemItem, type GemSpend } from '../../../src/game/online/gems';
import type { GemRecord } from '../../../src/net/records/gems';
import type { Database } from '../../database';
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
  CREATE TABLE IF NOT EXISTS gem_uses (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    /* The day or the week. */
    period TEXT NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, item, period)
  ) WITHOUT ROWID;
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
  /** What a lord has bought in the present day or week. */
  uses(account: number, now: number): Record<string, number>;
  use(account: number, item: GemItem, period: string, n: number): void;
  /** The day of the last gift for a streak of logins. */
  lastLogin(account: number): string | null;
  /** `order` gives the number of the order to the city. */
  addOrder(purchase: Omit<Purchase, 'id' | 'n'>, order: (id: number) => number): Purchase;
  /** False for one that has been settled before. */
  endOrder(id: number): boolean;
  openOrders(): Purchase[];
}

export const periodOf = (item: GemItem, now: number): string =>
  GEM_PRICES[item].per === 'week' ? weekStartKey(dayKey(now)) : dayKey(now);

export function openGemPurses(db: Database, play: Play, changed: (account: number) => void): GemPurses {
  db.exec(SCHEMA);
  const purse = db.prepare('SELECT n, m50, m30 FROM gems WHERE account = ?');
  const change = db.prepare('INSERT INTO gems (account, n) VALUES (?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n');
  const pack = {
    m50: db.prepare('UPDATE gems SET m50 = m50 + ? WHERE account = ?'),
    m30: db.prepare('UPDATE gems SET m30 = m30 + ? WHERE account = ?'),
  };
  const note = db.prepare(
    'INSERT INTO gem_log (account, kind, time, change, key) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const lines = db.prepare(
    `SELECT kind AS k, time AS t, change AS d FROM gem_log WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  const lastLogin = db.prepare("SELECT max(key) AS key FROM gem_log WHERE account = ? AND key LIKE 'login:%'");
  const uses = db.prepare('SELECT item, period, n FROM gem_uses WHERE account = ? AND period IN (?, ?)');
  const use = db.prepare(
    'INSERT INTO gem_uses (account, item, period, n) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n',
  );
  const addOrder = db.prepare(
    'INSERT INTO gem_orders (account, item, value, paid, period, n) VALUES (?, ?, ?, ?, ?, 0)',
  );
  const numberOrder = db.prepare('UPDATE gem_orders SET n = ? WHERE id = ?');
  const endOrder = db.prepare('DELETE FROM gem_orders WHERE id = ?');
  const openOrders = db.prepare('SELECT * FROM gem_orders');

  return {
    of: (account) => (purse.get(account) as Purse | undefined) ?? { n: 0, m50: 0, m30: 0 },
    log: (account) => lines.all(account) as GemRecord['log'],
    book(account, kind, n) {
      change.run(account, n);
      note.run(account, kind, Date.now(), n, null);
      changed(account);
    },
    earn: (account, kind, n, key) =>
      play.together(() => {
        if (!(n > 0) || !note.run(account, kind, Date.now(), n, key).changes) return false;
        change.run(account, n);
        changed(account);
        return true;
      }),
    pack(account, writ, n) {
      pack[writ].run(n, account);
      changed(account);
    },
    uses(account, now) {
      const day = dayKey(now);
      const rows = uses.all(account, day, weekStartKey(day)) as { item: GemItem; period: string; n: number }[];
      return Object.fromEntries(
        rows.filter(({ item, period }) => period === periodOf(item, now)).map(({ item, n }) => [item, n]),
      );
    },
    use: (...row) => void use.run(...row),
    lastLogin(account) {
      const { key } = lastLogin.get(account) as { key: string | null };
      return key === null ? null : key.slice('login:'.length);
    },
    addOrder(purchase, order) {
      const { account, item, value, paid, period } = purchase;
      const id = Number(addOrder.run(account, item, value, paid, period).lastInsertRowid);
      const n = order(id);
      numberOrder.run(n, id);
      return { ...purchase, id, n };
    },
    endOrder: (id) => endOrder.run(id).changes > 0,
    openOrders: () => openOrders.all() as Purchase[],
  };
}
