/*
 * Follows heroes through digging in the Depths: the wish to go, the purchase of a kit, the trip
 * itself, the choice of a vein and the ways a trip ends. `hero` and `openGuild` set the scene in a
 * fresh `city`, and `pass` plays the game loop, moving the clock and calling `depthsTick` and
 * `digStep` in turn. The other tests set the state directly and call single functions.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { DEPTHS_CENTER, inDepths } from '../../core/tables/depths';
import type { City, MineRecord } from '../../core/types/city';
import type { Hero, HeroMine } from '../../core/types/hero';
import { heroDied } from '../heroes/death';
import { returnToTown } from '../land/routing';
import { prepareStep } from '../step/step';
import { buyMiningGear, depthsTick, digStep, enterDepths, mineMotive, startDigTrip } from './depths';
import { depthsMouths } from './mouths';
import { mineOf, pickVein } from './veins';

const GUILD = 6;
const [CX, CZ] = DEPTHS_CENTER;
let city: City;

function hero(wishes: Partial<Hero> = {}, mine?: HeroMine): Hero {
  const one = Object.assign(newHero(city, 20, 'warrior', 'normal'), { gold: 1e6, x: 5, z: 5 }, wishes);
  if (mine) one.mine = mine;
  city.heroes.push(one);
  return one;
}

function openGuild(level = 5): void {
  Object.assign(city.plots[GUILD] ?? {}, { type: 'mining', level });
}

/**
 * Runs up to `seconds` of game time in steps of 0.05, so 400 seconds are at most 8000 steps. It
 * stops as soon as the digger is no longer hunting in zone -5.
 */
function pass(digger: Hero, seconds: number): void {
  for (let n = 0; n < seconds * 20; n++) {
    city.time += 0.05;
    prepareStep(city);
    depthsTick(city, 0.05);
    if (digger.zone !== -5 || digger.state !== 'hunting') return;
    digger.tripTime += 0.05;
    // Whatever wakes is slain at once.
    if (!digStep(city, digger, heroMaxHp(city, digger), 0.05)) {
      for (const monster of city.monsters) monster.hp = 0;
      digger.hp = heroMaxHp(city, digger);
    }
  }
}

beforeEach(() => {
  city = newCity(9);
  city.heroes = [];
});

describe('a hero in town', () => {
  const motive = (one: Hero, saving = Number.POSITIVE_INFINITY) => mineMotive(city, one, heroMaxHp(city, one), saving);

  it('thinks of the Depths only with a guild, in good shape, and with a reason', () => {
    const griever = hero({ griefTime: 100, weapon: 9 });
    // All but the last grieve as he does, yet little gold, an unsuitable party or a `cd` of 50
    // stops them; the last has no reason to go.
    const others = [
      hero({ griefTime: 100, gold: 5 }),
      hero({ griefTime: 100, party: 3 }),
      hero({ griefTime: 100, party: 4 }),
      hero({ griefTime: 100 }, { cd: 50 }),
      hero({ weapon: 9 }),
    ];
    const party = { name: 0, ids: [], made: 0, kills: 0, bosses: 0 };
    city.parties = [
      { ...party, id: 3, dg: 2 },
      { ...party, id: 4, lord: true },
      { ...party, id: 5, z: 1 },
    ];
    // His own hunts without him.
    griever.party = 5;
    const { rng } = city;
    expect(motive(griever)).toBeUndefined();
    openGuild();
    for (const other of others) expect(motive(other)).toBeUndefined();
    expect(city.rng).toBe(rng);
    // The wish comes by chance, so one call proves nothing; over 60 calls both answers must turn
    // up, and no other.
    const answers = new Set(Array.from({ length: 60 }, () => motive(griever)));
    expect(answers).toEqual(new Set([undefined, 'grief']));
  });

  it('buys his first kit before he goes', () => {
    openGuild();
    const digger = hero();
    startDigTrip(city, digger, 1);
    expect(digger.goal).toMatchObject({ k: 'buy', item: 'minekit', plot: GUILD });
    buyMiningGear(city, digger, 'minekit');
    expect(digger.mine).toMatchObject({ kit: 1, go: 1, why: 1 });
    expect(digger.gold).toBeLessThan(1e6);
    // The second call finds the kit he now owns, so the goal becomes the trip itself, and the `go`
    // that was still set after the purchase is used up.
    startDigTrip(city, digger, 1);
    expect(digger.goal).toEqual({ k: 'mine' });
    expect(digger.mine?.go).toBeUndefined();
  });

  it('gets no better kit than the guild has', () => {
    openGuild(2);
    const digger = hero({}, { kit: 2, go: 1 });
    buyMiningGear(city, digger, 'minekit');
    expect(digger).toMatchObject({ gold: 1e6, mine: { kit: 2 } });
    expect(digger.mine?.go).toBeUndefined();
  });
});

it('a trip fills the bag with ore and ends at a mouth', () => {
  openGuild();
  const [x, z] = depthsMouths(city)[0] ?? [0, 0];
  const digger = hero({ x, z, goal: { k: 'mine' } }, { kit: 3 });
  enterDepths(city, digger);
  expect(inDepths(digger.x, digger.z)).toBe(true);
  pass(digger, 400);
  expect(digger).toMatchObject({ state: 'moving', zone: -1, goal: { k: 'idle' } });
  expect(depthsMouths(city)).toContainEqual([digger.x, digger.z]);
  const { mine } = city;
  expect(mine?.n).toBeGreaterThan(8);
  expect(digger.mine).toMatchObject({ veins: mine?.n, gold: mine?.gold, n: 1 });
  expect(digger.bag).toBeCloseTo(digger.mine?.ore ?? 0);
  // More than eight veins were dug, yet the two lists together still hold 80 entries.
  expect((mine?.veins.length ?? 0) + (mine?.q.length ?? 0)).toBe(80);
});

it('veins that no kit can break make room for others', () => {
  openGuild(1);
  const mine = mineOf(city);
  // Forty veins of kind 3, which a first kit can't break, fill the list. After 180 seconds there
  // must still be 40, but now with one that kit 1 can dig.
  mine.veins = Array.from({ length: 40 }, (_, i) => ({ id: -i, x: CX + 290, z: CZ + 290, k: 3, w: 120 }));
  for (let n = 0; n < 1200 * 3; n++) {
    city.time += 0.05;
    prepareStep(city);
    depthsTick(city, 0.05);
  }
  expect(mine.veins).toHaveLength(40);
  expect(pickVein(city, hero({ x: CX + 85, z: CZ }, { kit: 1 }))).toBeDefined();
});

it('whoever is called away from the Depths comes up a ladder', () => {
  openGuild();
  const digger = hero({ x: CX + 90, z: CZ + 10, state: 'hunting', zone: -5 }, { kit: 1 });
  prepareStep(city);
  returnToTown(city, digger);
  // The end of his way is noted before the tick: `depthsTick` moves him to a mouth, but where he
  // is bound for must not change.
  const goal = digger.path.slice(-2);
  depthsTick(city, 0.05);
  expect(depthsMouths(city)).toContainEqual([digger.x, digger.z]);
  expect(digger.path.slice(-2)).toEqual(goal);
});

describe('a digger', () => {
  // `x` counts from the spot where `choice` puts the digger, so it is also the distance between
  // them.
  const vein = (id: number, x: number, k: number, w = 30): MineRecord['veins'][number] => ({
    id,
    x: CX + 85 + x,
    z: CZ,
    k,
    w,
  });
  const choice = (veins: MineRecord['veins'], kit: number): number | undefined => {
    openGuild();
    const digger = hero({ x: CX + 85, z: CZ, zone: -5, state: 'hunting' }, { kit });
    mineOf(city).veins = veins;
    prepareStep(city);
    return pickVein(city, digger)?.id;
  };

  it.each([
    ['takes the nearest vein that his kit can break', 3, [vein(1, 5, 3), vein(2, 30, 0), vein(3, 20, 1)], 3],
    ['breaks the deepest kind from the fourth kit on', 4, [vein(1, 5, 3), vein(3, 20, 1)], 1],
    ['weighs worth against the way with the best kit', 5, [vein(1, 15, 0), vein(2, 100, 2)], 2],
    ['stays in shallow galleries with his first kit', 1, [vein(1, 200, 0)], undefined],
    ['leaves dug veins alone', 3, [vein(1, 5, 0, 0)], undefined],
  ])('%s', (_, kit, veins, id) => {
    // With kit 3 the kind 3 vein at 5 can't be broken, so 20 beats 30. With kit 5 a kind 2 vein at
    // 100 beats a kind 0 vein at 15.
    expect(choice(veins, kit)).toBe(id);
  });

  it('leaves others their veins as long as they are at work', () => {
    const other = hero({ zone: -5, state: 'hunting' }, { v: 1 });
    const veins = [{ ...vein(1, 5, 0), by: other.id }, vein(2, 30, 0)];
    expect(choice(veins, 3)).toBe(2);
    // The vein still names him in `by`, but a dead hero's claim no longer holds.
    other.state = 'dead';
    expect(choice(veins, 3)).toBe(1);
  });
});

it('a digger who falls leaves his ore behind, also in the books', () => {
  // The 5000 stand both in the bag and in `ore`; clearing only one would leave the books counting
  // ore that he has lost.
  const digger = hero({ bag: 5000 }, { ore: 5000 });
  heroDied(city, digger);
  expect(digger.bag).toBe(0);
  expect(digger.mine?.ore).toBeUndefined();
});
