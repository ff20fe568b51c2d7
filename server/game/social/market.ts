import { dayKey } from '../../../src/core/calendar';
import { DAY_MS, WEEK_MS } from '../../../src/core/spans';
import type { HeroTrait } from '../../../src/core/types/hero';
import {
  XFER_ANSWER_MS,
  XFER_BID_STEPS,
  XFER_COUNTER_STEPS,
  XFER_HERO_SHARE,
  XFER_LEVEL_GAP,
  XFER_SELLER_SHARE,
  xferStayChance,
} from '../../../src/game/heroes/transfer';
import type { DealState, MarketDeal, MarketInfo } from '../../../src/net/records/market';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { complain, every } from '../faults';
import type { Play } from '../play';
import type { HeroOnSale } from '../rulesjobs';
import type { Neighbour } from '../towns';

/**
 * Heroes change their lords. Each deal goes from state to state, and what a step orders is written in the transaction that
 * ends the step before it: whenever the server stops, the hero and every coin are in one place.
 */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS deals (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    /* Either may leave the game before the deal is over. */
    seller INTEGER NOT NULL,
    buyer INTEGER NOT NULL,
    w INTEGER NOT NULL,
    hid INTEGER NOT NULL,
    price INTEGER NOT NULL,
    counter INTEGER NOT NULL DEFAULT 0,
    state TEXT NOT NULL,
    /* When the deal goes on by itself. */
    due INTEGER NOT NULL,
    /* Until when the seller may answer. */
    until INTEGER NOT NULL DEFAULT 0,
    /* Number of the order whose answer it waits for. */
    n INTEGER NOT NULL DEFAULT 0,
    time INTEGER NOT NULL,
    /* What the market knows of the hero, and his whole record while he is on the road. */
    hero TEXT NOT NULL,
    record TEXT
  );
  CREATE INDEX IF NOT EXISTS deals_due ON deals (due) WHERE state NOT IN ('done', 'kept', 'void');
`;
const TICK_MS = 1000;
const SHOWN_MS = WEEK_MS;
/** A notice in a city that nobody plays stays up so long. */
const NOTICE_MS = DAY_MS;
/** Offers of one buyer and for one seller's heroes, and heroes that a lord may sell in a day. */
const OFFERS_MAX = 3;
const SOLD_MAX = 3;
/** A hero on an errand is asked again; one whose lord is away stands still. */
const AGAIN_MS = { present: 60_000, away: 1_800_000 } as const;
const OVER = "('done', 'kept', 'void')";

interface Deal {
  readonly id: number;
  readonly seller: number;
  readonly buyer: number;
  readonly w: 0 | 1;
  readonly hid: number;
  readonly price: number;
  readonly counter: number;
  readonly state: DealState;
  readonly due: number;
  readonly until: number;
  readonly n: number;
  readonly hero: string;
  readonly record: string | null;
}
type Change = Partial<Pick<Deal, 'state' | 'due' | 'until' | 'counter' | 'record'>>;

interface Market extends Operations<'xferInfo' | 'xferOp'> {
  close(): void;
}

export function openMarket(db: Database, play: Play): Market {
  db.exec(SCHEMA);
  const add = db.prepare(
    "INSERT INTO deals (seller, buyer, w, hid, price, state, due, time, hero) VALUES (?, ?, ?, ?, ?, 'lock', ?, ?, ?)",
  );
  const one = db.prepare('SELECT * FROM deals WHERE id = ?');
  const due = db.prepare(`SELECT id FROM deals WHERE state NOT IN ${OVER} AND due <= ? ORDER BY due`);
  const number = db.prepare('UPDATE deals SET n = ? WHERE id = ?');
  const change = db.prepare(
    'UPDATE deals SET state = ?, due = ?, until = ?, counter = ?, record = ?, n = 0 WHERE id = ?',
  );
  const running = db.prepare(`SELECT 1 FROM deals WHERE seller = ? AND w = ? AND hid = ? AND state NOT IN ${OVER}`);
  const openOf = (role: 'seller' | 'buyer') =>
    db.prepare(`SELECT count(*) AS n FROM deals WHERE ${role} = ? AND state NOT IN ${OVER}`);
  const [offersFor, offersBy] = [openOf('seller'), openOf('buyer')];
  const sold = db.prepare("SELECT time FROM deals WHERE seller = ? AND state = 'done' AND time > ?");
  const shown = db.prepare('SELECT * FROM deals WHERE (seller = ? OR buyer = ?) AND time > ? ORDER BY id DESC');
  /** Deals whose city is being asked. */
  const busy = new Set<number>();

  const dealOf = (id: number): Deal | undefined => one.get(id) as Deal | undefined;
  const heroOf = ({ hero }: Deal): HeroOnSale => JSON.parse(hero) as HeroOnSale;
  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
  const exists = (id: number): boolean => play.accounts.byId(id) !== undefined;

  function turn(deal: Deal, to: Change): void {
    const { state, due: at, until, counter, record } = { ...deal, due: Date.now(), ...to };
    change.run(state, at, until, counter, record, deal.id);
  }

  // Ends that need no answer: their orders are carried out whenever the lords come back

  function refund({ id, buyer, w, price, ...deal }: Deal): void {
    if (exists(buyer)) {
      const { name } = JSON.parse(deal.hero) as HeroOnSale;
      play.order(buyer, w, '_xfGain', { sale: id, gold: price, kind: 'b', name });
    }
  }

  function callOff(deal: Deal, paid: boolean): void {
    const { id, seller, w, hid } = deal;
    if (exists(seller)) play.order(seller, w, '_xfFree', { hero: hid, sale: id });
    if (paid) refund(deal);
    turn(deal, { state: 'void' });
  }

  function stay(deal: Deal): void {
    const { id, seller, w, hid, counter } = deal;
    if (exists(seller)) play.order(seller, w, '_xfKeep', { hero: hid, sale: id, gold: counter });
    refund(deal);
    turn(deal, { state: 'kept' });
  }

  /** The hero himself decides; the more gold his lord offers him, the sooner he stays. */
  function decide(deal: Deal): void {
    const { id, seller, w, hid, price, counter } = deal;
    const hero = heroOf(deal);
    const now = play.towns.card(seller)?.sales.find((one) => one.w === w && one.hid === hid) ?? hero;
    const mood = { trait: now.trait as HeroTrait, happiness: now.happy };
    if (Math.random() < xferStayChance(mood, price, counter)) {
      stay(deal);
      return;
    }
    if (counter > 0) play.order(seller, w, '_xfGain', { sale: id, gold: counter, kind: 'r', name: hero.name });
    turn(deal, { state: 'go', counter: 0 });
  }

  // Steps that wait for a city. Each gives what is to be written once the answer is stored

  /** Orders once, however often the step is begun; its answer comes from a stored city. */
  function ordered(deal: Deal, order: () => number): number {
    if (deal.n) return deal.n;
    return play.together(() => {
      const n = order();
      number.run(n, deal.id);
      return n;
    });
  }

  async function lock(deal: Deal): Promise<() => void> {
    const { id, seller, w, hid, buyer } = deal;
    const order = { hero: hid, sale: id, buyer: nameOf(buyer) };
    const n = ordered(deal, () => play.order(seller, w, '_xfLock', order));
    const answer = await play.sureOf(seller, '_xfLock', n);
    return () => turn(deal, { state: answer === 'ok' ? 'pay' : 'void' });
  }

  async function pay(deal: Deal): Promise<() => void> {
    const { id, buyer, w, price } = deal;
    const order = { sale: id, gold: price, kind: 'p', name: heroOf(deal).name } as const;
    const n = ordered(deal, () => play.order(buyer, w, '_xfPay', order));
    const answer = await play.sureOf(buyer, '_xfPay', n);
    return () => {
      const until = Date.now() + XFER_ANSWER_MS;
      if (answer === 'ok') turn(deal, { state: 'open', due: until, until });
      else callOff(deal, false);
    };
  }

  async function payCounter(deal: Deal): Promise<() => void> {
    const { id, seller, w, counter } = deal;
    const order = { sale: id, gold: counter, kind: 'c', name: heroOf(deal).name } as const;
    const n = ordered(deal, () => play.order(seller, w, '_xfPay', order));
    const answer = await play.sureOf(seller, '_xfPay', n);
    return () => {
      if (answer === 'ok') decide(deal);
      // A lord who can't pay what he has promised has said nothing yet.
      else turn(deal, { state: 'open', due: deal.until, counter: 0 });
    };
  }

  async function leave(deal: Deal): Promise<() => void> {
    const { id, seller, w, hid, buyer } = deal;
    const order = { hero: hid, sale: id, buyer: nameOf(buyer) };
    const n = ordered(deal, () => play.order(seller, w, '_xfGo', order));
    const answer = await play.sureOf(seller, '_xfGo', n);
    if (answer === 'wait') {
      const again = play.present(seller) ? AGAIN_MS.present : AGAIN_MS.away;
      return () => turn(deal, { due: Date.now() + again });
    }
    // As the stored city has let him go, whatever its lord's device says.
    const record = answer === 'ok' ? (await play.look(seller, { about: 'sold', w, sale: id }))?.hero : null;
    return () => {
      if (!record) return callOff(deal, true);
      play.towns.giveAway(seller, w, hid, n);
      turn(deal, { state: 'in', record: JSON.stringify(record) });
    };
  }

  async function arrive(deal: Deal): Promise<() => void> {
    const { id, seller, buyer, w, price, record } = deal;
    const hero = JSON.parse(record ?? 'null') as object;
    const share = Math.round(price * XFER_HERO_SHARE);
    const order = { sale: id, hero, gold: share, seller: nameOf(seller) };
    const n = ordered(deal, () => play.order(buyer, w, '_xfIn', order));
    const answer = await play.sureOf(buyer, '_xfIn', n);
    const { name } = heroOf(deal);
    return () => {
      if (answer === 'ok') {
        if (exists(seller)) {
          const gold = Math.round(price * XFER_SELLER_SHARE);
          play.order(seller, w, '_xfGain', { sale: id, gold, kind: 's', name });
          play.order(seller, w, '_xfClr', { sale: id });
        }
        return turn(deal, { state: 'done', record: null });
      }
      // Nobody takes him in: he goes back to where he came from.
      if (exists(seller)) play.order(seller, w, '_xfIn', { sale: id, hero, gold: 0, seller: nameOf(seller) });
      refund(deal);
      turn(deal, { state: 'void', record: null });
    };
  }

  async function step(deal: Deal): Promise<() => void> {
    const { state, buyer, seller } = deal;
    // Until the hero has left, a deal with somebody who is gone is off.
    if (state !== 'in' && !(exists(buyer) && exists(seller)))
      return () => callOff(deal, state !== 'lock' && state !== 'pay');
    if (state === 'lock') return lock(deal);
    if (state === 'pay') return pay(deal);
    if (state === 'cpay') return payCounter(deal);
    if (state === 'go') return leave(deal);
    if (state === 'in') return arrive(deal);
    return () => decide(deal);
  }

  async function advance(id: number): Promise<void> {
    if (busy.has(id)) return;
    busy.add(id);
    try {
      for (let deal = dealOf(id); deal && deal.due <= Date.now(); deal = dealOf(id)) {
        if (deal.state === 'done' || deal.state === 'kept' || deal.state === 'void') return;
        play.together(await step(deal));
      }
    } finally {
      busy.delete(id);
    }
  }
  const advanceSoon = (id: number): void => void advance(id).catch((error) => complain(`The sale ${id}`, error));

  const clock = every(TICK_MS, 'The hero market', () => {
    for (const { id } of due.all(Date.now()) as { id: number }[]) advanceSoon(id);
  });

  // What lords see and do

  /** Notices in a city; one that nobody plays stands still, and so do they. */
  function noticesOf({ id, sales }: Neighbour): (HeroOnSale & { until: number; lock: boolean })[] {
    const at = play.towns.get(id).at;
    const here = play.present(id);
    return sales
      .map((hero) => ({
        ...hero,
        until: at + (here ? hero.left * 1000 : NOTICE_MS),
        lock: running.get(id, hero.w, hero.hid) !== undefined,
      }))
      .filter(({ until, lock: taken }) => taken || until > Date.now());
  }

  function dealFor(me: number, deal: Deal): MarketDeal {
    const { id, w, hid, price, counter, state, seller, buyer, until } = deal;
    const { name, cls, level, trait } = heroOf(deal);
    const names = { seller: nameOf(seller), buyer: nameOf(buyer) };
    return { id, mine: seller === me, state, w, hid, name, cls, level, trait, price, counter, until, ...names };
  }

  const xferInfo: Operation<'xferInfo'> = (who) => {
    if (!who) return { err: 'auth' };
    const own = play.towns.card(who.id);
    const best = (own?.top ?? 0) + XFER_LEVEL_GAP;
    const list = play.towns
      .cards()
      .filter(({ id, sales }) => id !== who.id && sales.length > 0)
      .flatMap((city) =>
        noticesOf(city).map(({ left: _left, ...hero }) => ({ ...hero, u: city.id, seller: city.name })),
      )
      .filter(({ level }) => level <= best);
    const offers = (shown.all(who.id, who.id, Date.now() - SHOWN_MS) as Deal[]).map((deal) => dealFor(who.id, deal));
    return { list, offers, mine: own ? noticesOf(own) : [] } satisfies MarketInfo;
  };

  const countOf = (rows: unknown): number => (rows as { n: number }).n;

  async function offer(who: Account, { u, w: city, hid, x }: Args<'xferOp'>): Promise<string> {
    const w = city === 1 ? 1 : 0;
    const bid = XFER_BID_STEPS[Number(x)];
    if (!Number.isSafeInteger(u) || !Number.isSafeInteger(hid) || bid === undefined) return 'bad';
    const seller = u as number;
    if (seller === who.id) return 'self';
    if (!play.present(who.id)) return 'offline';
    const own = play.towns.card(who.id);
    if (!own || (w === 1 && !own.realm)) return 'norealm';
    const theirs = play.towns.card(seller);
    const hero = theirs && noticesOf(theirs).find((one) => one.w === w && one.hid === hid);
    if (!hero) return 'gone';
    const since = Date.parse(`${dayKey(Date.now())}T00:00:00Z`) - DAY_MS;
    const today = (sold.all(seller, since) as { time: number }[]).filter(
      ({ time }) => dayKey(time) === dayKey(Date.now()),
    );
    if (countOf(offersFor.get(seller)) >= OFFERS_MAX) return 'busy';
    if (today.length >= SOLD_MAX) return 'daycap';
    if (countOf(offersBy.get(who.id)) >= OFFERS_MAX) return 'many';
    if (hero.level > own.top + XFER_LEVEL_GAP) return 'level';
    const price = Math.round(hero.ask * bid);
    const purse = await play.look(who.id, { about: 'purse', w });
    if (!purse || purse.room < 1) return 'housing';
    if (purse.gold < price) return 'gold';
    // Others may have come first while the city was asked.
    if (running.get(seller, w, hid)) return 'taken';
    if (countOf(offersBy.get(who.id)) >= OFFERS_MAX) return 'many';
    const now = Date.now();
    const { lastInsertRowid } = add.run(seller, who.id, w, hid, price, now, now, JSON.stringify(hero));
    advanceSoon(Number(lastInsertRowid));
    return '';
  }

  function answer(who: Account, { id, k }: Args<'xferOp'>): string {
    const deal = Number.isSafeInteger(id) ? dealOf(id as number) : undefined;
    if (!deal || deal.seller !== who.id || deal.state !== 'open' || busy.has(deal.id)) return 'gone';
    const counter = XFER_COUNTER_STEPS[Number(k)];
    if (k === 'go') turn(deal, { state: 'go' });
    else if (typeof k !== 'number' || counter === undefined) return 'bad';
    else if (!play.present(who.id)) return 'offline';
    else turn(deal, { state: 'cpay', counter: Math.round(deal.price * XFER_HERO_SHARE * counter) });
    advanceSoon(deal.id);
    return '';
  }

  const xferOp: Operation<'xferOp'> = async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`market ${who.id}`, CALLS)) return { err: 'busy' };
    const err = args.op === 'offer' ? await offer(who, args) : args.op === 'answer' ? answer(who, args) : 'bad';
    return err ? { err } : {};
  };

  return { xferInfo, xferOp, close: () => clearInterval(clock) };
}
