/*
 * Checks how heroes are made and what their numbers in a fight come to. Each test makes a city
 * from a fixed seed, so its draws repeat from run to run, then writes buildings, edicts or gear
 * straight into the state and calls the formulas. `newCity` without a world already holds three
 * founders, which is why some tests clear the list and others count on them. Expected values are
 * written as products, one factor for each source of strength.
 */
import { describe, expect, it } from 'vitest';
import { heroHitTakenMul, holdCityFactors, linkRealm, releaseCityFactors } from '../formulas/formulas';
import { heroPower } from '../formulas/heropower';
import { rand } from '../rand';
import type { BuildingId } from '../tables/buildings';
import { BASE_CLASSES, classSchool } from '../tables/classes';
import { firstName } from '../tables/names';
import type { City } from '../types/city';
import type { Hero } from '../types/hero';
import { heroAtk, heroMaxHp, heroSpeed, newHero } from './hero';
import { newCity } from './newcity';

/**
 * Puts a finished building on the plot with no gold spent or time passed. `focus` becomes a key
 * only when given, so other plots carry no undefined field.
 */
function build(city: City, plot: number, type: BuildingId, level: number, focus?: string): void {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0, ...(focus ? { focus } : {}) };
}

/** How many numbers a call drew from the city's generator. */
function drawsOf(city: City, call: () => void): number {
  // The copy starts at the same generator state and is stepped until it meets the city's, so the
  // number of steps is the number of draws. Zero draws match at once.
  const probe = { rng: city.rng };
  call();
  for (let n = 0; n < 60; n++) {
    if (probe.rng === city.rng) return n;
    rand(probe);
  }
  // The states did not meet within 59 draws; -1 makes the expectation fail rather than loop on.
  return -1;
}

describe('a new hero', () => {
  it('draws class, trait and name, and nothing that is given or that the city lacks', () => {
    // Without founders no name is taken, so a clash can't add draws to the name.
    const fresh = () => {
      const city = newCity(77);
      city.heroes = [];
      return city;
    };
    // Class and trait are given, so their defaults don't run and the two draws belong to the name
    // alone.
    const named = fresh();
    expect(drawsOf(named, () => newHero(named, 1, 'tank', 'brave'))).toBe(2);

    // No guild and no lodge means no roll for either: one draw for the class and two for the name
    // make 3. The rocket adds its own roll whether it hits or not, hence 4.
    const plain = fresh();
    const extra = drawsOf(plain, () => newHero(plain, 1, undefined, 'brave'));
    const withRocket = fresh();
    withRocket.col.rocket = true;
    const rocketDraws = drawsOf(withRocket, () => newHero(withRocket, 1, undefined, 'brave'));
    expect([extra, rocketDraws]).toEqual([3, 4]);
  });

  // Weapons start at level 5 and armour at 6; from 14 on both share their thresholds. Level 4
  // brings no tier and 25 + 15 * 4 = 85 gold.
  it.each([
    [4, 0, 0],
    [5, 1, 0],
    [6, 1, 1],
    [14, 2, 2],
    [30, 3, 3],
  ])('of level %i brings a weapon of tier %i and armour of tier %i', (level, weapon, armor) => {
    const city = newCity(1);
    expect(newHero(city, level, 'mage', 'normal')).toMatchObject({ weapon, armor, gold: 25 + 15 * level });
  });

  // The newcomers are not added to the city. With 400 of them and a lodge chance of 0.15, about 60
  // lodge classes are expected, so the bound of 30 leaves room for luck.
  it('comes mostly from the discipline that the guild favours, and from the lodge when there is one', () => {
    const city = newCity(5);
    build(city, 1, 'guild', 6, 'magic');
    build(city, 2, 'lodge', 1);
    const classes = Array.from({ length: 400 }, () => newHero(city, 1).cls);
    const base = classes.filter((cls) => BASE_CLASSES.some(({ id }) => id === cls));
    expect(base.filter((cls) => classSchool(cls) === 'magic').length / base.length).toBeGreaterThan(0.65);
    expect(classes.length - base.length).toBeGreaterThan(30);
  });

  // Each hero is pushed before the next is made, because `newHero` avoids only names it finds in
  // the city. The three founders are compared too, 28 heroes in all.
  it('has a first name of his own', () => {
    const city = newCity(9);
    for (let i = 0; i < 25; i++) city.heroes.push(newHero(city, 1));
    const names = city.heroes.map((hero) => firstName(hero.name));
    expect(new Set(names).size).toBe(names.length);
    expect(new Set(city.heroes.map((hero) => hero.id)).size).toBe(names.length);
  });
});

// The factors are measured against a plain warrior of level 1, so class and level cancel out.
describe('health and attack', () => {
  // Each row holds a label, the change, then the expected factor of health and that of attack. A 1
  // says that the change must leave that number alone.
  const gear: [string, Partial<Hero>, number, number][] = [
    ['rank', { rank: 2 }, 1.35, 1.35],
    ['runes', { rune: 10 }, 1.6, 1.6],
    ['drills past the hundredth', { drill: 120 }, 2.05, 2.05],
    ['an enhanced paragon weapon', { weapon: 9, plus: 4 }, 1, 34 * 1.4],
    ['strength and endurance', { fs: 5, fe: 10 }, 1.4, 1.2],
    ['ancient and legendary items', { art: 'crown', leg: 'yakhide' }, 1.22 * 1.12, 1.12],
    ['the skin of his class', { skin: 'warrior.dragon' }, 1.08, 1.08],
    ['the skin of another class', { skin: 'mage.cosmos' }, 1, 1],
    ['a working mech', { mech: { k: 'brawler', mk: 3, f: 1 } }, 1, 3.5],
    ['a wrecked mech', { mech: { k: 'brawler', mk: 3, f: 0, w: 1 } }, 1, 1],
  ];
  // `before` is taken first because `Object.assign` changes the same hero. The ratios are compared
  // to nine decimals, as long products of fractions aren't exact.
  it.each(gear)('grow by %s', (_, change, hp, atk) => {
    const city = newCity(3);
    const hero = newHero(city, 1, 'warrior', 'normal');
    const before = [heroMaxHp(city, hero), heroAtk(city, hero)] as const;
    expect(before).toEqual([125, 11]);
    Object.assign(hero, change);
    expect(heroMaxHp(city, hero) / before[0]).toBeCloseTo(hp, 9);
    expect(heroAtk(city, hero) / before[1]).toBeCloseTo(atk, 9);
  });

  // The temple gives 1.2 to health, the edict 1.25 to attack and the melee guild 1.08 to both. The
  // ranger gets the edict but not the guild's share.
  it('grow by what the city has, and the New Realm inherits levels from home', () => {
    const home = newCity(3);
    build(home, 1, 'temple', 5);
    build(home, 2, 'guild', 2, 'melee');
    home.edicts.war = { until: 100, readyAt: 0 };
    const hero = newHero(home, 1, 'warrior', 'normal');
    const archer = newHero(home, 1, 'ranger', 'normal');
    expect(heroMaxHp(home, hero)).toBeCloseTo(125 * 1.2 * 1.08, 9);
    expect(heroAtk(home, hero)).toBeCloseTo(11 * 1.25 * 1.08, 9);
    expect(heroAtk(home, archer)).toBeCloseTo(10 * 1.25, 9);

    // The same hero is measured against the other city. The home temple counts only once the realm
    // has one of its own: 125 without it, then 125 * 1.2 * 1.02.
    const realm = newCity(4, 1);
    home.realm = realm;
    linkRealm(home);
    expect(heroMaxHp(realm, hero)).toBeCloseTo(125, 9);
    build(realm, 1, 'temple', 1);
    expect(heroMaxHp(realm, hero)).toBeCloseTo(125 * 1.2 * 1.02, 9);
  });

  // The release comes before the comparisons, so a failed one leaves nothing held for later tests.
  // The bastion is raised last, to show that after the release a new level counts again.
  it('are the same whether the city holds its factors or not', () => {
    const city = newCity(3);
    build(city, 1, 'bastion', 3);
    const all = () => city.heroes.flatMap((h) => [heroMaxHp(city, h), heroPower(city, h), heroHitTakenMul(city, h)]);
    const loose = all();
    holdCityFactors(city);
    const held = all();
    releaseCityFactors();
    expect(held).toEqual(loose);
    build(city, 1, 'bastion', 4);
    expect(all()).not.toEqual(loose);
  });

  // Stamina 20 is below 30 and gives 0.9, so 5 becomes 4.5. A third argument replaces tiredness,
  // and 1 gives the rested speed.
  it('leave a tired hero slower', () => {
    const city = newCity(3);
    const hero = newHero(city, 1, 'rogue', 'normal');
    expect(heroSpeed(city, hero)).toBe(5);
    hero.st = 20;
    expect(heroSpeed(city, hero)).toBe(4.5);
    expect(heroSpeed(city, hero, 1)).toBe(5);
  });
});

// Here full names must differ, not first names, among 153 heroes. The filter keeps repeats only,
// so a failure prints the names that clash.
it('has a name that nobody else has, in a full city, too', () => {
  const city = newCity(7);
  for (let n = 0; n < 150; n++) city.heroes.push(newHero(city, 5));
  const names = city.heroes.map(({ name }) => name);
  expect(names.filter((name, i) => names.indexOf(name) < i)).toEqual([]);
});
