/*
 * Each case moves gold from one holder to another, and the test checks that what the first loses
 * equals what the second gains, so no payment makes or destroys gold. A case names two readers and
 * an action. The single test body builds a fresh scene, reads both holders, runs the action and
 * reads them again. The action changes the scene in place, which is why the same readers can be
 * used twice.
 */
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';
import { drawFromStone, foundCourt, heroStoneGift } from '../court/court';
import { heroBeaten } from '../hunt/duelend';
import { raiseLairBounty } from '../hunt/lairs';
import { spawnMonster } from '../hunt/spawn';
import { raiseMissionPrize } from '../missions/missioncmd';
import { postMission } from '../missions/missions';
import { fundCasino, gambleAtCasino } from '../town/casino';
import { stewardBuys } from '../town/goods';
import { innAccept } from '../town/inn';
import { giveGift } from '../town/lord';
import { heroPays } from '../town/purse';

interface Scene {
  readonly city: City;
  readonly hero: Hero;
  readonly rival: Monster;
}

function scene(): Scene {
  const city = newCity(42, 1);
  city.treasury = 1e7;
  city.incomeHist = [{ tax: 1000, shop: 0, service: 0, spent: 0, upkeep: 0 }];
  city.plots[0] = { type: 'townhall', level: 8, revenue: 0, builtAt: 0 };
  city.plots[5] = { type: 'casino', level: 1, revenue: 0, builtAt: 0 };
  foundCourt(city);
  // An odd amount, so the half is no whole number (2500.5); however it is rounded, both sides must
  // agree on it.
  if (city.kk) city.kk.st = 5001;
  const hero = Object.assign(newHero(city, 90, 'warrior', 'loyal'), { gold: 1e5, happiness: 100 });
  city.heroes = [hero];
  // The tables open with the first gold in the Grand Prize.
  fundCasino(city, 1);
  city.lair.id = 1;
  return { city, hero, rival: spawnMonster(city, 'rival', 90, 0, 80, 0, false) };
}

const treasury = ({ city }: Scene): number => city.treasury;
const purse = ({ hero }: Scene): number => hero.gold;
const stone = ({ city }: Scene): number => city.kk?.st ?? 0;
/**
 * Adds pot and house, so the check holds however a stake is split between the two.
 */
const tables = ({ city }: Scene): number => (city.cas?.pot ?? 0) + (city.cas?.house ?? 0);

/**
 * Reads a balance at the moment of the call; nothing is remembered between calls.
 */
type Holder = (scene: Scene) => number;
const cases: readonly (readonly [what: string, from: Holder, to: Holder, act: (scene: Scene) => unknown])[] = [
  ['all that the City Stone holds', stone, treasury, ({ city }) => drawFromStone(city, false)],
  ['half of what it holds', stone, treasury, ({ city }) => drawFromStone(city, true)],
  ['a thankful hero’s gift', purse, stone, ({ city, hero }) => heroStoneGift(city, hero, 1)],
  ['what a hero pays', purse, treasury, ({ city, hero }) => heroPays(city, hero, 70, -1, 'service')],
  ['the lord’s gift', treasury, purse, ({ city, hero }) => giveGift(city, hero.id)],
  [
    'a welcome at the inn',
    treasury,
    purse,
    ({ city, hero }) => {
      // The scene has already put him among the city's heroes, so he is moved out of that list and
      // into the inn's queue.
      Object.assign(city, { heroes: [], innQ: [hero] });
      return innAccept(city, hero.id, true);
    },
  ],
  [
    'the price of a find',
    treasury,
    purse,
    ({ city, hero }) => {
      hero.goods = { ley: 2 };
      stewardBuys(city, hero);
    },
  ],
  ['gold for the Grand Prize', treasury, ({ city }) => city.cas?.big ?? 0, ({ city }) => fundCasino(city, 300)],
  [
    'a stake',
    purse,
    tables,
    ({ city, hero }) => {
      // He is given the goal by hand, aimed at the plot where the scene put the casino.
      hero.goal = { k: 'gamble', plot: 5 };
      gambleAtCasino(city, hero);
    },
  ],
  ['a bounty', treasury, ({ city }) => city.lair.bounty, ({ city }) => raiseLairBounty(city)],
  [
    'a prize for a mission',
    treasury,
    ({ city }) => city.missions.list[0]?.prize ?? 0,
    ({ city }) => raiseMissionPrize(city, city.missions.list[0]?.id ?? -1),
  ],
  [
    'the purse of a beaten hero',
    purse,
    ({ rival }) => rival.purse ?? 0,
    ({ city, hero, rival }) => heroBeaten(city, hero, rival),
  ],
];

it.each(cases)('%s leaves one hand and comes into another', (_what, from, to, act) => {
  const all = scene();
  // Posted before the balances are read, so a cost of posting can't blur the result; the prize
  // case needs this mission as the first in the list.
  if (!postMission(all.city, 'scout')) throw new Error('no mission');
  const before = [from(all), to(all)] as const;
  act(all);
  const gained = to(all) - before[1];
  // Without this line an action that was refused would pass, as nothing lost equals nothing
  // gained.
  expect(gained).toBeGreaterThan(0);
  // Compared with a small tolerance, since shares of gold may leave fractions.
  expect(before[0] - from(all)).toBeCloseTo(gained, 6);
});
