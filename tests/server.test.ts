import { spawn, spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { get } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, inject, test, vi } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

const call = async (name: string, body: string): Promise<unknown> =>
  (await fetch(`${inject('url')}/api/op/${name}`, { method: 'POST', body })).json();

test.each([
  ['an unknown call', '{}'],
  ['what is no JSON', '{'],
  ['a list instead of arguments', '[1]'],
  ['three megabytes', JSON.stringify({ text: 'x'.repeat(3_000_000) })],
])('%s is answered, not dropped', async (_what, body) => {
  expect(await call('constructor', body)).toEqual({ err: 'net' });
});

test('an address that is none is answered, and the server lives on', async () => {
  const { hostname, port } = new URL(inject('url'));
  const status = await new Promise((done, failed) => {
    get({ hostname, port, path: '//' }, ({ statusCode }) => done(statusCode)).on('error', failed);
  });
  expect(status).toBe(400);
  expect(await call('constructor', '{}')).toEqual({ err: 'net' });
});

test('whoever watches over the server hears that it is well', async () => {
  expect(await (await fetch(`${inject('url')}/health`)).json()).toEqual({ ok: true });
});

test.each([
  ['the port is taken', () => ({ PORT: new URL(inject('url')).port }), /^Port \d+ is taken\..*\n$/],
  [
    'the data folder is a file',
    () => ({ PORT: '0', VANDRITH_DATA: 'package.json' }),
    /^Can't write the database in .*\n$/,
  ],
  [
    'a setting has a word that it does not know',
    () => ({ PORT: '0', VANDRITH_NEWCOMERS: 'no' }),
    /^VANDRITH_NEWCOMERS is "on" or "off", not "no"\.\n$/,
  ],
  [
    'nobody has built the page',
    () => ({ PORT: '0', VANDRITH_DATA: join(folder, 'unbuilt'), VANDRITH_PAGE: 'server' }),
    /^There is no built page in .*\n$/,
  ],
])('one plain line says that %s', (_what, env, line) => {
  const start = spawnSync(process.execPath, [join(inject('built'), 'main.mjs')], {
    env: { ...process.env, VANDRITH_PAGE: inject('page'), ...env() },
    encoding: 'utf8',
    timeout: 100_000,
  });
  expect(start.status).toBe(1);
  expect(start.stderr).toMatch(line);
});

test('`npm run dev` serves the pages and nothing else that lies here, and whoever ends it ends the server', async (test) => {
  // There only a terminal ends what npm has started.
  test.skip(process.platform === 'win32');
  const store = join(folder, 'started');
  const own = { NODE_ENV: '', HOST: '', PORT: '0', VANDRITH_DATA: store, VANDRITH_WATCH: 'off' };
  const npm = spawn('npm', ['run', 'dev'], { env: { ...process.env, ...own }, stdio: ['ignore', 'pipe', 'ignore'] });
  const url = await new Promise<string>((found) => {
    npm.stdout.on('data', (line) => {
      const address = /runs at (http:\S+)\//.exec(String(line))?.[1];
      if (address) found(address);
    });
  });
  const paths = ['/', '/gallery.html', '/src/app/main.ts', '/package.json', '/server/main.ts', '/.ci/run?raw'];
  const answers = await Promise.all(paths.map(async (path) => (await fetch(url + path)).status));
  expect(answers).toEqual([200, 200, 200, 403, 403, 403]);
  npm.kill();
  await vi.waitFor(() => expect(fetch(url)).rejects.toThrow(), 60_000);
  await vi.waitFor(() => expect(readdirSync(store)).toEqual(['vandrith.db']), 60_000);
});
