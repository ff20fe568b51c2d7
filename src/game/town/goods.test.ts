import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { GOOD_BY_ID, GOODS } from '../../core/tables/goods';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { normalizeRoot } from '../saves/migrate';
import {
  adInterest,
  adLeft,
  adPrice,
  announceGood,
  bestAdGood,
  changeOffer,
  goodBasePrice,
  goodOffer,
  goodPrice,
  stewardBuys,
  useStoredGood,
  zoneGoodsPull,
} from './goods';

let city: City;
let hero: Hero;
beforeEach(() => {
  city = newCity(3);
  city.treasury = 1e6;
  const [first] = city.heroes;
  if (!first) throw new Error('no hero');
  hero = first;
  hero.trait = 'normal';
});

function refused(command: () => unknown, key: string, params = {}): void {
  const before = JSON.stringify(city);
  expect(command()).toBe(t(key, params));
  expect(JSON.stringify(city)).toBe(before);
}

describe('prices', () => {
  it('follow the best land and the income, in round numbers', () => {
    expect(goodBasePrice(city, 'sand')).toBe(90);
    city.incomeHist = [{ tax: 24_680, shop: 0, service: 0, spent: 0, upkeep: 0 }];
    expect(goodBasePrice(city, 'sand')).toBe(12_000);
    expect(goodBasePrice(city, 'tome')).toBe(18_000);
  });

  it('climb and fall by steps, and stop at both ends', () => {
    const seen: number[] = [];
    for (const way of [1, 1, 1, 1, 1, 1, 0, -1, -1, -1, -1, -1, -1, -1]) {
      changeOffer(city, 'sand', way);
      seen.push(goodOffer(city, 'sand'));
    }
    expect(seen).toEqual([1.25, 1.5, 2, 3, 5, 5, 5, 3, 2, 1.5, 1.25, 1, 0, 0]);
  });
});

describe('the crier', () => {
  it('wants an offer, a free board and his pay', () => {
    refused(() => announceGood(city, 'toString'), 'game.err.unknownGood');
    city.offers['sand'] = 0;
    refused(() => announceGood(city, 'sand'), 'game.actions.priceFirst');
    city.offers['sand'] = 2;
    const cost = adPrice(city, 'sand');
    city.treasury = cost - 1;
    refused(() => announceGood(city, 'sand'), 'game.err.noGoldCost', { cost });
    city.treasury = cost;
    expect(announceGood(city, 'sand')).toBeUndefined();
    expect(city).toMatchObject({ treasury: 0, ads: { sand: 720 } });
    refused(() => announceGood(city, 'sand'), 'game.actions.adRunning');
  });

  it('hangs his notices in both cities, and for as long', () => {
    const realm = newCity(4, 1);
    city.realm = realm;
    city.time = 400_000;
    normalizeRoot(city);
    realm.treasury = 1e6;
    announceGood(city, 'tome');
    announceGood(realm, 'sand');
    for (const one of [city, realm]) expect([adLeft(one, 'tome'), adLeft(one, 'sand')]).toEqual([720, 720]);
    city.time += 720;
    realm.time += 720;
    for (const one of [city, realm]) expect([adLeft(one, 'tome'), adLeft(one, 'sand')]).toEqual([0, 0]);
  });

  it('draws heroes to where the find is', () => {
    expect(bestAdGood(city, hero)).toBeUndefined();
    city.offers['tome'] = 2;
    for (const id of ['sand', 'tome', 'ley']) announceGood(city, id);
    expect(adInterest(city, hero, 'tome')).toBeCloseTo(1.2);
    expect(bestAdGood(city, hero)).toMatchObject({ id: 'tome', zones: GOOD_BY_ID['tome']?.home[0] });
    expect(zoneGoodsPull(city, hero, 1)).toBeCloseTo(0.144);
    const zone = city.zones[1];
    if (zone) zone.bounty = 5;
    expect(zoneGoodsPull(city, hero, 1)).toBeCloseTo(0.244);
    hero.cls = 'gambler';
    expect(zoneGoodsPull(city, hero, 1)).toBeCloseTo(0.444);
  });
});

describe('using what is in store', () => {
  it.each<[string, number | undefined, string]>([
    ['ley', undefined, 'game.actions.leyAuto'],
    ['orik', undefined, 'maden.err.useMat'],
    ['sand', undefined, 'game.actions.noBuild'],
    ['sand', 5, 'game.actions.noBuild'],
    ['sand', 46, 'game.actions.heroHome'],
    ['tome', undefined, 'game.actions.pickHero'],
    ['tome', 999, 'game.actions.pickHero'],
  ])('refuses %s on %s', (id, target, key) => {
    for (const good of GOODS) city.goods[good.id] = 1;
    city.plots[46] = { type: 'home', level: 1, revenue: 0, builtAt: 0, build: { end: 60, to: 2 } };
    refused(() => useStoredGood(city, id, target), key);
  });

  it('takes one piece for each use', () => {
    const { icon, name } = GOOD_BY_ID['drum'] ?? {};
    refused(() => useStoredGood(city, 'drum'), 'game.actions.noStock', { icon, name });
    Object.assign(city.goods, { drum: 2, sand: 6, tome: 2 });
    useStoredGood(city, 'drum');
    city.time = 180;
    useStoredGood(city, 'drum');
    expect(city.buffs).toEqual({ drum: 600 });
    for (const [plot, end] of [
      [3, 800],
      [4, 2000],
      [5, 2000],
    ] as const) {
      city.plots[plot] = { type: 'inn', level: 1, revenue: 0, builtAt: 0, build: { end, to: 2 } };
    }
    useStoredGood(city, 'sand');
    expect([3, 4, 5].map((plot) => city.plots[plot]?.build?.end)).toEqual([800, 1400, 2000]);
    // No more than the work takes.
    useStoredGood(city, 'sand', 5, 9);
    expect(city.plots[5]?.build?.end).toBeLessThan(city.time);
    refused(() => useStoredGood(city, 'sand', 5), 'game.actions.noBuild');
    hero.xp = 0;
    // No more than there are.
    useStoredGood(city, 'tome', hero.id, 9);
    expect(hero.level).toBe(2);
    expect(city.goods).toEqual({ drum: 0, sand: 1, tome: 0 });
  });
});

it('sells to the Steward until the treasury is empty; the hero keeps the rest', () => {
  hero.goods = { sand: 3, tome: 1, drum: 1 };
  hero.gold = 0;
  city.offers['drum'] = 0;
  const price = goodPrice(city, 'sand');
  city.treasury = 2 * price + 1;
  stewardBuys(city, hero);
  expect(hero).toMatchObject({ gold: 2 * price, goods: { sand: 1, tome: 1, drum: 1 } });
  expect(city).toMatchObject({ treasury: 1, goods: { sand: 2 }, income: { spent: 2 * price } });
  city.treasury = 1e6;
  city.offers['drum'] = 1;
  stewardBuys(city, hero);
  expect(hero.goods).toBeUndefined();
});
