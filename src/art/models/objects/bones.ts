import type { Point3 } from '../kit';
import { ballGeo, boxGeo } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import { cylSpan, mirrored, shapePart } from '../shapes/parts';

/** Remains that lie about in more than one landscape. */

export interface BoneColors {
  readonly bone: number;
  /** Of the ends that lie lower. */
  readonly shade: number;
  /** Of sockets and nostrils. */
  readonly hollow: number;
}

/** A shaft with a knob at each end. */
export function bonePart(from: Point3, to: Point3, radius: number, { bone, shade }: BoneColors): PartList {
  return [
    cylSpan(from, to, radius, bone, { seg: 5, to: shade }),
    shapePart(ballGeo(1.7 * radius, 0), bone, from),
    shapePart(ballGeo(1.7 * radius, 0), bone, to),
  ];
}

/** A long-snouted skull about the origin that looks along +z; `s` is about its length in half metres. */
export function skullParts(s: number, { bone, shade, hollow }: BoneColors): PartList {
  return [
    shapePart(ballGeo(0.15 * s, 1), bone, [0, 0, 0], [0, 0, 0], { to: shade, scale: [1, 0.85, 1.1] }),
    cylSpan([0, -0.02 * s, 0.08 * s], [0, -0.07 * s, 0.36 * s], 0.085 * s, bone, { seg: 6, r1: 0.05 * s }),
    mirrored((side) => [
      shapePart(ballGeo(0.045 * s, 0), hollow, [0.075 * s * side, 0.02 * s, 0.11 * s]),
      shapePart(boxGeo(0.02 * s, 0.05 * s, 0.02 * s), hollow, [0.02 * s * side, -0.06 * s, 0.37 * s]),
    ]),
  ];
}
