/*
 * Checks the course of a dig: the bounds of a wage, the odds that a hero accepts it, who is hired
 * and paid, and how diggers come home. Each test starts from the fresh, rich city of `beforeEach`,
 * and `hero` adds someone fit to be hired unless the wishes spoil it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { prepareStep, step } from '../step/step';
import { callDiggers, cancelDigNotice, digAcceptChance, digFairWage, diggersBack, postDigNotice } from './dig';

const NOW = 1_800_000_000_000;
let city: City;

function hero(wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 90, 'warrior', 'normal');
  city.heroes.push(Object.assign(one, { state: 'town', hp: 1e5 }, wishes));
  return one;
}

beforeEach(() => {
  city = newCity(3, 1);
  city.treasury = 1e9;
  prepareStep(city);
});

// Both bounds are allowed. NaN fails because the check asks whether a wage lies inside them, not
// whether it lies outside.
it.each([
  [49, false],
  [50, true],
  [1e12, true],
  [1e12 + 1, false],
  [Number.NaN, false],
])('a wage of %d is taken: %s', (wage, taken) => {
  expect(postDigNotice(city, wage) === undefined).toBe(taken);
  expect(city.digN !== undefined).toBe(taken);
  // This city isn't in the realm, and that refusal comes before the wage is looked at.
  expect(postDigNotice(newCity(1), wage)).toBe(t('dig.err.realm'));
});

it('the better the wage, the more are willing', () => {
  const one = hero();
  const fair = digFairWage(city, 90);
  expect(digAcceptChance(city, one, fair)).toBeCloseTo(0.5);
  // Each doubling adds 0.35. The next two meet the limits: log2(100) is about 6.6, and a wage of 0
  // counts as 0.01 of the fair one.
  expect(digAcceptChance(city, one, 2 * fair)).toBeCloseTo(0.85);
  expect(digAcceptChance(city, one, 100 * fair)).toBe(0.95);
  expect(digAcceptChance(city, one, 0)).toBe(0.03);
});

describe('a mine that calls', () => {
  it('gets free, strong and healthy heroes as long as the treasury can pay', () => {
    for (let i = 0; i < 6; i++) hero();
    const best = hero({ level: 120, gold: 0 });
    const party = { name: 0, ids: [], made: 0, kills: 0, bosses: 0 };
    // Only the second is on a mission.
    city.parties = [
      { ...party, id: 1 },
      { ...party, id: 2, dg: 3 },
    ];
    best.party = 1;
    // Highest in level, so he would be asked first if the `due` set below didn't rule him out.
    const named = hero({ level: 130 });
    const others = [
      named,
      hero({ level: 84 }),
      hero({ hurt: NOW }),
      hero({ mis: 3 }),
      hero({ party: 2 }),
      hero({ state: 'hunting' }),
      hero({ st: 20 }),
    ];
    const wage = Math.round(30 * digFairWage(city, 120));
    postDigNotice(city, wage);
    // Pays for three and leaves half a wage, so money ends the hiring before the eight places do.
    city.treasury = 3.5 * wage;
    Object.assign(city, { clock: NOW - 1000 * city.time, pvp: { due: { [named.id]: NOW + 1 } } });
    // Nor does a siege that is near keep them: while their lord is away it would be near all the time.
    city.muster = city.time + 60;
    const hired = callDiggers(city, 1, 8, NOW);
    expect(hired).toHaveLength(3);
    expect(hired).toContain(best.id);
    expect(city.treasury).toBeCloseTo(0.5 * wage);
    expect(best).toMatchObject({ gold: wage, earned: wage, dig: { k: 1, u: NOW }, goal: { k: 'dig' } });
    for (const other of others) expect(other.dig).toBeUndefined();
  });

  it('has them away until the server or the lord sends them home', () => {
    const digger = hero({ trait: 'greedy' });
    postDigNotice(city, 1e8);
    // Its lord has asked for a New Age.
    city.dusk = 1;
    // One empty answer could be an unlucky draw, so it is asked nine times.
    for (let i = 0; i < 9; i++) expect(callDiggers(city, 0, 1, NOW)).toEqual([]);
    delete city.dusk;
    while (!digger.dig) callDiggers(city, 0, 1, NOW);
    // Gives him up to 120 s to walk out and be away.
    for (let i = 0; i < 2400 && digger.state !== 'away'; i++) step(city, 0.05, true);
    expect(digger.state).toBe('away');
    // Ids that belong to no digger bring nobody back.
    expect(diggersBack(city, [digger.id + 1])).toBe(0);
    expect(cancelDigNotice(city)).toBeUndefined();
    expect(digger).toMatchObject({ state: 'moving', goal: { k: 'idle' } });
    expect(digger.dig).toBeUndefined();
    expect(cancelDigNotice(city)).toBe(t('dig.err.none'));
  });
});
