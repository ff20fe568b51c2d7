import { MINUTE_MS } from '../core/spans';
import { buildingLevel, citiesOf, hallLevel } from '../core/state/city';
import type { City } from '../core/types/city';
import { raceSlot } from '../game/online/race';
import { can } from '../settings/browser';
import { SideThread } from '../settings/sidethread';
import { forgetCity, keepCity } from './handover';
import { forgetOrders } from './orders';
import { type Parcel, packed, wholeSave } from './pack';
import type { GameSession } from './session';
import { onItsWay, waitWhile } from './waiting';

/**
 * The city goes to the server now and then: at first whole, later only what has changed since the save that was stored last on
 * the same connection. The city's answers to the server's orders go along until they are known to be stored. What its numbers are
 * for: `docs/pageandserver.md`.
 */

/** Others see within a minute what has come of a city, and the server lives through no more than that. */
export const SAVE_INTERVAL_MS = 50_000;
export const SAVE_GAP_MS = 1000;
/**
 * What a lord does is stored so soon `after`. If `most` saves have gone within the last `span`, it waits until that is over: the
 * server has his orders already.
 */
const HASTE = { after: 3000, most: 3, span: 100_000 } as const;
/** So long before a race ends the city goes once more: its points count for the time in which they were made. */
const RACE_END_MS = 500;
const FLUSH_MS = 3000;
/** A server at its limit takes its time with a save that has arrived: until then no further one is sent. */
const ANSWER_MS = 10_000;

const packer = new SideThread<Parcel, ArrayBuffer | null>(
  () => new Worker(new URL('./pack.worker.ts', import.meta.url), { type: 'module' }),
);

/** Answers to the server’s orders by their number, oldest first. */
export type Results = Map<number, unknown>;

export function soon(session: GameSession, ms: number): void {
  session.due = Math.min(session.due, performance.now() + ms);
}

function untilRaceEnds(session: GameSession): number {
  const now = session.serverNow();
  return raceSlot(now).end - RACE_END_MS - now;
}

/** The lord has done something that others may see. In a race's last minute he wants to know how he stands. */
export function saveSoon(session: GameSession): void {
  const [oldest = 0] = session.ups;
  const raceLeft = untilRaceEnds(session);
  const waits = session.ups.length >= HASTE.most && raceLeft > MINUTE_MS;
  const wait = waits ? oldest + HASTE.span - performance.now() : 0;
  soon(session, Math.max(0, Math.min(raceLeft, Math.max(HASTE.after, wait))));
}

/** What a lord may do among others hangs on his castles, his court and his lookout: they hear at once when one has grown. */
export function saveRise(session: GameSession): void {
  const { root, levels } = session;
  const { realm } = root;
  const far = realm ? hallLevel(realm) + (realm.kk?.lv ?? 0) + buildingLevel(realm, 'lookout') : 0;
  session.levels = hallLevel(root) + far;
  if (session.levels > levels) soon(session, 0);
}

/** Fields of a monster that change with every step that it strolls. */
const STROLL = ['x', 'z', 'tx', 'tz', 'hx', 'hz', 'face', 'timer'] as const;

/**
 * Rounds where the monsters are: seven hundred of them to the last digit would be half of a save. The page goes on with the rounded
 * numbers, too, so that its city stays the same as the saved one.
 */
function shorten(root: City): void {
  // JSON knows no -0.
  for (const monster of citiesOf(root).flatMap(({ monsters }) => monsters))
    for (const field of STROLL) monster[field] = Math.round(1000 * monster[field]) / 1000 || 0;
}

function tooEarly(session: GameSession): boolean {
  const { saving, ups, awaited } = session;
  const since = performance.now() - (ups.at(-1) ?? Number.NEGATIVE_INFINITY);
  return saving || since < SAVE_GAP_MS || (awaited > 0 && since < ANSWER_MS) || onItsWay(session);
}

/** Without a line: the device keeps the city, now and then. A page out of sight, or one that closes, does so at once: it may be the last time. */
function keepHere(session: GameSession, force: boolean): void {
  const { ups, hiddenAt, asleep, halted, has } = session;
  const now = performance.now();
  const early = now < (ups.at(-1) ?? 0) + SAVE_INTERVAL_MS;
  if (!has || halted || asleep || (early && !force && !hiddenAt)) return;
  session.ups = [...ups, now].slice(-HASTE.most);
  shorten(session.root);
  session.noRoom = !keepCity(session);
  session.unkept ||= session.noRoom || session.gap;
  if (session.unkept && session.isLost) session.setStatus('unkept');
}

/** Sends the city if it may be sent now; answers the save's number, or 0. Without a line the device keeps it. */
export function save(session: GameSession, force = false): number {
  if (session.watching) return 0;
  if (!session.live || !session.online) {
    keepHere(session, force);
    return 0;
  }
  if (!force && tooEarly(session)) {
    soon(session, SAVE_GAP_MS);
    return 0;
  }
  // This save may never arrive: the device keeps the city, too.
  if (force && session.isLost) keepCity(session);
  const { root, k, at, res } = session;
  const no = ++session.saveNo;
  session.sentRes.set(no, [...res.keys()]);
  session.sentOrders.set(no, k);
  session.awaited = no;
  root.lastSave = at;
  shorten(root);
  const head = JSON.stringify({ t: 'save', no, k, at, res: [...res] }).slice(0, -1);
  const state = JSON.stringify(root);
  const { last } = session;
  session.last = { no, state, known: false };
  const now = performance.now();
  session.ups = [...session.ups, now].slice(-HASTE.most);
  const raceLeft = untilRaceEnds(session);
  session.due = now + (raceLeft > SAVE_GAP_MS ? Math.min(raceLeft, SAVE_INTERVAL_MS) : SAVE_INTERVAL_MS);
  if (force || !can.packSaves()) session.ws?.send(wholeSave({ head, state }));
  else void sendPacked(session, { head, state, known: last?.known ? last : null });
  return no;
}

async function sendPacked(session: GameSession, parcel: Parcel): Promise<void> {
  const { ws, era, saveNo } = session;
  session.saving = true;
  try {
    const save = (await packer.ask(parcel)) ?? (await packed(parcel));
    // A snapshot that came meanwhile has replaced this state, and with it this save; a later save holds all of it.
    const newest = era === session.era && saveNo === session.saveNo;
    if (ws?.readyState === WebSocket.OPEN && newest) ws.send(save);
  } catch (error) {
    console.error('A save could not be packed:', error);
  } finally {
    session.saving = false;
  }
}

/** The server has stored a save: the results that it carried are in good hands. */
export function acknowledge(session: GameSession, no: number, known = false): void {
  session.saved = Math.max(session.saved, no);
  if (no >= session.awaited) session.awaited = 0;
  if (session.last?.no === no) session.last.known = known;
  session.alone = 0;
  forgetCity();
  forgetOrders(session, session.sentOrders.get(no) ?? 0);
  for (const sent of session.sentOrders.keys()) if (sent <= no) session.sentOrders.delete(sent);
  for (const [sent, numbers] of session.sentRes) {
    if (sent > no) break;
    if (sent === no) for (const n of numbers) session.res.delete(n);
    session.sentRes.delete(sent);
  }
}

export async function flush(session: GameSession, limit = FLUSH_MS): Promise<void> {
  const until = performance.now() + limit;
  await waitWhile(session, until, () => tooEarly(session));
  const no = save(session);
  if (no) await waitWhile(session, until, () => session.saved < no);
}
