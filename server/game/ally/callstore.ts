import type { Database } from '../../database';
import { statements } from '../../statements';

/** Applications and invitations, and the way into an alliance. */

const SCHEMA = `
  /* Applications and invitations. */
  CREATE TABLE IF NOT EXISTS ally_calls (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    time INTEGER NOT NULL,
    PRIMARY KEY (ally, account)
  ) WITHOUT ROWID;
  /* Whoever has left one waits before he joins the next. */
  CREATE TABLE IF NOT EXISTS ally_waits (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    until INTEGER NOT NULL
  );
`;

/** A lord applies, or is invited. */
export type CallKind = 'app' | 'inv';
interface Caller {
  readonly id: number;
  readonly name: string;
  readonly time: number;
}

export interface CallStore {
  add(ally: number, account: number, kind: CallKind): void;
  kind(ally: number, account: number): CallKind | undefined;
  /** When it was made. */
  time(ally: number, account: number): number;
  /** False when there was none. */
  drop(ally: number, account: number, kind: CallKind): boolean;
  /** The alliances that a lord has applied to, or that have invited him. */
  to(account: number, kind: CallKind): number[];
  of(ally: number, kind: CallKind): Caller[];
  /** He belongs to it as one who has been there since `joined`, and all his calls are settled. */
  enter(account: number, ally: number, role: 'leader' | 'member', joined: number): void;
  /** Its number. */
  found(tag: string, name: string, fold: string): number;
  isTaken(tag: string, fold: string): boolean;
  /** Until when a lord may join no other alliance. */
  waits(account: number): number;
  holdBack(account: number, until: number): void;
}

export function openCallStore(db: Database): CallStore {
  db.exec(SCHEMA);
  const { change, insert, any, one, all, number, numbers } = statements(db);
  const add = change('INSERT OR REPLACE INTO ally_calls (ally, account, kind, time) VALUES (?, ?, ?, ?)');
  const called = one<{ kind: CallKind }>('SELECT kind FROM ally_calls WHERE ally = ? AND account = ?');
  const dropAll = change('DELETE FROM ally_calls WHERE account = ?');
  const enter = change('INSERT INTO members (account, ally, role, joined, reads) VALUES (?, ?, ?, ?, ?)');
  const found = insert('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, ?)');
  return {
    add: (ally, account, kind) => add(ally, account, kind, Date.now()),
    kind: (ally, account) => called(ally, account)?.kind,
    time: number('SELECT time FROM ally_calls WHERE ally = ? AND account = ?'),
    drop: change('DELETE FROM ally_calls WHERE ally = ? AND account = ? AND kind = ?'),
    to: numbers('SELECT ally FROM ally_calls WHERE account = ? AND kind = ? ORDER BY time'),
    of: all<Caller>(
      'SELECT id, name, time FROM ally_calls JOIN accounts ON id = account WHERE ally = ? AND kind = ? ORDER BY time',
    ),
    enter(account, ally, role, joined) {
      dropAll(account);
      enter(account, ally, role, joined, Date.now());
    },
    found: (tag, name, fold) => found(tag, name, fold, Date.now()),
    isTaken: any('SELECT 1 FROM alliances WHERE tag = ? OR fold = ?'),
    waits: number('SELECT until FROM ally_waits WHERE account = ?'),
    holdBack: change('INSERT OR REPLACE INTO ally_waits (account, until) VALUES (?, ?)'),
  };
}
