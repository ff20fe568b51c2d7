import type { TokenEntry } from '../../../src/net/records/token';
import type { Database } from '../../database';

/** What the ledger keeps: purses and their movements, the week's sum, and what each source has saved up. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS token_purses (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL DEFAULT 0,
    earned INTEGER NOT NULL DEFAULT 0,
    spent INTEGER NOT NULL DEFAULT 0,
    ore INTEGER NOT NULL DEFAULT 0,
    /* Version of the terms that he has accepted. */
    terms INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS token_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    time INTEGER NOT NULL,
    change INTEGER NOT NULL,
    kind TEXT NOT NULL,
    info TEXT
  );
  CREATE INDEX IF NOT EXISTS token_log_of ON token_log (account, time);
  /* What waits to be shared out, by its source. */
  CREATE TABLE IF NOT EXISTS token_pools (kind TEXT PRIMARY KEY, n INTEGER NOT NULL);
  CREATE TABLE IF NOT EXISTS token_weeks (week TEXT PRIMARY KEY, emit INTEGER NOT NULL);
  /* Events that have been paid. */
  CREATE TABLE IF NOT EXISTS token_paid (key TEXT PRIMARY KEY);
`;
const SHOWN = 50;

export interface Purse {
  readonly n: number;
  readonly earned: number;
  readonly spent: number;
  readonly ore: number;
  readonly terms: number;
}

const EMPTY: Purse = { n: 0, earned: 0, spent: 0, ore: 0, terms: 0 };

interface Movement {
  readonly change: number;
  readonly earned: number;
  readonly spent: number;
}

export interface Purses {
  of(account: number): Purse;
  all(): (Purse & { readonly account: number })[];
  move(account: number, movement: Movement, kind: string, info: string): void;
  log(account: number): TokenEntry[];
  accept(account: number, terms: number): void;
  dig(account: number, ore: number): void;
  /** What the keeps and their war have brought a lord since. */
  gained(account: number, since: number): number;
  /** When his account was made. */
  since(account: number): number;
  pool(source: string): number;
  fill(source: string, n: number): void;
  /** Nothing for a week that hasn't begun. */
  emitted(week: string): number | undefined;
  begin(week: string, emit: number): void;
  /** False when that event has been paid. */
  pay(key: string): boolean;
}

export function openPurses(db: Database): Purses {
  db.exec(SCHEMA);
  const one = db.prepare('SELECT n, earned, spent, ore, terms FROM token_purses WHERE account = ?');
  const all = db.prepare('SELECT account, n, earned, spent, ore, terms FROM token_purses');
  const move = db.prepare(
    `INSERT INTO token_purses (account, n, earned, spent) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET n = n + excluded.n, earned = earned + excluded.earned, spent = spent + excluded.spent`,
  );
  const note = db.prepare('INSERT INTO token_log (account, time, change, kind, info) VALUES (?, ?, ?, ?, ?)');
  const lines = db.prepare(
    `SELECT time AS t, change AS d, kind AS k, info FROM token_log WHERE account = ? ORDER BY id DESC LIMIT ${SHOWN}`,
  );
  const accept = db.prepare(
    'INSERT INTO token_purses (account, terms) VALUES (?, ?) ON CONFLICT DO UPDATE SET terms = excluded.terms',
  );
  const dig = db.prepare(
    'INSERT INTO token_purses (account, ore) VALUES (?, ?) ON CONFLICT DO UPDATE SET ore = ore + excluded.ore',
  );
  const gained = db.prepare(
    `SELECT coalesce(sum(change), 0) AS n FROM token_log
     WHERE account = ? AND time >= ? AND kind IN ('mine', 'war', 'kboss')`,
  );
  const made = db.prepare('SELECT made FROM accounts WHERE id = ?');
  const pool = db.prepare('SELECT n FROM token_pools WHERE kind = ?');
  const fill = db.prepare('INSERT OR REPLACE INTO token_pools (kind, n) VALUES (?, ?)');
  const week = db.prepare('SELECT emit FROM token_weeks WHERE week = ?');
  const begin = db.prepare('INSERT INTO token_weeks (week, emit) VALUES (?, ?)');
  const pay = db.prepare('INSERT INTO token_paid (key) VALUES (?) ON CONFLICT DO NOTHING');
  return {
    of: (account) => (one.get(account) as Purse | undefined) ?? EMPTY,
    all: () => all.all() as (Purse & { account: number })[],
    move(account, { change, earned, spent }, kind, info) {
      move.run(account, change, earned, spent);
      note.run(account, Date.now(), change, kind, info || null);
    },
    log: (account) =>
      (lines.all(account) as (Omit<TokenEntry, 'info'> & { info: string | null })[]).map(({ info, ...entry }) => ({
        ...entry,
        ...(info && { info }),
      })),
    accept: (account, terms) => void accept.run(account, terms),
    dig: (account, ore) => void dig.run(account, ore),
    gained: (account, since) => (gained.get(account, since) as { n: number }).n,
    since: (account) => (made.get(account) as { made: number }).made,
    pool: (source) => (pool.get(source) as { n: number } | undefined)?.n ?? 0,
    fill: (source, n) => void fill.run(source, n),
    emitted: (key) => (week.get(key) as { emit: number } | undefined)?.emit,
    begin: (key, emit) => void begin.run(key, emit),
    pay: (key) => pay.run(key).changes > 0,
  };
}
