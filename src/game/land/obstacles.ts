import { CITY_RADII, GATE_ANGLES, GATE_GAP, polarPoint } from '../../core/map/layout';
import { beyondRing, pitDepth, sectorPoint, zoneDepthOf, zoneOutline } from '../../core/map/zonegeo';
import { DEGREE, dist2 } from '../../core/math';
import { cityZones, REALM_ZONES, ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import { type EdgeList, edgeList, firstEdge, met, pointInPolygon, segmentPolygonHit } from './edges';
import type { IsleTerrain } from './isleterrain';
import {
  bridgeDetour,
  buildRiver,
  currentRiver,
  type River,
  riverBankPath,
  riverCrossCount,
  riverMet,
  riverSegmentHit,
  useRiver,
} from './river';

/**
 * What stands in the way on the ground: the city wall with its gates, fenced zones with one door, the river of a
 * New Realm site, and the castle in the middle. Asked for every hero and monster in every step: all sets are built
 * once, a grid answers most questions, and no test of a move makes an object.
 */

/** Heroes also keep out of the castle; whoever flies passes over water. */
export type MoveMode = 'hero' | 'walk' | 'fly';

const RING = CITY_RADII.wallR;
const WALL_HALF = 1.2;
const CASTLE_R = 4.45;
/** A little less: whoever stands at the edge may walk along it. */
const CASTLE_EDGE2 = 4.4 * 4.4;
/** Metres before and behind a fence's door where walkers line up with it. */
const DOOR_STEP = 6;
/** From a fence to the path around it. */
const RIM_PAD = 2.5;

// Fenced zones

interface BorderWall {
  readonly zone: number;
  readonly water: boolean;
  readonly poly: readonly Point[];
  readonly rim: readonly Point[];
  readonly box: readonly [minX: number, minZ: number, maxX: number, maxZ: number];
  readonly edges: EdgeList;
  readonly door: Point;
  readonly doorR: number;
  readonly out: Point;
  readonly in: Point;
}

function roadStart(zone: Zone): Point {
  return polarPoint(RING + 1, zone.road ?? zone.angle);
}

/** Where the road from the city first meets a zone's border. */
export function zoneWallExit(zone: Zone, polygon: readonly Point[]): Point | null {
  const [x0, z0] = roadStart(zone);
  const [x1, z1] = sectorPoint(zone, 0, 0);
  const hit = segmentPolygonHit(x0, z0, x1, z1, polygon, true);
  return hit ? [hit.x, hit.z] : null;
}

function borderWall(zone: Zone): BorderWall | null {
  if (zone.front || (zone.border !== 'river' && zone.border !== 'wall')) return null;
  const water = zone.border === 'river';
  const { d } = ZONE_BORDERS[zone.border];
  const poly = zoneOutline(zone, d, 40);
  const door = water ? zoneWallExit(zone, poly) : polarPoint(zone.near - 2.6, zone.angle);
  if (!door) return null;
  const [fx, fz] = roadStart(zone);
  const [tx, tz] = sectorPoint(zone, 0, 0);
  const heading = water ? Math.atan2(tz - fz, tx - fx) : zone.angle * DEGREE;
  const dx = Math.cos(heading) * DOOR_STEP;
  const dz = Math.sin(heading) * DOOR_STEP;
  const xs = poly.map((point) => point[0]);
  const zs = poly.map((point) => point[1]);
  return {
    zone: zone.id,
    water,
    poly,
    rim: zoneOutline(zone, d + RIM_PAD, 40),
    box: [Math.min(...xs) - 1, Math.min(...zs) - 1, Math.max(...xs) + 1, Math.max(...zs) + 1],
    edges: edgeList(poly, true),
    door,
    doorR: water ? 1.5 : 3.5,
    out: [door[0] - dx, door[1] - dz],
    in: [door[0] + dx, door[1] + dz],
  };
}

const borderCache = new Map<readonly Zone[], readonly BorderWall[]>();

export function zoneBorderWalls(zones: readonly Zone[]): readonly BorderWall[] {
  let walls = borderCache.get(zones);
  if (!walls) {
    walls = zones.map(borderWall).filter((wall) => wall !== null);
    borderCache.set(zones, walls);
  }
  return walls;
}

// The grid that answers most moves

const CELL = 2;
const GRID_HALF = 340;
const GRID_N = (2 * GRID_HALF) / CELL;
/** Fine cells along a coarse one. */
const COARSE = 4;
const COARSE_N = GRID_N / COARSE;

interface WallGrid {
  readonly fine: Uint8Array;
  readonly coarse: Uint8Array;
}

function markAround(fine: Uint8Array, cx: number, cz: number): void {
  for (let z = Math.max(0, cz - 1); z <= Math.min(GRID_N - 1, cz + 1); z++) {
    for (let x = Math.max(0, cx - 1); x <= Math.min(GRID_N - 1, cx + 1); x++) fine[z * GRID_N + x] = 1;
  }
}

/** Marks the cells along each edge, and their neighbours: no corner slips between two samples. */
function markEdges(fine: Uint8Array, edges: EdgeList): void {
  for (let o = 0; o < edges.length; o += 8) {
    const x0 = edges[o] as number;
    const z0 = edges[o + 1] as number;
    const dx = (edges[o + 2] as number) - x0;
    const dz = (edges[o + 3] as number) - z0;
    const steps = Math.ceil(Math.hypot(dx, dz) / CELL) + 1;
    for (let k = 0; k <= steps; k++) {
      const cx = Math.floor((x0 + (dx * k) / steps + GRID_HALF) / CELL);
      const cz = Math.floor((z0 + (dz * k) / steps + GRID_HALF) / CELL);
      markAround(fine, cx, cz);
    }
  }
}

function markRing(fine: Uint8Array): void {
  const inner = RING - WALL_HALF - 0.5;
  const outer = RING + WALL_HALF + 0.5;
  for (let cz = 0; cz < GRID_N; cz++) {
    for (let cx = 0; cx < GRID_N; cx++) {
      // The middle of the map is a corner of four cells, so a cell's nearest and farthest points are corners.
      const x = Math.abs(cx * CELL + CELL / 2 - GRID_HALF);
      const z = Math.abs(cz * CELL + CELL / 2 - GRID_HALF);
      const near = Math.hypot(x - CELL / 2, z - CELL / 2);
      const far = Math.hypot(x + CELL / 2, z + CELL / 2);
      if (near <= outer && far >= inner) fine[cz * GRID_N + cx] = 1;
    }
  }
}

const gridCache = new Map<readonly Zone[], WallGrid>();

function wallGrid(zones: readonly Zone[], extra: EdgeList | null = null): WallGrid {
  const known = extra ? undefined : gridCache.get(zones);
  if (known) return known;
  const fine = new Uint8Array(GRID_N * GRID_N);
  markRing(fine);
  for (const wall of zoneBorderWalls(zones)) markEdges(fine, wall.edges);
  if (extra) markEdges(fine, extra);
  const coarse = new Uint8Array(COARSE_N * COARSE_N);
  for (let i = 0; i < fine.length; i++) {
    if (!fine[i]) continue;
    const cx = Math.floor((i % GRID_N) / COARSE);
    const cz = Math.floor(i / GRID_N / COARSE);
    coarse[cz * COARSE_N + cx] = 1;
  }
  const grid = { fine, coarse };
  if (!extra) gridCache.set(zones, grid);
  return grid;
}

// The land of the city being stepped

let zones: readonly Zone[] = [];
let walls: readonly BorderWall[] = [];
let grid: WallGrid | null = null;
const riverLands = new WeakMap<object, { river: River; grid: WallGrid }>();

/** Gives the way back to the land that is walked now. */
export function keepLand(): () => void {
  const was = { zones, walls, grid, river: currentRiver() };
  return () => {
    ({ zones, walls, grid } = was);
    useRiver(was.river);
  };
}

/** Chooses the obstacles of the city whose step begins. */
export function useLandOf(city: City, terrain: Pick<IsleTerrain, 'river' | 'passes'> | null): void {
  zones = cityZones(city);
  walls = zoneBorderWalls(zones);
  if (!terrain?.river) {
    useRiver(null);
    grid = wallGrid(zones);
    return;
  }
  let land = riverLands.get(terrain);
  if (!land) {
    const river = buildRiver(terrain.river, terrain.passes);
    land = { river, grid: wallGrid(zones, river.edges) };
    riverLands.set(terrain, land);
  }
  useRiver(land.river);
  grid = land.grid;
}

function unmarked(cells: Uint8Array, n: number, x0: number, z0: number, x1: number, z1: number): boolean {
  for (let z = z0; z <= z1; z++) for (let x = x0; x <= x1; x++) if (cells[z * n + x]) return false;
  return true;
}

/** True only when the move is known to touch no wall, river or fence. */
export function gridClear(x0: number, z0: number, x1: number, z1: number): boolean {
  if (!grid) return false;
  const ax = ((x0 < x1 ? x0 : x1) + GRID_HALF) / CELL;
  const az = ((z0 < z1 ? z0 : z1) + GRID_HALF) / CELL;
  const bx = ((x0 < x1 ? x1 : x0) + GRID_HALF) / CELL;
  const bz = ((z0 < z1 ? z1 : z0) + GRID_HALF) / CELL;
  // Written so that a broken position counts as outside.
  if (!(ax >= 0 && az >= 0 && bx < GRID_N && bz < GRID_N)) return false;
  const cx0 = ax | 0;
  const cz0 = az | 0;
  const cx1 = bx | 0;
  const cz1 = bz | 0;
  if ((cx1 - cx0 + 1) * (cz1 - cz0 + 1) <= 4) return unmarked(grid.fine, GRID_N, cx0, cz0, cx1, cz1);
  const gx0 = (cx0 / COARSE) | 0;
  const gz0 = (cz0 / COARSE) | 0;
  const gx1 = (cx1 / COARSE) | 0;
  const gz1 = (cz1 / COARSE) | 0;
  if ((gx1 - gx0 + 1) * (gz1 - gz0 + 1) > 16) return false;
  return unmarked(grid.coarse, COARSE_N, gx0, gz0, gx1, gz1);
}

// The city wall

function gateOff(degrees: number, gate: number): number {
  return Math.abs(((degrees - gate + 540) % 360) - 180);
}

function atGate(x: number, z: number): boolean {
  const a = Math.atan2(z, x) / DEGREE;
  for (const gate of GATE_ANGLES) if (gateOff(a, gate) <= GATE_GAP) return true;
  return false;
}

/** The gate nearest to a point's direction, in degrees. */
export function gateAngleOf(x: number, z: number): number {
  const a = Math.atan2(z, x) / DEGREE;
  let best: number = GATE_ANGLES[0];
  for (const gate of GATE_ANGLES) if (gateOff(a, gate) < gateOff(a, best)) best = gate;
  return best;
}

export function insideWalls(x: number, z: number): boolean {
  return x * x + z * z < RING * RING;
}

const ringMet = { x: 0, z: 0 };

/** Notes the point; false at a gate. */
function wallAt(x: number, z: number): boolean {
  ringMet.x = x;
  ringMet.z = z;
  return !atGate(x, z);
}

function crossesRing(x0: number, z0: number, x1: number, z1: number): boolean {
  const dx = x1 - x0;
  const dz = z1 - z0;
  const len2 = dx * dx + dz * dz;
  if (len2 === 0) return false;
  const start2 = x0 * x0 + z0 * z0;
  // Where the line comes nearest to the centre, as a share of the segment.
  const mid = -(x0 * dx + z0 * dz) / len2;
  const disc = mid * mid - (start2 - RING * RING) / len2;
  if (disc >= 0) {
    const root = Math.sqrt(disc);
    const enter = mid - root;
    const leave = mid + root;
    if (enter >= 0 && enter <= 1 && wallAt(x0 + dx * enter, z0 + dz * enter)) return true;
    if (leave >= 0 && leave <= 1 && wallAt(x0 + dx * leave, z0 + dz * leave)) return true;
  }
  if (start2 <= RING * RING || x1 * x1 + z1 * z1 <= RING * RING || mid <= 0 || mid >= 1) return false;
  const x = x0 + dx * mid;
  const z = z0 + dz * mid;
  const near2 = x * x + z * z;
  return near2 >= RING * RING && near2 <= (RING + WALL_HALF) * (RING + WALL_HALF) && wallAt(x, z);
}

/** Ready for whoever marks the place: where a segment crosses the wall, or grazes it, away from a gate. */
export function wallRingCrossing(x0: number, z0: number, x1: number, z1: number): Point | null {
  return crossesRing(x0, z0, x1, z1) ? [ringMet.x, ringMet.z] : null;
}

// Tests of a move

/** Nobody walks through the castle; whoever stands in it may leave. */
function castleBetween(x0: number, z0: number, x1: number, z1: number): boolean {
  const dx = x1 - x0;
  const dz = z1 - z0;
  const ahead = -(x0 * dx + z0 * dz);
  if (ahead <= 0) return false;
  const start2 = x0 * x0 + z0 * z0;
  const len2 = dx * dx + dz * dz;
  const u = ahead < len2 ? ahead / len2 : 1;
  const x = x0 + dx * u;
  const z = z0 + dz * u;
  const near2 = x * x + z * z;
  return near2 < CASTLE_EDGE2 && start2 > near2;
}

/** As near as one can stand to the castle; also where one stands who has business in it. */
const CASTLE_STEP = CASTLE_R + 0.3;

/** Moves a point out of the castle, to the side that it is on. */
export function besideCastle(x: number, z: number): Point {
  const r = Math.sqrt(x * x + z * z);
  if (r >= CASTLE_STEP) return [x, z];
  return r === 0 ? [0, CASTLE_STEP] : [(x / r) * CASTLE_STEP, (z / r) * CASTLE_STEP];
}

const fence = { wall: null as BorderWall | null, edge: -1 };

/** The fence that a move meets first. */
function borderWallHit(x0: number, z0: number, x1: number, z1: number, mode: MoveMode): BorderWall | null {
  fence.wall = null;
  let nearest = 2;
  const minX = x0 < x1 ? x0 : x1;
  const maxX = x0 < x1 ? x1 : x0;
  const minZ = z0 < z1 ? z0 : z1;
  const maxZ = z0 < z1 ? z1 : z0;
  for (const wall of walls) {
    if (mode === 'fly' && wall.water) continue;
    const { box, door } = wall;
    if (box[0] > maxX || box[2] < minX || box[1] > maxZ || box[3] < minZ) continue;
    const edge = firstEdge(wall.edges, x0, z0, x1, z1, door[0], door[1], wall.doorR);
    if (edge < 0 || met.t >= nearest) continue;
    nearest = met.t;
    fence.wall = wall;
    fence.edge = edge;
  }
  return fence.wall;
}

/** Whether something stands between two points. */
export function segmentBlocked(x0: number, z0: number, x1: number, z1: number, mode: MoveMode = 'hero'): boolean {
  if (mode === 'hero' && castleBetween(x0, z0, x1, z1)) return true;
  if (gridClear(x0, z0, x1, z1) || beyondRing(x0, z0) || beyondRing(x1, z1)) return false;
  if (crossesRing(x0, z0, x1, z1) || borderWallHit(x0, z0, x1, z1, mode)) return true;
  return mode !== 'fly' && riverSegmentHit(x0, z0, x1, z1);
}

/** Where a move that `clampMove` or `pushOutOfBorder` corrected may end. */
export const moveEnd = { x: 0, z: 0 };

/** Ends a move there, or where it began when that is out of reach too. */
function endAt(x: number, z: number, x0: number, z0: number, mode: MoveMode): true {
  const blocked = segmentBlocked(x0, z0, x, z, mode);
  moveEnd.x = blocked ? x0 : x;
  moveEnd.z = blocked ? z0 : z;
  return true;
}

/** Goes on along the edge that the move met. */
function slide(edges: EdgeList, i: number, x0: number, z0: number, x1: number, z1: number, mode: MoveMode): true {
  const ex = (edges[i * 8 + 2] as number) - (edges[i * 8] as number);
  const ez = (edges[i * 8 + 3] as number) - (edges[i * 8 + 1] as number);
  const along = ((x1 - x0) * ex + (z1 - z0) * ez) / (ex * ex + ez * ez || 1);
  return endAt(x0 + ex * along, z0 + ez * along, x0, z0, mode);
}

/** True when a move is cut short; `moveEnd` then says where it ends. */
export function clampMove(x0: number, z0: number, x1: number, z1: number, mode: MoveMode = 'hero'): boolean {
  if (x0 === x1 && z0 === z1) return false;
  if (mode === 'hero' && castleBetween(x0, z0, x1, z1)) {
    const end = Math.sqrt(x1 * x1 + z1 * z1);
    if (end === 0) return endAt(x0, z0, x0, z0, mode);
    const out = Math.max(CASTLE_R, end) / end;
    return endAt(x1 * out, z1 * out, x0, z0, mode);
  }
  if (gridClear(x0, z0, x1, z1) || beyondRing(x0, z0) || beyondRing(x1, z1)) return false;
  if (crossesRing(x0, z0, x1, z1)) {
    const end = Math.sqrt(x1 * x1 + z1 * z1) || 1;
    const r = insideWalls(x0, z0) ? Math.min(end, RING - WALL_HALF) : Math.max(end, RING + WALL_HALF);
    return endAt((x1 / end) * r, (z1 / end) * r, x0, z0, mode);
  }
  const wall = borderWallHit(x0, z0, x1, z1, mode);
  if (wall) return slide(wall.edges, fence.edge, x0, z0, x1, z1, mode);
  const river = currentRiver();
  if (mode === 'fly' || !river || !riverSegmentHit(x0, z0, x1, z1)) return false;
  return slide(river.edges, riverMet.i, x0, z0, x1, z1, mode);
}

/** Where a move ends after all obstacles; read it before the next question. */
export function reachablePoint(x0: number, z0: number, x1: number, z1: number, mode: MoveMode): typeof moveEnd {
  if (!clampMove(x0, z0, x1, z1, mode)) {
    moveEnd.x = x1;
    moveEnd.z = z1;
  }
  return moveEnd;
}

// Ways around

/** Way points on a circle around the centre, the shorter way from one direction to another. */
function arcPath(x0: number, z0: number, x1: number, z1: number, r: number, spread: number): number[] {
  const from = Math.atan2(z0, x0);
  const to = Math.atan2(z1, x1);
  const turn = Math.atan2(Math.sin(to - from), Math.cos(to - from));
  const steps = Math.max(1, Math.ceil(Math.abs(turn) / spread));
  const path: number[] = [];
  for (let k = 0; k < steps; k++) {
    const a = from + (turn * (k + 0.5)) / steps;
    path.push(Math.cos(a) * r, Math.sin(a) * r);
  }
  return path;
}

function throughGate(x0: number, z0: number, x1: number, z1: number): number[] {
  const outward = insideWalls(x0, z0);
  const gate = outward ? gateAngleOf(x1, z1) : gateAngleOf(x0, z0);
  const inner = polarPoint(RING - 4, gate);
  const outer = polarPoint(RING + 4, gate);
  return outward ? [...inner, ...outer] : [...outer, ...inner];
}

function nearestIndex(points: readonly Point[], x: number, z: number): number {
  let best = 0;
  let least = Number.POSITIVE_INFINITY;
  for (let i = 0; i < points.length; i++) {
    const [px, pz] = points[i] as Point;
    const d = (px - x) ** 2 + (pz - z) ** 2;
    if (d < least) {
      least = d;
      best = i;
    }
  }
  return best;
}

/** Along the fence's outer rim, the shorter way round. */
function borderRimPath(wall: BorderWall, x0: number, z0: number, x1: number, z1: number): number[] {
  const { rim, edges } = wall;
  if (firstEdge(edges, x0, z0, x1, z1) < 0) return [];
  const from = nearestIndex(rim, met.x, met.z);
  if (firstEdge(edges, x1, z1, x0, z0) < 0) return [];
  const n = rim.length;
  const forward = (nearestIndex(rim, met.x, met.z) - from + n) % n;
  const step = forward <= n - forward ? 1 : -1;
  const count = step > 0 ? forward : n - forward;
  const path: number[] = [];
  for (let k = 0; k <= count; k++) path.push(...(rim[(from + step * k + n) % n] as Point));
  return path;
}

function aroundBorder(wall: BorderWall, x0: number, z0: number, x1: number, z1: number): number[] {
  const from = pointInPolygon(x0, z0, wall.poly);
  const to = pointInPolygon(x1, z1, wall.poly);
  if (from !== to) return to ? [...wall.out, ...wall.door, ...wall.in] : [...wall.in, ...wall.door, ...wall.out];
  if (!from) return borderRimPath(wall, x0, z0, x1, z1);
  const zone = zones[wall.zone];
  if (!zone) return [];
  return [...sectorPoint(zone, zoneDepthOf(zone, x0, z0), 0), ...sectorPoint(zone, zoneDepthOf(zone, x1, z1), 0)];
}

/** The shared ground's pit: a hero passes it on the side that he is nearer to. */
function aroundPit(x0: number, z0: number, x1: number, z1: number): number[] {
  const zone = zones === REALM_ZONES ? zones.find((one) => one.pit) : undefined;
  if (!zone || pitDepth(zone, x0, z0) > 0.1 || pitDepth(zone, x1, z1) > 0.1) return [];
  let deep = false;
  for (let k = 1; k < 16 && !deep; k++) {
    deep = pitDepth(zone, x0 + ((x1 - x0) * k) / 16, z0 + ((z1 - z0) * k) / 16) > 0.1;
  }
  if (!deep) return [];
  const a = zone.angle * DEGREE;
  const side = z0 * Math.cos(a) - x0 * Math.sin(a) >= 0 ? 1.35 : -1.35;
  const near = sectorPoint(zone, 0.33, side);
  const far = sectorPoint(zone, 0.77, side);
  return zoneDepthOf(zone, x0, z0) > zoneDepthOf(zone, x1, z1) ? [...far, ...near] : [...near, ...far];
}

/** Whoever stands past the first point of a way, on a bridge or in a gate, goes on from there. */
function fromHere(x: number, z: number, way: number[]): number[] {
  while (way.length >= 4) {
    const [ax = 0, az = 0, bx = 0, bz = 0] = way;
    if (dist2(x, z, bx, bz) > dist2(ax, az, bx, bz) || segmentBlocked(x, z, bx, bz)) return way;
    way.splice(0, 2);
  }
  return way;
}

/** Way points around whatever stands first between two points, as a flat list. */
export const detourPath = (x0: number, z0: number, x1: number, z1: number, mode: MoveMode): number[] =>
  fromHere(x0, z0, aroundFirst(x0, z0, x1, z1, mode));

function aroundFirst(x0: number, z0: number, x1: number, z1: number, mode: MoveMode): number[] {
  if (mode === 'hero' && castleBetween(x0, z0, x1, z1)) return arcPath(x0, z0, x1, z1, CASTLE_R + 1.2, 0.8);
  const wall = borderWallHit(x0, z0, x1, z1, mode);
  if (wall) return aroundBorder(wall, x0, z0, x1, z1);
  const ring = crossesRing(x0, z0, x1, z1);
  if (mode !== 'fly' && !ring && riverSegmentHit(x0, z0, x1, z1)) {
    return riverCrossCount(x0, z0, x1, z1) % 2 === 1 ? bridgeDetour(x0, z0, x1, z1) : riverBankPath(x0, z0);
  }
  if (mode === 'hero' && !ring) {
    const pit = aroundPit(x0, z0, x1, z1);
    if (pit.length) return pit;
  }
  if (insideWalls(x0, z0) !== insideWalls(x1, z1)) return throughGate(x0, z0, x1, z1);
  return ring && !insideWalls(x0, z0) ? arcPath(x0, z0, x1, z1, RING + 5, 0.35) : [];
}

// Border bands

/** Monsters keep this far off water and fences. */
const BAND = 4;
const bandCache = new Map<readonly Zone[], EdgeList>();

/** The edges of the city's fences, or of its river in the New Realm. */
function borderEdges(city: City): EdgeList {
  const river = city.world === 1 ? currentRiver() : null;
  if (river) return river.edges;
  const table = cityZones(city);
  let edges = bandCache.get(table);
  if (!edges) {
    edges = Float64Array.from(zoneBorderWalls(table).flatMap((wall) => [...wall.edges]));
    bandCache.set(table, edges);
  }
  return edges;
}

const nearest = { x: 0, z: 0, at: -1 };

function nearestBorder(edges: EdgeList, x: number, z: number): boolean {
  let least = BAND * BAND;
  nearest.at = -1;
  for (let o = 0; o < edges.length; o += 8) {
    if ((edges[o + 4] as number) > x + 5 || (edges[o + 6] as number) < x - 5) continue;
    if ((edges[o + 5] as number) > z + 5 || (edges[o + 7] as number) < z - 5) continue;
    const ax = edges[o] as number;
    const az = edges[o + 1] as number;
    const ex = (edges[o + 2] as number) - ax;
    const ez = (edges[o + 3] as number) - az;
    const u = Math.max(0, Math.min(1, ((x - ax) * ex + (z - az) * ez) / (ex * ex + ez * ez || 1)));
    const px = ax + ex * u;
    const pz = az + ez * u;
    const d = (x - px) * (x - px) + (z - pz) * (z - pz);
    if (d >= least) continue;
    least = d;
    nearest.x = px;
    nearest.z = pz;
    nearest.at = o;
  }
  return nearest.at >= 0;
}

const FAR_CELL = 10;
const FAR_N = (2 * GRID_HALF) / FAR_CELL;
/** No stroll from a cell's middle leads this far. */
const FAR_REACH = 24;
const farCache = new WeakMap<EdgeList, Uint8Array>();

/** The cells from which a monster could stroll to a border. */
function borderCells(edges: EdgeList): Uint8Array {
  const cells = new Uint8Array(FAR_N * FAR_N);
  for (let i = 0; i < cells.length; i++) {
    const x = ((i % FAR_N) + 0.5) * FAR_CELL - GRID_HALF;
    const z = (Math.floor(i / FAR_N) + 0.5) * FAR_CELL - GRID_HALF;
    for (let o = 0; o < edges.length && !cells[i]; o += 8) {
      const dx = Math.max((edges[o + 4] as number) - x, x - (edges[o + 6] as number), 0);
      const dz = Math.max((edges[o + 5] as number) - z, z - (edges[o + 7] as number), 0);
      if (dx * dx + dz * dz < FAR_REACH * FAR_REACH) cells[i] = 1;
    }
  }
  return cells;
}

/** True when no border is within a stroll of the point, so that nobody need look for one. */
export function farFromBorders(city: City, x: number, z: number): boolean {
  if (beyondRing(x, z)) return true;
  const edges = borderEdges(city);
  let cells = farCache.get(edges);
  if (!cells) {
    cells = borderCells(edges);
    farCache.set(edges, cells);
  }
  const cx = Math.floor((x + GRID_HALF) / FAR_CELL);
  const cz = Math.floor((z + GRID_HALF) / FAR_CELL);
  return cx >= 0 && cz >= 0 && cx < FAR_N && cz < FAR_N && cells[cz * FAR_N + cx] === 0;
}

export function inBorderBand(city: City, x: number, z: number): boolean {
  return !beyondRing(x, z) && nearestBorder(borderEdges(city), x, z);
}

export function crossesBorder(city: City, x0: number, z0: number, x1: number, z1: number): boolean {
  return firstEdge(borderEdges(city), x0, z0, x1, z1) >= 0;
}

/** True when the point lies too near to a border; `moveEnd` then holds the place beside it that is far enough. */
export function pushOutOfBorder(city: City, x: number, z: number): boolean {
  if (!inBorderBand(city, x, z)) return false;
  const edges = borderEdges(city);
  const o = nearest.at;
  const ex = (edges[o + 2] as number) - (edges[o] as number);
  const ez = (edges[o + 3] as number) - (edges[o + 1] as number);
  const off = BAND / (Math.sqrt(ex * ex + ez * ez) || 1);
  const side = ex * (z - nearest.z) - ez * (x - nearest.x) >= 0 ? off : -off;
  moveEnd.x = nearest.x - ez * side;
  moveEnd.z = nearest.z + ex * side;
  return true;
}
