import type { BufferGeometry } from 'three';
import { prismPart } from '../buildings/kit/solids';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, joinParts, type Placement, spherePrim } from '../kit';
import { shadeByHeight } from '../vertexkit';

/** The colours of the two Sky Keeps, and what is built in them. */

export interface KeepTheme {
  readonly stone: number;
  readonly crystal: number;
  /** Banners and roofs. */
  readonly ban: number;
  readonly trim: number;
}

export const KEEP_THEMES: readonly [KeepTheme, KeepTheme] = [
  { stone: 0xb4ac9c, crystal: 0x7ad8ff, ban: 0x8a2438, trim: 0xe8b83a },
  { stone: 0x9aa4b4, crystal: 0xc89aff, ban: 0x2f4a96, trim: 0xd4dae4 },
];

const { CLOTH, PLANK, STONE } = DETAIL_MAT;
/** Nothing of a keep stands on ground that would darken it. */
const FAR_BELOW = 1000;

export const keepBlock = (w: number, h: number, d: number, color: number, at: Placement): BufferGeometry =>
  coloredMesh(boxPrim(w, h, d), color, { ...at, m: STONE });

/** Weathered: no two faces have quite the same tone. */
export const stoneShade = (part: BufferGeometry, strength = 0.2): BufferGeometry =>
  shadeByHeight(part, strength, -FAR_BELOW);

const PENNANT = [[0, 0], [0, -1.2], [3, -0.95], [2.3, -0.6], [3, -0.25]] as const; // biome-ignore format: a swallow tail

/** Flies over the castle of those whose alliance holds the keep. */
export function keepBannerPole(keep: number, height = 4): BufferGeometry {
  const { ban, trim } = KEEP_THEMES[keep] ?? KEEP_THEMES[0];
  return joinParts([
    coloredMesh(cylinderPrim(0.07, 0.09, height, 6), 0x4a3424, { y: height / 2, m: PLANK }),
    coloredMesh(spherePrim(0.16, 8, 6), trim, { y: height + 0.1 }),
    prismPart(PENNANT, 0.05, ban, { x: 0.08, y: height - 0.05, m: CLOTH }),
    coloredMesh(boxPrim(0.06, 1.2, 0.07), trim, { x: 0.1, y: height - 0.65 }),
    coloredMesh(spherePrim(0.22, 10, 8), trim, { x: 1, y: height - 0.62, sz: 0.3 }),
  ]);
}
