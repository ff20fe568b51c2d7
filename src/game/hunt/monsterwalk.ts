import { buildingSpot, CITY_RADII } from '../../core/map/layout';
import { beyondRing, zoneDepthOf, zoneDist } from '../../core/map/zonegeo';
import { dist, dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { MONSTER_SPEED_UNIT, MONSTERS, type MonsterDef } from '../../core/tables/monsters';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { moatSlow } from '../defence/moat';
import {
  crossesBorder,
  farFromBorders,
  inBorderBand,
  insideWalls,
  type MoveMode,
  moveEnd,
  pushOutOfBorder,
  segmentBlocked,
} from '../land/obstacles';
import { routeAround, walkAround, zonePoint } from '../land/routing';
import { facePoint } from '../step/facing';
import { turtleWanderSpot } from './turtlespot';

/** How monsters get about: toward a prey, back home, and idly around it. */

const WANDER_SPEED = 0.35;
const TURTLE_ROAM = 16;
/** How far zone monsters and bosses stray from home. */
const ROAM = { plain: 8, boss: 4, placeless: 3 } as const;

export const walkMode = (monster: Monster): MoveMode => (MONSTERS[monster.type]?.fly ? 'fly' : 'walk');

const slowFactor = (city: City, monster: Monster): number =>
  ((monster.sl ?? 0) > city.time ? (monster.slk ?? 1) : 1) * moatSlow(monster);

/** Metres a second, with the slows that hold it now. */
export const monsterSpeed = (city: City, monster: Monster, def: MonsterDef): number =>
  def.speed * MONSTER_SPEED_UNIT * slowFactor(city, monster);

/** Walks straight toward a point and faces it; true on arrival. */
export function stepToward(monster: Monster, x: number, z: number, distance: number): boolean {
  const d = dist(monster.x, monster.z, x, z);
  if (d > 1e-6) facePoint(monster, x, z);
  if (d <= distance) {
    monster.x = x;
    monster.z = z;
    return true;
  }
  monster.x += ((x - monster.x) / d) * distance;
  monster.z += ((z - monster.z) / d) * distance;
  return false;
}

/** Walks toward a point, around walls and water. */
export function walkToward(monster: Monster, x: number, z: number, distance: number): void {
  if (segmentBlocked(monster.x, monster.z, x, z, walkMode(monster))) {
    walkAround(monster, x, z, distance);
    return;
  }
  if (monster.path?.length) monster.path.length = 0;
  stepToward(monster, x, z, distance);
}

// Idle

function setWalk(monster: Monster, x: number, z: number): void {
  monster.tx = x;
  monster.tz = z;
}

function rivalWalk(city: City, rival: Monster, zone: Zone): void {
  const [x, z] = zone.front
    ? zonePoint(city, zone, zoneDepthOf(zone, rival.hx, rival.hz), 0.12, 0.85)
    : zonePoint(city, zone, rand(city), 0, 0.85);
  setWalk(rival, x, z);
}

/** Somewhere around its home, inside the zone and on its own side of every fence. */
function roam(city: City, monster: Monster, zone: Zone): void {
  const walks = !MONSTERS[monster.type]?.fly && !farFromBorders(city, monster.hx, monster.hz);
  if (walks && pushOutOfBorder(city, monster.hx, monster.hz)) {
    monster.hx = moveEnd.x;
    monster.hz = moveEnd.z;
  }
  const { hx, hz } = monster;
  const reach = monster.boss ? ROAM.boss : ROAM.plain;
  const x = hx + randRange(city, -reach, reach);
  const z = hz + randRange(city, -reach, reach);
  const off = zoneDist(zone, x, z) > -1 || (walks && (inBorderBand(city, x, z) || crossesBorder(city, hx, hz, x, z)));
  if (off) setWalk(monster, hx, hz);
  else setWalk(monster, x, z);
}

function chooseWalk(city: City, monster: Monster): void {
  const zone = cityZones(city)[monster.zone];
  if (monster.type === 'turtle') {
    monster.timer = 6 + rand(city) * 6;
    const spot = turtleWanderSpot(city, monster.x, monster.z, TURTLE_ROAM);
    if (spot) setWalk(monster, spot[0], spot[1]);
  } else if (zone && monster.type === 'rival') rivalWalk(city, monster, zone);
  else if (zone) roam(city, monster, zone);
  else {
    const x = monster.hx + randRange(city, -ROAM.placeless, ROAM.placeless);
    setWalk(monster, x, monster.hz + randRange(city, -ROAM.placeless, ROAM.placeless));
  }
}

/** Finds the first part of the way that it can walk straight, and turns the monster there: so each step is only a step. */
export function setOut(monster: Monster): void {
  const { x, z, tx, tz } = monster;
  if (tx === x && tz === z) return;
  if (segmentBlocked(x, z, tx, tz, walkMode(monster))) {
    const [wayX = x, wayZ = z] = routeAround(x, z, tx, tz);
    setWalk(monster, wayX, wayZ);
  }
  facePoint(monster, monster.tx, monster.tz);
}

/** There is no need to walk the last of it. */
const NEAR_ENOUGH = 0.2 * 0.2;

export function wander(city: City, monster: Monster, speed: number, dt: number): void {
  monster.timer -= dt;
  if (monster.timer <= 0) {
    monster.timer = 2 + rand(city) * 4;
    chooseWalk(city, monster);
    setOut(monster);
  }
  const dx = monster.tx - monster.x;
  const dz = monster.tz - monster.z;
  const d2 = dx * dx + dz * dz;
  if (d2 <= NEAR_ENOUGH) return;
  const share = Math.min(1, (speed * WANDER_SPEED * dt) / Math.sqrt(d2));
  monster.x += dx * share;
  monster.z += dz * share;
}

// Straight lines

const MONSTER_SPOT_CLEARANCE = 3;
const LAND_HALF = 308;
const WALL_SLACK = 1.5;

function atBuilding(city: City, x: number, z: number): boolean {
  for (let i = 0; i < city.plots.length; i++) {
    if (!city.plots[i]?.type) continue;
    const [px, pz] = buildingSpot(i);
    if (dist2(x, z, px, pz) < MONSTER_SPOT_CLEARANCE * MONSTER_SPOT_CLEARANCE) return true;
  }
  return false;
}

/**
 * Ready for walkers that choose where to go: whether one may go straight from one point to the other, on the same land,
 * past no wall and into no house.
 */
export function canWalkStraight(city: City, x0: number, z0: number, x1: number, z1: number): boolean {
  const far = beyondRing(x0, z0);
  if (far !== beyondRing(x1, z1)) return false;
  if (!far && Math.max(Math.abs(x1), Math.abs(z1)) > LAND_HALF) return false;
  const start = Math.sqrt(x0 * x0 + z0 * z0);
  const end = Math.sqrt(x1 * x1 + z1 * z1);
  const inside = insideWalls(x0, z0);
  if (inside && end > Math.max(start, CITY_RADII.wallR - WALL_SLACK)) return false;
  if (!inside && end < Math.min(start, CITY_RADII.wallR + WALL_SLACK)) return false;
  if (segmentBlocked(x0, z0, x1, z1, 'walk')) return false;
  return !(insideWalls(x1, z1) && atBuilding(city, x1, z1));
}
