import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { HUNT_AKCE, HUNT_BOSS_FROM } from '../../../src/core/calendar';
import { ownsCosmetic } from '../../../src/core/formulas/cosmrules';
import { DAY_MS, MINUTE_MS } from '../../../src/core/spans';
import { FEUD } from '../../../src/game/online/alliance';
import { server } from '../../../src/net/address';
import type { AllianceRecord } from '../../../src/net/records/alliance';
import type { WorldSnapshot } from '../../../src/net/records/world';
import { connect, type GameSession } from '../../../src/net/session';
import { holdStill } from '../../../tests/wire/lords';
import { RealGame, useSockets } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import type { AllyDesk } from './desk';
import { openFeuds } from './feuds';
import type { Muster } from './muster';

/** The weeks of two alliances, with a calendar that the test moves. */

useSockets();
const game = new RealGame();
/** A Monday at ten in the morning, in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 9, 7);

interface Lord {
  readonly id: number;
  readonly net: GameSession;
  ask(name: string, args?: object): Promise<Record<string, unknown>>;
}
const lords: Lord[] = [];
let frames: NodeJS.Timeout;

/** The first of a tag leads. */
function join(account: number, tag: string): void {
  const known = game.db.prepare('SELECT id FROM alliances WHERE tag = ?').get(tag) as { id: number } | undefined;
  const found = game.db.prepare('INSERT INTO alliances (tag, name, fold, made) VALUES (?, ?, ?, ?)');
  const ally = known?.id ?? found.run(tag, tag, tag, Date.now()).lastInsertRowid;
  game.db
    .prepare('INSERT INTO members (account, ally, role, joined) VALUES (?, ?, ?, ?)')
    .run(account, ally, known ? 'member' : 'leader', Date.now());
}

async function newLord(name: string, tag: string): Promise<Lord> {
  const { token } = await game.ask('passwordSignIn', { mode: 'register', name, pass: 'stronghold', age: 1 });
  const { id } = game.db.prepare('SELECT id FROM accounts WHERE name = ?').get(name) as { id: number };
  const { net } = await connect(String(token));
  const { sync } = net.root;
  Object.assign(net.root, grownCity(8, 2), { sync, realm: grownCity(2, 0.1, { x: 168, y: 525 }) });
  const party = net.root.heroes.slice(0, 4);
  for (const hero of party) hero.party = 1;
  net.root.parties = [{ id: 1, name: 0, made: 0, kills: 0, bosses: 0, ids: party.map(({ id }) => id), lord: true }];
  await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  await net.flush();
  game.db.prepare('INSERT INTO sites (account, x, y) VALUES (?, ?, 500)').run(id, 300 + 20 * id);
  join(id, tag);
  return { id, net, ask: (call, args = {}) => game.ask(call, args, String(token)) };
}

const allyOf = ({ net }: Lord): AllianceRecord => net.news.last.ally?.ally as AllianceRecord;
const lord = (i: number): Lord => lords[i] as Lord;
const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check()).toBe(true), { timeout: 60_000, interval: 100 });
const move = (at: number): void => void vi.setSystemTime(at);
const giftsOf = ({ id }: Lord, like: string): number =>
  (game.db.prepare('SELECT count(*) AS n FROM gifts WHERE account = ? AND key LIKE ?').get(id, like) as { n: number })
    .n;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: MONDAY, shouldAdvanceTime: true });
  await game.open();
  server.base = game.url;
  for (const name of ['Ada', 'Bora', 'Cem']) lords.push(await newLord(name, 'WLF'));
  for (const name of ['Deniz', 'Ela']) lords.push(await newLord(name, 'OWL'));
  frames = setInterval(() => {
    // What their heroes hunted meanwhile would count in the feud, more on a slow machine than on a quick one.
    for (const { net } of lords) holdStill(net);
  }, 25);
});
afterAll(() => {
  clearInterval(frames);
  for (const { net } of lords) net.close();
  vi.useRealTimers();
  return game.close();
});

test('the boss of an alliance is made for those who are there, also after a friend has only looked in', async () => {
  const bossOf = (): { max: number; hp: number; damage: Record<string, number> } => {
    const row = game.db.prepare('SELECT boss FROM ally_bosses').get() as { boss: string };
    return JSON.parse(row.boss);
  };
  await until(() => allyOf(lord(0))?.aboss?.state === 'live');
  const [ada, ela] = [lord(0).id, lord(4).id];
  const { max } = bossOf();
  const half = Math.round(max / 2);
  game.db
    .prepare('UPDATE ally_bosses SET boss = ?')
    .run(JSON.stringify({ ...bossOf(), hp: max - half, damage: { [ada]: half } }));
  const moveTo = (tag: string): void =>
    void game.db
      .prepare('UPDATE members SET ally = (SELECT id FROM alliances WHERE tag = ?) WHERE account = ?')
      .run(tag, ela);
  const shares = (): number[] => [bossOf().hp / bossOf().max, (bossOf().damage[ada] ?? 0) / bossOf().max];
  moveTo('WLF');
  await until(() => bossOf().max > 1.2 * max);
  for (const share of shares()) expect(share).toBeCloseTo(0.5, 2);
  moveTo('OWL');
  await until(() => bossOf().max < 1.2 * max);
  expect(bossOf().max / max).toBeCloseTo(1, 3);
  for (const share of shares()) expect(share).toBeCloseTo(0.5, 2);
  game.db.prepare('UPDATE ally_bosses SET boss = ?').run(JSON.stringify({ ...bossOf(), hp: max, damage: {} }));
});

test('an alliance has a boss that nobody else sees, and all who strike it are paid when it falls', async () => {
  await until(() => allyOf(lord(0))?.aboss?.state === 'live');
  const { tier = 0, max = 0 } = allyOf(lord(0)).aboss ?? {};
  const seen = async (who: Lord): Promise<number[]> =>
    ((await who.ask('fetchWorld')) as unknown as WorldSnapshot).bosses?.map((one) => one.tier) ?? [];
  expect(await seen(lord(1))).toContain(tier);
  expect(await seen(lord(3))).not.toContain(tier);
  expect(max).toBeGreaterThan(1000);
  // It is almost done for: one party brings it down.
  const row = game.db.prepare('SELECT boss FROM ally_bosses').get() as { boss: string };
  game.db.prepare('UPDATE ally_bosses SET boss = ?').run(JSON.stringify({ ...JSON.parse(row.boss), hp: 5, atk: 1 }));
  const ids = lord(1)
    .net.root.heroes.slice(4, 7)
    .map(({ id }) => id);
  expect(await lord(3).ask('sendBossAttack', { ids, w: 0, tier })).toEqual({ err: 'boss' });
  expect(await lord(1).ask('sendBossAttack', { ids, w: 0, tier })).toEqual({});
  await until(() => lord(1).net.news.last.war?.marches.length === 1);
  const { arrive = 0 } = lord(1).net.news.last.war?.marches[0] ?? {};
  move(Math.max(Date.now(), arrive) + 1000);
  await until(() => allyOf(lord(0)).aboss?.state === 'killed');
  expect(allyOf(lord(0)).aboss?.last).toBe('Bora');
  await until(() => allyOf(lord(1)).akce.n === 20 && allyOf(lord(0)).akce.n === 0);
});

test('whoever is thrown out while his squad goes to the boss reads that it is no longer his', async () => {
  const ela = lord(4);
  const put = game.db.prepare("UPDATE ally_bosses SET boss = json_set(boss, '$.state', ?, '$.hp', 9999)");
  const move1 = game.db.prepare('UPDATE members SET ally = (SELECT id FROM alliances WHERE tag = ?) WHERE account = ?');
  put.run('live');
  move1.run('WLF', ela.id);
  await until(() => allyOf(ela)?.tag === 'WLF');
  const [hero] = ela.net.root.heroes.slice(4);
  const { tier } = allyOf(ela).aboss ?? {};
  expect(await ela.ask('sendBossAttack', { ids: [hero?.id], w: 0, tier })).toEqual({});
  move1.run('OWL', ela.id);
  game.hurry();
  await until(() => ela.net.root.log.some(({ msg }) => msg.includes('no longer belong to the alliance')));
  put.run('killed');
});

test('a blow at the boss of an alliance has one size, with what the alliance’s level adds to it', async () => {
  const cem = lord(2);
  const set = game.db.prepare("UPDATE ally_bosses SET boss = json_set(boss, '$.state', ?, '$.hp', boss ->> 'max')");
  game.db.exec('UPDATE alliances SET level = 10');
  set.run('live');
  const [hero] = cem.net.root.heroes.slice(4);
  const { tier } = allyOf(cem).aboss ?? {};
  expect(await cem.ask('sendBossAttack', { ids: [hero?.id], w: 0, tier })).toEqual({});
  game.hurry();
  const dealt = game.db.prepare("SELECT more ->> 'dealt' AS n FROM war_reports WHERE account = ?");
  await until(() => dealt.get(cem.id) !== undefined);
  const taken = game.db.prepare(`SELECT boss ->> '$.damage."${cem.id}"' AS n FROM ally_bosses`).get();
  game.db.exec('UPDATE alliances SET level = 1');
  set.run('killed');
  const [told, lost] = [dealt.get(cem.id), taken].map((row) => (row as { n: number }).n);
  expect(told).toBeGreaterThan(10);
  expect(told).toBe(lost);
});

test('a hunt pays by what all have dealt together, and its boar only hurts', async () => {
  // Noon in the game's own time.
  move(MONDAY + 120 * MINUTE_MS + 5000);
  await until(() => allyOf(lord(0))?.hunt.open !== undefined);
  const tier = HUNT_BOSS_FROM + allyOf(lord(0)).id;
  const ids = lord(0)
    .net.root.heroes.slice(4, 8)
    .map(({ id }) => id);
  expect(await lord(0).ask('sendBossAttack', { ids, w: 0, tier })).toEqual({});
  move(Date.now() + 3 * MINUTE_MS);
  await until(() => (allyOf(lord(0)).hunt.open?.mine ?? 0) > 0);
  // It is fresh for everybody: what one blow leaves of it is no news.
  const logged = (words: string): boolean => lord(0).net.root.log.some(({ msg }) => msg.includes(words));
  await until(() => logged('damage to Giant Wild Boar'));
  expect(logged('outlived')).toBe(false);
  // Somebody has done the most of it, and left: the others are paid for the tier that all have seen.
  const { need = [] } = allyOf(lord(0)).hunt.open ?? {};
  game.db
    .prepare('UPDATE hunts SET hunt = json_set(hunt, ?, ?) WHERE over = 0 AND ally = ?')
    .run(`$.damage."${lord(3).id}"`, need.at(-1), allyOf(lord(0)).id);
  const coins = allyOf(lord(0)).akce.n;
  move(MONDAY + 151 * MINUTE_MS);
  await until(() => allyOf(lord(0)).hunt.last?.players === 2);
  expect(allyOf(lord(0)).hunt.last?.tier).toBe(need.length);
  await until(() => allyOf(lord(0)).akce.n === coins + HUNT_AKCE.base + HUNT_AKCE.per * need.length + HUNT_AKCE.top);
  expect([giftsOf(lord(0), 'hunt:%'), giftsOf(lord(3), 'hunt:%')]).toEqual([1, 0]);
  expect(giftsOf(lord(1), 'hunt:%')).toBe(0);
  expect(lord(0).net.root.heroes.filter((hero) => ids.includes(hero.id) && hero.state === 'dead')).toEqual([]);
  expect(await lord(1).ask('huntTimesSave', { times: [600] })).toEqual({ err: 'role' });
  expect(await lord(0).ask('huntTimesSave', { times: [600, 630] })).toEqual({ err: 'bad' });
  expect(await lord(0).ask('huntTimesSave', { times: [1200, 600] })).toEqual({});
  await until(() => allyOf(lord(0)).hunt.slots.join() === '600,1200');
  // A time that has just gone by is tomorrow's.
  expect(await lord(0).ask('huntTimesSave', { times: [750] })).toEqual({});
  await until(() => allyOf(lord(0)).hunt.next === MONDAY + 150 * MINUTE_MS + DAY_MS);
  // Another one at one o'clock, and then none before tomorrow, however often the hours are moved.
  expect(await lord(0).ask('huntTimesSave', { times: [780] })).toEqual({});
  move(MONDAY + 180 * MINUTE_MS + 1000);
  await until(() => allyOf(lord(0)).hunt.open !== undefined);
  expect(await lord(0).ask('huntTimesSave', { times: [840] })).toEqual({});
  await until(() => allyOf(lord(0)).hunt.next === MONDAY + 240 * MINUTE_MS + DAY_MS);
});

test('a party goes into the Abyss and gold into the War Chest, each once although the server stops meanwhile', async () => {
  const give = { op: 'chest', mins: 60 };
  expect(await lord(0).ask('allyOp', give)).toEqual({});
  const go = { op: 'go', pid: 1 };
  expect(await lord(0).ask('abyssOp', { op: 'go', pid: 7 })).toEqual({ err: 'party' });
  const complaints = vi.spyOn(console, 'error').mockReturnValue();
  const tear = (field: string): void =>
    void game.db.exec(
      `CREATE TRIGGER torn BEFORE UPDATE OF ${field} ON abyss_trips BEGIN SELECT raise(ABORT, 'on purpose'); END`,
    );
  // Nobody can be sent, and whoever tries again isn't held up by that.
  tear('sent');
  expect(await lord(0).ask('abyssOp', go)).toHaveProperty('err');
  game.db.exec('DROP TRIGGER torn');
  complaints.mockClear();
  // They have gone, and at first nobody can write that down.
  tear('state');
  const gone = lord(0).ask('abyssOp', go);
  await until(() => complaints.mock.calls.some(([line]) => String(line).includes('on purpose')));
  game.db.exec('DROP TRIGGER torn');
  complaints.mockRestore();
  expect(await gone).toEqual({});
  await lord(0).net.flush();
  // Until the first answer is stored, the server is still at it.
  await vi.waitFor(async () => expect(await lord(0).ask('abyssOp', go)).toEqual({ err: 'partyBusy' }), 60_000);
  const floors = (
    game.db.prepare('SELECT floors FROM abysses WHERE ally = ?').get(allyOf(lord(0)).id) as { floors: string }
  ).floors;
  const almost = (JSON.parse(floors) as { max: number }[]).map(({ max }) => ({ max, hp: 1 }));
  game.db.prepare('UPDATE abysses SET floors = ?').run(JSON.stringify(almost));
  await game.restart();
  await until(() => lords.every(({ net }) => net.live) && allyOf(lord(0)).chest.mins === 60);
  move(Date.now() + 31 * MINUTE_MS);
  await until(() => allyOf(lord(1)).abyss.cur === 2);
  expect(allyOf(lord(1)).abyss.top).toMatchObject([{ tag: 'WLF', down: 1 }]);
  expect([giftsOf(lord(0), 'aby:%'), giftsOf(lord(1), 'aby:%')]).toEqual([1, 0]);
});

test('two alliances feud from Tuesday to Saturday, and the better one wins the cup', async () => {
  // The first pair was made when there was only one alliance.
  game.db.exec('DELETE FROM feuds');
  await until(() => allyOf(lord(0)).feud.foe?.tag === 'OWL' && allyOf(lord(3)).feud.foe?.tag === 'WLF');
  move(MONDAY + DAY_MS);
  await until(() => allyOf(lord(0)).feud.wd === 1);
  const day = Math.floor((Date.now() + 180 * MINUTE_MS) / DAY_MS);
  const points = game.db.prepare('INSERT INTO race_allies (day, ally, pts) VALUES (?, ?, ?)');
  points.run(day, allyOf(lord(0)).id, 900);
  points.run(day, allyOf(lord(3)).id, 400);
  const own = game.db.prepare('INSERT INTO race_parts (day, ally, account, pts) VALUES (?, ?, ?, ?)');
  own.run(day, allyOf(lord(0)).id, lord(0).id, 900);
  own.run(day, allyOf(lord(3)).id, lord(3).id, 400);
  // They have won twice before, as once long ago, when one of today's members wasn't there.
  game.db.prepare('INSERT OR REPLACE INTO feud_fame VALUES (?, 7, 2, 4)').run(allyOf(lord(0)).id);
  // A keep that was the rival's counts once.
  const said: unknown[] = [];
  const room = { db: game.db, changed: () => {}, chat: { say: (...line: unknown[]) => said.push(line) } };
  const feuds = openFeuds(room as unknown as AllyDesk, {} as Muster, () => {});
  const [us, them] = [allyOf(lord(0)).id, allyOf(lord(3)).id];
  for (const foe of [them, them, 0]) feuds.keepWon({ id: -5, ally: us, foe });
  expect(said).toEqual([[us, 'feud.sys.keep', { n: FEUD.keep }]]);
  // In the hour of the war the War Chest is closed.
  move(MONDAY + 3 * DAY_MS + 690 * MINUTE_MS);
  expect(await lord(0).ask('allyOp', { op: 'chest', mins: 60 })).toEqual({ err: 'closed' });
  move(MONDAY + 6 * DAY_MS);
  await until(() => allyOf(lord(0)).feud.res === 'w' && allyOf(lord(3)).feud.res === 'l');
  expect(allyOf(lord(0)).feud).toMatchObject({ cups: 8, streak: 3, total: { us: 900 + FEUD.keep, them: 400 } });
  await until(() => ownsCosmetic(lord(0).net.root, 'banner.feud'));
  expect([0, 1, 3, 4].map((i) => giftsOf(lord(i), 'feud:%'))).toEqual([1, 0, 1, 0]);
  // The boss that was felled comes back stronger.
  move(MONDAY + 7 * DAY_MS);
  await until(() => allyOf(lord(0)).aboss?.lv === 2 && allyOf(lord(0)).feud.res === undefined);
});

test('whose alliance breaks up in the middle of a hunt is paid for what he has dealt', async () => {
  const [leader, ela] = [lord(3), lord(4)];
  const before = giftsOf(ela, 'hunt:%');
  const hunt = { need: [10, 20], atk: 1, damage: { [ela.id]: 15 }, squads: {} };
  game.db
    .prepare('INSERT INTO hunts (ally, start, end, hunt) VALUES (?, 1, ?, ?)')
    .run(allyOf(leader).id, Date.now() + DAY_MS, JSON.stringify(hunt));
  expect(await leader.ask('allyOp', { op: 'disband' })).toEqual({});
  expect(giftsOf(ela, 'hunt:%')).toBe(before + 1);
});

test('an alliance that has become too small is promised no boss, and somebody who plays leads it in the end', async () => {
  const [ada, bora, cem] = [lord(0), lord(1), lord(2)];
  expect(await cem.ask('allyOp', { op: 'leave' })).toEqual({});
  move(MONDAY + 14 * DAY_MS);
  await until(() => allyOf(bora).aboss === undefined && allyOf(bora).n === 2);

  ada.net.close();
  lords.splice(0, 1);
  await until(() => !game.play.playing().has(ada.id));
  move(Date.now() + 11 * DAY_MS);
  await until(() => bora.net.live);
  const seen = game.db.prepare("SELECT lord ->> 'seen' AS at FROM war_lords WHERE account = ?");
  const isSeen = (): Promise<void> => until(() => (seen.get(bora.id) as { at: number }).at > Date.now() - DAY_MS);
  await isSeen();
  lords.push(await newLord('Fatma', 'WLF'));
  // He has rested as long as the leader, who has a week to come back, too; she hasn't been there for a week.
  for (const days of [4, 4]) {
    expect(allyOf(bora).role).toBe('member');
    move(Date.now() + days * DAY_MS);
    await isSeen();
  }
  // As after a start she has ten minutes to come back: a clock that jumps is a machine that has slept.
  for (const minutes of [2, 2, 2, 2, 3]) {
    expect(allyOf(bora).role).toBe('member');
    move(Date.now() + minutes * MINUTE_MS);
    await new Promise((looked) => setTimeout(looked, 300));
  }
  await until(() => allyOf(bora).role === 'leader');
  expect(allyOf(bora).members.map(({ role }) => role)).toEqual(['officer', 'leader', 'member']);
  const [{ seen: last = 0 } = {}] = allyOf(bora).members;
  expect(Math.round((Date.now() - last) / DAY_MS)).toBe(19);
});
