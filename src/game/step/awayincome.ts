import { borrow } from '../../core/borrow';
import { incomeAverages } from '../../core/formulas/cityrules';
import { meanOf } from '../../core/formulas/income';
import type { City } from '../../core/types/city';
import { taxYieldMul } from '../town/purse';
import { CALM_MINUTES } from './alone';

type Averages = ReturnType<typeof incomeAverages>;

/** The tax follows the rate that holds now. What the city takes more of it, heroes have less to spend. */
function taxedNow(city: City, average: Averages): Averages {
  const { tax, shop, service } = average;
  const rate = city.taxRate * taxYieldMul(city);
  const more = meanOf(city.incomeHist, ({ tax, mis = 0, sold }) => (sold === undefined ? 0 : mis + rate * sold - tax));
  const taken = Math.min(more, shop + service);
  const left = taken === 0 ? 1 : 1 - taken / (shop + service);
  return { ...average, tax: tax + taken, shop: shop * left, service: service * left };
}

/** Gold a minute while nobody is there: that of calm minutes, and of the last ones of play while there are too few of them. */
export function awayIncome(city: City): Averages {
  const minutes = [...city.incomeHist, ...(city.calm ?? [])].slice(-CALM_MINUTES);
  const giveBack = borrow(city, 'incomeHist');
  city.incomeHist = minutes;
  const average = incomeAverages(city);
  const now = minutes.length > 0 ? taxedNow(city, average) : average;
  giveBack();
  return now;
}
