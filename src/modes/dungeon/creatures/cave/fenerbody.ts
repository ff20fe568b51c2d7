/*
 * Builds a creature's geometry as nested lists of coloured parts, each group tagged with the name
 * of the bone it follows. Parts are laid out in one shared space in the rest pose, and the joints
 * of legs, stalk and tail are exported so that the skeleton uses the same numbers. One entry
 * function creates a skin painter source and passes it through the builders; each request advances
 * its seed, so reordering parts also changes their spots.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { boxGeo, cylGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { eulerPart, orientedLeaf, surfaceFrame, surfaceStrip } from '../kit';
import { type Side, sideName } from '../motion';
import { ringPart } from '../summit/kit';
import { rowSurface } from '../tubes';
import { cutBall, DOWN, type FacingPaint, facingPainter, orb } from './kit';

/** The lanternmaw's body: a wide mouth, gills, a stalk with its lure, and what fishermen left in its back. */

export const SKIN = 0x2f7f8e;
const PALE = 0xbfeadc;
const SPOT = 0x1b4a66;
const RIM = 0x57b0a8;
const LIGHT_ORGAN = 0x7dffe6;
const EYE = 0xffe88a;
const MOUTH = 0x8c2c58;
const TOOTH = 0xfff6e2;
const THROAT_LIGHT = 0xff8ad0;
const GILL = 0xc84a7c;
const FILAMENT = 0xff96bc;
export const LURE = 0xffe27a;
const LURE_PETAL = 0xffa24e;
const FIN = 0x58c8c0;
const SHAFT = 0xb08252;
const SHAFT_BASE = 0x6e4a2c;
const SOCKET = 0x8a94a0;
const ROPE = 0xdcc08a;

export const BODY: Point3 = [0, 0.52, -0.15];
const BODY_RADII: Point3 = [0.6, 0.35, 0.72];
const HEAD: Point3 = [0, 0.56, 0.68];
const HEAD_RADII: Point3 = [0.66, 0.28, 0.56];
const JAW: Point3 = [0, 0.42, 0.68];
const JAW_RADII: Point3 = [0.62, 0.2, 0.52];

/** From the top of the head to the tip that the lure hangs from. */
export const STALK = [
  [0, 0.84, 0.58],
  [0, 1.14, 0.54],
  [0, 1.4, 0.68],
  [0, 1.53, 0.96],
  [0, 1.5, 1.28],
] as const satisfies readonly Point3[];
/**
 * Hangs 0.3 below the tip of the stalk and 0.06 ahead of it.
 */
const LURE_AT: Point3 = [0, 1.2, 1.34];

export type LegKind = 'on' | 'arka';

/**
 * Given for side 1; the other side is mirrored in x. The last number scales how far the foot and
 * its toes reach forward.
 */
const LEGS: Readonly<Record<LegKind, readonly [hip: Point3, knee: Point3, foot: Point3, toes: number]>> = {
  on: [[0.48, 0.46, 0.12], [0.86, 0.52, 0.2], [0.98, 0.08, 0.3], 1],
  arka: [[0.44, 0.44, -0.56], [0.82, 0.5, -0.66], [0.94, 0.08, -0.56], 0.6],
};

/**
 * Both the skeleton and the leg geometry take their joints from here, which keeps each bone's
 * pivot inside the ball drawn at that joint.
 */
export function legJoints(s: 1 | -1, kind: LegKind): readonly [hip: Point3, knee: Point3, foot: Point3] {
  const [hip, knee, foot] = LEGS[kind];
  const onSide = ([x, y, z]: Point3): Point3 => [x * s, y, z];
  return [onSide(hip), onSide(knee), onSide(foot)];
}

/**
 * Each row is x, y, z and radius. Four rows bound three segments, and the first three rows are
 * also the joints of the tail bones.
 */
export const TAIL = [
  [0, 0.48, -0.74, 0.25],
  [0, 0.4, -1.12, 0.18],
  [0, 0.32, -1.48, 0.12],
  [0, 0.27, -1.8, 0.06],
] as const;

type Skin = (options?: FacingPaint) => VertexPainter;

/**
 * The seed lives in the closure: the first painter gets 2.3, the second 4.6 and so on, which keeps
 * neighbouring parts from showing the same pattern. A new maker starts again at 0, so each build
 * repeats the same sequence.
 */
function skinMaker(): Skin {
  let seed = 0;
  const look: FacingPaint = { dark: SPOT, spotAt: 0.6, darkAmount: 0.55, lo: 0.15, hi: 0.6, freq: 3 };
  return (options) => {
    seed += 2.3;
    // The options are spread last, so a caller can override the common look and even the seed.
    return facingPainter(PALE, DOWN, { ...look, seed, ...options });
  };
}

/**
 * Sits on the ellipsoid given by centre and radii, so pass the same pair as the ball it belongs
 * to, or it will float or sink.
 */
function organ(centre: Point3, radii: Point3, azimuth: number, elevation: number, radius = 0.032): ShapePart {
  return orb(LIGHT_ORGAN, surfaceFrame(centre, radii, azimuth, elevation, 0.005).pos, radius, 0, { glow: 1 });
}

/**
 * The rings' axis [0.4, 0.72, -0.47] is the difference between the two ends of the shaft, so
 * moving an end means changing the axis as well. All of it belongs to the body group, so the rope
 * keeps its shape and moves rigidly with the body.
 */
const harpoon = (): PartList => [
  cylSpan([0.18, 0.78, -0.25], [0.58, 1.5, -0.72], 0.03, SHAFT, { to: SHAFT_BASE, seg: 5 }),
  ringPart([0.5, 1.36, -0.63], [0.4, 0.72, -0.47], 0.04, 0.012, SOCKET, { seg: 6 }),
  ringPart([0.53, 1.41, -0.66], [0.4, 0.72, -0.47], 0.04, 0.012, ROPE, { seg: 6 }),
  eulerPart(cylGeo(0.045, 0.06, 0.1, 5), SOCKET, [0.24, 0.86, -0.3], 0.5, 0, -0.5),
  coneSpan([0.26, 0.86, -0.31], [0.36, 0.84, -0.24], 0.02, SOCKET, { seg: 3 }),
  coneSpan([0.24, 0.87, -0.33], [0.18, 0.93, -0.4], 0.02, SOCKET, { seg: 3 }),
  orb(GILL, [0.2, 0.83, -0.27], [0.084, 0.028, 0.084], 0),
  limbChain(
    [
      [0.58, 1.46, -0.72],
      [0.78, 1.15, -0.9],
      [0.9, 0.62, -1.05],
      [1.02, 0.12, -1.22],
      [1.28, 0.05, -1.5],
    ],
    0.018,
    0.016,
    ROPE,
    { seg: 4 },
  ),
  mirrored((s) => coneSpan([1.28, 0.05, -1.5], [1.38 + 0.03 * s, 0.03, -1.6 + 0.05 * s], 0.012, ROPE, { seg: 3 })),
];

const body = (skin: Skin): PartList => [
  orb(SKIN, BODY, BODY_RADII, 2, { paint: skin() }),
  orb(SKIN, [0, 0.55, 0.38], [0.62, 0.3, 0.38], 1, { paint: skin() }),
  // Seen behind the teeth when it gapes.
  orb(THROAT_LIGHT, [0, 0.43, 0.72], 0.09, 1, { glow: 0.8 }),
  [0.25, -0.05, -0.35, -0.62].map((z, i) => {
    // The bumps shrink from 0.06 to 0.036 and stand by turns left and right of the middle line.
    const r = 0.06 - 0.008 * i;
    // Sinks with the distance from the body's centre at z -0.15, to follow the curve of the back:
    // the last bump, at z -0.62, sits at about 0.787.
    const y = 0.86 - 0.015 * i - 0.06 * Math.abs(z + 0.15);
    return orb(RIM, [i % 2 ? 0.08 : -0.08, y, z], [r, 0.6 * r, 1.4 * r], 0);
  }),
  mirrored((s) => [0.7, 1, 1.3, 1.6, 1.9, 2.2].map((a, i) => organ(BODY, BODY_RADII, s * a, i % 2 ? 0.17 : 0.05))),
  harpoon(),
  times(3, (k) => {
    const { pos, n } = surfaceFrame(BODY, BODY_RADII, -1.2 - 0.12 * k, 0.4);
    return surfaceStrip(pos, n, [0, -0.6, 1], 0.3, 0.025, RIM);
  }),
];

/** On the lip of a jaw; 0 is the front. */
const rimPoint = (centre: Point3, radii: Point3, angle: number, k: number, y: number): Point3 => [
  centre[0] + k * radii[0] * Math.sin(angle),
  y,
  centre[2] + k * radii[2] * Math.cos(angle),
];

/** The tenth one is broken. */
function upperTooth(i: number): ShapePart {
  // Thirteen teeth from -1.32 to 1.32 in steps of 0.22, so number 6 stands exactly at the front.
  const angle = -1.32 + (2.64 * i) / 12;
  // A stump only 0.04 long, set a little higher in the gum than its neighbours reach down from.
  if (i === 9) {
    const root = rimPoint(HEAD, HEAD_RADII, angle, 0.98, 0.5);
    return coneSpan(root, [root[0], 0.46, root[2]], 0.022, TOOTH, { seg: 3 });
  }
  // Longest at the front, 0.21 for number 6, and shorter toward the corners, about 0.135 for the
  // first; the odd ones get 0.03 more.
  const length = 0.13 + 0.08 * (1 - Math.abs(angle) / 1.4) + (i % 2 ? 0.03 : 0);
  // The root is just inside the edge of the head, and the tip is drawn in a little further, so the
  // tooth leans into the mouth.
  const root = rimPoint(HEAD, HEAD_RADII, angle, 0.98, 0.52);
  return coneSpan(root, [0.97 * root[0], 0.52 - length, root[2] - 0.02], i % 2 ? 0.03 : 0.024, TOOTH, { seg: 4 });
}

function lowerTooth(i: number): ShapePart {
  // Twelve teeth about 0.227 apart leave the exact front free: numbers 5 and 6 stand at -0.114 and
  // 0.114, on either side of the middle upper tooth.
  const angle = -1.25 + (2.5 * i) / 11;
  const length = 0.1 + 0.07 * (1 - Math.abs(angle) / 1.4) + (i % 2 ? 0 : 0.03);
  // Set at 0.92 of a narrower jaw, about 0.57 out at most against 0.647 for the upper row, so the
  // lower teeth close inside the upper ones.
  const root = rimPoint(JAW, JAW_RADII, angle, 0.92, 0.42);
  return coneSpan(root, [0.96 * root[0], 0.42 + length, root[2] - 0.03], 0.022, TOOTH, { seg: 4 });
}

/**
 * Run once for each side; s flips the x places, the turns and the azimuths.
 */
const face = (s: 1 | -1): PartList => [
  orb(EYE, [0.4 * s, 0.76, 0.86], [0.085, 0.045, 0.07], 1, { rot: [0, 0.4 * s, 0] }),
  orb(RIM, [0.4 * s, 0.79, 0.8], [0.12, 0.03, 0.04], 0, { rot: [0, 0.4 * s, 0] }),
  orb(MOUTH, [0.12 * s, 0.74, 1.12], 0.022, 0),
  organ(HEAD, HEAD_RADII, 1.15 * s, 0.25, 0.026),
  organ(HEAD, HEAD_RADII, 1.3 * s, 0.45, 0.026),
  organ(HEAD, HEAD_RADII, s, 0.55, 0.026),
];

/**
 * The cut at -0.1 of a ball 0.28 high lies at 0.56 - 0.028 = 0.532, and the ring at 0.53 covers
 * that edge.
 */
const head = (skin: Skin): PartList => [
  { geo: cutBall(-0.1, 1), color: SKIN, pos: HEAD, scale: HEAD_RADII, paint: skin({ lo: 0, hi: 0.4 }) },
  {
    geo: cylGeo(1, 1, 0.07, 14),
    color: RIM,
    pos: [HEAD[0], 0.53, HEAD[2]],
    scale: [0.98 * HEAD_RADII[0], 1, 0.98 * HEAD_RADII[2]],
  },
  orb(MOUTH, [0, 0.5, 0.72], [0.6, 0.04, 0.42], 1, { glow: 0.15 }),
  times(13, upperTooth),
  mirrored(face),
  orb(SKIN, [0, 0.8, 0.6], [0.13, 0.1, 0.15], 1, { paint: skin() }),
  surfaceStrip([-0.22, 0.83, 0.74], [0, 1, 0.3], [1, 0, -0.4], 0.32, 0.03, RIM),
  surfaceStrip([-0.3, 0.82, 0.66], [0, 1, 0.3], [1, 0, -0.3], 0.2, 0.025, RIM),
];

/**
 * The cut at 0.05 of a ball 0.2 high lies at 0.42 + 0.01 = 0.43, exactly the height of its ring.
 * Moving or resizing the jaw means moving the ring too.
 */
const jaw = (skin: Skin): PartList => [
  { geo: cutBall(-1, 0.05), color: PALE, pos: JAW, scale: JAW_RADII, paint: skin({ lo: -0.4, hi: 0.2 }) },
  {
    geo: cylGeo(1, 1, 0.06, 14),
    color: RIM,
    pos: [0, 0.43, JAW[2]],
    scale: [0.95 * JAW_RADII[0], 1, 0.95 * JAW_RADII[2]],
  },
  orb(MOUTH, [0, 0.45, 0.72], [0.56, 0.035, 0.42]),
  orb(0xd85a78, [0, 0.47, 0.62], [0.22, 0.05, 0.3]),
  times(12, lowerTooth),
  orb(PALE, [0, 0.27, 0.52], [0.4, 0.08, 0.3]),
];

function gill(s: 1 | -1, n: number): PartList {
  // Highest for the first gill and below zero for the last.
  const h = [0.55, 0.15, -0.3][n] as number;
  const root: Point3 = [0.56 * s, 0.66 + 0.12 * h, 0.44 - 0.05 * n];
  // The tips spread far more than the roots: from the first to the last gill the roots drop by
  // about 0.1, the tips by about 0.47.
  const tip: Point3 = [s * (0.98 - 0.04 * n), 0.76 + 0.55 * h, 0.12 - 0.12 * n];
  // The midpoint is pushed outward and up, so the gill arches and is not a straight rod.
  const bend = addScaled(lerpPoint(root, tip, 0.5), [0.04 * s, 0.06, 0]);
  return [
    limbChain([root, bend, tip], 0.035, 0.015, GILL, { seg: 4 }),
    [0.3, 0.55, 0.8].map((f) => {
      const from = lerpPoint(root, tip, f);
      const look = { to: GILL, d: 0.012, glow: 0.55 };
      return [1, -1].map((u) =>
        orientedLeaf(from, addScaled(from, [0.04 * s, 0.07 * u + 0.03, -0.1]), 0.055, FILAMENT, [0, u, 0.3], look),
      );
    }),
    orb(FILAMENT, tip, 0.03, 0, { glow: 0.8 }),
  ];
}

/**
 * Each group ends in a ball at its far joint, which fills the gap when the next bone bends. Four
 * spans share three bones: the last two both follow the third, so there is no bend between them.
 */
function stalk(): PartList {
  const [q0, q1, q2, q3, q4] = STALK;
  return [
    boneGroup('sap1', [cylSpan(q0, q1, 0.06, SKIN, { r1: 0.05 }), orb(SKIN, q1, 0.05, 0)]),
    boneGroup('sap2', [
      cylSpan(q1, q2, 0.05, SKIN, { r1: 0.04 }),
      orb(SKIN, q2, 0.04, 0),
      orb(LIGHT_ORGAN, lerpPoint(q1, q2, 0.5), 0.022, 0, { glow: 1 }),
    ]),
    boneGroup('sap3', [
      cylSpan(q2, q3, 0.04, SKIN, { r1: 0.032, seg: 5 }),
      orb(SKIN, q3, 0.032, 0),
      cylSpan(q3, q4, 0.032, RIM, { r1: 0.024, seg: 5 }),
      orb(LIGHT_ORGAN, lerpPoint(q2, q3, 0.5), 0.022, 0, { glow: 1 }),
      ringPart(lerpPoint(q2, q3, 0.75), [0, 0.4, 1], 0.05, 0.01, 0xc89a48, { seg: 6 }),
    ]),
  ];
}

function lure(): PartList {
  // Offsets from the centre of the lure, so the whole lure moves with LURE_AT; only the top of its
  // cord stays at the stalk's tip, where its bone turns.
  const at = (x: number, y: number, z: number): Point3 => addScaled(LURE_AT, [x, y, z]);
  return [
    cylSpan(STALK[4], at(0, 0.1, 0), 0.015, RIM, { seg: 4 }),
    orb(LURE, LURE_AT, 0.12, 1, { glow: 1 }),
    times(5, (k) => {
      // Direction of petal k out of five around the upright axis, used for its root, its tip and
      // its facing.
      const [sin, cos] = [Math.sin((Math.PI * 2 * k) / 5), Math.cos((Math.PI * 2 * k) / 5)];
      const look = { to: LURE, d: 0.012, glow: 0.5 };
      const tip = at(0.2 * sin, -0.04, 0.2 * cos);
      return orientedLeaf(at(0.05 * sin, 0.06, 0.05 * cos), tip, 0.1, LURE_PETAL, [sin, 0.6, cos], look);
    }),
    [-1, 0, 1].map((j) => [
      cylSpan(at(0.04 * j, -0.1, 0), at(0.09 * j, -0.28, 0.03), 0.008, LURE, { seg: 3, glow: 0.8 }),
      orb(LURE, at(0.09 * j, -0.29, 0.03), 0.02, 0, { glow: 1 }),
    ]),
  ];
}

/**
 * The foot's own height is ignored, since toes lie on the ground. Angle 0 points forward: with a
 * reach of 1 the toe ends 0.08 outward and 0.24 ahead, with 0.6 only 0.16 ahead.
 */
function toe([x, , z]: Point3, s: 1 | -1, reach: number, angle: number): PartList {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const end: Point3 = [x + s * (0.08 + 0.14 * sin), 0.03, z + 0.2 * reach * cos + 0.04];
  return [
    cylSpan([x, 0.06, z], end, 0.03, SKIN, { r1: 0.022, seg: 4 }),
    coneSpan(end, [end[0] + 0.05 * s * sin, 0.015, end[2] + 0.06 * cos], 0.02, TOOTH, { seg: 3 }),
  ];
}

function leg(skin: Skin, s: 1 | -1, kind: LegKind): PartList {
  const [hip, knee, foot] = legJoints(s, kind);
  const reach = LEGS[kind][3];
  // Must give the same names as the leg rows of the skeleton, with Alt for the part below the
  // knee. The knee ball goes with the upper group and covers the joint as it bends.
  const name = `${kind}${sideName(s)}`;
  return [
    boneGroup(name, [
      orb(SKIN, hip, 0.14, 1, { paint: skin() }),
      cylSpan(hip, knee, 0.13, SKIN, { r1: 0.1, paint: skin() }),
      orb(SKIN, knee, 0.1, 1, { paint: skin() }),
    ]),
    boneGroup(`${name}Alt`, [
      cylSpan(knee, foot, 0.095, SKIN, { r1: 0.075, paint: skin() }),
      orb(PALE, [foot[0] + 0.03 * s, 0.05, foot[2] + 0.04 * reach], [0.16, 0.05, 0.15]),
      [-0.7, -0.2, 0.3, 0.8].map((angle) => toe(foot, s, reach, angle)),
      { geo: boxGeo(0.22, 0.012, 0.16), color: RIM, pos: [foot[0] + 0.08 * s, 0.04, foot[2] + 0.1 * reach] },
    ]),
  ];
}

/**
 * k runs from 0 to 2, because row k + 1 closes the segment.
 */
function tailSegment(skin: Skin, k: number): PartList {
  const [x0, y0, z0, r0] = TAIL[k] as (typeof TAIL)[number];
  const [x1, y1, z1, r1] = TAIL[k + 1] as (typeof TAIL)[number];
  const from: Point3 = [x0, y0, z0];
  const to: Point3 = [x1, y1, z1];
  const fin = [0.06, 0.16, 0.2][k] as number;
  const top = addScaled(from, [0, 0.9 * r0, 0]);
  const nextTop = addScaled(to, [0, 0.9 * r1, 0]);
  const middle = lerpPoint(top, nextTop, 0.5);
  // Two rows of points for the fin: the lower follows the top of the tail, the upper rises by 0.6,
  // 1 and 0.9 of the fin's height.
  const back = [
    [top, middle, nextTop],
    [addScaled(top, [0, 0.6 * fin, 0]), addScaled(middle, [0, fin, 0]), addScaled(nextTop, [0, 0.9 * fin, 0])],
  ];
  const low = y0 - 0.8 * r0;
  const nextLow = y1 - 0.8 * r1;
  // The lower edge is held at 0.02 or more, above the ground in the rest pose. With the present
  // numbers the limit is not reached: the lowest point is 0.122, at the end of the tail.
  const belly: Point3[][] = [
    [
      [x0, low, z0],
      [x1, nextLow, z1],
    ],
    [
      [x0, Math.max(0.02, low - 0.4 * fin), z0 - 0.1],
      [x1, Math.max(0.02, nextLow - 0.5 * fin), z1],
    ],
  ];
  // An entry that comes out false stands for no part: the first segment has no belly fin, and only
  // the last one carries a light at its end.
  return [
    orb(SKIN, from, [r0, 0.85 * r0, r0], 1, { paint: skin() }),
    cylSpan(from, to, r0, SKIN, { r1, seg: 7, paint: skin() }),
    { geo: rowSurface(back), color: FIN, glow: 0.2 },
    k > 0 && { geo: rowSurface(belly), color: FIN, glow: 0.2 },
    mirrored((s) => orb(LIGHT_ORGAN, [0.85 * s * r0, y0 + 0.02, z0 - 0.12], 0.026, 0, { glow: 1 })),
    k === 2 && orb(LIGHT_ORGAN, to, 0.05, 0, { glow: 1 }),
  ];
}

export function lanternmawParts(): PartList {
  // Made afresh for each build, so the skin comes out the same each time.
  const skin = skinMaker();
  return [
    boneGroup('govde', body(skin)),
    boneGroup('kafa', head(skin)),
    boneGroup('cene', jaw(skin)),
    mirrored((s) =>
      boneGroup(
        `solungac${sideName(s)}`,
        times(3, (n) => gill(s, n)),
      ),
    ),
    stalk(),
    boneGroup('yem', lure()),
    mirrored((s) => [leg(skin, s, 'on'), leg(skin, s, 'arka')]),
    times(3, (k) => boneGroup(`kuyruk${k + 1}`, tailSegment(skin, k))),
  ];
}

export type LegBone = `${LegKind}${Side}`;
