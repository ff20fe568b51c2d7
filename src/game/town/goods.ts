import { incomeAverages } from '../../core/formulas/cityrules';
import { killGoldRef, rootOf, xpToNext } from '../../core/formulas/formulas';
import { noGold, payDues, payGold } from '../../core/formulas/income';
import { NUM_LOCALE, t } from '../../core/i18n';
import { polarPoint } from '../../core/map/layout';
import { clamp, percent, twoDigitStep } from '../../core/math';
import { called, listed, thingWords, type Words, words } from '../../core/said';
import { hallLevel, isRealm } from '../../core/state/city';
import { presentHero } from '../../core/state/hero';
import { line, pushLog } from '../../core/state/log';
import { buildingCalled } from '../../core/tables/buildings';
import { TRAIT_FACTOR } from '../../core/tables/classes';
import {
  AD_PRICE_RATIO,
  BUFF_TIME,
  CHARM_BONUS,
  DRUM_BONUS,
  GOOD_BY_ID,
  GOODS,
  SAND_TIME,
  tomeXpMul,
  WORTH_SKIPPING,
} from '../../core/tables/goods';
import { cityZones } from '../../core/tables/zones';
import type { City, Plot } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { tens } from '../goals/eventkit';
import { gainXp } from '../heroes/gain';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { lordGives } from './purse';

/** What heroes find on the hunt: the Steward who buys it, the crier who asks for it, and what it is good for. */

/** The Steward's table on the square. */
export const TRADE_SPOT: Point = polarPoint(7.6, 22);
export const STEWARD_HALL = 4;
export const stewardOpen = (city: City): boolean => isRealm(city) || hallLevel(city) >= STEWARD_HALL;

// The storehouse

export const goodCount = (city: City, id: string): number => city.goods[id] ?? 0;

export function addGoods(city: City, id: string, n: number): void {
  city.goods[id] = Math.max(0, goodCount(city, id) + n);
}

/** Ready for a limit of the storehouse: all that lies there; crystals and ores count only when asked for. */
export function goodsTotal(city: City, raw = false): number {
  let total = 0;
  for (const good of GOODS) if (raw || !good.raw) total += goodCount(city, good.id);
  return total;
}

// Prices

/** What goods are measured by: the hunt of the best land, or half of what the city earns. */
function marketPriceLevel(city: City): number {
  const zones = cityZones(city);
  let best = 1;
  for (let i = 0; i < zones.length; i++) {
    const zone = zones[i];
    if (zone && !zone.shared && city.zones[i]?.unlocked) best = zone.maxL;
  }
  const { hunt, shop, service } = incomeAverages(city, false);
  const value = Math.max(10 * killGoldRef('blob', best), 0.5 * (hunt + shop + service));
  const step = Math.max(10, twoDigitStep(value));
  return Math.round(value / step) * step;
}

/** A piece's market value. */
export const goodBasePrice = (city: City, id: string): number =>
  Math.max(10, tens((GOOD_BY_ID[id]?.ask ?? 0) * marketPriceLevel(city)));

/** The Steward's offers, as multiples of the market value; at 0 he buys none. */
export const OFFER_STEPS = [0, 1, 1.25, 1.5, 2, 3, 5] as const;
export const goodOffer = (city: City, id: string): number => city.offers[id] ?? 1;
const offerMulText = (offer: number): string => offer.toLocaleString(NUM_LOCALE, { maximumFractionDigits: 2 });
export const goodPrice = (city: City, id: string): number => Math.round(goodOffer(city, id) * goodBasePrice(city, id));
export const stewardBuysNow = (city: City, id: string): boolean =>
  goodOffer(city, id) >= 1 && city.treasury >= goodPrice(city, id);

/** Moves the offer for a good one step up or down. */
export function changeOffer(city: City, id: string, direction: number): Refusal {
  if (!Object.hasOwn(GOOD_BY_ID, id)) return t('game.err.unknownGood');
  const offer = goodOffer(city, id);
  const next =
    direction > 0 ? OFFER_STEPS.find((step) => step > offer) : [...OFFER_STEPS].reverse().find((step) => step < offer);
  if (direction !== 0 && next !== undefined) city.offers[id] = next;
}

// The crier

/** Seconds that a notice stays up. */
export const AD_TIME = 720;
/** Seconds that a notice still hangs. Both cities share the notices, and the home city's clock counts for them. */
export const adLeft = (city: City, id: string): number => Math.max(0, (city.ads[id] ?? 0) - rootOf(city).time);
export const goodAdvertised = (city: City, id: string): boolean => adLeft(city, id) > 0;
export const adPrice = (city: City, id: string): number => Math.max(50, tens(goodBasePrice(city, id) * AD_PRICE_RATIO));

/** How much a notice means to a hero, 0 to 3. */
export function adInterest(city: City, hero: Hero, id: string): number {
  if (!goodAdvertised(city, id)) return 0;
  const offer = goodOffer(city, id);
  return offer < 1 ? 0 : Math.min(3, (0.4 + 0.8 * (offer - 1)) * (TRAIT_FACTOR[hero.trait] ?? 1));
}

const MOST_PULL = 0.5;
/** A price on a boss's head is one more bet to a gambler. */
const GAMBLER_BOUNTY_PULL = 0.2;

/** What a zone's bounty and the crier's notices add to a hero's wish to hunt there. */
export function zoneGoodsPull(city: City, hero: Hero, zone: number): number {
  const world = isRealm(city) ? 1 : 0;
  const bounty = (city.zones[zone]?.bounty ?? 0) > 0;
  let pull = 0;
  if (bounty) pull = hero.trait === 'brave' || hero.trait === 'greedy' ? 0.3 : 0.1;
  for (const { id, home } of GOODS) if (home[world].includes(zone)) pull += 0.12 * adInterest(city, hero, id);
  return Math.min(MOST_PULL, pull) + (bounty && hero.cls === 'gambler' ? GAMBLER_BOUNTY_PULL : 0);
}

/** The notice that draws a hero most, and where he would look. */
export function bestAdGood(city: City, hero: Hero): { id: string; m: number; zones: readonly number[] } | undefined {
  const world = isRealm(city) ? 1 : 0;
  let best: { id: string; m: number; zones: readonly number[] } | undefined;
  for (const { id, home } of GOODS) {
    const zones = home[world];
    const m = zones.length > 0 ? adInterest(city, hero, id) : 0;
    if (m > (best?.m ?? 0)) best = { id, m, zones };
  }
  return best;
}

/** Why the crier can't call for a good now. */
export function announceBlock(city: City, id: string): Refusal {
  if (goodOffer(city, id) < 1) return t('game.actions.priceFirst');
  if (goodAdvertised(city, id)) return t('game.actions.adRunning');
  const cost = adPrice(city, id);
  return city.treasury < cost ? noGold(cost) : undefined;
}

export function announceGood(city: City, id: string): Refusal {
  const good = Object.hasOwn(GOOD_BY_ID, id) ? GOOD_BY_ID[id] : undefined;
  if (!good) return t('game.err.unknownGood');
  const block = announceBlock(city, id);
  if (block) return block;
  payGold(city, adPrice(city, id));
  city.ads[id] = rootOf(city).time + AD_TIME;
  const offer = goodOffer(city, id);
  const notice = { icon: good.icon, name: called(good), price: goodPrice(city, id), mul: offerMulText(offer) };
  pushLog(city, line(offer > 1 ? 'game.actions.announceMul' : 'game.actions.announce', notice), 'info');
}

// Using what is in store

/** The work that takes longest, hero homes left out, and what is nearly done. */
function longestBuild(city: City): Plot | undefined {
  let last: Plot | undefined;
  for (const plot of city.plots) {
    if (!plot.build || !plot.type || plot.type === 'home' || plot.build.end - city.time <= WORTH_SKIPPING) continue;
    if (!last?.build || plot.build.end > last.build.end) last = plot;
  }
  return last;
}

function useSand(city: City, index: number | undefined, n: number): Refusal {
  const plot = index === undefined ? longestBuild(city) : city.plots[index];
  // What has just been done is still there until the next tick.
  if (!plot?.build || !plot.type || plot.build.end <= city.time) return t('game.actions.noBuild');
  if (plot.type === 'home') return t('game.actions.heroHome');
  plot.build.end -= n * SAND_TIME;
  const name = buildingCalled(plot.type, isRealm(city));
  pushLog(city, line('game.actions.sandUsed', { name, n: (n * SAND_TIME) / 60 }), 'build');
}

function useTomes(city: City, id: number | undefined, n: number): Refusal {
  const hero = presentHero(city, id);
  if (!hero) return t('game.actions.pickHero');
  const { name, level } = hero;
  for (let i = 0; i < n; i++) gainXp(city, hero, xpToNext(hero.level, isRealm(city)) * tomeXpMul(hero.level));
  const key = hero.level > level ? 'game.actions.tomeLevel' : 'game.actions.tomeRead';
  pushLog(city, line(key, { name, level: hero.level }), 'hero');
}

function useBuff(city: City, id: 'drum' | 'charm'): void {
  city.buffs ??= {};
  city.buffs[id] = Math.max(city.buffs[id] ?? 0, city.time) + BUFF_TIME;
  pushLog(
    city,
    line(`game.actions.${id}`, { n: BUFF_TIME / 60, pct: percent(id === 'drum' ? DRUM_BONUS : CHARM_BONUS) }),
    'good',
  );
}

/** So many are used at once: no more tomes than there are, and no more sands than the work takes. */
function piecesFor(city: City, id: string, target: number | undefined, many: number): number {
  if (id !== 'tome' && id !== 'sand') return 1;
  const left = (city.plots[target ?? -1]?.build?.end ?? 0) - city.time;
  const most = id === 'tome' ? many : Math.max(1, Math.ceil(left / SAND_TIME));
  return clamp(many, 1, Math.min(most, goodCount(city, id)));
}

/** Uses one piece from the store, a drum or a charm for everybody; or so many sands on a plot, or tomes on a hero. */
export function useStoredGood(city: City, id: string, target?: number, many = 1): Refusal {
  const good = Object.hasOwn(GOOD_BY_ID, id) ? GOOD_BY_ID[id] : undefined;
  if (!good) return t('game.err.unknownGood');
  if (goodCount(city, id) < 1) return t('game.actions.noStock', { icon: good.icon, name: good.name });
  if (id === 'ley') return t('game.actions.leyAuto');
  if (good.raw) return t('maden.err.useMat');
  const n = piecesFor(city, id, target, many);
  let block: Refusal;
  if (id === 'sand') block = useSand(city, target, n);
  else if (id === 'tome') block = useTomes(city, target, n);
  else if (id === 'drum' || id === 'charm') useBuff(city, id);
  if (block) return block;
  addGoods(city, id, -n);
}

// The Steward buys

/** A hero at the Steward's table sells what he carries, as long as the treasury can pay for the next piece. */
export function stewardBuys(city: City, hero: Hero): void {
  const { goods } = hero;
  if (!goods) return;
  const items: Words[] = [];
  let gold = 0;
  let worth = 0;
  for (const good of GOODS) {
    const { id } = good;
    const carried = goods[id] ?? 0;
    if (carried > 0 && stewardBuysNow(city, id)) {
      const price = goodPrice(city, id);
      const n = Math.min(carried, Math.floor(city.treasury / price));
      payDues(city, n * price);
      gold += n * price;
      worth += n * goodBasePrice(city, id);
      goods[id] = carried - n;
      addGoods(city, id, n);
      items.push(words`${n} ${thingWords(good)}`);
    }
    if (!goods[id]) delete goods[id];
  }
  if (Object.keys(goods).length === 0) hero.goods = undefined;
  if (items.length === 0) return;
  hero.gold += worth;
  lordGives(hero, gold - worth);
  hero.earned += gold;
  pushEvent({ t: 'coin', x: TRADE_SPOT[0], z: TRADE_SPOT[1], amount: gold, kind: 'bounty' });
  pushLog(city, line('sim.log.kahyaSold', { name: hero.name, items: listed(items), gold }), 'info');
}
