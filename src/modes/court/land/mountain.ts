import { BufferAttribute, type BufferGeometry, Color, Vector3 } from 'three';
import { mixRgb, rgbColor } from '../../../art/drawing/paint';
import { DETAIL_MAT } from '../../../art/models/detail';
import { Facets } from '../../../art/models/facets';
import { joinParts, type Point3, placeParts } from '../../../art/models/kit';
import { peakGeometry, pineGeometry, rockClusterGeometry, roundTreeGeometry } from '../../../art/models/scenery';
import type { Rgb } from '../../../core/color';
import { BIOME_ROCK } from '../../../core/map/isles';
import { clamp01 } from '../../../core/math';
import type { Random } from '../../../core/rand';
import { COURT_MIDDLE } from '../../../core/tables/courtgrid';
import { BRIDGE, bridgeParts } from './bridges';

/** The mountain top on which a court stands: shoulders with trees, steps of rock, and peaks that rise from the clouds. */

/** A point of an edge and the way outward from there; `free` where nothing may grow. */
export interface Brink {
  readonly x: number;
  readonly z: number;
  readonly nx: number;
  readonly nz: number;
  readonly free: boolean;
}

export const SEA_Y = -13;
/** Metres between the columns of rock. */
const STEP = 2;
const CORNER_STEPS = 5;

/** How far out and how high, from the court down into the clouds, and how far each may stray. */
const SLOPE = [
  [-0.5, 0.1, 0],
  [0.4, 0.14, 0],
  [3.4, -0.1, 1.5],
  [3.8, -1.6, 1.5],
  [4.5, -3.9, 1.7],
  [7.4, -4.7, 2.2],
  [8, -8, 2.2],
  [11.5, -9.2, 3],
  [12.6, -12.4, 3],
  [18, -19, 4],
] as const;

/** The court's edge, once around, with rounded corners. */
export function courtBrink(): Brink[] {
  const points: Brink[] = [];
  for (let side = 0; side < 4; side++) {
    const angle = (side * Math.PI) / 2;
    const [nx, nz] = [Math.round(Math.cos(angle)), Math.round(Math.sin(angle))];
    for (let along = -COURT_MIDDLE; along < COURT_MIDDLE; along += STEP) {
      const free = Math.abs(along) <= BRIDGE.wide;
      points.push({ x: nx * COURT_MIDDLE - nz * along, z: nz * COURT_MIDDLE + nx * along, nx, nz, free });
    }
    for (let i = 0; i < CORNER_STEPS; i++) {
      const turn = angle + (i * Math.PI) / 2 / CORNER_STEPS;
      const corner = { x: (nx - nz) * COURT_MIDDLE, z: (nz + nx) * COURT_MIDDLE };
      points.push({ ...corner, nx: Math.cos(turn), nz: Math.sin(turn), free: false });
    }
  }
  return points;
}

const { top: SOIL, mid: ROCK, deep: DEEP } = BIOME_ROCK.cloud;
const GRASS_LOW: Rgb = [104, 136, 62];
const GRASS_HIGH: Rgb = [136, 160, 80];
const STRATA = [ROCK, mixRgb(ROCK, SOIL, 0.5), mixRgb(ROCK, DEEP, 0.3), mixRgb(ROCK, [222, 208, 182], 0.4)] as const;
/** What is flatter than this carries grass: all of it near the court, most of it on the first steps below. */
const FLAT = 0.72;
const LEDGES = -6;
const SHOULDER = -1;
/** What stands in the clouds is lost in them toward its foot. */
const MIST: Rgb = [186, 200, 226];

function flatness([ax, ay, az]: Point3, [bx, by, bz]: Point3, [cx, cy, cz]: Point3): number {
  const [ux, uy, uz, vx, vy, vz] = [bx - ax, by - ay, bz - az, cx - ax, cy - ay, cz - az];
  const up = uz * vx - ux * vz;
  return up / Math.hypot(uy * vz - uz * vy, up, ux * vy - uy * vx);
}

function paintFace(rock: Facets, corners: readonly [Point3, Point3, Point3], random: Random): void {
  const y = (corners[0][1] + corners[1][1] + corners[2][1]) / 3;
  const light = 1.05 + 0.16 * random();
  if (flatness(...corners) > FLAT && (y > SHOULDER || (y > LEDGES && random() < 0.8))) {
    const grass: Rgb = mixRgb(GRASS_LOW, GRASS_HIGH, 0.2 + 0.5 * random());
    rock.tri(...corners, rgbColor(grass, light), DETAIL_MAT.GRASS);
    return;
  }
  const layer = STRATA[(Math.floor(-y / 1.3) + 8) % STRATA.length] ?? ROCK;
  const color = mixRgb(layer, MIST, 0.75 * clamp01(y / SEA_Y) ** 1.6);
  rock.tri(...corners, rgbColor(color, light), DETAIL_MAT.STONE);
}

type Profile = readonly (readonly [out: number, y: number, stray: number])[];

/** Steps of rock that fall away all around a closed edge. */
function fallAway(rock: Facets, brink: readonly Brink[], profile: Profile, random: Random): void {
  const [p, q] = [6 * random(), 6 * random()];
  const columns = brink.map(({ x, z, nx, nz }, i): Point3[] => {
    const turn = (2 * Math.PI * i) / brink.length;
    const wave = 0.5 + 0.3 * Math.sin(5 * turn + p) + 0.2 * Math.sin(11 * turn + q);
    return profile.map(([out, y, stray]) => {
      const far = out + stray * (wave + 0.5 * (random() - 0.5));
      return [x + nx * far, stray ? y + (random() - 0.5) * 0.3 * stray : y, z + nz * far];
    });
  });
  columns.forEach((left, i) => {
    const right = columns[(i + 1) % columns.length] ?? left;
    left.forEach((a, row) => {
      const [b, c, d] = [right[row], left[row + 1], right[row + 1]];
      if (!b || !c || !d) return;
      paintFace(rock, [a, b, c], random);
      paintFace(rock, [b, d, c], random);
    });
  });
}

const PILLAR = [
  [0, 0, 0],
  [0.7, -0.2, 0.5],
  [1.1, -3.5, 0.8],
  [2.4, -4.6, 1],
  [2.9, -9, 1.2],
  [6, -17, 2],
] as const;
const PILLAR_SIDES = 14;

/** The rock at the far end of a bridge. */
function pillar(rock: Facets, x: number, z: number, random: Random): void {
  const brink = Array.from({ length: PILLAR_SIDES }, (_, i): Brink => {
    const angle = (2 * Math.PI * i) / PILLAR_SIDES;
    const [nx, nz] = [Math.cos(angle), Math.sin(angle)];
    return { x: x + BRIDGE.head * nx, z: z + BRIDGE.head * nz, nx, nz, free: true };
  });
  fallAway(rock, brink, PILLAR, random);
  brink.forEach((a, i) => {
    const b = brink[(i + 1) % brink.length] ?? a;
    paintFace(
      rock,
      [
        [x, 0.05, z],
        [b.x, 0, b.z],
        [a.x, 0, a.z],
      ],
      random,
    );
  });
}

function* growth(brink: readonly Brink[], random: Random): Generator<void, BufferGeometry[]> {
  const shapes = [
    [pineGeometry(0x3c6e4c), 0.85],
    [pineGeometry(0x4a8058), 0.7],
    [roundTreeGeometry(0x7fa648), 0.7],
    [rockClusterGeometry(0x8f897c), 0.6],
  ] as const;
  const standing: BufferGeometry[] = [];
  for (const { x, z, nx, nz, free } of [...brink, ...brink]) {
    const [out, pick, size, turn, kept] = [1 + 2.6 * random(), random(), random(), 6 * random(), random()];
    const [shape, scale] = shapes[Math.floor(pick * shapes.length)] ?? shapes[0];
    if (free || kept > 0.72) continue;
    yield;
    const at = { x: x + nx * out, y: 0, z: z + nz * out, ry: turn, s: scale * (0.75 + 0.6 * size) };
    standing.push(...placeParts([shape.clone()], at));
  }
  return standing;
}

/** Bearing in full turns, distance and size. */
export const PEAKS = [
  [0.06, 92, 9],
  [0.11, 128, 15],
  [0.2, 84, 7],
  [0.31, 118, 13],
  [0.37, 150, 19],
  [0.45, 88, 8],
  [0.56, 104, 11],
  [0.63, 146, 18],
  [0.7, 82, 7],
  [0.82, 122, 14],
  [0.87, 94, 9],
  [0.95, 158, 20],
] as const;

/** Metres above the clouds over which a peak comes out of them. */
const MISTY = 9;
/** The colour of the clouds' sea, and how much light falls on what is turned from the sun. */
const CLOUDS: Rgb = [206, 217, 238];
const SHADE = 0.62;
const SUNWARD = new Vector3(-0.72, 0.3, 0.62);

/** The far peaks carry their own light, or they would stand out of the clouds like cut paper. */
export function farPeaks(): BufferGeometry {
  const [clouds, tone, normal] = [rgbColor(CLOUDS), new Color(), new Vector3()];
  const parts = PEAKS.flatMap(([bearing, away, s], i) => {
    const angle = 2 * Math.PI * bearing;
    const at = { x: away * Math.cos(angle), y: SEA_Y - 0.3 * s, z: away * Math.sin(angle), ry: 2 * i, s };
    return placeParts([peakGeometry((i % 3) / 2, 0x8b93ab, 0xffffff)], at);
  });
  const all = joinParts(parts);
  const position = all.getAttribute('position');
  const normals = all.getAttribute('normal');
  const color = all.getAttribute('color');
  const colors = new Float32Array(3 * position.count);
  for (let v = 0; v < position.count; v++) {
    const light = SHADE + (1 - SHADE) * clamp01(normal.fromBufferAttribute(normals, v).dot(SUNWARD));
    const high = position.getY(v) - SEA_Y;
    tone.fromBufferAttribute(color as BufferAttribute, v).multiplyScalar(light);
    tone.lerp(clouds, clamp01(1 - (high - 1) / MISTY)).toArray(colors, 3 * v);
  }
  return all.setAttribute('color', new BufferAttribute(colors, 3));
}

/** All of it in one shape. */
export function* growMountain(brink: readonly Brink[], random: Random): Generator<void, BufferGeometry> {
  const rock = new Facets();
  fallAway(rock, brink, SLOPE, random);
  yield;
  const away = COURT_MIDDLE + BRIDGE.out + BRIDGE.long + BRIDGE.head - 0.6;
  const ends = [0, 1, 2, 3].map((side) => {
    const angle = (side * Math.PI) / 2;
    return [away * Math.round(Math.cos(angle)), away * Math.round(Math.sin(angle))] as const;
  });
  for (const [x, z] of ends) pillar(rock, x, z, random);
  const parts = [rock.geometry()];
  yield;
  parts.push(...(yield* growth(brink, random)));
  yield;
  parts.push(...bridgeParts());
  yield;
  return joinParts(parts);
}
