/*
 * Checks how a city's strength against a ground's boss is measured and what follows from it:
 * whether heroes dare, gather and attack, and when a ground counts as outgrown. Most tests build a
 * band of warriors before the same boss, change one thing about the city, and compare the new dare
 * with the old. A strength of 1 is the point at which the fight begins, so many checks ask on
 * which side of it a band stands.
 */
import { expect, test } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { prepareStep } from '../step/step';
import { bossDare, bossDarePaid, bossDareWith, bossOf, dareGain, gathered } from './bossdare';
import { fieldTick } from './field';
import { isOutgrown } from './outgrown';
import { spawnMonster } from './spawn';

const GROUND = 3;

/** A dozen heroes of rising levels before the Demon Lord, or more of them. */
function band(level: number, dozens = 1): City {
  const city = newCity(5);
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z <= GROUND });
  // Levels repeat every twelve heroes: band(40, 8) has 96 of them, eight at each level from 40 to
  // 51.
  city.heroes = Array.from({ length: 12 * dozens }, (_, i) =>
    Object.assign(newHero(city, level + (i % 12), 'warrior', 'normal'), { weapon: 4, armor: 4 }),
  );
  spawnMonster(city, 'demon', 38, GROUND, 80, 80, true);
  return city;
}

/**
 * Throws when there is no boss, so a failed setup shows at once and callers needn't handle null.
 */
function dareOf(city: City) {
  const boss = bossOf(city, GROUND);
  if (!boss) throw new Error('no boss');
  return { boss, dare: bossDare(city, boss) };
}

test('the way to a boss is walked in steps, not in leaps, and never ends before somebody would fight', () => {
  // The weakest hero's level runs from 8 to 43, one more for each band.
  const way = Array.from({ length: 36 }, (_, i) => dareOf(band(8 + i)).dare);
  const before = way.filter(({ strength }) => strength < 1);
  expect(before.length).toBeGreaterThan(5);
  // Some bands must reach 1, or the way to the fight would not be covered to its end.
  expect(way.length).toBeGreaterThan(before.length);
  // After slice(1), index i in before is the band one level lower, so each difference is what one
  // level brings.
  const steps = before.slice(1).map(({ strength }, i) => strength - (before[i]?.strength ?? 0));
  expect(Math.min(...steps)).toBeGreaterThanOrEqual(0);
  expect(Math.max(...steps)).toBeLessThan(0.2);
});

test('a crowd of whom each is too weak alone doesn’t seem to stand just before the fight', () => {
  const way = [40, 45, 50, 55, 60].map((level) => {
    const city = band(level, 8);
    const { boss } = dareOf(city);
    // The first dare was measured at the old health; only the one taken after this line counts.
    boss.hp *= 20;
    return bossDare(city, boss).strength;
  });
  // Each level that they gain is seen.
  const steps = way.slice(1).map((strength, i) => strength - (way[i] ?? 0));
  expect([Math.min(...steps) > 0, Math.max(...way) < 0.95]).toEqual([true, true]);
});

test('what makes all of them stronger brings the fight nearer by about as much, whatever else was had before', () => {
  const gains = Array.from({ length: 8 }, (_, i) => {
    const city = band(26 + i);
    const { boss } = dareOf(city);
    // The same drill stage goes in under both keys, and the city itself keeps its own projects.
    const share = (drill: number): number =>
      bossDareWith(city, boss, { projects: { drill }, projB: { drill } }).strength;
    // Relative gain of each stage over the one before: a share that goes from 0.5 to 0.55 gives
    // 0.1.
    return [0, 1, 2, 3].map((stage) => share(stage + 1) / share(stage) - 1);
  }).flat();
  // This also demands that every stage helps: with a smallest gain of 0 or less, the largest could
  // not be below three times it.
  expect(Math.max(...gains)).toBeLessThan(3 * Math.min(...gains));
});

test('what brings heroes nearer to his ground counts before any of them hunts there', () => {
  const [weak, better] = [dareOf(band(5)).dare, dareOf(band(7)).dare];
  expect([weak.hunters, dareGain(weak, better) > 0]).toEqual([0, true]);
});

test('who lies dead for a moment takes nothing from a city’s strength, but who can’t be raised for hours does', () => {
  const city = band(26);
  const { strength } = dareOf(city).dare;
  // Levels rise with the index, so these are the six strongest, 32 to 37.
  const best = city.heroes.slice(6);
  for (const hero of best) hero.state = 'dead';
  expect(dareOf(city).dare.strength).toBe(strength);
  // A dead hero with a lock counts as lost, while one without it is soon up again.
  for (const hero of best) hero.lock = 9e12;
  expect(dareOf(city).dare.strength).toBeLessThan(strength);
});

test('gear that is paid for counts at once, but nobody begins before it is fetched', () => {
  const city = band(39);
  for (const [i, type] of (['blacksmith', 'armorer'] as const).entries()) {
    // Plots 1 and 2 are used, which leaves plot 0 to the castle.
    city.plots[i + 1] = { type, level: 5, revenue: 0, builtAt: 0 };
  }
  const { boss, dare } = dareOf(city);
  // Before anyone has ordered gear, the paid dare must equal the plain one.
  expect(bossDarePaid(city, boss, undefined).dare).toEqual(dare);
  for (const hero of city.heroes) Object.assign(hero, { outfit: 1, gold: 1e5 });
  const paid = bossDarePaid(city, boss, undefined);
  // The ordered gear raises the strength but leaves it below 1 while it is still to be fetched;
  // dared and shopping are already true.
  expect([paid.dare.strength > dare.strength, paid.dare.strength < 1]).toEqual([true, true]);
  // Nothing else that he could buy is needed for it.
  expect(paid).toMatchObject({ dared: true, shopping: true });
});

test('whatever is tried on a New Realm leaves it all that its home city hands down', () => {
  const [home, realm] = [newCity(5), band(30)];
  Object.assign(home, { realm: Object.assign(realm, { world: 1 }) });
  for (const [city, level] of [[home, 9] as const, [realm, 1] as const]) {
    city.plots[1] = { type: 'temple', level, revenue: 0, builtAt: 0 };
  }
  // The clone is measured before linkRealm, so it shows the realm without its home city's help,
  // and later changes to the realm don't reach it.
  const { boss, dare: alone } = dareOf(structuredClone(realm));
  linkRealm(home);
  const { dare } = dareOf(realm);
  expect(dare.strength).toBeGreaterThan(alone.strength);
  // Trying out nothing must give the linked dare again, not the lower one from before.
  expect(bossDareWith(realm, boss, {})).toEqual(dare);
});

test('a call that lasts for minutes waits until enough are on his ground', () => {
  const city = band(30);
  const { boss } = dareOf(city);
  expect(gathered(city, boss)).toBe(false);
  // Heroes on their way have the right goal but aren't there yet, so they don't count as gathered.
  for (const hero of city.heroes) Object.assign(hero, { state: 'moving', goal: { k: 'zone', zone: GROUND } });
  expect(gathered(city, boss)).toBe(false);
  for (const hero of city.heroes) Object.assign(hero, { state: 'hunting', zone: GROUND });
  expect(gathered(city, boss)).toBe(true);
});

test.each([
  ['once all dare and are there', 45, 12, 12],
  ['not before they dare, even if all are there', 39, 12, 0],
  ['not while most are elsewhere', 45, 2, 0],
])('heroes cross the whole ground for its boss, %s', (_, level, there, going) => {
  const city = band(level);
  const { boss } = dareOf(city);
  // The first in the list are also the weakest of the band.
  const out = city.heroes.slice(0, there);
  // Farther than those who happen to hunt near him.
  for (const hero of out) Object.assign(hero, { state: 'hunting', zone: GROUND, x: boss.x + 70, z: boss.z + 70 });
  prepareStep(city);
  for (const hero of out) fieldTick(city, hero, heroMaxHp(city, hero), 0.05);
  expect(city.heroes.filter(({ target }) => target === boss.id)).toHaveLength(going);
});

test('a ground is outgrown where its hunters go farther, not where they aren’t let in', () => {
  const city = band(90);
  for (const hero of city.heroes) Object.assign(hero, { weapon: 8, armor: 8 });
  // Closed to all, but the grounds beyond 3 are still locked, so nobody has gone farther.
  city.zr = { [GROUND]: { m: 2 } };
  expect(isOutgrown(city, GROUND)).toBe(false);
  for (const zone of city.zones) zone.unlocked = true;
  expect(isOutgrown(city, GROUND)).toBe(true);
  // Whom his lord picks for it goes back.
  city.zr = { [GROUND]: { m: 1, ids: city.heroes.slice(0, 3).map(({ id }) => id) } };
  // A picked ground comes before a farther one in usualGround, so exactly these three hunt here
  // again.
  expect([isOutgrown(city, GROUND), dareOf(city).dare.hunters]).toEqual([false, 3]);
  // Whoever still hunts there is up again in a minute.
  city.zr = {};
  // Dead without a lock, these weaker heroes still count as hunters of the ground.
  for (const hero of band(42).heroes) city.heroes.push(Object.assign(hero, { state: 'dead' as const }));
  expect(isOutgrown(city, GROUND)).toBe(false);
});
