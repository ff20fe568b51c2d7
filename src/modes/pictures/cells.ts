import { OPAQUE, type SheetImage } from './pixels';

/** Finds the figures of a sheet: its rows and columns, where each one stands, and which of them looks the wrong way. */

export type Band = readonly [from: number, to: number];

/** The upper bounds lie just outside; `cx` is where the figure stands. */
export interface CellBox {
  readonly x0: number;
  readonly x1: number;
  readonly y0: number;
  readonly y1: number;
  readonly cx: number;
  readonly empty: boolean;
}

export const EMPTY_BOX: CellBox = { x0: 0, x1: 0, y0: 0, y1: 0, cx: 0, empty: true };

/** Runs lighter than this share of the heaviest one are specks. */
const SPECK = 0.01;

export function findBands(
  profile: ArrayLike<number>,
  wanted: number,
  from: number,
  to: number,
  threshold: number,
): Band[] | null {
  let runs: { from: number; to: number; mass: number }[] = [];
  for (let i = from; i < to; i++) {
    const value = profile[i] ?? 0;
    if (value <= threshold) continue;
    const run = runs.at(-1);
    if (run?.to === i) {
      run.to = i + 1;
      run.mass += value;
    } else runs.push({ from: i, to: i + 1, mass: value });
  }
  const heaviest = Math.max(0, ...runs.map(({ mass }) => mass));
  runs = runs.filter(({ mass }) => mass >= SPECK * heaviest);
  while (runs.length > wanted) {
    let at = 0;
    const gap = (i: number): number => (runs[i + 1]?.from ?? Number.POSITIVE_INFINITY) - (runs[i]?.to ?? 0);
    for (let i = 1; i < runs.length - 1; i++) if (gap(i) < gap(at)) at = i;
    const [left, right] = runs.splice(at, 2);
    if (left && right) runs.splice(at, 0, { from: left.from, to: right.to, mass: left.mass + right.mass });
  }
  return runs.length === wanted ? runs.map((run) => [run.from, run.to]) : null;
}

/** How much of the figure, from above, has no say in where it stands: an arm or a weapon may be up there. */
const UPPER = 0.4;

export function cellBox({ w, d }: SheetImage, [left, right]: Band, [top, low]: Band): CellBox {
  const alpha = (x: number, y: number): number => d[4 * (y * w + x) + 3] ?? 0;
  let [x0, x1, y0, y1] = [right, left, low, top];
  for (let y = top; y < low; y++) {
    for (let x = left; x < right; x++) {
      if (alpha(x, y) < OPAQUE) continue;
      x0 = Math.min(x0, x);
      x1 = Math.max(x1, x + 1);
      y0 = Math.min(y0, y);
      y1 = y + 1;
    }
  }
  if (x1 <= x0) return EMPTY_BOX;
  let [sum, weight] = [0, 0];
  for (let y = Math.ceil(y0 + UPPER * (y1 - 1 - y0)); y < y1; y++) {
    for (let x = x0; x < x1; x++) {
      sum += x * alpha(x, y);
      weight += alpha(x, y);
    }
  }
  return { x0, x1, y0, y1, cx: weight > 0 ? sum / weight + 0.5 : (x0 + x1) / 2, empty: false };
}

// Which way they look

const GRID = 24;
/** A figure is turned round when it fits the others so much better as its mirror image. */
const CLEARLY = 0.85;
const FEWEST = 3;
const SIDE_ROWS = [
  [1, 2],
  [2, 1],
] as const;

/** A coarse picture of the figure, or of its mirror image. */
function signature({ w, h, d }: SheetImage, { cx, y0, y1 }: CellBox, way: 1 | -1): Float32Array {
  const side = y1 - y0;
  const marks = new Float32Array(2 * GRID * GRID);
  for (let k = 0; k < GRID * GRID; k++) {
    const x = Math.floor(cx + way * (((k % GRID) + 0.5) / GRID - 0.5) * side);
    const y = Math.floor(y0 + ((Math.floor(k / GRID) + 0.5) / GRID) * side);
    if (x < 0 || x >= w || y < 0 || y >= h) continue;
    const [r = 0, g = 0, b = 0, a = 0] = d.subarray(4 * (y * w + x), 4 * (y * w + x) + 4);
    marks[2 * k] = a / 255;
    marks[2 * k + 1] = ((a / 255) * (0.3 * r + 0.59 * g + 0.11 * b)) / 255;
  }
  return marks;
}

const unlike = (a: Float32Array, b: Float32Array): number =>
  a.reduce((sum, value, i) => sum + Math.abs(value - (b[i] ?? 0)), 0);

/** By cell: true for a side view that looks to the other side than its row does. */
export function checkFacing(image: SheetImage, boxes: readonly CellBox[]): boolean[] {
  const wrong = boxes.map(() => false);
  const views = boxes.map((box) =>
    box.empty ? null : ([signature(image, box, 1), signature(image, box, -1)] as const),
  );
  const rowOf = (row: number) => views.slice(4 * row, 4 * row + 4);
  for (const [row, other] of SIDE_ROWS) {
    rowOf(row).forEach((view, column) => {
      if (!view) return;
      const others = rowOf(row).flatMap((one) => (one && one !== view ? [one[0]] : []));
      const like = [...others, ...rowOf(other).flatMap((one) => (one ? [one[1]] : []))];
      if (like.length < FEWEST) return;
      const [plain, turned] = view.map((marks) => like.reduce((sum, one) => sum + unlike(marks, one), 0));
      wrong[4 * row + column] = (turned ?? 0) < CLEARLY * (plain ?? 0);
    });
  }
  return wrong;
}
