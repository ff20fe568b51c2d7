/*
 * Builds a reed hut on posts out of nested lists of shape parts, all placed by hand in one
 * hut-local frame. The front faces +z, y = 0 is the level where the grass stands, and the floor
 * top is FLOOR. stiltHut() joins deck, house, roof and porch, then dresses them with moss and
 * grass. The coordinates are literals that agree between functions, so moving the deck, a wall or
 * a front post means moving whatever touches it. The random source is shared, and each draw shifts
 * the results of the draws after it.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, facetGeo, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan } from '../shapes/parts';
import {
  FISH_COPPER,
  FISH_SILVER,
  hangingFish,
  hangingLantern,
  lyingFish,
  plankColor,
  woodenBucket,
} from './falls-fishing';
import {
  FALLS_POST,
  FALLS_ROPE,
  FALLS_THATCH,
  FALLS_THATCH_DARK,
  FALLS_WINDOW,
  grassTuft,
  mossCushion,
} from './falls-kit';

/** A reed hut on stilts, with a porch and a ladder in front. */

const FLOOR = 1.3;
const TIMBER = 0x9a7a52;
const TIMBER_DARK = 0x5f4a34;
const REED = 0x98844e;
/**
 * Signs that mirror a part across the hut; house() uses them on x and on z to get four corner
 * posts.
 */
const SIDES = [1, -1] as const;

/**
 * Planks are 0.08 thick and centred at y 1.26, so their tops lie at 1.30, which is FLOOR. Change
 * one and the other must follow, or the house and porch float or sink.
 */
function platform(rng: Rng): PartList {
  const planks = Array.from({ length: 12 }, (_, t): ShapePart => {
    const geo = boxGeo(3.3 + rng.range(-0.1, 0.1), 0.08, 0.27);
    // Twelve planks share a depth of 3.6, a pitch of 0.3, so boards 0.27 deep leave gaps of 0.03.
    // The first centre is at z -1.6 and the last at 1.7.
    const pos: Point3 = [rng.range(-0.04, 0.04), 1.26, -1.75 + (3.6 * (t + 0.5)) / 12];
    const rot: Point3 = [0, rng.range(-0.02, 0.02), 0];
    return { geo, color: plankColor(2 * t), pos, rot, paint: noisePainter(0.14, t) };
  });
  return [
    planks,
    SIDES.map((side): PartList => {
      // Posts start at y -1, well below the grass. The back and middle ones stop at 1.22, the
      // underside of the planks, while the front pair at z 1.7 runs up to 2.28 to carry the porch
      // rails.
      const x = 1.42 * side;
      return [
        { geo: boxGeo(0.12, 0.14, 3.7), color: TIMBER_DARK, pos: [1.4 * side, 1.15, 0.05] },
        [-1.6, 0.1, 1.7].map((z) =>
          cylSpan([x, -1, z], [x, z === 1.7 ? 2.28 : 1.22, z], 0.1, FALLS_POST, { seg: 5, r1: 0.085, to: 0x4f4a40 }),
        ),
        boxSpan([x, 0.15, -1.6], [x, 1.1, 0.1], 0.07, TIMBER_DARK),
        boxSpan([x, 1.1, 0.1], [x, 0.15, 1.7], 0.07, TIMBER_DARK),
      ];
    }),
    boxSpan([-1.42, 0.2, 1.7], [1.42, 1.05, 1.7], 0.07, TIMBER_DARK),
  ];
}

/**
 * The wall box is 1.45 high around y 2.025, so it stands on the floor at 1.3 and ends at 2.75. Its
 * front face is at z 0.6; door, battens and window are set slightly further out so that they show
 * instead of sharing that plane.
 */
function house(): PartList {
  return [
    SIDES.map(
      (side): PartList => [
        SIDES.map(
          (z): ShapePart => ({
            geo: boxGeo(0.14, 1.5, 0.14),
            color: TIMBER,
            to: TIMBER_DARK,
            pos: [1.35 * side, 2.05, -0.55 + 1.15 * z],
          }),
        ),
        [0.45, 1.05].map(
          (h): ShapePart => ({
            geo: boxGeo(0.05, 0.07, 2.34),
            color: TIMBER_DARK,
            pos: [1.37 * side, FLOOR + h, -0.55],
          }),
        ),
        { geo: boxGeo(0.06, 0.42, 0.6), color: FALLS_WINDOW, pos: [1.375 * side, 2.08, -0.6], glow: 1 },
        { geo: boxGeo(0.08, 0.42, 0.05), color: TIMBER_DARK, pos: [1.385 * side, 2.08, -0.6] },
        [0.45, 0.9].map((h) =>
          cylSpan([1.42 * side, FLOOR + h, 0.62], [1.42 * side, FLOOR + h, 1.7], 0.04, TIMBER, { seg: 4 }),
        ),
      ],
    ),
    { geo: boxGeo(2.7, 1.45, 2.3), color: 0xd6c182, to: REED, pos: [0, 2.025, -0.55], paint: noisePainter(0.1, 2) },
    [0.45, 1.05].map(
      (h): ShapePart => ({ geo: boxGeo(2.74, 0.07, 0.05), color: TIMBER_DARK, pos: [0, FLOOR + h, 0.62] }),
    ),
    [-1.05, -0.05, 0.2, 1.05].map(
      (x): ShapePart => ({ geo: boxGeo(0.05, 1.45, 0.04), color: REED, pos: [x, 2.025, 0.615] }),
    ),
    { geo: boxGeo(0.72, 1.2, 0.06), color: 0x3a2c22, pos: [-0.55, 1.9, 0.62] },
    {
      geo: cylGeo(0.09, 0.09, 0.86, 6),
      color: FALLS_THATCH,
      to: FALLS_THATCH_DARK,
      pos: [-0.55, 2.55, 0.69],
      rot: [0, 0, RIGHT_ANGLE],
    },
    { geo: boxGeo(0.6, 0.5, 0.06), color: FALLS_WINDOW, pos: [0.62, 2.1, 0.62], glow: 1 },
    { geo: boxGeo(0.05, 0.5, 0.08), color: TIMBER_DARK, pos: [0.62, 2.1, 0.63] },
    { geo: boxGeo(0.6, 0.05, 0.08), color: TIMBER_DARK, pos: [0.62, 2.1, 0.63] },
    { geo: boxGeo(0.74, 0.07, 0.14), color: TIMBER, pos: [0.62, 1.82, 0.66] },
  ];
}

function thatch(): PartList {
  // A four-sided ring normally has its corners on the axes, so an eighth of a turn brings its flat
  // sides round to the walls. Without "as const" the arrays would widen to number[] and no longer
  // fit a part's tuples.
  const square = { rot: [0, Math.PI / 4, 0], scale: [1, 1, 0.88] } as const;
  // The tiers overlap in height so no gap shows between them: about 2.63 to 3.38, 3.19 to 3.94 and
  // 3.83 to 4.68.
  return [
    {
      geo: cylGeo(1.5, 2.5, 0.75, 4),
      color: 0xc9ac5c,
      to: FALLS_THATCH_DARK,
      pos: [0, 3, -0.55],
      ...square,
      paint: noisePainter(0.1, 1),
    },
    {
      geo: cylGeo(0.75, 1.78, 0.75, 4),
      color: FALLS_THATCH,
      to: FALLS_THATCH_DARK,
      pos: [0, 3.56, -0.55],
      ...square,
      paint: noisePainter(0.1, 2),
    },
    {
      geo: coneGeo(1.02, 0.85, 4),
      color: 0xe6ce84,
      to: FALLS_THATCH,
      pos: [0, 4.25, -0.55],
      ...square,
      paint: noisePainter(0.1, 3),
    },
    { geo: cylGeo(0.11, 0.16, 0.3, 6), color: TIMBER_DARK, pos: [0, 4.72, -0.55] },
    boxSpan([-0.4, 4.6, -0.55], [0.4, 5, -0.55], 0.05, TIMBER),
    boxSpan([0.4, 4.6, -0.55], [-0.4, 5, -0.55], 0.05, TIMBER),
  ];
}

function porch(): PartList {
  // Two triangles sharing a diagonal make the draped net. Its corners are already in hut
  // coordinates, so the part gets no position of its own, and the floats below repeat its lower
  // edge by hand.
  const net = trianglesGeometry([
    [
      [-1.46, 2.22, 0.75],
      [-1.46, 2.22, 1.55],
      [-1.62, 1.35, 1.62],
    ],
    [
      [-1.46, 2.22, 0.75],
      [-1.62, 1.35, 1.62],
      [-1.6, 1.4, 0.7],
    ],
  ]);
  // This post ends the front railing at x 0.4. The opening from there to the corner post at 1.42
  // leaves room for the ladder, whose poles stand at 0.58 and 1.22.
  return [
    cylSpan([0.4, FLOOR, 1.72], [0.4, 2.28, 1.72], 0.06, FALLS_POST, { seg: 5 }),
    [0.45, 0.9].map((h) => cylSpan([-1.42, FLOOR + h, 1.7], [0.4, FLOOR + h, 1.7], 0.04, TIMBER, { seg: 4 })),
    [0.58, 1.22].map((x) => cylSpan([x, -0.1, 2.6], [x, 1.55, 1.86], 0.045, FALLS_POST, { seg: 4 })),
    [0, 1, 2, 3].map((e) => {
      // Rungs step back as they rise, roughly along the leaning poles: the lowest is at y 0.25, z
      // 2.44 and the highest at y 1.15, z 1.975.
      const [y, z] = [0.25 + 0.3 * e, 2.44 - 0.155 * e];
      return boxSpan([0.55, y, z], [1.25, y, z], 0.06, TIMBER_DARK);
    }),
    cylSpan([-1.42, 2.2, 1.7], [-1.42, 3.3, 1.7], 0.05, FALLS_POST, { seg: 5 }),
    boxSpan([-1.46, 3.22, 1.7], [-0.95, 3.32, 1.7], 0.055, TIMBER_DARK),
    hangingLantern(-1.02, 1.7, [3.3, 3.12, 3.1, 2.92, 2.78]),
    { geo: net, color: 0xe0d6b0, to: 0xa8a080 },
    [0.8, 1.2, 1.55].map((z): ShapePart => ({ geo: facetGeo(0.065), color: 0xff7a3a, pos: [-1.63, 1.4, z] })),
    cylSpan([1.3, FLOOR, 1.1], [1.95, 3.5, 1.95], 0.02, 0xc9a86a, { seg: 3, r1: 0.008 }),
    woodenBucket(-0.85, FLOOR, 1.2, 0.26, 0.28),
    lyingFish(-0.85, 1.59, 1.2, 0.5, FISH_SILVER),
    lyingFish(-0.8, 1.61, 1.25, 1.6, FISH_SILVER),
    cylSpan([-0.1, 2.66, 1], [1.2, 2.66, 1], 0.02, FALLS_ROPE, { seg: 3 }),
    [0, 1, 2, 3].map((e) =>
      hangingFish(0.05 + 0.33 * e, 2.65, 1, 0.3 + 0.08 * (e % 2), e % 2 ? FISH_COPPER : FISH_SILVER),
    ),
  ];
}

export function stiltHut(rng: Rng): PartList {
  // Both values are shares: a tuft of size 0.9 gets blades 0.18 wide, bent by 0.4 of their height
  // instead of the default 0.75, so they stand straighter.
  const reed = { w: 0.2, bend: 0.4 };
  return [
    platform(rng),
    house(),
    thatch(),
    mossCushion(rng, [-0.95, 3.38, 0.25], 0.42, { squash: 0.35 }),
    mossCushion(rng, [0.7, 3.95, -0.3], 0.3, { squash: 0.35, detail: 0 }),
    porch(),
    grassTuft(rng, [-1.75, 0, -1.2], 6, 0.9, reed),
    grassTuft(rng, [1.75, 0, 0.6], 6, 0.85, reed),
    grassTuft(rng, [-1.7, 0, 1.9], 5, 0.7, reed),
  ];
}
