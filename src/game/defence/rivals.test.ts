import { beforeEach, describe, expect, it } from 'vitest';
import { zoneDist } from '../../core/map/zonegeo';
import { HOUR_S } from '../../core/spans';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import { REALM_ZONES } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { heroBeaten, rivalBeaten } from '../hunt/duelend';
import { spawnMonster } from '../hunt/spawn';
import { viewEvents } from '../step/events';
import { prepareStep } from '../step/step';
import { lordPower } from './lords';
import { rivalSpawnTick, rivalStep, sharedZoneTrip, spawnRival } from './rivals';

const PEACE = 6;
const DUELS = 7;
let city: City;

function hero(wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 110, 'warrior', 'brave');
  Object.assign(one, { weapon: 9, armor: 9, training: 12, rank: 2, state: 'town', goal: { k: 'idle' } }, wishes);
  one.hp = wishes.hp ?? heroMaxHp(city, one);
  city.heroes.push(one);
  return one;
}

function lordsTick(steps = 32): void {
  city.time = (Math.round(city.time / STEP_DT) + steps) * STEP_DT;
  prepareStep(city);
  rivalSpawnTick(city);
}

const rivalsIn = (zone: number): Monster[] => city.monsters.filter((m) => m.type === 'rival' && m.zone === zone);

beforeEach(() => {
  city = newCity(9, 1);
  viewEvents.length = 0;
  prepareStep(city);
});

describe('parties of the neighbour lords', () => {
  it('fill the shared grounds up to their limit, and wait while they are full', () => {
    for (let i = 0; i < 2000; i++) lordsTick();
    expect(rivalsIn(PEACE)).toHaveLength(5);
    expect(rivalsIn(DUELS)).toHaveLength(6);
    expect(city.monsters).toHaveLength(11);
    for (const rival of city.monsters) {
      const zone = REALM_ZONES[rival.zone];
      expect(zone && zoneDist(zone, rival.x, rival.z)).toBeLessThan(1);
      expect(rival.peace).toBe(rival.zone === PEACE);
    }
    expect(city.zones[PEACE]?.rivalT).toBeLessThan(0);
  });

  it('come from weaker lords after a raid on them', () => {
    lordsTick();
    const before = lordPower(city, 0);
    Object.assign(city.lords?.[0] ?? {}, { heal: city.time + HOUR_S });
    lordsTick();
    expect(lordPower(city, 0) / before).toBeCloseTo(0.85, 2);
  });
});

describe('a rival fighter', () => {
  const rivalAt = (x: number, z: number, zone = DUELS) => spawnRival(city, 0, 100, zone, [x, z]);

  it('walks to his prey and fells it, which pays nobody here', () => {
    const rival = rivalAt(-150, -60);
    const prey = spawnMonster(city, 'wyrmling', 100, DUELS, -160, -60, false);
    const { treasury } = city;
    for (let i = 0; i < 400 && prey.hp > 0; i++) {
      city.time += STEP_DT;
      prepareStep(city);
      rival.atkCd -= STEP_DT;
      rivalStep(city, rival, STEP_DT);
    }
    expect(prey.hp).toBe(0);
    expect(rival.prey).toBeUndefined();
    expect(city.treasury).toBe(treasury);
  });

  it('helps a comrade of the same lord against our hero', () => {
    const enemy = hero({ state: 'hunting', zone: DUELS, x: -150, z: -60 });
    rivalAt(-152, -60).target = enemy.id;
    const rival = rivalAt(-155, -60);
    const stranger = spawnRival(city, 1, 100, DUELS, [-155, -62]);
    for (let i = 0; i < 10; i++) {
      city.time += STEP_DT;
      prepareStep(city);
      rivalStep(city, rival, STEP_DT);
      rivalStep(city, stranger, STEP_DT);
    }
    expect(rival.target).toBe(enemy.id);
    expect(stranger.target).toBe(-1);
  });

  it('wins and loses gold in duels, and his lord keeps the score', () => {
    const rival = Object.assign(rivalAt(0, 100), { purse: 500 });
    const ours = hero({ gold: 1000 });
    heroBeaten(city, ours, rival);
    expect(ours.gold).toBe(880);
    expect(rival.purse).toBe(620);
    rivalBeaten(city, rival, ours);
    expect(ours.bag).toBe(620);
    expect(city.lords?.[0]).toMatchObject({ wins: 1, loot: 120, losses: 1, taken: 620 });
  });
});

describe('a trip to a shared ground', () => {
  /** How often he set out in many tries, and the largest group. */
  function tries(leader: Hero, n = 200): { went: number; most: number } {
    let went = 0;
    let most = 0;
    const saved = JSON.stringify(city.heroes);
    for (let i = 0; i < n; i++) {
      city.heroes = JSON.parse(saved);
      prepareStep(city);
      const one = city.heroes.find(({ id }) => id === leader.id);
      if (!one || !sharedZoneTrip(city, one)) continue;
      went++;
      most = Math.max(most, city.heroes.filter(({ goal }) => goal.k === 'zone').length);
    }
    return { went, most };
  }

  it('is nothing for one alone where the lords are stronger', () => {
    const weapons = { training: 8, rank: 1 };
    const leader = hero(weapons);
    expect(tries(leader).went).toBe(0);
  });

  it('is made with friends, but not with those who sell their loot or grieve', () => {
    const leader = hero();
    hero({ goal: { k: 'sell' } });
    hero({ griefTime: 10 });
    const alone = tries(leader);
    for (let i = 0; i < 5; i++) hero();
    const together = tries(leader);
    expect(alone.most).toBeLessThanOrEqual(1);
    expect(together.went).toBeGreaterThan(0);
    expect(together.most).toBeGreaterThan(1);
    expect(together.most).toBeLessThanOrEqual(4);
  });
});
