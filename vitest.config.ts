import { readdirSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path/posix';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

const below = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.test.ts'))
    .map((file) => join(folder, file.replaceAll('\\', '/')));

/** These change what other files would share: modules, clocks, the page's globals. */
const changesAll = (file: string): boolean =>
  /vi\.(mock|resetModules|stubGlobal|useFakeTimers)|globalThis/.test(readFileSync(file, 'utf8'));

const game = below('src');
const alone = [...game.filter(changesAll), ...below('server'), ...below('tools')];

/** What lasts longest starts first, so that nobody waits for it alone at the end. */
const LONG =
  /server\/game\/|battles\/show|tools\/play|siege\/siege|browser\/(ui|warview|start|valeplay|road|skymap)\.test/;

class LongFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification): boolean => LONG.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

/**
 * Node looks up what a module exports in a dictionary, each time that another one uses it, until the module has served as a
 * prototype for a while. Afterwards battles and cities run twice as fast.
 */
const quickExports: Plugin = {
  name: 'quick-exports',
  transform: (code, id) =>
    id.endsWith('.ts')
      ? { code: `${code}\n;for (let i = 0; i < 99; i++) ({ __proto__: __vite_ssr_exports__ }).none;`, map: null }
      : undefined,
};

/** A busy machine is no fault of the code. */
const patient = { testTimeout: 300_000, hookTimeout: 300_000, expect: { poll: { timeout: 60_000 } } };
const unit = { ...patient, setupFiles: ['tests/setup.ts', 'tests/patience.ts'], sequence: { groupOrder: 0 } };

export default defineConfig({
  test: {
    sequence: { sequencer: LongFirst },
    // The server writes down whatever harm a test does to it: that is only worth reading where one fails.
    silent: 'passed-only',
    // What hasn't changed since the last run isn't read anew.
    experimental: { fsModuleCache: true },
    projects: [
      // The game is loaded once for as many files as one worker runs.
      {
        plugins: [quickExports],
        test: { ...unit, name: 'unit', include: ['src/**/*.test.ts'], exclude: alone, isolate: false },
      },
      { plugins: [quickExports], test: { ...unit, name: 'alone', include: alone, globalSetup: ['tests/threads.ts'] } },
      {
        test: {
          ...patient,
          name: 'browser',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['tests/browser/server.ts'],
          // A page keeps about two cores busy.
          maxWorkers: Math.max(1, Math.min(4, availableParallelism() >> 1)),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
