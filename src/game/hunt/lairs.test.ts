import { beforeEach, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { LAIR_BURST } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { lairDestroyed, lairFight, lairTick, raiseLairBounty } from './lairs';

let city: City;

function tick(dt: number): void {
  prepareStep(city);
  lairTick(city, dt);
}

const theLair = () => city.monsters.find((monster) => monster.type === 'lair');

beforeEach(() => {
  city = newCity(4);
  city.time = 1000;
  city.treasury = 5000;
  for (let i = 0; i < 3; i++) city.heroes.push(newHero(city, 5, 'warrior', 'normal'));
  for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: 0, x: 70, z: 70 });
  city.lair.timer = 0;
});

it('grows where heroes hunt, and tries again a minute later when nobody does', () => {
  for (const hero of city.heroes) hero.state = 'town';
  tick(1);
  expect(city.lair).toMatchObject({ id: -1, timer: 60 });
  expect(raiseLairBounty(city)).toBe(t('game.actions.noLair'));
  for (const hero of city.heroes) hero.state = 'hunting';
  tick(61);
  expect(city.lair).toMatchObject({ id: theLair()?.id, zone: 0, grow: 0 });
});

it('bursts into a raid once no other raid is on, and gives the bounty back', () => {
  tick(1);
  expect(raiseLairBounty(city)).toBeNull();
  expect(city.treasury).toBe(4900);
  city.raid.active = true;
  tick(250);
  expect(city.lair.grow).toBe(250);
  city.raid.active = false;
  tick(1);
  expect(city.raid.active).toBe(true);
  expect(city.lair).toMatchObject({ id: -1, bounty: 0 });
  expect(city.treasury).toBe(5000);
});

it('pays the bounty by damage, and the rest back to the treasury', () => {
  tick(1);
  const lair = theLair();
  const [first, second, fallen] = city.heroes;
  if (!lair || !first || !second || !fallen) throw new Error('no lair');
  fallen.state = 'dead';
  city.lair.bounty = 1001;
  lair.dmgBy = { [first.id]: 50, [second.id]: 50, [fallen.id]: 50, '-1': 50 };
  const purses = [first.gold, second.gold];
  lairDestroyed(city, lair, 400, 100);
  expect([first.gold, second.gold]).toEqual(purses.map((gold) => gold + 250));
  expect(first.bag).toBeCloseTo(second.bag);
  expect(city.treasury).toBe(5000 + 501);
  expect(city.lair).toMatchObject({ id: -1, bounty: 0, destroyed: 1 });
});

it('is no deed of ours when a neighbour lord was faster', () => {
  tick(1);
  const lair = theLair();
  if (!lair) throw new Error('no lair');
  raiseLairBounty(city);
  lair.dmgBy = { '-1': 50 };
  lairDestroyed(city, lair, 400, 100);
  expect(city.treasury).toBe(5000);
  expect(city.lair).toMatchObject({ id: -1, bounty: 0 });
  expect([city.fameBonus, city.lair.destroyed ?? 0]).toEqual([0, 0]);
  expect(city.log.at(-1)).toMatchObject({ k: 'sim.log.bossKilledByNeighbor', msg: expect.stringContaining('100') });
});

it('tells who reads its card whether his heroes will be done with it in time', () => {
  tick(1);
  const lair = theLair();
  if (!lair) throw new Error('no lair');
  expect(lairFight(city, lair)).toBe('none');
  for (const hero of city.heroes) hero.target = lair.id;
  expect(lairFight(city, lair)).toBe('enough');
  city.lair.grow = LAIR_BURST - 1;
  expect(lairFight(city, lair)).toBe('few');
});
