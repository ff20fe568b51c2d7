/*
 * Builds the river courses on a grid of cells and keeps the finished list for later calls.
 * growRivers samples the heights, then descentMap floods the land from the sea and notes for each
 * cell the next one toward the water. Home rivers are traced downhill on the home grid and moved
 * to the wide grid, where the flood may lengthen them; addFarRivers comes after them and follows
 * the flood alone. The owner array ties them together: it holds the number of a cell's river,
 * counted from 1, so later rivers end where they meet earlier ones.
 */
import { mulberry32 } from '../rand';
import { gradNoise } from './noise';
import { HOME_CELL, HOME_GRID, homeGrid, terrainHeight } from './terrain';

/** The rivers of the whole map: those of home run downhill, the far ones follow a flood from the sea. */

export interface River {
  /** Flat list x, y. */
  readonly pts: readonly number[];
  readonly w: number;
}

const RIVER_W = 768;
const RIVER_H = 256;
const HOME_RIVERS = 34;
const FAR_RIVERS = 70;
/** Water gets over a rise of this height. */
const CLIMB = 0.003;

type End = 'water' | 'joined' | 'stuck';

/** The lowest cell beside a cell of the home grid that the walk hasn't seen, -1 when there is none. */
function lowestBeside(cell: number, h: Float32Array, seen: ReadonlySet<number>): number {
  const row = Math.floor(cell / HOME_GRID);
  const col = cell % HOME_GRID;
  let next = -1;
  // The limit starts just above the cell itself, so the walk can cross a rise up to CLIMB. Cells
  // already seen are barred, or it would step back and forth in a hollow.
  let lowest = (h[cell] as number) + CLIMB;
  for (let r = Math.max(0, row - 1); r <= Math.min(HOME_GRID - 1, row + 1); r++) {
    for (let c = Math.max(0, col - 1); c <= Math.min(HOME_GRID - 1, col + 1); c++) {
      const beside = r * HOME_GRID + c;
      // A small surcharge for diagonals, so of two nearly equal cells the straight one wins.
      const height = (h[beside] as number) + (r !== row && c !== col ? 0.0004 : 0);
      if (seen.has(beside) || height > lowest || (height === lowest && next >= 0)) continue;
      next = beside;
      lowest = height;
    }
  }
  return next;
}

function traceDownhill(start: number, h: Float32Array, owner: Int32Array): { path: number[]; end: End } {
  const path: number[] = [];
  const seen = new Set<number>();
  for (let cell = start; path.length < 400; cell = lowestBeside(cell, h, seen)) {
    if (cell < 0) return { path, end: 'stuck' };
    path.push(cell);
    seen.add(cell);
    if ((h[cell] as number) < 0) return { path, end: 'water' };
    if (owner[cell]) return { path, end: 'joined' };
  }
  return { path, end: 'stuck' };
}

const longEnough = (cells: number, joined: boolean): boolean => cells >= (joined ? 10 : 22);

function homeRivers(): number[][] {
  const { h } = homeGrid();
  const draw = mulberry32(23381431);
  const owner = new Int32Array(h.length);
  const rivers: number[][] = [];
  for (let n = 0; n < 900 && rivers.length < HOME_RIVERS; n++) {
    const col = Math.floor(draw() * HOME_GRID);
    const start = Math.floor(draw() * HOME_GRID) * HOME_GRID + col;
    const height = h[start] as number;
    if (height < 0.2 || height > 0.75 || owner[start]) continue;
    const { path, end } = traceDownhill(start, h, owner);
    if (end === 'stuck' || !longEnough(path.length, end === 'joined')) continue;
    rivers.push(path);
    // The length is taken after the push, so numbers start at 1 and 0 means free. The cell where
    // the river joins another keeps its first owner.
    for (const cell of path) if (!owner[cell]) owner[cell] = rivers.length;
  }
  return rivers;
}

function cellHash(cell: number): number {
  const m1 = Math.imul(cell + 1, 374761393);
  const m2 = Math.imul(m1 ^ (m1 >>> 13), 1274126177);
  return ((m2 ^ (m2 >>> 16)) >>> 0) / 4294967296;
}

/** A binary heap of cells by key, lowest first. */
class CellHeap {
  size = 0;
  private readonly keys: Float64Array;
  private readonly cells: Int32Array;

  constructor(room: number) {
    this.keys = new Float64Array(room);
    this.cells = new Int32Array(room);
  }

  /** The lowest key. */
  get key(): number {
    return this.keys[0] as number;
  }

  push(key: number, cell: number): void {
    const { keys, cells } = this;
    let i = this.size++;
    while (i > 0) {
      const up = (i - 1) >> 1;
      if ((keys[up] as number) <= key) break;
      keys[i] = keys[up] as number;
      cells[i] = cells[up] as number;
      i = up;
    }
    keys[i] = key;
    cells[i] = cell;
  }

  /** Takes out the cell with the lowest key. */
  pop(): number {
    // The caller must check size first. The last entry fills the gap at the root and sinks until
    // no child is smaller; slot n isn't overwritten on the way, so cells[n] can still be read at
    // the end.
    const { keys, cells } = this;
    const top = cells[0] as number;
    const n = --this.size;
    const key = keys[n] as number;
    let i = 0;
    for (let kid = 1; kid < n; kid = 2 * i + 1) {
      if (kid + 1 < n && (keys[kid + 1] as number) < (keys[kid] as number)) kid++;
      if ((keys[kid] as number) >= key) break;
      keys[i] = keys[kid] as number;
      cells[i] = cells[kid] as number;
      i = kid;
    }
    keys[i] = key;
    cells[i] = cells[n] as number;
    return top;
  }
}

/** So many cells are flooded in a step. */
const FLOOD = 4096;

/** For every cell the next one on its way to the water. */
function* descentMap(h: Float32Array): Generator<void, Int32Array> {
  // -2 is a cell not yet reached, -1 is water, anything else the next cell downstream.
  const parent = new Int32Array(h.length).fill(-2);
  // One slot per cell is enough: a cell is marked in parent when it is pushed, and marked cells
  // are skipped.
  const heap = new CellHeap(h.length);
  for (let i = 0; i < h.length; i++) {
    if ((h[i] as number) >= 0) continue;
    parent[i] = -1;
    heap.push(0, i);
  }
  yield;
  for (let n = 1; heap.size; n++) {
    if (n % FLOOD === 0) yield;
    const key = heap.key;
    const cell = heap.pop();
    const row = Math.floor(cell / RIVER_W);
    const col = cell % RIVER_W;
    for (let r = Math.max(0, row - 1); r <= Math.min(RIVER_H - 1, row + 1); r++) {
      for (let c = Math.max(0, col - 1); c <= Math.min(RIVER_W - 1, col + 1); c++) {
        const next = r * RIVER_W + c;
        if (parent[next] !== -2) continue;
        parent[next] = cell;
        // The level never falls along the way, so the flood gets through hollows: from key 0.30 a
        // cell of height 0.20 gets at least 0.3003, or 0.3015 on a diagonal. The hash part makes
        // courses wander over even ground.
        const level = Math.max(key, h[next] as number) + 0.0003 + 0.0035 * cellHash(next);
        heap.push(level + (r !== row && c !== col ? 0.0012 : 0), next);
      }
    }
  }
  return parent;
}

/** Rounds a line off (a flat list x, y); its ends stay. */
export function cutCorners(line: readonly number[]): number[] {
  // Each stretch is replaced by its points at a quarter and three quarters: from (0, 0) to (4, 0)
  // the x values become 0, 1, 3, 4. A line of n points comes out with 2n, and it must hold at
  // least one point.
  const last = line.length - 2;
  const next = [line[0] as number, line[1] as number];
  for (let i = 0; i < last; i += 2) {
    const x0 = line[i] as number;
    const y0 = line[i + 1] as number;
    const x1 = line[i + 2] as number;
    const y1 = line[i + 3] as number;
    next.push(x0 * 0.75 + x1 * 0.25, y0 * 0.75 + y1 * 0.25, x0 * 0.25 + x1 * 0.75, y0 * 0.25 + y1 * 0.75);
  }
  next.push(line[last] as number, line[last + 1] as number);
  return next;
}

/** The course through the middles of the cells, bent a little. */
function smoothRiver(cells: readonly number[]): number[] {
  const line: number[] = [];
  cells.forEach((cell, i) => {
    const x = ((cell % RIVER_W) + 0.5) * HOME_CELL;
    const y = (Math.floor(cell / RIVER_W) + 0.5) * HOME_CELL;
    const isEnd = i === 0 || i === cells.length - 1;
    // The noise reaches about 1.4, and 1.4 × 0.35 = 0.49, so a point stays within half a cell of
    // its middle on each axis.
    line.push(isEnd ? x : x + gradNoise(0.08 * x, 0.08 * y) * HOME_CELL * 0.35);
    line.push(isEnd ? y : y + gradNoise(0.08 * y + 40, 0.08 * x) * HOME_CELL * 0.35);
  });
  return cutCorners(cutCorners(line));
}

/** Columns so far west that nothing but the home continent reaches them. */
const HOME_COLS = Math.floor(0.4 * HOME_GRID);

function* riverHeights(): Generator<void, Float32Array> {
  const home = homeGrid().h;
  const h = new Float32Array(RIVER_W * RIVER_H);
  for (let row = 0; row < RIVER_H; row++) {
    yield;
    h.set(home.subarray(row * HOME_GRID, row * HOME_GRID + HOME_COLS), row * RIVER_W);
    for (let col = HOME_COLS; col < RIVER_W; col++) {
      h[row * RIVER_W + col] = terrainHeight((col + 0.5) * HOME_CELL, (row + 0.5) * HOME_CELL, false);
    }
  }
  return h;
}

let list: readonly River[] | null = null;

/** Lets the rivers run, in steps for whoever draws meanwhile. */
export function* growRivers(): Generator<void, readonly River[]> {
  // The list is set at the very end, so a growth broken off leaves nothing behind, and a second
  // one running alongside starts from scratch with the same result.
  if (list) return list;
  const h = yield* riverHeights();
  const parent = yield* descentMap(h);
  yield;
  const owner = new Int32Array(h.length);
  const rivers: { pts: number[]; w: number }[] = [];
  /** Follows the flood from a cell; the last cell is water or another river's. */
  const follow = (from: number): number[] => {
    const path = [from];
    let cell = from;
    while ((h[cell] as number) >= 0 && !owner[cell] && (parent[cell] as number) >= 0) {
      cell = parent[cell] as number;
      path.push(cell);
    }
    return path;
  };
  const add = (cells: number[]) => {
    // Must be read before the cells are claimed below. A river that is joined widens by 0.5, up to
    // 3; a new one of 60 cells starts at 1.5. With no river joined the index is -1 and main is
    // undefined.
    const joined = owner[cells[cells.length - 1] as number] as number;
    const main = rivers[joined - 1];
    if (main) main.w = Math.min(3, main.w + 0.5);
    rivers.push({ pts: smoothRiver(cells), w: 1 + Math.min(1, cells.length / 120) });
    for (const cell of cells) if (!owner[cell]) owner[cell] = rivers.length;
  };
  for (const home of homeRivers()) {
    yield;
    let cells = home.map((cell) => Math.floor(cell / HOME_GRID) * RIVER_W + (cell % HOME_GRID));
    const meets = cells.findIndex((cell) => owner[cell]);
    // The trace was made on home heights alone and may end on dry land here. The flood then
    // carries it on from its last cell, which the slice drops because follow returns it again.
    const last = cells[cells.length - 1] as number;
    if (meets >= 0) cells = cells.slice(0, meets + 1);
    else if ((h[last] as number) >= 0) cells = [...cells.slice(0, -1), ...follow(last)];
    if (cells.length > 1) add(cells);
  }
  yield;
  addFarRivers(h, owner, follow, add);
  list = rivers;
  return rivers;
}

function addFarRivers(
  h: Float32Array,
  owner: Int32Array,
  follow: (from: number) => number[],
  add: (cells: number[]) => void,
): void {
  const { h: homeHeights } = homeGrid();
  const isHomeLand = (cell: number): boolean => {
    const col = cell % RIVER_W;
    return col < HOME_GRID && (homeHeights[Math.floor(cell / RIVER_W) * HOME_GRID + col] as number) >= 0;
  };
  const draw = mulberry32(1005398735);
  for (let n = 0, found = 0; n < 12_000 && found < FAR_RIVERS; n++) {
    const col = Math.floor(draw() * RIVER_W);
    const start = Math.floor(draw() * RIVER_H) * RIVER_W + col;
    const height = h[start] as number;
    if (height < 0.2 || height > 0.75 || owner[start] || isHomeLand(start)) continue;
    const cells = follow(start);
    const joined = (owner[cells[cells.length - 1] as number] as number) > 0;
    // The start is off home land, but the course may still cross it.
    if (!longEnough(cells.length, joined) || cells.some(isHomeLand)) continue;
    add(cells);
    found++;
  }
}

export function riverList(): readonly River[] {
  const growth = growRivers();
  for (;;) {
    const step = growth.next();
    if (step.done) return step.value;
  }
}

/** Metres to the nearest river point within the reach, else infinity. */
export function riverDistance(x: number, y: number, reach: number): number {
  let least = Number.POSITIVE_INFINITY;
  for (const { pts } of riverList()) {
    for (let i = 0; i < pts.length; i += 2) {
      const dx = Math.abs((pts[i] as number) - x);
      const dy = Math.abs((pts[i + 1] as number) - y);
      // The reach is a square, tested before the costlier hypot: with reach 12, a point 12 off on
      // both axes gives about 16.97, so computeSiteTraits compares the result again.
      if (dx <= reach && dy <= reach) least = Math.min(least, Math.hypot(dx, dy));
    }
  }
  return least;
}
