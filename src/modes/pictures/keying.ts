import type { Rgb } from '../../core/color';
import type { SheetImage } from './pixels';

/** Takes a drawing off the flat or gridded ground it was drawn on. */

const CLEAR_ALPHA = 20;
/** How far inside the picture the ground's colour is looked for, in shares of its shorter side. */
const INSETS = [0, 0.01, 0.025, 0.04] as const;
/** Distances from the ground's colour: surely ground, ground when it touches some, and a mixture of both. */
const NEAR = { pocket: 42, flood: 95, edge: 170 } as const;
const LINE_LIGHT = 110;
const LINE = { sure: 0.8, side: 0.35, wide: 6 } as const;
const EDGE_PASSES = 2;

const middle = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;

function* ring({ w, h }: SheetImage, inset: number, step: number): Generator<number> {
  const [right, low] = [w - 1 - inset, h - 1 - inset];
  for (let x = inset; x <= right; x += step) {
    yield inset * w + x;
    yield low * w + x;
  }
  for (let y = inset; y <= low; y += step) {
    yield y * w + inset;
    yield y * w + right;
  }
}

function standsFree(image: SheetImage): boolean {
  let [clear, all] = [0, 0];
  for (const i of ring(image, 0, 1)) {
    all++;
    if ((image.d[4 * i + 3] ?? 0) < CLEAR_ALPHA) clear++;
  }
  return clear > all / 2;
}

/** The commonest colour along the border. */
function groundColor(image: SheetImage): Rgb {
  const { w, h, d } = image;
  const groups = new Map<number, [number[], number[], number[]]>();
  for (const share of INSETS) {
    for (const i of ring(image, Math.round(share * Math.min(w, h)), 2)) {
      const [r = 0, g = 0, b = 0] = d.subarray(4 * i, 4 * i + 3);
      const key = ((r >> 4) << 8) | ((g >> 4) << 4) | (b >> 4);
      const group = groups.get(key) ?? [[], [], []];
      groups.set(key, group);
      group[0].push(r);
      group[1].push(g);
      group[2].push(b);
    }
  }
  let best: [number[], number[], number[]] = [[], [], []];
  for (const group of groups.values()) if (group[0].length > best[0].length) best = group;
  return [middle(best[0]), middle(best[1]), middle(best[2])];
}

/** Which rows or columns are lines of a grid, from the shares of dark ink in them. */
function gridLines(shares: Float32Array): Set<number> {
  const lines = new Set<number>();
  shares.forEach((share, at) => {
    if (share <= LINE.sure) return;
    lines.add(at);
    for (const way of [-1, 1]) {
      for (let k = 1; k <= LINE.wide && (shares[at + way * k] ?? 0) >= LINE.side; k++) lines.add(at + way * k);
    }
  });
  return lines;
}

/** Changes the pixels in place; a picture whose border is clear already stays as it is. */
export function keyBackground(image: SheetImage): { readonly keyed: boolean } {
  if (standsFree(image)) return { keyed: false };
  const { w, h, d } = image;
  const size = w * h;
  const [gr, gg, gb] = groundColor(image);

  const far = new Float32Array(size);
  const ink = new Uint8Array(size);
  const rows = new Float32Array(h);
  const columns = new Float32Array(w);
  for (let i = 0, p = 0; i < size; i++, p += 4) {
    const [r, g, b] = [d[p] ?? 0, d[p + 1] ?? 0, d[p + 2] ?? 0];
    const away = Math.sqrt((r - gr) ** 2 + (g - gg) ** 2 + (b - gb) ** 2);
    far[i] = away;
    if (away < NEAR.flood || 0.3 * r + 0.59 * g + 0.11 * b >= LINE_LIGHT) continue;
    ink[i] = 1;
    const [x, y] = [i % w, Math.floor(i / w)];
    rows[y] = (rows[y] ?? 0) + 1 / w;
    columns[x] = (columns[x] ?? 0) + 1 / h;
  }

  const ground = new Uint8Array(size);
  const open = new Int32Array(size);
  let n = 0;
  const spread = (i: number): void => {
    if (ground[i]) return;
    ground[i] = 1;
    open[n++] = i;
  };
  const flood = (i: number): void => {
    if ((far[i] ?? 0) < NEAR.flood) spread(i);
  };
  const erase = (i: number): void => {
    if (ink[i] || (far[i] ?? 0) < NEAR.edge) spread(i);
  };
  for (const i of ring(image, 0, 1)) flood(i);
  /** A line as long as the picture, and the softer pixels along it, which are neither ink nor ground. */
  const wipe = (lines: ReadonlySet<number>, last: number, length: number, across: number, along: number): void => {
    for (const line of lines) for (let i = 0; i < length; i++) erase(line * across + i * along);
    for (const line of lines) {
      for (const beside of [line - 1, line + 1]) {
        if (beside < 0 || beside > last || lines.has(beside)) continue;
        for (let i = 0; i < length; i++) if (ground[line * across + i * along]) spread(beside * across + i * along);
      }
    }
  };
  wipe(gridLines(rows), h - 1, w, w, 1);
  wipe(gridLines(columns), w - 1, h, 1, w);
  while (n > 0) {
    const i = open[--n] ?? 0;
    const x = i % w;
    if (x > 0) flood(i - 1);
    if (x < w - 1) flood(i + 1);
    if (i >= w) flood(i - w);
    if (i + w < size) flood(i + w);
  }
  for (let i = 0; i < size; i++) {
    if ((far[i] ?? 0) < NEAR.pocket) ground[i] = 1;
    d[4 * i + 3] = ground[i] ? 0 : 255;
  }
  softenEdge(image, ground, far, [gr, gg, gb]);
  return { keyed: true };
}

/** Takes the ground's share out of the two outermost pixels of the figure. */
function softenEdge({ w, h, d }: SheetImage, taken: Uint8Array, far: Float32Array, ground: Rgb): void {
  for (let pass = 0; pass < EDGE_PASSES; pass++) {
    const edge: number[] = [];
    for (let i = 0; i < taken.length; i++) {
      if (taken[i]) continue;
      const x = i % w;
      const bare =
        (x > 0 && taken[i - 1]) ||
        (x < w - 1 && taken[i + 1]) ||
        (i >= w && taken[i - w]) ||
        (i + w < w * h && taken[i + w]);
      if (bare) edge.push(i);
    }
    for (const i of edge) {
      taken[i] = 1;
      const a = Math.max(0, 1 - (far[i] ?? 0) / NEAR.edge);
      const p = 4 * i;
      if (a > 0.9) d[p + 3] = 0;
      else if (a > 0) {
        ground.forEach((color, k) => {
          d[p + k] = ((d[p + k] ?? 0) - color * a) / (1 - a);
        });
        d[p + 3] = 255 * (1 - a);
      }
    }
  }
}
