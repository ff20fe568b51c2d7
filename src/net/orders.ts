import { isPlayerOrder, nameArgs, orderManner, type PlayerOrderName } from '../game/orders/commands';
import { hasForgotten, isGlance, lastOfOthers, lastOrder, noteOrder, takeLost } from '../game/orders/done';
import { credentials, ordersPlace } from './credentials';
import type { GameSession } from './session';
import type { Command } from './wire';

/**
 * What the lord has ordered and no stored save contains yet. When the server's city takes the place of his, it is carried
 * out there once more; the device keeps it, so that closing the page loses nothing either. The whole way: `docs/pageandserver.md`.
 */

/** On a slow line the server's city takes so long to come. */
const FRESH_MS = 30_000;

interface Kept {
  /** The page that has numbered them. */
  readonly page: string;
  readonly orders: readonly Command[];
  /** What other pages had ordered last when they were given. What an older page has kept doesn't say, and may be months old. */
  readonly others?: string;
}

const KEPT_MAX = 500;

const own = (session: GameSession): boolean => !session.watching && credentials.name !== '';

function write(session: GameSession): void {
  if (!own(session)) return;
  const { page, orders, others } = session;
  try {
    if (orders.length)
      localStorage.setItem(ordersPlace(credentials.name), JSON.stringify({ page, orders, others } satisfies Kept));
    else localStorage.removeItem(ordersPlace(credentials.name));
  } catch {
    // Without storage they live as long as the page.
  }
}

function read(session: GameSession): Kept {
  const none: Kept = { page: '', orders: [] };
  if (!own(session)) return none;
  try {
    const kept = JSON.parse(localStorage.getItem(ordersPlace(credentials.name)) ?? 'null') as Kept | null;
    return kept && Array.isArray(kept.orders) ? kept : none;
  } catch {
    return none;
  }
}

/** Takes note of an order that has just been carried out. */
export function keepOrder(session: GameSession, order: Command): void {
  noteOrder(session.root, session.page, order);
  session.others = lastOfOthers(session.root, session.page);
  session.orders = [...session.orders, order].slice(-KEPT_MAX);
  write(session);
}

/** Gives an order once more; a text says why it can't be done. One that fails must not take the others with it. */
function give(session: GameSession, { w, c, a }: Command): unknown {
  try {
    return isPlayerOrder(c) && session.exec(w === 1 ? 1 : 0, c, ...nameArgs(c, a));
  } catch (error) {
    return console.error(`The order ${c} failed:`, error);
  }
}

/** Carries out what was ordered after the device had kept this city. */
export function addOrders(session: GameSession): void {
  const { page, orders } = read(session);
  if (page !== session.page) return;
  for (const order of orders.filter(({ k }) => k > session.k)) {
    session.k = order.k - 1;
    const result = give(session, order);
    if (typeof result === 'string') session.refused = [...session.refused, result];
  }
}

/** A stored save contains all orders up to `k`. */
export function forgetOrders(session: GameSession, k: number): void {
  if (!session.orders.some((order) => order.k <= k)) return;
  session.orders = session.orders.filter((order) => order.k > k);
  write(session);
}

/** Given twice, they undo themselves. */
const TURNS: readonly string[] = ['gates', 'pick', 'warpHold'] satisfies PlayerOrderName[];

/**
 * He pressed it right after he came back to this page, while the server's city was still on its way: it is done there, though he has
 * played elsewhere since. But not what costs: its price may be another there. Nor what undoes itself: he may have
 * ordered it elsewhere already.
 */
const isFresh = ({ wokenAt, wokenK }: GameSession, { k, c }: Command): boolean =>
  k > wokenK &&
  isPlayerOrder(c) &&
  !orderManner(c).costs &&
  !TURNS.includes(c) &&
  performance.now() - wokenAt < FRESH_MS;

/**
 * Gives the orders again that the server's city doesn't know, however long ago they were given; those that it refuses, or has
 * refused since, are told to the lord. What he has done on another device since was done without them, and stands: they are
 * dropped then, and he is told how many.
 */
export function repeatOrders(session: GameSession): void {
  const { page, orders, others } = session.orders.length ? session : read(session);
  const known = lastOrder(session.root, page);
  const overtaken = others !== lastOfOthers(session.root, page);
  const forgotten = overtaken && hasForgotten(session.root, page, others);
  session.orders = [];
  session.dropped = 0;
  const refused = [...takeLost(session.root)];
  for (const order of forgotten ? [] : orders) {
    if (order.k <= known || !isPlayerOrder(order.c)) continue;
    const missed = !isGlance(order.c);
    if (overtaken && !(page === session.page && isFresh(session, order))) session.dropped += Number(missed);
    else {
      const result = give(session, order);
      if (missed && typeof result === 'string') refused.push(result);
    }
  }
  write(session);
  session.refused = [...new Set(refused)];
  if (refused.length || session.undone || session.dropped) session.onLoss(session.refused);
}
