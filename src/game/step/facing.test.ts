/*
 * Checks that walking, keeping a stall and digging each leave a hero's heading toward the point he
 * is busy with. A deed changes the hero, runs the code that should turn him and returns that
 * point; the shared body works out the heading from it and compares.
 */
import { expect, it } from 'vitest';
import { stallPos } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { arriveAtGoal } from '../heroes/arrivals';
import { digStep } from '../hunt/depths';
import { mineOf } from '../hunt/veins';
import { moveAlongPath } from '../land/routing';
import { prepareStep } from './step';

type Deed = (city: City, hero: Hero) => Point;

it.each<[string, Deed]>([
  [
    'who walks looks where he goes',
    (_city, hero) => {
      hero.path = [hero.x - 3, hero.z + 20];
      moveAlongPath(hero, 1);
      return [hero.x - 3, hero.z + 20];
    },
  ],
  [
    'who keeps a stall looks to the square',
    (city, hero) => {
      [hero.x, hero.z] = stallPos(2);
      hero.goal = { k: 'stall', i: 2 };
      arriveAtGoal(city, hero);
      return [0, 0];
    },
  ],
  [
    'who digs looks at his vein',
    (city, hero) => {
      Object.assign(city.plots[6] ?? {}, { type: 'mining', level: 1 });
      const vein = { id: 1, x: hero.x + 0.4, z: hero.z - 0.9, k: 0, w: 30, by: hero.id };
      mineOf(city).veins = [vein];
      Object.assign(hero, { state: 'hunting', zone: -5, mine: { kit: 3, v: 1 } });
      digStep(city, hero, hero.hp, 0.05);
      return [vein.x, vein.z];
    },
  ],
])('a hero %s', (_who, act) => {
  const city = newCity(4);
  // A face of 9 is about 2.72 less a full turn, far from the walker's -1.72 and the digger's 1.15,
  // so a deed that never turns him fails.
  const hero = Object.assign(newHero(city, 20, 'warrior', 'normal'), { x: 8, z: 5, face: 9 });
  city.heroes = [hero];
  prepareStep(city);
  const [x, z] = act(city, hero);
  // A heading of 0 looks along +x, a quarter turn along -z.
  const off = Math.atan2(hero.z - z, x - hero.x) - hero.face;
  // The cosine takes headings a whole turn apart as equal; three digits allow about 0.03 radians.
  expect(Math.cos(off)).toBeCloseTo(1, 3);
});
