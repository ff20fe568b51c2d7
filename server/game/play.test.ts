import type { Duplex } from 'node:stream';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { t } from '../../src/core/i18n';
import { HOUR_MS, HOUR_S } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import type { OfflineReport } from '../../src/core/types/report';
import { newDesk } from '../../src/game/news/desk';
import { noteOrder } from '../../src/game/orders/done';
import { gameTick } from '../../src/game/step/tick';
import { server } from '../../src/net/address';
import { credentials } from '../../src/net/credentials';
import { type Handover, handOver, takeOver } from '../../src/net/handover';
import { hide, show } from '../../src/net/line';
import type { ChatHistory } from '../../src/net/records/chat';
import { connect, type GameSession, resume } from '../../src/net/session';
import { signOut } from '../../src/net/signout';
import type { SessionSnapshot } from '../../src/net/wire';
import { type Fate, FlakyWire } from '../../tests/wire/flakywire';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { doors } from '../http';
import { forget } from './attempts';

/** The real session plays against the real server, over a wire that fails at the worst moments. */

useSockets();
vi.stubGlobal('sessionStorage', localStorage);
const game = new RealGame();
let wire: FlakyWire;
let sessions: GameSession[] = [];
let frames: NodeJS.Timeout;
let lords = 0;

beforeAll(() => game.open());
afterAll(() => game.close());
beforeEach(async () => {
  wire = new FlakyWire();
  server.base = await wire.open(game.url);
  frames = setInterval(() => {
    for (const session of sessions) session.update();
  }, 25);
});
afterEach(() => {
  clearInterval(frames);
  for (const session of sessions) session.close();
  sessions = [];
  wire.close();
});

interface Lord {
  readonly id: number;
  readonly name: string;
  readonly token: string;
}

async function newLord(): Promise<Lord> {
  const name = `Lord${++lords}`;
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  return { id, name, token: String(token) };
}

async function enter(
  { token }: Lord,
  watch: number | null = null,
): Promise<{ net: GameSession; snap: SessionSnapshot }> {
  const entered = await connect(token, watch);
  sessions.push(entered.net);
  return entered;
}

const until = (check: () => boolean): Promise<void> => vi.waitFor(() => expect(check()).toBe(true), 60_000);

const innsOf = (city: City): number => city.plots.filter(({ type }) => type === 'inn').length;

const ACCIDENTS: readonly [string, string, Fate][] = [
  ['an event comes twice', 'down ev', 'twice'],
  ['an event is lost', 'down ev', 'cut'],
  ['the connection breaks after an event', 'down ev', 'last'],
  ['the answer is lost', 'up evr', 'cut'],
  ['the save with the answer is lost', 'up frame', 'cut'],
  ['the save comes twice', 'up frame', 'twice'],
  ['the save is stored, but nobody says so', 'down saved', 'cut'],
  ['the save is slow', 'up frame', 1500],
];

test.each(ACCIDENTS)('the server’s orders are carried out once and answered when %s', async (_what, moment, fate) => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const fame = net.root.fameBonus;
  const resync = vi.fn();
  net.onResync = resync;

  let armed = true;
  wire.judge = (way, kind) => {
    if (!armed || `${way} ${kind}` !== moment) return 'pass';
    armed = false;
    return fate;
  };
  for (let i = 0; i < 3; i++)
    game.play.order(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });
  const open = game.db.prepare('SELECT count(*) AS n FROM events WHERE account = ? AND r IS NULL');
  await until(() => !armed && (open.get(lord.id) as { n: number }).n === 0 && net.live && net.res.size === 0);

  expect(net.root.fameBonus).toBe(fame + 6);
  expect(game.stored(lord.id).fameBonus).toBe(fame + 6);
  expect(resync).not.toHaveBeenCalled();
});

test('what is ordered while the connection is down is stored when it is back', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  const seen: string[] = [];
  net.onStatus = (status) => seen.push(status);
  wire.down = true;
  wire.cut();
  await until(() => net.status === 'lost');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  wire.down = false;
  await until(() => net.live && net.saved > 0);
  expect(innsOf(game.stored(lord.id))).toBe(1);
  expect(seen).toEqual(['lost', 'ok']);
});

test('orders given without a connection are carried out on the city that the server has woken meanwhile', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  wire.down = true;
  wire.cut();
  await until(() => net.status === 'lost');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  // The city does by itself what it is asked, and from then on the server's counts.
  await game.restart();
  game.longGone(lord.id);
  expect(
    await game.play.ask(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false }),
  ).toBeNull();
  const fame = game.stored(lord.id).fameBonus;
  wire.down = false;
  await until(() => net.live && net.saved > 1);
  expect(innsOf(game.stored(lord.id))).toBe(1);
  expect(net.root.fameBonus).toBe(fame);
});

test.each([
  ['closing the page loses no order, and one that no longer fits is told', false],
  ['what was done on another device since stands, and the lord hears which orders are gone', true],
])('%s', async (_what, played) => {
  const lord = await newLord();
  credentials.name = lord.name;
  const { net } = await enter(lord);
  // He has opened the game more often than the city remembers.
  for (let visit = 0; visit < 40; visit++) noteOrder(net.root, `visit${visit}`, { k: 1, c: 'tax' });
  await net.flush();
  wire.down = true;
  wire.cut();
  await until(() => net.status === 'lost');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  expect(net.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  expect(net.exec(0, 'build', { plot: 2, kind: 'market' })).toBeNull();
  // The page has given this one by itself.
  expect(net.exec(0, 'taught', { lessons: 'build' })).toBeNull();
  net.close();
  wire.down = false;
  const kept = localStorage.getItem(`vd_orders_${lord.name}`) ?? '';
  localStorage.removeItem(`vd_orders_${lord.name}`);
  const { net: other } = await enter(lord);
  if (played) expect(other.exec(0, 'tax', { rate: 0.2 })).toBeNull();
  await other.flush();
  other.close();

  localStorage.setItem(`vd_orders_${lord.name}`, kept.replace('[2,"market"]', '[1,"market"]'));
  const { net: back } = await enter(lord);
  expect([innsOf(back.root), back.root.taxRate]).toEqual(played ? [0, 0.2] : [1, 0.15]);
  expect([back.refused, back.dropped]).toEqual(played ? [[], 3] : [[t('game.actions.plotTaken')], 0]);
  await back.flush();
  expect(localStorage.getItem(`vd_orders_${lord.name}`)).toBeNull();
  credentials.name = '';
});

test('an order that reached the server is not given again when another device has played since', async () => {
  const lord = await newLord();
  credentials.name = lord.name;
  const { net } = await enter(lord);
  await net.flush();
  // The order arrives, the save with it doesn't.
  wire.judge = (way, kind) => (way === 'up' && kind === 'frame' ? 'cut' : 'pass');
  const before = net.root.zones[0]?.bounty ?? 0;
  expect(net.exec(0, 'bounty', { zone: 0, gold: 100 })).toBeNull();
  await until(() => game.play.towns.get(lord.id).commands.length === 1);
  net.close();
  wire.judge = () => 'pass';
  const kept = localStorage.getItem(`vd_orders_${lord.name}`) ?? '';
  localStorage.removeItem(`vd_orders_${lord.name}`);
  const { net: other } = await enter(lord);
  expect(other.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  await other.flush();
  other.close();

  localStorage.setItem(`vd_orders_${lord.name}`, kept);
  const { net: back } = await enter(lord);
  expect(back.root.zones[0]?.bounty).toBe(before + 100);
  credentials.name = '';
});

test('a page that closes before its next save loses none of its orders, and gives none twice', async () => {
  const lord = await newLord();
  credentials.name = lord.name;
  const { net } = await enter(lord);
  await net.flush();
  const before = net.root.zones[0]?.bounty ?? 0;
  // No save arrives from here on.
  wire.judge = (way, kind) => (way === 'up' && kind === 'frame' ? 'cut' : 'pass');
  expect(net.exec(0, 'bounty', { zone: 0, gold: 100 })).toBeNull();
  const { commands } = game.play.towns.get(lord.id);
  await until(() => commands.length === 1);
  wire.down = true;
  wire.cut();
  await until(() => net.status === 'lost');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  net.saving = true;
  wire.down = false;
  await until(() => net.live);
  expect(net.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  await until(() => commands.length === 3);
  net.close();
  wire.judge = () => 'pass';
  const { net: back } = await enter(lord);
  expect([innsOf(back.root), back.root.taxRate]).toEqual([1, 0.15]);
  expect(back.root.zones[0]?.bounty).toBe(before + 100);
  credentials.name = '';
});

test.each([
  ['goes on', () => {}],
  ['is stopped', () => game.restart()],
  ['is killed', () => game.kill()],
])(
  'what he orders as he leaves is done then, once, or told, though no save of it comes: the server %s',
  async (_, end) => {
    const lord = await newLord();
    const { net } = await enter(lord);
    await net.flush();
    wire.judge = (way, kind) => (way === 'up' && kind === 'frame' ? 'cut' : 'pass');
    const before = net.root.zones[0]?.bounty ?? 0;
    expect(net.exec(0, 'bounty', { zone: 0, gold: 100 })).toBeNull();
    expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
    // What the server has brought him in these seconds he may spend in them.
    const loot = { gold: 40_000, goods: {}, mats: {} };
    game.play.order(lord.id, 0, '_raidBack', { trip: 1, loot, fame: 0, foe: 'Ada', boss: false });
    await until(() => net.root.treasury > 20_000);
    const spent = Math.floor(net.root.treasury) - 100;
    expect(net.exec(0, 'bounty', { zone: 0, gold: spent })).toBeNull();
    // Gold of the last seconds, which only his page has seen.
    net.root.treasury += 5000;
    expect(net.exec(0, 'bounty', { zone: 0, gold: 5000 })).toBeNull();
    await until(() => game.play.towns.get(lord.id).commands.length === 4);
    net.close();
    wire.judge = () => 'pass';
    await end();
    const { now } = Date;
    const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 48 * HOUR_MS);
    // Another device knows of no orders.
    const { net: back, snap } = await enter(lord);
    clock.mockRestore();
    expect([innsOf(back.root), back.root.zones[0]?.bounty, snap.off?.cities[0]?.built]).toEqual([
      1,
      before + 100 + spent,
      1,
    ]);
    expect(back.refused).toEqual([expect.stringContaining('5,000')]);
    await back.flush();
    expect([game.stored(lord.id).sync?.lost, game.play.towns.get(lord.id).commands]).toEqual([undefined, []]);
  },
);

test('what he did last before he closed the page is done once, though he never heard that it was saved', async () => {
  const lord = await newLord();
  credentials.name = lord.name;
  const { net } = await enter(lord);
  await net.flush();
  const before = net.root.zones[0]?.bounty ?? 0;
  wire.judge = (way, kind) => (way === 'down' && kind === 'saved' ? 'cut' : 'pass');
  expect(net.exec(0, 'bounty', { zone: 0, gold: 100 })).toBeNull();
  net.save(true);
  await until(() => game.stored(lord.id).zones[0]?.bounty === before + 100);
  net.close();
  wire.judge = () => 'pass';
  const { net: back } = await enter(lord);
  expect(back.root.zones[0]?.bounty).toBe(before + 100);
  credentials.name = '';
});

test('a page that starts anew goes on with the city of the one before, and the server gets all of it', async () => {
  const lord = await newLord();
  Object.assign(credentials, { token: lord.token, name: lord.name });
  const { net } = await enter(lord);
  await net.flush();
  // No save arrives from here on.
  wire.judge = (way, kind) => (way === 'up' && kind === 'frame' ? 'cut' : 'pass');
  const before = net.root.zones[0]?.bounty ?? 0;
  expect(net.exec(0, 'bounty', { zone: 0, gold: 100 })).toBeNull();
  net.root.fameBonus = 77;
  expect(handOver(net)).toBe(true);
  wire.judge = () => 'pass';

  const left = takeOver();
  expect(takeOver()).toBeNull();
  const { net: next } = resume(left as Handover);
  sessions.push(next);
  expect(next.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await until(() => next.live);
  expect(next.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  await next.flush();
  await until(() => next.orders.length === 0);
  const stored = game.stored(lord.id);
  expect([stored.fameBonus, stored.taxRate, innsOf(stored)]).toEqual([77, 0.15, 1]);
  expect(stored.zones[0]?.bounty).toBe(before + 100);
  Object.assign(credentials, { token: '', name: '' });
});

test('what was ordered before a new page holds on the city that the server has woken meanwhile', async () => {
  const lord = await newLord();
  Object.assign(credentials, { token: lord.token, name: lord.name });
  const { net: yesterday } = await enter(lord);
  expect(yesterday.exec(0, 'tax', { rate: 0.15 })).toBeNull();
  await yesterday.flush();
  yesterday.close();
  const { net } = await enter(lord);
  await net.flush();
  wire.down = true;
  wire.cut();
  await until(() => net.status === 'lost');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  expect(handOver(net)).toBe(true);
  wire.down = false;
  game.longGone(lord.id);
  await game.play.ask(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });

  const { net: next } = resume(takeOver() as Handover);
  sessions.push(next);
  await until(() => next.live);
  expect([innsOf(next.root), next.refused]).toEqual([1, []]);
  Object.assign(credentials, { token: '', name: '' });
});

test('a city that was left to the next page gives way to what another device has made of it', async () => {
  const lord = await newLord();
  Object.assign(credentials, { token: lord.token, name: lord.name });
  const { net } = await enter(lord);
  await net.flush();
  handOver(net);
  const { net: other } = await enter(lord);
  other.exec(0, 'build', { plot: 1, kind: 'inn' });
  await other.flush();
  other.close();
  await until(() => !game.play.present(lord.id));

  const { net: next } = resume(takeOver() as Handover);
  sessions.push(next);
  await until(() => next.live);
  expect(innsOf(next.root)).toBe(1);
  // Somebody else has signed in here meanwhile.
  handOver(next);
  credentials.name = 'another';
  expect(takeOver()).toBeNull();
  Object.assign(credentials, { token: '', name: '' });
});

test('a second device takes the city over as the first one has it, and that one stops', async () => {
  const lord = await newLord();
  const { net: first } = await enter(lord);
  await first.flush();
  expect(first.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  // No save contains yet what he has just read.
  const told = { 'log 7': Date.now() + HOUR_MS };
  first.root.desk = { ...newDesk(), told };
  const { net: second } = await enter(lord);
  expect([innsOf(second.root), second.root.desk?.told]).toEqual([1, told]);
  await until(() => first.status === 'elsewhere');
  const { treasury } = first.root;
  expect(first.exec(0, 'build', { plot: 2, kind: 'market' })).toBeTypeOf('string');
  expect(first.root.treasury).toBe(treasury);
  expect(first.save(true)).toBe(0);
});

test('a device that comes back after another one has played gets the newer city and overwrites nothing', async () => {
  const lord = await newLord();
  const { net: old } = await enter(lord);
  await old.flush();
  const { root } = old;
  // Its last save is still being packed when the connection breaks.
  await new Promise((done) => setTimeout(done, 1000));
  old.save();
  wire.down = true;
  wire.cut();
  await until(() => old.status === 'lost');

  // The other device has a wire of its own, so that the first one can't come back before it has played.
  const { base } = server;
  server.base = game.url;
  const entering = enter(lord);
  server.base = base;
  const { net: other } = await entering;
  other.exec(0, 'build', { plot: 1, kind: 'inn' });
  await other.flush();
  other.close();
  wire.down = false;

  await until(() => old.live);
  expect(old.root).toBe(root);
  expect(innsOf(root)).toBe(1);
  await old.flush();
  expect(innsOf(game.stored(lord.id))).toBe(1);
});

test('time away is credited once, and its report waits for somebody who reads it', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  net.close();
  game.db.prepare('UPDATE cities SET at = at - 7200000 WHERE account = ?').run(lord.id);
  const before = game.stored(lord.id).time;
  await game.restart();
  const loot = { gold: 7000, goods: {}, mats: {} };
  game.play.order(lord.id, 0, '_raidBack', { trip: 1, loot, fame: 0, foe: 'Ada', boss: false });

  // The first snapshot is lost on its way.
  wire.judge = (way, kind) => (way === 'down' && kind === 'frame' ? 'cut' : 'pass');
  await expect(connect(lord.token)).rejects.toThrow('closed');
  wire.judge = () => 'pass';
  const { net: back, snap } = await enter(lord);
  const report = snap.off as OfflineReport;
  expect(report.away).toBeGreaterThan(7190);
  // What came home meanwhile the page carries out itself, and hears for its report how much gold that was.
  const brought = () => back.early.find(([{ c }]) => c === '_raidBack');
  await until(() => brought() !== undefined);
  expect(brought()?.slice(2)).toEqual([true, [7000]]);
  // Paid twice it would be two hours more.
  expect(back.root.time - before - report.seconds).toBeLessThan(3600);
  await back.flush();
  back.close();
  expect((await enter(lord)).snap.off).toBeUndefined();
});

test('a watcher sees what the lord does, through a broken connection and a new page, and can do nothing', async () => {
  const lord = await newLord();
  const { net: owner } = await enter(lord);
  await owner.flush();
  const { net: guest, snap } = await enter(await newLord(), lord.id);
  expect(snap.who).toBe(lord.name);
  // Of his own affairs he hears only who marches on him.
  await until(() => guest.news.last.war !== undefined);
  expect(guest.news.last.ally).toBeUndefined();
  owner.exec(0, 'build', { plot: 1, kind: 'inn' });
  await until(() => innsOf(guest.root) === 1);
  expect(guest.exec(0, 'build', { plot: 2, kind: 'market' })).toBeTypeOf('string');

  // Once a save contains them, orders aren't carried out once more for a guest whose line was renewed.
  const shut = owner.root.wall?.shut;
  owner.exec(0, 'gates', {});
  await until(() => guest.root.wall?.shut !== shut);
  await owner.flush();
  wire.cut();
  await until(() => guest.status === 'lost' && owner.status === 'lost');
  await until(() => guest.status === 'ok' && owner.live);
  expect([guest.root.wall?.shut, owner.root.wall?.shut]).toEqual([!shut, !shut]);
  await owner.flush();
  const { net: page } = await enter(lord);
  page.exec(0, 'tax', { rate: 0.15 });
  await until(() => guest.root.taxRate === 0.15);
  expect(innsOf(guest.root)).toBe(1);
  expect(wire.seen.filter((message) => message === 'up hello')).toHaveLength(3);
});

test('page, store and guest have the same city, though only what has changed is sent', async () => {
  const lord = await newLord();
  const { net: owner } = await enter(lord);
  await owner.flush();
  const { net: guest } = await enter(await newLord(), lord.id);
  const complaints = vi.spyOn(console, 'error');
  for (let minute = 0; minute < 3; minute++) {
    for (let tick = 0; tick < 1200; tick++) gameTick(owner.root, tick);
    await owner.flush(60_000);
    const { desk: _, ...sent } = JSON.parse(owner.last?.state ?? '') as City;
    expect(game.stored(lord.id)).toMatchObject(sent);
    await until(() => JSON.stringify(guest.seen) === JSON.stringify(sent));
  }
  expect(complaints).not.toHaveBeenCalled();
  complaints.mockRestore();
});

test('what a lord has just ordered counts for the server, though no save holds it yet', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  net.save = () => 0;
  const building = () => game.play.look(lord.id, { about: 'build', w: 0, plot: 1 });
  expect(await building()).toBe('nobuild');
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await until(() => game.play.towns.get(lord.id).commands.length === 1);
  expect(await building()).not.toBe('nobuild');
  // Nor does it matter whether his page is still there.
  net.close();
  await until(() => !game.play.present(lord.id));
  expect(await building()).not.toBe('nobuild');
});

test('a city answers the server with and without its lord, and he finds what it did', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const fame = net.root.fameBonus;
  const visit = () => game.play.ask(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });
  expect(await visit()).toBeNull();
  await net.flush();
  net.close();
  await until(() => !game.play.lords().some(({ account }) => account.id === lord.id));
  await game.restart();
  game.longGone(lord.id);

  expect(await game.play.ask(lord.id, 0, '_shield', { kind: 'nonsense' })).toBeTypeOf('string');
  expect(await visit()).toBeNull();
  expect(game.stored(lord.id).fameBonus).toBe(fame + 4);
  // He hears of it once, with its answers, as of all that waits for him.
  for (const heard of [['_shield', '_caravan'], []]) {
    const { net: back } = await enter(lord);
    await back.flush();
    expect(back.root.fameBonus).toBe(fame + 4);
    const news = back.early.filter(([{ c }]) => ['_shield', '_caravan'].includes(c));
    expect(news.map(([{ c }, answer, waited]) => [c, typeof answer, waited])).toEqual(
      heard.map((c) => [c, c === '_shield' ? 'string' : 'object', true]),
    );
    back.close();
  }
});

test('a city without its lord answers each order, also those that come while it is busy with another', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const fame = net.root.fameBonus;
  net.close();
  await until(() => !game.play.present(lord.id));
  game.longGone(lord.id);
  const answers: Promise<unknown>[] = [];
  for (let i = 0; i < 20; i++) {
    answers.push(game.play.ask(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false }));
    await new Promise((later) => setTimeout(later, 5));
  }
  expect(new Set(await Promise.all(answers))).toEqual(new Set([null]));
  expect(game.stored(lord.id).fameBonus).toBe(fame + 40);
});

test('what goes on to others counts only when it is stored, and one failed transaction orders nothing', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const treasury = game.stored(lord.id).treasury;
  const gift = { id: 1, gold: 100, goods: {}, to: 'Ada', name: 'Ada' };
  // The page says that it has paid and is gone before it is stored.
  wire.judge = (way, kind) => (way === 'up' && kind === 'frame' ? 'cut' : 'pass');
  const told = game.play.ask(lord.id, 0, '_fsend', gift);
  let noted = 0;
  const sent = game.play.sure(lord.id, 0, '_fsend', gift, (n) => {
    noted = n;
  });
  expect(await told).toEqual({ gold: 100, goods: {} });
  expect(game.stored(lord.id).treasury).toBeGreaterThan(treasury - 100);
  net.close();
  await game.restart();
  game.longGone(lord.id);
  expect(await game.play.sureOf(lord.id, '_fsend', noted)).toEqual({ gold: 100, goods: {} });
  expect(game.stored(lord.id).treasury).toBeLessThan(treasury - 150);
  expect(await Promise.race([sent, 'never answered'])).toBe('never answered');

  const orders = game.db.prepare('SELECT count(*) AS n FROM events WHERE account = ?');
  const before = orders.get(lord.id) as { n: number };
  expect(() =>
    game.play.together(() => {
      game.play.order(lord.id, 0, '_xbEnd', { time: 1 });
      throw new Error('no');
    }),
  ).toThrow('no');
  expect(orders.get(lord.id)).toMatchObject({ n: before.n });
  game.play.together(() => {
    game.play.order(lord.id, 0, '_xbEnd', { time: 1 });
    game.play.apart('A fault made on purpose', () => {
      game.play.order(lord.id, 0, '_xbEnd', { time: 2 });
      throw new Error('no');
    });
  });
  expect(orders.get(lord.id)).toMatchObject({ n: before.n + 1 });
  // Nobody goes without for good because the disk was full.
  game.db.prepare('PRAGMA max_page_count = 1').get();
  const fill = () => game.play.apart('A full disk', () => game.db.exec('CREATE TABLE heap AS SELECT zeroblob(9e6)'));
  try {
    expect(() => game.play.together(fill)).toThrow('full');
  } finally {
    game.db.prepare('PRAGMA max_page_count = 1000000000').get();
  }
  expect(await game.play.sure(lord.id, 0, '_fsend', gift)).toEqual({ gold: 100, goods: {} });
});

test('a hidden page stores its city, sleeps, and goes on where it was', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  net.exec(0, 'build', { plot: 1, kind: 'inn' });
  const [status, resync, back] = [vi.fn(), vi.fn(), vi.fn()];
  Object.assign(net, { onStatus: status, onResync: resync, onReconnect: back });
  hide(net, 50);
  await until(() => net.asleep && !net.online);
  expect(innsOf(game.stored(lord.id))).toBe(1);
  show(net);
  await until(() => net.live);
  expect(status).not.toHaveBeenCalled();
  expect(resync).not.toHaveBeenCalled();
  expect(back).toHaveBeenCalledOnce();
});

test('a page that comes back has been away before it does what was ordered meanwhile', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  hide(net, 50);
  await until(() => net.asleep && !net.online);
  net.at -= HOUR_MS;
  game.play.order(lord.id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });
  const told: string[] = [];
  net.onOffline = () => told.push('report');
  net.onSys = ({ c }) => told.push(c);
  show(net);
  await until(() => told.length > 1);
  expect(told).toEqual(['report', '_caravan']);
});

test("a device that slept with its page open is paid for the time that the server's clock tells, once", async () => {
  const { net } = await enter(await newLord());
  await net.flush();
  const reports: OfflineReport[] = [];
  net.onOffline = (report) => reports.push(report);
  // Nothing comes through the connection from before any more, nor does it end.
  let silent = true;
  wire.judge = (_way, kind) => {
    if (kind === 'hello') silent = false;
    return silent ? HOUR_MS : 'pass';
  };
  // The page's clock stood still meanwhile.
  const { now } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 8 * HOUR_MS);
  await until(() => reports.length > 0);
  expect(reports[0]?.away).toBeCloseTo(8 * HOUR_S, -2);
  await net.flush();
  // The server's clock was wrong, and is set right: the city doesn't stand still until then.
  clock.mockRestore();
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  const { steps } = net;
  await until(() => net.steps > steps + 20);
  expect([innsOf(net.root), reports.length]).toEqual([1, 1]);
});

test.each([
  ['on which nothing comes any more', 1],
  ['that falls silent before the server has answered its greeting', 2],
])('a connection %s, though it never ends, is given up for a new one', async (_, greetings) => {
  const { net } = await enter(await newLord());
  await net.flush();
  let hellos = 0;
  wire.judge = (_way, kind) => {
    if (kind === 'hello') hellos++;
    return hellos < greetings ? HOUR_MS : 'pass';
  };
  const asked = net.pingId;
  if (greetings > 1) wire.cut();
  await until(() => net.pingId > asked && hellos === greetings - 1);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 90_000);
  await until(() => hellos === greetings && net.live);
  vi.restoreAllMocks();
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await until(() => net.saved > 0);
});

test('whoever sends something long over a slow line hears that it is coming in', async () => {
  server.base = game.url;
  const { net } = await enter(await newLord());
  await net.flush();
  const { _socket: socket } = net.ws as unknown as { _socket: Duplex };
  // A frame of 64 KB begins: whatever the page says from now on is lost in it.
  socket.write(new Uint8Array([0x82, 0xfe, 0xff, 0xff, 0, 0, 0, 0]));
  const asked = net.pingId;
  net.silence = 8000;
  await until(() => net.pingId > asked && net.silence === 0);
  expect([net.status, net.pings.size > 0]).toEqual(['ok', true]);
});

test('a city that has lived ahead of the server gives way to the stored one, and keeps its orders', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const [{ time }, resync] = [net.root, vi.fn()];
  net.onResync = resync;
  net.offset += 12 * HOUR_MS;
  net.update();
  expect(net.root.time).toBeGreaterThan(time + 600);
  expect(net.exec(0, 'build', { plot: 1, kind: 'inn' })).toBeNull();
  await until(() => resync.mock.calls.length > 0);
  await net.flush();
  for (const city of [net.root, game.stored(lord.id)]) {
    expect([innsOf(city), city.time - time < 60]).toEqual([1, true]);
  }
  expect(resync).toHaveBeenCalledOnce();
});

test('signing out stores the last orders, and the token is worth nothing afterwards', async () => {
  const lord = await newLord();
  server.base = game.url;
  credentials.token = lord.token;
  const { net } = await enter(lord);
  await net.flush();
  net.exec(0, 'build', { plot: 1, kind: 'inn' });
  await signOut(net);
  expect(innsOf(game.stored(lord.id))).toBe(1);
  expect(credentials.token).toBe('');
  await expect(connect(lord.token)).rejects.toThrow('auth');
});

test('a page that has given up before its turn comes keeps nobody from his city', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const town = game.play.towns.get(lord.id);
  let goOn = (): void => {};
  town.turn = new Promise((done) => {
    goOn = done;
  });
  // Out of a tunnel come its greeting and its end at once.
  net.ws?.close();
  await until(() => net.ws === null && town.writer === null);
  net.open();
  await until(() => game.play.lords().some(({ account, page }) => account.id === lord.id && page !== ''));
  net.close();
  await until(() => game.play.lords().every(({ account }) => account.id !== lord.id));
  goOn();
  await town.turn;
  expect(game.play.present(lord.id)).toBe(false);
});

test('whoever signs out in a tunnel stays, also when it ends', async () => {
  const lord = await newLord();
  credentials.token = lord.token;
  const { net } = await enter(lord);
  await net.flush();
  // Calls still arrive, and nothing else does.
  wire.judge = () => 15_000;
  server.base = game.url;
  expect(await signOut(net)).toBe(false);
  expect(await game.ask('gemInfo', {}, lord.token)).not.toHaveProperty('err');
});

test("the server's time is known over a slow wire", async () => {
  wire.judge = () => 200;
  const { net } = await enter(await newLord());
  // The server's clock is that of this process, and may have been set since this began.
  const ahead = (): number => net.serverNow() - Date.now();
  expect(ahead()).toBeLessThan(-150);
  await until(() => net.samples > 1 && Math.abs(ahead()) < 50);
});

test('names, passwords and tokens are checked', async () => {
  const { name, token } = await newLord();
  const sign = (args: object) => game.ask('passwordSignIn', { mode: 'login', name, pass: 'stronghold', ...args });
  const join = (args: object) => sign({ mode: 'register', name: 'Newcomer', age: 1, ...args });
  expect(await join({ name: 'no spaces' })).toEqual({ err: 'name' });
  expect(await join({ name: 'sh1t_lord' })).toEqual({ err: 'rude' });
  expect(await join({ pass: 'short' })).toEqual({ err: 'pass' });
  expect(await join({ name: name.toUpperCase() })).toEqual({ err: 'taken' });
  expect(await sign({ name: 'Nobody' })).toEqual({ err: 'wrong' });
  expect(await join({ name: 'Şahin_Işık' })).toMatchObject({ name: 'Şahin_Işık' });
  expect(await join({ name: 'şahin_ışIK' })).toEqual({ err: 'taken' });
  expect(await sign({ name: 'S\u0327AHİN_IŞIK' })).toMatchObject({ name: 'Şahin_Işık' });

  const again = await sign({ name: name.toLowerCase() });
  expect(again.name).toBe(name);
  const other = String(again.token);
  expect(other).toMatch(/^[\w-]{40,}$/);
  expect(await game.ask('changePassword', { old: 'stronghold', pass: 'stronghold' }, token)).toEqual({ err: 'same' });
  expect(await game.ask('changePassword', { old: 'stronghold', pass: 'fortress' }, token)).toEqual({});
  await expect(connect(other)).rejects.toThrow('auth');

  const guesses = await Promise.all(Array.from({ length: 12 }, () => sign({ pass: 'guessing' })));
  expect(guesses.filter(({ err }) => err === 'locked')).toHaveLength(2);
  const store = JSON.stringify([
    game.db.prepare('SELECT * FROM accounts').all(),
    game.db.prepare('SELECT * FROM tokens').all(),
  ]);
  for (const secret of [token, other, 'stronghold', 'fortress']) expect(store).not.toContain(secret);
});

test('a new password shuts out whoever came with the old one, inside and at the door', async () => {
  const lord = await newLord();
  const sign = () => game.ask('passwordSignIn', { mode: 'login', name: lord.name, pass: 'stronghold' });
  const { net: intruder } = await enter({ ...lord, token: String((await sign()).token) });
  // They are let in one after the other, the last of them when the password is another.
  const crowd = Promise.all(Array.from({ length: 8 }, sign));
  const { changePassword } = game.play.accounts.operations;
  const change = { old: 'stronghold', pass: 'fortress' };
  expect(await changePassword(doors.accountOf(lord.token), change, '')).toEqual({});
  // He hasn't heard of it yet.
  intruder.chat('w', 'Mine!');
  const answers = await crowd;
  expect(answers.some(({ err }) => err === 'wrong')).toBe(true);
  expect(answers.filter(({ token }) => doors.accountOf(String(token)))).toEqual([]);
  await until(() => intruder.status === 'auth' && intruder.ws === null);
  const { w } = (await game.ask('chatHistory', {}, lord.token)) as unknown as ChatHistory;
  expect(w.filter(({ from }) => from)).toEqual([]);
});

test('one address makes only so many accounts a day, and the own machine any number', async () => {
  const join = (from: string, name: string) =>
    game.play.accounts.operations.passwordSignIn(null, { mode: 'register', name, pass: 'stronghold', age: 1 }, from);
  const many = (from: string, family: string) =>
    Promise.all(Array.from({ length: 52 }, (_, i) => join(from, `${family}${i}`)));
  const refused = (answers: unknown[]) => answers.filter((answer) => (answer as { err?: string }).err === 'regday');
  expect(refused(await many('203.0.113.7', 'Far'))).toHaveLength(2);
  expect(refused(await many('::ffff:127.0.0.1', 'Near'))).toHaveLength(0);
  // The whole server takes no more in this minute, and the next tests bring lords of their own.
  forget('newcomers');
});

test('who never heard that he was let in asks again, and nobody from elsewhere comes in by the same words', async () => {
  const join = (from: string) =>
    game.play.accounts.operations.passwordSignIn(
      null,
      { mode: 'register', name: 'Unheard', pass: '12345678', age: 1 },
      from,
    );
  for (const from of ['203.0.113.11', '203.0.113.11']) expect(await join(from)).toMatchObject({ name: 'Unheard' });
  expect(await join('203.0.113.12')).toEqual({ err: 'taken' });
});

test('two friends with one name and one password don’t come into one city', async () => {
  const join = (device: string) =>
    game.play.accounts.operations.passwordSignIn(
      null,
      { mode: 'register', name: 'Yusuf', pass: 'one for all', age: 1, device },
      '203.0.113.14',
    );
  const first = await join('his own');
  expect(first).toMatchObject({ name: 'Yusuf' });
  expect(await join('a friend’s')).toEqual({ err: 'taken' });
  // At one computer, too, once he has played there.
  expect(await join('his own')).toMatchObject({ name: 'Yusuf' });
  expect(doors.accountOf((first as { token: string }).token)).not.toBeNull();
  expect(await join('his own')).toEqual({ err: 'taken' });
});

test('a server that takes no newcomers still lets its lords in', async () => {
  const { name } = await newLord();
  const { passwordSignIn } = game.play.accounts.operations;
  const sign = (mode: 'register' | 'login', called: string) =>
    passwordSignIn(null, { mode, name: called, pass: 'stronghold', age: 1 }, '203.0.113.8');
  process.env.VANDRITH_NEWCOMERS = 'off';
  try {
    expect(await sign('register', 'Stranger')).toEqual({ err: 'closed' });
    expect(await sign('login', name)).toMatchObject({ name });
  } finally {
    delete process.env.VANDRITH_NEWCOMERS;
  }
});

test('guesses from elsewhere lock nobody out', async () => {
  const { name, token: left } = await newLord();
  const sign = (from: string, pass: string) =>
    game.play.accounts.operations.passwordSignIn(null, { mode: 'login', name, pass }, from);
  await Promise.all(Array.from({ length: 12 }, () => sign('203.0.113.9', 'guessing')));
  expect(await sign('203.0.113.9', 'stronghold')).toEqual({ err: 'locked' });
  const owner = await sign('198.51.100.4', 'stronghold');
  expect(owner).toMatchObject({ name });

  // Nor beside him, where he has signed in before; who guesses on his own device still comes to an end.
  const onHis = (pass: string) =>
    game.play.accounts.operations.passwordSignIn(
      null,
      { mode: 'login', name, pass, device: 'his own' },
      '203.0.113.10',
    );
  await onHis('stronghold');
  await Promise.all(Array.from({ length: 12 }, () => sign('203.0.113.10', 'guessing')));
  expect(await sign('203.0.113.10', 'stronghold')).toEqual({ err: 'locked' });
  expect(await onHis('stronghold')).toMatchObject({ name });
  await Promise.all(Array.from({ length: 12 }, () => onHis('guessing')));
  expect(await onHis('stronghold')).toEqual({ err: 'locked' });

  // Nor do those of somebody who has found a sign-in of his left open.
  const { changePassword } = game.play.accounts.operations;
  const change = (token: unknown, old: string) =>
    changePassword(doors.accountOf(String(token)), { old, pass: 'fortress' }, '');
  const guesses = await Promise.all(Array.from({ length: 11 }, () => change(left, 'guessing')));
  expect(guesses.at(-1)).toEqual({ err: 'limit' });
  expect(await change((owner as { token: string }).token, 'stronghold')).toEqual({});
  expect(doors.accountOf(left)).toBeNull();

  // Nor after he has guessed at his own password, and got a new one from whoever runs the server.
  await Promise.all(Array.from({ length: 12 }, () => onHis('guessing')));
  expect(await onHis('fortress')).toEqual({ err: 'locked' });
  await game.play.obey(['password', name], 'hearthstone');
  expect(await onHis('hearthstone')).toMatchObject({ name });
});

test('a crowd of unknown names keeps no lord waiting', async () => {
  const { name } = await newLord();
  let checked = 0;
  const sign = async (called: string, from: string) => {
    const args = { mode: 'login', name: called, pass: 'stronghold' };
    const answer = await game.play.accounts.operations.passwordSignIn(null, args, from);
    checked++;
    return answer;
  };
  const crowd = Array.from({ length: 40 }, (_, i) => sign(`Nobody${i}`, `203.0.113.${i}`));
  expect(await sign(name, '198.51.100.5')).toMatchObject({ name });
  // In a queue he would be the last.
  expect(checked).toBeLessThan(20);
  await Promise.all(crowd);
  // Nor when they all come from his own address.
  const beside = Array.from({ length: 40 }, (_, i) => sign(`Nobody${i}`, '198.51.100.6'));
  expect(await sign(name, '198.51.100.6')).toMatchObject({ name });
  await Promise.all(beside);
});

test('a city that cannot be read is left as it is, and the log says whose it is', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  net.close();
  await until(() => !game.play.present(lord.id));
  game.db.prepare("UPDATE cities SET state = x'1f8b00' WHERE account = ?").run(lord.id);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const refused = expect(connect(lord.token)).rejects.toThrow();
  await until(() => log.mock.calls.some(([line]) => String(line).includes(`City ${lord.id}: `)));
  log.mockRestore();
  wire.cut();
  await refused;
  const city = game.db.prepare('SELECT hex(state) AS state FROM cities WHERE account = ?').get(lord.id);
  expect(city).toMatchObject({ state: '1F8B00' });
});

test('a lord can read all that is stored about him, and no secret', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  await net.flush();
  const message = { op: 'send', cat: 'idea', text: 'More cats, please', dev: 'desk' };
  expect(await game.ask('feedback', message, lord.token)).toMatchObject({ ok: 1 });
  const own = await game.ask('myData', {}, lord.token);
  expect(own).toMatchObject({
    account: { id: lord.id, name: lord.name, made: expect.any(Number) },
    city: { treasury: expect.any(Number) },
    records: { feedback: [{ text: message.text, device: 'desk' }], tokens: [{ used: expect.any(Number) }] },
  });
  expect(JSON.stringify(own)).not.toMatch(/"(pass|hash)":/);
});

test('a deleted account leaves nothing behind and its sessions end', async () => {
  const lord = await newLord();
  const { net } = await enter(lord);
  const { net: guest } = await enter(await newLord(), lord.id);
  expect(await game.ask('deleteAccount', { name: 'Somebody' }, lord.token)).toEqual({ err: 'name' });
  const { deleteAccount } = game.play.accounts.operations;
  // Still on its way when he is gone.
  net.chat('w', 'Farewell!');
  expect(await deleteAccount(doors.accountOf(lord.token), { name: lord.name }, '')).toEqual({});
  await until(() => net.status === 'auth' && guest.status === 'nowatch' && net.ws === null);
  expect([...game.play.towns.all()].map(({ id }) => id)).not.toContain(lord.id);
  expect(game.db.prepare('SELECT * FROM cities WHERE account = ?').get(lord.id)).toBeUndefined();
});

test('the world hears a line once, a stranger no private one', async () => {
  const [ada, bo, cem] = [await newLord(), await newLord(), await newLord()];
  const heard: string[] = [];
  for (const lord of [ada, bo, cem]) {
    const { net } = await enter(lord);
    net.listen('chat', ({ text, ref = '' }) => heard.push(`${lord.name}: ${text}${ref}`));
    net.listen('chatErr', ({ err, ref = '' }) => heard.push(`${lord.name}: ${err}${ref}`));
  }
  const [from] = sessions;
  from?.chat('w', ' hail ', undefined, '!');
  // His page has lost the answer.
  from?.chat('w', ' hail ', undefined, '!');
  from?.chat('p', 'psst', bo.id);
  from?.chat('p', 'psst', 999_999, '?');
  from?.chat('a', 'friends?');
  await until(() => heard.length === 8);
  const lines = [`${ada.name}: hail!`, `${ada.name}: hail!`, `${bo.name}: hail`, `${cem.name}: hail`];
  const answers = [`${ada.name}: psst`, `${bo.name}: psst`, `${ada.name}: nouser?`, `${ada.name}: noally`];
  expect(heard.sort()).toEqual([...lines, ...answers].sort());
});
