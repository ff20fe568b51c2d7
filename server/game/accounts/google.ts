import { createPublicKey, type JsonWebKey, verify } from 'node:crypto';
import { HOUR_MS } from '../../../src/core/spans';
import { complain } from '../faults';

/** Whom Google vouches for: the signed note that its sign-in gives to the page. */

const KEYS_URL = 'https://www.googleapis.com/oauth2/v3/certs';
const ISSUERS: readonly unknown[] = ['https://accounts.google.com', 'accounts.google.com'];
/** Google changes its keys every few days and says long before. */
const KEYS_LIFE_MS = HOUR_MS;
const PATIENCE_MS = 8000;
const NOTE_MAX = 8000;

type GoogleKey = JsonWebKey & { readonly kid?: string };
/** Answers Google's own number for somebody, null when the note is none, for another game or out of date. */
export type GoogleCheck = (note: string) => Promise<string | null>;

async function fetchKeys(): Promise<readonly GoogleKey[]> {
  const answer = await fetch(KEYS_URL, { signal: AbortSignal.timeout(PATIENCE_MS) });
  if (!answer.ok) throw new Error(`Google's keys: ${answer.status}`);
  return ((await answer.json()) as { keys: GoogleKey[] }).keys;
}

const unpack = (part: string): Record<string, unknown> => {
  const value: unknown = JSON.parse(Buffer.from(part, 'base64url').toString('utf8'));
  return value && typeof value === 'object' ? (value as Record<string, unknown>) : {};
};

/** `client` is the game's number at Google; without one nobody can come from there. */
export function googleCheck(client: string, load = fetchKeys): GoogleCheck {
  let keys: readonly GoogleKey[] = [];
  let loadedAt = Number.NEGATIVE_INFINITY;

  async function keyOf(id: unknown): Promise<GoogleKey | undefined> {
    if (Date.now() - loadedAt > KEYS_LIFE_MS) {
      keys = await load();
      loadedAt = Date.now();
    }
    return keys.find(({ kid }) => kid === id);
  }

  return async (note) => {
    const [head = '', body = '', seal = '', ...rest] = note.split('.');
    if (!client || !seal || rest.length || note.length > NOTE_MAX) return null;
    try {
      const { alg, kid } = unpack(head);
      const key = alg === 'RS256' ? await keyOf(kid) : undefined;
      if (!key) return null;
      const sealed = Buffer.from(`${head}.${body}`);
      const lock = createPublicKey({ key, format: 'jwk' });
      if (!verify('RSA-SHA256', sealed, lock, Buffer.from(seal, 'base64url'))) return null;
      const { iss, aud, exp, sub } = unpack(body);
      const current = typeof exp === 'number' && exp * 1000 > Date.now();
      return current && aud === client && ISSUERS.includes(iss) && typeof sub === 'string' && sub ? sub : null;
    } catch (error) {
      complain('A sign-in with Google could not be checked', (error as Error).message);
      return null;
    }
  };
}
