import type { Database } from '../../database';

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

export interface NightStore {
  alliances(): number[];
  begin(night: string, start: number): void;
  last(): Night | undefined;
  finished(): Night | undefined;
  tell(night: string, what: number): void;
  enter(city: Pick<NightCity, 'night' | 'account' | 'ally' | 'hp' | 'atk' | 'level'>): void;
  /** Those who have done most come first. */
  cities(night: string, ally?: number): NightCity[];
  /** False when the wave has been counted before. */
  fought(city: NightCity, wave: number, held: boolean, points: number): boolean;
  /** Whoever has no city there may still stand by others. */
  helped(city: NightCity, account: number, points: number): void;
  forget(before: string): void;
}

export function openNightStore(db: Database): NightStore {
  db.exec(SCHEMA);
  const alliances = db.prepare('SELECT id FROM alliances ORDER BY id');
  const begin = db.prepare('INSERT INTO nights (night, start) VALUES (?, ?) ON CONFLICT DO NOTHING');
  const last = db.prepare('SELECT * FROM nights ORDER BY start DESC LIMIT 1');
  const finished = db.prepare(`SELECT * FROM nights WHERE told >= ${TOLD.end} ORDER BY start DESC LIMIT 1`);
  const tell = db.prepare('UPDATE nights SET told = told | ? WHERE night = ?');
  const enter = db.prepare(
    'INSERT INTO night_cities (night, account, ally, hp, atk, level) VALUES (?, ?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const cities = db.prepare('SELECT * FROM night_cities WHERE night = ? ORDER BY pts + help DESC, account');
  const fought = db.prepare(
    'UPDATE night_cities SET wave = ?, fell = ?, held = held + ?, pts = pts + ? WHERE night = ? AND account = ? AND wave < ?',
  );
  const helped = db.prepare(
    `INSERT INTO night_cities (night, account, ally, hp, atk, level, help) VALUES (?, ?, ?, 0, 0, 0, ?)
     ON CONFLICT DO UPDATE SET help = help + excluded.help`,
  );
  const forget = db.prepare('DELETE FROM night_cities WHERE night < ?');
  return {
    alliances: () => (alliances.all() as { id: number }[]).map(({ id }) => id),
    begin: (night, start) => void begin.run(night, start),
    last: () => last.get() as Night | undefined,
    finished: () => finished.get() as Night | undefined,
    tell: (night, what) => void tell.run(what, night),
    enter: ({ night, account, ally, hp, atk, level }) => void enter.run(night, account, ally, hp, atk, level),
    cities: (night, ally) =>
      (cities.all(night) as NightCity[]).filter((city) => ally === undefined || city.ally === ally),
    fought: ({ night, account }, wave, held, points) =>
      fought.run(wave, held ? 0 : wave, held ? 1 : 0, points, night, account, wave).changes > 0,
    helped: ({ night, ally }, account, points) => void helped.run(night, account, ally, points),
    forget: (before) => void forget.run(before),
  };
}
