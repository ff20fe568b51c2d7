import type { Database } from '../../database';
import { addColumn, statements } from '../../statements';

/** All sieges of the last days, those that are being fought too. */

/** The orders of a siege of which no page has told anything yet. */
export const NOTHING_HELD = '[]';

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS court_sieges (
    /* Number of the find that led to it; below 0 for a declared one. */
    id INTEGER PRIMARY KEY,
    /* 0 for bandits, and for a lord who has left the game. */
    att INTEGER NOT NULL,
    def INTEGER NOT NULL,
    attName TEXT NOT NULL,
    defName TEXT NOT NULL,
    start INTEGER NOT NULL,
    /* Version of the simulation. */
    sim INTEGER NOT NULL,
    /* What it began with, and what was ordered in it, as JSON. */
    su TEXT NOT NULL,
    evs TEXT NOT NULL DEFAULT '${NOTHING_HELD}',
    /* Gold that lay open in the stone, what the siege can bring of it at most, and the price of a bounty flag. */
    open INTEGER NOT NULL,
    most INTEGER NOT NULL,
    flagCost INTEGER NOT NULL,
    /* A declared siege; one that gives no right to revenge any more: it was answered, or is an answer itself. */
    declared INTEGER NOT NULL DEFAULT 0,
    avenged INTEGER NOT NULL DEFAULT 0,
    stars INTEGER NOT NULL DEFAULT 0,
    gold INTEGER NOT NULL DEFAULT 0,
    attD INTEGER NOT NULL DEFAULT 0,
    defD INTEGER NOT NULL DEFAULT 0,
    /* How a declared siege will end, as JSON, and when. Of any other: until when it can be told after a stop of the server. */
    verdict TEXT,
    over INTEGER NOT NULL DEFAULT 0,
    /* What the attacker was answered, as JSON; null while he fights. */
    answer TEXT
  );
  CREATE INDEX IF NOT EXISTS open_sieges ON court_sieges (start) WHERE answer IS NULL;
  CREATE INDEX IF NOT EXISTS sieges_by ON court_sieges (att);
  CREATE INDEX IF NOT EXISTS sieges_of ON court_sieges (def);
`;
const SHOWN = 20;

export interface StoredSiege {
  readonly id: number;
  readonly att: number;
  readonly def: number;
  readonly attName: string;
  readonly defName: string;
  readonly start: number;
  readonly sim: number;
  readonly su: string;
  readonly evs: string;
  readonly open: number;
  readonly most: number;
  readonly flagCost: number;
  readonly declared: number;
  readonly avenged: number;
  readonly stars: number;
  readonly gold: number;
  readonly attD: number;
  readonly defD: number;
  readonly verdict: string | null;
  /** When a declared one ends, or until when another one can be told after a stop of the server; 0 for what none has met. */
  readonly over: number;
  readonly answer: string | null;
}

type Begun = Pick<
  StoredSiege,
  'id' | 'att' | 'def' | 'attName' | 'defName' | 'start' | 'sim' | 'su' | 'open' | 'most' | 'flagCost'
>;
type Declared = Omit<Begun, 'id' | 'att' | 'flagCost'> & {
  readonly evs: string;
  readonly verdict: string;
  /** When it ends. */
  readonly over: number;
};
type Closed = Pick<StoredSiege, 'su' | 'evs' | 'stars' | 'gold' | 'attD' | 'defD'> & { readonly answer: string };

export interface SiegeStore {
  add(siege: Begun): void;
  /** Its number. */
  declare(siege: Declared): number;
  find(id: unknown): StoredSiege | undefined;
  /** Writes down what has been ordered so far. */
  hold(id: number, su: string, evs: string): void;
  close(id: number, siege: Closed): void;
  avenge(id: number): void;
  drop(id: number): void;
  /** He is in one that began since then. */
  attacking(account: number, since: number): boolean;
  besieged(account: number): boolean;
  /** A siege that began since then has cost his stone gold, or still may. */
  robbed(account: number, since: number): boolean;
  /** When one lord set out against another last, 0 for never. */
  met(account: number, foe: number): number;
  bandits(account: number, since: number): number;
  /** The last siege that a lord may still take revenge for, 0 for none; also where the two have avenged one since `day`. */
  wrong(by: number, account: number, since: number, day: number): number;
  lastDeclared(account: number): number;
  last(account: number): StoredSiege[];
  /** Those that lords are fighting, and no stop of the server has met. */
  running(): number[];
  /** Until then its lord may tell how it ended. */
  spare(until: number, id: number): void;
  /** Declared ones that have ended, and others that nobody has brought to an end. */
  over(now: number): StoredSiege[];
  late(before: number): StoredSiege[];
  forget(before: number): void;
}

export function openSiegeStore(db: Database): SiegeStore {
  db.exec(SCHEMA);
  // Stores of an earlier version know only what a siege can bring.
  addColumn(db, 'court_sieges', 'open INTEGER NOT NULL DEFAULT 0', '2 * most');
  const { change, any, one, all, number, numbers } = statements(db);
  // Below all that there have ever been, also when those are forgotten: lords are told of each number once.
  const nextDeclared = number('SELECT min(-?, coalesce(min(id), 0)) - 1 FROM court_sieges');
  const declare = change(
    `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, evs, open, most, flagCost, declared, verdict, over)
     VALUES (@id, 0, @def, @attName, @defName, @start, @sim, @su, @evs, @open, @most, 0, 1, @verdict, @over)`,
  );
  const close = change(
    `UPDATE court_sieges SET su = @su, evs = @evs, stars = @stars, gold = @gold, attD = @attD, defD = @defD,
     answer = @answer WHERE id = @id`,
  );
  const select = (where: string) => `SELECT * FROM court_sieges WHERE ${where}`;
  const find = one<StoredSiege>(select('id = ?'));
  return {
    add: change(
      `INSERT INTO court_sieges (id, att, def, attName, defName, start, sim, su, open, most, flagCost)
       VALUES (@id, @att, @def, @attName, @defName, @start, @sim, @su, @open, @most, @flagCost)`,
    ),
    declare(siege) {
      const id = nextDeclared(Date.now());
      declare({ ...siege, id });
      return id;
    },
    find: (id) => (Number.isSafeInteger(id) ? find(id) : undefined),
    hold: change('UPDATE court_sieges SET su = ?2, evs = ?3 WHERE id = ?1 AND answer IS NULL'),
    close: (id, siege) => close({ ...siege, id }),
    avenge: change('UPDATE court_sieges SET avenged = 1 WHERE id = ?'),
    drop: change('DELETE FROM court_sieges WHERE id = ?'),
    attacking: any('SELECT 1 FROM court_sieges WHERE att = ? AND start > ? AND answer IS NULL'),
    besieged: any('SELECT 1 FROM court_sieges WHERE def = ? AND answer IS NULL'),
    robbed: any('SELECT 1 FROM court_sieges WHERE def = ? AND start > ? AND (gold > 0 OR answer IS NULL)'),
    met: number('SELECT max(start) FROM court_sieges WHERE att = ? AND def = ?'),
    bandits: number('SELECT count(*) FROM court_sieges WHERE att = ? AND def = 0 AND start >= ?'),
    wrong: number(
      `SELECT id FROM court_sieges WHERE att = ?1 AND def = ?2 AND start > ?3 AND (stars > 0 OR gold > 0) AND avenged = 0
       AND declared = 0 AND NOT EXISTS (SELECT 1 FROM court_sieges
         WHERE (att = ?1 AND def = ?2 OR att = ?2 AND def = ?1) AND start >= ?4 AND avenged = 1)
       ORDER BY id DESC LIMIT 1`,
    ),
    lastDeclared: number('SELECT max(start) FROM court_sieges WHERE def = ? AND declared = 1'),
    last: all<StoredSiege>(select(`(att = ?1 OR def = ?1) AND answer IS NOT NULL ORDER BY start DESC LIMIT ${SHOWN}`)),
    running: numbers('SELECT id FROM court_sieges WHERE answer IS NULL AND declared = 0 AND over = 0'),
    spare: change('UPDATE court_sieges SET over = ? WHERE id = ?'),
    over: all<StoredSiege>(select('answer IS NULL AND declared = 1 AND over <= ?')),
    late: all<StoredSiege>(select('answer IS NULL AND declared = 0 AND start < ?')),
    forget: change('DELETE FROM court_sieges WHERE answer IS NOT NULL AND start < ?'),
  };
}
