import { expect, test, vi } from 'vitest';
import { HEARTH_BONUS } from '../../../src/core/calendar';
import { cityMods } from '../../../src/core/formulas/citymods';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { foundCourt } from '../../../src/game/court/court';
import { bossSign } from '../../../src/game/online/foes';
import { BELL_MS, bossKey, LOOTED_MS } from '../../../src/game/online/war';
import type { ReportList, WarReport } from '../../../src/net/records/reports';
import type { WorldBossEntry } from '../../../src/net/records/world';
import type { Sleeper } from '../../../tests/wire/lords';
import { lordsOf } from '../../../tests/wire/opened';
import { RealGame } from '../../../tests/wire/realgame';
import { grownCity } from '../../../tools/bench/growncity';
import { allowed } from '../attempts';
import { thisWeek } from '../calendar';

/** Two lords of one world, through the real server. */

const game = new RealGame(1500);
const lords = lordsOf(game, () => grownCity(20, 2));

async function settle(lord: Sleeper, x: number): Promise<void> {
  for (let y = 420; y < 700; y += 12) if (!(await lord.ask('foundCity', { x, y })).err) return;
  throw new Error('no site');
}

test('a raid goes out, fights the city of a lord who sleeps, and comes home with its loot', async () => {
  const [ada, bo] = [await lords.add('Adal'), await lords.add('Bora')];
  const net = await lords.wake(ada);
  await net.flush();
  const party = net.root.heroes.slice(0, 6).map(({ id }) => id);
  const raid = { to: bo.id, part: 'treasury', ids: party, w: 0 };
  expect(await ada.ask('sendRaid', raid)).toEqual({ err: 'unplaced' });
  await settle(ada, 600);
  await settle(bo, 640);
  expect(await ada.ask('foundCity', { x: 600, y: 500 })).toEqual({ err: 'placed' });
  expect((await ada.ask('fetchWorld')).cities).toHaveLength(2);
  expect(await ada.ask('sendRaid', raid)).toEqual({ err: 'shield' });

  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const plan = await ada.ask('fetchRaidEstimate', raid);
  expect(plan).toMatchObject({ def: expect.any(Number) });
  expect(await ada.ask('sendRaid', raid)).toEqual({});
  expect(await ada.ask('sendRaid', { ...raid, ids: party })).toEqual({ err: 'busy' });
  await vi.waitFor(() => expect(net.news.last.war?.marches).toMatchObject([{ to: bo.id, state: 'out', n: 6 }]), 60_000);
  // On its way the same is expected of it.
  const trip = net.news.last.war?.marches[0]?.id;
  const { win, fall } = plan as { win: number; fall: number };
  await vi.waitFor(async () =>
    expect(await ada.ask('fetchRaidEstimate', { ...raid, ids: [], trip })).toMatchObject({ win, fall }),
  );

  game.hurry();
  await vi.waitFor(() => expect(net.news.last.war?.marches[0]?.state ?? 'back').toBe('back'), 60_000);
  const { list } = (await ada.ask('fetchWarReports')) as { list: { id: number; won: boolean; gold: number }[] };
  expect(list).toMatchObject([{ side: 'att', foe: 'Bora', seen: false }]);
  expect(await ada.ask('fetchWarReport', { id: list[0]?.id })).toMatchObject({ attName: 'Adal', defName: 'Bora' });
  // By these a page on a visit finds what his own city will be told.
  expect(net.news.last.war?.lastReport).toBe(list[0]?.id);
  const { n: hit } = game.db.prepare("SELECT n FROM events WHERE c = '_raidHit'").get() as { n: number };
  expect((await bo.ask('fetchWarReports')).list).toMatchObject([{ side: 'def', hit, foe: 'Adal', won: list[0]?.won }]);
  expect(await bo.ask('fetchWarReport', { id: list[0]?.id })).toEqual({ err: 'gone' });

  game.hurry();
  await vi.waitFor(() => expect(net.news.last.war?.marches).toEqual([]), 60_000);
  await vi.waitFor(() => expect(net.root.heroes.every(({ raid }) => raid === undefined)).toBe(true), 60_000);
  // The list reckons as the plan does, for the best party.
  expect(await ada.ask('fetchRivals')).toMatchObject({ rows: [{ id: bo.id, win: expect.any(Number) }] });
});

test('a raid that is won takes border hexes, and its report names what comes home, with what the hearth adds', async () => {
  const [gul, hal] = [await lords.add('Gulay'), await lords.add('Halil', (city) => void city.heroes.splice(1))];
  const net = await lords.wake(gul);
  const beaten = await lords.wake(hal);
  await settle(gul, 500);
  await settle(hal, 528);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const hearth = game.db.prepare("INSERT INTO ally_weeks (ally, week, n, hearth) VALUES (?, ?, 1, 'loot')");
  hearth.run(lords.ally('WRM', gul), thisWeek());
  const ids = net.root.heroes.slice(0, 10).map(({ id }) => id);
  expect(await gul.ask('sendRaid', { to: hal.id, part: 'treasury', ids, w: 0 })).toEqual({});
  await vi.waitFor(() => expect(beaten.news.last.war?.marches).toHaveLength(1), 60_000);
  const announced = beaten.news.last.war?.marches[0];
  game.hurry();
  const landIn = async (lord: Sleeper): Promise<unknown> => {
    const [{ id, won } = { id: 0, won: false }] = (await lord.ask<ReportList>('fetchWarReports')).list;
    return [won, (await lord.ask<WarReport>('fetchWarReport', { id })).land];
  };
  await vi.waitFor(async () => expect((await hal.ask<ReportList>('fetchWarReports')).list).toHaveLength(1), 60_000);
  // As the map shows it from then on.
  await vi.waitFor(() => expect(net.root.terr?.won).toBeDefined(), 60_000);
  const taken = [true, net.root.terr?.won?.length];
  expect([await landIn(gul), await landIn(hal)]).toEqual([taken, taken]);
  // He has been warned of it.
  expect(announced).toMatchObject({ land: net.root.terr?.won?.length, peace: LOOTED_MS });

  const goldOf = async (lord: Sleeper) => (await lord.ask<ReportList>('fetchWarReports')).list[0]?.gold ?? 0;
  const brought = Math.round((await goldOf(hal)) * (1 + HEARTH_BONUS.loot));
  expect(brought).toBeGreaterThan(0);
  expect(await goldOf(gul)).toBe(brought);
  game.hurry();
  const home = game.db.prepare("SELECT a ->> '$[1].gold' AS gold FROM events WHERE account = ? AND c = '_raidBack'");
  await vi.waitFor(() => expect(home.get(gul.id)).toMatchObject({ gold: brought }), 60_000);
});

test('the engines that a lord has just put away stay at home, though no save says so yet', async () => {
  const cleo = await lords.add('Cleo', (city) => {
    const realm = grownCity(8, 0.1, { x: 10, y: 10 });
    Object.assign(realm.plots.find(({ type }) => type === 'townhall') ?? {}, { level: 5 });
    realm.treasury = 1e7;
    foundCourt(realm);
    Object.assign(realm.kk ?? {}, { ws: 4 });
    city.realm = realm;
  });
  const foe = await lords.add('Dorian');
  const net = await lords.wake(cleo);
  await settle(cleo, 700);
  await settle(foe, 740);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  net.save = () => 0;
  net.exec(1, 'kkTm', { team: { h: [], w: [], e: ['bal'] } });
  const ids = net.root.realm?.heroes.slice(0, 4).map(({ id }) => id) ?? [];
  expect(await cleo.ask('sendRaid', { to: foe.id, part: 'treasury', ids, w: 1 })).toEqual({});
  const sent = game.db.prepare("SELECT trip ->> '$.engines' AS engines FROM trips WHERE account = ?").get(cleo.id);
  expect(sent).toMatchObject({ engines: '[["bal",4]]' });
});

test('a party strikes a boss of the map, and everybody sees the wound', async () => {
  const cem = await lords.add('Ceme');
  const net = await lords.wake(cem);
  await net.flush();
  await settle(cem, 660);
  const ids = net.root.heroes.slice(0, 5).map(({ id }) => id);
  expect(await cem.ask('sendBossAttack', { tier: 9, ids, w: 0 })).toEqual({ err: 'boss' });
  expect(await cem.ask('sendBossAttack', { tier: 0, ids, w: 0 })).toEqual({});
  const boss = async () => (await cem.ask<{ bosses: WorldBossEntry[] }>('fetchWorld')).bosses.find((b) => b.tier === 0);

  // What fails on the way leaves no wound.
  const complaints = vi.spyOn(console, 'error').mockImplementation(() => {});
  game.db.exec(`CREATE TRIGGER full BEFORE INSERT ON war_reports BEGIN SELECT RAISE(ABORT, 'full'); END`);
  game.hurry();
  await vi.waitFor(() => expect(complaints).toHaveBeenCalled(), 60_000);
  expect(await boss()).toMatchObject({ mine: 0, players: 0 });
  game.db.exec('DROP TRIGGER full');
  complaints.mockRestore();

  game.hurry();
  await vi.waitFor(async () => expect((await cem.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
  const [{ deadAtt, left }] = (await cem.ask<{ list: [{ deadAtt: number; left: number }] }>('fetchWarReports')).list;
  const wounded = await boss();
  expect(wounded).toMatchObject({ rank: 1, players: 1, mine: expect.any(Number), fell: deadAtt });
  expect(Math.abs((100 * (wounded?.hp ?? 0)) / (wounded?.max ?? 1) - left)).toBeLessThan(1);
});

test('Stud Farms shorten the road by as much as their city counts for them', async () => {
  const fadik = await lords.add('Fadik');
  const net = await lords.wake(fadik);
  await settle(fadik, 700);
  await vi.waitFor(() => expect(net.root.terr).toBeDefined(), 60_000);
  const ids = net.root.heroes.map(({ id }) => id);
  const roadWith = async (...party: number[]): Promise<number> => {
    expect(await fadik.ask('sendBossAttack', { tier: 0, ids: party, w: 0 })).toEqual({});
    const own = () =>
      game.db.prepare('SELECT trip FROM trips WHERE account = ?').all(fadik.id).at(-1) as { trip: string };
    const { depart, arrive } = JSON.parse(own().trip) as { depart: number; arrive: number };
    return arrive - depart;
  };
  const bare = cityMods(net.root).out;
  const before = await roadWith(ids[0] ?? 0);
  net.root.tes = (net.root.terr?.own ?? []).slice(1, 5).map((i) => ({ i, id: 'stud', lv: 3, g: 0 }));
  const farmed = cityMods(net.root).out;
  expect(farmed).toBeLessThan(bare);
  await net.flush();
  expect((await roadWith(ids[1] ?? 0)) / before).toBeCloseTo(farmed / bare, 4);
});

test('a battle that was under way when the server stopped is fought once', async () => {
  const [dora, eda] = [await lords.add('Dora'), await lords.add('Edas')];
  const net = await lords.wake(dora);
  await net.flush();
  await settle(dora, 560);
  await settle(eda, 580);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const ids = net.root.heroes.slice(0, 6).map(({ id }) => id);
  expect(await dora.ask('sendRaid', { to: eda.id, part: 'treasury', ids, w: 0 })).toEqual({});
  const battles = () =>
    game.db.prepare("SELECT count(*) AS n FROM events WHERE account = ? AND c = '_raidHit'").get(eda.id);
  game.hurry();
  // Its lady left only a moment ago: her city isn't asked yet.
  await vi.waitFor(() => expect(battles()).toMatchObject({ n: 1 }), 60_000);
  await game.restart();
  await vi.waitFor(async () => expect((await eda.ask('fetchWarReports')).list).toHaveLength(1), 60_000);
  expect(battles()).toMatchObject({ n: 1 });
});

test('a boss marches on to a lord who has raised his shield, can be met on its way, and the warning ends with it', async () => {
  const fay = await lords.add('Fayet');
  const net = await lords.wake(fay);
  await settle(fay, 620);
  const friend = await lords.add('Friend');
  const { news } = await lords.wake(friend);
  await settle(friend, 680);
  lords.ally('BOS', fay, friend);
  const change = async (fields: string): Promise<void> => {
    await game.play.close();
    game.db.prepare(`UPDATE map_bosses SET boss = json_set(boss, ${fields}) WHERE tier = 1`).run();
    await game.restart();
    await vi.waitFor(() => expect(net.live).toBe(true), 60_000);
  };
  const boss = async () => (await fay.ask<{ bosses: WorldBossEntry[] }>('fetchWorld')).bosses.find((b) => b.tier === 1);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?)").run(Date.now() + 1e9);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0) WHERE account = ?").run(fay.id);
  // What is kept of another lord can't be read: that is nobody else's trouble.
  game.db.exec("UPDATE war_lords SET lord = '{' WHERE account = (SELECT id FROM accounts WHERE name = 'Dora')");
  await change(`'$.rage', ${Date.now()}`);
  await vi.waitFor(() => expect(net.news.last.war?.bossIn).toMatchObject({ tier: 1 }), 60_000);
  // It is a raid like any other for her ally, too, and she reads whether he can be there in time.
  const called = { to: fay.id, fromName: bossSign(1), way: expect.any(Number) };
  await vi.waitFor(() => expect(news.last.war?.allyIn).toMatchObject([called]), 60_000);
  expect(net.news.last.war?.aid).toBe(news.last.war?.allyIn?.[0]?.way);
  const shield = game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', ?) WHERE account = ?");
  shield.run(Date.now() + 1e9, fay.id);
  expect(await boss()).toMatchObject({ state: 'march', toName: 'Fayet' });
  const ids = net.root.heroes.slice(0, 2).map(({ id }) => id);
  expect(await fay.ask('sendBossAttack', { tier: 1, ids, w: 0 })).toEqual({});

  // Of two he reads of the nearer one.
  const later = JSON.stringify({ to: fay.id, depart: Date.now(), arrive: Date.now() + 2 * HOUR_MS });
  game.db.prepare("UPDATE map_bosses SET boss = json_set(boss, '$.march', json(?)) WHERE tier = 0").run(later);
  await change(`'$.march.arrive', ${Date.now() + HOUR_MS}`);
  await vi.waitFor(() => expect(net.news.last.war?.bossIn).toMatchObject({ tier: 1 }), 60_000);
  game.db.exec("UPDATE map_bosses SET boss = json_remove(boss, '$.march') WHERE tier = 0");
  await change(`'$.march.arrive', ${Date.now()}`);
  await vi.waitFor(() => expect(net.news.last.war?.bossIn).toBeUndefined(), 60_000);
  // That her shield has held she reads as of any other raid.
  await vi.waitFor(() => expect(net.news.last.war?.turned).toMatchObject([{ foe: bossSign(1), raid: bossKey(1) }]));
  const { state, rage = 0 } = (await boss()) ?? {};
  expect([state, rage > Date.now()]).toEqual(['idle', true]);
});

test('the bell of a lord who is away rings once before a boss, too, and whom it has plundered is left in peace', async () => {
  const gul = await lords.add('Gulsen');
  await settle(gul, 660);
  game.longGone(gul.id);
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0) WHERE account = ?").run(gul.id);
  const raided = "SELECT c FROM events WHERE account = ? AND c IN ('_bell', '_raidHit') ORDER BY n";
  const orders = () => (game.db.prepare(raided).all(gul.id) as { c: string }[]).map(({ c }) => c);
  const march = (arrive: number, rung?: true) =>
    game.db
      .prepare(
        "UPDATE map_bosses SET boss = json_set(boss, '$.hp', 1e12, '$.atk', 1e9, '$.march', json(?)) WHERE tier = 3",
      )
      .run(JSON.stringify({ to: gul.id, depart: Date.now(), arrive, rung }));
  march(Date.now() + BELL_MS - MINUTE_MS);
  await vi.waitFor(() => expect(orders()).toEqual(['_bell']), 60_000);
  march(Date.now(), true);
  const shield = () => game.db.prepare("SELECT lord ->> 'kind' AS kind FROM war_lords WHERE account = ?").get(gul.id);
  await vi.waitFor(() => expect(shield()).toMatchObject({ kind: 'raided' }), 60_000);
  expect(orders()).toEqual(['_bell', '_raidHit']);
});

test('a boss whose goal has left the game goes home', async () => {
  const lord = await lords.add('Leaverin');
  await settle(lord, 700);
  const march = JSON.stringify({ to: lord.id, depart: Date.now(), arrive: Date.now() + HOUR_MS });
  game.db.prepare("UPDATE map_bosses SET boss = json_set(boss, '$.march', json(?)) WHERE tier = 2").run(march);
  expect(await lord.ask('deleteAccount', { name: lord.name })).toEqual({});
  const way = game.db.prepare("SELECT boss ->> '$.march' AS way FROM map_bosses WHERE tier = 2");
  await vi.waitFor(() => expect(way.get()).toMatchObject({ way: null }), 20_000);
});

test('a server whose own clock is set back an hour keeps neither a city nor its lord waiting for it', async () => {
  const { id } = await lords.add('Deniz');
  game.play.towns.get(id).left = Date.now();
  const once = { most: 1, within: HOUR_MS / 2 };
  expect([allowed('Deniz', once), allowed('Deniz', once)]).toEqual([true, false]);
  const { now } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() - HOUR_MS);
  expect(allowed('Deniz', once)).toBe(true);
  const caravan = { direction: 'from', name: 'Ada', fame: 2, robbed: false } as const;
  expect(await game.play.ask(id, 0, '_caravan', caravan)).toBeNull();
  clock.mockRestore();
});
