/*
 * Checks when heroes in town drop everything for a boss. Each row builds a city with 24 heroes of
 * one level and at least eight missions to tempt them, lets them choose their goals within one
 * prepared step, and compares whether all of them set out for the boss's ground without a mission.
 */
import { expect, test } from 'vitest';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { chooseTownGoal } from '../heroes/goals';
import { postMission } from '../missions/missions';
import { prepareStep } from '../step/step';
import { spawnMonster } from './spawn';

const GROUND = 2;

test.each([
  ['who leaves again comes before all missions while the castle waits for his fall', 0, 600, true],
  ['but not once he has fallen', 1, 600, false],
  ['nor if he stays', 0, undefined, false],
  ['nor for those whom their lord has picked for another ground', 0, 600, false, true],
])('a boss %s', (_, bossKills, life, first, isPicked = false) => {
  const city = newCity(6);
  // Castle level 4: the awaited boss is the one that level 5 asks for.
  Object.assign(city.plots[0] ?? {}, { level: GROUND + 2 });
  for (const zone of city.zones.slice(0, GROUND + 1)) Object.assign(zone, { unlocked: true, bossKills });
  city.heroes = Array.from({ length: 24 }, () => newHero(city, 40, 'warrior', 'normal'));
  for (const hero of city.heroes) Object.assign(hero, { hp: heroMaxHp(city, hero), gold: 0 });
  // A pick for ground 1 makes awaitedGround give way, though the boss stands on ground 2.
  if (isPicked) city.zr = { 1: { m: 1, ids: city.heroes.map(({ id }) => id) } };
  const boss = spawnMonster(city, 'queen', 13, GROUND, 160, 0, true);
  if (life) boss.life = life;
  while (city.missions.list.length < 8) postMission(city);
  prepareStep(city);
  for (const hero of city.heroes) chooseTownGoal(city, hero, heroMaxHp(city, hero));
  const going = city.heroes.filter(({ goal, mis }) => goal.k === 'zone' && goal.zone === GROUND && mis === undefined);
  // A false row needs just one hero who does otherwise.
  expect(going.length === city.heroes.length).toBe(first);
});
