import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { PASSWORD_LENGTH } from '../../../src/core/lordname';

/** Passwords are stored stretched, so that nobody can read them back. */

const COST = { N: 32_768, r: 8, p: 1, maxmem: 64 * 1024 * 1024 } as const;

function stretch(password: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(password, salt, 32, COST, (error, key) => (error ? reject(error) : resolve(key)));
  });
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return `${salt.toString('base64')}:${(await stretch(password, salt)).toString('base64')}`;
}

/** Takes as long for an unknown name, so that the time tells nobody which names exist. */
export async function matches(password: string, stored: string | undefined): Promise<boolean> {
  const [salt = '', key = ''] = (stored ?? '').split(':');
  const wanted = Buffer.from(key, 'base64');
  const found = await stretch(password, Buffer.from(salt, 'base64'));
  return wanted.length === found.length && timingSafeEqual(wanted, found);
}

export const soundPassword = (v: unknown): v is string =>
  typeof v === 'string' && v.length >= PASSWORD_LENGTH.least && v.length <= PASSWORD_LENGTH.most;
