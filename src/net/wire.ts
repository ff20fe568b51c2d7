import { UI_LANG } from '../core/i18n';
import type { City } from '../core/types/city';
import type { OfflineReport } from '../core/types/report';
import type { ServerOrder } from '../game/orders/serverorders';
import { server } from './address';
import type { NewsMessage } from './news';

/** The socket's address, its messages and its binary frames. */

/** The server refuses clients that speak another version. */
export const PROTOCOL_VERSION = 1;

/** An order of the lord to one of his cities, as it travels. */
export interface Command {
  readonly k: number;
  /** 0 the home city, 1 the one of the New Realm. */
  readonly w: number;
  readonly c: string;
  readonly a: readonly unknown[];
}

export interface SessionSnapshot {
  readonly state: City;
  readonly now: number;
  /** Up to when the state has been simulated. */
  readonly at: number;
  /** The lord's last order that the state contains. */
  readonly k: number;
  /** Of any time away, however short. */
  readonly off?: OfflineReport;
  /** What the city has done for the server without its lord, and its answers. */
  readonly done?: readonly (readonly [order: ServerOrder, answer: unknown])[];
  readonly fresh?: boolean;
  /** It contains the city that the page's device had kept. */
  readonly whole?: boolean;
  readonly who?: string;
}

/** What a watcher gets of the owner's saves: the first one whole, and then what has changed since the last. */
export interface OwnerSave {
  readonly t: 'save';
  readonly state?: City;
  readonly changes?: unknown;
  readonly at: number;
  readonly k: number;
}

export type ServerMessage =
  /** The page goes on with the city that it has. `now`: the server's time; an older server doesn't send it. `ep`: the city's new one. */
  | { readonly t: 'live'; readonly now?: number; readonly ep?: number }
  | { readonly t: 'ev'; readonly e: ServerOrder }
  /** `known`: the next save may tell only what has changed since; an older server knows no such saves. */
  | { readonly t: 'saved'; readonly no: number; readonly known?: boolean }
  /** The server's disk doesn't take the city's saves. */
  | { readonly t: 'unsaved' }
  | ({ readonly t: 'cmd' } & Command)
  | { readonly t: 'pong'; readonly id: number; readonly now: number; readonly ko: number }
  | NewsMessage
  | { readonly t: 'bye'; readonly why: string; readonly until?: number; readonly msg?: string };

/** Such a token travels as a subprotocol, where no log of addresses keeps it. */
const PLAIN_TOKEN = /^[A-Za-z0-9_-]+$/;

export function socketAddress(token: string, watch: number | null): { url: string; protocols: string[] } {
  const { protocol, host } = server.base ? { protocol: '', host: '' } : location;
  const base = server.base ? server.base.replace(/^http/, 'ws') : `${protocol === 'https:' ? 'wss' : 'ws'}://${host}`;
  const plain = PLAIN_TOKEN.test(token);
  const query = new URLSearchParams();
  if (!plain) query.set('token', token);
  if (watch !== null) query.set('watch', String(watch));
  // Older pages want the whole city each time.
  if (watch !== null) query.set('changes', '1');
  query.set('v', String(PROTOCOL_VERSION));
  query.set('lang', UI_LANG);
  return { url: `${base}/ws?${query}`, protocols: plain ? ['vd', `vd.${token}`] : [] };
}

export async function decodeFrame(frame: Blob): Promise<SessionSnapshot | OwnerSave> {
  const text = frame.stream().pipeThrough(new DecompressionStream('gzip'));
  return new Response(text).json();
}
