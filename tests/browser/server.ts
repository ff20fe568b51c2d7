import type { TestProject } from 'vitest/node';
import { startOwnServer } from '../../tools/ownserver';

declare module 'vitest' {
  interface ProvidedContext {
    /** Address of the server that all browser tests share, without the last slash. */
    url: string;
  }
}

export async function setup(project: TestProject): Promise<() => Promise<void>> {
  const server = await startOwnServer();
  project.provide('url', server.url);
  return server.stop;
}
