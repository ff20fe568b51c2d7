import { gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import { server } from '../../src/net/address';
import type { ChatMessage } from '../../src/net/records/chat';
import { connect, type GameSession } from '../../src/net/session';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { grownCity } from '../../tools/bench/growncity';
import { soldierOf } from './keep/desk';
import { newWar } from './keep/garrison';

/** Clients that send what no honest one does: they harm nobody else, and the server goes on. */

useSockets();
const game = new RealGame();
const grown = grownCity(12, 1);
/** Of the New Realm, with a lookout. */
const land = grownCity(6, 0.1, { x: 168, y: 525 });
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
  readonly name: string;
  readonly token: string;
  readonly net: GameSession;
  ask(name: string, args?: object): Promise<Record<string, unknown>>;
}

const until = (check: () => unknown): Promise<void> =>
  vi.waitFor(() => expect(check()).toBeTruthy(), { timeout: 60_000, interval: 50 });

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
  return { id, name, token, net, ask };
}

/** The same with a city in the New Realm and gold enough for everything. */
async function newSettler(): Promise<Lord> {
  const lord = await newLord();
  Object.assign(lord.net.root, { realm: structuredClone(land), treasury: 1e9 });
  await store(lord.net);
  return lord;
}

async function store(net: GameSession): Promise<void> {
  const no = net.save(true);
  await until(() => net.saved >= no);
}

/** The client answers an order of the server with this instead. */
function forge({ id, net }: Lord, c: string, answer: (honest: unknown) => unknown): void {
  const send = net.send.bind(net);
  const orders = new Map<number, string>();
  const honest = net.res.set.bind(net.res);
  net.res.set = (n, r) => honest(n, orders.get(n) === c ? answer(r) : r);
  net.send = (message) => {
    const { t, n } = message as { t: string; n: number };
    if (t !== 'evr') return send(message);
    const row = game.db.prepare('SELECT c FROM events WHERE account = ? AND n = ?').all(id, n) as { c: string }[];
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

test('signs that nobody sees come into no chat', async () => {
  const { net, ask } = await newLord();
  for (const text of ['\u202e\u0000', 'Ho\u202e\n\u0007ney 👨‍🌾'])
    net.ws?.send(JSON.stringify({ t: 'chat', ch: 'w', text }));
  // The server itself may have called to a war.
  const said = async () => ((await ask('chatHistory')).w as ChatMessage[]).flatMap(({ text }) => text ?? []);
  await vi.waitFor(async () => expect(await said()).toEqual(['Honey 👨‍🌾']), 60_000);
});

test.each([
  ['setTactic', { key: { toString: 0 }, side: 'att', tac: 'storm' }],
  ['courtOp', { op: 'unbond', to: { valueOf: 0, toString: 0 } }],
  ['courtOp', { op: [{ toString: 0 }] }],
])('%s refuses what can be no text', async (name, args) => {
  const { net } = await newLord();
  const headers = { authorization: `Bearer ${net.token}` };
  const answer = await fetch(`${game.url}/api/op/${name}`, { method: 'POST', headers, body: JSON.stringify(args) });
  expect(answer.status).toBe(400);
});

// What would cost the server seconds, or its memory

const lists = `[${'[],'.repeat(300_000)}[]]`;
/** The marks of one letter have an order, and finding it takes the square of their number. */
const accents = `e${'\u0301\u0316'.repeat(200_000)}`;

const post = (name: string, body: string, token = ''): Promise<Response> =>
  fetch(`${game.url}/api/op/${name}`, { method: 'POST', headers: { authorization: `Bearer ${token}` }, body });

test.each<[string, string, boolean, string, number]>([
  ['a stranger with a long name', 'passwordSignIn', false, JSON.stringify({ mode: 'login', name: accents }), 400],
  ['a stranger who calls nobody', 'nobody', false, `{"a":${lists}}`, 200],
  ['a lord with hundreds of thousands of lists', 'fetchWorld', true, `{"a":${lists}}`, 400],
  ['a lord who looks for a long name', 'friendsOp', true, JSON.stringify({ op: 'add', name: accents }), 200],
])('%s is answered at once', async (_who, name, signedIn, body, status) => {
  const token = signedIn ? (await newLord()).net.token : '';
  await post(name, '{}', token);
  const { user } = process.cpuUsage();
  expect((await post(name, body, token)).status).toBe(status);
  // The threads of the rules count, too.
  expect((process.cpuUsage().user - user) / 1e6).toBeLessThan(3);
});

test('a page that tells nobody’s name may tell fifty steps at once', async () => {
  const list = Array.from({ length: 50 }, (_, i) => [
    'window',
    'a1b2c3',
    Date.now(),
    { id: 'build', sec: i, ok: true },
  ]);
  expect((await post('usageEvents', JSON.stringify({ tid: 'a1b2c3', list }))).status).toBe(200);
});

test('whoever can’t stay may send nothing packed, which could be a thousand times as much', async () => {
  const packing = async (token: string): Promise<string> => {
    const ws = new WebSocket(`${game.url.replace('http', 'ws')}/ws?v=1`, ['vd', `vd.${token}`]);
    await new Promise((open) => ws.addEventListener('open', open));
    ws.close();
    return ws.extensions;
  };
  const { net } = await newLord();
  expect([await packing(net.token), await packing('nobody')]).toEqual([expect.stringContaining('deflate'), '']);
});

test('who says again and again that he has come hears only once how everything stands', async () => {
  const { net } = await newLord();
  const { sync } = net.root;
  const heard = vi.fn();
  net.listen('season', heard);
  for (let i = 0; i < 100; i++) net.send({ t: 'hello', pg: net.page, live: true, ep: sync?.ep, ev: sync?.ev, res: [] });
  net.neighAsk();
  await until(() => net.news.last.neigh);
  expect(heard.mock.calls.length).toBeLessThan(5);
});

test('a message of countless lists ends its connection', async () => {
  const { net } = await newLord();
  const { ws } = net;
  net.ws?.send(`{"t":"ping","id":${lists}}`);
  await until(() => net.ws !== ws);
});

test('whoever sends a thousand heavy messages at once is cut off after some of them', async () => {
  const { net } = await newLord();
  const heard = vi.spyOn(game.play.towns, 'get');
  const { ws } = net;
  const heavy = JSON.stringify({ t: 'evr', n: 0, r: Array.from({ length: 20_000 }, () => []) });
  for (let i = 0; i < 1000; i++) ws?.send(heavy);
  await until(() => net.ws !== ws);
  expect(heard.mock.calls.length).toBeLessThan(200);
  heard.mockRestore();
});

test('all orders of a city that no save contains yet have one limit', async () => {
  const { net, id } = await newLord();
  const order = `[${'[],'.repeat(3000)}[]]`;
  for (let k = 1; k <= 20; k++) net.ws?.send(`{"t":"cmd","k":${1e6 + k},"w":0,"c":"tax","a":${order}}`);
  net.ws?.send(`{"t":"cmd","k":${1e6 + 21},"w":0,"c":"tax","a":[0.1]}`);
  const town = game.play.towns.get(id);
  await until(() => town.commands.at(-1)?.k === 1e6 + 21);
  expect(town.commands.length).toBeLessThan(10);
});

test('what a save had to lose is kept nowhere, and the next one comes whole', async () => {
  const { net, id } = await newLord();
  Object.assign(net.root.heroes[0] ?? {}, { name: MARKUP });
  await store(net);
  const link = game.play.towns.get(id).writer;
  expect([link?.last, net.last?.known]).toEqual([null, false]);
  Object.assign(net.root.heroes[0] ?? {}, { name: 'Ada' });
  await store(net);
  expect([link?.last?.no, net.last?.known]).toEqual([net.saved, true]);
});

test('guesses from one line count together, whatever addresses it has', async () => {
  const { name } = await newLord();
  const guess = async (from: string, pass: string): Promise<unknown> => {
    const body = JSON.stringify({ mode: 'login', name, pass });
    const request = { method: 'POST', headers: { 'x-forwarded-for': from }, body };
    return ((await (await fetch(`${game.url}/api/op/passwordSignIn`, request)).json()) as { err?: string }).err;
  };
  for (let i = 1; i <= 10; i++) expect(await guess(`2001:db8:5:6::${i}`, 'guessing')).toBe('wrong');
  expect(await guess('2001:db8:5:6:7:8:9:a', 'stronghold')).toBe('locked');
  expect(await guess('2001:db8:5:7::1', 'stronghold')).toBeUndefined();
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

  const city = game.stored(lord.id);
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
  const broken = { ...game.stored(lord.id), heroes: [null, { level: MARKUP }], wall: { lv: MARKUP } };
  lord.net.close();
  await until(() => !game.play.lords().some(({ account }) => account.id === lord.id));
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify(broken)), lord.id);
  game.db
    .prepare('INSERT INTO scouts (account, target, depart, arrive, lv) VALUES (?, ?, 0, ?, 9)')
    .run(watcher.id, lord.id, Date.now() + HOUR_MS);
  await game.restart();
  game.db.prepare('UPDATE scouts SET arrive = 0').run();
  await vi.waitFor(async () => expect((await watcher.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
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

test('a small packed save of millions of values is not stored', async () => {
  const lord = await newLord();
  const { net } = lord;
  Object.assign(net.root, { junk: Array.from({ length: 2_000_000 }, () => []) });
  const refused = net.save(true);
  const pongs = net.samples;
  net.send({ t: 'ping', id: net.pingId });
  await until(() => net.samples > pongs);
  await game.play.towns.get(lord.id).turn;
  expect(net.saved).toBeLessThan(refused);
  expect(game.stored(lord.id)).not.toHaveProperty('junk');
});

test('visits in crowds give way to each other, and keep no lord from his city', async () => {
  const [guest, host] = [await newLord(), await newLord()];
  const visits: GameSession[] = [];
  for (let i = 0; i < 7; i++) visits.push(await enter(guest.token, host.id));
  await until(() => visits.filter(({ status }) => status === 'nowatch').length === 3);
  expect([guest.net.live, host.net.live]).toEqual([true, true]);
  await store(host.net);
});

test('an order as long as a book is not kept', async () => {
  const { net, id } = await newLord();
  const order = (k: number, text: string): string => JSON.stringify({ t: 'cmd', k, w: 0, c: 'tax', a: [text] });
  net.ws?.send(order(1e6, 'x'.repeat(100_000)));
  net.ws?.send(order(1e6 + 1, 'x'));
  const { commands } = game.play.towns.get(id);
  await until(() => commands.length);
  expect(commands).toMatchObject([{ k: 1e6 + 1 }]);
});

test('a party is no stronger than the heroes that the server has stored', async () => {
  const lord = await newLord();
  forge(lord, '_march', (party) =>
    (party as object[]).map((fighter) => ({ ...fighter, cd: 0, atk: 1e300, hp: 1e300, level: 1e100 })),
  );
  const ids = grown.heroes.slice(0, 3).map(({ id }) => id);
  expect(await lord.ask('sendBossAttack', { tier: 0, ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  await vi.waitFor(async () => expect((await lord.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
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
  forge(victim, '_raidHit', answer);
  const ids = grown.heroes.slice(0, 4).map(({ id }) => id);
  expect(await raider.ask('sendRaid', { to: victim.id, part: 'treasury', ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  await vi.waitFor(async () => expect((await raider.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
  const [{ id, gold }] = (await raider.ask('fetchWarReports')).list as [{ id: number; gold: number }];
  expect(gold).toBeLessThan(grown.treasury);
  const report = await raider.ask('fetchWarReport', { id });
  expect(report).toMatchObject({ att: { length: 4 }, fame: expect.any(Number) });
  expect(JSON.stringify(report)).not.toContain('<img');
});

test('heroes who fell abroad can be raised when their time is over, also after a new start', async () => {
  const [raider, victim] = [await newLord(), await newLord()];
  const state = game.stored(victim.id);
  for (const hero of state.heroes) hero.level = 300;
  victim.net.close();
  await until(() => !game.play.lords().some(({ account }) => account.id === victim.id));
  game.longGone(victim.id);
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify(state)), victim.id);
  const ids = grown.heroes.slice(0, 4).map(({ id }) => id);
  expect(await raider.ask('sendRaid', { to: victim.id, part: 'treasury', ids, w: 0 })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  const locked = () => raider.net.root.heroes.filter(({ lock }) => lock !== undefined);
  await until(() => locked().length > 0);
  for (const { lock = 0 } of locked()) expect(lock - Date.now()).toBeGreaterThan(6 * 3_590_000);

  await game.restart();
  const now = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 7 * HOUR_MS);
  await until(() => game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_unlock'").get(raider.id));
  now.mockRestore();
  await until(() => raider.net.live && locked().length === 0);
});

test('a boss falls also when some who wounded it are gone, and although it heals at every moment', async () => {
  const lord = await newLord();
  const ids = grown.heroes.slice(0, 3).map(({ id }) => id);
  expect(await lord.ask('sendBossAttack', { tier: 0, ids, w: 0 })).toEqual({});
  const weak = `'$.hp', 1, '$.max', 1e8, '$.at', ?, '$.damage', json('{"999999":500}')`;
  game.db.prepare(`UPDATE map_bosses SET boss = json_set(boss, ${weak}) WHERE tier = 0`).run(Date.now());
  // The server takes its time to reckon how the fight ends.
  const now = Date.now.bind(Date);
  let late = 0;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + ++late);
  game.db.prepare('UPDATE trips SET due = 0').run();
  const prize = game.db.prepare("SELECT 1 FROM events WHERE account = ? AND c = '_wbPrize'");
  await until(() => prize.get(lord.id));
  clock.mockRestore();
  expect(game.db.prepare("SELECT boss ->> 'dead' AS dead FROM map_bosses WHERE tier = 0").get()).toMatchObject({
    dead: expect.any(Number),
  });
});

// One prize, one coin, one hero

test.each([
  // None at all during the Raid Hour.
  ['a shield', 'requestShield', () => ({ kind: 's2' })],
  ['a scout', 'sendScout', ({ id }: Lord) => ({ to: id })],
])('%s that is asked for many times in one moment comes once', async (_what, call, args) => {
  const [lord, foe] = [await newSettler(), await newLord()];
  const answers = await Promise.all(Array.from({ length: 5 }, () => lord.ask(call, args(foe))));
  expect(answers.filter(({ err }) => !err).length).toBeLessThan(2);
});

test('a hero is in one place at a time, and only one, whatever his city says', async () => {
  const lord = await newSettler();
  const { id, ask } = lord;
  let party: unknown;
  forge(lord, '_march', (honest) => (party ??= honest));
  const march = { tier: 1, ids: grown.heroes.slice(0, 3).map((hero) => hero.id), w: 0 };
  expect(await ask('sendBossAttack', march)).toEqual({});
  expect(await ask('sendBossAttack', march)).toEqual({ err: 'busy' });

  forge(lord, '_pvpGo', (honest) => {
    const side = honest as { f: object[] };
    return { ...side, f: side.f.map(() => side.f[0]) };
  });
  const foes = game.db.prepare('SELECT foes FROM arena_foes WHERE account = ?');
  await until(() => foes.get(id));
  const [foe] = JSON.parse((foes.get(id) as { foes: string }).foes) as { id: number }[];
  expect(await ask('pvpArenaFight', { foe: foe?.id, rev: 0 })).toEqual({});
  const fought = game.db.prepare("SELECT json_array_length(input, '$.a.f') AS n FROM arena_fights WHERE att = ?");
  await until(() => fought.get(id));
  expect(fought.get(id)).toMatchObject({ n: 1 });
});

// Whoever deletes his account in the middle of something

type Begun = () => unknown;
const tripState = ({ id }: Lord): unknown =>
  (game.db.prepare("SELECT trip ->> 'state' AS state FROM trips WHERE account = ?").get(id) as { state: string }).state;

async function raidOn(raider: Lord, victim: Lord): Promise<Begun> {
  const ids = grown.heroes.slice(0, 4).map(({ id }) => id);
  expect(await raider.ask('sendRaid', { to: victim.id, part: 'treasury', ids, w: 0 })).toEqual({});
  return () => tripState(raider) === 'back';
}

async function saleTo(seller: Lord, buyer: Lord): Promise<Begun> {
  const { db } = game;
  db.prepare('INSERT OR REPLACE INTO token_purses (account, n, terms) VALUES (?, 1e9, 1)').run(buyer.id);
  const copy = db.prepare("INSERT INTO token_copies (look, serial, account) VALUES ('keep.cometfire', 1, ?)");
  const { lastInsertRowid } = copy.run(seller.id);
  const listing = db.prepare('INSERT INTO token_listings (copy, account, pvn, busy) VALUES (?, ?, 500, 0)');
  const id = Number(listing.run(lastInsertRowid, seller.id).lastInsertRowid);
  expect(await buyer.ask('tokOp', { op: 'mbuy', id })).toEqual({});
  return () => (db.prepare('SELECT busy FROM token_listings WHERE id = ?').get(id) as { busy: number }).busy === 0;
}

/** The one who stays has yet to send his team when the other goes. */
async function duelWith(stays: Lord, goes: Lord): Promise<Begun> {
  const { net } = stays;
  const foes = game.db.prepare('SELECT 1 FROM arena_foes WHERE account = ?');
  await until(() => foes.get(stays.id));
  const meet = "UPDATE arena_foes SET foes = json_set(foes, '$[0].id', ?, '$[0].ai', json('false')) WHERE account = ?";
  game.db.prepare(meet).run(goes.id, stays.id);
  const news = vi.fn();
  net.listen('pvp', ({ event }) => event && news(event));
  const held = vi.spyOn(net, 'send').mockReturnValue();
  expect(await stays.ask('pvpArenaFight', { foe: goes.id, rev: 0 })).toEqual({});
  await until(() => held.mock.calls.some(([{ t }]) => t === 'evr'));
  return () => {
    const late = held.mock.calls.map(([message]) => message);
    held.mockRestore();
    for (const message of late) net.send(message);
    return news.mock.calls.some(([{ err }]) => err === 'foe');
  };
}

/** Both have heroes everywhere in a keep of their alliance when the horn calls. */
async function keepWith(stays: Lord, goes: Lord): Promise<Begun> {
  const { db } = game;
  const made = db
    .prepare("INSERT INTO alliances (tag, name, fold, made) VALUES ('KPR', 'Keepers', 'keepers', 0)")
    .run();
  const ally = Number(made.lastInsertRowid);
  const join = db.prepare("INSERT INTO members (account, ally, role, joined) VALUES (?, ?, 'leader', 0)");
  for (const { id } of [stays, goes]) join.run(id, ally);
  const now = Date.now();
  const war = newWar();
  Object.assign(war, { week: 'now', state: 'muster', muster: now, from: now + HOUR_MS, to: now + 7_200_000 });
  const [keep] = war.keeps;
  const [mine] = war.mines;
  const { id: lord, name } = goes;
  const band = { lord, name, ally, keep: 0 as const };
  const heroes = [soldierOf(war, lord, { name: 'Ada', cls: 'mage', level: 9, hp: 9, atk: 9, cd: 1, heroId: 1 })];
  keep.owner = ally;
  keep.hunters = [{ lord, name, room: 0, dmg: 5, n: 1, heroes: [1] }];
  mine.shifts = [{ lord, name, hero: 1, heroName: 'Ada', level: 9, gallery: 0, from: now, until: now + HOUR_MS }];
  war.posts = [{ ...band, id: 1e6, zone: keep.zones.length, heroes }];
  war.delves = [{ ...band, id: 1e6, owner: 0, heroes, guards: [], dl: now }];
  await game.play.close();
  db.prepare('INSERT OR REPLACE INTO keep_state (id, war) VALUES (1, ?)').run(JSON.stringify(war));
  db.prepare('INSERT OR REPLACE INTO keep_clock (id, at) VALUES (1, ?)').run(now);
  await game.restart();
  await until(() => stays.net.live && goes.net.live);
  return async () => {
    const { keeps, life, dig } = await stays.ask('fetchKeepInfo');
    expect({ pass: (keeps as { pass: object }[])[0]?.pass, life, dig }).toMatchObject({
      pass: { n: 0, in: 0 },
      life: [{ rows: [] }],
      dig: [{ gal: [[0, expect.any(Number)], {}, {}] }],
    });
    return true;
  };
}

test.each([
  ['a raid on him', raidOn],
  ['a sale to him', saleTo],
  ['a duel with him', duelWith],
  ['the war for a keep that he guards', keepWith],
])("%s doesn't stand still when a lord has left the game", async (_what, begin) => {
  const [stays, goes] = [await newSettler(), await newSettler()];
  const goesOn = await begin(stays, goes);
  expect(await goes.ask('deleteAccount', { name: goes.name })).toEqual({});
  game.db.prepare('UPDATE trips SET due = 0').run();
  await vi.waitFor(async () => expect(await goesOn()).toBe(true), { timeout: 60_000, interval: 100 });
});

test('a page that forgets at once what it is told makes the server write nothing without end', async () => {
  const { id, net } = await newLord();
  const told = game.db.prepare("SELECT count(*) AS n FROM events WHERE account = ? AND c = '_site'");
  const before = (told.get(id) as { n: number }).n;
  for (let i = 0; i < 10; i++) {
    delete net.root.site;
    await store(net);
    // The server looks a moment later.
    await new Promise((done) => setTimeout(done, 200));
  }
  expect((told.get(id) as { n: number }).n - before).toBeLessThanOrEqual(1);
});
