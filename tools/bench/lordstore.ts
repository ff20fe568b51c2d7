import { createHash } from 'node:crypto';
import { gzipSync } from 'node:zlib';
import { type Database, openDatabase } from '../../server/database';
import { openAccounts } from '../../server/game/accounts/accounts';
import { openTowns } from '../../server/game/towns';

/** A store full of lords, for benches: the server itself lets in so many newcomers only slowly. */

export const tokenOf = (id: number): string => `bench-${id}`;

/** All have the same city; `more` adds to the store what else they need. */
export function settleLords(
  folder: string,
  state: string,
  count: number,
  more: (db: Database) => void = () => {},
): void {
  const db = openDatabase(folder);
  openAccounts(db, () => {});
  openTowns(db, (work) => work());
  const account = db.prepare("INSERT INTO accounts (id, name, pass, made) VALUES (?, ?, '', 0)");
  const token = db.prepare('INSERT INTO tokens (hash, account, used) VALUES (?, ?, ?)');
  const city = db.prepare('INSERT INTO cities (account, state, at, ep, ev, fresh) VALUES (?, ?, ?, 0, 0, 0)');
  const packed = gzipSync(state);
  db.transaction(() => {
    for (let id = 1; id <= count; id++) {
      account.run(id, `Lord${id}`);
      token.run(createHash('sha256').update(tokenOf(id)).digest('base64'), id, Date.now());
      city.run(id, packed, Date.now());
    }
    more(db);
  })();
  db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  db.close();
}
