/*
 * Builds the walrus mesh as groups of parts, each tied to the bone that will carry it. Body masses
 * are ellipsoids, and creases, scars and most ice crystals are placed on them by azimuth and
 * elevation, so they follow when a mass is resized; the harpoon, tusks and face use fixed points
 * instead. One Skin passes through the body, rear, neck and head builders and hands out paint
 * seeds and random numbers, so the order in which those run decides how each hide and snow clump
 * looks.
 */
import type { Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, noisyRock, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, orientedLeaf, shadePainter, skinPainter, surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';
import { ICE_BRIGHT, shardSpan } from '../summit/kit';
import { coatPainter, surfaceCrystal } from './fur';

/** An old walrus under snow and scars, with one tusk whole and the other capped with ice. */

export const HIDE = 0xa67c6c;
const HIDE_SHADE = 0x5c4250;
const HIDE_DARK = 0x553a3c;
const SCAR = 0xe4baa8;
const HARPOON = 0x8a6238;
const ROPE = 0xc8a468;
const PENNANT = 0xa02634;
const TUSK = 0xe4d4b4;
const STUMP_ICE = 0xa6e8ff;
const BRISTLE = 0xf4ead4;
const BRISTLE_BASE = 0xb8a888;
const MUZZLE = 0xcaa28e;
const JAW_SKIN = 0x8c665c;
const SNOW = 0xf4f8fd;

/**
 * Body and rear overlap widely around the waist pivot at z -0.38: this one reaches back to -0.05 -
 * 0.72 = -0.77, and REAR reaches forward to -0.72 + 0.86 = 0.14. That overlap hides the seam when
 * the rear bends against the body, so keep it when changing either.
 */
const FRONT: Ellipsoid = { centre: [0, 0.78, -0.05], radii: [0.72, 0.5, 0.72] };
const SHOULDERS: Ellipsoid = { centre: [0, 0.95, 0.35], radii: [0.68, 0.52, 0.5] };
const BELLY: Ellipsoid = { centre: [0, 0.4, 0.2], radii: [0.62, 0.36, 0.7] };
const REAR: Ellipsoid = { centre: [0, 0.64, -0.72], radii: [0.64, 0.54, 0.86] };
const HIP: Ellipsoid = { centre: [0, 0.56, -0.78], radii: [0.58, 0.47, 0.5] };
const NECK: Ellipsoid = { centre: [0, 1.14, 0.7], radii: [0.47, 0.47, 0.48] };
const HEAD: Ellipsoid = { centre: [0, 1.33, 1.14], radii: [0.4, 0.3, 0.34] };

/**
 * The rig takes its pivots from these three functions and the mesh its joints, so both move
 * together. s is 1 for the positive x side and -1 for the other.
 */
export const shoulder = (s: 1 | -1): Point3 => [0.66 * s, 0.74, 0.46];
export const wrist = (s: 1 | -1): Point3 => [0.92 * s, 0.2, 0.62];
export const rearFlipper = (s: 1 | -1): Point3 => [0.24 * s, 0.34, -1.38];

/**
 * A frost of 0 is passed for the belly and the limbs, lower values than 1 for the head and the
 * neck folds.
 */
const hidePaint = (seed: number, frost = 1): VertexPainter => coatPainter(HIDE_SHADE, seed, frost, 3);

/** Every hide and every clump of snow is painted its own way. */
interface Skin {
  /**
   * One generator shared by all snow clumps; each clump draws from where the last one stopped.
   */
  readonly rng: Rng;
  /**
   * Counts hides and snow clumps together and is raised before use, so the first seed comes from
   * 1, not 0.
   */
  painted: number;
}

/**
 * Seeds go up in steps of 1.7: the three hides of the body get 1.7, 3.4 and 5.1. Three snow clumps
 * then use up counts 4 to 6, so the rear's first hide gets 1.7 * 7 = 11.9. Adding a hide or clump
 * early therefore repaints those after it.
 */
function hide(skin: Skin, { centre, radii }: Ellipsoid, detail = 2, frost = 1): ShapePart {
  const paint = hidePaint(1.7 * ++skin.painted, frost);
  return { geo: ballGeo(1, detail), color: HIDE, pos: centre, scale: radii, paint };
}

/**
 * Sinks the clump by 0.3 of its size so that it sits in the hide rather than on it: size 0.36 at
 * height 1.56 is centred at 1.452. The shape is drawn from the generator before the turn, and
 * swapping the two would change the snow.
 */
function snow(skin: Skin, pos: Point3, size: number): ShapePart {
  const geo = noisyRock(0.62 * size, skin.rng, { jitter: 0.3, squash: 0.75 });
  const rot: Point3 = [0, skin.rng.range(0, 6), 0];
  const paint = skinPainter(SNOW, 0x9db4d0, { seed: ++skin.painted });
  return { geo, color: SNOW, pos: addScaled(pos, [0, -0.3 * size, 0]), rot, paint };
}

function crease(
  { centre, radii }: Ellipsoid,
  azimuth: number,
  elevation: number,
  direction: Point3,
  length: number,
  width: number,
  color = HIDE_DARK,
): ShapePart {
  // Position and normal come from the same ellipsoid, so a crease keeps to the surface when the
  // radii change.
  const { pos, n } = surfaceFrame(centre, radii, azimuth, elevation, -0.012);
  return surfaceStrip(pos, n, direction, length, width, color, { h: 0.034 });
}

/** From a body: azimuth, elevation, length, radius and lean. */
type Crystal = readonly [azimuth: number, elevation: number, length: number, radius: number, lean: Point3];

/**
 * Each row is handed to surfaceCrystal with the same last value, 0.03, so rows differ just in
 * place, size and lean.
 */
const crystals = (body: Ellipsoid, rows: readonly Crystal[]): ShapePart[] =>
  rows.map(([azimuth, elevation, length, radius, lean]) =>
    surfaceCrystal(body, azimuth, elevation, length, radius, lean, 0.03),
  );

/** Someone once tried. */
const harpoon = (): PartList => [
  cylSpan([-0.56, 1.1, -0.1], [-1.02, 1.74, -0.46], 0.035, HARPOON, { seg: 5, paint: shadePainter(0.15, 3) }),
  coneSpan([-1.02, 1.74, -0.46], [-1.08, 1.84, -0.5], 0.035, 0x3a2a1c),
  [[-0.7, 1.3, -0.21] as const, [-0.74, 1.35, -0.24] as const].map((pos) => ({
    geo: torusArcGeo(0.06, 0.022, Math.PI * 2, 7),
    color: ROPE,
    pos,
    rot: [0.9, 0.3, 0.6] as Point3,
  })),
  { geo: ballGeo(0.09, 0), color: HIDE_DARK, pos: [-0.57, 1.1, -0.1], scale: [1, 0.6, 1] },
  orientedLeaf([-0.9, 1.57, -0.37], [-1.06, 1.2, -0.5], 0.17, PENNANT, [-1, 0.2, 0.2], {
    to: 0x561018,
    wind: [0, 0.6],
    d: 0.03,
  }),
  orientedLeaf([-0.92, 1.6, -0.38], [-1.2, 1.4, -0.3], 0.13, 0xc04038, [-0.4, 0.6, 1], {
    to: PENNANT,
    wind: [0, 0.7],
    d: 0.03,
  }),
  cylSpan([-0.72, 1.32, -0.22], [-0.78, 1, -0.12], 0.014, ROPE, { seg: 4, wind: [0, 0.3] }),
];

/**
 * Array entries are evaluated from top to bottom, which fixes the seeds: three hides, then three
 * clumps. Creases inside mirrored appear on both sides; the scars stand outside it and mark one
 * side each. The first three scars step round the flank from azimuth 1.35 to 1.67 while getting
 * lower and shorter. The harpoon belongs to this group, so it rides on the body bone.
 */
const front = (skin: Skin): PartList => [
  hide(skin, FRONT),
  hide(skin, SHOULDERS),
  hide(skin, BELLY, 1, 0),
  mirrored((s) => [
    crease(FRONT, 1.25 * s, 0.25, [0, 1, -0.3], 0.3, 0.0315),
    crease(FRONT, 1.7 * s, 0.1, [0, 1, -0.2], 0.264, 0.027),
    crease(SHOULDERS, 1.5 * s, 0.15, [0, 1, 0.1], 0.276, 0.027),
    crease(SHOULDERS, 2 * s, 0.05, [0, 1, 0.1], 0.216, 0.027),
  ]),
  [0.252, 0.222, 0.192].map((length, i) =>
    crease(FRONT, 1.35 + 0.16 * i, 0.42 - 0.03 * i, [0, -1, -0.9], length, 0.036, SCAR),
  ),
  crease(SHOULDERS, 1.2, 0.5, [0.3, 0, -1], 0.24, 0.0315, SCAR),
  crease(SHOULDERS, -1.9, 0.35, [0, -1, 0.6], 0.204, 0.0315, SCAR),
  crease(FRONT, -0.7, -0.1, [1, 0.6, 0], 0.18, 0.0315, SCAR),
  snow(skin, [0.08, 1.56, 0.3], 0.36),
  snow(skin, [-0.12, 1.24, -0.38], 0.4),
  snow(skin, [0.3, 1.2, -0.7], 0.22),
  crystals(FRONT, [
    [2.6, 1.05, 0.34, 0.07, [0, 0, -0.1]],
    [-2.2, 0.9, 0.26, 0.055, [-0.05, 0, -0.08]],
    [3, 0.75, 0.2, 0.05, [0.04, 0, -0.08]],
  ]),
  crystals(SHOULDERS, [
    [0.6, 1.2, 0.28, 0.06, [0.05, 0, -0.1]],
    [-1.2, 1, 0.22, 0.05, [-0.06, 0, -0.06]],
    [2.6, 1, 0.18, 0.045, [0, 0, -0.1]],
  ]),
  harpoon(),
];

/**
 * Takes no snow, so it moves the shared counter by two and leaves the generator alone.
 */
const rear = (skin: Skin): PartList => [
  hide(skin, REAR),
  hide(skin, HIP, 1),
  { geo: ballGeo(0.13, 0), color: HIDE, pos: [0, 0.4, -1.58], scale: [1, 0.7, 1.4] },
  mirrored((s) => crease(REAR, 1.6 * s, 0.2, [0, 1, 0.1], 0.18, 0.027)),
  crystals(REAR, [
    [3, 1.1, 0.18, 0.045, [0, 0, -0.1]],
    [1.2, 1, 0.13, 0.04, [0.04, 0, -0.05]],
  ]),
];

/**
 * The two folds are open rings turned to leave their gap below. An arc of 1.25 pi starting at 0
 * and turned back by 0.125 pi runs from -0.125 pi to 1.125 pi, even on both sides; the second does
 * the same with 1.2 and 0.1. Change an arc and its turn must become half of what exceeds pi. Their
 * paint seeds are fixed and leave the counter untouched.
 */
const neck = (skin: Skin): PartList => [
  hide(skin, NECK),
  {
    geo: torusArcGeo(0.5, 0.075, 1.25 * Math.PI, 9),
    color: HIDE_DARK,
    pos: [0, 1.12, 0.62],
    rot: [-0.5, 0, -0.125 * Math.PI],
    paint: hidePaint(31, 0.6),
  },
  {
    geo: torusArcGeo(0.47, 0.07, 1.2 * Math.PI, 9),
    color: HIDE,
    pos: [0, 1.2, 0.86],
    rot: [-0.3, 0, -0.1 * Math.PI],
    paint: hidePaint(33, 0.5),
  },
  snow(skin, [0.05, 1.66, 0.66], 0.24),
  crystals(NECK, [
    [3.3, 1, 0.22, 0.05, [0, 0.02, -0.08]],
    [1.9, 0.8, 0.16, 0.04, [0.05, 0, -0.05]],
  ]),
];

/**
 * Three rows of four on each cheek, each column further out and further back than the one before.
 */
const whiskers = (s: 1 | -1): PartList =>
  times(3, (n) =>
    times(4, (c) => {
      const root: Point3 = [s * (0.1 + 0.055 * c), 1.12 - 0.05 * n, 1.56 - 0.035 * c];
      // A checkerboard of two lengths, 1 and 1.25 times the direction vector, so neighbours don't
      // end in an even line. Row 0, column 3 is odd: its way of [0.165, -0.1, 0.08] is stretched
      // to about [0.206, -0.125, 0.1].
      const long = (0.2 + 0.05 * ((n + c) % 2)) / 0.2;
      const way: Point3 = [s * (0.03 + 0.045 * c), -(0.1 + 0.03 * n), 0.14 - 0.02 * c];
      return coneSpan(root, addScaled(root, way, long), 0.014, BRISTLE, { to: BRISTLE_BASE, seg: 3 });
    }),
  );

/**
 * Adding s to a paint seed gives the two sides different shading, such as 39 and 41 for the brows.
 */
const face = (s: 1 | -1): PartList => [
  {
    geo: ballGeo(0.21, 1),
    color: MUZZLE,
    pos: [0.165 * s, 1.15, 1.42],
    scale: [1, 0.86, 0.92],
    paint: shadePainter(0.1, 5 + s),
  },
  whiskers(s),
  { geo: ballGeo(0.11, 0), color: 0x7a5a50, pos: [0.165 * s, 1.03, 1.43], scale: [1, 0.8, 1] },
  { geo: boxGeo(0.035, 0.05, 0.03), color: HIDE_DARK, pos: [0.05 * s, 1.3, 1.535], rot: [0, 0, 0.5 * s] },
  {
    geo: boxGeo(0.2, 0.07, 0.16),
    color: HIDE,
    pos: [0.28 * s, 1.5, 1.3],
    rot: [0.2, 0.5 * s, 0.25 * s],
    paint: hidePaint(40 + s, 0.8),
  },
  { geo: ballGeo(0.035, 0), color: HIDE_DARK, pos: [0.42 * s, 1.36, 1.08], scale: [0.5, 1, 1] },
];

/** The right one still sees. */
const eyes = (): PartList => [
  { geo: ballGeo(0.058, 1), color: 0x15100e, pos: [-0.3, 1.425, 1.33] },
  { geo: ballGeo(0.03, 0), color: 0xffc050, pos: [-0.318, 1.43, 1.37], glow: 0.9 },
  { geo: ballGeo(0.055, 1), color: 0xcfdde8, pos: [0.3, 1.425, 1.335], glow: 0.25 },
  surfaceStrip([0.31, 1.47, 1.36], [0.5, 0.3, 0.8], [0.2, 1, 0], 0.34, 0.035, SCAR, { h: 0.02 }),
];

/**
 * Starts as the mirror image of the other tusk for two points, then runs on down to 0.1.
 */
const RIGHT_TUSK: readonly Point3[] = [
  [-0.165, 1.06, 1.44],
  [-0.2, 0.74, 1.56],
  [-0.225, 0.42, 1.64],
  [-0.2, 0.1, 1.66],
];

/**
 * Stops at height 0.5, where the ice takes over.
 */
const LEFT_TUSK: readonly Point3[] = [
  [0.165, 1.06, 1.44],
  [0.2, 0.74, 1.56],
  [0.222, 0.5, 1.62],
];

/**
 * Just the whole tusk is given a point. The broken one ends blunt with radius 0.062, and two
 * shards start at 0.52, a little above its end at 0.5, so no gap shows between ivory and ice. The
 * longer one reaches down to 0.36. If the last point of LEFT_TUSK moves, the shards must be moved
 * by hand.
 */
function tusks(): PartList {
  const look = { seg: 6, glow: 0.55 };
  const cap = { seg: 4, belt: 0.15, to: TUSK, glow: 0.7 };
  return [
    limbChain(RIGHT_TUSK, 0.085, 0.04, TUSK, { ...look, point: true, paint: shadePainter(0.08, 1) }),
    limbChain(LEFT_TUSK, 0.085, 0.062, TUSK, { ...look, paint: shadePainter(0.08, 3) }),
    shardSpan([0.2, 0.52, 1.615], [0.255, 0.36, 1.66], 0.04, STUMP_ICE, cap),
    shardSpan([0.235, 0.52, 1.62], [0.2, 0.41, 1.63], 0.03, STUMP_ICE, cap),
    mirrored((s) => [
      shardSpan([0.2 * s, 1, 1.5], [0.3 * s, 0.9, 1.62], 0.035, ICE_BRIGHT, { seg: 4, glow: 0.8 }),
      shardSpan([0.13 * s, 1, 1.52], [0.1 * s, 0.88, 1.64], 0.03, ICE_BRIGHT, { seg: 4, glow: 0.8 }),
    ]),
  ];
}

/**
 * Built after the neck, so its hide takes count 11 and seed 18.7.
 */
const head = (skin: Skin): PartList => [
  hide(skin, HEAD, 2, 0.5),
  mirrored(face),
  { geo: ballGeo(0.1, 1), color: HIDE_DARK, pos: [0, 1.3, 1.5], scale: [1.3, 0.7, 0.8] },
  eyes(),
  crease(HEAD, -0.5, 0.75, [1, 0, 0.6], 0.156, 0.027, SCAR),
  crease(HEAD, 0, 0.95, [1, 0, 0], 0.24, 0.027),
  crease(HEAD, 0, 0.7, [1, 0, 0], 0.204, 0.027),
  crystals(HEAD, [[2.8, 1, 0.16, 0.04, [0, 0, -0.06]]]),
  tusks(),
];

/**
 * Needs no Skin: its seeds are fixed, so it can change without repainting other parts. The
 * bristles fan out by 1.3, from x 0.16 to 0.208, and alternate between two lengths.
 */
const jaw = (): PartList => [
  {
    geo: ballGeo(0.21, 1),
    color: JAW_SKIN,
    pos: [0, 1.02, 1.3],
    scale: [1.25, 0.6, 1],
    paint: shadePainter(0.1, 9),
  },
  { geo: boxGeo(0.3, 0.03, 0.12), color: 0x5a2a30, pos: [0, 1.07, 1.44], rot: [0.1, 0, 0] },
  [-0.16, -0.08, 0, 0.08, 0.16].map((x, i) =>
    coneSpan([x, 0.95, 1.38], [1.3 * x, 0.8 - 0.04 * (i % 2), 1.46], 0.016, BRISTLE, { to: BRISTLE_BASE, seg: 3 }),
  ),
];

/** Lies flat; its digits spread about where it points. */
function flipperPad(centre: Point3, yaw: number, width: number, length: number, seed: number): PartList {
  // The height is left out on purpose of the digits: they use fixed heights near the ground, so a
  // pad is meant to be centred at about 0.085, as both calls do. With a half thickness of 0.075
  // its underside then lies at 0.01.
  const [x, , z] = centre;
  return [
    {
      geo: ballGeo(1, 1),
      color: HIDE_DARK,
      pos: centre,
      rot: [0, yaw, 0],
      scale: [width, 0.075, length],
      paint: shadePainter(0.14, seed),
    },
    [-1.5, -0.5, 0.5, 1.5].map((k) => {
      // Yaw 0 points along positive z. The four digits turn by -0.33, -0.11, 0.11 and 0.33 rad
      // from it.
      const [dx, dz] = [Math.sin(yaw + 0.22 * k), Math.cos(yaw + 0.22 * k)];
      // The digit ends at 0.9 of the pad's length, and the claw goes 0.09 beyond.
      const end: Point3 = [x + 0.9 * length * dx, 0.085, z + 0.9 * length * dz];
      return [
        cylSpan([x + 0.1 * length * dx, 0.12, z + 0.1 * length * dz], end, 0.032, HIDE, { r1: 0.02, seg: 4 }),
        coneSpan(end, [end[0] + 0.09 * dx, 0.05, end[2] + 0.09 * dz], 0.02, BRISTLE, { seg: 4 }),
      ];
    }),
  ];
}

/**
 * Group names are put together from the side and must match the bones in the rig. The ball at the
 * wrist sits on the pivot and covers the joint as it bends. The rear pad's yaw of pi - 0.38 * s
 * points it backwards and outwards: for s = 1 the direction is about [0.37, -0.93] in x and z.
 */
function flippers(s: 1 | -1): PartList {
  const side = sideName(s);
  const joint: Ellipsoid = { centre: shoulder(s), radii: [0.3, 0.42, 0.36] };
  return [
    boneGroup(`yuzgec${side}`, [
      { geo: ballGeo(1, 1), color: HIDE, pos: joint.centre, scale: joint.radii, paint: hidePaint(50 + s, 0.4) },
      cylSpan([0.68 * s, 0.66, 0.48], [0.92 * s, 0.26, 0.62], 0.23, HIDE, {
        r1: 0.16,
        seg: 7,
        paint: hidePaint(52 + s, 0),
      }),
      crease(joint, 1.3 * s, 0.2, [0, 1, 0.2], 0.144, 0.0252),
    ]),
    boneGroup(`yuzgec${side}Alt`, [
      { geo: ballGeo(0.17, 0), color: HIDE_DARK, pos: wrist(s), scale: [1, 0.8, 1] },
      flipperPad([1.06 * s, 0.085, 0.86], 0.55 * s, 0.3, 0.46, 60 + s),
    ]),
    boneGroup(`arkaYuzgec${side}`, [
      cylSpan(rearFlipper(s), [0.34 * s, 0.14, -1.62], 0.15, HIDE, { r1: 0.1, paint: hidePaint(70 + s, 0) }),
      flipperPad([0.42 * s, 0.085, -1.86], Math.PI - 0.38 * s, 0.25, 0.42, 80 + s),
    ]),
  ];
}

/**
 * Starts a new Skin with a fixed seed and a count of 0, so a repeated call doesn't carry on from
 * the last one's count. Keep the order of the groups that take the Skin; the jaw and flippers can
 * move freely.
 */
export function walrusParts(): PartList {
  const skin: Skin = { rng: makeRng(5519), painted: 0 };
  return [
    boneGroup('govde', front(skin)),
    boneGroup('arka', rear(skin)),
    boneGroup('boyun', neck(skin)),
    boneGroup('kafa', head(skin)),
    boneGroup('cene', jaw()),
    mirrored(flippers),
  ];
}
