/*
 * Follows heroes from a home city through the warp machine into its realm. Some tests ask for the
 * next settler or send one across directly; others let the world run, in small steps or in one
 * long absence, and then look at which heroes stand in which city. Each needs a realm, a machine
 * on a plot, gold and `ley` in place before anybody can cross. Heroes whom their lord has sent are
 * set against those who would go by themselves.
 */
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import { normalizeRoot } from '../saves/migrate';
import { catchUp } from '../step/away';
import { stepWorld } from '../step/step';
import { holdWarp, nextSettler, sendWarp, warpOut } from './warp';

/**
 * Home and realm with a working machine and ample means, so that neither gold nor `ley` decides
 * who crosses. The realm starts without heroes, so whoever is found there has crossed.
 */
function pair(levels: readonly number[]): City {
  const home = newCity(1);
  home.realm = newCity(2, 1);
  normalizeRoot(home);
  Object.assign(home, { treasury: 1e9, goods: { ley: 9 } });
  home.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  home.heroes = levels.map((level) => newHero(home, level, 'warrior'));
  return home;
}

it('a veteran crosses before a newcomer of his level who has no weapons to speak of', () => {
  const home = newCity(1);
  home.realm = newCity(2, 1);
  normalizeRoot(home);
  Object.assign(home, { treasury: 1e9, goods: { ley: 1 } });
  home.plots[18] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const [newcomer, veteran] = [newHero(home, 87, 'warrior'), newHero(home, 85, 'warrior')];
  // Gear and training have to outweigh the two levels that he lacks, 85 against 87.
  Object.assign(veteran, { weapon: 5, armor: 5, training: 27, rune: 5 });
  home.heroes = [newcomer, veteran];
  expect(nextSettler(home)).toBe(veteran);
  // He has just set out on a raid.
  veteran.raid = 4;
  // The same question gets another answer as soon as he is bound elsewhere, so the choice follows
  // the heroes' present state.
  expect(nextSettler(home)).toBe(newcomer);
});

it('a hero who crosses takes his moments along by the other city’s clock', () => {
  const home = newCity(1);
  const realm = newCity(2, 1);
  home.realm = realm;
  normalizeRoot(home);
  Object.assign(home, { time: 90_000, treasury: 1e9, goods: { ley: 1 } });
  home.plots[18] = { type: 'warp', level: 5, revenue: 0, builtAt: 0 };
  const hero = newHero(home, 90, 'warrior', 'normal');
  home.heroes = [hero];
  // Moments before and after the present 90,000 are mixed, with an unset 0 among them.
  Object.assign(hero, { gU: 90_005, rU: 89_000, cbT: 90_030, skT: [90_010, 0], goal: { k: 'warp' } });
  warpOut(home, hero);
  const [arrival] = realm.inbox ?? [];
  // The clocks differ by 90,000, which is taken off every moment: 90,005 becomes 5, and 89,000
  // becomes -1000. What was five seconds ahead stays five seconds ahead, and the 0 is shifted like
  // the rest.
  expect(arrival).toMatchObject({ gU: 5, rU: -1000, cbT: 30, skT: [10, -90_000] });
});

it('whoever was sent doesn’t stand behind those who go by themselves', () => {
  const home = pair(Array.from({ length: 40 }, () => 90));
  // The last of 40 equals, so his place in the list can't be what brings him over first.
  const sent = home.heroes.at(-1);
  sendWarp(home, sent?.id ?? -1);
  // He is busy for a while, and the others are idle.
  Object.assign(sent ?? {}, { state: 'busy', timer: 40 });
  // Stops at the first arrival, or after 6000 steps of 0.05, which is 300 seconds; that leaves
  // room for the 40 he is busy.
  for (let i = 0; i < 6000 && home.realm?.heroes.length === 0; i++) stepWorld(home, 0.05);
  expect(home.realm?.heroes.map(({ name }) => name)).toEqual([sent?.name]);
});

it('heroes who were sent cross while their lord is away, one each time that the machine is ready', () => {
  const home = pair([90, 90, 90, 90]);
  const names = home.heroes.map(({ name }) => name);
  for (const { id } of home.heroes.slice(0, 3)) sendWarp(home, id);
  // Taken before the absence, so the difference below covers just what happened in it.
  const had = home.treasury;
  // The machine needs ten minutes each time.
  const [report] = catchUp(home, 900, 900, false).cities;
  // In 900 seconds the machine serves two, 600 seconds apart; a third would have to wait until
  // 1200. He stays at home with the one who wasn't sent.
  expect(home.realm?.heroes.map(({ name }) => name)).toEqual(names.slice(0, 2));
  expect(home.heroes.map(({ name }) => name)).toEqual(names.slice(2));
  expect(report?.fares).toBeGreaterThan(0);
  // It is no upkeep of the city's.
  expect(Math.round(home.treasury - had)).toBe(Math.round((report?.earned ?? 0) - (report?.fares ?? 0)));
  // The report's treasury is the net change, with the fares already taken off.
  expect(report?.treasury).toBeCloseTo(home.treasury - had);
  expect(home.warpReady).toBeGreaterThan(home.time);
});

it('whoever was sent, and has just fallen, crosses in the same night', () => {
  const home = pair([90]);
  const [hero] = home.heroes;
  sendWarp(home, hero?.id ?? -1);
  // He is down for 60 seconds of the 900, which leaves plenty of time to cross afterwards.
  Object.assign(hero ?? {}, { state: 'dead', timer: 60 });
  catchUp(home, 900, 900, false);
  stepWorld(home, 0.05);
  expect([home.heroes, home.realm?.heroes.map(({ name }) => name)]).toEqual([[], [hero?.name]]);
});

it('whoever was sent doesn’t retire meanwhile, and gets well first; those who are well don’t wait for him', () => {
  const home = pair(Array.from({ length: 30 }, () => 90));
  const [wounded, longest, next] = home.heroes;
  for (const hero of [wounded, longest, next]) {
    // All three have been here far longer than the others, which makes them the likeliest to
    // retire if being sent didn't hold them.
    if (hero) Object.assign(hero, { joined: -1e6, level: 86 });
    sendWarp(home, hero?.id ?? -1);
  }
  Object.assign(wounded ?? {}, { hurt: -1 });
  const [report] = catchUp(home, 900, 900, false).cities;
  // Somebody does become a legend meanwhile, but none of these three: two are found in the realm
  // and one at home.
  expect(report?.legendN).toBe(1);
  expect(home.realm?.heroes.map(({ name }) => name)).toEqual([longest?.name, next?.name]);
  expect(home.heroes).toContain(wounded);
});

it('whom his lord holds back on the way to the machine stays', () => {
  const home = pair([90]);
  const [hero] = home.heroes;
  sendWarp(home, hero?.id ?? -1);
  // Runs until he is on his way, for 300 seconds at most. The check after the loop tells that
  // apart from simply running out of steps.
  for (let i = 0; i < 6000 && hero?.goal.k !== 'warp'; i++) stepWorld(home, 0.05);
  expect(hero?.goal.k).toBe('warp');
  holdWarp(home, hero?.id ?? -1);
  // Another 120 seconds, in which he would have had time to go on to the machine.
  for (let i = 0; i < 2400; i++) stepWorld(home, 0.05);
  expect(home.heroes).toContain(hero);
});
