/*
 * Fences each zone that has a border, in the style its entry names. buildBorders takes the zone's
 * outline, widened by the border's distance, and hands it to one builder. The builders set points
 * along it, collect items and make one instanced mesh for each shape, except the river, which is a
 * ribbon with a bridge. One random stream runs through the zones in order, so an extra draw in one
 * changes what later ones get.
 */
import { type BufferGeometry, Mesh, MeshLambertMaterial } from 'three';
import {
  borderWallGeometry,
  keepTower,
  lintelGeometry,
  logBridge,
  menhirGeometry,
} from '../../art/models/buildings/cityprops';
import { peakGeometry, rockClusterGeometry } from '../../art/models/scenery';
import { CITY_RADII, polarPoint } from '../../core/map/layout';
import { sectorPoint, zoneOutline } from '../../core/map/zonegeo';
import { ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import { zoneWallExit } from '../../game/land/obstacles';
import type { CityView } from '../city';
import type { DecoItem } from '../types';
import { instancedDeco, instancedScaled, singleDeco } from './deco';
import { riverRibbon } from './groundgeo';
import { shadeNearby } from './wilds';

/**
 * What fences the hunting grounds: stones, ridges, walls, menhirs and a river.
 * An outline starts and ends at the corners of the near side, so rows along it leave the way in open.
 */

type Rng = () => number;

interface PathPoint {
  readonly x: number;
  readonly z: number;
  /** Heading of the line there, from +x toward +z. */
  readonly dir: number;
}

/** Points at even distances along a line. */
function alongPath(line: readonly Point[], spacing: number): PathPoint[] {
  const points: PathPoint[] = [];
  // What is left of a step at a corner is carried over: with spacing 3 and a first stretch of 4 m,
  // points fall at 0 and 3, and the next lies 2 m into the second stretch. The spacing must be
  // above zero, or the loop would not end.
  let ahead = 0;
  for (let i = 0; i + 1 < line.length; i++) {
    const [ax, az] = line[i] ?? [0, 0];
    const [bx, bz] = line[i + 1] ?? [0, 0];
    const length = Math.hypot(bx - ax, bz - az);
    const dir = Math.atan2(bz - az, bx - ax);
    for (; ahead < length; ahead += spacing) {
      const t = ahead / length;
      points.push({ x: ax + (bx - ax) * t, z: az + (bz - az) * t, dir });
    }
    ahead -= length;
  }
  return points;
}

/**
 * A positive offset goes a quarter turn from the heading: a line toward +x is shifted toward +z.
 */
const sideways = ({ x, z, dir }: PathPoint, offset: number): Point => [
  x - Math.sin(dir) * offset,
  z + Math.cos(dir) * offset,
];

function stoneRows(view: CityView, zone: Zone, d: number, rng: Rng): void {
  const items: DecoItem[] = [];
  for (const [pad, spacing, min, max] of [
    [d - 0.6, 1.5, 0.9, 1.6],
    [d + 1.2, 1.9, 0.6, 1.1],
  ] as const) {
    for (const point of alongPath(zoneOutline(zone, pad, 40), spacing)) {
      const [x, z] = sideways(point, (rng() - 0.5) * 0.9);
      items.push({ x, z, s: min + rng() * (max - min), r: 6 * rng() });
    }
  }
  shadeNearby(view, instancedDeco(view, rockClusterGeometry(0x8e877a), items));
}

function ridge(view: CityView, line: readonly Point[], rng: Rng): void {
  const lists: DecoItem[][] = [[], [], []];
  const points = alongPath(line, 3.1);
  points.forEach((point, i) => {
    const fromEnd = Math.min(i, points.length - 1 - i);
    // The ridge sinks toward both ends: the first peak has 0.4 of its size, the seventh and those
    // farther in have all of it.
    const s = (2.4 + 1.5 * rng()) * Math.min(1, 0.4 + 0.1 * fromEnd);
    const [x, z] = sideways(point, (rng() - 0.5) * 1.2);
    lists[Math.floor(3 * rng())]?.push({ x, z, s, r: 6 * rng() });
  });
  lists.forEach((list, i) => {
    if (list.length) shadeNearby(view, instancedDeco(view, peakGeometry(i / 2), list));
  });
}

/** The wall leaves an opening of 8.4 m around the zone's axis. */
function zoneWall(view: CityView, zone: Zone, d: number, line: readonly Point[]): void {
  const { cos, sin } = zone;
  const near = zone.near - d;
  const corner = zone.w0 + d;
  const at = (side: number): Point => [near * cos - side * sin, near * sin + side * cos];
  const last = at(-4.2);
  // Runs from one side of the opening around the zone to the other. The outline's own ends give
  // way to the two near corners, and it is reversed to follow on from the positive one.
  const course = [at(4.2), at(corner), ...line.slice(1, -1).reverse(), at(-corner), last];
  const points = alongPath(course, 3);
  const pieces: DecoItem[] = [];
  const towers: DecoItem[] = [];
  points.forEach(({ x, z, dir }, i) => {
    const next = points[i + 1];
    const [nx, nz] = next ? [next.x, next.z] : last;
    const length = Math.hypot(nx - x, nz - z);
    if (length >= 0.4) {
      // A piece spans the straight gap to the next point, so a gap of 1.5 m gets size 0.5. The
      // angle is negated because a turn about y in three leads from +x toward -z.
      pieces.push({ x: (x + nx) / 2, z: (z + nz) / 2, s: length / 3, r: -Math.atan2(nz - z, nx - x) });
    }
    // The first of these stands at point 8, 24 m along; point 0 is left to the flagged towers at
    // the opening.
    if (i > 2 && i % 8 === 0) towers.push({ x, z, s: 1, r: -dir });
  });
  const axis = -Math.atan2(sin, cos);
  const middle = line.length / 2;
  const corners = [at(corner), at(-corner), ...line.slice(middle - 1, middle + 1)];
  for (const [x, z] of corners) towers.push({ x, z, s: 1.15, r: axis });
  const flagged = [at(5.4), at(-5.4)].map(([x, z]): DecoItem => ({ x, z, s: 1.2, r: axis }));
  instancedScaled(view, borderWallGeometry(), pieces);
  instancedDeco(view, keepTower(false), towers);
  instancedDeco(view, keepTower(true), flagged);
}

const LINTEL = 4.3;
const CIRCLE_R = 14;
/** Height of a menhir of size 1, where the beams lie. */
const MENHIR_TOP = 3.05;

const beam = (length: number): BufferGeometry => lintelGeometry(length).translate(0, MENHIR_TOP, 0);

/** A dance of twelve stones, three pairs of them under a beam. */
function stoneCircle(view: CityView, [cx, cz]: Point, stones: DecoItem[]): void {
  const step = Math.PI / 6;
  const on = (angle: number, radius: number): DecoItem => ({
    x: cx + radius * Math.cos(angle),
    z: cz + radius * Math.sin(angle),
    s: 1.3,
    r: -(angle + Math.PI / 2),
  });
  for (let i = 0; i < 12; i++) stones.push(on(i * step, CIRCLE_R));
  // The middle of the chord between two neighbours lies nearer the centre than the stones do, at
  // 14 times the cosine of 15 degrees, about 13.5 m.
  const beams = [0, 4, 8].map((i) => on((i + 0.5) * step, CIRCLE_R * Math.cos(step / 2)));
  // The beam is scaled by 1.3 with its item, so the chord of about 7.25 m is divided by that
  // first. The scaling also lifts it from 3.05 m to the tops of the stones of size 1.3.
  instancedDeco(view, beam((2 * CIRCLE_R * Math.sin(step / 2)) / 1.3 + 0.9), beams);
}

function menhirs(view: CityView, zone: Zone, line: readonly Point[], rng: Rng): void {
  const points = alongPath(line, 3.4);
  const stones: DecoItem[] = [];
  const beams: DecoItem[] = [];
  for (let i = 0; i < points.length; i++) {
    const point = points[i];
    const next = points[i + 1];
    if (!point) continue;
    // Points 3 and 4, 10 and 11, and so on carry a beam. Their stones keep size 1 and get no
    // offset, for the beam is stretched in length only and stays at 3.05 m.
    if (i % 7 === 3 && next) {
      for (const { x, z, dir } of [point, next]) stones.push({ x, z, s: 1, r: -dir });
      const [dx, dz] = [next.x - point.x, next.z - point.z];
      beams.push({
        x: point.x + dx / 2,
        z: point.z + dz / 2,
        s: (Math.hypot(dx, dz) + 0.9) / LINTEL,
        r: -Math.atan2(dz, dx),
      });
      i++;
      continue;
    }
    const [x, z] = sideways(point, (rng() - 0.5) * 0.8);
    stones.push({ x, z, s: 0.8 + 0.5 * rng(), r: -point.dir + (rng() - 0.5) * 0.6 });
  }
  // Adds its stones to the list, so it must come before the mesh is made from it.
  stoneCircle(view, sectorPoint(zone, 0.78, 0), stones);
  instancedDeco(view, menhirGeometry(), stones);
  instancedScaled(view, beam(LINTEL), beams);
}

function river(view: CityView, zone: Zone, line: readonly Point[]): void {
  const water = new MeshLambertMaterial({ vertexColors: true, emissive: 0x061a28 });
  const ribbon = new Mesh(riverRibbon([...line, ...line.slice(0, 1)], 4.9), water);
  ribbon.position.y = 0.07;
  ribbon.receiveShadow = true;
  view.scene.add(ribbon);
  const crossing = zoneWallExit(zone, line);
  if (!crossing) return;
  const [fx, fz] = polarPoint(CITY_RADII.wallR + 1, zone.road ?? zone.angle);
  const [tx, tz] = sectorPoint(zone, 0, 0);
  // singleDeco leaves the matrix updating itself, so the position and turn set afterwards take
  // hold.
  const bridge = singleDeco(view, logBridge(9));
  bridge.position.set(crossing[0], 0, crossing[1]);
  bridge.rotation.y = -Math.atan2(tz - fz, tx - fx);
}

export function buildBorders(view: CityView, rng: Rng): void {
  for (const zone of view.zones) {
    if (!zone.border) continue;
    const { d } = ZONE_BORDERS[zone.border];
    const line = zoneOutline(zone, d, 40);
    if (zone.border === 'stones') stoneRows(view, zone, d, rng);
    else if (zone.border === 'ridge') ridge(view, line, rng);
    else if (zone.border === 'wall') zoneWall(view, zone, d, line);
    else if (zone.border === 'menhir') menhirs(view, zone, line, rng);
    else river(view, zone, line);
  }
}
