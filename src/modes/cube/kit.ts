import { ease } from '../../core/math';
import { mulberry32 } from '../../core/rand';

/** The cube grid of the island, its colours, and chance that falls alike on every device. */

export const CUBE_SIZE = 0.5;

/** By sky tier. */
export const SKY_TIER_COLORS = [0xd8b088, 0xd8d2c4, 0xffffff, 0x8ff0e4, 0xffe08a] as const;
/** By material: wood, then the ores. */
export const MATERIAL_COLORS = [0xa8743f, 0x9aa4b4, 0x8c6e60, 0x7fd8ea, 0xe6eefc] as const;
/** By kind of creature. */
export const CREATURE_COLORS = [0xd8c8a0, 0x5a6a60, 0xc86a48, 0xa08a6a] as const;

interface CubePalette {
  readonly color: number;
  readonly vein: number;
  /** Share of the cubes that are veins, and how much the others keep of their own colour. */
  readonly veins: number;
  readonly keep: number;
}

const CUBE_PALETTES: Readonly<Record<string, CubePalette>> = {
  'pal.ice': { color: 0xcdeefa, vein: 0x8fd4f0, veins: 0.09, keep: 0.12 },
  'pal.obsidian': { color: 0x3a2e4a, vein: 0x9a6ae8, veins: 0.07, keep: 0.08 },
  'pal.gold': { color: 0xe8bc50, vein: 0xfff0b8, veins: 0.1, keep: 0.1 },
};

/** Halves go up, below zero too. */
export const round = (v: number): number => Math.floor(v + 0.5);
export const snapToGrid = (v: number): number => round(v / CUBE_SIZE) * CUBE_SIZE;
/** Middle of the nearest cell. */
export const snapToCell = (v: number): number => (round(v / CUBE_SIZE - 0.5) + 0.5) * CUBE_SIZE;

export function cubeHash(a: number, b = 0): number {
  let h = Math.imul(a, 668_265_261) ^ Math.imul(b, 374_761_393);
  h = Math.imul(h ^ (h >>> 15), 2_246_822_507);
  return ((h ^ (h >>> 13)) >>> 0) / 4_294_967_296;
}

export const cubeRng = (seed: number): (() => number) => mulberry32(seed);

export function cubeNoise(x: number, y: number, offset: number): number {
  const [ix, iy] = [Math.floor(x), Math.floor(y)];
  const [fx, fy] = [x - ix, y - iy];
  const sx = ease(fx);
  const sy = ease(fy);
  const a = cubeHash(ix + offset, iy);
  const c = cubeHash(ix + offset, iy + 1);
  const low = a + (cubeHash(ix + 1 + offset, iy) - a) * sx;
  const high = c + (cubeHash(ix + 1 + offset, iy + 1) - c) * sx;
  return low + (high - low) * sy;
}

/** Channels of a colour, 0 to 1. */
const channels = (color: number): [number, number, number] => [
  ((color >> 16) & 255) / 255,
  ((color >> 8) & 255) / 255,
  (color & 255) / 255,
];

/** A cube's colour in the look that the city has chosen; the pattern of light and dark stays. */
export function recolorCube(color: number, look: string | undefined, index: number): number {
  const palette = look && Object.hasOwn(CUBE_PALETTES, look) ? CUBE_PALETTES[look] : undefined;
  if (!palette) return color;
  if (cubeHash(index, 911) < palette.veins) return palette.vein;
  const own = channels(color);
  const light = 0.72 + 0.5 * (0.3 * own[0] + 0.59 * own[1] + 0.11 * own[2]);
  return channels(palette.color).reduce((whole, tone, i) => {
    const lit = tone * light;
    const mixed = lit + ((own[i] ?? 0) - lit) * palette.keep;
    return whole * 256 + Math.round(255 * Math.min(1, mixed));
  }, 0);
}

/** A colour so many times as light. */
export const shade = (color: number, light: number): number =>
  channels(color).reduce((whole, tone) => whole * 256 + Math.round(255 * Math.min(1, tone * light)), 0);

/** Share of the phase at which lightning strikes a team. */
export const stormMoment = (seed: number, team: number): number => 0.25 + 0.5 * cubeHash(seed ^ 20_899, team);
