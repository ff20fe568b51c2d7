import { type Band, type CellBox, cellBox, checkFacing, EMPTY_BOX, findBands } from './cells';
import { keyBackground } from './keying';
import { bleed, OPAQUE, type SheetImage } from './pixels';

/**
 * Cuts a walk sheet. It holds a figure four by four times: seen from the front, facing left, facing right and from
 * behind, in four steps each.
 */

export interface SheetSpec {
  readonly id: string;
  readonly url: string;
  /** It hops: its frames keep their height above the ground. */
  readonly hop?: boolean;
  /** The side that is drawn as the mirror image of the other. */
  readonly mirror?: 'left' | 'right';
  /** Frames known to be broken. */
  readonly drop?: readonly (readonly [row: number, column: number])[];
}

type NoteKind = 'open' | 'rows' | 'cols' | 'drop' | 'mirL' | 'mirR' | 'face' | 'empty' | 'none';

interface SheetNote {
  readonly k: NoteKind;
  readonly n?: number;
}

export interface SheetReport {
  readonly id: string;
  /** It is part of the atlas. */
  ok: boolean;
  readonly notes: SheetNote[];
  /** Median height of its figures, as a share of a cell. */
  fig: number;
  /** Height of the figure in each cell, likewise. */
  readonly cells: (number | undefined)[];
  w: number;
  h: number;
}

/** The share of a cell below the feet. */
export const foot = 0.06;

export const CELLS = 16;
/** Pixels that stay free above the tallest and beside the widest figure. */
const AIR = { above: 4, beside: 6 } as const;
const LARGEST = 2;
/** Smaller figures are sampled twice in each direction. */
const FINE = 0.75;
const THIN = 0.002;
const FIGURE = 0.7;
/** So many empty frames, and there is nothing to show. */
const TOO_FEW = 12;
/** How far beyond its box a figure's soft edge may reach. */
const RIM = 3;

const quarters = (size: number): Band[] =>
  [0, 1, 2, 3].map((i) => [Math.round((i * size) / 4), Math.round(((i + 1) * size) / 4)]);

interface Cut {
  readonly boxes: CellBox[];
  /** Frames that face the wrong way. */
  readonly turned: readonly boolean[];
  /** Which row each row of the atlas is drawn from; another than its own is mirrored. */
  readonly source: readonly number[];
}

/** Finds the figures; whatever had to be guessed is noted. */
function findFigures(image: SheetImage, spec: SheetSpec, notes: SheetNote[]): Cut {
  const { w, h, d } = image;
  const opaque = (x: number, y: number): boolean => (d[4 * (y * w + x) + 3] ?? 0) >= OPAQUE;
  const rowSums = new Uint32Array(h);
  for (let y = 0; y < h; y++) for (let x = 0; x < w; x++) if (opaque(x, y)) rowSums[y] = (rowSums[y] ?? 0) + 1;
  const rows = findBands(rowSums, 4, 0, h, Math.max(1, w * THIN));
  if (!rows) notes.push({ k: 'rows' });
  let guessed = 0;
  const boxes = (rows ?? quarters(h)).flatMap((row) => {
    const columnSums = new Uint32Array(w);
    for (let y = row[0]; y < row[1]; y++) {
      for (let x = 0; x < w; x++) if (opaque(x, y)) columnSums[x] = (columnSums[x] ?? 0) + 1;
    }
    const columns = findBands(columnSums, 4, 0, w, Math.max(1, (row[1] - row[0]) * THIN));
    if (!columns) guessed++;
    return (columns ?? quarters(w)).map((column) => cellBox(image, column, row));
  });
  if (guessed) notes.push({ k: 'cols', n: guessed });

  const dropped = new Set<number>();
  for (const [row, column] of spec.drop ?? []) {
    const i = 4 * row + column;
    if (!boxes[i] || boxes[i].empty) continue;
    boxes[i] = EMPTY_BOX;
    dropped.add(i);
  }
  if (dropped.size) notes.push({ k: 'drop', n: dropped.size });

  const bare = (row: number): boolean => boxes.slice(4 * row, 4 * row + 4).every(({ empty }) => empty);
  const mirror = spec.mirror ?? (bare(1) && !bare(2) ? 'left' : bare(2) && !bare(1) ? 'right' : undefined);
  if (mirror) notes.push({ k: mirror === 'left' ? 'mirL' : 'mirR' });
  const source = mirror === 'left' ? [0, 2, 2, 3] : mirror === 'right' ? [0, 1, 1, 3] : [0, 1, 2, 3];

  const turned = checkFacing(image, boxes);
  const wrong = turned.filter(Boolean).length;
  if (wrong) notes.push({ k: 'face', n: wrong });

  const missing = boxes.filter(({ empty }, i) => empty && !dropped.has(i)).length;
  if (missing) notes.push({ k: 'empty', n: missing });
  if (missing >= TOO_FEW || boxes.every(({ empty }) => empty)) notes.push({ k: 'none' });
  return { boxes, turned, source };
}

interface Frame {
  readonly box: CellBox;
  /** The row of the picture that the feet stand on. */
  readonly ground: number;
  readonly flip: boolean;
  readonly scale: number;
}

const sum = new Float64Array(4);

/** Adds what the picture shows at a point, weighed by its alpha. */
function sample({ w, h, d }: SheetImage, { x0, x1, y0, y1 }: CellBox, x: number, y: number): void {
  const [left, top] = [Math.floor(x - 0.5), Math.floor(y - 0.5)];
  const [fx, fy] = [x - 0.5 - left, y - 0.5 - top];
  for (let k = 0; k < 4; k++) {
    const px = left + (k & 1);
    const py = top + (k >> 1);
    if (px < 0 || py < 0 || px >= w || py >= h) continue;
    if (px < x0 - RIM || px >= x1 + RIM || py < y0 - RIM || py >= y1 + RIM) continue;
    const p = 4 * (py * w + px);
    const a = ((k & 1 ? fx : 1 - fx) * (k >> 1 ? fy : 1 - fy) * (d[p + 3] ?? 0)) / 255;
    if (a === 0) continue;
    for (let c = 0; c < 3; c++) sum[c] = (sum[c] ?? 0) + a * (d[p + c] ?? 0);
    sum[3] = (sum[3] ?? 0) + a;
  }
}

/** Draws one figure into the cell of the strip that begins at `left`. */
function drawFrame(image: SheetImage, frame: Frame, strip: SheetImage, left: number): void {
  const px = strip.h;
  const { box, ground, flip, scale } = frame;
  const fine = scale < FINE ? 2 : 1;
  const line = px - Math.round(px * foot);
  const way = flip ? -1 : 1;
  for (let y = 0; y < px; y++) {
    const near = ground + (y - line) / scale;
    if (near < box.y0 - RIM - 2 / scale || near > box.y1 + RIM + 2 / scale) continue;
    for (let x = 0; x < px; x++) {
      sum.fill(0);
      for (let k = 0; k < fine * fine; k++) {
        const sx = x + ((k % fine) + 0.5) / fine;
        const sy = y + (Math.floor(k / fine) + 0.5) / fine;
        sample(image, box, box.cx + (way * (sx - px / 2)) / scale, ground + (sy - line) / scale);
      }
      const [r = 0, g = 0, b = 0, weight = 0] = sum;
      const alpha = weight / (fine * fine);
      if (alpha < 1 / 255) continue;
      strip.d.set([r / weight, g / weight, b / weight, 255 * alpha], 4 * (y * strip.w + left + x));
    }
  }
  bleed(strip, left, 0, px, px);
}

function* drawSheet(
  image: SheetImage,
  { boxes, turned, source }: Cut,
  report: SheetReport,
  hop: boolean,
  strip: SheetImage,
): Generator<void, void> {
  const px = strip.h;
  const floors = [0, 1, 2, 3].map((row) => Math.max(...boxes.slice(4 * row, 4 * row + 4).map(({ y1 }) => y1)));
  const heights: number[] = [];
  let [tallest, widest] = [1, 1];
  boxes.forEach(({ x0, x1, y0, y1, cx, empty }, i) => {
    if (empty) return;
    heights.push(y1 - y0);
    tallest = Math.max(tallest, (hop ? (floors[i >> 2] ?? y1) : y1) - y0);
    widest = Math.max(widest, cx - x0, x1 - cx);
  });
  const room = px - Math.round(px * foot) - AIR.above;
  const scale = Math.min(room / tallest, (px - AIR.beside) / (2 * widest), LARGEST);
  heights.sort((a, b) => a - b);
  report.fig = ((heights[heights.length >> 1] ?? 0) * scale) / px;

  for (let row = 0; row < 4; row++) {
    const from = source[row] ?? row;
    const figures = [0, 1, 2, 3].map((column) => 4 * from + column).filter((i) => boxes[i] && !boxes[i].empty);
    for (let column = 0; column < 4; column++) {
      // The same phase of the other leg stands in for a missing step.
      const wanted = [4 * from + column, 4 * from + ((column + 2) % 4)];
      const i = wanted.find((one) => figures.includes(one)) ?? figures[0];
      const box = i === undefined ? undefined : boxes[i];
      if (i === undefined || !box) continue;
      report.cells[4 * row + column] = ((box.y1 - box.y0) * scale) / px;
      const flip = (from !== row) !== (turned[i] ?? false);
      const ground = hop ? (floors[from] ?? box.y1) : box.y1;
      drawFrame(image, { box, ground, flip, scale }, strip, (4 * row + column) * px);
      yield;
    }
  }
  report.ok = true;
}

export interface CutSheet {
  readonly report: SheetReport;
  /** All cells side by side; nothing when there are no figures. */
  readonly strip: SheetImage | null;
}

/** What a sheet that can't be opened is cut to. */
export const unopened = (id: string): CutSheet => ({
  report: { id, ok: false, notes: [{ k: 'open' }], fig: FIGURE, cells: [], w: 0, h: 0 },
  strip: null,
});

/** Stops after every figure, for whoever has something else to do. Changes the picture's pixels. */
export function* cutSheet(spec: SheetSpec, image: SheetImage, px: number): Generator<void, CutSheet> {
  const { w, h } = image;
  const report: SheetReport = { id: spec.id, ok: false, notes: [], fig: FIGURE, cells: [], w, h };
  keyBackground(image);
  yield;
  const cut = findFigures(image, spec, report.notes);
  if (report.notes.at(-1)?.k === 'none') return { report, strip: null };
  yield;
  const strip = { w: CELLS * px, h: px, d: new Uint8ClampedArray(4 * CELLS * px * px) };
  yield* drawSheet(image, cut, report, spec.hop ?? false, strip);
  return { report, strip };
}
