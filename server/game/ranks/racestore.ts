import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { sweep } from '../sweeps';
import { DAY_BOARD, RACE_KEPT } from './racetables';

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
/** Who has made them. */
const PARTS = `
  CREATE TABLE race_parts (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    day INTEGER NOT NULL,
    pts INTEGER NOT NULL,
    PRIMARY KEY (account, ally, day)
  ) WITHOUT ROWID;
  /* Older stores know only what a lord has made on a day: it was for the alliance that he had joined before. */
  INSERT INTO race_parts (account, ally, day, pts)
    SELECT account, ally, term, score FROM scores JOIN members USING (account)
    WHERE board = 'raceday' AND term > (joined + ${DAY_OFFSET_MS}) / ${DAY_MS};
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
  addForAlly(day: number, ally: number, account: number, points: number): void;
  /** The alliances of a day, the best first. */
  allies(day: number): { readonly id: number; readonly score: number }[];
  /** Slots before this one are over. */
  forget(slot: number): void;
}

export function openRaceStore(db: Database): RaceStore {
  db.exec(SCHEMA);
  const { change, any, one, all } = statements(db);
  if (!any("SELECT 1 FROM sqlite_master WHERE name = 'race_parts'")()) db.transaction(() => db.exec(PARTS))();
  // The feud pays by them.
  sweep(db, 'DELETE FROM race_parts WHERE day < ?', RACE_KEPT[DAY_BOARD]);
  const find = one<{ got: number; kinds: string }>('SELECT got, kinds FROM race WHERE account = ? AND n = ?');
  const put = change('INSERT OR REPLACE INTO race (account, n, got, kinds) VALUES (?, ?, ?, ?)');
  const addForAlly = change(
    'INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET pts = pts + excluded.pts',
  );
  const addPart = change(
    `INSERT INTO race_parts (day, ally, account, pts) VALUES (?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET pts = pts + excluded.pts`,
  );
  return {
    row(...lord) {
      const { got, kinds } = find(...lord) ?? { got: 0, kinds: '{}' };
      return { got, kinds: JSON.parse(kinds) as Kinds };
    },
    put: (account, slot, { got, kinds }) => put(account, slot, got, JSON.stringify(kinds)),
    addForAlly(day, ally, account, points) {
      addForAlly(day, ally, points);
      addPart(day, ally, account, points);
    },
    allies: all('SELECT ally AS id, pts AS score FROM race_allies WHERE day = ? ORDER BY pts DESC, ally'),
    forget: change('DELETE FROM race WHERE n < ?'),
  };
}
