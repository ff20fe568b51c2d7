/*
 * Moves a city's siege clock by hand and checks when a siege starts, how strong it is, whom it
 * calls home and how it ends, then what assaults do to a lord's power and grudge. The tests share
 * one `city`, rebuilt with six heroes before each of them. `tick` runs the siege logic alone after
 * `prepareStep`, while the robbery test needs the full `step` so that the besiegers act.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { killMonster } from '../hunt/loot';
import { prepareStep, step } from '../step/step';
import { lordPower, lordRecords } from './lords';
import { musterOn } from './muster';
import { drawLord } from './rivals';
import { lordGrudge, siegeRecord, siegeTick } from './sieges';

let city: City;

function hero(wishes: Partial<Hero> = {}): Hero {
  const one = newHero(city, 90, 'warrior', 'normal');
  one.hp = heroMaxHp(city, one);
  // Wishes go on after the full hp, so a test can override it. `Object.assign` changes `one`
  // itself, so the hero returned is the one in the city.
  city.heroes.push(Object.assign(one, wishes));
  return one;
}

function tick(seconds = 0.05): void {
  city.time += seconds;
  prepareStep(city);
  siegeTick(city, seconds);
}

beforeEach(() => {
  city = newCity(6, 1);
  for (let i = 0; i < 6; i++) hero();
});

describe('a siege', () => {
  it('needs six heroes and no other alarm', () => {
    const sixth = city.heroes.pop();
    // With five heroes `siegeTick` returns before it lowers the timer, so these 5000 seconds don't
    // count.
    tick(5000);
    if (sixth) city.heroes.push(sixth);
    city.raid.active = true;
    // Now the timer runs from 2400 to -2600, but the raid holds the siege back; once it is over,
    // the next short tick starts it.
    tick(5000);
    expect(siegeRecord(city).active).toBe(false);
    city.raid.active = false;
    tick();
    expect(siegeRecord(city)).toMatchObject({ active: true, count: city.monsters.length });
    expect(city.monsters.every(({ type, zone }) => type === 'rival' && zone === -1)).toBe(true);
  });

  it('is as strong as the farthest ground whose boss has fallen', () => {
    const levels = [0, 1].map((bossKills) => {
      city = newCity(6, 1);
      for (let i = 0; i < 6; i++) hero();
      // Unlocking the second ground isn't enough: the frontier moves only with a boss kill, which
      // is the one difference between the two runs.
      Object.assign(city.zones[1] ?? {}, { unlocked: true, bossKills });
      tick(5000);
      return Math.max(...city.monsters.map(({ level }) => level));
    });
    const [shore, caverns] = cityZones(city);
    expect((levels[1] ?? 0) - (levels[0] ?? 0)).toBe((caverns?.maxL ?? 0) - (shore?.maxL ?? 0));
  });

  it('calls all to the wall a minute before it begins', () => {
    // The first tick leaves 70 seconds on the timer, still above the call at 60; the second leaves
    // 50.
    const called = [siegeRecord(city).timer - 70, 20].map((seconds) => {
      tick(seconds);
      return musterOn(city);
    });
    expect(called).toEqual([false, true]);
  });

  it('calls back those who hunt close by and are fit', () => {
    const near = hero({ state: 'hunting', zone: 0, goal: { k: 'zone', zone: 0 }, x: 60, z: 20 });
    // Without a beacon the reach is 70: `near` stands about 63 away, `far` 85. One beacon level
    // would reach exactly 85 and bring `far` back too.
    const far = hero({ state: 'hunting', zone: 0, goal: { k: 'zone', zone: 0 }, x: 85, z: 0 });
    const weak = hero({ state: 'hunting', zone: 0, goal: { k: 'zone', zone: 0 }, x: 60, z: 0, hp: 1 });
    tick(5000);
    expect(near.goal.k).toBe('defend');
    expect(near.path.length).toBeGreaterThan(0);
    for (const other of [far, weak]) expect(other.state).toBe('hunting');
  });

  it('is repelled when nobody got to the treasury', () => {
    tick(5000);
    const { count } = siegeRecord(city);
    const { fameBonus } = city;
    for (const rival of city.monsters) killMonster(city, rival, city.heroes[0]);
    // Deaths alone don't end a siege; the next tick does, on finding no living rival at the walls.
    tick();
    expect(siegeRecord(city)).toMatchObject({ active: false, won: 1, lost: 0, wave: 1, kills: count });
    expect(city.fameBonus).toBe(fameBonus + 8);
    expect(siegeRecord(city).timer).toBeGreaterThanOrEqual(1800);
  });

  it('robs a city that nobody defends', () => {
    city.treasury = 1e6;
    siegeRecord(city).timer = 0;
    // Absent heroes still count towards the six a siege needs, but don't fight.
    for (const one of city.heroes) Object.assign(one, { state: 'away' });
    // At most 300 seconds pass, less than the 900 a besieger is given, so the siege can't end by
    // their time running out.
    for (let i = 0; i < 6000 && siegeRecord(city).lost === 0; i++) step(city, 0.05, true);
    const siege = siegeRecord(city);
    expect(siege).toMatchObject({ active: false, lost: 1, won: 0 });
    expect(siege.stolen).toBeGreaterThan(0);
    expect(lordRecords(city)[siege.lord]?.loot).toBeGreaterThanOrEqual(siege.stolen);
  });
});

describe('a lord whom our heroes raid', () => {
  it('is weaker for a while and comes more often', () => {
    const before = lordPower(city, 3);
    // A failed assault still adds one grudge, but leaves the power alone.
    expect(lordGrudge(city, 3, false)).toBe('');
    expect(lordPower(city, 3)).toBe(before);
    expect(lordGrudge(city, 3, true)).not.toBe('');
    expect(lordPower(city, 3)).toBeCloseTo(0.85 * before);
    lordGrudge(city, 3, true);
    lordGrudge(city, 3, true);
    expect(lordPower(city, 3)).toBeCloseTo(0.7 * before);
    // Four assaults stop at the cap of 3 grudges, while only the three successes count as raids.
    // Healing is capped at two spans from now, however many raids follow.
    expect(lordRecords(city)[3]).toMatchObject({ grudge: 3, raided: 3, heal: city.time + 7200 });

    const drawn = (grudge: boolean) =>
      Array.from({ length: 2000 }, () => drawLord(city, grudge)).filter((i) => i === 3);
    expect(drawn(true).length / drawn(false).length).toBeGreaterThan(2);
  });
});
