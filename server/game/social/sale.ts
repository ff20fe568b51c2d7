import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import type { HeroTrait } from '../../../src/core/types/hero';
import {
  stayChance,
  TRANSFER_ANSWER_MS,
  TRANSFER_HERO_SHARE,
  TRANSFER_SELLER_SHARE,
} from '../../../src/game/heroes/transfer';
import type { Play } from '../play';
import type { Deal, Deals } from './deals';

/**
 * A hero changes his lord. The deal goes from state to state, and what a step orders is written in the transaction that
 * ends the step before it: whenever the server stops, the hero and every coin are in one place.
 */

/** A hero on an errand is asked again; one whose lord is away stands still. */
const AGAIN_MS = { present: MINUTE_MS, away: 1_800_000 } as const;
/** A buyer whose hero hasn't come by then has his gold back. */
const ERRAND_MS = DAY_MS;

export interface MarketDesk {
  readonly play: Play;
  readonly deals: Deals;
}

export const nameOf = ({ play }: MarketDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';
const exists = ({ play }: MarketDesk, id: number): boolean => play.accounts.byId(id) !== undefined;
/** Each is who he was when the deal began; that may end while a city is asked. */
const stillBuys = (desk: MarketDesk, { id, buyer }: Deal): boolean =>
  exists(desk, buyer) && !((desk.deals.get(id)?.lapsed ?? 0) & 1);
const stillSells = (desk: MarketDesk, { id, seller }: Deal): boolean =>
  exists(desk, seller) && !((desk.deals.get(id)?.lapsed ?? 0) & 2);

// Ends that need no answer: their orders are carried out whenever the lords come back

function refund(desk: MarketDesk, deal: Deal): void {
  const { id, buyer, w, price, hero } = deal;
  if (stillBuys(desk, deal)) {
    desk.play.order(buyer, w, '_xfGain', { sale: id, gold: price, kind: 'b', name: hero.name });
  }
}

function callOff(desk: MarketDesk, deal: Deal, paid: boolean): void {
  const { play, deals } = desk;
  const { id, seller, w, hid } = deal;
  if (exists(desk, seller)) play.order(seller, w, '_xfFree', { hero: hid, sale: id });
  if (paid) refund(desk, deal);
  deals.turn(deal, { state: 'void' });
}

function stay(desk: MarketDesk, deal: Deal): void {
  const { play, deals } = desk;
  const { id, seller, w, hid, counter } = deal;
  if (exists(desk, seller)) play.order(seller, w, '_xfKeep', { hero: hid, sale: id, gold: counter });
  refund(desk, deal);
  deals.turn(deal, { state: 'kept' });
}

/** The hero himself decides; the more gold his lord offers him, the sooner he stays. */
function decide(desk: MarketDesk, deal: Deal): void {
  const { play, deals } = desk;
  const { id, seller, w, hid, price, counter, hero } = deal;
  const now = play.towns.card(seller)?.sales.find((one) => one.w === w && one.hid === hid) ?? hero;
  const mood = { trait: now.trait as HeroTrait, happiness: now.happy };
  if (Math.random() < stayChance(mood, price, counter)) {
    stay(desk, deal);
    return;
  }
  if (counter > 0 && stillSells(desk, deal))
    play.order(seller, w, '_xfGain', { sale: id, gold: counter, kind: 'r', name: hero.name });
  deals.turn(deal, { state: 'go', counter: 0 });
}

// Steps that wait for a city. Each gives what is to be written once the answer is stored

/** Orders once, however often the step is begun; its answer comes from a stored city. */
function ordered(desk: MarketDesk, deal: Deal, order: () => number): number {
  const { play, deals } = desk;
  if (deal.n) return deal.n;
  return play.together(() => {
    const n = order();
    deals.setOrder(deal.id, n);
    return n;
  });
}

async function lock(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { play, deals } = desk;
  const { id, seller, w, hid, buyer } = deal;
  const order = { hero: hid, sale: id, buyer: nameOf(desk, buyer) };
  const n = ordered(desk, deal, () => play.order(seller, w, '_xfLock', order));
  const answer = await play.sureOf(seller, '_xfLock', n);
  return () => deals.turn(deal, { state: answer === 'ok' ? 'pay' : 'void' });
}

async function pay(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { play, deals } = desk;
  const { id, buyer, w, price } = deal;
  const order = { sale: id, gold: price, kind: 'p', name: deal.hero.name } as const;
  const n = ordered(desk, deal, () => play.order(buyer, w, '_xfPay', order));
  const answer = await play.sureOf(buyer, '_xfPay', n);
  return () => {
    const until = Date.now() + TRANSFER_ANSWER_MS;
    if (answer === 'ok') deals.turn(deal, { state: 'open', due: until, until });
    else callOff(desk, deal, false);
  };
}

async function payCounter(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { play, deals } = desk;
  const { id, seller, w, counter } = deal;
  const order = { sale: id, gold: counter, kind: 'c', name: deal.hero.name } as const;
  const n = ordered(desk, deal, () => play.order(seller, w, '_xfPay', order));
  const answer = await play.sureOf(seller, '_xfPay', n);
  return () => {
    if (answer === 'ok') decide(desk, deal);
    // A lord who can't pay what he has promised has said nothing yet.
    else deals.turn(deal, { state: 'open', due: deal.until, counter: 0 });
  };
}

async function leave(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { play, deals } = desk;
  const { id, seller, w, hid, buyer, until } = deal;
  const order = { hero: hid, sale: id, buyer: nameOf(desk, buyer) };
  const n = ordered(desk, deal, () => play.order(seller, w, '_xfGo', order));
  const answer = await play.sureOf(seller, '_xfGo', n);
  if (answer === 'wait' && Date.now() < until + ERRAND_MS) {
    const again = play.present(seller) ? AGAIN_MS.present : AGAIN_MS.away;
    return () => deals.turn(deal, { due: Date.now() + again });
  }
  // As the stored city has let him go, whatever its lord's device says.
  const record = answer === 'ok' ? (await play.look(seller, { about: 'sold', w, sale: id }))?.hero : null;
  return () => {
    if (!record) return callOff(desk, deal, true);
    play.towns.giveAway(seller, w, hid, n);
    deals.turn(deal, { state: 'in', record: JSON.stringify(record) });
  };
}

async function arrive(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { play, deals } = desk;
  const { id, seller, buyer, w, price, record } = deal;
  const hero = JSON.parse(record ?? 'null') as object;
  const share = Math.round(price * TRANSFER_HERO_SHARE);
  const order = { sale: id, hero, gold: share, seller: nameOf(desk, seller) };
  let taken = false;
  // A city that was told to take him in may have done so.
  if (deal.n ? exists(desk, buyer) : stillBuys(desk, deal)) {
    const n = ordered(desk, deal, () => play.order(buyer, w, '_xfIn', order));
    taken = (await play.sureOf(buyer, '_xfIn', n)) === 'ok';
  }
  const { name } = deal.hero;
  return () => {
    if (taken) {
      if (stillSells(desk, deal)) {
        const gold = Math.round(price * TRANSFER_SELLER_SHARE);
        play.order(seller, w, '_xfGain', { sale: id, gold, kind: 's', name });
        play.order(seller, w, '_xfClr', { sale: id });
      }
      return deals.turn(deal, { state: 'done', record: null });
    }
    // Nobody takes him in: he goes back to where he came from.
    if (stillSells(desk, deal)) {
      play.order(seller, w, '_xfIn', { sale: id, hero, gold: 0, seller: '' });
      play.order(seller, w, '_xfClr', { sale: id });
    }
    refund(desk, deal);
    deals.turn(deal, { state: 'void', record: null });
  };
}

/** The next step of a deal. */
export async function step(desk: MarketDesk, deal: Deal): Promise<() => void> {
  const { state, n } = deal;
  // Until the hero has left, a deal with somebody who is gone is off. What a city was ordered before it does all the same.
  if (state !== 'in' && !n && !(stillBuys(desk, deal) && stillSells(desk, deal)))
    return () => callOff(desk, deal, state !== 'lock' && state !== 'pay');
  if (state === 'lock') return lock(desk, deal);
  if (state === 'pay') return pay(desk, deal);
  if (state === 'cpay') return payCounter(desk, deal);
  if (state === 'go') return leave(desk, deal);
  if (state === 'in') return arrive(desk, deal);
  return () => decide(desk, deal);
}
