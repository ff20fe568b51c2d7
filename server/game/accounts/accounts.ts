import { createHash, randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { isName } from '../../../src/core/lordname';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import type { Database } from '../../database';
import { type Account, type Args, doors, type Operation, type Operations, OWN_MACHINE } from '../../http';
import { allowed, forget } from '../attempts';
import { keyNames, nameKey, tidyName } from '../names';
import { type GoogleCheck, googleCheck } from './google';
import { inLine } from './passwordline';

/** Lords and their sign-ins. Neither a password nor a token is stored as it is. */

/** Parts of words that no lord is called by, in both languages of the game. */
const RUDE = /fuck|shit|cunt|bitch|nigg|fagg|whore|nazi|hitler|orospu|siktir|yarrak|amcik|pezevenk|ibne/;
const LOOKALIKES: Readonly<Record<string, string>> = {
  ...{ 0: 'o', 1: 'i', 3: 'e', 4: 'a', 5: 's', 7: 't', _: '' },
  ...{ ç: 'c', ğ: 'g', ö: 'o', ş: 's', ü: 'u' },
};

const PASSWORD_MIN = 6;
const PASSWORD_MAX = 72;
const SIGN_INS = { most: 10, within: MINUTE_MS } as const;
/** New accounts on the whole server. */
const NEWCOMERS = { most: 60, within: MINUTE_MS } as const;
/** New accounts from one address. */
const NEWCOMERS_OF_ADDRESS = { most: 10, within: DAY_MS } as const;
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
  CREATE TABLE IF NOT EXISTS google_accounts (
    subject TEXT PRIMARY KEY,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE
  );
`;

// Passwords

const COST = { N: 32_768, r: 8, p: 1, maxmem: 64 * 1024 * 1024 } as const;

function stretch(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(password, salt, 32, COST, (error, key) => (error ? reject(error) : resolve(key)));
  });
}

async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64')}:${(await stretch(password, salt)).toString('base64')}`;
}

/** Takes as long for an unknown name, so that the time tells nobody which names exist. */
async function matches(password: string, stored: string | undefined): Promise<boolean> {
  const [salt = '', key = ''] = (stored ?? '').split(':');
  const wanted = Buffer.from(key, 'base64');
  const found = await stretch(password, Buffer.from(salt, 'base64'));
  return wanted.length === found.length && timingSafeEqual(wanted, found);
}

const soundPassword = (v: unknown): v is string =>
  typeof v === 'string' && v.length >= PASSWORD_MIN && v.length <= PASSWORD_MAX;

export function isRude(text: string): boolean {
  return RUDE.test(nameKey(text).replace(/[0-9_çğöşü]/g, (sign) => LOOKALIKES[sign] ?? sign));
}

function nameFault(name: string): 'name' | 'rude' | undefined {
  if (!isName(name)) return 'name';
  return isRude(name) ? 'rude' : undefined;
}

// Accounts

type SignedIn = { readonly token: string } | { readonly err: string };

interface AccountRow extends Account {
  readonly pass: string;
  readonly made: number;
}

const tokenHash = (token: string): string => createHash('sha256').update(token).digest('base64');

type OwnCall = 'signOut' | 'changePassword' | 'deleteAccount';

export interface Accounts {
  readonly operations: Operations<'passwordSignIn' | 'externalSignIn' | OwnCall>;
  byId(id: number): Account | undefined;
  /** Marks a sign-in without holding its token; the same for every connection that uses it. */
  signInOf(token: string): string;
}

/** Tells an account's connections that it is over: `signIn` ends one sign-in, `but` all except one. */
export type Leaving = (
  account: number,
  why: 'auth' | 'deleted',
  which?: { readonly signIn?: string; readonly but?: string },
) => void;

export function openAccounts(
  db: Database,
  leave: Leaving,
  google: GoogleCheck = googleCheck(process.env.VITE_GOOGLE_CLIENT_ID ?? ''),
): Accounts {
  db.exec(SCHEMA);
  keyNames(db);
  const byName = db.prepare('SELECT * FROM accounts WHERE called = ?');
  const byId = db.prepare('SELECT * FROM accounts WHERE id = ?');
  const byToken = db.prepare(
    'SELECT accounts.id, accounts.name, tokens.used FROM tokens JOIN accounts ON accounts.id = account WHERE hash = ?',
  );
  const touch = db.prepare('UPDATE tokens SET used = ? WHERE hash = ?');
  db.prepare('DELETE FROM tokens WHERE used < ?').run(Date.now() - TOKEN_LIFE_MS);

  /** Which sign-in a request came with. */
  const signIns = new WeakMap<Account, string>();

  doors.accountOf = (token) => {
    const hash = tokenHash(token);
    const row = byToken.get(hash) as (Account & { used: number }) | undefined;
    const now = Date.now();
    if (!row || row.used < now - TOKEN_LIFE_MS) return null;
    if (row.used < now - TOKEN_TOUCH_MS) touch.run(now, hash);
    const account = { id: row.id, name: row.name };
    signIns.set(account, hash);
    return account;
  };

  /** The name comes back as it was registered, however it was typed now. */
  function signIn(account: number, name: string): { token: string; name: string } {
    const token = randomBytes(32).toString('base64url');
    db.prepare('INSERT INTO tokens (hash, account, used) VALUES (?, ?, ?)').run(tokenHash(token), account, Date.now());
    return { token, name };
  }

  /** Why somebody can't be called this, or why nobody new is let in now. */
  function refusal(name: string, from: string): string | undefined {
    const fault = nameFault(name);
    if (fault) return fault;
    if (byName.get(nameKey(name))) return 'taken';
    if (!OWN_MACHINE.test(from) && !allowed(`newcomers ${from}`, NEWCOMERS_OF_ADDRESS)) return 'regday';
    return allowed('newcomers', NEWCOMERS) ? undefined : 'limit';
  }

  /** Without a password, as `hash` says by being empty, only Google opens the account. */
  function add(name: string, hash: string): SignedIn {
    const made = db
      .prepare('INSERT INTO accounts (name, called, pass, made) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING')
      .run(name, nameKey(name), hash, Date.now());
    return made.changes ? signIn(Number(made.lastInsertRowid), name) : { err: 'taken' };
  }

  async function register(name: string, pass: unknown, age: unknown, from: string): Promise<SignedIn> {
    const fault = nameFault(name);
    if (fault) return { err: fault };
    if (!soundPassword(pass)) return { err: 'pass' };
    if (age !== 1) return { err: 'age' };
    const err = refusal(name, from);
    if (err) return { err };
    const hash = await inLine({ from, name, known: false }, () => hashPassword(pass));
    return hash ? add(name, hash) : { err: 'limit' };
  }

  async function logIn(name: string, pass: unknown, from: string): Promise<SignedIn> {
    if (!isName(name) || !soundPassword(pass)) return { err: 'wrong' };
    // Whoever guesses elsewhere doesn't lock the owner out.
    const key = `sign-in ${nameKey(name)} ${from}`;
    // Counted before the slow part: a hundred guesses at once are a hundred guesses.
    if (!allowed(key, SIGN_INS)) return { err: 'limit' };
    const row = byName.get(nameKey(name)) as AccountRow | undefined;
    const right = await inLine({ from, name, known: row !== undefined }, () => matches(pass, row?.pass));
    if (right === null) return { err: 'limit' };
    if (!right || !row) return { err: 'wrong' };
    forget(key);
    return signIn(row.id, row.name);
  }

  const byGoogle = db.prepare(
    'SELECT accounts.id, accounts.name FROM google_accounts JOIN accounts ON accounts.id = account WHERE subject = ?',
  );
  const join = db.prepare(
    'INSERT OR IGNORE INTO google_accounts (subject, account) SELECT ?, id FROM accounts WHERE called = ?',
  );

  const passwordSignIn: Operation<'passwordSignIn'> = async (_who, args, from) => {
    const { mode, name, pass, age, steam, google: note } = args;
    // Without a key of the provider nobody can tell whose credential it is.
    if (steam) return { err: 'off' };
    const subject = note ? await google(String(note)) : null;
    if (note && !subject) return { err: 'off' };
    const called = tidyName(name);
    const answer = await (mode === 'register' ? register(called, pass, age, from) : logIn(called, pass, from));
    if (subject && 'token' in answer) join.run(subject, nameKey(called));
    return answer;
  };

  const externalSignIn: Operation<'externalSignIn'> = async (_who, { via, credential, name }, from) => {
    const subject = via === 'google' ? await google(String(credential)) : null;
    if (!subject) return { err: 'off' };
    const known = byGoogle.get(subject) as Account | undefined;
    if (known) return signIn(known.id, known.name);
    if (name === undefined) return { err: 'new' };
    const called = tidyName(name);
    const err = refusal(called, from);
    if (err) return { err };
    const answer = add(called, '');
    if ('token' in answer) join.run(subject, nameKey(called));
    return answer;
  };

  /** An operation for somebody who is signed in. */
  const own =
    <N extends OwnCall>(answer: (who: Account, args: Args<N>) => ReturnType<Operation<N>>): Operation<N> =>
    (who, args) =>
      who ? answer(who, args) : { err: 'auth' };

  const signOut = own<'signOut'>((who) => {
    const hash = signIns.get(who);
    if (!hash) return { err: 'auth' };
    db.prepare('DELETE FROM tokens WHERE hash = ?').run(hash);
    leave(who.id, 'auth', { signIn: hash });
    return {};
  });

  const changePassword = own<'changePassword'>(async (who, { old, pass }) => {
    if (!soundPassword(pass)) return { err: 'pass' };
    const key = `password ${who.id}`;
    if (!allowed(key, SIGN_INS)) return { err: 'limit' };
    const row = byId.get(who.id) as AccountRow | undefined;
    if (!soundPassword(old) || !(await matches(old, row?.pass))) return { err: 'wrong' };
    forget(key);
    if (old === pass) return { err: 'same' };
    const hash = await hashPassword(pass);
    const but = signIns.get(who) ?? '';
    // Whoever knew the old password is out.
    db.transaction(() => {
      db.prepare('UPDATE accounts SET pass = ? WHERE id = ?').run(hash, who.id);
      db.prepare('DELETE FROM tokens WHERE account = ? AND hash != ?').run(who.id, but);
    })();
    leave(who.id, 'auth', { but });
    return {};
  });

  const deleteAccount = own<'deleteAccount'>((who, { name }) => {
    if (typeof name !== 'string' || nameKey(name) !== nameKey(who.name)) return { err: 'name' };
    leave(who.id, 'deleted');
    db.prepare('DELETE FROM accounts WHERE id = ?').run(who.id);
    return {};
  });

  return {
    byId: (id) => {
      const row = byId.get(id) as AccountRow | undefined;
      return row && { id: row.id, name: row.name };
    },
    signInOf: tokenHash,
    operations: { passwordSignIn, externalSignIn, signOut, changePassword, deleteAccount },
  };
}
