import '../server/oldnode.js';
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';

/** Fetches the packages when they are missing or not those of `package-lock.json`: every command of a fresh copy begins here. */

/** What npm notes down once all of them are there. */
const INSTALLED = 'node_modules/.package-lock.json';

/** @typedef {Record<string, { version?: string, optional?: boolean, dev?: boolean, devOptional?: boolean }>} Packages */

/** @param {string} file @returns {Packages} */
const packagesIn = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')).packages : {});

/** Whoever only runs the game may have left out what its developers need. */
const withTools = ['test', 'check'].includes(process.env.npm_lifecycle_event ?? '');

function isComplete() {
  const installed = packagesIn(INSTALLED);
  return Object.entries(packagesIn('package-lock.json')).every(
    ([place, { version, optional, dev, devOptional }]) =>
      !place || optional || ((dev || devOptional) && !withTools) || installed[place]?.version === version,
  );
}

if (!isComplete()) {
  console.log('Fetching the packages …');
  // Where it fails, those of before are still there, and the game can be played; `npm ci` would have taken them away.
  const install = 'npm install --no-save --include=dev --no-audit --no-fund';
  // On Windows only a shell finds npm.
  const { status } = spawnSync(install, { stdio: 'inherit', shell: true });
  if (status !== 0) {
    console.error('Some packages are missing. Try it again once this machine has a connection and you may write here.');
    process.exit(1);
  }
}
