import type { City } from '../core/types/city';
import { credentials } from './credentials';
import type { GameSession } from './session';
import type { Command } from './wire';

/**
 * A page that starts anew takes the city over from the one before, as after a lost connection: the device holds it on the
 * way, and the server gets it once its lord has arrived. When it counts: `docs/pageandserver.md`.
 */

const STORE = 'vd_handover';

/** Everything of a session that outlives its page. */
export interface Handover
  extends Readonly<Pick<GameSession, 'page' | 'at' | 'k' | 'saveNo' | 'others' | 'night' | 'alone'>> {
  /** The lord who was signed in. */
  readonly lord: string;
  readonly root: City;
  readonly orders: readonly Command[];
  readonly res: readonly (readonly [n: number, result: unknown])[];
}

function leftBy({ page, root, at, k, saveNo, orders, others, night, alone, res }: GameSession): Handover {
  return { lord: credentials.name, page, root, at, k, saveNo, orders, others, night, alone, res: [...res] };
}

/** Ends the session here. Answers false where the device has no room for the city: then only the server can keep it. */
export function handOver(session: GameSession): boolean {
  try {
    // Should there be no room, the next page must not find an older city here.
    sessionStorage.removeItem(STORE);
    sessionStorage.setItem(STORE, JSON.stringify(leftBy(session)));
  } catch {
    return false;
  }
  // Without a line the next page may never come, and this tab's memory ends with it.
  if (!session.live) keepCity(session);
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

// Without a line the page goes on, and may be closed before the server is back: until that has the city, the device keeps it.

const keptPlace = (): string => `vd_city_${credentials.name}`;

const epOf = ({ root }: Pick<Handover, 'root'>): number => Number(root.sync?.ep ?? 0);

/** Another tab has played since this one had a line, and the device keeps its city. */
export function isOvertaken(session: GameSession): boolean {
  const kept = keptCity();
  return kept !== null && epOf(kept) > epOf(session);
}

/** Answers false where there is no room for it. */
export function keepCity(session: GameSession): boolean {
  try {
    // Without his name it could be anybody's, and one that is overtaken the server would refuse.
    if (!credentials.name || isOvertaken(session)) return true;
    localStorage.setItem(keptPlace(), JSON.stringify(leftBy(session)));
    return true;
  } catch {
    return false;
  }
}

/** It stays there until the server has stored it, or has another one that counts. */
export function keptCity(): Handover | null {
  try {
    const kept = JSON.parse(localStorage.getItem(keptPlace()) ?? 'null') as Handover | null;
    return kept?.root ? kept : null;
  } catch {
    return null;
  }
}

export function forgetCity(): void {
  try {
    localStorage.removeItem(keptPlace());
  } catch {
    // Then none was kept.
  }
}
