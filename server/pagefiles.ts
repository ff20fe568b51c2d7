import { readdirSync, readFileSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { gzipSync } from 'node:zlib';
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
};
const PACKED = /^(text\/|application\/|image\/svg)/;

interface PageFile {
  readonly type: string;
  readonly body: Buffer;
  packed?: Buffer;
}

export type PageServer = (req: IncomingMessage, res: ServerResponse) => void;

/** Serves the built page from memory: what isn't in the folder now can't be asked for. */
export function servePageFiles(folder: string): PageServer {
  const files = new Map<string, PageFile>();
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    const path = file.slice(folder.length).replaceAll('\\', '/');
    const type = TYPES[extname(entry.name)] ?? 'application/octet-stream';
    files.set(path, { type, body: readFileSync(file) });
  }
  const page = files.get('/index.html');
  if (!page) throw new Error(`There is no built page in ${folder}: run "npm run build" first.`);
  files.set('/', page);
  const policy = files.get(`/${POLICY_FILE}`)?.body.toString('utf8') ?? contentPolicy({});

  return (req, res) => {
    const path = (req.url ?? '/').split('?')[0] ?? '/';
    const file = files.get(path);
    if (!file || (req.method !== 'GET' && req.method !== 'HEAD')) {
      res.writeHead(file ? 405 : 404, { 'content-type': 'text/plain; charset=utf-8' });
      res.end(file ? 'Method not allowed' : 'Not found');
      return;
    }
    const gzip = PACKED.test(file.type) && /\bgzip\b/.test(req.headers['accept-encoding'] ?? '');
    if (gzip) file.packed ??= gzipSync(file.body);
    const body = gzip && file.packed ? file.packed : file.body;
    res.writeHead(200, {
      'content-type': file.type,
      'content-length': body.length,
      // Names below assets/ carry a hash of their content.
      'cache-control': path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      vary: 'accept-encoding',
      'x-content-type-options': 'nosniff',
      'content-security-policy': policy,
      ...(gzip && { 'content-encoding': 'gzip' }),
    });
    res.end(req.method === 'HEAD' ? undefined : body);
  };
}
