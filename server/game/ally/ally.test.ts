import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { City } from '../../../src/core/types/city';
import { server } from '../../../src/net/address';
import type { AllianceRecord, AllianceState } from '../../../src/net/records/alliance';
import type { ChatMessage } from '../../../src/net/records/chat';
import { connect, type GameSession } from '../../../src/net/session';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';

/** Lords found an alliance and live in it: through the calls and the socket of the real server, as a page does it. */

vi.setConfig({ testTimeout: 90_000, hookTimeout: 90_000 });
useSockets();
const game = new RealGame();
let sessions: GameSession[] = [];
let frames: NodeJS.Timeout;

beforeAll(async () => {
  await game.open();
  server.base = game.url;
  frames = setInterval(() => {
    for (const session of sessions) session.update();
  }, 25);
});
afterEach(() => {
  for (const session of sessions) session.close();
  sessions = [];
});
afterAll(async () => {
  clearInterval(frames);
  await game.close();
});

interface Lord {
  readonly id: number;
  readonly name: string;
  readonly token: string;
  ask(name: string, args?: object): Promise<Record<string, unknown>>;
  op(op: string, args?: object): Promise<Record<string, unknown>>;
}

/** What the server would start with if it were killed now. */
function storedCity({ id }: Lord): City {
  const { state } = game.db.prepare('SELECT state FROM cities WHERE account = ?').get(id) as { state: Uint8Array };
  return JSON.parse(gunzipSync(state).toString()) as City;
}

let places = 0;

async function newLord(name: string, shape: (city: City) => void = () => {}): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  const ask = (op: string, args: object = {}) => game.ask(op, args, String(token));
  const lord = { id, name, token: String(token), ask, op: (op: string, args = {}) => ask('allyOp', { op, ...args }) };
  const { net } = await connect(lord.token, null);
  await net.flush();
  net.close();
  await vi.waitFor(() => expect(game.play.present(id)).toBe(false));
  const city = grownCity(8, 2);
  const { sync } = storedCity(lord);
  shape(city);
  game.db.prepare('UPDATE cities SET state = ? WHERE account = ?').run(gzipSync(JSON.stringify({ ...city, sync })), id);
  game.db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, ?)').run(id, 300 + 20 * places++, 500);
  return lord;
}

async function enter({ token }: Lord): Promise<GameSession> {
  const { net } = await connect(token, null);
  sessions.push(net);
  await net.flush();
  return net;
}

const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check()).toBe(true), { timeout: 45_000, interval: 100 });
const stateOf = (net: GameSession): AllianceState => net.news.last.ally as AllianceState;
const allyOf = (net: GameSession): AllianceRecord => stateOf(net).ally as AllianceRecord;

test('an alliance is founded, grows, changes hands, and nobody does in it what is not his to do', async () => {
  const [ada, bo, cem] = [await newLord('Adela'), await newLord('Borina'), await newLord('Cemile')];
  const [a, b, c] = [await enter(ada), await enter(bo), await enter(cem)];
  const gold = a.root.treasury;
  expect(await ada.op('found', { name: 'Wolves!', tag: 'WLF' })).toEqual({ err: 'name' });
  expect(await ada.op('found', { name: 'Gri Kurtlar', tag: 'wlf' })).toEqual({});
  // Until her city has paid the name is held, and she can found no second one.
  expect(await bo.op('found', { name: 'GRI KURTLAR', tag: 'ABC' })).toEqual({ err: 'taken' });
  await until(() => allyOf(a)?.tag === 'WLF');
  expect(a.root.treasury).toBeLessThan(gold);
  const { id } = allyOf(a);

  expect(await bo.op('apply', { ally: id })).toEqual({});
  expect(await bo.op('apply', { ally: id })).toEqual({ err: 'applied' });
  await until(() => allyOf(a).apps.some((one) => one.id === bo.id));
  expect(await cem.op('accept', { user: bo.id })).toEqual({ err: 'noally' });
  expect(await ada.op('accept', { user: bo.id })).toEqual({});
  expect(await ada.op('invite', { name: 'cemile' })).toEqual({});
  await until(() => stateOf(c).invites.length === 1 && allyOf(b)?.n === 2);
  expect(await cem.op('join', { ally: id })).toEqual({});
  await until(() => allyOf(a).n === 3);

  expect(await bo.op('kick', { user: cem.id })).toEqual({ err: 'role' });
  expect(await bo.op('rules', { rules: 'all mine' })).toEqual({ err: 'role' });
  expect(await ada.op('promote', { user: bo.id })).toEqual({});
  expect(await bo.op('kick', { user: ada.id })).toEqual({ err: 'role' });
  expect(await bo.op('profile', { about: 'We <b>howl</b>', req: 3 })).toEqual({});
  expect(await cem.ask('allyProfile', { id })).toMatchObject({
    about: 'We <b>howl</b>',
    req: 3,
    leader: { id: ada.id },
  });

  // The leader goes: the officer follows, and she can't come back today.
  expect(await ada.op('leave')).toEqual({});
  await until(() => allyOf(b).role === 'leader' && !stateOf(a).ally);
  expect(await ada.op('apply', { ally: id })).toEqual({ err: 'cd' });
  expect(await bo.op('disband')).toEqual({});
  await until(() => !stateOf(c).ally);
  expect(await cem.ask('allyList')).toEqual({ list: [] });
});

/** An alliance that was there before the test. */
async function allied(tag: string, ...lords: readonly Lord[]): Promise<number> {
  const { lastInsertRowid } = game.db
    .prepare('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, ?)')
    .run(tag, tag, tag, Date.now());
  for (const [i, { id }] of lords.entries()) {
    game.db
      .prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, ?)')
      .run(id, lastInsertRowid, i ? 'member' : 'leader', Date.now() + i);
  }
  return Number(lastInsertRowid);
}

test('each line of the chat reaches those whom it is meant for, and nobody who has blocked its author', async () => {
  const lords = [await newLord('Talker'), await newLord('Friend'), await newLord('Stranger')] as const;
  const [talker, friend, stranger] = lords;
  await allied('TLK', talker, friend);
  const heard: Record<string, string[]> = {};
  const nets: GameSession[] = [];
  for (const lord of lords) {
    const net = await enter(lord);
    heard[lord.name] = [];
    net.listen('chat', ({ ch, text = '', from }: ChatMessage) => {
      if (from) heard[lord.name]?.push(`${ch} ${text}`);
    });
    nets.push(net);
  }
  const [t, f, s] = nets as [GameSession, GameSession, GameSession];
  t.chat('w', 'to all');
  t.chat('a', 'to us');
  t.chat('p', 'to you', stranger.id);
  await until(() => heard['Talker']?.length === 3 && heard['Stranger']?.length === 2);
  expect(heard).toEqual({
    Talker: ['w to all', 'a to us', 'p to you'],
    Friend: ['w to all', 'a to us'],
    Stranger: ['w to all', 'p to you'],
  });
  expect(await stranger.ask('blockUser', { user: talker.id, on: true })).toEqual({});
  t.chat('p', 'hello?', stranger.id);
  t.chat('w', 'hello!');
  await until(() => heard['Friend']?.length === 3 && heard['Talker']?.length === 5);
  expect(heard['Stranger']).toHaveLength(2);
  const errors: string[] = [];
  s.listen('chatErr', ({ err }) => errors.push(err));
  s.chat('p', 'never mind', talker.id);
  s.chat('a', 'anybody?');
  await until(() => errors.length === 2);
  expect(errors).toEqual(['blocked', 'noally']);
  const history = (await stranger.ask('chatHistory')) as Record<'w' | 'a' | 'p', ChatMessage[]>;
  expect([history.w, history.a, history.p].map((lines) => lines.filter(({ from }) => from).length)).toEqual([0, 0, 0]);
  expect(await friend.ask('reportUser', { user: talker.id, reason: 'spam' })).toEqual({});
  expect(await friend.ask('reportUser', { user: talker.id, reason: 'spam' })).toEqual({ err: 'dup' });
  expect(f.live).toBe(true);
});

test('members help with builds and give for the level and the funds, each gift once, also when the server stops', async () => {
  const build = (city: City): void => {
    const plot = city.plots.findIndex(({ type }, i) => i > 0 && type);
    Object.assign(city.plots[plot] ?? {}, { build: { to: 9, start: city.time, end: city.time + 7200 } });
    city.treasury = 5_000_000;
  };
  const [dora, emil] = [await newLord('Doranna', build), await newLord('Emilian', build)];
  const ally = await allied('HLP', dora, emil);
  const [d, e] = [await enter(dora), await enter(emil)];
  const plot = d.root.plots.findIndex((one) => one.build);
  expect(await dora.op('assist', { w: 0, plot })).toEqual({});
  expect(await dora.op('assist', { w: 0, plot })).toEqual({ err: 'dup' });
  expect(await dora.op('assist', { w: 0, plot: 0 })).toEqual({ err: 'nobuild' });
  await until(() => allyOf(e).assist.list.length === 1);
  const [request] = allyOf(e).assist.list;
  const end = d.root.plots[plot]?.build?.end ?? 0;
  expect(await dora.op('assistHelp', { id: request?.id })).toEqual({ err: 'self' });
  expect(await emil.op('assistAll')).toEqual({});
  expect(await emil.op('assistHelp', { id: request?.id })).toEqual({ err: 'done' });
  await until(() => (d.root.plots[plot]?.build?.end ?? end) < end && allyOf(e).today === 1);

  const { treasury } = e.root;
  expect(await emil.op('donate', { mins: 60 })).toEqual({});
  expect(await emil.op('donate', { mins: 60 })).toEqual({ err: 'daily' });
  expect(await emil.op('chest', { mins: 60 })).toEqual({});
  expect(await emil.op('banner', { mins: 60 })).toEqual({ err: 'closed' });
  await game.restart();
  await until(() => e.live && (allyOf(e)?.today ?? 0) === 61 && allyOf(e).chest.mins === 60);
  const paid = treasury - e.root.treasury;
  expect(paid).toBeGreaterThan(0);
  expect(allyOf(e).xp).toBe(61);
  expect(allyOf(e).hearth).toMatchObject({ pts: 60, need: 120, kind: '' });
  expect(game.db.prepare('SELECT count(*) AS n FROM ally_dues').get()).toMatchObject({ n: 0 });

  // What a full week of gifts lights, and what coins buy.
  expect(await dora.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({ err: 'pool' });
  game.db.prepare("UPDATE ally_gifts SET n = 120 WHERE fund = 'pts' AND ally = ?").run(ally);
  expect(await emil.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({ err: 'role' });
  expect(await dora.ask('akceOp', { op: 'hearth', kind: 'loot' })).toEqual({});
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({ err: 'akce' });
  game.db.prepare('INSERT OR REPLACE INTO ally_coins (account, n) VALUES (?, 500)').run(dora.id);
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({});
  expect(await dora.ask('akceOp', { op: 'buy', item: 'banner' })).toEqual({ err: 'limit' });
  await until(() => d.root.cosm.own.includes('banner.ally') && allyOf(d)?.akce.n === 350);
});
