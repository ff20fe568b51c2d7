import { inStrip } from '../../../core/formulas/courtterrain';
import { COURT_CELLS, COURT_MIDDLE, COURT_SIDE, isTrap, T_ROCK } from '../../../core/tables/courtgrid';
import { nextCell } from '../../../game/court/siege/move';
import { BLOCKED, distField } from '../../../game/court/siege/paths';
import type { CourtBuilding, CourtState } from '../../../game/court/siege/types';

/** Where people walk in a court: the yard within its walls, and the ways that all lead to the City Stone. */

export interface CourtWays {
  /** 1 for each cell that walls and rocks keep from the outside. */
  readonly yard: Uint8Array;
  /** Cells from the outside in; each way ends at the stone or where it meets another. */
  readonly ways: readonly (readonly number[])[];
  /** How many of them, from the first on, come from the bridges. */
  readonly roads: number;
}

/** Where the bridges reach the court: the middle of each side. */
const BRIDGE_HEADS = [
  [COURT_MIDDLE, COURT_SIDE - 1],
  [0, COURT_MIDDLE],
  [COURT_MIDDLE, 0],
  [COURT_SIDE - 1, COURT_MIDDLE],
] as const;
/** What nobody walks to. */
const isHouse = ({ k, sec }: CourtBuilding): boolean => sec < 0 && k !== 'moat' && k !== 'hq' && !isTrap(k);

/** Whoever comes from the edge, climbs nothing and squeezes through no chink gets to all cells but these. */
function yardOf({ terr, occ, b }: CourtState): Uint8Array {
  const solid = (cell: number): boolean => terr[cell] === T_ROCK || (b[occ[cell] ?? -1]?.sec ?? -1) >= 0;
  const chink = (cell: number): boolean =>
    (solid(cell - 1) && solid(cell + 1)) || (solid(cell - COURT_SIDE) && solid(cell + COURT_SIDE));
  const yard = new Uint8Array(COURT_CELLS).fill(1);
  const open = [0];
  yard[0] = 0;
  for (let cell = open.pop(); cell !== undefined; cell = open.pop()) {
    const x = cell % COURT_SIDE;
    for (const next of [
      x > 0 ? cell - 1 : -1,
      x < COURT_SIDE - 1 ? cell + 1 : -1,
      cell - COURT_SIDE,
      cell + COURT_SIDE,
    ]) {
      const strip = inStrip(next % COURT_SIDE, Math.floor(next / COURT_SIDE));
      if (!yard[next] || (!strip && (solid(next) || chink(next)))) continue;
      yard[next] = 0;
      open.push(next);
    }
  }
  for (let cell = 0; cell < COURT_CELLS; cell++) if (solid(cell)) yard[cell] = 0;
  return yard;
}

/** The free cell beside a building from which the way is shortest. */
function doorOf({ x, z, s }: CourtBuilding, far: (cell: number) => number): number {
  let door = -1;
  let least = BLOCKED;
  for (let i = 0; i < s; i++) {
    for (const [cx, cz] of [
      [x + i, z - 1],
      [x + i, z + s],
      [x - 1, z + i],
      [x + s, z + i],
    ] as const) {
      const cell = cz * COURT_SIDE + cx;
      const away = far(cell);
      if (away >= least) continue;
      least = away;
      door = cell;
    }
  }
  return door;
}

export function courtWays(state: CourtState): CourtWays {
  const yard = yardOf(state);
  const stone = state.b[state.stone];
  if (!stone) return { yard, ways: [], roads: 0 };
  // A copy keeps the ways that it has found to itself: the siege searches for its own.
  const own = { ...state };
  const { x, z, s } = stone;
  const heads = BRIDGE_HEADS.map(([bx, bz]) => bz * COURT_SIDE + bx);
  // Without a gate the ways end at the foot of the walls.
  const open = heads.some((cell) => (distField(own, cell, x, z, s, 1, 1).d[cell] ?? BLOCKED) < BLOCKED);
  const fieldFrom = (cell: number) => distField(own, cell, x, z, s, 1, open ? 1 : 0);
  const ways: number[][] = [];
  const trodden = new Set<number>();
  /** `house` is the cell where somebody lives whose door is at `from`. */
  const tread = (from: number, house: number[] = []): void => {
    const field = fieldFrom(from);
    if ((field.d[from] ?? BLOCKED) >= BLOCKED) return;
    const way = [...house, from];
    for (let cell = from; cell >= 0 && (field.d[cell] ?? 0) > 0 && !trodden.has(cell); ) {
      cell = nextCell(field, cell);
      if (field.wall[cell]) break;
      if (cell >= 0) way.push(cell);
    }
    for (const cell of way) trodden.add(cell);
    if (way.length > 1) ways.push(way);
  };
  for (const cell of heads) tread(cell);
  const roads = ways.length;
  for (const b of state.b) {
    const middle = Math.floor(b.cz) * COURT_SIDE + Math.floor(b.cx);
    if (isHouse(b))
      tread(
        doorOf(b, (cell) => fieldFrom(cell).d[cell] ?? BLOCKED),
        [middle],
      );
  }
  return { yard, ways, roads };
}
