import type { Database } from '../../database';
import { statements } from '../../statements';
import type { Champions } from './champions';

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
  readonly champions?: Champions;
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
  prizes(account: number, day: string): number;
  countPrize(account: number, day: string): void;
}

export function openNestStore(db: Database): NestStore {
  db.exec(SCHEMA);
  const { change, all, number } = statements(db);
  const nests = all<{ id: number; until: number; nest: string }>('SELECT id, until, nest FROM nests ORDER BY id');
  const add = change('INSERT INTO nests (until, nest) VALUES (?, ?)');
  const keep = change('UPDATE nests SET until = ?, nest = ? WHERE id = ?');
  return {
    all: () => nests().map(({ id, until, nest }) => ({ ...(JSON.parse(nest) as Nest), id, until })),
    add: (until, nest) => add(until, JSON.stringify(nest)),
    keep: ({ id, until, ...nest }) => keep(until, JSON.stringify(nest), id),
    forget: change('DELETE FROM nests WHERE until <= ?'),
    alliances: number('SELECT count(*) FROM alliances'),
    prizes: number('SELECT n FROM nest_prizes WHERE account = ? AND day = ?'),
    countPrize: change(
      'INSERT INTO nest_prizes (account, day, n) VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET n = n + 1',
    ),
  };
}
