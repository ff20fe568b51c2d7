import { describe, expect, it } from 'vitest';
import { LIVE_EVENTS } from '../../core/calendar';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { BuildingId } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { warpArrivals, warpOut } from '../heroes/warp';
import { minuteTick } from '../step/minute';
import { cityUpkeep, happinessInputs, happinessTarget, sellLoot, taxRateNow } from './economy';
import { heroPays } from './purse';
import { retireVeteran } from './settlers';

function build(city: City, plot: number, type: BuildingId, level: number): void {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
}

/** In a mood that neither helps nor hurts. */
function hero(city: City, level = 1, wishes: Partial<Hero> = {}): Hero {
  const one = Object.assign(newHero(city, level, 'warrior', 'normal'), { happiness: 75 }, wishes);
  city.heroes.push(one);
  return one;
}

const minute = (gold: number) => ({ tax: gold, shop: 0, service: 0, spent: 0, upkeep: 0 });
const lines = (city: City, part: string) => city.log.filter(({ msg }) => msg.includes(part)).length;

describe('the minute', () => {
  it('asks nothing of a city that earned nothing', () => {
    const city = newCity(1);
    const purses = city.heroes.map(({ gold }) => gold);
    minuteTick(city, 60);
    expect(cityUpkeep(city)).toEqual({ build: 0, wages: 0, k: 0 });
    expect(city.treasury).toBe(500);
    expect(city.heroes.map(({ gold }) => gold)).toEqual(purses);
    expect(lines(city, 'wages')).toBe(0);
  });

  it('pays buildings before wages, and complains once while wages stay short', () => {
    const city = newCity(1);
    city.incomeHist = [minute(1000)];
    const { build: buildings, wages } = cityUpkeep(city);
    city.treasury = buildings + wages / 2;
    const before = city.heroes[0]?.gold ?? 0;
    minuteTick(city, 60);
    expect(city.treasury).toBe(0);
    expect(city.heroes[0]?.gold).toBeCloseTo(before + 0.3);
    expect(city.incomeHist.at(-1)).toMatchObject({ upkeep: buildings + wages / 2 });
    city.time += 60;
    minuteTick(city, 60);
    expect(lines(city, 'wages')).toBe(1);
    expect(city.unpaidUntil).toBe(150);
  });

  it('gives interest on what heroes own without touching their purses', () => {
    const city = newCity(1);
    city.heroes = [];
    const saver = hero(city, 1, { gold: 300 });
    const rich = hero(city, 1, { gold: 1e6 });
    build(city, 5, 'bank', 10);
    minuteTick(city, 60);
    expect(city.plots[5]?.revenue).toBe(Math.round((300 + 1500) * 0.01));
    expect([saver.gold, rich.gold]).toEqual([300, 1e6]);
  });
});

describe('trade', () => {
  it('takes no more than a hero has', () => {
    const city = newCity(1);
    const buyer = hero(city, 1, { gold: 40 });
    build(city, 5, 'tavern', 1);
    expect(heroPays(city, buyer, 55.4, 5, 'service')).toBe(40);
    expect(heroPays(city, buyer, 5, 5, 'service')).toBe(0);
    expect([buyer.gold, buyer.spent, city.treasury, city.income.service, city.plots[5]?.revenue]).toEqual([
      0, 40, 540, 40, 40,
    ]);
  });

  it('splits sold loot between hero, city, miners’ bonus and the lords of the Sky Keeps', () => {
    const city = newCity(1, 1);
    const digger = hero(city, 1, { gold: 0, bag: 1000, mine: { ore: 500 } });
    city.taxRate = 0.2;
    city.minePrim = 0.5;
    city.pvp = { team: [], tac: 'charge', keep: { t: [0.06, 0.04], b: 0 } };
    sellLoot(city, digger);
    // 600 without a market, half of it ore with a bonus of half its worth: 750, taxed at 20 %.
    expect(digger.gold).toBeCloseTo(600);
    expect(digger.bag).toBe(0);
    expect(city.income.tax).toBeCloseTo(150);
    expect(city.income.ore).toBeCloseTo(150 * 0.6);
    expect(city.pvp.keep?.d?.map(Math.round)).toEqual([9, 6]);
    expect(city.treasury).toBeCloseTo(500 - 150 + 150 - 15);
  });

  it.each([
    ['on an ordinary day', {}, 75, 600, 60],
    ['on a blessed weekend', { bless: 1 }, 75, 600, 75],
    ['in Harvest Week', { live: LIVE_EVENTS.findIndex(({ id }) => id === 'harvest') }, 75, 600, 72],
    ['in any other week', { live: LIVE_EVENTS.findIndex(({ id }) => id === 'fair') }, 75, 600, 60],
    ['in the best of moods', {}, 100, 660, 66],
    ['out of humour', {}, 50, 540, 54],
    ['in despair, which costs no more', {}, 0, 540, 54],
  ] as const)('%s a bag of 1000 is worth its price, and its tax the treasury’s', (_, days, happiness, worth, tax) => {
    const city = Object.assign(newCity(1), { taxRate: 0.1 }, days);
    const seller = hero(city, 1, { gold: 0, bag: 1000, happiness });
    sellLoot(city, seller);
    expect([seller.earned, city.income.tax].map(Math.round)).toEqual([worth, tax]);
  });

  it('leaves everything to the heroes while taxes are suspended', () => {
    const city = newCity(1);
    city.edicts['amnesty'] = { until: 100, readyAt: 200 };
    const seller = hero(city, 1, { gold: 0, bag: 100 });
    const mood = happinessInputs(city).burden;
    sellLoot(city, seller);
    expect([taxRateNow(city), seller.gold, city.treasury]).toEqual([0, 60, 500]);
    expect(mood).toBeCloseTo(-20);
  });
});

it('tells how unpaid wages and a full house weigh on a hero', () => {
  const city = newCity(1);
  const one = hero(city);
  const calm = happinessTarget(city, one);
  city.unpaidUntil = 50;
  expect(happinessTarget(city, one)).toBe(calm - 15);
  hero(city);
  // A castle of level 1 houses four.
  expect(happinessTarget(city, one)).toBe(calm - 15 - 4);
});

it('lets high taxes weigh most on the greedy and least on the loyal', () => {
  const city = newCity(1);
  const all = (['greedy', 'normal', 'loyal'] as const).map((trait) => hero(city, 1, { trait }));
  const moods = (): number[] => all.map((one) => happinessTarget(city, one));
  city.taxRate = 0.1;
  expect(new Set(moods()).size).toBe(1);
  city.taxRate = 0.2;
  const [greedy = 0, normal = 0, loyal = 0] = moods();
  expect([greedy < normal, normal < loyal]).toEqual([true, true]);
});

it('retires the veteran who came first, never one of the ten strongest', () => {
  const city = newCity(1);
  city.heroes = [];
  city.time = 20_000;
  for (let i = 0; i < 12; i++) hero(city, i < 10 ? 60 : 45, { joined: i < 10 ? 0 : 100 - i });
  hero(city, 41, { joined: 0, mis: 7 });
  expect(retireVeteran(city)?.joined).toBe(89);
  expect(city.retireAt).toBeGreaterThan(city.time);
});

it('keeps those who have learned most for the next land, however weak they are', () => {
  const city = newCity(1);
  city.heroes = [];
  city.time = 20_000;
  for (let i = 0; i < 10; i++) hero(city, 45, { weapon: 9, armor: 9, joined: 50 });
  const scouts = [48, 47, 46].map((level) => hero(city, level, { joined: 0 }));
  expect(retireVeteran(city)).toBeNull();
  // Whoever has gold of his lord for gear buys that first, and carries it for a while.
  hero(city, 44, { joined: 80, outfit: 1 });
  hero(city, 44, { joined: 85, armed: 100 });
  const next = hero(city, 44, { joined: 90 });
  expect([retireVeteran(city), scouts.some(({ state }) => state === 'gone')]).toEqual([next, false]);
});

describe('the Warp Machine', () => {
  function ready(): { home: City; realm: City; one: Hero } {
    const home = newCity(1);
    const realm = newCity(2, 1);
    home.realm = realm;
    home.time = 90_000;
    home.treasury = 1e6;
    home.goods = { ley: 1 };
    build(home, 18, 'warp', 1);
    return { home, realm, one: hero(home, 90, { slT: 90_010, shun: [3, 90_500], party: 4 }) };
  }

  it('carries a hero over, with his moments set to the other clock', () => {
    const { home, realm, one } = ready();
    warpOut(home, one);
    expect([one.state, home.goods['ley'], home.warped, home.fameBonus, home.treasury]).toEqual([
      'gone',
      0,
      1,
      20,
      800_000,
    ]);
    warpArrivals(realm);
    const [arrived] = realm.heroes;
    expect(arrived).toMatchObject({ id: 1, name: one.name, level: 90, state: 'busy', joined: 0, slT: 10 });
    expect(arrived).toMatchObject({ shun: undefined, party: undefined });
    expect(arrived?.story.every(({ t }) => t === 0)).toBe(true);
    expect(realm.inbox).toBeUndefined();
  });

  it('sends him back to town unpaid when something is missing at the gate', () => {
    const { home, realm, one } = ready();
    home.goods = {};
    warpOut(home, one);
    expect([one.state, one.goal.k, home.treasury, realm.inbox]).toEqual(['town', 'idle', 1e6, undefined]);
  });
});
