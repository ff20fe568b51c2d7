import { setCubeClock } from './cubeclock';
import { pageClock, setServerClock } from './serverclock';
import type { GameSession } from './session';

/** The server's time as the client knows it. */

/** Clocks that are further apart than this haven't drifted: the device has slept, or one of them was set. */
const JUMP_MS = 2000;

export function setClock(session: GameSession, serverMs: number): void {
  session.offset = serverMs - pageClock();
  session.samples = 0;
  session.bestRtt = Number.POSITIVE_INFINITY;
  session.pinged = 0;
  ping(session);
}

/** Takes over at once what can't be drift. `doubt`: by how much the server's time may be wrong after its way. */
export function correctClock(session: GameSession, serverMs: number, doubt = 0): boolean {
  const off = serverMs - session.serverNow();
  if (Math.abs(off) <= JUMP_MS + doubt) return false;
  session.offset += off;
  return true;
}

/** How far the device's clock has moved away from the page's; 0 for a trifle. The device has slept, or somebody has set its clock. */
export function partedBy(session: GameSession): number {
  const by = Date.now() - pageClock() - session.apart;
  if (Math.abs(by) <= JUMP_MS) return 0;
  session.apart += by;
  return by;
}

export function ping(session: GameSession): void {
  if (!session.online) return;
  session.pingId++;
  session.pinged++;
  session.pings.set(session.pingId, performance.now());
  session.send({ t: 'ping', id: session.pingId });
}

export function pong(session: GameSession, answer: { id: number; now: number; ko: number }): void {
  const sent = session.pings.get(answer.id);
  if (sent === undefined) return;
  session.pings.delete(answer.id);
  // The line holds: nobody has played elsewhere since he came back. An older word may only have waited for the page to wake.
  if (!session.gap && sent > session.shownAt) session.asOf = 0;
  const rtt = performance.now() - sent;
  session.bestRtt = Math.min(session.bestRtt, rtt);
  // A slow answer says less about the time, and one that had to wait behind a save nothing.
  const trust = rtt > 2 * session.bestRtt + 50 ? 0.5 : 1;
  const weight = session.samples > 0 && rtt > JUMP_MS ? 0 : trust * Math.max(0.3, 1 / (session.samples + 1));
  const now = answer.now + rtt / 2;
  if (!correctClock(session, now, rtt / 2)) session.offset += (now - session.serverNow()) * weight;
  session.samples++;
  setServerClock(session.offset);
  setCubeClock(answer.ko);
}
