/*
 * Checks how a city's lasting effects are joined from its place, its land and its lent powers, and
 * that a remembered result gives way once any of these changes. Cities come from fixed seeds, are
 * altered directly in their fields and then asked again, so each expectation follows from the
 * state just set. The later tests pin the land, improvement and map boss tables with plain
 * numbers.
 */
import { describe, expect, it } from 'vitest';
import {
  IMPROVEMENTS,
  improvementFit,
  improvementOutput,
  RESOURCE_BY_ID,
  resourceEffect,
  siteEffects,
} from '../map/hexres';
import { mapBoss } from '../map/land';
import { pickSite, siteFx } from '../map/sites';
import { pickSkySite } from '../map/skysites';
import { hexAt, SITE_HEXES } from '../map/terrain';
import { mulberry32 } from '../rand';
import { newCity } from '../state/newcity';
import type { City } from '../types/city';
import { cityMods } from './citymods';

/**
 * The copy is a new object, so the WeakMap behind cityMods has no entry for it and its effects are
 * worked out from scratch.
 */
const reload = (city: City): City => JSON.parse(JSON.stringify(city));

/** A city on the map that holds all the land around it. */
function landed(seed: number): City {
  const city = newCity(seed);
  const site = pickSite([], mulberry32(seed)) as { x: number; y: number };
  city.site = site;
  city.terr = { ...hexAt(site.x, site.y), own: SITE_HEXES.map((_, i) => i) };
  return city;
}

describe('a city’s lasting effects', () => {
  it('are none without a place', () => {
    const { bossDmg, ...fx } = cityMods(newCity(1));
    expect([bossDmg, fx.tax, fx.happy, fx.siegeN]).toEqual([1, 1, 0, 1]);
  });

  it('join the place and its land, and follow every change', () => {
    const city = landed(4);
    const place = siteFx(city.site?.x ?? 0, city.site?.y ?? 0);
    const land = siteEffects(city.terr);
    expect(cityMods(city).tax).toBe(place.tax * land.tax);
    expect(cityMods(city).happy).toBe(place.happy + land.happy);
    // Compares identity, not content: while nothing has changed, the very same object must come
    // back.
    expect(cityMods(city)).toBe(cityMods(city));

    const steps: ((c: City) => void)[] = [
      (c) => {
        c.tes = [1, 2, 3, 4, 5, 6].map((i) => ({ i, id: 'market', lv: 1, g: 0 }));
      },
      (c) => {
        // The rows change in place, which is noticed only because the cache keeps its own copies
        // of them.
        for (const row of c.tes ?? []) row.lv = 3;
      },
      (c) => {
        // Land is compared by reference, so it must be replaced as a whole to count as changed.
        c.terr = { ...hexAt(c.site?.x ?? 0, c.site?.y ?? 0), own: [0] };
      },
      (c) => {
        // The site object stays the same and only its fields change; they are compared one by one.
        if (c.site) Object.assign(c.site, pickSite([c.site], mulberry32(9)));
      },
    ];
    for (const change of steps) {
      const before = cityMods(city);
      change(city);
      expect(cityMods(city)).not.toBe(before);
      expect(cityMods(reload(city))).toEqual(cityMods(city));
    }
  });

  it('hold what the powers of the New Realm lend, while they lend it', () => {
    const realm = newCity(2, 1);
    realm.site = { x: 0, y: 0, spot: 'pass' };
    expect(cityMods(realm).warp).toBe(0.7);
    realm.pvp = { team: [], tac: 'charge', hill: 0.2, keep: { t: [0, 0], b: 0.1 } };
    realm.throne = { id: 'trader', end: 100 };
    // Hill 0.2, keep 0.1 and the trader's 0.1 multiply to 1.452. The title leaves experience
    // alone, hence 1.32 below.
    expect(cityMods(realm).tax).toBeCloseTo(1.2 * 1.1 * 1.1);
    expect(cityMods(realm).xp).toBeCloseTo(1.2 * 1.1);
    // A title holds only while its end lies after the city's time, so at 100 it is already over.
    realm.time = 100;
    expect(cityMods(realm).tax).toBeCloseTo(1.2 * 1.1);
    // In the New Realm a place in the sky goes before the site on the ground, whose 0.7 no longer
    // counts.
    realm.sky = pickSkySite([], mulberry32(1)) ?? undefined;
    expect(cityMods(realm).warp).not.toBe(0.7);
    expect(cityMods(reload(realm))).toEqual(cityMods(realm));
  });
});

describe('land', () => {
  it('feeds its city up to a limit', () => {
    const effect = (id: string, n: number) => resourceEffect(RESOURCE_BY_ID[id] as never, n);
    // One wood gives 0.98, yet ten give 0.9 and not 0.8: the limit has been reached.
    expect([effect('wood', 10), effect('wood', 1), effect('grain', 3), effect('iron', 9)]).toEqual([0.9, 0.98, 3, 0.1]);
  });

  it('yields only on own tiles beside the city', () => {
    const { terr } = landed(4);
    const everywhere = SITE_HEXES.map((_, i) => ({ i, id: 'market', lv: 2, g: 0 }));
    const yielded = improvementOutput(terr, everywhere).gold ?? 0;
    expect(yielded).toBeGreaterThan(30);
    expect(improvementOutput(terr && { ...terr, own: [0] }, everywhere)).toEqual({});
    expect(improvementOutput(terr, [{ i: 1, id: 'constructor', lv: 1 }])).toEqual({});
  });

  it.each([
    ['port', 'meadow', true, 1],
    ['port', 'meadow', false, null],
    ['mine', 'hills', false, 1],
    ['mine', 'meadow', false, 0.5],
    ['mine', 'mountain', false, null],
  ] as const)('takes a %s on %s (coast: %s) for %s', (id, cls, coast, fit) => {
    // The cast hides that find may return undefined, so each id in the table must exist in
    // IMPROVEMENTS.
    expect(improvementFit(IMPROVEMENTS.find((row) => row.id === id) as never, cls, coast)).toBe(fit);
  });
});

it.each([
  [7, { tier: 0, mon: 'glutton' }],
  [1005, { tier: 1005, mon: 'golem', name: 'Cave Giant', titan: 0, hitMins: 60 }],
  [10_000_003, { tier: 10_000_003, mon: 'boar', name: 'Giant Wild Boar', fights: 0 }],
])('knows the boss of tier %i', (tier, boss) => {
  // Only the listed fields are compared; the boss may carry others.
  expect(mapBoss(tier)).toMatchObject(boss);
});
