import { spawnSync } from 'node:child_process';
import { get } from 'node:http';
import { expect, inject, test } from 'vitest';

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

test.each([
  ['the port is taken', () => ({ PORT: new URL(inject('url')).port }), /^Port \d+ is taken\..*\n$/],
  [
    'the data folder is a file',
    () => ({ PORT: '0', VANDRITH_DATA: 'package.json' }),
    /^Can't write the database in .*\n$/,
  ],
])('one plain line says that %s', (_what, env, line) => {
  const start = spawnSync(process.execPath, ['--import', 'tsx', 'server/main.ts'], {
    env: { ...process.env, ...env() },
    encoding: 'utf8',
    timeout: 100_000,
  });
  expect(start.status).toBe(1);
  expect(start.stderr).toMatch(line);
});
