import { regionAt } from '../../../src/core/map/regions';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { sweep } from '../sweeps';

/** Tables of scores: each has a name and a term, the season or the moon that it is kept for. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS scores (
    board TEXT NOT NULL,
    term INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    score INTEGER NOT NULL,
    /* What the city had already when the term began. */
    base INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (board, term, account)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS closed_boards (
    board TEXT NOT NULL,
    term INTEGER NOT NULL,
    PRIMARY KEY (board, term)
  ) WITHOUT ROWID;
`;

const INDEX = 'CREATE INDEX IF NOT EXISTS scores_of ON scores (account, board, term)';

/** A lord in a table, the best one first. */
export interface Entry {
  readonly id: number;
  readonly name: string;
  readonly score: number;
  /** Region of his city on the world map, -1 without a place there. */
  readonly reg: number;
}

export interface Boards {
  /** Ways to write down what a city has: as it stands, at its highest, or what it has won since the term began. */
  latest(board: string, term: number, account: number, score: number): void;
  /** True when it was never higher. */
  highest(board: string, term: number, account: number, score: number): boolean;
  gained(board: string, term: number, account: number, total: number): void;
  /** What is won counts on from another total: the city has begun anew. */
  restart(board: string, term: number, account: number, from: number, to: number): void;
  /** More points, for a single deed. */
  add(board: string, term: number, account: number, points: number): void;
  score(board: string, term: number, account: number): number;
  table(board: string, term: number): Entry[];
  /** Closes the tables of earlier terms; gives those that were still open. */
  close(board: string, before: number): number[];
  isClosed(board: string, term: number): boolean;
  /** The latest term of a table that is over, null before any is. */
  lastClosed(board: string): number | null;
}

const regions = new Map<string, number>();

/** Where a place lies; asking the map takes a while, and cities seldom move. */
export function regionOf(site: { readonly x: number; readonly y: number } | null): number {
  if (!site) return -1;
  const key = `${site.x},${site.y}`;
  const region = regions.get(key) ?? regionAt(site.x, site.y);
  regions.set(key, region);
  return region;
}

/** The world's `sites` must be there already. Of the boards in `kept` nobody reads closed terms before the one that it tells. */
export function openBoards(db: Database, kept: Readonly<Record<string, () => number>> = {}): Boards {
  db.exec(SCHEMA);
  for (const [board, first] of Object.entries(kept)) {
    const closed = `SELECT term FROM closed_boards WHERE board = '${board}'`;
    sweep(db, `DELETE FROM scores WHERE board = '${board}' AND term < ? AND term IN (${closed})`, first);
  }
  db.exec(INDEX);
  const put = 'INSERT INTO scores (board, term, account, score) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET';
  const { change, any, one, all, number, numbers } = statements(db);
  const select = all<Omit<Entry, 'reg'> & { x: number | null; y: number | null }>(
    `SELECT id, name, score, x, y FROM scores
       JOIN accounts ON id = scores.account LEFT JOIN sites ON sites.account = id
     WHERE board = ? AND term = ? AND score > 0 ORDER BY score DESC, id`,
  );
  const open = numbers(
    `SELECT DISTINCT term FROM scores WHERE board = ?1 AND term < ?2
       AND term NOT IN (SELECT term FROM closed_boards WHERE board = ?1) ORDER BY term`,
  );
  const shut = change('INSERT INTO closed_boards (board, term) VALUES (?, ?)');
  const last = one<{ term: number | null }>('SELECT max(term) AS term FROM closed_boards WHERE board = ?');

  return {
    latest: change(`${put} score = excluded.score WHERE score <> excluded.score`),
    highest: change(`${put} score = excluded.score WHERE score < excluded.score`),
    // Whoever was there in an earlier term starts from what he has; all that a newcomer has is won in this one.
    gained: change(
      `WITH now AS (SELECT ? AS board, ? AS term, ? AS account, ? AS total),
         start AS (SELECT iif(EXISTS (SELECT 1 FROM scores s, now
           WHERE s.board = now.board AND s.term < now.term AND s.account = now.account), total, 0) AS base FROM now)
       INSERT INTO scores (board, term, account, score, base)
         SELECT board, term, account, total - base, base FROM now, start WHERE true
       ON CONFLICT DO UPDATE SET score = excluded.score + excluded.base - base
         WHERE score < excluded.score + excluded.base - base`,
    ),
    restart: change('UPDATE scores SET base = base - ?4 + ?5 WHERE board = ?1 AND term = ?2 AND account = ?3'),
    add: change(`${put} score = score + excluded.score`),
    score: number('SELECT score FROM scores WHERE board = ? AND term = ? AND account = ?'),
    table: (board, term) =>
      select(board, term).map(({ x, y, ...entry }) => ({
        ...entry,
        reg: x === null || y === null ? -1 : regionOf({ x, y }),
      })),
    close(board, before) {
      const terms = open(board, before);
      for (const term of terms) shut(board, term);
      return terms;
    },
    isClosed: any('SELECT 1 FROM closed_boards WHERE board = ? AND term = ?'),
    lastClosed: (board) => last(board)?.term ?? null,
  };
}

/** A table as the page gets it: the best, and the place of the lord who asks. */
export function standing<E extends { readonly id: number; readonly score: number }>(
  table: readonly E[],
  account: number,
  most = 100,
): { top: E[]; me?: { rank: number; score: number }; total: number } {
  const place = table.findIndex(({ id }) => id === account);
  const own = table[place];
  return {
    top: table.slice(0, most),
    ...(own && { me: { rank: place + 1, score: own.score } }),
    total: table.length,
  };
}
