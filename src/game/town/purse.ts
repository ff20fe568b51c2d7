import { weekChanges } from '../../core/calendar';
import { cityMods } from '../../core/formulas/citymods';
import { relicSetFactor } from '../../core/formulas/collection';
import { effLevel, projectBonus, variantLevel } from '../../core/formulas/formulas';
import { payDues } from '../../core/formulas/income';
import { buildingSpot } from '../../core/map/layout';
import { plotOfKind } from '../../core/state/city';
import { relicBonus } from '../../core/tables/relics';
import { bankDepositCap, bankInterest, VAR_BANK_BONUS, VAR_MARKET_BONUS } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { CoinKind } from '../../core/types/events';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';

/** Gold that changes hands: taxes, trade, and what heroes pay. */

type TradeKind = 'shop' | 'service';

/** What a blessed weekend adds to loot and to the tax on its sale, and Harvest Week to the tax alone. */
export const WEEKEND_BLESS = 0.25;
export const HARVEST_TAX = 0.2;

/** What the treasury makes of each gold of tax. */
export function taxYieldMul(city: City): number {
  return (
    cityMods(city).tax *
    (1 + relicBonus(city, 'cup')) *
    (1 + relicBonus(city, 'maw')) *
    (1 + projectBonus(city, 'mint', 'a')) *
    (city.bless ? 1 + WEEKEND_BLESS : 1) *
    (weekChanges(city, 'taxes') ? 1 + HARVEST_TAX : 1) *
    relicSetFactor(city, 'tax')
  );
}

/** The lords of the Sky Keeps take their share of the tax that has just come in; that of a whole absence is no usual cost. */
export function taxTally(city: City, gold: number, pay = payDues): void {
  const keep = city.pvp?.keep;
  if (!keep || gold <= 0) return;
  const [first, second] = keep.t;
  const share = first + second;
  if (share <= 0) return;
  const due = Math.min(gold * share, Math.max(0, city.treasury));
  pay(city, due);
  const dues = (keep.d ??= [0, 0]);
  dues[0] += (due * first) / share;
  dues[1] += (due * second) / share;
}

/** Marks the part of a tax that came from ore of the Depths. */
function noteOreTax(city: City, tax: number, share: number): void {
  if (share > 0) city.income.ore = (city.income.ore ?? 0) + tax * share;
}

/** Tax from goods sold by heroes goes into the treasury; `oreShare` of it was for ore. */
export function collectTax(city: City, tax: number, oreShare: number): number {
  const gold = tax * taxYieldMul(city);
  city.treasury += gold;
  city.income.tax += gold;
  city.totals.tax += gold;
  noteOreTax(city, gold, oreShare);
  taxTally(city, gold);
  return gold;
}

export function coinAt(plot: number, amount: number, kind: CoinKind): void {
  const [x, z] = buildingSpot(plot);
  pushEvent({ t: 'coin', x, z, amount, kind });
}

function bookTrade(city: City, gold: number, plot: number, kind: TradeKind): void {
  city.treasury += gold;
  city.income[kind] += gold;
  city.totals[kind] += gold;
  const building = city.plots[plot];
  if (building) building.revenue += gold;
}

/** Gold that a building earns from others than heroes. */
export function addIncome(city: City, gold: number, plot: number, kind: TradeKind, pop = true): void {
  if (gold <= 0) return;
  bookTrade(city, gold, plot, kind);
  if (pop) coinAt(plot, Math.round(gold), kind);
}

/** Books gold that came once, from a prize or a find; whoever calls has put it into the treasury. */
export function bookIncome(city: City, gold: number): void {
  if (gold <= 0) return;
  city.income.service += gold;
  city.income.once = (city.income.once ?? 0) + gold;
  city.totals.service += gold;
}

/** Gold that comes once: from the lord's own chest, or a part of his loot. What of it comes back to him is no income. */
export function lordGives(hero: Hero, gold: number): void {
  hero.gold += gold;
  hero.dole = (hero.dole ?? 0) + gold;
}

/** What lies in a hero's purse without that. */
const ownGold = ({ gold, dole = 0 }: Hero): number => gold - Math.min(dole, gold);
export const ownSavings = ({ heroes }: City): number => heroes.reduce((sum, hero) => sum + ownGold(hero), 0);

/** What their lord has given heroes for gear, and they are about to spend in his shops. */
export const gearGold = ({ heroes }: City): number =>
  heroes.reduce((sum, { outfit, dole = 0, gold }) => sum + (outfit ? Math.min(dole, gold) : 0), 0);

/** What the bank pays interest on: what the lord has put there himself earns him nothing. */
export function bankDeposits(city: City): number {
  const room = 1 + VAR_BANK_BONUS * variantLevel(city, 'bank');
  return city.heroes.reduce((sum, hero) => sum + Math.min(ownGold(hero), bankDepositCap(hero.level) * room), 0);
}

/** What the bank earns the treasury in a minute. */
export const bankEarns = (city: City): number => bankDeposits(city) * bankInterest(effLevel(city, 'bank'));

/** Gives what of the sum had come from the lord. */
function spendDole(city: City, hero: Hero, paid: number): number {
  const given = Math.min(hero.dole ?? 0, paid);
  if (given <= 0) return 0;
  // What he has lost or staked elsewhere is gone as well.
  hero.dole = Math.min((hero.dole ?? 0) - given, hero.gold);
  city.income.back = (city.income.back ?? 0) + given;
  return given;
}

/** A hero pays for wares or a service, as far as his purse reaches; plot -1 is none. Gives what he paid. */
export function heroPays(city: City, hero: Hero, amount: number, plot: number, kind: TradeKind): number {
  const paid = Math.min(Math.round(amount), hero.gold);
  if (!(paid > 0)) return 0;
  hero.gold -= paid;
  hero.spent += paid;
  const own = paid - spendDole(city, hero, paid);
  bookTrade(city, paid, plot, kind);
  if (plot >= 0) coinAt(plot, paid, kind);
  else pushEvent({ t: 'coin', x: hero.x, z: hero.z, amount: paid, kind });
  const market = kind === 'shop' ? variantLevel(city, 'market') : 0;
  if (market > 0) addIncome(city, own * VAR_MARKET_BONUS * market, plotOfKind(city, 'market'), 'shop', false);
  return paid;
}
