/*
 * Checks that hashPassword and matches treat the composed and the decomposed spelling of a
 * password as one, also for hashes stored in either spelling.
 */
import { scryptSync } from 'node:crypto';
import { expect, test } from 'vitest';
import { hashPassword, matches } from './passwords';

/** As accounts were stored whose letters had come apart from their marks. */
function asTyped(password: string): string {
  const salt = Buffer.alloc(16, 7);
  // N, r, p and the key length have to equal those in passwords.ts, or matches derives another
  // key.
  const key = scryptSync(password, salt, 32, { N: 32_768, r: 8, p: 1, maxmem: 64 * 1024 * 1024 });
  return `${salt.toString('base64')}:${key.toString('base64')}`;
}

test('a password opens its account from every keyboard, and no other one does', async () => {
  const [whole, apart] = ['şifreğü'.normalize('NFC'), 'şifreğü'.normalize('NFD')];
  for (const stored of [await hashPassword(apart), await hashPassword(whole), asTyped(apart), asTyped(whole)]) {
    expect(await matches(whole, stored)).toBe(true);
    expect(await matches(apart, stored)).toBe(true);
    expect(await matches('sifregu', stored)).toBe(false);
  }
});
