/*
 * Keeps two SQLite tables: fights that were fought, and for each lord the list of foes he has been
 * offered. Opening it creates the tables, sets up the removal of old fights and readies the
 * statements that the returned functions run. A fight's input and a foe list go in as JSON text;
 * foe lists are parsed again on reading, fights come back as plain rows. The right of revenge ties
 * the queries together: it is stored with the fight, puts it first in its defender's choice, and
 * is set to 0 once used.
 */
import { DAY_MS } from '../../../src/core/spans';
import type { FieldBattleInput, Fighter } from '../../../src/core/types/battle';
import type { PvpTactic } from '../../../src/game/online/pvp';
import type { ArenaFoe } from '../../../src/net/records/pvp';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { sweep } from '../sweeps';

/** Fights of the arena as the server keeps them, and whom each lord can meet next. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS arena_fights (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    att INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    /* Null for a Shadow Lord. */
    def INTEGER REFERENCES accounts ON DELETE CASCADE,
    attName TEXT NOT NULL,
    defName TEXT NOT NULL,
    won INTEGER NOT NULL,
    /* What it changed in the attacker's rating. */
    d INTEGER NOT NULL,
    rev INTEGER NOT NULL,
    time INTEGER NOT NULL,
    /* Until when the defender may take revenge; 0 when he may not. */
    right INTEGER NOT NULL,
    input TEXT NOT NULL
  );
  /* Whom each lord can meet now, as JSON. */
  CREATE TABLE IF NOT EXISTS arena_foes (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    foes TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS arena_of_att ON arena_fights (att);
  CREATE INDEX IF NOT EXISTS arena_of_def ON arena_fights (def);
`;
const KEPT_MS = 14 * DAY_MS;
/**
 * Open revenges take these places first, so newer fights can't push them out. With 25 fights and
 * one open revenge among the oldest, a lord gets that one and the 19 newest, then sorted by id,
 * newest first.
 */
const SHOWN = 20;

/** Somebody to fight, with the team that he will be met with. */
export interface Foe extends Omit<ArenaFoe, 'lg'> {
  readonly f: readonly Fighter[];
  readonly tac: PvpTactic;
}

export interface Fight {
  readonly id: number;
  readonly att: number;
  /**
   * A null equals no account in SQL, so such a fight is listed for its attacker alone and never
   * counts in `hadRight`.
   */
  readonly def: number | null;
  readonly attName: string;
  readonly defName: string;
  readonly won: number;
  readonly d: number;
  readonly rev: number;
  readonly time: number;
  /**
   * Running out doesn't clear it: `hadRight` still counts any value above 0, while `of` compares
   * it with the time given.
   */
  readonly right: number;
  /**
   * Still JSON text here; whoever reads a fight has to parse it.
   */
  readonly input: string;
}

export interface Fights {
  get(id: unknown): Fight | undefined;
  add(fight: Omit<Fight, 'id' | 'input'> & { readonly input: FieldBattleInput }): number;
  /** A lord's last ones, on either side, and before all others those for which he may still take revenge. */
  of(account: number, now: number): Fight[];
  /** Revenge for it has been taken. */
  useRight(id: number): void;
  /** Either of two lords has had a right of revenge on the other since then, used or not. */
  hadRight(one: number, other: number, since: number): boolean;
  foesOf(account: number): Foe[];
  setFoes(account: number, foes: readonly Foe[]): void;
}

export function openFights(db: Database): Fights {
  // The tables have to exist before the statements that name them.
  db.exec(SCHEMA);
  const { change, any, insert, one, all } = statements(db);
  sweep(db, 'DELETE FROM arena_fights WHERE time < ?', () => Date.now() - KEPT_MS);
  const find = one<Fight>('SELECT * FROM arena_fights WHERE id = ?');
  const add = insert(
    `INSERT INTO arena_fights (att, def, attName, defName, won, d, rev, time, right, input)
     VALUES (@att, @def, @attName, @defName, @won, @d, @rev, @time, @right, @input)`,
  );
  const foes = one<{ foes: string }>('SELECT foes FROM arena_foes WHERE account = ?');
  const setFoes = change('INSERT OR REPLACE INTO arena_foes (account, foes) VALUES (?, ?)');
  return {
    // Ids may be anything: 1.5 or '7' gives undefined without a query.
    get: (id) => (Number.isSafeInteger(id) ? find(id) : undefined),
    add: (fight) => add({ ...fight, input: JSON.stringify(fight.input) }),
    of: all(
      `SELECT * FROM (SELECT * FROM arena_fights WHERE att = ?1 OR def = ?1
       ORDER BY def = ?1 AND right > ?2 DESC, id DESC LIMIT ${SHOWN}) ORDER BY id DESC`,
    ),
    useRight: change('UPDATE arena_fights SET right = 0 WHERE id = ?'),
    hadRight: any(
      `SELECT 1 FROM arena_fights WHERE (att = ?1 AND def = ?2 OR att = ?2 AND def = ?1) AND time > ?3
       AND (right > 0 OR rev = 1)`,
    ),
    // A lord without a row has an empty list.
    foesOf: (account) => JSON.parse(foes(account)?.foes ?? '[]') as Foe[],
    setFoes: (account, list) => setFoes(account, JSON.stringify(list)),
  };
}
