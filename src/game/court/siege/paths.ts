import { inCourt, inStrip, squareDist } from '../../../core/formulas/courtterrain';
import { dist2 } from '../../../core/math';
import { COURT_CELLS, COURT_EDGE, COURT_SIDE, isTrap, T_BOG, T_ROCK } from '../../../core/tables/courtgrid';
import type { CourtBuilding, CourtState } from './types';

/** Ways through a court. Everybody finds the same one: equal ways are told apart by the number of their cell. */

export const BLOCKED = 1e9;
const BOG = 2.5;
const WALL = 25;
const GATE = 0.6;
/** A broken wall is a lesser hindrance; by how broken its section looks. */
const BROKEN = [1, 0.8, 0.6, 0.35] as const;
const TRAP = 5;
const FIRE = 6;

/** 0 attackers on foot, 1 defenders, 2 whoever can't pass walls and gates. */
export type CourtWay = 0 | 1 | 2;

type CostField = readonly [cost: Float64Array, wall: Uint8Array];

export interface DistField {
  readonly d: Float64Array;
  readonly e: Float64Array;
  readonly wall: Uint8Array;
  /** Cells from which the search goes on, and how far it has come: up to there every distance holds. */
  readonly open: MinHeap;
  known: number;
}

/** Ways found for a state, until something changes in it. */
interface Paths {
  ver: number;
  readonly costs: (CostField | undefined)[];
  readonly fields: Map<string, DistField>;
  readonly regions: (Int16Array | undefined)[];
}

const pathCache = new WeakMap<CourtState, Paths>();
const FIELDS_KEPT = 200;

function pathsOf(state: CourtState): Paths {
  let paths = pathCache.get(state);
  if (!paths || paths.ver !== state.ver) {
    paths = { ver: state.ver, costs: [], fields: new Map(), regions: [] };
    pathCache.set(state, paths);
  }
  return paths;
}

/** Cells by their value, the smallest first; of equal ones the lower cell. */
class MinHeap {
  n = 0;
  #cells = new Int32Array(256);
  #values = new Float64Array(256);

  push(cell: number, value: number): void {
    if (this.n === this.#cells.length) this.#grow();
    const cells = this.#cells;
    const values = this.#values;
    let i = this.n++;
    while (i > 0) {
      const up = (i - 1) >> 1;
      const above = values[up] ?? 0;
      if (above < value || (above === value && (cells[up] ?? 0) < cell)) break;
      cells[i] = cells[up] ?? 0;
      values[i] = above;
      i = up;
    }
    cells[i] = cell;
    values[i] = value;
  }

  pop(): readonly [cell: number, value: number] {
    const cells = this.#cells;
    const values = this.#values;
    const top = [cells[0] ?? 0, values[0] ?? 0] as const;
    const last = --this.n;
    const cell = cells[last] ?? 0;
    const value = values[last] ?? 0;
    let i = 0;
    for (let next = 1; next < last; next = 2 * i + 1) {
      let least = values[next] ?? 0;
      const right = values[next + 1] ?? 0;
      if (next + 1 < last && (right < least || (right === least && (cells[next + 1] ?? 0) < (cells[next] ?? 0)))) {
        next++;
        least = right;
      }
      const under = cells[next] ?? 0;
      if (value < least || (value === least && cell < under)) break;
      cells[i] = under;
      values[i] = least;
      i = next;
    }
    cells[i] = cell;
    values[i] = value;
    return top;
  }

  #grow(): void {
    const cells = new Int32Array(2 * this.n);
    const values = new Float64Array(2 * this.n);
    cells.set(this.#cells);
    values.set(this.#values);
    this.#cells = cells;
    this.#values = values;
  }
}

function wallCost(state: CourtState, { k, sec }: CourtBuilding, cell: number): number {
  const section = state.sec[sec];
  if (section?.bridge === cell) return 1;
  return WALL * (k === 'gate' ? GATE : 1) * (BROKEN[section?.st ?? 0] ?? 1);
}

/** What it costs to enter a cell where a building stands; `ground` is the bare cell's cost. */
function buildingCost(state: CourtState, b: CourtBuilding, cell: number, ground: number, mode: CourtWay): number {
  if (b.k === 'wall') return mode === 0 ? wallCost(state, b, cell) : BLOCKED;
  if (b.k === 'gate') return mode === 0 ? wallCost(state, b, cell) : mode === 1 ? ground : BLOCKED;
  if (b.k === 'moat') return mode === 1 ? 1 : BOG;
  if (isTrap(b.k)) return ground + (mode === 0 && b.seen ? TRAP : 0);
  return BLOCKED;
}

function addFires({ fires }: CourtState, cost: Float64Array): void {
  for (const { x, z, r } of fires) {
    const fx = Math.floor(x);
    const fz = Math.floor(z);
    const side = Math.ceil(r);
    for (let cz = fz - side; cz <= fz + side; cz++) {
      for (let cx = fx - side; cx <= fx + side; cx++) {
        const cell = cz * COURT_SIDE + cx;
        const before = cost[cell] ?? BLOCKED;
        if (inCourt(cx, cz) && before < BLOCKED && dist2(cx + 0.5, cz + 0.5, x, z) <= r * r) cost[cell] = before + FIRE;
      }
    }
  }
}

/** What entering each cell costs, and which cells attackers must break through. */
export function costField(state: CourtState, mode: CourtWay): CostField {
  const { costs } = pathsOf(state);
  const known = costs[mode];
  if (known) return known;
  const cost = new Float64Array(COURT_CELLS);
  const wall = new Uint8Array(COURT_CELLS);
  for (let cell = 0; cell < COURT_CELLS; cell++) {
    const terrain = state.terr[cell];
    const ground = terrain === T_ROCK ? BLOCKED : terrain === T_BOG || state.rub[cell] ? BOG : 1;
    const id = state.occ[cell] ?? -1;
    const b = id < 0 ? undefined : state.b[id];
    cost[cell] = b && ground < BLOCKED ? buildingCost(state, b, cell, ground, mode) : ground;
    const solid = mode === 0 && b && (b.k === 'wall' || b.k === 'gate') && ground < BLOCKED;
    if (solid && state.sec[b.sec]?.bridge !== cell) wall[cell] = 1;
  }
  if (mode !== 1) addFires(state, cost);
  return (costs[mode] = [cost, wall]);
}

/** East, west, south, north, then across. */
export const STEPS = [
  [1, 0, 1],
  [-1, 0, 1],
  [0, 1, 1],
  [0, -1, 1],
  [1, 1, Math.SQRT2],
  [-1, 1, Math.SQRT2],
  [1, -1, Math.SQRT2],
  [-1, -1, Math.SQRT2],
] as const;

const STAY = [0, 0, 0] as const;

interface Goal {
  readonly x: number;
  readonly z: number;
  readonly size: number;
  readonly range: number;
  readonly toStrip: boolean;
}

/** Nobody squeezes between two corners. */
export function canCut(e: Float64Array, wall: Uint8Array, cell: number, dx: number, dz: number): boolean {
  const beside = cell + dx;
  const below = cell + dz * COURT_SIDE;
  return (e[beside] ?? BLOCKED) < BLOCKED && (e[below] ?? BLOCKED) < BLOCKED && !wall[beside] && !wall[below];
}

const isEdge = (x: number, z: number): boolean =>
  Math.min(x, z, COURT_SIDE - 1 - x, COURT_SIDE - 1 - z) === COURT_EDGE - 1;

/** Everything within range of the goal lies at distance 0. */
function begin(state: CourtState, goal: Goal, mode: CourtWay): DistField {
  const [e, wall] = costField(state, mode);
  const field: DistField = { d: new Float64Array(COURT_CELLS).fill(BLOCKED), e, wall, open: new MinHeap(), known: -1 };
  const { x, z, size, range, toStrip } = goal;
  const near = Math.max(0.5, range - 0.25);
  const [x0, x1] = toStrip
    ? [0, COURT_SIDE]
    : [Math.max(0, Math.floor(x - near)), Math.min(COURT_SIDE, x + size + near)];
  const [z0, z1] = toStrip
    ? [0, COURT_SIDE]
    : [Math.max(0, Math.floor(z - near)), Math.min(COURT_SIDE, z + size + near)];
  for (let cz = z0; cz < z1; cz++) {
    for (let cx = x0; cx < x1; cx++) {
      const cell = cz * COURT_SIDE + cx;
      if ((e[cell] ?? BLOCKED) >= BLOCKED || wall[cell]) continue;
      if (toStrip ? !inStrip(cx, cz) : squareDist(cx + 0.5, cz + 0.5, x, z, size) > near) continue;
      field.d[cell] = 0;
      // Nothing is built on the strip: ways begin at its inner edge.
      if (!toStrip || isEdge(cx, cz)) field.open.push(cell, 0);
    }
  }
  return field;
}

/** Searches on until the way from a cell is known. */
function searchTo(field: DistField, from: number): void {
  const { d, e, wall, open } = field;
  while (open.n > 0 && (d[from] ?? BLOCKED) > field.known) {
    const top = open.pop();
    const cell = top[0];
    const away = top[1];
    if (away > (d[cell] ?? 0)) continue;
    field.known = away;
    const cx = cell % COURT_SIDE;
    const cz = (cell - cx) / COURT_SIDE;
    const price = e[cell] ?? BLOCKED;
    for (let i = 0; i < STEPS.length; i++) {
      const step = STEPS[i] ?? STAY;
      const dx = step[0];
      const dz = step[1];
      const weight = step[2];
      const nx = cx - dx;
      const nz = cz - dz;
      if (nx < 0 || nz < 0 || nx >= COURT_SIDE || nz >= COURT_SIDE) continue;
      const next = nz * COURT_SIDE + nx;
      const far = away + price * weight;
      if (far >= (d[next] ?? 0) || (e[next] ?? BLOCKED) >= BLOCKED) continue;
      if (weight > 1 && !canCut(e, wall, next, dx, dz)) continue;
      d[next] = far;
      open.push(next, far);
    }
  }
}

/**
 * How far cells are from where a square of that place and size is within range, or from the landing strip. Only the way
 * from one cell is asked for: what lies farther off than that may still be too far.
 */
export function distField(
  state: CourtState,
  from: number,
  x: number,
  z: number,
  size: number,
  range: number,
  mode: CourtWay,
  toStrip = false,
): DistField {
  const { fields } = pathsOf(state);
  const s = Math.round(range * 4) / 4;
  const key = toStrip ? `e${mode}` : `${x},${z},${size},${s},${mode}`;
  let field = fields.get(key);
  if (!field) {
    field = begin(state, { x, z, size, range: s, toStrip }, mode);
    if (fields.size >= FIELDS_KEPT) fields.clear();
    fields.set(key, field);
  }
  searchTo(field, from);
  return field;
}

/** Cells that can be reached from each other without breaking anything share a number; 0 for those that nobody enters. */
export function openGround(state: CourtState, mode: CourtWay): Int16Array {
  const { regions } = pathsOf(state);
  const known = regions[mode];
  if (known) return known;
  const [cost, wall] = costField(state, mode);
  const region = new Int16Array(COURT_CELLS);
  const queue: number[] = [];
  let count = 0;
  const visit = (x: number, z: number): void => {
    const cell = z * COURT_SIDE + x;
    if (!inCourt(x, z) || region[cell] || (cost[cell] ?? BLOCKED) >= BLOCKED || wall[cell]) return;
    region[cell] = count;
    queue.push(cell);
  };
  for (let start = 0; start < COURT_CELLS; start++) {
    if (region[start]) continue;
    count++;
    visit(start % COURT_SIDE, Math.floor(start / COURT_SIDE));
    for (let cell = queue.pop(); cell !== undefined; cell = queue.pop()) {
      const x = cell % COURT_SIDE;
      const z = (cell - x) / COURT_SIDE;
      visit(x + 1, z);
      visit(x - 1, z);
      visit(x, z + 1);
      visit(x, z - 1);
    }
  }
  return (regions[mode] = region);
}
