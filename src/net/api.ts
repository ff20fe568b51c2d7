import { server } from './address';
import type { Answered, CallArgs, CallName, Calls, OpAnswer, OpArgs, OpCallName, OpCalls, OpOf } from './calls';
import { credentials } from './credentials';

const PATIENCE_MS = 10_000;

/** Never rejects. */
async function ask<T>(name: string, args: object): Promise<Answered<T>> {
  const token = credentials.token;
  const unreachable = { err: 'net' } as Answered<T>;
  try {
    const response = await fetch(`${server.base}/api/op/${encodeURIComponent(name)}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body: JSON.stringify(args),
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const answer: unknown = await response.json();
    const sound = response.ok && typeof answer === 'object' && answer !== null && !Array.isArray(answer);
    return sound ? (answer as Answered<T>) : unreachable;
  } catch {
    return unreachable;
  }
}

/** Asks the server to do something. Never rejects: a refusal or a lost connection is an answer with `err`. */
export const call = <N extends CallName>(name: N, ...[args]: CallArgs<N>): Promise<Answered<Calls[N]['answer']>> =>
  ask(name, args ?? {});

/** The same for a call of many kinds: `callOp('allyOp', 'apply', { ally })`. */
export const callOp = <N extends OpCallName, O extends OpOf<N>>(
  name: N,
  op: O,
  args: OpArgs<OpCalls[N][O]>,
): Promise<Answered<OpAnswer<OpCalls[N][O]>>> => ask(name, { op, ...(args as object) });
