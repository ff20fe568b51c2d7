import { borrow } from '../../core/borrow';
import { incomeAverages } from '../../core/formulas/cityrules';
import { HISTORY_MINUTES, meanOf } from '../../core/formulas/income';
import { MINUTE_S } from '../../core/spans';
import type { City, IncomeRecord } from '../../core/types/city';
import { taxYieldMul } from '../town/purse';
import { onMarch } from './pace';
import { heldLately } from './passing';

/** What the city earns without its lord: it goes on at the pace of its usual minutes. */

/** So many minutes under the prices and gates that hold now tell enough. */
const ENOUGH = HISTORY_MINUTES / 2;
/** So long it takes at most until all are about their business again. */
const GET_BACK = 10;
/**
 * What has held for longer than so many minutes is what the city is used to. A young one doubles its income in half an hour: who
 * beats one drum after the other must not be paid for how it was before them.
 */
const USED_TO = { more: 10, less: 120 } as const;
/** With so many of its heroes on the march a city earns less. */
const MARCH_SHARE = 0.2;
/** Festivals and blessings move what the treasury makes of a tax by less. */
const SAME_RATE = 0.02;

const isUsual = ({ more = 0, less = 0 }: IncomeRecord): boolean =>
  (more === 0 || more > USED_TO.more) && (less === 0 || less > USED_TO.less);
/** Prices and gates were what they are now. */
const asNow = ({ priceMul, wall }: City, { price = 1, shut = 0 }: IncomeRecord): boolean =>
  price === priceMul && shut === (wall?.shut ? 1 : 0);

const marching = ({ heroes }: City): boolean => heroes.filter(onMarch).length > MARCH_SHARE * heroes.length;

/** Notes under what conditions the minute was earned that ends now; gives whether it was a usual one. */
export function noteMinute(city: City): boolean {
  const { income, incomeHist, priceMul, wall } = city;
  const { more = 0, less = 0 } = incomeHist.at(-1) ?? {};
  if (heldLately(city, 'more', MINUTE_S)) income.more = more + 1;
  if (heldLately(city, 'less', MINUTE_S) || marching(city)) income.less = Math.max(0, less) + 1;
  else if (less > 0) income.less = -Math.min(less, GET_BACK);
  else if (less < -1) income.less = less + 1;
  if (income.sold) income.sold = Math.round(income.sold);
  if (priceMul !== 1) income.price = priceMul;
  if (wall?.shut) income.shut = 1;
  return isUsual(income);
}

/** Closes the minute. Usual ones are kept for longer than half an hour while others have taken their place. */
export function closeMinute(city: City): void {
  const { incomeHist, income, calm = [] } = city;
  incomeHist.push(income);
  const old = incomeHist.splice(0, incomeHist.length - HISTORY_MINUTES);
  const settled = incomeHist.every((minute) => isUsual(minute) && asNow(city, minute));
  const kept = settled ? calm.slice(1) : [...calm, ...old.filter(isUsual)].slice(-HISTORY_MINUTES);
  if (kept.length > 0) city.calm = kept;
  else delete city.calm;
}

function usualMinutes(city: City): IncomeRecord[] {
  const all = [...(city.calm ?? []), ...city.incomeHist];
  const usual = all.filter(isUsual);
  const now = usual.filter((minute) => asNow(city, minute));
  const best = now.length >= ENOUGH ? now : usual;
  return (best.length > 0 ? best : all).slice(-HISTORY_MINUTES);
}

type Averages = ReturnType<typeof incomeAverages>;

/** The tax follows the rate that holds now. What the city takes more of it, heroes have less to spend. */
function taxAsNow(city: City, average: Averages): Averages {
  const minutes = city.incomeHist.filter(({ sold = 0 }) => sold > 0);
  if (minutes.length === 0) return average;
  const full = meanOf(minutes, ({ sold = 0 }) => sold) * taxYieldMul(city);
  const taken = meanOf(minutes, ({ tax, mis = 0 }) => tax - mis) / full;
  if (Math.abs(taken - city.taxRate) < SAME_RATE) return average;
  const { tax, shop, service } = average;
  const missions = meanOf(city.incomeHist, ({ mis = 0 }) => mis);
  const now = taken > 0 ? ((tax - missions) * city.taxRate) / taken : full * city.taxRate;
  const trade = shop + service;
  const more = Math.min(trade, missions + now - tax);
  const left = trade > 0 ? 1 - more / trade : 1;
  return { ...average, tax: tax + more, shop: shop * left, service: service * left };
}

/** Gold a minute while nobody is there. */
export function awayIncome(city: City): Averages {
  const giveBack = borrow(city, 'incomeHist');
  city.incomeHist = usualMinutes(city);
  const average = taxAsNow(city, incomeAverages(city));
  giveBack();
  return average;
}
