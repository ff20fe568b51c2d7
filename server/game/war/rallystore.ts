import type { RaidPart } from '../../../src/game/online/war';
import type { Database } from '../../database';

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
  const insert = db.prepare('INSERT INTO rallies (account, ally, due, rally) VALUES (?, ?, ?, ?)');
  const update = db.prepare('UPDATE rallies SET due = ?, rally = ? WHERE id = ?');
  const remove = db.prepare('DELETE FROM rallies WHERE id = ?');
  const select = (where: string) => db.prepare(`SELECT * FROM rallies WHERE ${where} ORDER BY id`);
  const [one, ofAlly, due, all] = [select('id = ?'), select('ally = ?'), select('due <= ?'), select('1')];
  const read = (rows: unknown[]): StoredRally[] =>
    (rows as (StoredRally & { rally: string })[]).map(({ rally, ...row }) => ({
      ...(JSON.parse(rally) as Rally),
      ...row,
    }));
  return {
    add: (account, ally, plan) => Number(insert.run(account, ally, plan.end, JSON.stringify(plan)).lastInsertRowid),
    keep: ({ id, account: _by, ally: _ally, due: at, ...rally }) =>
      void update.run(at, JSON.stringify(rally satisfies Rally), id),
    remove: (id) => void remove.run(id),
    find: (id) => (Number.isSafeInteger(id) ? read(one.all(id))[0] : undefined),
    of: (ally) => read(ofAlly.all(ally)),
    due: (now) => read(due.all(now)),
    all: () => read(all.all()),
  };
}
