import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, inject, test, vi } from 'vitest';
import { server } from '../src/net/address';
import { call } from '../src/net/api';
import { connect } from '../src/net/session';
import { useSockets } from './wire/realgame';

const folder = mkdtempSync(join(tmpdir(), 'vandrith-'));
let running: ChildProcess | undefined;
afterAll(async () => {
  await kill();
  rmSync(folder, { recursive: true, force: true });
});

async function start(port: string): Promise<string> {
  const own = { HOST: '', PORT: port, VANDRITH_DATA: folder, VANDRITH_PAGE: inject('page') };
  // Its threads are those that lie beside it, as a lord's own server has them.
  const env = { ...process.env, ...own, VANDRITH_THREADS: '' };
  const child = spawn(process.execPath, [join(inject('built'), 'main.mjs')], {
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  running = child;
  return new Promise((found, failed) => {
    child.once('exit', () => failed(new Error('The server did not start.')));
    child.stdout.on('data', (line) => {
      const address = /runs at (http:\S+)\//.exec(String(line))?.[1];
      if (address) found(address);
    });
  });
}

async function kill(): Promise<void> {
  const ended = new Promise((done) => running?.once('exit', done));
  if (running?.kill('SIGKILL')) await ended;
}

test('a killed server starts again with all that it had acknowledged, and the game goes on', async () => {
  useSockets();
  server.base = await start('0');
  const { token } = await call('passwordSignIn', { mode: 'register', name: 'Ada', pass: 'stronghold', age: 1 });
  const { net } = await connect(String(token));
  const resync = vi.fn();
  net.onResync = resync;
  const builds = (): unknown[] => net.root.plots.flatMap(({ type }) => type ?? []);

  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await net.flush(60_000);
  expect(net.saved).toBeGreaterThan(0);
  await kill();
  // Ordered while there is no server at all.
  await vi.waitFor(() => expect(net.status).toBe('lost'), 60_000);
  expect(net.exec(0, 'tax', { rate: 0.15 })).toBeNull();

  await start(new URL(server.base).port);
  await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  await net.flush(60_000);
  await kill();
  net.close();

  await start(new URL(server.base).port);
  const { net: next, snap } = await connect(String(token));
  expect(resync).not.toHaveBeenCalled();
  expect(snap.state.taxRate).toBe(0.15);
  expect(snap.state.plots.flatMap(({ type }) => type ?? [])).toEqual(builds());
  next.close();
});
