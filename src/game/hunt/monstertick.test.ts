import { beforeEach, describe, expect, it } from 'vitest';
import { wallRecord } from '../../core/formulas/wall';
import { CITY_RADII, GATE_ANGLES, polarPoint } from '../../core/map/layout';
import { sectorPoint } from '../../core/map/zonegeo';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { newParty } from '../heroes/parties';
import { prepareStep } from '../step/step';
import { updateMonster } from './monstertick';
import { canWalkStraight } from './monsterwalk';
import { spawnMonster } from './spawn';

const DT = 0.05;
const MEADOW = ZONES[0] ? sectorPoint(ZONES[0], 0.5, 0) : ([0, 0] as const);

let city: City;

function hunter(wishes: Partial<Hero> = {}, cls = 'warrior'): Hero {
  const hero = newHero(city, 5, cls, 'normal');
  Object.assign(hero, { state: 'hunting', zone: 0, x: MEADOW[0], z: MEADOW[1], hp: 1e6 }, wishes);
  city.heroes.push(hero);
  return hero;
}

function beast(type = 'blob', wishes: Partial<Monster> = {}): Monster {
  return Object.assign(spawnMonster(city, type, 5, 0, MEADOW[0] + 1, MEADOW[1], false), wishes);
}

function run(monster: Monster, seconds: number): void {
  for (let i = 0; i < seconds / DT && monster.hp > 0; i++) {
    city.time += DT;
    prepareStep(city);
    updateMonster(city, monster, DT);
  }
}

beforeEach(() => {
  city = newCity(11);
  city.heroes = [];
});

describe('a monster and the heroes around it', () => {
  it.each([
    ['a hunter near it', {}, true],
    ['one too far away', { x: MEADOW[0] + 30 }, false],
    ['one on his way home', { state: 'moving' as const, zone: -1 }, false],
    [
      'a much stronger one who walks past',
      { state: 'moving' as const, zone: -1, goal: { k: 'zone' as const, zone: 2 }, level: 40 },
      false,
    ],
    ['a dead one', { state: 'dead' as const, hp: 0 }, false],
  ])('is met by %s', (_who, wishes, attacks) => {
    const hero = hunter(wishes);
    const { hp } = hero;
    run(beast(), 3);
    expect(hero.hp < hp).toBe(attacks);
  });

  it('stops a hero on the road and makes him fight where he stands', () => {
    const hero = hunter({ state: 'moving', zone: -1, goal: { k: 'zone', zone: 2 }, path: [0, 0] });
    const monster = beast();
    run(monster, 2);
    expect(hero).toMatchObject({ state: 'hunting', zone: 0, target: monster.id, path: [] });
  });

  it('tells the lord once that a boss heals whom his heroes had hurt and let go of', () => {
    const hero = hunter({ x: MEADOW[0] + 60 });
    const boss = beast(ZONES[0]?.boss, { boss: true, dmgBy: { [hero.id]: 9 } });
    boss.hp = 0.5 * boss.maxHp;
    run(boss, 20);
    expect(boss.hp).toBe(boss.maxHp);
    expect(city.log.filter(({ msg }) => msg.includes('is healing'))).toHaveLength(1);
  });

  it.each([
    ['breaks a gate that stands between them', {}, [true, true]],
    ['follows him through one that has fallen', { hp: 0, broke: 1 as const }, [false, false]],
  ])('chases a hero from the road, and %s', (_what, state, [outside, struck]) => {
    city = newCity(11, 1);
    const wall = Object.assign(wallRecord(city), state);
    const { hp } = wall;
    const [gate = 0] = GATE_ANGLES;
    const [x, z] = polarPoint(CITY_RADII.wallR - 5, gate);
    hunter({ state: 'town', zone: -1, x, z });
    const besieger = spawnMonster(city, 'blob', 5, -1, ...polarPoint(CITY_RADII.wallR + 2, gate), false);
    run(besieger, 8);
    expect([Math.hypot(besieger.x, besieger.z) > CITY_RADII.wallR, wall.hp < hp]).toEqual([outside, struck]);
  });

  it('kills a hero and turns away', () => {
    const hero = hunter({ hp: 1 });
    const monster = beast();
    run(monster, 1);
    expect(hero.state).toBe('dead');
    expect(monster.target).toBe(-1);
  });

  it.each([
    ['one companion who stands close', true, 1, true],
    ['none who keeps away', true, 6, false],
    ['nobody else while it is an ordinary one', false, 1, false],
  ])('hurts %s beside the hero it strikes', (_who, elite, away, hurt) => {
    const [struck, companion] = [hunter(), hunter({ x: MEADOW[0] - away })];
    newParty(city, [struck.id, companion.id]).z = 0;
    const monster = beast('blob', { target: struck.id, ...(elite && { el: 1 }) });
    while (struck.hp === 1e6 && companion.hp === 1e6) run(monster, DT);
    expect([struck.hp < 1e6 || companion.hp < 1e6, struck.hp < 1e6 && companion.hp < 1e6]).toEqual([true, hurt]);
  });

  it('takes a hero’s breath away with every third blow, when it is a heavy one', () => {
    const hero = hunter();
    const boss = beast('glutton', { boss: true, target: hero.id });
    const stunned: boolean[] = [];
    for (let { hp } = hero; stunned.length < 6; ) {
      run(boss, DT);
      if (hero.hp === hp) continue;
      hp = hero.hp;
      stunned.push((hero.stun ?? 0) > 0);
      delete hero.stun;
    }
    expect(stunned).toEqual([false, false, true, false, false, true]);
  });

  it('follows only so far out of its zone', () => {
    const monster = beast();
    const hero = hunter();
    run(monster, 0.2);
    expect(monster.target).toBe(hero.id);
    const [x, z] = sectorPoint(ZONES[0] as (typeof ZONES)[number], -0.12, 0);
    Object.assign(monster, { x, z });
    Object.assign(hero, { x: x + 1, z });
    run(monster, DT);
    expect(monster.target).toBe(-1);
  });

  it('blows itself up with its first blow that lands', () => {
    const hero = hunter();
    const monster = beast('exploder');
    run(monster, 5);
    expect(monster.hp).toBe(0);
    expect(hero.hp).toBeLessThan(1e6);
    expect(city.totals.kills).toBe(0);
  });
});

it.each([
  [0.99, 0],
  [0.9, 1],
])('a wild beast with %f of its health leaves when its life has run out: %i stay', (share, stays) => {
  const monster = beast('agemammoth', { wx: 1, life: 0.01 });
  monster.hp = share * monster.maxHp;
  run(monster, DT);
  expect(monster.hp > 0 ? 1 : 0).toBe(stays);
});

describe('raiders', () => {
  const raider = (level = 5): Monster => {
    const [x, z] = polarPoint(90, 60);
    return spawnMonster(city, 'brute', level, -1, x, z, false);
  };

  it('break a gate, walk to the square and carry off gold', () => {
    city.treasury = 1000;
    const monster = raider();
    run(monster, 60);
    expect(city.wall?.hp).toBeLessThan(1000);
    expect(Math.hypot(monster.x, monster.z)).toBeGreaterThan(53);
    run(monster, 900);
    expect(city.wall).toMatchObject({ hp: 0, broke: 1 });
    expect(monster.hp).toBe(0);
    expect(city.raid.stolen).toBeGreaterThan(0);
    expect(city.treasury).toBe(1000 - city.raid.stolen);
  });

  it('leave an empty treasury with empty hands', () => {
    city.treasury = 0;
    const monster = Object.assign(raider(), { x: 4, z: 0 });
    run(monster, DT);
    expect(monster.hp).toBe(0);
    expect(city.raid.stolen).toBe(0);
  });
});

it.each([
  ['across open land', 100, 0, 120, 20, true],
  ['through the wall', 70, 20, 20, 0, false],
  ['off the map', 290, 0, 320, 0, false],
  ['to a far front', 100, 0, 1000, 0, false],
])('a straight walk %s', (_way, x0, z0, x1, z1, free) => {
  prepareStep(city);
  expect(canWalkStraight(city, x0, z0, x1, z1)).toBe(free);
});
