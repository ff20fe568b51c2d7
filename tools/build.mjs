import './packages.mjs';
import { spawn } from 'node:child_process';
import {
  accessSync,
  constants,
  existsSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { availableParallelism } from 'node:os';
import { setTimeout } from 'node:timers/promises';
import { fingerprint } from './sources.mjs';

/**
 * `npm run build`: the page in `dist/`, the server in `dist-server/`. With `--if-changed` only when a source or a setting has
 * changed since; other words go to the build of the page.
 */

const PAGE = 'dist';
const SERVER = 'dist-server';
const STAMP = 'made-of.txt';
const SOURCES = [
  ...['src', 'server', 'public', 'index.html', 'package.json', 'package-lock.json', 'tsconfig.json'],
  ...['vite.config.ts', 'vite.server.config.ts', '.env', '.env.local', '.env.production', '.env.production.local'],
];

/** What a build is made of. */
function sources() {
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'));
  return [fingerprint(SOURCES), ...settings.sort().map((setting) => setting.join('='))].join('\n');
}

/** @param {string} made With the page that came of it: somebody may have built another one in its place. */
const stampOf = (made) => `${made}\n${fingerprint([`${PAGE}/index.html`])}`;

/** @param {readonly string[]} words */
function build(...words) {
  const vite = spawn(process.execPath, ['node_modules/vite/bin/vite.js', 'build', '--logLevel', 'warn', ...words], {
    stdio: 'inherit',
    // Its files are packed side by side.
    env: { ...process.env, UV_THREADPOOL_SIZE: String(availableParallelism()) },
  });
  return new Promise((done) => vite.once('exit', (code) => done(code === 0)));
}

function mayWrite() {
  try {
    accessSync('.', constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/** @param {string} pid */
function isUnderWay(pid) {
  try {
    return process.kill(Number(pid), 0);
  } catch {
    return false;
  }
}

/**
 * Windows moves no folder while somebody reads in it, such as its virus scanner, which looks at all that is new.
 * @param {string} from
 * @param {string} to
 */
async function move(from, to) {
  for (let tries = 100; ; tries--) {
    try {
      return renameSync(from, to);
    } catch (error) {
      if (!tries || process.platform !== 'win32') throw error;
      await setTimeout(100);
    }
  }
}

/**
 * Each process builds in a folder of its own and brings it out once it is whole: until then the last build can be played.
 * @param {readonly string[]} words
 */
async function buildGame(words) {
  const own = `dist-${process.pid}`;
  for (const [folder, pid = ''] of readdirSync('.').flatMap((name) => [/^dist-(\d+)$/.exec(name) ?? []])) {
    // In a container each build may have the same number.
    if (folder && (folder === own || !isUnderWay(pid))) rmSync(folder, { recursive: true, force: true });
  }
  /** @param {string} place */
  const into = (place) => ['--outDir', `${own}/${place}`, '--emptyOutDir', '--bypass-lock'];
  /** @param {string} place */
  const bringOut = async (place) => {
    if (existsSync(place)) await move(place, `${own}/old-${place}`);
    await move(`${own}/${place}`, place);
  };
  try {
    const made = sources();
    const page = words.length ? words : into(PAGE);
    const built = await Promise.all([build(...page), build('--config', 'vite.server.config.ts', ...into(SERVER))]);
    if (built.includes(false)) return false;
    if (!words.length) {
      await bringOut(PAGE);
      writeFileSync(`${own}/${SERVER}/${STAMP}`, stampOf(made));
    }
    await bringOut(SERVER);
    return true;
  } finally {
    rmSync(own, { recursive: true, force: true, maxRetries: 9 });
  }
}

const words = process.argv.slice(2).filter((word) => word !== '--if-changed');
const stamp = `${SERVER}/${STAMP}`;
const isBuilt = existsSync(PAGE) && existsSync(stamp) && readFileSync(stamp, 'utf8') === stampOf(sources());
if (!isBuilt || !process.argv.includes('--if-changed')) {
  if (!mayWrite()) {
    console.error(`The game must be built, and you may not write in ${process.cwd()}.`);
    process.exit(1);
  }
  console.log('Building the game, which takes about half a minute …');
  if (!(await buildGame(words))) {
    console.error('The game was not built.');
    if (existsSync(`${SERVER}/main.mjs`)) console.error('What was built before still runs: npm run serve');
    process.exit(1);
  }
}
