import type { Database } from '../../database';
import { statements } from '../../statements';
import type { StoredTrip } from './trips';

/** The Black Raid Nights, and how each city has stood in them. */

const SCHEMA = `
  /* One city in one night, and what its lord has done for others. */
  CREATE TABLE IF NOT EXISTS night_cities (
    night TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    /* Its measure, from which the waves are made. */
    hp INTEGER NOT NULL,
    atk INTEGER NOT NULL,
    level INTEGER NOT NULL,
    wave INTEGER NOT NULL DEFAULT 0,
    fell INTEGER NOT NULL DEFAULT 0,
    held INTEGER NOT NULL DEFAULT 0,
    pts INTEGER NOT NULL DEFAULT 0,
    help INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (night, account)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS nights (
    night TEXT PRIMARY KEY,
    start INTEGER NOT NULL,
    /* What has been told: the notice, the start, the last wave, the end. */
    told INTEGER NOT NULL DEFAULT 0
  );
  /* A wave that a city is fighting: the order that it has yet to answer, and the parties that stand by it, as JSON. */
  CREATE TABLE IF NOT EXISTS night_waves (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    night TEXT NOT NULL,
    wave INTEGER NOT NULL,
    n INTEGER NOT NULL,
    guests TEXT NOT NULL
  );
`;
/** What has been told of a night. */
export const TOLD = { soon: 1, start: 2, last: 4, end: 8 } as const;

export interface NightCity {
  readonly night: string;
  readonly account: number;
  readonly ally: number;
  readonly hp: number;
  readonly atk: number;
  readonly level: number;
  readonly wave: number;
  readonly fell: number;
  readonly held: number;
  readonly pts: number;
  readonly help: number;
}
export interface Night {
  readonly night: string;
  readonly start: number;
  readonly told: number;
}

export interface NightWave {
  readonly wave: number;
  /** Number of the order. */
  readonly n: number;
  readonly guests: readonly StoredTrip[];
}

export interface NightStore {
  alliances(): number[];
  /** Those that have read since then that a night is near. */
  called(since: number): number[];
  begin(night: string, start: number): void;
  last(): Night | undefined;
  /** The last that is over; not one that came for nobody because no server ran. */
  finished(): Night | undefined;
  tell(night: string, what: number): void;
  enter(city: Pick<NightCity, 'night' | 'account' | 'ally' | 'hp' | 'atk' | 'level'>): void;
  /** Those who have done most come first. */
  cities(night: string, ally?: number): NightCity[];
  /** The wave that a city is fighting; the order's answer ends it. */
  wave(city: NightCity): NightWave | undefined;
  beginWave(city: NightCity, wave: NightWave): void;
  endWave(account: number): void;
  /** Cities that were fighting one when the server stopped. */
  fighting(): NightCity[];
  /** It has gone by without a battle. */
  missed(city: NightCity, wave: number): void;
  /** False when the wave has been counted before. */
  fought(city: NightCity, wave: number, held: boolean, points: number): boolean;
  /** Whoever has no city there may still stand by others. */
  helped(city: NightCity, account: number, points: number): void;
  forget(before: string): void;
}

export function openNightStore(db: Database): NightStore {
  db.exec(SCHEMA);
  const { change, one, all, numbers } = statements(db);
  const cities = all<NightCity>('SELECT * FROM night_cities WHERE night = ? ORDER BY pts + help DESC, account');
  const fought = change(
    'UPDATE night_cities SET wave = ?, fell = ?, held = held + ?, pts = pts + ? WHERE night = ? AND account = ? AND wave < ?',
  );
  const helped = change(
    `INSERT INTO night_cities (night, account, ally, hp, atk, level, help) VALUES (?, ?, ?, 0, 0, 0, ?)
     ON CONFLICT DO UPDATE SET help = help + excluded.help`,
  );
  const missed = change('UPDATE night_cities SET wave = ? WHERE night = ? AND account = ? AND wave < ?');
  const wave = one<Omit<NightWave, 'guests'> & { guests: string }>(
    'SELECT wave, n, guests FROM night_waves WHERE account = ? AND night = ?',
  );
  const beginWave = change('REPLACE INTO night_waves (account, night, wave, n, guests) VALUES (?, ?, ?, ?, ?)');
  return {
    alliances: numbers('SELECT id FROM alliances ORDER BY id'),
    called: numbers("SELECT DISTINCT ally FROM chat_lines WHERE sys = 'rnight.sys.soon' AND time >= ?"),
    begin: change('INSERT INTO nights (night, start) VALUES (?, ?) ON CONFLICT DO NOTHING'),
    last: one<Night>('SELECT * FROM nights ORDER BY start DESC LIMIT 1'),
    finished: one<Night>(
      `SELECT * FROM nights WHERE told & ${TOLD.start} AND told & ${TOLD.end} ORDER BY start DESC LIMIT 1`,
    ),
    tell: change('UPDATE nights SET told = told | ?2 WHERE night = ?1'),
    enter: change(
      `INSERT INTO night_cities (night, account, ally, hp, atk, level)
       VALUES (@night, @account, @ally, @hp, @atk, @level) ON CONFLICT DO NOTHING`,
    ),
    cities: (night, ally) => cities(night).filter((city) => ally === undefined || city.ally === ally),
    wave({ account, night }) {
      const row = wave(account, night);
      return row && { ...row, guests: JSON.parse(row.guests) as StoredTrip[] };
    },
    beginWave: ({ account, night }, { wave: number, n, guests }) =>
      beginWave(account, night, number, n, JSON.stringify(guests)),
    endWave: change('DELETE FROM night_waves WHERE account = ?'),
    fighting: all('SELECT c.* FROM night_cities c JOIN night_waves w ON w.account = c.account AND w.night = c.night'),
    missed: ({ night, account }, number) => missed(number, night, account, number),
    fought: ({ night, account }, wave, held, points) =>
      fought(wave, held ? 0 : wave, held ? 1 : 0, points, night, account, wave),
    helped: ({ night, ally }, account, points) => helped(night, account, ally, points),
    forget: change('DELETE FROM night_cities WHERE night < ?'),
  };
}
