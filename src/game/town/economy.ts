import { cityMods } from '../../core/formulas/citymods';
import { housingCap, lastOpenZone, legendLevelBonus } from '../../core/formulas/cityrules';
import { cityFame, edictActive, effLevel } from '../../core/formulas/formulas';
import { payAid, UPKEEP_INCOME_CAP } from '../../core/formulas/income';
import { GATE_ANGLES, polarPoint } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { called } from '../../core/said';
import { buildingLevel, hallLevel, plotOfKind } from '../../core/state/city';
import { leaveGround, newHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { buildingUpkeep, heroWage } from '../../core/tables/buildings';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { relicLevel } from '../../core/tables/relics';
import {
  type ByTrait,
  FESTIVAL_EDICT_HAPPY,
  FESTIVAL_HAPPY,
  hallMood,
  hearthHappy,
  lootSaleRate,
  monumentMood,
  tavernFun,
} from '../../core/tables/tuning';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { squareSpot, walkTo } from '../land/routing';
import { pushEvent } from '../step/events';
import { homeHappiness, homeIndexOf } from './homeinfo';
import { coinAt, collectTax } from './purse';

/** Gold and people: what the city earns and owes, how its heroes feel, and who comes to live in it. */

// Taxes and trade

/** Share of sold loot that the city takes now. */
export const taxRateNow = (city: City): number => (edictActive(city, 'amnesty') ? 0 : city.taxRate);

// What heroes bring home

/** The greedy know how to haggle. */
const GREEDY_SALE = 1.05;

/** A hero whose mood is `even` sells at the going rate; `swing` more or less make a `share`, and no more than that. */
export const MOOD_SALE = { even: 75, swing: 25, share: 0.1 } as const;
function moodSale({ happiness }: Hero): number {
  const { even, swing, share } = MOOD_SALE;
  return clamp(1 + (happiness - even) / (swing / share), 1 - share, 1 + share);
}

/** What a hero gets for his loot over the going rate; a child of the city learned it at home. */
export const heroSaleMul = (hero: Hero): number =>
  (1 + (hero.kg ?? 0) / 100) * (hero.trait === 'greedy' ? GREEDY_SALE : 1) * moodSale(hero);

/** The ore in a hero's bag, as a share of the bag. */
export function oreShareOf(hero: Hero): number {
  const ore = hero.mine?.['ore'];
  return typeof ore === 'number' && hero.bag > 0 ? clamp(ore / hero.bag, 0, 1) : 0;
}

/** The lord's bonus on ore of that value, as far as the treasury reaches. */
export function payMineBonus(city: City, oreValue: number): number {
  const bonus = Math.min(oreValue * (city.minePrim ?? 0), Math.max(0, city.treasury));
  if (bonus <= 0) return 0;
  payAid(city, bonus);
  if (city.mine) city.mine.prim = (city.mine.prim ?? 0) + bonus;
  return bonus;
}

/** The hero gets the worth of his goods, less the tax. Gives the tax. */
export function payForLoot(city: City, hero: Hero, value: number): number {
  const tax = value * taxRateNow(city);
  city.income.sold = Math.round((city.income.sold ?? 0) + value);
  hero.gold += value - tax;
  hero.earned += value;
  hero.taxPaid += tax;
  hero.bag = 0;
  if (hero.mine) delete hero.mine['ore'];
  return tax;
}

/** A hero at the market sells all that he carries in his bag. */
export function sellLoot(city: City, hero: Hero): void {
  if (hero.bag <= 0) return;
  const goods = hero.bag * lootSaleRate(effLevel(city, 'market')) * heroSaleMul(hero);
  const ore = goods * oreShareOf(hero);
  const bonus = payMineBonus(city, ore);
  const value = goods + bonus;
  const toCity = collectTax(city, payForLoot(city, hero, value), (ore + bonus) / value);
  const plot = Math.max(0, plotOfKind(city, 'market'));
  const market = city.plots[plot];
  if (market) market.revenue += toCity;
  if (toCity >= 1) coinAt(plot, Math.round(toCity), 'tax');
}

// What it owes

const UPKEEP_MINUTES = 4;

/** Gold a minute for buildings and wages; `k` is the share that the city can be asked for. */
export function cityUpkeep(city: City): { build: number; wages: number; k: number } {
  let build = 0;
  for (const { type, level } of city.plots) if (type) build += buildingUpkeep(type, level);
  build *= cityMods(city).upkeep;
  let wages = 0;
  for (const hero of city.heroes) if (hero.state !== 'gone') wages += heroWage(hero.level);
  const { income, incomeHist } = city;
  let earned = income.tax + income.shop + income.service;
  const first = Math.max(0, incomeHist.length - UPKEEP_MINUTES);
  for (let i = first; i < incomeHist.length; i++) {
    const minute = incomeHist[i];
    if (minute) earned += minute.tax + minute.shop + minute.service;
  }
  const average = earned / (incomeHist.length - first + 1);
  const sum = build + wages;
  const k = sum === 0 ? 1 : Math.min(1, (UPKEEP_INCOME_CAP * average) / sum);
  return { build: Math.round(build * k), wages: Math.round(wages * k), k };
}

// How heroes feel

interface HappinessInputs {
  base: number;
  burden: number;
  /** The part of it that high taxes make. */
  tax: number;
  fun: number;
  crowd: number;
  hearth: number;
  home: number;
}

/** Points beyond the soft cap count less; a great crowd wears on everybody. */
const HAPPY_SOFT_CAP = 30;
const HAPPY_OVER_MUL = 0.3;
const CROWD_FREE = 40;
const CROWD_MUL = 0.25;
const UNPAID_BURDEN = 15;
/** How much high taxes weigh on each character. */
const TAX_CARE: ByTrait = { greedy: 1.5, brave: 1, normal: 1, cautious: 1, loyal: 0.5 };

const taxBurden = (city: City): number => (taxRateNow(city) - 0.1) * 200;
const priceBurden = ({ priceMul }: City): number => (priceMul - 1) * 50;
const unpaidBurden = ({ unpaidUntil = 0, time }: City): number => (unpaidUntil > time ? UNPAID_BURDEN : 0);

/** What the whole city does to the mood of its heroes. */
export function happinessInputs(city: City): HappinessInputs {
  let heroes = 0;
  for (const hero of city.heroes) if (hero.state !== 'gone') heroes++;
  const tavern = effLevel(city, 'tavern');
  const points =
    3 * tavern +
    hallMood(hallLevel(city)) +
    monumentMood(buildingLevel(city, 'monument')) +
    relicLevel(city, 'banner') +
    cityMods(city).happy;
  const festival =
    (edictActive(city, 'festival') ? FESTIVAL_EDICT_HAPPY : 0) +
    ((city.wed?.fest ?? 0) > city.time ? FESTIVAL_HAPPY : 0);
  const tax = taxBurden(city);
  return {
    base:
      50 +
      Math.min(points, HAPPY_SOFT_CAP) +
      Math.max(0, points - HAPPY_SOFT_CAP) * HAPPY_OVER_MUL -
      Math.max(0, heroes - CROWD_FREE) * CROWD_MUL +
      festival,
    burden: tax + priceBurden(city) + unpaidBurden(city),
    tax: Math.max(0, tax),
    fun: tavernFun(tavern),
    crowd: 4 * Math.max(0, heroes - housingCap(city)),
    hearth: city.wed?.couples.length ? buildingLevel(city, 'hearth') : 0,
    home: homeHappiness(city),
  };
}

/** What weighs on their mood now, or lifts it, in points. */
export function moodBill(city: City): Readonly<Record<'site' | 'room' | 'tax' | 'prices' | 'unpaid', number>> {
  const { crowd } = happinessInputs(city);
  return {
    site: cityMods(city).happy,
    room: -crowd,
    tax: -taxBurden(city),
    prices: -priceBurden(city),
    unpaid: -unpaidBurden(city),
  };
}

/** The mood that a hero tends to, 0 to 100. */
export function happinessTarget(city: City, hero: Hero, mood: HappinessInputs = happinessInputs(city)): number {
  let target = mood.base - mood.burden - (TAX_CARE[hero.trait] - 1) * mood.tax - mood.crowd;
  if (hero.funTime > 0) target += mood.fun;
  if (hero.sp !== undefined && mood.hearth > 0) target += hearthHappy(mood.hearth);
  if (mood.home > 0 && homeIndexOf(city, hero) >= 0) target += mood.home;
  return clamp(target, 0, 100);
}

/** Below this a hero thinks of leaving. */
export const UNHAPPY_BELOW = 25;
/** Part of the way to his target mood that a hero goes each second. */
const MOOD_PACE = 0.02;

/** Moves a hero's mood on by that many seconds. */
export function happinessStep(city: City, hero: Hero, mood: HappinessInputs, dt: number): void {
  if (hero.state === 'gone' || hero.state === 'away') return;
  const target = happinessTarget(city, hero, mood);
  hero.happiness = clamp(hero.happiness + (target - hero.happiness) * Math.min(1, MOOD_PACE * dt), 0, 100);
  hero.unhappyTime = hero.happiness < UNHAPPY_BELOW ? hero.unhappyTime + dt : 0;
  hero.funTime = Math.max(0, hero.funTime - dt);
  hero.griefTime = Math.max(0, hero.griefTime - dt);
}

// Who comes to live here

/** Travellers reach the land from here, on the road to the second gate. */
const ARRIVAL_GATE = GATE_ANGLES[1];
const ARRIVAL_R = 120;

/** A hero comes up the road and walks to the square; from now on he is one of the city's. */
export function admitHero(city: City, hero: Hero): void {
  [hero.x, hero.z] = polarPoint(ARRIVAL_R, ARRIVAL_GATE + (hero.id % 5) - 2);
  hero.goal = { k: 'idle' };
  leaveGround(hero);
  city.heroes.push(hero);
  const [x, z] = squareSpot(city);
  walkTo(hero, x, z, ARRIVAL_GATE);
}

export function addNewHero(city: City, level: number, cls?: string): Hero {
  const hero = newHero(city, level, cls);
  admitHero(city, hero);
  return hero;
}

/** The size of a city without a name; each of these points of fame lets one more hero find it homely. */
const VILLAGE = 5;
const FAME_STEP = 300;

/** Chance that a traveller who hears of the city comes to stay: happy and famous cities draw more, crowded ones less. */
export function immigrantChance(city: City): number {
  let mood = 0;
  let heroes = 0;
  for (const hero of city.heroes) {
    if (hero.state === 'gone') continue;
    mood += hero.happiness;
    heroes++;
  }
  const happy = heroes > 0 ? mood / heroes / 100 : 0.6;
  const known = VILLAGE + cityFame(city) / FAME_STEP;
  const room = (known / (known + heroes)) ** 1.5;
  return clamp((0.3 + 0.7 * happy) * room * cityMods(city).migr, 0.02, 0.95);
}

/** Levels that newcomers gain by the tales of heroes who left for the New Realm. */
export const WARPED_LEVELS_MAX = 30;

/** Newcomers are about half as far as the best hunting ground asks for; no two in a row are alike. */
export function immigrantLevel(city: City): number {
  const ground = cityZones(city)[lastOpenZone(city)]?.minL ?? 1;
  const tales = legendLevelBonus(city) + Math.min(WARPED_LEVELS_MAX, city.warped ?? 0);
  return Math.max(1, Math.round(0.5 * (ground - 1) + (city.nextId % 3) + tales + cityMods(city).lv));
}

function newcomerNews(city: City, hero: Hero): void {
  const cls = CLASS_BY_ID[hero.cls];
  const news = { icon: cls?.icon ?? '', name: hero.name, level: hero.level, cls: called(cls) };
  pushLog(city, line('sim.log.immigrantComing', news), 'hero');
  pushEvent({ t: 'arrive', id: hero.id });
}

/** Counts and announces a hero who has come to stay. */
export function welcomeHero(city: City, hero: Hero): void {
  city.totals.arrived++;
  newcomerNews(city, hero);
}
