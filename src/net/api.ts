import { MINUTE_MS } from '../core/spans';
import { readStored, writeStored } from '../settings/store';
import { server } from './address';
import {
  type Answered,
  type CallArgs,
  type CallName,
  type Calls,
  LIGHT,
  type OpAnswer,
  type OpArgs,
  type OpCallName,
  type OpCalls,
  type OpOf,
  type Outcome,
} from './calls';
import { credentials } from './credentials';
import { pageClock } from './serverclock';

/** After so long a try is given up. */
const PATIENCE_MS = 10_000;
/** For so long a deed is tried again; the server knows its number for longer. Whoever isn't signed in looks at a form meanwhile. */
const DEED_MS = { lord: 10 * MINUTE_MS, stranger: MINUTE_MS / 2 } as const;
const PAUSE_MS = { first: 500, last: 4000 } as const;
/** Then the lord hears that he still waits. */
const SILENT_MS = 5000;

interface Deed {
  readonly name: string;
  readonly body: string;
  /** Nobody can guess it. */
  readonly number: string;
  readonly until: number;
}

/** A device that sleeps may stop the page's clock, but not its own: the server doesn't know a number for ever. */
const latest = (): number => Math.max(pageClock(), Date.now());

/** The game listens here to how its deeds fare. */
export const deeds = {
  /** A call has set out that changes something. */
  begun: (_answer: Promise<Outcome>): void => {},
  /** One has had no answer for some seconds, while no other was waiting for so long. */
  silent: (): void => {},
};

const UNREACHABLE = { err: 'net' } as const;
/** It may have arrived all the same. */
const UNKNOWN = { err: 'silent' } as const;

/** One try: null without an answer of the game's server. */
async function send(path: string, token: string, body: string): Promise<Outcome | null> {
  try {
    const response = await fetch(`${server.base}/api/op/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }) },
      body,
      signal: AbortSignal.timeout(PATIENCE_MS),
    });
    const answer: unknown = await response.json();
    const told = typeof answer === 'object' && answer !== null && !Array.isArray(answer);
    // Whoever stands between the two has no refusals of the game.
    return told && (response.ok || 'err' in answer) ? answer : null;
  } catch {
    return null;
  }
}

// Deeds

/** Those without an answer yet, by what is asked. */
const waiting = new Map<string, { readonly deed: Deed; readonly answer: Promise<Outcome> }>();
/** For how many of them the lord has waited some seconds. */
let silent = 0;

const LEFT = 'vandrith_deeds';
interface Left {
  readonly lord: string;
  readonly left: readonly Deed[];
}

/** For the next page, should this one be loaded anew. A password is written down nowhere. */
function keepDeeds(): void {
  if (!credentials.token) return;
  const left = [...waiting.values()].map(({ deed }) => deed).filter(({ body }) => !body.includes('"pass"'));
  const kept: Left = { lord: credentials.name, left };
  writeStored('sessionStorage', LEFT, left.length ? JSON.stringify(kept) : null);
}

const newNumber = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');

/** A server without its lord's city in hand refuses: after a tunnel the order may be there before the city is. */
const isSettled = (answer: Outcome | null): answer is Outcome => answer !== null && answer.err !== 'offline';

/** Tries until there is an answer or the time is up, always under the same number. */
async function insist({ name, body, number, until }: Deed, token: string): Promise<Outcome> {
  let answer: Outcome | null = null;
  for (let pause: number = PAUSE_MS.first; latest() < until; pause = Math.min(2 * pause, PAUSE_MS.last)) {
    answer = await send(`${name}?n=${number}`, token, body);
    if (isSettled(answer)) return answer;
    await new Promise((later) => setTimeout(later, pause));
  }
  // Whoever isn't signed in may press again: his password leads him on.
  return answer ?? (token ? UNKNOWN : UNREACHABLE);
}

function tellSilence(answer: Promise<Outcome>): void {
  let late = false;
  const timer = setTimeout(() => {
    late = true;
    if (silent++ === 0) deeds.silent();
  }, SILENT_MS);
  void answer.then(() => {
    clearTimeout(timer);
    if (late) silent--;
  });
}

/** Whoever orders the same thing while it waits for its answer gets that one. */
function act(deed: Deed): Promise<Outcome> {
  const { token } = credentials;
  const key = `${token} ${deed.name} ${deed.body}`;
  const known = waiting.get(key);
  if (known) return known.answer;
  // One after the other: of two choices the later one counts.
  const before = [...waiting.values()].filter(({ deed: { name } }) => name === deed.name).at(-1);
  const answer = (before ? before.answer.then(() => insist(deed, token)) : insist(deed, token)).finally(() => {
    waiting.delete(key);
    keepDeeds();
  });
  waiting.set(key, { deed, answer });
  keepDeeds();
  tellSilence(answer);
  deeds.begun(answer);
  return answer;
}

/** Asks on for what the page before this one has ordered and never heard of. */
export function askOn(): readonly Promise<Outcome>[] {
  const { lord, left } = JSON.parse(readStored('sessionStorage', LEFT) ?? '{"left":[]}') as Left;
  return lord === credentials.name ? left.filter(({ until }) => latest() < until).map(act) : [];
}

// The doors

async function ask<T>(name: string, args: object, light: string): Promise<Answered<T>> {
  const body = JSON.stringify(args);
  const { token } = credentials;
  const until = latest() + (token ? DEED_MS.lord : DEED_MS.stranger);
  const answer = Object.hasOwn(LIGHT, light)
    ? ((await send(name, token, body)) ?? UNREACHABLE)
    : await act({ name, body, number: newNumber(), until });
  return answer as Answered<T>;
}

/**
 * Asks the server for something. Never rejects: a refusal or a lost connection is an answer with `err`.
 * What only reads is given up after ten seconds, with `net`. What changes something is done once or not at all: it is asked again
 * under its number until the server has answered. After ten minutes without a line the answer is `silent`.
 */
export const call = <N extends CallName>(name: N, ...[args]: CallArgs<N>): Promise<Answered<Calls[N]['answer']>> =>
  ask(name, args ?? {}, name);

/** The same for a call of many kinds: `callOp('allyOp', 'apply', { ally })`. */
export const callOp = <N extends OpCallName, O extends OpOf<N>>(
  name: N,
  op: O,
  args: OpArgs<OpCalls[N][O]>,
): Promise<Answered<OpAnswer<OpCalls[N][O]>>> => ask(name, { op, ...(args as object) }, `${name}.${op}`);
