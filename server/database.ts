import { chmodSync, closeSync, mkdirSync, openSync } from 'node:fs';
import { join } from 'node:path';
import Libsql from 'libsql';

export type Database = Libsql.Database;

export const databaseFile = (folder: string): string => join(folder, 'vandrith.db');

/** What the system and the driver say, and what whoever runs the server can do about it. */
const REASONS: readonly (readonly [RegExp, string])[] = [
  [/locked|busy/i, 'another program is using it, perhaps a second server'],
  [
    /malformed|not a database/i,
    'it is damaged, or the log of another one lies beside it. Move vandrith.db and vandrith.db-wal elsewhere, both of them, and put your last backup in their place',
  ],
  [/EACCES|EPERM|EROFS|readonly|unable to open/i, "this user isn't allowed to"],
  [/ENOSPC|is full/i, 'the disk is full'],
  [/EEXIST|ENOTDIR/, 'it is a file, not a folder'],
  [
    /newer release/,
    'a newer release of the game has written it. Start that one, or put the backup from before it in its place',
  ],
];

export const plainReason = ({ message }: Error): string => REASONS.find(([said]) => said.test(message))?.[1] ?? message;

export const OWNERS_ONLY = 0o600;

class Store extends Libsql {
  /** A full disk ends a transaction by itself. Undoing it once more would fail, and that would hide the first error. */
  override exec(sql: string): this {
    return sql === 'ROLLBACK' && !this.inTransaction ? this : super.exec(sql);
  }
}

/** Whoever is missing from a damaged store would get a new city in place of his own. */
function check(db: Database): void {
  const faults = db.prepare('PRAGMA quick_check(1)').all() as { quick_check: string }[];
  if (faults[0]?.quick_check !== 'ok') throw new Error('malformed');
}

/** Raise it with whatever a release of before would read wrongly or lose; it then leaves such a store alone. */
export const STORE_FORMAT = 1;

/** Writes to the store, which fails on a full disk; reading wouldn't. */
export const markStore = (db: Database): unknown => db.exec(`PRAGMA user_version = ${STORE_FORMAT}`);

function checkFormat(db: Database): void {
  const [stored] = db.prepare('PRAGMA user_version').all() as { user_version: number }[];
  if (stored && stored.user_version > STORE_FORMAT) throw new Error('newer release');
}

function open(folder: string): Database {
  mkdirSync(folder, { recursive: true });
  // Nobody else on this machine may read what lords write to each other. Its log gets the same rights.
  closeSync(openSync(databaseFile(folder), 'a', OWNERS_ONLY));
  try {
    chmodSync(databaseFile(folder), OWNERS_ONLY);
  } catch {
    // Some disks know no rights, and another user's file keeps its own.
  }
  const db = new Store(databaseFile(folder));
  // Cities live in the server's memory between saves, so a second server on the same file would undo them.
  db.exec('PRAGMA locking_mode = EXCLUSIVE');
  // With the write-ahead log in full sync, what was stored outlives a kill in the next moment.
  db.exec('PRAGMA journal_mode = WAL');
  db.exec('PRAGMA synchronous = FULL');
  db.exec('PRAGMA foreign_keys = ON');
  db.exec('BEGIN IMMEDIATE');
  db.exec('COMMIT');
  check(db);
  checkFormat(db);
  markStore(db);
  return db;
}

/** The one file that holds every account and city. Throws a plain sentence when it can't be used. */
export function openDatabase(folder: string): Database {
  try {
    return open(folder);
  } catch (error) {
    throw new Error(`Can't write the database in ${folder} (VANDRITH_DATA): ${plainReason(error as Error)}.`);
  }
}

/**
 * Writes without waiting for the disk, which takes longer than all else that an order costs the server: it outlives the process,
 * but no loss of power.
 */
export function writeQuickly(db: Database, write: () => void): void {
  const [{ synchronous }] = db.prepare('PRAGMA synchronous').all() as [{ synchronous: number }];
  db.exec('PRAGMA synchronous = NORMAL');
  try {
    write();
  } finally {
    db.exec(`PRAGMA synchronous = ${synchronous}`);
  }
}

/** Leaves a single file that holds everything: while a server runs, its last saves lie in a log beside it. */
export function closeDatabase(db: Database): void {
  db.exec('PRAGMA journal_mode = DELETE');
  // Only whoever gives the file back clears up beside it, and he does so as he next reads from it.
  db.exec('PRAGMA locking_mode = NORMAL');
  db.exec('SELECT 1 FROM sqlite_schema');
  db.close();
}
