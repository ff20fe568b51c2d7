/*
 * Turns a small definition of a site into its cliff, wind, river, waterfall and crossings. One
 * seeded generator feeds the cliff's phases, then the wind, then the river, so adding or moving a
 * draw changes what follows. The river is traced both ways from a point beside the city, joined
 * and smoothed, and only then crossed with the roads to place bridges and fords. Results for map
 * points are cached and shared, so callers must treat them as read-only.
 */
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { skySite } from '../../core/map/skysites';
import { BELT_ANGLES, BELT_RADII, pitDepth, RIM_HALF } from '../../core/map/zonegeo';
import { clamp } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { REALM_ZONES, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';

/** The land that a New Realm city stands on: the cliff of its isle, and the river that may cross it. */

export interface IsleRim {
  /** Toward the nearest cliff. */
  nx: number;
  nz: number;
  /**
   * Metres from the centre to the cliff along that direction, before `rimWave` shifts the edge.
   */
  d: number;
  p: number[];
}

/** A bridge where a road meets the river, or a ford. */
export interface RiverPass {
  x: number;
  z: number;
  /**
   * The way across, in radians: along the road on a bridge, at right angles to the flow at a ford.
   */
  ang: number;
  bridge: boolean;
  r: number;
}

export interface IsleTerrain {
  rim: IsleRim | null;
  windA: number;
  river: Point[] | null;
  fall: { x: number; z: number } | null;
  passes: RiverPass[];
}

export interface IsleDef {
  seed?: number;
  rim?: { a: number; d: number };
  wind?: { a: number };
  /**
   * The sign of `off` picks the side of the city and its size the distance; `left` below 45 lets
   * the river bend to the cliff.
   */
  river?: { a: number; off: number; left: number };
}

const RIVER_STEP = 4;
const RIVER_STEPS = 400;
const RIVER_REACH = 550;
const BRIDGE_R = 1.5;
const FORD_R = 2.8;
const FORD_GAP = 50;
const DEFAULT_SEED = 9173;

const parkMiller = seededRandom;

function headingDiff(a: number, b: number): number {
  // Going through sine and cosine keeps the turn within half a circle: from 3 to -3 it is about
  // 0.28, not -6.
  return Math.atan2(Math.sin(b - a), Math.cos(b - a));
}

/** Cuts the corners of a line; its ends stay. */
function chaikin(points: readonly Point[], passes: number): Point[] {
  let line = [...points];
  for (let n = 0; n < passes && line.length > 2; n++) {
    const next: Point[] = line.slice(0, 1);
    for (let i = 0; i < line.length - 1; i++) {
      const [a, b] = [line[i], line[i + 1]];
      if (!a || !b) continue;
      // Each segment gives way to its quarter points: (0,0), (4,0), (4,4) becomes (0,0), (1,0),
      // (3,0), (4,1), (4,3), (4,4).
      next.push([a[0] * 0.75 + b[0] * 0.25, a[1] * 0.75 + b[1] * 0.25]);
      next.push([a[0] * 0.25 + b[0] * 0.75, a[1] * 0.25 + b[1] * 0.75]);
    }
    next.push(...line.slice(-1));
    line = next;
  }
  return line;
}

export function rimWave(phases: readonly number[], place: number): number {
  const [p0 = 0, p1 = 0, p2 = 0] = phases;
  // The three waves add up to 25 m at most, so the edge never strays farther than that from `d`.
  return 14 * Math.sin(place / 53 + p0) + 8 * Math.sin(place / 23 + p1) + 3 * Math.sin(place / 9.7 + p2);
}

/** Metres to the cliff: positive on the city's side of it. */
export function rimEdgeDist(rim: IsleRim | null, x: number, z: number): number {
  // Without a cliff each "too near" or "beyond" comparison fails by itself, and callers need no
  // case for it.
  if (!rim) return Number.POSITIVE_INFINITY;
  // The first product is the place along the cliff, which picks the wave; the last sum is how far
  // the point lies toward it.
  return rim.d + rimWave(rim.p, z * rim.nx - x * rim.nz) - (x * rim.nx + z * rim.nz);
}

/** From map units on the isle to metres around the city; the cliff never cuts into the outer belt's roads. */
function rimDistance(units: number): number {
  // 10 units give 266 m; from about 39 units on, the result stays at 330.
  return clamp(244 + units * 2.2, 244, 330);
}

interface RiverCourse {
  draw: { c: number; l: number };
  heading: number;
  rim: IsleRim | null;
  rimAngle: number | undefined;
  bends: boolean;
}

function turnRiver(course: RiverCourse, backward: boolean, heading: number, step: number, at: Point): number {
  const { c, l } = course.draw;
  // Two slow waves make the river wind. The shift of 40 keeps the upstream half from repeating the
  // downstream one.
  let h = heading + 0.07 * Math.sin(step * 0.09 + c + (backward ? 40 : 0)) + 0.05 * Math.sin(step * 0.23 + l);
  // Within 74 m of the centre the course is turned outward, away from the city.
  if (Math.hypot(at[0], at[1]) < 74) h += 0.12 * headingDiff(h, Math.atan2(at[1], at[0]));
  if (course.rimAngle === undefined) return h;
  if (!backward && course.bends) h += 0.045 * headingDiff(h, course.rimAngle);
  // Upstream the course turns back from a cliff nearer than 70 m, since only the downstream end
  // may fall over it.
  if (backward && rimEdgeDist(course.rim, at[0], at[1]) < 70) h += 0.1 * headingDiff(h, course.rimAngle + Math.PI);
  return h;
}

/** The point between two where the cliff breaks off. */
function edgeBetween(rim: IsleRim | null, from: Point, to: Point): Point {
  // `lo` stays on the land and `hi` beyond it, so the point returned is never past the edge. This
  // needs `from` to be on the land.
  let [lo, hi] = [0, 1];
  for (let i = 0; i < 10; i++) {
    const mid = (lo + hi) / 2;
    const inside = rimEdgeDist(rim, from[0] + (to[0] - from[0]) * mid, from[1] + (to[1] - from[1]) * mid) >= 0;
    if (inside) lo = mid;
    else hi = mid;
  }
  return [from[0] + (to[0] - from[0]) * lo, from[1] + (to[1] - from[1]) * lo];
}

function riverBranch(course: RiverCourse, start: Point, backward: boolean): { pts: Point[]; fall: Point | null } {
  const pts: Point[] = [];
  let at = start;
  let heading = course.heading + (backward ? Math.PI : 0);
  for (let step = 0; step < RIVER_STEPS; step++) {
    heading = turnRiver(course, backward, heading, step, at);
    const next: Point = [at[0] + Math.cos(heading) * RIVER_STEP, at[1] + Math.sin(heading) * RIVER_STEP];
    if (rimEdgeDist(course.rim, next[0], next[1]) < 0) {
      // An upstream branch that still reaches the edge just stops at its last point on land.
      if (backward) return { pts, fall: null };
      const fall = edgeBetween(course.rim, at, next);
      return { pts: [...pts, fall], fall };
    }
    pts.push(next);
    at = next;
    if (Math.hypot(at[0], at[1]) > RIVER_REACH) break;
  }
  return { pts, fall: null };
}

function riverPath(
  def: NonNullable<IsleDef['river']>,
  draw: () => number,
  rim: IsleRim | null,
  rimAngle?: number,
): { pts: Point[]; fall: Point | null } {
  // The river starts 70 to 94.2 m from the centre: an `off` of -5 gives -81, and 0 counts as
  // positive.
  const distance = (def.off < 0 ? -1 : 1) * (70 + Math.min(11, Math.abs(def.off)) * 2.2);
  // This point lies at right angles to the heading, so the river passes beside the city rather
  // than running at it.
  const anchor: Point = [Math.sin(def.a) * distance, -Math.cos(def.a) * distance];
  const course: RiverCourse = {
    draw: { c: draw() * 100, l: draw() * 100 },
    heading: def.a,
    rim,
    rimAngle,
    bends: rimAngle !== undefined && def.left < 45 && Math.abs(headingDiff(def.a, rimAngle)) < 2,
  };
  const forward = riverBranch(course, anchor, false);
  const backward = riverBranch(course, anchor, true);
  // Neither branch contains the anchor, so it is added once. Reversing the upstream half makes the
  // line run from source to mouth, and smoothing keeps its ends, so the fall remains the last
  // point.
  return { pts: chaikin([...backward.pts.reverse(), anchor, ...forward.pts], 2), fall: forward.fall };
}

/** The roads out of a city, as rows of two points. */
export function zoneRoads(zones: readonly Zone[]): [x0: number, z0: number, x1: number, z1: number][] {
  const end = (BELT_RADII[6] ?? 0) - 6;
  const roads: [number, number, number, number][] = BELT_ANGLES.map((a) => [0, 0, ...polarPoint(end, a)]);
  roads.push([0, 0, ...polarPoint(RIM_HALF, 100)]);
  for (const zone of zones) {
    if (zone.belt !== undefined) continue;
    // A road with its own angle starts just outside the wall there; others start at the centre.
    const from: Point = zone.road === undefined ? [0, 0] : polarPoint(CITY_RADII.wallR + 1, zone.road);
    roads.push([...from, ...polarPoint(zone.near + 4, zone.angle)]);
  }
  return roads;
}

function polylineCrossings(x0: number, z0: number, x1: number, z1: number, points: readonly Point[]): Point[] {
  const found: Point[] = [];
  for (let i = 0; i < points.length - 1; i++) {
    const [a, b] = [points[i], points[i + 1]];
    if (!a || !b) continue;
    const [ex, ez] = [b[0] - a[0], b[1] - a[1]];
    const det = (x1 - x0) * ez - (z1 - z0) * ex;
    if (Math.abs(det) < 1e-12) continue;
    // `u` is the share along the road and `v` along the river's segment. A road from (0,0) to
    // (100,0) and a segment from (50,-2) to (50,2) give 0.5 for both, so they meet at (50,0).
    const u = ((a[0] - x0) * ez - (a[1] - z0) * ex) / det;
    const v = ((a[0] - x0) * (z1 - z0) - (a[1] - z0) * (x1 - x0)) / det;
    if (u < 0 || u > 1 || v < 0 || v > 1) continue;
    const point: Point = [x0 + (x1 - x0) * u, z0 + (z1 - z0) * u];
    // Crossings less than 12 m apart count as one, so a shared corner or a tight bend gets no
    // second bridge.
    if (!found.some((p) => Math.hypot(p[0] - point[0], p[1] - point[1]) < 12)) found.push(point);
  }
  return found;
}

/** Whether a point of the New Realm lies in the pit that its hunting grounds share. */
export function inPit(x: number, z: number): boolean {
  return REALM_ZONES.some((zone) => zone.pit && pitDepth(zone, x, z) > 0.1);
}

/** Bridges where the roads cross, and fords between them. */
function riverCrossings(points: readonly Point[], rim: IsleRim | null): RiverPass[] {
  const passes: RiverPass[] = [];
  for (const [x0, z0, x1, z1] of zoneRoads(REALM_ZONES)) {
    const ang = Math.atan2(z1 - z0, x1 - x0);
    for (const [x, z] of polylineCrossings(x0, z0, x1, z1, points)) {
      passes.push({ x, z, ang, bridge: true, r: BRIDGE_R });
    }
  }
  // Copied before any ford is added: the 22 m rule concerns bridges only, while `walk` spaces the
  // fords.
  const bridges = [...passes];
  let walk = FORD_GAP / 2;
  for (let i = 1; i < points.length; i++) {
    const [a, b] = [points[i - 1], points[i]];
    if (!a || !b) continue;
    const [x, z] = b;
    if (Math.abs(x) >= 300 || Math.abs(z) >= 300) {
      walk = FORD_GAP / 2;
      continue;
    }
    walk -= Math.hypot(x - a[0], z - a[1]);
    // A refused place leaves `walk` at or below zero, so the next suitable point gets the ford
    // without another 50 m of waiting.
    if (walk > 0 || bridges.some((p) => Math.hypot(p.x - x, p.z - z) < 22)) continue;
    if (rimEdgeDist(rim, x, z) < 14 || inPit(x, z)) continue;
    const ang = Math.atan2(z - a[1], x - a[0]) + Math.PI / 2;
    passes.push({ x, z, ang, bridge: false, r: FORD_R });
    walk = FORD_GAP;
  }
  return passes;
}

export function isleTerrain(def: IsleDef): IsleTerrain {
  const draw = parkMiller(def.seed ?? DEFAULT_SEED);
  const rim: IsleRim | null = def.rim
    ? {
        nx: Math.cos(def.rim.a),
        nz: Math.sin(def.rim.a),
        d: rimDistance(def.rim.d),
        p: Array.from({ length: 5 }, () => draw() * 50),
      }
    : null;
  // A given wind uses up no draw, so the river of the same seed then gets other numbers.
  const windA = def.wind ? def.wind.a + Math.PI / 2 : draw() * 2 * Math.PI;
  const river = def.river ? riverPath(def.river, draw, rim, def.rim?.a) : null;
  return {
    rim,
    windA,
    river: river?.pts ?? null,
    fall: river?.fall ? { x: river.fall[0], z: river.fall[1] } : null,
    passes: river ? riverCrossings(river.pts, rim) : [],
  };
}

/**
 * Entries are kept for good. `useLandOf` also keeps its built river by terrain object, so handing
 * out the same object saves building it again.
 */
const terrains = new Map<string, IsleTerrain>();

/** The land at a point of the Sky Isles map; worked out once for each point. */
export function isleTerrainAt(site: { x: number; y: number }): IsleTerrain {
  const key = `${site.x},${site.y}`;
  let terrain = terrains.get(key);
  if (!terrain) {
    terrain = isleTerrain(skySite(site.x, site.y) ?? {});
    terrains.set(key, terrain);
  }
  return terrain;
}

/** The land under a city: none for the home city, which stands on open ground. */
export function cityTerrain(city: City): IsleTerrain | null {
  return city.world === 1 && city.sky ? isleTerrainAt(city.sky) : null;
}
