import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { PACKED_ENDING } from './packing';
import { contentPolicy, POLICY_FILE } from './policy';

const TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
};
const PACKED = /^(text\/|application\/|image\/svg)/;

interface PageFile {
  readonly type: string;
  readonly body: Buffer;
  /** Names its content: whoever has it needn't load it again. */
  readonly tag: string;
  /** From the build, if it has packed the file. */
  readonly brotli: Buffer | undefined;
  gzip?: Buffer;
}

/** Browsers take the tighter packing only over a safe connection or on their own machine. */
function packedFor(file: PageFile, accepted: string): { coding?: string; body: Buffer } {
  if (file.brotli && /\bbr\b/.test(accepted)) return { coding: 'br', body: file.brotli };
  if (!PACKED.test(file.type) || !/\bgzip\b/.test(accepted)) return { body: file.body };
  file.gzip ??= gzipSync(file.body);
  return { coding: 'gzip', body: file.gzip };
}

/**
 * Files of the page ask for each other by names that last, and its map says which file that is now. Browsers that don't know
 * such maps, Safari before 16.4 among them, ask here.
 */
function lastingNames(map = '{}'): ReadonlyMap<string, string> {
  const { imports = {} } = JSON.parse(map) as { imports?: Readonly<Record<string, string>> };
  return new Map(Object.entries(imports));
}

export type PageServer = (req: IncomingMessage, res: ServerResponse) => void;

/** Serves the built page from memory: what isn't in the folder now can't be asked for. */
export function servePageFiles(folder: string): PageServer {
  if (!existsSync(join(folder, 'index.html')))
    throw new Error(`There is no built page in ${folder}: run "npm run build" first.`);
  const bodies = new Map<string, Buffer>();
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    bodies.set(file.slice(folder.length).replaceAll('\\', '/'), readFileSync(file));
  }
  const files = new Map<string, PageFile>();
  for (const [path, body] of bodies) {
    if (path.endsWith(PACKED_ENDING)) continue;
    const type = TYPES[extname(path)] ?? 'application/octet-stream';
    const tag = `W/"${createHash('sha256').update(body).digest('base64url').slice(0, 16)}"`;
    files.set(path, { type, body, tag, brotli: bodies.get(path + PACKED_ENDING) });
  }
  const page = files.get('/index.html');
  if (page) files.set('/', page);
  const names = lastingNames(files.get('/importmap.json')?.body.toString('utf8'));
  const policy = files.get(`/${POLICY_FILE}`)?.body.toString('utf8') ?? contentPolicy({});

  return (req, res) => {
    const path = (req.url ?? '/').split('?')[0] ?? '/';
    const file = files.get(path);
    const now = names.get(path);
    if (now) {
      res.writeHead(302, { location: now, 'cache-control': 'no-cache' }).end();
      return;
    }
    if (!file || (req.method !== 'GET' && req.method !== 'HEAD')) {
      res.writeHead(file ? 405 : 404, { 'content-type': 'text/plain; charset=utf-8' });
      res.end(file ? 'Method not allowed' : 'Not found');
      return;
    }
    const { coding, body } = packedFor(file, req.headers['accept-encoding'] ?? '');
    const about = {
      // Names below assets/ carry a hash of their content.
      'cache-control': path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      etag: file.tag,
      vary: 'accept-encoding',
      'x-content-type-options': 'nosniff',
      'content-security-policy': policy,
    };
    if (req.headers['if-none-match']?.includes(file.tag)) {
      res.writeHead(304, about).end();
      return;
    }
    res.writeHead(200, {
      ...about,
      'content-type': file.type,
      'content-length': body.length,
      ...(coding && { 'content-encoding': coding }),
    });
    res.end(req.method === 'HEAD' ? undefined : body);
  };
}
