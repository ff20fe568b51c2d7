/*
 * Supplies the colours, makers and small ornaments that the body and the arms are put together
 * from. `castleWorks` holds the only state, a random stream and a counter that its makers advance;
 * the other helpers depend on their arguments alone. Positions pass through unchanged, so callers
 * give them in model space.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, noisyRock, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { cylSpan } from '../../../../art/models/shapes/parts';
import { eulerPart } from '../kit';
import { frostArmourPainter, frostClothPainter, frostStonePainter, outlinePart, RUNE_GLOW } from './kit';

/** What the castle keeper is built of: blocks, dark steel, runes, banners, and arrows that never brought it down. */

export const STEEL = 0x3c4458;
/**
 * What `armour` pieces shade into from STEEL.
 */
export const IRON = 0x1b1f2b;
export const BRIGHT = 0x7d8aa6;
export const GLOW = 0x9fdcff;
export const INDIGO = 0x2c2a6a;
export const INDIGO_SHADE = 0x15143a;
export const BRASS = 0x9c8a55;
export const WOOD = 0x4a3626;
export const DARK_WOOD = 0x2c1f16;

/**
 * Spread last in `armour`, so a given field replaces the default, colour and paint included.
 */
interface PieceOptions extends Partial<ShapePart> {
  readonly rot?: Point3;
}

/** Makers that share one chance and one count, so that no two stones look the same. */
export function castleWorks() {
  // A fixed seed, so the stones come out in the same shapes each time. Each `block` draws from it,
  // and one more block changes those after it.
  const rng = makeRng(9917);
  let count = 0;
  // Counts up before use, so the first value is 1.7 and not 0. The count is shared with `rime`: if
  // that is called next, it gets 2.9 * 2 = 5.8.
  const masonry = (): VertexPainter => frostStonePainter(0x1d1f2d, 0x6a6f8c, 1.7 * ++count);
  const rime = (frost = 0.5): VertexPainter => frostArmourPainter(2.9 * ++count, { frost });

  function block(pos: Point3, scale: Point3, detail = 1): ShapePart {
    return { geo: noisyRock(1, rng, { jitter: 0.12, detail }), color: STEEL, pos, scale, paint: masonry() };
  }

  /** Of cut stone. */
  function wall(geo: BufferGeometry, pos: Point3, rot?: Point3): ShapePart {
    return { geo, color: STEEL, pos, rot, paint: masonry() };
  }

  function armour(geo: BufferGeometry, pos: Point3, options: PieceOptions = {}): ShapePart {
    // `rime()` runs even when the options bring their own paint, so the count moves on regardless.
    return { geo, color: STEEL, to: IRON, pos, paint: rime(), ...options };
  }

  /** Of one colour from top to bottom. */
  function plain(geo: BufferGeometry, color: number, pos: Point3, rot?: Point3, frost?: number): ShapePart {
    return { geo, color, pos, rot, paint: rime(frost) };
  }

  return { masonry, rime, block, wall, armour, plain };
}

export type CastleWorks = ReturnType<typeof castleWorks>;

/**
 * Unpainted, so adding rivets does not disturb the count.
 */
export const rivets = (points: readonly Point3[], radius = 0.06): PartList =>
  points.map((pos) => ({ geo: ballGeo(radius, 0), color: BRIGHT, pos }));

export function runeCross([x, y, z]: Point3, rx: number, ry: number, width = 0.14, height = 0.3): PartList {
  // The bar is 0.6 of the upright's measures, laid on its side: 0.18 by 0.084 by default. It is
  // 0.005 deeper, so the two front faces do not share a plane and flicker.
  const look = { glow: 0.9 };
  return [
    eulerPart(boxGeo(width, height, 0.04), RUNE_GLOW, [x, y, z], rx, ry, 0, look),
    eulerPart(boxGeo(0.6 * height, 0.6 * width, 0.045), RUNE_GLOW, [x, y + 0.1 * height, z], rx, ry, 0, look),
  ];
}

const FLETCHING: readonly Point2[] = [
  [-0.05, 0],
  [0.05, 0],
  [0, 0.14],
];

export function stuckArrow(base: Point3, out: Point3, length = 0.75): PartList {
  // Points back along the shaft, so the vane narrows toward the body. `out` is not normalised
  // here, and `length` counts in multiples of it, so it should be about 1 long.
  const up: Point3 = [-out[0], -out[1], -out[2]];
  return [
    cylSpan(base, addScaled(base, out, length), 0.018, WOOD, { seg: 4 }),
    outlinePart(FLETCHING, addScaled(base, out, length - 0.05), up, [0, 1, 0], 0xb8b2a0, { d: 0.01 }),
  ];
}

interface BannerPanel {
  readonly x: readonly [from: number, to: number];
  readonly y: readonly [top: number, bottom: number];
  readonly z: readonly [top: number, bottom: number];
  readonly seed: number;
  /** How its lower edge is torn, from 0 to 1. */
  readonly torn: number;
}

export function bannerPanel({ x, y, z, seed, torn }: BannerPanel): ShapePart {
  // `x` must rise and `y` must fall for both sizes to be positive; `length` is also a divisor
  // below.
  const width = x[1] - x[0];
  const length = y[0] - y[1];
  // Seen from behind, where its outline runs to the left.
  const outline: readonly Point2[] = [
    [0, 0],
    [-width, 0],
    [-width, -length * (0.85 + 0.1 * torn)],
    [-0.7 * width, -length * (1 - 0.12 * torn)],
    [-0.45 * width, -length * (0.88 + 0.08 * torn)],
    [-0.2 * width, -length],
    [0, -0.9 * length],
  ];
  // Tilts the panel from its top depth to its bottom depth: (-1.2 + 1.32) / 3 = 0.04 for the first
  // one, so the cloth drifts back as it falls.
  const up: Point3 = [0, 1, (z[0] - z[1]) / length];
  // The frost height is tied to the panel's own lower end, 0.6 above it: 5.3 for a panel that ends
  // at 4.7.
  const paint = frostClothPainter(seed, { frostY: y[1] + 0.6 });
  return outlinePart(outline, [x[0], y[0], z[0]], up, [0, 0.15, -1], INDIGO, { to: INDIGO_SHADE, d: 0.08, paint });
}
