/*
 * Builds a water mill from boxes, cylinders and a few helpers, in one frame where the door side
 * faces +z. waterMill() gathers the house, its roof, the yard, the wheel and the flume, then adds
 * plants. House pieces are placed relative to HOUSE or by literals that assume it, while the wheel
 * and flume share x 1.75 beside the right-hand wall. The roof is worked out in distances along its
 * slope, and the wheel is built around the origin before being turned into place.
 */
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, extrudeGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, placeGroup, radial } from '../shapes/parts';
import {
  FALLS_IRON,
  FALLS_POST,
  FALLS_POST_DARK,
  FALLS_SHADOW,
  FALLS_STONE,
  FALLS_STONE_DARK,
  FALLS_TEAL,
  FALLS_THATCH,
  FALLS_THATCH_DARK,
  FALLS_WINDOW,
  flowerColor,
  grassTuft,
  hangingVine,
  mossCushion,
  smallFlower,
} from './falls-kit';

/** A thatched water mill; a flume feeds its wheel from above. */

const TIMBER = 0x8a6844;
const TIMBER_DARK = 0x5a4430;
/** Middle of the house along x. */
const HOUSE = -0.7;
const SIDES = [1, -1] as const;
/**
 * In radians, about 43 degrees. roofSide() uses it both to place the thatch and to turn it, so the
 * two stay in step.
 */
const ROOF_PITCH = 0.758;
/**
 * Four shades, matching the fixed "% 4" in roofSide(); a list of another length needs that number
 * changed too.
 */
const THATCH = [FALLS_THATCH, 0xc9ac5c, 0xe2ca80, 0xbfa257] as const;

/**
 * The storeys stack with small overlaps: stone from 0 to 1.3, a timber belt from 1.27 to 1.45 that
 * hides the seam, and plaster from 1.3 to 2.8.
 */
function walls(): PartList {
  const stone = noisePainter(0.17, 3, { moss: 1.5, mossTop: 1.7, mossColor: 0x4f9a48 });
  return [
    { geo: boxGeo(3.7, 0.3, 3.3), color: FALLS_STONE_DARK, pos: [HOUSE, 0.13, 0], paint: stone },
    { geo: boxGeo(3.4, 1.3, 3), color: FALLS_STONE, to: FALLS_STONE_DARK, pos: [HOUSE, 0.65, 0], paint: stone },
    SIDES.map((x) =>
      SIDES.map((z): ShapePart[] => [
        { geo: boxGeo(0.5, 0.42, 0.5), color: 0xc4d0c6, pos: [HOUSE + 1.5 * x, 0.5, 1.3 * z], paint: stone },
        { geo: boxGeo(0.46, 0.4, 0.46), color: 0xb2beb6, pos: [HOUSE + 1.52 * x, 1.08, 1.32 * z], paint: stone },
        { geo: boxGeo(0.2, 1.5, 0.2), color: TIMBER, to: TIMBER_DARK, pos: [HOUSE + 1.55 * x, 2.05, 1.35 * z] },
      ]),
    ),
    { geo: boxGeo(3.2, 1.5, 2.8), color: 0xe8dec2, to: 0xc9bb96, pos: [HOUSE, 2.05, 0], paint: noisePainter(0.07, 2) },
    { geo: boxGeo(3.5, 0.18, 3.1), color: TIMBER, pos: [HOUSE, 1.36, 0], paint: noisePainter(0.12, 1) },
    boxSpan([-0.1, 1.45, 1.42], [0.75, 2.75, 1.42], 0.13, TIMBER_DARK, { d: 0.08 }),
    boxSpan([-2.15, 1.45, 1.42], [-1.4, 2.75, 1.42], 0.13, TIMBER_DARK, { d: 0.08 }),
    { geo: boxGeo(0.9, 1.6, 0.1), color: TIMBER_DARK, pos: [-1.45, 0.95, 1.5], paint: noisePainter(0.1, 4) },
    { geo: boxGeo(1.06, 0.14, 0.16), color: TIMBER, pos: [-1.45, 1.82, 1.52] },
    SIDES.map((x): ShapePart => ({ geo: boxGeo(0.1, 1.7, 0.16), color: TIMBER, pos: [-1.45 + 0.5 * x, 0.95, 1.52] })),
    { geo: ballGeo(0.045, 0), color: 0xd8c070, pos: [-1.18, 0.95, 1.58] },
    { geo: boxGeo(1.3, 0.16, 0.6), color: FALLS_STONE, pos: [-1.45, 0.08, 1.85], rot: [0, 0.04, 0], paint: stone },
  ];
}

function windows(): PartList {
  // Panes are centred just inside or outside the wall plane so that their outer faces stand proud:
  // the front pane reaches z 1.43 against a wall at 1.4. Bars and shutters lie further out still.
  return [
    { geo: boxGeo(0.75, 0.62, 0.08), color: FALLS_WINDOW, pos: [-0.15, 2.1, 1.39], glow: 1 },
    { geo: boxGeo(0.9, 0.09, 0.14), color: TIMBER, pos: [-0.15, 1.75, 1.43] },
    { geo: boxGeo(0.06, 0.62, 0.1), color: TIMBER_DARK, pos: [-0.15, 2.1, 1.42] },
    { geo: boxGeo(0.75, 0.05, 0.1), color: TIMBER_DARK, pos: [-0.15, 2.1, 1.42] },
    SIDES.map(
      (x): ShapePart => ({
        geo: boxGeo(0.3, 0.7, 0.05),
        color: 0x3f8f8a,
        pos: [-0.15 + 0.56 * x, 2.1, 1.44],
        rot: [0, 0.5 * x, 0],
      }),
    ),
    { geo: boxGeo(0.08, 0.5, 0.6), color: FALLS_WINDOW, pos: [-2.31, 2.1, -0.3], glow: 1 },
    { geo: boxGeo(0.1, 0.05, 0.66), color: TIMBER_DARK, pos: [-2.33, 2.1, -0.3] },
    boxSpan([-0.8, 1.9, 1.5], [-0.8, 1.9, 1.85], 0.05, FALLS_IRON),
    { geo: boxGeo(0.16, 0.22, 0.16), color: FALLS_WINDOW, pos: [-0.8, 1.72, 1.82], glow: 1 },
    { geo: coneGeo(0.14, 0.1, 4), color: FALLS_IRON, pos: [-0.8, 1.87, 1.82], rot: [0, 0.78, 0] },
  ];
}

function roofSide(rng: Rng, side: 1 | -1): PartList {
  // One unit down the slope lowers y by 0.69 and moves 0.73 outward; lift goes at right angles to
  // that. A point 2.2 down with no lift is at y 2.89 and 1.6 from the ridge line.
  const [sin, cos] = [Math.sin(ROOF_PITCH), Math.cos(ROOF_PITCH)];
  /** Down the slope from the ridge, and above it. */
  const onSlope = (x: number, down: number, lift: number): Point3 => [
    x,
    4.4 - sin * down + cos * lift,
    side * (cos * down + sin * lift),
  ];
  // The turn changes sign with the side, so that both halves fall away from the ridge.
  const rot: Point3 = [ROOF_PITCH * side, 0, 0];
  // Listed from the eaves up. "far" is the nominal middle of a course, measured down the slope:
  // the lowest covers 1.625 to 2.775 and the next 0.825 to 1.875. The overlap and the higher lift
  // make upper courses lie over lower ones.
  const courses = [
    { far: 2.2, length: 1.15, lift: 0, width: 4.26 },
    { far: 1.35, length: 1.05, lift: 0.08, width: 4.12 },
    { far: 0.52, length: 1, lift: 0.16, width: 3.98 },
  ].map(({ far, length, lift, width }, d) =>
    Array.from({ length: 6 }, (_, f): ShapePart => {
      // The extra length is added at the lower end only, because the centre moves down by half of
      // it. An own length of 1.25 instead of 1.15 shifts the centre by 0.05, so the upper edges
      // stay in line while the eaves turn ragged.
      const own = length + rng.range(-0.02, 0.16);
      // Colours step by 3 modulo 4 along a course and by 1 between courses, so neighbouring
      // bundles differ. On the front side the first course starts 0, 3, 2, 1.
      return {
        geo: boxGeo(width / 6 + 0.02, 0.2, own),
        color: THATCH[(3 * f + d + (side > 0 ? 0 : 2)) % 4] as number,
        to: FALLS_THATCH_DARK,
        pos: onSlope(HOUSE + ((f - 2.5) * width) / 6, far + (own - length) / 2, lift),
        rot,
      };
    }),
  );
  const battens = [0.95, 1.85].map(
    (down): ShapePart => ({
      geo: boxGeo(4.3, 0.07, 0.09),
      color: TIMBER_DARK,
      pos: onSlope(HOUSE, down, 0.24),
      rot,
    }),
  );
  // Each pole runs up past the ridge to the other side, so the poles of the two halves cross in
  // pairs above it.
  const rafters = [-1.9, -0.95, 0, 0.95, 1.9].map((e) =>
    boxSpan([HOUSE + e, 4.25, 0.42 * side], [HOUSE + e, 4.95, -0.3 * side], 0.07, TIMBER, { d: 0.06 }),
  );
  return [courses, battens, rafters];
}

function roof(rng: Rng): PartList {
  // A triangle 3 wide and 1.6 high, drawn flat and later turned a quarter so that its width runs
  // along z. Set at y 2.78 it peaks at 4.38, just under the ridge at 4.4.
  const gable = [
    [-1.5, 0],
    [1.5, 0],
    [0, 1.6],
  ] as const;
  // roofSide() draws its own random lengths for the side it is given, so the two slopes are not
  // exact mirror images.
  return [
    mirrored((side) => roofSide(rng, side)),
    { geo: boxGeo(4.3, 0.2, 0.5), color: FALLS_THATCH_DARK, pos: [HOUSE, 4.5, 0], paint: noisePainter(0.13, 8) },
    SIDES.map(
      (x): ShapePart => ({
        geo: extrudeGeo(gable, 0.06),
        color: 0xb8956a,
        to: TIMBER,
        pos: [HOUSE + 1.62 * x, 2.78, 0],
        rot: [0, RIGHT_ANGLE, 0],
        paint: noisePainter(0.1, 6),
      }),
    ),
    {
      geo: boxGeo(0.56, 1.5, 0.56),
      color: FALLS_STONE,
      to: FALLS_STONE_DARK,
      pos: [-1.6, 4.1, -0.75],
      paint: noisePainter(0.15, 5),
    },
    { geo: boxGeo(0.7, 0.14, 0.7), color: FALLS_STONE_DARK, pos: [-1.6, 4.9, -0.75] },
  ];
}

function wheel(): PartList {
  // Built standing in the xy plane with its axle along z, which keeps the angles simple. Four bars
  // across the full diameter give eight spokes. They share the 0.13 offset with the paddles, so
  // two of the bars line up with every third paddle, the ones in the greener colour.
  const upright: PartList = [
    mirrored((side) => [
      { geo: torusArcGeo(1.6, 0.07, Math.PI * 2, 14), color: TIMBER_DARK, pos: [0, 0, 0.3 * side] },
      [0, 1, 2, 3].map(
        (n): ShapePart => ({
          geo: boxGeo(3.14, 0.1, 0.07),
          color: TIMBER,
          pos: [0, 0, 0.3 * side],
          rot: [0, 0, (n * Math.PI) / 4 + 0.13],
          paint: noisePainter(0.12, n),
        }),
      ),
    ]),
    radial(
      12,
      (sin, cos, i, angle) => ({
        geo: boxGeo(0.46, 0.06, 0.74),
        color: i % 3 ? 0x7a6046 : 0x6a7450,
        pos: [1.62 * cos, 1.62 * sin, 0],
        rot: [0, 0, angle],
        paint: noisePainter(0.14, i),
      }),
      0.13,
    ),
    { geo: cylGeo(0.2, 0.2, 1.7, 8), color: TIMBER_DARK, pos: [0, 0, 0.1], rot: [RIGHT_ANGLE, 0, 0] },
    { geo: cylGeo(0.3, 0.3, 0.76, 8), color: TIMBER, rot: [RIGHT_ANGLE, 0, 0] },
  ];
  // The quarter turn lays the axle along x, from about 1.0 at the stone wall to 2.7. The two posts
  // lean together under its outer end, so moving the wheel means moving them too.
  return [
    placeGroup(upright, [0, RIGHT_ANGLE, 0], [1.75, 1.57, 0]),
    SIDES.map((z) =>
      cylSpan([2.65, -0.1, 0.75 * z], [2.6, 1.67, 0], 0.09, FALLS_POST, { seg: 5, to: FALLS_POST_DARK }),
    ),
  ];
}

function flume(): PartList {
  // Must equal the wheel's x in wheel(). The cross braces at the end use literal x values and do
  // not follow this constant.
  const x = 1.75;
  // The trough ends at z -0.25, and the tilted sheet of water hangs from there, just behind the
  // top of the wheel at z 0. The legs spread from 0.3 off the centre at the top to 0.75 at the
  // foot.
  return [
    { geo: boxGeo(0.66, 0.07, 3.9), color: TIMBER, pos: [x, 3.41, -2.2], paint: noisePainter(0.12, 9) },
    SIDES.map(
      (s): ShapePart => ({ geo: boxGeo(0.07, 0.24, 3.9), color: TIMBER_DARK, pos: [x + 0.33 * s, 3.51, -2.2] }),
    ),
    { geo: boxGeo(0.52, 0.05, 3.86), color: FALLS_TEAL, pos: [x, 3.51, -2.2], glow: 0.45 },
    {
      geo: boxGeo(0.5, 0.42, 0.06),
      color: 0xc8f6ff,
      to: FALLS_TEAL,
      pos: [x, 3.31, -0.24],
      rot: [0.25, 0, 0],
      glow: 0.5,
    },
    [-3.9, -2.3].map((z) => [
      SIDES.map((s) =>
        cylSpan([x + 0.75 * s, -0.1, z], [x + 0.3 * s, 3.38, z], 0.075, FALLS_POST, { seg: 5, to: FALLS_POST_DARK }),
      ),
      cylSpan([1.2, 1.705, z], [2.3, 1.705, z], 0.045, FALLS_POST_DARK, { seg: 4 }),
    ]),
  ];
}

function yard(): PartList {
  // A quarter turn would stand the millstone upright on its edge; taking off 0.25 makes it lean.
  // The dark hub uses the same turn and centre, and is 0.02 thicker than the stone so that it
  // shows on both faces.
  const leaning: Point3 = [RIGHT_ANGLE - 0.25, 0.9, 0];
  return [
    { geo: ballGeo(0.3, 1), color: 0xe0d2ae, to: 0xb8a67a, pos: [0.2, 0.24, 1.85], scale: [1.1, 0.8, 0.9] },
    {
      geo: ballGeo(0.26, 1),
      color: 0xd8c8a0,
      to: 0xb8a67a,
      pos: [0.65, 0.2, 1.75],
      rot: [0, 0.6, 0],
      scale: [1.1, 0.8, 0.9],
    },
    { geo: cylGeo(0.5, 0.5, 0.2, 10), color: 0xb8c0b8, to: FALLS_STONE_DARK, pos: [-2.65, 0.5, 1.2], rot: leaning },
    { geo: cylGeo(0.1, 0.1, 0.22, 6), color: FALLS_SHADOW, pos: [-2.65, 0.5, 1.2], rot: leaning },
  ];
}

export function waterMill(rng: Rng): PartList {
  // The list is evaluated from top to bottom, so the roof takes its random numbers first, then
  // moss, vines and grass. Walls, windows, yard, wheel, flume and the flower take none, and moving
  // them changes nothing else.
  return [
    walls(),
    windows(),
    roof(rng),
    yard(),
    wheel(),
    flume(),
    mossCushion(rng, [-2, 4, 0.75], 0.5, { squash: 0.3 }),
    mossCushion(rng, [0.4, 3.3, 1.2], 0.42, { squash: 0.3 }),
    hangingVine(rng, [0.75, 2.7, 1.5], 1.3, { out: 0.04, w: 0.2 }),
    hangingVine(rng, [-2.3, 1.3, 1.52], 0.9, { out: 0.04, w: 0.18 }),
    grassTuft(rng, [-2.8, 0, 1.75], 6, 0.6, { w: 0.34 }),
    smallFlower([1.2, 0.4, 1.3], 0.13, flowerColor(1)),
    grassTuft(rng, [1.2, 0, 1.4], 5, 0.5),
  ];
}
