/*
 * Keeps one row per arena lord and a log of what honour he gains or spends; a lord without a row
 * reads as a newcomer. A write loads the current lord, lays the changed fields over him and stores
 * all columns again. Honour goes through honour() alone, since the type of change() leaves it out,
 * so balance and log stay in step. Nothing is reset at midnight: the day's counts lapse when they
 * are read on another day.
 */
import { dayKey, dayTime } from '../../../src/core/calendar';
import { ARENA_TICKETS, START_RATING } from '../../../src/game/online/pvp';
import type { Database } from '../../database';
import { dropColumn, statements } from '../../statements';
import { moment } from '../moment';

/** What the server keeps of each lord who fights in the New Realm: rating, honour, tickets, what honour has bought. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS pvp_lords (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    rating INTEGER NOT NULL,
    honor INTEGER NOT NULL,
    /* Fights and bought tickets of that day. */
    day TEXT NOT NULL,
    used INTEGER NOT NULL,
    bought INTEGER NOT NULL,
    drum INTEGER NOT NULL,
    banner INTEGER NOT NULL,
    /* Colours owned, and heroes who have fought this week, as JSON. */
    banners TEXT NOT NULL,
    team TEXT NOT NULL,
    /* When others to fight were last sought for him. */
    foesAt INTEGER NOT NULL,
    w INTEGER NOT NULL,
    l INTEGER NOT NULL,
    best INTEGER NOT NULL,
    lastLg INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS honor_log (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    change INTEGER NOT NULL,
    time INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS honor_log_of ON honor_log (account, time);
`;

export interface PvpLord {
  readonly account: number;
  readonly rating: number;
  readonly honor: number;
  readonly day: string;
  readonly used: number;
  readonly bought: number;
  /**
   * Anything but 0 strengthens his heroes in the next field battle to which they come; the start
   * of that battle sets it back to 0.
   */
  readonly drum: number;
  readonly banner: number;
  readonly banners: string;
  readonly team: string;
  readonly foesAt: number;
  readonly w: number;
  readonly l: number;
  readonly best: number;
  /**
   * Index of the league in which he ended the last paid week, -1 if he didn't fight in it.
   */
  readonly lastLg: number;
}

const NEWCOMER = {
  rating: START_RATING,
  honor: 0,
  day: '',
  used: 0,
  bought: 0,
  drum: 0,
  banner: 0,
  banners: '[]',
  team: '[]',
  foesAt: 0,
  w: 0,
  l: 0,
  best: START_RATING,
  lastLg: -1,
} as const;
/**
 * These names give both the columns of the upsert and the order of its values, so a field added to
 * NEWCOMER needs a column in the table.
 */
const COLUMNS = Object.keys(NEWCOMER) as (keyof typeof NEWCOMER)[];

export interface PvpLords {
  get(account: number): PvpLord;
  all(): PvpLord[];
  change(account: number, to: Partial<Omit<PvpLord, 'account' | 'honor'>>): void;
  /** Gives honour, or takes it. */
  honour(account: number, kind: string, n: number): void;
  /** The honour of that kind that he has had today. */
  honourToday(account: number, kind: string): number;
}

/** The day's fights and purchases; yesterday's count no more. */
export function today({ day, used, bought }: PvpLord, now: number): { day: string; used: number; bought: number } {
  const key = dayKey(now);
  // Whoever stores a new count must store this day with it: beside an older day it would be read
  // as 0 again.
  return day === key ? { day, used, bought } : { day: key, used: 0, bought: 0 };
}

export function ticketsOf(lord: PvpLord, now: number): number {
  const { used, bought } = today(lord, now);
  return Math.max(0, ARENA_TICKETS + bought - used);
}

export function openPvpLords(db: Database): PvpLords {
  db.exec(SCHEMA);
  // CREATE TABLE IF NOT EXISTS leaves an existing table as it is, so the column has to be taken
  // out by itself.
  dropColumn(db, 'pvp_lords', 'hill');
  const { change, one, all, number } = statements(db);
  const honourSince = number('SELECT sum(change) FROM honor_log WHERE account = ? AND kind = ? AND time >= ?');
  const find = one<PvpLord>('SELECT * FROM pvp_lords WHERE account = ?');
  const put = change(
    `INSERT INTO pvp_lords (account, ${COLUMNS.join(', ')}) VALUES (?${', ?'.repeat(COLUMNS.length)})
     ON CONFLICT DO UPDATE SET ${COLUMNS.map((name) => `${name} = excluded.${name}`).join(', ')}`,
  );
  const note = change('INSERT INTO honor_log (account, kind, change, time) VALUES (?, ?, ?, ?)');
  // Reading doesn't store the newcomer, so all() lacks him until something of his is changed.
  const get = (account: number): PvpLord => find(account) ?? { account, ...NEWCOMER };
  function keep(lord: PvpLord): void {
    put(lord.account, ...COLUMNS.map((name) => lord[name]));
  }
  return {
    get,
    all: all('SELECT * FROM pvp_lords'),
    // The lord is read anew, so fields that aren't in `to` keep what is stored now, not what a
    // caller has read earlier.
    change: (account, to) => keep({ ...get(account), ...to }),
    honour(account, kind, n) {
      // A change of 0 neither creates a row nor fills the log.
      if (!n) return;
      const lord = get(account);
      keep({ ...lord, honor: lord.honor + n });
      note(account, kind, n, moment());
    },
    honourToday: (account, kind) => honourSince(account, kind, dayTime(dayKey(moment()), 0)),
  };
}
