import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { raidHourWindow } from '../../../src/core/calendar';
import { mulberry32 } from '../../../src/core/rand';
import { DAY_MS, HOUR_S, MINUTE_MS } from '../../../src/core/spans';
import { hallLevel } from '../../../src/core/state/city';
import type { Fighter } from '../../../src/core/types/battle';
import type { City } from '../../../src/core/types/city';
import { fieldPower } from '../../../src/game/battles/resolve';
import { heroBattleSnapshot } from '../../../src/game/battles/snapshot';
import { defendRaid, raidOutlook } from '../../../src/game/defence/raiddefence';
import { ownFallen } from '../../../src/game/online/odds';
import { ATTACK_TACTICS, DEFENCE_TACTICS, moveSlots, musterHeroes, ringBell } from '../../../src/game/online/war';
import type { WarRally } from '../../../src/net/records/war';
import type { RaidEstimate } from '../../../src/net/records/world';
import { creditAbsence } from '../../../src/net/ticks';
import { grownCity } from '../../../tools/bench/growncity';
import { answerQuestion, type Question } from './questions';
import { openRivals } from './rivals';
import type { WarRooms } from './rooms';
import { dealtBy, lootOf } from './shares';
import type { Chance, StoredTrip } from './trips';

const ROAD_S = 900;
const HALF_HOUR_MS = 30 * MINUTE_MS;

/** He lives an hour away. */
const FAR = 7;

type Look = (account: number, question: Question) => Promise<unknown>;

// In Raid Hour, and on a march that arrives in it, all loot is greater.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 9, 7, 9) }));
afterEach(() => void vi.useRealTimers());

/** The march takes a quarter of an hour; `guests` stand by the city, whose alliance adds `bonus`. */
function rivals(
  look: Look,
  {
    me = 1,
    awake = false,
    slots = 0,
    guests = [] as Fighter[],
    bonus = 0,
    rallies = [] as Partial<WarRally>[],
    trips = [] as object[],
    chances = new Map<number, Chance>(),
    allies = [] as { id: number; squad: number; party: readonly Fighter[] }[],
    scouted = '',
  } = {},
) {
  const card = (id: number) => allies.find((ally) => ally.id === id) ?? null;
  const towns = { card, get: () => ({ at: Date.now() }) };
  const rooms = {
    db: { prepare: () => ({}) },
    play: { look, present: () => awake, towns },
    slots: () => slots,
    world: { site: (id: number) => ({ id, x: 0, y: 0 }) },
    parties: {
      road: (id: number) => (id === FAR ? 2 * HALF_HOUR_MS : ROAD_S * 1000),
      wayHome: ({ arrive, depart }: StoredTrip) => arrive - depart,
    },
    lords: { get: () => ({ att: 'storm' }) },
    reports: { scouted: () => new Map(scouted ? [[0, [scouted, 0]]] : []) },
    aid: { guests: () => [{ party: guests }] },
    allied: {
      of: () => 1,
      perks: () => ({ defence: bonus, loot: 0 }),
      members: () => [me, ...allies.map(({ id }) => id)],
    },
    raids: { target: () => 'pair' },
    rallies: { of: () => rallies, shut: () => '' },
    trips: {
      all: () => trips,
      find: (id: number) => ({ chance: chances.get(id) }),
      noteChance: (id: number, chance: Chance) => chances.set(id, chance),
    },
  };
  const { fetchRaidEstimate } = openRivals(rooms as unknown as WarRooms);
  const question = { to: 0, part: 'treasury', ids: [1], w: 0 };
  return (more: { rally?: number; wait?: number; ids?: number[]; hp?: number[] } = {}, id = me) =>
    fetchRaidEstimate({ id, name: 'Ada' }, { ...question, ...more }, '');
}

test('a lord who asks for many estimates at once looks into one city at a time', async () => {
  let [looks, most] = [0, 0];
  const ask = rivals(async () => {
    most = Math.max(most, ++looks);
    await new Promise((done) => setTimeout(done, 5));
    looks--;
    return { party: [], engines: [], power: [1, 1], gold: 7, span: [7, 7] };
  });
  expect(await Promise.all([ask(), ask(), ask()])).toMatchObject([{ gold: 7 }, { gold: 7 }, { gold: 7, no: 'pair' }]);
  expect(most).toBe(1);
});

test('a rally meets a city as it will be when they strike together, not as it is a march from now', async () => {
  const now = Date.now();
  const rallies = [
    { id: 1, by: 2, end: now + HOUR_S * 1000 },
    { id: 2, by: 2, end: now, arrive: now + 60_000 },
  ];
  const seen: number[] = [];
  const look: Look = async (_, question) => {
    if (question.about === 'raid') seen.push(Math.round(question.left / 60));
    return { party: [], engines: [], power: [1, 1], gold: 7, span: [7, 7] };
  };
  const ask = rivals(look, { me: 77, rallies });
  for (const more of [{}, { wait: 30 }, { rally: 1 }, { rally: 2 }]) await ask(more);
  expect(seen).toEqual([ROAD_S / 60, ROAD_S / 60 + 30, (HOUR_S + ROAD_S) / 60, 1]);
  // One that is over isn't foretold as if nobody were left to strike.
  expect(await ask({ rally: 3 })).toEqual({ err: 'rally' });
});

test('all lords of a rally read one chance, which changes only when it clearly does, also where the server starts anew', async () => {
  const city = grownCity(6, 0.1);
  const party = city.heroes.map((hero) => heroBattleSnapshot(city, hero));
  const squadOf = (account: number) => ({ id: account, account, rally: 1, state: 'gather', party, moves: [] });
  const trips = [squadOf(92), squadOf(93)];
  const ours = fieldPower([...party, ...party]);
  let [awaits, help] = [0, 0];
  const look: Look = async () => ({ power: [awaits, awaits], help, friends: 5, gold: 7, span: [7, 7] });
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() });
  const rallies = [{ id: 1, by: 92, end: Date.now() + HOUR_S * 1000 }];
  const chances = new Map<number, Chance>();
  /** A minute later, after a stop of the server, when so many times as many defend the city as would make it even. */
  const readAt = async (times: number, allies = 0) => {
    vi.setSystemTime(Date.now() + 60_000);
    [awaits, help] = [times * ours, allies * ours];
    const ask = rivals(look, { rallies, trips, chances });
    const [one, other] = [await ask({ rally: 1 }, 92), await ask({ rally: 1 }, 93)] as [RaidEstimate, RaidEstimate];
    expect([other.win, other.since]).toEqual([one.win, one.since]);
    return one;
  };
  const all = [await readAt(0.85), await readAt(0.92), await readAt(1, 0.3), await readAt(0.82), await readAt(0.75)];
  vi.useRealTimers();
  expect(all.map(({ win, helped }) => [win, helped !== undefined])).toEqual([
    [2, false],
    [2, false],
    [1, true],
    [1, false],
    [2, false],
  ]);
  const [first, still, worse, as, better] = all.map(({ since = 0 }) => since) as [
    number,
    number,
    number,
    number,
    number,
  ];
  expect([still === first, worse > still, as === worse, better > as]).toEqual([true, true, true, true]);
});

test('before a rally is called its lord reads the same as after it: what the Raid Hour adds, too', async () => {
  const now = raidHourWindow(Date.now()).from + DAY_MS - HALF_HOUR_MS;
  vi.useFakeTimers({ toFake: ['Date'], now });
  const look: Look = async (_, question) => {
    const gold = question.about === 'raid' ? 100 * question.hour : 0;
    return { party: [], engines: [], power: [1, 1], gold, span: [gold, gold] };
  };
  const ask = rivals(look, { me: 78, rallies: [{ id: 1, by: 2, end: now + HALF_HOUR_MS }] });
  const [alone, planned, called] = [await ask(), await ask({ wait: 30 }), await ask({ rally: 1 })];
  vi.useRealTimers();
  expect(alone).toMatchObject({ gold: 100 });
  expect(alone).not.toHaveProperty('hour');
  expect([planned, called]).toMatchObject([
    { gold: 150, hour: true },
    { gold: 150, hour: true },
  ]);
});

test('the lords of a rally all ask at once: one look into the city serves them', async () => {
  const squad = grownCity(12, 0.1);
  const party = squad.heroes.map((hero) => heroBattleSnapshot(squad, hero));
  const squadOf = (account: number) => ({ id: account, account, rally: 1, state: 'gather', party, moves: [] });
  const trips = [81, 82, 83].map(squadOf);
  let looks = 0;
  const look: Look = async () => {
    looks++;
    return { power: [1, 1], gold: 900, span: [600, 1200] };
  };
  const ask = rivals(look, { rallies: [{ id: 1, by: 81, end: Date.now() }], trips });
  const shares = await Promise.all(trips.map(({ account }) => ask({ rally: 1 }, account)));
  expect([looks, shares]).toMatchObject([1, [{ gold: 300 }, { gold: 300 }, { gold: 300 }]]);
  trips.push(squadOf(84));
  // It depends on how many defend the city, for each of them, and on who strikes how well.
  const { gold, span: [least, most] = [0, 0] } = (await ask({ rally: 1 }, 81)) as RaidEstimate;
  expect([gold, least < 150, most]).toEqual([225, true, 300]);
});

test('whoever joins a rally reads the same before and after, though his heroes were hurt when his city was last saved', async () => {
  const squad = grownCity(12, 0.1);
  const party = squad.heroes.slice(0, 6).map((hero) => heroBattleSnapshot(squad, hero));
  const hurt = party.map((one) => ({ ...one, hp: Math.round(0.3 * one.hp), max: one.hp }));
  const look: Look = async (id) =>
    id ? { party: hurt, engines: [] } : { power: [5e4, 5e4], gold: 900, span: [600, 1200] };
  const squadOf = (account: number) => ({
    id: account,
    account,
    rally: 1,
    state: 'gather',
    party,
    moves: [],
    engines: [],
  });
  const trips = [squadOf(85)];
  const ask = rivals(look, { me: 86, rallies: [{ id: 1, by: 85, end: Date.now() }], trips });
  const ids = party.map(({ heroId = 0 }) => heroId);
  const [old, before] = [await ask({ rally: 1, ids }), await ask({ rally: 1, ids, hp: party.map(({ hp }) => hp) })];
  trips.push(squadOf(86));
  const { fall, falls, gold, span } = (await ask({ rally: 1 })) as RaidEstimate;
  expect(before).toMatchObject({ fall, falls, gold, span });
  expect(old).not.toMatchObject({ fall, falls, gold, span });
});

test('squads count that are home when a party strikes, whatever they are out for, but not those who stand by an ally', async () => {
  const now = Date.now();
  const out = (id: number, more: object) => {
    const road = { depart: now, arrive: now + 5 * MINUTE_MS };
    return { id, account: 0, w: 0, state: 'out', party: [], ...road, ...more };
  };
  const trips = [out(1, { part: 'treasury' }), out(2, { nest: 3 }), out(3, { boss: 2 }), out(4, { help: true })];
  const seen: number[][] = [];
  const look: Look = async (_, question) => {
    if (question.about === 'raid') seen.push(question.back.map(({ trip }) => trip));
    return { party: [], engines: [], power: [1, 1], gold: 7, span: [7, 7] };
  };
  const ask = rivals(look, { me: 79, trips });
  for (const wait of [0, 30]) await ask({ wait });
  expect(seen).toEqual([[], [1, 2, 3]]);
});

/** Lords as strong as the first of them, each farther away from him. */
function equals(ids: readonly number[], look: Look, shielded: readonly number[] = []) {
  const card = (id: number) => ({ id, name: `Lord ${id}`, hall: 5, power: 100, party: [], squad: 10 });
  const site = (id: number) => ({ id, x: 10 * id, y: 0 });
  const rooms = {
    db: { prepare: () => ({ all: () => [{ foe: 4, time: 1 }] }) },
    play: {
      look,
      present: () => false,
      towns: { card, cards: () => ids.map(card), get: () => ({ at: Date.now() }) },
    },
    slots: () => 0,
    world: { site, sites: () => ids.map(site) },
    parties: { road: () => 1 },
    lords: {
      get: (id: number) => ({ shield: shielded.includes(id) ? Date.now() + 1 : 0, att: 'storm' }),
      latest: () => Date.now(),
      seenSince: () => [1, 4, 5],
    },
    reports: { scouted: () => new Map() },
    trips: { all: () => [] },
    raids: { target: () => '', spared: (_: number, to: number) => (to === 4 ? 'pair' : '') },
    allied: { of: () => 0, members: () => [], tag: () => '', perks: () => ({ defence: 0, loot: 0 }) },
    revenge: { rights: () => [] },
    aid: { guests: () => [] },
  };
  return openRivals(rooms as unknown as WarRooms);
}

test('of equal rivals those who play are named first, though others have left a city nearer by, and last whom he may not raid', async () => {
  const { fetchRivals } = equals([1, 2, 3, 4, 5, 6], async () => ({ power: [1, 1] }), [2]);
  const answer = await fetchRivals({ id: 1, name: 'Ada' }, {}, '');
  expect('rows' in answer && answer.rows?.map(({ id }) => id)).toEqual([5, 3, 6, 4, 2]);
});

test('a rival’s card tells the chance that the plan of a raid on him tells a moment later', async () => {
  const city = grownCity(6, 0.1);
  const party = city.heroes.map((hero) => heroBattleSnapshot(city, hero));
  const hp = party.map((one) => Math.round(one.hp / 2));
  const ours = fieldPower(party.map((one, i) => ({ ...one, hp: hp[i] ?? 0 })));
  const read: (number | undefined)[] = [];
  for (const times of [1.4, 1.14, 1, 0.91, 0.6]) {
    let awaits = ours / times;
    const look: Look = async (id) =>
      id === 1 ? { party, engines: [] } : { power: [awaits, awaits], gold: 7, span: [7, 7] };
    const { fetchRivals, fetchRaidEstimate } = equals([1, 2], look);
    const [who, squad] = [
      { id: 1, name: 'Ada' },
      { w: 0, ids: party.map(({ heroId }) => heroId), hp, moves: [] },
    ];
    const list = await fetchRivals(who, squad, '');
    // Somebody there has been hurt since, or is well again.
    awaits *= times > 1 ? 0.97 : 1.03;
    const plan = (await fetchRaidEstimate(who, { ...squad, to: 2, part: 'treasury' }, '')) as RaidEstimate;
    read.push(plan.win);
    expect('rows' in list && list.rows?.map(({ win }) => win)).toEqual([plan.win]);
  }
  expect(read).toEqual([2, 1, 1, 1, 0]);
});

test.each([
  ['one less', 10, 9, [2, 1]],
  ['one more', 9, 10, [1, 2]],
])('but a party with %s has a chance of its own', async (_, shown, sent, chances) => {
  const city = grownCity(6, 0.1);
  const hero = heroBattleSnapshot(city, city.heroes[0] as City['heroes'][number]);
  const ids = Array.from({ length: 10 }, (_, i) => i + 1);
  const partyOf = (n: number) => ids.slice(0, n).map((heroId) => ({ ...hero, heroId }));
  const awaits = fieldPower(partyOf(10)) / 1.2;
  const look: Look = async (_, question) =>
    question.about === 'party'
      ? { party: partyOf(question.ids.length), engines: [] }
      : { power: [awaits, awaits], gold: 7, span: [7, 7] };
  const who = { id: 1, name: 'Ada' };
  const { fetchRivals, fetchRaidEstimate } = equals([1, 2], look);
  const list = await fetchRivals(who, { w: 0, ids: ids.slice(0, shown) }, '');
  const plan = await fetchRaidEstimate(who, { w: 0, ids: ids.slice(0, sent), to: 2, part: 'treasury' }, '');
  expect(['rows' in list && list.rows?.[0]?.win, 'win' in plan && plan.win]).toEqual(chances);
});

test.each([
  ['whose lord is away', false],
  ['whose lord may call his heroes to the wall', true],
])('against a weak city a lord reads how few of his heroes would bring more, and they do: %s', async (_, awake) => {
  const home = grownCity(6, 0.1);
  home.treasury = 1e6;
  home.incomeHist = [{ ...home.income, tax: 1000 }];
  const [hero] = grownCity(1, 0.1).heroes;
  if (!hero) throw new Error('no hero');
  const one = heroBattleSnapshot(home, hero);
  const heroes = Array.from({ length: 12 }, (_, i): Fighter => {
    const times = 1 + ((5 * i) % 12) / 12;
    return { ...one, heroId: 40 + i, hp: 60_000 * times, atk: 9000 * times };
  });
  const planOf = async (ids: readonly number[]) => {
    const party = heroes.filter(({ heroId = 0 }) => ids.includes(heroId));
    const look: Look = async (id, question) =>
      id ? { party, engines: [] } : answerQuestion(structuredClone(home), question);
    return (await rivals(look, { me: 90 + ids.length, awake })()) as Partial<RaidEstimate>;
  };
  const all = heroes.map(({ heroId = 0 }) => heroId);
  const { win, gold = 0, fewer: [n, more, ids] = [0, 0, []] } = await planOf(all);
  expect([win, more > 1.5 * gold, ids.length]).toEqual([2, true, n]);
  const few = await planOf(ids);
  expect([few.win, few.gold]).toEqual([2, more]);
  expect(few).not.toHaveProperty('fewer');
  expect(few).not.toHaveProperty('called');
});

test.each([
  ['weaker than his, against a city whose lord sleeps', 0.5, false, 0],
  ['as strong, against a city whose lord may call his heroes to the wall', 1, true, 1],
  ['far stronger, against the same', 4, true, 1],
])(
  'before a rally, and before he joins one, a lord reads of more squads what he reads once they have joined: %s',
  async (_, share, awake, least) => {
    const home = grownCity(30, 0.1);
    home.incomeHist = [{ ...home.income, tax: 1000 }];
    const [hero] = home.heroes;
    if (!hero) throw new Error('no hero');
    const one = heroBattleSnapshot(home, hero);
    const squadOf = (times: number): Fighter[] => Array(6).fill({ ...one, hp: one.hp * times, atk: one.atk * times });
    let called = 0;
    for (let times = 0.5; times < 20; times *= 1.5) {
      const [party, mate] = [squadOf(times), squadOf(times * share)];
      const look: Look = async (id, question) =>
        id ? { party, engines: [] } : answerQuestion(structuredClone(home), question);
      const me = ++asker + 100;
      const mates = [8, 9, 10].map((id) => ({ id, squad: fieldPower(mate), party: mate }));
      // Who can't be there in time is no ally in this, nor is he of whose heroes nothing is known.
      const allies = [...mates, { id: FAR, squad: 1e9, party }, { id: 11, squad: 0, party: [] }];
      const before = (await rivals(look, { me, awake, allies })({ wait: 30 })) as RaidEstimate;
      const rallies = [{ id: 1, by: me, end: Date.now() + HALF_HOUR_MS }];
      const joined = { rally: 1, state: 'gather', moves: [], engines: [] };
      const own = { ...joined, id: 1, account: me, party };
      const squads = mates.map(({ id }) => ({ ...joined, id, account: id, party: mate }));
      const among = async (trips: object[]) =>
        (await rivals(look, { me, awake, allies, rallies, trips })({ rally: 1 })) as RaidEstimate;
      const [after, two, all] = [
        await among([own, ...squads.slice(0, 1)]),
        await among([own, ...squads.slice(0, 2)]),
        await among([own, ...squads]),
      ];
      expect([before.pairWin, before.pairCalled]).toEqual([after.win, after.called]);
      // The leader's place is taken by another one: he thinks of joining.
      const joins = await among([{ ...own, account: 8 }]);
      for (const [told, { gold, span }] of [
        [before.pairGold, after],
        [joins.pairGold, await among([own, { ...own, id: 2, account: 8 }, ...squads.slice(1, 2)])],
      ] as const) {
        const [few, many] = told ?? [0, 0];
        // So much is told where it hardly depends on who defends the city; power is told in whole numbers.
        const [least, most] = span ?? [few, many];
        expect([few / least, many / most]).toEqual([expect.closeTo(1, 2), expect.closeTo(1, 2)]);
        expect(gold).toBeGreaterThan(0.99 * few);
        expect(gold).toBeLessThan(1.01 * many);
      }
      // Two may join, or all three.
      const [few = 0, many = 0] = before.moreGold ?? [];
      expect(few / (all.span?.[0] ?? few)).toBeCloseTo(1, 2);
      expect(many).toBeGreaterThan(0.95 * (two.span?.[1] ?? two.gold));
      expect([joins.pairWin, after.pairGold]).toEqual([undefined, undefined]);
      if (before.pairCalled !== undefined) called++;
    }
    expect(Math.min(1, called)).toBe(least);
  },
);

test.each([
  ['nobody', 0, undefined],
  ['one of a handful', 0.05, undefined],
  ['many of them', 0.3, 5],
])(
  'a lord reads that allies stand by a city, though his chance is the same, when they count: there stands %s',
  async (_, share, helped) => {
    const look: Look = async (id) =>
      id ? { party: [], engines: [] } : { power: [900, 1100], help: 1000 * share, friends: 5, gold: 7, span: [7, 7] };
    expect(((await rivals(look, { me: ++asker })()) as RaidEstimate).helped).toBe(helped);
  },
);

test('a tactic counts once a scout has seen what it meets, for all who strike together', async () => {
  const city = grownCity(6, 0.1);
  const party = city.heroes.map((hero) => heroBattleSnapshot(city, hero));
  const power = fieldPower([...party, ...party]);
  const look: Look = async () => ({ power: [power, power], gold: 7, span: [7, 7] });
  const lords = [++asker, ++asker];
  const read = async (atac: string, scouted: string) => {
    const squad = { rally: 1, state: 'gather', party, moves: [], engines: [], atac };
    const trips = lords.map((account) => ({ ...squad, id: account, account }));
    const ask = rivals(look, { rallies: [{ id: 1, by: lords[0], end: Date.now() }], trips, scouted });
    const [one, other] = (await Promise.all(lords.map((id) => ask({ rally: 1 }, id)))) as RaidEstimate[];
    expect(other).toMatchObject({ win: one?.win });
    return [one?.win, one?.tac];
  };
  expect([await read('gate', ''), await read('gate', 'gates'), await read('storm', 'sortie')]).toEqual([
    [1, undefined],
    [2, 'us'],
    [0, 'them'],
  ]);
});

test('a weak city brings what was foretold, whether its lord calls his heroes to the wall or nobody is at home', async () => {
  const home = grownCity(20, 0.1);
  home.incomeHist = [{ ...home.income, tax: 1000 }];
  const squad = grownCity(9, 0.1);
  const attackers = squad.heroes.map((hero): Fighter => {
    const one = heroBattleSnapshot(squad, hero);
    return { ...one, hp: 4 * one.hp, atk: 4 * one.atk };
  });
  const look: Look = async (id, question) =>
    id ? { party: attackers, engines: [] } : answerQuestion(structuredClone(home), question);
  const { span: [least, most] = [0, 0] } = (await rivals(look, { me: ++asker, awake: true })()) as RaidEstimate;
  const lootOf = (share: number, calls: boolean): number => {
    const city = atHome(structuredClone(home), share, () => 0.5);
    if (calls) musterHeroes(city, HOUR_S);
    return defendRaid(city, {
      foe: 'Ada',
      part: 'treasury',
      attackers,
      seed: 1,
      helpers: [],
      bonus: 0,
      bossShare: 0,
      capMinutes: 0,
      tactic: 'storm',
      route: 'gates',
      hour: 1,
      attMoves: [],
      defMoves: null,
      engines: [],
    }).loot.gold;
  };
  expect(lootOf(0, false)).toBeGreaterThan(0.85 * least);
  expect(lootOf(1, true)).toBeLessThanOrEqual(most);
});

test('in a rally the weak fall for the strong, and their lord reads how many of his that may be', () => {
  const home = grownCity(20, 0.1);
  const squad = home.heroes.slice(0, 10).map((hero) => heroBattleSnapshot(home, hero));
  const draw = mulberry32(3);
  let [told, fights, weaker] = [0, 0, 0];
  for (let seed = 0; seed < 60; seed++) {
    const city = atHome(structuredClone(home), 0.5, draw);
    const { power } = raidOutlook(city, 'treasury', { raiders: 30, helpers: [], bonus: 0, awake: true });
    const times = ((1.5 + 4 * draw()) * (power[0] + power[1])) / 2 / fieldPower(squad) / 2.4;
    const scaled = (share: number): Fighter[] =>
      squad.map((one) => ({ ...one, hp: one.hp * times * share, atk: one.atk * times * share }));
    const attackers = [...scaled(0.4), ...scaled(1), ...scaled(1)];
    const { won, deadAtt } = defendRaid(city, {
      foe: 'Ada',
      part: 'treasury',
      attackers,
      seed,
      helpers: [],
      bonus: 0,
      bossShare: 0,
      capMinutes: 0,
      tactic: 'storm',
      route: 'gates',
      hour: 1,
      attMoves: [],
      defMoves: null,
      engines: [],
    });
    if (!won) continue;
    const health = attackers.map(({ hp }) => hp);
    const { falls } = ownFallen(health.slice(0, 10), health.slice(10), fieldPower(attackers), power);
    const own = deadAtt.filter((i) => i < 10).length;
    fights++;
    if (own >= falls[0] && own <= falls[1]) told++;
    if (2 * own >= deadAtt.length) weaker++;
  }
  expect(told / fights).toBeGreaterThan(0.7);
  expect(weaker / fights).toBeGreaterThan(0.7);
});

test('what each lord of a rally reads of his part comes true nine times in ten, however strong his allies are', async () => {
  const home = grownCity(24, 0.1);
  home.incomeHist = [{ ...home.income, tax: 1000 }];
  const heroes = grownCity(60, 0.1).heroes.map((hero) => heroBattleSnapshot(home, hero));
  const draw = mulberry32(5);
  const times = (party: readonly Fighter[], n: number) => party.map((f) => ({ ...f, hp: f.hp * n, atk: f.atk * n }));
  let [told, parts] = [0, 0];
  for (let seed = 0; seed < 80; seed++) {
    const city = atHome(structuredClone(home), 0.5, draw);
    const { power } = raidOutlook(city, 'treasury', { raiders: 30, helpers: [], bonus: 0, awake: true });
    const lead = (1.3 + 6 * draw()) * ((power[0] + power[1]) / 2);
    const squads = Array.from({ length: 3 + (seed % 3) }, () => {
      const from = Math.floor(50 * draw());
      return times(heroes.slice(from, from + 10), 0.5 + 1.5 * draw());
    });
    const all = fieldPower(squads.flat());
    const trips = squads.map((squad) => {
      const account = ++asker;
      const party = times(squad, lead / all);
      return { id: account, account, rally: 1, state: 'gather', party, moves: [], engines: [] };
    });
    const look: Look = async (_, question) => answerQuestion(structuredClone(city), question);
    const ask = rivals(look, { awake: true, rallies: [{ id: 1, by: trips[0]?.id, end: Date.now() }], trips });
    const plans = await Promise.all(trips.map(({ id }) => ask({ rally: 1 }, id) as Promise<RaidEstimate>));
    const { won, loot, dmg } = defendRaid(atHome(city, 0.1 + 0.8 * draw() ** 2, draw), {
      foe: 'Ada',
      part: 'treasury',
      attackers: trips.flatMap(({ party }) => party),
      seed,
      helpers: [],
      bonus: 0,
      bossShare: 0,
      capMinutes: 0,
      tactic: ATTACK_TACTICS[seed % 3] ?? 'storm',
      route: 'gates',
      hour: 1,
      attMoves: [],
      defMoves: null,
      engines: [],
    });
    if (!won) continue;
    const spoils = lootOf(loot, dealtBy(trips as unknown as StoredTrip[], dmg));
    for (const [i, { gold, span = [gold, gold] }] of plans.entries()) {
      const part = spoils[i]?.gold ?? 0;
      parts++;
      if (part >= span[0] && part <= span[1]) told++;
    }
  }
  expect(parts).toBeGreaterThan(200);
  expect(told / parts).toBeGreaterThan(0.9);
});

/** So many of the heroes stand within the walls, and the others hunt. */
function atHome(city: City, share: number, draw: () => number): City {
  for (const hero of city.heroes) [hero.x, hero.z] = draw() < share ? [3, 3] : [300, 300];
  return city;
}

/** Nobody may ask so often. */
let asker = 1;

interface Setting {
  readonly awake?: boolean;
  /** He calls his heroes to the wall. */
  readonly calls?: boolean;
  /** Heroes of allies who stand there, and what the alliance adds. */
  readonly helpers?: number;
  readonly bonus?: number;
}

/**
 * Parties of all strengths against a city: how many fights are won of those that were called low, even and high, how many
 * more than foretold fall in victories, and how many come home from defeats.
 */
async function forecasts(castle: number, heroes: number, setting: Setting) {
  const { awake = false, calls = false, helpers = 0, bonus = 0 } = setting;
  const draw = mulberry32(castle);
  const home = grownCity(heroes, 0.1);
  Object.assign(home.plots[0] ?? {}, { level: castle });
  if (castle < 5) for (const plot of home.plots.slice(4)) Object.assign(plot, { type: null, level: 0 });
  const squad = grownCity(12, 0.1);
  const party = squad.heroes.map((hero) => heroBattleSnapshot(squad, hero));
  const guests = party.slice(0, helpers);
  const won = [0, 0, 0];
  const fought = [0, 0, 0];
  const more: number[] = [];
  const back: number[] = [];
  for (let i = 0; i < 100; i++) {
    const now = atHome(structuredClone(home), draw(), draw);
    const [few, many] = raidOutlook(now, 'treasury', { raiders: party.length, helpers: guests, bonus, awake }).power;
    const times = ((0.3 + 2.2 * draw()) * (few + many)) / 2 / fieldPower(party);
    const attackers = party.map((one): Fighter => ({ ...one, hp: one.hp * times, atk: one.atk * times }));
    const look: Look = async (id, question) =>
      id ? { party: attackers, engines: [] } : answerQuestion(structuredClone(now), question);
    const slots = moveSlots(hallLevel(now));
    const plan = await rivals(look, { me: ++asker, awake, slots, guests, bonus })();
    const { win: usual = 0, called = usual, fall = 0 } = plan as { win?: number; called?: number; fall?: number };
    const win = calls ? called : usual;
    // Of those who play, others are at home when the party comes: mostly a third, seldom nearly all.
    if (calls) {
      musterHeroes(atHome(now, 1, draw), HOUR_S);
      for (const hero of now.heroes) hero.x = 6 * draw();
    } else if (awake) atHome(now, 0.1 + 0.8 * draw() ** 2, draw);
    else {
      creditAbsence(now, ROAD_S - 600);
      ringBell(now);
      creditAbsence(now, 600);
    }
    const raid = defendRaid(now, {
      foe: 'Ada',
      part: 'treasury',
      attackers,
      seed: i,
      helpers: guests,
      bonus,
      bossShare: 0,
      capMinutes: 0,
      tactic: ATTACK_TACTICS[i % 3] ?? 'storm',
      route: DEFENCE_TACTICS[Math.floor(3 * draw())] ?? 'gates',
      hour: 1,
      attMoves: [],
      defMoves: null,
      engines: [],
    });
    fought[win] = (fought[win] ?? 0) + 1;
    if (raid.won) won[win] = (won[win] ?? 0) + 1;
    if (raid.won) more.push(raid.deadAtt.length - fall);
    else back.push(party.length - raid.deadAtt.length);
  }
  const mean = (list: readonly number[]): number => list.reduce((sum, n) => sum + n, 0) / list.length;
  return { won: won.map((n, i) => n / Math.max(1, fought[i] ?? 0)), more: mean(more), back: mean(back) };
}

test.each([
  ['small', 2, 6],
  ['middle', 5, 20],
  ['grown', 9, 60],
])('what the plan of a raid on a %s city promises comes true', async (_, castle, heroes) => {
  const settings: Setting[] = [{ awake: true }, { awake: true, calls: true }, {}, { helpers: 4, bonus: 0.2 }];
  for (const setting of settings) {
    const { won, more, back } = await forecasts(castle, heroes, setting);
    const [low = 1, even = 0, high = 0] = won;
    expect(low).toBeLessThan(0.2);
    expect(even).toBeGreaterThan(0.25);
    expect(even).toBeLessThan(0.8);
    expect(high).toBeGreaterThan(0.85);
    // Of twelve, one more or less; how many he would lose to those who are called isn't told.
    if (!setting.calls) expect(Math.abs(more)).toBeLessThan(1);
    expect(back).toBeLessThan(0.1);
  }
});
