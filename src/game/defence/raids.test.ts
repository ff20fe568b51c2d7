import { beforeEach, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { raidTheft, raidTick, startRaid, theftLoad } from './raids';

let city: City;

function tick(dt = 0.05): void {
  prepareStep(city);
  raidTick(city, dt);
}

const raiders = () => city.monsters.filter((monster) => monster.zone === -1 && monster.hp > 0);

beforeEach(() => {
  city = newCity(11);
  city.treasury = 10_000;
});

it('waits for three heroes, comes, and ends when the last raider is gone', () => {
  const third = city.heroes.pop();
  city.raid.timer = 1;
  tick(5);
  expect(city.raid).toMatchObject({ timer: 1, active: false });
  if (third) city.heroes.push(third);
  tick(5);
  expect(raiders()).toHaveLength(city.raid.count);
  expect(raiders().every((one) => one.rx === undefined && one.level === 1)).toBe(true);

  const fame = city.fameBonus;
  city.raid.ids = [third?.id ?? -1];
  Object.assign(city.raid, { sk: 50, stolen: 50 });
  city.monsters = [];
  tick();
  expect(city.raid).toMatchObject({ active: false, wave: 1, last: { g: 50, won: true } });
  expect(city.raid.timer).toBeGreaterThanOrEqual(360);
  expect(city.fameBonus).toBe(fame + 3);
  expect(third?.xp).toBeGreaterThan(0);
});

it('leaves a new lord in peace while he learns', () => {
  for (let second = 0; second < 25 * 60; second++) tick(1);
  expect(city.raid).toMatchObject({ active: false, wave: 0 });
  for (let second = 0; second < 10 * 60 && !city.raid.active; second++) tick(1);
  expect(city.raid.active).toBe(true);
});

it('lets one thief try his luck, once a raid', () => {
  let taken = 0;
  for (let seed = 0; seed < 40; seed++) {
    city = newCity(seed);
    city.treasury = 1000;
    prepareStep(city);
    startRaid(city, 0, 1);
    for (const one of raiders()) Object.assign(one, { x: 60, z: 0 });
    const foes = raiders().length;
    raidTheft(city);
    const { sk = -1, stolen } = city.raid;
    expect([stolen, city.treasury, foes - raiders().length]).toEqual([sk, 1000 - sk, sk > 0 ? 1 : 0]);
    expect(sk).toBeLessThanOrEqual(100);
    if (sk > 0) taken++;
    const after = city.treasury;
    tick();
    expect(city.treasury).toBe(after);
  }
  expect(taken).toBeGreaterThan(25);
  expect(taken).toBeLessThan(40);
});

it('measures what a thief can carry by what the city earns, not by gold that its lord gave and got back', () => {
  city.incomeHist = [{ tax: 100, shop: 60_000, service: 0, spent: 0, upkeep: 30, dues: 10, back: 59_000 }];
  expect(theftLoad(city, 2)).toBe(2 * (100 + 1000 - 40));
});

it('grows with the heroes, and sends a boss on the fourth raid at the latest', () => {
  city.heroes = [];
  for (let i = 0; i < 12; i++) city.heroes.push(newHero(city, 60, 'warrior', 'normal'));
  for (const zone of [1, 2, 3]) Object.assign(city.zones[zone] ?? {}, { unlocked: true });
  city.raid.wave = 30;
  let led = 0;
  for (let i = 0; i < 4; i++) {
    city.monsters = [];
    prepareStep(city);
    startRaid(city, 3, 1.5);
    const boss = raiders().find((one) => one.boss);
    expect(city.raid.boss).toBe(boss?.id);
    expect(raiders()).toHaveLength(city.raid.count);
    if (boss) led++;
  }
  expect(led).toBeGreaterThan(0);
  const plain = raiders().filter((one) => !one.boss);
  expect(plain).toHaveLength(24);
  expect(plain.every((one) => one.level === 57 && (one.rx ?? 0) > 0)).toBe(true);
});
