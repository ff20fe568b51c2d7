import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { BUILT } from './settings';

/** Runs a file of the server in a thread of its own: built, where the server is or `VANDRITH_THREADS` says, it starts five times faster. */
export function startThread(source: URL, workerData?: unknown): Worker {
  const built = process.env.VANDRITH_THREADS || (BUILT && import.meta.dirname);
  if (built) return new Worker(join(built, `${basename(fileURLToPath(source), '.ts')}.mjs`), { workerData });
  // A thread doesn't inherit the loader that reads TypeScript.
  const start = `import('tsx/esm/api').then(({ register }) => { register(); return import(${JSON.stringify(source.href)}); })`;
  return new Worker(start, { eval: true, workerData });
}
