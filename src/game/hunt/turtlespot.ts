import { CITY_RADII, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { zoneDist } from '../../core/map/zonegeo';
import { dist2, fastCos, fastSin, TAU } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';

/** Where the Crystal Turtle can wander. */

const { wallR } = CITY_RADII;

/** Farther out it would take the heroes too long to get there. */
const TURTLE_RING_MAX = 200;

const SPOT_TRIES = 24;

const LAND_HALF = 302;

const ALTAR_ROOM = 14;

const ZONE_ROOM = 13;

function freeSpot(city: City, x: number, z: number): boolean {
  if (dist2(0, 0, x, z) < (wallR + 14) * (wallR + 14)) return false;
  if (Math.abs(x) > LAND_HALF || Math.abs(z) > LAND_HALF) return false;
  if (dist2(x, z, WORLD_BOSS_SPOT[0], WORLD_BOSS_SPOT[1]) < ALTAR_ROOM * ALTAR_ROOM) return false;
  for (const zone of cityZones(city)) if (zoneDist(zone, x, z) < ZONE_ROOM) return false;
  return true;
}

/** A free place within `r` of a point, or anywhere around the city; undefined when luck fails. */
export function turtleWanderSpot(city: City, x?: number, z?: number, r = 0): Point | undefined {
  for (let n = 0; n < SPOT_TRIES; n++) {
    const angle = TAU * rand(city);
    const around = x === undefined || z === undefined;
    const away = around ? randRange(city, wallR + 18, TURTLE_RING_MAX) : r * (0.4 + 0.6 * rand(city));
    const px = (x ?? 0) + away * fastCos(angle);
    const pz = (z ?? 0) + away * fastSin(angle);
    if (freeSpot(city, px, pz)) return [px, pz];
  }
  return undefined;
}
