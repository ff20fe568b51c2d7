import { existsSync } from 'node:fs';
import { BlockList, isIP } from 'node:net';
import { join, resolve } from 'node:path';

/** What the surroundings decide about a server; everything has a default that suits a developer. */
export interface Settings {
  readonly host: string;
  /** 0 takes any free port. */
  readonly port: number;
  readonly folder: string;
  /** Where the built page lies; without it the sources are served. */
  readonly page: string | null;
  /** Reloads the page when a source changes. */
  readonly watch: boolean;
  /** Where pages may come from that use this server from elsewhere, such as the packaged app's. */
  readonly origins: readonly string[];
  /** Proxies that are believed when they say for whom they ask. */
  readonly proxies: BlockList;
}

/** Built, the server lies as deep in the project as its sources do, with each of its threads beside it. */
export const ROOT = resolve(import.meta.dirname, '..');
export const BUILT = import.meta.url.endsWith('.mjs');

const words = (text = ''): string[] => text.split(/[\s,]+/).filter(Boolean);

/** Any other word might mean either, and a door that was to be closed would stand open. */
export function isOn(env: NodeJS.ProcessEnv, name: string): boolean {
  const word = env[name] || 'on';
  if (word !== 'on' && word !== 'off') throw new Error(`${name} is "on" or "off", not "${word}".`);
  return word === 'on';
}

/** Addresses such as `10.0.0.2` and networks such as `172.16.0.0/12`; the server's own machine is always among them. */
export function readProxies(text?: string): BlockList {
  const proxies = new BlockList();
  for (const word of ['127.0.0.0/8', '::1', ...words(text)]) {
    const [address = '', bits] = word.split('/');
    const family = isIP(address) === 6 ? 'ipv6' : 'ipv4';
    try {
      proxies.addSubnet(address, Number(bits || (family === 'ipv6' ? 128 : 32)), family);
    } catch {
      throw new Error(`VANDRITH_PROXIES has what is no address: ${word}`);
    }
  }
  return proxies;
}

export function readSettings(env: NodeJS.ProcessEnv): Settings {
  const port = Number(env.PORT || 5173);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new Error(`PORT is not a port number: ${env.PORT}`);
  // Asked again for each newcomer.
  isOn(env, 'VANDRITH_NEWCOMERS');
  const threads = env.VANDRITH_THREADS;
  if (threads && !existsSync(threads)) throw new Error(`VANDRITH_THREADS is no folder: ${threads}`);
  return {
    host: env.HOST || '127.0.0.1',
    port,
    folder: resolve(env.VANDRITH_DATA || join(ROOT, 'data')),
    page: BUILT || env.NODE_ENV === 'production' ? resolve(env.VANDRITH_PAGE || join(ROOT, 'dist')) : null,
    watch: isOn(env, 'VANDRITH_WATCH'),
    // Browsers name an origin without a slash at its end, but for a page from a file: `file://`.
    origins: words(env.VANDRITH_ORIGINS).map((origin) => origin.replace(/(?<!\/)\/$/, '')),
    proxies: readProxies(env.VANDRITH_PROXIES),
  };
}
