/*
 * Decides whether things may stand at a place in the court's grid, cuts walls and gates into
 * sections, and lists the errors of a whole layout as short codes. Checking a layout goes from its
 * level to its items, then to the counts gathered on the way, the attackers' path and last the
 * guards' posts. The path search, the wall sections and the posts all look items up through the
 * cell map of `itemsByCell`. Layout and terrain are only read, never changed.
 */
import {
  COURT_MAX_LV,
  COURT_SIDE,
  COURT_TOWER_ORDER,
  courtAllowance,
  isThin,
  isTower,
  isTrap,
  isWallPiece,
  lurkMax,
  sizeOf,
  T_ROCK,
  trapOpen,
} from '../tables/courtgrid';
import type { CourtItem, CourtLayout, CourtPost } from '../types/court';
import { inCourt, inStoneArea, inStrip, squareDist } from './courtterrain';

/** What may stand where in a court, the sections in which its walls fall, and what is wrong with a whole layout. */

// Placing

type PlaceError = '' | 'bounds' | 'strip' | 'rock' | 'overlap' | 'gap';

/**
 * Squares reach from their corner up to, but not including, corner plus size. With size 3 at 0 and
 * another at 3, a gap of 0 gives false (3 < 3), while a gap of 1 gives true (3 < 4); from 4 on
 * there is a free cell between them. Both axes must be near, so corners count too.
 */
const touches = (ax: number, az: number, as: number, bx: number, bz: number, bs: number, gap: number): boolean =>
  ax < bx + bs + gap && bx < ax + as + gap && az < bz + bs + gap && bz < az + as + gap;

/** Why a thing can't stand there, `''` when it can; the item `skip` is the thing itself. */
export function placeError(
  items: readonly CourtItem[],
  terrain: Uint8Array,
  kind: string,
  x: number,
  z: number,
  skip = -1,
): PlaceError {
  const size = sizeOf(kind);
  // Must come before the cells are read: an x past the edge would land in the next row of
  // `terrain`.
  if (x < 0 || z < 0 || x + size > COURT_SIDE || z + size > COURT_SIDE) return 'bounds';
  for (let cz = z; cz < z + size; cz++) {
    for (let cx = x; cx < x + size; cx++) {
      if (inStrip(cx, cz)) return 'strip';
      if (terrain[cz * COURT_SIDE + cx] === T_ROCK) return 'rock';
    }
  }
  const thin = isThin(kind);
  for (let i = 0; i < items.length; i++) {
    const other = items[i];
    if (!other || i === skip) continue;
    const otherSize = sizeOf(other.k);
    // Thin pieces may stand right against anything; two others need a free cell between them.
    const gap = thin || isThin(other.k) ? 0 : 1;
    if (!touches(x, z, size, other.x, other.z, otherSize, gap)) continue;
    // The first item that is too near decides the answer, even if a later one overlaps.
    return touches(x, z, size, other.x, other.z, otherSize, 0) ? 'overlap' : 'gap';
  }
  return '';
}

/** By cell the index of the item that covers it, -1 for none. */
export function itemsByCell(items: readonly CourtItem[]): Int16Array {
  const cells = new Int16Array(COURT_SIDE * COURT_SIDE).fill(-1);
  for (const [i, { k, x, z }] of items.entries()) {
    // Items may stick out of the court here, since layouts with errors are mapped as well; only
    // the part inside is filled in. Where items overlap, the later one keeps the cell.
    const right = Math.min(COURT_SIDE, x + sizeOf(k));
    const bottom = Math.min(COURT_SIDE, z + sizeOf(k));
    for (let cz = Math.max(0, z); cz < bottom; cz++) {
      for (let cx = Math.max(0, x); cx < right; cx++) cells[cz * COURT_SIDE + cx] = i;
    }
  }
  return cells;
}

const NEIGHBOURS = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

/** Whether attackers can get from the strip to the stone; walls can be broken, rock can't. */
function stoneReachable(items: readonly CourtItem[], terrain: Uint8Array): boolean {
  const stone = items.find(({ k }) => k === 'hq');
  if (!stone) return false;
  const cells = itemsByCell(items);
  const passable = (cell: number): boolean => {
    // An empty cell holds -1, and `items[-1]` is undefined, which counts as free ground.
    const item = items[cells[cell] ?? -1];
    return terrain[cell] !== T_ROCK && (!item || isThin(item.k));
  };
  const seen = new Uint8Array(COURT_SIDE * COURT_SIDE);
  const queue: number[] = [];
  const visit = (x: number, z: number): void => {
    const cell = z * COURT_SIDE + x;
    if (!inCourt(x, z) || seen[cell] || !passable(cell)) return;
    // Marked when queued, not when taken out, so a cell enters the queue once at most.
    seen[cell] = 1;
    queue.push(cell);
  };
  for (let z = 0; z < COURT_SIDE; z++) for (let x = 0; x < COURT_SIDE; x++) if (inStrip(x, z)) visit(x, z);
  // The loop also reaches cells that `visit` appends while it runs, which makes the array a
  // breadth-first queue.
  for (const cell of queue) {
    const x = cell % COURT_SIDE;
    const z = (cell - x) / COURT_SIDE;
    // A cell's centre lies half a cell from its own edge, so 0.5 is met right beside the stone,
    // without stepping onto it.
    if (squareDist(x + 0.5, z + 0.5, stone.x, stone.z, sizeOf('hq')) <= 0.5) return true;
    for (const [dx, dz] of NEIGHBOURS) visit(x + dx, z + dz);
  }
  return false;
}

// Walls fall by sections

export interface WallSection {
  /** Indices of its items, along the run. */
  bs: number[];
  /**
   * True for a run of gates; walls and gates never share a section.
   */
  gate: boolean;
}

const SECTION_LENGTH = { wall: 5, gate: 3 } as const;

/** Cuts a run as evenly as it goes into sections of at most so many pieces. */
function cutRun(run: readonly number[], gate: boolean): WallSection[] {
  // Eleven wall pieces give 3 sections with `least` 3 and `longer` 2, so they are cut into 4, 4
  // and 3 rather than 5, 5 and 1.
  const count = Math.ceil(run.length / (gate ? SECTION_LENGTH.gate : SECTION_LENGTH.wall));
  const least = Math.floor(run.length / count);
  const longer = run.length % count;
  const sections: WallSection[] = [];
  let from = 0;
  for (let i = 0; i < count; i++) {
    const to = from + least + (i < longer ? 1 : 0);
    sections.push({ bs: run.slice(from, to), gate });
    from = to;
  }
  return sections;
}

/**
 * Scans row by row, so looking right and down is enough: what lies above or to the left has been
 * dealt with already. `cells` must have been made from the same `items`.
 */
export function wallSections(items: readonly CourtItem[], cells = itemsByCell(items)): WallSection[] {
  const taken = new Set<number>();
  const sections: WallSection[] = [];
  const runFrom = (x: number, z: number, dx: number, dz: number, kind: string): number[] => {
    const run: number[] = [];
    for (let cx = x, cz = z; inCourt(cx, cz); cx += dx, cz += dz) {
      const i = cells[cz * COURT_SIDE + cx] ?? -1;
      if (items[i]?.k !== kind || taken.has(i)) break;
      run.push(i);
    }
    return run;
  };
  for (let z = 0; z < COURT_SIDE; z++) {
    for (let x = 0; x < COURT_SIDE; x++) {
      const i = cells[z * COURT_SIDE + x] ?? -1;
      const kind = items[i]?.k;
      if ((kind !== 'wall' && kind !== 'gate') || taken.has(i)) continue;
      const right = runFrom(x, z, 1, 0, kind);
      const down = runFrom(x, z, 0, 1, kind);
      // The longer direction takes the corner, and a tie goes to the row. With 4 pieces to the
      // right and 6 down, the column takes all 6, and the 3 left in the row are found as the scan
      // goes on.
      const run = down.length > right.length ? down : right;
      for (const piece of run) taken.add(piece);
      sections.push(...cutRun(run, kind === 'gate'));
    }
  }
  return sections;
}

// Checking a whole layout

type Counts = Record<string, number>;
const add = (counts: Counts, what: string): void => {
  counts[what] = (counts[what] ?? 0) + 1;
};

function itemErrors(
  layout: CourtLayout,
  terrain: Uint8Array,
  towers: readonly string[] | null,
  counts: Counts,
): string[] {
  const errors: string[] = [];
  for (const [i, item] of layout.items.entries()) {
    const { k, x, z, lv } = item;
    const fail = (reason: string) => errors.push(`item:${i}:${reason}`);
    const whole = Number.isInteger(x) && Number.isInteger(z) && lv !== undefined && Number.isInteger(lv);
    // The code `lv` stands for a place that isn't whole as well as for a level outside 1 to the
    // layout's own.
    if (!whole || lv < 1 || lv > layout.lv) fail('lv');
    // A place between cells has been reported already, and no cell answers to it.
    const misplaced = Number.isInteger(x) && Number.isInteger(z) ? placeBefore(layout.items, terrain, i) : '';
    if (misplaced) fail(misplaced);
    if (isTower(k)) {
      add(counts, 'tow');
      // Towers count twice, in total and by kind, because countErrors limits both.
      add(counts, k);
      if (towers && !towers.includes(k)) fail('locked');
    } else if (isTrap(k)) {
      add(counts, 'trap');
      if (k === 'lurk') add(counts, 'lurk');
      if (!trapOpen(k, layout.lv)) fail('locked');
    } else if (isWallPiece(k)) add(counts, 'wall');
    else if (k === 'hq') {
      add(counts, 'hq');
      if (!inStoneArea(x, z, sizeOf(k))) errors.push('core');
    } else add(counts, k === 'barracks' ? 'barr' : k);
  }
  return errors;
}

/**
 * Compares an item only with those before it, so a clashing pair is reported once, at the later
 * one: if 2 and 5 overlap, only 5 gets the code.
 */
function placeBefore(items: readonly CourtItem[], terrain: Uint8Array, i: number): PlaceError {
  const item = items[i];
  return item ? placeError(items.slice(0, i), terrain, item.k, item.x, item.z) : '';
}

function countErrors(lv: number, counts: Counts): string[] {
  const allowed = courtAllowance(lv);
  const most: readonly (readonly [what: string, n: number])[] = [
    ['tow', allowed.tow],
    ...COURT_TOWER_ORDER.map((kind) => [kind, allowed.per] as const),
    ['wall', allowed.wall],
    ['trap', allowed.trap],
    ['lurk', lurkMax(lv)],
    ['store', allowed.store],
    ['barr', allowed.barr],
  ];
  // Reaching the limit is allowed, and a kind that was never counted passes as 0.
  return most.filter(([what, n]) => (counts[what] ?? 0) > n).map(([what]) => `count:${what}`);
}

/**
 * What the posts of one layout share while they are checked in turn; the sets fill up, so the
 * earlier post keeps a place and the later one gets the error.
 */
interface PostCheck {
  readonly items: readonly CourtItem[];
  readonly terrain: Uint8Array;
  readonly cells: Int16Array;
  readonly guards: Set<number>;
  /** Items and cells that already hide somebody. */
  readonly hosts: Set<number>;
  readonly taken: Set<number>;
}

/** Takes the item a post hides in; false when it can't be taken. */
function takeHost({ items, hosts }: PostCheck, b: number | undefined, fits: (kind: string) => boolean): boolean {
  const item = b === undefined ? undefined : items[b];
  // The host is entered only after all tests, so a refused post doesn't block it for the next.
  if (b === undefined || !item || !fits(item.k) || hosts.has(b)) return false;
  hosts.add(b);
  return true;
}

export const isWallTop = (kind: string | undefined): boolean => kind === 'wall' || kind === 'gate';

function postReasons(check: PostCheck, post: CourtPost): string[] {
  const { items, terrain, cells, guards, taken } = check;
  const { u, x, z, hide, b } = post;
  const reasons: string[] = [];
  if (!Number.isInteger(u) || u < 0 || guards.has(u)) reasons.push('u');
  guards.add(u);
  // Posts in a tower or on a wall top are placed by their item `b`; their x and z are not looked
  // at.
  if (hide === 1) return takeHost(check, b, isTower) ? reasons : [...reasons, 'tower'];
  if (hide === 3) return takeHost(check, b, isWallTop) ? reasons : [...reasons, 'top'];
  // Leaves early because the cell number below makes sense only for whole coordinates inside the
  // court.
  if (!Number.isInteger(x) || !Number.isInteger(z) || !inCourt(x, z) || inStrip(x, z)) return [...reasons, 'cell'];
  const cell = z * COURT_SIDE + x;
  if (cells[cell] !== -1 || terrain[cell] === T_ROCK || taken.has(cell)) reasons.push('cell');
  taken.add(cell);
  // The test with `inCourt` keeps a cell at the right edge from finding the first cell of the next
  // row as its neighbour.
  const besideWall = () =>
    NEIGHBOURS.some(
      ([dx, dz]) => inCourt(x + dx, z + dz) && isWallTop(items[cells[cell + dz * COURT_SIDE + dx] ?? -1]?.k),
    );
  if (hide === 2 && !besideWall()) reasons.push('wall');
  if (hide !== 0 && hide !== 2) reasons.push('hide');
  return reasons;
}

/** Everything that is wrong with a layout, as codes; with a list of towers, only those kinds may stand in it. */
export function layoutErrors(
  layout: CourtLayout,
  terrain: Uint8Array,
  towers: readonly string[] | null = null,
): string[] {
  const { lv, items, posts } = layout;
  // Nothing else is checked without a valid level, since the allowances and the items' levels are
  // measured by it.
  if (!Number.isInteger(lv) || lv < 1 || lv > COURT_MAX_LV) return ['lv'];
  const counts: Counts = {};
  const errors = itemErrors(layout, terrain, towers, counts);
  if (counts.hq !== 1) errors.push('hq');
  errors.push(...countErrors(lv, counts));
  // The path is searched only when items and counts are in order, so a missing stone yields `hq`
  // and not `path` as well.
  if (errors.length === 0 && !stoneReachable(items, terrain)) errors.push('path');
  if (posts.length > courtAllowance(lv).guard) errors.push('count:guard');
  const check: PostCheck = {
    items,
    terrain,
    cells: itemsByCell(items),
    guards: new Set(),
    hosts: new Set(),
    taken: new Set(),
  };
  for (const [i, post] of posts.entries()) {
    for (const reason of postReasons(check, post)) errors.push(`post:${i}:${reason}`);
  }
  return errors;
}
