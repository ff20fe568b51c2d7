/*
 * Keeps one row for each alliance and week, with the floors as JSON, and one for each trip.
 * openAbyssStore brings the tables up to date, prepares the statements and hands them out as
 * methods that translate between rows and the types below. A trip begins as 'new', leave sets it
 * to 'out' and done to 'done', while drop deletes it in whatever state it is. None of these
 * statements looks at the state before, so the right order is up to the caller.
 */
import type { Database } from '../../database';
import { addColumn, dropColumn, statements } from '../../statements';
import type { Parts } from './muster';

/** The floors of the Abyss, and the parties that went down to them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS abysses (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    /* Power of a usual lord, and health of the floors, as JSON. */
    power REAL NOT NULL,
    floors TEXT NOT NULL,
    down INTEGER NOT NULL DEFAULT 0,
    /* When the last floor fell. */
    at INTEGER NOT NULL DEFAULT 0,
    /* Power of each member's party as it was measured, as JSON; an older server didn't note it. */
    parties TEXT,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS abyss_trips (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    week TEXT NOT NULL,
    day TEXT NOT NULL,
    k INTEGER NOT NULL,
    start INTEGER NOT NULL,
    end INTEGER NOT NULL,
    /* The most that its party can do. */
    most REAL NOT NULL,
    /* Numbers of the orders that sent it and that call it back. */
    sent INTEGER NOT NULL DEFAULT 0,
    back INTEGER NOT NULL DEFAULT 0,
    state TEXT NOT NULL DEFAULT 'new',
    ok INTEGER NOT NULL DEFAULT 0,
    dmg REAL NOT NULL DEFAULT 0,
    /* The floor fell by it. */
    last INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS abyss_trips_of ON abyss_trips (ally, week);
  CREATE INDEX IF NOT EXISTS abyss_trips_by ON abyss_trips (account, week);
`;
const TOP = 5;

export interface Floors {
  readonly parties?: Parts | undefined;
  readonly power: number;
  /**
   * Element 0 is floor 1. hp can be written because the caller lowers it in place and then hands
   * the list to keep.
   */
  readonly floors: { hp: number; readonly max: number }[];
  readonly down: number;
}
/**
 * A row of abyss_trips with the name of its lord joined in. ok and last are 0 or 1, as the table
 * holds them.
 */
export interface AbyssTrip {
  readonly id: number;
  readonly account: number;
  readonly name: string;
  readonly ally: number;
  readonly week: string;
  readonly day: string;
  /**
   * Floor that the trip goes to, counted from 1.
   */
  readonly k: number;
  readonly start: number;
  readonly end: number;
  readonly most: number;
  readonly sent: number;
  readonly back: number;
  readonly state: 'new' | 'out' | 'done';
  readonly ok: number;
  readonly dmg: number;
  readonly last: number;
}

interface Deepest {
  readonly tag: string;
  readonly name: string;
  readonly down: number;
  readonly at: number;
}

export interface AbyssStore {
  floors(ally: number, week: string): Floors | undefined;
  /**
   * Writes the first measuring of a week or replaces a later one; down and at of an existing row
   * stay untouched.
   */
  begin(ally: number, week: string, floors: Omit<Floors, 'down'>): void;
  /** `at`: when the last floor fell. */
  keep(ally: number, week: string, floors: Floors['floors'], down: number, at: number): void;
  /**
   * Alliances with at least one fallen floor that week, at most TOP of them, the deepest first.
   */
  deepest(week: string): Deepest[];
  /** Its number. */
  add(trip: Pick<AbyssTrip, 'account' | 'ally' | 'week' | 'day' | 'k' | 'start' | 'end'>): number;
  /** The most that its party can do. */
  measure(id: number, most: number): void;
  /** Numbers of the orders that sent it and that call it back. */
  sent(id: number, order: number): void;
  called(id: number, order: number): void;
  /**
   * Sets the trip to 'out'; before that due doesn't find it, even if its end has passed.
   */
  leave(id: number): void;
  done(id: number, ok: boolean, damage: number, last: boolean): void;
  drop(id: number): void;
  trips(ally: number, week: string): AbyssTrip[];
  /** All of one lord, with whatever alliance he made them. */
  tripsOf(account: number, week: string): AbyssTrip[];
  /**
   * Trips that are out and whose end has come. The same ones are given again until done or drop
   * has been called for them.
   */
  due(now: number): AbyssTrip[];
  /** Those of whom no city has said yet whether they went. */
  unsure(): AbyssTrip[];
  /**
   * Deletes done trips that ended before this time; those in another state stay, however old they
   * are.
   */
  forget(before: number): void;
}

export function openAbyssStore(db: Database): AbyssStore {
  db.exec(SCHEMA);
  // CREATE TABLE IF NOT EXISTS leaves a table from before as it is, so its columns have to be
  // brought into line separately. This must happen before the statements below are prepared, since
  // they name parties.
  addColumn(db, 'abysses', 'parties TEXT');
  dropColumn(db, 'abysses', 'n');
  const { change, insert, one, all } = statements(db);
  const floors = one<{ parties: string | null; power: number; floors: string; down: number }>(
    'SELECT parties, power, floors, down FROM abysses WHERE ally = ? AND week = ?',
  );
  const begin = change(
    `INSERT INTO abysses (ally, week, parties, power, floors) VALUES (?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET parties = excluded.parties, power = excluded.power, floors = excluded.floors`,
  );
  const keep = change('UPDATE abysses SET floors = ?, down = ?, at = ? WHERE ally = ? AND week = ?');
  const done = change("UPDATE abyss_trips SET state = 'done', ok = ?, dmg = ?, last = ? WHERE id = ?");
  // The numbered places let the id come first though it stands last in the SQL: measure(7, 120)
  // sets most to 120 for trip 7, and leave(7) needs no second value.
  const set = (what: string) => change(`UPDATE abyss_trips SET ${what} WHERE id = ?1`);
  // The condition becomes part of the SQL itself, so it has to be fixed text as below, with values
  // passed through the question marks.
  const trips = (where: string) =>
    all<AbyssTrip>(`SELECT t.*, name FROM abyss_trips t JOIN accounts ON accounts.id = account WHERE ${where}`);
  return {
    floors(ally, week) {
      const row = floors(ally, week);
      if (!row) return undefined;
      // Null becomes undefined, so floorsOf passes on no earlier parties and any result differs
      // from what is known: the floors are measured anew.
      const parties = row.parties === null ? undefined : (JSON.parse(row.parties) as Parts);
      return { ...row, parties, floors: JSON.parse(row.floors) as Floors['floors'] };
    },
    begin: (ally, week, { parties, power, floors: list }) =>
      void begin(ally, week, JSON.stringify(parties), power, JSON.stringify(list)),
    keep: (ally, week, list, down, at) => keep(JSON.stringify(list), down, at, ally, week),
    deepest: all<Deepest>(
      `SELECT tag, name, down, at FROM abysses JOIN alliances ON id = ally
       WHERE week = ? AND down > 0 ORDER BY down DESC, at LIMIT ${TOP}`,
    ),
    add: insert(
      `INSERT INTO abyss_trips (account, ally, week, day, k, start, end, most)
       VALUES (@account, @ally, @week, @day, @k, @start, @end, 0)`,
    ),
    measure: set('most = ?2'),
    sent: set('sent = ?2'),
    called: set('back = ?2'),
    leave: set("state = 'out'"),
    // SQLite has no booleans, so both flags go in as 1 or 0, and the id comes last as in the
    // statement.
    done: (id, ok, damage, last) => done(ok ? 1 : 0, damage, last ? 1 : 0, id),
    drop: change('DELETE FROM abyss_trips WHERE id = ?'),
    trips: trips('ally = ? AND week = ? ORDER BY t.id'),
    tripsOf: trips('account = ? AND week = ? ORDER BY t.id'),
    due: trips("state = 'out' AND end <= ?"),
    unsure: trips("state = 'new'"),
    forget: change("DELETE FROM abyss_trips WHERE state = 'done' AND end < ?"),
  };
}
