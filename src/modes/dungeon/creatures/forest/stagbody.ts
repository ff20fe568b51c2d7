/*
 * Builds the stag's whole mesh as a list of parts, each put in the group of the bone that moves
 * it. stagParts is the entry: it creates one Meadow and hands it to the trunk and then to the
 * head, which both draw from its random numbers, so the order of the calls shapes the result.
 * One-sided builders take s, 1 or -1, and go through mirrored. Joint positions are repeated here
 * as plain numbers and have to agree with the skeleton in the stag's definition.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { ballGeo, cylGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, surfaceFrame } from '../kit';
import { sideName } from '../motion';
import { flower, glowMushroom, type MushroomShape, type Stalk } from './growth';
import { stagHead } from './staghead';
import {
  DARK,
  HIDE,
  hidePaint,
  LEAF_FOOT,
  type Meadow,
  MOSS_1,
  MOSS_2,
  MOSS_3,
  MOSS_4,
  meadow,
  mossLeaf,
  RUNE,
} from './staghide';

/** The elder stag's body: a meadow on its back, runes on its flanks, a mane of leaves. */

const HOOF = 0x5c5450;
const FLOWER_STALK: Stalk = { height: 0.2, radius: 0.013 };
const MUSHROOM: MushroomShape = { height: 0.16, radius: 0.028, cap: 0.1, glow: 0.65 };

/**
 * Both the trunk's balls and the runes are placed from these two ellipsoids, so the runes follow
 * the hide when a size changes.
 */
const CHEST: Ellipsoid = { centre: [0, 1.82, 0.52], radii: [0.57, 0.58, 0.62] };
const RUMP: Ellipsoid = { centre: [0, 1.8, -0.72], radii: [0.56, 0.54, 0.58] };

/**
 * The skeleton uses these two points as the joints of neck and head, and the neck and its leaves
 * are laid out between them. The head's mesh has coordinates of its own and does not follow.
 */
export const NECK_ROOT: Point3 = [0, 2.02, 0.92];
export const NECK_TOP: Point3 = [0, 2.98, 1.52];

/**
 * Seven leaves at steps of 0.9 come to 6.3, about one full turn, so they stand evenly round the
 * root. Each odd leaf is lighter and ends 0.08 higher.
 */
function fern([x, y, z]: Point3, size = 1): PartList {
  return times(7, (i) => {
    const angle = 0.9 * i;
    const out = 0.36 * size;
    const to: Point3 = [x + out * Math.cos(angle), y + 0.24 * size + 0.08 * (i % 2), z + out * Math.sin(angle)];
    return mossLeaf([x, y, z], to, 0.13 * size, i % 2 ? 0x8ecb5a : 0x6fb24a, [0, 1, 0], 0.5, { to: 0x3f7a3a });
  });
}

/**
 * Size and start are angles: the spiral is drawn in azimuth and elevation and only then laid on
 * the ellipsoid.
 */
interface Spiral {
  readonly elevation: number;
  readonly size: number;
  readonly turns: number;
  readonly start: number;
}

function runeSpiral({ centre, radii }: Ellipsoid, s: 1 | -1, { elevation, size, turns, start }: Spiral): PartList {
  const points = times(15, (i): Point3 => {
    const l = i / 14;
    const u = start + Math.PI * 2 * turns * l;
    // The spiral opens from 12% of its size, not from zero, so the thick line does not clot in the
    // middle. With size 0.5 the distance grows from 0.06 to 0.5.
    const d = size * (0.12 + 0.88 * l);
    return surfaceFrame(centre, radii, s * (RIGHT_ANGLE + d * Math.cos(u)), elevation + d * Math.sin(u), 0.014).pos;
  });
  return limbChain(points, 0.032, 0.024, RUNE, { seg: 4, glow: 1 });
}

function runeDot({ centre, radii }: Ellipsoid, s: 1 | -1, azimuth: number, elevation: number, r = 0.035): ShapePart {
  const { pos } = surfaceFrame(centre, radii, s * azimuth, elevation, 0.01);
  return { geo: ballGeo(r, 0), color: RUNE, pos, glow: 1 };
}

/**
 * The chest spiral starts at another angle on each side, so the flanks are not exact mirror
 * images; the rest is the same on both.
 */
const flank = (s: 1 | -1): PartList => [
  runeSpiral(CHEST, s, { elevation: -0.05, size: 0.5, turns: 1.6, start: s === 1 ? 0 : 2 }),
  runeSpiral(RUMP, s, { elevation: 0, size: 0.44, turns: 1.4, start: 1 }),
  runeDot(CHEST, s, RIGHT_ANGLE - 0.72, 0.32),
  runeDot(CHEST, s, RIGHT_ANGLE - 0.8, 0.1, 0.028),
  runeDot(RUMP, s, RIGHT_ANGLE + 0.72, 0.3),
  runeDot(RUMP, s, RIGHT_ANGLE + 0.62, -0.3, 0.028),
];

const fringe = (s: 1 | -1): PartList =>
  [-0.95, -0.7, -0.45, -0.18, 0.1, 0.36, 0.62, 0.86].map((z, j) => {
    const y = 2.1 - 0.06 * Math.abs(z + 0.1);
    // Length repeats every three leaves (a drop of 0.3, 0.39 or 0.48) and reach every two, so the
    // pattern comes round only after six.
    const to: Point3 = [s * (0.58 + 0.05 * (j % 2)), y - 0.3 - 0.09 * (j % 3), z - 0.03];
    const color = [MOSS_3, MOSS_2, MOSS_1][j % 3] as number;
    return mossLeaf([0.44 * s, y, z], to, 0.22, color, [s, 0.25, 0], 0.45);
  });

/**
 * Only the grass draws from the meadow here. Moving a flower leaves the random sequence alone,
 * while adding or swapping a grass call changes what grows after it.
 */
const garden = ({ grass }: Meadow): PartList => [
  fern([0.1, 2.5, 0.5]),
  fern([-0.16, 2.44, -0.72], 0.85),
  grass([-0.24, 2.48, 0.3]),
  grass([0.26, 2.42, -0.48], 0.9),
  grass([0.05, 2.36, -0.1], 0.8),
  flower([-0.12, 2.5, 0.62], 0xffffff, 0.09, FLOWER_STALK),
  flower([0.3, 2.46, 0.3], 0xffb7d0, 0.08, FLOWER_STALK),
  flower([0.16, 2.36, -0.22], 0xffe27a, 0.075, FLOWER_STALK),
  flower([-0.26, 2.38, -0.3], 0xffffff, 0.07, FLOWER_STALK),
  flower([0.02, 2.46, -0.9], 0xffb7d0, 0.08, FLOWER_STALK),
  glowMushroom([-0.3, 2.44, 0.52], 1, MUSHROOM),
  glowMushroom([-0.2, 2.47, 0.66], 0.7, MUSHROOM),
  glowMushroom([0.3, 2.42, -0.78], 0.9, MUSHROOM),
  glowMushroom([0.2, 2.44, -0.92], 0.6, MUSHROOM),
];

function trunk(grown: Meadow): PartList {
  // Can be taken off the object because it works on closed-over variables and not on this.
  const { clump } = grown;
  return [
    { geo: ballGeo(1, 2), color: HIDE, pos: CHEST.centre, scale: CHEST.radii, paint: hidePaint(1) },
    { geo: ballGeo(1, 2), color: HIDE, pos: [0, 1.78, -0.08], scale: [0.47, 0.52, 0.72], paint: hidePaint(2) },
    { geo: ballGeo(1, 2), color: HIDE, pos: RUMP.centre, scale: RUMP.radii, paint: hidePaint(3) },
    clump([0, 2.36, 0.42], 0.54),
    clump([0, 2.25, -0.12], 0.5, 0.26),
    clump([0, 2.34, -0.7], 0.48),
    mirrored(fringe),
    mirrored(flank),
    garden(grown),
    [-0.3, -0.16, 0, 0.16, 0.3].map((x, j) => {
      const out = Math.abs(x);
      // The outer leaves start lower and end higher than the middle one, which drops from 1.86 to
      // 1.2, so together they form a bib with its point in the centre.
      const to: Point3 = [1.4 * x, 1.2 + 0.5 * out + 0.1 * (j % 2), 1.2 - 0.5 * out];
      const color = j % 2 ? MOSS_2 : MOSS_1;
      return mossLeaf([x, 1.86 - 0.3 * out, 1.1 - 0.35 * out], to, 0.26, color, [x, 0.25, 1], 0.5);
    }),
  ];
}

const MANE = [MOSS_2, MOSS_1, MOSS_3, MOSS_2, MOSS_4, MOSS_1] as const;

/** A ring of leaves around the throat; the rows go up to the head. */
function maneRow(row: number): PartList {
  // Five rows run from 0.08 to 0.84 of the way up the neck. The ring narrows with them, from about
  // 0.35 to 0.24, to stay close to the tapering neck.
  const f = 0.08 + 0.19 * row;
  const [, y, z] = lerpPoint(NECK_ROOT, NECK_TOP, f);
  const ring = 0.36 - 0.14 * f;
  return [-2, -1, 0, 1, 2].map((k) => {
    const [sin, cos] = [Math.sin(0.5 * k), Math.cos(0.5 * k)];
    // The factors 0.53 and 0.85 are the direction at right angles to the neck, forward and down:
    // the neck runs (0.96, 0.6) in y and z, with length 1.13. If NECK_ROOT or NECK_TOP moves,
    // these must be worked out again.
    const from: Point3 = [ring * sin, y - 0.53 * ring * cos, z + 0.85 * ring * cos];
    const length = 0.5 - 0.04 * row + 0.08 * ((k + row) % 2);
    // The + 6 keeps the index from going negative: row 0 with k = -2 gives 4, where -2 would find
    // nothing.
    const color = MANE[(2 * row + k + 6) % 6] as number;
    const to: Point3 = [1.35 * from[0], from[1] - length, from[2] + 0.1];
    return mossLeaf(from, to, 0.2, color, [sin, 0.2, 1], 0.5, { to: color === MOSS_4 ? 0x8a3a1c : LEAF_FOOT });
  });
}

/**
 * The ball at the root belongs to the neck's bone and fills the joint when the neck turns against
 * the trunk.
 */
const neck = (): PartList => [
  { geo: ballGeo(0.42, 1), color: HIDE, pos: [0, 2.08, 0.9], scale: [1, 1, 0.95], paint: hidePaint(4) },
  cylSpan(NECK_ROOT, NECK_TOP, 0.36, HIDE, { r1: 0.23, seg: 8, paint: hidePaint(5, 0.6) }),
  [0.2, 0.42, 0.64, 0.86].map((f, j) => {
    const [, y, z] = lerpPoint(NECK_ROOT, NECK_TOP, f);
    const to: Point3 = [j % 2 ? 0.08 : -0.08, y + 0.52 - 0.1 * f, z - 0.5];
    return mossLeaf([0, y + 0.26 - 0.08 * f, z - 0.2], to, 0.22, j % 2 ? MOSS_1 : MOSS_3, [0, 0.4, 1], 0.5);
  }),
  times(5, maneRow),
];

/**
 * The hoof is 0.27 high with its centre at 0.135, so its sole rests at about height 0. The height
 * that the rearing pose holds for the hind legs counts on this.
 */
function hoof(x: number, z: number): PartList {
  return [
    {
      geo: cylGeo(0.1, 0.145, 0.27, 7),
      color: HOOF,
      to: 0x2c2a29,
      pos: [x, 0.135, z + 0.03],
      rot: [0.12, 0, 0],
    },
    {
      geo: torusArcGeo(0.125, 0.024, Math.PI * 2, 9),
      color: RUNE,
      pos: [x, 0.3, z + 0.01],
      rot: [RIGHT_ANGLE, 0, 0],
      glow: 1,
    },
    times(6, (i) => {
      // Six steps of 1.05 close the circle. Adding x turns the ring a little differently on each
      // leg.
      const [sin, cos] = [Math.sin(1.05 * i + x), Math.cos(1.05 * i + x)];
      const from: Point3 = [x + 0.08 * sin, 0.62, z + 0.08 * cos];
      const to: Point3 = [x + 0.2 * sin, 0.37, z + 0.2 * cos];
      return mossLeaf(from, to, 0.13, i % 2 ? MOSS_1 : MOSS_3, [sin, 0.3, cos], 0.3);
    }),
  ];
}

function foreleg(s: 1 | -1): PartList {
  // Has to match the joint of the lower foreleg in the skeleton, otherwise the shin would swing
  // about a point beside the knee.
  const knee: Point3 = [0.34 * s, 0.98, 0.68];
  return [
    boneGroup(`on${sideName(s)}Ust`, [
      {
        geo: ballGeo(1, 1),
        color: HIDE,
        pos: [0.4 * s, 1.7, 0.62],
        scale: [0.2, 0.44, 0.31],
        paint: hidePaint(8, 0.3),
      },
      cylSpan([0.36 * s, 1.52, 0.64], knee, 0.165, HIDE, { r1: 0.1, seg: 7, paint: hidePaint(9, 0) }),
    ]),
    boneGroup(`on${sideName(s)}Alt`, [
      { geo: ballGeo(0.118, 0), color: DARK, pos: knee },
      cylSpan(knee, [0.34 * s, 0.3, 0.64], 0.11, HIDE, { r1: 0.088, paint: hidePaint(10, 0) }),
      hoof(0.34 * s, 0.64),
    ]),
  ];
}

function hindleg(s: 1 | -1): PartList {
  // The hock has no bone: the leg shows three sections but bends only at the joint below, so thigh
  // and hock move as one piece.
  const hock: Point3 = [0.36 * s, 1.24, -0.5];
  // Has to match the joint of the lower hind leg in the skeleton.
  const joint: Point3 = [0.35 * s, 0.92, -0.98];
  return [
    boneGroup(`arka${sideName(s)}Ust`, [
      {
        geo: ballGeo(1, 1),
        color: HIDE,
        pos: [0.36 * s, 1.72, -0.72],
        scale: [0.24, 0.5, 0.42],
        paint: hidePaint(11, 0.3),
      },
      cylSpan([0.36 * s, 1.56, -0.68], hock, 0.21, HIDE, { r1: 0.135, seg: 7, paint: hidePaint(12, 0) }),
      { geo: ballGeo(0.14, 0), color: DARK, pos: hock },
      cylSpan(hock, joint, 0.135, HIDE, { r1: 0.088, paint: hidePaint(13, 0) }),
    ]),
    boneGroup(`arka${sideName(s)}Alt`, [
      { geo: ballGeo(0.105, 0), color: DARK, pos: joint },
      cylSpan(joint, [0.35 * s, 0.3, -0.9], 0.1, HIDE, { r1: 0.084, paint: hidePaint(14, 0) }),
      hoof(0.35 * s, -0.9),
    ]),
  ];
}

const tail = (): PartList => [
  { geo: ballGeo(0.14, 0), color: HIDE, pos: [0, 2.08, -1.26] },
  [-0.12, -0.06, 0, 0.06, 0.12].map((x, j) => {
    const out = Math.abs(x);
    // Pale leaves with a dark foot alternate with green ones; there are five, so green stands at
    // both edges and in the middle.
    const [color, foot] = j % 2 ? [0xfaf6ea, DARK] : [MOSS_2, MOSS_3];
    const to: Point3 = [2.2 * x, 1.72 + 0.8 * out, -1.56 + out];
    return mossLeaf([0.5 * x, 2.1, -1.24], to, 0.2, color, [0, 0.4, -1], 0.5, { to: foot });
  }),
  mossLeaf([0, 2.14, -1.24], [0, 2.2, -1.62], 0.2, MOSS_1, [0, 1, 0], 0.4),
];

export function stagParts(): PartList {
  // A new meadow for each build starts from the same seed, so every stag comes out alike. The
  // trunk must stay ahead of the head in the list below, or the moss and the blossoms would get
  // different random numbers.
  const grown = meadow();
  return [
    boneGroup('govde', trunk(grown)),
    boneGroup('boyun', neck()),
    stagHead(grown),
    mirrored(foreleg),
    mirrored(hindleg),
    boneGroup('kuyruk', tail()),
  ];
}
