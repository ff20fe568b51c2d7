/*
 * Sells looks for tokens and lets lords trade numbered copies. A request is checked, then one
 * transaction books the payment, changes copies or listings and stores an order to the city; the
 * lord gets his answer before the city has given its own. Later settle ends the order and runs
 * done or undo for its kind. Meanwhile a listing is marked busy, which keeps others off it. Orders
 * stay in the store until settled, so those left from an earlier run are taken up again on
 * opening.
 */
import { monthKey } from '../../../src/core/calendar';
import {
  MARKET_FEE,
  marketPriceRange,
  SHOP_PRICES,
  SHOWCASE_COPIES,
  SHOWCASE_PRICES,
  TOKEN_SHOWCASES,
} from '../../../src/core/tables/cosmetics';
import { RESALE_MS, type TokenMarket, type TokenShowcase } from '../../../src/net/records/token';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import type { Play } from '../play';
import { type Ledger, PVN } from './ledger';
import { type Copy, type LookOrder, type LookStore, openLookStore } from './lookstore';

/**
 * Looks that are bought for tokens, and numbered ones that lords sell each other. Every purchase is one transaction with the
 * order to the city; what the city refuses is undone when its answer is stored.
 */

const ORDERS = { buy: '_tok', list: '_tokOff', unlist: '_tokMk', mbuy: '_tokMk' } as const;

interface LookDesk {
  readonly play: Play;
  readonly ledger: Ledger;
  readonly looks: LookStore;
  /** Names the showcase of a month. */
  setOf(month: string): string;
  changed(...accounts: number[]): void;
}

/** What lords do with looks answers why not, or nothing. */
export interface TokenLooks {
  buy(account: number, look: string): Promise<DoneOr<'token'>>;
  list(account: number, copy: number, pvn: number): DoneOr<'token'>;
  unlist(account: number, listing: number): DoneOr<'token'>;
  buyListed(account: number, listing: number): Promise<DoneOr<'token'>>;
  showcase(account: number): TokenShowcase;
  market(account: number): TokenMarket;
}

function infoOf({ looks }: LookDesk, look: string, copy: number): string {
  const numbered = looks.copy(copy);
  // Reads like 'look №3' for a numbered copy; copy 0 finds none and leaves the bare name.
  return numbered ? `${look} №${numbered.serial}` : look;
}

// What a city has answered

function done(desk: LookDesk, { account, kind, look, copy, pvn }: LookOrder): void {
  // A plain purchase needs nothing here, since payment and copy were already written when it was
  // ordered.
  const { ledger, looks } = desk;
  if (kind === 'list') looks.setBusy(copy, 0);
  else if (kind === 'unlist') looks.unlist(copy);
  else if (kind === 'mbuy') {
    // Read before passOn, which overwrites the account with the buyer's.
    const seller = looks.copy(copy)?.account;
    looks.passOn(copy, account, Date.now() + RESALE_MS);
    looks.unlist(copy);
    // The seller is paid only now, from the price kept in the order, rounded down to a thousandth.
    // With a fee of 0.05 a price of 10 would bring 10 * 1000 * 0.95 = 9500. If the copy has no
    // owner any more, nobody is paid.
    if (seller) ledger.book(seller, Math.floor(pvn * PVN * (1 - MARKET_FEE)), 'market', infoOf(desk, look, copy));
  }
}

function undo({ ledger, looks }: LookDesk, { account, kind, look, copy, pvn }: LookOrder): void {
  // Neither of these took a payment, so there is nothing to give back.
  if (kind === 'list' || kind === 'unlist') {
    looks.unlist(copy);
    return;
  }
  // The kind matters: the ledger lowers what he has spent by a refund instead of counting it as
  // earned. A price of 50 adds 50000 to spent, and its refund takes 50000 off again.
  ledger.book(account, pvn * PVN, 'refund', look);
  // The copy never left the seller, so it is simply on offer again. For a purchase from the realm
  // the copy is deleted instead, which frees its serial.
  if (kind === 'mbuy') looks.setBusy(copy, 0);
  else if (copy) looks.dropCopy(copy);
}

async function settle(desk: LookDesk, order: LookOrder): Promise<void> {
  const { play, looks, changed } = desk;
  // A string is the city's refusal; anything else counts as done.
  const answer = await play.sureOf(order.account, ORDERS[order.kind], order.n);
  // Deleting the order and acting on it share a transaction, so an order takes effect once at
  // most. If it is already gone, nothing is paid or refunded, and release frees a listing that it
  // had kept busy.
  play.together(() => {
    if (!looks.endOrder(order.id)) looks.release();
    else if (typeof answer === 'string') undo(desk, order);
    else done(desk, order);
  });
  changed(...play.playing());
}
/**
 * Runs on its own without being awaited; the stored order is what lets it be resumed.
 */
const settleSoon = (desk: LookDesk, order: LookOrder): void =>
  void desk.play.insist(`Tokens of ${order.account}`, () => settle(desk, order));

/** To be called within the transaction that pays for it. */
function order({ play, looks }: LookDesk, wish: Omit<LookOrder, 'id' | 'n'>): LookOrder {
  // The order is stored first because the city's order carries its id. The number that comes back
  // is then written to it, as settle needs it to ask for the answer.
  const id = looks.addOrder(wish);
  const n = play.order(wish.account, 0, ORDERS[wish.kind], { n: id, look: wish.look });
  looks.setNumber(id, n);
  return { ...wish, id, n };
}

/**
 * He has it, maybe on offer to others, or has paid for it: a second press may have come first while the city was asked. A city
 * knows a look only once, whatever its number.
 */
async function owns({ play, looks }: LookDesk, account: number, look: string): Promise<boolean> {
  // Asked before and after the wait for the city, since another request may have stored an order
  // in between.
  const ordered = (): boolean => looks.orders().some((one) => one.account === account && one.look === look);
  if (ordered() || looks.heldBy(account).some((copy) => copy.look === look)) return true;
  const stored = await play.look(account, { about: 'look', look });
  return stored?.owned === true || ordered();
}

// Buying from the realm

const isNumbered = (look: string): boolean => Object.values(TOKEN_SHOWCASES).some(([first]) => first === look);

function priceOf({ setOf }: LookDesk, look: string): number | undefined {
  // Only the table's own keys count, so a name such as 'constructor' does not find something
  // inherited.
  if (Object.hasOwn(SHOP_PRICES, look)) return SHOP_PRICES[look];
  // Undefined outside the month of its showcase, which buy answers with 'month'.
  return TOKEN_SHOWCASES[setOf(monthKey(Date.now()))]?.includes(look) ? SHOWCASE_PRICES[look] : undefined;
}

/** Numbers are given in order; one that came back is the next. */
function nextSerial({ looks }: LookDesk, look: string): number | null {
  // With 1, 2 and 4 taken the answer is 3. Copies of lords who are gone keep their rows and so
  // their serials; null means that none is left.
  const taken = new Set(looks.copiesOf(look).map(({ serial }) => serial));
  for (let serial = 1; serial <= SHOWCASE_COPIES; serial++) if (!taken.has(serial)) return serial;
  return null;
}

async function buy(desk: LookDesk, account: number, look: string): Promise<DoneOr<'token'>> {
  const { play, ledger, looks } = desk;
  const pvn = priceOf(desk, look);
  if (await owns(desk, account, look)) return 'owned';
  if (pvn === undefined) return 'month';
  // Taken after the wait in owns. From here to the transaction nothing is awaited, so no other
  // request can take the same serial or spend the balance just checked. 0 means a look without
  // numbers, null one that is sold out.
  const serial = isNumbered(look) ? nextSerial(desk, look) : 0;
  if (serial === null) return 'soldout';
  if (ledger.row(account).n < pvn * PVN) return 'tok';
  const bought = play.together(() => {
    const copy = serial ? looks.addCopy(look, serial, account) : 0;
    ledger.book(account, -pvn * PVN, 'shop', infoOf(desk, look, copy));
    return order(desk, { account, kind: 'buy', look, pvn, copy });
  });
  settleSoon(desk, bought);
  return '';
}

// Between lords

function list(desk: LookDesk, account: number, id: number, pvn: number): DoneOr<'token'> {
  const { play, looks } = desk;
  const copy = looks.copy(id);
  if (copy?.account !== account) return 'notOwned';
  if (copy.lock > Date.now()) return 'lock';
  // This also finds a listing that is still busy, so a copy can't be offered twice.
  if (looks.listings().some((one) => one.copy === id)) return 'listed';
  const [low, high] = marketPriceRange(copy.look);
  // Fractions and NaN are refused along with prices out of range.
  if (!Number.isSafeInteger(pvn) || pvn < low || pvn > high) return 'price';
  const listed = play.together(() => {
    // A new listing starts out busy by the column's default and opens to buyers once the city
    // agrees. The price stands here; the order carries 0, as nothing is paid.
    looks.list(id, account, pvn);
    return order(desk, { account, kind: 'list', look: copy.look, pvn: 0, copy: id });
  });
  settleSoon(desk, listed);
  return '';
}

/** A listing that nobody is busy with, and what it is about. */
function openListing({ looks }: LookDesk, id: number) {
  const listing = looks.listing(id);
  const item = listing && !listing.busy ? looks.copy(listing.copy) : undefined;
  return listing && item && { ...listing, look: item.look };
}

function unlist(desk: LookDesk, account: number, id: number): DoneOr<'token'> {
  const { play, looks } = desk;
  const listing = openListing(desk, id);
  // Somebody else's listing, a busy one and a missing one all get the same answer.
  if (listing?.account !== account) return 'gone';
  const { copy, look } = listing;
  const taken = play.together(() => {
    looks.setBusy(copy, 1);
    return order(desk, { account, kind: 'unlist', look, pvn: 0, copy });
  });
  settleSoon(desk, taken);
  return '';
}

async function buyListed(desk: LookDesk, account: number, id: number): Promise<DoneOr<'token'>> {
  const { play, ledger, looks } = desk;
  const found = openListing(desk, id);
  if (!found) return 'gone';
  if (found.account === account) return 'mine';
  const { look } = found;
  if (await owns(desk, account, look)) return 'owned';
  // Somebody else may have been quicker while the city was asked.
  const listing = openListing(desk, id);
  // Price and copy come from this second look, and no wait follows it before the transaction marks
  // the listing busy. Of two buyers the later one finds it busy and gets 'gone'.
  if (!listing) return 'gone';
  const { pvn, copy } = listing;
  if (ledger.row(account).n < pvn * PVN) return 'tok';
  const bought = play.together(() => {
    looks.setBusy(copy, 1);
    ledger.book(account, -pvn * PVN, 'market', infoOf(desk, look, copy));
    return order(desk, { account, kind: 'mbuy', look, pvn, copy });
  });
  settleSoon(desk, bought);
  return '';
}

// What lords see

function showcase({ looks, setOf }: LookDesk, account: number): TokenShowcase {
  const month = monthKey(Date.now());
  const set = setOf(month);
  const items = (TOKEN_SHOWCASES[set] ?? []).map((id) => {
    // Copies without an owner count as sold too.
    const sold = isNumbered(id) ? looks.copiesOf(id) : [];
    const own = sold.find((copy) => copy.account === account);
    const cap = isNumbered(id) ? SHOWCASE_COPIES : 0;
    return { id, pvn: SHOWCASE_PRICES[id] ?? 0, cap, sold: sold.length, ...(own && { serial: own.serial }) };
  });
  return { set, month, items };
}

function market({ play, looks }: LookDesk, account: number): TokenMarket {
  const offered = looks.listings();
  // A copy on offer is left out here even while its listing is busy, and busy listings are left
  // out below, so during that time it shows in neither list.
  const own = looks.heldBy(account).filter(({ id }) => !offered.some(({ copy }) => copy === id));
  return {
    own: own.map(({ id, look, serial, lock }) => ({ id, item: look, serial, ...(lock && { lock }) })),
    list: offered.flatMap(({ id, copy, account: seller, pvn, busy }) => {
      // The cast rests on the schema: a listing refers to its copy and is deleted with it.
      const { look, serial } = looks.copy(copy) as Copy;
      const by = play.accounts.byId(seller)?.name ?? '?';
      return busy ? [] : [{ id, item: look, serial, pvn, mine: seller === account, by }];
    }),
  };
}

export function openTokenLooks(db: Database, needs: Omit<LookDesk, 'looks'>): TokenLooks {
  const desk: LookDesk = { ...needs, looks: openLookStore(db) };
  // Frees listings marked busy that no order stands behind; those with an order stay busy until it
  // is settled below.
  desk.looks.release();
  for (const one of desk.looks.orders()) settleSoon(desk, one);
  return {
    buy: (...wish) => buy(desk, ...wish),
    list: (...offer) => list(desk, ...offer),
    unlist: (...offer) => unlist(desk, ...offer),
    buyListed: (...wish) => buyListed(desk, ...wish),
    showcase: (account) => showcase(desk, account),
    market: (account) => market(desk, account),
  };
}
