import { createHash, randomBytes } from 'node:crypto';
import { DAY_MS } from '../../../src/core/spans';
import type { Database } from '../../database';
import type { Account } from '../../http';
import { statements } from '../../statements';
import { keyNames, nameKey } from '../names';
import { sweep } from '../sweeps';

/** Lords and their sign-ins as they are stored: neither a password nor a token as it is. */

/** A sign-in that nobody has used for so long is over. */
const TOKEN_LIFE_MS = 90 * DAY_MS;
const TOKEN_TOUCH_MS = DAY_MS;

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS accounts (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    name TEXT NOT NULL UNIQUE COLLATE NOCASE,
    pass TEXT NOT NULL,
    made INTEGER NOT NULL
  );
  CREATE TABLE IF NOT EXISTS tokens (
    hash TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    used INTEGER NOT NULL
  );
  CREATE INDEX IF NOT EXISTS tokens_of ON tokens (account);
  CREATE TABLE IF NOT EXISTS devices (
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    mark TEXT NOT NULL,
    used INTEGER NOT NULL,
    PRIMARY KEY (account, mark)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS google_accounts (
    subject TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE
  );
`;

export interface SignedIn {
  readonly token: string;
  readonly name: string;
}

interface AccountRow extends Account {
  /** Stretched; empty for somebody whom only Google lets in. */
  readonly pass: string;
  readonly made: number;
}

export interface AccountStore {
  byName(name: string): AccountRow | undefined;
  byId(id: number): AccountRow | undefined;
  /** Whom Google knows by that number. */
  byGoogle(subject: string): Account | undefined;
  joinGoogle(subject: string, name: string): void;
  /** Answers his number; 0 when the name has been taken. */
  add(name: string, pass: string): number;
  remove(account: number): void;
  /** False when it has been changed by somebody else since. All sign-ins end but one, and no Google account opens it. */
  changePassword(row: AccountRow, pass: string, but: string): boolean;
  /** The name comes back as it was registered, however it was typed now. The device is known from then on. */
  signIn(account: Account, device: string): SignedIn;
  /** He has signed in on that device before. */
  knows(account: number, device: string): boolean;
  /** Whose sign-in this is, unless it is over. */
  holderOf(hash: string): Account | null;
  signOut(hash: string): void;
}

export const tokenHash = (token: string): string => createHash('sha256').update(token).digest('base64');

export function openAccountStore(db: Database): AccountStore {
  db.exec(SCHEMA);
  keyNames(db);
  const { change, one, number } = statements(db);
  const byName = one<AccountRow>('SELECT id, name, pass, made FROM accounts WHERE called = ?');
  const add = number(
    'INSERT INTO accounts (name, called, pass, made) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING RETURNING id',
  );
  const join = change(
    'INSERT OR IGNORE INTO google_accounts (subject, account) SELECT ?, id FROM accounts WHERE called = ?',
  );
  const setPassword = change('UPDATE accounts SET pass = ? WHERE id = ? AND pass = ?');
  const endOthers = change('DELETE FROM tokens WHERE account = ? AND hash != ?');
  const partGoogle = change('DELETE FROM google_accounts WHERE account = ?');
  const addToken = change('INSERT INTO tokens (hash, account, used) VALUES (?, ?, ?)');
  const byToken = one<Account & { used: number }>(
    'SELECT accounts.id, accounts.name, tokens.used FROM tokens JOIN accounts ON accounts.id = account WHERE hash = ?',
  );
  const touch = change('UPDATE tokens SET used = ? WHERE hash = ?');
  // Whoever plays on signs in once in years.
  const touchDevices = change('UPDATE devices SET used = ? WHERE account = ?');
  const noteDevice = change('INSERT OR REPLACE INTO devices (account, mark, used) VALUES (?, ?, ?)');
  const device = one<{ used: number }>('SELECT used FROM devices WHERE account = ? AND mark = ?');
  sweep(db, 'DELETE FROM devices WHERE used < ?', () => Date.now() - TOKEN_LIFE_MS);
  sweep(db, 'DELETE FROM tokens WHERE used < ?', () => Date.now() - TOKEN_LIFE_MS);

  return {
    byName: (name) => byName(nameKey(name)),
    byId: one('SELECT id, name, pass, made FROM accounts WHERE id = ?'),
    byGoogle: one(
      'SELECT accounts.id, accounts.name FROM google_accounts JOIN accounts ON accounts.id = account WHERE subject = ?',
    ),
    joinGoogle: (subject, name) => join(subject, nameKey(name)),
    // By itself a statement that answers a row doesn't tell that the disk had no room for it.
    add: (name, pass) => db.transaction(() => add(name, nameKey(name), pass, Date.now()))(),
    remove: change('DELETE FROM accounts WHERE id = ?'),
    changePassword: (row, pass, but) =>
      db.transaction(() => {
        const changed = setPassword(pass, row.id, row.pass);
        if (changed) endOthers(row.id, but);
        // Whoever knew the old one may have joined his own: the right one asks for the new password once.
        if (changed) partGoogle(row.id);
        return changed;
      })(),
    knows: (account, mark) => mark !== '' && device(account, tokenHash(mark)) !== undefined,
    signIn({ id, name }, mark) {
      const token = randomBytes(32).toString('base64url');
      if (mark) noteDevice(id, tokenHash(mark), Date.now());
      addToken(tokenHash(token), id, Date.now());
      return { token, name };
    },
    holderOf(hash) {
      const row = byToken(hash);
      const now = Date.now();
      if (!row || row.used < now - TOKEN_LIFE_MS) return null;
      if (row.used < now - TOKEN_TOUCH_MS) {
        touch(now, hash);
        touchDevices(now, row.id);
      }
      return { id: row.id, name: row.name };
    },
    signOut: change('DELETE FROM tokens WHERE hash = ?'),
  };
}
