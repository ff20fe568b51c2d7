import { beforeEach, describe, expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero, HeroTrait } from '../../core/types/hero';
import { prepareStep } from '../step/step';
import { auraOf, supportHeal } from './auras';
import { findParty, newParty, partyStep, rallyCall } from './parties';
import { dropParty, kickFromParty } from './partycmd';
import { partyName } from './partyinfo';
import { setZoneRule, zonePick } from './zonerules';

let city: City;

function hero(level: number, cls = 'warrior', trait: HeroTrait = 'normal', wishes: Partial<Hero> = {}): Hero {
  const one = Object.assign(newHero(city, level, cls, trait), wishes);
  city.heroes.push(one);
  return one;
}

const party = (...heroes: Hero[]) =>
  newParty(
    city,
    heroes.map(({ id }) => id),
  );

/** Lets the time pass, then gives every party its turn. */
function pass(seconds = 0): void {
  city.time += seconds;
  for (let tick = 0; tick < 4; tick++) {
    city.time += STEP_DT;
    prepareStep(city);
    partyStep(city);
  }
}

beforeEach(() => {
  city = newCity(9);
  city.heroes = [];
  Object.assign(city.plots[3] ?? {}, { type: 'lodge', level: 2 });
});

describe('membership', () => {
  it('moves a hero from his old party, which ends when one is left', () => {
    const [a, b, c] = [hero(5), hero(5), hero(5)];
    const old = party(a, b);
    const next = party(b, c);
    expect(city.parties).toEqual([next]);
    expect(next.id).toBeGreaterThan(old.id);
    expect([a.party, b.party, c.party]).toEqual([undefined, next.id, next.id]);
  });

  it('loses those who have outgrown it, the loyal last', () => {
    const [a, b, c, d] = [hero(10), hero(12), hero(27), hero(28, 'warrior', 'loyal')];
    const one = party(a, b, c, d);
    pass();
    expect(one.ids).toEqual([a.id, b.id, d.id]);
    pass();
    expect(one.ids).toEqual([a.id, d.id]);
    expect(c.story.at(-1)?.m).toContain(partyName(one));
  });

  it('ends with the hearth', () => {
    const a = hero(5);
    party(a, hero(5));
    Object.assign(city.plots[3] ?? {}, { type: null, level: 0 });
    const lines = city.log.length;
    pass();
    expect(city.parties).toBeUndefined();
    expect(a.party).toBeUndefined();
    expect(city.log.length).toBe(lines + 1);
  });

  it('suits the careful only with a healer', () => {
    const careful = hero(5, 'mage', 'cautious');
    party(hero(5), hero(5));
    prepareStep(city);
    expect(findParty(city, careful)).toBeUndefined();
    const healed = party(hero(5), hero(5, 'priest'));
    prepareStep(city);
    expect(findParty(city, careful)).toBe(healed);
  });
});

it('gathers at the hearth, waits for the late, and goes out to one place', () => {
  const heroes = [hero(6), hero(6), hero(6)];
  const one = party(...heroes);
  const [a, b, late] = heroes as [Hero, Hero, Hero];
  prepareStep(city);
  for (const member of heroes) expect(rallyCall(city, member)).toBe(true);
  for (const member of [a, b]) Object.assign(member, { state: 'busy', path: [] });
  one.ready = city.time + 12;
  pass(5);
  expect(one.z).toBeUndefined();
  pass(8);
  expect(one).toMatchObject({ n: 2, k: 0 });
  expect(one.z).toBeGreaterThanOrEqual(0);
  for (const member of [a, b]) expect(member).toMatchObject({ state: 'moving', goal: { k: 'zone', zone: one.z } });
  expect(a.tripKills).toBeLessThan(b.tripKills);
  late.state = 'town';
  expect(rallyCall(city, late)).toBe(true);
  expect(late.goal).toEqual({ k: 'zone', zone: one.z });
});

it.each([
  ['plays', { state: 'busy', goal: { k: 'gamble' } }, true],
  ['hunts', { state: 'moving', goal: { k: 'zone', zone: 0 } }, false],
] as const)(
  'gathers for a dungeon and waits a little for whom only a pastime keeps from it: one who %s',
  (_, errand, waits) => {
    const [a, b, late] = [hero(6), hero(6), hero(6)];
    const one = party(a, b, late);
    for (const member of [a, b]) Object.assign(member, { state: 'busy', goal: { k: 'rally' } });
    Object.assign(late, errand);
    const dungeon = {
      id: 9,
      kind: 'dungeon',
      ti: 0,
      level: 99,
      dur: 60,
      pay: 0,
      prize: 0,
      expire: 999,
      heroes: [],
      out: false,
    };
    city.missions.list = [dungeon];
    Object.assign(one, { dw: 9, ready: city.time });
    pass(5);
    expect(one.dw).toBe(waits ? 9 : undefined);
    pass(30);
    expect(one.dw).toBeUndefined();
  },
);

describe('a lord’s word', () => {
  const strong = { weapon: 5, armor: 5, training: 20 };
  const three = (): Hero[] => [0, 1, 2].map(() => hero(40, 'warrior', 'normal', strong));

  function departs(one: ReturnType<typeof party>, heroes: readonly Hero[]): number | undefined {
    prepareStep(city);
    for (const member of heroes) if (rallyCall(city, member)) Object.assign(member, { state: 'busy', path: [] });
    one.ready = city.time;
    pass(13);
    return one.z;
  }

  function pick(zone: number, heroes: readonly Hero[]): void {
    zonePick(
      city,
      zone,
      heroes.map(({ id }) => id),
    );
    setZoneRule(city, zone, 1, 0);
  }

  beforeEach(() => {
    for (const zone of [1, 2, 3]) Object.assign(city.zones[zone] ?? {}, { unlocked: true });
  });

  it('brings a party to the ground that all of them are picked for, and one of them without the others', () => {
    const heroes = three();
    const one = party(...heroes);
    expect(departs(one, heroes)).toBe(3);

    city.heroes = [];
    const picked = three();
    pick(2, picked);
    expect(departs(party(...picked), picked)).toBe(2);

    city.heroes = [];
    const [a, ...rest] = three() as [Hero, ...Hero[]];
    party(a, ...rest);
    pick(2, [a]);
    prepareStep(city);
    expect([a, ...rest].map((member) => rallyCall(city, member))).toEqual([false, true, true]);

    city.heroes = [];
    const [first, ...others] = three() as [Hero, ...Hero[]];
    pick(2, [first, ...others]);
    const out = party(first, ...others);
    prepareStep(city);
    const follows = (z: number): boolean => {
      out.z = z;
      return rallyCall(city, first);
    };
    expect([follows(2), follows(3)]).toEqual([true, false]);
  });

  it('leads nobody back to the ground where he has just fallen', () => {
    const heroes = three();
    Object.assign(heroes[1] ?? {}, { shun: [3, city.time + 1800] });
    const one = party(...heroes);
    expect(departs(one, heroes)).toBe(2);
    const [a, late] = three() as [Hero, Hero, Hero];
    Object.assign(party(a, late), { z: 3 });
    late.shun = [3, city.time + 1800];
    prepareStep(city);
    expect(rallyCall(city, late)).toBe(false);
  });

  it('goes without whoever has just fallen on the ground that all are picked for, and takes him along again later', () => {
    const heroes = three() as [Hero, Hero, Hero];
    const [fell, other] = heroes;
    pick(2, heroes);
    const one = party(...heroes);
    fell.shun = [2, city.time + 1800];
    const joins = (): boolean[] => [fell, other].map((member) => rallyCall(city, member));
    prepareStep(city);
    expect(joins()).toEqual([true, false]);
    city.time += 1801;
    prepareStep(city);
    expect(joins()).toEqual([true, true]);
    expect(departs(one, heroes)).toBe(2);
  });

  it('keeps whom he has taken out of a party, or a whole one, apart for a while', () => {
    const [a, b, c] = three() as [Hero, Hero, Hero];
    const one = party(a, b, c);
    kickFromParty(city, one.id, c.id);
    prepareStep(city);
    for (let n = 0; n < 50; n++) expect(rallyCall(city, c)).toBe(false);
    dropParty(city, one.id);
    expect(findParty(city, hero(40))).toBeUndefined();
    city.time += 3601;
    for (let n = 0; n < 50 && c.party === undefined; n++) rallyCall(city, c);
    expect(c.party).toBeDefined();
  });
});

describe('support', () => {
  const field = { state: 'hunting', zone: 0, x: 80, z: 0 } as const;

  it('is worth half to strangers, and only the best of a kind counts', () => {
    const stranger = hero(5, 'mage', 'normal', field);
    hero(5, 'bard', 'normal', field);
    const friend = hero(5, 'mage', 'normal', field);
    const master = hero(5, 'bard', 'normal', { ...field, rank: 2 });
    Object.assign(party(friend, master, hero(5, 'bard', 'normal', field)), { z: 0 });
    prepareStep(city);
    expect(auraOf(stranger)).toMatchObject({ atk: 1.1, haste: 1 });
    expect(auraOf(friend)?.atk).toBeCloseTo(1.3);
    expect(auraOf(friend)?.haste).toBeCloseTo(1.1);
    expect(auraOf(friend)?.bard).toBe(master);
  });

  it('heals the one who is worst off within reach', () => {
    const priest = hero(5, 'priest', 'normal', field);
    const scratched = hero(5, 'tank', 'normal', field);
    const dying = hero(5, 'mage', 'normal', field);
    const far = hero(5, 'mage', 'normal', { ...field, x: 95 });
    scratched.hp *= 0.9;
    dying.hp *= 0.3;
    far.hp *= 0.1;
    const before = [scratched.hp, dying.hp, far.hp];
    prepareStep(city);
    supportHeal(city, priest, false);
    const healed = [scratched, dying, far].map(({ hp }, i) => hp > (before[i] ?? 0));
    expect(healed).toEqual([false, true, false]);
  });
});

it('gives no two parties of a city the same name', () => {
  const all = Array.from({ length: 60 }, () => party(hero(5), hero(5)));
  expect(new Set(all.map(({ name }) => name)).size).toBe(60);
});
