/*
 * Answers each posted run with its judgePassage verdict, off the main thread and without a number.
 */
import { parentPort } from 'node:worker_threads';
import { judgePassage } from '../../src/vale/sim/passage';
import type { RunSetup } from '../../src/vale/sim/types';

parentPort?.on('message', ({ run, inp }: { run: RunSetup; inp: readonly number[] }) => {
  parentPort?.postMessage(judgePassage(run, inp));
});
