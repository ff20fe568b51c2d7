import { isRecord } from '../core/outside';
import { server } from './address';
import type { Outcome } from './calls';

/** After so long a try is given up. */
const PATIENCE_MS = 10_000;

/** One try: null without an answer of the game's server. `stop` ends it before its time. */
export async function send(
  path: string,
  token: string,
  body: string,
  stop = new AbortController(),
): Promise<Outcome | null> {
  const late = setTimeout(() => stop.abort(), PATIENCE_MS);
  try {
    const response = await fetch(`${server.base}/api/op/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body,
      signal: stop.signal,
    });
    const answer: unknown = await response.json();
    // The sign-in page of a hotel, or a proxy, may answer in the server's place: that is none of the game's refusals.
    return isRecord(answer) && (response.ok || 'err' in answer) ? answer : null;
  } catch {
    return null;
  } finally {
    clearTimeout(late);
  }
}

/** A sign of life is small: on a line that takes longer for it no page would come. */
const SIGN_MS = 5000;

/** Whether the server can be reached just now. */
export async function hasLine(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(SIGN_MS);
    const answer = await fetch(`${server.base}/api/flags`, { cache: 'no-store', signal });
    // Others who answer in the server's place, such as a hotel's sign-in, send a page.
    return typeof (await answer.json()) === 'object';
  } catch {
    return false;
  }
}
