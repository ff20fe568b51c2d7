import type { Rgb } from '../../core/color';
import type { SkyIsle } from '../../core/map/isles';
import type { KeepTheme } from '../../core/tables/keepcolors';
import { ringPolygon } from './townshape';

/** What every part of a town is drawn with. Light falls from the upper left, heights go straight up the page. */

export interface TownBrush {
  readonly g: CanvasRenderingContext2D;
  /** Pixels to a map unit, and a pixel in map units. */
  readonly s: number;
  readonly p: number;
  readonly T: KeepTheme;
}

export const DARK: Rgb = [34, 28, 26];
export const HEDGE: Rgb = [70, 112, 52];

export function shade([r, g, b]: Rgb, k = 1, a = 1): string {
  const channel = (v: number): number => Math.min(255, Math.round(v * k));
  return `rgba(${channel(r)}, ${channel(g)}, ${channel(b)}, ${a})`;
}

/** Brightness of an upright face that looks along this normal. */
export const faceLight = (nx: number): number => 0.82 - 0.24 * nx;

// Paths

/** Adds a closed shape from a flat list of points, at a height. */
export function addShape(path: CanvasPath, pts: readonly number[], z = 0): void {
  for (let i = 0; i < pts.length; i += 2) {
    const [x, y] = [pts[i] as number, (pts[i + 1] as number) - z];
    if (i) path.lineTo(x, y);
    else path.moveTo(x, y);
  }
  path.closePath();
}

export function fillShape({ g }: TownBrush, pts: readonly number[], colour: string, z = 0): void {
  g.beginPath();
  addShape(g, pts, z);
  g.fillStyle = colour;
  g.fill();
}

export function strokeShape({ g }: TownBrush, pts: readonly number[], colour: string, width: number, z = 0): void {
  g.beginPath();
  addShape(g, pts, z);
  strokePath(g, colour, width);
}

export function strokePath(g: CanvasRenderingContext2D, colour: string, width: number): void {
  g.strokeStyle = colour;
  g.lineWidth = width;
  g.stroke();
}

export function fillDisc(
  g: CanvasRenderingContext2D,
  x: number,
  y: number,
  r: number,
  colour: string | CanvasGradient,
): void {
  g.beginPath();
  g.arc(x, y, r, 0, 2 * Math.PI);
  g.fillStyle = colour;
  g.fill();
}

/** The near half of a circle that lies flat, from left to right. */
export function frontArc(path: CanvasPath, x: number, y: number, r: number): void {
  path.moveTo(x - r, y);
  path.arc(x, y, r, Math.PI, 0, true);
}

const RING_POINTS = 144;
const rings = new Map<string, Path2D>();

/** A ring around an isle's middle; with a second one, what lies between both. */
export function ringPath(isle: SkyIsle, f0: number, f1 = 0): Path2D {
  const key = `${isle.id}:${f0}:${f1}`;
  const known = rings.get(key);
  if (known) return known;
  const path = new Path2D();
  for (const f of [f0, f1]) if (f > 0) addShape(path, ringPolygon(isle, f, RING_POINTS));
  rings.set(key, path);
  return path;
}

// Frames and faces

/** A point in a turned frame: so far along its axis and across it. */
export interface Frame {
  readonly x: number;
  readonly y: number;
  readonly ca: number;
  readonly sa: number;
}
export const inFrame = ({ x, y, ca, sa }: Frame, u: number, v: number): [number, number] => [
  x + u * ca - v * sa,
  y + u * sa + v * ca,
];
export const frameRect = (frame: Frame, w: number, d: number): number[] => [
  ...inFrame(frame, -w / 2, -d / 2),
  ...inFrame(frame, w / 2, -d / 2),
  ...inFrame(frame, w / 2, d / 2),
  ...inFrame(frame, -w / 2, d / 2),
];

/** The foot of an upright face, with the normal that it shows to the outside. */
export interface Edge {
  readonly ax: number;
  readonly ay: number;
  readonly bx: number;
  readonly by: number;
  readonly nx: number;
  readonly ny: number;
}
/** Faces that look away are never seen. */
export const isSeen = ({ ny }: Edge): boolean => ny > 0.01;

/** Sides of a closed shape; the normals look away from its middle. */
export function edgesOf(pts: readonly number[]): Edge[] {
  const n = pts.length / 2;
  const mean = (odd: number): number => pts.reduce((sum, v, i) => (i % 2 === odd ? sum + v : sum), 0) / n;
  const [mx, my] = [mean(0), mean(1)];
  return Array.from({ length: n }, (_, i) => {
    const j = (i + 1) % n;
    const [ax, ay, bx, by] = [pts[2 * i], pts[2 * i + 1], pts[2 * j], pts[2 * j + 1]] as [
      number,
      number,
      number,
      number,
    ];
    const length = Math.hypot(bx - ax, by - ay) || 1;
    const [nx, ny] = [(by - ay) / length, (ax - bx) / length];
    const out = nx * (ax + bx - 2 * mx) + ny * (ay + by - 2 * my) < 0 ? -1 : 1;
    return { ax, ay, bx, by, nx: out * nx, ny: out * ny };
  });
}

const way = ({ ax, ay, bx, by }: Edge): [x: number, y: number, length: number] => {
  const length = Math.hypot(bx - ax, by - ay);
  return length > 0 ? [(bx - ax) / length, (by - ay) / length, length] : [0, 0, 0];
};

/** An upright face; a little longer than its edge, so that neighbours leave no seam. */
export function fillFace({ g, p }: TownBrush, edge: Edge, z0: number, z1: number, colour: string): void {
  const [dx, dy] = way(edge);
  const over = 0.6 * p;
  const [ax, ay] = [edge.ax - over * dx, edge.ay - over * dy];
  const [bx, by] = [edge.bx + over * dx, edge.by + over * dy];
  g.beginPath();
  addShape(g, [ax, ay - z0, bx, by - z0, bx, by - z1, ax, ay - z1]);
  g.fillStyle = colour;
  g.fill();
}

/** Visits points along a row of edges at equal distances, which run on around its corners. */
export function alongEdges(
  edges: readonly Edge[],
  first: number,
  step: number,
  visit: (x: number, y: number, dx: number, dy: number, edge: Edge) => void,
): void {
  let at = first;
  for (const edge of edges) {
    const [dx, dy, length] = way(edge);
    for (; at < length; at += step) visit(edge.ax + at * dx, edge.ay + at * dy, dx, dy, edge);
    at -= length;
  }
}

/** Level lines on faces, from a height up to another. */
export function strokeCourses(brush: TownBrush, edges: readonly Edge[], z0: number, z1: number, colour: string): void {
  const { g, p } = brush;
  g.beginPath();
  for (let z = z0 + COURSE; z < z1 - 0.3; z += COURSE) {
    for (const { ax, ay, bx, by } of edges) {
      g.moveTo(ax, ay - z);
      g.lineTo(bx, by - z);
    }
  }
  strokePath(g, colour, p);
}
/** Height of a layer of stones. */
export const COURSE = 1.4;
export const MORTAR = 'rgba(56, 42, 26, 0.2)';

/** Upright rectangles in a row, centred on a face. */
export function fillWindows(
  { g }: TownBrush,
  edge: Edge,
  base: number,
  height: number,
  spacing: number,
  width: number,
  colour: string,
): void {
  const [dx, dy, length] = way(edge);
  const count = Math.floor((length - 1) / spacing);
  g.beginPath();
  for (let i = 0; i < count; i++) {
    const at = (length - (count - 1) * spacing) / 2 + i * spacing;
    const [x0, y0] = [edge.ax + (at - width / 2) * dx, edge.ay + (at - width / 2) * dy - base];
    const [x1, y1] = [x0 + width * dx, y0 + width * dy];
    addShape(g, [x0, y0, x1, y1, x1, y1 - height, x0, y0 - height]);
  }
  g.fillStyle = colour;
  g.fill();
}

const MERLON = { length: 1.25, depth: 0.85, height: 1.4, step: 2.3 } as const;

/** Battlements along the outer edges of a wall top. */
export function drawMerlons(brush: TownBrush, edges: readonly Edge[], z: number): void {
  const { g, T } = brush;
  const tops = new Path2D();
  let last: Edge | null = null;
  const fill = (edge: Edge | null): void => {
    if (!edge) return;
    g.fillStyle = shade(T.stone, 0.98 * faceLight(edge.ny > 0 ? edge.nx : -edge.nx));
    g.fill();
  };
  alongEdges(edges, 0.5, MERLON.step, (x, y, dx, dy, edge) => {
    if (edge !== last) {
      fill(last);
      g.beginPath();
      last = edge;
    }
    const [ex, ey] = [x + MERLON.length * dx, y + MERLON.length * dy];
    const [ix, iy] = [-MERLON.depth * edge.nx, -MERLON.depth * edge.ny];
    const [ox, oy] = edge.ny > 0 ? [0, 0] : [ix, iy];
    const top = z + MERLON.height;
    addShape(g, [x + ox, y + oy - z, ex + ox, ey + oy - z, ex + ox, ey + oy - top, x + ox, y + oy - top]);
    addShape(tops, [x, y, ex, ey, ex + ix, ey + iy, x + ix, y + iy], top);
  });
  fill(last);
  g.fillStyle = shade(T.top, 1.04);
  g.fill(tops);
}
