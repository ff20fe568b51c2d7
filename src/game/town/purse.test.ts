import { expect, test } from 'vitest';
import { agreedPrice, priceIncome, roundPrice, steadyIncome } from '../../core/formulas/income';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { wonderCost } from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { dispatchCommand } from '../orders/commands';
import { catchUp, longAbsence } from '../step/away';
import { minuteTick } from '../step/minute';
import { changeOffer, goodBasePrice, stewardBuys } from './goods';
import { giftPrice, giveGift } from './lord';
import { bankDeposits, heroPays } from './purse';

/** A city without wages or upkeep, and a hero with an empty purse. */
function shop(): { city: City; hero: Hero } {
  const city = newCity(3);
  const hero = newHero(city, 30, 'warrior', 'normal');
  Object.assign(hero, { gold: 0, goods: { sand: 2 } });
  Object.assign(city, { heroes: [hero], treasury: 1e9 });
  return { city, hero };
}

function minutes(city: City, count: number, tax = 0): void {
  for (let n = 0; n < count; n++) {
    city.time += 60;
    city.income.tax = tax;
    minuteTick(city, 60);
  }
}

test.each<[string, (city: City, hero: Hero) => void, (city: City) => number]>([
  ['what he sold at its worth', stewardBuys, (city) => 2 * goodBasePrice(city, 'sand')],
  [
    'no more for five times as much',
    (city, hero) => {
      for (let n = 0; n < 6; n++) changeOffer(city, 'sand', 1);
      stewardBuys(city, hero);
    },
    (city) => 2 * goodBasePrice(city, 'sand'),
  ],
  ['nothing for gifts', (city, { id }) => void giveGift(city, id), () => 0],
])('of what a hero spends counts as income %s', (_, paid, income) => {
  const { city, hero } = shop();
  const worth = income(city);
  paid(city, hero);
  expect(hero.gold).toBeGreaterThanOrEqual(Math.min(giftPrice(30), worth || giftPrice(30)));
  heroPays(city, hero, hero.gold, -1, 'shop');
  minutes(city, 1);
  expect(steadyIncome(city)).toBe(worth);
});

test.each<[string, boolean]>([
  ['his own gold', false],
  ['what the lord gave him', true],
])('market and bank of the New Realm earn by %s or not: %s', (_, given) => {
  const city = newCity(3, 1);
  const hero = newHero(city, 30, 'warrior', 'normal');
  Object.assign(hero, { gold: 1000, ...(given && { dole: 1000 }) });
  Object.assign(city, { heroes: [hero], treasury: 0 });
  city.plots[1] = { type: 'market', level: 10, revenue: 0, builtAt: 0 };
  city.plots[2] = { type: 'bank', level: 10, revenue: 0, builtAt: 0 };
  expect(bankDeposits(city)).toBe(given ? 0 : 1000);
  heroPays(city, hero, 1000, -1, 'shop');
  expect(city.treasury > 1000).toBe(!given);
});

test('a quiet half hour makes no wonder cheaper, and days of poverty do', () => {
  const { city } = shop();
  minutes(city, 480, 100);
  // It has grown since.
  minutes(city, 60, 500);
  const price = wonderCost(city, 'altar');
  minutes(city, 30);
  expect(steadyIncome(city)).toBe(0);
  expect(wonderCost(city, 'altar')).toBeGreaterThan(0.9 * price);
  minutes(city, 1000);
  expect(wonderCost(city, 'altar')).toBeLessThan(0.2 * price);
});

test('a wonder costs days as its lord lives them: its price stands still while he is there, and staying away makes it no cheaper', () => {
  const { city } = shop();
  const day = (tax: number): void => {
    minutes(city, 30, tax);
    catchUp(city, 1000, 86_400, true);
    longAbsence(city, { seconds: 1000, away: 86_400, capped: true, cities: [] }, 0);
  };
  day(100_000);
  const price = wonderCost(city, 'altar');
  // Half an hour of play and a night, not a day and a night of play.
  expect(price).toBeGreaterThan(30 * 100_000);
  expect(price).toBeLessThan(0.1 * 1440 * 100_000);
  minutes(city, 60, 500_000);
  expect(wonderCost(city, 'altar')).toBe(price);
  day(0);
  const grown = wonderCost(city, 'altar');
  expect(grown).toBeGreaterThan(2 * price);
  day(0);
  day(0);
  expect(wonderCost(city, 'altar')).toBe(grown);
  // One absence, in which others wake the city each day.
  for (let gone = 0; gone < 9 * 86_400; gone += 86_400) {
    catchUp(city, 0, 86_400, true);
    longAbsence(city, { seconds: 0, away: gone + 86_400, capped: true, cities: [] }, gone);
  }
  expect(wonderCost(city, 'altar')).toBe(grown);
  // One treasury pays: a poorer second city makes it no dearer.
  city.realm = Object.assign(newCity(4, 1), { takings: { s: 0, g: 0, days: [grown / 2] } });
  expect(wonderCost(city, 'altar')).toBe(grown);
});

test('the price of a star waits for whoever saves for it, whichever city pays, until the next one rises', () => {
  const home = newCity(3);
  const day = (gold: number) => ({ s: 0, g: 0, days: [gold] });
  Object.assign(home, { takings: day(1e6), realm: Object.assign(newCity(4, 1), { treasury: 1e7 }) });
  Object.assign(home.plots[0] ?? {}, { level: 10 });
  const { realm } = home;
  if (!realm) throw new Error('no New Realm');
  const returns = (): void => longAbsence(home, { seconds: 0, away: 86_400, capped: true, cities: [] }, 0);
  const price = wonderCost(home, 'altar');
  returns();
  realm.takings = day(9e6);
  returns();
  expect(wonderCost(home, 'altar')).toBe(price);
  expect(dispatchCommand(home, 1, 'wonder', ['spire'])).toBeFalsy();
  expect(wonderCost(home, 'altar')).toBe(9 * price);
  // Who earns less by now pays less.
  realm.takings = day(3e6);
  expect(wonderCost(home, 'altar')).toBe(3 * price);
});

test('one good minute moves no price before its reader’s eyes, and a city that has grown pays by what it earns', () => {
  const { city } = shop();
  minutes(city, 120, 100);
  const price = wonderCost(city, 'altar');
  minutes(city, 1, 550);
  expect(steadyIncome(city)).toBeCloseTo(115);
  expect(wonderCost(city, 'altar') / price).toBeLessThan(1.02);
  minutes(city, 30, 500);
  expect(wonderCost(city, 'altar') / price).toBeGreaterThan(3);
  minutes(city, 60, 500);
  expect(wonderCost(city, 'altar') / price).toBeGreaterThan(4);
});

test.each<[string, (minute: number) => number]>([
  ['wavers', (minute) => 1000 + 300 * Math.sin(minute / 12)],
  ['is poor for half an hour', (minute) => (minute % 240 < 30 ? 0 : 1000)],
])('whoever reads a price finds it again half an hour later while his city %s', (_, earned) => {
  const { city } = shop();
  const prices = Array.from({ length: 480 }, (_each, minute) => {
    minutes(city, 1, earned(minute));
    return priceIncome(city);
  });
  const moves = prices.slice(240).map((price, i) => price / (prices[210 + i] ?? 0));
  expect(Math.max(...moves, ...moves.map((move) => 1 / move))).toBeLessThan(1.06);
});

test('a price that has moved by one step since it was read is still paid as it was read', () => {
  for (let gold = 100; gold < 1e10; gold *= 1.003) {
    const read = roundPrice(gold);
    expect(agreedPrice(Math.max(read, roundPrice(gold * 1.003)), read)).toBe(read);
  }
});

test('the tax on one great purse makes no wonder dearer for long', () => {
  const { city } = shop();
  minutes(city, 120, 100);
  const price = wonderCost(city, 'altar');
  minutes(city, 1, 5000);
  minutes(city, 30, 100);
  expect(wonderCost(city, 'altar') / price).toBeLessThan(1.2);
});

/** Gold that each of six heroes earns in a minute, and leaves in the shops. */
const LIVING = 80;

function trade(city: City, count: number, more = 0): void {
  for (let n = 0; n < count; n++) {
    for (const hero of city.heroes) {
      hero.gold += LIVING;
      heroPays(city, hero, LIVING + more, -1, 'shop');
    }
    minutes(city, 1);
  }
}

function night(city: City): number {
  const [report] = catchUp(structuredClone(city), 4 * HOUR_S, 8 * HOUR_S, false).cities;
  return report ? report.tax + report.sales : 0;
}

test.each<[string, (city: City) => void]>([
  [
    'the loot that raiders spend',
    (city) => {
      for (const hero of city.heroes) hero.raid = 4;
      dispatchCommand(city, 0, '_raidBack', [4, { gold: 100_000, goods: {}, mats: {} }, 0, 'Foe', false]);
      trade(city, 10, 300);
    },
  ],
  [
    'what a boss brought, and one hero spends at a blow',
    (city) => {
      const [hero] = city.heroes;
      if (!hero) return;
      hero.gold += 30_000;
      trade(city, 1);
      heroPays(city, hero, 30_000, -1, 'shop');
      trade(city, 9);
    },
  ],
  [
    'the tax on what a boss carried',
    (city) => {
      minutes(city, 1, 20_000);
      trade(city, 9);
    },
  ],
])('neither the night nor prices go on with gold that came once: %s', (_, comes) => {
  const { city } = shop();
  city.heroes = [30, 30, 30, 30, 30, 30].map((level) => newHero(city, level, 'warrior', 'normal'));
  trade(city, 60);
  const [usual, price] = [night(city), wonderCost(city, 'altar')];
  expect(usual).toBeGreaterThan(0);
  comes(city);
  expect(night(city) / usual).toBeLessThan(1.4);
  expect(wonderCost(city, 'altar') / price).toBeLessThan(1.4);
  trade(city, 30);
  expect(wonderCost(city, 'altar') / price).toBeLessThan(1.3);
});

test('what one hero has saved for pays once, however many nights come after it', () => {
  const nights = (gold: number): number => {
    const { city } = shop();
    city.heroes = [30, 30, 30, 30, 30, 30].map((level) => newHero(city, level, 'warrior', 'normal'));
    trade(city, 60);
    const [hero] = city.heroes;
    if (hero) hero.gold += gold;
    if (hero && gold) heroPays(city, hero, gold, -1, 'shop');
    let sum = 0;
    for (let n = 0; n < 8; n++) {
      trade(city, 5);
      const [report] = catchUp(city, 4 * HOUR_S, 8 * HOUR_S, false).cities;
      sum += report ? report.tax + report.sales : 0;
    }
    return sum;
  };
  const again = (nights(60_000) - nights(0)) / 60_000;
  expect(again).toBeGreaterThan(0.5);
  expect(again).toBeLessThan(1.2);
});
