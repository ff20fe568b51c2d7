import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import Libsql from 'libsql';

export type Database = Libsql.Database;

/** The one file that holds every account and city. Throws when it can't be written or is in use. */
export function openDatabase(folder: string): Database {
  mkdirSync(folder, { recursive: true });
  const db = new Libsql(join(folder, 'vandrith.db'));
  // Cities live in the server's memory between saves, so a second server on the same file would undo them.
  db.exec('PRAGMA locking_mode = EXCLUSIVE');
  // With the write-ahead log in full sync, what was stored outlives a kill in the next moment.
  db.exec('PRAGMA journal_mode = WAL');
  db.exec('PRAGMA synchronous = FULL');
  db.exec('PRAGMA foreign_keys = ON');
  db.exec('BEGIN IMMEDIATE');
  db.exec('COMMIT');
  return db;
}
