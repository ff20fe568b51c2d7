/*
 * Follows one visitor from arrival to departure: `pass` moves the clock on and steps him without
 * the full game step, and the test reads his record, his prey and the city's totals in between.
 */
import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { spawnMonster } from './spawn';
import { stepVisitor, visitorArrives } from './visitor';

function pass(city: City, seconds: number): void {
  for (let n = 0; n < seconds * 20 && city.visitor; n++) {
    city.time += 0.05;
    prepareStep(city);
    stepVisitor(city, 0.05, false);
  }
}

it('a traveller hunts for sport and leaves when his time is up, or his ground is closed', () => {
  const city = newCity(2);
  Object.assign(city.zones[1] ?? {}, { unlocked: true });
  Object.assign(city.zones[2] ?? {}, { unlocked: true, moon: true });
  expect(visitorArrives(city)).toBe(1);
  const { x, z } = city.visitor ?? { x: 0, z: 0 };
  const prey = spawnMonster(city, 'blob', 5, 1, x + 3, z, false);
  // Nearer than the prey, but it has a target already, so he must leave it alone.
  const busy = Object.assign(spawnMonster(city, 'blob', 5, 1, x + 1, z, false), { target: 1 });
  const { kills, treasury } = { ...city.totals, treasury: city.treasury };
  // Blows fall about 1.2 s apart at 30% each: two by now, while the fourth, near 4.8 s, kills.
  pass(city, 3);
  expect(prey.hp).toBeLessThan(prey.maxHp);
  expect(prey.hp).toBeGreaterThan(0);
  pass(city, 6);
  expect(prey.hp).toBe(0);
  expect(busy.hp).toBe(busy.maxHp);
  expect(city.visitor).toMatchObject({ kills: 1, zone: 1 });
  expect({ kills: city.totals.kills, treasury: city.treasury }).toEqual({ kills, treasury });

  // Moves his end from 600 to 1100 s after arrival, so he outlasts the 709 s that pass.
  stepVisitor(city, 500, true);
  pass(city, 700);
  expect(city.visitor?.kills).toBe(1);
  Object.assign(city.zones[1] ?? {}, { unlocked: false });
  pass(city, 1);
  expect(city.visitor).toBeUndefined();
});
