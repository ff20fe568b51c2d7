/*
 * Assembles one of three wrecked siege engines from beams, cylinders and boxes, as nested part
 * lists. siegeWreck picks the builder; each builder works in its own space with the ground at y 0,
 * and pairs of parts come from mirrored, whose callback gets a sign for the side. The numbers
 * passed last to the timber helpers are seeds that vary the look from part to part. Pieces that
 * tilt together are grouped or share a rotation, while snow stays on the ground.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, cylGeo, extrudeGeo, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { cylSpan, mirrored, placeGroup, shapePart } from '../shapes/parts';
import {
  placePoint,
  raggedBanner,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  snowBoulder,
  snowHeap,
  sweepPart,
  timberPainter,
  timberPart,
} from './summit-kit';
import { chainLinks, timberBeam } from './summit-relics';

/** Engines that were left behind when the siege failed. */

const { darkIron, frost, iron, rope, timber } = SUMMIT_COLORS;

/**
 * The quarter turn about z lays the cylinder's axis along x, so the engines roll along z.
 */
const wheel = (at: Point3, r: number, width: number, seed: number): ShapePart =>
  timberPart(cylGeo(r, r, width, 8), at, seed, { rot: [0, 0, RIGHT_ANGLE] });
const hide = (outline: readonly Point2[], at: Point3, rot: Point3, seed: number): ShapePart =>
  timberPart(extrudeGeo(outline, 0.06), at, seed, { rot, dark: 0x3e2418, light: 0x9a6a48 });

const UPPER_HIDE: readonly Point2[] = [
  [-2.2, 0],
  [2.2, 0],
  [2, 4.4],
  [0.6, 3.6],
  [-0.4, 4.6],
  [-2, 3.9],
];
const LOWER_HIDE: readonly Point2[] = [
  [-2, 0],
  [1.4, 0],
  [1, 2.4],
  [-1.6, 3],
];

function towerFrame(): PartList {
  return [
    mirrored((s) =>
      mirrored((t) => {
        // One corner post stops at 7.2 instead of 9.4, which makes the top look broken off.
        const top = s > 0 && t > 0 ? 7.2 : 9.4;
        return timberBeam([2.2 * s, 0.5, 2.2 * t], [1.7 * s, top, 1.7 * t], 0.42, s + t);
      }),
    ),
    [3, 6, 8.8].map((y) => {
      // The rings shrink with height to follow the posts, which lean inward: half the width is
      // 2.02 at y 3 and 1.84 at y 6.
      const h = 2.2 - 0.06 * y;
      return [
        mirrored((s) => [
          timberBeam([-h, y, s * h], [h, y, s * h], 0.3, y + s),
          timberBeam([s * h, y, -h], [s * h, y, h], 0.3, y - s),
        ]),
        y < 8 && timberPart(boxGeo(2 * h, 0.2, 2 * h), [0, y + 0.1, 0], y),
      ];
    }),
    mirrored((s) => timberBeam([-2, 0.6, 2 * s], [2, 5.8, 2 * s], 0.22, s + 9)),
    hide(UPPER_HIDE, [0, 3.2, 2.15], [0.06, 0, 0], 3),
    hide(LOWER_HIDE, [0.2, 0.6, 2.25], [0, 0, 0], 4),
    timberPart(boxGeo(4.2, 0.4, 4.2), [0, 0.3, 0], 9),
    mirrored((s) => [
      wheel([2.4 * s, 0.9, 1.2], 1, 0.4, s),
      shapePart(cylGeo(0.3, 0.3, 0.5, 6), darkIron, [2.4 * s, 0.9, 1.2], [0, 0, RIGHT_ANGLE]),
    ]),
    wheel([-2.4, 0.9, -1.4], 1, 0.4, 4),
  ];
}

/**
 * The banner's anchor goes through placePoint with the same lean as the frame, so the two stay
 * attached; a change of lean must reach both. The loose wheel stays outside the group, and its
 * height of 0.2, half its width, lays it flat on the ground.
 */
function siegeTower(rng: Rng): PartList {
  const lean: Point3 = [0.06, 0.2, 0.1];
  return [
    placeGroup(towerFrame(), lean, [0, 0, 0]),
    timberPart(cylGeo(1, 1, 0.4, 8), [3.3, 0.2, -2.2], 5, { rot: [0.1, 0.4, 0.05] }),
    raggedBanner(1, 3.6, SUMMIT_BANNERS[2], placePoint([1.6, 9.2, 1.7], lean, [0, 0, 0]), 0.2, 9),
    snowHeap(rng, 2.6, 1.4, 0.7, [0.5, 0, 2.8], 0.2, 8),
  ];
}

function catapult(rng: Rng): PartList {
  const axle = 5.4;
  // The arm is tilted by 0.5 radians and both its ends are measured from the axle, so it passes
  // through it: the cup is 6 away, at about y 8.28 and z 5.27, and the butt 3.3 the other way, at
  // y 3.82 and z -2.9.
  const [rise, reach] = [Math.sin(0.5), Math.cos(0.5)];
  const cup: Point3 = [0, axle + 6 * rise, 6 * reach];
  const weight: Point3 = [0.5, 0, 0];
  return [
    mirrored((s) => {
      const x = 1.6 * s;
      return [
        timberBeam([x, 0.3, -3.4], [x, 0.3, 3.4], 0.5, s),
        timberBeam([x, 0.4, -2.6], [x, axle, 0], 0.4, s + 1),
        timberBeam([x, 0.4, 2.6], [x, axle, 0], 0.4, s + 2),
        timberBeam([x, 2.4, -1.5], [x, 2.4, 1.5], 0.3, s + 3),
        wheel([2 * s, 0.85, 2.6], 0.9, 0.35, s + 4),
        wheel([2 * s, 0.85, -2.6], 0.9, 0.35, s + 5),
      ];
    }),
    timberBeam([-1.6, 0.3, -3.2], [1.6, 0.3, -3.2], 0.4, 7),
    timberBeam([-1.6, 0.3, 3.2], [1.6, 0.3, 3.2], 0.4, 8),
    cylSpan([-1.9, axle, 0], [1.9, axle, 0], 0.28, darkIron),
    timberBeam([0, axle - 3.3 * rise, -3.3 * reach], cup, 0.45, 11),
    timberPart(boxGeo(1.8, 1.7, 1.6), [0, 2, -3], 12, { rot: weight }),
    shapePart(boxGeo(1.9, 0.2, 1.7), darkIron, [0, 2.6, -3.3], weight),
    sweepPart([cup, [0, 6, 6], [0, 4, 5.8]], 0.05, rope, { n: 3 }),
    snowBoulder(rng, 0.8, 0.7, 0.8, [0.4, 0.5, 4.2]),
    snowHeap(rng, 2.4, 1.4, 0.6, [-0.4, 0, 0.5], 0.4, 8),
    raggedBanner(0.9, 2.6, SUMMIT_BANNERS[0], [1.75, 4.9, 0.4], RIGHT_ANGLE, 4),
  ];
}

/**
 * A sheet 7.4 wide and 0.06 thick. coveredRam turns the geometry so that this width runs along z,
 * which leaves the part's own rotation free for the slope.
 */
const ROOF: readonly Point2[] = [
  [-3.7, 0],
  [3.7, 0],
  [3.7, 0.06],
  [-3.7, 0.06],
];

/** Shaped like a ram's. */
function ramHead(): PartList {
  // The head is modelled round its own centre with its face toward +z. It is 1.2 long and placed
  // at z 5, so it overlaps the beam that ends at 4.6.
  return [
    shapePart(cylGeo(0.6, 0.5, 1.2, 7), iron, undefined, [RIGHT_ANGLE, 0, 0], { to: darkIron }),
    mirrored((s) => {
      const horn: Point3[] = [
        [0.35 * s, 0.3, 0.2],
        [0.8 * s, 0.7, -0.4],
        [0.9 * s, 0.1, -0.9],
        [0.6 * s, -0.4, -0.6],
      ];
      return sweepPart(horn, [0.22, 0.08], iron, { n: 4, to: darkIron });
    }),
    shapePart(boxGeo(0.3, 0.12, 0.12), frost, [0, 0.3, 0.6], undefined, { glow: 0.9 }),
  ];
}

function coveredRam(rng: Rng): PartList {
  return [
    mirrored((s) => [
      [-3, 0, 3].map((z) => timberBeam([1.5 * s, 0.3, z], [1.3 * s, 3, z], 0.3, z + s)),
      timberBeam([1.5 * s, 0.6, -3.6], [1.5 * s, 0.6, 3.6], 0.35, s + 4),
      timberBeam([1.3 * s, 3, -3.6], [1.3 * s, 3, 3.6], 0.3, s + 5),
      timberPart(extrudeGeo(ROOF, 2).rotateY(RIGHT_ANGLE), [0.75 * s, 3.55, 0], s + 7, {
        rot: [0, 0, -0.62 * s],
        dark: 0x3e2418,
        light: 0x8a5a3e,
      }),
      [-2.4, 2.4].map((z) => wheel([1.75 * s, 0.85, z], 0.85, 0.35, z + s)),
    ]),
    timberBeam([0, 3.6, -3.7], [0, 3.6, 3.7], 0.3, 9),
    shapePart(boxGeo(0.12, 0.12, 0.5), darkIron, [0, 3.7, 0]),
    cylSpan([0, 1.8, -3.8], [0, 1.8, 4.6], 0.42, timber, { seg: 7, paint: timberPainter(10) }),
    placeGroup(ramHead(), [0, 0, 0], [0, 1.8, 5]),
    [-1.5, 1.5].map((z) => {
      // Within this callback rope is the path of a chain and hides the colour of the same name. It
      // runs from the ram's beam up to the ridge pole.
      const rope: Point3[] = [
        [0, 1.9, z],
        [0, 2.6, z],
        [0, 3.4, z],
      ];
      return chainLinks(rope, 0.9).map((link) => ({ ...link, scale: [0.4, 0.66, 0.4] as const }));
    }),
    snowHeap(rng, 2.6, 1, 0.6, [0, 0, -3], 0, 8),
  ];
}

/** A siege tower, a catapult or a covered ram. */
export function siegeWreck(rng: Rng, variant: number): PartList {
  // Any variant other than 0 and 1 ends up as the ram.
  if (variant === 0) return siegeTower(rng);
  return variant === 1 ? catapult(rng) : coveredRam(rng);
}
