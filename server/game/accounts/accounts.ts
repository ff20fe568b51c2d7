import { dayKey } from '../../../src/core/calendar';
import { GUESSES, isName } from '../../../src/core/lordname';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { type Account, type Args, doors, type Operation, type Operations, OWN_MACHINE } from '../../http';
import { isOn } from '../../settings';
import { allowed, forget } from '../attempts';
import { nameKey, tidyName } from '../names';
import { type AccountStore, openAccountStore, type SignedIn, tokenHash } from './accountstore';
import { type GoogleCheck, googleCheck } from './google';
import { inLine } from './passwordline';
import { hashPassword, matches, soundPassword } from './passwords';
import { isRude } from './rude';

/** Lords come in, by a password or by Google, and go. */

const WRONG_PASSWORDS = { most: GUESSES.most, within: GUESSES.minutes * MINUTE_MS } as const;
/** New accounts on the whole server. */
const NEWCOMERS = { most: 60, within: MINUTE_MS } as const;
/** New accounts from one address: a house full of friends has only one. */
const NEWCOMERS_OF_ADDRESS = { most: 50, within: DAY_MS } as const;
/** Within this time a newcomer asks again who was never answered. */
const UNHEARD_MS = 10 * MINUTE_MS;
/** More than there can be in that time. */
const BIRTHPLACES = 1000;
type OwnCall = 'signOut' | 'changePassword' | 'deleteAccount';

export interface Accounts {
  readonly operations: Operations<'passwordSignIn' | 'externalSignIn' | OwnCall>;
  byId(id: number): Account | undefined;
  named(name: string): Account | undefined;
  /** For whoever runs the server: another password, or with an empty one nobody gets in. All his sign-ins end. */
  relock(account: Account, pass: string): Promise<void>;
  remove(account: Account): void;
  /** Marks a sign-in without holding its token; the same for every connection that uses it. */
  signInOf(token: string): string;
}

/** Tells an account's connections that it is over: `signIn` ends one sign-in, `but` all except one. */
export type Leaving = (
  account: number,
  why: 'auth' | 'deleted',
  which?: { readonly signIn?: string; readonly but?: string },
) => void;

type Answer = SignedIn | { readonly err: RefusalIn<'account'> };

function nameFault(name: string): 'name' | 'rude' | undefined {
  if (!isName(name)) return 'name';
  return isRude(name) ? 'rude' : undefined;
}

/** Why nobody new of that name is let in now. */
function refusal(store: AccountStore, name: string, from: string): 'closed' | 'taken' | 'regday' | 'limit' | undefined {
  if (!isOn(process.env, 'VANDRITH_NEWCOMERS')) return 'closed';
  if (store.byName(name)) return 'taken';
  const today = `newcomers ${from} ${dayKey(Date.now())}`;
  if (!OWN_MACHINE.test(from) && !allowed(today, NEWCOMERS_OF_ADDRESS)) return 'regday';
  return allowed('newcomers', NEWCOMERS) ? undefined : 'limit';
}

/** Where somebody stands at the door. */
interface Visitor {
  /** His address; friends in one house or school share it. */
  readonly from: string;
  /** The mark of his device; an older page has none. */
  readonly device: string;
}

const DEVICE_LENGTH = 64;
const visitor = (from: string, device: unknown): Visitor => ({
  from,
  device: typeof device === 'string' && device.length <= DEVICE_LENGTH ? device : '',
});

/**
 * Where the latest accounts were made, by name, until their lords have heard of it; a server that has started anew doesn't know
 * it of those before.
 */
const birthplaces = new Map<string, Visitor | 'heard'>();

function noteBirthplace(name: string, at: Visitor | 'heard'): void {
  birthplaces.delete(name);
  birthplaces.set(name, at);
  const [oldest = ''] = birthplaces.keys();
  if (birthplaces.size > BIRTHPLACES) birthplaces.delete(oldest);
}

function settle(store: AccountStore, name: string, pass: string, { device }: Visitor): Answer {
  const id = store.add(name, pass);
  return id ? store.signIn({ id, name }, device) : { err: 'taken' };
}

async function register(
  store: AccountStore,
  { name, pass, age }: { name: string; pass: unknown; age: unknown },
  at: Visitor,
): Promise<Answer> {
  const fault = nameFault(name);
  if (fault) return { err: fault };
  if (!soundPassword(pass)) return { err: 'pass' };
  if (age !== 1) return { err: 'age' };
  if (store.byName(name)) return letInAgain(store, name, pass, at);
  const err = refusal(store, name, at.from);
  if (err) return { err };
  const hash = await inLine({ from: at.from, name, known: false }, () => hashPassword(pass));
  if (!hash) return { err: 'limit' };
  const answer = settle(store, name, hash, at);
  if ('err' in answer) return letInAgain(store, name, pass, at);
  noteBirthplace(name, at);
  return answer;
}

async function logIn(store: AccountStore, name: string, pass: unknown, at: Visitor): Promise<Answer> {
  if (!isName(name) || !soundPassword(pass)) return { err: 'wrong' };
  const { from, device } = at;
  const row = store.byName(name);
  // Counted by the device where its lord has signed in on it before, else by the address: whoever guesses somewhere else, or in the
  // same house, doesn't lock him out. Guesses at an old password don't count against a new one.
  const key = `sign-in ${nameKey(name)} ${row?.pass} ${row && store.knows(row.id, device) ? device : from}`;
  // Counted before the slow part: a hundred guesses at once are a hundred guesses.
  if (!allowed(key, WRONG_PASSWORDS)) return { err: 'locked' };
  const right = await inLine({ from, name, known: row !== undefined }, () => matches(pass, row?.pass));
  if (right === null) return { err: 'limit' };
  // The password may have been changed while this one waited for its turn.
  if (!right || !row || store.byId(row.id)?.pass !== row.pass) return { err: 'wrong' };
  forget(key);
  return store.signIn(row, device);
}

/**
 * Somebody registers a name that is taken. If that account was made a moment ago, with the same password and from the same device,
 * the first answer never reached him, and he is let in. From elsewhere, or once its lord has come in, the name is simply taken.
 */
async function letInAgain(store: AccountStore, name: string, pass: unknown, at: Visitor): Promise<Answer> {
  const known = store.byName(name);
  const born = birthplaces.get(name) ?? at;
  const same = born !== 'heard' && born.from === at.from && born.device === at.device;
  if (known?.name !== name || !same || known.made < Date.now() - UNHEARD_MS) return { err: 'taken' };
  const answer = await logIn(store, name, pass, at);
  return 'err' in answer && answer.err === 'wrong' ? { err: 'taken' } : answer;
}

const byPassword =
  (store: AccountStore, google: GoogleCheck): Operation<'passwordSignIn'> =>
  async (_who, { mode, name, pass, age, steam, google: note, device }, from) => {
    // Without a key of the provider nobody can tell whose credential it is.
    if (steam) return { err: 'off' };
    const subject = note ? await google(String(note)) : null;
    if (note && !subject) return { err: 'off' };
    const called = tidyName(name);
    const at = visitor(from, device);
    const answer = await (mode === 'register'
      ? register(store, { name: called, pass, age }, at)
      : logIn(store, called, pass, at));
    if (subject && 'token' in answer) store.joinGoogle(subject, called);
    return answer;
  };

const byGoogle =
  (store: AccountStore, google: GoogleCheck): Operation<'externalSignIn'> =>
  async (_who, { via, credential, name, device }, from) => {
    const subject = via === 'google' ? await google(String(credential)) : null;
    if (!subject) return { err: 'off' };
    const at = visitor(from, device);
    const known = store.byGoogle(subject);
    if (known) return store.signIn(known, at.device);
    if (name === undefined) return { err: 'new' };
    const called = tidyName(name);
    const err = nameFault(called) ?? refusal(store, called, from);
    if (err) return { err };
    // Without a password only Google opens the account.
    const answer = settle(store, called, '', at);
    if ('token' in answer) store.joinGoogle(subject, called);
    return answer;
  };

/** An operation for somebody who is signed in. */
const own =
  <N extends OwnCall>(answer: (who: Account, args: Args<N>) => ReturnType<Operation<N>>): Operation<N> =>
  (who, args) =>
    who ? answer(who, args) : { err: 'auth' };

export function openAccounts(
  db: Database,
  leave: Leaving,
  google: GoogleCheck = googleCheck(process.env.VITE_GOOGLE_CLIENT_ID ?? ''),
): Accounts {
  const store = openAccountStore(db);
  /** Which sign-in a request came with. */
  const signIns = new WeakMap<Account, string>();

  doors.accountOf = (token) => {
    const hash = tokenHash(token);
    const account = store.holderOf(hash);
    if (account) signIns.set(account, hash);
    if (account && typeof birthplaces.get(account.name) === 'object') noteBirthplace(account.name, 'heard');
    return account;
  };

  const signOut = own<'signOut'>((who) => {
    const hash = signIns.get(who);
    if (!hash) return { err: 'auth' };
    store.signOut(hash);
    leave(who.id, 'auth', { signIn: hash });
    return {};
  });

  const changePassword = own<'changePassword'>(async (who, { old, pass }) => {
    if (!soundPassword(pass)) return { err: 'pass' };
    // Whoever guesses in a sign-in that was left open doesn't keep the owner from shutting him out.
    const key = `password ${signIns.get(who) ?? who.id}`;
    if (!allowed(key, WRONG_PASSWORDS)) return { err: 'limit' };
    const row = store.byId(who.id);
    if (!row || !soundPassword(old) || !(await matches(old, row.pass))) return { err: 'wrong' };
    forget(key);
    if (old === pass) return { err: 'same' };
    const but = signIns.get(who) ?? '';
    // Whoever knew the old password is out.
    if (!store.changePassword(row, await hashPassword(pass), but)) return { err: 'wrong' };
    leave(who.id, 'auth', { but });
    return {};
  });

  function remove({ id }: Account): void {
    // First, as it may fail: then nobody is told that he is gone.
    store.remove(id);
    leave(id, 'deleted');
  }

  const deleteAccount = own<'deleteAccount'>((who, { name }) => {
    if (typeof name !== 'string' || nameKey(name) !== nameKey(who.name)) return { err: 'name' };
    remove(who);
    return {};
  });

  const plainly = (row?: Account): Account | undefined => row && { id: row.id, name: row.name };
  return {
    byId: (id) => plainly(store.byId(id)),
    named: (name) => plainly(store.byName(name)),
    async relock({ id }, pass) {
      const hash = pass && (await hashPassword(pass));
      const row = store.byId(id);
      if (!row || !store.changePassword(row, hash, '')) throw new Error('He has just left the game.');
      leave(id, 'auth');
    },
    remove,
    signInOf: tokenHash,
    operations: {
      passwordSignIn: byPassword(store, google),
      externalSignIn: byGoogle(store, google),
      signOut,
      changePassword,
      deleteAccount,
    },
  };
}
