import { expect, test } from 'vitest';
import { wallMaxHp } from '../../../src/core/formulas/wall';
import { newCity } from '../../../src/core/state/newcity';
import { fieldPower } from '../../../src/game/battles/resolve';
import { heroBattleSnapshot } from '../../../src/game/battles/snapshot';
import { defendRaid } from '../../../src/game/defence/raiddefence';
import { chestPrice } from '../../../src/game/online/assist';
import { pvpTeamOf } from '../../../src/game/online/pvp';
import { RAID_PARTS, type RaidPart } from '../../../src/game/online/war';
import { creditAbsence } from '../../../src/net/ticks';
import { grownCity } from '../../../tools/bench/growncity';
import { type Answers, answerQuestion } from './questions';

test('whom their lord has named come though one of them lies dead, but nobody who is wounded or away', () => {
  const realm = grownCity(12, 0.1);
  const ids = realm.heroes.slice(0, 10).map(({ id }) => id);
  const [dead, wounded, away] = realm.heroes;
  Object.assign(dead ?? {}, { state: 'dead' });
  const city = { ...grownCity(1, 0.1), realm };
  const fighters = (wish: object) => {
    const question = { about: 'fighters' as const, ids, at: null, most: 12, ...wish };
    return (answerQuestion(city, question) as { f: unknown[] }).f.length;
  };
  expect([fighters({}), fighters({ at: 5 }), fighters({ at: 5, ids: 'best' })]).toEqual([10, 10, 11]);
  Object.assign(wounded ?? {}, { hurt: 6 });
  Object.assign(away ?? {}, { state: 'away' });
  expect([fighters({ at: 5 }), fighters({ at: 6 })]).toEqual([8, 9]);
  // He has gone on a mission by himself.
  Object.assign(away ?? {}, { mis: 3 });
  expect([fighters({ at: 6 }), fighters({ at: 6, ids: 'best' })]).toEqual([10, 10]);
  Object.assign(away ?? {}, { mis: undefined });
  // Long before the hour whoever is out may still come home.
  expect([fighters({ at: 5, early: true }), fighters({ at: 5, early: true, ids: 'best' })]).toEqual([9, 11]);
  Object.assign(away ?? {}, { raid: 4 });
  expect([[3], [3, 4]].map((marched) => fighters({ at: 5, early: true, marched }))).toEqual([9, 8]);
  Object.assign(away ?? {}, { raid: undefined });
  // He fell on a raid, and nobody can raise him before.
  Object.assign(dead ?? {}, { lock: 7 });
  expect([fighters({ at: 6 }), fighters({ at: 7 })]).toEqual([8, 9]);
});

test('the weak on a lord’s list fight in the arena, but don’t hide how strong his heroes are', () => {
  const realm = grownCity(12, 0.1);
  const team = pvpTeamOf(realm, () => true, 12)
    .slice(-3)
    .map(({ id }) => id);
  realm.pvp = { team, tac: 'charge' };
  const city = { ...grownCity(1, 0.1), realm };
  const power = (ids: 'team' | 'best' | readonly number[]) => {
    const answer = answerQuestion(city, { about: 'fighters', ids, at: null, most: 3 });
    return fieldPower((answer as Answers['fighters']).f);
  };
  expect(power('team')).toBe(power(team));
  expect(power('best')).toBeGreaterThan(power(team));
});

test('whoever lies dead at home may go where a squad of the keep war may, but nobody who fell abroad', () => {
  const realm = grownCity(4, 0.1);
  const ids = realm.heroes.map(({ id }) => id);
  Object.assign(realm.heroes[0] ?? {}, { state: 'dead' });
  Object.assign(realm.heroes[1] ?? {}, { state: 'gone' });
  const city = { ...grownCity(1, 0.1), realm };
  const found = answerQuestion(city, { about: 'delvers', ids }) as Answers['delvers'];
  expect(found.map(({ id }) => id)).toEqual(ids.filter((_, i) => i !== 1));
  Object.assign(realm.heroes[2] ?? {}, { state: 'dead', lock: 100 });
  const freeAt = (now: number): number =>
    (answerQuestion(city, { about: 'champions', ids, now }) as Answers['champions']).free.length;
  expect([99, 100].map(freeAt)).toEqual([2, 3]);
});

test('whom his lord has named for a planned attack comes from a mission, unless he is wounded', () => {
  const realm = grownCity(3, 0.1);
  const ids = realm.heroes.map(({ id }) => id);
  for (const hero of realm.heroes) Object.assign(hero, { state: 'away', mis: 4 });
  Object.assign(realm.heroes[0] ?? {}, { hurt: 6 });
  const city = { ...grownCity(1, 0.1), realm };
  const come = (named: readonly number[] | null, planned: boolean): number =>
    (answerQuestion(city, { about: 'champions', ids: named, now: 5, planned }) as Answers['champions']).free.length;
  expect([come(ids, true), come(ids, false), come(null, true)]).toEqual([2, 0, 0]);
});

/** A city that earns something is plundered: what was foretold of it, and what came of it. */
function raided(part: RaidPart, bank: number) {
  const city = grownCity(20, 0.1);
  Object.assign(city, { treasury: 200_000, bell: false });
  city.incomeHist = [{ tax: 500, shop: 300, service: 200, spent: 0, upkeep: 0 }];
  for (const plot of city.plots) if (plot.type === 'bank') plot.level = bank;
  for (const hero of city.heroes.slice(8)) hero.state = 'away';
  const attackers = city.heroes.slice(0, 12).map((hero) => ({ ...heroBattleSnapshot(city, hero), hp: 1e6 }));
  const aid = { raiders: attackers.length, helpers: attackers.slice(0, 2), bonus: 0.1, awake: false };
  const question = { about: 'raid', part, attack: fieldPower(attackers), hour: 1.5, aid, left: 900, back: [] } as const;
  const foretold = answerQuestion(structuredClone(city), question) as Answers['raid'];
  creditAbsence(city, 900);
  const raid = defendRaid(city, {
    foe: 'Ada',
    part,
    attackers,
    seed: 1,
    ...aid,
    bossShare: 0,
    capMinutes: 0,
    tactic: 'storm',
    route: 'gates',
    hour: 1.5,
    attMoves: [],
    defMoves: [],
    engines: [],
  });
  return { foretold, raid };
}

test.each(RAID_PARTS)('the estimate of a raid on the %s is what it brings', (part) => {
  const { foretold, raid } = raided(part, 4);
  // Who will be near the gate is open.
  expect(raid.won).toBe(true);
  expect(raid.mul / foretold.mul).toBeCloseTo(1, 1);
  if (part === 'store') expect([raid.loot.gold, foretold.gold]).toEqual([0, 0]);
  else expect(raid.loot.gold / foretold.gold).toBeCloseTo(1, 1);
  expect(raid.def).toHaveLength(foretold.count);
});

test('whoever comes for a good fight reckons with heroes and guards, and with nothing that their lord has done for it', () => {
  const city = grownCity(30, 0.1);
  const power = (): number =>
    (answerQuestion(city, { about: 'defence', part: 'treasury', raiders: 12 }) as Answers['defence']).power;
  for (const [i, hero] of city.heroes.entries()) Object.assign(hero, { x: i % 2 ? 5 : 150, z: 5, hp: 1e4 });
  const before = power();
  city.wall = { lv: 5, hp: wallMaxHp(5, false), shut: true };
  for (const plot of city.plots) if (plot.type === 'house') Object.assign(plot, { type: 'tower', level: 10 });
  city.edicts['war'] = { until: city.time + 180, readyAt: 0 };
  expect(power()).toBe(before);
  for (const hero of city.heroes) hero.x = 5;
  expect(power()).toBeLessThan(1.1 * before);
});

test.each([
  [60, true],
  [900, false],
])('a Call to Arms before he leaves helps against a raid after %i s: %s', (left, helps) => {
  const aid = { raiders: 12, helpers: [], bonus: 0, awake: false };
  const power = (called: boolean): number => {
    const city = grownCity(20, 0.1);
    if (called) city.edicts['war'] = { until: city.time + 180, readyAt: 0 };
    const raid = answerQuestion(city, { about: 'raid', part: 'treasury', attack: 1, hour: 1, aid, left, back: [] });
    return (raid as Answers['raid']).power[1];
  };
  expect(power(true) > power(false)).toBe(helps);
});

test('a better bank loses less of the same treasury', () => {
  const [poor, good] = [1, 8].map((bank) => raided('treasury', bank).raid.loot.gold);
  expect(good).toBeGreaterThan(0);
  expect(good).toBeLessThan(0.8 * (poor ?? 0));
});

test('a gift that has grown dearer by a trifle since its price was read is paid by whoever has that much', () => {
  const city = newCity(3);
  city.usual = 1000;
  const price = chestPrice(city, 60);
  const read = Math.ceil(price / 1.04);
  city.treasury = read;
  const payer = (more: object) => answerQuestion(city, { about: 'chest', minutes: 60, ...more });
  expect([payer({ read }), payer({}), payer({ read: read / 2 })]).toEqual([{ w: 0 }, { w: null }, { w: null }]);
});
