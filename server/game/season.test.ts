import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { HUNT_BOSS_FROM } from '../../src/core/calendar';
import { mulberry32 } from '../../src/core/rand';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import type { City } from '../../src/core/types/city';
import { pvpTeamOf } from '../../src/game/online/pvp';
import { freeForMarch } from '../../src/game/online/war';
import { knownTo } from '../../src/game/orders/known';
import { openCourt, treasures, winEverything } from '../../src/game/town/testlord';
import type { MarketInfo } from '../../src/net/records/market';
import type { WarState } from '../../src/net/records/war';
import { FRAME_MS, type Lord, Lords, type Sleeper, until } from '../../tests/wire/lords';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { grownCity } from '../../tools/bench/growncity';

/**
 * Ten lords in three alliances fight through a week in which all of these break up, some lords delete their accounts, and the
 * server is killed: at drawn moments, each in the middle of something. Whoever stays has it all to its end, and whoever
 * comes later has what the others have.
 */

useSockets();
const random = mulberry32(3);
const game = new RealGame();
/** The first moment of a Monday, in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 8, 21);
const NAMES = ['Adalet', 'Borana', 'Cemile', 'Dilara', 'Emrahan', 'Fatihan', 'Gulsen', 'Halide', 'Ismaila', 'Jalenur'];
type Ten = [Lord, Lord, Lord, Lord, Lord, Lord, Lord, Lord, Lord, Lord];
let lords: Lords;
/** Those who are still there. */
let all: Lord[] = [];
let clock: NodeJS.Timeout;

const at = (day: number, hour: number, minute = 0): number =>
  MONDAY + day * DAY_MS + hour * HOUR_MS + minute * MINUTE_MS;
const lord = (name: string): Lord => all.find((one) => one.name === name) as Lord;
const rows = <T = Record<string, unknown>>(sql: string, ...args: (string | number)[]): T[] =>
  game.db.prepare(sql).all(...args) as T[];
const count = (sql: string, ...args: (string | number)[]): number =>
  Number(Object.values(rows<object>(`SELECT ${sql}`, ...args)[0] ?? {})[0] ?? 0);

// Fate

async function kill(): Promise<void> {
  await game.kill();
  // By themselves they would try again only after a while.
  for (const { net } of all) if (!net.ws) net.open();
  await until(() => all.every(({ net }) => net.live));
}

async function leave(name: string): Promise<void> {
  const who = lord(name);
  all = all.filter((one) => one !== who);
  expect(await who.ask('deleteAccount', { name })).toEqual({});
  who.net.close();
}

/** Whoever leads it now. */
async function disband(tag: string): Promise<void> {
  const [leader] = rows<{ account: number }>(
    "SELECT account FROM members JOIN alliances ON id = ally WHERE tag = ? AND role = 'leader'",
    tag,
  );
  const who = all.find(({ id }) => id === leader?.account);
  expect(await who?.ask('allyOp', { op: 'disband' })).toEqual({});
}

/** Lives through these moments; each stroke of fate falls after one of them, nobody knows which. */
async function live(moments: readonly number[], ...strokes: readonly (() => Promise<void>)[]): Promise<void> {
  const fates = strokes.map((stroke) => ({ after: Math.floor(random() * (moments.length - 1)), stroke }));
  for (const [i, moment] of moments.entries()) {
    vi.setSystemTime(Math.max(Date.now(), moment));
    await new Promise((done) => setTimeout(done, 150));
    for (const { stroke } of fates.filter(({ after }) => after === i)) await stroke();
  }
}
const each = (from: number, to: number, step: number): number[] =>
  Array.from({ length: Math.floor((to - from) / step) + 1 }, (_, i) => from + i * step);

// What they do

const free = ({ net }: Lord, n: number): number[] =>
  net.root.heroes
    .filter((hero) => hero.raid === undefined && freeForMarch(hero))
    .slice(0, n)
    .map(({ id }) => id);
const team = ({ net }: Lord, from: number, n: number): number[] =>
  net.root.realm
    ? pvpTeamOf(net.root.realm, ({ state, raid, dig }) => state !== 'dead' && raid === undefined && !dig, 20)
        .slice(from, from + n)
        .map(({ id }) => id)
    : [];
/** Into the Abyss. */
async function goDown(who: Lord): Promise<void> {
  who.net.root.parties = [{ id: 1, name: 0, made: 0, kills: 0, bosses: 0, ids: free(who, 4) }];
  who.net.save(true);
  const gone = async () => expect(await who.ask('abyssOp', { op: 'go', pid: 1 })).toEqual({});
  await vi.waitFor(gone, { timeout: 60_000, interval: 500 });
}
const abroad = ({ net }: Lord): string[] =>
  [net.root, ...(net.root.realm ? [net.root.realm] : [])].flatMap(({ heroes }) =>
    heroes.flatMap(({ name, raid, dig }) => (raid !== undefined || dig ? name : [])),
  );

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: at(1, 9) });
  clock = setInterval(() => vi.setSystemTime(Date.now() + FRAME_MS), FRAME_MS);
  await game.open();
  lords = new Lords(game);
  const realm = JSON.stringify(grownCity(20, 0.1, { x: 168, y: 525 }));
  const enter = (name: string, i: number): Promise<Lord> =>
    lords.enter(name, 400 + 20 * i, (city) => {
      city.realm = JSON.parse(realm) as typeof city;
      for (const [w, { heroes }] of [city, city.realm].entries())
        for (const [n, hero] of heroes.entries())
          Object.assign(hero, { name: `${name}${w}${n}`, state: 'town', hurt: undefined });
    });
  all = await Promise.all(NAMES.map(enter));
  lords.ally('WLF', ...all.slice(0, 4));
  lords.ally('OWL', ...all.slice(4, 7));
  lords.ally('FOX', ...all.slice(7));
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
});
afterAll(async () => {
  vi.restoreAllMocks();
  clearInterval(clock);
  lords.close();
  vi.useRealTimers();
  await game.close();
});

test('Tuesday: parties, a caravan and a hero are on the road', async () => {
  const [ada, bora, cem, dila, emre, fatih, , hal, ism, jale] = all as Ten;
  await live([at(1, 10)]);
  expect(await bora.ask('sendHelp', { to: ada.id, ids: free(bora, 2), w: 0 })).toEqual({});
  expect(await ada.ask('openRally', { to: emre.id, part: 'store', w: 0, ids: free(ada, 4), wait: 60 })).toEqual({});
  await until(() => cem.war().rallies?.length === 1);
  const rally = cem.war().rallies?.[0]?.id;
  expect(await cem.ask('joinRally', { rally, ids: free(cem, 4), w: 0 })).toEqual({});
  await goDown(jale);
  expect(await fatih.ask('sendRaid', { to: jale.id, part: 'treasury', w: 0, ids: free(fatih, 4) })).toEqual({});
  expect(await emre.ask('pvpDeclare', { hill: 2, hours: 4, hd: false })).toEqual({});
  await until(() => count("count(*) FROM battles WHERE state = 'open'") === 1);
  const hill = { id: count('id FROM battles'), heroes: team(emre, 0, 5) };
  expect(await emre.ask('pvpFieldSign', hill)).toEqual({});
  expect(await emre.ask('friendsOp', { op: 'send', ally: 1, to: fatih.id, gold: 5000 })).toEqual({});
  await until(() => count('count(*) FROM caravans') === 1);
  game.db.prepare('UPDATE caravans SET arrive = arrive + 3600000').run();
  const caravan = count('id FROM caravans');
  const shield = "UPDATE war_lords SET lord = json_set(lord, '$.shield', ?) WHERE account = ?";
  game.db.prepare(shield).run(at(2, 0), hal.id);
  expect(await hal.ask('sendCaravanSquad', { mode: 'attack', caravan, ids: team(hal, 0, 5), w: 1 })).toEqual({});
  await until(() => hal.war().shield === 0);

  // Whoever is for sale wants to go.
  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const { root } = ism.net;
  const hero = root.heroes.find(({ id }) => free(ism, 1).includes(id));
  Object.assign(hero ?? {}, { sale: { ask: 1, until: root.time + 9000 }, happiness: 5, unhappyTime: 70, level: 9 });
  ism.net.save(true);
  await vi.waitFor(async () => {
    const { list } = (await jale.ask('xferInfo')) as unknown as MarketInfo;
    expect(list).toContainEqual(expect.objectContaining({ u: ism.id, hid: hero?.id }));
  }, 60_000);
  expect(await jale.ask('xferOp', { op: 'offer', u: ism.id, w: 0, hid: hero?.id, x: 0 })).toEqual({});
  await until(() => count("count(*) FROM deals WHERE state = 'open'") === 1);
  expect(await ism.ask('xferOp', { op: 'answer', id: count('id FROM deals'), k: 'go' })).toEqual({});
  await until(() => count("count(*) FROM deals WHERE state = 'open'") === 0);
  // At noon the boar comes.
  await live([at(1, 11, 30), at(1, 12, 1)], kill);
  const boar = { tier: HUNT_BOSS_FROM + count("id FROM alliances WHERE tag = 'WLF'"), w: 0 };
  expect(await dila.ask('sendBossAttack', { ...boar, ids: free(dila, 4) })).toEqual({});
  await live(each(Date.now(), at(1, 15), 5 * MINUTE_MS), kill, () => leave('Jalenur'));
  // A busy machine may still be at the battle for the hill: its wounded have to be well by Thursday.
  await until(() => count("count(*) FROM battles WHERE state IN ('open', 'live')") === 0);
  expect(count("count(*) FROM gifts WHERE account = ? AND key LIKE 'hunt:%'", dila.id)).toBe(1);
  vi.restoreAllMocks();
});

const STANCE = { tac: 'charge', focus: 'weak' };
const keepWar = (): { state?: string; owner?: number } =>
  rows<object>("SELECT war ->> 'state' AS state, war ->> '$.keeps[0].owner' AS owner FROM keep_state")[0] ?? {};

test('Thursday: two alliances besiege a keep', async () => {
  await live([at(3, 20, 40), at(3, 20, 45) + 2000]);
  await until(() => keepWar().state === 'muster');
  const attackers = all.filter(({ name }) => !['Halide', 'Ismaila'].includes(name));
  for (const one of attackers)
    for (const from of [0, 8]) {
      const go = { op: 'go', keep: 1, gate: 0, heroes: team(one, from, 8), ...STANCE };
      expect(await one.ask('keepOp', go)).toEqual({});
    }
  // Hers come up again when the owls are no more.
  await goDown(lord('Emrahan'));
  game.db.prepare("UPDATE abyss_trips SET end = end + 3600000 WHERE state = 'out'").run();
  // The owls hold the other one, and there is nobody left of them when the war ends.
  const owls = count("id FROM alliances WHERE tag = 'OWL'");
  game.db.prepare("UPDATE keep_state SET war = json_set(war, '$.keeps[0].owner', ?)").run(owls);
  await kill();
  await live(
    each(Date.now(), at(3, 21, 20), 50_000),
    kill,
    () => leave('Gulsen'),
    () => disband('OWL'),
  );
  await live([at(3, 22, 1), at(3, 22, 6), at(3, 22, 7)]);
  await until(() => keepWar().state === 'idle' && keepWar().owner === 0);
});

test('Saturday: alliances meet in the field', async () => {
  await live([at(5, 20)]);
  for (const one of all.filter(({ name }) => !['Emrahan', 'Fatihan'].includes(name)))
    expect(await one.ask('pvpFieldSign', { id: 0, heroes: team(one, 0, 5) })).toEqual({});
  await live(each(at(5, 20, 40), at(5, 21, 20), 2 * MINUTE_MS), kill, () => disband('FOX'));
  await until(() => count("count(*) FROM battles WHERE state IN ('pay', 'open', 'live')") === 0);
});

test('Sunday: the Black Raid Night falls on the last alliance', async () => {
  await live([at(6, 19, 57)]);
  await until(() => count('count(*) FROM nights') === 1);
  const [host, guest] = [lord('Adalet'), lord('Borana')];
  expect(await guest.ask('sendHelp', { to: host.id, ids: free(guest, 2), w: 0 })).toEqual({});
  await live(
    each(at(6, 20) + 1000, at(6, 20, 41), 2 * MINUTE_MS),
    kill,
    kill,
    () => leave('Borana'),
    () => disband('WLF'),
  );
  await live([at(6, 20, 43), at(6, 23), at(7, 1)]);
  await until(() => count('count(*) FROM nights WHERE told >= 8') === 1);
});

test('whatever was begun has come to its end, everybody is paid once, and nobody is stuck abroad', async () => {
  await kill();
  for (const open of [
    ...['trips', 'rallies', 'squads', 'caravans', 'ally_dues', 'gem_orders', 'owed', 'strikes', 'night_waves'],
    ...['presents WHERE n <> 0', "abyss_trips WHERE state <> 'done'", 'hunts WHERE over = 0', 'alliances'],
    // Battles that the end of a war has broken off have no winner, and are over all the same.
    ...["deals WHERE state NOT IN ('done', 'kept', 'void')", "keep_state WHERE json_array_length(war, '$.waves') > 0"],
  ])
    await vi.waitFor(() => expect([open, count(`count(*) FROM ${open}`)]).toEqual([open, 0]), 60_000);
  await until(() => all.every((one) => abroad(one).length === 0));
  expect(all.flatMap(({ net }) => net.root.aby ?? [])).toEqual([]);

  // Each who is still there has one result of each battle, and of each keep that he fought for.
  const results = (...kinds: string[]) =>
    rows<{ account: number; k: string; kp: number }>(
      "SELECT account, a ->> '$[0].k' AS k, a ->> '$[0].kp' AS kp FROM events WHERE c = '_pvpRes' ORDER BY account",
    ).filter(({ k }) => kinds.includes(k));
  const fought = rows<{ own: string }>("SELECT own FROM battles WHERE state = 'done'")
    .flatMap(({ own }) => Object.keys(JSON.parse(own) as object).map(Number))
    .filter((id) => all.some((one) => one.id === id))
    .sort((one, other) => one - other);
  expect(results('hill', 'field').map(({ account }) => account)).toEqual(fought);
  expect(fought.length).toBeGreaterThan(3);
  const sieges = results('keep');
  expect(new Set(sieges.map(({ account, kp }) => `${account} ${kp}`)).size).toBe(sieges.length);
  const besiegers = rows<{ account: number }>('SELECT DISTINCT account FROM keep_fighters ORDER BY account');
  expect([...new Set(sieges.map(({ account }) => account))]).toEqual(besiegers.map(({ account }) => account));
  expect(besiegers.length).toBeGreaterThan(3);

  // Whoever was for sale has found a new lord, or is back with the old one.
  const [deal] = rows<{ state: string; hero: string }>("SELECT state, hero ->> 'name' AS hero FROM deals");
  const { root } = lord('Ismaila').net;
  const isHome = [...root.heroes, ...(root.inbox ?? [])].some(({ name }) => name === deal?.hero);
  expect(isHome).toBe(deal?.state !== 'done');
});

// Those who come late

/** So that he may found a city in the New Realm. */
function ripen(root: City): void {
  Object.assign(root.plots[0] ?? {}, { level: 10 });
  root.plots[5] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  root.treasury = 1e9;
  const [first] = root.heroes;
  while (first && root.heroes.length < 60) root.heroes.push({ ...structuredClone(first), id: root.nextId++ });
}

/** What a lord and his cities know of the world. */
function knowledge({ id, net, war }: Lord) {
  const { _site, _terr, ...known } = knownTo(net.root);
  const { hour, me, rallies } = war();
  const { season, pvp, tok } = net.news.last;
  const moons = [net.root, net.root.realm].map((city) => city?.zones.some(({ moon }) => moon));
  return {
    known,
    moons,
    hour,
    rallies,
    season: { s: season?.s, ally: season?.ally },
    gate: tok?.gate,
    me: me === id,
    placed: _site?.[0] !== null,
    land: _terr?.[0] !== null,
    hills: pvp?.state.hills,
  };
}

async function wake(one: Sleeper): Promise<Lord> {
  const net = await lords.wake(one);
  return { ...one, net, war: () => net.news.last.war as WarState };
}

test('the third week: whoever comes late has what the others have', async () => {
  const found = (one: Lord): void => {
    ripen(one.net.root);
    expect(one.net.exec(0, 'found', { place: 'coast' })).toBeNull();
    one.net.save(true);
  };
  await live([at(15, 12)]);
  const [ada, cem, dila, ism] = ['Adalet', 'Cemile', 'Dilara', 'Ismaila'].map(lord) as [Lord, Lord, Lord, Lord];
  const ally = lords.ally('ELK', ada, cem, dila, ism);
  game.db.prepare('INSERT OR REPLACE INTO hills VALUES (0, ?, ?, 0)').run(ally, at(28, 0));
  game.db.prepare("UPDATE keep_state SET war = json_set(war, '$.keeps[0].owner', ?)").run(ally);
  await kill();
  // One comes only at weekends.
  cem.net.close();

  // One joins now, and founds his city in the New Realm on this Tuesday.
  const kad = await wake(await lords.add('Kadriye', (city) => void delete city.realm));
  expect(await kad.ask('foundCity', { x: 340, y: 541 })).toMatchObject({ x: expect.any(Number) });
  expect(await kad.ask('allyOp', { op: 'apply', ally })).toEqual({});
  expect(await ada.ask('allyOp', { op: 'accept', user: kad.id })).toEqual({});
  found(kad);

  // One who has everything begins a New Age in the middle of a war, and founds his second city anew.
  await live([at(17, 20, 45) + 2000, at(17, 21, 10)]);
  const { root } = ism.net;
  const numbers = root.realm?.nextId ?? 0;
  const fame = (): number => {
    ism.net.rank('fame', -1);
    return count("max(score) FROM scores WHERE board = 'fame' AND account = ?", ism.id);
  };
  root.fameBonus += 5000;
  winEverything(root);
  const forGood = treasures(root);
  ism.net.save(true);
  await until(() => fame() > 5000);
  const won = fame();
  Object.assign(root.realm?.plots[5] ?? {}, { type: 'spacetech', level: 3 });
  expect(ism.net.exec(0, 'newAge', { confirmed: true })).toBeNull();
  ism.net.save(true);
  await until(() => (ism.war().shield ?? 0) > Date.now() + 23 * HOUR_MS && root.terr !== undefined);
  // What his second city has won meanwhile comes to the one that he has.
  const gold = root.treasury;
  const prize = JSON.stringify({ key: 'keepshare:late', reward: { coin: 1234 }, w: 1 });
  game.db.prepare("INSERT INTO owed (account, kind, what, next) VALUES (?, 'gift', ?, 0)").run(ism.id, prize);
  await until(() => root.treasury === gold + 1234);
  root.fameBonus += 70;
  ism.net.save(true);
  await until(() => fame() === won + 70);
  await live([at(18, 12)]);
  Object.assign(root.zones[1] ?? {}, { unlocked: true });
  found(ism);
  expect(root.realm?.nextId).toBeGreaterThanOrEqual(numbers);
  openCourt(root);
  expect(treasures(root)).toEqual(forGood);

  // One goes on playing on another device.
  const other = await wake(dila);
  await live([at(19, 12)]);
  const late = [kad, ism, other, await wake(cem)];
  await live([at(19, 21, 30)]);
  await until(() => ada.war().hour?.on === true);
  expect(knowledge(ada)).toMatchObject({ moons: [true, true], rallies: [], me: true, placed: true, land: true });
  for (const one of late) await vi.waitFor(() => expect(knowledge(one)).toEqual(knowledge(ada)), 60_000);
  // Nobody is told the same again and again.
  const again = (): number =>
    count(`count(*) - count(DISTINCT account || c || a) FROM events
      WHERE c IN ('_terr', '_live', '_evzone', '_hills', '_keep')`);
  const before = again();
  await live([at(19, 21, 31), at(19, 21, 32)]);
  expect(again()).toBe(before);
});
