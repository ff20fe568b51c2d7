import { MINUTE_S } from '../../core/spans';
import type { City } from '../../core/types/city';
import { awayEarnings } from '../../game/step/away';
import { cityUpkeep } from '../../game/town/economy';

/** What a lord can spare: the one answer for all that he is offered. */

/** Part of his gold that he doesn't feel; for each percent by which it brings a fight nearer he gives as much again. */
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
 * Gold for something great. The next wages stay there, and of those after them the part for which heroes have worked by now: so it
 * doesn't fall as wages are paid.
 */
export function freeGold(city: City): number {
  const worked = Math.max(0, 1 - city.minuteTimer / MINUTE_S);
  return Math.max(0, city.treasury - (1 + worked) * nextWages(city));
}
export const affords = (city: City, cost: number): boolean => freeGold(city) >= cost;

/** So much he holds who doesn't feel the price. */
const plentyFor = ({ cost, gain = 0 }: Priced): number => cost / Math.min(1, TRIFLE * (1 + gain));

/** So much of a sum is all but there: nothing is taken from it any more. */
const ALL_BUT_SAVED = 0.97;
export const allButSaved = ({ treasury }: City, sum: number): boolean => treasury >= ALL_BUT_SAVED * sum;

/**
 * Whether he can spare the gold: the next wages stay there, and what he saves for. Of that he gives a tenth, since a city gets there
 * sooner by growing, of the last third next to nothing, since small things together would eat it, and nothing at the end.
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

/** What the city earns until he comes back: what heroes pay after he has given them gold soon ends. */
export const aNight = (city: City): number => awayEarnings(city).gold;

/** Or he will have all of it by then. */
export const isNear = (city: City, what: Priced): boolean =>
  mostSaved(city, what) || what.cost <= city.treasury + aNight(city);
