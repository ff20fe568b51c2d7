import { readdirSync, readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { defineConfig } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';

const below = (folder: string): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.test.ts'))
    .map((file) => join(folder, file));

/** These change what other files would share: modules, clocks, the page's globals. */
const changesAll = (file: string): boolean =>
  /vi\.(mock|resetModules|stubGlobal|useFakeTimers)|globalThis/.test(readFileSync(file, 'utf8'));

const game = below('src');
const alone = [...game.filter(changesAll), ...below('server'), ...below('tools')];

/** What lasts longest starts first, so that nobody waits for it alone at the end. */
const LONG = /(game\/play|game\/week|siege\/siege|social\/social|war\/war|browser\/warview|browser\/start)\.test/;

class LongFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const sorted = await super.sort(files);
    const isLong = ({ moduleId }: TestSpecification): boolean => LONG.test(moduleId);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

const unit = {
  setupFiles: ['tests/setup.ts'],
  // A busy machine is no fault of the code.
  testTimeout: 60_000,
  hookTimeout: 60_000,
  sequence: { groupOrder: 0 },
};

export default defineConfig({
  test: {
    sequence: { sequencer: LongFirst },
    projects: [
      // The game is loaded once for as many files as one worker runs.
      { test: { ...unit, name: 'unit', include: ['src/**/*.test.ts'], exclude: alone, isolate: false } },
      { test: { ...unit, name: 'alone', include: alone } },
      {
        test: {
          name: 'browser',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['tests/browser/server.ts'],
          // A page keeps about two cores busy.
          maxWorkers: Math.max(1, Math.min(4, availableParallelism() >> 1)),
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 60_000 } },
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
