import { t } from '../core/i18n';
import { MINUTE_MS } from '../core/spans';
import { citiesOf } from '../core/state/city';
import type { City } from '../core/types/city';
import {
  dispatchCommand,
  type GivenArgs,
  type OrderOutcome,
  orderManner,
  type PlayerOrderName,
  packOrder,
} from '../game/orders/commands';
import { lastOrder } from '../game/orders/done';
import { carryOut, type ServerOrder } from '../game/orders/serverorders';
import { normalizeRoot } from '../game/saves/migrate';
import { besidesEarned } from '../game/step/awayparts';
import { tellTime } from '../game/step/clock';
import { viewEvents } from '../game/step/events';
import { renewAfter, renewTrial } from './alone';
import { applyChanges } from './changes';
import { setClock } from './clock';
import { forgetCity, type Handover, keptCity } from './handover';
import { keepOrder } from './orders';
import { SAVE_INTERVAL_MS, saveSoon, soon } from './save';
import { pageClock } from './serverclock';
import type { GameSession } from './session';
import { fastForward, isWorthTelling, readLogs, STALE_TICKS, TICK_MS } from './ticks';
import { pageHooks, players } from './unanswered';
import type { Command, OwnerSave, SessionSnapshot } from './wire';

/** How the page's city keeps up with the server's: cities that the server sends, the lord's orders, and the server's. */

/** So many orders of the city's lord a visitor's page keeps for the next snapshot, which may be older than some of them. */
const RECENT_CAP = 200;
const ANSWER_SAVE_MS = 500;

// Snapshots

/** He isn't told that less play than this is lost: so much lies between two saves, and the server may have it after all. */
const TOLD_MS = 2 * MINUTE_MS;
export const missedPlay = (ms = 0): number => (ms >= TOLD_MS ? ms : 0);

export function first(session: GameSession, snap: SessionSnapshot): void {
  if (snap.whole) session.alone = 0;
  session.root = snap.state;
  session.started = true;
  session.night = null;
  normalizeRoot(session.root);
  take(session, snap);
  fastForward(session);
  tellDone(session, snap, 0);
}

/** What the city has done without this page is told like all else that the server orders; up to `known` the page did it. */
function tellDone({ onSys }: GameSession, { done = [], off }: SessionSnapshot, known: number): void {
  // The gold that it has brought stands in the report of that time. If that is too short to be shown, the first order tells of it.
  let gold = off && !isWorthTelling(off) ? off.cities.map(besidesEarned) : [];
  for (const [order, answer] of done) {
    if (order.n <= known) continue;
    onSys(order, answer, true, gold);
    gold = [];
  }
}

/** The first moments of a new page have no time for a save. */
const CARRIED_SAVE_MS = 15_000;

/** The city of the page before; the frames catch up with the time in between. */
export function carryOn(session: GameSession, { res, lord: _, ...left }: Handover): void {
  // How long the way to the new page took is for the server to say.
  Object.assign(session, left, { res: new Map(res), offset: left.at - pageClock() });
  normalizeRoot(session.root);
  session.started = session.has = true;
  players.set(session.token, session);
  soon(session, CARRIED_SAVE_MS);
  renewTrial(session);
}

/** From here on the frames catch up with what is owed, a slice at a time. */
export function resync(session: GameSession, snap: SessionSnapshot): void {
  const { root, night } = session;
  const since = readLogs(root, night?.lines);
  const known = root.sync?.ev ?? 0;
  // He has been told of all until then, on whatever device he played.
  const heard = snap.state.desk?.heard ?? [];
  writeState(root, snap.state);
  // What this page has lived through alone and not yet told has never happened.
  viewEvents.length = 0;
  session.night = null;
  take(session, snap);
  session.onResync();
  if (session.watching) return;
  if (snap.off && isWorthTelling(snap.off)) session.onOffline(snap.off);
  tellDone(session, snap, known);
  session.onMissed(since().filter(({ realm, t: at }) => at > (heard[realm ? 1 : 0] ?? -1)));
}

function take(session: GameSession, snap: SessionSnapshot): void {
  setClock(session, snap.now);
  if (snap.off && isWorthTelling(snap.off)) session.offRep = snap.off;
  const stale = Math.floor((snap.now - snap.at) / TICK_MS) > STALE_TICKS;
  session.at = stale ? snap.now : snap.at;
  tellTime(session.root, session.at);
  session.era++;
  session.retry = 0;
  if (session.watching) replay(session, snap.k);
  else {
    session.res.clear();
    session.sentRes.clear();
    session.sentOrders.clear();
    session.awaited = session.asOf = 0;
    session.last = null;
    session.has = true;
    // If the device keeps the city no more, another tab has brought it, or told him what is lost.
    session.undone = session.noRoom || keptCity() ? missedPlay(session.alone) : 0;
    session.alone = 0;
    // The page before, which had the same name, may have ordered more than the device knows.
    session.k = Math.max(session.k, lastOrder(session.root, session.page));
    forgetCity();
    players.set(session.token, session);
    session.live = session.arriving = true;
    session.due = performance.now() + SAVE_INTERVAL_MS;
    renewTrial(session);
  }
  session.setStatus('ok');
}

export function takeSave(session: GameSession, save: OwnerSave): void {
  if (!session.watching) return;
  const state = save.state ?? (applyChanges(session.seen, save.changes) as City);
  // The next changes are to this one, and the city lives on.
  session.seen = structuredClone(state);
  if (!session.started) return;
  writeState(session.root, state);
  session.at = Math.max(save.at, session.serverNow() - STALE_TICKS * TICK_MS);
  tellTime(session.root, session.at);
  replay(session, save.k);
}

function overwrite(record: City, state: City): void {
  for (const key of Object.keys(record)) if (!Object.hasOwn(state, key)) delete record[key as keyof City];
  Object.assign(record, state);
}

/** Both cities stay the records that the views hold; only what is in them changes. */
function writeState(root: City, state: City): void {
  const { realm } = root;
  overwrite(root, state);
  if (realm && state.realm) {
    overwrite(realm, state.realm);
    root.realm = realm;
  }
  normalizeRoot(root);
}

// The lord's orders

/** Why a session that has ended takes no orders: nothing of them would be stored. */
function haltText(session: GameSession) {
  if (session.status === 'elsewhere') return t('net.kicked');
  if (session.status === 'update') return t('net.err.update');
  return t(session.status === 'auth' ? 'net.err.expired' : 'net.err.offline');
}

/** Whether this order may be given: it costs nothing, or the lord meant his press. If he didn't, he has been told so. */
export function isMeant(name: PlayerOrderName): boolean {
  const { costs, many } = orderManner(name);
  return !costs || pageHooks.mayPay(many);
}

export function exec<N extends PlayerOrderName>(
  session: GameSession,
  w: 0 | 1,
  c: N,
  ...args: GivenArgs<N>
): OrderOutcome<N> {
  if (session.watching) return t('world.watch.readonly');
  if (session.halted) return haltText(session);
  if (!isMeant(c)) return '';
  const a = packOrder(c, args[0]);
  const result = dispatchCommand(session.root, w, c, a, session.offRep) as OrderOutcome<N>;
  if (typeof result === 'string') return result;
  session.k++;
  keepOrder(session, { k: session.k, w, c, a });
  if (session.live) session.send({ t: 'cmd', k: session.k, c, w, a });
  saveSoon(session);
  renewAfter(session, c);
  return result;
}

export function relayed(session: GameSession, command: Command): void {
  session.recent.push(command);
  if (session.recent.length > RECENT_CAP) session.recent.shift();
  if (session.started && command.k > session.k) apply(session, command);
}

function apply(session: GameSession, { k, w, c, a }: Command): void {
  session.k = Math.max(session.k, k);
  try {
    dispatchCommand(session.root, w, c, a, session.offRep);
  } catch (error) {
    console.error(`The relayed command ${c} failed:`, error);
  }
}

/** The state contains all orders up to `k`; the later ones are carried out on top of it. */
function replay(session: GameSession, k: number): void {
  session.k = k;
  for (const command of session.recent) if (command.k > session.k) apply(session, command);
}

// The server’s orders

const treasuries = (root: City): number[] => citiesOf(root).map(({ treasury }) => treasury);

export function fulfil(session: GameSession, order: ServerOrder): void {
  if (!session.started) return;
  session.root.sync ??= { ev: 0, ep: 0 };
  const { sync } = session.root;
  const { n } = order;
  if (n <= sync.ev) {
    if (!session.watching && session.res.has(n)) session.send({ t: 'evr', n, r: session.res.get(n) });
    return;
  }
  const had = treasuries(session.root);
  const r = carryOut(session.root, order, session.offRep);
  const gold = treasuries(session.root).map((now, i) => now - (had[i] ?? 0));
  // Failed or not, it is never run twice.
  sync.ev = n;
  if (!session.watching) {
    session.res.set(n, r);
    session.send({ t: 'evr', n, r });
    soon(session, ANSWER_SAVE_MS);
  }
  session.onSys(order, r, session.arriving, gold);
}
