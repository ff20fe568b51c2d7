import { beforeEach, expect, it } from 'vitest';
import { heroZoneOdds } from '../../core/formulas/cityrules';
import { sectorPoint } from '../../core/map/zonegeo';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { ALTAR, cityZones, TURTLE_GROUND, ZONES, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { newParty } from '../heroes/parties';
import { musterHeroes } from '../online/war';
import { prepareStep } from '../step/step';
import { fieldTick } from './field';
import { spawnMonster } from './spawn';
import { skyFrontZone } from './tension';

let city: City;
const meadow = ZONES[0] as Zone;
const [X, Z] = sectorPoint(meadow, 0.5, 0);

function hunter(wishes: Partial<Hero> = {}): Hero {
  const hero = newHero(city, 5, 'warrior', 'normal');
  Object.assign(hero, { state: 'hunting', zone: 0, x: X, z: Z, goal: { k: 'zone', zone: 0 } }, wishes);
  city.heroes.push(hero);
  return hero;
}

function tick(hero: Hero, times = 1): void {
  for (let i = 0; i < times && hero.state === 'hunting'; i++) {
    city.time += 0.05;
    prepareStep(city);
    fieldTick(city, hero, heroMaxHp(city, hero), 0.05);
  }
}

beforeEach(() => {
  city = newCity(3);
  city.heroes = [];
  city.monsters = [];
});

it('a potion comes before flight, and flight only without one', () => {
  const hero = hunter({ potions: 1 });
  const max = heroMaxHp(city, hero);
  hero.hp = 0.35 * max;
  tick(hero);
  expect(hero).toMatchObject({ state: 'hunting', potions: 0 });
  expect(hero.hp).toBeGreaterThan(0.7 * max);
  hero.hp = 0.35 * max;
  tick(hero);
  expect(hero.state).toBe('moving');
});

it('long trips end, but not in the middle of a boss fight', () => {
  const hero = hunter({ tripTime: 1000, tripKills: 100 });
  const boss = Object.assign(spawnMonster(city, 'glutton', 7, 0, X + 1, Z, true), { hp: 1e9, maxHp: 1e9 });
  hero.target = boss.id;
  tick(hero, 5);
  expect(hero.state).toBe('hunting');
  boss.hp = 0;
  tick(hero, 60);
  expect(hero.state).toBe('moving');
});

it('strikes as often as the clock owes him, and not from afar', () => {
  const hero = hunter({ atkCd: -2.5 });
  const prey = Object.assign(spawnMonster(city, 'blob', 1, 0, X + 1, Z, false), { hp: 1e9, maxHp: 1e9 });
  prey.x = X + 1;
  tick(hero);
  expect(hero.atkCd).toBeGreaterThan(0);
  expect(hero.atkCd).toBeLessThan(1.1);
  prey.x = X + 8;
  hero.atkCd = -2.5;
  const { hp } = prey;
  tick(hero);
  expect(hero.atkCd).toBe(0);
  expect(prey.hp).toBe(hp);
  tick(hero, 60);
  expect(prey.hp).toBeLessThan(hp);
});

it.each([
  ['a drone', { d: 1 as const }, true],
  ['a hired sword', {}, false],
])('on the way to his prey %s fires or not', (_, kind, fires) => {
  const hero = hunter({ merc: { p: 0.3, end: 1e9, hp: 100, max: 100, ...kind } });
  const prey = Object.assign(spawnMonster(city, 'blob', 1, 0, X + 1, Z, false), { hp: 1e9, maxHp: 1e9 });
  hero.target = prey.id;
  for (let i = 0; i < 20; i++) {
    Object.assign(prey, { x: hero.x + 6, z: hero.z });
    tick(hero);
  }
  expect(prey.hp < 1e9).toBe(fires);
});

it('the walls are left as soon as nobody attacks them', () => {
  const hero = hunter({ zone: -1, x: 20, z: 0 });
  spawnMonster(city, 'blob', 1, -1, 60, 0, false);
  tick(hero);
  expect(hero.state).toBe('hunting');
  city.monsters = [];
  tick(hero);
  expect(hero.state).toBe('moving');
});

it.each([
  ['hunters', ['moving', 'hunting', 'hunting', 'hunting']],
  ['everybody', ['moving', 'moving', 'moving', 'moving']],
])('the horn calls %s to the wall', (whom, states) => {
  const endless = { hp: 1e9, maxHp: 1e9 };
  const [boss, giant, turtle] = [0, ALTAR, TURTLE_GROUND].map((zone) =>
    Object.assign(spawnMonster(city, 'glutton', 1, zone, X + 1, Z, true), endless),
  );
  city.worldBoss.active = true;
  city.turtle = { id: turtle?.id ?? -1 } as City['turtle'];
  const heroes = [
    hunter(),
    hunter({ target: boss?.id ?? -1 }),
    hunter({ zone: ALTAR, target: giant?.id ?? -1 }),
    hunter({ zone: TURTLE_GROUND, target: turtle?.id ?? -1 }),
  ];
  musterHeroes(city, 60, whom === 'hunters');
  for (const hero of heroes) tick(hero);
  expect(heroes.map(({ state }) => state)).toEqual(states);
});

it('a tired leader takes his whole party home', () => {
  const plot = city.plots[3];
  if (plot) Object.assign(plot, { type: 'lodge', level: 2 });
  const heroes = [hunter(), hunter(), hunter()];
  const party = newParty(
    city,
    heroes.map(({ id }) => id),
  );
  Object.assign(party, { z: 0, n: 3, k: 0, t: city.time });
  const [leader, ...others] = heroes as [Hero, Hero, Hero];
  leader.st = 5;
  tick(leader);
  expect(others.map(({ state }) => state)).toEqual(['moving', 'moving']);
  expect(party.z).toBeUndefined();
});

it('who is left alone on the sky isle turns back, unless he is strong enough for it', () => {
  city = newCity(3, 1);
  const sky = skyFrontZone(city);
  const isle = cityZones(city)[sky] as Zone;
  Object.assign(city.zones[sky] ?? {}, { unlocked: true });
  const [x, z] = sectorPoint(isle, 0.5, 0);
  const visit = (level: number, companions = 0): Hero => {
    city.heroes = [];
    const mech = { k: 'gunner', mk: 5, f: 1 } as const;
    const gear = { weapon: 9, armor: 9, mech };
    for (let i = 0; i <= companions; i++) {
      const hero = hunter({ ...gear, level, x, z, zone: sky, goal: { k: 'zone', zone: sky } });
      hero.hp = heroMaxHp(city, hero);
    }
    const hero = city.heroes[0] as Hero;
    tick(hero, 25);
    return hero;
  };
  const weak = visit(90);
  expect(weak.state).toBe('moving');
  expect(weak.skyAsk).toBeGreaterThan(city.time);
  expect(visit(2000)).toMatchObject({ state: 'hunting', skyAsk: undefined });
  const together = Math.ceil(Math.sqrt(1 / heroZoneOdds(city, weak, sky)));
  expect(visit(90, together)).toMatchObject({ state: 'hunting', skyAsk: undefined });
});
