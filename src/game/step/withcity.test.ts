/*
 * Checks that the look-ups, which are shared by all cities, answer for the city given to
 * `withCity` and afterwards for the one before. `answers` takes a snapshot of zones, heroes,
 * monsters, hunters and land, and the snapshots from before, within and after are compared, also
 * for nested calls and for one that throws.
 */
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { REALM_ZONES, ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../hunt/spawn';
import { gridClear, segmentBlocked } from '../land/obstacles';
import { monsterById } from './fieldlists';
import { prepareStep } from './step';
import { heroById, stepCache, zoneHeroCount } from './stepcache';
import { withCity } from './withcity';

/** A river runs past this site of the New Realm. */
const RIVER_SITE = { x: 85, y: 684 };

/**
 * The heroes hunt in zone 2, the one that `answers` counts, and differ in number between the
 * cities so that a mix-up shows.
 */
function inhabited(world: 0 | 1, hunters: number): City {
  const city = newCity(7, world);
  if (world) city.sky = RIVER_SITE;
  city.heroes = Array.from({ length: hunters }, () =>
    Object.assign(newHero(city, 90), { id: city.nextId++, state: 'hunting', zone: 2 }),
  );
  spawnMonster(city, 'blob', 1, 2, 100, 0, false);
  return city;
}

/** How the land lies: which ways across the fields are barred. */
const ways = (): boolean[] =>
  Array.from({ length: 72 }, (_, i) => {
    // Steps of 1/11 radian: 71/11 is about 6.45, a little more than the full circle of 6.28.
    const [x, z] = [Math.cos(i / 11), Math.sin(i / 11)];
    return segmentBlocked(70 * x, 70 * z, 240 * x, 240 * z) && !gridClear(70 * x, 70 * z, 240 * x, 240 * z);
  });
const answers = () => ({
  zones: stepCache.zones,
  heroes: [...heroById.keys()],
  monsters: [...monsterById.keys()],
  hunters: zoneHeroCount(2),
  ways: ways(),
});

it('all look-ups answer for the city in which something is done, and then for the one of before', () => {
  const [home, realm] = [inhabited(0, 3), inhabited(1, 5)];
  prepareStep(home);
  const before = answers();
  expect(before).toMatchObject({ zones: ZONES, hunters: 3 });

  const inside = withCity(realm, () => {
    const first = answers();
    // The realm is the current city here, so home's answers have to be gathered anew, and the
    // realm's put back after them.
    expect(withCity(home, answers)).toEqual(before);
    expect(answers()).toEqual(first);
    return first;
  });
  expect(inside).toMatchObject({ zones: REALM_ZONES, hunters: 5, heroes: realm.heroes.map(({ id }) => id) });
  // Without this, land that never changed hands would pass unnoticed.
  expect(inside.ways).not.toEqual(before.ways);
  expect(answers()).toEqual(before);

  const fail = () =>
    withCity(realm, () => {
      throw new Error('it went wrong');
    });
  expect(fail).toThrow('it went wrong');
  expect(answers()).toEqual(before);
});

it('what was changed between steps is known at once', () => {
  const city = inhabited(0, 1);
  prepareStep(city);
  const [old] = city.monsters;
  if (!old) throw new Error('no monster');
  // As many as before, in the same list.
  city.monsters[0] = { ...old, id: 999 };
  // Both halves are needed: the new id must be found, and the old one forgotten.
  expect(withCity(city, () => monsterById.has(999) && !monsterById.has(old.id))).toBe(true);
});
