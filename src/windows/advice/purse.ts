import { usualIncome } from '../../core/formulas/income';
import type { City } from '../../core/types/city';
import { awayEarnings } from '../../game/step/away';

/** What a lord can spare: the one answer for all that he is offered. */

/** Part of his gold that he doesn't feel; for each percent by which it brings a fight nearer he gives as much again. */
export const TRIFLE = 0.1;

interface Priced {
  readonly cost: number;
  readonly gain?: number;
}

/** So much he holds who doesn't feel the price. */
const plentyFor = ({ cost, gain = 0 }: Priced): number => cost / Math.min(1, TRIFLE * (1 + gain));

/** So much he holds who can spare the gold for it: the next wages stay there, and what he has `kept`, unless it is a trifle beside that. */
export const goldFor = (city: City, what: Priced, kept: number): number =>
  Math.min(what.cost + usualIncome(city).upkeep + (what.cost <= TRIFLE * kept ? 0 : kept), plentyFor(what));

export const spares = (city: City, what: Priced, kept = 0): boolean =>
  what.cost === 0 || city.treasury >= goldFor(city, what, kept);

/** Whatever he saves for, it costs next to nothing. */
export const isTrifle = ({ treasury }: City, what: Priced): boolean => treasury >= plentyFor(what);

/** With two thirds of a sum saved a lord waits for the rest. */
export const mostSaved = ({ treasury }: City, { cost }: Priced): boolean => cost <= 1.5 * treasury;

/** Or he will have all of it when he comes back: what heroes pay after he has given them gold soon ends. */
export const isNear = (city: City, what: Priced): boolean =>
  mostSaved(city, what) || what.cost <= city.treasury + awayEarnings(city).gold;
