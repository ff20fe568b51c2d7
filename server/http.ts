import type { IncomingMessage, ServerResponse } from 'node:http';
import { type BlockList, isIP } from 'node:net';
import type { Duplex } from 'node:stream';
import { gzipSync } from 'node:zlib';
import { isRecord } from '../src/core/outside';
import { CALL_MS } from '../src/core/spans';
import type { CallName, Calls, OpAnswer, OpArgs, OpCallName, OpCalls } from '../src/net/calls';
import type { RefusalOf } from '../src/net/refusals';
import { BOUNDS, type Bounds, readJson } from './bounds';
import { complain, Stopped } from './game/faults';
import { priceRead } from './game/price';
import { readProxies } from './settings';

/** Who asks, as the sign-in knows them. */
export interface Account {
  readonly id: number;
  readonly name: string;
}

type AnyCall = CallName | OpCallName;
type FieldsOf<T> = T extends unknown ? keyof T : never;
type SentFields<N extends AnyCall> = N extends CallName
  ? FieldsOf<Calls[N]['args']>
  : N extends OpCallName
    ? 'op' | FieldsOf<OpArgs<OpCalls[N][keyof OpCalls[N]]>>
    : never;
type Told<N extends AnyCall> = N extends CallName
  ? Calls[N]['answer']
  : N extends OpCallName
    ? OpAnswer<OpCalls[N][keyof OpCalls[N]]>
    : never;

/** What came with a call: nothing of it has been checked. */
export type Args<N extends AnyCall = AnyCall> = { readonly [K in SentFields<N>]?: unknown };
/** Bytes are JSON that is ready to be sent. Without `then`, a promise of anything would do for an answer that tells nothing. */
type Answer<N extends AnyCall> =
  | (Told<N> & { readonly err?: undefined; readonly then?: undefined })
  | { readonly err: RefusalOf<N> | 'auth' }
  | Buffer;

/**
 * Answers a call of the page, or refuses it with a code: then nothing has been done, and after `offline` the page asks again
 * by itself. `who` is null without a valid sign-in; `from` is the address that the call came from. `ordered`: when its lord
 * pressed for it; the call may have waited for a line since.
 */
export type Operation<N extends AnyCall> = (
  who: Account | null,
  args: Args<N>,
  from: string,
  ordered?: number,
) => Answer<N> | Promise<Answer<N>>;

/** Some of the operations, as the part of the server gives them that answers them. */
export type Operations<N extends AnyCall = AnyCall> = { readonly [K in N]: Operation<K> };

/** A GET address of the server's own. */
type Route = (req: IncomingMessage, res: ServerResponse, url: URL) => Promise<void> | void;

/** `POST /api/op/<name>`: every row of the table of calls. */
const operations = new Map<string, (who: Account | null, args: object, from: string, ordered: number) => unknown>();

export function openOperations(all: Operations): void {
  for (const [name, operation] of Object.entries(all)) operations.set(name, operation);
}

/** Whole paths, such as `/api/status`. */
export const ROUTES = new Map<string, Route>();

/** A call that its page repeats until it has the answer. */
export interface Numbered {
  readonly who: Account | null;
  readonly name: string;
  readonly number: string;
  readonly args: object;
  /** The page that plays, as it names itself, and when it has asked; an older one says neither. */
  readonly page: string;
  readonly sent: number;
  /** Earlier pages of the same device that have asked for it, and when its lord pressed. */
  readonly before: readonly string[];
  readonly ordered: number;
}

/** What the game hangs into the server besides its tables. */
interface Doors {
  /** Acts on a number once: whoever asks with it again hears what has come of it. */
  once(call: Numbered, act: () => unknown): unknown;
  /** The account of a bearer token, null for an unknown or expired one. */
  accountOf(token: string): Account | null;
  /** A connection that wants to become the game's socket. */
  onSocket(req: IncomingMessage, socket: Duplex, head: Buffer): void;
}

export const doors: Doors = {
  once: (_call, act) => act(),
  accountOf: () => null,
  onSocket: (_req, socket) => socket.destroy(),
};

/** Who sent a request; null without a valid sign-in. */
export function callerOf(req: IncomingMessage): Account | null {
  const token = /^Bearer (\S+)$/i.exec(req.headers.authorization ?? '')?.[1];
  return token ? doors.accountOf(token) : null;
}

const OPERATION_PATH = '/api/op/';
/** A number comes in the address, which passes every proxy and needs no leave for a page from elsewhere. */
export const isCallNumber = (text: unknown): text is string => typeof text === 'string' && /^[0-9a-f]{32}$/.test(text);
const UNREACHABLE = { err: 'net' };
/** For an unsound or too long request of somebody who isn't signed in: his sign-in may have ended. */
const UNKNOWN = { err: 'auth' };
/** Nothing has come of it. */
const FAILED = { err: 'server' };
const OWN_PROXIES = readProxies();

export const packed = (value: unknown): Buffer =>
  Buffer.isBuffer(value) ? value : Buffer.from(JSON.stringify(value ?? {}));

/** Shorter answers fit into one packet as they are. */
const PACKET = 1400;

export function sendJson(res: ServerResponse, value: unknown, status = 200): void {
  const text = packed(value);
  const zip = text.length > PACKET && /\bgzip\b/.test(String(res.req.headers['accept-encoding']));
  const body = zip ? gzipSync(text, { level: 1 }) : text;
  res.writeHead(status, {
    'content-type': 'application/json; charset=utf-8',
    ...(zip && { 'content-encoding': 'gzip' }),
    'content-length': body.length,
    'cache-control': 'no-store',
  });
  res.end(body);
}

/** The address of a request; null for one that is none, such as `//`. */
export function addressOf({ url }: IncomingMessage): URL | null {
  try {
    return new URL(url ?? '/', 'http://game');
  } catch {
    return null;
  }
}

/**
 * Lets a page from elsewhere, such as the packaged app, read the answers: only from an origin that the server's owner has
 * named. True when the request was no more than the browser's question whether it may ask.
 */
export function greetOrigin(req: IncomingMessage, res: ServerResponse, origins: readonly string[]): boolean {
  const { origin } = req.headers;
  if (!origin || !origins.includes(origin)) return false;
  res.setHeader('access-control-allow-origin', origin);
  res.setHeader('vary', 'origin');
  if (req.method !== 'OPTIONS') return false;
  res.writeHead(204, {
    'access-control-allow-methods': 'GET, POST',
    'access-control-allow-headers': 'authorization, content-type',
    'access-control-max-age': '86400',
  });
  res.end();
  return true;
}

/** Answers what belongs to the game; false leaves the request to the page's files. */
export async function answerGame(
  req: IncomingMessage,
  res: ServerResponse,
  proxies: BlockList = OWN_PROXIES,
): Promise<boolean> {
  const url = addressOf(req);
  if (!url) {
    sendJson(res, UNREACHABLE, 400);
    return true;
  }
  const route = req.method === 'GET' || req.method === 'HEAD' ? ROUTES.get(url.pathname) : undefined;
  if (!route && !url.pathname.startsWith('/api/')) return false;
  try {
    if (route) await route(req, res, url);
    else if (req.method === 'POST' && url.pathname.startsWith(OPERATION_PATH)) {
      await operate(url, req, res, proxies);
    } else sendJson(res, UNREACHABLE, 404);
  } catch (error) {
    complain(`${req.method} ${url.pathname}`, error);
    // What a stop cuts short was no failure: without an answer the page asks the server again that starts next.
    if (res.headersSent || error instanceof Stopped) res.destroy();
    else sendJson(res, FAILED, 500);
  }
  return true;
}

export const OWN_MACHINE = /^(::ffff:)?127\.|^::1$/;

/** Where a request came from: each proxy that is believed says for whom it asks, the last one at the end. */
export function senderOf({ socket, headers }: Pick<IncomingMessage, 'socket' | 'headers'>, proxies: BlockList): string {
  const told = String(headers['x-forwarded-for'] ?? '').split(',');
  let address = socket.remoteAddress ?? '';
  while (isIP(address) && proxies.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')) {
    const before = told.pop()?.trim();
    if (!before) break;
    // Some add the port.
    address = isIP(before)
      ? before
      : before
          .slice(0, 64)
          .replace(/:\d+$/, '')
          .replace(/^\[|\]$/g, '');
  }
  return address;
}

/** Whose line an address belongs to: each home has ever so many of the newer kind, and their first half is the same. */
function lineOf(address: string): string {
  if (isIP(address) !== 6 || OWN_MACHINE.test(address) || address.includes('.')) return address;
  const [start = ''] = address.split('::');
  return [...start.split(':'), '0', '0', '0'].slice(0, 4).join(':');
}

/** When a call was made: now, unless the page says that it has waited. */
function orderedAt(told: string | null): number {
  const [now, at] = [Date.now(), Number(told)];
  return at > now - CALL_MS && at < now ? at : now;
}

async function operate(
  { pathname, searchParams }: URL,
  req: IncomingMessage,
  res: ServerResponse,
  proxies: BlockList,
): Promise<void> {
  const name = pathname.slice(OPERATION_PATH.length);
  const operation = operations.get(name);
  const most = callerOf(req) ? BOUNDS.call : BOUNDS.stranger;
  const body = await readBody(req, most);
  if (!operation) return sendJson(res, UNREACHABLE);
  const args = body && readArgs(body, most);
  if (!args) return sendJson(res, most === BOUNDS.call ? UNREACHABLE : UNKNOWN, 400);
  // His sign-in may have ended meanwhile.
  const who = callerOf(req);
  const ordered = orderedAt(searchParams.get('on'));
  const price = Number(searchParams.get('c') ?? Number.NaN);
  const act = (): unknown =>
    priceRead.run(price >= 0 ? price : undefined, () => operation(who, args, lineOf(senderOf(req, proxies)), ordered));
  const number = searchParams.get('n') ?? '';
  const [page = '', ...before] = searchParams.get('pg')?.split(',') ?? [];
  const asker = { page, before, sent: Number(searchParams.get('at') ?? Number.NaN), ordered };
  sendJson(res, await (isCallNumber(number) ? doors.once({ who, name, number, args, ...asker }, act) : act()));
}

/** Whatever reads it as a text or a number gets one: a record with a `toString` of its own would throw. */
const isReadable = (value: unknown): boolean =>
  typeof value !== 'object' ||
  value === null ||
  (!Object.hasOwn(value, 'toString') && !Object.hasOwn(value, 'valueOf') && Object.values(value).every(isReadable));

/** What comes with a request; null when it is too long or cut off. */
async function readBody(req: IncomingMessage, { bytes }: Bounds): Promise<Buffer | null> {
  const chunks: Buffer[] = [];
  let size = 0;
  try {
    for await (const chunk of req as AsyncIterable<Buffer>) {
      size += chunk.length;
      // The rest is read and dropped, so that the answer still reaches the sender.
      if (size <= bytes) chunks.push(chunk);
      else chunks.length = 0;
    }
    return size <= bytes ? Buffer.concat(chunks) : null;
  } catch {
    return null;
  }
}

/** The JSON object in it; null when it is none. */
function readArgs(body: Buffer, most: Bounds): object | null {
  try {
    const value = body.length ? readJson(body, most) : {};
    return isRecord(value) && isReadable(value) ? value : null;
  } catch {
    return null;
  }
}
