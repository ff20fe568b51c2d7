import {
  type Answered,
  type CallArgs,
  type CallName,
  type Calls,
  FREE,
  LIGHT,
  type OpAnswer,
  type OpArgs,
  type OpCallName,
  type OpCalls,
  type OpOf,
} from './calls';
import { credentials } from './credentials';
import { send } from './send';
import { act, type Pressed, pressedNow, UNREACHABLE } from './unanswered';

async function ask<T>(name: string, args: object, kind: string, pressed?: Pressed): Promise<Answered<T>> {
  const body = JSON.stringify(args);
  const answer = Object.hasOwn(LIGHT, kind)
    ? ((await send(name, credentials.token, body)) ?? UNREACHABLE)
    : await act(name, body, pressed ?? pressedNow(Object.hasOwn(FREE, kind)));
  return answer as Answered<T>;
}

/**
 * Asks the server for something. Never rejects: a refusal or a lost connection is an answer with `err`.
 * What only reads is given up after ten seconds, with `net`. What changes something is done once or not at all: it is asked again
 * under its number until the server has answered. After ten minutes without a line the answer is `silent`, and `back` where its lord
 * has taken it back.
 */
export const call = <N extends CallName>(name: N, ...[args]: CallArgs<N>): Promise<Answered<Calls[N]['answer']>> =>
  ask(name, args ?? {}, name);

/**
 * The same for a call of many kinds: `callOp('allyOp', 'apply', { ally })`. One that has to wait for something first says for which
 * press it is: by then that is over, and its price would be lost.
 */
export const callOp = <N extends OpCallName, O extends OpOf<N>>(
  name: N,
  op: O,
  args: OpArgs<OpCalls[N][O]>,
  pressed?: Pressed,
): Promise<Answered<OpAnswer<OpCalls[N][O]>>> => ask(name, { op, ...(args as object) }, `${name}.${op}`, pressed);
