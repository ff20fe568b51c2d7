import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { startOwnServer } from '../../tools/ownserver';
import { build, buildServer, plainErrors } from '../build';
import { readyChromium } from './page';

declare module 'vitest' {
  interface ProvidedContext {
    /** Address of the server that all browser tests share, without the last slash. */
    url: string;
    /** The folders of the built page and server. */
    page: string;
    built: string;
  }
}

/** The game as players get it, and the stages of the tests: built, since a page of a thousand sources loads slowly. */
async function buildPages(outDir: string): Promise<void> {
  await build({
    logLevel: 'warn',
    build: {
      outDir,
      emptyOutDir: true,
      minify: false,
      rolldownOptions: {
        // A test tells the running game its news through the last of these.
        input: { index: 'index.html', stages: 'tests/browser/blank.html', events: 'src/game/step/events.ts' },
        preserveEntrySignatures: 'allow-extension',
        output: { entryFileNames: '[name].js' },
      },
    },
  });
}

export async function setup(project: TestProject): Promise<() => Promise<void>> {
  plainErrors();
  readyChromium();
  const pages = mkdtempSync(join(tmpdir(), 'vandrith-pages-'));
  const [{ folder, remove }] = await Promise.all([buildServer(), buildPages(pages)]);
  const server = await startOwnServer({ VANDRITH_PAGE: pages }, folder);
  project.provide('url', server.url);
  project.provide('page', pages);
  project.provide('built', folder);
  return async () => {
    await server.stop();
    remove();
    rmSync(pages, { recursive: true, force: true });
  };
}
