/*
 * Drives heroTick by hand on a small town with an inn, market, tavern and temple and one healthy
 * warrior. Each test lays a few fields over that hero, runs one or more ticks and looks at the
 * state and goal that come out. The table tests rely on this: one tick is enough to choose an
 * errand or answer the alarm. City, hero and step cache are shared by the module and set up anew
 * before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { BuildingId } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { spawnMonster } from '../hunt/spawn';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { stepCache } from '../step/stepcache';
import { heroTick } from './herotick';

const DT = 0.05;
let city: City;
let hero: Hero;

function build(kind: BuildingId, plot: number, level = 3): void {
  city.plots[plot] = { type: kind, level, revenue: 0, builtAt: 0 };
}

beforeEach(() => {
  city = newCity(3);
  city.time = 100;
  build('inn', 1);
  build('market', 2);
  build('tavern', 3);
  build('temple', 4);
  hero = newHero(city, 10, 'warrior', 'normal');
  Object.assign(hero, { x: 6, z: 0, gold: 500, weapon: 5, armor: 5 });
  hero.hp = heroMaxHp(city, hero);
  city.heroes = [hero];
  // The list belongs to the module, so events of an earlier test would otherwise remain in it.
  viewEvents.length = 0;
  prepareStep(city);
});

/** Ticks until the hero does something else than walk, at most two minutes. */
function arrive(): void {
  // 2400 ticks of 0.05 make 120 seconds; the bound keeps a hero who can't arrive from hanging the
  // test.
  for (let n = 0; n < 2400 && hero.state === 'moving'; n++) heroTick(city, hero, DT);
}

describe('a hero in town', () => {
  const WOUND = { hp: 50 };
  it.each([
    ['sells before he tends his wounds', { ...WOUND, bag: 40 }, 'sell'],
    ['rests when wounded', WOUND, 'rest'],
    ['sleeps when exhausted', { st: 20 }, 'sleep'],
    ['spends spare gold on fun', {}, 'fun'],
    ['hunts when nothing keeps him', { gold: 10 }, 'zone'],
    ['stays in town while he mourns', { gold: 10, griefTime: 60 }, 'idle'],
    ['leaves when he has been unhappy too long, whatever he carries', { unhappyTime: 121, bag: 40 }, 'leave'],
    ['waits for a buyer before he leaves', { unhappyTime: 300, gold: 10, sale: { ask: 9, until: 500 } }, 'zone'],
  ])('%s', (_, state, goal) => {
    // The row goes over the healthy hero in town, so whatever it doesn't name keeps the value from
    // the setup.
    Object.assign(hero, state);
    heroTick(city, hero, DT);
    expect([hero.state, hero.goal.k]).toEqual(['moving', goal]);
  });

  it('is paid for his loot, sleeps it off at the inn and gets up rested', () => {
    Object.assign(hero, { bag: 100, st: 25 });
    heroTick(city, hero, DT);
    arrive();
    expect(hero.gold).toBeGreaterThan(550);
    // Other errands may come first; this waits until he settles on sleep.
    while (hero.goal.k !== 'sleep') heroTick(city, hero, DT);
    arrive();
    expect(hero.state).toBe('busy');
    // A busy hero is passed over unless the tick index plus his id divides by four, and heroTick
    // doesn't advance that index itself. A call that gets through counts as 0.2 seconds.
    for (let n = 0; n < 4000 && hero.goal.k === 'sleep'; n++) heroTick(city, hero, DT);
    expect(hero.st).toBe(100);
    expect(hero.rs).toBeGreaterThan(city.time);
  });
});

describe('the alarm', () => {
  // The row with 2000 health works because that lies above 45 percent of full health and below
  // full. Lower, he would be spared as wounded; at full health he would no longer count as
  // mending.
  it.each([
    ['calls whoever is fit', {}, 'hunting'],
    ['spares the wounded', { hp: 60 }, 'busy'],
    ['lets whoever tends to his wounds get well first', { hp: 2000, goal: { k: 'rest' } }, 'busy'],
    ['spares those who leave', { goal: { k: 'leave' } }, 'busy'],
    ['is not heard outside the walls', { x: 90 }, 'busy'],
  ])('%s', (_, state, then) => {
    Object.assign(hero, { state: 'busy', timer: 9 }, state);
    city.raid.active = true;
    // Needs to be a list, as answerAlarm notes defenders only where one exists.
    city.raid.ids = [];
    // Set by hand after prepareStep, so no monsters have to stand at the wall.
    stepCache.wallFoes = 3;
    // With a step of zero no timer runs and nobody heals, which leaves the decision to the alarm.
    heroTick(city, hero, 0);
    expect(hero.state).toBe(then);
    expect(city.raid.ids).toEqual(then === 'hunting' ? [hero.id] : []);
  });

  it('gets a wounded hero out of his bed once a raider is after him', () => {
    Object.assign(hero, { state: 'busy', hp: 2000, goal: { k: 'rest' } });
    city.raid.active = true;
    stepCache.wallFoes = 1;
    // Being its target is what ends his right to finish mending; the same hero without a pursuer
    // stays in bed.
    spawnMonster(city, 'blob', 5, -1, 0, 0, false).target = hero.id;
    heroTick(city, hero, 0);
    expect(hero.state).toBe('hunting');
  });
});

describe('body', () => {
  it('lets a stunned hero do nothing', () => {
    // One tick takes 0.05 off, so he is still dazed when he would otherwise pick a goal.
    hero.stun = 1;
    heroTick(city, hero, DT);
    expect(hero.state).toBe('town');
  });

  it('raises the dead when their time has come, unless something holds them', () => {
    // The timer runs out within the first tick, so the lock alone keeps him dead.
    Object.assign(hero, { state: 'dead', hp: 0, timer: 0.01, lock: 9 });
    heroTick(city, hero, DT);
    expect(hero.state).toBe('dead');
    delete hero.lock;
    heroTick(city, hero, DT);
    expect(hero.state).toBe('town');
    expect(hero.hp).toBeGreaterThan(0);
  });
});
