/*
 * Builds the list of shapes that make up the creature, grouped under the bones that move them.
 * Each builder returns the shapes for one area, written in the coordinates of the whole model at
 * rest, so a shape must be placed around the rest position of its bone. One kit of stones, roots,
 * bands and water is made at the start and handed to the builders that need it. The staff's place
 * and the flood's source are exported because the pose code plants and stretches those same
 * shapes.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled, type OwnPoint } from '../../../../art/models/points';
import { ballGeo, boulderGeometry, boxGeo, cylGeo, facetGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, limbChain, mirrored, radial } from '../../../../art/models/shapes/parts';
import { TAU } from '../../../../core/math';
import { boneGroup } from '../bind';
import { orientedLeaf, shadePainter, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { grainPainter, pathSlice, type Ring, rowSurface, streakPainter, sweptTube } from '../tubes';
import {
  BAND,
  DARK_WATER,
  DEEP,
  drop,
  FOAM,
  leaf,
  lotus,
  orb,
  ROOT,
  ROOT_GRAIN,
  type Springs,
  springs,
  WATER,
} from './springs';

/** The body of the mother of the falls, bone by bone. */

const EYE_GLOW = 0x8ff6ff;
const EYE_DARK = 0x14222e;
const MARKING = 0x25b4d6;
const STAFF = 0xa0703e;
const STAFF_GRAIN = 0x65431f;
const GOLD = 0xc99c4c;

/** Where the staff stands. */
export const STAFF_X = -1.98;
/**
 * The pose code plants the foot on these two values. Several shapes around the staff use plain
 * numbers instead, such as -2 and -1.96 in the shaft, so moving the staff means changing those as
 * well.
 */
export const STAFF_Z = 0.86;
/** Where her mouth pours the flood out. */
export const FLOOD_FROM: Point3 = [0, 4.2, 0.5];

/**
 * Handed to water sheets on the front of the body as their direction.
 */
const FRONT: Point3 = [0, 0, 1];

const rootPaint = (seed: number) => grainPainter(ROOT_GRAIN, ROOT, { seed });

/**
 * Builds one leg as two groups, thigh and shin, so that the knee can bend. Every x is multiplied
 * by s, while the stones' c values differ from side to side, so the legs are not exact mirror
 * images.
 */
function leg(kit: Springs, s: 1 | -1): PartList {
  const left = s === 1;
  // The group names made from this have to match the bones in mother.ts, where bacakSol lies at
  // positive x and bacakSag at negative x. The knee ball below is centred on the shin bone's rest
  // position, so it turns in place and covers the joint when the leg bends.
  const side = sideName(s);
  return [
    boneGroup(`bacak${side}`, [
      kit.stone([0.56 * s, 1.6, 0.02], [0.4, 0.5, 0.42], { c: left ? 1 : 0 }),
      kit.root([0.96 * s, 2, 0.1], [1.02 * s, 1.22, 0.14], 0.085),
      kit.band([0.6 * s, 1.72, 0.04], 0.46, { rot: [RIGHT_ANGLE, 0, 0.1 * s] }),
      kit.band([0.62 * s, 1.42, 0.05], 0.44, { rot: [RIGHT_ANGLE, 0, -0.06 * s], t: 0.03 }),
    ]),
    boneGroup(`bacak${side}Alt`, [
      orb([0.62 * s, 1.15, 0.02], 0.23),
      kit.stone([0.64 * s, 0.78, 0.02], [0.35, 0.42, 0.37], { c: left ? 2 : 3 }),
      kit.band([0.65 * s, 0.56, 0.03], 0.34, { t: 0.03 }),
      kit.stone([0.68 * s, 0.33, 0.14], [0.5, 0.3, 0.62], { c: left ? 0 : 1, flatTop: 0.6, moss: 0.35 }),
      [-1, 0, 1].map((k) =>
        kit.stone([0.68 * s + 0.27 * k, 0.17, 0.74 - 0.08 * Math.abs(k)], [0.16, 0.15, 0.21], {
          c: (k + 5) % 5,
          moss: 0,
        }),
      ),
      kit.grass(1.08 * s, 0.5, 0.2, 0.9),
      kit.waterSheet(
        [
          [0.5 * s, 1, 0.36],
          [0.76 * s, 1, 0.36],
        ],
        [
          [0.52 * s, 0.5, 0.52],
          [0.8 * s, 0.46, 0.5],
        ],
        2,
        { dir: FRONT, bulge: 0.05, glow: 0.5, wind: 0.1 },
      ),
    ]),
  ];
}

/**
 * The small balls cap the ends of the front root. That root slopes from 2.24 at negative x to 2.14
 * at positive x, and 2.19 - 0.05 * s gives just those two heights.
 */
const hips = (kit: Springs): PartList => [
  kit.stone([0, 2.08, 0], [0.92, 0.44, 0.62], { c: 2, moss: 0.15 }),
  kit.root([-1.02, 2.24, 0.52], [1.02, 2.14, 0.56], 0.115, 0.1),
  kit.root([-0.92, 2.2, -0.56], [0.92, 2.28, -0.5], 0.09),
  kit.root([0.7, 2.18, 0.56], [1, 2.5, 0.72], 0.045, 0.02),
  mirrored((s) => [
    kit.band([0.55 * s, 2.2, 0.54], 0.135, { rot: [0, RIGHT_ANGLE, 0], t: 0.028, seg: 8 }),
    { geo: ballGeo(0.1, 0), color: ROOT, pos: [1.03 * s, 2.19 - 0.05 * s, 0.54], scale: [0.5, 1, 1] },
  ]),
];

/**
 * The top edge is at 2.1, the height of the onluk bone. When the pose shortens that bone in death,
 * the sheet therefore draws up towards the belt instead of floating away from it.
 */
const apron = (kit: Springs): PartList => [
  kit.waterSheet(
    [
      [-0.36, 2.1, 0.62],
      [-0.12, 2.1, 0.68],
      [0.12, 2.1, 0.68],
      [0.36, 2.1, 0.62],
    ],
    [
      [-0.44, 1.12, 0.72],
      [-0.15, 0.9, 0.8],
      [0.15, 1, 0.8],
      [0.44, 1.16, 0.72],
    ],
    4,
    { dir: FRONT, bulge: 0.12 },
  ),
  [-0.3, 0, 0.3].map((e, k) => kit.bead([e, 1 + 0.1 * (k % 2), 0.8], 0.07)),
];

/** Pebbles on cords, and leaves for a skirt. */
const hipCharms = (kit: Springs): PartList =>
  mirrored((s) => {
    // The charms belong to the hips and not to the apron's bone, so they keep their size when the
    // apron dries up.
    const look = { to: 0x2f6238, wind: [0, 0.5] } as const;
    return [
      cylSpan([0.72 * s, 2.12, 0.6], [0.76 * s, 1.66, 0.64], 0.012, BAND, { seg: 3 }),
      kit.stone([0.76 * s, 1.58, 0.64], [0.09, 0.11, 0.09], { c: s === 1 ? 3 : 4, moss: 0 }),
      orientedLeaf([0.9 * s, 2.1, 0.5], [s, 1.5, 0.56], 0.14, 0x86bc4e, [0.4 * s, 0, 1], look),
      orientedLeaf([0.82 * s, 2.1, -0.5], [0.9 * s, 1.6, -0.6], 0.14, 0x6aa84a, [0.4 * s, 0, -1], look),
    ];
  });

/**
 * The stones overlap deeply on purpose of shape: the bone moves them as one piece, so no gaps can
 * open between them.
 */
const torsoStones = (kit: Springs): PartList => [
  kit.stone([0, 2.62, 0.06], [0.78, 0.44, 0.6], { c: 1 }),
  kit.stone([0, 3.2, -0.28], [1, 0.74, 0.56], { c: 0, detail: 2, moss: 0.5 }),
  kit.stone([0.58, 3.22, 0.24], [0.5, 0.52, 0.5], { c: 4, moss: 0.25 }),
  kit.stone([-0.58, 3.24, 0.24], [0.5, 0.5, 0.5], { c: 2, moss: 0.25 }),
  kit.stone([0, 3.74, 0.04], [0.74, 0.34, 0.52], { c: 3, moss: 0.3 }),
  kit.stone([0.84, 2.78, 0], [0.32, 0.36, 0.38], { c: 3 }),
  kit.stone([-0.84, 2.78, 0], [0.32, 0.36, 0.38], { c: 4 }),
  kit.stone([0.3, 2.9, 0.5], [0.2, 0.18, 0.2], { c: 0, moss: 0 }),
  kit.stone([-0.34, 2.86, 0.48], [0.17, 0.2, 0.18], { c: 1, moss: 0 }),
];

/**
 * The layers step forward so that each one shows. The large ball ends at 0.34 + 0.4 = 0.74, and
 * the bright core reaches 0.62 + 0.19 = 0.81, so it pokes out by 0.07. The sheet of water begins
 * at 0.74, on the surface of the large ball.
 */
const heart = (kit: Springs): PartList => [
  { geo: ballGeo(0.4, 1), color: DEEP, pos: [0, 3.08, 0.34], glow: 0.9 },
  { geo: ballGeo(0.19, 0), color: FOAM, pos: [0, 3.1, 0.62], rot: [0.5, 0.4, 0], glow: 1 },
  { geo: torusArcGeo(0.27, 0.022, TAU, 12), color: EYE_GLOW, pos: [0, 3.1, 0.66], scale: [0.7, 1.25, 1], glow: 0.9 },
  kit.waterSheet(
    [
      [-0.1, 2.9, 0.74],
      [0.1, 2.9, 0.74],
    ],
    [
      [-0.2, 2.2, 0.76],
      [0.2, 2.2, 0.76],
    ],
    3,
    { dir: FRONT, bulge: 0.06, glow: 0.6, wind: 0.15 },
  ),
];

/**
 * A twig in torso() starts at the second of these points, written out again there, so the two have
 * to move together.
 */
const SASH: readonly Point3[] = [
  [-0.98, 3.84, 0.3],
  [-0.42, 3.44, 0.8],
  [0.26, 2.92, 0.84],
  [0.88, 2.5, 0.52],
];
const SASH_BACK: readonly Point3[] = [
  [0.95, 3.8, 0.28],
  [0.56, 3.56, 0.76],
  [0.2, 3.42, 0.86],
];

function torso(kit: Springs): PartList {
  // Squeezes the two waist bands along one axis, which turns round hoops into ovals that suit a
  // body wider than it is deep.
  const waist: Point3 = [1, 0.74, 1];
  return [
    torsoStones(kit),
    heart(kit),
    limbChain(SASH, 0.09, 0.07, ROOT, { seg: 6, paint: rootPaint(3) }),
    limbChain(SASH_BACK, 0.065, 0.045, ROOT, { seg: 6, paint: rootPaint(5) }),
    coneSpan([-0.42, 3.44, 0.8], [-0.62, 3.3, 1.08], 0.04, ROOT),
    leaf([-0.62, 3.3, 1.08], [-0.8, 3.36, 1.26], 0.12, 0x9ccc5a, [0, 1, 0.3]),
    kit.band([0, 2.42, 0.02], 0.88, { scale: waist, seg: 14, t: 0.045 }),
    kit.band([0, 2.5, 0.02], 0.86, { scale: waist, seg: 14, rot: [RIGHT_ANGLE + 0.08, 0, 0.05] }),
    kit.band([0.02, 3.42, 0.84], 0.11, { rot: [0.5, 0, 0.8], t: 0.03, seg: 8 }),
    kit.mossMound([0, 3.9, -0.3], 0.5, 0.3),
    kit.mossMound([0.5, 3.62, 0.4], 0.24, 0.34),
    kit.grass(-0.3, 3.98, 0.3, 0.9),
    kit.grass(0.45, 3.96, -0.1, 0.9),
  ];
}

const marking = (pos: Point3, normal: Point3, direction: Point3, length: number, width = 0.04): ShapePart =>
  surfaceStrip(pos, normal, direction, length, width, MARKING);

/**
 * The parts of an eye are stacked towards the viewer. The dark box ends at 0.548 + 0.03 = 0.578,
 * the glowing one at 0.572 + 0.025 = 0.597 and the white dot at 0.63, so none is hidden and no two
 * front faces coincide.
 */
const eye = (s: 1 | -1): PartList => [
  { geo: boxGeo(0.26, 0.13, 0.06), color: EYE_DARK, pos: [0.2 * s, 4.455, 0.548], rot: [0, 0, 0.22 * s] },
  { geo: boxGeo(0.2, 0.066, 0.05), color: EYE_GLOW, pos: [0.2 * s, 4.45, 0.572], rot: [0, 0, 0.22 * s], glow: 1 },
  { geo: ballGeo(0.03, 0), color: 0xffffff, pos: [0.17 * s, 4.445, 0.6], glow: 1 },
  marking([0.27 * s, 4.3, 0.566], [0, 0.1, 1], [0.5 * s, -1, 0], 0.2, 0.045),
  marking([0.35 * s, 4.33, 0.552], [0, 0.1, 1], [0.5 * s, -1, 0], 0.15),
  marking([0.11 * s, 4.72, 0.552], [0, 0.2, 1], [0.7 * s, 1, 0], 0.16),
  { geo: boxGeo(0.035, 0.2, 0.03), color: 0xb9b4a6, pos: [0.4 * s, 4.16, 0.5], rot: [0, 0, -0.3 * s] },
];

function face(kit: Springs): PartList {
  // The mask takes its uneven shape from the kit's own random source. The brow, eyes, nose and
  // mouth are placed by fixed numbers in front of it, so a thicker mask could swallow them.
  const mask = boulderGeometry(kit.rng, { sx: 0.47, sy: 0.54, sz: 0.15, rough: 0.1, detail: 2, flatTop: 1 });
  return [
    {
      geo: mask,
      color: 0xefeadc,
      pos: [0, 4.36, 0.42],
      rot: [-0.06, 0, 0],
      paint: rockPainter(0x8f8b80, 0xf2eee0, { moss: 0.4, seed: 21 }),
    },
    {
      geo: boxGeo(0.92, 0.14, 0.22),
      color: 0x8d98a4,
      pos: [0, 4.6, 0.55],
      rot: [0.22, 0, 0],
      paint: shadePainter(0.12, 4),
    },
    kit.mossMound([0.12, 4.69, 0.52], 0.26, 0.3),
    kit.mossMound([-0.3, 4.66, 0.5], 0.16, 0.34),
    mirrored(eye),
    {
      geo: boxGeo(0.11, 0.38, 0.1),
      color: 0xdcd6c6,
      pos: [0, 4.3, 0.585],
      rot: [-0.08, 0, 0],
      paint: shadePainter(0.08, 6),
    },
    {
      geo: facetGeo(0.075),
      color: MARKING,
      pos: [0, 4.79, 0.54],
      rot: [0.15, 0, 0],
      scale: [0.8, 1.4, 0.3],
      glow: 0.3,
    },
    { geo: boxGeo(0.36, 0.07, 0.05), color: EYE_DARK, pos: [0, 4.05, 0.545] },
    { geo: boxGeo(0.28, 0.024, 0.04), color: EYE_GLOW, pos: [0, 4.05, 0.562], glow: 0.8 },
    [-0.1, 0, 0.1].map((e) => marking([e, 3.94, 0.535], [0, -0.1, 1], [0, 1, 0], 0.13)),
  ];
}

/**
 * The antlers are two separate lists because they differ: this one reaches out to 0.74 and up to
 * 5, the other only to 0.58 and 4.95. The twigs and leaves in head() repeat some of these points
 * and must follow any change.
 */
const LEFT_ANTLER: readonly Point3[] = [
  [0.28, 4.7, -0.06],
  [0.56, 4.86, -0.12],
  [0.74, 5, -0.04],
];
const RIGHT_ANTLER: readonly Point3[] = [
  [-0.28, 4.7, -0.06],
  [-0.5, 4.82, -0.14],
  [-0.58, 4.95, -0.1],
];

/**
 * These shapes turn about the kafa bone at height 4.05. The hair is a group of its own, so the
 * pose can stretch it without stretching the face.
 */
const head = (kit: Springs): PartList => [
  kit.stone([0, 4.02, 0.04], [0.3, 0.24, 0.3], { c: 2, moss: 0 }),
  kit.stone([0, 4.38, -0.04], [0.5, 0.5, 0.46], { c: 0, moss: 0.6 }),
  face(kit),
  limbChain(LEFT_ANTLER, 0.075, 0.035, ROOT, { seg: 6, paint: rootPaint(8) }),
  coneSpan([0.56, 4.86, -0.12], [0.44, 5.03, -0.22], 0.035, ROOT),
  coneSpan([0.74, 5, -0.04], [0.9, 4.98, 0.06], 0.03, ROOT),
  limbChain(RIGHT_ANTLER, 0.06, 0.03, ROOT, { seg: 6, paint: rootPaint(9) }),
  coneSpan([-0.5, 4.82, -0.14], [-0.74, 4.84, -0.22], 0.03, ROOT),
  leaf([0.74, 5, -0.04], [0.82, 5.04, 0.18], 0.1),
  leaf([-0.58, 4.95, -0.1], [-0.7, 5, 0.08], 0.09, 0x86bc4e),
  lotus(-0.34, 4.76, 0.2, 0.13, 0.6),
];

/**
 * Ends at 3.7, and hair() hangs a drop just below it at 3.58, so a longer lock needs a lower drop.
 */
const LOCK: readonly Point3[] = [
  [0.44, 4.74, 0.3],
  [0.6, 4.4, 0.52],
  [0.62, 4, 0.62],
  [0.56, 3.7, 0.7],
];

function hair(kit: Springs): PartList {
  const fall = [-0.5, -0.25, 0, 0.25, 0.5];
  const inner = [-0.3, 0, 0.3];
  // Bulges the middle of the sheet backwards: it is 1 at e = 0, 0.75 at a quarter and 0 at the
  // edges, 0.5. The top edge therefore lies at z -0.44 in the middle and -0.3 at the sides.
  const full = (e: number): number => 1 - 4 * e * e;
  // The main sheet hangs from 4.84, the height of the sac bone, so scaling that bone lengthens the
  // hair downwards from the crown. The lower edges fan out and alternate in height, which gives
  // them a ragged line.
  return [
    {
      geo: ballGeo(1, 1),
      color: WATER,
      pos: [0, 4.84, -0.1],
      scale: [0.5, 0.2, 0.46],
      glow: 0.5,
      paint: streakPainter(FOAM, { seed: 2 }),
    },
    kit.bead([0.2, 4.98, -0.05], 0.09, 0.3),
    kit.bead([-0.12, 5, -0.18], 0.08, 0.3),
    kit.bead([0.02, 4.96, 0.12], 0.07, 0.3),
    kit.bead([-0.3, 4.92, 0], 0.06, 0.3),
    kit.waterSheet(
      fall.map((e): Point3 => [e, 4.84, -0.3 - 0.14 * full(e)]),
      fall.map((e, k): Point3 => [1.9 * e, 2.55 + 0.28 * (k % 2), -1 - 0.2 * full(e)]),
      5,
      { bulge: 0.28 },
    ),
    kit.waterSheet(
      inner.map((e): Point3 => [e, 4.93, -0.36]),
      inner.map((e, k): Point3 => [2.2 * e, 3.2 - 0.3 * (k % 2), -1.22]),
      4,
      { bulge: 0.34, glow: 0.65, color: FOAM, to: WATER },
    ),
    mirrored((s) =>
      kit.waterSheet(
        [
          [0.4 * s, 4.82, 0.08],
          [0.52 * s, 4.8, -0.22],
        ],
        [
          [0.9 * s, 3.72, 0.36],
          [1.02 * s, 3.66, -0.04],
        ],
        4,
        { dir: [s, 0, 0], bulge: 0.14, glow: 0.55 },
      ),
    ),
    limbChain(LOCK, 0.05, 0.025, WATER, { seg: 5, glow: 0.6, wind: 0.2 }),
    drop([0.56, 3.58, 0.72], 0.05, { wind: 0.25, lite: true }),
    kit.bead([0.94, 3.72, 0.2], 0.1),
    kit.bead([1.02, 3.74, -0.06], 0.08),
  ];
}

function cape(kit: Springs): PartList {
  const columns = [-1.45, -0.97, -0.48, 0, 0.48, 0.97, 1.45];
  // The same kind of arch as in the hair, fitted to the cape's half width: 1 in the middle and 0
  // at 1.45 to either side.
  const full = (e: number): number => 1 - (e / 1.45) ** 2;
  const hem = columns.map((e, k): Point3 => {
    // The hem is 1.3 times as wide as the shoulders and zigzags by 0.3. The middle column, with k
    // = 3, lands at height 1.02 and z -1.7, and the outermost ones at 0.865 and z -1.2.
    return [1.3 * e, 0.72 + 0.3 * (k % 2) + 0.1 * Math.abs(e), -1.2 - 0.5 * full(e)];
  });
  // Must have as many points as the hem and in the same order, which both get from columns. The
  // edge lies close to the pelerin bone at 3.94, so the cape shrinks up towards the shoulders.
  const shoulders = columns.map((e): Point3 => [e, 3.96 - 0.12 * Math.abs(e), -0.42 - 0.26 * full(e)]);
  return [
    kit.waterSheet(shoulders, hem, 6, { bulge: 0.22, glow: 0.3, to: DARK_WATER, streak: 0.5 }),
    [-1, -0.2, 0.75].map((e, k) => {
      // The three lighter streams lie behind the cape, by 0.14 at the top and 0.16 at the bottom,
      // so they run over its outer side instead of sinking into it.
      const [high, near, far] = [3.9 - 0.1 * Math.abs(e), -0.56 - 0.26 * full(e), -1.36 - 0.5 * full(e)];
      return kit.waterSheet(
        [
          [e - 0.16, high, near],
          [e + 0.16, high, near],
        ],
        [
          [1.3 * e - 0.24, 1.3 + 0.25 * k, far],
          [1.3 * e + 0.24, 1.2 + 0.25 * k, far],
        ],
        4,
        { bulge: 0.3, glow: 0.65, color: FOAM, to: WATER, crease: 0.4 },
      );
    }),
    hem.map((point, k) => [
      kit.bead(addScaled(point, [0, -0.02, 0.02]), 0.11 + 0.03 * (k % 3), 0.7),
      k % 2 === 1 && drop([1.03 * point[0], point[1] - 0.34, point[2] - 0.05], 0.045, { wind: 0.9, lite: true }),
    ]),
  ];
}

/** Runs down from a shoulder. */
function shoulderFall(kit: Springs, top: readonly Point3[], bottom: readonly Point3[]): ShapePart {
  // Both arms pass three points for each edge, listed by rising x. The water belongs to the upper
  // arm and swings with it.
  return kit.waterSheet(top, bottom, 3, { dir: FRONT, bulge: 0.1, glow: 0.5 });
}

/**
 * Moves with the shoulder bone alone. The wave below the elbow is a separate group, because the
 * pose bends it and swells it on its own.
 */
const leftArm = (kit: Springs): PartList => [
  kit.stone([1.38, 3.7, 0], [0.56, 0.5, 0.56], { c: 0, moss: 0.7 }),
  kit.stone([1.64, 3.08, 0.03], [0.34, 0.44, 0.36], { c: 1 }),
  kit.band([1.64, 3, 0.04], 0.36, { t: 0.03, rot: [RIGHT_ANGLE, 0, 0.12] }),
  kit.mossMound([1.36, 4.04, -0.02], 0.44, 0.3),
  lotus(1.3, 4.17, 0.1, 0.2, 0.3),
  kit.grass(1.66, 4.06, -0.2, 0.8),
  kit.grass(1.1, 4.1, -0.3, 0.8),
  shoulderFall(
    kit,
    [
      [1.1, 4, 0.36],
      [1.36, 4.02, 0.42],
      [1.64, 3.98, 0.36],
    ],
    [
      [1.14, 3.2, 0.62],
      [1.42, 3.05, 0.66],
      [1.72, 3.22, 0.58],
    ],
  ),
  kit.bead([1.2, 3.18, 0.64], 0.07),
  kit.bead([1.62, 3.16, 0.6], 0.08),
];

/** Down from the elbow, forward over the ground, and curling back. */
const WAVE: readonly Ring[] = [
  [1.74, 2.6, 0.05, 0.26],
  [1.78, 2.15, 0.12, 0.34],
  [1.8, 1.62, 0.3, 0.46],
  [1.8, 1.22, 0.64, 0.56],
  [1.8, 1.25, 1.1, 0.5],
  [1.8, 1.6, 1.38, 0.38],
  [1.8, 1.96, 1.24, 0.26],
  [1.8, 2.04, 0.98, 0.15],
  [1.8, 1.9, 0.82, 0.05],
];

/**
 * Makes the stretch of the wave between two of its rings. Neighbouring pieces share a ring, 0 to
 * 3, 3 to 5 and 5 to 8, so their ends meet without a gap while each has its own colours.
 */
function wavePiece(from: number, to: number, streak: number, look: Partial<ShapePart>, capB = false): ShapePart {
  // The far end stays open unless capB is set, which is done for the last piece alone, since
  // nothing follows to cover it.
  const geo = sweptTube(pathSlice(WAVE, from, to, 2), 9, { up: [0, 0, 1], w: 1.2, capB });
  // The look is spread last, so a colour given there replaces WATER.
  return { geo, color: WATER, paint: streakPainter(streak, { seed: from + 3, amount: 0.6 }), ...look };
}

/**
 * The first number is an offset from x = 1.8, the middle of the wave. In WAVE_SPRAY below it is
 * the full x.
 */
const WAVE_BEADS = [
  [-0.34, 1.72, 1.56, 0.13],
  [0.02, 1.78, 1.62, 0.15],
  [0.36, 1.7, 1.54, 0.12],
  [-0.2, 2.14, 1.42, 0.11],
  [0.22, 2.16, 1.4, 0.12],
  [0, 2.24, 1.16, 0.1],
  [-0.3, 2.14, 1.06, 0.08],
  [0.3, 2.12, 1.04, 0.08],
] as const;

const WAVE_SPRAY = [
  [1.5, 2.46, 1.5, 0.05],
  [2.1, 2.4, 1.36, 0.04],
  [1.8, 2.6, 1.2, 0.045],
  [2.3, 2, 1.6, 0.035],
  [1.3, 2.1, 1.7, 0.04],
] as const;

/**
 * The wave starts at the elbow, where its bone rests, so swelling the bone makes it grow away from
 * the arm without coming loose. The three stones get c values of 3, 4 and 0, because adding 4
 * before the remainder keeps the index from going negative. The two foam curls are mirrored about
 * x = 1.8 and not about the body, which puts them at 2.49 and 1.11.
 */
const waveArm = (kit: Springs): PartList => [
  orb([1.72, 2.6, 0.05], 0.28),
  wavePiece(0, 3, WATER, { color: DARK_WATER, to: DEEP, glow: 0.3 }),
  wavePiece(3, 5, WATER, { color: DEEP, glow: 0.38 }),
  wavePiece(5, 8, FOAM, { color: FOAM, to: WATER, glow: 0.65 }, true),
  { geo: ballGeo(1, 1), color: DARK_WATER, pos: [1.8, 1.62, 0.92], scale: [0.5, 0.26, 0.26], glow: 0.2 },
  WAVE_BEADS.map(([dx, y, z, r]) => kit.bead([1.8 + dx, y, z], r, 0.25)),
  [-1, 0, 1].map((e) =>
    kit.stone([1.8 + 0.38 * e, 0.98 + 0.08 * Math.abs(e), 1.06 - 0.06 * Math.abs(e)], [0.2, 0.19, 0.22], {
      c: (e + 4) % 5,
      moss: 0,
    }),
  ),
  mirrored((s) => ({
    geo: torusArcGeo(0.3, 0.035, 1.5 * Math.PI, 10),
    color: FOAM,
    pos: [1.8 + 0.69 * s, 1.42, 0.82],
    rot: [0, RIGHT_ANGLE, 0.6],
    glow: 0.75,
  })),
  WAVE_SPRAY.map(([x, y, z, r]) => drop([x, y, z], r, { lite: true, wind: 1.3 })),
];

/**
 * Two of the roots end where a leaf begins, at the same written point, so a root and its leaf have
 * to be moved together.
 */
const rightArm = (kit: Springs): PartList => [
  kit.stone([-1.38, 3.7, 0], [0.56, 0.5, 0.56], { c: 2, moss: 0.6 }),
  kit.stone([-1.64, 3.08, 0.03], [0.34, 0.44, 0.36], { c: 4 }),
  kit.band([-1.64, 3, 0.04], 0.36, { t: 0.03, rot: [RIGHT_ANGLE, 0, -0.12] }),
  kit.root([-1.26, 3.9, 0], [-1.92, 4.38, -0.16], 0.085, 0.05),
  kit.root([-1.44, 3.86, 0.22], [-2.02, 4.06, 0.38], 0.07, 0.04),
  kit.root([-1.38, 3.9, -0.26], [-1.74, 4.42, -0.52], 0.06, 0.035),
  leaf([-1.92, 4.38, -0.16], [-2.12, 4.5, -0.02], 0.12),
  leaf([-1.74, 4.42, -0.52], [-1.84, 4.62, -0.44], 0.1, 0x86bc4e),
  kit.band([-1.42, 3.98, 0], 0.2, { rot: [0.3, 0.2, 0.9], t: 0.03, seg: 8 }),
  kit.mossMound([-1.3, 4.02, 0.06], 0.36, 0.3),
  shoulderFall(
    kit,
    [
      [-1.64, 3.98, 0.36],
      [-1.36, 4.02, 0.42],
      [-1.1, 4, 0.36],
    ],
    [
      [-1.72, 3.24, 0.58],
      [-1.42, 3.1, 0.66],
      [-1.14, 3.2, 0.62],
    ],
  ),
  kit.bead([-1.22, 3.18, 0.64], 0.08),
];

/**
 * The hand is shaped around the staff at rest. It belongs to the forearm and the staff to a bone
 * of its own, so the staff can slide and tilt in the grip while the fingers keep their shape.
 */
const staffHand = (kit: Springs): PartList => [
  orb([-1.72, 2.6, 0.05], 0.26),
  kit.stone([-1.8, 2.24, 0.32], [0.32, 0.4, 0.36], { c: 0, rot: [0.6, 0, 0] }),
  kit.band([-1.82, 2.1, 0.44], 0.3, { rot: [RIGHT_ANGLE + 0.7, 0, 0], t: 0.03 }),
  kit.stone([-1.9, 1.9, 0.6], [0.3, 0.28, 0.3], { c: 3, moss: 0 }),
  [0, 1, 2].map((j) => {
    // The three fingers sit at 2.02, 1.89 and 1.76, so the middle one is level with the grip at
    // 1.9. Each is two roots that share a point at z 1.06, in front of the shaft, and so hooks
    // around it.
    const y = 2.02 - 0.13 * j;
    return [
      kit.root([-1.68, y, 0.76], [-1.76, y, 1.06], 0.055),
      kit.root([-1.76, y, 1.06], [-2.1, y - 0.02, 1.06], 0.05, 0.035),
    ];
  }),
];

const staffPaint = (seed: number) => grainPainter(STAFF_GRAIN, STAFF, { seed });

function staffWood(kit: Springs): PartList {
  const [x, z] = [STAFF_X, STAFF_Z];
  const shaft: Point3[] = [
    [x, 0.02, 0.88],
    [-2, 1.2, z],
    [-1.96, 2.6, 0.84],
    [x, 3.7, z],
    [x, 4.4, z],
  ];
  // Each piece of wood gets a grain seed of its own: 1 for the shaft, 2 to 6 for the five roots,
  // and 7 and 9 for the prongs.
  return [
    limbChain(shaft, 0.17, 0.115, STAFF, { seg: 7, paint: staffPaint(1) }),
    radial(
      5,
      (sin, cos, k) => {
        // Root tips alternate between 0.36 and 0.44 from the shaft. They end at height 0.03, so
        // the foot stands on the ground when the bone is planted.
        const out = 0.36 + 0.08 * (k % 2);
        const end: Point3 = [x + out * sin, 0.03, z + out * cos];
        return coneSpan([x + 0.08 * sin, 0.28, z + 0.08 * cos], end, 0.075, STAFF, { paint: staffPaint(2 + k) });
      },
      0.4,
    ),
    mirrored((e) => {
      // The sign mirrors the prong about the staff's x and not about the body's middle.
      const prong: Point3[] = [
        [x, 3.56, z],
        [x + 0.42 * e, 3.5, z],
        [x + 0.7 * e, 3.78, z],
        [x + 0.74 * e, 4.16, z],
      ];
      return [
        limbChain(prong, 0.1, 0.065, STAFF, { seg: 6, paint: staffPaint(8 + e) }),
        coneSpan([x + 0.74 * e, 4.12, z], [x + 0.66 * e, 4.6, z], 0.11, 0xaab4c0, { to: 0x56626e }),
        kit.band([x + 0.74 * e, 4.16, z], 0.085, { t: 0.026, seg: 7 }),
        kit.band([x + 0.73 * e, 4.24, z], 0.08, { t: 0.024, seg: 7 }),
      ];
    }),
  ];
}

function staffCharms(kit: Springs): PartList {
  // The hanging cords, the moss and the leaf give x as plain numbers. The cords at -1.26 and -2.7
  // fit prongs about 0.72 to either side of -1.98, so they won't follow a change of STAFF_X.
  const [x, z] = [STAFF_X, STAFF_Z];
  const fungus = (dx: number, y: number, tilt: number): ShapePart => {
    return { geo: cylGeo(0.022, 0.05, 0.05, 6), color: 0xf2e6c8, pos: [x + dx, y, 0.94], rot: [0, 0, tilt] };
  };
  const cord = { seg: 3, wind: [0.2, 0] } as const;
  // The gold ring rests on its socket: its centre line comes down to 4.74 - 0.21 = 4.53, and the
  // socket's top is at 4.46 + 0.07 = 4.53.
  return [
    kit.band([x, 3.58, z], 0.15, { t: 0.04 }),
    kit.band([x, 3.68, z], 0.14),
    kit.band([x, 2.32, z], 0.18),
    kit.band([x, 2.42, z], 0.175),
    kit.band([x, 1.5, z], 0.19),
    {
      geo: torusArcGeo(0.21, 0.05, TAU, 12),
      color: GOLD,
      pos: [x, 4.74, z],
      glow: 0.15,
      paint: shadePainter(0.12, 7, 8),
    },
    { geo: cylGeo(0.07, 0.11, 0.14, 6), color: GOLD, pos: [x, 4.46, z] },
    drop([x, 4.7, z], 0.1),
    cylSpan([-1.26, 3.8, z], [-1.26, 3.38, z], 0.012, BAND, cord),
    kit.stone([-1.26, 3.3, z], [0.09, 0.11, 0.09], { c: 3, moss: 0 }),
    cylSpan([-2.7, 3.8, z], [-2.7, 3.3, z], 0.012, BAND, cord),
    drop([-2.7, 3.16, z], 0.075, { wind: 0.2, lite: true }),
    kit.mossMound([-1.88, 2.9, 0.96], 0.16, 0.5),
    kit.mossMound([-2.06, 1, 0.98], 0.15, 0.5),
    fungus(-0.15, 0.8, 1.3),
    fungus(0.16, 0.95, -1.3),
    fungus(-0.15, 3.1, 1.3),
    leaf([-1.86, 3.2, z], [-1.62, 3.34, 0.96], 0.11, 0x9ccc5a, [0, 1, 0.3]),
  ];
}

/**
 * The drops circle the middle axis at a mean height of 2.7, the height of their bone, so the pose
 * can spin and scale the ring without shifting it. Every third drop, starting with the first, is
 * DEEP.
 */
const upperRing = (): PartList =>
  radial(9, (sin, cos, k) =>
    drop([2.3 * sin, 2.7 + 0.3 * Math.sin(2.1 * k), 2.3 * cos], 0.1 + 0.02 * (k % 3), { color: k % 3 ? WATER : DEEP }),
  );

/**
 * Centred on its own bone at 1.3 in the same way. The starting angle of 0.4 keeps its drops from
 * lining up with the first one above.
 */
const lowerRing = (): PartList =>
  radial(
    7,
    (sin, cos, k) => {
      const look = { color: k % 2 ? WATER : FOAM, lite: true };
      return drop([1.95 * sin, 1.3 + 0.22 * Math.sin(1.7 * k), 1.95 * cos], 0.065 + 0.015 * (k % 2), look);
    },
    0.4,
  );

/** Rises a little, then drops ever wider; the last value is half its width. */
const FLOOD: readonly Ring[] = [
  [0, 0, 0, 0.3],
  [0, 0.32, 0.55, 0.55],
  [0, -0.5, 1.35, 0.85],
  [0, -2, 1.95, 1.12],
  [0, -3.62, 2.25, 1.3],
];

/**
 * Turns the path of the flood into rows of five points, placed from FLOOD_FROM. The width narrows
 * or widens the whole sheet, and the arch says how far its middle stands out in front of its
 * edges.
 */
function floodRows(width: number, arch: number): OwnPoint[][] {
  const [, top, front] = FLOOD_FROM;
  return pathSlice(FLOOD, 0, 4, 2).map(([, y, z, half]) =>
    [-1, -0.5, 0, 0.5, 1].map((r, k) => {
      // With an arch of 0.22 this gives 0 at the edges, 0.165 halfway in and 0.22 in the middle.
      const round = arch * (1 - r * r);
      // The points halfway in get another 0.05 forward, which puts light folds in the sheet.
      return [r * half * width, top + y + 0.6 * round, front + z + round + 0.05 * (k % 2)];
    }),
  );
}

/**
 * The foam sheet is 0.55 times as wide but arched more, so its middle stands 0.2 in front of the
 * water while its edges tuck in behind. The splash is part of the same bone, so it grows and
 * vanishes with the flood. Height 0 in these shapes is 4.2 below the bone, the length that the
 * pose code stretches to reach the ground.
 */
const flood = (kit: Springs): PartList => [
  {
    geo: rowSurface(floodRows(1, 0.22)),
    color: WATER,
    to: DARK_WATER,
    glow: 0.3,
    wind: [0.5, 0.1],
    paint: streakPainter(FOAM, { seed: 31, amount: 0.5 }),
  },
  { geo: rowSurface(floodRows(0.55, 0.42)), color: FOAM, to: DEEP, glow: 0.45, wind: [0.5, 0.1] },
  radial(9, (sin, cos, k) => {
    // The splash is an oval around z 2.8, close to where the path ends at 0.5 + 2.25 = 2.75. Its
    // cones lean outwards, from 1.3 at the bottom to 1.75 at the tip along x.
    const from: Point3 = [1.3 * sin, 0.3, 2.8 + 0.55 * cos];
    const to: Point3 = [1.75 * sin, 1 + 0.3 * (k % 2), 2.8 + 0.8 * cos];
    const at: Point3 = [(1.25 + 0.2 * (k % 2)) * sin, 0.38 + 0.08 * (k % 3), 2.8 + (0.5 + 0.15 * (k % 2)) * cos];
    return [kit.bead(at, 0.22 + 0.05 * (k % 3), 0.4), coneSpan(from, to, 0.13, FOAM, { to: WATER, seg: 4, glow: 0.8 })];
  }),
];

export function motherBody(): PartList {
  const kit = springs();
  // The names here must be those in the bones list of mother.ts. The hips appear twice, since
  // their stones and charms are built apart but move together, and kok carries no shapes of its
  // own.
  return [
    mirrored((s) => leg(kit, s)),
    boneGroup('kalca', hips(kit)),
    boneGroup('onluk', apron(kit)),
    boneGroup('kalca', hipCharms(kit)),
    boneGroup('govde', torso(kit)),
    boneGroup('kafa', head(kit)),
    boneGroup('sac', hair(kit)),
    boneGroup('pelerin', cape(kit)),
    boneGroup('kolSol', leftArm(kit)),
    boneGroup('onKolSol', waveArm(kit)),
    boneGroup('kolSag', rightArm(kit)),
    boneGroup('onKolSag', staffHand(kit)),
    boneGroup('asa', [staffWood(kit), staffCharms(kit)]),
    boneGroup('halka', upperRing()),
    boneGroup('halka2', lowerRing()),
    boneGroup('sel', flood(kit)),
  ];
}
