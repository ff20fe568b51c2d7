import { BATTLEFIELD, CITY_RADII, GLADES, polarPoint, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { beltAt, beyondRing, frontGatePoint, sectorPoint, zoneCentre, zoneDist } from '../../core/map/zonegeo';
import { clamp, segDist } from '../../core/math';
import { DEPTHS_MOUTHS } from '../../core/tables/depths';
import { ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { CityView } from '../city';
import type { RealmIsle } from '../isle/isle';
import { maxPitDepth } from '../sky/rainplan';
import { timelessRelics } from './belts';
import { roadTest } from './onroad';
import type { Water, WildLand } from './planting';
import { HOME_PLACES, PONDS, REALM_PLACES, type WildPlace } from './wildplaces';
import {
  GRASS_DIST,
  HOME_WILDS,
  ISLE_ASHLANDS,
  ISLE_WOODS,
  PLAIN,
  REALM_BELTS,
  REALM_GROUNDS,
  SKY_ISLE,
  seenUpTo,
  type WildRecipe,
} from './wildplan';

/** The lands that are planted, and what keeps the plants off. */

/** What it takes of the city's view. */
export type WildView = Pick<CityView, 'zones' | 'isle' | 'places'>;

/** A round place that stays free. */
interface Clearing {
  readonly x: number;
  readonly z: number;
  readonly room: number;
}

const HALF = 306;
/** Nothing grows against the city wall. */
const WALL_STRIP = 6;
/** A hunting ground's own plants reach a little over its edge. */
const OVERGROWN = 2;
/** Metres from the cliff, rivers and roads on an isle. */
const SHORE = 7;

// Places

/** A place where it stands, and the direction away from the city. */
export interface Site extends Clearing {
  readonly place: WildPlace;
  readonly cos: number;
  readonly sin: number;
}

function siteOf(zones: readonly Zone[], place: WildPlace): Site[] {
  const zone = zones[place.zone];
  if (!zone) return [];
  const [x, z] = sectorPoint(zone, place.depth, place.side);
  const far = Math.hypot(x, z);
  const [cos, sin] = zone.belt === undefined ? [zone.cos, zone.sin] : [x / far, z / far];
  return [{ place, x, z, room: place.room, cos, sin }];
}

/** Metres along the land's axis and across it, on the map. */
export const spotAt = ({ x, z, cos, sin }: Site, along: number, across: number): { x: number; z: number } => ({
  x: x + along * cos - across * sin,
  z: z + along * sin + across * cos,
});

/** The places of this land; an isle's cliff or river may leave no room for one. */
export function wildSites({ zones, isle }: WildView): Site[] {
  if (!isle) return HOME_PLACES.flatMap((place) => siteOf(zones, place));
  const dry = (x: number, z: number, reach: number): boolean =>
    [0, 1, 2, 3].every((k) => isle.clear(x + reach * Math.cos(k * 1.571), z + reach * Math.sin(k * 1.571), 2));
  return REALM_PLACES.flatMap((place) => siteOf(zones, place)).filter(
    ({ x, z, room }) => beyondRing(x, z) || (dry(x, z, 0.7 * room) && dry(x, z, 0)),
  );
}

/** Gates that stand by now, and the roads to them. */
function gateClearings({ places: { tzg, cubeGate } }: WildView): Clearing[] {
  const gates = (tzg?.gates ?? []).flatMap(({ x, z, road }) => [
    { x, z, room: 12 },
    ...road.map((point) => ({ x: point[0], z: point[1], room: 4 })),
  ]);
  return cubeGate?.built ? [...gates, { x: cubeGate.x, z: cubeGate.z, room: 9 }] : gates;
}

export type Pond = Clearing & Water;

export function wildPonds({ zones, isle }: WildView): Pond[] {
  if (isle) return [];
  return PONDS.flatMap(([id, depth, side, rx, rz]) => {
    const zone = zones[id];
    if (!zone) return [];
    const [x, z] = sectorPoint(zone, depth, side);
    return [{ x, z, room: rx + 1.5, rx, rz, turn: 0.4 + id }];
  });
}

// Lands

const clearing = ([x, z]: Readonly<Point>, room: number): Clearing => ({ x, z, room });

/** Outside the walls of the home city, where the great bosses fight. */
const BOSS_CLEARING = clearing(WORLD_BOSS_SPOT, 13);
/** The ways down from either city, open or not yet. */
const MOUTH_CLEARINGS = DEPTHS_MOUTHS.map(([r, a]) => clearing(polarPoint(r, a), 7));

const inOne = (clearings: readonly Clearing[], x: number, z: number): boolean =>
  clearings.some((free) => (x - free.x) ** 2 + (z - free.z) ** 2 < free.room ** 2);

/** Whether a point lies under what fences a hunting ground. */
function onBorder(zone: Zone, x: number, z: number): boolean {
  if (!zone.border) return false;
  const away = zoneDist(zone, x, z);
  return away > -1.5 && away < ZONE_BORDERS[zone.border].band;
}

const atWall = (x: number, z: number): boolean => x * x + z * z < (CITY_RADII.wallR + WALL_STRIP) ** 2;

/** Where battles are fought, and a trunk's width around. */
const FIELD = clearing(BATTLEFIELD.centre, BATTLEFIELD.room + 1.5);
const HOME_FIELDS = [FIELD, ...GLADES.centres.map((centre) => clearing(centre, GLADES.room))];

/** Only grass and flowers grow on open fields. */
function trodden(recipe: WildRecipe, fields: readonly Clearing[], x: number, z: number): WildRecipe {
  if (!inOne(fields, x, z)) return recipe;
  const low = recipe.open.filter(([id]) => seenUpTo(id) === GRASS_DIST);
  return { ...recipe, trees: low, edge: low, open: low };
}

function homeLand(zones: readonly Zone[], places: readonly Clearing[]): WildLand {
  const onRoad = roadTest(zones);
  const near = zones.filter((zone) => !zone.front);
  const taken = [...places, BOSS_CLEARING];
  return {
    centre: [0, 0],
    half: HALF,
    recipeAt(x, z) {
      if (atWall(x, z) || onRoad(x, z) || inOne(taken, x, z)) return undefined;
      if (near.some((zone) => onBorder(zone, x, z))) return undefined;
      const ground = near.find((zone) => zoneDist(zone, x, z) < OVERGROWN);
      return trodden((ground && HOME_WILDS[ground.id]) ?? PLAIN, HOME_FIELDS, x, z);
    },
  };
}

/** A hunting ground far from the city; what lies around it comes with its gate. */
function frontLand(zone: Zone, places: readonly Clearing[]): WildLand {
  const gate = frontGatePoint(zone);
  const inner = sectorPoint(zone, 0.55, 0);
  return {
    centre: zoneCentre(zone),
    half: zone.front?.sky ? zone.w1 : Math.hypot((zone.far - zone.near) / 2, zone.w1),
    recipeAt(x, z) {
      if (zoneDist(zone, x, z) > -OVERGROWN || segDist(x, z, ...gate, ...inner) < 3) return undefined;
      return inOne(places, x, z) ? undefined : zone.front?.sky ? SKY_ISLE : HOME_WILDS[zone.id];
    },
  };
}

/** The rings around a city of the New Realm and the two grounds that it shares with other lords. */
function realmLand(zones: readonly Zone[], isle: RealmIsle, places: readonly Clearing[]): WildLand {
  const onRoad = roadTest(zones);
  const shared = zones.filter((zone) => zone.shared);
  return {
    centre: [0, 0],
    half: HALF,
    recipeAt(x, z) {
      if (atWall(x, z) || onRoad(x, z) || inOne(places, x, z) || !isle.clear(x, z, SHORE)) return undefined;
      if (maxPitDepth(shared, x, z) > 0.1) return undefined;
      const ground = shared.find((zone) => zoneDist(zone, x, z) < OVERGROWN);
      if (ground) return REALM_GROUNDS[ground.id];
      // Neighbours grow into each other.
      const belt = beltAt(x, z) + 0.16 * Math.sin(x / 9) + 0.16 * Math.sin(z / 7);
      const burnt = Math.abs(belt - 3.5) < 0.6;
      // Crystals are at home in the second ring of every isle.
      const inner = isle.biome === 'crystal' ? 2 : 1;
      const woods = belt < inner ? ISLE_WOODS[isle.biome] : burnt ? ISLE_ASHLANDS[isle.biome] : undefined;
      const recipe = woods ?? REALM_BELTS[clamp(Math.floor(belt), 0, REALM_BELTS.length - 1)] ?? PLAIN;
      return trodden(recipe, [FIELD], x, z);
    },
  };
}

/** All that is planted around a city; `sites` and `ponds` stay free. */
export function wildLands(view: WildView, sites: readonly Site[], ponds: readonly Pond[]): readonly WildLand[] {
  const { zones, isle } = view;
  const relics = timelessRelics(view).map(({ x, z }) => ({ x, z, room: 5 }));
  const taken = [...sites, ...ponds, ...relics, ...gateClearings(view), ...MOUTH_CLEARINGS];
  const fronts = zones.filter(({ front }) => front).map((zone) => frontLand(zone, taken));
  return [isle ? realmLand(zones, isle, taken) : homeLand(zones, taken), ...fronts];
}
