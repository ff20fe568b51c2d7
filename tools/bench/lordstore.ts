import { createHash } from 'node:crypto';
import { copyFileSync, mkdirSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { type Database, openDatabase } from '../../server/database';
import { openAccounts } from '../../server/game/accounts/accounts';
import { openMembers } from '../../server/game/ally/members';
import { openTowns } from '../../server/game/towns';

/** A store full of lords, for benches: the server itself lets in so many newcomers only slowly. */

const ALLIANCES = 10;

export const tokenOf = (id: number): string => `bench-${id}`;

interface Store {
  /** Holds everything that the bench leaves behind. */
  readonly folder: string;
  /** Where a server finds it. */
  readonly own: string;
}

/** All have the same city; `more` adds to the store what else they need. */
export function settleLords(state: string, count: number, more: (db: Database) => void = () => {}): Store {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-lords-'));
  const db = openDatabase(folder);
  openAccounts(db, () => {});
  openTowns(db, {
    together: (work) => work(),
    apart: (_what, work) => {
      work();
      return true;
    },
  });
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
  // This process holds its lock on the file until it ends: the server gets a copy.
  const own = join(folder, 'own');
  mkdirSync(own);
  copyFileSync(join(folder, 'vandrith.db'), join(own, 'vandrith.db'));
  return { folder, own };
}

/** Everybody has a place on the map and an alliance. */
export function bringTogether(db: Database, count: number): void {
  openMembers(db);
  db.exec(`CREATE TABLE IF NOT EXISTS sites (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, x REAL NOT NULL, y REAL NOT NULL, land TEXT)`);
  const found = db.prepare('INSERT INTO alliances (id, tag, name, fold, made) VALUES (?, ?, ?, ?, 0)');
  const join = db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'member', 0)");
  const place = db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, ?)');
  for (let ally = 1; ally <= ALLIANCES; ally++) found.run(ally, `A${ally}`, `Ally ${ally}`, `ally ${ally}`);
  for (let id = 1; id <= count; id++) {
    join.run(id, 1 + (id % ALLIANCES));
    place.run(id, 400 + 45 * (id % 20), 300 + 40 * Math.floor(id / 20));
  }
}
