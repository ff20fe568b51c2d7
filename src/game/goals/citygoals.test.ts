import { describe, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import {
  endlessGoalCheck,
  REALM_GOALS,
  realmGoalCheck,
  rewardAhead,
  seeksParagon,
  skyGoalStep,
  skyGoals,
  tutorialGoal,
} from './citygoals';

describe('goals without end', () => {
  it('follow the tutorial, and pass over what the city cannot do', () => {
    const city = newCity(1);
    city.tutorial = 29;
    expect(endlessGoalCheck(city)).toBeNull();
    const kinds: string[] = [];
    let last = 0;
    for (let n = 0; n < 8; n++) {
      const shown = tutorialGoal(city, []);
      expect(shown?.prog?.[0]).toBe(0);
      kinds.push(shown?.id ?? '');
      for (const hero of city.heroes) hero.rune = (hero.rune ?? 0) + 5;
      city.totals.bosses += 50;
      city.totals.kills += 5000;
      city.projects['roads'] = (city.projects['roads'] ?? 0) + 5;
      const legend = {
        name: '',
        cls: '',
        level: 1,
        rank: 0,
        kills: 0,
        bossKills: 0,
        arenaWins: 0,
        joined: 0,
        retired: 0,
      };
      city.legends.push(legend, legend, legend);
      city.arena.wins += 5;
      city.missions.done += 50;
      const reached = endlessGoalCheck(city);
      expect(reached).toMatchObject({ text: shown?.text, reward: shown?.reward });
      expect(reached?.reward).toBeGreaterThan(last);
      last = reached?.reward ?? 0;
    }
    expect(kinds).toEqual(['runes', 'bosses', 'project', 'legends', 'kills', 'arena', 'missions', 'runes']);
    city.tutorial = 999;
    expect(tutorialGoal(city, [])).toBeNull();
  });

  it('ask nobody to send his best away who could go to the New Realm', () => {
    const city = newCity(1);
    city.tutorial = 29;
    const next = (): string | undefined => {
      city.goals = { n: 3 };
      endlessGoalCheck(city);
      return tutorialGoal(city, [])?.id;
    };
    const alone = next();
    city.realm = newCity(2, 1);
    expect([alone, next()]).toEqual(['legends', 'kills']);
  });

  it('do not ask again for what left with a hero', () => {
    const city = newCity(1);
    const [first, second] = city.heroes;
    if (!first || !second) return;
    first.rune = 10;
    endlessGoalCheck(city);
    city.heroes = [second];
    endlessGoalCheck(city);
    second.rune = 4;
    expect(endlessGoalCheck(city)).not.toBeNull();
  });
});

it.each([
  [0, 'runes', { rune: 10 }, 'bosses'],
  [0, 'runes', { rune: 9 }, 'runes'],
  [6, 'forged', { weapon: 9, armor: 8 }, 'guests'],
  [6, 'forged', { weapon: 7, armor: 5 }, 'forged'],
])('a goal that nobody can reach any more is passed over without a reward (%i %s %o)', (n, kind, hero, next) => {
  const realm = newCity(1, 1);
  Object.assign(realm, { rq: REALM_GOALS.length, goals: { n } });
  realm.heroes = Array.from({ length: 5 }, () => Object.assign(newHero(realm, 90), hero));
  const { treasury } = realm;
  expect(tutorialGoal(realm, [])?.id).toBe(kind);
  expect(realmGoalCheck(realm)).toBeNull();
  expect(tutorialGoal(realm, [])).toMatchObject({ id: next, prog: [0, expect.any(Number)] });
  expect([realmGoalCheck(realm), realm.treasury, realm.goals?.d]).toEqual([null, treasury, undefined]);
});

it.each([
  ['lies in store', { scale: 9, frost: 9 }, 9, 3, 'forged', 0],
  ['can still be had from a boss', {}, 4, 0, 'forged', 0],
  ['has something that can stand in for it', {}, 9, 0, 'forged', 0],
  // Half of it is done, and paid.
  ['is left only where nobody hunts any more', {}, 9, 3, 'guests', 250_000],
])('a lord is asked for forgings as long as what they take %s', (_, mats, lands, done, next, paid) => {
  const realm = newCity(1, 1);
  const forged = { weapon6: done, armor6: done };
  Object.assign(realm, { rq: REALM_GOALS.length, goals: { n: 6, b: Math.max(0, 2 * done - 1) }, mats, forged });
  const { treasury } = realm;
  for (const [z, zone] of realm.zones.entries()) zone.unlocked = z < lands;
  realm.heroes = Array.from({ length: 20 }, () => Object.assign(newHero(realm, 1500), { weapon: 7, armor: 7 }));
  endlessGoalCheck(realm);
  expect([tutorialGoal(realm, [])?.id, realm.treasury - treasury]).toEqual([next, paid]);
});

it('the Paragon weapon holds up no other goal while nobody hunts where its materials lie, and is paid when it comes', () => {
  const realm = newCity(1, 1);
  Object.assign(realm, { rq: REALM_GOALS.length - 1, mats: { scale: 6, frost: 4 } });
  for (const zone of realm.zones) zone.unlocked = true;
  realm.heroes = Array.from({ length: 20 }, () => Object.assign(newHero(realm, 1500), { weapon: 7, armor: 7 }));
  const shown = (): string | undefined => {
    realmGoalCheck(realm);
    return tutorialGoal(realm, [])?.id;
  };
  expect(shown()).toBe('epic');
  realm.mats = {};
  expect([shown(), seeksParagon(realm)]).toEqual(['runes', true]);
  // What has begun goes on, and no other forging takes what it is made of.
  realm.mats = { scale: 6, frost: 4 };
  expect(shown()).toBe('runes');
  realm.goals = { n: 6, b: 0 };
  expect(shown()).toBe('guests');
  const { treasury } = realm;
  Object.assign(realm.heroes[0] ?? {}, { weapon: 9 });
  expect(realmGoalCheck(realm)).toMatchObject({ id: 'epic' });
  expect([shown(), seeksParagon(realm), realm.treasury - treasury]).toEqual(['guests', false, 2_500_000]);
});

it('the New Realm has goals of its own, and then those without end', () => {
  const realm = newCity(1, 1);
  realm.totals.arrived = 3;
  expect(tutorialGoal(realm, [])).toMatchObject({ text: REALM_GOALS[0]?.text, prog: [3, 8] });
  expect(realmGoalCheck(realm)).toBeNull();
  realm.totals.arrived = 8;
  expect(realmGoalCheck(realm)).toMatchObject({ reward: 200_000 });
  expect(realm).toMatchObject({ rq: 1, treasury: 200_500 });
  realm.rq = REALM_GOALS.length;
  expect(tutorialGoal(realm, [])?.endless).toBe(true);
});

it('a goal of the New Realm is paid with its deed, once, and not shown when its turn comes', () => {
  const realm = newCity(1, 1);
  const paid: string[] = [];
  const check = (): void => {
    for (let reached = realmGoalCheck(realm); reached; reached = realmGoalCheck(realm)) paid.push(reached.id);
  };
  const told = (): number[] => ['heroes', 'school', 'hall2', 'epic'].map((id) => rewardAhead(realm, id));
  // What the current goal pays stands on its own card, and the Paragon Market only sells what its namesake asks for.
  expect(told()).toEqual([0, 200_000, 300_000, 0]);
  Object.assign(realm.plots[0] ?? {}, { level: 2 });
  // The tenth boss is only counted.
  realm.totals.bosses = 10;
  check();
  expect([paid, realm.treasury, tutorialGoal(realm, [])?.id]).toEqual([['hall2', 'boss'], 500 + 1_100_000, 'heroes']);
  expect(told()).toEqual([0, 200_000, 0, 0]);
  realm.totals.arrived = 8;
  Object.assign(realm.plots[1] ?? {}, { type: 'school', level: 1 });
  Object.assign(realm.plots[2] ?? {}, { type: 'bastion', level: 1 });
  check();
  expect([paid.slice(2), tutorialGoal(realm, [])?.id]).toEqual([['heroes', 'school', 'bastion'], 'motel']);
});

it('of several sky steps at once one is paid, and all count', () => {
  const realm: City = newCity(1, 1);
  Object.assign(realm.plots[0] ?? {}, { level: 6 });
  expect(skyGoalStep(realm)).toEqual({ pow: 1_000_000, have: 0, n: 1 });
  const champion = { weapon: 9, rank: 2, rune: 10 };
  for (let n = 0; n < 4; n++) realm.heroes.push(Object.assign(newHero(realm, 300, 'mage', 'normal'), champion));
  skyGoals(realm);
  const { treasury } = realm;
  expect(treasury).toBe(500 + 15 * 20);
  expect(skyGoalStep(realm)).toMatchObject({ pow: 1_000_000, have: 4, n: 5 });
  realm.time += 60;
  skyGoals(realm);
  expect(realm.treasury).toBe(treasury);
});
