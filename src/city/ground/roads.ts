import { glowBlot, rgbaText } from '../../art/drawing/paint';
import type { Rgb } from '../../core/color';
import { DISTRICT_RING_R, polarPoint, RING_ROADS, SPOKE_ANGLES } from '../../core/map/layout';
import type { Point } from '../../core/types/hero';
import { FOOTPATH } from './gardenplan';

/** The city's roads, and how they are drawn. */

/** A canvas of the ground: its pen, metres to pixels, and pixels in a metre. */
export interface GroundPen {
  readonly g: CanvasRenderingContext2D;
  readonly px: (metres: number) => number;
  readonly k: number;
}

export interface RoadStroke {
  /** About every half metre. */
  readonly pts: readonly Point[];
  readonly w: number;
  /** Cobbled, not a dirt path. */
  readonly cob: boolean;
  readonly ring: boolean;
}

const STEP = 0.5;
const MAIN_ROAD = 100;

const BASE: Rgb = [190, 180, 158];
const SLAB: Rgb = [220, 211, 190];
const EDGE: Rgb = [201, 190, 167];
const EDGE_BAND = 0.32;
const JOINT = 0.05;

export function sampleLine(x0: number, z0: number, x1: number, z1: number): Point[] {
  const n = Math.max(2, Math.ceil(Math.hypot(x1 - x0, z1 - z0) / STEP));
  return Array.from({ length: n + 1 }, (_, i): Point => [x0 + ((x1 - x0) * i) / n, z0 + ((z1 - z0) * i) / n]);
}

function sampleRing(radius: number): Point[] {
  const n = Math.ceil((2 * Math.PI * radius) / STEP);
  return Array.from({ length: n }, (_, i) => polarPoint(radius, (360 * i) / n));
}

export const spokeWidth = (angle: number): number => (angle === MAIN_ROAD ? 3.2 : 2.8);

/** The last one is the footpath to the world boss. */
export function cityRoads(outer: number): RoadStroke[] {
  const outward = (angle: number): Point[] => sampleLine(0, 0, ...polarPoint(outer, angle));
  return [
    ...SPOKE_ANGLES.map((a) => ({ pts: outward(a), w: spokeWidth(a), cob: true, ring: false })),
    ...RING_ROADS.map((r) => ({ pts: sampleRing(r), w: 2.6, cob: true, ring: true })),
    { pts: sampleRing(DISTRICT_RING_R), w: 2.2, cob: false, ring: true },
    { pts: outward(FOOTPATH), w: 1.5, cob: false, ring: false },
  ];
}

/** A point of the line, round again on a ring and held at the ends otherwise. */
function pointAt(points: readonly Point[], i: number, closed: boolean): Point {
  const n = points.length;
  const at = closed ? ((i % n) + n) % n : Math.max(0, Math.min(n - 1, i));
  return points[at] ?? [0, 0];
}

/** Point i moved sideways; the way along the line runs from its neighbour before to the one after. */
function beside(points: readonly Point[], i: number, offset: number, closed: boolean): Point {
  const [x, z] = pointAt(points, i, closed);
  const [ax, az] = pointAt(points, i - 1, closed);
  const [bx, bz] = pointAt(points, i + 1, closed);
  const [dx, dz] = [bx - ax, bz - az];
  const length = Math.hypot(dx, dz) || 1;
  return [x - (dz / length) * offset, z + (dx / length) * offset];
}

export function offsetPolyline(points: readonly Point[], offset: number, closed: boolean): Point[] {
  return points.map((_, i) => beside(points, i, offset, closed));
}

export function tracePath({ g, px }: GroundPen, points: readonly Point[], closed: boolean): void {
  g.beginPath();
  for (const [x, z] of points) g.lineTo(px(x), px(z));
  if (closed) g.closePath();
}

export function strokePath(
  pen: GroundPen,
  points: readonly Point[],
  closed: boolean,
  width: number,
  style: string,
): void {
  tracePath(pen, points, closed);
  pen.g.lineWidth = width * pen.k;
  pen.g.strokeStyle = style;
  pen.g.stroke();
}

/** The faint dark seam between a road and the grass. */
export function roadShadow(pen: GroundPen, points: readonly Point[], closed: boolean, width: number): void {
  strokePath(pen, points, closed, width + 1.3, 'rgba(34,52,22,0.07)');
  strokePath(pen, points, closed, width + 0.8, 'rgba(34,52,22,0.09)');
  strokePath(pen, points, closed, width + 0.4, 'rgba(34,48,22,0.11)');
}

/** A little lighter or darker, and with it a little warmer or cooler. */
export function jitterColor([r, g, b]: Rgb, random: () => number, amount: number): Rgb {
  const d = (random() - 0.5) * amount;
  const w = (random() - 0.5) * amount * 0.35;
  return [r + d + w, g + d, b + d - w];
}

/** Pale slabs: two lanes of them between two courses of edge stones. */
export function lightRoad(pen: GroundPen, random: () => number, { pts, w, ring }: RoadStroke): void {
  const { g, px, k } = pen;
  const half = w / 2;
  const last = ring ? pts.length : pts.length - 1;
  strokePath(pen, pts, ring, w, rgbaText(BASE));
  const joints = rgbaText(BASE, 0.8);

  const course = (o0: number, o1: number, color: Rgb, jitter: number, first: number, span: () => number): void => {
    for (let from = 0, to = first || span(); from < last; from = to, to += span()) {
      to = Math.min(to, last);
      const corners = [
        beside(pts, from, o0, ring),
        beside(pts, to, o0, ring),
        beside(pts, to, o1, ring),
        beside(pts, from, o1, ring),
      ];
      tracePath(pen, corners, true);
      g.fillStyle = rgbaText(jitterColor(color, random, jitter));
      g.fill();
      g.lineWidth = JOINT * k;
      g.lineJoin = 'miter';
      g.strokeStyle = joints;
      g.stroke();
    }
  };
  const slab = (): number => 2 + Math.floor(2 * random());
  const edge = (): number => 3 + Math.floor(3 * random());
  const gap = JOINT / 2;
  course(-half + EDGE_BAND + JOINT, -gap, SLAB, 10, 2, slab);
  course(gap, half - EDGE_BAND - JOINT, SLAB, 10, 1, slab);
  course(-half + gap, -half + EDGE_BAND, EDGE, 8, 0, edge);
  course(half - EDGE_BAND, half - gap, EDGE, 8, 0, edge);

  for (let i = 0; i < pts.length; i += edge()) {
    const [x, z] = pointAt(pts, i, ring);
    const radius = (0.5 + 0.5 * random()) * half * k;
    glowBlot(g, px(x), px(z), radius, random() < 0.5 ? '150,136,110' : '246,242,230', 0.07);
  }
}
