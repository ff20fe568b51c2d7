import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { PASSWORD_LENGTH } from '../../../src/core/lordname';

/** Passwords are stored stretched, so that nobody can read them back. */

const COST = { N: 32_768, r: 8, p: 1, maxmem: 64 * 1024 * 1024 } as const;

/** Some keyboards send a letter and its mark apart. */
const tidy = (password: string): string => password.normalize('NFC');

function stretch(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(password, salt, 32, COST, (error, key) => (error ? reject(error) : resolve(key)));
  });
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64')}:${(await stretch(tidy(password), salt)).toString('base64')}`;
}

/** Takes as long for an unknown name, so that the time tells nobody which names exist. */
export async function matches(password: string, stored: string | undefined): Promise<boolean> {
  const [salt = '', key = ''] = (stored ?? '').split(':');
  const wanted = Buffer.from(key, 'base64');
  // Older accounts have it as their first keyboard sent it.
  for (const form of new Set([tidy(password), password, password.normalize('NFD')])) {
    const found = await stretch(form, Buffer.from(salt, 'base64'));
    if (wanted.length === found.length && timingSafeEqual(wanted, found)) return true;
  }
  return false;
}

export const soundPassword = (v: unknown): v is string =>
  typeof v === 'string' && v.length >= PASSWORD_LENGTH.least && v.length <= PASSWORD_LENGTH.most;
