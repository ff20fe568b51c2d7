import { AsyncLocalStorage } from 'node:async_hooks';
import type { Database } from './database';

/** Written along with whatever some work changes in the store, in the same transaction: it holds or falls with the change. */
export const alongside = new AsyncLocalStorage<() => void>();

const isValue = (value: unknown): boolean =>
  value === null || ['string', 'number', 'bigint', 'undefined'].includes(typeof value) || value instanceof Uint8Array;

/**
 * Values as the driver takes them. At a truth value or a record out of place it would end the whole process, and a list it
 * would spread over the places that follow.
 */
function binder(sql: string): (values: unknown[]) => unknown[] {
  const names = [...sql.matchAll(/@(\w+)/g)].map(([, name = '']) => name);
  return (values) => {
    const record = values[0] as Readonly<Record<string, unknown>>;
    const bound = names.length ? names.map((name) => record[name]) : values;
    if (!bound.every(isValue)) throw new TypeError(`Not to be stored or looked for: ${sql}`);
    return names.length ? [record] : [values];
  };
}

const hasColumn = (db: Database, table: string, name: string): boolean =>
  db.prepare(`SELECT 1 FROM pragma_table_info('${table}') WHERE name = '${name}'`).get() !== undefined;

/**
 * Gives a table of an older store a column that its `CREATE TABLE` has by now, and fills it for the rows that are there.
 * A column without a default is null in them.
 */
export function addColumn(db: Database, table: string, column: string, fill?: string): void {
  const [name = ''] = column.split(' ');
  if (hasColumn(db, table, name)) return;
  db.transaction(() => {
    db.exec(`ALTER TABLE ${table} ADD COLUMN ${column}`);
    if (fill) db.exec(`UPDATE ${table} SET ${name} = ${fill}`);
  })();
}

/** Takes from a table of an older store what nobody fills any more. */
export function dropColumn(db: Database, table: string, name: string): void {
  if (hasColumn(db, table, name)) db.exec(`ALTER TABLE ${table} DROP COLUMN ${name}`);
}

function withNote<T>(db: Database, change: () => T): T {
  const note = alongside.getStore();
  if (!note) return change();
  const both = (): T => {
    alongside.exit(note);
    return change();
  };
  return db.inTransaction ? both() : db.transaction(both)();
}

/**
 * SQL as functions, so that a store reads as a list of what it can be asked. All that lords change goes this way: the number of
 * their call is noted with it, so that it isn't done twice.
 * Values fill the places of `?` in their order, `?2` is the second one, and `@name` a field of a single record.
 */
export function statements(db: Database) {
  /** Rows are records, or lists when they are `raw`. */
  function prepare(sql: string, raw = false) {
    const statement = db.prepare(sql);
    if (raw) statement.raw();
    const bind = binder(sql);
    const reads = /^\s*SELECT/.test(sql);
    const ask = <T>(run: (...values: unknown[]) => T) => {
      const asked = (values: unknown[]): T => run.apply(statement, bind(values));
      return reads ? asked : (values: unknown[]): T => withNote(db, () => asked(values));
    };
    return { run: ask(statement.run), get: ask(statement.get), all: ask(statement.all) };
  }
  return {
    /** False when no row has changed. */
    change(sql: string) {
      const { run } = prepare(sql);
      return (...values: unknown[]): boolean => run(values).changes > 0;
    },
    /** Answers the number of the new row. */
    insert(sql: string) {
      const { run } = prepare(sql);
      return (...values: unknown[]): number => Number(run(values).lastInsertRowid);
    },
    /** Whether there is a row. */
    any(sql: string) {
      const { get } = prepare(sql);
      return (...values: unknown[]): boolean => get(values) !== undefined;
    },
    one<T>(sql: string) {
      const { get } = prepare(sql);
      return (...values: unknown[]): T | undefined => {
        const row = get(values) as (T & { _metadata?: unknown }) | undefined;
        // How long the driver took is no column.
        delete row?._metadata;
        return row;
      };
    },
    all<T>(sql: string) {
      const { all } = prepare(sql);
      return (...values: unknown[]): T[] => all(values) as T[];
    },
    /** A single number; 0 when there is none. */
    number(sql: string) {
      const { get } = prepare(sql, true);
      return (...values: unknown[]): number => (get(values) as [number | null] | undefined)?.[0] ?? 0;
    },
    /** A column of numbers. */
    numbers(sql: string) {
      const { all } = prepare(sql, true);
      return (...values: unknown[]): number[] => (all(values) as [number][]).map(([n]) => n);
    },
  };
}
