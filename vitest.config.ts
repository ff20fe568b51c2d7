import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { defineConfig } from 'vitest/config';

const below = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.test.ts'))
    .map((file) => join(folder, file));

/** These change what other files would share: modules, clocks, the page's globals. */
const changesAll = (file: string): boolean =>
  /vi\.(mock|resetModules|stubGlobal|useFakeTimers)|globalThis/.test(readFileSync(file, 'utf8'));

const game = below('src');
const alone = [...game.filter(changesAll), ...below('server'), ...below('tools')];

const unit = {
  setupFiles: ['tests/setup.ts'],
  // A busy machine is no fault of the code.
  testTimeout: 60_000,
  hookTimeout: 60_000,
  sequence: { groupOrder: 0 },
};

export default defineConfig({
  test: {
    projects: [
      // The game is loaded once for as many files as one worker runs.
      { test: { ...unit, name: 'unit', include: ['src/**/*.test.ts'], exclude: alone, isolate: false } },
      { test: { ...unit, name: 'alone', include: alone } },
      {
        test: {
          name: 'browser',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['tests/browser/server.ts'],
          // Software WebGL wants every core: one page at a time, and patience.
          fileParallelism: false,
          testTimeout: 120_000,
          hookTimeout: 120_000,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
