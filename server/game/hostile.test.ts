import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { City } from '../../src/core/types/city';
import { server } from '../../src/net/address';
import { connect, type GameSession } from '../../src/net/session';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { grownCity } from '../../tools/bench/growncity';

/** Clients that send what no honest one does: they harm nobody else, and the server goes on. */

vi.setConfig({ testTimeout: 60_000, hookTimeout: 60_000 });
useSockets();
const game = new RealGame();
const grown = grownCity(12, 1);
let sessions: GameSession[] = [];
let lords = 0;

beforeAll(async () => {
  await game.open();
  server.base = game.url;
});
afterEach(() => {
  for (const session of sessions) session.close();
  sessions = [];
});
afterAll(() => game.close());

interface Lord {
  readonly id: number;
  readonly token: string;
  readonly net: GameSession;
  ask(name: string, args?: object): Promise<Record<string, unknown>>;
}

const until = (check: () => unknown, ms = 30_000): Promise<void> =>
  vi.waitFor(() => expect(check()).toBeTruthy(), { timeout: ms, interval: 50 });

async function enter(token: string, watch: number | null = null): Promise<GameSession> {
  const { net } = await connect(token, watch);
  sessions.push(net);
  return net;
}

/** A lord in a grown city on the map, without a shield. */
async function newLord(): Promise<Lord> {
  const name = `Rogue${++lords}`;
  const token = String(
    (await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 })).token,
  );
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  const net = await enter(token);
  Object.assign(net.root, structuredClone(grown), { sync: net.root.sync });
  const ask = (operation: string, args: object = {}) => game.ask(operation, args, token);
  for (let y = 420; y < 700; y += 12) if (!(await ask('foundCity', { x: 500 + 20 * lords, y })).err) break;
  await store(net);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  return { id, token, net, ask };
}

async function store(net: GameSession): Promise<void> {
  const no = net.save(true);
  await until(() => net.saved >= no);
}

function storedCity({ id }: Lord): City {
  const { state } = game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
  return JSON.parse(gunzipSync(state).toString()) as City;
}

/** The client answers an order of the server with this instead. */
function forge(net: GameSession, c: string, answer: (honest: unknown) => unknown): void {
  const send = net.send.bind(net);
  const orders = new Map<number, string>();
  const honest = net.res.set.bind(net.res);
  net.res.set = (n, r) => honest(n, orders.get(n) === c ? answer(r) : r);
  net.send = (message) => {
    const { t, n } = message as { t: string; n: number };
    if (t !== 'evr') return send(message);
    const row = game.db.prepare('SELECT c FROM events WHERE n = ? ORDER BY rowid DESC').all(n) as { c: string }[];
    if (row.some((event) => event.c === c)) orders.set(n, c);
    return send(orders.has(n) ? { ...message, r: answer(message.r) } : message);
  };
}

const deep = `${'['.repeat(200_000)}${']'.repeat(200_000)}`;

test.each([
  ['a type that is none', '{"t":{"toString":0}}'],
  ['an answer to no number', '{"t":"evr","n":{"toString":0},"r":1}'],
  ['a line to nobody', '{"t":"chat","ch":"p","text":"psst","to":{"toString":0}}'],
  ['a ping without a bottom', `{"t":"ping","id":${deep}}`],
  ['an order without a bottom', `{"t":"cmd","k":1,"w":0,"c":"tax","a":${deep}}`],
  ['no message at all', 'null'],
])('%s is no harm to anybody else', async (_what, message) => {
  const { net, id } = await newLord();
  const guest = await enter((await newLord()).token, id);
  net.ws?.send(message);
  const pongs = guest.samples;
  guest.send({ t: 'ping', id: guest.pingId });
  await until(() => guest.samples >= pongs && guest.online);
  expect((await game.ask('fetchWorld', {}, net.token)).placed).toBe(true);
});

const MARKUP = '<img src=x onerror=alert(1)>';

test('what a broken save becomes is a sound city, for the store and for those who watch it', async () => {
  const lord = await newLord();
  const { net } = lord;
  const root = net.root as unknown as Record<string, never> & City;
  const [first, second, third] = root.heroes;
  Object.assign(first ?? {}, { level: 1e308, training: 1e308 });
  Object.assign(second ?? {}, { level: MARKUP, name: MARKUP });
  Object.assign(third ?? {}, { rank: MARKUP });
  Object.assign(root.plots[1] ?? {}, { level: MARKUP, build: { end: 1, to: MARKUP } });
  Object.assign(root, { wall: { lv: MARKUP, hp: 1 }, heroes: [...root.heroes, null] });
  await store(net);

  const city = storedCity(lord);
  expect(city.heroes).toHaveLength(grown.heroes.length);
  expect(city.heroes.every(({ level }) => level >= 1 && level <= 500)).toBe(true);
  expect(city.plots[1]?.level).toBe(0);
  const { root: seen } = await enter((await newLord()).token, lord.id);
  expect(JSON.stringify(seen)).not.toMatch(/<|onerror=alert\(1\)>/);

  net.rank('power', -1);
  const scores = game.db.prepare("SELECT score FROM scores WHERE board = 'power' AND account = ?");
  await until(() => scores.get(lord.id));
  expect(scores.get(lord.id)).toMatchObject({ score: expect.any(Number) });
});

test('a scout comes back from a city that was stored broken', async () => {
  const [watcher, lord] = [await newLord(), await newLord()];
  const broken = { ...storedCity(lord), heroes: [null, { level: MARKUP }], wall: { lv: MARKUP } };
  lord.net.close();
  await until(() => !game.play.lords().some(({ account }) => account.id === lord.id));
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify(broken)), lord.id);
  game.db
    .prepare('INSERT INTO scouts (account, target, depart, arrive, lv) VALUES (?, ?, 0, ?, 9)')
    .run(watcher.id, lord.id, Date.now() + 3_600_000);
  await game.restart();
  game.db.prepare('UPDATE scouts SET arrive = 0').run();
  await vi.waitFor(async () => expect((await watcher.ask('fetchWarReports')).list).toHaveLength(1), 40_000);
  const [{ id }] = (await watcher.ask('fetchWarReports')).list as [{ id: number }];
  expect(await watcher.ask('fetchWarReport', { id })).toMatchObject({ intel: { heroes: 0, wall: expect.any(Number) } });
});

test('a save can know of no event that was never sent', async () => {
  const { net, id } = await newLord();
  const { sync } = net.root;
  net.root.sync = { ep: 0, ...sync, ev: Number.MAX_SAFE_INTEGER };
  const refused = net.save(true);
  await new Promise((done) => setTimeout(done, 1000));
  expect(net.saved).toBeLessThan(refused);
  net.root.sync = sync;
  await store(net);
  expect(game.play.towns.get(id).ev).toBeLessThan(1000);
  game.play.order(id, 0, '_caravan', { direction: 'from', name: 'Ada', fame: 2, robbed: false });
});

test('a party is no stronger than the heroes that the server has stored', async () => {
  const lord = await newLord();
  forge(lord.net, '_march', (party) =>
    (party as object[]).map((fighter) => ({ ...fighter, cd: 0, atk: 1e300, hp: 1e300, level: 1e100 })),
  );
  const ids = grown.heroes.slice(0, 3).map(({ id }) => id);
  expect(await lord.ask('sendBossAttack', { tier: 0, ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  await vi.waitFor(async () => expect((await lord.ask('fetchWarReports')).list).toHaveLength(1), 30_000);
  const [{ id }] = (await lord.ask('fetchWarReports')).list as [{ id: number }];
  const { att } = (await lord.ask('fetchWarReport', { id })) as unknown as { att: { atk: number; cd: number }[] };
  expect(att).toHaveLength(3);
  for (const { atk, cd } of att) expect(atk / cd).toBeLessThan(1e6);
});

test.each([
  ['nonsense', () => ({})],
  [
    'markup',
    (battle: unknown) => ({
      ...(battle as object),
      fame: MARKUP,
      why: { home: MARKUP, tac: [MARKUP], mv: [[MARKUP]] },
    }),
  ],
  ['half a battle', () => ({ won: true, loot: { gold: 1e12 } })],
])('raiders of a city that answers %s fight it as it is stored, and come home', async (_what, answer) => {
  const [raider, victim] = [await newLord(), await newLord()];
  forge(victim.net, '_raidHit', answer);
  const ids = grown.heroes.slice(0, 4).map(({ id }) => id);
  expect(await raider.ask('sendRaid', { to: victim.id, part: 'treasury', ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  await vi.waitFor(async () => expect((await raider.ask('fetchWarReports')).list).toHaveLength(1), 40_000);
  const [{ id, gold }] = (await raider.ask('fetchWarReports')).list as [{ id: number; gold: number }];
  expect(gold).toBeLessThan(grown.treasury);
  const report = await raider.ask('fetchWarReport', { id });
  expect(report).toMatchObject({ att: { length: 4 }, fame: expect.any(Number) });
  expect(JSON.stringify(report)).not.toContain('<img');
});

test('heroes who fell abroad can be raised when their time is over, also after a new start', async () => {
  const [raider, victim] = [await newLord(), await newLord()];
  const state = storedCity(victim);
  for (const hero of state.heroes) hero.level = 300;
  victim.net.close();
  await until(() => !game.play.lords().some(({ account }) => account.id === victim.id));
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify(state)), victim.id);
  const ids = grown.heroes.slice(0, 4).map(({ id }) => id);
  expect(await raider.ask('sendRaid', { to: victim.id, part: 'treasury', ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  const locked = () => raider.net.root.heroes.filter(({ lock }) => lock !== undefined);
  await until(() => locked().length > 0, 45_000);
  for (const { lock = 0 } of locked()) expect(lock - Date.now()).toBeGreaterThan(6 * 3_590_000);

  await game.restart();
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 7 * 3_600_000);
  await until(() => game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_unlock'").get(raider.id));
  now.mockRestore();
  await until(() => raider.net.live && locked().length === 0);
});

test('a boss falls also when some who wounded it are gone', async () => {
  const lord = await newLord();
  const weak = `UPDATE map_bosses SET boss = json_set(boss, '$.hp', 1, '$.damage', json('{"999999":500}')) WHERE tier = 0`;
  await game.play.close();
  game.db.prepare(weak).run();
  await game.restart();
  await until(() => lord.net.live);
  const ids = grown.heroes.slice(0, 3).map(({ id }) => id);
  expect(await lord.ask('sendBossAttack', { tier: 0, ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  const prize = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_wbPrize'");
  await until(() => prize.get(lord.id), 40_000);
  expect(game.db.prepare("SELECT boss ->> 'dead' AS dead FROM map_bosses WHERE tier = 0").get()).toMatchObject({
    dead: expect.any(Number),
  });
});
