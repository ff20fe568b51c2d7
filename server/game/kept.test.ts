import type { Duplex } from 'node:stream';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { WebSocket as Socket } from 'ws';
import { t } from '../../src/core/i18n';
import { HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import { lastOrder } from '../../src/game/orders/done';
import { server } from '../../src/net/address';
import { credentials } from '../../src/net/credentials';
import { keepCity, keptCity } from '../../src/net/handover';
import { hide, show } from '../../src/net/line';
import { connect, GameSession } from '../../src/net/session';
import { memoryStorage } from '../../src/settings/memorystorage';
import { FlakyWire } from '../../tests/wire/flakywire';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import type { Link } from './links';

/** A page plays on without a line and is closed: the real server says whether the city counts that its device has kept. */

useSockets();
const game = new RealGame();
const device = new Map<string, string>();
let wire: FlakyWire;
let pages: GameSession[] = [];
let frames: NodeJS.Timeout;
let lord = { id: 0, token: '' };
let lords = 0;

beforeAll(() => game.open());
afterAll(() => game.close());
beforeEach(async () => {
  device.clear();
  vi.stubGlobal('localStorage', memoryStorage(device));
  wire = new FlakyWire();
  server.base = await wire.open(game.url);
  frames = setInterval(() => {
    for (const page of pages) page.update();
  }, 25);
  const name = `Keeper${++lords}`;
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  lord = { id, token: String(token) };
  credentials.name = name;
});
afterEach(() => {
  clearInterval(frames);
  for (const page of pages) page.close();
  pages = [];
  wire.close();
  credentials.name = '';
  vi.unstubAllGlobals();
});

const until = (check: () => boolean): Promise<void> => vi.waitFor(() => expect(check()).toBe(true), 60_000);
const innsOf = (city: City): number => city.plots.filter(({ type }) => type === 'inn').length;

async function open(): Promise<GameSession> {
  const { net } = await connect(lord.token, null, undefined, keptCity());
  pages.push(net);
  return net;
}

function lose(): void {
  wire.down = true;
  wire.cut();
}

const FAME = 77;

/** Its lord plays on without a line: his heroes win fame, and he builds. */
async function playAlone(): Promise<GameSession> {
  const page = await open();
  await page.flush(60_000);
  lose();
  await until(() => page.status === 'lost');
  page.root.fameBonus = FAME;
  expect(page.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  const { at } = page;
  await until(() => page.at > at);
  page.save(true);
  return page;
}

/** Its next message of that kind is lost, and the connection with it. */
function loseOne(moment: string): void {
  wire.judge = (way, kind) => {
    if (`${way} ${kind}` !== moment) return 'pass';
    wire.judge = () => 'pass';
    return 'cut';
  };
}

const nothing = (): void => {};

test.each<[string, string, () => unknown]>([
  ['', '', nothing],
  [', also if the server’s answer is lost', 'down live', nothing],
  [', also if the server is killed before it gets the city', 'up frame', () => game.kill()],
])('what was played without a line counts for the next page, once%s', async (_, moment, end) => {
  const page = await playAlone();
  // The device writes down each order at once, and the city now and then.
  expect(page.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  page.close();
  const left = new Map(device);
  await game.restart();
  wire.down = false;
  loseOne(moment);
  (await open().catch(() => null))?.close();
  await end();

  const next = await open();
  expect([next.root.fameBonus, innsOf(next.root), next.root.taxRate, next.refused]).toEqual([FAME, 1, 0.15, []]);
  expect(next.exec(0, 'build', { plot: 2, kind: 'market' })).toBeNull();
  await next.flush(60_000);
  expect([game.stored(lord.id).fameBonus, keptCity()]).toEqual([FAME, null]);
  next.close();
  for (const [place, text] of left) device.set(place, text);
  const last = await open();
  expect([last.root.plots[2]?.type, innsOf(last.root), last.undone]).toEqual(['market', 1, 0]);
  // What he orders there is a new order for the server, too, which alone has it.
  expect(last.exec(0, 'tax', { rate: 0.2 })).toBeNull();
  last.due = Number.POSITIVE_INFINITY;
  await until(() => game.play.towns.get(lord.id).commands.length === 1);
  last.close();
  device.clear();
  expect((await open()).root.taxRate).toBe(0.2);
});

test('what can wait, such as a party’s way back from the Abyss, wakes no city whose lord may be playing on without a line', async () => {
  const page = await open();
  await page.flush(60_000);
  wire.down = true;
  // He plays as the server stops.
  await game.restart();
  await until(() => page.status === 'lost');
  page.root.fameBonus = FAME;
  const { at } = page;
  await until(() => page.at > at);
  page.save(true);
  page.close();
  const town = game.play.towns.get(lord.id);
  town.left -= HOUR_MS;
  const party = game.play.ask(lord.id, 0, '_abyssEnd', { trip: 1, until: 0 });
  await new Promise((tried) => setTimeout(tried, 100));
  await town.turn;
  wire.down = false;
  const next = await open();
  expect([next.root.fameBonus, await party]).toEqual([FAME, null]);
});

test('a kept city that the page can’t go on with keeps its lord from nothing, and he reads what is gone', async () => {
  (await playAlone()).close();
  const kept = keptCity();
  Object.assign(kept?.root ?? {}, { incomeHist: null });
  const [place = ''] = [...device.keys()].filter((key) => key.startsWith('vd_city_'));
  device.set(place, JSON.stringify({ ...kept, at: Number(kept?.at) - HOUR_MS, alone: HOUR_MS }));
  game.play.towns.get(lord.id).at -= 24 * HOUR_MS;
  vi.spyOn(console, 'error').mockReturnValue();
  wire.down = false;
  const page = await open();
  expect(page.root.fameBonus).not.toBe(FAME);
  expect([innsOf(page.root), page.undone, keptCity()]).toEqual([1, HOUR_MS, null]);
});

test('the page that has left its city gives way to the one that goes on with it', async () => {
  const page = await playAlone();
  const { base } = server;
  // The first one still has no line.
  server.base = game.url;
  const next = await open();
  server.base = base;
  expect(next.root.fameBonus).toBe(FAME);
  wire.down = false;
  await until(() => page.status === 'elsewhere');
  expect(next.status).toBe('ok');
});

test.each([
  ['the one that has left it there', false],
  ['any that had it since', true],
])('as long as no page could save the city, %s still has it', async (_, since) => {
  const page = await playAlone();
  const { base } = server;
  server.base = game.url;
  const { send } = WebSocket.prototype;
  const mute = vi.spyOn(WebSocket.prototype, 'send').mockImplementation(function (this: WebSocket, data) {
    if (!String(data).startsWith('{"t":"save"')) send.call(this, data);
  });
  const next = await open();
  if (since) {
    (await open()).close();
    keepCity(next);
  }
  next.close();
  mute.mockRestore();
  await until(() => !game.play.present(lord.id));
  server.base = base;
  wire.down = false;
  const back = since ? await open() : page;
  await until(() => back.live);
  expect(back.root.fameBonus).toBe(FAME);
  await back.flush(60_000);
  expect([back.status, game.stored(lord.id).fameBonus]).toEqual(['ok', FAME]);
});

/** The server is busy with his city, until the answer is called. */
function keepBusy(): () => void {
  let end = nothing;
  game.play.towns.get(lord.id).turn = new Promise((done) => {
    end = done;
  });
  return end;
}

/** Nobody plays his city, and an order makes it live on by itself. */
async function liveOn(): Promise<void> {
  game.longGone(lord.id);
  await game.play.ask(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });
}

/** So many of his pages have said that they come to play. */
const greeted = (): number => game.play.lords().filter(({ account, page }) => account.id === lord.id && page).length;

/** His phone, where nothing of this device is kept. */
async function openPhone(): Promise<GameSession> {
  const { net } = await connect(lord.token);
  pages.push(net);
  return net;
}

/** He looks at something else for a while, and at the page again. */
function comeBackTo(page: GameSession): void {
  page.ranAt -= MINUTE_MS;
  show(page);
}

test.each([
  ['that page', true],
  ['the server', false],
])(
  'what he ordered without a line is done though he has looked at his other device since, and %s has noted an order that it gave by itself',
  async (_, saves) => {
    (await playAlone()).close();
    const left = new Map(device);
    device.clear();
    wire.down = false;
    const phone = await openPhone();
    expect(phone.exec(0, 'evWait', { seconds: 2 })).toBeNull();
    phone.due = Number.POSITIVE_INFINITY;
    if (saves) await phone.flush(60_000);
    else await until(() => game.play.towns.get(lord.id).commands.length === 1);
    phone.close();
    device.clear();
    for (const [place, text] of left) device.set(place, text);
    const back = await open();
    expect([innsOf(back.root), back.refused, back.dropped]).toEqual([1, [], 0]);
    // The number of that order isn't given to another one.
    expect(lastOrder(back.root, phone.page)).toBe(phone.k);
  },
);

test('a page that nobody looks at brings its city as soon as the server is back, and rests then', async () => {
  const page = await playAlone();
  hide(page, 0);
  await game.restart();
  expect(page.asleep).toBe(false);
  wire.down = false;
  await until(() => game.stored(lord.id).fameBonus === FAME);
  const phone = await openPhone();
  expect([phone.root.fameBonus, innsOf(phone.root)]).toEqual([FAME, 1]);
  await until(() => page.asleep);
  expect(page.status).toBe('ok');
});

test.each([
  ['its own city counts as put away only once the server has that', false, FAME],
  ['the server’s city counts as put away, too', true, 2],
])('a page out of sight that goes on with %s', async (_, changed, fame) => {
  const page = await playAlone();
  hide(page);
  if (changed) await liveOn();
  wire.judge = (way, kind) => (way === 'up' && kind === 'save' ? 1000 : 'pass');
  wire.down = false;
  const town = game.play.towns.get(lord.id);
  await until(() => town.writer !== null && !town.open);
  await town.turn;
  expect([game.stored(lord.id).fameBonus, page.asleep]).toEqual([fame, false]);
});

test('the other device waits for a page that brings its city in this very moment', async () => {
  const page = await playAlone();
  page.alone = HOUR_MS;
  hide(page);
  const goOn = keepBusy();
  wire.down = false;
  await until(() => greeted() === 1);
  const phone = openPhone();
  await until(() => greeted() === 2);
  goOn();
  expect((await phone).root.fameBonus).toBe(FAME);
  expect([page.asleep, page.status]).toEqual([true, 'ok']);
  // Nothing was lost, and he reads of nothing.
  comeBackTo(page);
  await until(() => page.live);
  expect([page.root.fameBonus, page.undone]).toEqual([FAME, 0]);
});

/** From now on what is long comes to the server in two parts, with seconds between them. */
function slowDown({ ws }: GameSession): void {
  const { _socket: socket } = ws as unknown as { _socket: Duplex };
  const write = socket.write.bind(socket) as (data: Uint8Array, done?: () => void) => boolean;
  let turn = Promise.resolve();
  socket.write = ((data: Uint8Array, done?: () => void) => {
    const part = data.length > 1000 ? Math.ceil(data.length / 2) : data.length;
    for (let from = 0; from < data.length; from += part)
      turn = turn.then(async () => {
        write(data.subarray(from, from + part));
        if (from + part < data.length) await new Promise((later) => setTimeout(later, 2200));
      });
    turn = turn.then(done);
    return true;
  }) as typeof socket.write;
}

/** He has long played at a page that has a slow line. */
async function playSlowly(): Promise<{ page: GameSession; link: Link }> {
  server.base = game.url;
  const page = await open();
  await page.flush(60_000);
  const link = Object.assign(game.play.towns.get(lord.id).writer as Link, { seated: 0 });
  slowDown(page);
  page.root.fameBonus = FAME;
  return { page, link };
}

test('the other device waits as long as the city comes in over a slow line, and only then the page says that it has ended', async () => {
  const { page, link } = await playSlowly();
  const ended: boolean[] = [];
  page.onStatus = () => ended.push(link.socket.bytesRead === link.taken);
  page.save();
  await until(() => link.socket.bytesRead > link.taken);
  expect((await openPhone()).root.fameBonus).toBe(FAME);
  await until(() => page.status === 'elsewhere');
  expect(ended).toEqual([true]);
});

test('what he orders at a page that is still sending its city is done on his phone', async () => {
  const { page } = await playSlowly();
  const phone = openPhone();
  await until(() => page.asleep);
  expect(page.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  // The phone knows nothing of what this device keeps.
  device.clear();
  expect(innsOf((await phone).root)).toBe(1);
});

test.each([
  ['is killed', () => game.kill()],
  ['stops', () => game.restart()],
])('if the server %s before it has all of the city, the page goes on with that', async (_, stop) => {
  const { page } = await playSlowly();
  const phone = openPhone().catch(nothing);
  await until(() => page.asleep);
  await stop();
  await phone;
  await until(() => page.live);
  expect(page.root.fameBonus).toBe(FAME);
});

test('whoever comes back to a page that is still sending its city plays on there', async () => {
  const { page } = await playSlowly();
  hide(page);
  const phone = openPhone().catch(({ message }: Error) => message);
  await until(() => page.asleep);
  show(page);
  expect(await phone).toBe('elsewhere');
  expect([page.live, page.status]).toEqual([true, 'ok']);
});

test('a device that is still waiting for the city keeps no other one waiting', async () => {
  wire.judge = (_, kind) => (kind === 'frame' ? 2 * MINUTE_MS : 'pass');
  void connect(lord.token).catch(nothing);
  await until(() => game.play.present(lord.id));
  server.base = game.url;
  const began = performance.now();
  await openPhone();
  expect(performance.now() - began).toBeLessThan(MINUTE_MS / 2);
});

test('whoever comes back to a page plays on there, and the other one gives way', async () => {
  const page = await open();
  await page.flush(60_000);
  hide(page, 0);
  await until(() => page.asleep);
  const phone = await openPhone();
  phone.root.fameBonus = FAME;
  hide(phone);
  comeBackTo(page);
  await until(() => page.live && phone.asleep);
  expect([page.root.fameBonus, page.status, phone.status]).toEqual([FAME, 'ok', 'ok']);
  // This time the other one is still in sight: it stops, and asks for him no more.
  comeBackTo(phone);
  await until(() => phone.live && page.status === 'elsewhere');
  expect(phone.status).toBe('ok');
});

/** He plays at his phone, and his laptop rests. */
async function layLaptopDown(): Promise<{ laptop: GameSession; phone: GameSession }> {
  const laptop = await open();
  await laptop.flush(60_000);
  hide(laptop, 0);
  await until(() => laptop.asleep);
  return { laptop, phone: await openPhone() };
}

test('whoever takes up his phone right after a look at his computer plays on at the phone', async () => {
  const page = await open();
  await page.flush(60_000);
  hide(page);
  show(page);
  await new Promise((later) => setTimeout(later, 1000));
  server.base = game.url;
  const phone = await openPhone();
  await until(() => page.halted);
  expect([phone.status, page.status]).toEqual(['ok', 'elsewhere']);
});

test('whoever glances at his laptop and takes up his phone again before the city is there plays on at the phone', async () => {
  const { laptop, phone } = await layLaptopDown();
  let goOn = nothing;
  game.play.towns.get(lord.id).writer?.ws.once('close', () => {
    goOn = keepBusy();
  });
  hide(phone);
  comeBackTo(laptop);
  await until(() => phone.asleep && goOn !== nothing);
  comeBackTo(phone);
  await until(() => greeted() === 2);
  goOn();
  await until(() => phone.halted || laptop.halted);
  expect([phone.status, laptop.status]).toEqual(['ok', 'elsewhere']);
});

test('a farewell that a page hears only as he comes back to it, since the system had stopped it, doesn’t stop it', async () => {
  const { laptop, phone } = await layLaptopDown();
  const line = phone.ws as unknown as Socket;
  hide(phone);
  line.pause();
  comeBackTo(laptop);
  await until(() => laptop.live);
  show(phone);
  line.resume();
  await until(() => phone.halted || laptop.halted);
  expect([phone.status, laptop.status]).toEqual(['ok', 'elsewhere']);
});

test('a phone that changes its network while the city is on its way to it isn’t kept out by its own dead line', async () => {
  const page = await playAlone();
  await liveOn();
  wire.judge = (_, kind) => (kind === 'hello' ? 'pass' : MINUTE_MS);
  wire.down = false;
  await until(() => game.play.present(lord.id));
  // Nobody is there any more to answer.
  const ping = vi.fn();
  Object.assign(game.play.towns.get(lord.id).writer?.ws ?? {}, { ping });
  server.base = game.url;
  page.giveUp();
  await until(() => page.halted || page.live);
  expect([page.status, innsOf(page.root)]).toEqual(['ok', 1]);
  // The server's heartbeat may have asked, too.
  expect(ping).toHaveBeenCalled();
});

test('whose device slept while his first city was on the way reads later that a lost line is back', async () => {
  let frames = 0;
  wire.judge = (_, kind) => (kind === 'frame' && frames++ === 0 ? MINUTE_MS : 'pass');
  const page = new GameSession(lord.token, null);
  pages.push(page);
  const coming = page.begin();
  await until(() => frames === 1);
  page.ranAt -= HOUR_MS;
  await coming;
  page.setStatus('lost');
  await until(() => page.status === 'ok');
});

test('on yesterday’s city nothing is paid, torn down or turned over: he reads how many orders are gone', async () => {
  const page = await open();
  const [hall, first, second] = page.root.plots;
  Object.assign(hall ?? {}, { level: 6 });
  Object.assign(first ?? {}, { type: 'inn', level: 1 });
  Object.assign(second ?? {}, { type: 'market', level: 1 });
  page.root.treasury = 1e6;
  await page.flush(60_000);
  hide(page, 0);
  await until(() => page.asleep);
  const phone = await openPhone();
  Object.assign(phone.root.plots[1] ?? {}, { type: 'tavern' });
  expect([phone.exec(0, 'tax', { rate: 0.2 }), phone.exec(0, 'gates')]).toEqual([null, null]);
  await phone.flush(60_000);
  phone.close();
  wire.judge = (way, kind) => (way === 'down' && kind === 'frame' ? 500 : 'pass');
  comeBackTo(page);
  expect(page.exec(0, 'upgrade', { plot: 2 })).toBeNull();
  expect(page.exec(0, 'demolish', { plot: 1 })).toBeNull();
  expect(page.exec(0, 'gates')).toBeNull();
  // This costs nothing, and he has meant today’s.
  expect(page.exec(0, 'tax', { rate: 0.1 })).toBeNull();
  await until(() => page.live);
  const { plots, taxRate, wall } = page.root;
  expect([plots[1]?.type, plots[2]?.build, taxRate, wall?.shut]).toEqual(['tavern', undefined, 0.1, true]);
  expect(page.dropped).toBe(3);
});

test('an answer that is given again is to the event that he has read, and pays for no other', async () => {
  const page = await open();
  const ends = page.root.time + 5000;
  page.root.treasury = 1e6;
  page.root.cityEvent = { id: 'thieves', until: ends, cost: 60_000 };
  await page.flush(60_000);
  lose();
  await until(() => page.status === 'lost');
  page.root.cityEvent = { id: 'caravan', until: ends, cost: 100 };
  expect(page.exec(0, 'evChoice', { choice: 0, event: 'caravan' })).toBeNull();
  await liveOn();
  wire.down = false;
  await until(() => page.live);
  expect([page.root.cityEvent?.id, page.refused]).toEqual(['thieves', [t('game.events.none')]]);
});

test('whoever plays on at a page that calls itself hidden counts as there, and isn’t under a Sleep Shield', async () => {
  const page = await open();
  await page.flush(60_000);
  page.send({ t: 'hidden', is: true });
  await until(() => !game.play.towns.get(lord.id).open);
  const known = game.db.prepare("SELECT lord ->> 'seen' AS seen FROM war_lords WHERE account = ?");
  game.db
    .prepare("UPDATE war_lords SET lord = json_set(lord, '$.seen', ?) WHERE account = ?")
    .run(Date.now() - HOUR_MS / 2, lord.id);
  await until(() => Date.now() - (known.get(lord.id) as { seen: number }).seen < MINUTE_MS);
});

test('a page with yesterday’s city has nothing to bring, and doesn’t stand in the way of the other device', async () => {
  const page = await playAlone();
  const { base } = server;
  server.base = game.url;
  const phone = await openPhone();
  await phone.flush(60_000);
  phone.close();
  await until(() => !game.play.present(lord.id));
  server.base = base;
  const { ep } = game.play.towns.get(lord.id);
  page.alone = HOUR_MS;
  hide(page);
  wire.down = false;
  await until(() => page.asleep);
  expect([game.play.towns.get(lord.id).ep, page.undone]).toEqual([ep, 0]);
  comeBackTo(page);
  await until(() => page.live);
  expect([innsOf(page.root), page.refused, Math.round(page.undone / HOUR_MS)]).toEqual([1, [], 1]);
});

test('of two pages that come at once only one goes on with it', async () => {
  (await playAlone()).close();
  wire.down = false;
  const goOn = keepBusy();
  const opening = Promise.all([open(), open()]);
  await until(() => greeted() === 2);
  goOn();
  const both = await opening;
  await until(() => both.some(({ status }) => status === 'elsewhere'));
  const stays = both.filter(({ status }) => status === 'ok');
  expect(stays.map(({ root }) => root.fameBonus)).toEqual([FAME]);
  await stays[0]?.flush(60_000);
  expect(game.stored(lord.id).fameBonus).toBe(FAME);
});

test.each([
  ['a page that comes back', true, false],
  ['one whose device has no room for the city', true, true],
  ['the next page', false, false],
])('%s says so, once, where the server’s own city counts, and gives the orders again', async (_, stays, full) => {
  const page = await playAlone();
  const told = vi.fn();
  page.onLoss = told;
  page.alone = HOUR_MS;
  if (full) {
    device.clear();
    vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new Error('full');
    });
  }
  page.save(true);
  const city = game.stored(lord.id);
  await liveOn();
  if (!stays) page.close();
  wire.down = false;
  const back = stays ? page : await open();
  await until(() => back.live);
  expect([Math.round(back.undone / HOUR_MS), back.refused, innsOf(back.root)]).toEqual([1, [], 1]);
  expect(back.root.fameBonus).toBe(city.fameBonus + 2);
  expect(told).toHaveBeenCalledTimes(stays ? 1 : 0);
  await back.flush(60_000);
  back.close();
  expect((await open()).undone).toBe(0);
});

test.each([
  ['plays on without a line for a while', false],
  ['has no room for his city on the device', true],
])('whoever %s reads that his page must stay open, until the server has his city', async (_, full) => {
  const page = await open();
  await page.flush(60_000);
  const write = vi.spyOn(localStorage, 'setItem');
  if (full)
    write.mockImplementation(() => {
      throw new Error('full');
    });
  lose();
  await until(() => page.status === (full ? 'unkept' : 'lost'));
  page.due = 0;
  page.ups = [Number.NEGATIVE_INFINITY];
  await until(() => page.status === 'unkept');
  write.mockRestore();
  page.root.fameBonus = FAME;
  const stored: number[] = [];
  page.onStatus = () => stored.push(game.stored(lord.id).fameBonus);
  // The line breaks once more under the city.
  loseOne('up frame');
  wire.down = false;
  await until(() => page.status === 'ok');
  expect(stored).toEqual([FAME]);
});

test('whoever closes his page before the answer to its save has come reads of no loss', async () => {
  const page = await playAlone();
  page.alone = HOUR_MS;
  page.save(true);
  await game.restart();
  wire.judge = (_, kind) => (kind === 'saved' ? MINUTE_MS : 'pass');
  wire.down = false;
  await until(() => game.stored(lord.id).fameBonus === FAME);
  page.close();
  const next = await open();
  expect([next.root.fameBonus, innsOf(next.root), next.undone]).toEqual([FAME, 1, 0]);
});

test('a page in sight that finds its line again takes the city from one that he has put away', async () => {
  const page = await open();
  await page.flush(60_000);
  lose();
  await until(() => page.status === 'lost');
  const { base } = server;
  server.base = game.url;
  const phone = await openPhone();
  hide(phone);
  // Its own line breaks, too, and is back first.
  phone.giveUp();
  await until(() => phone.live && !game.play.towns.get(lord.id).open);
  server.base = base;
  wire.down = false;
  await until(() => page.live || page.halted);
  expect([page.status, phone.asleep]).toEqual(['ok', true]);
});

test('nor does that one keep the city by finding a new line while its old one is dead', async () => {
  const page = await open();
  await page.flush(60_000);
  lose();
  await until(() => page.status === 'lost');
  const { base } = server;
  server.base = game.url;
  const phone = await openPhone();
  hide(phone);
  await until(() => !game.play.towns.get(lord.id).open);
  (phone.ws as unknown as Socket).pause();
  server.base = base;
  wire.down = false;
  await until(() => greeted() === 2);
  server.base = game.url;
  phone.giveUp();
  await until(() => phone.asleep);
  await until(() => page.live || page.halted);
  expect(page.status).toBe('ok');
});

test('a phone that has only changed its network is still the page that he has come to last', async () => {
  const page = await open();
  await page.flush(60_000);
  // Its line is dead, and he looks at it once more.
  (page.ws as unknown as Socket).pause();
  hide(page);
  show(page);
  const { base } = server;
  server.base = game.url;
  const phone = await openPhone();
  await phone.flush(60_000);
  phone.giveUp();
  await until(() => phone.live);
  // The phone keeps its city for itself.
  device.clear();
  server.base = base;
  page.giveUp();
  await until(() => phone.halted || page.halted);
  expect([phone.status, page.status]).toEqual(['ok', 'elsewhere']);
});

/** A browser brings a tab back that nobody looks at. */
async function openUnseen(): Promise<{ sight: EventTarget; opening: Promise<GameSession> }> {
  const sight = Object.assign(new EventTarget(), { hidden: true, visibilityState: 'hidden' });
  const listen = vi.fn(sight.addEventListener.bind(sight));
  vi.stubGlobal('document', sight);
  vi.stubGlobal('addEventListener', listen);
  const opening = open();
  await until(() => listen.mock.calls.length > 0);
  return { sight, opening };
}

test('a page that is loaded out of sight takes the city from none that he looks at, and begins at his first touch', async () => {
  const phone = await openPhone();
  const { sight, opening } = await openUnseen();
  // The browser has let it rest, and wakes it for a moment.
  sight.dispatchEvent(new Event('resume'));
  await new Promise((later) => setTimeout(later, 500));
  expect([phone.live, phone.status]).toEqual([true, 'ok']);
  // Whatever his device says of the page.
  sight.dispatchEvent(new Event('pointerdown'));
  expect([(await opening).live, phone.status]).toEqual([true, 'elsewhere']);
});

test('nor from one that he plays on at without a line', async () => {
  const phone = await playAlone();
  await game.restart();
  const { base } = server;
  const own = localStorage;
  server.base = game.url;
  vi.stubGlobal('localStorage', memoryStorage());
  const coming = openUnseen();
  server.base = base;
  const { sight, opening } = await coming;
  vi.stubGlobal('localStorage', own);
  wire.down = false;
  await until(() => phone.live);
  expect(phone.root.fameBonus).toBe(FAME);
  sight.dispatchEvent(new Event('pointerdown'));
  await opening;
});

test('once he comes to it, it goes on with what another tab has left on the device meanwhile', async () => {
  const tab = await open();
  await tab.flush(60_000);
  const { sight, opening } = await openUnseen();
  lose();
  await until(() => tab.status === 'lost');
  tab.root.fameBonus = FAME;
  const { at } = tab;
  await until(() => tab.at > at);
  tab.save(true);
  tab.close();
  wire.down = false;
  sight.dispatchEvent(new Event('visibilitychange'));
  expect((await opening).root.fameBonus).toBe(FAME);
});

test('once the host has put back a backup, no page that slept since passes for the one with today’s city', async () => {
  const phone = await openPhone();
  await phone.flush(60_000);
  hide(phone, 0);
  await until(() => phone.asleep);
  // It had the city as the next one, in the time that is undone.
  Object.assign(phone.root.sync ?? {}, { ep: game.play.towns.get(lord.id).ep + 1 });
  await game.restart();
  const page = await open();
  page.root.fameBonus = FAME;
  await page.flush(60_000);
  page.close();
  comeBackTo(phone);
  await until(() => phone.live);
  expect(phone.root.fameBonus).toBe(FAME);
});
