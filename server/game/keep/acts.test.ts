/*
 * Plays lords' orders at a keep against one shared war object, with a fake desk in place of the
 * cities and the members. A test puts the war in the state it needs, calls an act or a tick, and
 * then reads the war itself or the orders that were recorded on their way to the cities. Much of
 * the work goes on after a promise from the fake city, so such results are waited for and not read
 * at once. The mines and the passage are opened once and serve all tests, while the war is new for
 * each.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { nextRnightStart } from '../../../src/core/tables/raidnight';
import { neutralInput, normaliseInput, TitanRecorder } from '../../../src/game/vale/input';
import { newRun } from '../../../src/game/vale/newrun';
import { runStep } from '../../../src/game/vale/step';
import { PARTY } from '../../../src/game/vale/testparty';
import type { RunSetup } from '../../../src/game/vale/types';
import { openDatabase } from '../../database';
import { guardActs, planActs, squadActs } from './acts';
import { type KeepClock, tick } from './clock';
import type { KeepDesk, KeepLord } from './desk';
import { newWar } from './garrison';
import { stateFor } from './live';
import { openMines } from './mine';
import { openPassage } from './passage';
import { openPlanned } from './planned';
import { takeKeep } from './taking';
import { lordIn, type Siege, type War } from './war';

/** What lords do at a keep and below it, with cities that say what the test wants. */

const folder = mkdtempSync(join(tmpdir(), 'below-'));
const db = openDatabase(folder);
// Only Ada and Bo have accounts; lords 3 and 4 exist in the realm list alone.
db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2)');
// Runs after the last test, when the passage declared further down has long been set. The delves
// close before the database they were opened on, and the folder goes last.
afterAll(async () => {
  await passage.delves.close();
  db.close();
  rmSync(folder, { recursive: true });
});

const OWNERS = 7;
const RAIDERS = 8;
const lord = (id: number, ally: number): KeepLord =>
  ({
    id,
    name: `Lord ${id}`,
    ally,
    role: 'leader',
    card: { name: `Lord ${id}`, realm: 5, lands: { wage: 900 } },
  }) as KeepLord;
const [ada, bo] = [lord(1, OWNERS), lord(2, RAIDERS)];

let war: War;
let realm: KeepLord[];
/**
 * Each entry holds the arguments of one order to a city, the lord's id first.
 */
const orders: unknown[][] = [];
/** Those who hear that a city was stored. */
const onKept: ((played: object) => void)[] = [];
const paid: [string, [number, number][]][] = [];
const hurt = vi.fn();
const say = vi.fn();
/**
 * Made anew for each use, because the war is replaced before each test and the time moves on.
 */
const siege = (): Siege => ({
  war,
  now: Date.now(),
  // The same seed each time keeps chance out of the results.
  seed: () => 1,
  say,
  event: () => {},
  hurt,
  fought: () => {},
  over: () => {},
  // The raiders' 0.1 comes out as 1.1 times the health of each hero in the passage test.
  chest: (ally: number) => (ally === RAIDERS ? 0.1 : 0),
  deed: () => {},
});
const level = 90;
/** On a mission. */
const AWAY = 98;
const hero = (id: number) => ({ name: 'H', cls: 'warrior', level, hp: 1000, atk: 10, cd: 1, heroId: id });
/**
 * The cast lets this leave out much of a real desk. An act that begins to call something else on
 * it ends in a TypeError here until that is added.
 */
const desk = {
  // Read through a function, since the mines and the passage outlive the war they were opened
  // with.
  war: () => war,
  // Runs the work at once on the shared war; nothing is stored, and nothing is undone if the work
  // throws.
  change: <T>(work: (now: Siege) => T): T => work(siege()),
  // Read again at each call, so a test that shortens the realm is heeded from then on.
  realm: () => realm.map((one) => ({ ...one, joined: 0 })),
  below: () => [],
  members: { of: (id: number) => [ada, bo].find((one) => one.id === id) ?? null, list: () => [ada] },
  play: {
    accounts: { byId: () => ({}) },
    towns: { onKept, card: (id: number) => [ada, bo].find((one) => one.id === id)?.card },
    playing: () => new Set([1]),
    order: (...order: unknown[]) => orders.push(order),
    owed: (_: string, give: unknown) => give,
    // His city sends one more than it was asked for, and one whom nobody knows.
    ask: async () => [1, 2, 3, 4, 5, 99],
    // Answers two kinds of question. About delvers, Bo gets the whole party and anybody else a
    // single fighter with the id 50. Otherwise ids from 99 up are unknown, and 98 is known but not
    // free: for 1, 98 and 99 the free are 1, the known 1 and 98.
    look: async (id: number, { about, ids }: { about: string; ids: number[] }) => {
      if (about === 'delvers') return id === 2 ? PARTY : PARTY.slice(0, 1).map((spec) => ({ ...spec, id: 50 }));
      const known = ids.filter((one) => one < 99);
      return {
        free: known.filter((one) => one !== AWAY).map(hero),
        known: known.map((one) => [one, level]),
        names: [],
        sealed: [],
      };
    },
  },
  tokens: {
    row: () => ({ n: 0 }),
    book: () => {},
    dig: () => {},
    // The cap is where the estimate stops in the first test: 500,000 here are the 500 PVN named
    // there.
    week: () => ({ emit: 10_000, cap: 500_000 }),
    gate: () => ({ ok: earns }),
    payDeeds: (source: string, deeds: ReadonlyMap<number, number>) => paid.push([source, [...deeds]]),
  },
} as unknown as KeepDesk;
/** He has accepted the terms, and is old enough. */
let earns = true;
const mines = openMines(desk);
const passage = openPassage(db, desk, (work) => db.transaction(work)());

// Renews the war, the realm and the orders only. What was paid, whether lords may earn, and the
// listeners for stored cities carry over from test to test.
beforeEach(() => {
  war = newWar();
  war.keeps[1].owner = OWNERS;
  // Three raiders are enough to attack; the case 'few' below leaves Bo as the only one.
  realm = [ada, bo, lord(3, RAIDERS), lord(4, RAIDERS)];
  orders.length = 0;
});

test('heroes dig for their lord in peace, the horn calls them home, and the week pays by their ore', async () => {
  const start = Date.now();
  // A day before the Black Raid Night, on which nobody digs.
  mines.tick(nextRnightStart(start) - DAY_MS);
  // The city answers through promises, so the shifts are not there yet when the tick returns. It
  // offers 1 to 5 and 99: four find a place, 5 is one too many and 99 is unknown.
  await vi.waitFor(() => expect(war.mines[1].shifts).toHaveLength(4), 60_000);
  // Whoever was sent for nothing walks home.
  expect(orders).toEqual([[1, 1, '_digBack', { heroes: [5, 99] }]]);
  // One whose shift was never written down walks home, too.
  const diggers = [1, 2, 3, 4, 7].map((id) => [id, level]);
  for (const hear of onKept) hear({ now: { id: 1, lands: { diggers } } });
  // Taken out and not only read, so that the call home at closing is the second order further
  // down.
  expect(orders.pop()).toEqual([1, 1, '_digBack', { heroes: [7] }]);
  const [record] = mines.records(ada);
  expect(record).toMatchObject({
    keep: 1,
    open: true,
    gal: [
      [4, 10],
      [0, 10],
    ],
    max: 4,
    mul: 1,
  });
  // Two hours at level 90 for four heroes make 720 ore. The check after closing allows a
  // difference of less than a half, as some milliseconds pass meanwhile.
  war.mines[1].shifts = war.mines[1].shifts.map((shift) => ({ ...shift, from: start - 2 * HOUR_MS }));
  // The estimate is asked for again after each change of the terms. The call with true comes last,
  // so lords may earn in all that follows.
  const promised = (may: boolean): number | undefined => {
    earns = may;
    return mines.records(ada)[0]?.est;
  };
  // All of the mine's part would be 3,000 PVN, and a week brings him no more than 500.
  expect([promised(false), promised(true)]).toEqual([0, 500_000]);
  // Filled in so that the empty values at the end prove that something has cleared them.
  Object.assign(war.keeps[1], { weeks: 8, decreeWeek: 'this', nickWeek: 'this' });
  war.keeps[1].hunters = [{ lord: 1, name: 'Ada', room: 0, dmg: 50, n: 1, heroes: [] }];
  mines.close(siege());
  expect(orders[1]).toEqual([1, 1, '_digBack', { heroes: [1, 2, 3, 4] }]);
  expect(war.mines[1].ore[1]).toBeCloseTo(4 * 2 * level, 0);
  // After eight weeks half of it goes to those who attack the keep, also when they take it.
  war.owners = [0, OWNERS];
  // Bo has taken part at keep 1, so the attackers' half is his: of 720 ore, 360 go to him and 360
  // to Ada.
  war.lords[2] = { ...({} as War['lords'][number]), ally: RAIDERS, part: [false, true] };
  // The keep changes hands before the pay, and Ada's half must survive that.
  takeKeep(siege(), 1, { ally: RAIDERS, lord: 'Bo', hero: 'H' });
  mines.pay(siege());
  // The ore is paid first and the bosses second. As this list is never emptied, the test counts on
  // being the first that pays.
  const [[, shares] = [], bosses] = paid;
  expect(shares?.map(([id, ore]) => [id, Math.round(ore)])).toEqual([
    [1, 360],
    [2, 360],
  ]);
  // So are those who fought the bosses below it, and its new owner may proclaim what he likes.
  expect(bosses).toEqual(['kboss', [[1, 50]]]);
  expect(war.keeps[1]).toMatchObject({ decreeWeek: '', nickWeek: '' });
});

test('four heroes who beat the guards of the passage stand in the hall, and the stone bears their marks', async () => {
  war.state = 'war';
  // One point of 1000 is left to him, which the setup must show as 0.001.
  const guard = { id: 50, f: hero(50), hp: 1 };
  war.posts.push({ id: 40, lord: 1, name: 'Ada', ally: OWNERS, keep: 1, zone: 5, heroes: [guard] });
  const ids = PARTY.map(({ id }) => id);
  // The cast holds only if the delve is allowed; a refusal is a plain word such as 'busy'.
  const { id, run: setup } = (await passage.acts.delve(bo, { keep: 1, heroes: ids })) as {
    id: number;
    run: RunSetup;
  };
  expect(setup.guards).toMatchObject([{ u: true, hpf: 0.001 }]);
  // Their alliance has filled its War Chest.
  expect(setup.party.map(({ hp }, i) => hp / (PARTY[i]?.hp ?? 1))).toEqual(PARTY.map(() => 1.1));
  const run = newRun(setup);
  const recorder = new TitanRecorder(setup.seed, setup.diff, setup.party, setup);
  const input = normaliseInput({ ...neutralInput(), auto: true });
  // The end of the delve gets nothing but its id and these inputs. Each step therefore needs
  // exactly one input pushed for it, or the recording would tell of a different fight.
  while (run.done === 0) {
    recorder.push(input);
    runStep(run, input);
  }
  // The loop plays the fight in an instant, though it lasted longer by its own clock. Moving the
  // start back by that time, from seconds to milliseconds, makes the delve as old as its recording
  // is long.
  db.prepare('UPDATE keep_delves SET start = start - ?').run(run.time * 1000);
  const [, max] = war.keeps[1].stone;
  // A win costs the stone three hundredths of its full strength, not of what is left of it.
  const sab = Math.round(0.03 * max);
  const answer = await passage.acts.delveEnd(bo, { id, inp: recorder.rle() });
  expect(answer).toMatchObject({ res: { win: true, sab, down: 1 } });
  expect(war.keeps[1].stone[0]).toBe(max - sab);
  expect(war.squads).toMatchObject([{ lord: 2, keep: 1, zone: 4, st: 'q', deep: true }]);
  // Guard 50 stood there alone, so the post goes with him.
  expect(war.posts).toEqual([]);
  expect(hurt).toHaveBeenCalledWith(1, 1, [50]);
});

test('whoever goes home wounded sets out again as he is', async () => {
  war.state = 'war';
  const squads = squadActs(desk);
  const ids = PARTY.map(({ id }) => id);
  const send = () => squads.go(bo, { keep: 1, gate: 0, heroes: ids, tac: 'charge', focus: 'weak' });
  // Empty when no squad is out, which is how the recall is checked.
  const health = () => war.squads.flatMap(({ heroes }) => heroes.map(({ hp }) => hp));
  expect(await send()).toBeUndefined();
  const [first] = war.squads;
  // Changes the hero inside the war itself. If there were no squad, the change would go to a
  // throwaway object and the next health check would fail.
  Object.assign(first?.heroes[0] ?? {}, { hp: 100 });
  expect(await squads.recall(bo, { id: first?.id ?? 0 })).toBeUndefined();
  expect(health()).toEqual([]);
  expect(await send()).toBeUndefined();
  // The city still reports 1000 for each hero, so the 100 must come from what the war remembers.
  expect(health()).toEqual([100, 1000, 1000, 1000]);
  // The same way below the keep, where nothing heals him for good either.
  await squads.recall(bo, { id: war.squads[0]?.id ?? 0 });
  const { id, run: setup } = (await passage.acts.delve(bo, { keep: 1, heroes: ids })) as { id: number; run: RunSetup };
  // Compared as a share of full health, which the War Chest's bonus leaves as it is: 100 of 1000
  // is 0.1.
  expect(newRun(setup).units.map(({ hp, maxHp }) => hp / maxHp)).toEqual([0.1, 1, 1, 1]);
  // Ends the delve without a fight, so that none stays open in the passage that the tests share.
  await passage.acts.delveEnd(bo, { id, inp: [] });
});

test('a squad on its way is seen by those who fight beside it, and by nobody without an alliance', async () => {
  war.state = 'war';
  const ids = PARTY.map(({ id }) => id);
  await squadActs(desk).go(bo, { keep: 1, gate: 0, heroes: ids, tac: 'charge', focus: 'weak' });
  // The moment of setting off is used as the present below, so the squad is still on its way.
  const [{ t0 = 0 } = {}] = war.squads;
  const seenBy = (ally: number): number => stateFor(war, 1, ally, t0, 1).squads.length;
  expect([RAIDERS, OWNERS, 0].map(seenBy)).toEqual([1, 0, 0]);
});

test('who has taken a keep may post his heroes once, however many they are', async () => {
  war.state = 'war';
  const soldiers = Array.from({ length: 11 }, (_, i) => ({ id: i + 1, f: hero(i + 1), hp: 600 }));
  const squad = { id: 70, lord: 2, name: 'Bo', ally: RAIDERS, keep: 1, zone: 4, gate: 0, st: 'q', t0: 0, arr: 0 };
  war.squads.push({ ...squad, heroes: soldiers, rest: 0, tac: 'charge', focus: 'weak' } as War['squads'][number]);
  takeKeep(siege(), 1, { ally: RAIDERS, lord: 'Bo', hero: 'H' });
  const { guard } = guardActs(desk);
  const standing = () => war.posts.map(({ zone, heroes }) => [zone, heroes.map(({ id, hp }) => [id, hp])]);
  // The city would give 1 and 2 with 1000 health; the 600 below shows that they were moved and not
  // sent afresh.
  expect(await guard(bo, { keep: 1, zone: 2, heroes: [1, 2] })).toBeUndefined();
  // They are as wounded as before.
  expect(standing()).toEqual([
    [4, soldiers.slice(2).map(({ id, hp }) => [id, hp])],
    [
      2,
      [
        [1, 600],
        [2, 600],
      ],
    ],
  ]);
  // Hero 1 has used up his one move.
  expect(await guard(bo, { keep: 1, zone: 3, heroes: [1] })).toBe('war');
  // Hero 3 could still move, but 20 is not among the eleven and would be one more.
  expect(await guard(bo, { keep: 1, zone: 3, heroes: [3, 20] })).toBe('many');
  // Hero 3 stands in zone 4, so a wave there holds him back from a move he still has.
  Object.assign(war.keeps[1].zones[4] ?? {}, { wave: 9 });
  expect(await guard(bo, { keep: 1, zone: 3, heroes: [3] })).toBe('fighting');
});

test('in peace another guard joins those of a post, though one of them is out just now', async () => {
  const { guard } = guardActs(desk);
  const soldiers = [1, AWAY].map((id) => ({ id, f: hero(id), hp: 1000 }));
  war.posts.push({ id: 40, lord: 1, name: 'Ada', ally: OWNERS, keep: 1, zone: 0, heroes: soldiers });
  const posted = () => war.posts.map(({ zone, heroes }) => [zone, heroes.map(({ id }) => id)]);
  // Hero 98 is not free, yet he may be named because he already stands in this post.
  expect(await guard(ada, { keep: 1, zone: 0, heroes: [1, AWAY, 2] })).toBeUndefined();
  expect(posted()).toEqual([[0, [1, AWAY, 2]]]);
  // Going to zone 1 takes him out of the post in zone 0.
  expect(await guard(ada, { keep: 1, zone: 1, heroes: [AWAY] })).toBeUndefined();
  // The list is the whole post and no addition to it: hero 1 is not named and leaves. The post is
  // made anew, so it comes after that of zone 1.
  expect(await guard(ada, { keep: 1, zone: 0, heroes: [2] })).toBeUndefined();
  expect(posted()).toEqual([[1, [AWAY]], [0, [2]]]); // biome-ignore format: posts
  expect(await guard(ada, { keep: 1, zone: 0, heroes: [2, 3, 4, 5, 6, 7, 8, 9] })).toBe('many');
});

test('nobody fights in a squad and below the keep at once', async () => {
  war.state = 'war';
  const heroes = PARTY.map(({ id }) => id);
  // Hides the list of recorded orders within this test.
  const orders = { keep: 1, gate: 0, heroes, tac: 'charge', focus: 'weak' } as const;
  // Both are under way before the city has answered either, so a check made only before that
  // answer would let both through. The squad wins here, although the delve was asked for first.
  const answers = await Promise.all([passage.acts.delve(bo, { keep: 1, heroes }), squadActs(desk).go(bo, orders)]);
  expect(answers).toEqual(['busy', undefined]);
  expect(war.delves).toEqual([]);
});

test('whoever has joined an attack that is called off hears of it, and goes along with the next one', async () => {
  const { atk, atkOff, join } = planActs(desk);
  const plan = { keep: 1, gate: 0, at: 5, tac: 'charge', focus: 'weak' } as const;
  expect(await atk(bo, plan)).toBeUndefined();
  expect(await join(bo, { keep: 1, heroes: [1] })).toBeUndefined();
  expect(await atkOff(bo, { keep: 1 })).toBeUndefined();
  expect(say).toHaveBeenLastCalledWith(RAIDERS, 'keep.sys.planOff', { name: 'Lord 2', kp: 1 });
  war.state = 'war';
  const planned = openPlanned(desk);
  // The attack is off, so this tick sends nobody, and it must not strike Bo from those who joined.
  planned.tick(Date.now());
  expect(await atk(bo, { ...plan, gate: 1, at: 0 })).toBeUndefined();
  // An attack that is due at once still waits for the next tick.
  expect(war.squads).toEqual([]);
  planned.tick(Date.now());
  // Bo has not joined a second time: his earlier word now counts for gate 1.
  await vi.waitFor(() => expect(war.squads).toMatchObject([{ lord: 2, keep: 1, gate: 1 }]), 60_000);
});

// The changes are functions because this table is built before the war of each test exists; they
// run inside the test.
test.each([
  ['his own alliance has taken the keep', 'own', () => void Object.assign(war.keeps[1], { owner: RAIDERS })],
  ['a partner has taken the keep', 'pact', () => void war.pacts.push({ from: OWNERS, to: RAIDERS, ok: true })],
  ['his alliance has become too small to attack', 'few', () => void realm.splice(2)],
  ['he has fought for another one', 'sworn', () => void Object.assign(lordIn(war, 2), { ally: OWNERS })],
])('whoever has joined an attack hears that he stays when %s', async (_, why, happens) => {
  war.state = 'war';
  happens();
  // Plans are indexed by keep, and keeps count from 1, so the first place stays empty.
  const atk = [null, { gate: 0, at: 0, tac: 'charge', focus: 'weak' }] as War['plans'][number]['atk'];
  war.plans[RAIDERS] = { atk, def: [[], []], joined: [{ lord: 2, keep: 1, heroes: [1] }] };
  const planned = openPlanned(desk);
  planned.tick(Date.now());
  await vi.waitFor(() => expect(orders).toEqual([[2, 1, '_keepStay', { keep: 1, why }]]), 60_000);
  // Another tick must not send him after all.
  planned.tick(Date.now());
  expect(war.squads).toEqual([]);
});

test('a planned squad sets off without those who are away, and their lord hears of it', async () => {
  war.state = 'war';
  const atk = [null, { gate: 0, at: 0, tac: 'charge', focus: 'weak' }] as War['plans'][number]['atk'];
  war.plans[RAIDERS] = { atk, def: [[], []], joined: [{ lord: 2, keep: 1, heroes: [1, AWAY] }] };
  openPlanned(desk).tick(Date.now());
  await vi.waitFor(() => expect(orders).toEqual([[2, 1, '_keepStay', { keep: 1, why: 'part' }]]), 60_000);
  expect(war.squads.map(({ heroes }) => heroes.map(({ id }) => id))).toEqual([[1]]);
});

test.each(['idle', 'muster', 'war'] as const)(
  'a hero who was sold, or has moved away, leaves his place at a keep to another one: %s',
  async (state) => {
    // Nothing ticks this one; the news of the stored city reaches the war through the listeners
    // below.
    openPlanned(desk);
    // Hero 99 is unknown to the city and must go. The 450 of hero 1 differs from the city's 1000,
    // so a hero fetched anew would be noticed.
    const band = (id: number) => ({
      id,
      lord: 1,
      name: 'Ada',
      ally: OWNERS,
      keep: 1 as const,
      zone: 0,
      heroes: [1, 99].map((one) => ({ id: one, f: { ...hero(one), hp: 900 }, hp: 450 })),
    });
    war.state = state;
    war.posts.push(band(40));
    const attack = { tac: 'charge', focus: 'weak', gate: 0, st: 'camp', t0: 0, arr: 0, rest: 0 } as const;
    // An idle war has posts only, so one band is expected there and two otherwise.
    if (state !== 'idle') war.squads.push({ ...band(41), ...attack });
    for (const hear of onKept) hear({ now: { id: 1 } });
    const left = () => [...war.posts, ...war.squads].map(({ heroes }) => heroes.map(({ id, hp }) => [id, hp]));
    // The others fight on as they are.
    await vi.waitFor(() => expect(left()).toEqual(state === 'idle' ? [[[1, 450]]] : [[[1, 450]], [[1, 450]]]), 60_000);
  },
);

test('whoever has fought for another alliance in this war guards no keep of his new one', async () => {
  const guard = () => guardActs(desk).guard(ada, { keep: 1, zone: 0, heroes: [1] });
  war.state = 'war';
  // Changes only what the war has noted about lord 1; by membership he still belongs to the
  // owners.
  Object.assign(lordIn(war, 1), { ally: RAIDERS });
  expect(await guard()).toBe('sworn');
  Object.assign(lordIn(war, 1), { ally: OWNERS });
  expect(await guard()).toBeUndefined();
});

test('nobody counts on a lord who has left, or whose New Realm went with his age, nor on an alliance that is no more', () => {
  // Answers to any name with a function that does nothing, for the parts of the clock that don't
  // matter here.
  const idle = new Proxy({}, { get: () => () => {} });
  const allies = new Map([1, 2, 3].map((id) => [id, RAIDERS]));
  // No lord and no alliance here has the id 0, so at first nobody is gone.
  let [gone, brokenUp] = [0, 0];
  const members = {
    alliances: () => [],
    alliance: (id: number) => (id === brokenUp ? null : { id }),
    of: (id: number) => ({ ally: allies.get(id) }),
  };
  const towns = { card: (id: number) => ({ realm: id === gone ? 0 : 5 }) };
  const clock = {
    desk: { ...desk, members: { ...desk.members, ...members }, play: { ...desk.play, towns } },
    standing: { live: (_: number, work: (now: Siege) => void) => work(siege()) },
    passage: { delves: idle },
    planned: idle,
    mines: idle,
    treasury: idle,
    cleaned: Date.now(),
  } as unknown as KeepClock;
  // Lies an hour ahead, so that it is not due in any of these ticks.
  war.muster = Date.now() + HOUR_MS;
  const joined = [1, 2, 3].map((id) => ({ lord: id, keep: 1 as const, heroes: [1] }));
  war.plans[RAIDERS] = { atk: [null, null], def: [[], []], joined };
  war.pacts.push({ from: OWNERS, to: RAIDERS, ok: true });
  // Each call ticks the clock first and then reads who is left, so the steps below build on one
  // another.
  const counted = (): number[] => {
    tick(clock);
    return war.plans[RAIDERS]?.joined.map(({ lord: id }) => id) ?? [];
  };
  expect(counted()).toEqual([1, 2, 3]);
  gone = 1;
  expect(counted()).toEqual([2, 3]);
  allies.set(3, OWNERS);
  expect(counted()).toEqual([2]);
  // Lords have left, but both alliances still exist, so the pact stands until one of them is gone.
  expect(war.pacts).toHaveLength(1);
  brokenUp = OWNERS;
  tick(clock);
  expect(war.pacts).toEqual([]);
});
