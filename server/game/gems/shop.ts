import {
  BAG_MAX,
  BUILDER_DAYS_MS,
  GEM_PRICES,
  type GemItem,
  type GemSpend,
  gemCost,
  hurryQuote,
  isBagItem,
  isGemSpend,
} from '../../../src/game/online/gems';
import type { DoneOr } from '../../../src/net/refusals';
import type { Account, Args } from '../../http';
import { periodOf } from '../bought';
import type { Play } from '../play';
import type { War } from '../war/war';
import type { GemPurses, Purchase } from './purse';

/** What lords buy with gems. */

/** More than any build is worth. */
const PRICE_MAX = 1_000_000;

export interface GemDesk {
  readonly play: Play;
  readonly purses: GemPurses;
  readonly roads: War['roads'];
  /** A builder works for a lord until then. */
  hire(account: number, until: number): void;
  /** When a lord has joined. */
  joined(account: number): number;
}

function isUsedUp({ purses }: GemDesk, account: number, item: GemItem, now: number): boolean {
  const { lim } = GEM_PRICES[item];
  return lim > 0 && (purses.bought.of(account, now)[item] ?? 0) >= lim;
}

/** What a city has made of its gems; the rest comes back, and the use with it when it refused. */
async function settle(desk: GemDesk, { id, account, item, value, paid, period, n }: Purchase): Promise<void> {
  const { play, purses, hire } = desk;
  const answer = await play.sureOf(account, '_gem', n);
  play.together(() => {
    if (!purses.endOrder(id)) return;
    const used = typeof answer === 'object' && answer ? Math.min(paid, answer.used) : 0;
    if (paid > used) purses.book(account, 'refund', paid - used);
    if (typeof answer === 'string') purses.bought.add(account, item, period, -1);
    else if (item === 'builder') hire(account, value);
  });
}
export const settleSoon = (desk: GemDesk, order: Purchase): void =>
  void desk.play.insist(`Gems of ${order.account}`, () => settle(desk, order));

/** Charge, use and order are one: none of them is ever there without the others. */
function buy(desk: GemDesk, account: number, w: 0 | 1, item: GemSpend, value: number, paid: number, now: number): void {
  const { play, purses } = desk;
  const order = play.together(() => {
    const purchase = { account, item, value, paid, period: periodOf(GEM_PRICES[item], now) };
    purses.bought.add(account, item, purchase.period, 1);
    purses.book(account, item, -paid);
    return purses.addOrder(purchase, (id) => play.order(account, w, '_gem', { id, kind: item, value, paid }));
  });
  settleSoon(desk, order);
}

function buyWrit(desk: GemDesk, account: number, item: 'm50' | 'm30', now: number): DoneOr<'gems'> {
  const { play, purses } = desk;
  const { n, [item]: held } = purses.of(account);
  const { cost } = GEM_PRICES[item];
  if (n < cost) return 'gems';
  if (held >= BAG_MAX) return 'bagFull';
  play.together(() => {
    purses.bought.add(account, item, periodOf(GEM_PRICES[item], now), 1);
    purses.book(account, item, -cost);
    purses.pack(account, item, 1);
  });
  return '';
}

/** Buys something with gems; answers why not, or nothing. */
export async function spend(
  desk: GemDesk,
  who: Account,
  { item, w, arg, max }: Args<'gemSpend'>,
): Promise<DoneOr<'gems'>> {
  const { play, purses } = desk;
  const kind = String(item);
  const writ = isBagItem(kind);
  const city = w === 1 ? 1 : 0;
  if (!writ && !isGemSpend(kind)) return 'fail';
  if (!play.present(who.id)) return 'offline';
  const now = Date.now();
  if (isUsedUp(desk, who.id, kind, now)) return 'limit';
  if (writ) return buyWrit(desk, who.id, kind, now);
  const place = Number.isSafeInteger(arg) ? Math.max(0, Number(arg)) : 0;
  const price = gemCost(kind, place, Number(max));
  if (!(Number.isSafeInteger(price) && price > 0 && price <= PRICE_MAX)) return 'fail';
  const err = await play.look(who.id, { about: 'purchase', w: city, item: kind, arg: place, now });
  // The city was asked in the meantime: what it costs must still be there.
  if (err || err === null) return err ?? 'offline';
  if (purses.of(who.id).n < price) return 'gems';
  if (isUsedUp(desk, who.id, kind, now)) return 'limit';
  buy(desk, who.id, city, kind, kind === 'builder' ? now + BUILDER_DAYS_MS : place, price, now);
  return '';
}

/** Brings a party home, or to its goal, sooner; answers why not, or nothing. */
export function hurry(desk: GemDesk, who: Account, { key, how, cost }: Args<'gemHurry'>): DoneOr<'gems'> {
  const { play, purses, roads } = desk;
  if (how !== 'm50' && how !== 'm30' && how !== 'gem') return 'fail';
  const now = Date.now();
  const road = roads(who.id, String(key));
  if (!road) return 'hurry';
  if (isUsedUp(desk, who.id, 'hurry', now)) return 'limit';
  const { n, ...bag } = purses.of(who.id);
  if (how !== 'gem' && bag[how] < 1) return 'bag';
  const quote = hurryQuote(road.end - now, how, road.hostile);
  if (!quote) return 'hurryMin';
  if (!(quote.cost <= Number(cost) + 1)) return 'price';
  if (n < quote.cost) return 'gems';
  play.together(() => {
    purses.bought.add(who.id, 'hurry', periodOf(GEM_PRICES.hurry, now), 1);
    if (how === 'gem') purses.book(who.id, 'hurry', -quote.cost);
    else purses.pack(who.id, how, -1);
    road.hasten(now + quote.left);
  });
  return '';
}
