import { weekChanges } from '../../core/calendar';
import { effLevel } from '../../core/formulas/formulas';
import { BAZAAR_STALLS, stallPos } from '../../core/map/layout';
import { rand } from '../../core/rand';
import { said } from '../../core/said';
import { heroNote, line, pushLog } from '../../core/state/log';
import { GOODS } from '../../core/tables/goods';
import { type ByTrait, lootSaleRate } from '../../core/tables/tuning';
import type { BazaarRecord, City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { pushEvent } from '../step/events';
import { heroSaleMul, oreShareOf, payForLoot, payMineBonus } from './economy';
import { goodBasePrice, stewardBuysNow } from './goods';
import { bazaarOpen } from './opened';
import { collectTax, heroPays } from './purse';

/** The Bazaar by the walls: heroes with enough gold rent a stall once and sell there from then on, dearer than the market. */

/** What a stall pays above the market, and what the Bazaar Festival adds and takes off the rent. */
export const BAZAAR_MARKUP = 0.2;
export const FAIR_MARKUP = 0.15;
export const FAIR_RENT_CUT = 0.5;
/** Finds that the Steward doesn't want go at the stall for this part of their value. */
const GOODS_SHARE = 0.6;
/** Rents that a hero must own before he thinks of a stall. */
const RENTS_OWNED = 2;
const RENT_CHANCE: ByTrait = { greedy: 0.16, normal: 0.08, loyal: 0.1, cautious: 0.06, brave: 0.04 };
const FAIR_CHANCE = 2;

const fairOn = (city: City): boolean => weekChanges(city, 'bazaar');

export const stallRent = (city: City, heroLevel: number): number =>
  Math.round((100 + 40 * heroLevel) * city.priceMul * (fairOn(city) ? 1 - FAIR_RENT_CUT : 1));

/** What a stall pays above the market this week. */
export const stallMarkup = (city: City): number => BAZAAR_MARKUP + (fairOn(city) ? FAIR_MARKUP : 0);

/** The city's Bazaar, to be read; the first rent stores it. */
export const bazaarState = (city: City): BazaarRecord =>
  city.bazaar ?? { stalls: BAZAAR_STALLS.map(() => -1), opened: 0, sales: 0, tax: 0 };

/** Stalls whose owners have left the city are free again. */
function clearStalls(city: City, { stalls }: BazaarRecord): void {
  for (let i = 0; i < stalls.length; i++) {
    if (!city.heroes.some(({ id, state }) => id === stalls[i] && state !== 'gone')) stalls[i] = -1;
  }
}

/** The stall at which a hero sells what he brought home, his own or one that he rents now; -1 for none. */
export function rentStall(city: City, hero: Hero): number {
  if (!bazaarOpen(city)) return -1;
  const bazaar = bazaarState(city);
  const own = bazaar.stalls.indexOf(hero.id);
  if (own >= 0) return own;
  clearStalls(city, bazaar);
  const free = bazaar.stalls.indexOf(-1);
  if (free < 0) return -1;
  const fair = fairOn(city);
  const fee = stallRent(city, hero.level);
  if (hero.gold < RENTS_OWNED * fee) return -1;
  if (rand(city) >= RENT_CHANCE[hero.trait] * (fair ? FAIR_CHANCE : 1)) return -1;
  heroPays(city, hero, fee, -1, 'service');
  bazaar.stalls[free] = hero.id;
  bazaar.opened++;
  city.bazaar = bazaar;
  pushLog(city, line('bazaar.log.open', { name: hero.name, fee }), 'hero');
  heroNote(city, hero, said('bazaar.note.open'));
  pushEvent({ t: 'bark', id: hero.id, k: 'loot' });
  return free;
}

/** Takes the finds that the Steward wouldn't buy now out of the hero's pack; gives what they fetch. */
function sellFinds(city: City, hero: Hero): number {
  const { goods } = hero;
  if (!goods) return 0;
  let value = 0;
  for (const { id, raw } of GOODS) {
    const n = goods[id] ?? 0;
    if (n <= 0 || raw || stewardBuysNow(city, id)) continue;
    value += n * goodBasePrice(city, id) * GOODS_SHARE;
    delete goods[id];
  }
  if (Object.keys(goods).length === 0) hero.goods = undefined;
  return value;
}

export function sellAtStall(city: City, hero: Hero, stall: number): void {
  const { bazaar } = city;
  if (!bazaar || bazaar.stalls[stall] !== hero.id) return;
  const markup = 1 + stallMarkup(city);
  const loot = hero.bag * lootSaleRate(effLevel(city, 'market')) * markup * heroSaleMul(hero);
  const ore = loot * oreShareOf(hero);
  const bonus = payMineBonus(city, ore);
  const value = loot + bonus + sellFinds(city, hero);
  if (value <= 0) return;
  const toCity = collectTax(city, payForLoot(city, hero, value), (ore + bonus) / value);
  bazaar.sales += value;
  bazaar.tax += toCity;
  const [x, z] = stallPos(stall);
  pushEvent({ t: 'coin', x, z, amount: Math.round(Math.max(toCity, 1)), kind: 'tax' });
}
