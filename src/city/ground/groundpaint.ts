import { glowBlot, mixRgb, parseRgb, rgbaText } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import {
  BAZAAR_SECTOR,
  CITY_RADII,
  PLOT_SLOTS,
  PORTAL_PLOT,
  polarPoint,
  REALM_OPEN_SPOT,
  RING_ROADS,
  SPOKE_ANGLES,
} from '../../core/map/layout';
import { DEGREE, TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { fillSector, pavedPlot, paveRings } from './paving';
import {
  cityRoads,
  type GroundPen,
  jitterColor,
  lightRoad,
  offsetPolyline,
  type RoadStroke,
  roadShadow,
  sampleLine,
  spokeWidth,
  strokePath,
} from './roads';

/** The ground inside the wall as one picture, and the mask that tells its surfaces apart. */

interface GroundMaskJob extends GroundPen {
  /** Metres from the centre to which the ground is painted. */
  readonly out: number;
  readonly realm: boolean;
  /** Half the side of a paved plot. */
  readonly plotPad: number;
  readonly paved: (slot: number) => boolean;
  readonly road: 'light' | 'stone';
}

interface GroundPaintJob extends GroundMaskJob {
  readonly city: number | string;
  readonly lawn: HTMLCanvasElement;
  /** Metres from the centre to the canvas edge. */
  readonly half: number;
  /** The outer district is open. */
  readonly district: boolean;
}

interface Brush extends GroundPaintJob {
  readonly random: () => number;
  readonly roads: readonly RoadStroke[];
  readonly grass: Rgb;
  readonly moss: Rgb;
}

const PLAZA_R = 9.2;
const PORTAL_R = 5.2;
const SQUARE_R = 12.4;
/** Metres over which the picture fades at its edge. */
const RUN_OUT = 3;
const COBBLE: Rgb = [156, 140, 112];
const DIRT: Rgb = [160, 134, 96];
const BAND: Rgb = [172, 152, 112];

function disc({ g, px, k }: GroundPen, [x, z]: Point, radius: number, style: string): void {
  g.fillStyle = style;
  g.beginPath();
  g.arc(px(x), px(z), radius * k, 0, TAU);
  g.fill();
}

/** A soft spot; its radius in metres. */
function blot({ g, px, k }: GroundPen, [x, z]: Point, radius: number, rgb: string, alpha: number): void {
  glowBlot(g, px(x), px(z), radius * k, rgb, alpha);
}

/** Runs with the pen at a plot's centre, turned with the plot. */
function atPlot({ g, px }: GroundPen, slot: number, draw: () => void): void {
  const { r, a } = PLOT_SLOTS[slot] ?? { r: 0, a: 0 };
  const [x, z] = polarPoint(r, a);
  g.save();
  g.translate(px(x), px(z));
  g.rotate(a * DEGREE);
  draw();
  g.restore();
}

function pavedSlots({ paved }: GroundMaskJob): number[] {
  return PLOT_SLOTS.flatMap((_, slot) => (paved(slot) ? [slot] : []));
}

// What lies under the roads

/** The worn ground between the core and the wall where the outer district stands. */
function districtBand(brush: Brush): void {
  const { random, grass } = brush;
  const color = mixRgb(BAND, grass, 0.3);
  const radius = (CITY_RADII.coreR + CITY_RADII.wallR) / 2;
  const circle = cityRing(radius);
  for (const [width, alpha] of [
    [11.4, 0.12],
    [10.2, 0.18],
    [9, 0.26],
    [7.8, 0.36],
    [6.8, 0.5],
  ] as const) {
    strokePath(brush, circle, true, width, rgbaText(color, alpha));
  }
  const plain = grass.map(Math.round).join(',');
  for (let i = 0; i < 520; i++) {
    const at = polarPoint(radius + (random() - 0.5) * 9, random() * 360);
    const size = 0.5 + 1.6 * random();
    const rgb = random() < 0.45 ? plain : random() < 0.6 ? '120,100,70' : '200,184,146';
    blot(brush, at, size, rgb, 0.22);
  }
}

const cityRing = (radius: number): Point[] => Array.from({ length: 180 }, (_, i) => polarPoint(radius, 2 * i));

/** Where people cut corners the grass is thin. */
function wornCorners(brush: Brush): void {
  const { random } = brush;
  for (const a of SPOKE_ANGLES) {
    const beside = spokeWidth(a) / 2 + 0.9;
    for (const r of [...RING_ROADS, PLAZA_R]) {
      for (const side of [-1, 1]) {
        for (const o of [-1, 1]) {
          const l = r + o * (r === PLAZA_R ? 1 : 2.2);
          const at = polarPoint(l, a + (side * beside) / (DEGREE * l));
          blot(brush, at, 1.1 + 0.8 * random(), '214,200,140', 0.32);
          blot(brush, at, 0.5 + 0.4 * random(), '190,170,120', 0.3);
        }
      }
    }
  }
}

/** Trodden lines from the plots to the nearest ring road. */
function plotPaths(brush: Brush): void {
  const { random, plotPad } = brush;
  for (const slot of pavedSlots(brush)) {
    const { r, a } = PLOT_SLOTS[slot] ?? { r: 0, a: 0 };
    if (r > CITY_RADII.coreR) continue;
    const road = RING_ROADS.reduce<number>(
      (best, ring) => (Math.abs(ring - r) < Math.abs(best - r) ? ring : best),
      RING_ROADS[0],
    );
    const way = Math.sign(road - r);
    const from = r + way * (plotPad - 0.2);
    const to = road - way * 1.2;
    if (Math.abs(to - from) < 0.4) continue;
    const j = (random() - 0.5) * 6;
    const path = sampleLine(...polarPoint(from, a + j), ...polarPoint(to, a + 0.4 * j));
    strokePath(brush, path, false, 0.75, 'rgba(206,192,140,0.28)');
    strokePath(brush, path, false, 0.4, 'rgba(186,166,118,0.3)');
  }
}

const FLOWERS = ['250,248,236', '246,214,90', '236,150,180', '170,140,220', '255,255,255'] as const;

function flowers(brush: Brush): void {
  const { random, out } = brush;
  for (let i = 0; i < 260; i++) {
    const [x, z] = polarPoint(10 + random() * (out - 11), random() * 360);
    const style = `rgba(${FLOWERS[Math.floor(random() * FLOWERS.length)]},0.85)`;
    for (let n = 4 + Math.floor(9 * random()); n > 0; n--) {
      const at: Point = [x + (random() - 0.5) * 1.6, z + (random() - 0.5) * 1.6];
      disc(brush, at, 0.05 + 0.05 * random(), style);
    }
  }
}

function softShadows(brush: Brush): void {
  const { g, k, plotPad, roads } = brush;
  for (const { pts, ring, w } of roads) roadShadow(brush, pts, ring, w);
  for (const radius of [10.4, 9.9]) disc(brush, [0, 0], radius, 'rgba(34,52,22,0.1)');
  for (const slot of pavedSlots(brush)) {
    atPlot(brush, slot, () => {
      g.fillStyle = 'rgba(34,50,22,0.08)';
      for (const margin of [0.7, 0.4, 0.18]) {
        const half = (plotPad + margin) * k;
        g.fillRect(-half, -half, 2 * half, 2 * half);
      }
    });
  }
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  g.fillStyle = 'rgba(34,52,22,0.1)';
  for (const t of [0.9, 0.45]) fillSector(brush, 0, 0, r0 - t, r1 + t, a0 * DEGREE - t / r1, a1 * DEGREE + t / r1, 0);
}

// Squares

function realmSquare(brush: Brush): void {
  const spot = polarPoint(...REALM_OPEN_SPOT);
  for (const [radius, alpha] of [
    [13.6, 0.15],
    [13.2, 0.25],
    [12.8, 0.45],
  ] as const) {
    disc(brush, spot, radius, `rgba(150,140,120,${alpha})`);
  }
  disc(brush, spot, SQUARE_R, 'rgb(120,110,96)');
  paveRings(brush, brush.random, ...spot, 0.4, SQUARE_R, 0, TAU, 1, 1.3, [168, 158, 138], 20);
}

function portalSpot(): Point {
  const { r, a } = PLOT_SLOTS[PORTAL_PLOT] ?? { r: 0, a: 0 };
  return polarPoint(r, a);
}

function portalPad(brush: Brush): void {
  const { random } = brush;
  const spot = portalSpot();
  disc(brush, spot, 5.7, 'rgba(70,56,96,0.35)');
  disc(brush, spot, PORTAL_R, 'rgb(82,70,104)');
  paveRings(brush, random, ...spot, 0.3, 4.4, 0, TAU, 0.82, 1.1, [118, 102, 146], 18);
  paveRings(brush, random, ...spot, 4.4, PORTAL_R, 0, TAU, 0.8, 1.5, [92, 80, 118], 12);
}

function bazaar(brush: Brush): void {
  const { g, random } = brush;
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  const sector = [a0 * DEGREE, a1 * DEGREE] as const;
  g.fillStyle = 'rgb(128,116,96)';
  fillSector(brush, 0, 0, r0, r1, ...sector, 0);
  paveRings(brush, random, 0, 0, r0, r0 + 0.6, ...sector, 0.6, 1.8, [152, 138, 114], 14);
  paveRings(brush, random, 0, 0, r0 + 0.6, r1 - 0.6, ...sector, 0.85, 1.15, [204, 190, 160], 24);
  paveRings(brush, random, 0, 0, r1 - 0.6, r1, ...sector, 0.6, 1.8, [152, 138, 114], 14);
  for (let i = 0; i < 40; i++) {
    const at = polarPoint(r0 + random() * (r1 - r0), a0 + random() * (a1 - a0));
    blot(brush, at, 0.8 + 1.2 * random(), random() < 0.6 ? '90,76,56' : '236,226,204', 0.12);
  }
}

/** Cream and red triangles around the plaza, point against point. */
function mosaic(brush: Brush): void {
  const { g, px, random } = brush;
  const corner = (radius: number, angle: number): void => {
    g.lineTo(px(radius * Math.cos(angle)), px(radius * Math.sin(angle)));
  };
  const triangle = (color: Rgb, jitter: number, ...corners: readonly (readonly [number, number])[]): void => {
    g.fillStyle = rgbaText(jitterColor(color, random, jitter));
    g.beginPath();
    for (const [radius, angle] of corners) corner(radius, angle);
    g.closePath();
    g.fill();
  };
  const step = TAU / 56;
  for (let n = 0; n < 56; n++) {
    const [a, m, b] = [n * step, (n + 0.5) * step, (n + 1) * step];
    triangle([226, 216, 192], 10, [7.05, a], [7.85, m], [7.05, b]);
    triangle([170, 96, 68], 12, [7.85, m], [7.05, b], [7.85, b + step / 2]);
  }
}

function plaza(brush: Brush): void {
  const { g, random } = brush;
  disc(brush, [0, 0], PLAZA_R, 'rgb(126,118,104)');
  paveRings(brush, random, 0, 0, 0.6, 6.9, 0, TAU, 0.8, 1.15, [202, 194, 176], 20);
  g.fillStyle = 'rgb(112,100,88)';
  fillSector(brush, 0, 0, 6.9, PLAZA_R, 0, TAU, 0);
  mosaic(brush);
  paveRings(brush, random, 0, 0, 7.95, 8.55, 0, TAU, 0.6, 1.2, [196, 188, 170], 16);
  paveRings(brush, random, 0, 0, 8.55, PLAZA_R, 0, TAU, 0.65, 2, [150, 140, 124], 12);
  for (let i = 0; i < 30; i++) {
    const at = polarPoint(2 + 7 * random(), random() * 360);
    blot(brush, at, 0.8 + 1.4 * random(), random() < 0.6 ? '80,70,56' : '240,232,214', 0.1);
  }
}

// Roads

/** Stains, two wheel ruts and a paler crown. */
function wearRoad(brush: Brush, { pts, w, cob, ring }: RoadStroke): void {
  const { random } = brush;
  for (let i = 0; i < pts.length; i += 1 + Math.floor(2 * random())) {
    const radius = ((0.4 + 0.5 * random()) * w) / 2;
    const pick = random();
    const rgb = pick < 0.45 ? '96,82,60' : pick < 0.8 ? '226,212,180' : '140,150,96';
    const at = pts[i];
    if (at) blot(brush, at, radius, rgb, cob ? 0.1 : 0.16);
  }
  const rut = cob ? 'rgba(84,68,48,0.16)' : 'rgba(96,76,50,0.28)';
  for (const side of [-0.27, 0.27]) strokePath(brush, offsetPolyline(pts, side * w, ring), ring, 0.12 * w, rut);
  strokePath(brush, pts, ring, 0.2 * w, cob ? 'rgba(232,220,192,0.1)' : 'rgba(214,196,150,0.22)');
}

function paintRoads(brush: Brush): void {
  const { roads, road: look } = brush;
  const slabs = seededRandom(7331);
  const light = roads.filter(({ cob }) => cob && look === 'light');
  const plain = roads.filter((road) => !light.includes(road));
  for (const { pts, ring, w, cob } of roads) if (!cob) strokePath(brush, pts, ring, w + 0.5, rgbaText(DIRT, 0.45));
  for (const { pts, ring, w, cob } of plain) strokePath(brush, pts, ring, w, rgbaText(cob ? COBBLE : DIRT));
  // The spokes run over the rings.
  for (const road of light) if (road.ring) lightRoad(brush, slabs, road);
  for (const road of light) if (!road.ring) lightRoad(brush, slabs, road);
  for (const road of plain) wearRoad(brush, road);
}

/** Whether a road runs over a point: rings lie around the city's middle, all others come from there. */
function runsOver({ pts, w, ring }: RoadStroke, [x, z]: Point): boolean {
  const [ex, ez] = pts.at(-1) ?? [0, 0];
  const far = Math.hypot(ex, ez);
  if (ring) return Math.abs(Math.hypot(x, z) - far) < w / 2;
  return x * ex + z * ez > 0 && Math.abs(x * ez - z * ex) / far < w / 2;
}

/** Tufts and bare earth break the straight edges of the roads, but for those where another one crosses. */
function roadEdges(brush: Brush): void {
  const { random, roads, moss } = brush;
  const tufts = [0.9, 1, 1.12].map((share) => moss.map((part) => Math.round(share * part)).join());
  for (const road of roads) {
    const { pts, w, cob, ring } = road;
    const others = roads.filter((other) => other !== road);
    const inner = cob ? CITY_RADII.coreR + 0.5 : 10;
    for (const side of [-1, 1]) {
      const edge = offsetPolyline(pts, (side * w) / 2, ring);
      edge.forEach(([x, z], i) => {
        if (Math.hypot(x, z) < inner || others.some((other) => runsOver(other, [x, z]))) return;
        const [mx, mz] = pts[i] ?? [x, z];
        const [ux, uz] = [(2 * (x - mx)) / w, (2 * (z - mz)) / w];
        if (random() < 0.75) {
          const out = (random() - 0.65) * 0.35;
          const tuft = tufts[Math.floor(3 * random())] ?? '';
          blot(brush, [x + ux * out, z + uz * out], 0.18 + 0.3 * random(), tuft, 0.95);
        }
        if (random() < 0.4) {
          const at: Point = [x + ux * (0.15 + 0.3 * random()), z + uz * (0.15 + 0.3 * random())];
          blot(brush, at, 0.2 + 0.3 * random(), '150,128,92', 0.35);
        }
      });
    }
  }
}

function steppingStones(brush: Brush): void {
  const { g, px, k, random, roads } = brush;
  const path = roads.at(-1)?.pts ?? [];
  for (let i = 20; i < path.length; i += 2) {
    const [x, z] = path[i] ?? [0, 0];
    if (Math.hypot(x, z) < CITY_RADII.coreR - 8) continue;
    const at = [px(x + (random() - 0.5) * 0.3), px(z + (random() - 0.5) * 0.3)] as const;
    const long = (0.32 + 0.12 * random()) * k;
    const wide = (0.24 + 0.1 * random()) * k;
    g.beginPath();
    g.ellipse(...at, long, wide, 3 * random(), 0, TAU);
    g.fillStyle = rgbaText(jitterColor([150, 142, 128], random, 20));
    g.fill();
  }
}

/** Under the gates lawn and paving run out into the land, which lies below them. */
function runOut({ g, px, k, out }: Brush): void {
  const fade = g.createRadialGradient(px(0), px(0), (out - RUN_OUT) * k, px(0), px(0), out * k);
  fade.addColorStop(0, 'rgba(0,0,0,0)');
  fade.addColorStop(1, '#000');
  g.globalCompositeOperation = 'destination-out';
  g.fillStyle = fade;
  g.fillRect(0, 0, g.canvas.width, g.canvas.height);
}

/** The same city always gets the same ground. */
export function* paintCityGround(job: GroundPaintJob): Generator<void> {
  const { g, px, k, out, half, lawn } = job;
  const grass = parseRgb(job.city);
  const brush: Brush = {
    ...job,
    random: seededRandom(5150),
    roads: cityRoads(out),
    grass,
    moss: [0.82 * grass[0], 0.86 * grass[1], 0.8 * grass[2]],
  };
  g.clearRect(0, 0, g.canvas.width, g.canvas.height);
  g.save();
  g.beginPath();
  g.arc(px(0), px(0), out * k, 0, TAU);
  g.clip();
  g.imageSmoothingQuality = 'high';
  g.drawImage(lawn, px(-half), px(-half), 2 * half * k, 2 * half * k);
  g.imageSmoothingQuality = 'low';

  if (job.district) districtBand(brush);
  wornCorners(brush);
  yield;
  plotPaths(brush);
  yield;
  flowers(brush);
  yield;
  softShadows(brush);
  if (job.realm) realmSquare(brush);
  portalPad(brush);
  yield;
  paintRoads(brush);
  yield;
  roadEdges(brush);
  yield;
  steppingStones(brush);
  bazaar(brush);
  yield;
  plaza(brush);
  for (const slot of pavedSlots(job)) {
    yield;
    atPlot(brush, slot, () => pavedPlot(brush, brush.random, job.plotPad));
  }
  runOut(brush);
  g.restore();
}

/** Red is cobbled road, green paving, blue a road of pale slabs, black the open ground. */
export function paintGroundMask(job: GroundMaskJob): void {
  const { g, k, out, plotPad } = job;
  g.fillStyle = '#000';
  g.fillRect(0, 0, g.canvas.width, g.canvas.height);
  g.lineCap = 'round';
  for (const { pts, ring, w, cob } of cityRoads(out)) {
    if (cob) strokePath(job, pts, ring, w, job.road === 'light' ? '#00f' : '#f00');
  }
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  g.fillStyle = '#0f0';
  fillSector(job, 0, 0, r0, r1, a0 * DEGREE, a1 * DEGREE, 0);
  disc(job, [0, 0], PLAZA_R, '#0f0');
  disc(job, portalSpot(), PORTAL_R, '#0f0');
  if (job.realm) disc(job, polarPoint(...REALM_OPEN_SPOT), SQUARE_R, '#0f0');
  for (const slot of pavedSlots(job)) {
    atPlot(job, slot, () => g.fillRect(-plotPad * k, -plotPad * k, 2 * plotPad * k, 2 * plotPad * k));
  }
}
