import type { Database } from '../database';
import { statements } from '../statements';
import { attempt } from './faults';

/** What nobody needs any more is deleted when its store opens, and from then on while the server runs. */

const sweeps = new WeakMap<Database, readonly (() => void)[]>();

/** `before` is up to when rows are old: the only value of the SQL. */
export function sweep(db: Database, sql: string, before: () => number | string): void {
  const drop = statements(db).change(sql);
  const work = (): void => void drop(before());
  work();
  sweeps.set(db, [...(sweeps.get(db) ?? []), work]);
}

export function sweepAll(db: Database): void {
  for (const work of sweeps.get(db) ?? []) attempt('What is old', work);
}
