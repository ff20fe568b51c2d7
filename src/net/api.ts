import { server } from './address';
import { credentials } from './credentials';

/** An answer of the server: its fields, or `err` with the code of a refusal; `net` means that it couldn't be reached. */
export interface Answer {
  readonly err?: string;
  readonly [field: string]: unknown;
}

const PATIENCE_MS = 10_000;

/** Asks the server to do something. Never rejects. */
export async function call(name: string, args: Readonly<Record<string, unknown>> = {}): Promise<Answer> {
  const token = credentials.token;
  try {
    const response = await fetch(`${server.base}/api/op/${encodeURIComponent(name)}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: JSON.stringify(args),
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const answer: unknown = await response.json();
    const sound = response.ok && typeof answer === 'object' && answer !== null && !Array.isArray(answer);
    return sound ? (answer as Answer) : { err: 'net' };
  } catch {
    return { err: 'net' };
  }
}
