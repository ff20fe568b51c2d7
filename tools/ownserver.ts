import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';

const ROOT = resolve(import.meta.dirname, '..');

export interface OwnServer {
  /** Without the last slash. */
  readonly url: string;
  readonly folder: string;
  readonly pid: number;
  stop(): Promise<void>;
}

/** Starts the real server in a process of its own, on a free port and with an empty store; `built`: the folder of its build. */
export async function startOwnServer(env: NodeJS.ProcessEnv = {}, built?: string): Promise<OwnServer> {
  const folder = mkdtempSync(join(tmpdir(), 'vandrith-'));
  const server = spawn(process.execPath, built ? [join(built, 'main.mjs')] : ['--import', 'tsx', 'server/main.ts'], {
    cwd: ROOT,
    env: { ...process.env, NODE_ENV: '', HOST: '', PORT: '0', VANDRITH_DATA: folder, VANDRITH_WATCH: 'off', ...env },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const kill = (): boolean => server.kill('SIGTERM');
  process.once('exit', kill);
  const ended = new Promise<void>((done) => server.once('exit', () => done()));
  async function stop(): Promise<void> {
    process.off('exit', kill);
    kill();
    await ended;
    rmSync(folder, { recursive: true, force: true });
  }
  const url = await new Promise<string | null>((found) => {
    let output = '';
    server.stdout.on('data', (chunk) => {
      output += chunk;
      const address = /runs at (http:\S+)\//.exec(output)?.[1];
      if (address) found(address);
    });
    ended.then(() => found(null));
  });
  if (url) return { url, folder, pid: server.pid ?? 0, stop };
  await stop();
  throw new Error('The server did not start; its reason stands above.');
}
