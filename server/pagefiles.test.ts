import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, get, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { brotliDecompressSync, gunzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { packPage } from './packing';
import { servePageFiles } from './pagefiles';

const CODE = 'export const city = "Vandrith";\n'.repeat(50);
let folder = '';
let server: Server;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'vandrith-page-'));
  mkdirSync(join(folder, 'assets'));
  writeFileSync(join(folder, 'index.html'), '<!doctype html>');
  writeFileSync(join(folder, 'assets/city-1a2b.js'), CODE);
  const imports = { '/assets/city-lasts.js': '/assets/city-1a2b.js' };
  writeFileSync(join(folder, 'importmap.json'), JSON.stringify({ imports }));
  await packPage(folder);
  server = createServer(servePageFiles(folder)).listen(0, '127.0.0.1');
  await new Promise((done) => server.once('listening', done));
});

afterAll(() => {
  server.close();
  rmSync(folder, { recursive: true });
});

async function ask(path: string, accepted = '', known = ''): Promise<{ answer: IncomingMessage; body: Buffer }> {
  const { port } = server.address() as AddressInfo;
  const headers = { 'accept-encoding': accepted, 'if-none-match': known };
  const answer = await new Promise<IncomingMessage>((done) => get({ port, path, headers, agent: false }, done));
  return { answer, body: await buffer(answer) };
}

test.each([
  ['gzip, deflate, br', 'br', brotliDecompressSync],
  ['gzip, deflate', 'gzip', gunzipSync],
  ['', undefined, (body: Buffer) => body],
])('to a browser that takes "%s" a file goes as %s', async (accepted, coding, unpack) => {
  const { answer, body } = await ask('/assets/city-1a2b.js', accepted);
  expect(answer.headers).toMatchObject({ 'content-type': 'text/javascript; charset=utf-8', vary: 'accept-encoding' });
  expect(answer.headers['content-encoding']).toBe(coding);
  expect(unpack(body).toString()).toBe(CODE);
});

test('whoever has the page already hears that it is still the same', async () => {
  const { etag = '' } = (await ask('/')).answer.headers;
  const { answer, body } = await ask('/', 'gzip', etag);
  expect([answer.statusCode, body.length]).toEqual([304, 0]);
  expect((await ask('/', 'gzip', 'W/"another"')).answer.statusCode).toBe(200);
});

test('a name that lasts leads to the file that it means now', async () => {
  const { answer } = await ask('/assets/city-lasts.js');
  expect([answer.statusCode, answer.headers.location]).toEqual([302, '/assets/city-1a2b.js']);
  expect(answer.headers['cache-control']).toBe('no-cache');
});

test('the packed form has no address of its own', async () => {
  expect((await ask('/assets/city-1a2b.js.br', 'br')).answer.statusCode).toBe(404);
});
