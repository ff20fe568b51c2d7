import { dayKey, weekStartKey } from '../../src/core/calendar';
import type { Database } from '../database';
import { statements } from '../statements';

/** How often lords have bought what can be had only so many times a day, a week or ever. */

interface Limited {
  readonly id: string;
  readonly per: 'day' | 'week' | 'ever';
}

/** The day or the week in which a purchase counts. */
export function periodOf({ per }: Pick<Limited, 'per'>, now: number): string {
  const day = dayKey(now);
  return per === 'day' ? day : per === 'week' ? weekStartKey(day) : '';
}

export interface Bought {
  /** By item, in its present period. */
  of(account: number, now: number): Readonly<Record<string, number>>;
  add(account: number, item: string, period: string, n: number): void;
}

export function openBought(db: Database, table: 'gem_uses' | 'ally_buys', items: readonly Limited[]): Bought {
  db.exec(`CREATE TABLE IF NOT EXISTS ${table} (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    item TEXT NOT NULL,
    period TEXT NOT NULL,
    n INTEGER NOT NULL,
    PRIMARY KEY (account, item, period)
  ) WITHOUT ROWID`);
  const { change, number } = statements(db);
  const count = number(`SELECT n FROM ${table} WHERE account = ? AND item = ? AND period = ?`);
  return {
    of(account, now) {
      const counts = items.map((one) => [one.id, count(account, one.id, periodOf(one, now))] as const);
      return Object.fromEntries(counts.filter(([, n]) => n > 0));
    },
    add: change(
      `INSERT INTO ${table} (account, item, period, n) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET n = n + excluded.n`,
    ),
  };
}
