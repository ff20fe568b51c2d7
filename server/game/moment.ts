import { AsyncLocalStorage } from 'node:async_hooks';
import { MINUTE_MS } from '../../src/core/spans';

/**
 * As of when something happens. What fell due while no server ran, or its machine slept, is done at the next start, but as of its own
 * hour: a boss hasn't healed since a party reached it, and the party is home by now.
 */

/** After a shorter stop everything goes on as if there had been none. */
const LATE_MS = 5 * MINUTE_MS;

const hour = new AsyncLocalStorage<number | undefined>();

/** Nobody was there to do it in time. What comes for a city by itself has then gone by: its lord couldn't have met it. */
export const missed = (due: number): boolean => Date.now() - due > LATE_MS;

/** Does what was due then. Whatever comes of it, also later, happens at `moment()`. */
export const asOf = <T>(due: number, work: () => T): T => hour.run(missed(due) ? due : undefined, work);

/** Now; for what is being made up for, its own hour. */
export const moment = (): number => hour.getStore() ?? Date.now();
