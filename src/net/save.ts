import { can } from '../settings/browser';
import { SideThread } from '../settings/sidethread';
import { forgetOrders } from './orders';
import { packed } from './pack';
import type { GameSession } from './session';
import { onItsWay, waitWhile } from './waiting';

/** The city goes to the server whole; what the server's events gave goes along until it is known to be stored. */

export const SAVE_INTERVAL_MS = 30_000;
export const SAVE_GAP_MS = 1000;
const FLUSH_MS = 3000;
/** A server at its limit takes its time with a save that has arrived: until then no further one is sent. */
const ANSWER_MS = 10_000;

const packer = new SideThread<string, ArrayBuffer | null>(
  () => new Worker(new URL('./pack.worker.ts', import.meta.url), { type: 'module' }),
);

/** Answers to server events by their number, oldest first. */
export type Results = Map<number, unknown>;

export function soon(session: GameSession, ms: number): void {
  session.due = Math.min(session.due, performance.now() + ms);
}

function tooEarly(session: GameSession): boolean {
  const { saving, lastUp, awaited } = session;
  const since = performance.now() - lastUp;
  return saving || since < SAVE_GAP_MS || (awaited > 0 && since < ANSWER_MS) || onItsWay(session);
}

/** Sends the city if it may be sent now; answers the save's number, or 0. */
export function save(session: GameSession, force = false): number {
  if (session.watching || !session.live || !session.online) return 0;
  if (!force && tooEarly(session)) {
    soon(session, SAVE_GAP_MS);
    return 0;
  }
  const { root, k, at, res } = session;
  const no = ++session.saveNo;
  session.sentRes.set(no, [...res.keys()]);
  session.sentOrders.set(no, k);
  session.awaited = no;
  root.lastSave = at;
  const text = JSON.stringify({ t: 'save', no, k, at, res: [...res], state: root });
  session.lastUp = performance.now();
  session.due = session.lastUp + SAVE_INTERVAL_MS;
  if (force || !can.packSaves()) session.ws?.send(text);
  else sendPacked(session, text);
  return no;
}

async function sendPacked(session: GameSession, text: string): Promise<void> {
  const { ws, era, saveNo } = session;
  session.saving = true;
  try {
    const save = (await packer.ask(text)) ?? (await packed(text));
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
export function acknowledge(session: GameSession, no: number): void {
  session.saved = Math.max(session.saved, no);
  if (no >= session.awaited) session.awaited = 0;
  forgetOrders(session, session.sentOrders.get(no) ?? 0);
  for (const sent of session.sentOrders.keys()) if (sent <= no) session.sentOrders.delete(sent);
  for (const [sent, events] of session.sentRes) {
    if (sent > no) break;
    if (sent === no) for (const n of events) session.res.delete(n);
    session.sentRes.delete(sent);
  }
}

export async function flush(session: GameSession, limit = FLUSH_MS): Promise<void> {
  const until = performance.now() + limit;
  await waitWhile(session, until, () => tooEarly(session));
  const no = save(session);
  if (no) await waitWhile(session, until, () => session.saved < no);
}
