import type { Spot } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { cubeNoise, round, snapToGrid } from './kit';

/** The lie of the land: height, kind and edge of each cell of the island. */

export const GATE_Z = 104;
const HALF = 120;
const PITS = 12;
const PIT_RING = 88;
export const PIT_RADIUS = 4.2;
export const PIT_FLOOR = -2.5;
/** The path to the gate, half its width. */
export const PATH = 1.6;
/** How far from its middle the ground stays level. */
const VERGE = 3.5;

// biome-ignore format: one row each
const LAND = {
  light: 0, tile: 1, path: 2, ring: 3, earth: 4, grass: 5,
  dark: 6, rock: 7, high: 8, pit: 9, shore: 10, meadow: 11,
} as const;
/** By kind of land. */
// biome-ignore format: six a line
const TERRAIN_COLORS = [
  0xd8d0bc, 0xcbc2ad, 0xc8b48a, 0xb4ad9d, 0xa47a52, 0x7e9a58,
  0x6f8c4c, 0x8a929a, 0xc9c2b0, 0x6a5a48, 0x9a8f80, 0x93a868,
] as const;
export const RING_COLOR = TERRAIN_COLORS[LAND.ring];
export const landColor = (kind: number): number => TERRAIN_COLORS[kind] ?? TERRAIN_COLORS[LAND.grass];

export interface Terrain {
  /** Edge of a cell, and cells each way from the middle. */
  readonly g: number;
  readonly n: number;
  /** Height in cubes, kind of land (-1 for none), and how far down the island's edge reaches. */
  readonly height: Int8Array;
  readonly kind: Int8Array;
  readonly cliff: Float32Array;
  /** 1 where a shadow is painted on the ground, for devices that cast none. */
  readonly shade: Uint8Array;
  readonly pits: readonly Spot[];
}

/** How far the island reaches in a direction. */
export const rimAt = (angle: number): number =>
  111 + 6 * cubeNoise(5 * Math.cos(angle) + 10, 5 * Math.sin(angle) + 10, 911);

const pitSpots = (): Spot[] =>
  Array.from({ length: PITS }, (_, k): Spot => {
    const angle = Math.PI / 2 + ((k + 0.5) / PITS) * 2 * Math.PI;
    return [snapToGrid(PIT_RING * Math.cos(angle)), snapToGrid(PIT_RING * Math.sin(angle))];
  });

const inPit = (pits: readonly Spot[], x: number, z: number): boolean =>
  pits.some(([px, pz]) => (px - x) ** 2 + (pz - z) ** 2 < PIT_RADIUS ** 2);

const onPath = (x: number, z: number): boolean => Math.abs(x) < PATH && z > 0;

/** Hills at the rim, gentle mounds on the meadow, and all else flat. They leave a valley for the path and its lamps. */
function heightOf(x: number, z: number, far: number): number {
  const valley = z > 0 ? clamp((Math.abs(x) - VERGE) / 8, 0, 1) : 1;
  if (far > 74) return round(cubeNoise(x / 22, z / 22, 912) * 9 * clamp((far - 74) / 10, 0, 1) * valley);
  if (far <= 18 || far >= 49) return 0;
  const mound = clamp((far - 18) / 6, 0, 1) * clamp((49 - far) / 4, 0, 1);
  return round(cubeNoise(x / 12, z / 12, 916) * 2.4 * mound * valley);
}

function landOf(x: number, z: number, far: number, height: number, pit: boolean): number {
  if (far < 12) return (Math.floor(x) + Math.floor(z)) % 2 === 0 ? LAND.tile : LAND.light;
  if (onPath(x, z)) return LAND.path;
  if (pit) return LAND.pit;
  if (far >= 52 && far < 72) return LAND.ring;
  const d = cubeNoise(x / 26, z / 26, 913);
  if (far < 52) return d < 0.5 ? LAND.meadow : LAND.grass;
  if (height >= 7) return LAND.high;
  if (d < 0.34) return LAND.earth;
  if (d < 0.6) return LAND.grass;
  return d < 0.75 ? LAND.dark : LAND.rock;
}

/** Weak devices get larger cells. Pauses after every row of them. */
export function* shapeTerrain(low: boolean): Generator<void, Terrain> {
  const g = low ? 1 : 0.5;
  const n = Math.ceil(HALF / g);
  const cells = (2 * n) ** 2;
  const terrain: Terrain = {
    g,
    n,
    pits: pitSpots(),
    height: new Int8Array(cells),
    kind: new Int8Array(cells).fill(-1),
    cliff: new Float32Array(cells),
    shade: new Uint8Array(cells),
  };
  const { height, kind, cliff, pits } = terrain;
  for (let i = 0; i < 2 * n; i++) {
    for (let j = 0; j < 2 * n; j++) {
      const [x, z] = [(i - n + 0.5) * g, (j - n + 0.5) * g];
      const far = Math.hypot(x, z);
      if (far > 117) continue;
      const rim = far < 111 ? 111 : rimAt(Math.atan2(z, x));
      if (far > rim) continue;
      const cell = i * 2 * n + j;
      const pit = far > PIT_RING - 5 && far < PIT_RING + 5 && inPit(pits, x, z);
      const h = pit ? PIT_FLOOR * 2 : heightOf(x, z, far);
      const edge = far > 108 && h <= 1 && far > rimAt(Math.atan2(z, x)) - 2.5;
      height[cell] = h;
      kind[cell] = edge ? LAND.shore : landOf(x, z, far, h, pit);
      cliff[cell] = 4 + 5 * cubeNoise(x / 7, z / 7, 914);
    }
    yield;
  }
  return terrain;
}

/** A cell's place in the lists, -1 off the island. */
export function cellAt({ n, kind }: Terrain, i: number, j: number): number {
  if (i < 0 || j < 0 || i >= 2 * n || j >= 2 * n) return -1;
  const cell = i * 2 * n + j;
  return (kind[cell] ?? -1) < 0 ? -1 : cell;
}

export function groundAt(terrain: Terrain, x: number, z: number): number {
  const { g, n, height } = terrain;
  const cell = cellAt(terrain, Math.floor(x / g + n), Math.floor(z / g + n));
  return cell < 0 ? 0 : (height[cell] ?? 0) * 0.5;
}
