import { borrow } from '../../core/borrow';
import { incomeAverages } from '../../core/formulas/cityrules';
import { meanOf, UPKEEP_INCOME_CAP } from '../../core/formulas/income';
import type { City, IncomeRecord } from '../../core/types/city';
import { taxYieldMul } from '../town/purse';
import { CALM_MINUTES, FEW_MINUTES, spendingPower } from './alone';

type Averages = ReturnType<typeof incomeAverages>;

/** What the minute would have brought at that rate. What a boss's purse has put on top of the usual is left out of it. */
function taxAt(rate: number, { tax, mis = 0, sold, greatTax = 0 }: IncomeRecord): number {
  const all = sold === undefined ? tax : mis + rate * sold;
  return tax > 0 ? all * (1 - greatTax / tax) : all;
}

/** The tax follows the rate that holds now. What the city takes more of it, heroes have less to spend. */
function taxedNow(city: City, average: Averages): Averages {
  const { tax, shop, service } = average;
  const rate = city.taxRate * taxYieldMul(city);
  const trade = shop + service;
  const more = Math.min(trade, meanOf(city.incomeHist, (minute) => taxAt(rate, minute)) - tax);
  const left = trade > 0 ? 1 - more / trade : 1;
  // Where nobody can spend what he saves, there is less to pay upkeep and wages with.
  const up = Math.min(average.up, UPKEEP_INCOME_CAP * (tax + more + trade * left));
  return { ...average, tax: tax + more, shop: shop * left, service: service * left, up };
}

/**
 * What a trial has shown grows with the city until the next one: for a large city a phone may need longer than its lord ever stays.
 */
function grown(city: City, minutes: readonly IncomeRecord[]): IncomeRecord[] {
  const now = spendingPower(city);
  return minutes.map((minute) => {
    const more = minute.ref ? now / minute.ref : 1;
    const later = { ...minute };
    for (const part of Object.keys(later) as (keyof IncomeRecord)[]) later[part] = more * (minute[part] ?? 0);
    return later;
  });
}

/** Gold a minute while nobody is there: that of calm minutes, or of the last ones of play while there are too few of them. */
export function awayIncome(city: City): Averages {
  const { calm = [] } = city;
  const minutes = calm.length < FEW_MINUTES ? city.incomeHist.slice(-CALM_MINUTES) : grown(city, calm);
  const giveBack = borrow(city, 'incomeHist');
  city.incomeHist = minutes;
  const average = incomeAverages(city);
  const now = minutes.length > 0 ? taxedNow(city, average) : average;
  giveBack();
  return now;
}
