import { readSetting, writeSetting, writeStored } from '../settings/store';
import { call } from './api';
import type { Answered } from './calls';
import { ALLY_PLACE, credentials, ordersPlace } from './credentials';
import { forgetDrafts } from './drafts';
import { forgetCity } from './handover';
import { forgetCalls, newNumber } from './unanswered';

/** Where an account outside the game comes from. */
export type Provider = 'steam' | 'google';

interface SignIn {
  readonly token?: string;
  /** Code of a refusal. */
  readonly err?: string;
}

/** By it the server knows a device on which a lord has signed in before; it tells nothing else. */
const DEVICE = 'vd_door';

function deviceMark(): string {
  const kept = readSetting(DEVICE);
  if (kept) return kept;
  const mark = newNumber();
  writeSetting(DEVICE, mark);
  return mark;
}

/** Keeps a granted sign-in on this device. */
function keep(
  { token, err, name }: Answered<{ readonly token: string; readonly name?: string }>,
  typed: string,
  founded: boolean,
): SignIn {
  if (typeof token !== 'string' || !token) return { err: err ?? 'server' };
  // The account's own spelling, whatever was typed.
  credentials.name = typeof name === 'string' && name ? name : typed;
  credentials.token = token;
  // An earlier lord of that name has left them.
  if (founded) {
    writeStored('localStorage', ordersPlace(credentials.name), null);
    writeStored('localStorage', ALLY_PLACE, null);
    forgetCity();
    forgetCalls();
    forgetDrafts();
  }
  return { token };
}

/** `extra` holds the credential of an account to be linked, and `age` 1 for a new player. */
export async function passwordSignIn(
  mode: 'login' | 'register',
  name: string,
  pass: string,
  extra: Readonly<Record<string, unknown>> = {},
): Promise<SignIn> {
  return keep(
    await call('passwordSignIn', { ...extra, mode, name, pass, device: deviceMark() }),
    name,
    mode === 'register',
  );
}

/** `name` is the one that a new player has chosen. */
export async function externalSignIn(via: Provider, credential: string, name?: string): Promise<SignIn> {
  return keep(
    await call('externalSignIn', { via, credential, name, device: deviceMark() }),
    name ?? credentials.name,
    name !== undefined,
  );
}
