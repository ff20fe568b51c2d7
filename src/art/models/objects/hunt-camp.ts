/*
 * Builds the camp's props: a watchtower with a ladder, a trophy post, a rack for hides or drying
 * food, and an archery target. Each exported function returns nested lists of parts, with small
 * helpers for what repeats. Things that tilt as a whole are first made upright round the origin
 * and then turned by placeGroup, so their details need no angles of their own. Mind the argument
 * order: shapePart takes position before rotation, placeGroup rotation before position.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, boxGeo, coneGeo, cylGeo, extrudeGeo, noisyRock, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter, rockPainter } from '../shapes/paint';
import {
  coneSpan,
  cylSpan,
  leafSpan,
  mirrored,
  placeGroup,
  radial,
  type SpanOptions,
  shapePart,
  times,
} from '../shapes/parts';
import { animalSkull, HUNT_BONE, HUNT_STONE, HUNT_STONE_DARK, HUNT_WOOD, HUNT_WOOD_DARK } from './hunt-kit';

/** Where hunters watch, boast, tan and practise. */

const pole = (from: Point3, to: Point3, r: number, color = HUNT_WOOD, more: SpanOptions = {}): ShapePart =>
  cylSpan(from, to, r, color, { seg: 5, to: HUNT_WOOD_DARK, ...more });

/**
 * Goes round the tower, so corners k and k + 1 always share a side. Side 0 is the one at +z.
 */
const CORNERS = [
  [0.95, 0.95],
  [-0.95, 0.95],
  [-0.95, -0.95],
  [0.95, -0.95],
] as const;

/** The ladder stands on the +z side. */
export function hunterTower(rng: Rng): PartList {
  return [towerFrame(), towerFloor(rng), towerTop(), towerLadder()];
}

function towerFrame(): PartList {
  // The share pulls a corner towards the middle, which follows the lean of the legs: 1 near the
  // ground and 0.8 at 4.65. Braces and rails use shares between these for their heights, or they
  // would miss the legs. The remainder lets side 3 end at corner 0.
  const corner = (k: number, share: number, y: number): Point3 => {
    const [x, z] = CORNERS[k % 4] as (typeof CORNERS)[number];
    return [x * share, y, z * share];
  };
  return [
    times(4, (k) => pole(corner(k, 1, -0.1), corner(k, 0.8, 4.65), 0.09)),
    times(4, (k) => [
      // Nothing bars the way to the ladder.
      k > 0 && [
        pole(corner(k, 0.98, 0.5), corner(k + 1, 0.86, 2.9), 0.045, HUNT_WOOD_DARK),
        pole(corner(k + 1, 0.98, 0.5), corner(k, 0.86, 2.9), 0.045, HUNT_WOOD_DARK),
      ],
      pole(corner(k, 0.8, 4.15), corner(k + 1, 0.8, 4.15), 0.04),
      pole(corner(k, 0.83, 3.75), corner(k + 1, 0.83, 3.75), 0.03, HUNT_WOOD_DARK),
    ]),
  ];
}

/**
 * Six boards, 0.33 wide and 0.336 apart, leave thin gaps and cover x from about -1 to 1. Their top
 * is near 3.34, where the ladder ends. The small random turn makes them look laid by hand.
 */
const towerFloor = (rng: Rng): PartList =>
  times(6, (n) =>
    shapePart(
      boxGeo(0.33, 0.08, 2),
      n % 2 ? HUNT_WOOD : 0xa9825a,
      [-0.84 + 0.336 * n, 3.3, 0],
      [0, rng.range(-0.02, 0.02), 0],
      { paint: noisePainter(0.12, n) },
    ),
  );

/**
 * Outline with its top edge at y = 0, so that the pelt's position is the line it hangs from, next
 * to the upper rail at 4.15.
 */
const PELT: readonly Point2[] = [
  [-0.3, 0],
  [-0.36, -0.5],
  [-0.14, -0.42],
  [0, -0.62],
  [0.14, -0.42],
  [0.36, -0.5],
  [0.3, 0],
];

function towerTop(): PartList {
  // Both roof cones have four sides and need the same turn, or their edges would not line up.
  const quarter: Point3 = [0, Math.PI / 4, 0];
  return [
    shapePart(coneGeo(1.75, 1.05, 4), 0xcfae62, [0, 5.15, 0], quarter, { to: 0x8a6a3a }),
    shapePart(coneGeo(1.3, 0.2, 4), 0x7a5c32, [0, 4.66, 0], quarter),
    cylSpan([0.55, 4.68, 0.55], [0.55, 4.42, 0.55], 0.01, 0x3a3f47, { seg: 3 }),
    shapePart(boxGeo(0.17, 0.22, 0.17), 0xffd27a, [0.55, 4.3, 0.55], [0, 0, 0], { glow: 1 }),
    shapePart(coneGeo(0.15, 0.1, 4), 0x3a3f47, [0.55, 4.45, 0.55], [0, 0.78, 0]),
    cylSpan([0, 5.6, 0], [0, 6.5, 0], 0.025, HUNT_WOOD_DARK, { seg: 4 }),
    shapePart(
      extrudeGeo(
        [
          [0, 0],
          [0.62, 0.12],
          [0, 0.32],
        ],
        0.02,
      ),
      0xb03a2e,
      [0, 6.12, 0],
      [0, 0.4, 0],
      {
        wind: [0.1, 0.5],
      },
    ),
    shapePart(extrudeGeo(PELT, 0.03), 0xb98a5a, [-0.3, 4.16, 0.8], [0.08, 0, 0], { to: 0x8a6240, wind: [0.25, 0] }),
  ];
}

/**
 * Both side poles lean from z 1.75 on the ground to z 1 at the edge of the floor.
 */
function towerLadder(): PartList {
  return [
    mirrored((side) => pole([0.3 * side, -0.05, 1.75], [0.3 * side, 3.35, 1], 0.04)),
    times(7, (k) => {
      // Divides the height by 8 for 7 rungs, so none lies on the ground or level with the floor.
      // The fourth has f = 0.5, which gives y 1.65 and z 1.375, just where the leaning poles are
      // at that height.
      const f = (k + 1) / 8;
      const z = 1.75 - 0.75 * f;
      return pole([-0.3, 3.3 * f, z], [0.3, 3.3 * f, z], 0.028, HUNT_WOOD_DARK);
    }),
  ];
}

const STRING = 0x8a7a52;

export function trophyPost(rng: Rng, variant: number): PartList {
  // Sideways shift for each unit of height. Whatever is fixed to the post multiplies it by its own
  // y: at 0.05 the top moves by 0.13 and the crossbar by 0.105.
  const lean = rng.range(-0.06, 0.06);
  // A string with a leaf-shaped pendant below it. The string's wind rises from 0 at the bar to
  // 0.5, the pendant's value, so that they don't part when they sway. The ball on its own string
  // does the same with 0.4.
  const charm = (x: number, length: number, color: number, width = 0.09): PartList => [
    cylSpan([x, 2.1, 0.02], [x, 2.1 - length, 0.02], 0.008, STRING, { seg: 3, wind: [0, 0.5] }),
    leafSpan([x, 2.1 - length, 0.02], [x + 0.03, 1.82 - length, 0.02], width, color, { to: 0xf2ead8, wind: 0.5 }),
  ];
  // The start angle of the three stones at the foot is an argument of radial, so it is drawn
  // before the stones draw their shapes.
  return [
    pole([0, -0.1, 0], [2.6 * lean, 2.6, 0], 0.075, HUNT_WOOD, { seg: 6, r1: 0.055 }),
    cylSpan([2.1 * lean - 0.62, 2.1, 0], [2.1 * lean + 0.62, 2.12, 0], 0.035, HUNT_WOOD_DARK, { seg: 5 }),
    [0.9, 1, 1.1].map((y) => shapePart(cylGeo(0.085, 0.085, 0.07, 6), 0xb03a2e, [lean * y, y, 0])),
    placeGroup(animalSkull(1.5, variant ? 'horns' : 'antlers'), [0.3, 0, 0], [2.6 * lean, 2.62, 0.08]),
    charm(-0.5, 0.2, 0xb03a2e),
    charm(-0.28, 0.34, 0xf0e2c0, 0.07),
    charm(0.3, 0.26, 0x3f7fb0),
    charm(0.52, 0.16, 0xb03a2e, 0.08),
    cylSpan([0.12, 2.1, 0.02], [0.12, 1.7, 0.02], 0.008, STRING, { seg: 3, wind: [0, 0.4] }),
    shapePart(ballGeo(0.045, 0), HUNT_BONE, [0.12, 1.66, 0.02], [0, 0, 0], { wind: 0.4 }),
    radial(
      3,
      (sin, cos) =>
        shapePart(
          boulderGeometry(rng, { sx: 0.2, sy: 0.16, sz: 0.2, rough: 0.3, detail: 0 }),
          HUNT_STONE,
          [sin * 0.22, 0.05, cos * 0.22],
          [0, 0, 0],
          { paint: rockPainter(HUNT_STONE_DARK, HUNT_STONE, { moss: 0.4 }) },
        ),
      rng.range(0, 3),
    ),
  ];
}

/**
 * Drawn in the frame's own x and y. Five of the LACES start at points of this outline and the
 * sixth on its upper edge, so a change here needs the same change there.
 */
const HIDE: readonly Point2[] = [
  [-0.5, 1.5],
  [-0.62, 1.72],
  [-0.3, 1.6],
  [0.3, 1.6],
  [0.62, 1.72],
  [0.5, 1.5],
  [0.46, 0.8],
  [0.66, 0.5],
  [0.34, 0.62],
  [0, 0.5],
  [-0.34, 0.62],
  [-0.66, 0.5],
  [-0.46, 0.8],
];

/**
 * Lies well inside HIDE. It is a little thicker and set forward by 0.002, as two faces at the same
 * depth would flicker.
 */
const HIDE_BELLY: readonly Point2[] = [
  [-0.24, 1.45],
  [0.24, 1.45],
  [0.2, 0.85],
  [-0.2, 0.85],
];

/** From the hide to the frame: x and y of both ends. */
const LACES = [
  [-0.62, 1.72, -0.9, 1.95],
  [0.62, 1.72, 0.9, 1.95],
  [-0.66, 0.5, -0.94, 0.35],
  [0.66, 0.5, 0.94, 0.35],
  [0, 0.5, 0, 0.35],
  [0, 1.6, 0, 1.95],
] as const;

const CORD = 0xe6d8b8;

export function hideRack(rng: Rng, variant: number): PartList {
  // The stretched hide is the same each time and draws nothing from rng. Every variant but 0 gives
  // the drying rack.
  return variant ? dryingRack(rng) : stretchedHide();
}

function stretchedHide(): PartList {
  const frame = [
    pole([-0.95, -0.1, 0], [-0.9, 2.05, 0], 0.045),
    pole([0.95, -0.1, 0], [0.9, 2.05, 0], 0.045),
    pole([-1, 1.95, 0], [1, 1.95, 0], 0.04),
    pole([-0.98, 0.35, 0], [0.98, 0.35, 0], 0.04),
    shapePart(extrudeGeo(HIDE, 0.03), 0xc79a64, [0, 0, 0], [0, 0, 0], { to: 0x9a7048, paint: noisePainter(0.1, 3) }),
    shapePart(extrudeGeo(HIDE_BELLY, 0.034), 0xdcb884, [0, 0, 0.002]),
    LACES.map(([x0, y0, x1, y1]) => cylSpan([x0, y0, 0.015], [x1, y1, 0], 0.01, CORD, { seg: 3 })),
    pole([0, 1.9, -0.05], [0, -0.1, -0.9], 0.04),
  ];
  // Tips hide, laces and frame back together, with the strut behind as a third leg.
  return placeGroup(frame, [-0.16, 0, 0], [0, 0, 0]);
}

/**
 * Two poles meet at each end like an A and carry the bar. Of the five pieces on it, odd ones are
 * wide and reddish, even ones narrow and grey.
 */
function dryingRack(rng: Rng): PartList {
  return [
    mirrored((side) => [
      pole([side, -0.1, 0.4], [0.95 * side, 1.75, 0], 0.045),
      pole([side, -0.1, -0.4], [0.95 * side, 1.75, 0], 0.045),
    ]),
    pole([-1.15, 1.7, 0], [1.15, 1.7, 0], 0.04),
    times(5, (k) => {
      const x = -0.72 + 0.36 * k;
      const length = rng.range(0.4, 0.55);
      const [width, color, to] = k % 2 ? [0.2, 0xd8743c, 0xa8482a] : [0.17, 0xb8c4c8, 0x7f9098];
      // The wind starts at 0 where the piece meets its cord, since the cord doesn't move.
      return [
        cylSpan([x, 1.68, 0], [x, 1.52, 0], 0.008, CORD, { seg: 3 }),
        leafSpan([x, 1.52, 0], [x, 1.52 - length, 0], width, color, { to, wind: [0, 0.35], d: 0.05 }),
      ];
    }),
  ];
}

/** Radius, colour and how far forward. */
const TARGET_RINGS = [
  [0.5, 0xb8382c, 0.1],
  [0.36, 0xf2ead8, 0.105],
  [0.22, 0xb8382c, 0.11],
  [0.09, 0xffd84a, 0.115],
] as const;

export function archeryTarget(rng: Rng): PartList {
  // Lays the discs on their side so that they look along z.
  const forward: Point3 = [RIGHT_ANGLE, 0, 0];
  // The arrows belong to this group, so they tip back with the straw they stick in. Each smaller
  // ring sits 0.005 further forward, or the colours would flicker.
  const face = [
    shapePart(cylGeo(0.62, 0.62, 0.2, 14), 0xd8b868, [0, 0, 0], forward, { to: 0xb09048 }),
    TARGET_RINGS.map(([r, color, z]) => shapePart(cylGeo(r, r, 0.02, 14), color, [0, 0, z], forward)),
    stuckArrow(0.06, 0.03, 0.15, 0.2),
    stuckArrow(-0.24, 0.2, -0.2, 0.1),
    stuckArrow(0.3, -0.26, 0.3, -0.15),
  ];
  return [
    placeGroup(face, [-0.2, 0, 0], [0, 1.15, 0.05]),
    mirrored((side) => pole([-0.5 * side, -0.05, 0.25], [-0.2 * side, 1.45, -0.12], 0.045)),
    cylSpan([0, -0.05, -0.8], [0, 1.5, -0.1], 0.045, HUNT_WOOD_DARK, { seg: 5 }),
    coneSpan([0.9, 0.02, 0.6], [0.72, 0.36, 0.5], 0.012, 0xc9a86a, { seg: 4 }),
    shapePart(noisyRock(0.2, rng, { squash: 0.5 }), 0xd8b868, [-0.7, 0.08, 0.4], [0, 0, 0], {
      paint: gradientPainter(0xa88a48, 0xe0c478),
    }),
  ];
}

/**
 * Yaw and pitch say where the shaft comes out: positive values lead to +x and up. The formula
 * gives a length of 0.5 closely enough for small angles.
 */
function stuckArrow(x: number, y: number, yaw: number, pitch: number): PartList {
  // The straw is 0.2 thick and centred on 0, so its front is at z 0.1.
  const point: Point3 = [x, y, 0.1];
  const nock: Point3 = [
    x + Math.sin(yaw) * 0.5,
    y + Math.sin(pitch) * 0.5,
    0.1 + Math.cos(yaw) * Math.cos(pitch) * 0.5,
  ];
  // The feathers cover the last 30 percent of the shaft, measured from the nock. Their rolls
  // differ by 1.6, close to a right angle, so they cross.
  const [fx, fy, fz] = lerpPoint(nock, point, 0.3);
  const feather = (color: number, roll: number): PartList => leafSpan(nock, [fx, fy + 0.01, fz], 0.09, color, { roll });
  return [cylSpan(point, nock, 0.012, 0xc9a86a, { seg: 4 }), feather(0xb03a2e, 0.6), feather(0xf2ead8, 2.2)];
}
