import { t } from '../i18n';
import type { City } from '../types/city';

/** What a city earns, as a measure for prices and loot, and what it pays. */

/** Gold a minute from taxes, shops and services: the measure of prices, loot and thefts counted in minutes. */
export function steadyIncome(city: City): number {
  const { incomeHist } = city;
  if (incomeHist.length === 0) return 0;
  let sum = 0;
  for (const { tax, shop, service, once } of incomeHist) sum += tax + shop + Math.max(0, service - (once ?? 0));
  return sum / incomeHist.length;
}

export function payGold(city: City, gold: number): void {
  city.treasury -= gold;
  city.income.spent += gold;
}

export const noGold = (cost: number): string => t('game.err.noGoldCost', { cost });
