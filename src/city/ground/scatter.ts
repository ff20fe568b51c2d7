import { crystalCluster, menhirGeometry } from '../../art/models/buildings/cityprops';
import {
  deadTreeGeometry,
  graveGeometry,
  peakGeometry,
  pineGeometry,
  rockClusterGeometry,
  roundTreeGeometry,
  tuftGeometry,
} from '../../art/models/scenery';
import {
  BAZAAR_SECTOR,
  CITY_RADII,
  PLOT_SLOTS,
  PORTAL_PLOT,
  polarPoint,
  REALM_OPEN_SPOT,
  SPOKE_ANGLES,
  WORLD_BOSS_SPOT,
} from '../../core/map/layout';
import { beltAt, zoneDist } from '../../core/map/zonegeo';
import { seededRandom } from '../../core/rand';
import { ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { CityView } from '../city';
import { maxPitDepth } from '../sky/rainplan';
import type { DecoItem } from '../types';
import { type BeltLists, beltDeco, buildTimeless } from './belts';
import { instancedDeco } from './deco';
import { FOOTPATH } from './gardenplan';
import { WILDS } from './wildplan';
import { dressWilds } from './wilds';

/** Trees, rocks and whatever else the land is strewn with. */

const SPAN = 308;
/** Metres from the centre between which woods stand on the plain. */
const FAR_WOODS = [300, 560] as const;
/** Tries on a land that reached 245 m out, when its density was chosen. */
const TRIES = { home: 5000, realm: 9000 } as const;

interface Lists extends BeltLists {
  readonly pines: DecoItem[];
  readonly rounds: DecoItem[];
  readonly rocks: DecoItem[];
  readonly dead: DecoItem[];
  readonly crystals: DecoItem[];
  readonly stones: DecoItem[];
  readonly tufts: DecoItem[];
}

const emptyLists = (): Lists => ({
  pines: [],
  rounds: [],
  rocks: [],
  dead: [],
  crystals: [],
  tombs: [],
  stones: [],
  tufts: [],
  bPines: [],
  bRounds: [],
  bDead: [],
  bCrystals: [],
  bRocks: [],
  bTufts: [],
  bPeaks: [[], [], []],
  bSnow: [],
});

type RoadTest = (x: number, z: number) => boolean;

/** Whether a point lies on a road out of the city or close beside one. */
export function roadTest(zones: readonly Zone[]): RoadTest {
  const { wallR } = CITY_RADII;
  const near = zones.filter((zone) => !zone.front);
  const spokes = [...near.filter((zone) => zone.road === undefined).map((zone) => zone.angle), 100, FOOTPATH].map((a) =>
    polarPoint(1, a),
  );
  const bends = near.flatMap((zone) => {
    if (zone.road === undefined) return [];
    const [x, z] = polarPoint(wallR + 1, zone.road);
    const [tx, tz] = polarPoint(zone.near + 4, zone.angle);
    return [{ x, z, dx: tx - x, dz: tz - z, length2: (tx - x) ** 2 + (tz - z) ** 2 }];
  });
  return (x, z) =>
    spokes.some(([cos, sin]) => x * cos + z * sin > 0 && Math.abs(z * cos - x * sin) < 4) ||
    bends.some((road) => {
      const along = ((x - road.x) * road.dx + (z - road.z) * road.dz) / road.length2;
      const t = Math.max(0, Math.min(1, along));
      return (x - road.x - t * road.dx) ** 2 + (z - road.z - t * road.dz) ** 2 < 3.5 ** 2;
    });
}

/** Places that stay free for what is built there. */
function keepOuts(realm: boolean): RoadTest {
  const portal = PLOT_SLOTS[PORTAL_PLOT];
  const spots: (readonly [Point, number])[] = [
    [polarPoint(portal?.r ?? 0, portal?.a ?? 0), 8],
    realm ? [polarPoint(...REALM_OPEN_SPOT), 15] : [WORLD_BOSS_SPOT, 11],
  ];
  return (x, z) => spots.some(([[sx, sz], room]) => (x - sx) ** 2 + (z - sz) ** 2 < room * room);
}

/** What a hunting ground of that kind grows at a spot; `s` is the size of this one. */
function plantZone(zone: Zone, rng: () => number, x: number, z: number, s: number, lists: Lists): void {
  const put = (list: DecoItem[], size: number): void => {
    list.push({ x, z, s: size, r: 6 * rng() });
  };
  const pick = rng();
  switch (zone.deco) {
    case 'forest':
      if (pick < 0.75) put(lists.pines, 1.2 * s);
      return;
    case 'rocks':
      if (pick < 0.5) put(lists.rocks, 1.4 * s);
      return;
    case 'crystal':
      if (pick < 0.45) put(rng() < 0.6 ? lists.crystals : lists.dead, 1.1 * s);
      return;
    case 'shore':
      if (pick < 0.35) put(rng() < 0.55 ? lists.rounds : lists.rocks, rng() < 0.5 ? s : 0.8 * s);
      return;
    case 'ice':
      if (pick < 0.45) put(rng() < 0.55 ? lists.crystals : lists.rocks, 1.2 * s);
      return;
    case 'lava':
      if (pick < 0.4) put(rng() < 0.5 ? lists.dead : lists.rocks, s);
      return;
    case 'ruins':
      if (pick < 0.2) put(lists.tombs, 1.3 * s);
      else if (pick < 0.38) put(lists.dead, s);
      else if (pick < 0.5) put(lists.rocks, 1.6 * s);
      return;
    case 'highland':
      if (pick < 0.12) put(lists.rocks, 2.4 * s);
      else if (pick < 0.15) put(lists.stones, 0.9 * s);
      else if (pick < 0.45) put(lists.tufts, 1.6 * s);
      else if (pick < 0.52) put(lists.pines, 0.9 * s);
      return;
    case 'meadow':
      if (zoneDist(zone, x, z) < -1) {
        if (pick < 0.5) put(lists.tufts, 1.5 * s);
      } else if (pick < 0.3) put(lists.rounds, s);
  }
}

function plantOpen(rng: () => number, x: number, z: number, s: number, lists: Lists): void {
  if (rng() < 0.22) return;
  const pick = rng();
  const r = 6 * rng();
  if (pick < 0.45) lists.pines.push({ x, z, s, r });
  else if (pick < 0.8) lists.rounds.push({ x, z, s, r });
  else if (pick < 0.9) lists.rocks.push({ x, z, s: 0.7 * s, r });
  else lists.tufts.push({ x, z, s: 1.5 * s, r });
}

function strew({ zones, isle, realm }: CityView, rng: () => number, onRoad: RoadTest, lists: Lists): void {
  const near = zones.filter((zone) => !zone.front);
  const sectors = near.filter((zone) => zone.belt === undefined);
  const bordered = near.flatMap((zone) => (zone.border ? [{ zone, band: ZONE_BORDERS[zone.border].band }] : []));
  const taken = keepOuts(realm);
  const inner = (CITY_RADII.coreR + 5) ** 2;
  const tries = Math.round((realm ? TRIES.realm : TRIES.home) * (310 / 245) ** 2);
  for (let i = 0; i < tries; i++) {
    const x = (2 * rng() - 1) * SPAN;
    const z = (2 * rng() - 1) * SPAN;
    if (x * x + z * z < inner || onRoad(x, z) || taken(x, z) || isle?.blocks(x, z)) continue;
    if (realm && maxPitDepth(near, x, z) > 0.1) continue;
    const onBorder = bordered.some(({ zone, band }) => {
      const d = zoneDist(zone, x, z);
      return d > -1.5 && d < band;
    });
    if (onBorder) continue;
    const home = (realm ? sectors : near).find((zone) => zoneDist(zone, x, z) < 3);
    if (realm && !home) {
      const belt = beltAt(x, z);
      if (belt > -0.3) {
        beltDeco(rng, belt, x, z, lists);
        continue;
      }
    }
    const s = 0.8 + 0.7 * rng();
    if (home) plantZone(home, rng, x, z, s, lists);
    else plantOpen(rng, x, z, s, lists);
  }
}

/** Woods on the plain around the land, thinner toward the haze, so that nobody looks into nothing. */
function farWoods({ zones, isle }: CityView, onRoad: RoadTest, { pines, rounds }: Lists): void {
  if (isle) return;
  const rng = seededRandom(43);
  const open = zones.filter((zone) => !zone.front && zone.belt === undefined);
  for (let i = 0; i < 520; i++) {
    const angle = 2 * Math.PI * rng();
    const radius = FAR_WOODS[0] + (FAR_WOODS[1] - FAR_WOODS[0]) * rng() ** 1.2;
    const [cx, cz] = [radius * Math.cos(angle), radius * Math.sin(angle)];
    // In groups: single trees look strewn.
    for (let n = 2 + Math.floor(4 * rng()); n > 0; n--) {
      const x = cx + 18 * (rng() - 0.5);
      const z = cz + 18 * (rng() - 0.5);
      const tree = { x, z, s: 1.1 + 0.9 * rng(), r: 6 * rng() };
      const list = rng() < 0.75 ? pines : rounds;
      if (Math.max(Math.abs(x), Math.abs(z)) < SPAN || onRoad(x, z)) continue;
      if (open.every((zone) => zoneDist(zone, x, z) > 6)) list.push(tree);
    }
  }
}

/** Nothing grows against the wall. */
function clearWall(list: DecoItem[]): void {
  const free = (CITY_RADII.wallR + 5) ** 2;
  const kept = list.filter(({ x, z }) => x * x + z * z >= free);
  list.length = 0;
  for (const item of kept) list.push(item);
}

/** Two circles of trees between the blocks of the city; the inner one is where people sit. */
function plantCity(view: CityView, rng: () => number, rounds: DecoItem[]): void {
  const { coreR, ring2R } = CITY_RADII;
  const { a0, a1 } = BAZAAR_SECTOR;
  const apart = (a: number, b: number): number => Math.abs(((a - b + 540) % 360) - 180);
  for (let i = 0; i < 90; i++) {
    const angle = 360 * rng();
    const radius = i % 2 ? 25 + rng() : coreR - 2.2 + 0.8 * rng();
    if (SPOKE_ANGLES.some((a) => apart(a, angle) < 9) || apart(FOOTPATH, angle) < 6) continue;
    if (radius > ring2R && angle > a0 - 2 && angle < a1 + 2) continue;
    const [x, z] = polarPoint(radius, angle);
    rounds.push({ x, z, s: 0.6 + 0.3 * rng(), r: 6 * rng() });
    if (radius < ring2R) view.town.cityTrees.push([x, z]);
  }
}

/** The belts' shapes are pale: each item brings its own colour. */
function raise(view: CityView, lists: Lists): void {
  const put = (
    list: readonly DecoItem[],
    build: () => Parameters<typeof instancedDeco>[1],
    castShadow = true,
  ): void => {
    if (list.length) instancedDeco(view, build(), list, castShadow);
  };
  put(lists.pines, () => pineGeometry());
  put(lists.rounds, () => roundTreeGeometry());
  put(lists.rocks, () => rockClusterGeometry(0x8a8478));
  put(lists.dead, () => deadTreeGeometry());
  put(lists.crystals, () => crystalCluster());
  put(lists.tombs, () => graveGeometry());
  put(lists.stones, () => menhirGeometry());
  put(lists.tufts, () => tuftGeometry(0x7ac04a), false);
  put(lists.bPines, () => pineGeometry(0xd8d8d8));
  put(lists.bRounds, () => roundTreeGeometry(0xd8d8d8));
  put(lists.bDead, () => deadTreeGeometry());
  put(lists.bCrystals, () => crystalCluster(0xd0d0d0));
  put(lists.bRocks, () => rockClusterGeometry(0xd0d0d0));
  put(lists.bTufts, () => tuftGeometry(0xd0d0d0), false);
  lists.bPeaks.forEach((list, i) => {
    put(list, () => peakGeometry(i / 2, 0xb0a8a4, 0xe8e4e0));
  });
  put(lists.bSnow, () => peakGeometry(0.6, 0xd8e2ec, 0xffffff));
}

export function buildScatter(view: CityView, rng: () => number): void {
  const onRoad = roadTest(view.zones);
  const lists = emptyLists();
  strew(view, rng, onRoad, lists);
  farWoods(view, onRoad, lists);
  const { bPeaks, ...rest } = lists;
  for (const list of [...Object.values(rest), ...bPeaks]) clearWall(list);
  if (!view.realm) {
    // Study: the new dressing takes over from these.
    const own = (x: number, z: number): boolean => {
      if (Math.max(Math.abs(x), Math.abs(z)) > SPAN) return false;
      const zone = view.zones.find((each) => !each.front && zoneDist(each, x, z) < 3);
      return !zone || WILDS[zone.deco] !== undefined;
    };
    for (const list of Object.values(rest)) {
      const kept = (list as DecoItem[]).filter(({ x, z }) => !own(x, z));
      (list as DecoItem[]).length = 0;
      for (const item of kept) (list as DecoItem[]).push(item);
    }
    void dressWilds(view, onRoad).then((wilds) => {
      view.wilds = wilds;
    });
  }
  if (view.realm) buildTimeless(view, onRoad);
  plantCity(view, rng, lists.rounds);
  raise(view, lists);
}
