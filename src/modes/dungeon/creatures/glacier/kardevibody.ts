/*
 * Builds the giant's hips, torso, head and jaw, and joins them with the legs, arms and club into
 * one part list. Each section is modelled in place, in model space, and tied by name to the bone
 * that carries it. One seeded random source runs through the fur and the club, so the order in
 * which sections are built is part of the look.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import { makeRng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, shadePainter, surfaceFrame } from '../kit';
import { bladeSpan, ICE_BRIGHT } from '../summit/kit';
import { furRows, hangingIce, type Pelt, surfaceCrystal } from './fur';
import {
  arm,
  BONE,
  club,
  DARK_SKIN,
  FUR,
  FUR_BASE,
  FUR_DARK,
  furBody,
  leg,
  peltOf,
  ROPE,
  SKIN,
  TIP_BASE,
} from './kardevilimbs';

/** The snow giant: a stooped back under crystals, a face under a brow, and what it took from others. */

const SOCKET = 0x1f2a46;
const HORN = 0x6e5e50;

/**
 * These ellipsoids are shared: furBody draws the mass, and furRows, the crystals and the necklace
 * are placed on the same shape, so resizing one moves its covering too. The stoop comes from the
 * centres: HEAD sits only 0.06 above HUMP but 0.8 further forward.
 */
const HIP: Ellipsoid = { centre: [0, 1.28, 0], radii: [0.72, 0.4, 0.58] };
const BELLY: Ellipsoid = { centre: [0, 1.75, 0.02], radii: [0.78, 0.55, 0.62] };
const CHEST: Ellipsoid = { centre: [0, 2.3, 0.05], radii: [0.92, 0.6, 0.66] };
const HUMP: Ellipsoid = { centre: [0, 2.72, -0.28], radii: [0.75, 0.5, 0.55] };
const HEAD: Ellipsoid = { centre: [0, 2.78, 0.52], radii: [0.36, 0.36, 0.36] };

const { PI } = Math;

const skull = (): PartList => [
  cylSpan([-0.34, 1.5, 0.5], [-0.36, 1.36, 0.56], 0.015, ROPE, { seg: 4 }),
  { geo: ballGeo(0.1, 1), color: BONE, pos: [-0.36, 1.27, 0.57], rot: [0.2, -0.3, 0], scale: [1, 1.05, 1.1] },
  { geo: ballGeo(0.03, 0), color: SOCKET, pos: [-0.4, 1.28, 0.655] },
  { geo: ballGeo(0.03, 0), color: SOCKET, pos: [-0.31, 1.28, 0.66] },
  { geo: boxGeo(0.09, 0.05, 0.08), color: BONE, pos: [-0.36, 1.18, 0.6] },
];

/**
 * The belt is a ring laid flat by the quarter turn. Its y scale therefore becomes depth: 0.72 wide
 * but 0.72 * 0.78 = 0.56 deep. Pouch and skull hang from it and follow the hips, not the torso.
 */
const hips = (pelt: Pelt): PartList => [
  furBody(HIP, 1, 1),
  furRows(
    pelt,
    HIP,
    [0, -1, 0],
    [
      [0.15, 12, -PI, PI, 0.42, 0.34, FUR, FUR_BASE],
      [-0.3, 11, -PI, PI, 0.46, 0.34, FUR_DARK, TIP_BASE],
    ],
  ),
  {
    geo: torusArcGeo(0.72, 0.035, PI * 2, 14),
    color: ROPE,
    pos: [0, 1.5, 0],
    rot: [RIGHT_ANGLE, 0, 0],
    scale: [1, 0.78, 1],
  },
  { geo: ballGeo(0.11, 0), color: 0x6e4a2c, pos: [0.5, 1.32, 0.42], rot: [0.2, 0.4, 0], scale: [1, 1.2, 0.8] },
  cylSpan([0.5, 1.5, 0.4], [0.5, 1.4, 0.43], 0.015, ROPE, { seg: 4 }),
  skull(),
];

function necklace(): PartList {
  const beads = times(11, (i) => {
    // Eleven beads run from -1.25 to 1.25 with bead 5 at 0, the front. The cosine makes the string
    // sag there: its elevation is -0.1 in the middle and about 0.52 at both ends.
    const azimuth = -1.25 + 0.25 * i;
    return surfaceFrame(CHEST.centre, CHEST.radii, azimuth, 0.62 - 0.72 * Math.cos(1.15 * azimuth), 0.07);
  });
  // The end beads carry nothing. After the slice, k + 1 restores the bead's own number, which the
  // choices below depend on.
  const pendants = beads.slice(1, -1).map(({ pos, n }, k): PartList => {
    const i = k + 1;
    const [x, y, z] = pos;
    if (i === 3 || i === 7) {
      const from = addScaled(pos, [-0.02, -0.05, 0.03]);
      const to: Point3 = [x + (i === 3 ? -0.05 : 0.05), y - 0.3, z + 0.06];
      const knob = (at: Point3) => ({ geo: ballGeo(0.045, 0), color: BONE, pos: at });
      return [cylSpan(from, to, 0.028, BONE, { seg: 5 }), knob(from), knob(to)];
    }
    // Bead 5 gets the long central fang at 0.34, beads 1 and 9 get 0.2 and the even ones 0.13.
    // Beads 3 and 7 have already returned as knobbed bones.
    const long = i === 5 ? 0.34 : i % 2 ? 0.2 : 0.13;
    const end: Point3 = [x + 0.08 * n[0], y - long, z + 0.02 + 0.08 * n[2]];
    return coneSpan([x, y - 0.01, z + 0.02], end, i === 5 ? 0.06 : 0.04, BONE, { to: 0xb8a888 });
  });
  return [
    limbChain(
      beads.map(({ pos }) => pos),
      0.026,
      0.026,
      ROPE,
      { seg: 4 },
    ),
    pendants,
  ];
}

/**
 * The seeds given to furBody run on from the hips through torso and head to the arms, 1 to 7, so
 * no two of these masses share a paint pattern.
 */
const torso = (pelt: Pelt): PartList => [
  furBody(BELLY, 2),
  furBody(CHEST, 3),
  furBody(HUMP, 4, 1),
  furRows(
    pelt,
    BELLY,
    [0, -1, 0.05],
    [
      [0.05, 12, -PI, PI, 0.48, 0.36, FUR, FUR_BASE],
      [-0.3, 11, -PI, PI, 0.5, 0.36, FUR_DARK, TIP_BASE],
    ],
  ),
  furRows(
    pelt,
    CHEST,
    [0, -1, 0.05],
    [
      [0.5, 9, -2.9, 2.9, 0.46, 0.38, FUR, FUR_DARK],
      [0.18, 12, -PI, PI, 0.5, 0.38, FUR, FUR_BASE],
      [-0.16, 12, -PI, PI, 0.52, 0.38, FUR_DARK, FUR_BASE],
      [-0.48, 10, -PI, PI, 0.5, 0.36, FUR, TIP_BASE],
    ],
  ),
  furRows(
    pelt,
    HUMP,
    [0, -0.75, -1],
    [
      [1.05, 5, -PI, PI, 0.5, 0.4, FUR, FUR_DARK],
      [0.6, 8, 1.2, 2 * PI - 1.2, 0.56, 0.4, FUR, FUR_BASE],
      [0.2, 9, 1.3, 2 * PI - 1.3, 0.58, 0.4, FUR_DARK, FUR_BASE],
      [-0.2, 8, 1.5, 2 * PI - 1.5, 0.56, 0.38, FUR, TIP_BASE],
    ],
  ),
  surfaceCrystal(HUMP, 3.3, 1, 0.42, 0.08, [0, 0.05, -0.12]),
  surfaceCrystal(HUMP, 2.5, 0.8, 0.3, 0.065, [0.06, 0.03, -0.1]),
  surfaceCrystal(HUMP, -2.4, 0.9, 0.34, 0.07, [-0.08, 0.03, -0.1]),
  surfaceCrystal(HUMP, 3, 0.55, 0.24, 0.055, [0, 0, -0.12]),
  necklace(),
];

/**
 * Multiplying x by s mirrors the whole half face, including the sideways facing of the cheek fur.
 * The glowing eye is centred 0.04 ahead of its dark socket.
 */
const face = (s: 1 | -1): PartList => [
  { geo: ballGeo(0.075, 0), color: SOCKET, pos: [0.13 * s, 2.8, 0.925] },
  { geo: ballGeo(0.043, 1), color: ICE_BRIGHT, pos: [0.132 * s, 2.8, 0.965], scale: [1.2, 0.8, 0.7], glow: 1 },
  { geo: boxGeo(0.03, 0.035, 0.03), color: SOCKET, pos: [0.04 * s, 2.7, 1.03] },
  coneSpan([0.2 * s, 2.6, 0.94], [0.21 * s, 2.5, 0.97], 0.028, BONE, { seg: 4 }),
  bladeSpan([0.12 * s, 2.94, 0.93], [0.42 * s, 3.04, 0.86], 0.2, FUR, [0, 0.6, 1], { to: FUR_BASE }),
  bladeSpan([0.3 * s, 2.84, 0.82], [0.56 * s, 2.62, 0.7], 0.3, FUR, [s, 0.2, 0.6], { to: FUR_BASE }),
  bladeSpan([0.3 * s, 2.68, 0.84], [0.5 * s, 2.38, 0.78], 0.3, FUR_DARK, [s, 0, 0.7], { to: TIP_BASE }),
  bladeSpan([0.34 * s, 2.98, 0.6], [0.6 * s, 2.84, 0.44], 0.3, FUR, [s, 0.5, 0.2], { to: FUR_BASE }),
];

/**
 * The pale tip starts at the last of these points with the chain's end radius, 0.055, so the two
 * join without a step. Move both together.
 */
const RIGHT_HORN: readonly Point3[] = [
  [-0.28, 3, 0.52],
  [-0.45, 3.14, 0.55],
  [-0.52, 3.3, 0.66],
];

/** The left one broke off. */
const horns = (): PartList => [
  limbChain(RIGHT_HORN, 0.085, 0.055, HORN, { paint: shadePainter(0.15, 5) }),
  coneSpan([-0.52, 3.3, 0.66], [-0.47, 3.48, 0.84], 0.055, BONE, { to: HORN, seg: 6 }),
  cylSpan([0.28, 3, 0.52], [0.44, 3.14, 0.55], 0.085, HORN, { r1: 0.065, paint: shadePainter(0.15, 6) }),
  coneSpan([0.42, 3.12, 0.55], [0.5, 3.24, 0.52], 0.04, 0x8a7a66, { seg: 4 }),
  coneSpan([0.45, 3.13, 0.57], [0.47, 3.22, 0.62], 0.03, 0x8a7a66, { seg: 4 }),
  mirrored((s) => ({
    geo: torusArcGeo(0.09, 0.03, PI * 2, 8),
    color: SOCKET,
    pos: [0.3 * s, 3.02, 0.52],
    rot: [RIGHT_ANGLE - 0.5, 0, -0.7 * s],
  })),
];

const head = (pelt: Pelt): PartList => [
  furBody(HEAD, 5, 1),
  { geo: ballGeo(1, 1), color: SKIN, pos: [0, 2.74, 0.8], scale: [0.3, 0.32, 0.17], paint: shadePainter(0.12, 7) },
  { geo: boxGeo(0.6, 0.1, 0.17), color: DARK_SKIN, pos: [0, 2.9, 0.9], rot: [0.3, 0, 0] },
  { geo: ballGeo(0.08, 0), color: DARK_SKIN, pos: [0, 2.71, 0.975], scale: [1.35, 0.8, 0.7] },
  { geo: ballGeo(1, 1), color: DARK_SKIN, pos: [0, 2.6, 0.9], scale: [0.23, 0.11, 0.13] },
  mirrored(face),
  furRows(
    pelt,
    HEAD,
    [0, -0.5, -1],
    [
      [1.1, 4, -PI, PI, 0.4, 0.3, FUR, FUR_DARK],
      [0.65, 7, 1, 2 * PI - 1, 0.44, 0.32, FUR, FUR_BASE],
      [0.2, 7, 1.5, 2 * PI - 1.5, 0.46, 0.32, FUR_DARK, TIP_BASE],
    ],
  ),
  horns(),
];

/**
 * All of this turns with the jaw bone, so the lower fangs, the beard of ice and the chin fur drop
 * when the mouth opens.
 */
const jaw = (): PartList => [
  { geo: ballGeo(1, 1), color: SKIN, pos: [0, 2.5, 0.85], scale: [0.25, 0.11, 0.17], paint: shadePainter(0.1, 9) },
  { geo: boxGeo(0.34, 0.03, 0.1), color: 0x6a2630, pos: [0, 2.565, 0.93], rot: [0.1, 0, 0] },
  mirrored((s) => [
    coneSpan([0.125 * s, 2.54, 0.97], [0.135 * s, 2.7, 0.995], 0.034, BONE, { seg: 4 }),
    coneSpan([0.05 * s, 2.55, 0.99], [0.05 * s, 2.61, 1], 0.02, BONE, { seg: 4 }),
  ]),
  [-0.21, -0.13, -0.05, 0.04, 0.12, 0.2].map((x, i) => {
    // Longest near the middle, with every second one stretched: x = 0.04 gives 0.66 - 0.06 + 0.09
    // = 0.69, while x = -0.21 gives 0.345.
    const long = 0.66 - 1.5 * Math.abs(x) + 0.09 * (i % 2);
    // The outer icicles start further back, following the curve of the chin.
    const z = 0.9 - 0.4 * Math.abs(x);
    return hangingIce([x, 2.47, z], [1.25 * x, 2.47 - long, z + 0.1], 0.062, { seg: 5, glow: 0.65 });
  }),
  mirrored((s) => bladeSpan([0.2 * s, 2.5, 0.78], [0.3 * s, 2.2, 0.8], 0.24, FUR, [0.5 * s, 0, 1], { to: FUR_BASE })),
];

export function giantParts(): PartList {
  // The fixed seed gives the same giant on every build. The pelt holds this same source rather
  // than a copy, so an extra draw in one section changes the random shapes of those after it; the
  // jaw takes no part in it.
  const rng = makeRng(8803);
  const pelt = peltOf(rng);
  return [
    mirrored((s) => leg(pelt, s)),
    boneGroup('kalca', hips(pelt)),
    boneGroup('govde', torso(pelt)),
    boneGroup('kafa', head(pelt)),
    boneGroup('cene', jaw()),
    boneGroup('sopa', club(rng)),
    mirrored((s) => arm(pelt, s)),
  ];
}
