import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type RawData, type WebSocket, WebSocketServer } from 'ws';
import type { ServerMessage } from '../../src/net/wire';
import { type Account, doors } from '../http';
import type { Lang } from './rules';

/** Connections of the game's socket: the handshake, the farewells and the check that somebody is still there. */

/** The client sends the same number; another one is told to update. */
const PROTOCOL_VERSION = 1;
const FRAME_MAX = 32 * 1024 * 1024;
const HEARTBEAT_MS = 30_000;

export interface Link {
  readonly ws: WebSocket;
  readonly account: Account;
  /** The sign-in that it came with, never the token itself. */
  readonly signIn: string;
  readonly lang: Lang;
  /** The city that it watches, null for the lord's own. */
  readonly watch: number | null;
  /** Server events on their way: number and time of sending. */
  readonly sent: Map<number, number>;
}

export type Message = Readonly<Record<string, unknown>>;

export interface Host {
  opened(link: Link): void;
  heard(link: Link, message: Message): void;
  saved(link: Link, save: Uint8Array | string): void;
  closed(link: Link): void;
}

export function send({ ws }: Link, message: ServerMessage): void {
  if (ws.readyState === ws.OPEN) ws.send(JSON.stringify(message));
}

export function sendFrame({ ws }: Link, frame: Uint8Array): void {
  if (ws.readyState === ws.OPEN) ws.send(frame);
}

export type Farewell = 'auth' | 'deleted' | 'elsewhere' | 'nowatch' | 'update';

function farewell(ws: WebSocket, why: Farewell): void {
  if (ws.readyState === ws.OPEN) ws.send(JSON.stringify({ t: 'bye', why }));
  ws.close(1000, why);
}

export const dismiss = ({ ws }: Link, why: Farewell): void => farewell(ws, why);

/** The token comes as a subprotocol when it may, so that no log of addresses keeps it. */
function tokenOf(req: IncomingMessage, url: URL): string {
  const offered = (req.headers['sec-websocket-protocol'] ?? '').split(',').map((name) => name.trim());
  return offered.find((name) => name.startsWith('vd.'))?.slice(3) ?? url.searchParams.get('token') ?? '';
}

const textOf = (data: RawData): string =>
  (Array.isArray(data) ? Buffer.concat(data) : Buffer.from(data as Buffer)).toString('utf8');

function parse(text: string): Message | null {
  try {
    const message: unknown = JSON.parse(text);
    return typeof message === 'object' && message !== null ? (message as Message) : null;
  } catch {
    return null;
  }
}

/** A save as text begins like this: it goes to the rules unread. */
const SAVE_TEXT = '{"t":"save"';

export function openLinks(host: Host, signInOf: (token: string) => string): { close(): void } {
  const sockets = new WebSocketServer({
    noServer: true,
    maxPayload: FRAME_MAX,
    // Never the one with the token.
    handleProtocols: (offered) => (offered.has('vd') ? 'vd' : false),
  });
  const alive = new WeakSet<WebSocket>();

  function welcome(ws: WebSocket, req: IncomingMessage): void {
    ws.on('error', (error) => console.error('A connection failed:', error.message));
    const url = new URL(req.url ?? '/', 'http://game');
    const token = tokenOf(req, url);
    const account = doors.accountOf(token);
    const { searchParams } = url;
    const current = Number(searchParams.get('v')) === PROTOCOL_VERSION;
    if (!account || !current) {
      farewell(ws, current ? 'auth' : 'update');
      return;
    }
    const link: Link = {
      ws,
      account,
      signIn: signInOf(token),
      lang: searchParams.get('lang') === 'tr' ? 'tr' : 'en',
      watch: searchParams.has('watch') ? Number(searchParams.get('watch')) : null,
      sent: new Map(),
    };
    alive.add(ws);
    ws.on('pong', () => alive.add(ws));
    ws.on('close', () => host.closed(link));
    ws.on('message', (data, binary) => {
      const text = binary ? '' : textOf(data);
      const message = text && !text.startsWith(SAVE_TEXT) ? parse(text) : null;
      if (message) host.heard(link, message);
      else if (binary || text.startsWith(SAVE_TEXT)) host.saved(link, text || Buffer.from(data as Buffer));
    });
    host.opened(link);
  }

  doors.onSocket = (req: IncomingMessage, socket: Duplex, head: Buffer) => {
    sockets.handleUpgrade(req, socket, head, (ws) => welcome(ws, req));
  };

  const heartbeat = setInterval(() => {
    for (const ws of sockets.clients) {
      if (alive.delete(ws)) ws.ping();
      else ws.terminate();
    }
  }, HEARTBEAT_MS);

  return {
    close: () => {
      clearInterval(heartbeat);
      // A plain close: the clients come back when the server does.
      for (const ws of sockets.clients) ws.close(1001);
      sockets.close();
    },
  };
}
