import { parentPort } from 'node:worker_threads';
import { siegeOutcome } from '../../../src/game/court/siege/outcome';
import { runRecorded } from '../../../src/game/court/siege/replay';
import type { SiegeRecord, SiegeVerdict } from './sieges';

/** Fights a siege of a Stone Court again, to see whether it ended as its page says. */

parentPort?.on('message', ({ su, evs }: SiegeRecord) => {
  const state = runRecorded(su, evs);
  const landed = state.u.slice(0, state.nHero).flatMap(({ dep, i }) => (dep ? [i] : []));
  const verdict: SiegeVerdict = { ...siegeOutcome(state, su), flags: state.flags, landed };
  parentPort?.postMessage(verdict);
});
