import { MINUTE_S } from '../../core/spans';
import type { City } from '../../core/types/city';
import { awayEarnings } from '../../game/step/away';
import { cityUpkeep } from '../../game/town/economy';

/** What a lord can spare: the one answer for all that he is offered. */

/** A trifle costs at most this part of his treasury; twice as much if it brings a fight 1% nearer, three times as much for 2%. */
export const TRIFLE = 0.1;

interface Priced {
  readonly cost: number;
  readonly gain?: number;
}

/** What falls due at the end of the minute. */
function nextWages(city: City): number {
  const { build, wages } = cityUpkeep(city);
  return build + wages;
}

/** Whoever pays so much can still pay the next wages, whatever comes in until then. */
export const leavesWages = (city: City, cost: number): boolean => city.treasury >= cost + nextWages(city);

/**
 * Gold for something great: the treasury without the next wages, and without the part of the following ones that grows with each second
 * of the minute. So it doesn't jump when wages are paid.
 */
export function freeGold(city: City): number {
  const worked = Math.max(0, 1 - city.minuteTimer / MINUTE_S);
  return Math.max(0, city.treasury - (1 + worked) * nextWages(city));
}
export const affords = (city: City, cost: number): boolean => freeGold(city) >= cost;

/** With so much in the treasury he doesn't feel the price. */
const plentyFor = ({ cost, gain = 0 }: Priced): number => cost / Math.min(1, TRIFLE * (1 + gain));

/** So much of a sum is all but there: nothing is taken from it any more. */
const ALL_BUT_SAVED = 0.97;
export const allButSaved = ({ treasury }: City, sum: number): boolean => treasury >= ALL_BUT_SAVED * sum;

/**
 * Whether he can spare the gold: the next wages stay there, and the sum that he saves for. Of that sum a thing may take 10%, since a
 * city gets there sooner by growing; once two thirds are there 1%, since small things together would eat it; from 97% on nothing.
 */
export function spares(city: City, what: Priced, sum = 0): boolean {
  const share = allButSaved(city, sum) ? 0 : mostSaved(city, { cost: sum }) ? TRIFLE * TRIFLE : TRIFLE;
  const kept = what.cost <= share * sum ? 0 : sum;
  return what.cost === 0 || leavesWages(city, what.cost + kept) || (kept === 0 && isTrifle(city, what));
}

/** Whatever he saves for, it costs next to nothing. */
export const isTrifle = ({ treasury }: Pick<City, 'treasury'>, what: Priced): boolean => treasury >= plentyFor(what);

/** With two thirds of a sum saved a lord waits for the rest. */
export const mostSaved = ({ treasury }: City, { cost }: Priced): boolean => cost <= 1.5 * treasury;

/** What the city earns until he comes back, at its usual pace: what heroes buy with gold that he has given them doesn't last. */
export const aNight = (city: City): number => awayEarnings(city).gold;

/** Most of it is there, or all of it will be after a night. */
export const isNear = (city: City, what: Priced): boolean =>
  mostSaved(city, what) || what.cost <= city.treasury + aNight(city);
