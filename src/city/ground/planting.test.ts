/*
 * Plants whole lands with the real planting code and checks the outcome by rules rather than by
 * exact positions. `planted` gathers sites, ponds and plants for one world; `home` and `realm` are
 * made once at load and shared by most of the tests, so no test may change them. The checks mostly
 * collect offenders and expect an empty list, which makes a failure show what is wrong.
 */
import { expect, test } from 'vitest';
import { OBJECTS } from '../../art/models/objects/registry';
import { BATTLEFIELD, CITY_RADII, GLADES, polarPoint, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { skySite } from '../../core/map/skysites';
import { BELT_RADII, beyondRing, zoneDist } from '../../core/map/zonegeo';
import { DEPTHS_MOUTHS } from '../../core/tables/depths';
import { WORLDS, ZONE_BORDERS } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { zoneRoads } from '../../game/land/isleterrain';
import { atOnce } from '../../settings/slices';
import { RealmIsle } from '../isle/isle';
import type { DecoItem } from '../types';
import { roadTest } from './onroad';
import { type Planting, plantLand } from './planting';
import { type WildView, wildLands, wildPonds, wildSites } from './wildlands';
import { BUSH_DIST, GRASS_DIST, seenUpTo } from './wildplan';

/** The land around a city; the New Realm's on an isle with a cliff and a river. */
function planted(world: 0 | 1, [x, y]: Point = [168, 525]) {
  const { zones } = WORLDS[world];
  const isle = world === 1 ? new RealmIsle(skySite(x, y), zoneRoads(zones)) : null;
  const view: WildView = { zones, isle, places: { tzg: null, cubeGate: null } as WildView['places'] };
  // Sites and ponds come first because `wildLands` takes both. Every land then adds to the same
  // `planting`, and `atOnce` runs the sliced work through before the next one starts.
  const sites = wildSites(view);
  const ponds = wildPonds(view);
  const planting: Planting = { plants: new Map(), drifts: [] };
  for (const land of wildLands(view, sites, ponds)) atOnce(plantLand(land, planting));
  return { zones, isle, sites, ponds, plants: planting.plants, all: [...planting.plants.values()].flat() };
}

const home = planted(0);
const realm = planted(1);
const far = (a: { x: number; z: number }, b: { x: number; z: number }): number => Math.hypot(a.x - b.x, a.z - b.z);

test.each([
  ['home land', home],
  ['New Realm', realm],
])(
  'nothing grows on roads, borders, water or places, or against the wall (%s)',
  (_, { zones, isle, sites, ponds, all }) => {
    const onRoad = roadTest(zones);
    // Keeps the plants that break a rule, so `true` means wrong here.
    const wrong = all.filter((plant) => {
      const { x, z } = plant;
      if ([...sites, ...ponds].some((place) => far(place, plant) < place.room)) return true;
      // Past the ring only zones marked `front` may hold plants, and the wall, road and border
      // rules below are not applied there.
      if (beyondRing(x, z)) return !zones.some((zone) => zone.front && zoneDist(zone, x, z) < 0);
      if (Math.hypot(x, z) < CITY_RADII.wallR + 5 || onRoad(x, z) || isle?.clear(x, z, 6) === false) return true;
      return zones.some(({ border, front }, i) => {
        // NaN fails both comparisons below, so zones without a border, or marked `front`, forbid
        // nothing. Otherwise the bare strip reaches from 1.5 inside the zone's edge to `band`
        // outside it: a plant at -1 is wrong, one at -2 is not.
        const away = border && !front ? zoneDist(zones[i] as (typeof zones)[number], x, z) : Number.NaN;
        return border && away > -1.5 && away < ZONE_BORDERS[border].band;
      });
    });
    // Without a minimum, a land with no plants at all would pass the check for offenders.
    expect(all.length).toBeGreaterThan(3000);
    expect(wrong).toEqual([]);
    for (const zone of zones) {
      expect(all.filter(({ x, z }) => zoneDist(zone, x, z) < 0).length, zone.name).toBeGreaterThan(100);
    }
  },
);

const { centre, room } = BATTLEFIELD;
const glades = GLADES.centres.map((at) => ({ at, room: GLADES.room }));

test.each([
  ['home land', home, [{ at: centre, room }, ...glades]],
  ['New Realm', realm, [{ at: centre, room }]],
])('only grass and flowers grow on battlefields and in glades (%s)', (_, { plants, sites }, fields) => {
  const tall = [...plants].flatMap(([id, items]) => (seenUpTo(id) > GRASS_DIST ? items : []));
  // A site must keep its whole room out of the field, while a plant without `room` counts as a
  // point.
  const inWay = (one: { x: number; z: number; room?: number }): boolean =>
    fields.some(({ at: [x, z], room }) => far(one, { x, z }) < room + (one.room ?? 0));
  expect([...tall, ...sites].filter(inWay)).toEqual([]);
});

test('the catalogue knows everything that is placed', () => {
  for (const { plants, sites } of [home, realm]) {
    const ids = [...plants.keys(), ...sites.flatMap(({ place }) => place.things.map(([id]) => id))];
    expect(ids.filter((id) => !OBJECTS.has(id))).toEqual([]);
  }
});

test('trees stand in groves, and between them the land is open', () => {
  const squares = new Map<string, number>();
  const trees = ['kiraz', 'mese', 'hus'].flatMap((id): readonly DecoItem[] => home.plants.get(id) ?? []);
  const meadow = home.zones[0] as (typeof home.zones)[number];
  for (let x = -160; x < 160; x += 16) {
    // Only squares whose centre is more than 8 inside the first zone are counted. They start at
    // zero, so empty ones are part of the result.
    for (let z = -160; z < 160; z += 16) if (zoneDist(meadow, x + 8, z + 8) < -8) squares.set(`${x},${z}`, 0);
  }
  for (const { x, z } of trees) {
    // Rounds down to the square's lower corner, also below zero: a tree at (20, -5) belongs to
    // `16,-16`. Trees in squares that were not entered above are ignored.
    const key = `${16 * Math.floor(x / 16)},${16 * Math.floor(z / 16)}`;
    const count = squares.get(key);
    if (count !== undefined) squares.set(key, count + 1);
  }
  const counts = [...squares.values()];
  // Over a quarter of the squares must be empty, and at least one must hold four trees or more; an
  // even scatter would fail one or the other.
  expect(counts.filter((count) => count === 0).length).toBeGreaterThan(0.25 * counts.length);
  expect(Math.max(...counts)).toBeGreaterThan(3);
});

test('before the walls each kind of isle has its own woods', () => {
  // Of clouds, crystals, blossoms, frost and embers.
  const sites: readonly Point[] = [[168, 525], [259, 672], [812, 1106], [322, 245], [119, 1064]]; // biome-ignore format: places
  const woods = sites.map((site) => {
    const counts = new Map<string, number>();
    for (const [id, items] of planted(1, site).plants) {
      // Leaves out bushes and whatever is seen no farther than they are.
      if (seenUpTo(id) <= BUSH_DIST) continue;
      for (const { x, z, c } of items) {
        const kind = `${id} ${c ?? ''}`;
        if (Math.hypot(x, z) < BELT_RADII[1] - 8) counts.set(kind, (counts.get(kind) ?? 0) + 1);
      }
    }
    // The most frequent kind near the city, where a kind is the id together with its `c`, so the
    // same plant in another variant counts apart.
    return [...counts].sort((a, b) => b[1] - a[1])[0]?.[0];
  });
  // The set is as large as the list only if no two isles share their commonest kind.
  expect(new Set(woods).size, woods.join()).toBe(sites.length);
});

test('each hunting ground has its seat, and no place stands in the way of another', () => {
  for (const { zones, sites, ponds } of [home, realm]) {
    const bare = zones.filter(({ id }) => !sites.some(({ place }) => place.zone === id));
    expect(bare.map(({ name }) => name)).toEqual([]);
    // These fixed spots belong to the home land alone, and are given a room of 5 below.
    const fixed = zones === home.zones ? [WORLD_BOSS_SPOT, ...DEPTHS_MOUTHS.map(([r, a]) => polarPoint(r, a))] : [];
    const others = [...sites, ...fixed.map(([x, z]) => ({ x, z, room: 5 }))];
    // Rooms may overlap by a tenth: places with rooms 10 and 5 must be at least 13.5 apart. The
    // identity check keeps a site from blocking itself.
    const inWay = (one: (typeof others)[number]): boolean =>
      others.some((other) => other !== one && far(one, other) < 0.9 * (one.room + other.room));
    // The mill stands at its pond.
    expect([...sites, ...ponds.slice(1)].filter(inWay)).toEqual([]);
  }
});
