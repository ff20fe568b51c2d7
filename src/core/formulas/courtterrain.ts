import { dist2 } from '../math';
import { rand } from '../rand';
import { COURT_EDGE, COURT_SIDE, T_BOG, T_FLAT, T_HILL, T_ROCK } from '../tables/courtgrid';

/** The yard around the City Stone as a grid, and its ground, which the stone's seed draws. */

// The grid

export const inCourt = (x: number, z: number): boolean => x >= 0 && z >= 0 && x < COURT_SIDE && z < COURT_SIDE;
export const inStrip = (x: number, z: number): boolean =>
  inCourt(x, z) && Math.min(x, z, COURT_SIDE - 1 - x, COURT_SIDE - 1 - z) < COURT_EDGE;

const STONE_AREA = { from: 22, to: 34 } as const;
/** Cells to each side of the area in which the City Stone may stand. */
export const STONE_SIDE = STONE_AREA.to - STONE_AREA.from;
export const inStoneArea = (x: number, z: number, size: number): boolean =>
  x >= STONE_AREA.from && z >= STONE_AREA.from && x + size <= STONE_AREA.to && z + size <= STONE_AREA.to;

/** How far a point is from a square, 0 inside it. */
export function squareDist(px: number, pz: number, x: number, z: number, size: number): number {
  return Math.sqrt(dist2(px, pz, Math.min(x + size, Math.max(x, px)), Math.min(z + size, Math.max(z, pz))));
}

/** The court's own generator: plain data, so that a battle can be copied. */
export interface CourtRng {
  s: number;
}

export const courtRng = (seed: number): CourtRng => ({ s: seed >>> 0 });

const drawing = { rng: 0 };

export function courtRand(state: CourtRng): number {
  drawing.rng = state.s;
  const value = rand(drawing);
  state.s = drawing.rng >>> 0;
  return value;
}

// Terrain

const CORE_FROM = 14;
const CORE_N = 28;

interface Ground {
  readonly cells: Uint8Array;
  readonly n: number;
  readonly rng: CourtRng;
  /** Cells that blobs may reach, and those that no rock may take. */
  readonly open: (x: number, z: number) => boolean;
  readonly noRock: (x: number, z: number) => boolean;
}

function addBlob(ground: Ground, value: number, cx: number, cz: number, r: number): void {
  const { cells, n, rng, open, noRock } = ground;
  for (let z = 0; z < n; z++) {
    for (let x = 0; x < n; x++) {
      if (!open(x, z)) continue;
      const ragged = 0.75 + 0.5 * courtRand(rng);
      if (dist2(x + 0.5, z + 0.5, cx, cz) > r * r * ragged) continue;
      const cell = z * n + x;
      if (cells[cell] === T_FLAT && !(value === T_ROCK && noRock(x, z))) cells[cell] = value;
    }
  }
}

/** A point near one of the four edges. */
function edgePoint(
  { n, rng }: Ground,
  from: number,
  length: number,
  inset: number,
  depth: number,
): readonly [x: number, z: number] {
  const side = Math.floor(courtRand(rng) * 4);
  const along = from + courtRand(rng) * length;
  const inward = inset + courtRand(rng) * depth;
  if (side === 0) return [along, inward];
  if (side === 1) return [n - inward, along];
  return side === 2 ? [along, n - inward] : [inward, along];
}

const hillOrBog = (rng: CourtRng): number => (courtRand(rng) < 0.55 ? T_HILL : T_BOG);

function corePattern(seed: number): Uint8Array {
  const rng = courtRng(seed * 7919 + 13);
  const ground: Ground = {
    cells: new Uint8Array(CORE_N * CORE_N),
    n: CORE_N,
    rng,
    open: (x, z) => Math.min(x, z) >= 2 && Math.max(x, z) <= 25,
    noRock: (x, z) => Math.min(x, z) >= 8 && Math.max(x, z) <= 19,
  };
  const [rx, rz] = edgePoint(ground, 5, 18, 4, 3);
  addBlob(ground, T_ROCK, rx, rz, 1.3 + courtRand(rng) * 0.8);
  const count = 1 + Math.floor(courtRand(rng) * 2);
  for (let i = 0; i < count; i++) {
    const value = hillOrBog(rng);
    const x = 5 + courtRand(rng) * 18;
    const z = 5 + courtRand(rng) * 18;
    addBlob(ground, value, x, z, 1.8 + courtRand(rng) * 1.4);
  }
  return ground.cells;
}

/** The ground of a court, one byte a cell, row by row. */
export function makeCourtTerrain(seed: number): Uint8Array {
  const rng = courtRng(seed * 104729 + 71);
  const ground: Ground = {
    cells: new Uint8Array(COURT_SIDE * COURT_SIDE),
    n: COURT_SIDE,
    rng,
    open: (x, z) => !inStrip(x, z) && (Math.min(x, z) < 16 || Math.max(x, z) > 39),
    noRock: (x, z) => inStoneArea(x, z, 1),
  };
  const core = corePattern(seed);
  for (let z = 0; z < CORE_N; z++) {
    const row = core.subarray(z * CORE_N, (z + 1) * CORE_N);
    ground.cells.set(row, (z + CORE_FROM) * COURT_SIDE + CORE_FROM);
  }
  const rocks = 1 + Math.floor(courtRand(rng) * 2);
  for (let i = 0; i < rocks; i++) {
    const [x, z] = edgePoint(ground, 8, 40, 6.5, 7);
    addBlob(ground, T_ROCK, x, z, 1.6 + courtRand(rng) * 1.2);
  }
  const others = 2 + Math.floor(courtRand(rng) * 2);
  for (let i = 0; i < others; i++) {
    const value = hillOrBog(rng);
    const [x, z] = edgePoint(ground, 8, 40, 6.5, 7);
    addBlob(ground, value, x, z, 2.2 + courtRand(rng) * 1.6);
  }
  return ground.cells;
}
