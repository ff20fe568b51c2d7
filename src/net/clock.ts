import { setCubeClock } from './cubeclock';
import { flush, save } from './save';
import { pageClock, setServerClock } from './serverclock';
import type { GameSession } from './session';
import { fastForward, leap } from './ticks';

/** The server's time as the client knows it, and what happens when the connection or the player goes away. */

const FAST_PINGS = 5;
const FAST_PING_MS = 1000;
const SLOW_PING_MS = 20_000;
/** Where nobody has answered for so long, the server has given the connection up, too. */
const SILENT_MS = 60_000;
/** Clocks that are further apart than this haven't drifted: the device has slept, or one of them was set. */
const JUMP_MS = 2000;
/** A page that stays hidden for so long closes its connection. */
const HIDE_SLEEP_MS = 30_000;
const RETRY_MS = 1000;
const RETRY_MAX_MS = 10_000;

// Server time

export function setClock(session: GameSession, serverMs: number): void {
  session.offset = serverMs - pageClock();
  session.samples = 0;
  session.bestRtt = Number.POSITIVE_INFINITY;
  session.pinged = 0;
  ping(session);
  pingSoon(session);
}

/** Takes over at once what can't be drift. `doubt`: by how much the server's time may be wrong after its way. */
export function correctClock(session: GameSession, serverMs: number, doubt = 0): boolean {
  const off = serverMs - session.serverNow();
  if (Math.abs(off) <= JUMP_MS + doubt) return false;
  session.offset += off;
  return true;
}

/** By how much the device's clock has left the page's behind since the last look. Which of them is right it doesn't say. */
function partedBy(session: GameSession): number {
  const by = Date.now() - pageClock() - session.apart;
  if (Math.abs(by) <= JUMP_MS) return 0;
  session.apart += by;
  return by;
}

/** A device that has slept asks at once how long; after a longer sleep nobody listens at the other end of its connection. */
export function watchClocks(session: GameSession): void {
  const by = partedBy(session);
  if (by > HIDE_SLEEP_MS) comeBack(session);
  else if (by) ping(session);
}

export function ping(session: GameSession): void {
  if (!session.online) return;
  const [asked = Number.POSITIVE_INFINITY] = session.pings.values();
  if (performance.now() - asked > SILENT_MS) {
    comeBack(session);
    return;
  }
  session.pingId++;
  session.pinged++;
  session.pings.set(session.pingId, performance.now());
  session.send({ t: 'ping', id: session.pingId });
}

export function pingSoon(session: GameSession): void {
  clearTimeout(session.pingTimer);
  session.pingTimer = setTimeout(
    () => {
      ping(session);
      pingSoon(session);
    },
    session.pinged < FAST_PINGS ? FAST_PING_MS : SLOW_PING_MS,
  );
}

export function stopPing(session: GameSession): void {
  clearTimeout(session.pingTimer);
  session.pings.clear();
}

export function pong(session: GameSession, answer: { id: number; now: number; ko: number }): void {
  const sent = session.pings.get(answer.id);
  if (sent === undefined) return;
  session.pings.delete(answer.id);
  const rtt = performance.now() - sent;
  session.bestRtt = Math.min(session.bestRtt, rtt);
  // A slow answer says less about the time.
  const trust = rtt > 2 * session.bestRtt + 50 ? 0.5 : 1;
  const weight = trust * Math.max(0.3, 1 / (session.samples + 1));
  const now = answer.now + rtt / 2;
  if (!correctClock(session, now, rtt / 2)) session.offset += (now - session.serverNow()) * weight;
  session.samples++;
  setServerClock(session.offset);
  setCubeClock(answer.ko);
}

// Lost connections

export function dropped(session: GameSession): void {
  session.gap = true;
  if (session.asleep) return;
  session.setStatus('lost');
  const wait = Math.min(RETRY_MAX_MS, RETRY_MS * 2 ** session.retry);
  session.retry++;
  setTimeout(() => {
    if (!session.asleep && !session.halted && !session.ws) session.open();
  }, wait);
}

// A page out of sight

export function listen(session: GameSession): void {
  if (typeof document === 'undefined') return;
  const off = new AbortController();
  const { signal } = off;
  const hidden = (): boolean => document.visibilityState === 'hidden';
  document.addEventListener('visibilitychange', () => (hidden() ? hide(session) : show(session)), { signal });
  // The phone's app shell tells these two.
  document.addEventListener('pause', () => hide(session), { signal });
  document.addEventListener('resume', () => hidden() || show(session), { signal });
  if (!session.watching) addEventListener('pagehide', () => save(session, true), { signal });
  session.unlisten = () => off.abort();
  if (hidden()) hide(session);
}

export function hide(session: GameSession, delay = HIDE_SLEEP_MS): void {
  if (session.hiddenAt || session.closed) return;
  session.hiddenAt = performance.now();
  save(session);
  session.bgTimer = setTimeout(() => sleep(session), delay);
}

export function show(session: GameSession): void {
  const { hiddenAt } = session;
  session.hiddenAt = 0;
  clearTimeout(session.bgTimer);
  // A phone may have stopped the page before it could close its connection, which is dead by now.
  const stopped = hiddenAt > 0 && (performance.now() - hiddenAt > HIDE_SLEEP_MS || partedBy(session) !== 0);
  if (session.asleep || stopped) comeBack(session);
}

/** Asks the server by a new connection how its city stands, and waits for the answer. */
function comeBack(session: GameSession): void {
  session.asleep = false;
  if (session.halted) return;
  // The answer says how long the device has slept: the next frame needn't ask again.
  partedBy(session);
  session.wokenAt = performance.now();
  session.gap = true;
  session.live = false;
  session.retry = 0;
  session.pings.clear();
  session.ws?.close();
  session.open();
}

async function sleep(session: GameSession): Promise<void> {
  const { hiddenAt } = session;
  if (!hiddenAt || session.halted || session.asleep) return;
  if (!session.watching) {
    if (!leap(session)) fastForward(session, session.held);
    await flush(session);
    if (session.hiddenAt !== hiddenAt || session.halted) return;
  }
  session.asleep = true;
  session.live = false;
  session.ws?.close(1000, 'bg');
}
