import { buildServer } from './build';

/** Tests start the server a hundred times in their own process, with its threads from a build. */
export async function setup(): Promise<() => void> {
  const { folder, remove } = await buildServer();
  process.env.VANDRITH_THREADS = folder;
  return remove;
}
