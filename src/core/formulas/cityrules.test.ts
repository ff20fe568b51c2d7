/*
 * Pins the rules that are asked of a whole city: warping and housing heroes, walking its streets,
 * what it earns while nobody plays, and the odds in its zones. Most tests start from a new city,
 * write plots, heroes or income minutes straight into it, and compare the answer with a sum that
 * can be done by hand. Trade is measured in units of serviceIncomeRef, so those numbers hold
 * whatever that reference is.
 */
import { describe, expect, it } from 'vitest';
import { t } from '../i18n';
import { newHero } from '../state/hero';
import { newCity } from '../state/newcity';
import type { BuildingId } from '../tables/buildings';
import type { City } from '../types/city';
import { heroZoneOdds, housingCap, incomeAverages, nextZone, routePath, strikeShare, warpCheck } from './cityrules';
import { serviceIncomeRef } from './formulas';
import { steadyIncome } from './income';

function build(city: City, plot: number, type: BuildingId, level: number): void {
  city.plots[plot] = { type, level, revenue: 0, builtAt: 0 };
}

describe('warping a hero', () => {
  it('names the first thing that is missing, in order, until nothing is', () => {
    const city = newCity(1);
    // Level 84 is one short of what warping asks for.
    const hero = newHero(city, 84, 'tank', 'normal');
    const refusals: (string | null)[] = [];
    // Notes the refusal first and mends its cause afterwards, so each entry belongs to the state
    // before its own step. The steps must keep the order of the checks in warpCheck, since only
    // the first failing one is reported.
    const then = (mend: () => void) => {
      refusals.push(warpCheck(city, hero));
      mend();
    };
    then(() => {
      city.realm = newCity(2, 1);
    });
    then(() => build(city, 18, 'warp', 1));
    then(() => {
      // The level is mended and a mission set at once, so the next refusal comes from the mission.
      hero.level = 85;
      hero.mis = 4;
    });
    then(() => {
      delete hero.mis;
      // Four more heroes fill the realm's housing; taking one away in the next step makes room
      // again.
      city.realm?.heroes.push(...Array.from({ length: 4 }, () => newHero(city, 1)));
    });
    then(() => city.realm?.heroes.pop());
    then(() => {
      city.treasury = 1e6;
    });
    then(() => {
      city.goods.ley = 1;
      // The wait is rounded up to whole minutes, so 61 seconds are shown as 2.
      city.warpReady = 61;
    });
    then(() => {
      // A wait of exactly 0 no longer holds the hero back.
      city.time = 61;
    });
    expect(refusals).toEqual([
      t('game.rules.warpNoRealm'),
      t('game.rules.warpNotReady'),
      t('game.rules.warpLevel', { n: 85 }),
      t('game.rules.heroNotReady'),
      t('game.rules.warpNoHousing'),
      t('game.err.noGoldCost', { cost: 150_000 }),
      t('game.rules.warpNoLey', { n: 1 }),
      t('game.rules.warpRecharge', { n: 2 }),
    ]);
    expect(warpCheck(city, hero)).toBeNull();
  });
});

it('houses heroes by castle, houses, inns, homes and families, at home up to 150', () => {
  const city = newCity(1);
  expect(housingCap(city)).toBe(4);
  build(city, 1, 'house', 2);
  build(city, 2, 'inn', 3);
  city.homes = { 46: { o: 1, r: [1, 2], t: 0 } };
  expect(housingCap(city)).toBe(4 + 6 + 6 + 2);
  // Fifteen more houses with 30 places each would bring 18 to 468, so the limit of the home city
  // cuts it to 150.
  for (let plot = 3; plot < 18; plot++) build(city, plot, 'house', 10);
  expect(housingCap(city)).toBe(150);
  // As a city of the New Realm it has no limit, and a house gives one more place per level: 8
  // instead of 6 at level 2, 40 instead of 30 at level 10.
  city.world = 1;
  expect(housingCap(city)).toBe(4 + 8 + 6 + 2 + 15 * 40);
});

describe('a way through the city', () => {
  const radius = ([x, z]: readonly number[]) => Math.hypot(x ?? 0, z ?? 0);

  // Radii 80 and 90 both lie beyond the wall at 53, and 3 and 5 both within the square's border at
  // 11, so no road is needed.
  it.each([
    ['outside the wall', 80, 0, 0, 90],
    ['on the square', 3, 0, 0, 5],
  ])('is straight when both ends lie %s', (_, x0, z0, x1, z1) => {
    expect(routePath(x0, z0, x1, z1)).toEqual([[x1, z1]]);
  });

  it('leaves through the gate that was asked for', () => {
    // The start lies on the first ring road at 180 degrees. The gate angle counts only because the
    // other end is outside the wall.
    const path = routePath(-16.5, 0, 0, 120, 100);
    const gate = path.find((point) => Math.abs(radius(point) - 53) < 1e-3);
    expect(gate).toBeDefined();
    expect((Math.atan2(gate?.[1] ?? 0, gate?.[0] ?? 0) * 180) / Math.PI).toBeCloseTo(100, 3);
    expect(path.at(-1)).toEqual([0, 120]);
  });

  it('follows the ring road between two houses of one ring', () => {
    const path = routePath(22, 0, -22, 1);
    expect(path.length).toBeGreaterThan(6);
    // The last point is the house itself, which stands off the road at a radius of about 22.
    for (const point of path.slice(0, -1)) expect(radius(point)).toBeCloseTo(16.5, 3);
  });

  it('never jumps from road to road without walking round to the gate', () => {
    for (let a = 0; a < 360; a += 7) {
      const rad = (a * Math.PI) / 180;
      const start = [33 * Math.cos(rad), 33 * Math.sin(rad)] as const;
      let [x, z] = start as readonly number[];
      for (const [nx, nz] of routePath(...start, 5, 5)) {
        // The longest step that is allowed for is from the square's border at 11 to the goal at
        // about 7.1 on its far side, some 18 in all. A cut straight across a ring road would be
        // far longer.
        expect(Math.hypot(nx - (x ?? 0), nz - (z ?? 0))).toBeLessThan(21);
        [x, z] = [nx, nz];
      }
    }
  });
});

it('averages income without one-off gains, and caps trade that no city could have', () => {
  const city = newCity(1);
  expect([steadyIncome(city), incomeAverages(city).tax]).toEqual([0, 0]);
  city.incomeHist = [{ tax: 30, mis: 5, ore: 5, shop: 10, service: 20, once: 8, spent: 0, upkeep: 7 }];
  // 30 + 10 + 20 of tax, shop and service, less the 8 that came once. Missions and ore are already
  // within the tax, so hunting is 30 - 5 - 5 = 20.
  expect(steadyIncome(city)).toBe(52);
  expect(incomeAverages(city)).toEqual({ tax: 30, hunt: 20, shop: 10, service: 12, up: 7 });
  city.incomeHist = [{ tax: 0, shop: 3e6, service: 1e6, spent: 0, upkeep: 0 }];
  const { shop, service } = incomeAverages(city);
  expect(shop).toBeLessThan(1000);
  // The cap cuts the trade as a whole and then shares it out, so shop and service keep their ratio
  // of 3 to 1.
  expect(shop / service).toBeCloseTo(3, 9);
});

it.each([
  ['all of it, when it is little', 1, 0, 0, 0, 1],
  ['without what the Steward paid and what the lord gave', 5, 1, 1, 0, 3],
  ['without what heroes took from their savings', 5, 0, 0, -2, 3],
  ['without what they would put aside of it', 5, 2, 0, 1, 10 / 3],
  ['a fair sum, though the Steward bought for nearly all', 5, 4, 0, 0, 1.8],
  ['not all of one great half hour', 50, 0, 0, 0, 10],
])('of trade goes on while nobody plays: %s', (_, trade, dues, back, saved, kept) => {
  const city = newCity(1);
  const usual = serviceIncomeRef(city);
  const books = { dues: dues * usual, back: back * usual };
  // Upkeep and wages have taken half of all that came in.
  const minute = { tax: usual, shop: trade * usual, service: 0, spent: 0, upkeep: ((1 + trade) * usual) / 2, ...books };
  // Two minutes that differ only in the heroes' purses: a rise means they put money aside, a fall
  // that they lived on savings.
  city.incomeHist = [1e6, 1e6 + saved * usual].map((purses) => ({ ...minute, purses }));
  const { shop, up } = incomeAverages(city);
  expect(shop / usual).toBeCloseTo(kept);
  // Upkeep is held to half of the income that is kept. With trade 5 cut to 3, the recorded 3 falls
  // to (1 + 3) / 2 = 2.
  expect(up / usual).toBeCloseTo((1 + kept) / 2);
});

it('pays a city that has just grown for what it is now, and none for one good minute', () => {
  const city = newCity(1);
  const usual = serviceIncomeRef(city);
  const minutes = (count: number, trade: number) =>
    Array.from({ length: count }, () => ({
      tax: 0,
      shop: trade * usual,
      service: 0,
      spent: 0,
      upkeep: (trade * usual) / 3,
    }));
  // Over all thirty minutes trade averages 12 * 1.5 / 30 = 0.6, the sum without guests below; the
  // recent minutes alone give 1.5.
  city.incomeHist = [...minutes(18, 0), ...minutes(12, 1.5)];
  expect(incomeAverages(city).shop / usual).toBeCloseTo(1.5);
  expect(incomeAverages(city).up / usual, 'wages have grown with it').toBeCloseTo(0.4);
  // Market prices hang on the other sum.
  expect(incomeAverages(city, false).shop / usual).toBeCloseTo(0.6);
  // The mean is 33 / 30 = 1.1, so the single minute of 4 must hardly show.
  city.incomeHist = [...minutes(29, 1), ...minutes(1, 4)];
  expect(incomeAverages(city).shop / usual).toBeLessThan(1.2);
});

describe('odds in a zone', () => {
  it('fall from zone to zone and rise with gear and level', () => {
    const city = newCity(1);
    const novice = newHero(city, 1, 'warrior', 'normal');
    const veteran = newHero(city, 40, 'warrior', 'normal');
    veteran.weapon = 5;
    veteran.armor = 5;
    const odds = (hero: typeof novice) => [0, 1, 2, 3, 4].map((zone) => heroZoneOdds(city, hero, zone));
    // Equal neighbours would pass, too: the odds may only never rise from one zone to the next.
    expect(odds(novice)).toEqual([...odds(novice)].sort((a, b) => b - a));
    expect(odds(novice)[0]).toBeGreaterThan(0.5);
    expect(odds(novice)[1]).toBeLessThan(0.8);
    expect(odds(veteran)[3]).toBeGreaterThan(1);
  });

  it('count the loot of the Crimson Moon for more than its dangers', () => {
    const city = newCity(1);
    const hero = newHero(city, 60, 'golem', 'normal');
    const before = heroZoneOdds(city, hero, 3);
    const struck = strikeShare(city, hero, 3);
    const zone = city.zones[3];
    if (zone) zone.moon = true;
    // Harder strikes lower the odds, but the moon's loot divides the toughness, and that must
    // weigh more.
    expect(heroZoneOdds(city, hero, 3)).toBeGreaterThan(before);
    expect(strikeShare(city, hero, 3)).toBeGreaterThan(struck);
    expect(nextZone(city)).toBe(1);
  });
});
