import type { BufferGeometry } from 'three';
import { mixColor } from '../../../art/models/buildings/kit/color';
import { boxAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../../art/models/detail';
import { boxPrim, coloredMesh, type Point3, RIGHT_ANGLE, spherePrim } from '../../../art/models/kit';
import { sineHash, tintJitter } from './chance';

/**
 * What the court's walls are made of. A piece runs along x around its middle; -z is its outer face, toward the
 * attackers. A stage says how broken it is: 0 whole, 1 cracked, 2 battered, 3 breached.
 */

export type Part = BufferGeometry;

export const STONE = 0xc2b59a;
export const TRIM = 0xe0d6bf;
export const EARTH = 0x948c74;
export const MOSS = 0x5e6a40;
export const SOIL = 0x6c7044;
export const COBBLE = 0xa89d86;
export const BLACK = 0x16120e;
export const WOOD_DARK = 0x5a3a20;
export const WOOD = 0x80562f;
export const IRON = 0x2c2c32;
export const SLATE = 0x3a5680;
export const SOOT = 0x3e3830;
export const GOLD = 0xd8a838;
export const RUBBLE = 0x8a8070;
export const STAIN = 0x6a6156;
const CRACK = 0x3a332b;

const { STONE: ROUGH } = DETAIL_MAT;

/** How a part is turned. */
interface Turns {
  readonly rx?: number;
  readonly ry?: number;
  readonly rz?: number;
}

/** A piece of cut stone. */
export const block = (w: number, h: number, d: number, color: number, [x, y, z]: Point3, turns: Turns = {}): Part =>
  boxAt(w, h, d, color, x, y, z, { ...turns, m: ROUGH });

/** A fallen one, of size `q`. */
export const fallen = (q: number, color: number, at: Point3, turns: Turns = {}): Part =>
  block(1.4 * q, q, 1.1 * q, color, at, turns);

/** A ball pressed into a mound or a boss. */
export const mound = (
  r: number,
  across: number,
  up: number,
  color: number,
  [x, y, z]: Point3,
  [sx, sy, sz]: Point3 = [1, 1, 1],
  m = 0,
): Part => coloredMesh(spherePrim(r, across, up), color, { x, y, z, sx, sy, sz, m });

/** An outline of (z, y) points, drawn out along x. */
export const profilePrism = (
  outline: readonly (readonly [z: number, y: number])[],
  length: number,
  color: number,
  m: number,
  x = 0,
): Part =>
  // Turned so that the outline's first axis becomes z.
  prismPart(
    outline.map(([z, y]) => [-z, y] as const),
    length,
    color,
    { x, ry: RIGHT_ANGLE, m },
  );

/** A box on a round wall, its +z side outward. */
export const ringPart = ([w, h, d]: Point3, color: number, a: number, r: number, y: number, m = 0, rz = 0): Part =>
  coloredMesh(boxPrim(w, h, d), color, { x: r * Math.cos(a), y, z: r * Math.sin(a), ry: RIGHT_ANGLE - a, rz, m });

export const crackSegment = (x1: number, y1: number, x2: number, y2: number, width: number, z: number): Part =>
  boxAt(width, Math.hypot(x2 - x1, y2 - y1), 0.012, CRACK, (x1 + x2) / 2, (y1 + y2) / 2, z, {
    rz: Math.atan2(x1 - x2, y2 - y1),
  });

export const stainPatch = (x: number, y: number, z: number, seed: number): Part[] => [
  boxAt(0.44, 0.3, 0.012, STAIN, x, y, z, { rz: (sineHash(seed, 51) - 0.5) * 0.6 }),
  boxAt(0.24, 0.17, 0.012, mixColor(STAIN, SOOT, 0.6), x + (sineHash(seed, 52) - 0.5) * 0.12, y + 0.05, 1.004 * z, {
    rz: (sineHash(seed, 53) - 0.5) * 0.8,
  }),
];

/** One of a row along the battlements, with its cap. */
export const merlon = (x: number, y: number, z: number, [w, h, d]: Point3, color: number): Part[] => [
  block(w, h, d, color, [x, y, z]),
  block(w + 0.04, 0.035, d + 0.04, TRIM, [x, y + h / 2 + 0.015, z]),
];

export const times = <T>(count: number, make: (k: number) => T): T[] =>
  Array.from({ length: count }, (_, k) => make(k));

export const stoneTint = (seed: number, amount?: number): number => tintJitter(STONE, seed, amount);
