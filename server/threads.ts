import { join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { ROOT } from './settings';

/** Runs a file of the server in a thread of its own. Where it lies built (`VANDRITH_THREADS`) it starts five times faster. */
export function startThread(source: URL, workerData?: unknown): Worker {
  const { VANDRITH_THREADS: built } = process.env;
  if (built) {
    const file = relative(ROOT, fileURLToPath(source)).replace(/\.ts$/, '.mjs');
    return new Worker(join(built, file), { workerData });
  }
  // A thread doesn't inherit the loader that reads TypeScript.
  const start = `import('tsx/esm/api').then(({ register }) => { register(); return import(${JSON.stringify(source.href)}); })`;
  return new Worker(start, { eval: true, workerData });
}
