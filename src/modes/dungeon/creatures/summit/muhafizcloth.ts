/*
 * Builds a front panel with glowing strips laid over it and a back cape in two tiers, each tier on
 * its own bone. Every cloth panel starts as a flat torn outline from `raggedOutline`, which
 * `outlinePart` places by position, up and facing. The tears are drawn from the caller's rng, so
 * reordering the calls changes the shape of later panels.
 */
import type { Point3 } from '../../../../art/models/kit';
import { ballGeo, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import type { Rng } from '../../../../art/models/shapes/noise';
import { mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { surfaceStrip } from '../kit';
import { frostClothPainter, icicle, outlinePart, RUNE_GLOW } from './kit';

/** The frost warden's tabard and its tattered cape. */

export const CLOTH = 0x34296a;
export const HEM = 0x15112e;

const UP: Point3 = [0, 1, 0];

/** Cloth with a torn hem below its straight top edge. */
function raggedOutline(rng: Rng, left: number, right: number, length: number, teeth: number, depth: number): Point2[] {
  // Goes from right to left, carrying on from the right end of the top edge so that the outline
  // closes without crossing. The tabard's 5 teeth give six points near x = 0.13, 0.078, 0.026,
  // -0.026, -0.078 and -0.13.
  const hem = times(teeth + 1, (k): Point2 => {
    const drop = k % 2 ? 1 - rng.range(0.1, depth) : rng.range(0.92, 1.05);
    return [right + ((left - right) * k) / teeth + rng.range(-0.02, 0.02), -length * drop];
  });
  return [[left, 0], [right, 0], ...hem];
}

export function tabard(rng: Rng): PartList {
  const rune = (pos: Point3, along: Point3, length: number, width: number): ShapePart =>
    surfaceStrip(pos, [0, 0, 1], along, length, width, RUNE_GLOW, { h: 0.01, glow: 0.85 });
  return [
    outlinePart(raggedOutline(rng, -0.13, 0.13, 0.55, 5, 0.3), [0, 1.28, 0.235], UP, [0, 0, 1], CLOTH, {
      to: HEM,
      d: 0.02,
      paint: frostClothPainter(3, { frostY: 0.86 }),
      wind: [0.2, 0],
    }),
    { geo: ballGeo(0.045, 0), color: RUNE_GLOW, pos: [0, 1.12, 0.25], scale: [0.8, 1.3, 0.3], glow: 0.9 },
    rune([0, 1.12, 0.248], UP, 0.22, 0.016),
    rune([0, 1.15, 0.248], [1, 0, 0], 0.14, 0.014),
    rune([0, 1.03, 0.248], [1, 0.8, 0], 0.09, 0.012),
    rune([0, 1.03, 0.248], [-1, 0.8, 0], 0.09, 0.012),
  ];
}

interface CapeLayer {
  readonly y: number;
  readonly z: number;
  readonly length: number;
  /**
   * At least 2: the side panels use one tooth fewer, and the outline divides by that number.
   */
  readonly teeth: number;
  readonly depth: number;
  readonly seed: number;
  readonly frostY?: number;
}

function capeLayer(rng: Rng, { y, z, length, teeth, depth, seed, frostY }: CapeLayer): PartList {
  const lean: Point3 = [0, 1, 0.06];
  const cloth = (own: number) => {
    return { to: HEM, d: 0.022, paint: frostClothPainter(own, frostY === undefined ? {} : { frostY }) };
  };
  return [
    outlinePart(raggedOutline(rng, -0.16, 0.16, length, teeth, depth), [0, y, z], lean, [0, 0, -1], CLOTH, {
      ...cloth(seed),
      wind: [0, 0.25],
    }),
    mirrored((s) => {
      // Each side draws its own tears, so the two hems differ. Flipping x by -s makes the panels
      // spread in opposite directions from their inner edge at 0.
      const outline = raggedOutline(rng, 0, 0.27, 0.94 * length, teeth - 1, depth).map(([x, v]): Point2 => [-s * x, v]);
      return outlinePart(outline, [0.155 * s, y, z + 0.005], lean, [0.55 * s, 0, -1], CLOTH, {
        ...cloth(seed + 3 * s),
        wind: [0, 0.3],
      });
    }),
  ];
}

/**
 * The lower tier begins at y 1.34, just above the upper one's nominal hem at 2.09 - 0.8 = 1.29, so
 * the two overlap.
 */
export const cape = (rng: Rng): PartList => [
  boneGroup('pelerin', capeLayer(rng, { y: 2.09, z: -0.3, length: 0.8, teeth: 2, depth: 0.02, seed: 11 })),
  boneGroup('pelerinAlt', [
    capeLayer(rng, { y: 1.34, z: -0.34, length: 1, teeth: 6, depth: 0.38, seed: 21, frostY: 0.62 }),
    [-0.3, -0.12, 0.08, 0.26].map((e, k) =>
      icicle([e, 0.46 + 0.08 * (k % 2), -0.34 - 0.35 * Math.abs(e)], 0.08 + 0.04 * (k % 2), 0.016),
    ),
  ]),
];
