import { noGold, payGold } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { buildingSpot } from '../../core/map/layout';
import { clamp } from '../../core/math';
import { rand } from '../../core/rand';
import { said } from '../../core/said';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { heroNote, line, pushLog } from '../../core/state/log';
import { type ByTrait, casinoHouseCut, casinoTables, GRAND_PRIZE_CHANCE, niceRound } from '../../core/tables/tuning';
import type { CasinoRecord, City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { walkToPlot } from '../land/routing';
import { pushEvent } from '../step/events';
import { addIncome, lordGives } from './purse';

/** The Gambling Hall: heroes stake a little gold for a pool that their own stakes fill, and for the lord's Grand Prize. */

export const FEE_SHARE = 0.01;
export const JACKPOT_STAKES = 100;
const SETTING_MAX = 1e12;
const PLAY_TIME = 6;
const NO_PLAY_TIME = 0.5;
const PLAY_GAP = 180;
const PLAY_FUN = 150;
const WIN_HAPPY = 25;
/** Stakes that a hero must own before the first one tempts him. */
const PURSE_STAKES: ByTrait = { greedy: 20, brave: 30, normal: 40, loyal: 50, cautious: 80 };
const GAMBLER_STAKES = 10;

/** What one play costs. */
export const casinoStake = (city: City): number => city.cas?.f ?? city.cas?.af ?? 1;
/** Stakes that a jackpot must be worth before anybody sits down for it. */
export const POT_STAKES = 10;
/** The pool takes no more than this, and pays no more. One that the lord has set keeps up with the heroes' purses. */
export const casinoPotCap = (city: City): number =>
  Math.max(city.cas?.j ?? JACKPOT_STAKES * casinoStake(city), POT_STAKES * casinoStake(city));
/** So often that the pool is seldom full: from then on the whole stake goes to the city, and the hall's own cut says little. */
export const casinoWinChance = (level: number): number => 0.019 + 0.001 * level;

function medianPurse(city: City): number {
  const purses: number[] = [];
  for (const { state, gold } of city.heroes) if (state !== 'gone') purses.push(gold);
  purses.sort((a, b) => a - b);
  return purses[Math.floor(purses.length / 2)] ?? 0;
}

const openBooks = (city: City): CasinoRecord =>
  (city.cas ??= { n: 0, in: 0, pot: 0, big: 0, bigWins: 0, wins: 0, topUp: 0, paid: 0 });

/** Brings the automatic fee of a hall up to date. */
export function casinoRefresh(city: City): void {
  if (buildingLevel(city, 'casino') > 0) openBooks(city).af = niceRound(FEE_SHARE * medianPurse(city));
}

// A hero plays

function freeTable(city: City): boolean {
  let players = 0;
  for (const { state, goal } of city.heroes) {
    if (goal.k === 'gamble' && (state === 'moving' || state === 'busy')) players++;
  }
  return players < casinoTables(buildingLevel(city, 'casino'));
}

/** Whoever has gold to spare and no other fun feels like a game. */
export function casinoWish(city: City, hero: Hero): boolean {
  if (!city.cas) return false;
  if ((hero.gb ?? 0) > city.time || hero.funTime > 0 || hero.griefTime > 0) return false;
  const stakes = hero.cls === 'gambler' ? GAMBLER_STAKES : PURSE_STAKES[hero.trait];
  return hero.gold >= stakes * casinoStake(city) && buildingLevel(city, 'casino') > 0 && freeTable(city);
}

export function goGamble(city: City, hero: Hero): void {
  const plot = plotOfKind(city, 'casino');
  hero.goal = { k: 'gamble', plot };
  pushEvent({ t: 'bark', id: hero.id, k: 'bet' });
  walkToPlot(city, hero, plot);
}

function casinoHouseTake(city: City, cas: CasinoRecord, gold: number, plot: number): void {
  cas.house = (cas.house ?? 0) + gold;
  addIncome(city, gold, plot, 'service');
}

function casinoPayout(city: City, cas: CasinoRecord, hero: Hero, plot: number, amount: number, big: boolean): void {
  const { id, name } = hero;
  // The Grand Prize is the lord's own gold.
  if (big) lordGives(hero, amount);
  else hero.gold += amount;
  hero.happiness = Math.min(100, hero.happiness + WIN_HAPPY);
  cas.paid += amount;
  cas.last = { n: name, a: amount, t: city.time, ...(big ? { b: 1 } : {}) };
  pushLog(city, line(big ? 'kumar.log.big' : 'kumar.log.win', { name, gold: amount }), 'good');
  heroNote(city, hero, said(big ? 'kumar.note.big' : 'kumar.note.win', { gold: amount }));
  const [x, z] = buildingSpot(plot);
  pushEvent({ t: 'jackpot', id, x, z, amount, big });
  pushEvent({ t: 'bark', id, k: 'jackpot' });
}

function play(city: City, cas: CasinoRecord, hero: Hero, plot: number, level: number): void {
  const stake = casinoStake(city);
  const cap = casinoPotCap(city);
  hero.gold -= stake;
  hero.spent += stake;
  cas.n++;
  cas.in += stake;
  const kept = Math.min(Math.round(stake * (1 - casinoHouseCut(level))), Math.max(0, cap - cas.pot));
  cas.pot += kept;
  casinoHouseTake(city, cas, stake - kept, plot);
  hero.funTime = Math.max(hero.funTime, PLAY_FUN);

  const luck = rand(city);
  if (luck < GRAND_PRIZE_CHANCE) {
    const prize = cas.big;
    if (prize <= 0) return;
    cas.big = 0;
    cas.bigWins++;
    casinoPayout(city, cas, hero, plot, prize, true);
  } else if (luck < GRAND_PRIZE_CHANCE + casinoWinChance(level)) {
    const prize = Math.min(cas.pot, cap);
    if (prize <= 0) return;
    cas.pot -= prize;
    cas.wins++;
    casinoPayout(city, cas, hero, plot, prize, false);
  }
}

/** A hero sits down at a table. */
export function gambleAtCasino(city: City, hero: Hero): void {
  const { cas, time } = city;
  hero.state = 'busy';
  hero.timer = PLAY_TIME;
  hero.gb = time + PLAY_GAP + (hero.id % 7) * 20;
  const { k, plot = -1 } = hero.goal;
  const hall = city.plots[plot];
  const open = k === 'gamble' && hall?.type === 'casino' && hall.level >= 1;
  if (cas && open && hero.gold >= casinoStake(city)) play(city, cas, hero, plot, hall.level);
  else hero.timer = NO_PLAY_TIME;
}

// The lord's word

/** Sets the entry fee and the jackpot; null leaves one to the heroes' purses. */
export function setCasino(city: City, fee: number | null, jackpot: number | null): string | undefined {
  if (buildingLevel(city, 'casino') < 1) return t('kumar.err.none');
  const cas = openBooks(city);
  if (fee === null) delete cas.f;
  else cas.f = clamp(fee, 1, SETTING_MAX);
  if (jackpot === null) delete cas.j;
  else cas.j = clamp(jackpot, 1, SETTING_MAX);
}

/** Puts gold of the treasury into the Grand Prize. */
export function fundCasino(city: City, amount: number): string | undefined {
  const gold = Math.floor(amount);
  if (!(gold > 0)) return t('net.cmd.bad');
  if (buildingLevel(city, 'casino') < 1) return t('kumar.err.none');
  if (city.treasury < gold) return noGold(gold);
  const cas = openBooks(city);
  payGold(city, gold);
  cas.big += gold;
  pushLog(city, line('kumar.log.fund', { gold, total: cas.big }), 'good');
}
