/*
 * Plays out courtship, marriage, children and the ways in which a marriage ends, by running a
 * small city forward in time. Each test starts with a new city without heroes, with a town hall
 * and a chapel; those that need children or residents add the hearth themselves. Time moves
 * through pass, which advances the clock, prepares the step and then ticks the weddings. Where
 * courtship is not the point, married joins a couple directly.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { prepareStep } from '../step/step';
import { retirePayout } from './lord';
import { retireVeteran, SELF_RETIRE_GAP } from './settlers';
import { dropMarriage, hearthResident, wedCouple, weddingCall, weddingTick } from './weddings';

/**
 * Plot positions, used both for building and as the place of the wedding.
 */
const CHAPEL = 5;
const HEARTH = 6;
let city: City;

function hero(name: string, wishes: Partial<Hero> = {}): Hero {
  // By default all stand on the same spot, near enough to become friends, and have gold for a
  // wedding. The wishes come last and so override any of this.
  const one = Object.assign(newHero(city, 40, 'warrior', 'normal'), { name, gold: 100_000, x: 10, z: 0 }, wishes);
  city.heroes.push(one);
  return one;
}

function build(plot: number, type: string, level: number): void {
  Object.assign(city.plots[plot] ?? {}, { type, level });
}

function pass(seconds: number, dt = 2): void {
  // Runs whole steps only: pass(5) with steps of 2 makes three of them and moves the clock by 6
  // seconds.
  for (let s = 0; s < seconds; s += dt) {
    city.time += dt;
    prepareStep(city);
    weddingTick(city, dt);
  }
}

function married(woman: string, man: string): [Hero, Hero] {
  const couple: [Hero, Hero] = [hero(`${woman} of the Lake`), hero(`${man} the Tall`)];
  prepareStep(city);
  // A tick of no length sets up city.wed without any courtship; wedCouple then marries the two
  // with no engagement before it.
  weddingTick(city, 0);
  if (city.wed) wedCouple(city, city.wed, couple[0], couple[1], CHAPEL);
  return couple;
}

beforeEach(() => {
  city = newCity(7);
  city.heroes = [];
  build(0, 'townhall', 9);
  build(CHAPEL, 'chapel', 1);
});

it('two who keep together get engaged, meet at the chapel and marry', () => {
  const elif = hero('Elif the Bold');
  const kaan = hero('Kaan the Tall');
  const far = hero('Mert the Grey', { x: 200 });
  pass(1000);
  expect(city.wed?.pairs).toMatchObject([{ a: elif.id, b: kaan.id }]);
  expect(weddingCall(city, elif)).toBe(false);
  // After 1000 seconds they are a pair but not yet called to the chapel; 1220 seconds are enough
  // for the engagement.
  pass(220);
  expect(city.wed?.pairs[0]?.e).toBe(1);

  // Distance cools a friendship, but not an engagement; and nobody woos the engaged.
  kaan.x = -300;
  // Mert now stands where Elif is and Kaan is far off, yet 600 seconds later the pair must be
  // unchanged.
  far.x = elif.x;
  pass(600);
  expect(city.wed?.pairs).toMatchObject([{ a: elif.id, b: kaan.id, p: 2400, e: 1 }]);

  // Kaan is put on a hunt to show that calling Elif also fetches her partner out of his zone.
  Object.assign(kaan, { state: 'hunting', zone: 0 });
  expect(weddingCall(city, elif)).toBe(true);
  expect(elif.goal).toMatchObject({ k: 'wed', plot: CHAPEL, id: kaan.id });
  expect(kaan).toMatchObject({ state: 'moving', zone: -1, goal: { k: 'idle' } });
  // The two are handed over in the reverse order of the pair, and the couple must still be stored
  // with Elif as a.
  if (city.wed) wedCouple(city, city.wed, kaan, elif, CHAPEL);
  expect(city.wed).toMatchObject({ n: 1, pairs: [], couples: [{ a: elif.id, b: kaan.id, kids: 0 }] });
  // Each pays 9000, so the treasury rises by 18,000 from its 500.
  expect(elif).toMatchObject({ sp: kaan.name, gold: 100_000 - 9000 });
  expect(city.treasury).toBe(500 + 18_000);
});

it('only couples with a home at the hearth have children, two at most, who carry on the name', () => {
  build(HEARTH, 'hearth', 1);
  const [, father] = married('Ece', 'Bora');
  married('Lale', 'Cem');
  const [third] = married('Sena', 'Emre');
  expect(hearthResident(city, father)).toBe(true);
  expect(hearthResident(city, third)).toBe(false);
  // Long enough for two children one after the other, each taking 9000 seconds and an hour, with a
  // minute to spare: 25,260 seconds. Steps of 20 keep the run short.
  pass(2 * (9000 + HOUR_S) + 60, 20);
  expect(city.wed?.couples.map(({ kids }) => kids)).toEqual([2, 2, 0]);
  const children = city.heroes.filter(({ kin }) => kin !== undefined);
  expect(children).toHaveLength(4);
  for (const { name, level, kx = 0, kg = 0, story } of children) {
    expect(name.endsWith(' the Tall')).toBe(true);
    expect(level).toBe(20);
    expect(Math.min(kx, kg)).toBeGreaterThanOrEqual(10);
    expect(Math.max(kx, kg)).toBeLessThanOrEqual(50);
    expect(story[0]?.m).toContain('Born at the Family Hearth; mother');
  }
  // Six parents and four children, so ten different names: no child may share one with anybody.
  expect(new Set(city.heroes.map(({ name }) => name)).size).toBe(10);
  const kinOf = (id: number) => city.heroes.find((one) => one.id === id)?.kin;
  // Children of the same couple must not be paired with each other.
  for (const { a, b } of city.wed?.pairs ?? []) expect(kinOf(a)).not.toBe(kinOf(b));
});

it('lets nobody retire by himself who lives at the hearth', () => {
  build(HEARTH, 'hearth', 1);
  city.time = 90_000;
  const couple = married('Ece', 'Bora');
  for (let i = 0; i < 10; i++) hero(`Strong ${i}`, { level: 60, joined: 1000 });
  const single = hero('Cem', { joined: 2000 });
  // The couple now has the earliest joining time of all, yet Cem, who came at 2000, is the one
  // expected to go. Once he has, even the full gap brings no other.
  for (const one of couple) one.joined = 0;
  expect(retireVeteran(city)).toBe(single);
  expect(retireVeteran(city, city.time + SELF_RETIRE_GAP)).toBeNull();
});

describe('a spouse who', () => {
  it.each(['retires', 'crosses', 'is sold'])('%s leaves a child that grows up with the other', (how) => {
    build(HEARTH, 'hearth', 1);
    const [wife, husband] = married('Ece', 'Bora');
    const [couple] = city.wed?.couples ?? [];
    // The child is due in 600 seconds. At 502 it must not be there yet, at 622 it must be, and 600
    // more seconds may bring no second one.
    Object.assign(couple ?? {}, { kids: 1, grow: city.time + 600 });
    if (how === 'crosses') husband.goal = { k: 'warp' };
    // Retirement is the one case that does without this call: there the state 'gone' alone has to
    // be noticed by the tick.
    if (how !== 'retires') dropMarriage(city, husband);
    husband.state = 'gone';
    pass(2);
    city.heroes = city.heroes.filter((one) => one !== husband);
    pass(500);
    expect(city.heroes).toEqual([wife]);
    pass(120);
    expect(city.heroes).toMatchObject([wife, { kin: couple?.id, level: 20 }]);
    expect(city.heroes[1]?.name).toContain(' the Tall');
    expect(wife.story.at(-1)?.m).toContain('grew up');
    pass(600);
    expect(city.heroes).toHaveLength(2);
  });

  it('retires at the same moment as the other leaves a child all the same', () => {
    build(HEARTH, 'hearth', 1);
    const couple = married('Ece', 'Bora');
    Object.assign(city.wed?.couples[0] ?? {}, { kids: 1, grow: city.time + 60 });
    // Both leave before the next tick, so no parent is left in the city when the child is due, and
    // it still gets the father's byname.
    for (const one of couple) retirePayout(city, one);
    pass(120);
    expect(city.heroes).toMatchObject([{ kin: expect.any(Number), name: expect.stringContaining(' the Tall') }]);
  });

  it('was to be one, and is sold, is missed', () => {
    const [bride, groom] = [hero('Ece of the Lake'), hero('Bora the Tall')];
    pass(2);
    // Replaces whatever pairs the tick made with a single engaged one, so the test need not wait
    // for the courtship.
    city.wed?.pairs.splice(0, 9, { a: bride.id, b: groom.id, p: 2400, e: 1 });
    dropMarriage(city, groom);
    expect(city.wed?.pairs).toEqual([]);
    expect(bride.story.at(-1)?.m).toContain('Bora');
  });

  it('leaves sets the other free', () => {
    const [wife, husband] = married('Ece', 'Bora');
    // He disappears without dropMarriage, so the tick itself has to find that the spouse is
    // missing.
    city.heroes = city.heroes.filter((one) => one !== husband);
    pass(2);
    expect(wife.sp).toBeUndefined();
    expect(wife.wed).toBeUndefined();
    expect(city.wed?.couples).toEqual([]);
    expect(city.log.at(-1)?.msg).toContain('Bora');
  });

  it('crosses to the New Realm stays married', () => {
    const [wife, husband] = married('Ece', 'Bora');
    husband.goal = { k: 'warp' };
    dropMarriage(city, husband);
    // The names stay, which is what keeps them married, while the link to a couple in this city is
    // cleared on both sides.
    expect([wife.sp, husband.sp]).toEqual([husband.name, wife.name]);
    expect([wife.wed, husband.wed]).toEqual([undefined, undefined]);
    pass(600);
    expect(city.wed).toMatchObject({ pairs: [], couples: [] });
    // He lives there until he retires: then she is free again.
    city.realm = newCity(2, 1);
    // A copy, as after a real crossing, so he cannot be recognized by object identity. Waiting in
    // the realm's inbox counts as being alive, and so does resting in innRest below; only when he
    // is in neither is she free.
    city.realm.inbox = [{ ...husband }];
    city.heroes = city.heroes.filter((hero) => hero !== husband);
    pass(10);
    expect(wife.sp).toBe(husband.name);
    city.realm.inbox = [];
    city.innRest = [{ ...husband }];
    pass(10);
    expect(wife.sp).toBe(husband.name);
    delete city.innRest;
    pass(10);
    expect(wife.sp).toBeUndefined();
  });

  it.each(['at home', 'in the New Realm'])('goes for good %s sets the other free there', (place) => {
    const [wife, husband] = married('Ece', 'Bora');
    // Puts both in the state of a couple that has crossed: spouse names kept, no couple behind
    // them.
    wife.wed = husband.wed = undefined;
    const realm = newCity(2, 1);
    city.realm = realm;
    // The wife lives in the realm in both cases; only the husband's city changes. So the search
    // for a spouse has to cover both cities.
    const own = place === 'at home' ? city : realm;
    city.heroes = city.heroes.filter((one) => one !== wife && one !== husband);
    realm.heroes = [wife];
    own.heroes.push(husband);
    pass(4);
    expect(wife.sp).toBe(husband.name);
    own.heroes = own.heroes.filter((one) => one !== husband);
    pass(4);
    expect(wife.sp).toBeUndefined();
  });
});
