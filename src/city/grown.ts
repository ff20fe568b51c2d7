import { isFounder } from '../art/models/heroes/founders';
import { isRealm } from '../core/state/city';
import type { City } from '../core/types/city';
import { insist, inTime, ROOM_MS } from '../settings/patience';
import type { GrownParts } from './grownparts';

/**
 * A lord's first city is no more than its castle and its founders. Whatever only a grown one shows comes in a file of its
 * own, right after the first picture; a city that has grown waits for it.
 */

let grown: GrownParts | null = null;
let first: Promise<void> | null = null;
let loading: Promise<void> | null = null;

async function ask(): Promise<void> {
  grown = (await import('./grownparts')).GROWN_PARTS;
}

/** For whoever stands before the gate: fails when it can't be had at once. */
export async function needGrown(): Promise<void> {
  first ??= inTime(ask(), ROOM_MS);
  if (!grown) await first;
}

/** Ends when it is there, however often it has to be asked for. */
export function loadGrown(): Promise<void> {
  loading ??= insist(ask, needGrown());
  return loading;
}

/** For a view that has waited for it. */
export function neededParts(): GrownParts {
  if (!grown) throw new Error('What a grown city shows has not loaded.');
  return grown;
}

/** Nothing until it is there. */
export const grownParts = (): GrownParts | null => grown;

/** Whether it is there now; asks for it. */
export function hasGrownParts(): boolean {
  if (!grown) void loadGrown();
  return grown !== null;
}

/** The first picture of this city shows more than a castle and its founders. */
export const isGrown = (city: City): boolean =>
  isRealm(city) ||
  city.plots.some(({ type, level }) => type !== null && type !== 'townhall' && level > 0) ||
  city.heroes.some(({ cls, skin }) => !isFounder(cls) || skin);
