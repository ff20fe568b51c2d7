import { monthKey } from '../../../src/core/calendar';
import { WEEK_MS } from '../../../src/core/spans';
import {
  MARKET_FEE,
  marketPriceRange,
  SHOP_PRICES,
  SHOWCASE_COPIES,
  SHOWCASE_PRICES,
  TOKEN_SHOWCASES,
} from '../../../src/core/tables/cosmetics';
import type { TokenMarket, TokenShowcase } from '../../../src/net/records/token';
import type { Database } from '../../database';
import { complain } from '../faults';
import type { Play } from '../play';
import { type Ledger, PVN } from './ledger';

/**
 * Looks that are bought for tokens, and numbered ones that lords sell each other. Every purchase is one transaction with the
 * order to the city; what the city refuses is undone when its answer is stored.
 */

const SCHEMA = `
  /* Numbered looks. Those of lords who are gone are never sold again. */
  CREATE TABLE IF NOT EXISTS token_copies (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    look TEXT NOT NULL,
    serial INTEGER NOT NULL,
    account INTEGER REFERENCES accounts ON DELETE SET NULL,
    lock INTEGER NOT NULL DEFAULT 0,
    UNIQUE (look, serial)
  );
  CREATE TABLE IF NOT EXISTS token_listings (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    copy INTEGER NOT NULL UNIQUE REFERENCES token_copies ON DELETE CASCADE,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    pvn INTEGER NOT NULL,
    /* A city is being asked about it. */
    busy INTEGER NOT NULL DEFAULT 1
  );
  CREATE TABLE IF NOT EXISTS token_orders (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    kind TEXT NOT NULL,
    look TEXT NOT NULL,
    pvn INTEGER NOT NULL,
    /* The numbered copy that it is about, 0 for none. */
    copy INTEGER NOT NULL,
    n INTEGER NOT NULL DEFAULT 0
  );
`;
const LOCK_MS = WEEK_MS;
const ORDERS = { buy: '_tok', list: '_tokOff', unlist: '_tokMk', mbuy: '_tokMk' } as const;

interface Copy {
  readonly id: number;
  readonly look: string;
  readonly serial: number;
  readonly account: number | null;
  readonly lock: number;
}

interface Listing {
  readonly id: number;
  readonly copy: number;
  readonly account: number;
  readonly pvn: number;
  readonly busy: number;
}

interface LookOrder {
  readonly id: number;
  readonly account: number;
  readonly kind: keyof typeof ORDERS;
  readonly look: string;
  readonly pvn: number;
  readonly copy: number;
  readonly n: number;
}

interface TokenLooks {
  buy(account: number, look: string): Promise<string>;
  list(account: number, copy: number, pvn: number): string;
  unlist(account: number, listing: number): string;
  buyListed(account: number, listing: number): Promise<string>;
  showcase(account: number): TokenShowcase;
  market(account: number): TokenMarket;
}

/** `setOf` names the showcase of a month. */
export function openTokenLooks(
  db: Database,
  play: Play,
  ledger: Ledger,
  setOf: (month: string) => string,
  changed: (...accounts: number[]) => void,
): TokenLooks {
  db.exec(SCHEMA);
  const copies = db.prepare('SELECT * FROM token_copies WHERE look = ?');
  const copyOf = db.prepare('SELECT * FROM token_copies WHERE id = ?');
  const heldBy = db.prepare('SELECT * FROM token_copies WHERE account = ?');
  const addCopy = db.prepare('INSERT INTO token_copies (look, serial, account) VALUES (?, ?, ?)');
  const dropCopy = db.prepare('DELETE FROM token_copies WHERE id = ?');
  const passOn = db.prepare('UPDATE token_copies SET account = ?, lock = ? WHERE id = ?');
  const listings = db.prepare('SELECT * FROM token_listings');
  const listingOf = db.prepare('SELECT * FROM token_listings WHERE id = ?');
  const addListing = db.prepare('INSERT INTO token_listings (copy, account, pvn) VALUES (?, ?, ?)');
  const setBusy = db.prepare('UPDATE token_listings SET busy = ? WHERE copy = ?');
  /** A buyer who has left the game has taken his order with him. */
  const release = db.prepare('UPDATE token_listings SET busy = 0 WHERE copy NOT IN (SELECT copy FROM token_orders)');
  const dropListing = db.prepare('DELETE FROM token_listings WHERE copy = ?');
  const addOrder = db.prepare('INSERT INTO token_orders (account, kind, look, pvn, copy) VALUES (?, ?, ?, ?, ?)');
  const setNumber = db.prepare('UPDATE token_orders SET n = ? WHERE id = ?');
  const endOrder = db.prepare('DELETE FROM token_orders WHERE id = ?');
  const orders = db.prepare('SELECT * FROM token_orders');

  const everybody = (): void => changed(...play.lords().map(({ account }) => account.id));
  const infoOf = (look: string, copy: number): string => {
    const numbered = copyOf.get(copy) as Copy | undefined;
    return numbered ? `${look} №${numbered.serial}` : look;
  };

  // What a city has answered

  function done({ account, kind, look, copy, pvn }: LookOrder): void {
    if (kind === 'list') setBusy.run(0, copy);
    else if (kind === 'unlist') dropListing.run(copy);
    else if (kind === 'mbuy') {
      const { account: seller } = copyOf.get(copy) as Copy;
      passOn.run(account, Date.now() + LOCK_MS, copy);
      dropListing.run(copy);
      if (seller) ledger.book(seller, Math.floor(pvn * PVN * (1 - MARKET_FEE)), 'market', infoOf(look, copy));
    }
  }

  function undo({ account, kind, look, copy, pvn }: LookOrder): void {
    if (kind === 'list' || kind === 'unlist') return void dropListing.run(copy);
    ledger.book(account, pvn * PVN, 'refund', look);
    if (kind === 'mbuy') setBusy.run(0, copy);
    else if (copy) dropCopy.run(copy);
  }

  async function settle(order: LookOrder): Promise<void> {
    const answer = await play.sureOf(order.account, ORDERS[order.kind], order.n);
    play.together(() => {
      if (!endOrder.run(order.id).changes) release.run();
      else if (typeof answer === 'string') undo(order);
      else done(order);
    });
    everybody();
  }
  const settleSoon = (order: LookOrder): void =>
    void settle(order).catch((error) => complain(`Tokens of ${order.account}`, error));

  /** To be called within the transaction that pays for it. */
  function order(account: number, kind: LookOrder['kind'], look: string, pvn: number, copy: number): LookOrder {
    const id = Number(addOrder.run(account, kind, look, pvn, copy).lastInsertRowid);
    const n = play.order(account, 0, ORDERS[kind], { n: id, look });
    setNumber.run(n, id);
    return { id, account, kind, look, pvn, copy, n };
  }

  // Buying from the realm

  const soldOf = (look: string): Copy[] => copies.all(look) as Copy[];
  function lookOnSale(look: string, now: number): number | undefined {
    if (Object.hasOwn(SHOP_PRICES, look)) return SHOP_PRICES[look];
    return TOKEN_SHOWCASES[setOf(monthKey(now))]?.includes(look) ? SHOWCASE_PRICES[look] : undefined;
  }
  const isNumbered = (look: string): boolean => Object.values(TOKEN_SHOWCASES).some(([first]) => first === look);

  /** Numbers are given in order; one that came back is the next. */
  function nextSerial(look: string): number | null {
    const taken = new Set(soldOf(look).map(({ serial }) => serial));
    for (let serial = 1; serial <= SHOWCASE_COPIES; serial++) if (!taken.has(serial)) return serial;
    return null;
  }

  const owns = async (account: number, look: string): Promise<boolean> =>
    (await play.look(account, { about: 'look', look }))?.owned ?? false;

  async function buy(account: number, look: string): Promise<string> {
    const pvn = lookOnSale(look, Date.now());
    const under = (orders.all() as LookOrder[]).some((one) => one.account === account && one.look === look);
    if (under || (await owns(account, look))) return 'owned';
    if (pvn === undefined) return 'month';
    const serial = isNumbered(look) ? nextSerial(look) : 0;
    if (serial === null) return 'soldout';
    if (ledger.row(account).n < pvn * PVN) return 'tok';
    settleSoon(
      play.together(() => {
        const copy = serial ? Number(addCopy.run(look, serial, account).lastInsertRowid) : 0;
        ledger.book(account, -pvn * PVN, 'shop', infoOf(look, copy));
        return order(account, 'buy', look, pvn, copy);
      }),
    );
    return '';
  }

  // Between lords

  function list(account: number, id: number, pvn: number): string {
    const copy = copyOf.get(id) as Copy | undefined;
    if (copy?.account !== account) return 'notOwned';
    if (copy.lock > Date.now()) return 'lock';
    if ((listings.all() as Listing[]).some((one) => one.copy === id)) return 'listed';
    const [low, high] = marketPriceRange(copy.look);
    if (!Number.isSafeInteger(pvn) || pvn < low || pvn > high) return 'price';
    settleSoon(
      play.together(() => {
        addListing.run(id, account, pvn);
        return order(account, 'list', copy.look, 0, id);
      }),
    );
    return '';
  }

  /** A listing that nobody is busy with. */
  function openListing(id: number): (Listing & { readonly item: Copy }) | null {
    const listing = listingOf.get(id) as Listing | undefined;
    return listing && !listing.busy ? { ...listing, item: copyOf.get(listing.copy) as Copy } : null;
  }

  function unlist(account: number, id: number): string {
    const listing = openListing(id);
    if (listing?.account !== account) return 'gone';
    settleSoon(
      play.together(() => {
        setBusy.run(1, listing.copy);
        return order(account, 'unlist', listing.item.look, 0, listing.copy);
      }),
    );
    return '';
  }

  async function buyListed(account: number, id: number): Promise<string> {
    const found = openListing(id);
    if (!found) return 'gone';
    if (found.account === account) return 'mine';
    const { look } = found.item;
    const held = (heldBy.all(account) as Copy[]).some((copy) => copy.look === look);
    if (held || (await owns(account, look))) return 'owned';
    // Somebody else may have been quicker while the city was asked.
    const listing = openListing(id);
    if (!listing) return 'gone';
    const { pvn, copy } = listing;
    if (ledger.row(account).n < pvn * PVN) return 'tok';
    settleSoon(
      play.together(() => {
        setBusy.run(1, copy);
        ledger.book(account, -pvn * PVN, 'market', infoOf(look, copy));
        return order(account, 'mbuy', look, pvn, copy);
      }),
    );
    return '';
  }

  release.run();
  for (const one of orders.all() as LookOrder[]) settleSoon(one);
  return {
    buy,
    list,
    unlist,
    buyListed,
    showcase(account) {
      const month = monthKey(Date.now());
      const set = setOf(month);
      const items = (TOKEN_SHOWCASES[set] ?? []).map((id) => {
        const sold = isNumbered(id) ? soldOf(id) : [];
        const own = sold.find((copy) => copy.account === account);
        const cap = isNumbered(id) ? SHOWCASE_COPIES : 0;
        return { id, pvn: SHOWCASE_PRICES[id] ?? 0, cap, sold: sold.length, ...(own && { serial: own.serial }) };
      });
      return { set, month, items };
    },
    market(account) {
      const offered = listings.all() as Listing[];
      const own = (heldBy.all(account) as Copy[]).filter(({ id }) => !offered.some(({ copy }) => copy === id));
      return {
        own: own.map(({ id, look, serial, lock }) => ({ id, item: look, serial, ...(lock && { lock }) })),
        list: offered.flatMap(({ id, copy, account: seller, pvn, busy }) => {
          const { look, serial } = copyOf.get(copy) as Copy;
          const by = play.accounts.byId(seller)?.name ?? '?';
          return busy ? [] : [{ id, item: look, serial, pvn, mine: seller === account, by }];
        }),
      };
    },
  };
}
