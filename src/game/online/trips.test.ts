/*
 * Drives the trip commands through dispatchCommand and checks what they leave in the city: heroes,
 * purse, trophies, trips and land. Before each case a new city gets four warriors of rising level,
 * a lodge and one party that holds all four. A case changes that city in place and builds on its
 * own earlier steps, so the order of lines within it matters.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { LIVE_EVENTS } from '../../core/calendar';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { dispatchCommand } from '../orders/commands';

let city: City;

beforeEach(() => {
  city = newCity(3);
  city.heroes = [20, 30, 40, 50].map((level) => newHero(city, level, 'warrior', 'loyal'));
  city.plots[7] = { type: 'lodge', level: 3, revenue: 0, builtAt: 0 };
  city.parties = [{ id: 1, name: 0, ids: ids(), made: 0, kills: 0, bosses: 0, ready: 5 }];
});

const ids = () => city.heroes.map(({ id }) => id);
const run = (name: string, ...args: unknown[]) => dispatchCommand(city, 0, name, args);
const heroAt = (i: number) => {
  const hero = city.heroes[i];
  if (!hero) throw new Error('no hero');
  return hero;
};

describe('a world boss', () => {
  it.each([
    ['kills', 0, { state: 'dead', goal: { k: 'idle' } }],
    ['only hurts in a hunt', 500, { state: 'away', raid: 8, hurt: 900 }],
  ])('%s those who fall', (_, until, expected) => {
    // The wound until 900 outlasts the 500 that the report brings, and 900 must remain. The second
    // hero is named among the fallen too, but he isn't on trip 8, so nothing happens to him.
    const hero = Object.assign(heroAt(0), { raid: 8, state: 'away', ...(until ? { hurt: 900 } : {}) });
    run('_wbRep', 8, [hero.id, heroAt(1).id], 5000, 0, 'Elder Wyrm', until);
    expect(hero).toMatchObject(expected);
    expect(heroAt(1).state).toBe('town');
  });

  it('gives gold twice in a week of blood, one trophy, and titan gear up to the tenth level', () => {
    city.live = LIVE_EVENTS.findIndex(({ id }) => id === 'blood');
    const gold = city.treasury;
    heroAt(0).titan = 9;
    // 500 gold doubles to 1000 in this week, and three levels of gear on top of 9 stop at 10
    // instead of 12.
    const spoils = run('_wbPrize', 'Elder Wyrm', 500, { scale: 2 }, 'wyrm', heroAt(0).id, 3, 7, 0);
    expect(spoils).toEqual({ gold: 1000, mats: { scale: 2 }, relic: 'wyrm', gear: expect.stringContaining('10') });
    expect(city.treasury - gold).toBe(1000);
    // They wait for the New Realm.
    expect(city.mats).toEqual({ scale: 2 });
    expect(city.relics).toEqual({ wyrm: 1 });
    expect(heroAt(0).titan).toBe(10);
    // Full already, so the strongest of the others gets it; common relics are no trophies.
    expect(run('_wbPrize', 'Elder Wyrm', 500, {}, 'cup', heroAt(0).id, 1, 7, 0)).toMatchObject({ relic: '' });
    expect(heroAt(3).titan).toBe(1);
    expect(city.relics).toEqual({ wyrm: 1 });
  });
});

describe('the Abyss', () => {
  it('takes three free members of a party, and gives them back hurt or well', () => {
    // With one member held by mis and one hurt, two of four are free, one short of a crew. Once
    // the wound is gone three go, and the first stays behind: the checks on return skip him.
    heroAt(0).mis = 4;
    heroAt(1).hurt = 4;
    expect(run('_abyss', 6, 2, 99, 1, 10)).toContain('at least 3');
    delete heroAt(1).hurt;
    expect(run('_abyss', 6, 2, 99, 1, 10)).toEqual([3, expect.any(Number)]);
    expect(city.parties?.[0]).toMatchObject({ ab: 6 });
    expect(run('_abyss', 6, 2, 99, 1, 10)).toContain('already');
    expect(run('_abyss', 7, 2, 99, 1, 10)).toContain('another trip');

    for (const hero of city.heroes) if (hero.raid === -6) hero.state = 'away';
    // Chance decides the outcome, so both are allowed: a failed trip still does 0.3 of the party's
    // damage, hence d above 0, and leaves wounds until 777.
    const result = run('_abyssEnd', 6, 777) as { ok: boolean; d: number; k: number };
    expect(result).toMatchObject({ k: 2 });
    expect(result.d).toBeGreaterThan(0);
    for (const hero of city.heroes.slice(1)) {
      expect(hero).toMatchObject({ state: 'moving', goal: { k: 'idle' } });
      expect(hero.raid).toBeUndefined();
      expect(hero.hurt).toBe(result.ok ? undefined : 777);
    }
    expect([city.aby, city.parties?.[0]?.ab]).toEqual([undefined, undefined]);
    expect(run('_abyssEnd', 6, 777)).toBeNull();
  });
});

it('takes land as the server deals it out, and only in a sound form', () => {
  expect(run('_terr', { q: 10, r: 'x', own: [1] })).toBe('Invalid command.');
  expect(city.terr).toBeUndefined();
  // The doubled 2 is taken once, and of -4 and 1e9 no more than a 0 is left.
  expect(run('_terr', { q: 10, r: 12, own: [1, 2, 2, -4, 1e9] })).toBeNull();
  expect(city.terr).toEqual({ q: 10, r: 12, own: [0, 1, 2] });
  const lines = city.log.length;
  run('_terr', { q: 10, r: 12, own: [1, 3] });
  expect(city.log).toHaveLength(lines);
  run('_terr', null);
  expect(city.terr).toBeUndefined();
});
