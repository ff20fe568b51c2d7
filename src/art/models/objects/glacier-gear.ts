/*
 * Builds three kinds of props for the ice: a loaded sled, a fishing hole under a tripod, and piled
 * stones with pennants. For the sled and the stones a variant of 0 picks one form and any other
 * number the second. Helpers return nested lists of parts in the object's own space, with the
 * ground at y = 0. Loads, lines and lintels are placed by fixed numbers that fit the parts beneath
 * them, so a change to one helper often touches another. Random draws follow the order of the
 * calls, which fixes the look for a seed.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boulderGeometry, boxGeo, coneGeo, cylGeo, facetGeo, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { gradientPainter, noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, placeGroup, radial } from '../shapes/parts';
import {
  HIDE,
  HIDE_DARK,
  ICE,
  ICE_BLUE,
  ICE_PALE,
  IRON,
  pennantPart,
  RED_CLOTH,
  RED_CLOTH_DARK,
  ROCK_DARK,
  ROCK_GREY,
  ROPE,
  SNOW,
  snowCapGeo,
  snowCapPart,
  snowMoundPart,
  snowRockPainter,
  WOOD,
  WOOD_DARK,
} from './glacier-kit';
import { latticeGeo, pushFacingTri, snowPainter, tubePart } from './loft';

/** What travellers on the ice leave behind: sleds, a fishing hole, marks of stone. */

function sledFrame(rng: Rng): PartList {
  // The sled points along positive x. Its seven planks are 0.3 apart and 0.24 wide, which leaves
  // gaps of 0.06, and their tops at 0.45 are the height on which both loads are set.
  return [
    mirrored((side) => {
      const z = 0.42 * side;
      // Flat up to x = 0.55, then curving up to 0.66 at the front, where the cross bar at 0.64
      // joins the two runners.
      const runner: Point3[] = [
        [-1.15, 0.05, z],
        [0.55, 0.05, z],
        [0.98, 0.16, z],
        [1.25, 0.42, z],
        [1.3, 0.66, z],
      ];
      return [
        tubePart(runner, [0.055, 0.04], WOOD_DARK, { n: 4, smooth: 8 }),
        [-0.95, -0.2, 0.55].map(
          (x): ShapePart => ({ geo: boxGeo(0.07, 0.3, 0.07), color: WOOD_DARK, pos: [x, 0.22, z] }),
        ),
        cylSpan([-1.15, 0.38, z], [0.85, 0.38, z], 0.04, WOOD, { seg: 5 }),
        cylSpan([0.85, 0.38, z], [1.28, 0.62, z], 0.03, WOOD, { seg: 4 }),
      ];
    }),
    cylSpan([1.3, 0.64, -0.46], [1.3, 0.64, 0.46], 0.035, WOOD_DARK, { seg: 5 }),
    Array.from(
      { length: 7 },
      (_, t): ShapePart => ({
        geo: boxGeo(0.24, 0.04, 0.98),
        color: t % 2 ? WOOD : 0xa27c54,
        pos: [-1.02 + 0.3 * t, 0.43, 0],
        rot: [0, rng.range(-0.03, 0.03), 0],
        paint: noisePainter(0.12, t),
      }),
    ),
    tubePart(
      [
        [1.3, 0.62, 0.3],
        [1.6, 0.2, 0.36],
        [2, 0.03, 0.2],
        [2.4, 0.03, 0.42],
      ],
      0.018,
      ROPE,
      { n: 3, smooth: 6 },
    ),
  ];
}

function sledLantern(): PartList {
  // Where the lantern hangs. The pole shares z but stands further back, and its arm reaches just
  // past x so that the string can drop from it.
  const [x, z] = [-0.86, -0.4];
  // The lantern's roof has four sides, so its turn of 0.78 rad, about an eighth of a circle, lines
  // it up with the square body.
  return [
    cylSpan([-1.1, 0.4, z], [-1.16, 1.75, z], 0.03, WOOD_DARK, { seg: 5 }),
    cylSpan([-1.16, 1.72, z], [-0.84, 1.8, z], 0.022, WOOD_DARK, { seg: 4 }),
    cylSpan([x, 1.8, z], [x, 1.62, z], 0.008, IRON, { seg: 3 }),
    { geo: coneGeo(0.12, 0.09, 4), color: IRON, pos: [x, 1.6, z], rot: [0, 0.78, 0] },
    { geo: boxGeo(0.14, 0.18, 0.14), color: 0xffd27a, pos: [x, 1.47, z], glow: 1 },
    { geo: boxGeo(0.17, 0.025, 0.17), color: IRON, pos: [x, 1.37, z] },
  ];
}

const CUT_WOOD = 0xbe9a6c;

function hideRolls(rng: Rng): PartList {
  // Turns a cylinder's upright axis to z, across the sled. The cut ends depend on the lengths: a
  // roll 0.86 long ends at 0.43, so its discs, 0.02 thick, are centred at 0.44.
  const lying: Point3 = [RIGHT_ANGLE, 0, 0];
  const roll = (radius: number, length: number, pos: Point3, paint: VertexPainter, rot = lying): ShapePart => ({
    geo: cylGeo(radius, radius, length, 7),
    color: HIDE,
    pos,
    rot,
    paint,
  });
  // One yaw for the crate and its two bands, so that they stay parallel.
  const crate: Point3 = [0, 0.08, 0];
  return [
    roll(0.2, 0.86, [-0.72, 0.66, 0], gradientPainter(HIDE_DARK, HIDE, 1)),
    roll(0.18, 0.8, [-0.34, 0.64, 0.02], gradientPainter(0x6c5038, 0xb08a62, 2), [RIGHT_ANGLE, 0, 0.1]),
    roll(0.17, 0.76, [-0.54, 0.95, 0], gradientPainter(HIDE_DARK, HIDE, 3)),
    mirrored((side) => [
      { geo: cylGeo(0.11, 0.11, 0.02, 7), color: CUT_WOOD, pos: [-0.72, 0.66, 0.44 * side], rot: lying },
      { geo: cylGeo(0.09, 0.09, 0.02, 7), color: CUT_WOOD, pos: [-0.54, 0.95, 0.39 * side], rot: lying },
    ]),
    {
      geo: boxGeo(0.56, 0.46, 0.6),
      color: 0xa9825a,
      to: 0x7c5c3c,
      pos: [0.36, 0.68, 0],
      rot: crate,
      paint: noisePainter(0.1, 2),
    },
    [0.92, 0.48].map(
      (y): ShapePart => ({ geo: boxGeo(0.6, 0.06, 0.64), color: WOOD_DARK, pos: [0.36, y, 0], rot: crate }),
    ),
    { geo: boxGeo(1.5, 0.03, 0.05), color: ROPE, pos: [-0.2, 0.99, 0.2], rot: [0, 0, 0.12] },
    { geo: boxGeo(0.9, 0.03, 0.05), color: ROPE, pos: [-0.5, 1.1, -0.15], rot: [0, 0, 0.05] },
    { geo: snowCapGeo(rng, 0.4, 0.32, 0.12, 7, 0.04), color: SNOW, pos: [-0.56, 1.1, 0], paint: snowPainter(2) },
    { geo: snowCapGeo(rng, 0.28, 0.3, 0.1, 6, 0.04), color: SNOW, pos: [0.36, 0.95, 0.02], paint: snowPainter(5) },
    sledLantern(),
  ];
}

function clothPainter(): VertexPainter {
  const [dark, red] = [new Color(RED_CLOTH_DARK), new Color(RED_CLOTH)];
  return (color, n, { x, y, z }) => {
    const fold = valueNoise3(3 * x, 3 * y, 3 * z) - 0.5;
    // Faces that look up come out red, those that look down dark. The noise can push the share
    // outside 0 to 1, hence the clamp.
    color.lerpColors(dark, red, clamp(smoothstep(-0.3, 0.8, n.y) + 0.3 * fold, 0, 1));
  };
}

/**
 * The tarp is a grid of five columns by three rows: TARP_X and TARP_SAG are read by column, TARP_Y
 * and TARP_Z by row, with row 1 as the ridge. latticeGeo is given 4 and 2, one less than the
 * points each way, so a new column also means changing that call and the test for the last column
 * in tarpPoint.
 */
const TARP_X = [-1, -0.72, -0.3, 0.12, 0.4] as const;
const TARP_Y = [0.62, 1.36, 0.6] as const;
const TARP_Z = [-0.5, 0, 0.52] as const;
const TARP_SAG = [0, 0.02, 0, -0.05, 0] as const;

/** Lies over the sacks; its ends hang lower. */
function tarpPoint(i: number, j: number): Point3 {
  const end = i === 0 || i === 4;
  const ridge = j === 1;
  const drop = end ? (ridge ? 0.34 : 0.05) : 0;
  // At the ends the ridge comes to 1.36 - 0.34 = 1.02, in column 3 to 1.36 - 0.05 = 1.31; the
  // first corner comes to 0.62 - 0.05 = 0.57.
  const y = (TARP_Y[j] as number) - drop + (ridge ? (TARP_SAG[i] as number) : 0);
  return [TARP_X[i] as number, y, (TARP_Z[j] as number) * (end ? 0.85 : 1)];
}

function sacksAndKeg(rng: Rng): PartList {
  // Heights follow from the deck: a sack 0.5 high is centred at 0.7 so that it rests on 0.45. The
  // sack on top ends at 1.3, under the tarp's ridge at 1.36.
  const sack = (size: Point3, color: number, to: number, pos: Point3, turn: number, seed: number): ShapePart => ({
    geo: boxGeo(...size),
    color,
    to,
    pos,
    rot: [0, turn, 0],
    paint: noisePainter(0.1, seed),
  });
  return [
    sack([0.6, 0.5, 0.66], 0xa9825a, 0x7c5c3c, [-0.62, 0.7, 0], -0.06, 4),
    sack([0.52, 0.42, 0.56], 0x9a7448, 0x70523a, [0.05, 0.66, 0.04], 0.1, 6),
    sack([0.46, 0.36, 0.5], 0xb08a5a, 0x7c5c3c, [-0.36, 1.12, 0], 0.3, 8),
    { geo: cylGeo(0.2, 0.17, 0.5, 8), color: 0x8f6a42, to: 0x664a30, pos: [0.62, 0.7, 0.05] },
    { geo: cylGeo(0.205, 0.205, 0.05, 8), color: IRON, pos: [0.62, 0.82, 0.05] },
    { geo: cylGeo(0.18, 0.18, 0.05, 8), color: IRON, pos: [0.62, 0.55, 0.05] },
    { geo: latticeGeo(4, 2, tarpPoint, () => [-0.3, 0.7, 0]), color: RED_CLOTH, paint: clothPainter() },
    { geo: boxGeo(0.05, 0.03, 1.12), color: ROPE, pos: [-0.7, 1.33, 0] },
    { geo: boxGeo(0.05, 0.03, 1.1), color: ROPE, pos: [-0.1, 1.3, 0] },
    { geo: snowCapGeo(rng, 0.5, 0.3, 0.14, 7, 0.04), color: SNOW, pos: [-0.38, 1.33, 0], paint: snowPainter(3) },
    boxSpan([-1.3, 0.56, 0.54], [1, 0.62, 0.54], 0.09, 0xb08a5a, { d: 0.025 }),
    boxSpan([-1.2, 0.5, 0.57], [1.1, 0.52, 0.57], 0.09, WOOD, { d: 0.025 }),
    cylSpan([-1, 0.6, 0.6], [0.9, 0.56, 0.6], 0.016, WOOD_DARK, { seg: 4 }),
  ];
}

export function sled(rng: Rng, variant: number): PartList {
  if (variant === 0) return [sledFrame(rng), hideRolls(rng)];
  // Frame and load tilt as one group, while the snow mounds stay outside it and remain level with
  // the ground.
  return [
    placeGroup([sledFrame(rng), sacksAndKeg(rng)], [0.1, 0, -0.06], [0, 0.02, 0]),
    snowMoundPart(rng, 0.8, 0.5, 0.36, [-0.5, 0, -0.62], 0.1, 7),
    snowMoundPart(rng, 0.5, 0.36, 0.22, [1.1, 0, -0.5], 0.8, 6),
  ];
}

/**
 * The three flat discs overlap in height, so their tops are stepped at 0.018, 0.024 and 0.028; at
 * equal heights the surfaces would flicker through one another. The blocks around them cycle
 * through the heights 0.1, 0.14 and 0.18.
 */
function brokenIce(rng: Rng): PartList {
  return [
    { geo: cylGeo(0.5, 0.5, 0.02, 9), color: 0x7fc0ea, pos: [0, 0.008, 0] },
    { geo: cylGeo(0.42, 0.42, 0.02, 9), color: 0x123456, pos: [0, 0.014, 0], rot: [0, 0.2, 0], glow: 0.04 },
    { geo: cylGeo(0.16, 0.2, 0.012, 5), color: 0x2f6fa8, pos: [0.1, 0.022, -0.12] },
    radial(
      7,
      (sin, cos, i, angle) => ({
        geo: boxGeo(0.34, 0.1 + 0.04 * (i % 3), 0.17),
        color: i % 2 ? ICE_PALE : ICE,
        to: ICE_BLUE,
        pos: [0.58 * sin, 0.04, 0.58 * cos],
        rot: [rng.range(-0.15, 0.15), angle, rng.range(-0.2, 0.2)],
      }),
      0.3,
    ),
    { geo: cylGeo(0.42, 0.44, 0.14, 9), color: 0xa9def5, to: ICE_BLUE, pos: [-0.95, 0.1, -0.5], rot: [0.2, 0, 0.12] },
    snowMoundPart(rng, 0.55, 0.4, 0.24, [-0.7, 0, 0.6], 0.6, 6),
  ];
}

function dryingFish(x: number, length: number, color: number): PartList {
  // The z of the drying line in fishingHole, which also hangs at the 1.02 used below; the two have
  // to move together.
  const z = -0.26;
  const tail: Triangle[] = [];
  // For length 0.5 the tail runs from 0.56 down to 0.41, and the body, centred at 0.74 and about
  // 0.46 tall, overlaps its upper end.
  const end = 1.02 - 1.22 * length;
  pushFacingTri(tail, [x, 1.02 - 0.92 * length, z], [x - 0.07, end, z], [x + 0.07, end, z], [0, 0, 1], true);
  return [
    cylSpan([x, 1.02, z], [x, 0.95, z], 0.006, ROPE, { seg: 3 }),
    {
      geo: facetGeo(0.1),
      color: 0x6c8090,
      to: color,
      pos: [x, 1 - 0.52 * length, z],
      scale: [0.55, 4.6 * length, 0.9],
      wind: [0.3, 0],
    },
    { geo: trianglesGeometry(tail), color: 0x6c8090, wind: 0.3 },
  ];
}

function fishersGear(): PartList {
  // Centre of the stool, whose legs spread from 0.1 under the seat to 0.2 on the ground.
  const [x, z] = [0.95, 0.55];
  return [
    { geo: cylGeo(0.2, 0.2, 0.05, 7), color: WOOD, pos: [x, 0.4, z] },
    { geo: cylGeo(0.21, 0.19, 0.06, 7), color: HIDE, to: HIDE_DARK, pos: [x, 0.45, z] },
    radial(
      3,
      (sin, cos) =>
        cylSpan([x + 0.2 * sin, 0, z + 0.2 * cos], [x + 0.1 * sin, 0.4, z + 0.1 * cos], 0.025, WOOD_DARK, { seg: 4 }),
      0.5,
    ),
    { geo: cylGeo(0.15, 0.12, 0.24, 7), color: 0x9a7448, to: WOOD_DARK, pos: [0.55, 0.12, 1] },
    { geo: facetGeo(0.08), color: 0xb9c8d2, pos: [0.57, 0.27, 1], rot: [0, 0, 0.5], scale: [0.5, 1.6, 0.8] },
    cylSpan([-0.5, -0.05, 1.05], [-0.42, 1.25, 0.95], 0.022, WOOD_DARK, { seg: 4 }),
    { geo: boxGeo(0.1, 0.2, 0.02), color: 0xb8c4d0, pos: [-0.49, 0.1, 1.04], rot: [0.08, 0, -0.06] },
  ];
}

/**
 * Feet of the legs. fishingHole ends a leg at -0.14 times its foot, beyond the axis, so the three
 * cross near y = 1.84, where the red binding at 1.85 covers the joint.
 */
const TRIPOD: readonly (readonly [x: number, z: number])[] = [
  [0, 0.95],
  [-0.85, -0.45],
  [0.85, -0.45],
];

export function fishingHole(rng: Rng): PartList {
  return [
    brokenIce(rng),
    TRIPOD.map(([x, z]) => cylSpan([x, -0.05, z], [-0.14 * x, 2.1, -0.14 * z], 0.04, WOOD, { seg: 5, to: WOOD_DARK })),
    { geo: cylGeo(0.09, 0.09, 0.14, 6), color: RED_CLOTH, pos: [0, 1.85, 0] },
    pennantPart([0.06, 1.82, 0.05], 0.4, 0.1, -RIGHT_ANGLE - 0.5),
    cylSpan([0, 1.8, 0], [0, 0.05, 0], 0.008, ROPE, { seg: 3 }),
    { geo: facetGeo(0.05), color: RED_CLOTH, pos: [0, 0.08, 0], scale: [1, 1.5, 1] },
    cylSpan([-0.5, 1.02, -0.26], [0.5, 1.02, -0.26], 0.025, WOOD_DARK, { seg: 4 }),
    dryingFish(-0.3, 0.42, 0xb9c8d2),
    dryingFish(0, 0.5, 0xd88a5a),
    dryingFish(0.28, 0.4, 0xa9bcc8),
    fishersGear(),
  ];
}

function cairnStone(rng: Rng, [sx, sy, sz]: Point3, pos: Point3, snow = 0.9): ShapePart {
  // The shape, the three angles and the paint's seed take from rng in this order; swapping them
  // changes the stones built for a given seed.
  const geo = boulderGeometry(rng, { sx, sy, sz, rough: 0.26, detail: 0, flatTop: 0.5 });
  const rot: Point3 = [rng.range(-0.08, 0.08), rng.range(0, 6), rng.range(-0.08, 0.08)];
  const paint = snowRockPainter(rng.range(0, 40), snow, ROCK_DARK, 0x7a8798);
  return { geo, color: ROCK_GREY, pos, rot, paint };
}

/**
 * From the bottom up. With the 1.08 spacing in singleCairn the pile grows to 0.05 + 1.08 * 1.63,
 * about 1.81.
 */
const CAIRN: readonly (readonly [width: number, height: number])[] = [
  [0.52, 0.3],
  [0.44, 0.26],
  [0.38, 0.26],
  [0.3, 0.22],
  [0.26, 0.22],
  [0.2, 0.2],
  [0.15, 0.17],
];
const GATE: readonly (readonly [width: number, height: number])[] = [
  [0.34, 0.26],
  [0.3, 0.24],
  [0.26, 0.22],
  [0.24, 0.2],
];

function singleCairn(rng: Rng): PartList {
  let y = 0.05;
  const stack = CAIRN.map(([sx, sy], i) => {
    const sz = sx * rng.range(0.8, 1);
    const pos: Point3 = [rng.range(-0.04, 0.04), y + sy / 2, rng.range(-0.04, 0.04)];
    y += 1.08 * sy;
    return cairnStone(rng, [sx, sy, sz], pos, i < 5 ? 0.5 : 1.2);
  });
  // Reads the y that the map above has finished adding up: the pole starts at about 1.31, inside
  // the pile, and the snow cap lies at 1.71.
  return [
    stack,
    cylSpan([0.02, y - 0.5, 0], [0.06, 2.4, 0.02], 0.028, WOOD, { seg: 5, to: WOOD_DARK }),
    pennantPart([0.06, 2.34, 0.02], 0.62, 0.15, -RIGHT_ANGLE - 0.25),
    pennantPart([0.06, 2.2, 0.02], 0.5, 0.13, -RIGHT_ANGLE - 0.55, 0xb8442e, { yaw: 0.4 }),
    pennantPart([0.05, 2.08, 0.02], 0.4, 0.12, RIGHT_ANGLE + 0.9, RED_CLOTH, { yaw: -0.3, wind: 0.5 }),
    snowCapPart(rng, 0.2, 0.18, 0.1, [0, y - 0.1, 0], 0, 6, 0.04),
    cairnStone(rng, [0.22, 0.18, 0.2], [0.6, 0.06, 0.3]),
  ];
}

function stoneGate(rng: Rng): PartList {
  return [
    mirrored((side) => {
      // Declared inside the callback so that the second pillar starts from the ground again. The
      // pillars add up to about 1.04, but the lintel's height of 1.2 is not derived from them, so
      // a change to GATE means moving the lintel, its cap and the pennants by hand.
      let y = 0.05;
      return GATE.map(([sx, sy]) => {
        const pos: Point3 = [0.42 * side + rng.range(-0.03, 0.03), y + sy / 2, rng.range(-0.03, 0.03)];
        y += 1.08 * sy;
        return cairnStone(rng, [sx, sy, 0.9 * sx], pos, 0.3);
      });
    }),
    cairnStone(rng, [0.92, 0.2, 0.36], [0, 1.2, 0], 1.3),
    cairnStone(rng, [0.26, 0.2, 0.24], [0.05, 1.46, 0], 1.3),
    snowCapPart(rng, 0.8, 0.32, 0.14, [0, 1.3, 0], 0, 8, 0.05),
    pennantPart([-0.14, 1.08, 0.12], 0.6, 0.13, Math.PI, RED_CLOTH, { wind: 0.6 }),
    pennantPart([0.1, 1.08, 0.12], 0.46, 0.12, Math.PI - 0.1, 0xb8442e, { wind: 0.6 }),
    pennantPart([0.7, 1.18, 0.1], 0.5, 0.12, -RIGHT_ANGLE - 0.7),
    cairnStone(rng, [0.2, 0.16, 0.2], [-0.85, 0.06, 0.4]),
  ];
}

export function stoneCairn(rng: Rng, variant: number): PartList {
  // The stones draw from rng before the mound does, so a change in how many draws they take also
  // turns the mound differently.
  return [
    variant === 0 ? singleCairn(rng) : stoneGate(rng),
    snowMoundPart(rng, 0.7, 0.5, 0.2, [0.1, 0, -0.25], rng.range(0, 6), 7),
  ];
}
