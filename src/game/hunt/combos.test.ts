/*
 * Plays out joint skills of two heroes in a small city and checks when they may start, when they
 * pulse and what the pulses do. `beforeEach` makes a fresh `city`, which the helpers fill with
 * heroes and monsters around x = `X`. The tests set `city.time` by hand. After placing things or
 * moving the clock they call `prepareStep`, and only then ask the combo functions.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { COMBO_BY_ID } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { comboHold, comboReady, comboStep, tryCombo } from './combos';
import { spawnMonster } from './spawn';

let city: City;
const X = 80;

function hero(cls: string, wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 20, cls, 'normal');
  Object.assign(one, { state: 'hunting', zone: 0, x: X, z: 0, sk: ['any'] }, wishes);
  city.heroes.push(one);
  return one;
}

/**
 * `x` is an offset from the centre at `X`, not a place on the map. The huge health lets blows land
 * without killing.
 */
function monster(x: number, boss = false, type = 'blob'): Monster {
  const one = spawnMonster(city, type, 1, 0, X, 0, boss);
  return Object.assign(one, { x: X + x, z: 0, hp: 1e9, maxHp: 1e9 });
}

function ready(id: string): boolean {
  const combo = COMBO_BY_ID[id];
  if (!combo) throw new Error(`no combo ${id}`);
  prepareStep(city);
  return comboReady(city, combo, 0, X, 0);
}

beforeEach(() => {
  city = newCity(2);
  city.heroes = [];
  city.monsters = [];
  viewEvents.length = 0;
});

describe('a combo waits for its moment', () => {
  it('healing for a wound, a boss or a big fight', () => {
    const foe = monster(3);
    expect(ready('relic')).toBe(false);
    const fighters = [hero('mage', { target: foe.id }), hero('mage', { target: foe.id })];
    expect(ready('relic')).toBe(false);
    // 0.4 of his health is below the 0.6 that counts as hurt, so two fighters are enough; unhurt
    // and without a boss it takes four.
    if (fighters[0]) fighters[0].hp *= 0.4;
    expect(ready('relic')).toBe(true);
    for (const fighter of fighters) fighter.hp = 1e9;
    hero('mage', { target: foe.id });
    expect(ready('relic')).toBe(false);
    hero('mage', { target: foe.id });
    expect(ready('relic')).toBe(true);
  });

  it.each([
    ['dome', [1, 2, 3], false, false],
    ['dome', [1, 2, 3, 4], false, true],
    ['dome', [1], true, true],
    ['maelstrom', [1, 2, 3, 3.5], false, false],
    ['maelstrom', [1, 2, 5, 6], false, true],
  ])('%s with monsters at %j', (id, places, boss, expected) => {
    // The dome needs four monsters or one boss. The maelstrom also needs two of them more than 4
    // from the centre: 3 and 3.5 are too near, 5 and 6 count.
    for (const x of places) monster(x, boss);
    expect(ready(id)).toBe(expected);
  });
});

it('pulses on time: the first blow of a bastion strikes, all of them taunt', () => {
  const tank = hero('tank');
  const bard = hero('bard', { x: X + 2 });
  const beasts = [1, 2, 3, 4, 5].map((x) => monster(x));
  const prey = beasts[0] as Monster;
  tank.target = prey.id;
  bard.target = prey.id;
  prepareStep(city);
  expect(tryCombo(city, tank)).toBe(true);
  expect(comboHold(city, bard)).toBe(true);
  expect(tryCombo(city, tank)).toBe(false);

  const health: number[] = [];
  for (let i = 0; i < 4; i++) {
    city.time += i === 0 ? 1.01 : 2.2;
    // Turned back to the bard before each step, so that the check below proves a taunt in this
    // very pulse.
    prey.target = bard.id;
    prepareStep(city);
    comboStep(city);
    health.push(prey.hp);
    expect(prey.target).toBe(tank.id);
  }
  expect(health[0]).toBeLessThan(1e9);
  expect(new Set(health).size).toBe(1);
  expect(city.combos).toEqual([]);
  // This call also clears the bard's `cbA`. While it is set, `findPartner` passes him over, and
  // the last `tryCombo` below would find nobody.
  expect(comboHold(city, bard)).toBe(false);
  expect(viewEvents.filter(({ t }) => t === 'comboP')).toHaveLength(4);
  expect(bard.gF).toBe(0.55);

  city.time = 59;
  prepareStep(city);
  expect(tryCombo(city, tank)).toBe(false);
  city.time = 61;
  prepareStep(city);
  expect(tryCombo(city, tank)).toBe(true);
});

it('a mark goes on pulsing when its monster is gone', () => {
  const ranger = hero('ranger');
  hero('gambler');
  // Its 1e9 health doesn't make it worth a mark, since `markTarget` judges ordinary beasts by the
  // table.
  monster(2);
  prepareStep(city);
  expect(tryCombo(city, ranger)).toBe(false);
  const boss = monster(3, true);
  prepareStep(city);
  expect(tryCombo(city, ranger)).toBe(true);
  expect(boss.vF).toBe(1.3);
  city.monsters = [];
  city.time += 1.5;
  prepareStep(city);
  comboStep(city);
  const pulse = viewEvents.at(-1);
  expect(pulse).toMatchObject({ t: 'comboP', k: 'mark', n: 0 });
  expect(pulse).not.toHaveProperty('tx');
});
