import type { Play } from '../play';
import { placesOf } from './shares';
import type { StoredTrip } from './trips';

/** Whom a boss's prize goes to: not to a lord's first city, but to the one whose heroes have won it. */

export interface Champion {
  readonly account: number;
  readonly w: 0 | 1;
  readonly hero: number;
  /** What his squad has dealt in that fight. */
  readonly dealt: number;
}
/** By the lord's number. */
export type Champions = Readonly<Record<string, Champion>>;

/** The hero of a squad who has struck hardest in a common fight. */
export function championOf(squads: readonly StoredTrip[], squad: StoredTrip, blows: readonly number[]): Champion {
  const own = placesOf(squads, squad).map((place) => blows[place] ?? 0);
  const best = squad.party[own.indexOf(Math.max(...own))];
  const { account, w } = squad;
  return { account, w, hero: best?.heroId ?? 0, dealt: own.reduce((sum, n) => sum + n, 0) };
}

/** For each lord that of his hardest fight. */
export function hardest(known: Champions = {}, latest: readonly Champion[]): Champions {
  const all: Record<string, Champion> = { ...known };
  for (const one of latest) if (one.dealt >= (all[one.account]?.dealt ?? 0)) all[one.account] = one;
  return all;
}

/** Gold a minute of one of a lord's cities. */
export function incomeOf({ towns }: Pick<Play, 'towns'>, account: number, w: 0 | 1): number {
  const card = towns.card(account);
  return (w === 1 ? card?.lands?.income : card?.income) ?? 0;
}

/** His home city when that of the New Realm has gone meanwhile, or nobody knows who struck. */
export function heirOf(
  play: Pick<Play, 'towns'>,
  account: number,
  champion: Champion | undefined,
): { readonly w: 0 | 1; readonly hero: number; readonly income: number } {
  const stands = champion?.w === 0 || play.towns.card(account)?.realm;
  const { w, hero } = champion && stands ? champion : { w: 0 as const, hero: 0 };
  return { w, hero, income: incomeOf(play, account, w) };
}
