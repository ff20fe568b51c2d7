/*
 * Derives caps from the city's income and cuts the city down to them in place. The treasury and
 * the purses of heroes who aren't gone come first, and their excess is the sum returned. Only if
 * that sum isn't zero do bags, drills, monsters' purses, missions, pots, stone and the income
 * records follow, under caps built from the same figures.
 */
import { killGoldRef, serviceIncomeRef } from '../formulas/formulas';
import { steadyIncome } from '../formulas/income';
import { stoneCapFactor } from '../tables/courtgrid';
import { drillPrice } from '../tables/tuning';
import type { City, IncomeRecord } from '../types/city';
import type { Hero } from '../types/hero';
import { heroMaxHp } from './hero';

/** Brings a city that grew rich under older prices back in line, once. */

/** Scales all caps; they are counted in minutes of income. */
const ECO_TRIM_UNIT = 1;
const TREASURY_MINUTES = 180;
const PURSE_MINUTES = 30;
const BAG_MINUTES = 60;

/** So many academy drills could a purse have paid for one by one. */
function drillCap(gold: number): number {
  let drills = 0;
  // Each price is compared with the whole sum, not with what earlier drills would leave. The loop
  // ends only once a price exceeds the gold.
  while (drillPrice(drills) <= gold) drills++;
  return drills;
}

function trimHero(city: City, hero: Hero, bagCap: number, drills: number): void {
  hero.bag = Math.min(hero.bag, bagCap);
  if (hero.mine) {
    delete hero.mine['r'];
    const { ore } = hero.mine;
    // The bag is cut first, so the ore can't exceed what it now holds.
    if (typeof ore === 'number') hero.mine['ore'] = Math.min(ore, hero.bag);
  }
  if ((hero.drill ?? 0) <= drills) return;
  // Taken before the drills change, because the maximum is asked again afterwards: 50 of 100
  // becomes 40 of 80.
  const share = hero.hp / Math.max(1, heroMaxHp(city, hero));
  hero.drill = drills;
  hero.hp = share * heroMaxHp(city, hero);
}

function trimIncome(record: IncomeRecord, taxCap: number, allCap: number, spentCap: number): void {
  if (record.tax > taxCap) {
    // What goes with the tax shrinks alike: 900 capped at 600 turns a `mis` of 300 into 200.
    const cut = taxCap / record.tax;
    record.tax = taxCap;
    if (record.mis) record.mis *= cut;
    if (record.ore) record.ore *= cut;
  }
  const trade = record.shop + record.service;
  // Uses the tax already cut. With room for 80, a shop and a service of 50 each become 40.
  const room = Math.max(0, allCap - record.tax);
  if (trade > room) {
    const cut = room / trade;
    record.shop *= cut;
    record.service *= cut;
    if (record.once) record.once *= cut;
  }
  record.spent = Math.min(record.spent, spentCap);
}

/** The gold taken from the treasury and the heroes' purses; without any, nothing else changes either. */
export function economyTrim(city: City): number {
  const heroes = city.heroes.filter((hero) => hero.state !== 'gone');
  // An empty list would make the averages below divide by zero.
  if (!heroes.length) return 0;
  const level = heroes.reduce((sum, hero) => sum + hero.level, 0) / heroes.length;
  // The inner minimum of 20 keeps this at 800 or more, however weak the heroes are.
  const ref = 40 * Math.max(20, heroes.length * 4 * killGoldRef('blob', Math.max(1, level)));
  const income = Math.min(steadyIncome(city), ref);
  // The floor holds for all heroes together: four share 20, so each gets 5 and a purse cap of 150.
  const perHero = Math.max(20, Math.min(serviceIncomeRef(city, false), ref)) / heroes.length;
  const treasuryCap = Math.floor(TREASURY_MINUTES * ECO_TRIM_UNIT * income);
  const purseCap = Math.floor(PURSE_MINUTES * ECO_TRIM_UNIT * perHero);

  let removed = Math.max(0, city.treasury - treasuryCap);
  city.treasury = Math.min(city.treasury, treasuryCap);
  for (const hero of heroes) {
    removed += Math.max(0, hero.gold - purseCap);
    hero.gold = Math.min(hero.gold, purseCap);
  }
  // Has to stand before the other cuts, or a city within its caps would lose full bags and drills.
  if (removed === 0) return 0;

  const casinoCap = Math.floor(ECO_TRIM_UNIT * income);
  const bagCap = Math.floor(BAG_MINUTES * perHero);
  const drills = drillCap(purseCap);
  for (const hero of heroes) trimHero(city, hero, bagCap, drills);
  for (const monster of city.monsters) if (monster.purse) monster.purse = Math.min(monster.purse, purseCap);
  for (const mission of city.missions.list) {
    mission.pay = Math.min(mission.pay, purseCap);
    mission.prize = Math.min(mission.prize, purseCap);
  }
  if (city.cas) {
    city.cas.pot = Math.min(city.cas.pot, casinoCap);
    city.cas.big = Math.min(city.cas.big, casinoCap);
  }
  if (city.kk) city.kk.st = Math.min(city.kk.st, Math.round(stoneCapFactor(city.kk.lv) * Math.max(20, income)));
  const allCap = 4 * ref;
  // A tax rate below 5% counts as 5%, so the tax cap can't fall to zero.
  const taxCap = allCap * Math.max(0.05, city.taxRate);
  for (const record of city.incomeHist) trimIncome(record, taxCap, allCap, treasuryCap);
  trimIncome(city.income, taxCap, allCap, treasuryCap);
  return removed;
}
