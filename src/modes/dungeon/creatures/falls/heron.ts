/*
 * Builds and animates a tall wading bird with two attacks. The joint points of neck, legs and
 * wings are defined once and used both for the geometry and for the bone pivots, so shape and
 * skeleton stay aligned. pose first collects a few scalars such as curl, pitch, open and crouch,
 * lets the attack replace most of them, adds the hit, blends in death, and then spreads them over
 * the bones. The legs are the exception: poseLegs assigns their rotations early, and crouchLegs
 * and the death tilt add to them later.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, petalFan, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { orientedLeaf, shadePainter, skinPainter } from '../kit';
import { curve, SIDES, type Side, sideName } from '../motion';
import { hitShake } from '../track';
import { pathSlice, type Ring, sweptTube } from '../tubes';

/** A tall wader that has put reeds, a flower and a charm on; it stabs, or leaps with beating wings. */

const PLUMAGE = 0x86a6cc;
const LIGHT = 0xf6f8fc;
const LIGHT_SHADE = 0xdfe5f2;
const FEATHER = 0x6487b8;
const FLIGHT = 0x3f5a8c;
const DARK = 0x1d2440;
const BILL = 0xf6a431;
const COVERT_SHADE = 0xb8611c;
const REED = 0x86ac4c;
const REED_ROOT = 0x4a7a34;
const REED_HEAD = 0x7a4526;
const FLOWER = 0xff78b2;
const PENDANT = 0x5fe0d2;
const STRING = 0xc8a060;
const LEG = 0xe8a23c;
const LEG_JOINT = 0xd98a22;
const CLAW = 0x3a2c20;

/** From the breast up to the head. */
const NECK: readonly Ring[] = [
  [0, 1.4, 0.2, 0.18],
  [0, 1.54, 0.32, 0.118],
  [0, 1.8, 0.42, 0.092],
  [0, 2.05, 0.31, 0.082],
  [0, 2.26, 0.31, 0.08],
];

/**
 * Drops the radius of a ring. Rings 1 to 3 are the pivots of the neck bones and ring 4 that of the
 * head, so editing NECK moves tubes and pivots together, but the head's own parts have fixed
 * coordinates. The cast hides a bad index from the type check; an index outside 0 to 4 would throw
 * at the destructuring.
 */
const neckPoint = (i: number): Point3 => {
  const [x, y, z] = NECK[i] as Ring;
  return [x, y, z];
};

/**
 * s = 1 is the Sol side, at positive x, and -1 the Sag side. The knee lies behind both hip and
 * ankle, so the leg folds backwards.
 */
const hip = (s: 1 | -1): Point3 => [0.13 * s, 1.15, -0.05];
const knee = (s: 1 | -1): Point3 => [0.14 * s, 0.6, -0.16];
const ankle = (s: 1 | -1): Point3 => [0.145 * s, 0.05, -0.05];
/**
 * At rest the wing points back along the body, from z = 0.24 to -0.3. Opening it in pose therefore
 * means turning it outwards about y.
 */
const wingRoot = (s: 1 | -1): Point3 => [0.28 * s, 1.52, 0.24];
const wingWrist = (s: 1 | -1): Point3 => [0.33 * s, 1.44, -0.3];

const bodyPaint = skinPainter(PLUMAGE, LIGHT, { lo: -0.25, hi: 0.55, seed: 3, freq: 2.2 });
const billPaint = shadePainter(0.1, 4, 5);

/**
 * Each segment gets its own painter, seeded with its start index, so the pattern differs from one
 * segment to the next.
 */
function neckTube(from: number, to: number): ShapePart {
  const paint = skinPainter(LIGHT, LIGHT_SHADE, { lo: -0.8, hi: 0.4, seed: from });
  return { geo: sweptTube(pathSlice(NECK, from, to, 3), 8), color: LIGHT, paint };
}

function reed(from: Point3, to: Point3, size = 1, sway = 0.5): PartList {
  // The stem takes the first 60 percent of the length, the thick head the next 30 and the thin tip
  // the rest. size scales the thickness only, not the length. The stem's wind rises from 0 at the
  // root to the sway that the head uses, so the foot stays fixed and the pieces don't part.
  const middle = lerpPoint(from, to, 0.6);
  const top = lerpPoint(from, to, 0.9);
  return [
    cylSpan(from, middle, 0.014 * size, REED, { r1: 0.011 * size, to: REED_ROOT, seg: 4, wind: [0, sway] }),
    cylSpan(middle, top, 0.042 * size, REED_HEAD, { r1: 0.036 * size, to: 0x9a6232, wind: sway }),
    coneSpan(top, to, 0.012 * size, 0xc9b070, { seg: 4, wind: sway }),
  ];
}

function plumes(): PartList {
  return [
    [-0.14, -0.07, 0, 0.07, 0.14].map((e, j) => {
      // The distance from the middle shortens the outer plumes. The centre one hangs from y = 1.4
      // to 1.02, the outermost from about 1.36 to 1.15. Odd ones end 0.05 higher, which breaks up
      // the lower edge.
      const out = Math.abs(e);
      const from: Point3 = [e, 1.4 - 0.3 * out, 0.47 - 0.5 * out];
      const to: Point3 = [1.5 * e, 1.02 + 0.9 * out + 0.05 * (j % 2), 0.42 - 0.6 * out];
      return orientedLeaf(from, to, 0.1, j % 2 ? LIGHT : LIGHT_SHADE, [2 * e, 0.2, 1], { to: LIGHT, wind: [0, 0.35] });
    }),
    [-0.16, -0.06, 0.06, 0.16].map((e, j) => {
      // Here too the inner plumes reach further: z = -0.76 for the inner pair against -0.66 for
      // the outer.
      const out = Math.abs(e);
      const to: Point3 = [1.3 * e, 1.36 - 0.04 * (j % 2), -0.82 + out];
      const color = j % 2 ? PLUMAGE : FEATHER;
      const look = { to: PLUMAGE, wind: [0, 0.25] } as const;
      return orientedLeaf([e, 1.6 - 0.5 * out, -0.1], to, 0.14, color, [e, 1, -0.2], look);
    }),
    [-0.1, 0.1].map((e) =>
      orientedLeaf([e, 1.12, -0.28], [1.4 * e, 1, -0.6], 0.13, LIGHT, [e, -1, 0], { to: LIGHT_SHADE }),
    ),
  ];
}

function body(): PartList {
  // Continues the back of the body ball in the same paint and tapers to a closed end, where the
  // tail feathers start.
  const rump = sweptTube(
    [
      [0, 1.36, -0.36, 0.2],
      [0, 1.34, -0.56, 0.13],
      [0, 1.31, -0.72, 0.06],
    ],
    7,
    { capB: true },
  );
  // The lowest piece of the neck, rings 0 to 1, belongs to the body and not to boyun1. It stays
  // still when the neck bends, and the ball at ring 1 hides the seam.
  return [
    {
      geo: ballGeo(1, 2),
      color: PLUMAGE,
      pos: [0, 1.36, -0.04],
      rot: [-0.3, 0, 0],
      scale: [0.3, 0.3, 0.52],
      paint: bodyPaint,
    },
    {
      geo: ballGeo(1, 1),
      color: LIGHT,
      pos: [0, 1.42, 0.27],
      scale: [0.23, 0.27, 0.23],
      paint: skinPainter(LIGHT, LIGHT_SHADE, { seed: 5 }),
    },
    { geo: rump, color: PLUMAGE, paint: bodyPaint },
    { geo: sweptTube(pathSlice(NECK, 0, 1, 2), 8), color: LIGHT },
    plumes(),
  ];
}

function necklace(): PartList {
  // Look of the two pendant leaves. The lower one points up and ends at y = 1.315, just above the
  // 1.3 where the upper one ends, so they overlap and read as one charm.
  const charm = { d: 0.02, glow: 0.55 };
  const flat: Point3 = [1.05, 0, 0];
  return [
    {
      geo: torusArcGeo(0.128, 0.013, Math.PI * 2, 10),
      color: STRING,
      pos: [0, 1.58, 0.345],
      rot: [-0.95, 0, 0],
    },
    { geo: petalFan(0.1, 6, 0.5), color: FLOWER, pos: [0, 1.5, 0.475], rot: flat },
    { geo: petalFan(0.065, 5, 1.2), color: 0xffc4e0, pos: [0, 1.503, 0.482], rot: [1.05, 0.5, 0] },
    { geo: ballGeo(0.026, 0), color: 0xffe066, pos: [0, 1.512, 0.5], glow: 0.9 },
    cylSpan([0.085, 1.55, 0.43], [0.1, 1.42, 0.47], 0.006, STRING, { seg: 3 }),
    orientedLeaf([0.1, 1.425, 0.47], [0.1, 1.3, 0.485], 0.075, PENDANT, [0.2, 0, 1], charm),
    orientedLeaf([0.1, 1.25, 0.49], [0.1, 1.315, 0.485], 0.08, PENDANT, [0.2, 0, 1], charm),
    { geo: ballGeo(0.01, 0), color: DARK, pos: [0.115, 1.385, 0.492] },
  ];
}

function neck(): PartList {
  // Three dark marks down the first neck segment, alternating between x = -0.03 and 0.03. Each
  // starts 0.1 in front of the neck's centre line, which puts it on the front surface.
  const throat = [0.25, 0.5, 0.75].map((f, j) => {
    const [, y, z] = lerpPoint(neckPoint(1), neckPoint(2), f);
    const x = j % 2 ? 0.03 : -0.03;
    return orientedLeaf([x, y + 0.03, z + 0.1], [x, y - 0.05, z + 0.06], 0.035, DARK, [0, 0.5, 1], { d: 0.012 });
  });
  // A ball about as wide as the tube at that ring fills the gap that would open on the outside of
  // a bend.
  const joint = (i: number, radius: number): ShapePart => {
    return { geo: ballGeo(radius, 1), color: LIGHT, pos: neckPoint(i) };
  };
  // Each segment goes to the bone at its lower end, so turning a bone swings its segment and all
  // that follows. Necklace and throat marks ride on the first.
  return [
    boneGroup('boyun1', [joint(1, 0.118), neckTube(1, 2), necklace(), throat]),
    boneGroup('boyun2', [joint(2, 0.093), neckTube(2, 3)]),
    boneGroup('boyun3', [joint(3, 0.084), neckTube(3, 4)]),
  ];
}

/**
 * The pupil is smaller than the iris but set further out: it reaches x = 0.153 against 0.143, so
 * it shows in front.
 */
const face = (s: 1 | -1): PartList => [
  orientedLeaf([0.095 * s, 2.335, 0.52], [0.1 * s, 2.39, 0.16], 0.075, DARK, [s, 0.35, 0], { d: 0.02 }),
  { geo: ballGeo(0.038, 1), color: 0xffd23a, pos: [0.105 * s, 2.325, 0.475], glow: 0.75 },
  { geo: ballGeo(0.019, 0), color: 0x0c0c14, pos: [0.134 * s, 2.325, 0.49] },
  { geo: boxGeo(0.03, 0.05, 0.1), color: DARK, pos: [0.075 * s, 2.3, 0.545], rot: [0, 0.3 * s, 0] },
];

/**
 * Shared by both halves of the bill so that their cross-sections match when it is closed.
 */
const BILL_SWEEP = { up: [0, 1, 0], w: 0.85, capB: true } as const;

function head(): PartList {
  const bill = sweptTube(
    [
      [0, 2.306, 0.5, 0.062],
      [0, 2.292, 0.8, 0.046],
      [0, 2.268, 1.15, 0.027],
      [0, 2.246, 1.43, 0.004],
    ],
    4,
    BILL_SWEEP,
  );
  return [
    { geo: ballGeo(0.082, 1), color: LIGHT, pos: neckPoint(4) },
    { geo: ballGeo(1, 1), color: LIGHT, pos: [0, 2.3, 0.4], scale: [0.115, 0.115, 0.175] },
    { geo: ballGeo(1, 1), color: DARK, pos: [0, 2.385, 0.385], scale: [0.085, 0.05, 0.15] },
    mirrored(face),
    { geo: bill, color: BILL, paint: billPaint },
    { geo: boxGeo(0.012, 0.012, 0.16), color: DARK, pos: [0, 2.343, 0.72], rot: [0.05, 0, 0] },
  ];
}

/**
 * Kept apart from head() because it hangs on its own bone. The first ring sits exactly on the
 * pivot of cene, so the bill opens at its root. It ends at z = 1.37, a little short of the upper
 * half at 1.43.
 */
function lowerBill(): ShapePart {
  const geo = sweptTube(
    [
      [0, 2.262, 0.5, 0.046],
      [0, 2.25, 0.8, 0.034],
      [0, 2.236, 1.12, 0.02],
      [0, 2.228, 1.37, 0.004],
    ],
    4,
    BILL_SWEEP,
  );
  return { geo, color: 0xffb85a };
}

/**
 * All pieces start within a few hundredths of the sorguc pivot, so raising the crest turns it
 * about its root instead of lifting it off the head.
 */
const crest = (): PartList => [
  reed([0, 2.39, 0.3], [0, 2.58, -0.36], 0.9),
  reed([0.03, 2.385, 0.3], [0.15, 2.5, -0.28], 0.75),
  reed([-0.03, 2.385, 0.3], [-0.13, 2.47, -0.24], 0.7),
  orientedLeaf([0, 2.38, 0.3], [0.06, 2.36, -0.2], 0.07, DARK, [0, 1, 0], { to: FLIGHT, wind: [0, 0.4] }),
  orientedLeaf([0, 2.38, 0.3], [-0.07, 2.33, -0.12], 0.06, FLIGHT, [0, 1, 0], { to: DARK, wind: [0, 0.4] }),
];

function wing(s: 1 | -1): PartList {
  const [root, wrist] = [wingRoot(s), wingWrist(s)];
  const up: Point3 = [s, 0.25, 0];
  // from and to are offsets from at, not positions, so the same feather shape can be repeated
  // along the arm.
  const feather = (at: Point3, from: Point3, to: Point3, width: number, color: number, below: number, d: number) =>
    orientedLeaf(addScaled(at, from), addScaled(at, to), width, color, up, { to: below, d });
  const coverts = [0, 1, 2].map((j) => {
    const from: Point3 = [0.05 * s, 0.05 - 0.02 * j, 0.06 - 0.09 * j];
    const to: Point3 = [0.08 * s, -0.1 - 0.02 * j, -0.1 - 0.09 * j];
    return feather(root, from, to, 0.13, BILL, COVERT_SHADE, 0.03);
  });
  // Five stations from root to wrist, both included, each with a short feather over a long one.
  // For s = 1 and j = 2 the station is at y = 1.48, z = -0.03 and the long feather ends near y =
  // 1.08, z = -0.59. Length grows slightly towards the wrist.
  const along = [0, 1, 2, 3, 4].map((j) => {
    const at = lerpPoint(root, wrist, j / 4);
    const low: Point3 = [0.02 * s, -0.38 - 0.012 * j, -0.5 - 0.03 * j];
    return [
      feather(at, [0.04 * s, -0.02, 0], [0.05 * s, -0.2, -0.3], 0.18, FEATHER, PLUMAGE, 0.03),
      feather(at, [0.02 * s, -0.1, -0.05], low, 0.17, FLIGHT, PLUMAGE, 0.03),
    ];
  });
  // The tips turn from backwards to downwards: the first ends 0.1 below and 0.66 behind the wrist,
  // the last 0.44 below and 0.36 behind.
  const primaries = [0, 1, 2, 3, 4].map((j) => {
    const to: Point3 = [0.02 * s, -0.1 - 0.085 * j, -0.66 + 0.075 * j];
    return feather(wrist, [0.005 * s, -0.03 * j, -0.01 * j], to, 0.13, DARK, FLIGHT, 0.028);
  });
  // The outer feathers go to a second bone at the wrist, so pose can bend them further than the
  // arm. The small ball covers that joint.
  const name = `kanat${sideName(s)}`;
  return [
    boneGroup(name, [
      {
        geo: ballGeo(1, 1),
        color: PLUMAGE,
        pos: [0.3 * s, 1.46, 0.08],
        rot: [-0.3, 0, 0],
        scale: [0.07, 0.15, 0.24],
      },
      cylSpan(root, wrist, 0.05, PLUMAGE, { r1: 0.04, seg: 5 }),
      coverts,
      along,
    ]),
    boneGroup(`${name}Uc`, [primaries, { geo: ballGeo(0.045, 0), color: PLUMAGE, pos: wrist }]),
  ];
}

const tail = (): PartList => [
  [-0.12, 0, 0.12].map((e, j) =>
    orientedLeaf([0.4 * e, 1.33, -0.6], [1.4 * e, 1.14 + 0.05 * (j % 2), -1.04], 0.15, PLUMAGE, [e, 1, -0.3], {
      to: FLIGHT,
    }),
  ),
  [-2, -1, 0, 1, 2].map((e) => {
    // The middle reed stands highest and reaches furthest back, ending at y = 1.64, z = -1.42; the
    // outer two end at y = 1.38, z = -1.22 and are 16 percent thinner.
    const out = Math.abs(e);
    const end: Point3 = [0.2 * e, 1.38 + 0.13 * (2 - out), -1.42 + 0.1 * out];
    return reed([0.025 * e, 1.34, -0.62], end, 1 - 0.08 * out, 0.45);
  }),
  [-1.5, -0.5, 0.5, 1.5].map((e) => {
    const end: Point3 = [0.22 * e, 1.2 + 0.04 * Math.abs(e), -1.3 + 0.08 * Math.abs(e)];
    return orientedLeaf([0, 1.33, -0.62], end, 0.075, REED, [0, 1, 0.2], { to: REED_ROOT, wind: [0, 0.6] });
  }),
];

/**
 * Angle 0 points forward along z. The height of the given point is ignored, since the toe runs at
 * fixed heights near the ground. With angle 0.12 and length 0.34 from the left ankle it ends near
 * x = 0.186, z = 0.288, and the claw adds another 0.05.
 */
function toe([x, , z]: Point3, angle: number, length: number): PartList {
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const end: Point3 = [x + length * sin, 0.028, z + length * cos];
  return [
    cylSpan([x, 0.045, z], end, 0.024, LEG, { r1: 0.017, seg: 5 }),
    coneSpan(end, [end[0] + 0.05 * sin, 0.02, end[2] + 0.05 * cos], 0.014, CLAW, { seg: 4 }),
  ];
}

function leg(s: 1 | -1): PartList {
  const side = sideName(s);
  const [x] = hip(s);
  const foot = ankle(s);
  // Thigh, shin and foot are separate groups, split at the points that serve as their pivots. The
  // foot has three toes fanned 0.5 apart around a slightly outward direction and a short one
  // behind.
  return [
    boneGroup(`bacak${side}`, [
      {
        geo: ballGeo(1, 1),
        color: LIGHT,
        to: FEATHER,
        pos: [x, 1.07, -0.05],
        rot: [0.15, 0, 0],
        scale: [0.1, 0.21, 0.13],
      },
      cylSpan([x, 0.98, -0.06], knee(s), 0.042, LEG, { r1: 0.03 }),
    ]),
    boneGroup(`bacak${side}Alt`, [
      { geo: ballGeo(0.046, 1), color: LEG_JOINT, pos: knee(s) },
      cylSpan(knee(s), foot, 0.03, LEG, { r1: 0.026 }),
    ]),
    boneGroup(`ayak${side}`, [
      { geo: ballGeo(0.036, 0), color: LEG_JOINT, pos: [foot[0], 0.05, foot[2]] },
      toe(foot, 0.12 * s - 0.5, 0.3),
      toe(foot, 0.12 * s, 0.34),
      toe(foot, 0.12 * s + 0.5, 0.3),
      toe(foot, Math.PI + 0.3 * s, 0.15),
    ]),
  ];
}

/**
 * Keys are attack progress. Both attacks hit halfway through their duration (0.85 of 1.7 and 0.6
 * of 1.2), and the fast downward sweep of the wings ends at 0.5 to match, so change hitAt and
 * these keys together. Every curve starts and ends at 0, the neutral value.
 */
const LEAP = {
  pitch: curve([0, 0], [0.34, -0.32], [0.42, -0.34], [0.5, 0.26, 'hizli'], [0.72, 0.16], [1, 0]),
  open: curve([0, 0], [0.3, 1, 'yavas'], [0.74, 1], [1, 0]),
  sweep: curve([0, 0], [0.36, -0.45], [0.42, -0.5], [0.5, 0.95, 'hizli'], [0.62, 0.7], [0.8, 0.3], [1, 0]),
  lift: curve([0, 0], [0.36, 0.75], [0.5, -0.3, 'hizli'], [0.7, 0.1], [1, 0]),
  neck: curve([0, 0], [0.36, 0.7], [0.5, 0.2], [1, 0]),
  tail: curve([0, 0], [0.36, 0.5], [0.5, -0.2], [1, 0]),
  height: curve([0, 0], [0.3, 0], [0.43, 0.34, 'yavas'], [0.52, 0.04, 'hizli'], [1, 0]),
  ahead: curve([0, 0], [0.36, -0.12], [0.5, 0.5, 'hizli'], [0.75, 0.4], [1, 0]),
  crouch: curve([0, 0], [0.26, 0.5], [0.4, 0], [0.52, 0.45], [0.75, 0.15], [1, 0]),
  bill: curve([0, 0], [0.36, 0.3], [0.7, 0.25], [1, 0]),
};

/**
 * The neck snaps from 1.05 to -1 between 0.42 and 0.5, which is about a tenth of a second in a 1.2
 * second attack. The bill opens briefly around 0.48 and is shut again by 0.54.
 */
const STAB = {
  neck: curve([0, 0], [0.34, 1, 'yavas'], [0.42, 1.05], [0.5, -1, 'hizli'], [0.62, -0.92], [1, 0]),
  pitch: curve([0, 0], [0.34, -0.14], [0.42, -0.16], [0.5, 0.42, 'hizli'], [0.64, 0.36], [1, 0]),
  crouch: curve([0, 0], [0.38, 0.2], [0.5, 0.6, 'hizli'], [0.66, 0.5], [1, 0]),
  ahead: curve([0, 0], [0.38, -0.1], [0.5, 0.5, 'hizli'], [0.7, 0.4], [1, 0]),
  open: curve([0, 0], [0.38, 0.12], [0.5, 0.32], [0.7, 0.2], [1, 0]),
  crest: curve([0, 0], [0.38, 0.9], [0.5, -0.2], [1, 0]),
  tail: curve([0, 0], [0.38, -0.2], [0.5, 0.5], [1, 0]),
  bill: curve([0, 0], [0.42, 0], [0.48, 0.16], [0.54, 0], [1, 0]),
};

/**
 * The legs give way first. The topple starts at 0.26, just before sag is complete at 0.32, and
 * dips to 0.95 once for a small bounce. Both stay at 1, so the bird remains down.
 */
const FALL = {
  sag: curve([0, 0], [0.32, 1, 'hizli'], [1, 1]),
  topple: curve([0, 0], [0.26, 0], [0.68, 1, 'hizli'], [0.8, 0.95], [0.9, 1], [1, 1]),
};

/**
 * Narrows the bone map to the leg bones, so the leg helpers can't touch any other bone by mistake.
 */
type LegBones = BoneMap<`bacak${Side}` | `bacak${Side}Alt` | `ayak${Side}`>;

/**
 * Assigns the rotations instead of adding, so it has to run before crouchLegs and before the fall
 * tilts the feet; called later, it would wipe out their work.
 */
function poseLegs(bones: LegBones, walk: number, phase: number): void {
  for (const [side, s] of SIDES) {
    // The legs run half a cycle apart, so one is lifted while the other stands.
    const angle = s === 1 ? phase : phase + Math.PI;
    const lift = Math.max(0, Math.cos(angle));
    const swing = 0.36 * walk * Math.sin(angle);
    // With lift at 0 the three rotations cancel (-swing, 0, +swing), which keeps the standing foot
    // flat while the body passes over it. At full lift and full walk they sum to 0.34 - 1 + 0.95 =
    // 0.29, so the raised foot hangs slightly toes down.
    bones[`bacak${side}`].rotation.x = -swing + 0.34 * walk * lift;
    bones[`bacak${side}Alt`].rotation.x = -walk * lift;
    bones[`ayak${side}`].rotation.x = 0.95 * walk * lift + swing * (1 - lift);
  }
}

/**
 * The amounts 0.45, -0.9 and 0.45 add up to 0, so the knee folds and the foot keeps its angle to
 * the ground.
 */
function crouchLegs(bones: LegBones, crouch: number): void {
  for (const [side] of SIDES) {
    bones[`bacak${side}`].rotation.x += 0.45 * crouch;
    bones[`bacak${side}Alt`].rotation.x -= 0.9 * crouch;
    bones[`ayak${side}`].rotation.x += 0.45 * crouch;
  }
}

/**
 * Wings, legs, neck and tail all hang from govde, so its pitch tilts the whole bird, feet
 * included. In pose, atkKind 1 plays the leap and any other kind the stab.
 */
export const sazBalikcili = defineCreature({
  name: 'Saz Balıkçılı',
  tier: 'seçkin',
  desc: 'Sazlıkların uzun bacaklı avcısı. Sorgucuna saz, boynuna çiçek takar; gagasını mızrak gibi kullanır.',
  color: PLUMAGE,
  edge: 0xd6e8ff,
  radius: 0.8,
  height: 2.5,
  hp: 560,
  speed: 3,
  stride: 4.5,
  dissolveScale: 2.6,
  attacks: [
    { name: 'Gaga Mızrağı', duration: 1.2, hitAt: 0.6, range: 3.2, damage: 28, area: 0.8 },
    { name: 'Kanat Fırtınası', duration: 1.7, hitAt: 0.85, range: 3.2, damage: 36, area: 2.4 },
  ],
  death: 1.5,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 1.3, -0.05]],
    ['boyun1', 'govde', neckPoint(1)],
    ['boyun2', 'boyun1', neckPoint(2)],
    ['boyun3', 'boyun2', neckPoint(3)],
    ['kafa', 'boyun3', neckPoint(4)],
    ['cene', 'kafa', [0, 2.262, 0.5]],
    ['sorguc', 'kafa', [0, 2.385, 0.3]],
    ['kanatSol', 'govde', wingRoot(1)],
    ['kanatSolUc', 'kanatSol', wingWrist(1)],
    ['kanatSag', 'govde', wingRoot(-1)],
    ['kanatSagUc', 'kanatSag', wingWrist(-1)],
    ['kuyruk', 'govde', [0, 1.33, -0.6]],
    ['bacakSol', 'govde', hip(1)],
    ['bacakSolAlt', 'bacakSol', knee(1)],
    ['ayakSol', 'bacakSolAlt', ankle(1)],
    ['bacakSag', 'govde', hip(-1)],
    ['bacakSagAlt', 'bacakSag', knee(-1)],
    ['ayakSag', 'bacakSagAlt', ankle(-1)],
  ],
  // neck, wing and leg return lists already bound to their bones, so they are not wrapped again.
  build: () => [
    boneGroup('govde', body()),
    neck(),
    boneGroup('kafa', head()),
    boneGroup('cene', lowerBill()),
    boneGroup('sorguc', crest()),
    mirrored(wing),
    boneGroup('kuyruk', tail()),
    mirrored(leg),
  ],
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, boyun1, boyun2, boyun3, kafa, kuyruk } = bones;
    const breath = Math.sin(1.6 * t);
    // Above 0 it draws the neck back, below 0 it throws it forward.
    let curl = -0.18 * alert + 0.16 * walk * Math.sin(2 * phase + 0.6) + 0.03 * breath;
    // Base values for standing and walking. The attack branches below overwrite several of them,
    // whereas the hit block adds to whatever is left.
    let pitch = 0.08 * walk + 0.012 * breath;
    // The slow glance around fades out as the bird becomes alert or walks.
    let look = 0.55 * Math.sin(0.45 * t) * (1 - alert) * (1 - walk);
    let nod = 0.05 * Math.sin(0.8 * t + 1) + 0.08 * alert;
    let bill = 0.02;
    let open = 0;
    let sweep = 0;
    let lift = 0;
    let fallen = 0;
    let crouch = 0;
    // The second term is above 0 only near the top of the sine, so the crest flicks up by at most
    // 0.3 for about a seventh of each cycle.
    let crestUp = 0.55 * alert + 3 * Math.max(0, Math.sin(0.7 * t) - 0.9);
    let tailUp = 0.04 * breath + 0.25 * alert;
    let bob = 0.07 * walk * Math.abs(Math.sin(phase));
    poseLegs(bones, walk, phase);
    if (atk > 0 && atkKind === 1) {
      pitch = LEAP.pitch(atk);
      open = LEAP.open(atk);
      sweep = LEAP.sweep(atk);
      lift = LEAP.lift(atk);
      curl = LEAP.neck(atk);
      crestUp = 0.8;
      tailUp = LEAP.tail(atk);
      // The root is offset with +=, so it must be at its rest position when pose is called.
      kok.position.y += LEAP.height(atk);
      kok.position.z += LEAP.ahead(atk);
      crouch = LEAP.crouch(atk);
      bill = 0.02 + LEAP.bill(atk);
    } else if (atk > 0) {
      curl = STAB.neck(atk);
      pitch = STAB.pitch(atk);
      crouch = STAB.crouch(atk);
      kok.position.z += STAB.ahead(atk);
      open = STAB.open(atk);
      crestUp = STAB.crest(atk);
      tailUp = STAB.tail(atk);
      bill = 0.02 + STAB.bill(atk);
      // The gaze goes straight ahead, so the bill points at what the thrust is aimed along.
      look = 0;
    }
    if (hit > 0) {
      pitch -= 0.14 * hit;
      curl += 0.5 * hit;
      open += 0.3 * hit;
      boyun2.rotation.z += 0.25 * hitShake(hit, 14);
    }
    if (dead > 0) {
      const sag = FALL.sag(dead);
      fallen = FALL.topple(dead);
      // Takes the larger value, so dying in mid-attack doesn't make the bird stand up first.
      crouch = Math.max(crouch, 0.9 * sag);
      // The neck first sags back, then fades to a fixed -0.55, stretched out, whatever curl was
      // before.
      curl = (curl + 0.6 * sag) * (1 - fallen) - 0.55 * fallen;
      pitch = 0.12 * sag * (1 - fallen);
      open = Math.max(open, 0.35 * sag + 0.15 * fallen);
      bill = 0.02 + 0.3 * sag;
      crestUp = -0.3 * fallen;
      tailUp = -0.2 * fallen;
      look = 0;
      nod = 0.3 * fallen;
      // Tips the bird by about 86 degrees towards negative x, its Sag side. The offsets below
      // raise it so that the body rests on the ground and shift it back towards where it stood.
      kok.rotation.z = 1.5 * fallen;
      kok.position.y += 0.36 * fallen;
      kok.position.x += 0.5 * fallen;
      boyun1.rotation.z = -0.25 * fallen;
      boyun3.rotation.z = -0.2 * fallen;
      bones.bacakSol.rotation.z = 0.25 * fallen;
      kuyruk.scale.x = 1 - 0.45 * fallen;
      bob = 0;
    }
    if (crouch > 0) {
      crouchLegs(bones, crouch);
      // At crouch 1 the folded legs span about 0.9 in height instead of 1.1, so lowering the root
      // by 0.2 keeps the feet on the ground.
      bob += 0.2 * crouch;
    }
    // Fades out during the fall, because a bird on its side no longer stands on its legs.
    kok.position.y -= bob * (1 - fallen);
    govde.rotation.x = pitch;

    const back = Math.max(0, curl);
    const ahead = Math.max(0, -curl);
    // Drawn back, the joints turn against each other and form an S; thrown forward, all three turn
    // the same way. A curl of 1 gives -0.25, -0.6 and 0.55, and a curl of -1 gives 0.75, 0.9 and
    // 0.1. The head then takes off their sum, 1.75 in the second case.
    const first = -0.25 * back + 0.75 * ahead;
    const second = -0.6 * back + 0.9 * ahead;
    const third = 0.55 * back + 0.1 * ahead;
    boyun1.rotation.x = first;
    boyun2.rotation.x = second;
    boyun3.rotation.x = third;
    boyun3.rotation.y = 0.4 * look;
    // The head stays level whatever the neck does.
    kafa.rotation.set(-(first + second + third) - 0.55 * Math.max(0, pitch) + nod + 0.12 * ahead, 0.6 * look, 0);
    bones.cene.rotation.x = bill;
    bones.sorguc.rotation.x = crestUp;
    kuyruk.rotation.set(tailUp, 0.07 * Math.sin(1.1 * t) + 0.1 * walk * Math.sin(phase) - 0.5 * fallen, 0);
    for (const [side, s] of SIDES) {
      // Added after the walk and crouch rotations, so the toes go limp on top of them.
      bones[`ayak${side}`].rotation.x += 1.1 * fallen;
      // It falls onto its right wing.
      const spread = s === 1 ? open : open * (1 - fallen);
      const wingBone = bones[`kanat${side}`];
      // With this order the wing is swung out about y first and then raised about z, so lift acts
      // on the opened wing.
      wingBone.rotation.order = 'ZYX';
      // The factor s mirrors both turns. A spread of 1 swings the wing out by 1.45, nearly square
      // to the body. In the fall the Sag wing's spread goes to 0, so it lies folded under the
      // bird.
      wingBone.rotation.set(0, -s * (1.45 * spread + 0.85 * sweep + 0.015 * breath), s * (0.6 * lift + 0.12 * spread));
      // The outer feathers follow only the forward part of the sweep, so they don't bend further
      // on the backswing.
      bones[`kanat${side}Uc`].rotation.y = -s * (0.25 * spread + 0.3 * Math.max(0, sweep));
    }
  },
});
