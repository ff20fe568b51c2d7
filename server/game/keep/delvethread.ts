import { parentPort } from 'node:worker_threads';
import { judgePassage } from '../../../src/game/vale/passage';
import type { RunSetup } from '../../../src/game/vale/types';

parentPort?.on('message', ({ run, inp }: { run: RunSetup; inp: readonly number[] }) => {
  parentPort?.postMessage(judgePassage(run, inp));
});
