import type { CourtEvent, CourtSetup } from '../../../core/types/siege';
import { newKk, queueOrders } from './state';
import { siegeStep } from './step';
import type { CourtState } from './types';

/** Raised whenever sieges would no longer end as they did: recordings of another number can't be watched. */
export const COURT_SIM = 5;

/** Orders as they fell due, in the order in which they were given. */
const inTime = (evs: readonly CourtEvent[]): CourtEvent[] =>
  evs.filter(({ t }) => Number.isInteger(t)).sort((a, b) => a.t - b.t);

/**
 * Fights a recorded siege again to its end. Orders of step n are fed before the step after it, as in a battle that is
 * played; whoever gave none to stop fights on until it is decided.
 */
export function runRecorded(su: CourtSetup, evs: readonly CourtEvent[]): CourtState {
  const state = newKk(su);
  const orders = inTime(evs);
  let next = 0;
  while (!state.end) {
    const from = next;
    while ((orders[next]?.t ?? Number.POSITIVE_INFINITY) <= state.tick) next++;
    if (next > from) queueOrders(state, orders.slice(from, next));
    siegeStep(state);
  }
  return state;
}
