import { expect, it } from 'vitest';
import { zoneDist } from '../../core/map/zonegeo';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { spawnMonster, spawnTick } from './spawn';
import { setTension, setTensionCap, skyFrontZone, tensionTick } from './tension';

const DT = 0.25;

function run(city: City, seconds: number): void {
  for (let i = 0; i < seconds / DT; i++) {
    city.time += DT;
    prepareStep(city);
    spawnTick(city, DT);
  }
}

const count = (city: City, zone: number, what: (one: City['monsters'][number]) => unknown = () => true) =>
  city.monsters.filter((monster) => monster.zone === zone && what(monster)).length;

it('fills the home land within minutes, each kind where it belongs', () => {
  const city = newCity(3);
  run(city, 240);
  cityZones(city).forEach((zone, i) => {
    const plain = count(city, i, (one) => !one.boss && one.type !== zone.mini?.type);
    expect(plain).toBe(zone.front ? 0 : zone.count);
    expect(count(city, i, (one) => one.boss)).toBeLessThanOrEqual(1);
    expect(count(city, i, (one) => one.type === zone.mini?.type)).toBeLessThanOrEqual(1);
  });
  for (const monster of city.monsters) {
    const zone = cityZones(city)[monster.zone];
    expect(zone && zoneDist(zone, monster.x, monster.z)).toBeLessThan(5);
  }
  expect(count(city, 0, (one) => one.boss)).toBe(1);
});

it('gives locked belts of the New Realm beasts but no boss, and open wild zones beasts by power', () => {
  const city = newCity(3, 1);
  const sky = skyFrontZone(city);
  for (const zone of [8, sky]) Object.assign(city.zones[zone] ?? {}, { unlocked: true });
  run(city, 900);
  expect(count(city, 1)).toBe(cityZones(city)[1]?.count);
  expect(count(city, 1, (one) => one.boss)).toBe(0);
  expect(count(city, 1, (one) => one.ag === 1)).toBeGreaterThan(0);
  for (const zone of [8, sky]) {
    const beasts = city.monsters.filter((one) => one.zone === zone && !one.boss);
    expect(beasts.length).toBeGreaterThan(0);
    for (const beast of beasts) expect(beast.wx).toBeGreaterThanOrEqual(1);
  }
});

it('sends at most 24 creatures of the Crimson Moon, and their lord', () => {
  const city = newCity(5);
  Object.assign(city.zones[6] ?? {}, { unlocked: true, moon: true, moonT: 6, moonBossT: 90 });
  run(city, 600);
  expect(count(city, 6, (one) => one.type === 'bloodmoon')).toBe(1);
  const creatures = count(city, 6, (one) => /^(blood|crimson|moon)(crawler|wraith|horror|seer)$/.test(one.type));
  expect(creatures).toBe(24);
});

it('raises the tension of a shared ground by wins and weakens its beasts when it falls', () => {
  const city = newCity(3, 1);
  prepareStep(city);
  const zone = city.zones[6];
  if (!zone) throw new Error('no shared zone');
  const pass = (kills: number) => {
    zone.skK = kills;
    zone.skW = 599.9;
    tensionTick(city, 6, DT);
  };
  pass(60);
  pass(60);
  expect(zone.sk).toBe(2);
  const beast = spawnMonster(city, 'starwisp', 100, 6, 100, 100, false);
  const { maxHp } = beast;
  beast.sk = 2;
  setTension(city, 6, 3, 'up');
  expect(beast.maxHp).toBe(maxHp);
  pass(50);
  expect(zone.sk).toBe(3);
  pass(10);
  pass(10);
  expect(zone.sk).toBe(1);
  expect(beast.maxHp).toBeCloseTo(maxHp / 1.6);
  expect(beast.rx).toBeCloseTo(1 / 1.4);

  expect(setTensionCap(city, 6, 4)).toBeTruthy();
  expect(setTensionCap(city, 0, 3)).toBeTruthy();
  expect(setTensionCap(city, 6, 0)).toBeNull();
  tensionTick(city, 6, DT);
  expect(zone.sk).toBeUndefined();
});
