import { dayKey } from '../../../src/core/calendar';
import type { Database } from '../../database';

/** Buildings that members want help with, and who has lent a hand. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS helps (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    w INTEGER NOT NULL,
    plot INTEGER NOT NULL,
    bld TEXT NOT NULL,
    lv INTEGER NOT NULL,
    end INTEGER NOT NULL,
    /* The city knows of it. */
    open INTEGER NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS helpers (
    help INTEGER NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL,
    PRIMARY KEY (help, account)
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS helpers_of ON helpers (account, day);
`;

export interface Help {
  readonly id: number;
  readonly account: number;
  readonly name: string;
  readonly w: 0 | 1;
  readonly plot: number;
  readonly bld: string;
  readonly lv: number;
  readonly end: number;
  readonly n: number;
}

export interface HelpStore {
  /** Its number; the alliance sees it once it is open. */
  add(help: Omit<Help, 'id' | 'name' | 'n'>, ally: number): number;
  open(id: number, end: number): void;
  move(id: number, end: number): void;
  drop(id: number): void;
  dropOf(account: number): void;
  of(ally: number): Help[];
  by(account: number): Help[];
  lend(help: number, account: number): void;
  takeBack(help: number, account: number): void;
  /** How often a lord has helped today, and with what. */
  givenBy(account: number): number;
  helpedBy(account: number): Set<number>;
  /** Ends what is built by now, and tells whose it was. */
  over(now: number): number[];
  forget(before: string): void;
}

export function openHelpStore(db: Database): HelpStore {
  db.exec(SCHEMA);
  // Whoever was asked when the server stopped can be asked again.
  db.exec('DELETE FROM helps WHERE open = 0');
  const add = db.prepare('INSERT INTO helps (account, ally, w, plot, bld, lv, end) VALUES (?, ?, ?, ?, ?, ?, ?)');
  const open = db.prepare('UPDATE helps SET open = 1, end = ? WHERE id = ?');
  const move = db.prepare('UPDATE helps SET end = ? WHERE id = ?');
  const drop = db.prepare('DELETE FROM helps WHERE id = ?');
  const dropOf = db.prepare('DELETE FROM helps WHERE account = ?');
  const rows = `SELECT h.id, account, name, w, plot, bld, lv, end,
    (SELECT count(*) FROM helpers WHERE help = h.id) AS n FROM helps h JOIN accounts ON accounts.id = account`;
  const list = db.prepare(`${rows} WHERE ally = ? AND open = 1 ORDER BY h.id`);
  const mine = db.prepare(`${rows} WHERE account = ?`);
  const helped = db.prepare('SELECT help FROM helpers WHERE account = ?');
  const given = db.prepare('SELECT count(*) AS n FROM helpers WHERE account = ? AND day = ?');
  const lend = db.prepare('INSERT INTO helpers (help, account, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const takeBack = db.prepare('DELETE FROM helpers WHERE help = ? AND account = ?');
  const over = db.prepare('DELETE FROM helps WHERE end <= ? RETURNING ally');
  const forget = db.prepare('DELETE FROM helpers WHERE day < ? AND help NOT IN (SELECT id FROM helps)');
  return {
    add: ({ account, w, plot, bld, lv, end }, ally) =>
      Number(add.run(account, ally, w, plot, bld, lv, end).lastInsertRowid),
    open: (id, end) => void open.run(end, id),
    move: (id, end) => void move.run(end, id),
    drop: (id) => void drop.run(id),
    dropOf: (account) => void dropOf.run(account),
    of: (ally) => list.all(ally) as Help[],
    by: (account) => mine.all(account) as Help[],
    lend: (help, account) => void lend.run(help, account, dayKey(Date.now())),
    takeBack: (help, account) => void takeBack.run(help, account),
    givenBy: (account) => (given.get(account, dayKey(Date.now())) as { n: number }).n,
    helpedBy: (account) => new Set((helped.all(account) as { help: number }[]).map(({ help }) => help)),
    over: (now) => (over.all(now) as { ally: number }[]).map(({ ally }) => ally),
    forget: (before) => void forget.run(before),
  };
}
