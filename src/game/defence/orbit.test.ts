import { beforeEach, expect, it } from 'vitest';
import { t, unbroken } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { spawnMonster } from '../hunt/spawn';
import { prepareStep } from '../step/step';
import { orbitalStrike } from './orbit';

let city: City;

const put = (zone: number, x: number, boss = false): Monster =>
  Object.assign(spawnMonster(city, boss ? 'leviathan' : 'blob', 90, zone, x, 0, boss), { x, z: 0 });

beforeEach(() => {
  city = newCity(3, 1);
  prepareStep(city);
  Object.assign(city.plots[5] ?? {}, { type: 'spacetech', level: 3 });
});

it('has nothing to strike at, and then stays ready', () => {
  put(0, 80, true);
  expect(orbitalStrike(city)).toBe(t('uzay.orbit.err.none'));
  expect(city.cd.orbit).toBeUndefined();
  Object.assign(city.plots[5] ?? {}, { level: 2 });
  expect(orbitalStrike(city)).toBe(t('uzay.orbit.err.lv', { n: 3 }));
});

it('falls on the attackers around the one nearest to the castle, not on a boss in the field', () => {
  const boss = put(0, 80, true);
  city.heroes.push(Object.assign(newHero(city, 90, 'mage', 'normal'), { state: 'hunting', zone: 0, target: boss.id }));
  const [near, beside, far] = [put(-1, 60), put(-1, 71), put(-1, 73)];
  if (beside) beside.hp = 0.3 * beside.maxHp;
  expect(orbitalStrike(city)).toBeUndefined();
  expect(near && near.hp / near.maxHp).toBeCloseTo(0.6);
  expect(beside?.hp).toBe(0);
  for (const spared of [far, boss]) expect(spared?.hp).toBe(spared?.maxHp);
  expect(orbitalStrike(city)).toContain(unbroken(t('game.time.hours', { n: 4 })));
});

it('falls on the boss that most heroes fight when nobody attacks the city', () => {
  const [lonely, boss] = [put(0, 80, true), put(1, 100, true)];
  for (const target of [lonely, boss, boss]) {
    const hero = newHero(city, 90, 'mage', 'normal');
    city.heroes.push(Object.assign(hero, { state: 'hunting', zone: target?.zone, target: target?.id }));
  }
  expect(orbitalStrike(city)).toBeUndefined();
  expect(boss && boss.hp / boss.maxHp).toBeCloseTo(0.85);
  expect(lonely?.hp).toBe(lonely?.maxHp);
});
