/*
 * Runs the turtle through its whole life: when it appears and leaves, where it wanders, its level,
 * its spoils and the heroes it draws. Every test starts from a new city without heroes whose first
 * plot is at level 8, and the tests share that city through one variable. Most of them call a
 * helper that makes the turtle due at once, then drive the real step, kill or trip code and look
 * at the city's record.
 */
import { beforeEach, expect, it } from 'vitest';
import { CITY_RADII, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { zoneDist } from '../../core/map/zonegeo';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { monsterById } from '../step/fieldlists';
import { prepareStep, step } from '../step/step';
import { killMonster } from './loot';
import { turtleTick, turtleTrip } from './turtle';
import { turtleWanderSpot } from './turtlespot';

let city: City;

function hero(wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 30, 'warrior', 'normal');
  one.hp = heroMaxHp(city, one);
  city.heroes.push(Object.assign(one, wishes));
  return one;
}

/**
 * Brings up a turtle in one tick: 700 seconds are more than the first wait of 600. It throws when
 * none appears, which the first test uses to show that level 7 isn't enough.
 */
function turtle(): Monster {
  city.time += 700;
  prepareStep(city);
  turtleTick(city, 700);
  const found = monsterById.get(city.turtle?.id ?? -1);
  if (!found) throw new Error('no turtle');
  return found;
}

beforeEach(() => {
  city = newCity(8);
  city.heroes = [];
  Object.assign(city.plots[0] ?? {}, { level: 8 });
});

it('appears between the hunting grounds once the castle is of level 8, and leaves after nine minutes', () => {
  Object.assign(city.plots[0] ?? {}, { level: 7 });
  expect(turtle).toThrow();
  Object.assign(city.plots[0] ?? {}, { level: 8 });
  const one = turtle();
  const [x, z] = [one.x, one.z];
  // One second more than the 540 that a turtle stays. The next gap is at least 900 seconds, so the
  // timer checked below is still running.
  for (let i = 0; i < 541; i++) step(city, 1, true);
  expect(city.turtle).toMatchObject({ id: -1, gone: 1, kills: 0 });
  expect(city.turtle?.timer).toBeGreaterThan(0);
  expect(city.monsters).not.toContain(one);
  expect([one.x, one.z]).not.toEqual([x, z]);
});

it('wanders through its glade, away from hunting grounds, wall and altar', () => {
  for (let n = 0; n < 200; n++) {
    // A missing spot becomes the origin, which fails the distance check to the wall, so this also
    // demands that a spot is found.
    const [x, z] = turtleWanderSpot(city) ?? [0, 0];
    expect(Math.hypot(x, z)).toBeGreaterThan(CITY_RADII.wallR + 14);
    expect(Math.hypot(x - WORLD_BOSS_SPOT[0], z - WORLD_BOSS_SPOT[1])).toBeGreaterThan(14);
    for (const zone of ZONES) expect(zoneDist(zone, x, z)).toBeGreaterThan(12);
    const [nextX, nextZ] = turtleWanderSpot(city, x, z, 16) ?? [x, z];
    expect(Math.hypot(nextX - x, nextZ - z)).toBeLessThan(16);
  }
});

it('is of the level of the farthest ground whose boss has fallen', () => {
  // Both grounds are open, but only ground 1 gets a boss kill (2 - 1) while ground 2 gets none (2
  // - 2), so ground 1 sets the level.
  for (const i of [1, 2]) Object.assign(city.zones[i] ?? {}, { unlocked: true, bossKills: 2 - i });
  expect(turtle().level).toBe(ZONES[1]?.maxL);
});

it('gives its crystals to those who hurt it most', () => {
  const [first, second, dead] = [hero(), hero(), hero({ state: 'dead' })];
  const { id } = turtle();
  let crystals = 0;
  for (let i = 0; i < 40; i++) {
    // Each kill sets the recorded id to -1, so it is put back before the same turtle is killed
    // again.
    Object.assign(city.turtle ?? {}, { id });
    const one = monsterById.get(id);
    if (!one) throw new Error('no turtle');
    // The dead hero did the most damage but must be passed over. That leaves the first hero ahead
    // with 70, who gets a crystal from every kill, while the second gets one only when two drop:
    // about 14 times in 40 at a chance of 0.35.
    one.dmgBy = { [second?.id ?? 0]: 30, [first?.id ?? 0]: 70, [dead?.id ?? 0]: 900 };
    killMonster(city, one, second);
    crystals++;
  }
  expect(first?.goods?.ley).toBe(crystals);
  expect(second?.goods?.ley).toBeGreaterThan(4);
  expect(second?.goods?.ley).toBeLessThan(25);
  expect(dead?.goods).toBeUndefined();
  expect(city.turtle?.kills).toBe(40);
});

it('lures the bold, and with a notice of the crier everybody, but never a crowd', () => {
  const one = turtle();
  /** How many of a hundred heroes of a character are on their way after a while. */
  const lured = (trait: Hero['trait']) => {
    city.heroes = [];
    for (let i = 0; i < 100; i++) hero({ trait, level: 60, x: one.x + 10, z: one.z });
    prepareStep(city);
    for (let n = 0; n < 30; n++) {
      // Heroes already on their way aren't asked again. The others get up to 30 chances, enough
      // for the limit on the crowd to decide the count and not luck.
      for (const each of city.heroes) if (each.goal.k !== 'zone') turtleTrip(city, each, true);
    }
    return city.heroes.filter(({ goal }) => goal.zone === -3).length;
  };
  expect(lured('cautious')).toBe(0);
  expect(lured('greedy')).toBe(2);
  city.ads.ley = city.time + 100;
  expect(lured('cautious')).toBe(7);
});
