import { isleRadius, type SkyIsle } from '../../core/map/isles';
import type { DrawnBox } from './towntypes';

/** Geometry of the keep towns. Places on an isle are a share of the way from its centre to its rim, and a direction. */

export function ringPoint(isle: SkyIsle, f: number, a: number): [number, number] {
  const d = f * isleRadius(isle, a);
  return [isle.x + d * Math.cos(a), isle.y + d * Math.sin(a)];
}

/** The way out of a ring, which isn't round. */
export function ringNormal(isle: SkyIsle, f: number, a: number): [number, number] {
  const [x0, y0] = ringPoint(isle, f, a - 0.004);
  const [x1, y1] = ringPoint(isle, f, a + 0.004);
  const chord = Math.hypot(x1 - x0, y1 - y0) || 1;
  const [nx, ny] = [(y1 - y0) / chord, (x0 - x1) / chord];
  const inward = nx * Math.cos(a) + ny * Math.sin(a) < 0;
  return inward ? [-nx, -ny] : [nx, ny];
}

/** A closed ring as a flat list of points. */
export const ringPolygon = (isle: SkyIsle, f: number, n = 96): number[] =>
  Array.from({ length: n }, (_, i) => ringPoint(isle, f, (i / n) * 2 * Math.PI)).flat();

export function polarOf(isle: SkyIsle, x: number, y: number): { f: number; s: number; a: number } {
  const a = Math.atan2(y - isle.y, x - isle.x);
  const s = isleRadius(isle, a);
  return { f: Math.hypot(x - isle.x, y - isle.y) / s, s, a };
}

/** What a footprint covers when it is drawn: up to its top, its shadow to the south-east, and what hangs below. */
export function liftBox(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  top: number,
  shadow: number,
  below = 0,
): DrawnBox {
  const cast = Math.max(0, shadow);
  return [x0, y0 - top, x1 + 0.5 * cast, y1 + 0.6 * cast + below];
}

export function polyBox(pts: readonly number[], top: number, shadow: number, pad = 0, below = 0): DrawnBox {
  let [x0, y0] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  let [x1, y1] = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 0; i < pts.length; i += 2) {
    const [x, y] = [pts[i] as number, pts[i + 1] as number];
    x0 = Math.min(x0, x);
    y0 = Math.min(y0, y);
    x1 = Math.max(x1, x);
    y1 = Math.max(y1, y);
  }
  return liftBox(x0 - pad, y0 - pad, x1 + pad, y1 + pad, top, shadow, below);
}

/** Makes the first box cover the second as well. */
export function coverBox(box: DrawnBox, [x0, y0, x1, y1]: Readonly<DrawnBox>): void {
  box[0] = Math.min(box[0], x0);
  box[1] = Math.min(box[1], y0);
  box[2] = Math.max(box[2], x1);
  box[3] = Math.max(box[3], y1);
}

export const boxesMeet = (a: Readonly<DrawnBox>, b: Readonly<DrawnBox>): boolean =>
  a[0] < b[2] && b[0] < a[2] && a[1] < b[3] && b[1] < a[3];

/** The hull of a flat list of points, as a flat list that turns from x toward y; points on its sides are left out. */
export function convexHull(pts: readonly number[]): number[] {
  const x = (i: number): number => pts[2 * i] as number;
  const y = (i: number): number => pts[2 * i + 1] as number;
  const order = Array.from({ length: pts.length / 2 }, (_, i) => i).sort((a, b) => x(a) - x(b) || y(a) - y(b));
  function chain(points: readonly number[]): number[] {
    const line: number[] = [];
    for (const c of points) {
      while (line.length > 1) {
        const [a, b] = line.slice(-2) as [number, number];
        if ((x(b) - x(a)) * (y(c) - y(a)) - (y(b) - y(a)) * (x(c) - x(a)) > 0) break;
        line.pop();
      }
      line.push(c);
    }
    return line.slice(0, -1);
  }
  return [...chain(order), ...chain(order.reverse())].flatMap((i) => [x(i), y(i)]);
}

/** Finds what lies near a point; it looks only into the one cell that holds the point. */
export class SpatialHash<T> {
  readonly #cell: number;
  readonly #cells = new Map<number, T[]>();

  constructor(cell: number) {
    this.#cell = cell;
  }

  #key = (column: number, row: number): number => (column + 4096) * 8192 + row + 4096;

  add(x0: number, y0: number, x1: number, y1: number, thing: T): void {
    const at = (v: number): number => Math.floor(v / this.#cell);
    for (let column = at(x0); column <= at(x1); column++) {
      for (let row = at(y0); row <= at(y1); row++) {
        const key = this.#key(column, row);
        const cell = this.#cells.get(key);
        if (cell) cell.push(thing);
        else this.#cells.set(key, [thing]);
      }
    }
  }

  at(x: number, y: number): readonly T[] {
    return this.#cells.get(this.#key(Math.floor(x / this.#cell), Math.floor(y / this.#cell))) ?? [];
  }
}
