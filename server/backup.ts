import './oldnode';
import { chmodSync, copyFileSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { closeDatabase, databaseFile, OWNERS_ONLY, openDatabase, plainReason } from './database';
import { readSettings } from './settings';

/** `npm run backup`: copies the store, also from under a server that writes to it. */

/** These bytes of the log beside the store change whenever it begins anew. */
const LOG_HEAD = 32;
const TRIES = 100;

function copyWhole(store: string, copy: string): void {
  const log = (): Buffer => (existsSync(`${store}-wal`) ? readFileSync(`${store}-wal`) : Buffer.alloc(0));
  const head = (): string => log().toString('base64', 0, LOG_HEAD);
  for (let i = 0; i < TRIES; i++) {
    const before = head();
    copyFileSync(store, copy);
    chmodSync(copy, OWNERS_ONLY);
    writeFileSync(`${copy}-wal`, log(), { mode: OWNERS_ONLY });
    // Whatever changed in the store while it was read stands in the log, too, unless that has begun anew.
    if (head() === before) return;
  }
  throw new Error('the server writes too much at the moment, try again');
}

/** The copy is a data folder of its own, with a single file in it. */
function backUp(folder: string, to: string): void {
  const [store, copy] = [databaseFile(folder), databaseFile(to)];
  if (!existsSync(store)) throw new Error(`There is no database in ${folder} (VANDRITH_DATA).`);
  if (existsSync(copy)) throw new Error(`There is a database in ${to} already.`);
  try {
    mkdirSync(to, { recursive: true });
    copyWhole(store, copy);
    closeDatabase(openDatabase(to));
  } catch (error) {
    // Nobody should take half a copy for a whole one.
    try {
      for (const file of [`${copy}-wal`, copy]) rmSync(file, { force: true });
    } catch {
      // Windows deletes no file that is still open. What is left is damaged, and no server starts with it.
    }
    const why = plainReason(error as Error);
    throw new Error(
      why.includes('it is damaged')
        ? `The database in ${folder} is damaged: keep the backups that you have.`
        : `Can't copy the database to ${to}: ${why}.`,
    );
  }
}

try {
  const [, , to] = process.argv;
  if (!to) throw new Error('Where to? npm run backup -- FOLDER');
  backUp(readSettings(process.env).folder, resolve(to));
  console.log(`All accounts and cities are in ${databaseFile(resolve(to))}`);
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
