import { growLawn } from '../../art/drawing/lawn';
import { blotCluster, canvasPen, DEFAULT_BLOTS, glowBlot, type Pen, parseRgb, rgbaText } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import { CITY_RADII, polarPoint, WORLD_BOSS_SPOT } from '../../core/map/layout';
import { BELT_ANGLES, BELT_RADII, EDGE_DEPTH, sectorPoint, zoneOutline, zoneSize } from '../../core/map/zonegeo';
import { TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { ZONE_BORDERS, type Zone, type ZoneBorder } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { Land } from './land';
import { cityRoads, type GroundPen, strokePath, tracePath } from './roads';

/** The land outside the walls as one picture: meadows, hunting grounds, their borders and the roads. */

export const LAND_HALF = 310;
const LAND_PIXELS = 2048;
/** Metres over which the land runs into the plain. */
const FADE = 55;

type Rng = () => number;

/** Spots that a slice of the painting lays on. */
const SLICE_SPOTS = 64;

function dot({ g }: GroundPen, x: number, y: number, radius: number, style: string): void {
  g.fillStyle = style;
  g.beginPath();
  g.arc(x, y, radius, 0, TAU);
  g.fill();
}

/** Dapples the whole land; only some of the many candidates are painted. */
function* dapple({ g }: GroundPen, rng: Rng, blots: readonly string[]): Generator<void> {
  const colors = blots.map((text) => /^rgba\((\d+,\d+,\d+),([\d.]+)\)$/.exec(text.replace(/\s/g, '')));
  for (let i = 0; i < 12_000; i++) {
    const [x, y, size, pick] = [rng() * LAND_PIXELS, rng() * LAND_PIXELS, 2 + 8 * rng(), rng()];
    if (i % 12) continue;
    const [, rgb, alpha] = colors[pick < 0.5 ? 0 : pick < 0.85 ? 1 : 2] ?? [];
    if (rgb) glowBlot(g, x, y, size * 3.4, rgb, Number(alpha) * 0.55);
    if (i % (12 * SLICE_SPOTS) === 0) yield;
  }
}

// Hunting grounds

function scatterPoint(zone: Zone, rng: Rng, spread = 1): Point {
  if (zone.belt !== undefined) return sectorPoint(zone, 0.5 + 1.3 * (rng() - 0.5), 2 * rng() - 1);
  const depth = zone.edge ? rng() * EDGE_DEPTH : 0.5 + (rng() - 0.5) * spread;
  return sectorPoint(zone, depth, (2 * rng() - 1) * spread);
}

/** What a zone's painter gets: a patch lies at a random spot of the zone, its size in pixels. */
interface ZoneBrush extends GroundPen {
  readonly zone: Zone;
  readonly rng: Rng;
  readonly n: (density: number) => number;
  readonly at: (spread?: number) => readonly [x: number, y: number];
}

function patch(brush: ZoneBrush, size: number, rgb: string, alpha: number, stretch = 1): void {
  blotCluster(brush.g, ...brush.at(), size, rgb, alpha, brush.rng, stretch);
}

function* forestFloor(brush: ZoneBrush): Generator<void> {
  const { g, px, k, zone, n } = brush;
  const rng = seededRandom(300 + zone.id);
  for (let i = n(70); i > 0; i--) {
    const depth = 0.5 + (rng() - 0.5) * (zone.belt === undefined ? 1 : 1.3);
    const [x, z] = sectorPoint(zone, depth, 2 * rng() - 1);
    const size = (4 + 7 * rng()) * k;
    blotCluster(g, px(x), px(z), size, rng() < 0.7 ? '28,48,30' : '70,58,36', 0.2, rng);
    if (i % SLICE_SPOTS === 0) yield;
  }
}

function* pondsAndSand(brush: ZoneBrush): Generator<void> {
  const { g, rng, n, k, zone, at } = brush;
  for (let i = n(zone.belt === undefined ? 18 : 4); i > 0; i--) {
    if (i % SLICE_SPOTS === 0) yield;
    const l = (1.6 + 2.8 * rng()) * k;
    const [x, y] = at(0.9);
    if (rng() >= 0.6) {
      blotCluster(g, x, y, 1.4 * l, '230,215,160', 0.2, rng, 1.6);
      continue;
    }
    blotCluster(g, x, y, 1.6 * l, '150,135,95', 0.14, rng);
    const pools = Array.from({ length: 3 + Math.floor(3 * rng()) }, () => ({
      x: x + (rng() - 0.5) * 0.9 * l,
      y: y + (rng() - 0.5) * 0.6 * l,
      r: l * (0.3 + 0.3 * rng()),
    }));
    for (const pool of pools) dot(brush, pool.x, pool.y, pool.r + 0.25 * k, 'rgba(200,215,205,0.35)');
    for (const pool of pools) dot(brush, pool.x, pool.y, pool.r, 'rgba(70,128,160,0.6)');
  }
}

function* snowAndIce(brush: ZoneBrush): Generator<void> {
  const { rng, n } = brush;
  for (let i = n(90); i > 0; i--) {
    const white = rng() < 0.6;
    const size = 3 + 7 * rng();
    if (white) patch(brush, size, '235,245,255', 0.3, 2);
    else patch(brush, size, '150,200,240', 0.2);
    if (i % SLICE_SPOTS === 0) yield;
  }
}

/** Metres outward from a ledge's edge, how wide, and what colour. */
const LEDGE = [
  [-2, 4.2, 'rgba(62,46,30,0.08)'],
  [-1.1, 2.4, 'rgba(62,46,30,0.12)'],
  [-0.3, 0.8, 'rgba(58,42,28,0.24)'],
  [0.5, 0.7, 'rgba(240,224,194,0.18)'],
] as const;

/** Steps that were hewn into the rock: each edge is dark below and light above. */
function* quarryFloor({ g, rng, n, k, at }: ZoneBrush): Generator<void> {
  g.lineJoin = g.lineCap = 'round';
  for (let i = n(6); i > 0; i--) {
    const [x, y] = at(0.92);
    const radius = (5 + 9 * rng()) * k;
    const from = TAU * rng();
    const corners = Array.from({ length: 6 }, (_, j): Point => [from + 0.34 * j, radius * (0.86 + 0.28 * rng())]);
    for (const [off, width, style] of LEDGE) {
      g.strokeStyle = style;
      g.lineWidth = width * k;
      g.beginPath();
      for (const [angle, away] of corners) {
        g.lineTo(x + (away + off * k) * Math.cos(angle), y + (away + off * k) * Math.sin(angle));
      }
      g.stroke();
    }
    if (i % SLICE_SPOTS === 0) yield;
  }
}

/** Lands of other kinds show their own colour between what grows there. */
const FLOORS: Readonly<Record<string, (brush: ZoneBrush) => Generator<void>>> = {
  forest: forestFloor,
  shore: pondsAndSand,
  ice: snowAndIce,
  rocks: quarryFloor,
};

/** Pale ground with rings, like those of a felled tree. */
function* wildGround({ g, px, k, zone, rng, n }: ZoneBrush): Generator<void> {
  const spot = (): [number, number] => {
    const [x, z] = sectorPoint(zone, 0.03 + 1.1 * rng(), 2 * rng() - 1);
    return [px(x), px(z)];
  };
  for (let i = n(14); i > 0; i--) {
    const size = 3 + 7 * rng();
    blotCluster(g, ...spot(), size, '238,234,222', 0.2, rng);
    if (i % SLICE_SPOTS === 0) yield;
  }
  g.lineWidth = 1.2;
  for (let i = n(1.2); i > 0; i--) {
    const [x, y] = spot();
    const rings = 3 + Math.floor(3 * rng());
    for (let j = 1; j <= rings; j++) {
      g.strokeStyle = `rgba(244,240,228,${0.13 - 0.02 * j})`;
      g.beginPath();
      g.arc(x, y, j * 2.4 * k, 0, TAU);
      g.stroke();
    }
  }
}

/** The ground colour fades in over the last metres before the zone. */
const FLOOD = [
  [14, 0.06],
  [10.5, 0.09],
  [7.5, 0.13],
  [5, 0.18],
  [3, 0.26],
  [1.5, 0.38],
  [0, 0.92],
] as const;

function* paintZone(pen: GroundPen, zone: Zone, rng: Rng): Generator<void> {
  const { g, px } = pen;
  const at = (spread?: number): [number, number] => {
    const [x, z] = scatterPoint(zone, rng, spread);
    return [px(x), px(z)];
  };
  const n = (density: number): number => Math.round((density * zoneSize(zone)) / 1400);
  const brush: ZoneBrush = { ...pen, zone, rng, n, at };
  if (zone.wild) {
    yield* wildGround(brush);
    return;
  }
  if (zone.belt === undefined) {
    const color = parseRgb(zone.ground);
    for (const [pad, alpha] of FLOOD) {
      tracePath(pen, zoneOutline(zone, pad, 24), true);
      g.fillStyle = rgbaText(color, alpha);
      g.fill();
    }
  }
  const specks = n(400);
  for (let i = 0; i < specks; i++) {
    const [x, y] = at(1.05);
    const size = 3 + 8 * rng();
    const dark = rng() < 0.5;
    if (i % 3 === 0) glowBlot(g, x, y, size * 2.6, dark ? '20,16,10' : '255,250,235', 0.06);
    if (i % (3 * SLICE_SPOTS) === 0) yield;
  }
  const floor = FLOORS[zone.deco];
  if (floor) yield* floor(brush);
}

const BORDER_STROKES: Readonly<Record<ZoneBorder, readonly (readonly [style: string, width: number])[]>> = {
  stones: [
    ['rgba(120,112,100,0.45)', 5],
    ['rgba(150,142,128,0.4)', 2.6],
  ],
  ridge: [
    ['rgba(60,48,42,0.35)', 12],
    ['rgba(70,58,50,0.55)', 7.5],
  ],
  river: [
    ['rgba(96,84,60,0.2)', 14],
    ['rgba(110,96,70,0.32)', 11],
    ['rgba(188,172,128,0.62)', 8.4],
    ['rgba(140,126,94,0.75)', 6.4],
    ['rgba(70,112,128,0.9)', 5],
  ],
  menhir: [
    ['rgba(120,114,100,0.3)', 5.5],
    ['rgba(140,134,120,0.35)', 2.4],
  ],
  wall: [
    ['rgba(70,68,78,0.45)', 5],
    ['rgba(110,106,100,0.5)', 3],
  ],
};

function paintBorder(pen: GroundPen, zone: Zone): void {
  if (!zone.border) return;
  const line = zoneOutline(zone, ZONE_BORDERS[zone.border].d, 40);
  const closed = zone.border === 'river' || zone.border === 'wall';
  pen.g.lineJoin = 'round';
  for (const [style, width] of BORDER_STROKES[zone.border]) strokePath(pen, line, closed, width, style);
}

// Roads

/** Where it leaves the city. */
const MAIN_ROAD = 100;

/** Leaves the straight line by half a metre at most, so that walkers stay on it. */
function wandering([x0, z0]: Point, [x1, z1]: Point, off: number, seed: number): Point[] {
  const length = Math.hypot(x1 - x0, z1 - z0);
  const [nx, nz] = [-(z1 - z0) / length, (x1 - x0) / length];
  const count = Math.ceil(length / 1.5);
  return Array.from({ length: count + 1 }, (_, i) => {
    const m = (i / count) * length;
    const side = off + 0.42 * Math.sin(m / 5.3 + seed) + 0.24 * Math.sin(m / 2.1 + 2 * seed);
    return [x0 + ((x1 - x0) * i) / count + nx * side, z0 + ((z1 - z0) * i) / count + nz * side];
  });
}

interface RoadPen extends GroundPen {
  /** What grows beside a road, and what is left of one that ends. */
  readonly verge: Rgb;
  readonly dust: Rgb;
}

/** Trodden by carts: two ruts, and grass between them. */
function dirtRoad(pen: RoadPen, from: Point, to: Point, width: number): void {
  pen.g.lineCap = pen.g.lineJoin = 'round';
  const way = (off: number, seed = to[0]): Point[] => wandering(from, to, off * width, seed);
  strokePath(pen, way(0), false, width + 1.7, rgbaText(pen.verge, 0.4));
  for (const side of [-0.3, 0.3]) strokePath(pen, way(side, to[0] + side), false, 0.62 * width, 'rgb(176,144,98)');
  strokePath(pen, way(0), false, 0.8 * width, 'rgb(190,160,112)');
  for (const side of [-0.24, 0.24]) strokePath(pen, way(side), false, 0.36, 'rgba(118,88,52,0.65)');
  strokePath(pen, way(0), false, 0.5, 'rgba(150,160,84,0.5)');
}

/** Stepping places, one after the other. */
function footpath(pen: GroundPen, from: Point, to: Point, width: number): void {
  pen.g.lineCap = 'round';
  pen.g.setLineDash([6, 6]);
  strokePath(pen, [from, to], false, width + 0.9, 'rgba(156,132,94,0.3)');
  strokePath(pen, [from, to], false, width, 'rgb(170,146,106)');
  pen.g.setLineDash([]);
}

const between = ([ax, az]: Point, [bx, bz]: Point, share: number): Point => [
  ax + (bx - ax) * share,
  az + (bz - az) * share,
];

/** The end of a road loses itself in the wild. */
function lostRoad(pen: RoadPen, from: Point, to: Point, width: number, alpha: number): void {
  pen.g.lineCap = 'butt';
  for (let i = 0; i < 10; i++) {
    const line = [between(from, to, i / 10), between(from, to, (i + 1) / 10)];
    const left = 1 - i / 10;
    strokePath(pen, line, false, width * (0.6 + 0.4 * left), rgbaText(pen.dust, alpha * left ** 1.3));
  }
}

/** Roads through the belts, and the main road out of them. */
function beltRoads(pen: RoadPen): void {
  const solid = BELT_RADII[4];
  const end = BELT_RADII[6] - 6;
  for (const angle of BELT_ANGLES) {
    dirtRoad(pen, [0, 0], polarPoint(solid, angle), 2.8);
    // The road thins out into the track that goes on from there.
    lostRoad(pen, polarPoint(solid, angle), polarPoint(solid + 15, angle), 2.8, 0.9);
    lostRoad(pen, polarPoint(solid, angle), polarPoint(end, angle), 1.6, 0.5);
  }
  dirtRoad(pen, [0, 0], polarPoint(end, MAIN_ROAD), 3.2);
  lostRoad(pen, polarPoint(end, MAIN_ROAD), polarPoint(LAND_HALF - 10, MAIN_ROAD), 3.2, 0.9);
}

function paintRoads(ground: GroundPen, { realm, zones, isle }: Land): void {
  const { wallR } = CITY_RADII;
  // Where roads have a colour of their own, neither grass nor earth lies beside them.
  const own = isle?.tones.roads && parseRgb(isle.tones.roads[0]);
  const pen: RoadPen = { ...ground, verge: own ?? [70, 92, 40], dust: own ?? [170, 146, 106] };
  if (realm) beltRoads(pen);
  for (const zone of zones) {
    if (zone.belt !== undefined || zone.front) continue;
    const from: Point = zone.road === undefined ? [0, 0] : polarPoint(wallR + 1, zone.road);
    const to = polarPoint(zone.near + 3, zone.angle);
    const width = zone.road === undefined ? 2.8 : 2.4;
    const fades = between(from, to, 1 - Math.min(0.5, 10 / Math.hypot(to[0] - from[0], to[1] - from[1])));
    dirtRoad(pen, from, fades, width);
    lostRoad(pen, fades, to, width, 0.9);
  }
  if (!realm) {
    dirtRoad(pen, [0, 0], polarPoint(LAND_HALF, MAIN_ROAD), 3.2);
    footpath(pen, polarPoint(wallR, 280), WORLD_BOSS_SPOT, 1.6);
  }
  for (const { front } of zones) {
    if (!front || front.sky) continue;
    dirtRoad(pen, polarPoint(Math.hypot(...WORLD_BOSS_SPOT) + 9, front.gate), polarPoint(341, front.gate), 2.4);
  }
}

const WAYS_PIXELS = 1024;
/** Rows of it that a slice reads. */
const SLICE_ROWS = 64;
/** Metres that the edges of a path in the city are frayed over. */
const FRAYED = 1;

/** How much of an unpaved road lies where, from 0 to 255, row by row: whatever covers the land leaves them free. */
export function* waysMap(land: Land): Generator<void, Uint8Array> {
  const { wallR } = CITY_RADII;
  const g = canvasPen(WAYS_PIXELS);
  const k = WAYS_PIXELS / (2 * LAND_HALF);
  const pen: GroundPen = { g, k, px: (metres) => (metres + LAND_HALF) * k };
  paintRoads(pen, land);
  // Those inside the walls are others.
  g.globalCompositeOperation = 'destination-out';
  dot(pen, pen.px(0), pen.px(0), wallR * k, '#000');
  g.globalCompositeOperation = 'source-over';
  for (const { pts, w, cob, ring } of cityRoads(wallR)) if (!cob) strokePath(pen, pts, ring, w + FRAYED, '#000');
  const ways = new Uint8Array(WAYS_PIXELS ** 2);
  for (let row = 0; row < WAYS_PIXELS; row += SLICE_ROWS) {
    yield;
    const { data } = g.getImageData(0, row, WAYS_PIXELS, SLICE_ROWS);
    // Their colour doesn't matter.
    for (let i = 0; i < data.length; i += 4) ways[row * WAYS_PIXELS + i / 4] = data[i + 3] ?? 0;
  }
  return ways;
}

/** The land runs into the plain around it. */
function fadeOut({ g, k }: GroundPen, outer: number): void {
  const rgb = parseRgb(outer);
  const depth = FADE * k;
  for (let side = 0; side < 4; side++) {
    const fade = g.createLinearGradient(0, 0, 0, depth);
    for (const [at, alpha] of [[0, 1], [0.12, 0.96], [0.5, 0.5], [1, 0]] as const) // biome-ignore format: stops
      fade.addColorStop(at, rgbaText(rgb, alpha));
    g.fillStyle = fade;
    g.fillRect(0, 0, LAND_PIXELS, depth);
    g.translate(LAND_PIXELS, 0);
    g.rotate(Math.PI / 2);
  }
}

/** Burnt grass around the altar, in tongues. */
function scorch({ g, k, px }: GroundPen, x: number, z: number): void {
  const rng = seededRandom(61);
  for (let i = 0; i < 44; i++) {
    const [angle, away] = [TAU * rng(), 7 + 7 * rng()];
    const [rgb, alpha] = away > 11.5 ? (['134,112,58', 0.24] as const) : (['58,44,32', 0.3] as const);
    blotCluster(
      g,
      px(x + away * Math.cos(angle)),
      px(z + away * Math.sin(angle)),
      (2 + 2 * rng()) * k,
      rgb,
      alpha,
      rng,
    );
  }
}

export const landPen = (): Pen => canvasPen(LAND_PIXELS);

/** A phone takes seconds for it. */
export function* paintLand(land: Land, g: Pen): Generator<void> {
  const { wd, zones, isle, realm } = land;
  const k = LAND_PIXELS / (2 * LAND_HALF);
  const pen: GroundPen = { g, k, px: (metres) => (metres + LAND_HALF) * k };
  const rng = seededRandom(7);
  const lawn = yield* growLawn(wd.grass, LAND_HALF, 384, realm ? 37 : 19);
  g.imageSmoothingQuality = 'high';
  g.drawImage(lawn, 0, 0, LAND_PIXELS, LAND_PIXELS);
  // Thousands of soft spots look the same with the quick way.
  g.imageSmoothingQuality = 'low';
  yield* dapple(pen, rng, isle?.blot ?? DEFAULT_BLOTS);
  isle?.paintBelts(zones, g, LAND_PIXELS, LAND_HALF);
  const grounds = zones.filter((zone) => !zone.front);
  for (const zone of grounds) yield* paintZone(pen, zone, rng);
  for (const zone of grounds) paintBorder(pen, zone);
  if (isle) yield* isle.paintGround(g, pen.px, k);
  if (!realm) {
    const [x, z] = WORLD_BOSS_SPOT;
    scorch(pen, x, z);
  }
  paintRoads(pen, land);
  if (isle) isle.cutGround(g, pen.px, k);
  else fadeOut(pen, wd.outer);
}
