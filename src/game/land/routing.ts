import { routePath } from '../../core/formulas/cityrules';
import { CITY_RADII, GATE_ANGLES, plotDoor, polarPoint } from '../../core/map/layout';
import {
  BELT_ANGLES,
  beltOuter,
  beltPoint,
  beltRadius,
  beyondRing,
  frontGatePoint,
  passPoint,
  sectorPoint,
  zoneDepthOf,
  zoneDist,
} from '../../core/map/zonegeo';
import { clamp, DEGREE, dist2 } from '../../core/math';
import { rand, randRange } from '../../core/rand';
import { leaveGround } from '../../core/state/hero';
import { PORTAL_SPOTS } from '../../core/tables/worldboss';
import type { Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero, Point } from '../../core/types/hero';
import { facePoint } from '../step/facing';
import { stepCache } from '../step/stepcache';
import { besideCastle, detourPath, gateAngleOf, insideWalls, segmentBlocked } from './obstacles';

/** How a hero gets from one place to another: roads, gates, the mouths of hunting grounds, and the far fronts. */

// Places

const PLAZA_INNER = 5.8;

/** A free place on the square, between the castle and the first houses. */
export function squareSpot(city: City): Point {
  const angle = rand(city) * 360;
  return polarPoint(PLAZA_INNER + rand(city) * (CITY_RADII.plazaR - PLAZA_INNER), angle);
}

/** Every hero has his own post behind one of the gates; at a muster he goes there and stays. */
export function musterSpot(hero: Hero): Point {
  const gate = GATE_ANGLES[hero.id % GATE_ANGLES.length] ?? 0;
  const row = Math.floor(hero.id / GATE_ANGLES.length);
  return polarPoint(50 - 1.8 * (Math.floor(row / 5) % 3), gate + ((row % 5) - 2) * 2.4);
}

/** The gate road that leads to a zone, in degrees. */
export const zoneExitAngle = (zone: Zone): number => zone.road ?? zone.angle;

/** How deep a hero of that level hunts: the stronger, the farther in. */
export function zoneDepthFor(hero: Hero, zone: Zone): number {
  return clamp((hero.level - zone.minL + 1) / Math.max(1, zone.maxL - zone.minL + 1), 0.1, 0.85);
}

/** Each hero has a favourite road out into the belts. */
export const beltAngleFor = (hero: Hero): number => BELT_ANGLES[hero.id % BELT_ANGLES.length] ?? 0;

/** Metres along a belt that one step of its spread is worth. */
const BELT_ARC_STEP = 18;
const BELT_TRIES = 12;

function beltSpot(city: City, zone: Zone, depth: number, spread: number, angle?: number): Point {
  let start = angle ?? rand(city) * 360;
  const radius = zone.near + (zone.far - zone.near) * depth;
  for (let n = 0; ; n++) {
    if (n === 6) start = rand(city) * 360;
    const off = randRange(city, -spread, spread) * BELT_ARC_STEP * (1 + (n % 6));
    const degrees = start + off / (radius * DEGREE);
    let d = depth;
    if (zone.edge) {
      // The land ends in a square: the same distance from the city is another share of the way to its rim.
      const inner = beltRadius(zone.belt ?? 0, degrees * DEGREE);
      d = clamp((radius - inner) / (beltOuter(zone, degrees * DEGREE) - inner), 0.03, 0.97);
    }
    const point = beltPoint(zone, d, degrees);
    if (n === BELT_TRIES - 1 || zoneDist(zone, point[0], point[1]) < -1) return point;
  }
}

/** A point of a zone near the given depth; an angle, in degrees, tells where along a belt. */
export function zonePoint(
  city: City,
  zone: Zone,
  depth: number,
  depthJitter: number,
  spread: number,
  angle?: number,
): Point {
  const d = clamp(depth + randRange(city, -depthJitter, depthJitter), 0.03, 0.97);
  if (zone.belt !== undefined) return beltSpot(city, zone, d, spread, angle);
  return sectorPoint(zone, d, clamp(randRange(city, -spread, spread), -0.95, 0.95));
}

// Ways around what stands between

const DETOUR_DEPTH = 3;

/** Adds the way to a point, around whatever blocks it. */
function addLeg(path: number[], x0: number, z0: number, x1: number, z1: number, depth: number): void {
  const open = !insideWalls(x0, z0) && !insideWalls(x1, z1);
  if (depth > 0 && (open || segmentBlocked(x0, z0, x1, z1))) {
    const around = detourPath(x0, z0, x1, z1, 'hero');
    let x = x0;
    let z = z0;
    for (let i = 0; i + 1 < around.length; i += 2) {
      const nx = around[i] as number;
      const nz = around[i + 1] as number;
      addLeg(path, x, z, nx, nz, segmentBlocked(x, z, nx, nz) ? depth - 1 : 0);
      x = nx;
      z = nz;
    }
    if (around.length > 0) {
      addLeg(path, x, z, x1, z1, segmentBlocked(x, z, x1, z1) ? depth - 1 : 0);
      return;
    }
  }
  path.push(x1, z1);
}

/** Turns the points of a route into a path that can be walked from here. */
export function finishRoute(x: number, z: number, points: readonly (readonly [number, number])[]): number[] {
  const path: number[] = [];
  for (const [px, pz] of points) {
    addLeg(path, x, z, px, pz, DETOUR_DEPTH);
    x = px;
    z = pz;
  }
  return path;
}

/** Nobody takes the ring road to somebody who stands beside him. */
const SHORT_HOP2 = 7 * 7;

/** The way along roads and through gates; the angle is that of the gate to take, in degrees. */
export function routeAround(x0: number, z0: number, x1: number, z1: number, exitAngle?: number): number[] {
  if (dist2(x0, z0, x1, z1) < SHORT_HOP2 && !segmentBlocked(x0, z0, x1, z1)) return [x1, z1];
  return finishRoute(x0, z0, routePath(x0, z0, x1, z1, exitAngle));
}

// Ways into and out of hunting grounds

/** The sector or front around a point. Belts lie open on all sides, so nobody enters them by a mouth. */
function sectorAt(x: number, z: number, margin: number): Zone | undefined {
  let found: Zone | undefined;
  let least = margin;
  for (const zone of stepCache.zones) {
    if (zone.belt !== undefined) continue;
    const d = zoneDist(zone, x, z);
    if (d > least) continue;
    least = d;
    found = zone;
  }
  return found;
}

/** Shallower than this, a hero walks straight to or from the mouth. */
const DEEP = 0.2;

/** A point on the zone's axis between its mouth and somebody deep inside. */
function halfway(zone: Zone, x: number, z: number): Point[] {
  const depth = zoneDepthOf(zone, x, z);
  return depth > DEEP ? [sectorPoint(zone, depth / 2, 0)] : [];
}

/** Where on the home map the way to a front begins: its pass, or the portal nearest to the traveller. */
function frontDoor(front: Zone, x: number, z: number): Point {
  if (!front.front?.sky) return passPoint(front);
  let best: Point = passPoint(front);
  let least = Number.POSITIVE_INFINITY;
  for (const spot of PORTAL_SPOTS) {
    const d = dist2(x, z, spot[0], spot[1]);
    if (d < least) {
      least = d;
      best = spot;
    }
  }
  return best;
}

const doorAngle = (front: Zone, [x, z]: Point): number =>
  front.front?.sky ? gateAngleOf(x, z) : (front.front?.gate ?? zoneExitAngle(front));

/** The way to, from or between fronts, each of which is reached through a gate of its own. */
function frontPath(
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  from?: Zone,
  to?: Zone,
  exitAngle?: number,
): number[] {
  const path: number[] = [];
  let x = x0;
  let z = z0;
  let angle = exitAngle;
  if (from) {
    const [aimX, aimZ] = to ? frontDoor(to, 0, 0) : [x1, z1];
    const door = frontDoor(from, aimX, aimZ);
    if (!from.front?.sky) path.push(...halfway(from, x0, z0).flat());
    path.push(...frontGatePoint(from), ...door);
    angle = doorAngle(from, door);
    [x, z] = door;
  }
  if (!to) {
    path.push(...routeAround(x, z, x1, z1, angle));
    return path;
  }
  const door = frontDoor(to, x, z);
  path.push(...routeAround(x, z, door[0], door[1], doorAngle(to, door)), ...frontGatePoint(to));
  if (!to.front?.sky) path.push(...halfway(to, x1, z1).flat());
  path.push(x1, z1);
  return path;
}

/** The gate to take: the one asked for, else that of the zone's road, else the one nearest to the far end. */
function gateFor(from: Zone | undefined, to: Zone | undefined, x: number, z: number, asked?: number): number {
  const zone = to ?? from;
  // In the belts any gate will do, so a hero takes the one that faces his goal.
  const belts = !zone && stepCache.zones[0]?.belt !== undefined;
  const road = belts ? undefined : (asked ?? (zone && zoneExitAngle(zone)));
  return road === undefined ? gateAngleOf(x, z) : gateAngleOf(...polarPoint(1, road));
}

/** The whole way between two points of the land, in and out of hunting grounds by their mouths. */
function zonePath(x0: number, z0: number, x1: number, z1: number, exitAngle?: number): number[] {
  const from = sectorAt(x0, z0, 2);
  const to = sectorAt(x1, z1, 0.5);
  const outward = insideWalls(x0, z0);
  const gate = gateFor(from, to, outward ? x1 : x0, outward ? z1 : z0, exitAngle);
  if (from === to) return routeAround(x0, z0, x1, z1, gate);
  if (from?.front || to?.front) {
    return frontPath(x0, z0, x1, z1, from?.front ? from : undefined, to?.front ? to : undefined, gate);
  }
  const start: Point = from ? sectorPoint(from, 0, 0) : [x0, z0];
  const end: Point = to ? sectorPoint(to, 0, 0) : [x1, z1];
  const points = [
    ...(from ? [...halfway(from, x0, z0), start] : []),
    ...routePath(start[0], start[1], end[0], end[1], gate),
    ...(to ? [...halfway(to, x1, z1), [x1, z1] as const] : []),
  ];
  return finishRoute(x0, z0, points);
}

// Walking

/** Whoever gets about on foot; his way is a flat list of points. */
type Walker = Pick<Hero, 'id' | 'x' | 'z' | 'face'> & { path?: number[] };

/** A target this far from the end of the way has moved on. */
const MOVED_ON = 12;
/** Ticks between two looks for a way that leads there. */
const LOOK_TICKS = 10;

/** Whether the way still leads to the target; its end follows him. On the last of it he looks for a new one. */
function keepsWay(path: number[], x: number, z: number): boolean {
  const end = path.length - 2;
  if (end < 2 || dist2(path[end] as number, path[end + 1] as number, x, z) > MOVED_ON * MOVED_ON) return false;
  path[end] = x;
  path[end + 1] = z;
  return true;
}

/**
 * Walks toward a target around what stands between. A way is kept until it is walked: one that is made anew on a bridge or
 * in a gate may lead back to where that begins.
 */
export function walkAround(walker: Walker, x: number, z: number, distance: number): void {
  const { path } = walker;
  const looks = !path || path.length < 2 || (stepCache.tickIndex + walker.id) % LOOK_TICKS === 0;
  if (looks && !(path && keepsWay(path, x, z))) walker.path = routeAround(walker.x, walker.z, x, z);
  moveAlongPath(walker, distance);
}

/** Sends a hero on foot to a place; the angle is that of the gate to take, in degrees. */
export function walkTo(hero: Hero, x: number, z: number, exitAngle?: number): void {
  const [endX, endZ] = besideCastle(x, z);
  hero.path = zonePath(hero.x, hero.z, endX, endZ, exitAngle);
  hero.state = 'moving';
}

/** Sends him to a place in the belts, by the gate that faces it. */
export const walkBelt = (hero: Hero, x: number, z: number): void => walkTo(hero, x, z, gateAngleOf(x, z));

/** Walks that many metres of his path; true when he has reached its end. */
export function moveAlongPath(walker: Walker, distance: number): boolean {
  const { path } = walker;
  if (!path) return true;
  let left = distance;
  while (path.length >= 2) {
    const x = path[0] as number;
    const z = path[1] as number;
    const dx = x - walker.x;
    const dz = z - walker.z;
    const far = Math.sqrt(dx * dx + dz * dz);
    // Between the home map and a front lies a gate: one step leads through it.
    const gate = far > left && beyondRing(x, z) !== beyondRing(walker.x, walker.z);
    if (far > 1e-6) facePoint(walker, x, z);
    if (far > left && !gate) {
      walker.x += (dx / far) * left;
      walker.z += (dz / far) * left;
      return false;
    }
    walker.x = x;
    walker.z = z;
    path.shift();
    path.shift();
    if (gate) return path.length < 2;
    left -= far;
  }
  return true;
}

/** A hero closer than this to a way point that he can't reach squeezes past what is between. */
const SQUEEZE2 = 6 * 6;

/** Finds a new way for a hero whom something stopped; nobody stays at a corner. */
export function rerouteHero(hero: Hero): void {
  const { path } = hero;
  const x = path[0] as number;
  const z = path[1] as number;
  if (!segmentBlocked(hero.x, hero.z, x, z)) return;
  const way = finishRoute(hero.x, hero.z, [[x, z]]);
  const nx = way[0] as number;
  const nz = way[1] as number;
  if (!segmentBlocked(hero.x, hero.z, nx, nz)) {
    hero.path = [...way, ...path.slice(2)];
    return;
  }
  if (dist2(hero.x, hero.z, nx, nz) < SQUEEZE2) {
    hero.x = nx;
    hero.z = nz;
    hero.path = [...way.slice(2), ...path.slice(2)];
    return;
  }
  hero.path = path.slice(2);
}

/** Ends a trip: the hero turns his back on the field and goes home. */
export function returnToTown(city: City, hero: Hero): void {
  leaveGround(hero);
  hero.goal = { k: 'idle' };
  const [x, z] = squareSpot(city);
  walkTo(hero, x, z);
}

/** Sends him to the door of a building, or to the square for plot -1. Callers at one door stand side by side. */
export function walkToPlot(city: City, hero: Hero, plot: number): void {
  if (plot < 0) {
    walkTo(hero, ...squareSpot(city));
    return;
  }
  const [x, z] = plotDoor(plot);
  const r = Math.sqrt(x * x + z * z) || 1;
  const aside = ((hero.id % 5) - 2) * 0.7;
  walkTo(hero, x - (z / r) * aside, z + (x / r) * aside);
}
