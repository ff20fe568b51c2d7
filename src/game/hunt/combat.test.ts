import { beforeEach, describe, expect, it } from 'vitest';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { SKILL_BY_ID } from '../../core/tables/skills';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { cancelWindUp, castSkill, skillTriggers, trySkills, windUpStep } from '../heroes/heroskills';
import { newParty } from '../heroes/parties';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { heroAttack, pickTarget } from './combat';
import { damageMonster } from './damage';
import { callForHelp } from './helpcalls';
import { heroVsMonster } from './odds';
import { spawnMonster } from './spawn';

let city: City;

/** A place outside the walls; every fight here stands around it. */
const X = 80;

function hunter(cls: string, wishes: Partial<Hero> = {}): Hero {
  const hero = newHero(city, 20, cls, 'normal');
  Object.assign(hero, { state: 'hunting', zone: 0, x: X, z: 0 }, wishes);
  city.heroes.push(hero);
  return hero;
}

function monster(x: number, wishes: Partial<Monster> = {}, type = 'blob'): Monster {
  const one = spawnMonster(city, type, 1, wishes.zone ?? 0, X, 0, wishes.boss ?? false);
  return Object.assign(one, { x: X + x, z: 0, hp: 1e9, maxHp: 1e9 }, wishes);
}

const skill = (id: string) => {
  const found = SKILL_BY_ID[id];
  if (!found) throw new Error(`no skill ${id}`);
  return found;
};

beforeEach(() => {
  city = newCity(5);
  city.heroes = [];
  city.monsters = [];
  viewEvents.length = 0;
});

describe('damage', () => {
  it('is absorbed by the world boss shield first, and credited all the same', () => {
    const hero = hunter('warrior', { zone: -2 });
    const boss = monster(1, { zone: -2, boss: true }, 'worldboss');
    prepareStep(city);
    city.worldBoss.shield = 100;
    const dealt = damageMonster(city, hero, boss, 250);
    expect(city.worldBoss.shield).toBe(0);
    expect(dealt).toBeCloseTo(150);
    expect(boss.dmgBy?.[hero.id]).toBeCloseTo(250);
  });

  it('is larger on a marked monster until the mark runs out', () => {
    const hero = hunter('warrior');
    const prey = monster(1, { vU: city.time + 1, vF: 1.3 });
    prepareStep(city);
    expect(damageMonster(city, hero, prey, 100)).toBeCloseTo(130);
    city.time += 2;
    expect(damageMonster(city, hero, prey, 100)).toBeCloseTo(100);
    expect(prey.vU).toBeUndefined();
  });
});

describe('skills', () => {
  it.each([
    ['one monster around', 1, false, false],
    ['two monsters around', 2, false, true],
    ['a boss alone', 1, true, true],
  ])('a nova with %s', (_, count, boss, fires) => {
    const hero = hunter('warrior');
    const target = monster(2, { boss });
    for (let i = 1; i < count; i++) monster(1);
    prepareStep(city);
    expect(skillTriggers(city, hero, target, heroMaxHp(city, hero), skill('wa_whirl'))).toBe(fires);
  });

  it.each([
    ['a zone boss by a share', 0, true, undefined, 0.3],
    ['the world boss never', -2, true, undefined, undefined],
    ['nobody for less time than before', 0, false, 5, 5],
  ])('stun %s', (_, zone, boss, stun, expected) => {
    const hero = hunter('golem', { zone });
    const target = monster(1, { zone, boss, ...(stun ? { stun } : {}) });
    prepareStep(city);
    castSkill(city, hero, target, { ...skill('charge'), stun: 1 });
    expect(target.stun).toBe(expected);
  });

  it('volleys strike the target first though it stands too far off, then the nearest', () => {
    const hero = hunter('ranger');
    const target = monster(12);
    const others = [monster(5), monster(3), monster(9)];
    prepareStep(city);
    castSkill(city, hero, target, skill('ra_fan'));
    const struck = viewEvents.flatMap((event) => (event.t === 'hit' ? Math.round(event.x - X) : []));
    expect(struck).toEqual([12, 3, 5]);
    expect(others[2]?.hp).toBe(1e9);
  });

  it('wind up, can be interrupted, and draw nothing while they recover', () => {
    const hero = hunter('warrior', { sk: ['wa_verdict'] });
    const target = monster(1);
    prepareStep(city);
    trySkills(city, hero, target, 1000);
    expect(windUpStep(city, hero)).toBe(true);
    expect(target.hp).toBe(1e9);
    cancelWindUp(hero, city.time + 500);
    expect(windUpStep(city, hero)).toBe(false);
    const { rng } = city;
    city.time += 400;
    trySkills(city, hero, target, 1000);
    expect(city.rng).toBe(rng);
    city.time += 101;
    trySkills(city, hero, target, 1000);
    city.time += 1;
    windUpStep(city, hero);
    expect(target.hp).toBeLessThan(1e9);
  });

  it('replace a weaker guard only', () => {
    const hero = hunter('priest', { gF: 0.5, gU: 10 });
    const target = monster(1);
    prepareStep(city);
    castSkill(city, hero, target, skill('pr_ward'));
    expect(hero.gF).toBe(0.5);
    city.time = 100;
    castSkill(city, hero, target, skill('pr_ward'));
    expect(hero.gF).toBe(0.6);
  });
});

it('a brawler robot stomps with every third attack', () => {
  const hero = hunter('warrior', { mech: { k: 'brawler', mk: 1, f: 1 } });
  const target = monster(1);
  prepareStep(city);
  const stomps: number[] = [];
  for (let i = 1; i <= 9; i++) {
    viewEvents.length = 0;
    heroAttack(city, hero, target);
    if (viewEvents.some((event) => event.t === 'mech' && event.k === 'stomp')) stomps.push(i);
  }
  expect(stomps).toEqual([3, 6, 9]);
});

it('one hero leaves a strong boss alone, a crowd dares him together', () => {
  const boss = spawnMonster(city, 'golem', 26, 2, X, 0, true);
  const fit = { zone: 2, weapon: 3, armor: 3 };
  const first = hunter('warrior', fit);
  prepareStep(city);
  expect(pickTarget(city, first)).toBeNull();
  for (let i = 0; i < 12; i++) hunter('warrior', fit);
  prepareStep(city);
  expect(pickTarget(city, first)).toBe(boss);
});

it('a call for help rests longer than a test that found the fighters strong enough', () => {
  const boss = monster(1, { boss: true, life: 100 });
  const hero = hunter('warrior', { target: boss.id });
  const zone = city.zones[0];
  if (!zone) throw new Error('no zone');
  prepareStep(city);
  callForHelp(city, hero, boss);
  expect(zone).toMatchObject({ help: city.time + 60, helpBoss: boss.id });
  city.time += 91;
  boss.hp = boss.maxHp = 1;
  prepareStep(city);
  callForHelp(city, hero, boss);
  expect(zone.help).toBe(city.time - 20);
  boss.hp = boss.maxHp = 1e9;
  city.time += 9;
  callForHelp(city, hero, boss);
  expect(zone.help).toBeLessThan(city.time);
  city.time += 2;
  callForHelp(city, hero, boss);
  expect(zone.help).toBeGreaterThan(city.time);
});

it('a party dares what each of its members would leave alone', () => {
  const heroes = [hunter('warrior'), hunter('warrior'), hunter('warrior')];
  const [first] = heroes as [Hero];
  const prey = monster(5, { level: 90 });
  prepareStep(city);
  const odds = heroVsMonster(city, first, prey);
  // Half of what he needs alone; three are nine times as strong.
  prey.hp = prey.maxHp *= odds / 0.4;
  expect(pickTarget(city, first)).toBeNull();
  const party = newParty(
    city,
    heroes.map(({ id }) => id),
  );
  party.z = 0;
  prepareStep(city);
  expect(pickTarget(city, first)).toBe(prey);
});

it('who hunts alone leaves an elite alone until it attacks him', () => {
  const hero = hunter('warrior');
  const elite = monster(3, { el: 1 });
  const prey = monster(9);
  prepareStep(city);
  expect(pickTarget(city, hero)).toBe(prey);
  elite.target = hero.id;
  expect(pickTarget(city, hero)).toBe(elite);
});

it.each([
  [0, 5],
  [7, 9],
])('where other lords hunt, too, a hero goes for what somebody fights already: zone %i', (zone, way) => {
  const hero = hunter('warrior', { zone });
  monster(5, { zone });
  monster(9, { zone, target: 999 });
  prepareStep(city);
  expect(pickTarget(city, hero)?.x).toBe(X + way);
});
