import { DAY_MS, WEEK_MS } from '../../core/spans';
import { post } from '../../net/post';
import { pageClock } from '../../net/serverclock';
import { onGfxEvent } from '../../settings/gfx';
import { readFlag, readSetting, writeFlag, writeSetting } from '../../settings/store';
import { device, forgetDevice, loadInstall, newDeviceId } from '../start/device';

/**
 * What players use and where they get stuck, under a device's random id and never under a name. The player can switch
 * it off; the server is then asked to forget the device.
 */

type Fields = Readonly<Record<string, unknown>>;

interface UsageEvent {
  readonly id: number;
  readonly n: string;
  readonly s: string;
  readonly t: number;
  readonly p: Fields;
}

interface ForgetRequest {
  readonly id: string;
  /** Tries so far. */
  n: number;
  readonly at: number;
}

const SWITCH = 'vd_tele';
const QUEUE = 'vd_tq';
const SESSION = 'vd_ts';
const FORGET = 'vd_tforget';

const SAVED_MAX = 200;
const EVENT_AGE_MS = WEEK_MS;
const AHEAD_MS = 60_000;
const SESSION_GAP_MS = 30 * 60_000;
const SESSION_TICK_MS = 10_000;
const SEND_TICK_MS = 60_000;
const FIRST_SEND_MS = 15_000;
const BATCH = 50;
const FORGET_TRIES = 20;
const FORGET_AGE_MS = 30 * DAY_MS;

const run = {
  installed: false,
  started: false,
  hiddenAt: 0,
  shownAt: 0,
  lastId: 0,
  sending: false,
  /** The player has touched something since the last tick. */
  active: false,
};
let queue: UsageEvent[] = [];
/** Seconds in sight and seconds of play, carried over a reload. */
let session = { s: '', t: 0, f: 0, a: 0 };

export const usageOn = (): boolean => readFlag(SWITCH, true);
export const usageRuns = (): boolean => run.started;

export function track(name: string, fields: Fields = {}): void {
  if (!usageOn() || (run.installed && !run.started)) return;
  queue.push({ id: ++run.lastId, n: name, s: session.s, t: Date.now(), p: fields });
  if (queue.length > SAVED_MAX) queue.shift();
}

// Events kept for the next visit

function storeQueue(): void {
  const unsent = queue.slice(-SAVED_MAX).map(({ n, s, t, p }) => [n, s, t, p]);
  writeSetting(QUEUE, unsent.length ? JSON.stringify(unsent) : '');
}

function soundEvent(entry: unknown): UsageEvent[] {
  if (!Array.isArray(entry)) return [];
  const [n, s, t, p = {}] = entry as unknown[];
  if (typeof n !== 'string' || typeof s !== 'string' || typeof t !== 'number' || typeof p !== 'object') return [];
  const age = Date.now() - t;
  return age > EVENT_AGE_MS || age < -AHEAD_MS ? [] : [{ id: ++run.lastId, n, s, t, p: (p ?? {}) as Fields }];
}

function restoreQueue(): void {
  try {
    const saved = JSON.parse(readSetting(QUEUE) || '[]') as unknown[];
    queue = [...saved.slice(-SAVED_MAX).flatMap(soundEvent), ...queue];
  } catch {
    // Broken data is no loss.
  }
  writeSetting(QUEUE, '');
}

async function sendQueue(): Promise<void> {
  if (!run.started || run.sending || !queue.length) return;
  run.sending = true;
  const batch = queue.slice(0, BATCH);
  const last = batch.at(-1)?.id ?? 0;
  const list = batch.map(({ n, s, t, p }) => [n, s, t, p]);
  if (await post('usageEvents', { tid: device.id, list })) queue = queue.filter(({ id }) => id > last);
  run.sending = false;
}

// A visit

function storeSession(): void {
  try {
    sessionStorage.setItem(SESSION, JSON.stringify(session));
  } catch {
    // A reload then begins a new one.
  }
}

function resumeSession(): boolean {
  try {
    const { s, t, f, a } = JSON.parse(sessionStorage.getItem(SESSION) ?? '{}') as Record<string, unknown>;
    if (typeof s !== 'string' || typeof t !== 'number' || Date.now() - t > SESSION_GAP_MS) return false;
    const count = (value: unknown): number => Math.max(0, Number(value) || 0);
    session = { s, t: Date.now(), f: count(f), a: count(a) };
    return true;
  } catch {
    return false;
  }
}

function beginSession(first: boolean): void {
  session = { s: newDeviceId(), t: Date.now(), f: 0, a: 0 };
  track('session', { first });
}

function sessionTick(): void {
  if (!run.started || run.hiddenAt) return;
  session.t = Date.now();
  session.f += SESSION_TICK_MS / 1000;
  if (run.active) session.a += SESSION_TICK_MS / 1000;
  run.active = false;
  storeSession();
}

function hide(): void {
  if (!run.started || run.hiddenAt) return;
  const now = Date.now();
  track('hide', { sec: Math.round((pageClock() - run.shownAt) / 1000), f: session.f, a: session.a });
  run.hiddenAt = now;
  run.shownAt = 0;
  session.t = now;
  storeSession();
  storeQueue();
  void sendQueue().then(() => run.hiddenAt && storeQueue());
}

function show(): void {
  if (!run.started || !run.hiddenAt) return;
  const now = Date.now();
  if (now - run.hiddenAt > SESSION_GAP_MS) beginSession(false);
  run.hiddenAt = 0;
  run.shownAt = pageClock();
}

function startTelemetry(): void {
  run.started = true;
  restoreQueue();
  if (document.hidden) run.hiddenAt = Date.now();
  else run.shownAt = pageClock();
  if (device.fresh || !resumeSession()) beginSession(device.fresh);
  storeSession();
  setTimeout(sendQueue, FIRST_SEND_MS);
}

// Forgetting

function forgetList(): ForgetRequest[] {
  try {
    const list = JSON.parse(readSetting(FORGET) || '[]') as ForgetRequest[];
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

const storeForgetList = (list: readonly ForgetRequest[]): void => writeSetting(FORGET, JSON.stringify(list));

function sendForgetRequests(): void {
  const due = forgetList().filter(({ n, at }) => n < FORGET_TRIES && Date.now() - at < FORGET_AGE_MS);
  if (due.length && navigator.onLine !== false) {
    for (const request of due) {
      request.n++;
      void post('forgetDevice', { tid: request.id, forget: true }).then((done) => {
        if (done) storeForgetList(forgetList().filter(({ id }) => id !== request.id));
      });
    }
  }
  storeForgetList(due);
}

/** The player's word on usage data. */
export function setUsage(on: boolean): void {
  if (on === usageOn()) return;
  writeFlag(SWITCH, on);
  if (on) {
    if (!run.started && loadInstall()) startTelemetry();
    return;
  }
  run.started = false;
  queue = [];
  writeSetting(QUEUE, '');
  if (device.id) storeForgetList([...forgetList(), { id: device.id, n: 0, at: Date.now() }]);
  forgetDevice();
  sendForgetRequests();
}

export function installTelemetryHooks(): void {
  if (run.installed) return;
  run.installed = true;
  document.addEventListener('visibilitychange', () => (document.hidden ? hide() : show()));
  addEventListener('pagehide', hide);
  addEventListener('pageshow', ({ persisted }) => persisted && show());
  // The phone's app shell tells these two.
  document.addEventListener('pause', hide);
  document.addEventListener('resume', show);
  addEventListener('online', sendForgetRequests);
  setTimeout(sendForgetRequests, 5000);
  // One clock for the whole visit, however often the player changes his mind.
  setInterval(sessionTick, SESSION_TICK_MS);
  setInterval(sendQueue, SEND_TICK_MS);
  if (usageOn() && loadInstall()) startTelemetry();
  onGfxEvent(({ k, ...fields }) => track(k, fields));
  const touched = (): void => {
    run.active = true;
  };
  for (const kind of ['pointerdown', 'keydown', 'touchstart']) {
    addEventListener(kind, touched, { passive: true, capture: true });
  }
}
