/*
 * Applies reported sieges, locks, bonds and prizes to a city: its treasury, its stone, its heroes
 * and its log. Gold comes in through two small helpers, one for the treasury and one that fills
 * the stone first, and siege costs are taken only as far as the treasury goes. Reported amounts
 * are bounded against the city's own state before they change it. Within a report the order
 * matters, since costs, losses and earnings are each measured against what the step before has
 * left.
 */
import { payGold } from '../../core/formulas/income';
import { clamp } from '../../core/math';
import { listed, said } from '../../core/said';
import { MINUTE_MS } from '../../core/spans';
import { isRealm } from '../../core/state/city';
import { line, pushLog } from '../../core/state/log';
import type { City } from '../../core/types/city';
import type { Court } from '../../core/types/court';
import type { Hero } from '../../core/types/hero';
import { grantReward } from '../goals/rewards';
import { namesOf } from '../online/march';
import { awardTitle, PVP_TITLES } from '../online/pvp';
import { bookIncome, lordGives } from '../town/purse';
import {
  BOND_MINS,
  COURT_LEAGUES,
  crewLoot,
  ENGINE_REPAIR_MS,
  endNotice,
  HELD_MINUTES,
  incomePerMinute,
  noCourt,
  presentHeroes,
  SIEGE_DUE,
  SIEGE_NOTICE_MAX,
  STONE_COOLDOWN,
  STONE_LOCK,
  stoneOpenPart,
  stoneRoom,
  unlock,
} from './court';

/** What the server reports of sieges and bonds, as it comes to the city and its stone. */

function earn(city: City, gold: number): void {
  if (gold <= 0) return;
  city.treasury += gold;
  bookIncome(city, gold);
}

/** Gold for the stone; what it can't hold goes to the treasury. */
function earnIntoStone(city: City, gold: number): void {
  // With 500 gold and room for 300, the stone takes 300 and the treasury 200. Only the 200 is
  // booked as income here. Without a court everything goes to the treasury.
  const held = city.kk ? Math.min(gold, stoneRoom(city, city.kk)) : 0;
  if (city.kk) city.kk.st += held;
  earn(city, gold - held);
}

function wound(city: City, ids: readonly number[], until: number): Hero[] {
  const hurt = presentHeroes(city, ids);
  // A longer wound is never cut short by a new one. Those present are returned even when no time
  // is given, so the callers can still name them in the log.
  if (until > 0) for (const hero of hurt) hero.hurt = Math.max(hero.hurt ?? 0, until);
  return hurt;
}

/** Locks the stone; without seconds it is free again. */
export function courtLock({ kk: court }: City, seconds: number, foe = ''): void {
  if (!court) return;
  // Also true for NaN, which therefore unlocks instead of getting into the lock.
  if (!(seconds > 0)) {
    unlock(court);
    return;
  }
  // A repeated report can lengthen the lock but not shorten it, and what it asks for is capped at
  // twice the usual lock. Without a foe the name already noted stays.
  court.lk = Math.max(court.lk ?? 0, Math.min(2 * STONE_LOCK, seconds));
  if (foe) court.lkBy = foe;
}

/** A siege declared for later; without seconds it is called off. */
export function courtAnnounced(city: City, seconds: number, foe: string): void {
  const court = city.kk;
  if (!court) return;
  if (!(seconds > 0)) {
    endNotice(court);
    return;
  }
  // Read before the time is set, because a notice that already stands is only updated; the log
  // line appears once for each notice.
  const fresh = court.an === undefined;
  court.an = Math.min(SIEGE_NOTICE_MAX, seconds);
  court.anBy = foe;
  // The minutes leave out SIEGE_DUE and are at least 1: 630 seconds beyond it show as 11.
  if (fresh) pushLog(city, line('kk.log.an', { foe, m: Math.max(1, Math.round((seconds - SIEGE_DUE) / 60)) }), 'bad');
}

export function courtSieged(city: City, foe: string, battle: number): void {
  if (!city.kk) return;
  endNotice(city.kk);
  // Set outright and not by the longer of two, unlike courtLock: the siege has begun, so its own
  // lock replaces whatever was there.
  city.kk.lk = STONE_LOCK;
  city.kk.lkBy = foe;
  city.kk.lkId = battle;
  pushLog(city, line('kk.log.sg', { foe }), 'bad');
}

/** The share of a bonder whose friend's stone held. */
export function courtBond(city: City, def: string, foe: string): number {
  if (!isRealm(city)) return 0;
  // The whole sum is returned and logged, whether it ends up in the stone or in the treasury.
  const gold = Math.round(BOND_MINS * 10 * incomePerMinute(city));
  earnIntoStone(city, gold);
  pushLog(city, line('kk.log.bond', { def, foe, gold }), 'good');
  return gold;
}

interface CourtHit {
  foe: string;
  stars: number;
  share: number;
  loss: { st: number };
  hurt: readonly number[];
  until: number;
  now: number;
}

/** A siege of this city's court is over. Gives what the stone has lost, and what its lord has `earned` by holding it. */
export function courtHit(city: City, hit: CourtHit): { st: number; earned?: number } | string {
  const court = city.kk;
  if (!court) return noCourt();
  const { foe, stars } = hit;
  const hurt = wound(city, hit.hurt, hit.until);
  unlock(court);
  // The reported loss can't exceed the open part of the stone or fall below zero: with 800 open,
  // 950.7 becomes 800 and -5 becomes 0. It is worked out before any gold for holding is added, so
  // that gold is not at stake.
  const loss = Math.max(0, Math.min(stoneOpenPart(court), Math.floor(hit.loss.st)));
  court.st -= loss;
  // The cooldown starts only if something was really taken and the time is known.
  if (loss > 0 && hit.now > 0) court.sc = hit.now + STONE_COOLDOWN;
  const earned = stars > 0 ? 0 : Math.round(HELD_MINUTES * incomePerMinute(city));
  if (stars > 0) {
    pushLog(city, line('kk.log.hit', { foe, n: stars, pct: Math.round(hit.share * 100), gold: loss }), 'bad');
  } else {
    earnIntoStone(city, earned);
    pushLog(city, line('kk.log.held', { foe, gold: earned }), 'good');
    // Zero stars means the stone held, yet it may still have lost gold, so both lines can appear.
    if (loss > 0) pushLog(city, line('kk.log.drained', { gold: loss }), 'bad');
  }
  if (hurt.length) pushLog(city, line('kk.log.guardHurt', { names: namesOf(hurt) }), 'bad');
  // Spreading a zero adds nothing, so `earned` is left out when nothing was earned.
  return { st: loss, ...(earned && { earned }) };
}

/** Takes a siege's cost as far as the treasury goes, and gives what was paid. */
function takeCost(city: City, cost: number): number {
  // Whole gold, never more than there is: a treasury of 120.6 facing a cost of 200 pays 120. A
  // negative cost pays nothing.
  const paid = Math.floor(Math.max(0, Math.min(city.treasury, cost)));
  payGold(city, paid);
  return paid;
}

const logCost = (city: City, gold: number): void => {
  if (gold > 0) pushLog(city, line('kk.log.cost', { gold }), 'info');
};

export function courtPay(city: City, cost: number): void {
  logCost(city, takeCost(city, cost));
}

/** Gives what comes to the lord. */
function shareLoot(city: City, gold: number, crewIds: readonly number[]): number {
  // Only heroes still present are paid; the share of anyone who has gone is not set aside but
  // stays in the rest.
  const crew = presentHeroes(city, crewIds);
  const each = crewLoot(gold, crew.length);
  for (const hero of crew) {
    lordGives(hero, each);
    hero.earned += each;
  }
  // The lord gets what the shares leave, including any remainder: 1000 gold with 3 shares of 50
  // leaves 850. Only this part is booked as the city's income.
  const rest = gold - each * crew.length;
  earn(city, rest);
  return rest;
}

function repairEngines(city: City, court: Court, engines: readonly string[], until: number): void {
  // The start of this repair, worked back from its end. Repairs that were over by then are
  // dropped, even when no engine was damaged this time.
  const now = until - ENGINE_REPAIR_MS;
  const fix: Record<string, number> = {};
  for (const [kind, end] of Object.entries(court.fix ?? {})) if (end > now) fix[kind] = end;
  // An engine already under repair keeps the later end.
  for (const kind of engines) fix[kind] = Math.max(fix[kind] ?? 0, until);
  court.fix = fix;
  if (engines.length === 0) return;
  const list = listed(engines.map((kind) => said(`kk.eng.${kind}`)));
  pushLog(city, line('kk.log.engFix', { list, m: ENGINE_REPAIR_MS / MINUTE_MS }), 'bad');
}

export interface CourtWin {
  foe: string;
  stars: number;
  gold: number;
  ley: number;
  hurt: readonly number[];
  until: number;
  crew: readonly number[];
  mech: readonly { id: number; f: number }[];
  cost: number;
  eng: readonly string[];
  fix: number;
  /** It can be watched, and has changed his rating so much. */
  battle?: number;
  rating?: number;
}

/** The city's own siege of another stone is over; gives what has come to its treasury. */
export function courtWin(root: City, city: City, win: CourtWin): number {
  const { foe, stars } = win;
  // Taken before the loot comes in, so the loot can't pay for the siege: with 100 in the treasury,
  // a cost of 300 and loot of 500, only 100 is paid. The log mentions it last.
  const cost = takeCost(city, win.cost);
  const gold = shareLoot(city, Math.max(0, Math.floor(win.gold)), win.crew);
  const hurt = wound(city, win.hurt, win.until);
  for (const { id, f } of win.mech) {
    const mech = city.heroes.find((hero) => hero.id === id)?.mech;
    // A mech's f can only fall here, and a report alone doesn't push it below 0.05: from 0.6, a
    // reported 0 gives 0.05 and a reported 0.9 leaves 0.6.
    if (mech && !mech.w) mech.f = Math.min(mech.f, Math.max(0.05, f));
  }
  if (city.kk && win.fix > 0) repairEngines(city, city.kk, win.eng, win.fix);
  const ley = Math.min(1, win.ley);
  if (ley > 0) grantReward(root, city, { goods: { ley } }, 'kk');
  if (stars > 0) pushLog(city, line('kk.log.won', { foe, n: stars, gold }), 'good');
  else {
    pushLog(city, line('kk.log.lost', { foe }), 'bad');
    // A lost siege can still bring some gold, which gets a line of its own.
    if (gold > 0) pushLog(city, line('kk.log.part', { gold }), 'good');
  }
  if (ley > 0) pushLog(city, line('kk.log.ley'), 'good');
  if (hurt.length) pushLog(city, line('kk.log.hurt', { names: namesOf(hurt) }), 'bad');
  logCost(city, cost);
  return gold;
}

/** A period of the Stone Siege is over; a period pays once. */
export function courtPrize(
  city: City,
  period: number,
  league: number,
  rank: number,
  heroes: readonly number[],
): number | string {
  const court = city.kk;
  if (!court || !isRealm(city)) return noCourt();
  // The last paid period is kept with the court, so a repeated or older report gives 0, while a
  // city without a court gets the noCourt text instead.
  if (!(period >= 1) || (court.last?.per ?? 0) >= period) return 0;
  const lg = clamp(league, 0, COURT_LEAGUES.length - 1);
  const { id, mins } = COURT_LEAGUES[lg] ?? COURT_LEAGUES[0];
  // Rounded to tens: 1234 becomes 1230 and 1235 becomes 1240.
  const gold = Math.round((mins * incomePerMinute(city)) / 10) * 10;
  earn(city, gold);
  // Written together with the payment, before the early return below, so that periods without a
  // rank are marked as paid too.
  court.last = { per: period, lg, rk: Math.max(0, rank), gold };
  pushLog(city, line('kk.log.prize', { lg: said(`kk.lg.${id}`), gold }), 'good');
  if (rank <= 0) return gold;
  // Titles are bits, numbered by their row in PVP_TITLES: row 3 would be 8. Moving rows would
  // therefore change what this awards.
  const title = 1 << PVP_TITLES.findIndex((row) => row.id === 'siege');
  for (const hero of presentHeroes(city, heroes)) awardTitle(city, hero, title);
  pushLog(city, line('kk.log.top', { n: rank }), 'good');
  return gold;
}
