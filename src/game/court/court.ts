import { STONE_GIFT } from '../../core/formulas/citystone';
import { layoutErrors } from '../../core/formulas/courtlayout';
import { makeCourtTerrain, STONE_SIDE } from '../../core/formulas/courtterrain';
import { rootOf } from '../../core/formulas/formulas';
import { payGold, steadyIncome } from '../../core/formulas/income';
import { hasText, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { rand } from '../../core/rand';
import { said } from '../../core/said';
import { DAY_MS, HOUR_MS, HOUR_S, WEEK_MS } from '../../core/spans';
import { hallLevel, isRealm } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import {
  COURT_MAX_LV,
  COURT_TOWER_ORDER,
  type CourtEngineKind,
  type CourtTowerKind,
  courtAllowance,
  ENGINE_KINDS,
  isTower,
  isTrap,
  stoneCapFactor,
} from '../../core/tables/courtgrid';
import type { City } from '../../core/types/city';
import type { Court, CourtLayout, CourtTeam } from '../../core/types/court';
import type { Hero } from '../../core/types/hero';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { courtLayout } from './courtgen';

/** The City Stone and the court around it: what it costs, what flows into it, and what sieges take. */

// Numbers

/** The castle level that opens the court. */
export const COURT_HALL = 3;
/** Bonds that a lord can have, and that a stone counts. */
export const BONDS = { own: 2, counted: 4 } as const;
export const COURT_OPEN_PRICE = 1_000_000;
const risingPrice = (base: number, lv: number): number => Math.round((base * 1.6 ** (lv - 1)) / 10_000) * 10_000;
export const stoneLvPrice = (lv: number): number => risingPrice(1_000_000, lv);
export const courtTowerPrice = (_kind: string, lv: number): number => risingPrice(300_000, lv);
/** The highest stone level for a castle of that level. */
export const stoneLvCap = (castle: number): number => Math.min(COURT_MAX_LV, castle + 2);

/** By the level to reach. */
export const WORKSHOP_PRICE = [0, 2e6, 4e6, 8e6, 16e6, 32e6, 64e6] as const;
export const WORKSHOP_MAX = 6;
export const WORKSHOP_STONE = 2;
export const workshopCap = (stone: number): number => Math.min(WORKSHOP_MAX, stone - 1);
export const workshopEngines = (lv: number): readonly CourtEngineKind[] => ENGINE_KINDS.slice(0, Math.min(4, lv));
export const workshopSlots = (lv: number): number => Math.ceil(lv / 2);
/** How long a period of the ranking lasts, and the rating towards which all move at its end. */
export const COURT_PERIOD_MS = 2 * WEEK_MS;
export const COURT_RATING = 1000;
export const ENGINE_REPAIR_MS = HOUR_MS;
/** For so long whoever falls in a siege is hurt. */
export const SIEGE_HURT_MS = HOUR_MS / 2;

/** Percent of the steady income that can flow into the stone. */
export const STONE_RATES = [0, 5, 10, 20, 30] as const;
/** Share of the stone's gold that no siege can take, and what one can take of the rest. */
export const STONE_SEALED = 0.3;
export const RAID_SHARE_MAX = 0.5;
export const RAID_MINUTES_MAX = 90;
/** Minutes of income that seep into the stone each hour, and percent that its gold grows. */
const stoneSeep = (lv: number): number => 0.5 + 0.25 * lv;
export const stoneBless = (lv: number): number => 0.1 + 0.02 * lv;
export const KEEP_BLESS_MUL = 1.5;

/** Seconds that a siege locks the stone, and the longest notice of one. */
export const STONE_LOCK = 300;
export const SIEGE_NOTICE_MAX = HOUR_S;
/** Seconds of the notice that are left when a declared siege is due. */
export const SIEGE_DUE = 900;
/** Share of its cap from which the stone calls for its lord. */
const STONE_FULL = 0.98;
/** Server ms for which a robbed stone is spared. */
export const STONE_COOLDOWN = 21_600_000;
/** A held siege pays ten minutes of income, and as much to each bonder times this. */
export const HELD_MINUTES = 10;
export const BOND_MINS = 1;
export const BOND_CUT_WAIT = DAY_MS;
const CREW_SHARE = 0.2;
/** What of a siege's gold each of so many heroes keeps who fought in it, and what comes to their lord. */
export const crewLoot = (gold: number, crew: number): number =>
  crew > 0 ? Math.floor(Math.floor(gold * CREW_SHARE) / crew) : 0;
export const siegeLoot = (gold: number, crew = 1): number => gold - crew * crewLoot(gold, crew);

export const COURT_LOOKS = ['ley', 'ember', 'moon', 'jade', 'gold'] as const;

export const COURT_LEAGUES = [
  { id: 'bronze', icon: '🥉', color: '#c08552', min: 0, mins: 30 },
  { id: 'silver', icon: '🥈', color: '#c2ccd6', min: 1100, mins: 60 },
  { id: 'gold', icon: '🥇', color: '#ffcf4a', min: 1250, mins: 120 },
  { id: 'diamond', icon: '💎', color: '#7fdcff', min: 1450, mins: 240 },
  { id: 'sovereign', icon: '👑', color: '#d79bff', min: 1700, mins: 480 },
] as const;

/** The city building that makes a tower kind known; the Watchtower needs none. */
export const TOWER_UNLOCK_BUILDING: Readonly<Partial<Record<CourtTowerKind, string>>> = {
  ballista: 'ballista',
  flame: 'flametower',
  frost: 'frosttower',
  catapult: 'catapult',
  missile: 'missile',
  bastion: 'bastion',
};

// Looking at a court

export const courtOpen = (city: City): boolean => isRealm(city) && hallLevel(city) >= COURT_HALL;

export function courtTowerKinds(city: City): CourtTowerKind[] {
  return COURT_TOWER_ORDER.filter((kind) => {
    const building = TOWER_UNLOCK_BUILDING[kind];
    return !building || city.plots.some(({ type, level, build }) => type === building && (level > 0 || build));
  });
}

const TERRAINS_KEPT = 64;
const terrains = new Map<number, Uint8Array>();

export function courtTerrain(seed: number): Uint8Array {
  const known = terrains.get(seed);
  if (known) return known;
  const terrain = makeCourtTerrain(seed);
  terrains.set(seed, terrain);
  for (const oldest of terrains.keys()) {
    if (terrains.size <= TERRAINS_KEPT) break;
    terrains.delete(oldest);
  }
  return terrain;
}

export const courtTowerLevel = (court: Court, kind: string): number =>
  Math.max(1, Math.min(court.lv, court.tl?.[kind] ?? 1));

/** A copy of a layout with the levels that its things have in this court. */
export function courtLayoutOf(court: Court, layout = court.L): CourtLayout {
  const levelOf = (kind: string) => (isTower(kind) ? courtTowerLevel(court, kind) : court.lv);
  return {
    lv: court.lv,
    items: layout.items.map((item) => ({ ...item, lv: levelOf(item.k) })),
    posts: layout.posts.map((post) => ({ ...post })),
  };
}

/** As foes see it who haven't come yet: no traps, and nobody who hides. */
export const scoutedLayout = ({ lv, items, posts }: CourtLayout): CourtLayout => ({
  lv,
  items: items.filter(({ k }) => !isTrap(k)),
  posts: posts.filter(({ hide }) => hide === 0),
});

export const incomePerMinute = (city: City): number => Math.max(20, steadyIncome(city));
export const stoneCap = (city: City, court: Court): number =>
  Math.round(stoneCapFactor(court.lv) * incomePerMinute(city));
export const stoneRoom = (city: City, court: Court): number => Math.max(0, stoneCap(city, court) - court.st);
export const stoneFull = (city: City, court: Court): boolean => court.st >= STONE_FULL * stoneCap(city, court);
/** The stone needs its lord: it is full, or somebody has declared a siege. */
export const stoneCalls = (city: City): boolean =>
  city.kk !== undefined && (city.kk.an !== undefined || stoneFull(city, city.kk));
export const stoneOpenPart = (court: Court): number => Math.floor(Math.max(0, court.st) * (1 - STONE_SEALED));
export const hasKeepBonus = (city: City): boolean => (city.pvp?.keep?.b ?? 0) > 0;

// Gold an hour
const seepRate = (city: City, court: Court): number => stoneSeep(court.lv) * incomePerMinute(city);
const blessRate = (city: City, court: Court): number =>
  (Math.max(0, court.st) * stoneBless(court.lv) * (hasKeepBonus(city) ? KEEP_BLESS_MUL : 1)) / 100;

/** What the stone grows by itself in an hour. */
export function stoneGrowth(city: City, court: Court): { seep: number; bless: number } {
  if (stoneRoom(city, court) <= 0) return { seep: 0, bless: 0 };
  return { seep: seepRate(city, court), bless: blessRate(city, court) };
}

/** What flows from the treasury into the stone in an hour. */
export const stoneFlowPerHour = (city: City, court: Court): number =>
  stoneRoom(city, court) > 0 ? (60 * court.ak * steadyIncome(city)) / 100 : 0;

/** What a siege would take from the city's stone, by the destroyed share. */
export function raidTake(city: City, record: { st: number }, share = 1): { st: number } {
  if (!city.kk) return { st: 0 };
  const part = stoneOpenPart(city.kk) * clamp(record.st, 0, RAID_SHARE_MAX) * clamp(share, 0, 1);
  return { st: Math.max(0, Math.floor(Math.min(part, RAID_MINUTES_MAX * incomePerMinute(city)))) };
}

/** What a siege may take; with `seconds` what it will have come to by then. */
export function courtPotential(city: City, seconds = 0): { open: number; max: number } | undefined {
  if (!city.kk) return undefined;
  const later = { ...city, kk: { ...city.kk } };
  stoneFlowStep(later, later.kk, seconds / 60, true);
  return { open: stoneOpenPart(city.kk), max: raidTake(later, { st: RAID_SHARE_MAX }).st };
}

/** The squad's engines as it stands: without a choice those that are ready, and the others only where a place is left. */
export function squadEngines(court: Court, now: number): CourtEngineKind[] {
  const lv = court.ws ?? 0;
  const offered = workshopEngines(lv);
  const chosen = court.tm?.e;
  if (chosen) return offered.filter((kind) => chosen.includes(kind));
  const ready = offered.filter((kind) => !engineUnderRepair(court, kind, now));
  return [...new Set([...ready, ...offered])].slice(0, workshopSlots(lv));
}

export const engineUnderRepair = (court: Court, kind: string, now: number): boolean => (court.fix?.[kind] ?? 0) > now;

/** The engines that can go with the squad now. */
export function teamEngines(court: Court, now: number): { k: CourtEngineKind; lv: number }[] {
  const lv = court.ws ?? 0;
  const offered = workshopEngines(lv);
  const chosen = new Set<string>(court.tm?.e ?? offered);
  return [...chosen]
    .flatMap((kind) => offered.find((open) => open === kind) ?? [])
    .filter((kind) => !engineUnderRepair(court, kind, now))
    .slice(0, workshopSlots(lv))
    .map((k) => ({ k, lv }));
}

// Commands of the player

export const noCourt = () => t('kk.err.none');

function stonePay(city: City, price: number): Refusal {
  if (city.treasury < price) return t('kk.err.gold', { n: price });
  payGold(city, price);
}

export function foundCourt(city: City): Refusal {
  if (!courtOpen(city)) return t('kk.err.hall', { n: COURT_HALL });
  if (city.kk) return;
  const unpaid = stonePay(city, COURT_OPEN_PRICE);
  if (unpaid) return unpaid;
  const terr = 1 + Math.floor(rand(city) * 1_000_000);
  const L = courtLayout('ring', 1, courtTerrain(terr), courtTowerKinds(city), 0, 1);
  const fresh = { lv: 1, tl: {}, L, P: [null, null, null], g: [], st: 0, ak: 10, terr, gv: 2 };
  city.kk = { ...fresh, ...rootOf(city).kkWas };
  pushLog(city, line('kk.log.open'), 'good');
}

export function raiseStone(city: City): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (court.lv >= COURT_MAX_LV) return t('kk.err.max');
  if (court.lv >= stoneLvCap(hallLevel(city))) return t('kk.err.cap', { n: court.lv - 1 });
  const unpaid = stonePay(city, stoneLvPrice(court.lv + 1));
  if (unpaid) return unpaid;
  court.lv++;
  court.L.lv = court.lv;
  pushLog(city, line('kk.log.up', { n: court.lv }), 'good');
}

export function raiseCourtTower(city: City, kind: CourtTowerKind): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (!courtTowerKinds(city).includes(kind)) return t('kk.err.locked');
  const level = courtTowerLevel(court, kind);
  if (level >= court.lv) return t('kk.err.tcap');
  const unpaid = stonePay(city, courtTowerPrice(kind, level + 1));
  if (unpaid) return unpaid;
  court.tl = { ...court.tl, [kind]: level + 1 };
}

/** The first thing wrong with a layout as it would be saved, `''` when it is sound. */
export function layoutSaveError(city: City, court: Court, layout: CourtLayout): string {
  const [error] = layoutErrors(courtLayoutOf(court, layout), courtTerrain(court.terr), courtTowerKinds(city));
  return error ?? (layout.posts.some(({ u }) => u >= court.g.length) ? 'post:u' : '');
}

const capital = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** A layout's error code in words. */
export function courtErrText(code: string) {
  const [area = '', what = '', reason = ''] = code.split(':');
  if (area === 'count') return t('kk.err.count', { what: t(`kk.k.${what}`) });
  const key = `kk.err.${area}${capital(reason)}`;
  return t(hasText(key) ? key : 'kk.err.bad', { n: STONE_SIDE });
}

export function saveLayout(city: City, layout: CourtLayout): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  const error = layoutSaveError(city, court, layout);
  if (error) return courtErrText(error);
  court.L = courtLayoutOf(court, layout);
}

/** The distinct heroes of the list who are still with the city. */
export function presentHeroes(city: City, ids: readonly number[]): Hero[] {
  const found = new Set<Hero>();
  for (const id of ids) {
    const hero = presentHero(city, id);
    if (hero) found.add(hero);
  }
  return [...found];
}

const idsOf = (heroes: readonly Hero[]): number[] => heroes.map(({ id }) => id);

export function setGuards(city: City, ids: readonly number[]): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  court.g = idsOf(presentHeroes(city, ids)).slice(0, Math.min(8, courtAllowance(court.lv).guard));
  court.L.posts = court.L.posts.filter(({ u }) => u < court.g.length);
}

export function usePlanSlot(city: City, slot: number, save: boolean): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (!(slot >= 0 && slot < 3)) return t('kk.err.bad');
  if (save) {
    while (court.P.length < 3) court.P.push(null);
    court.P[slot] = courtLayoutOf(court);
    return;
  }
  const plan = court.P[slot];
  if (!plan) return t('kk.err.empty');
  return saveLayout(city, { ...plan, posts: plan.posts.filter(({ u }) => u < court.g.length) });
}

const drawable = ({ st }: Court, half: boolean): number => Math.floor(Math.max(0, st) / (half ? 2 : 1));

/** Why no gold can be drawn now; empty when it can. */
export function drawBlock(court: Court, half = false) {
  if (court.lk) return t('kk.err.lock');
  if (court.an) return t('kk.err.anLock', { foe: court.anBy || '?' });
  return drawable(court, half) > 0 ? '' : t('kk.err.nothing');
}

/** Gives the drawn gold, or the reason why none can be drawn. */
export function drawFromStone(city: City, half: boolean): number | string {
  const court = city.kk;
  if (!court) return noCourt();
  const block = drawBlock(court, half);
  if (block) return block;
  const gold = drawable(court, half);
  court.st -= gold;
  court.got = (court.got ?? 0) + gold;
  city.treasury += gold;
  pushLog(city, line('kk.log.draw', { gold }), 'good');
  return gold;
}

export function setStoneRate(city: City, percent: number): Refusal {
  if (!city.kk) return noCourt();
  if (!(STONE_RATES as readonly number[]).includes(percent)) return t('kk.err.bad');
  city.kk.ak = percent;
}

/** The chosen engines, and others as far as there are places, the newest first. */
const joined = (engines: readonly string[], ws: number): string[] =>
  [...new Set([...engines, ...[...workshopEngines(ws)].reverse()])].slice(0, workshopSlots(ws));

export function raiseWorkshop(city: City): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  const level = court.ws ?? 0;
  const price = WORKSHOP_PRICE[level + 1];
  if (price === undefined) return t('kk.err.wsMax');
  if (court.lv < WORKSHOP_STONE) return t('kk.err.wsAt', { n: WORKSHOP_STONE });
  if (level >= workshopCap(court.lv)) return t('kk.err.wsCap', { n: level + 2 });
  const unpaid = stonePay(city, price);
  if (unpaid) return unpaid;
  court.ws = level + 1;
  // Whoever has chosen his squad by hand hasn't said no to an engine that wasn't there yet.
  if (court.tm) court.tm.e = joined(court.tm.e, court.ws);
  pushLog(city, level === 0 ? line('kk.log.wsOpen') : line('kk.log.wsUp', { n: court.ws }), 'good');
}

export function setSiegeTeam(city: City, team: CourtTeam | null): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (!team) {
    delete court.tm;
    return;
  }
  const h = idsOf(presentHeroes(city, team.h)).slice(0, 12);
  const onFoot = idsOf(presentHeroes(city, team.w)).filter((id) => h.length === 0 || h.includes(id));
  const lv = court.ws ?? 0;
  const engines = new Set<string>(team.e.filter((kind) => workshopEngines(lv).some((open) => open === kind)));
  court.tm = { h, w: onFoot.slice(0, 12), e: [...engines].slice(0, workshopSlots(lv)) };
}

const isLook = (index: number): boolean => Number.isInteger(index) && index >= 0 && index < COURT_LOOKS.length;
const ownsLook = (court: Pick<Court, 'so'>, index: number): boolean =>
  index === 0 || ((court.so ?? 0) & (1 << index)) !== 0;
/** How many were paid for; the first is everybody's. */
export const looksBought = (court: Pick<Court, 'so'> = {}): number =>
  COURT_LOOKS.filter((_, index) => index > 0 && ownsLook(court, index)).length;

/** Adds a look to the stone once its gems are paid. */
export function unlockStoneLook(city: City, index: number): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (!isLook(index) || index === 0) return t('kk.err.bad');
  if (ownsLook(court, index)) return t('kk.err.lookHave');
  court.so = (court.so ?? 0) | (1 << index);
  court.sk = index;
  pushLog(city, line('kk.log.look', { name: said(`kk.look.${COURT_LOOKS[index]}`) }), 'good');
}

export function wearStoneLook(city: City, index: number): Refusal {
  const court = city.kk;
  if (!court) return noCourt();
  if (!isLook(index) || !ownsLook(court, index)) return t('kk.err.bad');
  if (index === 0) delete court.sk;
  else court.sk = index;
}

// What flows into the stone

/** Lets the stone grow and fill for some minutes, each of which earned `income`; gives the part that grew by itself. */
function stoneFlowStep(city: City, court: Court, minutes: number, grow: boolean, income = steadyIncome(city)): number {
  const cap = stoneCap(city, court);
  if (minutes <= 0 || court.st >= cap) return 0;
  let grown = 0;
  if (grow) {
    grown = Math.max(0, Math.min(cap - court.st, ((seepRate(city, court) + blessRate(city, court)) * minutes) / 60));
    court.st += grown;
    court.gr = (court.gr ?? 0) + grown;
  }
  const flow = (court.ak / 100) * income * minutes;
  const moved = Math.max(0, Math.min(cap - court.st, city.treasury, flow));
  city.treasury -= moved;
  court.st += moved;
  return grown;
}

function countDownLock(court: Court, seconds: number): void {
  if (court.lk === undefined) return;
  court.lk -= seconds;
  if (court.lk <= 0) unlock(court);
}

/** No siege goes on any more. */
export function unlock(court: Court): void {
  delete court.lk;
  delete court.lkBy;
  delete court.lkId;
}

export function endNotice(court: Court): void {
  delete court.an;
  delete court.anBy;
}

function countDownNotice(court: Court, seconds: number): void {
  if (court.an === undefined) return;
  court.an -= seconds;
  if (court.an <= 0) endNotice(court);
}

/** Every tick of a city with a court. */
export function stoneTick(city: City, dt: number): void {
  const court = city.kk;
  if (!court) return;
  countDownLock(court, dt);
  countDownNotice(court, dt);
  stoneFlowStep(city, court, dt / 60, true);
}

/**
 * The same for time that nobody watched, in at most 600 steps; gives what the stone grew by itself. Besiegers go by the clock
 * on the wall: `away` are the seconds that have really gone by. `income` is what a minute has earned meanwhile, which may be far
 * less than before.
 */
export function stoneAway(city: City, seconds: number, grow: boolean, away = seconds, income?: number): number {
  const court = city.kk;
  if (!court) return 0;
  countDownLock(court, away);
  if (grow) countDownNotice(court, away);
  if (!(seconds > 0)) return 0;
  const minutes = seconds / 60;
  const steps = clamp(Math.ceil(minutes / 10), 1, 600);
  let grown = 0;
  for (let i = 0; i < steps; i++) grown += stoneFlowStep(city, court, minutes / steps, grow, income);
  return grown;
}

/** A contented hero who has sold his loot leaves some of his gold at the stone. */
export function heroStoneGift(city: City, hero: Hero, market: number): number {
  const court = city.kk;
  if (!court || !isRealm(city) || hero.happiness < STONE_GIFT.happy || hero.gold < 1) return 0;
  const room = stoneCap(city, court) - court.st;
  if ((hero.tb ?? 0) > city.time || room < 1) return 0;
  const mood = Math.min(1, (hero.happiness - 50) / 50);
  const wish = hero.gold * STONE_GIFT.share * (STONE_GIFT.trait[hero.trait] ?? 1) * market * mood;
  const gift = Math.floor(Math.min(wish, STONE_GIFT.cap * incomePerMinute(city), room, hero.gold));
  if (gift < 1) return 0;
  hero.gold -= gift;
  hero.spent += gift;
  hero.tb = city.time + STONE_GIFT.cd;
  court.st += gift;
  court.ad = (court.ad ?? 0) + gift;
  pushEvent({ t: 'kkAd', id: hero.id, x: hero.x, z: hero.z, amount: gift });
  return gift;
}

// Older courts

/** Brings a court of an older grid up to date: layouts that no longer stand are drawn anew, such plans are dropped. */
export function upgradeCourt(city: City, court: Court): void {
  const sound = (layout: CourtLayout | null): boolean => layout !== null && !layoutSaveError(city, court, layout);
  if (!sound(court.L)) {
    const terrain = courtTerrain(court.terr);
    court.L = courtLayout('ring', court.lv, terrain, courtTowerKinds(city), court.g.length);
  }
  court.P = court.P.map((plan) => (sound(plan) ? plan : null));
  court.gv = 2;
}
