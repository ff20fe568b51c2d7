import type { Database } from '../../database';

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
`;
const TOP = 5;

export interface Floors {
  readonly power: number;
  readonly floors: { hp: number; readonly max: number }[];
  readonly down: number;
}
export interface AbyssTrip {
  readonly id: number;
  readonly account: number;
  readonly name: string;
  readonly ally: number;
  readonly week: string;
  readonly day: string;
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
  begin(ally: number, week: string, power: number, floors: Floors['floors']): void;
  /** `at`: when the last floor fell. */
  keep(ally: number, week: string, floors: Floors['floors'], down: number, at: number): void;
  deepest(week: string): Deepest[];
  /** Its number. */
  add(trip: Pick<AbyssTrip, 'account' | 'ally' | 'week' | 'day' | 'k' | 'start' | 'end'>): number;
  /** The most that its party can do. */
  measure(id: number, most: number): void;
  /** Numbers of the orders that sent it and that call it back. */
  sent(id: number, order: number): void;
  called(id: number, order: number): void;
  leave(id: number): void;
  done(id: number, ok: boolean, damage: number, last: boolean): void;
  drop(id: number): void;
  trips(ally: number, week: string): AbyssTrip[];
  due(now: number): AbyssTrip[];
  /** Those of whom no city has said yet whether they went. */
  unsure(): AbyssTrip[];
  forget(before: number): void;
}

export function openAbyssStore(db: Database): AbyssStore {
  db.exec(SCHEMA);
  const begin = db.prepare(
    'INSERT INTO abysses (ally, week, power, floors) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const one = db.prepare('SELECT power, floors, down FROM abysses WHERE ally = ? AND week = ?');
  const keep = db.prepare('UPDATE abysses SET floors = ?, down = ?, at = ? WHERE ally = ? AND week = ?');
  const deepest = db.prepare(
    `SELECT tag, name, down, at FROM abysses JOIN alliances ON id = ally
     WHERE week = ? AND down > 0 ORDER BY down DESC, at LIMIT ${TOP}`,
  );
  const add = db.prepare(
    'INSERT INTO abyss_trips (account, ally, week, day, k, start, end, most) VALUES (?, ?, ?, ?, ?, ?, ?, 0)',
  );
  const set = (column: 'most' | 'sent' | 'back' | 'state') =>
    db.prepare(`UPDATE abyss_trips SET ${column} = ? WHERE id = ?`);
  const [most, sent, back, state] = [set('most'), set('sent'), set('back'), set('state')];
  const done = db.prepare("UPDATE abyss_trips SET state = 'done', ok = ?, dmg = ?, last = ? WHERE id = ?");
  const drop = db.prepare('DELETE FROM abyss_trips WHERE id = ?');
  const select = (where: string) =>
    db.prepare(`SELECT t.*, name FROM abyss_trips t JOIN accounts ON accounts.id = account WHERE ${where}`);
  const trips = select('ally = ? AND week = ? ORDER BY t.id');
  const due = select("state = 'out' AND end <= ?");
  const unsure = select("state = 'new'");
  const forget = db.prepare("DELETE FROM abyss_trips WHERE state = 'done' AND end < ?");
  return {
    floors(ally, week) {
      const row = one.get(ally, week) as { power: number; floors: string; down: number } | undefined;
      return row && { ...row, floors: JSON.parse(row.floors) as Floors['floors'] };
    },
    begin: (ally, week, power, floors) => void begin.run(ally, week, power, JSON.stringify(floors)),
    keep: (ally, week, floors, down, at) => void keep.run(JSON.stringify(floors), down, at, ally, week),
    deepest: (week) => deepest.all(week) as Deepest[],
    add: ({ account, ally, week, day, k, start, end }) =>
      Number(add.run(account, ally, week, day, k, start, end).lastInsertRowid),
    measure: (id, best) => void most.run(best, id),
    sent: (id, order) => void sent.run(order, id),
    called: (id, order) => void back.run(order, id),
    leave: (id) => void state.run('out', id),
    done: (id, ok, damage, last) => void done.run(ok ? 1 : 0, damage, last ? 1 : 0, id),
    drop: (id) => void drop.run(id),
    trips: (ally, week) => trips.all(ally, week) as AbyssTrip[],
    due: (now) => due.all(now) as AbyssTrip[],
    unsure: () => unsure.all() as AbyssTrip[],
    forget: (before) => void forget.run(before),
  };
}
