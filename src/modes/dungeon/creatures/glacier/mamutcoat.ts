/*
 * Holds the palette and the few builders that give the mammoth's body and head one look. Fur
 * paint, pelt settings, locks and crystals are set here once, and the part modules supply only
 * points, sizes and seeds.
 */
import type { Point3 } from '../../../../art/models/kit';
import { ballGeo } from '../../../../art/models/shapes/geo';
import type { ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import type { Rng } from '../../../../art/models/shapes/noise';
import type { Ellipsoid } from '../kit';
import { type BladeOptions, bladeSpan, ICE_BRIGHT, type ShardOptions, shardSpan } from '../summit/kit';
import { coatPainter, type Pelt } from './fur';

/** Colours and coat of the glacier mammoth. */

export const FUR = 0x8896bc;
export const FUR_MID = 0x6c7cab;
export const FUR_DARK = 0x3c4876;
export const FUR_LIGHT = 0xf2f7ff;
export const FUR_PALE = 0xbccbe6;
export const SNOW_SHADE = 0x9fb7d6;
export const SKIN = 0x8f8398;
export const SKIN_DARK = 0x685d76;
export const WRINKLE = 0x4a4258;
export const METAL = 0xd9a441;
export const ROPE = 0xc2a068;
export const BANNER = 0xb42c3e;
export const BANNER_BASE = 0x5c1426;

export const furPaint = (seed: number, frost = 1): VertexPainter => coatPainter(FUR_DARK, seed, frost, 1.8);

/** Each is painted its own way. */
export function furBody({ centre, radii }: Ellipsoid, seed: number, detail = 2, frost = 1): ShapePart {
  // A unit ball is stretched to the ellipsoid's radii, so the fur rows laid on the same ellipsoid
  // fit this mesh.
  return { geo: ballGeo(1, detail), color: FUR, pos: centre, scale: radii, paint: furPaint(1.9 * seed, frost) };
}

/**
 * Shared by the pelt and by single locks, so both have the same relief in proportion to their
 * width.
 */
const RIDGE = 0.22;

export const peltOf = (rng: Rng): Pelt => ({
  rng,
  ridge: RIDGE,
  longest: 1.16,
  rings: {
    first: 0.1,
    root: 0.9,
    along: 0.94,
    out: 0.24,
    width: 1,
    // Odd rings take FUR and even ones FUR_MID, so neighbouring rings stand apart.
    colors: (ring) => [ring % 2 ? FUR : FUR_MID, FUR_DARK],
  },
});

export function lock(
  from: Point3,
  to: Point3,
  width: number,
  up: Point3,
  tip: number,
  base: number,
  opts: BladeOptions = {},
): ShapePart {
  // The depth grows with the width: a lock 0.4 wide gets 0.088. Options are spread last, so a
  // caller can override it.
  return bladeSpan(from, to, width, tip, up, { to: base, d: RIDGE * width, ...opts });
}

export function crystal(from: Point3, to: Point3, radius: number, glow: number, opts: ShardOptions = {}): ShapePart {
  return shardSpan(from, to, radius, ICE_BRIGHT, { glow, ...opts });
}
