import { inCourt, inStrip } from '../../../core/formulas/courtterrain';
import { clamp, dist } from '../../../core/math';
import { COURT_SIDE, SIEGE_DT } from '../../../core/tables/courtgrid';
import { BLOCKED, type CourtWay, canCut, costField, type DistField, distField, STEPS } from './paths';
import type { CourtState, CourtUnit } from './types';

/** How units get about. Whoever sees open ground before him goes straight. */

const SIGHT = 14;

const cellOf = (x: number, z: number): number => Math.floor(z) * COURT_SIDE + Math.floor(x);

function stride({ t }: CourtState, { spec, slow, slowF }: CourtUnit): number {
  return spec.speed * (slow > t ? slowF : 1) * SIEGE_DT;
}

/** Goes toward a point; true once he is there. */
function toward(state: CourtState, unit: CourtUnit, x: number, z: number): boolean {
  const step = stride(state, unit);
  const away = dist(unit.x, unit.z, x, z);
  if (away <= step) {
    unit.x = x;
    unit.z = z;
    return true;
  }
  unit.x += ((x - unit.x) / away) * step;
  unit.z += ((z - unit.z) / away) * step;
  return false;
}

/** Whether nothing but plain ground lies between a unit and a point, up to the square at whose edge it is. */
function clearTo(state: CourtState, unit: CourtUnit, x: number, z: number, mode: CourtWay, square: Square): boolean {
  const [cost, wall] = costField(state, mode);
  const dx = x - unit.x;
  const dz = z - unit.z;
  let cx = Math.floor(unit.x);
  let cz = Math.floor(unit.z);
  const sx = dx > 0 ? 1 : -1;
  const sz = dz > 0 ? 1 : -1;
  // Along the line, in shares of it: the next border in each direction, and from one border to the next.
  const stepX = dx === 0 ? 9 : Math.abs(1 / dx);
  const stepZ = dz === 0 ? 9 : Math.abs(1 / dz);
  let nextX = dx === 0 ? 9 : (sx > 0 ? cx + 1 - unit.x : unit.x - cx) * stepX;
  let nextZ = dz === 0 ? 9 : (sz > 0 ? cz + 1 - unit.z : unit.z - cz) * stepZ;
  while (nextX < 1 || nextZ < 1) {
    if (nextX < nextZ) {
      cx += sx;
      nextX += stepX;
    } else {
      cz += sz;
      nextZ += stepZ;
    }
    if (cx >= square.x && cz >= square.z && cx < square.x + square.size && cz < square.z + square.size) return true;
    const cell = cz * COURT_SIDE + cx;
    if (!inCourt(cx, cz) || cost[cell] !== 1 || wall[cell]) return false;
  }
  return true;
}

interface Square {
  readonly x: number;
  readonly z: number;
  readonly size: number;
}

/** The next cell on the way, -1 when there is none. */
export function nextCell({ d, e, wall }: DistField, from: number): number {
  const cx = from % COURT_SIDE;
  const cz = (from - cx) / COURT_SIDE;
  let least = BLOCKED;
  let best = -1;
  for (const [dx, dz, weight] of STEPS) {
    if (!inCourt(cx + dx, cz + dz)) continue;
    const next = from + dz * COURT_SIDE + dx;
    const price = e[next] ?? BLOCKED;
    const far = (d[next] ?? BLOCKED) + price * weight;
    if (price >= BLOCKED || far >= least || (weight > 1 && !canCut(e, wall, from, dx, dz))) continue;
    least = far;
    best = next;
  }
  return best;
}

/** One step along a field; gives the wall cell that bars the way, or -1. */
function follow(state: CourtState, unit: CourtUnit, field: DistField, climbs = false): number {
  const next = nextCell(field, cellOf(unit.x, unit.z));
  if (next < 0) return -1;
  if (field.wall[next] && !climbs) return next;
  const x = next % COURT_SIDE;
  toward(state, unit, x + 0.5, (next - x) / COURT_SIDE + 0.5);
  return -1;
}

function moveTo(state: CourtState, unit: CourtUnit, square: Square, range: number, mode: CourtWay): boolean {
  const { x, z, size } = square;
  const px = clamp(unit.x, x, x + size);
  const pz = clamp(unit.z, z, z + size);
  if (dist(unit.x, unit.z, px, pz) <= SIGHT && clearTo(state, unit, px, pz, mode, square)) {
    toward(state, unit, px, pz);
    return true;
  }
  const cell = cellOf(unit.x, unit.z);
  const field = distField(state, cell, x, z, size, range, mode);
  const left = field.d[cell] ?? BLOCKED;
  // Whoever was thrown where nobody can stand still finds out of there.
  if (left >= BLOCKED && (field.e[cell] ?? 0) < BLOCKED) return false;
  if (left > 0) {
    const bar = follow(state, unit, field);
    if (bar >= 0) unit.wb = state.occ[bar] ?? -1;
    return true;
  }
  // Near enough from the middle of this cell.
  const cx = cell % COURT_SIDE;
  toward(state, unit, cx + 0.5, (cell - cx) / COURT_SIDE + 0.5);
  return true;
}

/** Takes a unit within range of a square; a wall in an attacker's way becomes his `wb`. */
export function moveUnit(state: CourtState, unit: CourtUnit, x: number, z: number, size: number, range: number): void {
  moveTo(state, unit, { x, z, size }, range, unit.side === 0 ? 0 : 1);
}

/** Engines go around walls; where there is no way around, they roll up to the wall that bars it. */
export function moveEngine(
  state: CourtState,
  unit: CourtUnit,
  x: number,
  z: number,
  size: number,
  range: number,
): void {
  const square = { x, z, size };
  unit.wb = -1;
  if (!moveTo(state, unit, square, range, 2)) moveTo(state, unit, square, range, 0);
}

/** Home by the nearest way, over walls if need be. */
export function retreat(state: CourtState, unit: CourtUnit): void {
  if (inStrip(Math.floor(unit.x), Math.floor(unit.z))) {
    unit.out = 1;
    state.fx.push({ k: 'out', u: unit.i });
    return;
  }
  follow(state, unit, distField(state, cellOf(unit.x, unit.z), 0, 0, 0, 0, 0, true), true);
}
