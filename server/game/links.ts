import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import type { Duplex } from 'node:stream';
import { type RawData, type WebSocket, WebSocketServer } from 'ws';
import type { Lang } from '../../src/core/language';
import type { ServerMessage } from '../../src/net/wire';
import { PROTOCOL_VERSION } from '../../src/net/wire';
import { BOUNDS, readJson } from '../bounds';
import { type Account, addressOf, doors } from '../http';
import { Allowance } from './allowance';
import { complain } from './faults';
import type { KnownCity } from './rules/jobs';

/** Connections of the game's socket: the handshake, the farewells and the check that somebody is still there. */

/** A save that was not packed is the largest thing that anybody sends. */
const FRAME_MAX = BOUNDS.save.bytes;
/** What a lord may send at once and each second, by all his connections; they are read no faster than that. */
const BYTES = [2 * FRAME_MAX, 512 * 1024] as const;
const MESSAGES = [600, 60] as const;
/** An arrival counts as so many messages: he is told how everything stands. */
const ARRIVAL = 20;
/** A list in a message counts as so many bytes: it takes as long to read. */
const LIST_BYTES = 100;
/** Packed, ever so many messages can arrive together: whoever is so far ahead of what he may send is cut off. */
const AHEAD_MS = 60_000;
/** Whoever leaves so much of what he asked for unread is cut off. */
const UNREAD_MAX = 32 * 1024 * 1024;
/** Bytes of a message that is worth packing, such as the record of an alliance. */
const PACKED_FROM = 1024;
const HEARTBEAT_MS = 30_000;
/** What a socket says that has ended without a word from the other side. */
const BROKEN = 1006;
/** Whoever sends a long message hears so often that it is coming in: on a slow line all that he asks waits behind it. */
const COMING_MS = 3000;

export interface Link {
  readonly ws: WebSocket;
  /** What carries it, and counts what has come in. */
  readonly socket: Socket;
  /** How much that was when its last message was whole: if it is more by now, the next one has begun. */
  taken: number;
  readonly account: Account;
  /** The sign-in that it came with, never the token itself. */
  readonly signIn: string;
  readonly lang: Lang;
  /** The lord whose city it watches, null for his own. */
  readonly watch: number | null;
  /** Its page understands differences between saves of the watched city; an older one only whole cities. */
  readonly adds: boolean;
  /** The watched city as this connection last got it. */
  shown: Uint8Array | null;
  /** The page that plays through it, as it names itself. */
  page: string;
  /** It has said that it comes to play: once, since its lord is then told how everything stands. */
  greeted: boolean;
  /** When its lord came to its page, by the server's own clock; 0 if that has only found its line again, or is out of sight. */
  came: number;
  /** When it took the city in hand. */
  seated: number;
  /** The server's orders on their way: number and time of sending. */
  readonly sent: Map<number, number>;
  /** The last save that came by this connection and was stored, if the next one may tell only what has changed since. */
  last: KnownCity | null;
}

export type Message = Readonly<Record<string, unknown>> & { readonly t: string };

interface Host {
  opened(link: Link): void;
  heard(link: Link, message: Message): void;
  saved(link: Link, save: Uint8Array): void;
  /** `broken`: without a farewell, as when a line dies. */
  closed(link: Link, broken: boolean): void;
}

export const isOpen = ({ ws }: Pick<Link, 'ws'>): boolean => ws.readyState === ws.OPEN;

export function sendFrame(link: Link, frame: Uint8Array | string): void {
  const { ws } = link;
  if (!isOpen(link)) return;
  if (ws.bufferedAmount > UNREAD_MAX) ws.terminate();
  // Frames of bytes are cities, which are packed already.
  else ws.send(frame, { compress: typeof frame === 'string' });
}

export const send = (link: Link, message: ServerMessage): void => sendFrame(link, JSON.stringify(message));

type Farewell = 'auth' | 'deleted' | 'elsewhere' | 'nowatch' | 'update';

function farewell(ws: WebSocket, why: Farewell): void {
  if (isOpen({ ws })) ws.send(JSON.stringify({ t: 'bye', why }));
  ws.close(1000, why);
}

export function dismiss({ ws }: Link, why: Farewell): void {
  // Whoever is signed out or gone has nothing more to say, however long his end stays open.
  if (why === 'auth' || why === 'deleted') ws.removeAllListeners('message');
  farewell(ws, why);
}

/** The token comes as a subprotocol when it may, so that no log of addresses keeps it. */
function tokenOf(req: IncomingMessage, url: URL): string {
  const offered = (req.headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim());
  return offered.find((name) => name.startsWith('vd.'))?.slice(3) ?? url.searchParams.get('token') ?? '';
}

const bytesOf = (data: RawData): Uint8Array =>
  Array.isArray(data) ? Buffer.concat(data) : data instanceof ArrayBuffer ? new Uint8Array(data) : data;

/** A save as text begins like this: it goes to the rules unread. */
const SAVE_TEXT = '{"t":"save"';
const startOf = (bytes: Uint8Array): string => Buffer.from(bytes.subarray(0, SAVE_TEXT.length)).toString('latin1');

function parse(bytes: Uint8Array, slowDown: Brake): Message {
  const message = readJson(bytes, BOUNDS.message, ({ lists }) => slowDown(LIST_BYTES * lists, 0));
  const sound = typeof message === 'object' && message !== null && 't' in message && typeof message.t === 'string';
  if (!sound) throw new Error('no message');
  return message as Message;
}

/** Whatever somebody's message breaks, only his connection ends. */
function guarded(ws: WebSocket, work: () => void): void {
  try {
    work();
  } catch (error) {
    complain('A connection was closed', error);
    ws.close(1008);
  }
}

type Visitor = Omit<Link, 'ws' | 'socket'>;

/** Who has come, with which page and to which city; or why he can't stay. */
function visitorOf(req: IncomingMessage, signInOf: (token: string) => string): Visitor | Farewell {
  const url = addressOf(req) ?? new URL('http://game');
  const token = tokenOf(req, url);
  const account = doors.accountOf(token);
  const { searchParams } = url;
  if (Number(searchParams.get('v')) !== PROTOCOL_VERSION) return 'update';
  if (!account) return 'auth';
  return {
    account,
    signIn: signInOf(token),
    lang: searchParams.get('lang') === 'tr' ? 'tr' : 'en',
    watch: searchParams.has('watch') ? Math.trunc(Number(searchParams.get('watch'))) || 0 : null,
    adds: searchParams.has('changes'),
    shown: null,
    page: '',
    greeted: false,
    taken: 0,
    came: 0,
    seated: 0,
    sent: new Map(),
    last: null,
  };
}

/** By lord: whoever connects anew has no more than before. */
const allowances = new Map<number, readonly [bytes: Allowance, messages: Allowance]>();

/** Hears what has come in. */
type Brake = (size: number, count?: number) => void;

/** Lets a sender of too much wait, and with him whatever he has on the way. */
function brakeFor({ ws, account: { id } }: Link): Brake {
  const own = allowances.get(id) ?? [new Allowance(...BYTES), new Allowance(...MESSAGES)];
  allowances.set(id, own);
  const [bytes, messages] = own;
  return (size, count = 1) => {
    const wait = Math.max(bytes.spend(size), messages.spend(count));
    if (wait > AHEAD_MS) {
      ws.removeAllListeners('message');
      ws.terminate();
      throw new Error('far more than a page sends');
    }
    if (wait <= 0 || ws.isPaused) return;
    ws.pause();
    setTimeout(() => ws.resume(), wait).unref();
  };
}

/** What has come in through a connection, in bytes. */
interface Wire {
  readonly link: Link;
  /** Up to the last heartbeat. */
  beat: number;
  /** Up to the last whole message, or the last look at what is coming in. */
  known: number;
}

/** `heard` is told of every whole message, and of the signs of life that a browser also gives for a page that has been stopped. */
function listen(host: Host, link: Link, heard: () => void): void {
  const { ws } = link;
  const slowDown = brakeFor(link);
  slowDown(0, ARRIVAL);
  ws.on('close', (code) => guarded(ws, () => host.closed(link, code === BROKEN)));
  ws.on('pong', heard);
  ws.on('message', (data, binary) =>
    guarded(ws, () => {
      const frame = bytesOf(data);
      heard();
      slowDown(frame.length);
      if (binary || startOf(frame) === SAVE_TEXT) host.saved(link, frame);
      else host.heard(link, parse(frame, slowDown));
    }),
  );
}

/** Never the one with the token. */
const handleProtocols = (offered: Set<string>): string | false => (offered.has('vd') ? 'vd' : false);

export function openLinks(host: Host, signInOf: (token: string) => string): { close(): void } {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: FRAME_MAX,
    // Each message by itself: what was said before would take memory for every lord.
    perMessageDeflate: { threshold: PACKED_FROM, serverNoContextTakeover: true, clientNoContextTakeover: true },
    handleProtocols,
  });
  /** Whoever can't stay may send next to nothing until he has gone: packed, a few KB would be many MB. */
  const outside = new WebSocketServer({ noServer: true, maxPayload: BOUNDS.stranger.bytes, handleProtocols });
  const wires = new WeakMap<WebSocket, Wire>();

  function welcome(ws: WebSocket, { socket }: IncomingMessage, visitor: Visitor | Farewell): void {
    ws.on('error', (error) => complain('A connection failed', error.message));
    if (typeof visitor === 'string') {
      farewell(ws, visitor);
      return;
    }
    const link = { ...visitor, ws, socket };
    const wire: Wire = { link, beat: -1, known: socket.bytesRead };
    wires.set(ws, wire);
    listen(host, link, () => {
      wire.known = link.taken = socket.bytesRead;
    });
    host.opened(link);
  }

  doors.onSocket = (req: IncomingMessage, socket: Duplex, head: Buffer) => {
    try {
      const visitor = visitorOf(req, signInOf);
      const door = typeof visitor === 'string' ? outside : sockets;
      door.handleUpgrade(req, socket, head, (ws) => guarded(ws, () => welcome(ws, req, visitor)));
    } catch (error) {
      complain('A connection was refused', error);
      socket.destroy();
    }
  };

  const heartbeat = setInterval(() => {
    for (const ws of sockets.clients) {
      const wire = wires.get(ws);
      if (wire && wire.link.socket.bytesRead > wire.beat) {
        wire.beat = wire.link.socket.bytesRead;
        ws.ping();
      } else ws.terminate();
    }
  }, HEARTBEAT_MS);
  const coming = setInterval(() => {
    for (const ws of sockets.clients) {
      const wire = wires.get(ws);
      if (!wire || wire.link.socket.bytesRead === wire.known) continue;
      wire.known = wire.link.socket.bytesRead;
      // It answers no question.
      send(wire.link, { t: 'pong', id: 0, now: Date.now(), ko: 0 });
    }
  }, COMING_MS);

  return {
    close: () => {
      clearInterval(heartbeat);
      clearInterval(coming);
      // A plain close: the clients come back when the server does.
      for (const ws of [...sockets.clients, ...outside.clients]) ws.close(1001);
      sockets.close();
      outside.close();
    },
  };
}
