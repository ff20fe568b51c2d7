import { t } from '../i18n';
import { clamp, median, twoDigitStep } from '../math';
import { DAY_S, MINUTE_S } from '../spans';
import { citiesOf } from '../state/city';
import type { City, IncomeRecord } from '../types/city';

/** What a city earns, as a measure for prices and loot, and what it pays. */

/** Closed minutes that a city remembers. */
export const HISTORY_MINUTES = 30;

/** What one minute has earned. Gold that the lord had given his heroes, and that comes back, is none. */
export const earnedIn = ({ tax, shop, service, once = 0, back = 0 }: IncomeRecord): number =>
  tax + Math.max(0, shop + Math.max(0, service - once) - back);

/** The same without what one great purchase, or the tax on a boss's purse, has put on top of the usual. */
export const steadyIn = (minute: IncomeRecord): number =>
  earnedIn(minute) - (minute.great ?? 0) - (minute.greatTax ?? 0);

const tradeIn = (minute: IncomeRecord): number => earnedIn(minute) - minute.tax;

export const meanOf = (minutes: readonly IncomeRecord[], of: (minute: IncomeRecord) => number): number =>
  minutes.reduce((sum, minute) => sum + of(minute), 0) / minutes.length;

/** Gold a minute from taxes, shops and services: the measure of rewards, loot and thefts counted in minutes. */
export const steadyIncome = ({ incomeHist, great = 0 }: City): number =>
  incomeHist.length > 0 ? meanOf(incomeHist, steadyIn) + great : 0;

/** With so many times the usual trade somebody has bought what he had saved for, or what a boss's purse has just paid for. */
const GREAT = 6;
/** Minutes of the city's life over which that is spread: about as many as a night away counts for. */
const GREAT_MINUTES = 240;

/** Called for each closed minute; `expected` is what trade may bring in any minute, `hunted` what all heroes earn in one. */
export function noteGreat(city: City, expected: number, hunted: number): void {
  const usual = Math.max(expected, median(city.incomeHist.map(tradeIn)));
  const usualTax = Math.max(hunted, median(city.incomeHist.map(({ tax }) => tax)));
  // In older records nobody has told the great purchases from the others.
  const minutes = city.great === undefined ? city.incomeHist : city.incomeHist.slice(-1);
  let sum = 0;
  for (const minute of minutes) {
    const trade = tradeIn(minute);
    // What the Steward has just paid comes back at once.
    if (trade - (minute.dues ?? 0) > GREAT * usual) minute.great = trade - usual;
    if (minute.tax > GREAT * usualTax) minute.greatTax = minute.tax - usualTax;
    sum += (minute.great ?? 0) + (minute.greatTax ?? 0);
  }
  const now = sum / minutes.length;
  const { great = now } = city;
  city.great = great + (now - great) / GREAT_MINUTES;
}

/**
 * Great purchases bring less and less in a time away, and in the next one only what is left: each comes once more, however
 * many nights follow. Gives their mean over it, and what they bring at its end.
 */
export function fadingGreat(great: number, minutes: number): { mean: number; end: number } {
  const end = great * Math.exp(-minutes / GREAT_MINUTES);
  return { mean: minutes > 0 ? ((great - end) * GREAT_MINUTES) / minutes : great, end };
}

/** What is left of that measure in so many minutes, should nobody earn anything until then. */
export function lastingIncome({ incomeHist, great = 0 }: City, minutes: number): number {
  const idle = Math.floor(minutes) + 1;
  const length = Math.min(HISTORY_MINUTES, incomeHist.length + idle);
  const left = incomeHist.slice(Math.min(incomeHist.length, incomeHist.length + idle - length));
  return left.reduce((sum, minute) => sum + steadyIn(minute), 0) / length + fadingGreat(great, idle).end;
}

/** Minutes of play in which most of what a city was used to is forgotten. */
const USUAL_MINUTES = 480;

/** Called for each closed minute: a city gets used to plenty that has lasted for an hour, and to want only slowly. */
export function noteUsual(city: City): void {
  const income = steadyIncome(city);
  const { usual = income } = city;
  const lasting = city.incomeHist.reduce((least, { before = income }) => Math.min(least, before), income);
  city.usual = Math.max(lasting, usual + (income - usual) / USUAL_MINUTES);
  city.usualTax = evened(city, ownTax(city), city.usualTax);
  city.prizeMinute = evened(city, income, city.prizeMinute);
  city.priceMinute = evened(city, dearNow(city), city.priceMinute, PRICE_MINUTES);
}

/**
 * Over so many minutes what he is promised is evened out: nobody reads one sum here and another one a moment later. Over more of them
 * a growing city would read what it took hours ago.
 */
const PROMISE_MINUTES = 60;

/** The first half hour is told as it is. */
const evened = ({ incomeHist }: City, now: number, before = now, minutes = PROMISE_MINUTES): number =>
  incomeHist.length < HISTORY_MINUTES ? now : before + (now - before) / minutes;

/** A young city earns twice as much within half an hour: so far at most may what it is promised lag behind. */
const GROWN = 1.4;
const promised = (now: number, even = now): number => Math.max(even, now / GROWN);

/** The measure of what battles between lords bring: hours lie between the promise and the prize. */
export const prizeMinute = (city: City): number => promised(steadyIncome(city), city.prizeMinute);

/** Gold a minute from taxes in the last half hour, without what the hills of its alliance add: to the pay of missions they add nothing. */
const ownTax = (city: City): number =>
  meanOf(minutesOf(city), ({ tax, mis = 0 }) => tax - mis) / (1 + (city.pvp?.hill ?? 0));

/** What a city without hills takes in taxes, by the minute. */
export const steadyTax = (city: City): number => promised(ownTax(city), city.usualTax);

/** Loot follows what the city earns, evened out over so many minutes: nobody sees it jump while he reads it. */
const EVEN_MINUTES = 10;

export function evenIncome(city: City): number {
  const income = steadyIncome(city);
  const before = city.incomeHist.slice(1 - EVEN_MINUTES).map((minute) => minute.before ?? income);
  return before.reduce((sum, gold) => sum + gold, income) / (before.length + 1);
}

/** One quiet half hour makes nothing cheaper. */
const dearNow = (city: City): number => Math.max(evenIncome(city), city.usual ?? 0);

/** Over so many minutes prices are evened out. Over an hour, growing cities would pay a fifth less than they earn. */
const PRICE_MINUTES = 30;

/** The measure of prices counted in minutes: who reads one finds it again a while later, neither a bargain nor a trap. */
export function priceIncome(city: City): number {
  const now = dearNow(city);
  return clamp(city.priceMinute ?? now, now / GROWN, now * GROWN);
}

/**
 * A price in steps of two digits, below 20 of half as much: it stands still while income moves a little, and no step is more than
 * a trifle.
 */
export function roundPrice(gold: number): number {
  if (gold < 100) return Math.round(gold);
  const digit = twoDigitStep(gold);
  const step = gold < 20 * digit ? digit / 2 : digit;
  return step * Math.round(gold / step);
}

/** So many minutes of income of whichever of his cities earns more: for what a lord has only once. `least` is for each of them. */
export const richerPrice = (root: City, minutes: number, least: number): number =>
  Math.max(least * minutes, roundPrice(minutes * Math.max(...citiesOf(root).map(priceIncome))));

// A day as its lord lives it: some play, and long absences that the inn counts in part

/** From so much of it on, his next return begins a new one. */
const DAY_LEAST = 0.75 * DAY_S;
const DAYS_KEPT = 7;

export function noteTakings(city: City, seconds: number, gold: number): void {
  const takings = (city.takings ??= { s: 0, g: 0, days: [] });
  takings.s += seconds;
  takings.g += gold;
}

/** He has come back: what is counted in such days changes now or not at all, and stands still while he is there. */
export function endDay({ takings }: City): void {
  if (!takings || takings.s < DAY_LEAST) return;
  takings.days.push(Math.round((takings.g * DAY_S) / takings.s));
  takings.days.splice(0, takings.days.length - DAYS_KEPT);
  takings.s = takings.g = 0;
}

/**
 * What the richer of his cities has brought in the best of the last days: who stays away makes nothing cheaper, and only one treasury
 * pays. Nothing in the first one.
 */
export const dayTakings = (root: City): number =>
  Math.max(0, ...citiesOf(root).flatMap(({ takings }) => takings?.days ?? []));

/** Gold a minute by where it comes from, and what is left of it. */
interface IncomeRates {
  readonly tax: number;
  readonly shop: number;
  readonly service: number;
  readonly upkeep: number;
  /** The part of `upkeep` that neither buildings nor wages take. */
  readonly dues: number;
  readonly net: number;
}

/** So many minutes show what the treasury does now, and not what one hero has just bought. */
const NOW_MINUTES = 5;

function meanMinute(minutes: readonly IncomeRecord[], costs: (minute: IncomeRecord) => number): IncomeRates {
  const tax = meanOf(minutes, (minute) => minute.tax);
  const shop = meanOf(minutes, (minute) => minute.shop);
  const service = meanOf(minutes, (minute) => Math.max(0, minute.service - (minute.once ?? 0)));
  const upkeep = meanOf(minutes, costs);
  const dues = upkeep - meanOf(minutes, (minute) => minute.upkeep);
  return { tax, shop, service, upkeep, dues, net: tax + shop + service - upkeep };
}

/** Before the first minute is over there is only the running one. */
const minutesOf = ({ incomeHist, income }: City): readonly IncomeRecord[] =>
  incomeHist.length > 0 ? incomeHist : [income];

/** The usual minute of the last half hour. */
export const usualIncome = (city: City): IncomeRates => meanMinute(minutesOf(city), ({ upkeep }) => upkeep);

const allCosts = ({ upkeep, dues = 0 }: IncomeRecord): number => upkeep + dues;

/** The last minutes, without gold that the lord had given his heroes: what they bring back of it soon ends. */
const ownMinutes = (city: City, n: number): IncomeRecord[] =>
  minutesOf(city)
    .slice(-n)
    .map((minute) => ({ ...minute, shop: Math.max(0, minute.shop - (minute.back ?? 0)) }));

function ownRates(city: City, n: number): IncomeRates {
  const rates = meanMinute(ownMinutes(city, n), allCosts);
  const { tax, shop, service, upkeep, dues, net } = rates;
  // Wages rise with all that comes in: what is left out here has paid a part of them.
  const less = Math.max(0, upkeep - dues - UPKEEP_INCOME_CAP * (tax + shop + service));
  return { ...rates, upkeep: upkeep - less, net: net + less };
}

/** What the lord is told of his income, wherever he looks: what the treasury does while he buys nothing. */
export function incomeRates(city: City): IncomeRates {
  const now = ownRates(city, NOW_MINUTES);
  // While they shop with gold for gear, and then hunt again, heroes spend little of their own: that is no loss. A fight with a giant is.
  const shopped = !city.worldBoss.active && city.incomeHist.some(({ back = 0 }) => back > 0);
  return now.net < 0 && shopped ? ownRates(city, city.incomeHist.length) : now;
}

/** What the treasury has gained in a usual minute of the last half hour, without prizes. */
export const gainLately = (city: City): number => ownRates(city, HISTORY_MINUTES).net;

const ageOf = ({ time }: City): number => Math.max(1, time / MINUTE_S);

/** What it gains in a minute by now, prizes and all: income grows with a city's age, and the half hour shows what it had in the middle. */
export function gainNow(city: City): number {
  const minutes = minutesOf(city);
  const age = ageOf(city);
  return ((gainLately(city) + meanOf(minutes, ({ once = 0 }) => once)) * age) / Math.max(1, age - minutes.length / 2);
}

/** Minutes in which a city earns what would take so many of them if it didn't go on growing: an old one hardly does. */
export function asItGrows(city: City, minutes: number): number {
  const age = ageOf(city);
  return age * (Math.sqrt(1 + (2 * minutes) / age) - 1);
}

/** What a usual minute earns and leaves in the treasury, before anybody robs it. */
export const usualGain = (city: City): number =>
  meanOf(minutesOf(city), (minute) => steadyIn(minute) - allCosts(minute)) + (city.great ?? 0);

/** What the Steward pays for goods in a usual minute. */
export const usualPurchases = (city: City): number => meanOf(minutesOf(city), ({ dues = 0, aid = 0 }) => dues - aid);

/**
 * Trade of a usual minute that heroes pay with what they earn themselves: of that they save the same part as of the Steward's gold.
 * A boss's purse is none that comes every minute.
 */
export function ownTrade(city: City, expected: number): number {
  const minutes = minutesOf(city);
  const means = minutes.map((minute, i) => {
    const { purses = 0 } = minute;
    return tradeIn(minute) - (minute.dues ?? 0) + purses - (minutes[i - 1]?.purses ?? purses);
  });
  // What they put aside in the first one is not known.
  if (means.length > 1) means.shift();
  const usual = Math.max(expected, median(means));
  const own = means.reduce((sum, one) => sum + (one > GREAT * usual ? usual : one), 0) / means.length;
  const all = own + meanOf(minutes, ({ dues = 0 }) => dues);
  return own * Math.min(1, meanOf(minutes, tradeIn) / Math.max(1, all));
}

/** So many minutes show what a city has just grown to. */
const GROWN_MINUTES = 15;

/** What half of them have brought by trade at least, and what upkeep and wages have cost meanwhile. */
export function tradeLately({ incomeHist }: City): { trade: number; upkeep: number } {
  const minutes = incomeHist.slice(-GROWN_MINUTES);
  return {
    trade: median(minutes.map((minute) => tradeIn(minute) - (minute.great ?? 0))),
    upkeep: meanOf(minutes, ({ upkeep }) => upkeep),
  };
}

/** Largest part of the usual income that upkeep and wages may take. */
export const UPKEEP_INCOME_CAP = 0.5;

export function payGold(city: City, gold: number): void {
  city.treasury -= gold;
  city.income.spent += gold;
}

/** What has grown dearer by no more than this since its lord read the price is still his for that. */
const TRIFLE = 1.05;

/**
 * What is taken for something that costs so much by now and was read at another price; nothing where that has risen: its lord has
 * to read it first. Without a price the page is an older one.
 */
export const agreedPrice = (now: number, read: number | undefined): number | undefined =>
  read === undefined || now <= read ? now : now <= TRIFLE * read ? read : undefined;

/** Pays what the lord has read on a button; gives what was taken, or says why nothing was. */
export function payRead(city: City, now: number, read: number | undefined): number | string {
  const cost = agreedPrice(now, read);
  if (cost === undefined) return t('net.err.dearer', { n: now });
  if (city.treasury < cost) return t('war.err.gold', { n: cost });
  payGold(city, cost);
  return cost;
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

export const noGold = (cost: number) => t('game.err.noGoldCost', { cost });
