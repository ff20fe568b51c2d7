import { goOnTrying } from './alone';
import { partedBy, ping } from './clock';
import { flush, save } from './save';
import type { GameSession } from './session';
import { fastForward, WORD_MS, wasAway } from './ticks';

/**
 * The life of the line to the server. It ends when its socket closes, or when the page has listened to it in vain for too
 * long; either way the next one is sought until it answers. While nobody looks at the page it rests.
 */

/** So often the page looks whether it has heard anything. */
const BEAT_MS = 1000;
/** The first signs of life set the clock; later the server is asked for one at every such beat. */
const FAST_PINGS = 5;
const SLOW_BEATS = 4;

/** How long the page listens in vain before it does something about it. */
const SILENCE_MS = {
  /** The lord reads that the line is lost; it may still come back by itself. */
  told: 9000,
  /** Another line takes the place of one on which nobody has spoken yet … */
  mute: 15_000,
  /** … on which the city is still to come: a large one arrives in one piece, and slow lines take a minute for it … */
  greeted: 120_000,
  /** … and on which the city was played. */
  played: 20_000,
} as const;

/** A page that stays hidden for so long closes its connection; one on which nothing has run for so long has slept. */
const HIDE_SLEEP_MS = 30_000;
/** For so long frames may still come to a page that its lord has left. */
const LAST_FRAMES_MS = 10_000;
const RETRY_MS = 1000;
const RETRY_MAX_MS = 10_000;

// Silence

export function startBeat(session: GameSession): void {
  stopBeat(session);
  Object.assign(session, { heard: false, silence: 0 });
  session.beat = setInterval(() => wakes(session) || watchSilence(session), BEAT_MS);
}

export function stopBeat(session: GameSession): void {
  clearInterval(session.beat);
  session.pings.clear();
}

/** Whatever comes is a sign of life. */
export function hear(session: GameSession): void {
  session.heard = true;
  session.silence = 0;
  if (session.status === 'lost' && !session.gap) session.setStatus('ok');
}

function patience({ heard, live }: GameSession): number {
  if (!heard) return SILENCE_MS.mute;
  return live ? SILENCE_MS.played : SILENCE_MS.greeted;
}

function watchSilence(session: GameSession): void {
  // A page out of sight that stays awake for longer has a city to bring, and must know whether anybody is there.
  if (session.halted || (session.hiddenAt && performance.now() - session.hiddenAt < HIDE_SLEEP_MS)) return;
  // Beats that a stopped or busy page has missed don't count: it has heard nothing because it didn't listen.
  session.silence += BEAT_MS;
  // The server may be there, and wait for the city from his other device: until it comes he plays on with an old one.
  const unsure = session.gap && performance.now() - session.wokenAt > WORD_MS;
  if (session.silence > SILENCE_MS.told || unsure) session.setStatus('lost');
  session.beats++;
  if (session.silence > patience(session)) session.giveUp();
  else if (session.pinged < FAST_PINGS || session.beats % SLOW_BEATS === 0) ping(session);
}

// Lost connections

/** `wait`: before the next one is tried; it grows as long as nobody answers. */
export function dropped(session: GameSession, wait = Math.min(RETRY_MAX_MS, RETRY_MS * 2 ** session.retry)): void {
  // The page may end before its next save is due.
  if (!session.gap) save(session, true);
  session.gap = true;
  if (session.asleep || wakes(session)) return;
  session.setStatus('lost');
  session.retry++;
  setTimeout(() => {
    if (!session.asleep && !session.halted && !session.ws && !wakes(session)) session.open();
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
  session.send({ t: 'hidden', is: true });
  session.bgTimer = setTimeout(() => sleep(session), delay);
}

export function show(session: GameSession): void {
  session.hiddenAt = 0;
  clearTimeout(session.bgTimer);
  // A phone may have stopped the page before it could close its connection, which is dead by now.
  if (session.asleep || partedBy(session)) comeBack(session);
  else if (!wakes(session)) {
    session.silence = 0;
    session.shownAt = performance.now();
    // He may have been at another device, however short it was. A line that holds will say so.
    session.asOf ||= session.at;
    session.send({ t: 'hidden', is: false });
  }
  goOnTrying(session);
}

/**
 * How a device that has slept is noticed: for half a minute nothing has run here before its lord's eyes. Whatever comes first afterwards
 * asks this: his return to the page, a frame, a beat, the end of a connection, or the next attempt. `by`: for so long the page's own
 * clock has stood still, as some do while the device sleeps.
 */
function wakes(session: GameSession, by = 0): boolean {
  if (session.hiddenAt) return false;
  const now = performance.now();
  const slept = Math.max(by, now - session.ranAt) > HIDE_SLEEP_MS;
  session.ranAt = now;
  if (slept) comeBack(session);
  return slept;
}

/**
 * Each frame also looks whether the device's clock has gone on without the page's. Beats don't: somebody may only have set it forward,
 * and then the new connection is for nothing.
 */
export function watchClocks(session: GameSession): void {
  // Some phones don't tell a page that its lord is back, or say that he has left one that he still sees.
  const left = session.hiddenAt && performance.now() - session.hiddenAt > LAST_FRAMES_MS;
  if (left && typeof document !== 'undefined' && !document.hidden) show(session);
  const by = session.hiddenAt ? 0 : partedBy(session);
  if (!wakes(session, by) && by) ping(session);
}

/** Asks the server by a new connection how its city stands, and waits for the answer. */
export function comeBack(session: GameSession): void {
  session.asleep = false;
  // What the next connection says is meant.
  session.shownAt = Number.NEGATIVE_INFINITY;
  // Without a line no server says that another tab has played since.
  if (session.halted || session.endsLeft()) return;
  session.asOf ||= session.at;
  // The answer says how long the device has slept: the next frame needn't ask again.
  partedBy(session);
  session.wokenAt = session.ranAt = performance.now();
  session.wokenK = session.k;
  // He has read that there is no line, but not how old this city is by now.
  if (session.isLost) session.onStatus(session.status);
  session.gap = true;
  session.live = false;
  session.retry = 0;
  session.ws?.close();
  session.open();
}

async function sleep(session: GameSession): Promise<void> {
  const { hiddenAt } = session;
  if (!hiddenAt || session.halted || session.asleep) return;
  // If the system had stopped the page until now, the time away is counted up when its lord returns; else he would be told of it twice.
  if (session.live && !session.watching && !wasAway(session)) {
    fastForward(session, session.held);
    await flush(session, HIDE_SLEEP_MS);
    if (session.hiddenAt !== hiddenAt || session.halted || session.asleep) return;
  }
  // What the server hasn't got its lord would miss on his other devices.
  if (!session.watching && (!session.live || session.awaited)) {
    session.bgTimer = setTimeout(() => sleep(session), HIDE_SLEEP_MS);
    return;
  }
  session.asleep = true;
  session.live = false;
  session.ws?.close(1000, 'bg');
}
