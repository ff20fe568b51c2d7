/*
 * Checks watchtowers, wall archers, repair and boiling oil on a new city whose clock stands at
 * 100. tick passes a dt but leaves city.time alone, so repair goes on from tick to tick while a
 * cooldown once set stays in force.
 */
import { beforeEach, expect, it } from 'vitest';
import { wallMaxHp, wallRecord } from '../../core/formulas/wall';
import { t } from '../../core/i18n';
import { buildingSpot, CITY_RADII, polarPoint } from '../../core/map/layout';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../hunt/spawn';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { defenceTick } from './defence';
import { pourOil, towerTick, wallTick } from './walltowers';

let city: City;

function tick(dt = 0.05): void {
  prepareStep(city);
  defenceTick(city, dt);
  towerTick(city, dt);
  wallTick(city, dt);
}

/**
 * Degrees run round the city centre, and a negative `beyond` puts the brute inside the wall. Zone
 * -1 makes him an attacker, zone 0 does not.
 */
function foe(degrees: number, beyond = 4, zone = -1) {
  const [x, z] = polarPoint(CITY_RADII.wallR + beyond, degrees);
  return spawnMonster(city, 'brute', 10, zone, x, z, false);
}

beforeEach(() => {
  city = newCity(2);
  city.time = 100;
  city.treasury = 100_000;
  viewEvents.length = 0;
});

it('fires only at attackers, and only while there are any', () => {
  Object.assign(city.plots[10] ?? {}, { type: 'tower', level: 20 });
  wallRecord(city).lv = 3;
  const stray = foe(100, 4, 0);
  tick();
  expect([stray.hp, city.cd]).toEqual([stray.maxHp, {}]);
  const raider = foe(100);
  tick();
  expect(stray.hp).toBe(stray.maxHp);
  // One arrow is worth 2 % of full health, so this asks for more than the archers give.
  expect(raider.hp).toBeLessThan(raider.maxHp * 0.98);
  const { hp } = raider;
  tick();
  expect(raider.hp).toBe(hp);
});

it('mends wall and gate in peace, never beyond its full health', () => {
  const wall = wallRecord(city);
  const max = wallMaxHp(1, false);
  Object.assign(wall, { hp: 0, broke: 1 });
  const raider = foe(100);
  tick(60);
  expect(wall.hp).toBe(0);
  raider.hp = 0;
  // Five percent a minute: 0.05 now, 0.55 after ten more, which is past the 0.3 at which the gate
  // shuts.
  tick(60);
  expect([wall.hp, wall.broke]).toEqual([max * 0.05, 1]);
  tick(600);
  expect(wall.broke).toBeUndefined();
  tick(6000);
  expect(wall.hp).toBe(max);
});

it('pours oil at every gate with raiders before it', () => {
  expect(pourOil(city)).toBe(t('wall.err.oilLv', { n: 3 }));
  wallRecord(city).lv = 3;
  expect(pourOil(city)).toBe(t('wall.err.oilNone'));
  // 100° and 101° lie before the same gate, hence three scalded but two oil events.
  const scalded = [foe(100), foe(101), foe(240)];
  // One stands 60 m out, beyond the reach of 12, the other inside the wall.
  const spared = [foe(240, 60), foe(240, -20)];
  const weak = scalded[0];
  if (weak) weak.hp = 1;
  expect(pourOil(city)).toBeNull();
  expect(scalded.map((one) => one.hp / one.maxHp)).toEqual([0, expect.closeTo(0.7), expect.closeTo(0.7)]);
  expect(spared.every((one) => one.hp === one.maxHp)).toBe(true);
  expect(viewEvents.filter((event) => event.t === 'oil')).toHaveLength(2);
  expect(city.log.at(-1)?.msg).toBe(t('wall.log.oil', { n: 3, kills: 1, gold: 5000 }));
  expect(pourOil(city)).toBe(t('wall.err.oilCd', { n: 45 }));
});

it.each([
  [1, 80, 4, true],
  [1, -80, 4, true],
  [1, 90, 4, false],
  [1, 0, 17, false],
  [4, 110, 4, true],
])('a watchtower of level %i, raiders %i° along the wall and %i m before it: shoots %s', (level, turn, beyond, hit) => {
  Object.assign(city.plots[10] ?? {}, { type: 'tower', level });
  const [x, z] = buildingSpot(10);
  // The turn counts from the tower's own direction. The wall keeps its starting level, which has
  // no archers, so any damage is the tower's.
  const raider = foe((Math.atan2(z, x) * 180) / Math.PI + turn, beyond);
  tick();
  expect(raider.hp < raider.maxHp).toBe(hit);
});
