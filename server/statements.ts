import type { Database } from './database';

/**
 * SQL as functions, so that a store reads as a list of what it can be asked.
 * Values fill the places of `?` in their order, `?2` is the second one, and `@name` a field of a single record.
 */
export const statements = (db: Database) => ({
  /** False when no row has changed. */
  change(sql: string) {
    const statement = db.prepare(sql);
    return (...values: unknown[]): boolean => statement.run(...values).changes > 0;
  },
  /** Answers the number of the new row. */
  insert(sql: string) {
    const statement = db.prepare(sql);
    return (...values: unknown[]): number => Number(statement.run(...values).lastInsertRowid);
  },
  /** Whether there is a row. */
  any(sql: string) {
    const statement = db.prepare(sql);
    return (...values: unknown[]): boolean => statement.get(...values) !== undefined;
  },
  one<T>(sql: string) {
    const statement = db.prepare(sql);
    return (...values: unknown[]): T | undefined => statement.get(...values) as T | undefined;
  },
  all<T>(sql: string) {
    const statement = db.prepare(sql);
    return (...values: unknown[]): T[] => statement.all(...values) as T[];
  },
  /** A single number; 0 when there is none. */
  number(sql: string) {
    const statement = db.prepare(sql).raw();
    return (...values: unknown[]): number => (statement.get(...values) as [number | null] | undefined)?.[0] ?? 0;
  },
  /** A column of numbers. */
  numbers(sql: string) {
    const statement = db.prepare(sql).raw();
    return (...values: unknown[]): number[] => (statement.all(...values) as [number][]).map(([n]) => n);
  },
});
