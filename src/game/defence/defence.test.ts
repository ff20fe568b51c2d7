/*
 * Runs the defence step of a small realm city against monsters placed by hand, and checks hordes,
 * tower shots and a hero's fight on the road. The city is replaced before every test and the
 * module-wide viewEvents list is emptied, as shots of one test would otherwise count in the next.
 * The tick helper covers the defence step alone, so a test that needs raiders to walk, cooldowns
 * to run down or the dead to be removed does that itself.
 */
import { beforeEach, expect, it } from 'vitest';
import { sectionHp, sectionMaxHp, sectorOpen, wallRecord } from '../../core/formulas/wall';
import { buildingSpot, CITY_RADII, polarPoint, SECTOR_ANGLES } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { frostSlow } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { spawnMonster } from '../hunt/spawn';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { defenceTick, hordeCount } from './defence';
import { heroFend, hordeMonsterStep } from './horde';

const DT = 0.05;
let city: City;

function tick(): void {
  // The clock moves first, so cooldowns, burns and the horde's date are judged at the new time.
  city.time += DT;
  prepareStep(city);
  defenceTick(city, DT);
}

function foe(x: number, z: number, wishes: { boss?: boolean; zone?: number } = {}) {
  return spawnMonster(city, 'voidbrute', 90, wishes.zone ?? -1, x, z, wishes.boss ?? false);
}

/**
 * Rebuilds the same plot each time and gives its place, so that foes can be set at known distances
 * from the weapon.
 */
function tower(type: string, level: number): readonly [number, number] {
  Object.assign(city.plots[38] ?? {}, { type, level });
  return buildingSpot(38);
}

const shots = () => viewEvents.filter((event) => event.t === 'def');

beforeEach(() => {
  city = newCity(8, 1);
  city.time = 100;
  city.treasury = 1e7;
  viewEvents.length = 0;
});

it('sends a pack that breaks its section, robs the treasury and leaves the wall to be mended', () => {
  Object.assign(city.plots[0] ?? {}, { level: 7 });
  // The clock stands at 100, so a horde due at 0 sets out on the first tick.
  city.horde = { next: 0, wave: 6 };
  tick();
  const { on } = city.horde;
  expect(on).toMatchObject({ n: 4, kills: 0, stole: 0 });
  const section = on?.sec ?? -1;
  const full = sectionMaxHp(1);
  let broken = false;
  // At most 8000 steps of 0.05, or 400 seconds. That is less than the 480 after which a horde
  // breaks up, so the raid has to end through the raiders themselves.
  for (let i = 0; i < 400 / DT && city.horde.on; i++) {
    tick();
    for (const monster of city.monsters) {
      if (monster.hp <= 0 || monster.ag !== 2) continue;
      // Raiders only add to their cooldown when they strike; without this line they would hardly
      // hit the wall.
      monster.atkCd -= DT;
      hordeMonsterStep(city, monster, DT, 3);
    }
    city.monsters = city.monsters.filter((monster) => monster.hp > 0);
    // Remembers a gap once seen, since the section is mended again by the end.
    broken ||= sectorOpen(city.wall, section);
  }
  expect(broken).toBe(true);
  expect(city.horde).toMatchObject({ wave: 7 });
  expect(city.horde.on).toBeUndefined();
  expect(city.treasury).toBeLessThan(1e7);
  expect(hordeCount).toBe(0);
  // Eleven repairs of a minute each. The clock stands still meanwhile, so the next horde does not
  // fall due.
  for (let i = 0; i < 11; i++) {
    prepareStep(city);
    defenceTick(city, 60);
  }
  expect(sectionHp(city, section)).toBeGreaterThan(full / 2);
  expect(sectorOpen(city.wall, section)).toBe(false);
});

it('tells of the gold that a pack has taken, though some of it went home', () => {
  city.horde = { next: 0, wave: 6 };
  tick();
  const { on } = city.horde;
  // A start 1000 seconds back is past the limit of 480, so the next tick ends the horde with its
  // raiders alive. The stolen gold must still win over the message about scattering.
  Object.assign(on ?? {}, { stole: 500, t0: city.time - 1000 });
  tick();
  expect(city.horde.on).toBeUndefined();
  expect(city.log.at(-1)).toMatchObject({ k: 'def.log.looted', p: { gold: 500 } });
});

it('spares a poor city: two beasts of the first belt, the nearest and its neighbour', () => {
  city.zones[1] = { ...city.zones[1], unlocked: true } as City['zones'][number];
  Object.assign(city.plots[0] ?? {}, { level: 6 });
  city.treasury = 1000;
  // Distance, zone and ag. The beast at 78 is nearest but has ag 0, and the one at 100 is of
  // another zone. That leaves 80 to lead, with 84 beside it, 4 away against 8 for the one at 88.
  const spots = [
    [100, 1, 1],
    [88, 0, 1],
    [80, 0, 1],
    [78, 0, 0],
    [84, 0, 1],
  ] as const;
  const beasts = spots.map(([x, zone, ag]) => Object.assign(foe(x, 0, { zone }), { ag }));
  city.horde = { next: 0, wave: 30 };
  tick();
  expect(city.horde.on).toMatchObject({ ids: [beasts[2]?.id, beasts[4]?.id], n: 2, sec: 5 });
});

it('sends nobody from a ground whose boss has yet to fall', () => {
  Object.assign(city.zones[1] ?? {}, { unlocked: true });
  const beast = Object.assign(foe(78, 0, { zone: 1 }), { ag: 1 });
  const marches = [0, 1].map((bossKills) => {
    Object.assign(city.zones[1] ?? {}, { bossKills });
    city.horde = { next: 0, wave: 30 };
    tick();
    return city.horde.on?.ids.includes(beast.id);
  });
  // The first value has to be false and not undefined, so a horde must set out in that round too,
  // just without this beast.
  expect(marches).toEqual([false, true]);
});

it('waits a minute when nobody can march', () => {
  city.zones.forEach((zone) => {
    zone.unlocked = false;
  });
  city.horde = { next: 0, wave: 2 };
  tick();
  // The wave stays at 2, because it rises only when a pack marches off.
  expect(city.horde).toEqual({ next: city.time + 60, wave: 2 });
});

it('shoots the attacker who has come nearest to the centre, bosses at half strength', () => {
  const [x, z] = tower('ballista', 1);
  const near = foe(x * 1.05, z * 1.05);
  // The boss is nearer to the centre but farther from the tower, which tells the two ways of
  // choosing apart.
  const boss = foe(x * 0.8, z * 0.8, { boss: true });
  tick();
  expect(near.hp).toBe(near.maxHp);
  expect(boss.hp / boss.maxHp).toBeCloseTo(1 - 0.028);
  tick();
  expect(shots()).toHaveLength(1);
});

it('keeps fire burning, frost jumping and every missile of a volley in the air', () => {
  let [x, z] = tower('flametower', 5);
  const first = foe(x + 5, z);
  tick();
  expect(first.bn).toMatchObject({ d: first.maxHp * 0.065 });
  Object.assign(city.plots[38] ?? {}, { type: null, level: 0 });
  tick();
  // The burn was set after the first tick had dealt with burning, so one step of it has run: 0.065
  // times 0.05 of full health.
  expect(first.hp).toBeCloseTo(first.maxHp * (1 - 0.065 * DT));

  city.monsters = [];
  [x, z] = tower('frosttower', 1);
  const row = [5, 10, 15, 20].map((off) => foe(x + off, z));
  // The wait belongs to the plot and not to the weapon, so the flame tower's would carry over to
  // its successor.
  city.cd = {};
  tick();
  // The beasts stand 5 apart, within a jump of 7, so it is the limit on links that spares the
  // fourth.
  expect(row.map((one) => one.slk)).toEqual([frostSlow(1), frostSlow(1), frostSlow(1), undefined]);

  city.monsters = [];
  [x, z] = tower('missile', 3);
  const lone = foe(x + 5, z);
  city.cd = {};
  tick();
  expect(lone.hp / lone.maxHp).toBeCloseTo(1 - 4 * 0.066);
});

it('never throws a stone at what stands below the catapult', () => {
  const [x, z] = tower('catapult', 1);
  foe(x + 3, z);
  tick();
  // A tower that finds nobody writes no cooldown, so it can fire on the very next tick.
  expect([shots().length, city.cd]).toEqual([0, {}]);
  const crowd = [20, 21, 22].map((off) => foe(x + off, z));
  tick();
  expect(crowd.every((one) => one.hp < one.maxHp)).toBe(true);
});

it('leaves the home city without hordes and towers', () => {
  city = newCity(8);
  tick();
  expect(city.horde).toBeUndefined();
  expect(city.wall).toBeUndefined();
});

it('lets a hero on his way fight what struck him, until it is dead or he is worn out', () => {
  const [x, z] = polarPoint(CITY_RADII.wallR + 30, SECTOR_ANGLES[0]);
  const hero = newHero(city, 100, 'warrior', 'normal');
  city.heroes.push(hero);
  const beast = foe(x + 5, z, { zone: 0 });
  Object.assign(hero, { x, z, hp: 100, state: 'moving', fend: beast.id });
  beast.target = hero.id;
  wallRecord(city);
  prepareStep(city);
  for (let i = 0; i < 60; i++) {
    hero.atkCd -= DT;
    expect(heroFend(city, hero, 100, DT)).toBe(true);
  }
  expect(beast.hp).toBeLessThan(beast.maxHp);
  // Just under the 30 that 0.3 of a full health of 100 demands.
  hero.hp = 29;
  expect(heroFend(city, hero, 100, DT)).toBe(false);
  expect(hero.fend).toBeUndefined();
});
