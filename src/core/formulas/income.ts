import { t } from '../i18n';
import { citiesOf } from '../state/city';
import type { City, IncomeRecord } from '../types/city';

/** What a city earns, as a measure for prices and loot, and what it pays. */

/** What one minute has earned. Gold that the lord had given his heroes, and that comes back, is none. */
export const earnedIn = ({ tax, shop, service, once = 0, back = 0 }: IncomeRecord): number =>
  tax + Math.max(0, shop + Math.max(0, service - once) - back);

/** Gold a minute from taxes, shops and services: the measure of prizes, loot and thefts counted in minutes. */
export function steadyIncome(city: City): number {
  const { incomeHist } = city;
  if (incomeHist.length === 0) return 0;
  let sum = 0;
  for (const minute of incomeHist) sum += earnedIn(minute);
  return sum / incomeHist.length;
}

/** Minutes of play in which most of what a city was used to is forgotten. */
const USUAL_MINUTES = 480;

/** Called each minute: a city gets used to plenty at once, and to want only slowly. */
export function noteUsual(city: City): void {
  const income = steadyIncome(city);
  const { usual = income } = city;
  city.usual = Math.max(income, usual + (income - usual) / USUAL_MINUTES);
}

/** The measure of prices counted in minutes: one quiet half hour makes nothing cheaper. */
export const priceIncome = (city: City): number => Math.max(steadyIncome(city), city.usual ?? 0);

/** The same for what a lord has only once, whichever of his cities pays. */
export const richerIncome = (root: City): number => Math.max(...citiesOf(root).map(priceIncome));

/** Gold a minute by where it comes from, and what is left of it. */
interface IncomeRates {
  readonly tax: number;
  readonly shop: number;
  readonly service: number;
  readonly upkeep: number;
  readonly net: number;
}

/** So many minutes show what the treasury does now, and not what one hero has just bought. */
const NOW_MINUTES = 5;

function meanMinute(minutes: readonly IncomeRecord[], costs: (minute: IncomeRecord) => number): IncomeRates {
  const mean = (of: (minute: IncomeRecord) => number): number =>
    minutes.reduce((sum, minute) => sum + of(minute), 0) / minutes.length;
  const tax = mean((minute) => minute.tax ?? 0);
  const shop = mean((minute) => minute.shop ?? 0);
  const service = mean((minute) => Math.max(0, (minute.service ?? 0) - (minute.once ?? 0)));
  const upkeep = mean(costs);
  return { tax, shop, service, upkeep, net: tax + shop + service - upkeep };
}

/** Before the first minute is over there is only the running one. */
const minutesOf = ({ incomeHist, income }: City): readonly IncomeRecord[] =>
  incomeHist.length > 0 ? incomeHist : [income];

/** The usual minute of the last half hour: what a city goes on with while nobody watches. */
export const usualIncome = (city: City): IncomeRates => meanMinute(minutesOf(city), ({ upkeep }) => upkeep ?? 0);

const allCosts = ({ upkeep, dues }: IncomeRecord): number => (upkeep ?? 0) + (dues ?? 0);

/** What the lord is told of his income, wherever he looks: what the treasury does while he buys nothing. */
export const incomeRates = (city: City): IncomeRates => meanMinute(minutesOf(city).slice(-NOW_MINUTES), allCosts);

/** What a usual minute earns and leaves in the treasury, before anybody robs it. */
export function usualGain(city: City): number {
  const minutes = minutesOf(city);
  return minutes.reduce((sum, minute) => sum + earnedIn(minute) - allCosts(minute), 0) / minutes.length;
}

/** What the Steward pays for goods in a usual minute. */
export function usualPurchases(city: City): number {
  const minutes = minutesOf(city);
  return minutes.reduce((sum, { dues = 0, aid = 0 }) => sum + dues - aid, 0) / minutes.length;
}

/** What heroes put aside in a usual minute; less than nothing while they spend old savings. */
export function usualSaving({ incomeHist }: City): number {
  const [first, last] = [incomeHist[0]?.purses, incomeHist.at(-1)?.purses];
  return first === undefined || last === undefined ? 0 : (last - first) / Math.max(1, incomeHist.length - 1);
}

export function payGold(city: City, gold: number): void {
  city.treasury -= gold;
  city.income.spent += gold;
}

/** Pays what the city owes without a word from its lord. */
export function payDues(city: City, gold: number): void {
  payGold(city, gold);
  city.income.dues = (city.income.dues ?? 0) + gold;
}

/** Pays what the lord has promised heroes for their mining, homes and mechs. */
export function payAid(city: City, gold: number): void {
  payDues(city, gold);
  city.income.aid = (city.income.aid ?? 0) + gold;
}

export const noGold = (cost: number): string => t('game.err.noGoldCost', { cost });
