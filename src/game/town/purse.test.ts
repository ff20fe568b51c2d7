import { expect, test } from 'vitest';
import { steadyIncome } from '../../core/formulas/income';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { wonderCost } from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { minuteTick } from '../step/minute';
import { changeOffer, goodBasePrice, stewardBuys } from './goods';
import { giftPrice, giveGift } from './lord';
import { heroPays } from './purse';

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

test('a quiet half hour makes no wonder cheaper, and days of poverty do', () => {
  const { city } = shop();
  minutes(city, 480, 100);
  // It has grown since.
  minutes(city, 60, 1000);
  const price = wonderCost(city, 'altar');
  minutes(city, 30);
  expect(steadyIncome(city)).toBe(0);
  expect(wonderCost(city, 'altar')).toBeGreaterThan(0.9 * price);
  minutes(city, 1000);
  expect(wonderCost(city, 'altar')).toBeLessThan(0.2 * price);
});
