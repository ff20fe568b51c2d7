/*
 * Checks what an alliance is told of a coming battle: how many of its own would come, and how
 * strong the enemy is beside them. outlookOf sets a real battle store in memory beside a stub
 * desk, signs heroes, ticks the outlooks and hands back the views of both sides and of lord 1. One
 * test calls foresee directly to see which heroes are called up. Date stands still, and the tests
 * share one city, so a test that marks a hero has to clear the mark again.
 */
import Libsql from 'libsql';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { FIELD_SIDE, strongestFirst } from '../../../src/game/online/pvp';
import { grownCity } from '../../../tools/bench/growncity';
import { answerQuestion, type Question } from '../war/questions';
import { type Battle, openBattles } from './battles';
import type { FieldDesk } from './fielddesk';
import { foresee } from './muster';
import { openMights, openOutlooks } from './outlook';

const realm = grownCity(12, 1);
const city = { ...grownCity(1, 0), realm };
/**
 * A slice from 0 takes a lord's best, a later one weaker heroes.
 */
const ids = strongestFirst(realm, realm.heroes).map(({ id }) => id);

// No hill has half its guards on a Monday.
beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 10, 2, 6) }));
afterAll(() => void vi.useRealTimers());

/** One of two lords of the first alliance against all three of the second; their cities are all the same. */
async function outlookOf(
  hill: number,
  ours: readonly number[],
  theirs: readonly number[],
  marches: object[] = [],
  wait = HOUR_MS,
) {
  const db = new Libsql(':memory:');
  db.exec('CREATE TABLE accounts (id INTEGER PRIMARY KEY); INSERT INTO accounts VALUES (1), (2), (3), (4), (5)');
  const battles = openBattles(db);
  const told = vi.fn();
  const lords: Record<number, number[]> = { 1: [1, 2], 2: [3, 4, 5] };
  const desk = {
    battles,
    changed: told,
    hills: { get: () => ({ ally: 0 }) },
    lords: { get: () => ({ drum: 0 }) },
    marches: () => marches,
    members: {
      list: (ally: number) => (lords[ally] ?? []).map((id) => ({ id })),
      of: (id: number) => ({ ally: id < 3 ? 1 : 2 }),
    },
    play: {
      accounts: { byId: () => ({ name: 'Ada' }) },
      towns: { card: () => ({ realm: 8 }) },
      // Each lord is answered from the same city, so hero ids repeat from lord to lord and only
      // the account tells them apart.
      look: async (_: number, question: Question) => answerQuestion(city, question),
    },
  } as unknown as FieldDesk;
  const outlooks = openOutlooks(desk);
  const kind = hill < 0 ? 'war' : 'hill';
  const at = Date.now() + wait;
  const battle = battles.open({ kind, hill, a: 1, b: hill < 0 ? 2 : 0, at, state: 'open', by: 'Ada', payer: 1 });
  // Lord 2 names nobody: he is the one whom the attackers can still call up.
  battles.sign(battle.id, 1, 1, ours);
  for (const lord of [3, 4, 5]) battles.sign(battle.id, lord, 2, theirs);
  const look = async (calls: number, now: number): Promise<void> => {
    outlooks.tick([battle], now);
    await vi.waitFor(() => expect(told).toHaveBeenCalledTimes(calls));
  };
  await look(1, Date.now());
  // The count asked with is that of the names on the side: those of lord 1 alone for a, those of
  // three lords for b.
  const seen = [
    outlooks.of(battle.id, 'a', ours.length),
    outlooks.of(battle.id, 'b', 3 * theirs.length),
    outlooks.of(battle.id, 'a', ours.length, 1),
  ];
  // Nobody is told of others who haven't been looked at yet, nor twice of the same.
  expect(outlooks.of(battle.id, 'a', ours.length + 1)).toBeUndefined();
  // At most half the wait, so that it still comes before the battle: 11 minutes of an hour, 2.5 of
  // five.
  await look(1, Date.now() + Math.min(11 * MINUTE_MS, wait / 2));
  return seen;
}

test('before a war lords are as strong as those whom they can give to it, whoever lives in their old cities', () => {
  // The last card is older than that.
  const cards = [
    { realm: 1, power: 2000, field: 100 },
    { realm: 8, power: 1000, field: 500 },
    { realm: 8, power: 1000 },
  ];
  const desk = {
    members: { list: (ally: number) => [{ id: ally }] },
    play: { towns: { card: (id: number) => cards[id] } },
  };
  const beside = openMights(desk as unknown as FieldDesk);
  // By field lord 1 has 500 to 100, though by power only half as much; the last card has no field,
  // so the equal powers count and give 1.
  expect([beside(1, 0), beside(2, 1)]).toEqual([5, 1]);
});

// After the hill come the slices of ids that lord 1 and each of lords 3 to 5 name, the numbers on
// both sides, and how many times as strong the enemy is. Guards are modelled on the best five of
// lord 1, whoever he sends: beside those five they are about 0.9 times as strong, beside five
// weaker ones about 1.75 times.
test.each([
  ['both have named theirs', -1, [0, 3], [0, 5], [3, 15], 5],
  ['the attacked are called up', -1, [0, 3], [0, 1], [3, 9], 3],
  ['guards wait on the hill', 1, [0, 5], [0, 0], [5, 20], 0.9],
  ['guards are as strong as those who could have come', 1, [7, 12], [0, 0], [5, 20], 1.75],
] as const)('a battle stands as it would begin now: %s', async (_, hill, own, foe, n, k) => {
  const [a, b] = await outlookOf(hill, ids.slice(...own), ids.slice(...foe));
  expect([a?.n, b?.n]).toEqual(n);
  // Three of each lord.
  expect(b?.called).toBe(n[1] === 9 || undefined);
  expect(Math.abs((a?.k ?? 0) - k)).toBeLessThan(0.25);
});

test('as long as others can be named for a war its enemies are told whom it can still bring, beside those who come', async () => {
  // Two are fewer than FIELD_LEAST, so they are told no strength; the enemy, with three from each
  // of three lords, is measured against what both attacking lords could bring.
  const [ours, few] = await outlookOf(-1, ids.slice(0, 2), ids.slice(0, 3));
  expect([ours?.k, few?.could, few?.n]).toEqual([undefined, true, 9]);
  // Enough for a battle, and far from all.
  const [, three] = await outlookOf(-1, ids.slice(0, 3), ids.slice(0, 3));
  // Two or three of the best, filled up with the next best, end in the same troop and so in the
  // same strength.
  expect([three?.could, three?.k]).toEqual([true, few?.k]);
  const [, more] = await outlookOf(-1, ids.slice(0, 2), ids.slice(0, 5));
  expect(more?.k).toBeLessThan(few?.k ?? 0);
  // When nobody can be named any more they are who comes.
  const [, late] = await outlookOf(-1, ids.slice(0, 2), ids.slice(0, 5), [], 5 * MINUTE_MS);
  expect([late?.n, late?.k]).toEqual([15, undefined]);
  const [, shut] = await outlookOf(-1, ids.slice(0, 3), ids.slice(0, 3), [], 5 * MINUTE_MS);
  // Now only the three who are named stand against nine, no longer both lords with FIELD_OWN each.
  expect([shut?.could, (shut?.k ?? 0) < (few?.k ?? 0) / 2]).toEqual([undefined, true]);
});

test('the attacked fight with those they have named, and with the best of each lord who has named too few', async () => {
  const [strong = 0, next = 0, third = 0, fourth = 0] = ids;
  const weak = ids.at(-1) ?? 0;
  const lords = Array.from({ length: 30 }, (_, i) => ({ id: 2 + i }));
  // Those who have named some are the last of the list.
  const signed = [
    { account: 30, heroes: ids.slice(5, 9) },
    { account: 31, heroes: [weak] },
  ];
  const at = Date.now() + HOUR_MS;
  // Within FIELD_WOUND_MS of the first battle, so what lord 3 has promised to this one is kept out
  // of the other.
  const later = { id: 2, at: at + 30 * MINUTE_MS };
  const desk = {
    lords: { get: () => ({ drum: 0 }) },
    marches: () => [],
    battles: {
      inState: () => [later],
      signed: (battle: number, ally: number) =>
        battle === later.id ? [{ account: 3, heroes: [strong] }] : ally === 2 ? signed : [],
    },
    members: { list: () => lords, of: () => ({ ally: 2 }) },
    play: {
      accounts: { byId: () => ({ name: 'Ada' }) },
      towns: { card: (id: number) => ({ realm: 8, field: id }) },
      look: async (_: number, question: Question) => answerQuestion(city, question),
    },
  } as unknown as FieldDesk;
  const war = { id: 1, kind: 'war', hill: -1, a: 1, b: 2, at } as Battle;
  const [, { f, own }, could] = await foresee(desk, war);
  // Of the others the strongest lords may come, however late they have joined.
  expect([...(could?.own.keys() ?? [])]).toEqual([31, 30, 29, 28, 27, 26, 25, 24, 23, 22]);
  const heroesOf = (lord: number) => own.get(lord)?.i.map((at) => f[at]?.heroId);
  expect([30, 31, 2, 3].map(heroesOf)).toEqual([
    ids.slice(5, 9),
    [weak, strong, next],
    [strong, next, third],
    // He needs his best one half an hour later.
    [next, third, fourth],
  ]);
  expect(f).toHaveLength(FIELD_SIDE);
  // Who has no heroes there yet leaves his places to others.
  const settled = { ...city, realm: { ...realm, heroes: [] } };
  desk.play.look = async (id, question) => answerQuestion(id < 20 ? settled : city, question) as never;
  const [, few] = await foresee(desk, war);
  // Lords 2 to 19 have nobody, so twelve of the thirty send heroes: four from lord 30, who has
  // named enough and isn't filled up, and three from each of the other eleven, 37 in all. fillUp
  // hands the places that stayed empty on to the lords further down.
  expect(few.f).toHaveLength(4 + 3 * 11);
});

test('who has been named and can’t come is told to his allies with the reason', async () => {
  const hero = realm.heroes.find(({ id }) => id === ids[0]);
  // The wound outlasts the battle, which is an hour away. The hero belongs to the shared city, so
  // look sees the mark.
  Object.assign(hero ?? {}, { hurt: Date.now() + 2 * HOUR_MS });
  const [ally, , own] = await outlookOf(-1, ids.slice(0, 4), ids.slice(0, 5));
  Object.assign(hero ?? {}, { hurt: undefined });
  expect(ally).toMatchObject({ n: 3, out: [{ id: 1, by: 'Ada', n: 1, why: 'hurt' }] });
  // His own city knows it better.
  expect([own?.mine, own?.out]).toEqual([1, undefined]);
});

// The numbers are the minutes of the way out, the heroes who count, and the minutes until he is
// home; the battle is in 60. Home after 58 is in time, after 61 isn't, even where the way out took
// 10 and twice that would be only 20.
test.each([
  ['in time', 29, 5, 58],
  ['too late', 31, 4, 62],
  ['too late, since he has joined allies who set out nearer by,', 10, 4, 61],
])('whoever is home from a raid %s is counted so, whether his lord plays or not', async (_, way, n, home) => {
  const hero = realm.heroes.find(({ id }) => id === ids[0]);
  Object.assign(hero ?? {}, { raid: 7 });
  const depart = Date.now();
  const road = { depart, arrive: depart + way * MINUTE_MS, home: depart + home * MINUTE_MS };
  const march = { id: 7, kind: 'raid', state: 'out', ...road };
  const [ally] = await outlookOf(-1, ids.slice(0, 5), ids.slice(0, 5), [march]);
  Object.assign(hero ?? {}, { raid: undefined });
  expect(ally?.n).toBe(n);
});

test('a battle whose outlook fails keeps no others from theirs', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const get = (hill: number) => {
    if (hill) return { ally: 0 };
    throw new Error('no such hill');
  };
  const desk = { hills: { get }, battles: { signed: () => [] }, members: { list: () => [] }, changed() {} };
  const outlooks = openOutlooks(desk as unknown as FieldDesk);
  const at = Date.now() + HOUR_MS;
  const open = [0, 1].map((hill) => ({ id: 1 + hill, kind: 'hill', hill, a: 1, b: 0, at }) as Battle);
  await vi.waitFor(() => {
    // Each try ticks again. Battle 2 on hill 1 gets its outlook, with nobody signed, although
    // hills.get throws for hill 0 of battle 1.
    outlooks.tick(open, Date.now());
    expect(outlooks.of(2, 'a', 0)).toEqual({ n: 0 });
  });
});
