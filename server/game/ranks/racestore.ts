import type { Database } from '../../database';
import { statements } from '../../statements';

/** Points and chests of the Realm Race as they are stored. */

const SCHEMA = `
  /* A lord in one slot: his points by kind, and the chests he has opened. */
  CREATE TABLE IF NOT EXISTS race (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    n INTEGER NOT NULL,
    got INTEGER NOT NULL,
    kinds TEXT NOT NULL,
    PRIMARY KEY (account, n)
  ) WITHOUT ROWID;
  /* Points stay with the alliance that they were made for. */
  CREATE TABLE IF NOT EXISTS race_allies (
    day INTEGER NOT NULL,
    ally INTEGER NOT NULL,
    pts INTEGER NOT NULL,
    PRIMARY KEY (day, ally)
  ) WITHOUT ROWID;
`;

type Kinds = Readonly<Record<string, number>>;

/** What a lord has done in one slot. */
interface RaceRow {
  /** Chests that he has opened, as bits. */
  readonly got: number;
  /** Points by kind. */
  readonly kinds: Kinds;
}

export interface RaceStore {
  row(account: number, slot: number): RaceRow;
  put(account: number, slot: number, row: RaceRow): void;
  addForAlly(day: number, ally: number, points: number): void;
  /** The alliances of a day, the best first. */
  allies(day: number): { readonly id: number; readonly score: number }[];
  /** Slots before this one are over. */
  forget(slot: number): void;
}

export function openRaceStore(db: Database): RaceStore {
  db.exec(SCHEMA);
  const { change, one, all } = statements(db);
  const find = one<{ got: number; kinds: string }>('SELECT got, kinds FROM race WHERE account = ? AND n = ?');
  const put = change('INSERT OR REPLACE INTO race (account, n, got, kinds) VALUES (?, ?, ?, ?)');
  return {
    row(...lord) {
      const { got, kinds } = find(...lord) ?? { got: 0, kinds: '{}' };
      return { got, kinds: JSON.parse(kinds) as Kinds };
    },
    put: (account, slot, { got, kinds }) => put(account, slot, got, JSON.stringify(kinds)),
    addForAlly: change(
      'INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET pts = pts + excluded.pts',
    ),
    allies: all('SELECT ally AS id, pts AS score FROM race_allies WHERE day = ? ORDER BY pts DESC, ally'),
    forget: change('DELETE FROM race WHERE n < ?'),
  };
}
