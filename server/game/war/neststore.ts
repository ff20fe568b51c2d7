import type { Database } from '../../database';

/** The nests on the world map, and the prizes that each lord has had from them today. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS nests (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    /* When it vanishes, or has fallen. */
    until INTEGER NOT NULL,
    nest TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS nest_prizes (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, day)
  ) WITHOUT ROWID;
`;

export interface Nest {
  readonly x: number;
  readonly y: number;
  readonly star: number;
  readonly hp: number;
  readonly max: number;
  readonly atk: number;
  readonly hits: Readonly<Record<string, number>>;
}
export interface StoredNest extends Nest {
  readonly id: number;
  readonly until: number;
}

export interface NestStore {
  all(): StoredNest[];
  add(until: number, nest: Nest): void;
  keep(nest: StoredNest): void;
  forget(before: number): void;
  alliances(): number;
  /** Those whose cities have been played since. */
  lords(since: number): number[];
  prizes(account: number, day: string): number;
  countPrize(account: number, day: string): void;
}

export function openNestStore(db: Database): NestStore {
  db.exec(SCHEMA);
  const add = db.prepare('INSERT INTO nests (until, nest) VALUES (?, ?)');
  const keep = db.prepare('UPDATE nests SET until = ?, nest = ? WHERE id = ?');
  const forget = db.prepare('DELETE FROM nests WHERE until <= ?');
  const all = db.prepare('SELECT id, until, nest FROM nests ORDER BY id');
  const alliances = db.prepare('SELECT count(*) AS n FROM alliances');
  const active = db.prepare('SELECT account AS id FROM cities WHERE at > ?');
  const prizes = db.prepare('SELECT n FROM nest_prizes WHERE account = ? AND day = ?');
  const countPrize = db.prepare(
    'INSERT INTO nest_prizes (account, day, n) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET n = n + 1',
  );
  return {
    all: () =>
      (all.all() as { id: number; until: number; nest: string }[]).map(({ id, until, nest }) => ({
        ...(JSON.parse(nest) as Nest),
        ...{ id, until },
      })),
    add: (until, nest) => void add.run(until, JSON.stringify(nest)),
    keep: ({ id, until, ...nest }) => void keep.run(until, JSON.stringify(nest), id),
    forget: (before) => void forget.run(before),
    alliances: () => (alliances.get() as { n: number }).n,
    lords: (since) => (active.all(since) as { id: number }[]).map(({ id }) => id),
    prizes: (account, day) => (prizes.get(account, day) as { n: number } | undefined)?.n ?? 0,
    countPrize: (account, day) => void countPrize.run(account, day),
  };
}
