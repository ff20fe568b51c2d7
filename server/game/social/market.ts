import { setTimeout as wait } from 'node:timers/promises';
import { DAY_MS } from '../../../src/core/spans';
import {
  OFFERS_MAX,
  OFFERS_SHOWN_MS,
  TRANSFER_BID_STEPS,
  TRANSFER_COUNTER_STEPS,
  TRANSFER_HERO_SHARE,
  TRANSFER_LEVEL_GAP,
} from '../../../src/game/heroes/transfer';
import type { MarketDeal, MarketInfo } from '../../../src/net/records/market';
import type { RefusalIn } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { complain, every } from '../faults';
import type { Play } from '../play';
import { agreed } from '../price';
import type { HeroOnSale } from '../rules/jobs';
import type { Neighbour } from '../towns';
import { type Deal, openDeals } from './deals';
import { type MarketDesk, nameOf, step } from './sale';

/** The market of heroes: who is to be had, and what lords offer for them. */

const TICK_MS = 1000;
/** For so long a bidder waits for the seller's city, which is stored some seconds after an order. */
const ASKED_MS = 6000;
/** A notice in a city that nobody plays stays up so long. */
const NOTICE_MS = DAY_MS;
/** Heroes that a lord may sell in a day. */
const SOLD_MAX = 3;

interface Market extends Operations<'xferInfo' | 'xferOp'> {
  close(): void;
}

// What lords see

/** Of one city: nobody fills the market alone. */
const NOTICES_MAX = 50;

/** Notices in a city; one that nobody plays stands still, and so do they. */
function noticesOf(
  { play, deals }: MarketDesk,
  { id, sales }: Neighbour,
): (HeroOnSale & { until: number; lock: boolean })[] {
  const { at } = play.towns.get(id);
  const here = play.present(id);
  return sales
    .map((hero) => ({
      ...hero,
      until: at + (here ? hero.left * 1000 : NOTICE_MS),
      lock: deals.isTaken(id, hero.w, hero.hid),
    }))
    .filter(({ until, lock: taken }) => taken || until > Date.now());
}

function dealFor(desk: MarketDesk, me: number, deal: Deal): MarketDeal {
  const { id, w, hid, price, counter, state, seller, buyer, until } = deal;
  const { name, cls, level, trait, skin } = deal.hero;
  const names = { seller: nameOf(desk, seller), buyer: nameOf(desk, buyer) };
  return { id, mine: seller === me, state, w, hid, name, cls, level, trait, skin, price, counter, until, ...names };
}

function marketFor(desk: MarketDesk, me: number): MarketInfo {
  const { play, deals } = desk;
  const own = play.towns.card(me);
  const best = (own?.top ?? 0) + TRANSFER_LEVEL_GAP;
  const list = play.towns
    .cards()
    .filter(({ id, sales }) => id !== me && sales.length > 0)
    .flatMap((city) =>
      noticesOf(desk, city)
        .slice(0, NOTICES_MAX)
        .map(({ left: _left, ...hero }) => ({ ...hero, u: city.id, seller: city.name })),
    )
    .filter(({ level }) => level <= best);
  const offers = deals.of(me, Date.now() - OFFERS_SHOWN_MS).map((deal) => dealFor(desk, me, deal));
  return { list, offers, mine: own ? noticesOf(desk, own) : [] };
}

// What they do: both give the number of the deal that goes on, or why not

async function offer(
  desk: MarketDesk,
  who: Account,
  { u, w: city, hid, x }: Args<'xferOp'>,
): Promise<number | RefusalIn<'market'>> {
  const { play, deals } = desk;
  const w = city === 1 ? 1 : 0;
  const bid = TRANSFER_BID_STEPS[Number(x)];
  if (!Number.isSafeInteger(u) || !Number.isSafeInteger(hid) || bid === undefined) return 'bad';
  const seller = u as number;
  if (seller === who.id) return 'self';
  if (!play.present(who.id)) return 'offline';
  const own = play.towns.card(who.id);
  if (!own || (w === 1 && !own.realm)) return 'norealm';
  const theirs = play.towns.card(seller);
  const hero = theirs && noticesOf(desk, theirs).find((one) => one.w === w && one.hid === hid);
  if (!hero) return 'gone';
  if (deals.openFor(seller) >= OFFERS_MAX) return 'busy';
  if (deals.soldToday(seller) >= SOLD_MAX) return 'daycap';
  // Each of them may come to a sale.
  if (deals.soldToday(seller) + deals.openFor(seller) >= SOLD_MAX) return 'busy';
  if (deals.openBy(who.id) >= OFFERS_MAX) return 'many';
  if (hero.level > own.top + TRANSFER_LEVEL_GAP) return 'level';
  const price = agreed(Math.round(hero.ask * bid));
  if (typeof price === 'string') return price;
  const purse = await play.look(who.id, { about: 'purse', w });
  if (!purse || purse.room < 1) return 'housing';
  if (purse.gold < price) return 'gold';
  // Others may have come first while the city was asked.
  if (deals.isTaken(seller, w, hero.hid)) return 'taken';
  if (deals.openBy(who.id) >= OFFERS_MAX) return 'many';
  return deals.open({ seller, buyer: who.id, w, hid: hero.hid, price, hero });
}

function answer({ play, deals }: MarketDesk, who: Account, { id, k }: Args<'xferOp'>): number | RefusalIn<'market'> {
  const deal = Number.isSafeInteger(id) ? deals.get(id as number) : undefined;
  if (!deal || deal.seller !== who.id || deal.state !== 'open') return 'gone';
  const counter = TRANSFER_COUNTER_STEPS[Number(k)];
  if (k === 'go') deals.turn(deal, { state: 'go' });
  else if (typeof k !== 'number' || counter === undefined) return 'bad';
  else if (!play.present(who.id)) return 'offline';
  else deals.turn(deal, { state: 'cpay', counter: Math.round(deal.price * TRANSFER_HERO_SHARE * counter) });
  return deal.id;
}

export function openMarket(db: Database, play: Play): Market {
  const deals = openDeals(db);
  const desk: MarketDesk = { play, deals };
  /** Deals whose city is being asked. */
  const busy = new Set<number>();

  async function advance(id: number, steps = Number.POSITIVE_INFINITY): Promise<void> {
    if (busy.has(id)) return;
    busy.add(id);
    try {
      let left = steps;
      for (let deal = deals.get(id); deal && deal.due <= Date.now(); deal = deals.get(id)) {
        if (deals.isOver(deal) || left-- <= 0) return;
        play.together(await step(desk, deal));
      }
    } finally {
      busy.delete(id);
    }
  }
  play.towns.onAge.push((before, { id, age }) => {
    if (age > before.age) deals.lapse(id);
  });
  const advanceSoon = (id: number, steps?: number): Promise<void> =>
    advance(id, steps).catch((error) => complain(`The sale ${id}`, error));
  /** His own city may know that the hero has cheered up since its last save. */
  async function isOff(id: number): Promise<boolean> {
    await Promise.race([advanceSoon(id, 1), wait(ASKED_MS, undefined, { ref: false })]);
    return deals.get(id)?.state === 'void';
  }

  const clock = every(TICK_MS, 'The hero market', () => {
    const now = Date.now();
    deals.hasten(now);
    for (const id of deals.due(now)) void advanceSoon(id);
  });

  const xferInfo: Operation<'xferInfo'> = (who) => (who ? marketFor(desk, who.id) : { err: 'auth' });

  const xferOp: Operation<'xferOp'> = async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`market ${who.id}`, CALLS)) return { err: 'rate' };
    let deal: number | RefusalIn<'market'> = 'bad';
    if (args.op === 'offer') deal = await offer(desk, who, args);
    else if (args.op === 'answer') deal = busy.has(Number(args.id)) ? 'gone' : answer(desk, who, args);
    if (typeof deal === 'string') return { err: deal };
    if (args.op === 'offer' && (await isOff(deal))) return { err: 'gone' };
    void advanceSoon(deal);
    return {};
  };

  return { xferInfo, xferOp, close: () => clearInterval(clock) };
}
