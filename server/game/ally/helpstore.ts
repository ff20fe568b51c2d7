import { dayKey } from '../../../src/core/calendar';
import type { Database } from '../../database';
import { statements } from '../../statements';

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
  /** False for one that is gone, or another lord's. */
  drop(id: number, account: number): boolean;
  dropOf(account: number): void;
  /** What was asked for on a plot before a request: that build was hurried, or given up. */
  dropOlder(id: number, account: number, w: 0 | 1, plot: number): void;
  of(ally: number): Help[];
  /** On how many plots a lord asks for help, besides this one. */
  elsewhere(account: number, w: 0 | 1, plot: number): number;
  /** His city has yet to answer whether it builds there. */
  isAsking(account: number, w: 0 | 1, plot: number): boolean;
  lend(help: number, account: number): void;
  takeBack(help: number, account: number): void;
  /** How often a lord has helped today, and with what. */
  givenBy(account: number): number;
  helpedBy(account: number): Set<number>;
  /** What would be built by now if its lord had been there all the time. */
  due(now: number): (Pick<Help, 'id' | 'account' | 'w' | 'plot'> & { readonly ally: number })[];
  forget(before: string): void;
}

export function openHelpStore(db: Database): HelpStore {
  db.exec(SCHEMA);
  // The server stopped before it had the city's answer, and the city takes no second request for the same build. Where it has
  // refused, the first helper ends this one, or the next request there.
  db.exec('UPDATE helps SET open = 1 WHERE open = 0');
  const { change, insert, any, all, number, numbers } = statements(db);
  const add = insert('INSERT INTO helps (account, ally, w, plot, bld, lv, end) VALUES (?, ?, ?, ?, ?, ?, ?)');
  const lend = change('INSERT INTO helpers (help, account, day) VALUES (?, ?, ?) ON CONFLICT DO NOTHING');
  const given = number('SELECT count(*) FROM helpers WHERE account = ? AND day = ?');
  const helped = numbers('SELECT help FROM helpers WHERE account = ?');
  const rows = `SELECT h.id, account, name, w, plot, bld, lv, end,
    (SELECT count(*) FROM helpers WHERE help = h.id) AS n FROM helps h JOIN accounts ON accounts.id = account`;
  return {
    add: ({ account, w, plot, bld, lv, end }, ally) => add(account, ally, w, plot, bld, lv, end),
    open: change('UPDATE helps SET open = 1, end = ?2 WHERE id = ?1'),
    move: change('UPDATE helps SET end = ?2 WHERE id = ?1'),
    drop: change('DELETE FROM helps WHERE id = ? AND account = ?'),
    dropOf: change('DELETE FROM helps WHERE account = ?'),
    dropOlder: change('DELETE FROM helps WHERE id < ? AND account = ? AND w = ? AND plot = ?'),
    of: all<Help>(`${rows} WHERE ally = ? AND open = 1 ORDER BY h.id`),
    elsewhere: number('SELECT count(*) FROM helps WHERE account = ? AND NOT (w = ? AND plot = ?)'),
    isAsking: any('SELECT 1 FROM helps WHERE account = ? AND w = ? AND plot = ? AND open = 0'),
    lend: (help, account) => lend(help, account, dayKey(Date.now())),
    takeBack: change('DELETE FROM helpers WHERE help = ? AND account = ?'),
    givenBy: (account) => given(account, dayKey(Date.now())),
    helpedBy: (account) => new Set(helped(account)),
    due: all('SELECT id, account, ally, w, plot FROM helps WHERE end <= ?'),
    forget: change('DELETE FROM helpers WHERE day < ? AND help NOT IN (SELECT id FROM helps)'),
  };
}
