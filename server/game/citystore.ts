import type { Lang } from '../../src/core/language';
import { WEEK_MS } from '../../src/core/spans';
import type { ServerOrder } from '../../src/game/orders/serverorders';
import { BOUNDS, measure } from '../bounds';
import { type Database, writeQuickly } from '../database';
import { addColumn, statements } from '../statements';
import type { LooseCommand, SoldHero } from './rules/jobs';
import { sweep } from './sweeps';

/**
 * Cities as they are stored, what the server has ordered of them, and the heroes who have left them. What the numbers are for:
 * `docs/pageandserver.md`.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS cities (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    state BLOB NOT NULL,
    at INTEGER NOT NULL,
    ep INTEGER NOT NULL,
    ev INTEGER NOT NULL,
    fresh INTEGER NOT NULL,
    off TEXT,
    lang TEXT NOT NULL DEFAULT 'en',
    /* The server's last order that a page has carried out: its lord knows of all up to this one. */
    heard INTEGER NOT NULL DEFAULT 0,
    /* The ep of this state while pages go on with it from their device and no save has come; otherwise 0. */
    brought INTEGER NOT NULL DEFAULT 0,
    /* What others may know of it, as JSON. */
    card TEXT
  );
  /* The server's orders to the cities. */
  CREATE TABLE IF NOT EXISTS events (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    w INTEGER NOT NULL,
    c TEXT NOT NULL,
    a TEXT NOT NULL,
    time INTEGER NOT NULL,
    /* The city's answer, once a stored save contains the order. */
    r TEXT,
    PRIMARY KEY (account, n)
  );
  CREATE INDEX IF NOT EXISTS open_events ON events (account, n) WHERE r IS NULL;
  /* What a lord has ordered since his last save. It is void once the city has another ep: an older release leaves it here. */
  CREATE TABLE IF NOT EXISTS loose_orders (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    k INTEGER NOT NULL,
    ep INTEGER NOT NULL,
    pg TEXT NOT NULL,
    w INTEGER NOT NULL,
    c TEXT NOT NULL,
    a TEXT NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (account, k)
  ) WITHOUT ROWID;
  /* Heroes who have left for another lord, and the order that sent them away. */
  CREATE TABLE IF NOT EXISTS sold_heroes (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    w INTEGER NOT NULL,
    hid INTEGER NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, w, hid)
  ) WITHOUT ROWID;
`;
/** Answered orders are kept for whoever still asks for their result. */
const ANSWERED_LIFE_MS = WEEK_MS;

export interface CityRow {
  readonly state: Uint8Array;
  readonly at: number;
  readonly ep: number;
  readonly ev: number;
  readonly fresh: number;
  readonly off: string | null;
  readonly lang: Lang;
  readonly brought: number;
}

/** An order of the server that the city has carried out, and its answer. */
export type DoneOrder = readonly [order: ServerOrder, answer: unknown];

export interface CityStore {
  /** Null when the lord has never entered it. */
  city(account: number): CityRow | null;
  /** The whole row, also in place of an older one. */
  put(city: Omit<CityRow, 'brought'> & { readonly account: number; readonly card: string }): void;
  /** Its lord goes on with the city of another `ep`, which is still to come. */
  bring(account: number, ep: number, brought: number): void;
  /** What a save brings; `heard` is the server's last order that it contains. */
  keep(
    city: Pick<CityRow, 'state' | 'at' | 'ev'> & {
      readonly account: number;
      readonly heard: number;
      readonly card: string;
    },
  ): void;
  /** What the lord has ordered since, in its order. */
  loose(account: number, ep: number): LooseCommand[];
  addLoose(account: number, ep: number, order: LooseCommand): void;
  /** A save contains his orders up to `k`. */
  dropLoose(account: number, k: number): void;
  /** Number of the server's last order, 0 before any. */
  lastEvent(account: number): number;
  addEvent(account: number, order: ServerOrder): void;
  /** Drops the server's orders of that name that wait for an answer. */
  takeBack(account: number, w: 0 | 1, c: string): void;
  /** The first answer to an order counts. */
  answer(account: number, n: number, answer: unknown): void;
  /** The server's orders up to this one are over, also those that had nothing to answer. */
  answerRest(account: number, n: number): void;
  /** As JSON: null before the city has answered, nothing for an unknown number. */
  answerTo(account: number, n: number): string | null | undefined;
  /** The server's orders that wait for an answer, in the order of their numbers. */
  pending(account: number, after: number): ServerOrder[];
  /**
   * Whether a city has refused this very order, given since `refused`, or has carried it out as the last of its name, given since
   * `done`. `a`: its arguments as JSON.
   */
  answered(account: number, c: string, a: string, refused: number, done: number): boolean;
  /** What the city has carried out without its lord, who hasn't heard of it. */
  unheard(account: number): DoneOrder[];
  giveAway(account: number, w: 0 | 1, hero: number, n: number): void;
  sold(account: number): SoldHero[];
}

export function openCityStore(db: Database): CityStore {
  db.exec(SCHEMA);
  addColumn(db, 'cities', "lang TEXT NOT NULL DEFAULT 'en'");
  addColumn(db, 'cities', 'card TEXT');
  addColumn(db, 'cities', 'heard INTEGER NOT NULL DEFAULT 0', 'ev');
  addColumn(db, 'cities', 'brought INTEGER NOT NULL DEFAULT 0');
  addColumn(db, 'loose_orders', 'ev INTEGER NOT NULL DEFAULT 0');
  const { change, any, one, all, number } = statements(db);
  // A gift, a caravan, or what a season has brought, waits for the lord who hasn't seen it yet, however long he is away.
  sweep(
    db,
    `DELETE FROM events WHERE r IS NOT NULL AND time < ?
     AND (c NOT IN ('_gift', '_caravan', '_season') OR n <= (SELECT heard FROM cities WHERE cities.account = events.account))`,
    () => Date.now() - ANSWERED_LIFE_MS,
  );
  const city = one<CityRow>('SELECT state, at, ep, ev, fresh, off, lang, brought FROM cities WHERE account = ?');
  const loose = all<Omit<LooseCommand, 'a' | 'size'> & { a: string }>(
    'SELECT k, w, c, a, time, pg, ev FROM loose_orders WHERE account = ? AND ep = ? ORDER BY k',
  );
  const addLoose = change(
    'REPLACE INTO loose_orders (account, ep, k, w, c, a, time, pg, ev) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)',
  );
  const addEvent = change('INSERT INTO events (account, n, w, c, a, time) VALUES (?, ?, ?, ?, ?, ?)');
  const answer = change('UPDATE events SET r = ? WHERE account = ? AND n = ? AND r IS NULL');
  const answerOf = one<{ r: string | null }>('SELECT r FROM events WHERE account = ? AND n = ?');
  const pending = all<Omit<ServerOrder, 'a'> & { a: string }>(
    'SELECT n, w, c, a FROM events WHERE account = ? AND n > ? AND r IS NULL ORDER BY n',
  );
  const unheard = all<Omit<ServerOrder, 'a'> & { a: string; r: string }>(
    `SELECT n, w, c, a, r FROM events JOIN cities USING (account)
     WHERE account = ? AND n > heard AND r IS NOT NULL ORDER BY n`,
  );
  const sold = all<{ w: number; hid: number; n: number }>('SELECT w, hid, n FROM sold_heroes WHERE account = ?');
  return {
    city: (account) => city(account) ?? null,
    put: change(
      `REPLACE INTO cities (account, state, at, ep, ev, fresh, off, lang, card, heard)
       VALUES (@account, @state, @at, @ep, @ev, @fresh, @off, @lang, @card,
         coalesce((SELECT heard FROM cities WHERE account = @account), 0))`,
    ),
    keep: change(
      `UPDATE cities SET state = @state, at = @at, ev = @ev, heard = @heard, fresh = 0, off = NULL, card = @card, brought = 0
       WHERE account = @account`,
    ),
    bring: change('UPDATE cities SET ep = ?2, brought = ?3 WHERE account = ?1'),
    loose: (...city) =>
      loose(...city).flatMap(({ a, ...order }) => {
        const size = measure(Buffer.from(a), BOUNDS.order);
        return size ? { ...order, a: JSON.parse(a) as unknown[], size } : [];
      }),
    // A slider gives dozens in a second. Should the power fail, his page still has them.
    addLoose: (account, ep, { k, w, c, a, time, pg, ev }) =>
      writeQuickly(db, () => void addLoose(account, ep, k, w, c, JSON.stringify(a), time, pg, ev)),
    dropLoose: change('DELETE FROM loose_orders WHERE account = ? AND k <= ?'),
    lastEvent: number('SELECT max(n) FROM events WHERE account = ?'),
    addEvent: (account, { n, w, c, a }) => addEvent(account, n, w, c, JSON.stringify(a), Date.now()),
    takeBack: change('DELETE FROM events WHERE account = ? AND w = ? AND c = ? AND r IS NULL'),
    answer: (account, n, r) => answer(JSON.stringify(r), account, n),
    answerRest: change("UPDATE events SET r = 'null' WHERE account = ? AND n <= ? AND r IS NULL"),
    answerTo: (account, n) => answerOf(account, n)?.r,
    pending: (...open) => pending(...open).map((order) => ({ ...order, a: JSON.parse(order.a) as unknown[] })),
    answered: any(
      `SELECT 1 FROM events WHERE account = ?1 AND c = ?2 AND a = ?3 AND (time > ?4 AND r LIKE '"%'
         OR time > ?5 AND r IS NOT NULL AND n = (SELECT max(n) FROM events WHERE account = ?1 AND c = ?2))`,
    ),
    unheard: (account) =>
      unheard(account).map(({ a, r, ...order }) => [{ ...order, a: JSON.parse(a) as unknown[] }, JSON.parse(r)]),
    giveAway: change('INSERT OR REPLACE INTO sold_heroes (account, w, hid, n) VALUES (?, ?, ?, ?)'),
    sold: (account) => sold(account).map(({ w, hid, n }) => [w, hid, n]),
  };
}
