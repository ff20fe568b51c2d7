/*
 * Fills one zone with heroes and monsters of several sorts, prepares a step without running it,
 * and checks the shared counts and the boss found to be fought.
 */
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { spawnMonster } from '../hunt/spawn';
import { prepareStep } from './step';
import { engagedBoss, stepCache, zoneHeroCount } from './stepcache';

function hero(city: City, wishes: Partial<Hero>): Hero {
  const one = Object.assign(newHero(city, 1, 'warrior', 'normal'), wishes);
  city.heroes.push(one);
  return one;
}

it('counts who is in a zone or on the way there, and what lives in it', () => {
  const city = newCity(1);
  city.heroes = [];
  hero(city, { zone: 1, state: 'hunting' });
  hero(city, { state: 'moving', goal: { k: 'zone', zone: 1 } });
  hero(city, { zone: 1, state: 'dead' });
  hero(city, { state: 'town' });
  const put = (type: string, zone: number, boss = false, wishes: Partial<Monster> = {}) =>
    Object.assign(spawnMonster(city, type, 5, zone, 100, 0, boss), wishes);
  put('blob', 1);
  put('blob', 1, false, { el: 1 });
  put('lair', 1);
  put('rival', 1);
  put(ZONES[1]?.mini?.type ?? '', 1);
  const boss = put(ZONES[1]?.boss ?? '', 1, true);
  put('blob', -1);
  hero(city, { zone: 1, state: 'hunting', target: boss.id, x: boss.x + 11, z: boss.z });

  prepareStep(city);
  // The hunter, the one on his way and the boss's hunter count; the dead one and the one in town
  // don't.
  expect(zoneHeroCount(1)).toBe(3);
  expect(zoneHeroCount(0)).toBe(0);
  // Plain are the ordinary blob and the mini boss, which also sets its own flag. The blob with
  // `el` counts as an elite instead, and the lair nowhere.
  expect(stepCache.counts[1]).toMatchObject({ plain: 2, elites: 1, rivals: 1, boss: true, mini: true, moon: 0 });
  // Field -1 is the walls, so its blob is no part of zone 1.
  expect(stepCache.wallFoes).toBe(1);
  expect(engagedBoss.get(1)).toBe(boss);
});
