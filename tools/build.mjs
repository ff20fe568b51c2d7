import './packages.mjs';
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { fingerprint } from './sources.mjs';

/**
 * `npm run build`: the page in `dist/`, the server in `dist-server/`. With `--if-changed` only when a source or a setting has
 * changed since; other words go to the build of the page.
 */

const STAMP = 'dist-server/made-of.txt';
const PAGE = 'dist/index.html';
const SOURCES = [
  ...['src', 'server', 'public', 'index.html', 'package-lock.json', 'vite.config.ts', 'vite.server.config.ts'],
  ...['.env', '.env.local', '.env.production', '.env.production.local'],
];

/** What the build is made of, and the page that came of it: somebody may have built another one in its place. */
function madeOf() {
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  return [fingerprint([...SOURCES, PAGE]), ...settings.sort().map((setting) => setting.join('='))].join('\n');
}

/** @param {readonly string[]} words */
function build(...words) {
  const vite = spawn(process.execPath, ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn', ...words], {
    stdio: 'inherit',
    // Its files are packed side by side.
    env: { ...process.env, UV_THREADPOOL_SIZE: String(availableParallelism()) },
  });
  return new Promise((done) => vite.once('exit', (code) => done(code === 0)));
}

const words = process.argv.slice(2).filter((word) => word !== '--if-changed');
const isBuilt = existsSync(PAGE) && existsSync(STAMP) && readFileSync(STAMP, 'utf8') === madeOf();
if (!isBuilt || !process.argv.includes('--if-changed')) {
  console.log('Building the game, which takes about half a minute …');
  rmSync(STAMP, { force: true });
  const built = await Promise.all([build(...words), build('--config', 'vite.server.config.ts')]);
  if (built.includes(false)) process.exit(1);
  if (!words.length) writeFileSync(STAMP, madeOf());
}
