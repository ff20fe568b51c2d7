/*
 * Computes the whole plan of each tower shape: where every cube goes, in what colour and in which
 * order. `draw` lets the shape's floor function fill a `Draft` floor by floor, adds ornaments
 * where a sky tier begins, sorts by floor and packs the result into typed arrays. The functions at
 * the end turn heights into cube counts and back through `floorStart`, which works only because of
 * that sort. `blueprintFor` draws a shape once and then hands out the same object, so callers must
 * not change it.
 */
import { Color, type HSL } from 'three';
import type { Spot } from '../../art/models/kit';
import { CUBE_MAX_FLOORS, CUBE_TIER_FLOORS, TOWER_WIDTHS } from '../../game/cube/record';
import { cubeSkyTier } from '../../game/cube/round';
import type { TowerBlueprint } from './types';

/** The three shapes of tower, cube by cube in the order in which they are laid. */

export const SHAPE = { tower: 0, spiral: 1, castle: 2 } as const;

/**
 * Holds from floor `from` up to but not including `to`: floor 6 already belongs to the second row.
 */
interface CastleRow {
  readonly from: number;
  readonly to: number;
  readonly width: number;
  /** Rings of cubes in the wall; 0 fills the square. */
  readonly wall: number;
}
const CASTLE_FLOORS: readonly CastleRow[] = [
  { from: 0, to: 6, width: 9, wall: 2 },
  { from: 6, to: 14, width: 7, wall: 2 },
  { from: 14, to: 22, width: 5, wall: 1 },
  { from: 22, to: 30, width: 3, wall: 0 },
];
/**
 * Answers for floors past the last row, so `castleRow` has a result for any height.
 */
const CASTLE_TOP: CastleRow = { from: 22, to: 30, width: 3, wall: 0 };
export const castleRow = (floor: number): CastleRow => CASTLE_FLOORS.find(({ to }) => floor < to) ?? CASTLE_TOP;

/** Main and dark colour by sky tier. */
const TIER_PALETTES = [
  [0x9b6b3f, 0x7f5530],
  [0xaaa497, 0x8e887c],
  [0x7d8b97, 0x63707b],
  [0x84d8d2, 0x5fb2c0],
  [0xf2e1a8, 0xd2b874],
] as const;
export const tierPalette = (tier: number): readonly [main: number, dark: number] =>
  TIER_PALETTES[tier] ?? TIER_PALETTES[0];

export const SLIT_COLOR = 0x2c3440;
/**
 * Width of the square along whose edge the stair winds. The edge has 16 cells, and with two steps
 * a floor one turn takes 8 floors.
 */
const STAIR_RING = 5;
const POST = 0x6e4a2c;
const ISLE_COLUMN = [0x6fd8d0, 0x6fd8d0, 0xa8f4ec, 0xd8fffa] as const;
/** Corners of a square, in the order in which turrets rise on them. */
const CORNERS: readonly Spot[] = [
  [-1, -1],
  [-1, 1],
  [1, -1],
  [1, 1],
];

/**
 * Scratch values, overwritten by each call of `darker`.
 */
const tone = new Color();
const hsl: HSL = { h: 0, s: 0, l: 0 };

function darker(color: number, less: number): number {
  tone.setHex(color).getHSL(hsl);
  return tone.setHSL(hsl.h, hsl.s, Math.max(0, hsl.l - less)).getHex();
}

/**
 * The square ring around the middle on which a cell lies: (2, -1) is on ring 2.
 */
const reach = ([x, z]: Spot): number => Math.max(Math.abs(x), Math.abs(z));

/** Cells of a square, or of its outermost rings, around the middle from the west. */
function ringCells(width: number, wall: number): Spot[] {
  // Widths must be odd, or the cells would fall on halves. Width 5 runs from -2 to 2.
  const half = (width - 1) / 2;
  const cells: Spot[] = [];
  for (let x = -half; x <= half; x++) {
    for (let z = -half; z <= half; z++) {
      // With width 9 and wall 2, `half` is 4 and the cells on rings 3 and 4 stay.
      if (wall <= 0 || reach([x, z]) >= half - wall + 1) cells.push([x, z]);
    }
  }
  const angle = ([x, z]: Spot): number => Math.atan2(z, x);
  // Sorting by angle makes the laying go once around; at the same angle the outer cell comes
  // first. The cells due west have the angle PI and so come last.
  return cells.sort((a, b) => angle(a) - angle(b) || reach(b) - reach(a));
}

/** Cells of a square's edge, one after the other. */
export function ringWalk(width: number): Spot[] {
  // Each side leaves its last corner to the next one, so no corner comes twice: width 5 gives four
  // sides of 4 cells, 16 in all, starting at (-2, -2).
  const half = (width - 1) / 2;
  const along = Array.from({ length: width - 1 }, (_, i) => i - half);
  return [
    ...along.map((i): Spot => [i, -half]),
    ...along.map((i): Spot => [half, i]),
    ...along.map((i): Spot => [0 - i, half]),
    ...along.map((i): Spot => [-half, 0 - i]),
  ];
}

/**
 * Packs a cell into one number, so that sets can compare cells by value. Distinct as long as both
 * coordinates lie from -32 to 31: (-2, 3) gives 30 * 64 + 35 = 1955.
 */
const cellKey = ([x, z]: Spot): number => (x + 32) * 64 + z + 32;

/** Cells that ornaments leave to the stair: at a floor's own row, and above it. */
export function stairClearance(
  floor: number,
  perim: readonly Spot[],
): { readonly here: ReadonlySet<number>; readonly above: ReadonlySet<number> } {
  const here = new Set<number>();
  const above = new Set<number>();
  // Floor `f` of the spiral holds steps `2f` and `2f + 1`. For floor 8 this walks steps 12 to 25,
  // from two floors below to four above, which is as high as the tallest ornament column reaches.
  for (let step = Math.max(0, 2 * floor - 4); step <= 2 * floor + 9; step++) {
    const cell = perim[step % perim.length];
    if (!cell) continue;
    // For floor 8 these are steps 12 to 15. The floor's own steps needn't be named, as
    // `tierOrnament` finds their places taken.
    if (step < 2 * floor) here.add(cellKey(cell));
    above.add(cellKey(cell));
  }
  return { here, above };
}

/** Whether a cell is one that `stairClearance` names. */
export const isKept = (kept: ReadonlySet<number>, x: number, z: number): boolean => kept.has(cellKey([x, z]));

// Laying

interface Cube {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  /**
   * The floor with which the cube is laid. It can be lower than `y`, as for the upper cubes of
   * turrets and raised ornaments.
   */
  readonly floor: number;
  readonly color: number;
  readonly ornament: boolean;
  /**
   * Number of the stair step, counted on through all turns; -1 for a cube that is no step.
   */
  readonly step: number;
}

interface Draft {
  readonly shape: number;
  readonly width: number;
  readonly path: readonly Spot[];
  readonly cubes: Cube[];
  /**
   * Places in use, by `spaceKey`. Each cube has to be entered here, or a later one could land in
   * it.
   */
  readonly taken: Set<number>;
}

/**
 * Leaves room for `y` from 0 to 63 below the cell's key, so two places can't share a number.
 */
const spaceKey = (x: number, y: number, z: number): number => cellKey([x, z]) * 64 + y;

/**
 * Doesn't ask whether the place is free: a caller whose cells may meet has to check `taken` first,
 * as `spiralFloor` does.
 */
function lay(draft: Draft, [x, z]: Spot, y: number, floor: number, color: number, step = -1): void {
  draft.cubes.push({ x, y, z, floor, color, ornament: false, step });
  draft.taken.add(spaceKey(x, y, z));
}

interface Shades {
  readonly main: number;
  readonly dark: number;
  readonly other: number;
}

function shadesOf(floor: number): Shades {
  const [main, dark] = tierPalette(cubeSkyTier(floor));
  return { main, dark, other: darker(main, 0.03) };
}

function towerFloor(draft: Draft, f: number, { main, dark, other }: Shades): void {
  for (const [i, cell] of ringCells(draft.width, 1).entries()) {
    const corner = Math.abs(cell[0]) === Math.abs(cell[1]);
    // Floors 2, 6, 10 and so on are bands of slits between dark corners. Elsewhere two shades
    // alternate, and adding `f` shifts the pattern by one cell per floor.
    const wall = f % 4 === 2 ? SLIT_COLOR : (f + i) % 2 === 1 ? other : main;
    lay(draft, cell, f, f, corner ? dark : wall);
  }
}

function spiralFloor(draft: Draft, f: number, { main, dark, other }: Shades): void {
  const free = ([x, z]: Spot): boolean => !draft.taken.has(spaceKey(x, f, z));
  lay(draft, [0, 0], f, f, dark);
  // Floor 3 lays steps 6 and 7. The index wraps around the path, but the step is stored unwrapped.
  for (const step of [2 * f, 2 * f + 1]) {
    const cell = draft.path[step % draft.path.length];
    if (!cell) continue;
    if (free(cell)) lay(draft, cell, f, f, step % 2 === 1 ? other : main, step);
    // Clamping to -1 and 1 finds the inner cell that joins a step to the pillar. Steps (2, -2) and
    // (2, -1) both lead to (1, -1), hence the test before it is laid.
    const support: Spot = [Math.max(-1, Math.min(1, cell[0])), Math.max(-1, Math.min(1, cell[1]))];
    if (free(support)) lay(draft, support, f, f, dark);
  }
  // Once a turn, on floors 7, 15 and 23, the ring around the pillar is closed; supports laid just
  // above are skipped.
  if (f % 8 !== 7) return;
  for (const cell of ringCells(3, 1)) if (free(cell)) lay(draft, cell, f, f, dark);
}

/**
 * Crowns a row of the castle on its outer ring, which the narrower row above leaves free. The
 * cubes count to floor `f + 1`, so they are laid after this floor is full and ahead of the next
 * floor's own cubes.
 */
function battlements(draft: Draft, f: number, width: number, dark: number): void {
  const half = (width - 1) / 2;
  const color = darker(dark, 0.06);
  for (const [sx, sz] of CORNERS) {
    for (const [dx, dz] of [
      [0, 0],
      [0, 1],
      [1, 0],
    ] as const) {
      // Three cells in an L at each corner: with `half` 4 they are (4, 4), (4, 3) and (3, 4), up
      // to the signs. Each carries two cubes.
      const cell: Spot = [sx * (half - dx), sz * (half - dz)];
      lay(draft, cell, f + 1, f + 1, color);
      lay(draft, cell, f + 2, f + 1, color);
    }
  }
  for (const cell of ringCells(width, 1)) {
    const [x, z] = cell;
    // Leaves out the cells that the turrets have filled; they would be laid twice otherwise.
    const atCorner = Math.abs(x) >= half - 1 && Math.abs(z) >= half - 1;
    if (!atCorner && (x + z) % 2 === 0) lay(draft, cell, f + 1, f + 1, color);
  }
}

function castleFloor(draft: Draft, f: number, { main, dark, other }: Shades): void {
  const { width, wall, to } = castleRow(f);
  const half = (width - 1) / 2;
  for (const cell of ringCells(width, wall)) {
    const [x, z] = cell;
    const outer = reach(cell) === half;
    const corner = Math.abs(x) === half && Math.abs(z) === half;
    const slit = outer && !corner && f % 3 === 1 && (x + z) % 2 === 0 && width > 3;
    const plain = (x + z + f) % 2 === 0 ? main : other;
    lay(draft, cell, f, f, slit ? SLIT_COLOR : !outer || corner ? dark : plain);
  }
  // True on the last floor of a row, such as floor 5 of the row that ends at 6. The narrow top row
  // gets no crown.
  if (f + 1 === to && to < CUBE_MAX_FLOORS && width > 3) battlements(draft, f, width, dark);
}

/** A ring of ornaments where the tower enters a sky tier. */
function tierOrnament(draft: Draft, floor: number, tier: number, width: number): void {
  const { shape, path, cubes, taken } = draft;
  const spiral = shape === SHAPE.spiral;
  // Only the spiral has a stair outside, so only there are cells held back.
  const kept = spiral ? stairClearance(floor, path) : null;
  const put = ([x, z]: Spot, up: number, color: number): void => {
    const key = spaceKey(x, floor + up, z);
    // Ornaments give way to what is there, so a ring may have gaps, and of two ornaments for one
    // place the first wins. Keeping the stair's cells free matters because `spiralFloor` leaves
    // out a step whose place is taken.
    if (taken.has(key) || (kept && isKept(up === 0 ? kept.here : kept.above, x, z))) return;
    taken.add(key);
    cubes.push({ x, y: floor + up, z, floor, color, ornament: true, step: -1 });
  };
  const [main, dark] = tierPalette(tier);
  const edge = darker(dark, 0.08);
  // Distance of the ornament ring from the middle: one cell outside the wall, so 3 for width 5, or
  // the stair's own ring at 2 for the spiral.
  const m = spiral ? 2 : (width + 1) / 2;
  const corners = CORNERS.map(([x, z]): Spot => [x * m, z * m]);
  const ring = ringWalk(spiral ? STAIR_RING : width + 2);
  for (const [i, cell] of ring.entries()) {
    if (spiral) put(cell, 0, edge);
    else if (shape === SHAPE.tower) put(cell, 0, i % 2 === 0 ? main : edge);
    else if (i % 2 === 0) put(cell, 0, main);
  }
  if (tier === 1) {
    for (const cell of corners) for (const up of [1, 2]) put(cell, up, POST);
    for (const [i, cell] of ring.entries()) {
      // Corners are filled whatever their index, so each post of two cubes has the canopy above
      // it.
      const corner = Math.abs(cell[0]) === m && Math.abs(cell[1]) === m;
      if (i % 2 === 0 || corner) put(cell, 3, i % 4 === 0 ? 0x4a8a30 : 0x5a9a3a);
    }
  } else if (tier === 2) {
    const clouds = ringWalk(spiral ? 7 : width + 4);
    for (const [j, cell] of clouds.entries()) {
      if (j % 3 !== 2) put(cell, 0, j % 2 === 1 ? 0xe4e8f0 : 0xf4f6fa);
      if (j % 6 === 0) put(cell, 1, 0xffffff);
    }
  } else if (tier === 3) {
    for (const cell of corners) for (const [i, col] of ISLE_COLUMN.entries()) put(cell, i + 1, col);
  } else {
    if (!spiral) for (const [i, cell] of ring.entries()) if (i % 2 === 0) put(cell, 1, 0xe8c860);
    for (const cell of corners) put(cell, 1, 0xc8a040);
  }
}

/**
 * Indexed by the numbers in `SHAPE`, so the order must match them.
 */
const FLOOR_OF = [towerFloor, spiralFloor, castleFloor] as const;

/** For each cube the first one that will stand a row or two above it. */
function coverOf(cubes: readonly Cube[]): Int32Array {
  // The indices are places in the laying order, so this needs the sorted list. If cubes 40 and 75
  // stand one and two rows above a cube, the answer is 40; with none it is -1.
  const at = new Map(cubes.map(({ x, y, z }, i) => [spaceKey(x, y, z), i]));
  return Int32Array.from(cubes, ({ x, y, z }) => {
    const above = [at.get(spaceKey(x, y + 1, z)), at.get(spaceKey(x, y + 2, z))];
    const laid = above.filter((i) => i !== undefined);
    return laid.length > 0 ? Math.min(...laid) : -1;
  });
}

function draw(shape: number): TowerBlueprint {
  const perim = ringWalk(STAIR_RING);
  const width = TOWER_WIDTHS[shape] ?? 3;
  const draft: Draft = { shape, width, path: perim, cubes: [], taken: new Set() };
  for (let f = 0; f < CUBE_MAX_FLOORS; f++) {
    (FLOOR_OF[shape] ?? towerFloor)(draft, f, shadesOf(f));
    const tier = cubeSkyTier(f);
    // A tier is adorned on the one floor where it begins, and tier 0 not at all.
    if (tier === 0 || CUBE_TIER_FLOORS[tier] !== f) continue;
    tierOrnament(draft, f, tier, shape === SHAPE.castle ? castleRow(f).width : width);
  }
  // The sort is stable, so cubes of one floor keep the order in which the floor function laid
  // them.
  const cubes = draft.cubes.sort((p, q) => p.floor - q.floor);
  const floorStart = new Int32Array(32);
  // Adds each cube to all entries above its floor, so entry `f` counts the cubes below floor `f`.
  // Floors of 10 and 8 cubes begin the table with 0, 10, 18.
  for (const { floor } of cubes)
    for (let f = floor + 1; f < floorStart.length; f++) floorStart[f] = (floorStart[f] ?? 0) + 1;
  return {
    shape,
    width,
    count: cubes.length,
    floorStart,
    path: perim,
    cover: coverOf(cubes),
    x: Int8Array.from(cubes, ({ x }) => x),
    y: Int8Array.from(cubes, ({ y }) => y),
    z: Int8Array.from(cubes, ({ z }) => z),
    colors: Uint32Array.from(cubes, ({ color }) => color),
    ornament: Uint8Array.from(cubes, ({ ornament }) => Number(ornament)),
    step: Int16Array.from(cubes, ({ step }) => step),
  };
}

const drawn = new Map<number, TowerBlueprint>();

/** The plan of a shape; all towers of that shape share it. */
export function blueprintFor(shape: number | undefined): TowerBlueprint {
  // Unknown numbers and undefined count as `tower`, so the map can't grow beyond three plans.
  const sh = shape === SHAPE.spiral || shape === SHAPE.castle ? shape : SHAPE.tower;
  let plan = drawn.get(sh);
  if (!plan) {
    plan = draw(sh);
    drawn.set(sh, plan);
  }
  return plan;
}

// Floors and cubes

const before = ({ floorStart }: TowerBlueprint, floor: number): number =>
  floorStart[Math.min(CUBE_MAX_FLOORS, floor)] ?? 0;

/**
 * How many cubes are laid when the tower stands `top` floors high; heights outside the tower are
 * clamped. With 100 cubes below floor 7 and 9 on it, 7.5 gives 100 + 4 = 104, as the part of a
 * floor is rounded down.
 */
export function countForTop(d: TowerBlueprint, top: number): number {
  const height = Math.min(CUBE_MAX_FLOORS, Math.max(0, top));
  const floor = Math.floor(height);
  const laid = before(d, floor);
  // At full height both lookups end at the same entry, so nothing is added to the whole count.
  return laid + Math.floor((before(d, floor + 1) - laid) * (height - floor));
}

export function floorOfCube(d: TowerBlueprint, k: number): number {
  let f = 0;
  // Passes a floor while all its cubes come before `k`. With entries 0, 10, 18, cube 9 is on floor
  // 0 and cube 10 on floor 1. An index past the last cube gives `CUBE_MAX_FLOORS`.
  while (f < CUBE_MAX_FLOORS && before(d, f + 1) <= k) f++;
  return f;
}

export function cubesOnFloor(d: TowerBlueprint, floor: number): number {
  const f = Math.min(CUBE_MAX_FLOORS, floor);
  // At least 1 even at or past the top, so the result can be divided by.
  return Math.max(1, (d.floorStart[f + 1] ?? 0) - before(d, f));
}

/**
 * The way back from `countForTop`. With 10 cubes on floor 0 and 8 on floor 1, 14 cubes give 1 + 4
 * / 8 = 1.5. Counts below 0 give 0, and those at or past the whole tower give its full height.
 */
export function topForCount(d: TowerBlueprint, count: number): number {
  if (count >= before(d, CUBE_MAX_FLOORS)) return CUBE_MAX_FLOORS;
  const f = floorOfCube(d, Math.max(0, count));
  const laid = before(d, f);
  return f + Math.max(0, count - laid) / Math.max(1, before(d, f + 1) - laid);
}
