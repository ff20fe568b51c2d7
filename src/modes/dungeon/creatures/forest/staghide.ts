import type { Point3 } from '../../../../art/models/kit';
import { noisyRock } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { gradientPainter } from '../../../../art/models/shapes/paint';
import type { SpanOptions } from '../../../../art/models/shapes/parts';
import { orientedLeaf, skinPainter } from '../kit';
import { grassTuft } from './growth';

/** What the elder stag's body and head share: colours, hide, leaves and moss. */

export const HIDE = 0xc79a6a;
export const DARK = 0x6e4a34;
export const MOSS_1 = 0x86b84a;
export const MOSS_2 = 0x5f9440;
export const MOSS_3 = 0xa9cc5c;
export const MOSS_4 = 0xd8682c;
export const LEAF_FOOT = 0x35602f;
export const RUNE = 0x62f0d0;

/** Pale dapples: all of them on the body, fewer toward the head, none on the legs. */
export function hidePaint(seed: number, dapples = 1): VertexPainter {
  const spots = dapples ? { spot: 0xfbf0d6, spotAmount: 0.75 * dapples } : {};
  return skinPainter(HIDE, 0xeadcc0, { seed, freq: 3, lo: -0.75, hi: -0.05, ...spots });
}

export function mossLeaf(
  from: Point3,
  to: Point3,
  width: number,
  color: number,
  up: Point3,
  sway: number,
  options: SpanOptions = {},
): ShapePart {
  return orientedLeaf(from, to, width, color, up, { to: LEAF_FOOT, wind: [0, sway], ...options });
}

/** Its moss, grass and blossoms differ, but always in the same way: they are drawn in the order of growth. */
export interface Meadow {
  readonly rng: Rng;
  clump(pos: Point3, radius: number, squash?: number): ShapePart;
  grass(pos: Point3, size?: number): PartList;
}

export function meadow(): Meadow {
  const rng = makeRng(131);
  let seed = 0;
  return {
    rng,
    clump(pos, radius, squash = 0.3) {
      const paint = gradientPainter(LEAF_FOOT, MOSS_1, ++seed);
      return { geo: noisyRock(radius, rng, { jitter: 0.2, squash }), color: MOSS_1, pos, paint };
    },
    grass: (pos, size) => grassTuft(rng, pos, size),
  };
}
