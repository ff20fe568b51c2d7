import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { casinoPotCap, casinoRefresh, casinoStake, fundCasino, gambleAtCasino, setCasino } from './casino';

const HALL = 4;

function hallCity() {
  const city = newCity(11);
  Object.assign(city.plots[HALL] ?? {}, { type: 'casino', level: 2 });
  city.treasury = 10_000;
  const hero = Object.assign(newHero(city, 30, 'gambler', 'normal'), { gold: 2000, goal: { k: 'gamble', plot: HALL } });
  city.heroes = [hero];
  casinoRefresh(city);
  return { city, hero };
}

it('no gold appears or vanishes at the tables', () => {
  const { city, hero } = hallCity();
  expect(casinoStake(city)).toBe(20);
  expect(casinoPotCap(city)).toBe(2000);
  expect(fundCasino(city, 5000)).toBeUndefined();
  for (let n = 0; n < 4000; n++) {
    hero.gold += 20;
    gambleAtCasino(city, hero);
  }
  const { cas } = city;
  expect(cas).toMatchObject({ n: 4000, in: 80_000, big: 0 });
  expect(cas?.wins).toBeGreaterThan(5);
  expect(cas?.pot).toBeLessThanOrEqual(2000);
  expect((cas?.pot ?? 0) + (cas?.house ?? 0) + (cas?.paid ?? 0)).toBe(85_000);
  expect(hero.gold + city.treasury + (cas?.pot ?? 0)).toBe(2000 + 10_000 + 80_000);
  expect(hero.dole, 'the Grand Prize came from the lord').toBe(5000);
});

it('whoever lacks the stake, or finds the hall gone, gets up at once', () => {
  const { city, hero } = hallCity();
  setCasino(city, 3000, null);
  gambleAtCasino(city, hero);
  expect(hero).toMatchObject({ gold: 2000, timer: 0.5 });
  setCasino(city, null, null);
  Object.assign(city.plots[HALL] ?? {}, { type: null, level: 0 });
  gambleAtCasino(city, hero);
  expect(hero).toMatchObject({ gold: 2000, timer: 0.5 });
  expect(city.cas?.n).toBe(0);
});

it('refusals change nothing', () => {
  const { city } = hallCity();
  const before = structuredClone(city);
  expect(fundCasino(city, 20_000)).toBeTypeOf('string');
  expect(fundCasino(city, Number.NaN)).toBeTypeOf('string');
  expect(city).toEqual(before);
  expect(setCasino(newCity(1), 5, 5)).toBe('Build a Gambling Hall first.');
});
