/*
 * Keeps rallies in one table: the columns hold what the queries look for, and the rest of a rally
 * is a JSON text beside them. Adding one makes it due at the end of its gathering. Each later save
 * writes the due time that its caller hands in, so the same query by due time finds a rally first
 * when it should set out and again when it arrives. Reading puts both halves together into one
 * object, in order of id.
 */
import type { RaidPart } from '../../../src/game/online/war';
import type { Database } from '../../database';
import { statements } from '../../statements';

/** The rallies that are gathering or on their way. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS rallies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    /* Who has called it: it gathers at his city. */
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    ally INTEGER NOT NULL,
    /* When it sets out, and then when it arrives. */
    due INTEGER NOT NULL,
    rally TEXT NOT NULL
  );
`;

export interface Goal {
  readonly to: number;
  readonly boss?: number;
  readonly nest?: number;
  readonly star?: number;
  readonly foe: string;
  readonly part: RaidPart | '';
  readonly x: number;
  readonly y: number;
}
interface Rally extends Goal {
  readonly end: number;
  readonly state: 'gather' | 'out';
  readonly arrive?: number;
  /** It set out although its goal will still be shielded: its lords have kept their own shields. */
  readonly vain?: true;
  readonly moves: readonly string[];
}
export interface StoredRally extends Rally {
  readonly id: number;
  readonly account: number;
  readonly ally: number;
  readonly due: number;
}

export interface RallyStore {
  /** Its number. */
  add(account: number, ally: number, plan: Rally): number;
  keep(rally: StoredRally): void;
  remove(id: number): void;
  find(id: unknown): StoredRally | undefined;
  of(ally: number): StoredRally[];
  due(now: number): StoredRally[];
  all(): StoredRally[];
}

export function openRallyStore(db: Database): RallyStore {
  db.exec(SCHEMA);
  const { change, insert, all } = statements(db);
  const add = insert('INSERT INTO rallies (account, ally, due, rally) VALUES (?, ?, ?, ?)');
  const keep = change('UPDATE rallies SET due = ?, rally = ? WHERE id = ?');
  // The condition becomes part of the SQL, so it must be fixed text; values belong in the
  // placeholders. The columns are spread last and win over a field of the same name in the JSON.
  const select = (where: string) => {
    const rows = all<StoredRally & { rally: string }>(`SELECT * FROM rallies WHERE ${where} ORDER BY id`);
    return (...values: number[]): StoredRally[] =>
      rows(...values).map(({ rally, ...row }) => ({ ...(JSON.parse(rally) as Rally), ...row }));
  };
  const find = select('id = ?');
  return {
    add: (account, ally, plan) => add(account, ally, plan.end, JSON.stringify(plan)),
    // Leader and alliance are dropped here, so saving can't change them. Id and due time stay out
    // of the JSON, which leaves the columns as their only source.
    keep: ({ id, account: _by, ally: _ally, due, ...rally }) => keep(due, JSON.stringify(rally satisfies Rally), id),
    remove: change('DELETE FROM rallies WHERE id = ?'),
    find: (id) => (Number.isSafeInteger(id) ? find(Number(id))[0] : undefined),
    of: select('ally = ?'),
    due: select('due <= ?'),
    all: select('1'),
  };
}
