import { inCourt } from '../../../core/formulas/courtterrain';
import { COURT_SIDE } from '../../../core/tables/courtgrid';

/** Where the round towers of a court's walls stand. */

/** What the walls' picture reads of a siege. */
export interface WallState {
  readonly b: readonly {
    readonly k: string;
    readonly x: number;
    readonly z: number;
    readonly cx: number;
    readonly cz: number;
    readonly lv: number;
  }[];
  /** The building on each cell, -1 for none. */
  readonly occ: ArrayLike<number>;
  readonly u: readonly { readonly side: number; readonly top: number }[];
  readonly sec: readonly WallSectionState[];
}
export interface WallSectionState {
  readonly id: number;
  readonly gate: boolean;
  /** Its pieces, in a row. */
  readonly bs: readonly number[];
  readonly x0: number;
  readonly z0: number;
  readonly x1: number;
  readonly z1: number;
  readonly hp: number;
  readonly mx: number;
  readonly st: number;
  readonly dead: boolean;
}

export interface TowerSpot {
  /** Its axis in the world, and its turn: the banner hangs outward. */
  readonly wx: number;
  readonly wz: number;
  readonly ry: number;
  /** Somebody stands on it, so it has no roof. */
  readonly open: boolean;
  readonly cell: number;
}

const CORNER_SPACING = 3;
const RUN_SPACING = 7;

export type Cell = readonly [x: number, z: number];
export const cellId = ([x, z]: Cell): number => z * COURT_SIDE + x;
export const worldOf = (v: number): number => v - COURT_SIDE / 2;

export function wallKindAt(state: WallState, x: number, z: number): 'wall' | 'gate' | '' {
  if (!inCourt(x, z)) return '';
  const kind = state.b[state.occ[z * COURT_SIDE + x] ?? -1]?.k;
  return kind === 'wall' || kind === 'gate' ? kind : '';
}

/** What the walls guard, in cells. */
export function courtHeart(state: WallState): Cell {
  const hq = state.b.find(({ k }) => k === 'hq');
  return hq ? [hq.cx, hq.cz] : [COURT_SIDE / 2, COURT_SIDE / 2];
}

/** The level of the stone, by which its walls are built. */
export const courtLevel = ({ b }: WallState): number => b.find(({ k }) => k === 'hq')?.lv ?? 1;

interface Candidate {
  readonly at: Cell;
  readonly rank: number;
  readonly way: Cell;
  readonly push: number;
}

function gateWithin(state: WallState, [x, z]: Cell, reach: number): boolean {
  for (let i = x - reach; i <= x + reach; i++) {
    for (let j = z - reach; j <= z + reach; j++) if (wallKindAt(state, i, j) === 'gate') return true;
  }
  return false;
}

/** Which of its four neighbours belong to the wall, as 1 or 0. */
function neighbours(state: WallState, [x, z]: Cell): [left: number, right: number, up: number, down: number] {
  const at = (i: number, j: number): number => (wallKindAt(state, i, j) ? 1 : 0);
  return [at(x - 1, z), at(x + 1, z), at(x, z - 1), at(x, z + 1)];
}

/** Corners come first, then crossings, then ends. */
function cornerAt(state: WallState, at: Cell, [hx, hz]: Cell): Candidate | null {
  const [left, right, up, down] = neighbours(state, at);
  const count = left + right + up + down;
  const outward: Cell = [at[0] + 0.5 - hx, at[1] + 0.5 - hz];
  if (count === 0) return { at, rank: 2, way: outward, push: 0 };
  const way: Cell = [left - right, up - down];
  if (count === 1) return { at, rank: 2, way, push: 0.08 };
  if (!(left || right) || !(up || down)) return null;
  if (count === 2) return { at, rank: 0, way, push: 0.2 };
  return { at, rank: 1, way: way[0] || way[1] ? way : outward, push: 0 };
}

/** On a straight piece, across the run and away from the heart. */
function runTowerAt(state: WallState, at: Cell, [hx, hz]: Cell): Candidate | null {
  const [left, right, up, down] = neighbours(state, at);
  const alongX = left + right === 2;
  const alongZ = up + down === 2;
  if (alongX === alongZ) return null;
  const way: Cell = alongX ? [0, Math.sign(at[1] + 0.5 - hz) || -1] : [Math.sign(at[0] + 0.5 - hx) || -1, 0];
  return { at, rank: 3, way, push: 0.28 };
}

export function planTowers(state: WallState): TowerSpot[] {
  const heart = courtHeart(state);
  const posted = new Set<number>();
  for (const { side, top } of state.u) {
    const on = side === 1 ? state.b[top] : undefined;
    if (on) posted.add(cellId([on.x, on.z]));
  }
  const walls = state.sec
    .filter(({ gate }) => !gate)
    .flatMap(({ bs }) => bs.flatMap((b): Cell[] => (state.b[b] ? [[state.b[b].x, state.b[b].z]] : [])))
    .sort((a, b) => cellId(a) - cellId(b));
  const taken: Cell[] = [];
  const towers: TowerSpot[] = [];
  const settle = ({ at, way: [dx, dz], push }: Candidate, spacing: number): void => {
    const [x, z] = at;
    if (taken.some(([tx, tz]) => Math.max(Math.abs(tx - x), Math.abs(tz - z)) < spacing)) return;
    taken.push(at);
    const k = push / (Math.hypot(dx, dz) || 1);
    const cell = cellId(at);
    towers.push({
      wx: worldOf(x + 0.5) + dx * k,
      wz: worldOf(z + 0.5) + dz * k,
      ry: Math.atan2(-dx, -dz),
      open: posted.has(cell),
      cell,
    });
  };
  walls
    .filter((at) => !gateWithin(state, at, 1))
    .flatMap((at) => cornerAt(state, at, heart) ?? [])
    .sort((a, b) => a.rank - b.rank)
    .forEach((one) => {
      settle(one, CORNER_SPACING);
    });
  for (const at of walls) {
    const one = gateWithin(state, at, 3) ? null : runTowerAt(state, at, heart);
    if (one) settle(one, RUN_SPACING);
  }
  return towers;
}
