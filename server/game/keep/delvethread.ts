import { parentPort } from 'node:worker_threads';
import { judgePassage } from '../../../src/game/vale/passage';
import type { RunSetup } from '../../../src/game/vale/types';

/** Plays a passage through the Vale again, to see whether it ended as its page says. */

parentPort?.on('message', ({ run, inp }: { run: RunSetup; inp: readonly number[] }) => {
  parentPort?.postMessage(judgePassage(run, inp));
});
