import { CITIES_LEAST } from '../../core/tables/keep';
import { SIGN_UP_ENDS_MS } from './pvp';

/** Who may take part in what alliances fight out. Whoever calls to it, offers it, sells for it or opens it asks here. */

/** Cities that an alliance needs in the New Realm: for field battles, the Black Raid Night, the war for the Sky Keeps. */
const CITIES = { field: 1, night: 1, keep: CITIES_LEAST } as const;

/** `holds`: it has a Sky Keep, which it defends with however few. */
export const mayEnter = (event: keyof typeof CITIES, cities: number, holds = false): boolean =>
  cities >= CITIES[event] || holds;

/** Whether heroes can still be named for a battle between alliances, and its tactic be chosen. */
export const signUpOpen = (at: number, now: number): boolean => at - now > SIGN_UP_ENDS_MS;

/** Until when a word that it comes is news: whoever reads it later isn't asked for heroes any more. */
export const calledUntil = (at: number, now: number): number => (signUpOpen(at, now) ? at - SIGN_UP_ENDS_MS : at);
