/*
 * Keeps the caravans on the road in the database, and the days on which one has come between two
 * lords. Opening creates the tables, moves an older caravans table over if there is one, and then
 * prepares the statements. Goods and road are stored as JSON and robbed as 0 or 1; they are turned
 * into their real types on the way out, so callers never see a raw row.
 */
import type { SentItems } from '../../../src/game/town/newage';
import type { Database } from '../../database';
import { statements } from '../../statements';

/** Caravans as they are stored. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS caravans (
    /* That of the present. */
    id INTEGER PRIMARY KEY,
    /* What is on the road arrives, also when he leaves the game. */
    sender INTEGER NOT NULL,
    receiver INTEGER NOT NULL,
    gold INTEGER NOT NULL,
    goods TEXT NOT NULL,
    depart INTEGER NOT NULL,
    arrive INTEGER NOT NULL,
    /* From where to where: [x, y, x, y]. */
    road TEXT NOT NULL,
    robbed INTEGER NOT NULL DEFAULT 0
  );
  /* Days on which a caravan has come from one of two lords to the other; the lower number stands first. */
  CREATE TABLE IF NOT EXISTS caravan_days (
    one INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    other INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (one, other, day)
  ) WITHOUT ROWID;
`;

export interface Caravan extends SentItems {
  readonly id: number;
  readonly sender: number;
  readonly receiver: number;
  readonly depart: number;
  readonly arrive: number;
  readonly road: readonly [fromX: number, fromY: number, toX: number, toY: number];
  readonly robbed: boolean;
}

interface CaravanRow {
  readonly id: number;
  readonly sender: number;
  readonly receiver: number;
  readonly gold: number;
  readonly goods: string;
  readonly depart: number;
  readonly arrive: number;
  readonly road: string;
  readonly robbed: number;
}

/**
 * The rest of the row passes through unchanged; these three columns alone differ between the table
 * and Caravan.
 */
const readRow = ({ goods, road, robbed, ...row }: CaravanRow): Caravan => ({
  ...row,
  goods: JSON.parse(goods) as Record<string, number>,
  road: JSON.parse(road) as Caravan['road'],
  robbed: robbed === 1,
});

export interface CaravanStore {
  all(): Caravan[];
  find(id: number): Caravan | null;
  /** Those that have reached their goal. */
  due(now: number): Caravan[];
  /** Those that a lord has sent, and those that come to him. */
  ofLord(account: number): Caravan[];
  /** How many of a lord's are on the road. */
  onRoad(sender: number): number;
  add(caravan: Omit<Caravan, 'robbed'>): void;
  remove(id: number): void;
  /** False when another has come between the two on that day. */
  isFirst(one: number, other: number, day: string): boolean;
  /** Robbers have left this much of it. */
  lighten(id: number, left: SentItems): void;
}

/** In older stores a caravan disappeared with whoever had sent it. */
function freeOfSenders(db: Database): void {
  // sqlite_master holds the text of the CREATE statement, comments included. The word must
  // therefore stay out of the caravans table in SCHEMA, or the table would be copied at each
  // opening.
  const bound = "SELECT 1 FROM sqlite_master WHERE name = 'caravans' AND sql LIKE '%REFERENCES%'";
  if (!db.prepare(bound).get()) return;
  // All four steps happen together or not at all, so a failure can't leave the caravans stranded
  // under the other name.
  db.transaction(() => {
    // The name has to be free first, since SCHEMA creates the table only if there is none.
    db.exec('ALTER TABLE caravans RENAME TO bound_caravans');
    db.exec(SCHEMA);
    // SELECT * copies by position, so both tables need the same columns in the same order.
    db.exec('INSERT INTO caravans SELECT * FROM bound_caravans');
    db.exec('DROP TABLE bound_caravans');
  })();
}

export function openCaravanStore(db: Database): CaravanStore {
  db.exec(SCHEMA);
  freeOfSenders(db);
  const { change, all, number } = statements(db);
  // where becomes part of the SQL text and must be a fixed string; values are bound separately.
  const select = (where: string) => {
    const rows = all<CaravanRow>(`SELECT * FROM caravans WHERE ${where}`);
    return (...values: number[]): Caravan[] => rows(...values).map(readRow);
  };
  const find = select('id = ?');
  // robbed is not named, so a new caravan starts with the default 0.
  const add = change(
    `INSERT INTO caravans (id, sender, receiver, gold, goods, depart, arrive, road)
     VALUES (@id, @sender, @receiver, @gold, @goods, @depart, @arrive, @road)`,
  );
  const noteDay = change('INSERT INTO caravan_days (one, other, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  // The mark is set together with the new load, even when the robbers' share came to nothing.
  const lighten = change('UPDATE caravans SET gold = ?2, goods = ?3, robbed = 1 WHERE id = ?1');
  return {
    all: select('1 ORDER BY id'),
    find: (id) => find(id)[0] ?? null,
    ofLord: select('?1 IN (sender, receiver) ORDER BY id'),
    due: select('arrive <= ? ORDER BY arrive'),
    onRoad: number('SELECT count(*) FROM caravans WHERE sender = ?'),
    add: ({ goods, road, ...caravan }) => add({ ...caravan, goods: JSON.stringify(goods), road: JSON.stringify(road) }),
    remove: change('DELETE FROM caravans WHERE id = ?'),
    // Asking also notes the day, so a second call for the same pair and day gives false. The order
    // of the lords doesn't matter: 7 and 3 are stored as 3 and 7, just like 3 and 7.
    isFirst: (one, other, day) => noteDay(Math.min(one, other), Math.max(one, other), day),
    lighten: (id, { gold, goods }) => lighten(id, gold, JSON.stringify(goods)),
  };
}
