/*
 * Keeps three tables in SQLite: one row for each side of a week's feud, the points of field
 * battles, and the lasting fame of an alliance. A row of feuds starts with pair, gathers told and
 * raids while it is open, and is closed by end, which takes it out of open and into past. A feud
 * of two alliances is two rows, and a write changes one side alone, so a caller has to write both.
 * Race points are only read here, from tables that this store doesn't create.
 */
import { DAY_OFFSET_MS } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { FEUD } from '../../../src/game/online/alliance';
import type { BloodFeud, FeudResult } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';

/** The feuds of all weeks, what brings points in them, and the fame that they leave. */

const SCHEMA = `
  /* One side of a feud; the rival is 0 for the Lords' Army. */
  CREATE TABLE IF NOT EXISTS feuds (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    foe INTEGER NOT NULL,
    tag TEXT NOT NULL,
    name TEXT NOT NULL,
    /* Days whose end has been told. */
    told INTEGER NOT NULL DEFAULT 0,
    res TEXT,
    us INTEGER NOT NULL DEFAULT 0,
    them INTEGER NOT NULL DEFAULT 0,
    /* Won against members of the rival who were no weaker. */
    raids INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
  /* What field battles have brought an alliance; the final is Saturday's. */
  CREATE TABLE IF NOT EXISTS feud_fields (
    battle INTEGER NOT NULL,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    pts INTEGER NOT NULL,
    final INTEGER NOT NULL,
    PRIMARY KEY (battle, ally)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS feud_fame (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    cups INTEGER NOT NULL DEFAULT 0,
    streak INTEGER NOT NULL DEFAULT 0,
    best INTEGER NOT NULL DEFAULT 0
  );
`;
/** Older stores have only the reports of whoever was raided, one however many had come for him. */
const RAIDS = `iif(res IS NULL, (
  SELECT count(*) FROM war_reports JOIN members d ON d.account = war_reports.account
    JOIN members a ON a.account = brief ->> 'foeId'
  WHERE a.ally = feuds.ally AND d.ally = feuds.foe AND time > 1000 * unixepoch(week) + ${DAY_MS - DAY_OFFSET_MS}
    AND brief ->> 'side' = 'def' AND brief ->> 'won' AND more ->> 'mul' >= ${FEUD.even}), 0)`;
const HISTORY = 5;

/**
 * A row as it was when it was read: later writes don't reach the object. Its res stays null until
 * end, and us and them are 0 up to then.
 */
export interface Feud {
  readonly ally: number;
  readonly week: string;
  readonly foe: number;
  readonly tag: string;
  readonly name: string;
  readonly told: number;
  readonly res: FeudResult | null;
  readonly us: number;
  readonly them: number;
  readonly raids: number;
}
interface Fame {
  readonly cups: number;
  readonly streak: number;
  readonly best: number;
}

export interface FeudStore {
  of(ally: number, week: string): Feud | undefined;
  /** Those without a result. */
  open(): Feud[];
  paired(week: string): boolean;
  /**
   * A second pairing of the same alliance and week does nothing: the first rival stays, with what
   * has been counted since.
   */
  pair(feud: Pick<Feud, 'ally' | 'week' | 'foe' | 'tag' | 'name'>): void;
  tell(feud: Feud, weekday: number): void;
  end(feud: Feud, res: FeudResult, total: Pick<Feud, 'us' | 'them'>): void;
  past(ally: number): BloodFeud['hist'];
  fame(ally: number): Fame;
  setFame(ally: number, fame: Fame): void;
  /** Points of the Realm Race: an alliance's on one day, and what one lord has made for it from one day to another. */
  raced(ally: number, day: number): number;
  /**
   * Both ends count: from 3 to 5 sums the days 3, 4 and 5.
   */
  racedBy(account: number, ally: number, from: number, to: number): number;
  /** One more raid that it has won. */
  addRaid(feud: Feud): void;
  /** False when the battle has been counted before. */
  addField(battle: number, feud: Feud, points: number, final: number): boolean;
  fields(ally: number, week: string): { readonly pts: number; readonly final: number };
}

export function openFeudStore(db: Database): FeudStore {
  db.exec(SCHEMA);
  // RAIDS comes to 0 for a feud that has its result. For an open one it goes by the members that
  // both alliances have when it is evaluated, not by those at the time of the raid.
  addColumn(db, 'feuds', 'raids INTEGER NOT NULL DEFAULT 0', RAIDS);
  const { change, any, one, all, number } = statements(db);
  const tell = change('UPDATE feuds SET told = ? WHERE ally = ? AND week = ?');
  const end = change('UPDATE feuds SET res = ?, us = ?, them = ? WHERE ally = ? AND week = ?');
  const fame = one<Fame>('SELECT cups, streak, best FROM feud_fame WHERE ally = ?');
  // The whole row is replaced, so all three values go in at once: a column left out would fall
  // back to 0.
  const setFame = change('INSERT OR REPLACE INTO feud_fame (ally, cups, streak, best) VALUES (?, ?, ?, ?)');
  // The database adds the one itself, so a Feud read some time ago can be passed without losing
  // raids counted since.
  const addRaid = change('UPDATE feuds SET raids = raids + 1 WHERE ally = ? AND week = ?');
  // The key is battle and alliance: one battle can bring points to both sides, but to each of them
  // once.
  const addField = change(
    'INSERT INTO feud_fields (battle, ally, week, pts, final) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  // Without GROUP BY a sum over no rows would still give one row, of nulls. With it there is no
  // row, and fields below can put zeros in its place.
  const fields = one<ReturnType<FeudStore['fields']>>(
    'SELECT sum(pts) AS pts, sum(final) AS final FROM feud_fields WHERE ally = ? AND week = ? GROUP BY ally',
  );
  return {
    of: one<Feud>('SELECT * FROM feuds WHERE ally = ? AND week = ?'),
    open: all<Feud>('SELECT * FROM feuds WHERE res IS NULL'),
    paired: any('SELECT 1 FROM feuds WHERE week = ?'),
    pair: change(
      'INSERT INTO feuds (ally, week, foe, tag, name) VALUES (@ally, @week, @foe, @tag, @name) ON CONFLICT DO NOTHING',
    ),
    tell: ({ ally, week }, weekday) => tell(weekday, ally, week),
    end: ({ ally, week }, res, { us, them }) => end(res, us, them, ally, week),
    past: all(
      `SELECT tag, us, them, res FROM feuds WHERE ally = ? AND res IS NOT NULL ORDER BY week DESC LIMIT ${HISTORY}`,
    ),
    fame: (ally) => fame(ally) ?? { cups: 0, streak: 0, best: 0 },
    setFame: (ally, { cups, streak, best }) => setFame(ally, cups, streak, best),
    raced: number('SELECT pts FROM race_allies WHERE ally = ? AND day = ?'),
    racedBy: number('SELECT sum(pts) FROM race_parts WHERE account = ? AND ally = ? AND day BETWEEN ? AND ?'),
    addRaid: ({ ally, week }) => addRaid(ally, week),
    addField: (battle, { ally, week }, points, final) => addField(battle, ally, week, points, final),
    fields: (ally, week) => fields(ally, week) ?? { pts: 0, final: 0 },
  };
}
