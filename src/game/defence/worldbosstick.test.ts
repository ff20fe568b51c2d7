/*
 * Plays a world boss's visit from arrival through its casts to its end, and checks the shapes of
 * casts on their own. The helpers share the variable city, so a test that compares two cities must
 * swap it before calling them. tick runs worldBossTick as one step of any length, while the march
 * needs the full step. Tests of a fight begin with `fight`, which makes the boss come and puts
 * both sides in place.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { WORLD_BOSS_SPOT } from '../../core/map/layout';
import { dist2 } from '../../core/math';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { LICH_BOSS, WB_CASTS, WORLD_BOSSES } from '../../core/tables/worldboss';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { killMonster } from '../hunt/loot';
import { viewEvents } from '../step/events';
import { monsterById } from '../step/fieldlists';
import { prepareStep, step } from '../step/step';
import { callLich } from './lich';
import { currentWorldBoss } from './worldboss';
import { castBlast, inCastShape, worldBossTick } from './worldbosstick';

const DT = 0.05;
let city: City;

/**
 * Full health is worked out before the wishes are laid on, so a wished level or weapon does not
 * raise it.
 */
function hero(wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 20, 'warrior', 'normal');
  one.hp = heroMaxHp(city, one);
  city.heroes.push(Object.assign(one, wishes));
  return one;
}

function tick(seconds = DT): void {
  city.time += seconds;
  prepareStep(city);
  worldBossTick(city, seconds);
}

function boss(): Monster {
  const found = monsterById.get(city.worldBoss.id);
  if (!found) throw new Error('no boss');
  return found;
}

/** A boss that stands at the altar and fights the first of the heroes. */
function fight(n: number): { giant: Monster; heroes: Hero[] } {
  city.worldBoss.timer = 0;
  tick();
  const [x, z] = WORLD_BOSS_SPOT;
  const heroes = city.heroes.slice(0, n);
  for (const [i, one] of heroes.entries()) Object.assign(one, { state: 'hunting', zone: -2, x: x + 4, z: z + i });
  // Without a target the boss winds up no cast.
  return { giant: Object.assign(boss(), { x, z, target: heroes[0]?.id ?? -1 }), heroes };
}

beforeEach(() => {
  city = newCity(4);
  city.heroes = [];
  viewEvents.length = 0;
  Object.assign(city.plots[0] ?? {}, { level: 2 });
  for (let i = 0; i < 5; i++) hero();
});

describe('a world boss', () => {
  it('waits for a castle of level 2 and five heroes, then marches on the altar', () => {
    city.worldBoss.timer = 1;
    const fifth = city.heroes.pop();
    // With four heroes the timer does not run at all, so it still reads 1.
    tick(5);
    expect(city.worldBoss).toMatchObject({ active: false, timer: 1 });
    if (fifth) city.heroes.push(fifth);
    tick(5);
    const giant = boss();
    expect(giant).toMatchObject({ type: 'worldboss', zone: -2, boss: true, hx: WORLD_BOSS_SPOT[0] });
    for (let i = 0; i < 100 / DT; i++) step(city, DT, true);
    expect(dist2(giant.x, giant.z, ...WORLD_BOSS_SPOT)).toBeLessThan(20 * 20);
  });

  it('leaves after its time, and every hero is the sadder for it', () => {
    fight(1);
    const [first, second] = city.heroes;
    Object.assign(first ?? {}, { happiness: 60 });
    Object.assign(second ?? {}, { happiness: 3 });
    // Longer than its whole stay, in one step. Each hero loses 8, but not below 0: 60 becomes 52
    // and 3 becomes 0, though the second was not placed at the altar.
    tick(1000);
    expect(first?.happiness).toBe(52);
    expect(second?.happiness).toBe(0);
    expect(city.worldBoss).toMatchObject({ active: false, id: -1, kind: 1 });
    expect(city.worldBoss.timer).toBeGreaterThan(0);
    expect(currentWorldBoss(city)).toBe(WORLD_BOSSES[1]);
  });

  it('is the Lich when he was called, and only once', () => {
    // A call goes past this wait, so he comes on the very next step.
    city.worldBoss.timer = 900;
    expect(callLich(city, '2026-01-02')).toBeUndefined();
    tick();
    const lich = boss();
    expect(lich.type).toBe('wb_lich');
    expect(currentWorldBoss(city)).toBe(LICH_BOSS);
    const treasury = city.treasury;
    lich.dmgBy = { [city.heroes[0]?.id ?? 0]: lich.maxHp };
    killMonster(city, lich, city.heroes[0]);
    expect(city.treasury).toBeGreaterThan(treasury);
    expect(city.worldBoss).toMatchObject({ active: false, kills: 1, lich: { st: 2 } });
    tick();
    expect(city.worldBoss.active).toBe(false);
  });

  it('warns, then strikes those who still stand where it aimed', () => {
    const { heroes } = fight(3);
    // The first cast is due 5 s after arrival. It fixes its aim now but tests who stands there
    // when it falls, between 1 and 2 s later, and so the runner escapes.
    tick(5);
    expect(viewEvents.filter(({ t }) => t === 'wbCast')).toHaveLength(1);
    const [first, second, runner] = heroes;
    const before = heroes.map(({ hp }) => hp);
    if (runner) runner.x -= 30;
    tick(1);
    expect(heroes.map(({ hp }) => hp)).toEqual(before);
    tick(1);
    expect(viewEvents.find(({ t }) => t === 'wbBlast')).toMatchObject({ n: 2 });
    for (const struck of [first, second]) expect(struck?.stun).toBeGreaterThan(0);
    expect(first?.hp).toBeLessThan(before[0] ?? 0);
    expect(first?.hp).toBeGreaterThan(0);
    expect(runner?.hp).toBe(before[2]);
  });

  it('tries again a second later, with the same cast, when nobody is near', () => {
    const { heroes } = fight(1);
    // Still in the boss's zone but out of its reach, which puts the next try 1 s away and leaves
    // the cast's number ci untouched.
    Object.assign(heroes[0] ?? {}, { x: 0, z: 0 });
    tick(5);
    expect(city.worldBoss).toMatchObject({ cn: 1 });
    expect(city.worldBoss.ci).toBeUndefined();
  });

  it('rages when it is nearly dead, and then everything comes faster', () => {
    const { giant } = fight(1);
    giant.hp = 0.2 * giant.maxHp;
    const { mech } = city.worldBoss;
    // Rage is set before the clocks run, so this very second already counts 1.4 times.
    tick(1);
    expect(city.worldBoss.enraged).toBe(true);
    expect(mech - city.worldBoss.mech).toBeCloseTo(1.4);
  });

  it('throws heroes out of a beam to the side on which they stand', () => {
    const { giant, heroes } = fight(2);
    const [left, right] = heroes;
    const [x, z] = WORLD_BOSS_SPOT;
    const beam = WB_CASTS.wb_frost?.[1];
    if (!left || !right || !beam) throw new Error('no beam');
    Object.assign(left, { x: x + 8, z: z - 1 });
    Object.assign(right, { x: x + 8, z: z + 1 });
    // Aimed along +x. Before scaling, the throw is (0.35, 1) for the right hero and (0.35, -1) for
    // the left one: mostly aside, a little onward.
    castBlast(city, giant, beam, { i: 1, at: 0, ax: x + 1, az: z });
    expect(left.z).toBeLessThan(z - 3);
    expect(right.z).toBeGreaterThan(z + 3);
    expect(left.x).toBeGreaterThan(x + 8);
  });
});

// The last number is the boss's health as a part of what the unchanged city would meet, to within
// 0.05. Half of 24 heroes gone for the whole stay leaves 0.5; gone for 60 s, they miss about a
// tenth of it, and 0.5 + 0.5 × 0.9 gives 0.95.
it.each<[string, (half: Hero[]) => void, number]>([
  ['all of them', () => {}, 1],
  [
    'not those who are in the Cube Realm',
    (half) => half.map((one) => Object.assign(one, { state: 'away', mis: -2 })),
    0.5,
  ],
  ['nobody who is on a long mission', (half) => half.map((one) => send(one, 3600)), 0.5],
  ['whoever has been sent off just before and is soon back', (half) => half.map((one) => send(one, 60)), 0.95],
  [
    'no help that is over before it falls',
    () => Object.assign(city, { buffs: { drum: 300 }, edicts: { war: { until: 180, readyAt: 0 } } }),
    1,
  ],
  ['what its ice shields take of their strikes', () => Object.assign(city.worldBoss, { kind: 1 }), 0.65],
])('is measured by those who can face it: %s', (_, change, share) => {
  city.heroes = [];
  for (let i = 0; i < 24; i++) hero({ weapon: 9 });
  const plain = structuredClone(city);
  change(city.heroes.slice(12));
  const health = [city, plain].map((one) => {
    city = one;
    city.worldBoss.timer = 0;
    tick();
    return boss().maxHp;
  });
  expect((health[0] ?? 0) / (health[1] ?? 0)).toBeCloseTo(share, 1);
});

it('is as strong though the best have just been sent off, if they are soon back', () => {
  for (let i = 0; i < 5; i++) hero({ level: 40 });
  const before = structuredClone(city);
  for (const one of city.heroes.slice(-5)) send(one, 60);
  const levels = [city, before].map((one) => {
    city = one;
    // One kill on record, or the rule for a city's first boss would bring in the level of the hero
    // in the middle.
    Object.assign(city.worldBoss, { timer: 0, kills: 1 });
    tick();
    return boss().level;
  });
  expect(levels[0]).toBe(levels[1]);
});

function send(one: Hero, seconds: number): void {
  // The hero's id serves as the mission's too, and mis points to it: that is how the boss finds
  // out when he returns.
  const mission = { id: one.id, kind: 'scout', ti: 0, level: 1, dur: seconds, pay: 0, prize: 0, expire: 0 };
  city.missions.list.push({ ...mission, heroes: [one.id], out: true, end: city.time + seconds });
  Object.assign(one, { state: 'away', mis: one.id });
}

// The cast goes from (0, 0) toward (5, 0), where the 5 gives just the direction. The first cast
// takes (10, 5), 27° off its axis, but not (10, 8) at 39°; the frost beam takes 1.5 m aside but
// not 1.7, and nobody behind.
it.each([
  ['worldboss', 0, 10, 0, true],
  ['worldboss', 0, 10, 5, true],
  ['worldboss', 0, 10, 8, false],
  ['worldboss', 0, -3, 0, false],
  ['worldboss', 0, 16, 0, false],
  ['wb_frost', 0, -8, 0, true],
  ['wb_frost', 0, 9, 0, false],
  ['wb_frost', 1, 17, 1.5, true],
  ['wb_frost', 1, 17, 1.7, false],
  ['wb_frost', 1, -1, 0, false],
])('%s, cast %i toward +x: a hero at (%d, %d) is struck: %s', (type, i, x, z, struck) => {
  const cast = WB_CASTS[type]?.[i];
  // A cast missing from the table gives undefined and fails either way.
  expect(cast && inCastShape(cast, 0, 0, 5, 0, x, z)).toBe(struck);
});
