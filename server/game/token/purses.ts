import type { TokenEntry } from '../../../src/net/records/token';
import type { Database } from '../../database';
import { statements } from '../../statements';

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
  const { change, one, all, number } = statements(db);
  const purse = one<Purse>('SELECT n, earned, spent, ore, terms FROM token_purses WHERE account = ?');
  const move = change(
    `INSERT INTO token_purses (account, n, earned, spent) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET n = n + excluded.n, earned = earned + excluded.earned, spent = spent + excluded.spent`,
  );
  const note = change('INSERT INTO token_log (account, time, change, kind, info) VALUES (?, ?, ?, ?, ?)');
  const lines = all<Omit<TokenEntry, 'info'> & { info: string | null }>(
    `SELECT time AS t, change AS d, kind AS k, info FROM token_log WHERE account = ? ORDER BY time DESC, id DESC
     LIMIT ${SHOWN}`,
  );
  const week = one<{ emit: number }>('SELECT emit FROM token_weeks WHERE week = ?');
  return {
    of: (account) => purse(account) ?? EMPTY,
    all: all('SELECT account, n, earned, spent, ore, terms FROM token_purses'),
    move(account, { change: n, earned, spent }, kind, info) {
      move(account, n, earned, spent);
      note(account, Date.now(), n, kind, info || null);
    },
    log: (account) => lines(account).map(({ info, ...entry }) => ({ ...entry, ...(info && { info }) })),
    accept: change(
      'INSERT INTO token_purses (account, terms) VALUES (?, ?) ON CONFLICT DO UPDATE SET terms = excluded.terms',
    ),
    dig: change(
      'INSERT INTO token_purses (account, ore) VALUES (?, ?) ON CONFLICT DO UPDATE SET ore = ore + excluded.ore',
    ),
    gained: number(
      `SELECT sum(change) FROM token_log WHERE account = ? AND time >= ? AND kind IN ('mine', 'war', 'kboss')`,
    ),
    since: number('SELECT made FROM accounts WHERE id = ?'),
    pool: number('SELECT n FROM token_pools WHERE kind = ?'),
    fill: change('INSERT OR REPLACE INTO token_pools (kind, n) VALUES (?, ?)'),
    emitted: (key) => week(key)?.emit,
    begin: change('INSERT INTO token_weeks (week, emit) VALUES (?, ?)'),
    pay: change('INSERT INTO token_paid (key) VALUES (?) ON CONFLICT DO NOTHING'),
  };
}
