/*
 * Shapes the head and hands it to stagParts as bone groups. Skull, antlers and the vine between
 * them share one bone, so the vine never has to stretch, while the jaw and the ears get their own
 * and can move in the pose. Positions are written in model space and repeat the joints of the
 * skeleton. Moss and blossoms draw from the Meadow that the trunk has already used, so their look
 * depends on what was grown before.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, facetGeo, noisyRock, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { gradientPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { orientedLeaf, shadePainter } from '../kit';
import { sideName } from '../motion';
import { DARK, HIDE, hidePaint, type Meadow, MOSS_1, MOSS_2, MOSS_3, mossLeaf, RUNE } from './staghide';

/** The elder stag's head, and its antlers in blossom with lanterns on them. */

const SOCKET = 0x3a281e;
const ANTLER = 0x8c6c4c;
const ANTLER_TIP = 0xf2dfb4;
const LANTERN = 0xffcf6a;

/**
 * To mirror a part, s goes into x and into the turns about y and z, but not into the turn about x,
 * which a mirror from left to right leaves as it is.
 */
const face = (s: 1 | -1): PartList => [
  { geo: boxGeo(0.03, 0.13, 0.03), color: RUNE, pos: [0.1 * s, 3.24, 1.8], rot: [0.3, 0, -0.9 * s], glow: 1 },
  { geo: ballGeo(0.09, 0), color: SOCKET, pos: [0.205 * s, 3.07, 1.77] },
  {
    geo: ballGeo(0.062, 1),
    color: RUNE,
    pos: [0.225 * s, 3.075, 1.8],
    rot: [0, 0.6 * s, 0],
    scale: [0.6, 0.8, 1.25],
    glow: 1,
  },
  { geo: boxGeo(0.17, 0.05, 0.2), color: DARK, pos: [0.215 * s, 3.155, 1.79], rot: [0.25, 0.45 * s, 0.3 * s] },
  mossLeaf([0.22 * s, 2.96, 1.62], [0.46 * s, 2.72, 1.5], 0.18, MOSS_2, [s, 0.3, 0.5], 0.4, { to: MOSS_3 }),
  mossLeaf([0.22 * s, 3.02, 1.56], [0.5 * s, 2.9, 1.36], 0.16, MOSS_1, [s, 0.4, 0.4], 0.4),
];

/**
 * The tuft on the skull is the fourth clump of the meadow, after three on the back, and it is
 * drawn before the blossoms of the antlers.
 */
const skull = ({ clump }: Meadow): PartList => [
  { geo: ballGeo(0.275, 1), color: HIDE, pos: [0, 3.02, 1.62], scale: [0.95, 0.92, 1.15], paint: hidePaint(6, 0.4) },
  cylSpan([0, 3, 1.74], [0, 2.82, 2.2], 0.19, HIDE, { r1: 0.115, seg: 7, paint: hidePaint(7, 0) }),
  { geo: ballGeo(0.078, 0), color: 0x2a2420, pos: [0, 2.815, 2.235] },
  { geo: boxGeo(0.1, 0.04, 0.36), color: 0xfaf6ea, pos: [0, 3.07, 1.98], rot: [0.38, 0, 0] },
  { geo: facetGeo(0.075), color: RUNE, pos: [0, 3.2, 1.83], rot: [0.3, 0, 0], scale: [0.8, 1.35, 0.35], glow: 1 },
  mirrored(face),
  clump([0, 3.24, 1.56], 0.2, 0.4),
];

function tine(from: Point3, to: Point3, r: number): PartList {
  // The point just past halfway is raised by 0.09, which gives the tine its upward curve.
  const bend = addScaled(lerpPoint(from, to, 0.55), [0, 0.09, 0]);
  return [
    cylSpan(from, bend, r, ANTLER, { r1: 0.72 * r, seg: 5 }),
    { geo: ballGeo(0.74 * r, 0), color: ANTLER, pos: bend },
    coneSpan(bend, to, 0.72 * r, ANTLER_TIP, { to: ANTLER }),
  ];
}

/**
 * Hangs straight down from the given point: with y 4.04, drop 0.34 and size 0.075 the thread ends
 * at 3.70 and the centre of the light is at about 3.63. Light and cap have the same wind, so they
 * swing as one piece.
 */
function lantern(from: Point3, drop: number, size: number): PartList {
  const [x, y, z] = from;
  const end = y - drop;
  return [
    // The thread holds still at the antler and swings with the lantern.
    cylSpan(from, [x, end, z], 0.008, 0x8a7a52, { seg: 3, wind: [0.35, 0] }),
    {
      geo: facetGeo(size),
      color: LANTERN,
      pos: [x, end - size, z],
      rot: [0, 0.6, 0],
      scale: [1, 1.35, 1],
      glow: 1,
      wind: 0.35,
    },
    {
      geo: cylGeo(0.4 * size, 0.6 * size, 0.35 * size, 5),
      color: ANTLER,
      pos: [x, end + 0.25 * size, z],
      wind: 0.35,
    },
  ];
}

/** The left antler blooms in spring, the right one in autumn. */
const BLOOM = {
  Sol: { color: 0xee7fa6, light: 0xffdbe8, foot: 0xd86a94, seed: 0 },
  Sag: { color: 0xc2491c, light: 0xffc548, foot: 0x8a3a1c, seed: 20 },
} as const;

function antler({ rng }: Meadow, s: 1 | -1): PartList {
  // The first six points are the beam from root to tip, the next five the ends of the tines. Low,
  // middle and high are also where tines branch off, so moving one of them takes its tines and
  // leaves along.
  const burr: Point3 = [0.14 * s, 3.2, 1.5];
  const low: Point3 = [0.36 * s, 3.58, 1.3];
  const middle: Point3 = [0.72 * s, 3.96, 1.18];
  const high: Point3 = [1.02 * s, 4.34, 1.3];
  const top: Point3 = [1.14 * s, 4.7, 1.56];
  const tip: Point3 = [1.1 * s, 4.96, 1.8];
  const front: Point3 = [0.44 * s, 4.02, 1.72];
  const back: Point3 = [1.34 * s, 4.1, 0.88];
  const inner: Point3 = [0.6 * s, 4.46, 1.5];
  const outer: Point3 = [1.56 * s, 4.58, 1.2];
  const rear: Point3 = [0.9 * s, 4.78, 0.96];
  const { color, light, foot, seed } = BLOOM[sideName(s)];
  // Each call uses up random numbers, so the order of the blossoms matters. The colour seeds are 1
  // to 4 on one antler and 21 to 24 on the other, so no two are painted alike. Raising it by 0.35
  // of its radius lets the tine end in its lower half.
  const blossom = (at: Point3, r: number, k: number): ShapePart => ({
    geo: noisyRock(r, rng, { jitter: 0.26 }),
    color: light,
    pos: [at[0], at[1] + 0.35 * r, at[2]],
    paint: gradientPainter(color, light, k + seed),
    wind: 0.5,
  });
  // The beam thins to 0.045 at the top, the same radius the tip's cone starts with, so there is no
  // step between them.
  return [
    limbChain([burr, low, middle, high, top], 0.088, 0.045, ANTLER, { paint: shadePainter(0.16, 3) }),
    coneSpan(top, tip, 0.045, ANTLER_TIP, { to: ANTLER }),
    {
      geo: torusArcGeo(0.1, 0.035, Math.PI * 2, 8),
      color: 0x3e2c20,
      pos: burr,
      rot: [RIGHT_ANGLE + 0.5, 0, 0.4 * s],
    },
    tine([0.2 * s, 3.3, 1.46], [0.3 * s, 3.58, 2.02], 0.05),
    tine(low, front, 0.052),
    tine(middle, back, 0.052),
    tine(middle, inner, 0.046),
    tine(high, outer, 0.046),
    tine(high, rear, 0.042),
    blossom(back, 0.26, 1),
    blossom(outer, 0.29, 2),
    blossom(rear, 0.23, 3),
    blossom(tip, 0.25, 4),
    [low, middle, high, front, inner].map((at, k) =>
      times(3, (m) => {
        // The three leaves of a bunch stand 2.2 apart, a little over a third of a turn, and 2.1 *
        // k turns each bunch so that they do not all look the same.
        const angle = 2.1 * k + 2.2 * m;
        const to = addScaled(at, [0.26 * Math.cos(angle), 0.16 + 0.1 * (m % 2), 0.26 * Math.sin(angle)]);
        return mossLeaf(at, to, 0.13, m % 2 ? light : color, [0, 1, 0.3], 0.6, { to: foot });
      }),
    ),
    lantern(lerpPoint(middle, back, 0.6), 0.34, 0.075),
    lantern(lerpPoint(high, outer, 0.55), 0.46, 0.065),
    lantern(front, 0.3, 0.06),
  ];
}

/**
 * The first and last points are the middle points of the two antlers, written out again. If the
 * antler changes there, these have to change with it, or the vine would hang loose.
 */
const CROWN: readonly Point3[] = [
  [0.72, 3.96, 1.18],
  [0.44, 3.68, 1.26],
  [0.15, 3.56, 1.3],
  [-0.15, 3.56, 1.3],
  [-0.44, 3.68, 1.26],
  [-0.72, 3.96, 1.18],
];

const SPARKLES = [
  [0.34, 4.3, 1.4, 0.04],
  [-0.3, 4, 1.2, 0.035],
  [0.12, 4.46, 1.16, 0.03],
  [-0.2, 4.4, 1.46, 0.028],
] as const;

/** A vine from antler to antler, and the light that floats above it. */
function crown(): PartList {
  // Floats 0.58 above the lowest stretch of the vine, midway between the antlers; the core and the
  // ring below share this centre.
  const orb: Point3 = [0, 4.14, 1.3];
  return [
    limbChain(CROWN, 0.02, 0.02, 0x4a7f34, { seg: 4 }),
    CROWN.slice(1, -1).map((at, j) => {
      // Leaves hang only from the inner points of the vine, since the ends already sit among the
      // leaves of the antlers.
      const to: Point3 = [1.05 * at[0], at[1] - 0.26 - 0.08 * (j % 2), at[2] + 0.05];
      return mossLeaf(at, to, 0.13, j % 2 ? MOSS_1 : MOSS_2, [0, 0.2, 1], 0.6);
    }),
    { geo: ballGeo(0.14, 1), color: RUNE, pos: orb, glow: 1, wind: 0.25 },
    { geo: ballGeo(0.075, 0), color: 0xeafff6, pos: orb, rot: [0.5, 0.4, 0], glow: 1, wind: 0.25 },
    {
      geo: torusArcGeo(0.24, 0.014, Math.PI * 2, 14),
      color: RUNE,
      pos: orb,
      rot: [RIGHT_ANGLE + 0.35, 0, 0.3],
      glow: 0.9,
      wind: 0.25,
    },
    SPARKLES.map(([x, y, z, r]) => ({
      geo: ballGeo(r, 0),
      color: RUNE,
      pos: [x, y, z] as const,
      glow: 1,
      wind: 1.5,
    })),
  ];
}

/**
 * Starts exactly at the joint of the jaw, so it opens like a hinge. The beard is rooted on it and
 * goes along.
 */
const jaw = (): PartList => [
  cylSpan([0, 2.88, 1.74], [0, 2.73, 2.14], 0.125, 0xd9d2c0, { r1: 0.08 }),
  [-0.07, 0, 0.07].map((x, j) => {
    const odd = j % 2;
    const to: Point3 = [2 * x, 2.36 - 0.12 * odd, 1.84];
    return mossLeaf([x, 2.78, 1.86 + 0.08 * odd], to, 0.15, odd ? MOSS_2 : MOSS_1, [0, 0.2, 1], 0.55);
  }),
];

/**
 * The smaller inner leaf lies 0.02 further forward at the root, so it shows in front of the outer
 * one.
 */
const ear = (s: 1 | -1): PartList => [
  orientedLeaf([0.22 * s, 3.12, 1.5], [0.72 * s, 3.24, 1.34], 0.26, HIDE, [0, 0.3, 1], { to: DARK, d: 0.045 }),
  orientedLeaf([0.26 * s, 3.13, 1.52], [0.64 * s, 3.22, 1.38], 0.14, 0xeab0a6, [0, 0.3, 1], { to: 0xb97a70 }),
];

/**
 * The skull is listed before the antlers, which keeps the order of the random draws.
 */
export const stagHead = (grown: Meadow): PartList => [
  boneGroup('kafa', [skull(grown), mirrored((s) => antler(grown, s)), crown()]),
  boneGroup('cene', jaw()),
  mirrored((s) => boneGroup(`kulak${sideName(s)}`, ear(s))),
];
