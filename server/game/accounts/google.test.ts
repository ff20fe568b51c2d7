import { generateKeyPairSync, sign } from 'node:crypto';
import Libsql from 'libsql';
import { expect, test } from 'vitest';
import { doors } from '../../http';
import { openAccounts } from './accounts';
import { googleCheck } from './google';

const { privateKey, publicKey } = generateKeyPairSync('rsa', { modulusLength: 2048 });
const stranger = generateKeyPairSync('rsa', { modulusLength: 2048 }).privateKey;
const check = googleCheck('our-game', async () => [{ ...publicKey.export({ format: 'jwk' }), kid: 'k1' }]);

const pack = (value: object): string => Buffer.from(JSON.stringify(value)).toString('base64url');
function note(claims: object = {}, { key = privateKey, alg = 'RS256' } = {}): string {
  const told = { iss: 'https://accounts.google.com', aud: 'our-game', sub: '77', exp: Date.now() / 1000 + 60 };
  const text = `${pack({ alg, kid: 'k1' })}.${pack({ ...told, ...claims })}`;
  return `${text}.${sign('RSA-SHA256', Buffer.from(text), key).toString('base64url')}`;
}

test.each([
  ['a note for this game', note(), '77'],
  ['one for another game', note({ aud: 'theirs' }), null],
  ['an old one', note({ exp: 1000 }), null],
  ['one from elsewhere', note({ iss: 'https://example.org' }), null],
  ['one that somebody else has signed', note({}, { key: stranger }), null],
  ['one that names no signature', note({}, { alg: 'none' }), null],
  ['nonsense', 'a.b.c', null],
])('Google vouches for somebody by %s: %s', async (_what, text, subject) => {
  expect(await check(text)).toBe(subject);
});

test('a new password also shuts out whoever has joined his Google account to the old one', async () => {
  const { operations } = openAccounts(new Libsql(':memory:'), () => {}, check);
  const sign = (more: object) =>
    operations.passwordSignIn(null, { name: 'Ada', pass: 'stronghold', age: 1, ...more }, '127.0.0.1');
  const { token } = (await sign({ mode: 'register' })) as { token: string };
  expect(await sign({ mode: 'login', google: note() })).toMatchObject({ name: 'Ada' });
  const change = { old: 'stronghold', pass: 'fortress' };
  expect(await operations.changePassword(doors.accountOf(token), change, '')).toEqual({});
  expect(await operations.externalSignIn(null, { via: 'google', credential: note() }, '')).toEqual({ err: 'new' });
});

test('somebody from Google founds a city once and finds it again, by that way only', async () => {
  const { operations } = openAccounts(new Libsql(':memory:'), () => {}, check);
  const come = (name?: string) =>
    operations.externalSignIn(null, { via: 'google', credential: note(), name }, '127.0.0.1');
  const guess = (pass: string, google?: string) =>
    operations.passwordSignIn(null, { mode: 'login', name: 'Işık', pass, google }, '127.0.0.1');
  expect(await come()).toEqual({ err: 'new' });
  expect(await come('x')).toEqual({ err: 'name' });
  expect(await come('Işık')).toMatchObject({ name: 'Işık' });
  expect(await come()).toMatchObject({ name: 'Işık', token: expect.any(String) });
  expect(await guess('guessing')).toEqual({ err: 'wrong' });
  expect(await guess('guessing', 'a.b.c')).toEqual({ err: 'off' });
});
