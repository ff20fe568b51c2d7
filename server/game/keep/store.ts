import { gunzipSync, gzipSync } from 'node:zlib';
import { DAY_MS } from '../../../src/core/spans';
import type { KeepId } from '../../../src/core/tables/keep';
import type { FieldBattleInput } from '../../../src/core/types/battle';
import { readRow, type TapeRow, writeRow } from '../../../src/net/keeptape';
import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';
import { newWar } from './garrison';
import type { Called, War, Wave } from './war';

/** What is kept of the War of Dominion: how it stands, its battles, and the record of each war. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS keep_state (
    id INTEGER PRIMARY KEY CHECK (id = 1),
    war TEXT NOT NULL
  );
  /* Up to when the war has been lived through. */
  CREATE TABLE IF NOT EXISTS keep_clock (
    id INTEGER PRIMARY KEY CHECK (id = 1),
    at INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS keep_waves (
    id INTEGER PRIMARY KEY,
    keep INTEGER NOT NULL,
    zone INTEGER NOT NULL,
    entry INTEGER NOT NULL,
    at INTEGER NOT NULL,
    end INTEGER NOT NULL,
    /* Its sides, as JSON, and all that it takes to fight it again, packed. */
    a TEXT NOT NULL,
    b TEXT NOT NULL,
    input BLOB NOT NULL,
    /* Of its attackers; null while it goes on. */
    won INTEGER,
    /* Two rivals met before the zone. */
    clash INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX IF NOT EXISTS old_keep_waves ON keep_waves (at);
  CREATE TABLE IF NOT EXISTS keep_fighters (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    wave INTEGER NOT NULL REFERENCES keep_waves ON DELETE CASCADE,
    s INTEGER NOT NULL,
    /* Places of his heroes in their side, as JSON. */
    places TEXT NOT NULL,
    PRIMARY KEY (account, wave)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS fighters_of ON keep_fighters (wave);
  CREATE TABLE IF NOT EXISTS keep_wars (
    week TEXT PRIMARY KEY,
    start INTEGER NOT NULL,
    end INTEGER NOT NULL,
    last INTEGER NOT NULL,
    /* Alliances that had to do with it, the owners after it, and which keeps were taken, as JSON. */
    als TEXT NOT NULL,
    owners TEXT,
    took TEXT
  );
  CREATE TABLE IF NOT EXISTS keep_tape (
    id INTEGER PRIMARY KEY,
    week TEXT NOT NULL REFERENCES keep_wars ON DELETE CASCADE,
    keep INTEGER NOT NULL,
    time INTEGER NOT NULL,
    row TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS tape_of ON keep_tape (week, keep);
`;
const KEPT_MS = 28 * DAY_MS;

interface Side extends Called {
  readonly ally: number;
}
interface StoredWave {
  readonly id: number;
  readonly keep: KeepId;
  readonly zone: number;
  readonly entry: number;
  readonly at: number;
  readonly end: number;
  readonly won: 0 | 1 | null;
  readonly clash: 0 | 1;
  readonly a: Side;
  readonly b: Side;
}
export interface StoredWar {
  readonly week: string;
  readonly start: number;
  readonly end: number;
  readonly last: number;
  readonly als: Readonly<Record<number, Called>>;
  readonly owners: readonly [number, number] | null;
  readonly took: readonly [boolean, boolean] | null;
}

export interface KeepStore {
  load(): { readonly war: War; readonly at: number };
  save(war: War): void;
  clock(at: number): void;
  fought(war: War, wave: Wave, input: FieldBattleInput): void;
  /** `null`: it was broken off, and nobody has won. */
  over(wave: number, won: boolean | null, now: number): void;
  wave(id: number): (StoredWave & { readonly input: FieldBattleInput }) | null;
  fighters(wave: number): { readonly id: number; readonly name: string; readonly s: 0 | 1; readonly i: number[] }[];
  /** A lord's battles since then, the newest first. */
  wavesOf(account: number, since: number): (StoredWave & { readonly s: 0 | 1 })[];
  tape(war: War, now: number, keep: KeepId, rows: readonly TapeRow[]): void;
  /** What a war has come to. */
  finish(war: War, now: number): void;
  wars(): StoredWar[];
  rows(week: string, keep: KeepId): (readonly [time: number, row: TapeRow])[];
  dropOld(now: number): void;
}

type Json<T, K extends keyof T> = Omit<T, K> & { readonly [P in K]: string };
type RawWave = Json<StoredWave, 'a' | 'b'>;

const waveOf = <T extends RawWave>(row: T) => ({
  ...row,
  a: JSON.parse(row.a) as Side,
  b: JSON.parse(row.b) as Side,
});

/** Battles, and who fought in them. */
function openWaves(db: Database): Pick<KeepStore, 'fought' | 'over' | 'wave' | 'fighters' | 'wavesOf'> {
  const { change, one, all } = statements(db);
  const add = change(
    'INSERT INTO keep_waves (id, keep, zone, entry, at, end, a, b, input, clash) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)',
  );
  // Heroes of a lord who has just left the game may still stand there.
  const addFighter = change(
    'INSERT INTO keep_fighters (account, wave, s, places) SELECT id, ?2, ?3, ?4 FROM accounts WHERE id = ?1',
  );
  const end = change('UPDATE keep_waves SET won = ?, end = min(end, ?) WHERE id = ?');
  const about = 'id, keep, zone, entry, at, end, a, b, won, clash';
  const find = one<RawWave & { input: Uint8Array }>(`SELECT ${about}, input FROM keep_waves WHERE id = ?`);
  const fighters = all<{ id: number; name: string; s: 0 | 1; places: string }>(
    'SELECT accounts.id, name, s, places FROM keep_fighters JOIN accounts ON accounts.id = account WHERE wave = ?',
  );
  const ownWaves = all<RawWave & { s: 0 | 1 }>(
    `SELECT ${about}, s FROM keep_fighters JOIN keep_waves ON id = wave WHERE account = ? AND at >= ? ORDER BY at DESC`,
  );
  return {
    fought(war, { id, kind, keep, zone, entry, at, end: over, ally, foe, refs }, input) {
      const side = (of: number, { name = '', tag = '' }: FieldBattleInput['a']): string =>
        JSON.stringify({ ally: of, name, tag });
      const packed = gzipSync(JSON.stringify(input), { level: 1 });
      add(id, keep, zone, entry, at, over, side(ally, input.a), side(foe, input.b), packed, Number(kind === 'clash'));
      const lords = new Map([...war.squads, ...war.posts].map((band) => [band.id, band.lord]));
      refs.forEach((fought, s) => {
        const places = new Map<number, number[]>();
        fought.forEach(([band], i) => {
          const account = lords.get(band);
          if (account !== undefined) places.set(account, [...(places.get(account) ?? []), i]);
        });
        for (const [account, list] of places) addFighter(account, id, s, JSON.stringify(list));
      });
    },
    over: (wave, won, now) => end(won === null ? null : Number(won), now, wave),
    wave(id) {
      const row = find(id);
      return row ? { ...waveOf(row), input: JSON.parse(gunzipSync(row.input).toString()) as FieldBattleInput } : null;
    },
    fighters: (wave) => fighters(wave).map(({ places, ...lord }) => ({ ...lord, i: JSON.parse(places) as number[] })),
    wavesOf: (account, since) => ownWaves(account, since).map(waveOf),
  };
}

/** Past wars, and the record of each. */
function openWars(db: Database): Pick<KeepStore, 'tape' | 'finish' | 'wars' | 'rows'> {
  const { change, all } = statements(db);
  const put = change(
    `INSERT INTO keep_wars (week, start, end, last, als) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO UPDATE
     SET start = excluded.start, end = excluded.end, last = excluded.last, als = excluded.als`,
  );
  const end = change('UPDATE keep_wars SET owners = ?, took = ? WHERE week = ?');
  const wars = all<Json<StoredWar, 'als' | 'owners' | 'took'>>('SELECT * FROM keep_wars ORDER BY start DESC');
  const addRow = change('INSERT INTO keep_tape (week, keep, time, row) VALUES (?, ?, ?, ?)');
  const rows = all<{ time: number; row: string }>(
    'SELECT time, row FROM keep_tape WHERE week = ? AND keep = ? ORDER BY id',
  );
  const note = ({ week, from, to, names }: War, now: number): void => {
    put(week, from, to, now, JSON.stringify(names));
  };
  return {
    tape(war, now, keep, list) {
      if (!list.length) return;
      note(war, now);
      for (const row of list) addRow(war.week, keep, now, JSON.stringify(writeRow(row)));
    },
    finish(war, now) {
      note(war, now);
      if (war.last) end(JSON.stringify(war.last.owners), JSON.stringify(war.last.took), war.week);
    },
    wars: () =>
      wars().map(({ als, owners, took, ...war }) => ({
        ...war,
        als: JSON.parse(als) as StoredWar['als'],
        owners: JSON.parse(owners ?? 'null') as StoredWar['owners'],
        took: JSON.parse(took ?? 'null') as StoredWar['took'],
      })),
    rows: (week, keep) =>
      rows(week, keep).flatMap(({ time, row }) => {
        const known = readRow(JSON.parse(row), keep);
        return known ? [[time, known] as const] : [];
      }),
  };
}

export function openKeepStore(db: Database): KeepStore {
  db.exec(SCHEMA);
  addColumn(db, 'keep_waves', 'clash INTEGER NOT NULL DEFAULT 0');
  const { change, one, number } = statements(db);
  const state = one<{ war: string }>('SELECT war FROM keep_state');
  const save = change('INSERT OR REPLACE INTO keep_state (id, war) VALUES (1, ?)');
  const clock = number('SELECT at FROM keep_clock');
  const dropWaves = change('DELETE FROM keep_waves WHERE at < ?');
  const dropWars = change('DELETE FROM keep_wars WHERE start < ?');
  return {
    ...openWaves(db),
    ...openWars(db),
    load() {
      const row = state();
      return { war: row ? (JSON.parse(row.war) as War) : newWar(), at: clock() };
    },
    save: (war) => save(JSON.stringify(war)),
    clock: change('INSERT OR REPLACE INTO keep_clock (id, at) VALUES (1, ?)'),
    dropOld(now) {
      dropWaves(now - KEPT_MS);
      dropWars(now - KEPT_MS);
    },
  };
}
