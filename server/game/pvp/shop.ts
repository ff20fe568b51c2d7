/*
 * Sells goods for honour. Tickets, salves, drums and banners are handed over and charged in a
 * single step, while armour takes two: forge charges the price and leaves a row in armour_orders,
 * and settle removes that row once the city has answered, giving the honour back on a refusal. The
 * row allows one armour order per lord at a time and outlives a restart, so opening the shop takes
 * up whatever rows it finds.
 */
import { BANNER_COLORS, GLAD_MAX, gladCost, PVP_SHOP, TICKETS_BOUGHT } from '../../../src/game/online/pvp';
import type { DoneOr } from '../../../src/net/refusals';
import type { Args, Operations } from '../../http';
import { statements } from '../../statements';
import { allowed, CALLS } from '../attempts';
import { inRealm, type PvpDesk } from './desk';
import { today } from './lords';

/** What lords buy for honour. */

const SCHEMA = `
  /* Armour that is paid for, while the city hasn't told yet whether its hero has got it. */
  CREATE TABLE IF NOT EXISTS armour_orders (
    account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE,
    cost INTEGER NOT NULL,
    /* Number of the order to the city. */
    n INTEGER NOT NULL
  );
`;

interface ArmourOrder {
  readonly account: number;
  readonly cost: number;
  readonly n: number;
}

/**
 * The desk with the prepared statements on armour_orders, through which the functions below reach
 * that table.
 */
interface ShopDesk extends PvpDesk {
  readonly add: (account: number, cost: number, n: number) => void;
  /** False when it was over before. */
  readonly end: (account: number) => boolean;
  readonly isForging: (account: number) => boolean;
}

const costOf = (id: string): number => PVP_SHOP.find((item) => item.id === id)?.cost ?? 0;

function buy({ play, lords, onSalve }: ShopDesk, account: number, item: 'ticket' | 'salve' | 'drum'): DoneOr<'pvp'> {
  const lord = lords.get(account);
  const cost = costOf(item);
  // Day, used and bought belong together: a ticket writes all three back, so that the raised count
  // stays with its day.
  const { day, used, bought } = today(lord, Date.now());
  if (lord.honor < cost) return 'honor';
  if (item === 'ticket' && bought >= TICKETS_BOUGHT) return 'limit';
  // One drum at a time: while the lord's drum is set, another is refused.
  if (item === 'drum' && lord.drum) return 'limit';
  play.together(() => {
    if (item === 'ticket') lords.change(account, { day, used, bought: bought + 1 });
    else if (item === 'drum') lords.change(account, { drum: 1 });
    else {
      play.order(account, 0, '_heal', { until: -1 });
      // The list is shared with the desk and read at each sale, so handlers added after the shop
      // opened are called too.
      for (const heal of onSalve) heal(account);
    }
    lords.honour(account, item, -cost);
  });
  return '';
}

function fly({ play, lords, members, flown }: ShopDesk, account: number, color: unknown): DoneOr<'pvp'> {
  const { banners, honor } = lords.get(account);
  const i = Number(color);
  // The raw value is tested, not the converted one, so the string '3' is refused although Number
  // makes 3 of it.
  if (!Number.isSafeInteger(color) || i < 0 || i >= BANNER_COLORS.length) return 'bad';
  const owned = JSON.parse(banners) as number[];
  // Taking the banner down (0) or flying a colour already owned is free. With [2, 5] owned, 5
  // costs nothing and leaves the list alone, while 3 is paid for and makes it [2, 5, 3].
  const cost = i === 0 || owned.includes(i) ? 0 : costOf('banner');
  if (honor < cost) return 'honor';
  play.together(() => {
    lords.change(account, { banner: i, ...(cost && { banners: JSON.stringify([...owned, i]) }) });
    lords.honour(account, 'banner', -cost);
  });
  flown(members.of(account)?.ally ?? 0);
  return '';
}

// Armour: the city may still refuse, and then the honour comes back

async function settle({ play, lords, changed, end }: ShopDesk, { account, cost, n }: ArmourOrder): Promise<void> {
  const answer = await play.sureOf(account, '_glad', n);
  play.together(() => {
    // The row is deleted whatever the answer, and end must come first in this test: it is true
    // only for the call that removed the row, so a repeated settlement can't refund twice. A
    // string as answer means refusal.
    if (end(account) && typeof answer === 'string') lords.honour(account, 'refund', cost);
  });
  changed(account);
}

/**
 * Nobody waits for this, so the buyer has his reply before the city has given its own.
 */
const settleSoon = (desk: ShopDesk, order: ArmourOrder): void =>
  void desk.play.insist(`Armour for ${order.account}`, () => settle(desk, order));

async function forge(desk: ShopDesk, account: number, hero: unknown): Promise<DoneOr<'pvp'>> {
  const { play, lords, add, isForging } = desk;
  if (!Number.isSafeInteger(hero)) return 'bad';
  // Its price follows from the tier before it, which the city has yet to store.
  if (isForging(account)) return 'busy';
  const armour = await play.look(account, { about: 'armour', hero: hero as number });
  // No armour found counts as tier -1 and ends as 'bad'; tier 0 is valid and can be raised.
  const tier = armour?.tier ?? -1;
  if (tier < 0) return 'bad';
  if (tier >= GLAD_MAX) return 'gladMax';
  const cost = gladCost(tier);
  // Asked again because another purchase may have run during the look; a second row for the
  // account would break the primary key. Honour is read only now for the same reason, and no await
  // follows before the charge.
  if (isForging(account)) return 'busy';
  if (lords.get(account).honor < cost) return 'honor';
  const order = play.together(() => {
    // The order's number is kept in the row, since settle needs it to ask for the answer, even
    // after a restart.
    const n = play.order(account, 1, '_glad', { hero: hero as number });
    add(account, cost, n);
    lords.honour(account, 'glad', -cost);
    return { account, cost, n };
  });
  settleSoon(desk, order);
  return '';
}

function purchase(desk: ShopDesk, id: number, wish: Args<'pvpShopBuy'>): DoneOr<'pvp'> | Promise<DoneOr<'pvp'>> {
  const { item, hero, color } = wish;
  if (item === 'ticket' || item === 'salve' || item === 'drum') return buy(desk, id, item);
  if (item === 'glad') return forge(desk, id, hero);
  return item === 'banner' ? fly(desk, id, color) : 'bad';
}

export function openHonourShop(pvp: PvpDesk): Operations<'pvpShopBuy'> {
  const { db, play, changed } = pvp;
  db.exec(SCHEMA);
  const { change, any, all } = statements(db);
  const desk: ShopDesk = {
    ...pvp,
    add: change('INSERT INTO armour_orders (account, cost, n) VALUES (?, ?, ?)'),
    end: change('DELETE FROM armour_orders WHERE account = ?'),
    isForging: any('SELECT 1 FROM armour_orders WHERE account = ?'),
  };
  // What was under way when the server stopped.
  for (const order of all<ArmourOrder>('SELECT * FROM armour_orders')()) settleSoon(desk, order);
  return {
    async pvpShopBuy(who, wish) {
      if (!who) return { err: 'auth' };
      if (!allowed(`pvp ${who.id}`, CALLS)) return { err: 'busy' };
      if (!play.present(who.id)) return { err: 'offline' };
      // He flies his banner wherever he lives.
      if (wish.item !== 'banner' && !inRealm(desk, who.id)) return { err: 'realm' };
      const err = await purchase(desk, who.id, wish);
      // Sent after refusals as well, so the client's view is renewed whatever came of the wish.
      changed(who.id);
      return err ? { err } : {};
    },
  };
}
