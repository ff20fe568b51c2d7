import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { HORDE_LINE } from '../../core/tables/zones';
import { musterHeroes } from '../online/war';
import { minuteTick } from '../step/minute';
import { defenders, mostLoot, ownDefence, raidOutlook, raidSpoils, strongest } from './raiddefence';

test('one good minute of a city changes the loot that is foretold by little, as it comes and as it is forgotten', () => {
  const city = newCity(3);
  const loot = Array.from({ length: 70 }, (_, minute) => {
    city.treasury = 1e7;
    city.income.tax = minute === 30 ? 5000 : 1000;
    minuteTick(city, 60);
    return raidSpoils(city, 'treasury', { attack: 1, defence: 1, hour: 1 }).loot.gold;
  });
  // A new city has no half hour behind it.
  const known = loot.slice(15);
  const steps = known.slice(1).map((gold, i) => Math.abs(gold / (known[i] ?? 0) - 1));
  expect(Math.max(...known)).toBeGreaterThan(1.1 * Math.min(...known));
  expect(Math.max(...steps)).toBeLessThan(0.02);
});

test.each([
  ['saves little', 1e5],
  ['is on the verge of a rich target', 3.2e5],
  ['hoards', 1e7],
])('what raiders may take at most, as they set out, holds until they are there: of a lord who %s', (_, saved) => {
  const city = newCity(3);
  city.treasury = saved;
  const shares = Array.from({ length: 150 }, (_, minute) => {
    // Good and bad hours.
    city.income.tax = 1000 + 300 * Math.sin(minute / 12);
    city.treasury += 0.6 * city.income.tax;
    const foretold = mostLoot(city, 'treasury', 15);
    minuteTick(city, 60);
    return { foretold, loot: raidSpoils(city, 'treasury', { attack: 1, defence: 1, hour: 1 }).loot.gold };
  }).flatMap(({ loot }, minute, all) => (minute < 45 ? [] : loot / (all[minute - 15]?.foretold ?? 0)));
  expect(Math.max(...shares)).toBeLessThanOrEqual(1);
  // Nor does it frighten him for nothing.
  expect(Math.min(...shares)).toBeGreaterThan(0.5);
});

test.each([
  [8, 3],
  [24, 10],
  [50, 20],
])(
  'of %i heroes as many meet %i raiders as their lord has read, and whom he has read of when he calls them',
  (n, raiders) => {
    const city = newCity(3);
    city.heroes = Array.from({ length: n }, (_, i) => newHero(city, 20 + i));
    const foretold = (called: boolean) =>
      raidOutlook(city, 'treasury', { raiders, helpers: [], bonus: 0, awake: true, called }).meet;
    const [[few, many], called] = [foretold(false), foretold(true)];
    const first = strongest(city);
    for (const share of [0.1, 0.3, 0.6, 1]) {
      for (const [i, hero] of city.heroes.entries()) hero.x = i < Math.round(share * n) ? 3 : 300;
      const met = defenders(city, raiders).length;
      expect(met).toBeGreaterThanOrEqual(few);
      expect(met).toBeLessThanOrEqual(many);
    }
    musterHeroes(city, 900);
    // However they are by then.
    for (const hero of first) hero.hp = 1;
    const meet = defenders(city, raiders);
    expect(called).toEqual([meet.length, meet.length]);
    expect(meet.slice(0, first.length)).toEqual(first);
  },
);

test('whoever fights monsters before the wall meets raiders, too, and a call brings as many as its button has foretold', () => {
  const city = newCity(3);
  city.heroes = Array.from({ length: 4 }, (_, i) => newHero(city, 20 + i));
  const [fights, hunts, helps] = city.heroes;
  Object.assign(helps ?? {}, {
    x: 60,
    z: 0,
    state: 'hunting',
    zone: HORDE_LINE,
    goal: { k: 'zone', zone: HORDE_LINE },
  });
  Object.assign(fights ?? {}, { x: 60, z: 0, state: 'hunting', goal: { k: 'defend' } });
  Object.assign(hunts ?? {}, { x: 60, z: 0, state: 'hunting', zone: 3, goal: { k: 'zone', zone: HORDE_LINE } });
  const met = () => defenders(city, 3).length;
  const power = () => ownDefence(city, 'treasury', { raiders: 3, guests: 0, bonus: 0, called: true, late: true });
  const [uncalled, foretold] = [met(), power()];
  musterHeroes(city, 600);
  expect([uncalled, met()]).toEqual([3, 3]);
  expect(power()).toBe(foretold);
});

test('newcomers hardly make a city weaker', () => {
  const city = newCity(3);
  city.heroes = Array.from({ length: 50 }, (_, i) => {
    const gear = Math.floor(i / 8);
    return Object.assign(newHero(city, 10 + i), { weapon: gear, armor: gear });
  });
  const power = () => ownDefence(city, 'treasury', { raiders: 8, guests: 0, bonus: 0, called: false, late: false });
  const before = power();
  for (let i = 0; i < 20; i++) city.heroes.push(newHero(city, 5));
  expect(power()).toBeGreaterThan(0.95 * before);
});
