import { beforeEach, describe, expect, it } from 'vitest';
import { linkRealm } from '../../core/formulas/formulas';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { BuildingId } from '../../core/tables/buildings';
import { SKIN_TIERS, skinsOfClass } from '../../core/tables/skins';
import { mercHitShare, mercPrice } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { basicWishes } from './shoplist';
import { heroBuy } from './shopping';

const SHOPS = ['blacksmith', 'armorer', 'alchemist', 'academy', 'workshop', 'anvil', 'epic', 'gym', 'school'] as const;
const plotOf = (shop: (typeof SHOPS)[number]): number => SHOPS.indexOf(shop) + 1;

let city: City;
let hero: Hero;

beforeEach(() => {
  city = newCity(9, 1);
  SHOPS.forEach((type, i) => {
    city.plots[i + 1] = { type, level: 5, revenue: 0, builtAt: 0 };
  });
  city.mats = { scale: 20, frost: 20, void: 20 };
  hero = newHero(city, 40, 'warrior', 'normal');
  hero.gold = 1e9;
  hero.hp = heroMaxHp(city, hero) / 2;
  city.heroes.push(hero);
});

const health = (): number => Math.round((100 * hero.hp) / heroMaxHp(city, hero));

describe('heroBuy', () => {
  it.each([
    ['armor', 'armorer', {}, 'armor', 4, 50],
    ['promote', 'academy', {}, 'rank', 1, 100],
    ['rune', 'blacksmith', { weapon: 5, armor: 5 }, 'rune', 1, 50],
    ['weapon', 'workshop', { weapon: 5 }, 'weapon', 6, 50],
    ['armor', 'epic', { armor: 8 }, 'armor', 9, 50],
    ['str', 'gym', {}, 'fs', 1, 50],
    ['plus', 'anvil', { weapon: 5, plus: 2 }, 'plus', 3, 50],
    ['potion', 'alchemist', {}, 'potions', 6, 50],
  ] as const)('sells %s at the %s', (item, shop, state, field, value, share) => {
    Object.assign(hero, state);
    hero.hp = heroMaxHp(city, hero) / 2;
    const { treasury } = city;
    heroBuy(city, hero, item, plotOf(shop), 1);
    expect(hero[field]).toBe(value);
    expect(health()).toBe(share);
    expect(city.treasury - treasury).toBeCloseTo(1e9 - hero.gold, 0);
  });

  it.each([
    [
      'the shop is gone',
      'weapon',
      () => (city.plots[plotOf('blacksmith')] = { type: null, level: 0, revenue: 0, builtAt: 0 }),
    ],
    ['the gold is gone', 'weapon', () => (hero.gold = 5)],
    ['the smith has nothing better', 'weapon', () => (hero.weapon = 5)],
  ])('sells nothing when %s', (_, item, change) => {
    change();
    const before = structuredClone(hero);
    expect(heroBuy(city, hero, item, plotOf('blacksmith'), 1)).toBeUndefined();
    expect(hero).toEqual(before);
  });

  it.each([
    ['a hired sword', 0, false, 1, 1],
    ['a drone, once that is known', 1, true, 1.5, 1.25],
  ] as const)('sends %s for the same price', (_, center, drone, strength, body) => {
    const put = (plot: number, type: BuildingId, level: number) =>
      (city.plots[plot] = { type: level ? type : null, level, revenue: 0, builtAt: 0 });
    put(20, 'merc', 1);
    put(21, 'spacetech', center);
    heroBuy(city, hero, 'merc', 20, 1);
    expect([hero.merc?.d === 1, hero.merc?.p]).toEqual([drone, mercHitShare(1) * strength]);
    expect((hero.merc?.max ?? 0) / heroMaxHp(city, hero)).toBeCloseTo(0.6 * body, 2);
    expect(hero.spent).toBe(mercPrice(hero.level));
  });

  it('counts what was forged and uses up its materials', () => {
    hero.weapon = 5;
    heroBuy(city, hero, 'weapon', plotOf('workshop'), 1);
    expect(city.forged).toEqual({ weapon6: 1 });
    expect(city.mats).toEqual({ scale: 17, frost: 20, void: 20 });
  });

  it.each([
    ['scales first', { scale: 3, void: 20 }, 6, { scale: 0, void: 20 }],
    ['four Void Essences for each that is missing', { scale: 1, void: 9 }, 6, { scale: 0, void: 1 }],
    ['nothing when they are too few', { scale: 1, void: 7 }, 5, { scale: 1, void: 7 }],
  ])('forges a weapon of three scales from %s', (_, mats, weapon, left) => {
    city.mats = mats;
    hero.weapon = 5;
    heroBuy(city, hero, 'weapon', plotOf('workshop'), 1);
    expect([hero.weapon, city.mats]).toEqual([weapon, left]);
  });

  it.each([
    ['weapon', 'blacksmith', { weapon: 3 }],
    ['armor', 'armorer', { armor: 3 }],
    ['rune', 'blacksmith', { weapon: 5, armor: 5 }],
  ] as const)('sells %s in the New Realm as well as its namesake at home would', (item, shop, gear) => {
    const root = newCity(3);
    root.realm = city;
    linkRealm(root);
    city.plots[plotOf(shop)] = { type: shop, level: 1, revenue: 0, builtAt: 0 };
    Object.assign(hero, gear);
    const wanted = () => basicWishes(city, hero).some((wish) => wish.item === item && wish.plot === plotOf(shop));
    expect(wanted()).toBe(false);
    root.plots[9] = { type: shop, level: 8, revenue: 0, builtAt: 0 };
    expect(wanted()).toBe(true);
    const before = [hero.weapon, hero.armor, hero.rune ?? 0];
    heroBuy(city, hero, item, plotOf(shop), 1);
    expect([hero.weapon, hero.armor, hero.rune ?? 0]).not.toEqual(before);
  });

  it('asks for a look what the wardrobe shows', () => {
    const [skin] = skinsOfClass('warrior');
    city.cosm.skins = skin ? [skin.id] : [];
    city.priceMul = 1.5;
    heroBuy(city, hero, 'skin', 0, city.priceMul);
    expect([hero.skin, hero.spent]).toEqual([skin?.id, 1.5 * SKIN_TIERS[0].gold]);
  });

  it('teaches skills in order until the school has no more', () => {
    for (let n = 0; n < 6; n++) heroBuy(city, hero, 'skill', plotOf('school'), 1);
    expect(hero.sk).toHaveLength(4);
    expect(hero.skT).toEqual([0, 0, 0, 0]);
  });

  it('never lets a hero want what the shop then refuses', () => {
    for (let n = 0; n < 400; n++) {
      const [wish] = basicWishes(city, hero).sort((a, b) => a.price - b.price);
      if (!wish) return;
      const { gold } = hero;
      heroBuy(city, hero, wish.item, wish.plot, 1);
      expect(hero.gold, wish.item).toBeLessThan(gold);
      hero.gold = 1e15;
    }
    expect.unreachable('there is always something left to buy');
  });
});
