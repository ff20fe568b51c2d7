import { t } from '../i18n';
import type { City, IncomeRecord } from '../types/city';

/** What a city earns, as a measure for prices and loot, and what it pays. */

/** Gold a minute from taxes, shops and services: the measure of prices, loot and thefts counted in minutes. */
export function steadyIncome(city: City): number {
  const { incomeHist } = city;
  if (incomeHist.length === 0) return 0;
  let sum = 0;
  for (const { tax, shop, service, once } of incomeHist) sum += tax + shop + Math.max(0, service - (once ?? 0));
  return sum / incomeHist.length;
}

/** Gold a minute by where it comes from, and what is left of it. */
interface IncomeRates {
  readonly tax: number;
  readonly shop: number;
  readonly service: number;
  readonly upkeep: number;
  readonly net: number;
}

/** What the lord is told of his income, wherever he looks: the usual minute, after upkeep and wages. */
export function incomeRates(city: City): IncomeRates {
  // Before the first minute is over there is only the running one.
  const minutes = city.incomeHist.length > 0 ? city.incomeHist : [city.income];
  const mean = (of: (minute: IncomeRecord) => number): number =>
    minutes.reduce((sum, minute) => sum + of(minute), 0) / minutes.length;
  const tax = mean((minute) => minute.tax ?? 0);
  const shop = mean((minute) => minute.shop ?? 0);
  const service = mean((minute) => Math.max(0, (minute.service ?? 0) - (minute.once ?? 0)));
  const upkeep = mean((minute) => minute.upkeep ?? 0);
  return { tax, shop, service, upkeep, net: tax + shop + service - upkeep };
}

export function payGold(city: City, gold: number): void {
  city.treasury -= gold;
  city.income.spent += gold;
}

export const noGold = (cost: number): string => t('game.err.noGoldCost', { cost });
