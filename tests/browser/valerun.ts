import { stateHash } from '../../src/game/vale/hash';
import { neutralInput, normaliseInput } from '../../src/game/vale/input';
import { newRun } from '../../src/game/vale/newrun';
import { runStep } from '../../src/game/vale/step';
import { PARTY } from '../../src/game/vale/testparty';

/** Two minutes in the Vale under restless hands, and the fingerprint of every second. Runs in the page and beside it. */
export function playedHashes(): number[] {
  const run = newRun({ seed: 2024, diff: 2, party: PARTY });
  const hashes: number[] = [];
  while (run.done === 0 && run.tick < 3600) {
    const beat = Math.floor(run.tick / 30);
    const hands = {
      auto: beat % 4 !== 0,
      mx: (beat % 7) / 7 - 0.4,
      mz: -0.9,
      atk: true,
      sk: beat % 5,
      dodge: beat % 11 === 0,
    };
    runStep(run, normaliseInput({ ...neutralInput(), ...hands }));
    if (run.tick % 30 === 0) hashes.push(stateHash(run));
  }
  return hashes;
}
