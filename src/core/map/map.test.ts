/*
 * Holds the generated map to recorded numbers and checks the rules that cities, sites and land
 * claims follow on it. Heights, regions and rivers are boiled down by fingerprint, so a changed
 * seed, constant or order of random draws shows up as a different number. The site and territory
 * cases stand on ground that findHex scans for, with cities placed relative to the hex it returns.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../rand';
import { landOfCities, normSiteLand, siteHexes, spoilHexes, spoilPairs, territoryMap, type WorldCity } from './land';
import { regionAt, regionList } from './regions';
import { riverList } from './rivers';
import { fxText, pickSite, siteCheck, siteTraits, tripFactor } from './sites';
import { hexAt, hexCenter, hexDist, hexKey, hexRing, hexSite, homeGrid, SITE_HEXES, terrainHeight } from './terrain';

/** A short number for a long list, so that no part of it can change unseen. */
const fingerprint = (values: Iterable<number>): number => {
  // Values are rounded to four decimals and mixed in by order: [1, 2] gives 10000, then 310000 +
  // 20000 = 330000, while [2, 1] gives 630000. Math.imul and | 0 keep h a signed 32-bit number,
  // which is why expected values can be negative.
  let h = 0;
  for (const v of values) h = (Math.imul(h, 31) + Math.round(v * 1e4)) | 0;
  return h;
};

describe('the map is the same everywhere', () => {
  it('in its heights, regions and rivers', () => {
    const { h, sea } = homeGrid();
    expect([fingerprint(h), fingerprint(sea)]).toEqual([-1353900329, -1421060768]);
    expect(regionList()[0]?.name).toBe('Korarael');
    expect([regionList().length, fingerprint(regionList().flatMap(({ x, y }) => [x, y]))]).toEqual([51, -507891088]);
    expect([riverList().length, fingerprint(riverList().flatMap(({ pts, w }) => [w, ...pts]))]).toEqual([
      81, 415706714,
    ]);
    expect(terrainHeight(1800, 500, false)).toBeCloseTo(0.232086251581, 9);
  });

  it('and no city of the home continent lies in a region of the east', () => {
    // Home regions come first in the list and lie west of 1000, the far ones start at 1000, so
    // this count is also the first index of a far region.
    const home = regionList().filter(({ x }) => x < 1000).length;
    for (let x = 200; x <= 800; x += 50) expect(regionAt(x, 500)).toBeLessThan(home);
  });
});

it('finds the hex of a point, and rings in their order', () => {
  for (const [q, r] of [
    [0, 0],
    [7, -3],
    [-12, 40],
  ] as const) {
    const { x, y } = hexCenter(q, r);
    expect(hexAt(x, y)).toEqual({ q, r });
  }
  expect(Object.is(hexAt(0, 0).q, 0) && Object.is(hexAt(-0.1, 0).q, 0)).toBe(true);
  expect(hexRing(5, 5, 1)[0]).toEqual([4, 6]);
  // Nearest first: 1 + 6 + 12 + 18 = 37 hexes. Stored land refers to tiles by their index in this
  // list, so its order is part of the record format.
  expect(SITE_HEXES.map(([q, r]) => hexDist(0, 0, q, r)).join('')).toBe(
    `0${'1'.repeat(6)}${'2'.repeat(12)}${'3'.repeat(18)}`,
  );
});

/** The first hex of the home continent that a test accepts. */
function findHex(test: (q: number, r: number) => boolean): [number, number] {
  for (let y = 100; y < 900; y += 11) {
    for (let x = 100; x < 900; x += 13) {
      const { q, r } = hexAt(x, y);
      if (test(q, r)) return [q, r];
    }
  }
  throw new Error('no such hex');
}

describe('sites', () => {
  const [q, r] = findHex((hq, hr) => siteCheck(hq, hr, []) === null);
  const at = (dq: number) => [hexCenter(q + dq, r)];

  // The checks are functions, so that they run inside their own test. A city one hex away refuses
  // the site, one two hexes away doesn't; the last row passes hex keys instead of a list of
  // cities.
  it.each([
    ['a fraction', () => siteCheck(q + 0.5, r, []), 'bounds'],
    ['the edge of the map', () => siteCheck(0, 0, []), 'bounds'],
    ['open water', () => siteCheck(...findHex((hq, hr) => hexSite(hq, hr).cls === 'water'), []), 'water'],
    ['the heights', () => siteCheck(...findHex((hq, hr) => hexSite(hq, hr).cls === 'mountain'), []), 'mountain'],
    ['another city', () => siteCheck(q, r, at(0)), 'near'],
    ['a city next door', () => siteCheck(q, r, at(1)), 'near'],
    ['a city beyond a free hex', () => siteCheck(q, r, at(2)), null],
    ['free land', () => siteCheck(q, r, new Set([hexKey(q + 3, r)])), null],
  ])('on %s', (_, check, answer) => {
    expect(check()).toBe(answer);
  });

  it('are picked among others, with room', () => {
    const cities: { x: number; y: number }[] = [];
    // Each pick joins the list that the next one must respect. The check goes through hexAt
    // because pickSite rounds its coordinates, and they must still fall in a hex that passes.
    for (const random = mulberry32(5); cities.length < 30; ) {
      const place = pickSite(cities, random);
      if (!place) throw new Error('no room');
      const { q: pq, r: pr } = hexAt(place.x, place.y);
      expect(siteCheck(pq, pr, cities)).toBeNull();
      cities.push(place);
    }
    expect(cities[0]?.x).toBeLessThan(801);
  });

  it('have traits that shorten or lengthen the way', () => {
    const steppe = findHex((hq, hr) => {
      const { x, y } = hexCenter(hq, hr);
      return siteCheck(hq, hr, []) === null && siteTraits(x, y).includes('steppe');
    });
    const place = hexCenter(...steppe);
    // Among the traits only steppe changes out, and inn belongs to desert, which can't occur
    // together with steppe; so both factors are exact whatever else the place has.
    expect(tripFactor(place, undefined, false)).toBe(0.85);
    expect(tripFactor(undefined, place, true)).toBe(1);
    expect(fxText('out', 0.85).good).toBe(true);
    expect(fxText('def', -0.06).good).toBe(false);
  });
});

describe('territory', () => {
  const [q, r] = findHex((hq, hr) =>
    [0, 1, 2, 3, 4].every((n) => hexRing(hq, hr, n).every(([a, b]) => hexSite(a, b).cls !== 'water')),
  );
  const city = (id: number, dq: number, hall: number, more: Partial<WorldCity> = {}): WorldCity => ({
    id,
    q: q + dq,
    r,
    hall,
    ...more,
  });
  /** The hex halfway between two cities that stand two hexes apart. */
  const middle = (cities: WorldCity[], spoils?: [number, number][]) =>
    territoryMap(cities, 3, spoils).get(hexKey(q + 1, r));

  // Both cities are one hex from the tile. Halls 6 and 8 are close enough to dispute it, 5 and 8
  // are not; own names the holder, con the rivals by rising id. A pair [1, 2] is a banner of city
  // 1 over city 2.
  it.each([
    ['equals dispute it', [city(1, 0, 6), city(2, 2, 8)], undefined, { own: 2, con: [1, 2] }],
    ['a lead of three levels settles it', [city(1, 0, 5), city(2, 2, 8)], undefined, { own: 2 }],
    ['allies share by strength', [city(1, 0, 6, { ally: 4 }), city(2, 2, 8, { ally: 4 })], undefined, { own: 2 }],
    ['among equals the older city holds it', [city(9, 0, 6), city(2, 2, 6)], undefined, { own: 2, con: [2, 9] }],
    ['a banner wins it', [city(1, 0, 6), city(2, 2, 8)], [[1, 2]], { own: 1, lost: [2] }],
    [
      'two banners cancel out',
      [city(1, 0, 6), city(2, 2, 8)],
      [
        [1, 2],
        [2, 1],
      ],
      { own: 2, con: [1, 2] },
    ],
  ] as [string, WorldCity[], [number, number][] | undefined, object][])('%s', (_, cities, spoils, claim) => {
    expect(middle(cities, spoils)).toEqual(claim);
  });

  it.each([
    ['what they dispute', [city(1, 0, 6), city(2, 2, 8)], true],
    ['though his own banner hung there', [city(1, 0, 6), city(2, 2, 8, { sp: [{ id: 1, until: 50 }] })], true],
    ['nothing where the stronger one holds it anyway', [city(1, 0, 5), city(2, 2, 8)], false],
    ['nothing from somebody far away', [city(1, 0, 6), city(2, 30, 8)], false],
  ])('a victory brings the winner %s', (_, cities, some) => {
    // spoilHexes forecasts the gain before the victory. The victory is then played by hand: city 1
    // gets a banner over city 2 that runs past time 20, other cities lose theirs, and the land won
    // must match the forecast.
    const n = spoilHexes(cities, 20, 1, 2);
    const sp = [{ id: 2, until: 50 }];
    const after = cities.map((one) => (one.id === 1 ? { ...one, sp } : { ...one, sp: [] }));
    expect([n > 0, n]).toEqual([some, landOfCities(after, 20).get(1)?.won?.length ?? 0]);
  });

  it('gives each city its tiles in the form that it stores', () => {
    const cities = [city(1, 0, 4), city(2, 2, 4)];
    const land = siteHexes(territoryMap(cities), cities[0] as WorldCity);
    expect(land.own[0]).toBe(0);
    expect(land.con).toContain(SITE_HEXES.findIndex(([a, b]) => a === 1 && b === 0));
    expect(normSiteLand(JSON.parse(JSON.stringify(land)))).toEqual(land);
  });

  it('hangs banners only between neighbours, and only for a time', () => {
    const won = (id: number, until: number) => ({
      sp: [
        { id, until },
        { id, until },
      ],
    });
    // At time 20 the banner of city 2 has run out, and city 3 stands too far away. City 1 lists
    // its banner twice, yet the pair comes out once.
    const cities = [city(1, 0, 4, won(2, 50)), city(2, 3, 4, won(1, 10)), city(3, 30, 4, won(1, 50))];
    expect(spoilPairs(cities, 20)).toEqual([[1, 2]]);
  });

  // The centre 0 joins own unless con holds it, a tile in con leaves own, and doubles and whatever
  // is no index of the 37 tiles are dropped. A fractional or far-off position voids the whole
  // record.
  it.each([
    [
      { q: 1, r: 2, own: [3, 3, 1], con: [1] },
      { q: 1, r: 2, own: [0, 3], con: [1] },
    ],
    [
      { q: 1, r: 2, own: [0, 99, 'x', 4], con: [0] },
      { q: 1, r: 2, own: [4], con: [0] },
    ],
    [{ q: 1.5, r: 2, own: [] }, null],
    [{ q: 1, r: 2000, own: [] }, null],
    ['land', null],
  ])('cleans the record %j', (record, land) => {
    expect(normSiteLand(record)).toEqual(land);
  });
});
