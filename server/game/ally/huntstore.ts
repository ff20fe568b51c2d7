import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import { moment } from '../moment';

/** The hunts of all alliances, and the hours that they have chosen. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS hunts (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    start INTEGER NOT NULL,
    end INTEGER NOT NULL,
    over INTEGER NOT NULL DEFAULT 0,
    hunt TEXT NOT NULL,
    PRIMARY KEY (ally, start)
  ) WITHOUT ROWID;
  /* Minutes of the day, as JSON. */
  CREATE TABLE IF NOT EXISTS hunt_times (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    times TEXT NOT NULL,
    chosen INTEGER NOT NULL DEFAULT 0
  );
`;
const NOON_AND_EVENING = [720, 1140] as const;

/** What a lord can deal in a hunt: with his best party once, and with all of his heroes. */
export interface HuntMight {
  readonly party: number;
  readonly all: number;
}

export interface Hunt {
  readonly need: readonly number[];
  /** By account: those whom it is made for. A hunt of an older server didn't note them. */
  readonly lords?: Readonly<Record<string, HuntMight>>;
  readonly atk: number;
  readonly damage: Record<string, number>;
  readonly squads: Record<string, number>;
}
export interface StoredHunt {
  readonly start: number;
  readonly end: number;
  readonly hunt: Hunt;
}

interface Row {
  readonly ally: number;
  readonly start: number;
  readonly end: number;
  readonly hunt: string;
}

export interface HuntStore {
  /** Minutes of the day; `set` when the alliance has chosen them itself, and `chosen` the moment at which it did. */
  slots(ally: number): { readonly slots: readonly number[]; readonly set: boolean; readonly chosen: number };
  setSlots(ally: number, slots: readonly number[]): void;
  /** False when that hunt has begun before. */
  begin(ally: number, start: number, end: number, hunt: Hunt): boolean;
  keep(ally: number, hunt: StoredHunt): void;
  /** How many have begun from one moment to another. */
  begun(ally: number, from: number, to: number): number;
  finish(ally: number, start: number): void;
  running(ally: number): StoredHunt | null;
  last(ally: number): StoredHunt | null;
  due(now: number): (StoredHunt & { readonly ally: number })[];
  forget(before: number): void;
  /** Its members have read since then that nobody went. */
  toldNone(ally: number, since: number): boolean;
}

export function openHuntStore(db: Database): HuntStore {
  db.exec(SCHEMA);
  addColumn(db, 'hunt_times', 'chosen INTEGER NOT NULL DEFAULT 0');
  const { change, any, one, all, number } = statements(db);
  const times = one<{ times: string; chosen: number }>('SELECT times, chosen FROM hunt_times WHERE ally = ?');
  const setTimes = change('INSERT OR REPLACE INTO hunt_times (ally, times, chosen) VALUES (?, ?, ?)');
  const begin = change('INSERT INTO hunts (ally, start, end, hunt) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING');
  const keep = change('UPDATE hunts SET hunt = ? WHERE ally = ? AND start = ?');
  const select = (where: string) => {
    const rows = all<Row>(`SELECT ally, start, end, hunt FROM hunts WHERE ${where}`);
    return (...values: number[]) => rows(...values).map((row) => ({ ...row, hunt: JSON.parse(row.hunt) as Hunt }));
  };
  const open = select('ally = ? AND over = 0 AND end > ?');
  const last = select('ally = ? AND over = 1 ORDER BY start DESC LIMIT 1');
  return {
    slots(ally) {
      const row = times(ally);
      if (!row) return { slots: NOON_AND_EVENING, set: false, chosen: 0 };
      return { slots: JSON.parse(row.times) as number[], set: true, chosen: row.chosen };
    },
    setSlots: (ally, slots) => setTimes(ally, JSON.stringify(slots), Date.now()),
    begin: (ally, start, end, hunt) => begin(ally, start, end, JSON.stringify(hunt)),
    keep: (ally, { start, hunt }) => keep(JSON.stringify(hunt), ally, start),
    begun: number('SELECT count(*) FROM hunts WHERE ally = ? AND start >= ? AND start < ?'),
    finish: change('UPDATE hunts SET over = 1 WHERE ally = ? AND start = ?'),
    running: (ally) => open(ally, moment())[0] ?? null,
    last: (ally) => last(ally)[0] ?? null,
    due: select('over = 0 AND end <= ?'),
    forget: change('DELETE FROM hunts WHERE over = 1 AND end < ?'),
    toldNone: any(
      "SELECT 1 FROM chat_lines WHERE ally = ? AND time > ? AND sys IN ('hunt.sys.none', 'hunt.sys.hours') LIMIT 1",
    ),
  };
}
