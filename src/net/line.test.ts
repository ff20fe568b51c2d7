import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS } from '../core/spans';
import { newCity } from '../core/state/newcity';
import { memoryStorage } from '../settings/memorystorage';
import { credentials } from './credentials';
import { hide, show } from './line';
import { GameSession } from './session';
import { resync } from './sync';
import type { SessionSnapshot } from './wire';

/** A socket that does nothing by itself. */
class Wire {
  static readonly OPEN = 1;
  static all: Wire[] = [];
  readyState = 0;
  onopen = (): void => {};
  onclose = (): void => {};
  onmessage = (_message: { data: string }): void => {};
  readonly close = vi.fn();
  readonly send = vi.fn();
  constructor() {
    Wire.all.push(this);
  }
  open(): void {
    this.readyState = 1;
    this.onopen();
  }
  async say(message: object): Promise<void> {
    this.onmessage({ data: JSON.stringify(message) });
    await vi.advanceTimersByTimeAsync(0);
  }
}

vi.stubGlobal('WebSocket', Wire);
vi.stubGlobal('location', { protocol: 'http:', host: 'game' });
beforeEach(() => {
  vi.useFakeTimers();
  Wire.all = [];
});
afterEach(() => void vi.useRealTimers());

/** An answer to nothing. */
const SIGN = { t: 'pong', id: 0, now: 0, ko: 0 };

const last = (): Wire => Wire.all.at(-1) as Wire;
const pass = (seconds: number): Promise<unknown> => vi.advanceTimersByTimeAsync(seconds * 1000);

/** A lord in his city, and what he has read about his connection. */
async function play(): Promise<{ session: GameSession; seen: string[] }> {
  const session = new GameSession('', null);
  Object.assign(session, { root: newCity(7), started: true, has: true });
  const seen: string[] = [];
  session.onStatus = (status) => seen.push(status);
  session.open();
  last().open();
  await last().say({ t: 'live' });
  return { session, seen };
}

test('a silent line is told within ten seconds, and so is its return', async () => {
  const { session, seen } = await play();
  const wire = last();
  await pass(10);
  expect(seen).toEqual(['lost']);
  await wire.say(SIGN);
  expect([seen, Wire.all.length]).toEqual([['lost', 'ok'], 1]);
  session.close();
});

test.each([
  ['on which nothing comes any more', [], 30],
  ['that is never made', [(): unknown => undefined], 20],
  ['whose greeting is never answered', [() => last().open(), () => last().say(SIGN)], 130],
])('a connection %s is given up for a new one', async (_, steps, patience) => {
  const { session, seen } = await play();
  // The first one is lost for the others to begin.
  if (steps.length) await pass(21);
  for (const step of steps) await step();
  const given = last();
  await pass(patience);
  expect(given.close).toHaveBeenCalled();
  expect(last()).not.toBe(given);
  last().open();
  await last().say({ t: 'live' });
  expect(seen).toEqual(['lost', 'ok']);
  session.close();
});

test('a page that brings a city from its device waits as long for the server’s as one that has none', async () => {
  const session = new GameSession('', null);
  Object.assign(session, { root: newCity(7), started: true, has: true });
  void session.begin();
  last().open();
  await last().say(SIGN);
  await pass(60);
  expect(last().close).not.toHaveBeenCalled();
  session.close();
});

test('a page that was hidden, stopped or busy takes its own silence for nobody else’s', async () => {
  const { session, seen } = await play();
  await pass(5);
  hide(session);
  await pass(25);
  show(session);
  await pass(5);
  // For twenty seconds the browser ran none of its timers.
  session.ranAt -= 20_000;
  await pass(1);
  expect([seen, Wire.all.length]).toEqual([[], 1]);
  session.close();
});

/** The page hears first that nobody sees it. */
function unlock(session: GameSession): void {
  hide(session);
  show(session);
}

test.each([
  ['that was seeking its line', (session: GameSession): void => session.giveUp(), (): void => {}, ['lost', 'lost']],
  ['that was about to seek its line', (): void => last().onclose(), (): void => {}, ['lost', 'lost']],
  ['that first hears of the end of its line', (): void => {}, (): void => last().onclose(), []],
  ['that wakes behind its lock screen', (): void => {}, unlock, []],
])('a page in sight %s knows that its device has slept, and that its lord is back', async (_, before, after, read) => {
  const { session, seen } = await play();
  session.root.sync = { ev: 0, ep: 1 };
  before(session);
  await pass(0.5);
  session.ranAt -= HOUR_MS;
  after(session);
  await pass(1);
  last().open();
  expect(JSON.parse(last().send.mock.calls[0]?.[0])).toMatchObject({ t: 'hello', lord: 'back' });
  expect(seen).toEqual(read);
  session.close();
});

test('whose server is there and long says nothing about his city reads that there is no connection, as he plays on', async () => {
  const { session, seen } = await play();
  session.ranAt -= HOUR_MS;
  await pass(1);
  last().open();
  for (let second = 0; second < 6; second++) {
    await last().say(SIGN);
    await pass(1);
  }
  expect(seen).toEqual(['lost']);
  await last().say({ t: 'live' });
  expect(seen).toEqual(['lost', 'ok']);
  session.close();
});

/** A page in sight, or out of it, draws its frames for so many seconds. */
async function draw(session: GameSession, hidden: boolean, seconds: number): Promise<void> {
  vi.stubGlobal('document', { hidden });
  for (let second = 0; second < seconds; second++) {
    session.update();
    await pass(1);
  }
  vi.stubGlobal('document', undefined);
}

test('a page that rests and hears from nobody that its lord is back notices it by its frames', async () => {
  const { session } = await play();
  await pass(1);
  hide(session);
  await last().say({ t: 'bye', why: 'elsewhere' });
  await draw(session, true, 20);
  expect([session.asleep, Wire.all.length]).toEqual([true, 1]);
  await draw(session, false, 1);
  expect([session.asleep, Wire.all.length]).toEqual([false, 2]);
  session.close();
});

test('a page that stays in sight though its lord is said to have left gives way to the one that he opens elsewhere', async () => {
  const { session, seen } = await play();
  await pass(1);
  hide(session);
  await draw(session, false, 20);
  await last().say({ t: 'bye', why: 'elsewhere' });
  await last().say({ ...SIGN, id: session.pingId });
  await draw(session, false, 20);
  expect([seen, Wire.all.length]).toEqual([['elsewhere'], 1]);
  session.close();
});

test.each([
  ['whose browser hardly runs its timers', 1, ({ beat }: GameSession): void => clearInterval(beat)],
  ['whose device’s clock stands still', 1, (): void => void vi.spyOn(Date, 'now').mockReturnValue(Date.now())],
  ['whose device’s clock was set back', 1, (): void => void vi.setSystemTime(Date.now() - 90 * DAY_MS)],
  ['whose device’s clock was set forward', 2, (): void => void vi.setSystemTime(Date.now() + 90 * DAY_MS)],
])('a page in sight %s doesn’t seek a new line again and again', async (_, lines, change) => {
  const { session } = await play();
  session.started = false;
  change(session);
  for (let second = 0; second < 100; second++) {
    session.update();
    if (!session.online) last().open();
    await last().say(SIGN);
    await pass(1);
  }
  expect(Wire.all.length).toBe(lines);
  session.close();
});

test('a forgotten page says at once that another one has played since, though no server is there to tell it', async () => {
  const { session, seen } = await play();
  await pass(1);
  hide(session);
  await pass(40);
  const kept = JSON.stringify({ root: { sync: { ep: 1, ev: 0 } } });
  vi.stubGlobal('localStorage', memoryStorage(new Map([[`vd_city_${credentials.name}`, kept]])));
  const lines = Wire.all.length;
  show(session);
  vi.stubGlobal('localStorage', undefined);
  expect([seen.at(-1), Wire.all.length]).toEqual(['elsewhere', lines]);
  session.close();
});

test.each([
  ['takes its city as it stands', null],
  ['has gone on with its city', { seconds: 8 * 3600, away: 8 * 3600, cities: [] }],
])('a phone that was stopped before its page could rest tells of that time once: a server that %s', async (_, off) => {
  const { session } = await play();
  const told = vi.fn();
  session.onOffline = told;
  await pass(1);
  hide(session);
  const clock = performance.now.bind(performance);
  const later = vi.spyOn(performance, 'now').mockImplementation(() => clock() + 8 * HOUR_MS);
  vi.setSystemTime(Date.now() + 8 * HOUR_MS);
  // The overdue timer runs before anybody sees the page.
  await pass(31);
  expect(told).not.toHaveBeenCalled();
  show(session);
  last().open();
  const now = Date.now();
  if (off) resync(session, { state: newCity(7), k: 0, at: now, now, off } as unknown as SessionSnapshot);
  else await last().say({ t: 'live', now });
  expect(told).toHaveBeenCalledOnce();
  session.close();
  later.mockRestore();
});
