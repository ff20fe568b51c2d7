/*
 * Builds the parts of the head, jaw, ears and trunk. The head is three overlapping ellipsoids
 * under rows of fur, with face, tusks and crystals set on them. Both tusks and their metal rings
 * derive from one list of points, and the trunk is cut into a separate group per bone along
 * another list, which the skeleton uses too. Jaw, ears and trunk are built apart from the head so
 * that each can turn on its own.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { subVec } from '../../../../art/models/points';
import { ballGeo, boxGeo } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, orientedLeaf, shadePainter, surfaceFrame } from '../kit';
import { ICE_BRIGHT, ringPart, shardSpan } from '../summit/kit';
import { type FurRow, furRows, otherSide, type Pelt } from './fur';
import {
  BANNER,
  BANNER_BASE,
  crystal,
  FUR,
  FUR_DARK,
  FUR_LIGHT,
  FUR_MID,
  FUR_PALE,
  furBody,
  lock,
  METAL,
  ROPE,
  SKIN,
  SKIN_DARK,
  WRINKLE,
} from './mamutcoat';

/** The mammoth's head: a crown of crystals, one whole and one broken tusk, ears and trunk. */

const TUSK = 0xe4d2ae;
const TUSK_ICE = 0xa8e8ff;

const SKULL: Ellipsoid = { centre: [0, 3.25, 1.8], radii: [0.56, 0.74, 0.74] };
const CHEEKS: Ellipsoid = { centre: [0, 2.9, 1.85], radii: [0.54, 0.55, 0.6] };
const DOME: Ellipsoid = { centre: [0, 3.8, 1.8], radii: [0.55, 0.48, 0.5] };

/**
 * Pivot of the ear bone and also the root of the ear's outer leaf, so a flap turns about the place
 * where the ear is attached.
 */
export const ear = (s: 1 | -1): Point3 => [0.68 * s, 3.62, 1.7];

/** From the face down to the tip. */
export const TRUNK: readonly [Point3, Point3, Point3, Point3, Point3] = [
  [0, 3, 2.45],
  [0, 2.25, 2.85],
  [0, 1.5, 3],
  [0, 0.9, 2.94],
  [0, 0.5, 2.72],
];

/**
 * One radius for each point of TRUNK, so neighbouring segments share the same thickness where they
 * meet.
 */
const TRUNK_RADII = [0.38, 0.31, 0.25, 0.2, 0.15] as const;

/** Down, out and ahead, then up and in again. */
const LEFT_TUSK: readonly [Point3, Point3, Point3, Point3, Point3, Point3, Point3] = [
  [0.42, 2.8, 2.4],
  [0.75, 2.05, 2.8],
  [1.1, 1.4, 3.2],
  [1.3, 1.05, 3.65],
  [1.2, 1.1, 4.08],
  [0.9, 1.55, 4.3],
  [0.55, 2.15, 4.2],
];

/**
 * The first five points with x turned over, so this tusk stops at [-1.2, 1.1, 4.08], where the
 * other one begins to curve back in.
 */
const RIGHT_TUSK: readonly Point3[] = LEFT_TUSK.slice(0, 5).map(([x, y, z]) => [-x, y, z]);

const { PI } = Math;

const CHEEK_ROWS: readonly FurRow[] = [
  [0.35, 3, 0.95, 2.3, 0.7, 0.5, FUR_MID, FUR],
  [-0.15, 3, 0.9, 2.3, 0.85, 0.5, FUR_PALE, FUR_DARK],
  [-0.55, 3, 0.7, 2.2, 0.8, 0.46, FUR_MID, FUR_DARK],
];

/**
 * On the dome the hair falls outwards on every side: ahead at azimuth 0 it runs along [0, -1,
 * 0.5]. Skull and cheeks have one fixed direction instead.
 */
const coat = (pelt: Pelt): PartList => [
  furRows(pelt, DOME, (azimuth) => [0.5 * Math.sin(azimuth), -1, 0.5 * Math.cos(azimuth)], [
    [0.85, 6, -PI, PI, 0.55, 0.42, FUR_LIGHT, FUR_MID],
    [0.35, 10, -PI, PI, 0.7, 0.46, FUR_MID, FUR],
  ]),
  furRows(
    pelt,
    SKULL,
    [0, -1, -0.18],
    [
      [0.62, 8, 0.7, 2 * PI - 0.7, 0.8, 0.6, FUR_LIGHT, FUR],
      [0.2, 10, 0.5, 2 * PI - 0.5, 0.95, 0.62, FUR_MID, FUR_DARK],
      [-0.25, 10, 0.4, 2 * PI - 0.4, 1, 0.6, FUR_PALE, FUR_DARK],
    ],
  ),
  furRows(pelt, CHEEKS, [0, -1, -0.1], [...CHEEK_ROWS, ...otherSide(CHEEK_ROWS)]),
];

function face(s: 1 | -1): PartList {
  // The ring sits 42 percent along the first tusk segment. Its axis below is that segment's
  // direction written out, [0.75 - 0.42, 2.05 - 2.8, 2.8 - 2.4], so it must be changed together
  // with the tusk's first two points.
  const [x, y, z] = lerpPoint(LEFT_TUSK[0], LEFT_TUSK[1], 0.42);
  return [
    { geo: ballGeo(0.11, 1), color: WRINKLE, pos: [0.5 * s, 3.36, 2.34] },
    {
      geo: ballGeo(0.06, 1),
      color: ICE_BRIGHT,
      pos: [0.535 * s, 3.365, 2.4],
      rot: [0, 0.5 * s, 0],
      scale: [0.8, 0.8, 1],
      glow: 1,
    },
    lock([0.34 * s, 3.56, 2.42], [0.74 * s, 3.44, 2.3], 0.32, [0, 0.5, 1], FUR_MID, FUR),
    {
      geo: ballGeo(1, 1),
      color: SKIN,
      pos: [0.44 * s, 2.86, 2.34],
      scale: [0.33, 0.4, 0.36],
      paint: shadePainter(0.12, 6 + s),
    },
    ringPart([x * s, y, z], [0.33 * s, -0.75, 0.4], 0.27, 0.05, METAL),
  ];
}

const tuskIce = (points: readonly Point3[], s: 1 | -1): PartList =>
  points.slice(1, Math.min(5, points.length - 1)).map((point, k) => {
    const n = k + 1;
    const [x, y, z] = lerpPoint(point, points[n + 1] as Point3, 0.4);
    return crystal([x, y + 0.06, z], [x + 0.14 * s, y + 0.36 - 0.03 * n, z - 0.08], 0.05, 0.85, { seg: 4 });
  });

function tusks(): PartList {
  const look = { seg: 7, glow: 0.6 };
  const cap = { seg: 4, belt: 0.1, to: TUSK, glow: 0.8 };
  const [, , q2, q3, end] = RIGHT_TUSK as readonly [Point3, Point3, Point3, Point3, Point3];
  // The direction from q2 to q3 written out, so that the rope rings sit square on the tusk. It has
  // to follow those two points.
  const axis: Point3 = [-0.2, -0.35, 0.45];
  return [
    limbChain(LEFT_TUSK, 0.27, 0.08, TUSK, { ...look, point: true, paint: shadePainter(0.08, 2) }),
    limbChain(RIGHT_TUSK, 0.27, 0.15, TUSK, { ...look, paint: shadePainter(0.08, 3) }),
    shardSpan(end, [-1.02, 1.42, 4.34], 0.13, TUSK_ICE, cap),
    shardSpan([-1.24, 1.12, 4.06], [-1.3, 1.36, 4.26], 0.09, TUSK_ICE, cap),
    shardSpan([-1.14, 1.06, 4.06], [-1.08, 1.12, 4.3], 0.08, TUSK_ICE, cap),
    tuskIce(LEFT_TUSK, 1),
    tuskIce(RIGHT_TUSK, -1),
    ringPart(lerpPoint(q2, q3, 0.5), axis, 0.2, 0.04, ROPE),
    ringPart(lerpPoint(q2, q3, 0.62), axis, 0.19, 0.04, 0x9a7e50),
    orientedLeaf([-1.22, 1.08, 3.5], [-1.3, 0.5, 3.44], 0.22, BANNER, [-1, 0, 0.3], {
      to: BANNER_BASE,
      wind: [0, 0.6],
      d: 0.03,
    }),
  ];
}

const crown = (): PartList => [
  [0.62, 0.44, 0.52, 0.4, 0.56, 0.42, 0.5].map((length, e) => {
    // The offset 0.45 is half of the step 2 * PI / 7, so the front has a gap between two crystals
    // while the fourth one stands straight at the back.
    const angle = (PI * 2 * e) / 7 + 0.45;
    const { pos } = surfaceFrame(DOME.centre, DOME.radii, angle, 0.72, -0.08);
    const [x, y, z] = pos;
    return crystal(pos, [x + 0.2 * Math.sin(angle), y + length, z + 0.2 * Math.cos(angle)], 0.075, 0.9);
  }),
  crystal([0, 4.2, 1.82], [0, 4.78, 1.78], 0.09, 0.9),
];

export const head = (pelt: Pelt): PartList => [
  furBody(SKULL, 9, 1),
  furBody(CHEEKS, 10, 2, 0.6),
  furBody(DOME, 11, 1),
  coat(pelt),
  { geo: ballGeo(1, 1), color: SKIN, pos: [0, 3.25, 2.42], scale: [0.46, 0.5, 0.26], paint: shadePainter(0.12, 4) },
  mirrored(face),
  tusks(),
  crown(),
];

/**
 * The ball reaches back to z 2.18 - 0.42 = 1.76, which is the pivot of the jaw bone at the same
 * height, so the jaw opens about its rear end.
 */
export const jaw = (): PartList => [
  { geo: ballGeo(1, 1), color: SKIN, pos: [0, 2.52, 2.18], scale: [0.36, 0.24, 0.42], paint: shadePainter(0.1, 9) },
  { geo: boxGeo(0.4, 0.04, 0.2), color: 0x7a3a40, pos: [0, 2.66, 2.36], rot: [0.2, 0, 0] },
  [-0.2, 0, 0.2].map((x, i) =>
    lock([x, 2.4, 2.24], [1.3 * x, 1.9 - 0.15 * (i % 2), 2.2], 0.36, [0, 0, 1], FUR_MID, FUR_DARK),
  ),
];

export const earParts = (s: 1 | -1): PartList => [
  orientedLeaf(ear(s), [1.12 * s, 3, 1.52], 0.62, FUR, [0.4 * s, 0, 1], { to: FUR_DARK, d: 0.07 }),
  orientedLeaf([0.72 * s, 3.56, 1.75], [1.04 * s, 3.12, 1.6], 0.36, SKIN_DARK, [0.4 * s, 0, 1], { to: SKIN, d: 0.03 }),
  lock([0.9 * s, 3.2, 1.56], [1.2 * s, 2.72, 1.46], 0.34, [s, 0, 0.5], FUR_MID, FUR_DARK),
  lock([0.74 * s, 3.66, 1.62], [1.2 * s, 3.5, 1.4], 0.34, [0.3 * s, 1, 0], FUR_LIGHT, FUR),
];

/** One bone each, from the face to the tip. */
export function trunk(): PartList {
  const first = [
    [-0.26, 0, 0.26].map((x, i) =>
      lock([x, 3.2, 2.62], [1.2 * x, 2.5 - 0.15 * (i % 2), 3.02], 0.4, [0, 0.4, 1], FUR_MID, FUR),
    ),
    crystal([0.12, 3, 2.76], [0.2, 3.1, 3.02], 0.045, 0.8, { seg: 4 }),
  ];
  // Two small cones form the tip, the upper one longer than the lower, and they go with the last
  // segment.
  const last = [
    coneSpan(TRUNK[4], [0, 0.4, 2.5], 0.12, SKIN_DARK, { to: SKIN }),
    coneSpan([0, 0.44, 2.7], [0, 0.26, 2.56], 0.08, SKIN),
  ];
  // Four segments come from five points, since the last point is only an end. The ball at each
  // start is 2 percent wider than the segment and fills the joint when the trunk curls. Wrinkle
  // rings follow the taper: on the first segment at 0.62 the radius is 0.38 - 0.07 * 0.62 = 0.34.
  return TRUNK.slice(0, 4).map((from, e) => {
    const to = TRUNK[e + 1] as Point3;
    const [r0, r1] = [TRUNK_RADII[e], TRUNK_RADII[e + 1]] as [number, number];
    return boneGroup(`hortum${e + 1}`, [
      { geo: ballGeo(1.02 * r0, 1), color: SKIN, pos: from, paint: shadePainter(0.1, 20 + e) },
      cylSpan(from, to, r0, SKIN_DARK, { r1, to: SKIN, seg: 8, paint: shadePainter(0.1, 24 + e) }),
      [0.3, 0.62, 0.92].map((f) =>
        ringPart(lerpPoint(from, to, f), subVec(to, from), r0 + (r1 - r0) * f, 0.035, WRINKLE),
      ),
      e === 0 && first,
      e === 3 && last,
    ]);
  });
}
