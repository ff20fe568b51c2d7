/*
 * Seven tests play one week in order against a single running server, and later ones build on what
 * earlier ones left, such as the alliances founded on Sunday. Requests go through the lords' own
 * connections; outcomes are read from the news their clients hold and straight from the database.
 * Tests move a faked date forward to the hour they need and wait for the server to follow. Sums of
 * gold and lists of hero names taken before a deed are compared after it, often with a kill of the
 * server in between.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../src/core/spans';
import { pvpTeamOf } from '../../src/game/online/pvp';
import { freeForMarch } from '../../src/game/online/war';
import type { AllianceRecord } from '../../src/net/records/alliance';
import type { ChatHistory } from '../../src/net/records/chat';
import type { MarketInfo } from '../../src/net/records/market';
import type { PvpState } from '../../src/net/records/pvp';
import { FRAME_MS, type Lord, Lords } from '../../tests/wire/lords';
import { RealGame, useSockets } from '../../tests/wire/realgame';
import { grownCity } from '../../tools/bench/growncity';

/**
 * Two alliances of five live through a week together. Their cities stand still, so that every coin, gem and hero can be
 * counted; the server is killed in the middle of what they do.
 */

useSockets();
const game = new RealGame();
/** The first moment of a Monday, in the game's own time. */
const MONDAY = Date.UTC(2026, 10, 8, 21);
/**
 * The order counts: 0 to 4 become the wolves, 5 to 9 the owls, and the tests pick lords by index.
 */
const NAMES = ['Adalet', 'Borana', 'Cemile', 'Dilara', 'Emrahan', 'Fatihan', 'Gulsen', 'Halide', 'Ismaila', 'Jalenur'];
let lords: Lords;
let all: Lord[] = [];
let clock: NodeJS.Timeout;

/**
 * Counts from that Monday's midnight in game time: at(3, 10) is Thursday ten o'clock, and day -1
 * is the Sunday before.
 */
const at = (day: number, hour: number, minute = 0): number =>
  MONDAY + day * DAY_MS + hour * HOUR_MS + minute * MINUTE_MS;
/**
 * Takes the later of now and the goal, so a test that ran long can't turn time back.
 */
const move = (to: number): void => void vi.setSystemTime(Math.max(Date.now(), to));
/**
 * Tries again while the check is false or throws, until the time is out; so a check may reach into
 * news that hasn't come yet. Its own source text is the message on failure.
 */
const until = (check: () => boolean): Promise<void> =>
  vi.waitFor(() => expect(check(), String(check)).toBe(true), { timeout: 60_000, interval: 25 });
const lord = (i: number): Lord => all[i] as Lord;
const allyOf = ({ net }: Lord): AllianceRecord | undefined => net.news.last.ally?.ally ?? undefined;
const pvpOf = ({ net }: Lord): PvpState => net.news.last.pvp?.state as PvpState;
const citiesOf = ({ net }: Lord) => (net.root.realm ? [net.root, net.root.realm] : [net.root]);
/**
 * Gives the first column of the first row, so it reads ids and prices as well as counts. No row,
 * or the null that sum gives for an empty table, becomes 0.
 */
const count = (sql: string, ...args: (string | number)[]): number =>
  Object.values(game.db.prepare(`SELECT ${sql}`).get(...args) as Record<string, number>)[0] ?? 0;

/** Gold of all lords and of their heroes. */
const gold = (): number =>
  all
    .flatMap(citiesOf)
    .reduce((sum, { treasury, heroes }) => sum + treasury + heroes.reduce((n, hero) => n + hero.gold, 0), 0);
/**
 * Sorted and with doubles kept, two such lists are equal just when no name was lost or copied
 * between them, whoever owns the hero now. Those waiting in an inbox count, too.
 */
const heroNames = (): string[] =>
  all
    .flatMap(citiesOf)
    .flatMap(({ heroes, inbox = [] }) => [...heroes, ...inbox])
    .map(({ name }) => name)
    .sort();

async function restarted(): Promise<void> {
  await game.kill();
  // By themselves they would try again only after a while.
  for (const { net } of all) if (!net.ws) net.open();
  await until(() => all.every(({ net }) => net.live));
}

beforeAll(async () => {
  // With Date alone faked, timers and sockets run for real. It is set before the server opens, so
  // that its life begins on Sunday at 22:00.
  vi.useFakeTimers({ toFake: ['Date'], now: at(-1, 22) });
  clock = setInterval(() => vi.setSystemTime(Date.now() + FRAME_MS), FRAME_MS);
  await game.open();
  lords = new Lords(game);
  const realm = JSON.stringify(grownCity(12, 0.1, { x: 168, y: 525 }));
  const enter = (name: string, i: number): Promise<Lord> =>
    lords.enter(name, 400 + 20 * i, (city) => {
      city.realm = JSON.parse(realm) as typeof city;
      // Names tell lord, city and place: the third hero of Adalet's first city is Adalet02. The
      // city is a single digit, so no two come out alike.
      for (const [w, { heroes }] of [city, city.realm].entries())
        for (const [n, hero] of heroes.entries()) hero.name = `${name}${w}${n}`;
    });
  // Lords enter side by side, yet Promise.all keeps the order of the names, on which lord(i)
  // rests.
  all = await Promise.all(NAMES.map(enter));
});
afterAll(async () => {
  // The ticking has to end before the real clock is back, or its next beat would fake the date
  // again.
  clearInterval(clock);
  lords.close();
  vi.useRealTimers();
  await game.close();
});

test('Sunday: two alliances are founded, paid once although the server is killed, and filled', async () => {
  const before = gold();
  for (const [founder, tag] of [
    [lord(0), 'wlf'],
    [lord(5), 'owl'],
  ] as const)
    expect(await founder.ask('allyOp', { op: 'found', name: `The ${tag}`, tag })).toEqual({});
  await restarted();
  await until(() => [lord(0), lord(5)].every((one) => allyOf(one)?.role === 'leader'));
  const paid = before - gold();
  // The two together must have cost more than 23,998; the count of exactly two events rules out a
  // second charge after the restart.
  expect(paid).toBeGreaterThan(2 * 11_999);
  expect(count("count(*) FROM events WHERE c = '_allyPay'")).toBe(2);

  for (const leader of [lord(0), lord(5)]) {
    const ally = allyOf(leader)?.id;
    const others = all.slice(all.indexOf(leader) + 1, all.indexOf(leader) + 5);
    for (const one of others) expect(await one.ask('allyOp', { op: 'apply', ally })).toEqual({});
    const [first, ...rest] = others as [Lord, ...Lord[]];
    // The first has merely applied, so he can't let others in. He is then turned away and joins by
    // invitation, while the other three are accepted: both ways in are walked.
    expect(await first.ask('allyOp', { op: 'accept', user: rest[0]?.id })).toEqual({ err: 'noally' });
    expect(await leader.ask('allyOp', { op: 'reject', user: first.id })).toEqual({});
    for (const { id } of rest) expect(await leader.ask('allyOp', { op: 'accept', user: id })).toEqual({});
    expect(await leader.ask('allyOp', { op: 'invite', name: first.name })).toEqual({});
    expect(await first.ask('allyOp', { op: 'join', ally })).toEqual({});
    await until(() => others.every((one) => allyOf(one)?.members.length === 5));
  }
});

test('Monday: what is said reaches those whom it is meant for, gifts count once, and members build together', async () => {
  move(at(0, 10));
  await until(() => allyOf(lord(0))?.aboss !== undefined);
  expect(lord(0).net.chat('a', 'The <b>owls</b> sleep')).toBe(true);
  expect(lord(0).net.chat('p', 'Between us', lord(6).id)).toBe(true);
  const heard = async (one: Lord): Promise<string[]> => {
    const { a, p } = (await one.ask('chatHistory')) as unknown as ChatHistory;
    return [...a, ...p].flatMap(({ text }) => text || []);
  };
  // Chat gives no answer to wait on, so the reading is repeated. Lord 6 is an owl: he gets the
  // private line and not the wolves'.
  await vi.waitFor(async () => expect(await heard(lord(6))).toEqual(['Between us']), 60_000);
  expect(await heard(lord(4))).toEqual(['The <b>owls</b> sleep']);
  expect(await heard(lord(7))).toEqual([]);

  const before = gold();
  expect(await lord(1).ask('allyOp', { op: 'donate', mins: 60 })).toEqual({});
  expect(await lord(1).ask('allyOp', { op: 'donate', mins: 120 })).toEqual({ err: 'daily' });
  await until(() => allyOf(lord(1))?.today === 60);
  const price = count("r FROM events WHERE c = '_allyPay' ORDER BY time DESC, n DESC LIMIT 1");
  expect(before - gold()).toBeCloseTo(price, 3);

  const { root } = lord(2).net;
  const plot = root.plots.findIndex(({ type }, i) => i > 0 && type);
  // The building job is put in by hand, and flush stores it before help is asked for it.
  Object.assign(root.plots[plot] ?? {}, { build: { to: 9, start: root.time, end: root.time + 40_000 } });
  await lord(2).net.flush();
  expect(await lord(2).ask('allyOp', { op: 'assist', w: 0, plot })).toEqual({});
  await until(() => allyOf(lord(0))?.assist.list.length === 1);
  const { id = 0 } = allyOf(lord(0))?.assist.list[0] ?? {};
  expect(await lord(5).ask('allyOp', { op: 'assistHelp', id })).toEqual({ err: 'gone' });
  for (const i of [0, 1, 3, 4]) expect(await lord(i).ask('allyOp', { op: 'assistHelp', id })).toEqual({});
  // The four helpers must take off more than 3 percent, which is 1,200 of 40,000. A missing job
  // counts as endless, so a lost one can't pass for a faster one.
  await until(() => (root.plots[plot]?.build?.end ?? Number.POSITIVE_INFINITY) < root.time + 40_000 * 0.97);
});

const free = ({ net }: Lord, n: number): number[] =>
  net.root.heroes
    .filter((hero) => hero.raid === undefined && freeForMarch(hero))
    .slice(0, n)
    .map(({ id }) => id);
const home = (one: Lord): boolean =>
  one.war().marches.length === 0 && one.net.root.heroes.every(({ raid }) => raid === undefined);

test('Tuesday: five march together on a rival whom a friend defends; the loot is what he has lost', async () => {
  move(at(1, 10));
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  const [lead, host] = [lord(0), lord(5)];
  // Moves cost gold that nobody gets.
  expect(await host.ask('setDefMoves', { def: [] })).toEqual({});
  const before = gold();
  const names = heroNames();
  expect(new Set(names).size).toBe(names.length);
  expect(await lord(6).ask('sendHelp', { to: host.id, ids: free(lord(6), 2), w: 0 })).toEqual({});
  game.hurry();
  await until(() => host.war().help === 2);
  const raid = { to: host.id, part: 'treasury', w: 0, ids: free(lead, 8), wait: 60 };
  expect(await lead.ask('openRally', raid)).toEqual({});
  await until(() => lord(1).war().rallies?.length === 1);
  const { id: rally } = lord(1).war().rallies?.[0] ?? {};
  for (const i of [1, 2, 3, 4])
    expect(await lord(i).ask('joinRally', { rally, ids: free(lord(i), 8), w: 0 })).toEqual({});
  game.hurry();
  await until(() => host.war().marches.some(({ kind }) => kind === 'rally'));
  // The rally is on the road when the server dies, so the fight has to come from what was stored.
  await restarted();
  game.hurry();
  // An empty list passes as well, so whoever is home already doesn't hold up the others.
  await until(() =>
    [0, 1, 2, 3, 4].every((i) =>
      lord(i)
        .war()
        .marches.every(({ state }) => state === 'back'),
    ),
  );
  game.hurry();
  await until(() => [0, 1, 2, 3, 4].every((i) => home(lord(i))));
  // Takes the first report of each. The answers keep the lords' order, so 5 is the defender and 0
  // to 4 are the attackers.
  const reports = (await Promise.all(all.map((one) => one.ask('fetchWarReports')))).map(
    ({ list }) => (list as { side: string; gold: number; won: boolean }[])[0],
  );
  const lost = reports[5]?.gold;
  expect(reports[5]).toMatchObject({ side: 'def' });
  // The five shares must add up to the loss exactly; no rounding is let through.
  expect(reports.slice(0, 5).reduce((sum, one) => sum + (one?.gold ?? 0), 0)).toBe(lost);
  expect(gold()).toBeCloseTo(before, 3);
  expect(heroNames()).toEqual(names);
});

/**
 * Picks from the realm, whereas free picks from the first city; without a realm the team is empty.
 */
const team = ({ net }: Lord, n: number): number[] => {
  const { realm } = net.root;
  return realm ? pvpTeamOf(realm, () => true, n).map(({ id }) => id) : [];
};
const sign = async (who: readonly Lord[], id: number): Promise<void> => {
  for (const one of who) expect(await one.ask('pvpFieldSign', { id, heroes: team(one, 5) })).toEqual({});
};

test('Wednesday: the wolves take a hill, and each of them lives better for it', async () => {
  // This is still Tuesday evening: the hill is declared the day before its battle, which opens on
  // Wednesday at 21:00.
  move(at(1, 22));
  const wolves = all.slice(0, 5);
  await until(() => pvpOf(lord(0)).hillDay.from === at(2, 21));
  expect(await lord(0).ask('pvpDeclare', { hill: 1, hours: 4, hd: true })).toEqual({});
  // It stands once the city that pays for it is stored.
  const battle = ({ fields }: PvpState): number | undefined => fields.find(({ kind }) => kind === 'hill')?.id;
  await until(() => battle(pvpOf(lord(0))) !== undefined);
  expect(count("count(*) FROM events WHERE c = '_pvpPay'")).toBe(1);
  // Others may want it, too; they don't come in the end.
  expect(await lord(5).ask('pvpDeclare', { hill: 1, hours: 4, hd: true })).toEqual({});
  await until(() => battle(pvpOf(lord(5))) !== undefined);
  await sign(wolves, battle(pvpOf(lord(0))) ?? 0);
  move(at(2, 21));
  // The battle must be seen live before the clock jumps on, so that its start and its end are
  // dealt with one after the other.
  await until(() => pvpOf(lord(0)).fields.some(({ kind, state }) => kind === 'hill' && state === 'live'));
  move(at(2, 21, 30));
  await until(() => pvpOf(lord(5)).hills[1]?.ally?.tag === 'WLF');
  await until(() => wolves.every(({ net }) => net.root.realm?.pvp?.hill === 0.1));
  expect(lord(5).net.root.realm?.pvp?.hill).toBeUndefined();
});

test('Thursday: a caravan is robbed, a hero is sold, and every coin is somewhere', async () => {
  move(at(3, 10));
  const [robber, from, to] = [lord(0), lord(7), lord(8)];
  game.db.prepare("UPDATE war_lords SET lord = json_set(lord, '$.shield', 0)").run();
  expect(await from.ask('friendsOp', { op: 'add', user: to.id })).toEqual({});
  expect(await to.ask('friendsOp', { op: 'accept', user: from.id })).toEqual({});
  // Serves twice: the caravan must bring the sum back to this, and after the sale it may lack just
  // the market's part.
  const before = gold();
  expect(await from.ask('friendsOp', { op: 'send', to: to.id, w: 1, gold: 10_000 })).toEqual({});
  await restarted();
  await until(() => count('count(*) FROM caravans') === 1);
  expect(before - gold()).toBeCloseTo(10_000, 3);
  game.db.prepare('UPDATE caravans SET arrive = arrive + 36000000').run();
  const caravan = count('id FROM caravans');
  const ids = team(robber, 10);
  expect(await robber.ask('sendCaravanSquad', { mode: 'attack', caravan, ids, w: 1 })).toEqual({});
  // Due 0 makes the squad arrive at once. A due above 0 then shows that the attack is dealt with
  // and the way back has its time; the next kill falls into that way back.
  game.db.prepare('UPDATE squads SET due = 0').run();
  await until(() => count('count(*) FROM squads WHERE due > 0') === 1);
  await restarted();
  game.db.prepare('UPDATE squads SET due = 0').run();
  await until(() => count('count(*) FROM squads') === 0);
  game.db.prepare('UPDATE caravans SET arrive = 0').run();
  await until(() => count('count(*) FROM caravans') === 0);
  // What was robbed lies with the robber and the rest with the receiver, so the sum is whole
  // again.
  await until(() => Math.abs(gold() - before) < 0.001);
  expect(robber.net.root.realm?.heroes.some(({ raid }) => raid !== undefined)).toBe(false);

  vi.spyOn(Math, 'random').mockReturnValue(0.99);
  const [seller, buyer] = [lord(1), lord(9)];
  const names = heroNames();
  const { root } = seller.net;
  const hero = root.heroes.find(({ state, raid }) => state !== 'dead' && raid === undefined);
  if (!hero) throw new Error('nobody to sell');
  Object.assign(hero, { sale: { ask: 1, until: root.time + 9000 }, happiness: 5, unhappyTime: 70, level: 9 });
  seller.net.save(true);
  await vi.waitFor(async () => {
    const { list } = (await buyer.ask('xferInfo')) as unknown as MarketInfo;
    expect(list).toContainEqual(expect.objectContaining({ u: seller.id, hid: hero.id }));
  }, 60_000);
  expect(await buyer.ask('xferOp', { op: 'offer', u: seller.id, w: 0, hid: hero.id, x: 0 })).toEqual({});
  // Before there is a deal, get gives undefined and the read throws, which until takes for not
  // yet.
  const state = (): string => (game.db.prepare('SELECT state FROM deals').get() as { state: string }).state;
  await until(() => state() === 'open');
  const { offers } = (await seller.ask('xferInfo')) as unknown as MarketInfo;
  const { id = 0, price = 0 } = offers[0] ?? {};
  expect(await buyer.ask('xferOp', { op: 'answer', id, k: 'go' })).toEqual({ err: 'gone' });
  expect(await seller.ask('xferOp', { op: 'answer', id, k: 1 })).toEqual({});
  await restarted();
  // The step in between may pass unseen, so done is let through as well; the second kill falls on
  // whichever was reached.
  await until(() => state() === 'in' || state() === 'done');
  await restarted();
  await until(() => state() === 'done');
  await until(() => !root.xfo);
  vi.restoreAllMocks();
  expect(heroNames()).toEqual(names);
  expect(root.heroes).not.toContainEqual(expect.objectContaining({ name: hero.name }));
  // A fifth of the price is the market's.
  expect(before - gold()).toBeCloseTo(price * 0.2, -1);
});

test('Friday: tickets, honour and gems agree with their logs', async () => {
  move(at(4, 10));
  const one = lord(2);
  await until(() => pvpOf(one).tickets === 5 && pvpOf(one).foes.length === 6);
  const fought = (): number => pvpOf(one).fights.filter(({ mine }) => mine).length;
  let killed = false;
  for (let fight = 1; fight <= 5; fight++) {
    // Whom he has just read of may have been replaced already.
    await vi.waitFor(async () => {
      const [weakest] = pvpOf(one)
        .foes.filter(({ ai }) => ai)
        .sort((a, b) => a.power - b.power);
      expect(await one.ask('pvpArenaFight', { foe: weakest?.id, rev: 0 })).toEqual({});
    }, 60_000);
    if (fight === 2 && !killed) {
      // What was not decided has never begun, and costs no ticket.
      await restarted();
      killed = true;
      expect(fought() + pvpOf(one).tickets).toBe(5);
      // The kill may come before or after the decision. With one fight on record the counter goes
      // back to 1 and the second is fought again; with two it goes on to the third.
      fight = fought();
    } else await until(() => fought() === fight);
    for (const hero of one.net.root.realm?.heroes ?? []) hero.hurt = undefined;
    await one.net.flush();
  }
  expect(pvpOf(one).tickets).toBe(0);
  expect(await one.ask('sendBossAttack', { tier: 0, ids: free(one, 3), w: 0 })).toEqual({});
  await until(() => one.war().marches.length === 1);
  const { id, arrive } = one.war().marches[0] ?? { id: 0, arrive: 0 };
  expect(await lord(3).ask('gemHurry', { key: `m${id}`, how: 'gem', cost: 999 })).toEqual({ err: 'hurry' });
  expect(await one.ask('gemHurry', { key: `m${id}`, how: 'gem', cost: 999 })).toEqual({});
  // A march that has vanished gives NaN, which fails the comparison, so it doesn't pass for a
  // faster one.
  await until(() => Number(one.war().marches[0]?.arrive) < arrive);
  // What the lords hold must equal the sum of the logged changes, so none went unlogged or counted
  // twice.
  for (const [purse, log] of [
    ['sum(n) FROM gems', 'sum(change) FROM gem_log'],
    ['sum(honor) FROM pvp_lords', 'sum(change) FROM honor_log'],
  ] as const)
    expect(count(purse)).toBe(count(log));
});

test('Saturday and Sunday: the feud ends in the field, the night falls, and on Monday each prize is paid once', async () => {
  move(at(5, 12));
  const names = heroNames();
  await sign(all, 0);
  move(at(5, 21));
  await until(() => pvpOf(lord(9)).fields[0]?.state === 'live');
  move(at(5, 21, 30));
  await until(() => pvpOf(lord(0)).fields[0]?.state === 'done');
  move(at(6, 0));
  await until(() => allyOf(lord(0))?.feud.res !== undefined && allyOf(lord(5))?.feud.res !== undefined);
  move(at(6, 19, 56));
  await until(() => count("count(*) FROM chat_lines WHERE sys = 'rnight.sys.soon'") > 0);
  // Waves are two minutes apart: the first is looked at one second past 20:00, the second one
  // second past 20:02.
  for (const wave of [1, 2]) {
    move(at(6, 20, 2 * wave - 2) + 1000);
    // Compared with true because the chain gives undefined until the night has begun. Rows that
    // fell aren't waited for.
    await until(() => allyOf(lord(0))?.rnight.on?.rows.every((row) => row.fell || row.wave === wave) === true);
    if (wave === 1) await restarted();
  }
  move(at(6, 20, 41));
  await until(() => allyOf(lord(0))?.rnight.last !== undefined);
  const { season } = pvpOf(lord(2));
  move(at(7, 0, 1));
  await until(() => pvpOf(lord(2)).season === season + 1 && pvpOf(lord(2)).w === 0);
  await restarted();
  expect(count("count(*) FROM events WHERE c = '_pvpRes' AND a LIKE '%season%'")).toBe(1);
  expect(heroNames()).toEqual(names);
  // Nothing may be left under way. The table's name stands in both arrays so that a failure tells
  // which one isn't empty.
  for (const open of ['trips', 'rallies', 'squads', 'caravans', 'ally_dues', 'gem_orders'])
    expect([open, count(`count(*) FROM ${open}`)]).toEqual([open, 0]);
});
