import type { City } from '../core/types/city';
import { credentials } from './credentials';
import type { GameSession } from './session';
import type { Command } from './wire';

/**
 * A page that starts anew takes the city over from the one before, as after a lost connection: the device holds it on the
 * way, and the server gets it once its lord has arrived.
 */

const STORE = 'vd_handover';

/** Everything of a session that outlives its page. */
export interface Handover extends Readonly<Pick<GameSession, 'page' | 'at' | 'k' | 'saveNo' | 'others' | 'night'>> {
  /** The lord who was signed in. */
  readonly lord: string;
  readonly root: City;
  readonly orders: readonly Command[];
  readonly res: readonly (readonly [n: number, result: unknown])[];
}

/** Ends the session here. Answers false where the device has no room for the city: then only the server can keep it. */
export function handOver(session: GameSession): boolean {
  const { page, root, at, k, saveNo, orders, others, night, res } = session;
  const left: Handover = { lord: credentials.name, page, root, at, k, saveNo, orders, others, night, res: [...res] };
  try {
    // Should there be no room, the next page must not find one that nobody took.
    sessionStorage.removeItem(STORE);
    sessionStorage.setItem(STORE, JSON.stringify(left));
  } catch {
    return false;
  }
  session.close();
  return true;
}

/** What the page before has left for this lord. It is there only once: an older city must never come back. */
export function takeOver(): Handover | null {
  try {
    const text = sessionStorage.getItem(STORE);
    sessionStorage.removeItem(STORE);
    const left = JSON.parse(text ?? 'null') as Handover | null;
    return left?.lord === credentials.name ? left : null;
  } catch {
    return null;
  }
}
