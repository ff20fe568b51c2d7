/*
 * Builds the scorpion's mesh parts and supplies the joint points that its skeleton is made from,
 * so bones and geometry share the same pivots. Points are given in one model space, and
 * buildScorpion puts the parts into groups named after the bones that move them. The glass parts
 * are coloured by a painter that works from normal and position, with a seed to vary the grain.
 * One lump counter runs through trunk and claws, so their lumps draw different seeds.
 */
import { Color } from 'three';
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled, subVec } from '../../../../art/models/points';
import { facetGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { valueNoise3 } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { clamp, smoothstep } from '../../../../core/math';
import { boneGroup } from '../bind';
import { sideName } from '../motion';
import { ball, block, egg, ember } from './kit';

/** The body of the obsidian scorpion: black glass over glowing joints. */

const GLASS = 0x2a2438;
const GLASS_DARK = 0x17131f;
const GLASS_LIGHT = 0x4a4062;
const GLOSS = 0xd4caff;
const GLOW = 0xff6a22;
const CRYSTAL = 0x8a74c8;
const JOINT = 0xff9030;
const CORE = 0xffc04a;
const STING = 0xffec9a;

/**
 * Shared by every painter and only read as blend targets; the colour a painter changes is the one
 * passed to it.
 */
const dark = new Color(GLASS_DARK);
const light = new Color(GLASS_LIGHT);
const gloss = new Color(GLOSS);
const heat = new Color(GLOW);

/** Glass with a sharp highlight from the front and a warm rim from the other side. */
function obsidianPainter(seed = 0, sheen = 1): VertexPainter {
  return (color, n, p) => {
    const w = valueNoise3(p.x * 4.3 + seed, p.y * 4.3, p.z * 4.3 - seed);
    // Upward faces get up to half of the light tone and the noise shifts that either way. The
    // clamp matters on faces that look down, where the first term is 0 and low noise would give a
    // negative blend: w = 0.2 gives -0.105.
    color.lerpColors(dark, light, clamp(smoothstep(0.1, 1, n.y) * 0.5 + (w - 0.5) * 0.35, 0, 1));
    // The weights form a vector of length close to 1, so this is nearly the cosine of the angle to
    // a light at the upper front. The highlight starts at 0.78, which keeps it to a small patch.
    const front = 0.4 * n.x + 0.72 * n.y + 0.56 * n.z;
    color.lerp(gloss, smoothstep(0.78, 0.99, front + (w - 0.5) * 0.2) * 0.8 * sheen);
    // The squared term takes the warm rim away from faces that point straight up or down.
    const rim = -0.62 * n.x + 0.3 * n.y + 0.4 * n.z - 0.3 * n.y * n.y;
    color.lerp(heat, smoothstep(0.5, 0.92, rim + (w - 0.5) * 0.25) * 0.6 * sheen);
    // Heat from below, deliberately independent of sheen. The two blends above scale with it, and
    // a sheen over 1.25 would push the gloss weight past 1.
    color.lerp(heat, smoothstep(0.45, 0.98, -n.y) * 0.16);
  };
}

const glass = (seed: number): Partial<ShapePart> => ({ paint: obsidianPainter(seed) });

/**
 * Segment e runs from point e to point e + 1, and the last point is where the stinger joins. The
 * skeleton places its tail bones on the same points, so moving one shifts mesh and pivot together.
 */
export const SCORPION_TAIL = [
  [0, 0.52, -0.8],
  [0, 0.8, -1.08],
  [0, 1.17, -1.18],
  [0, 1.54, -1.06],
  [0, 1.82, -0.8],
  [0, 1.95, -0.44],
] as const satisfies readonly Point3[];

/** z of hip, knee and tip, from the front pair to the last. */
const LEGS: readonly Point3[] = [
  [0.3, 0.42, 0.62],
  [0.1, 0.12, 0.16],
  [-0.12, -0.24, -0.38],
  [-0.34, -0.58, -0.9],
];

/**
 * Used both for the leg bones and for the start of the leg mesh. Rows run from 0 to 3; the cast
 * hides an undefined entry for other values.
 */
export const scorpionHip = (s: 1 | -1, row: number): Point3 => [0.34 * s, 0.37, (LEGS[row] as Point3)[0]];

/** The left claw is the big one. */
const clawSize = (s: 1 | -1): number => (s > 0 ? 1 : 0.62);

/** The finger that moves sits on the inner side of the hand. */
export function clawJoints(s: 1 | -1): Record<'shoulder' | 'elbow' | 'wrist' | 'hand' | 'finger', Point3> {
  // The scale applies to the reach from the body, not to the shoulder, so both arms attach
  // symmetrically. The left hand lands at x 0.58, z 1.2, the right one at about x -0.47, z 0.94.
  const k = clawSize(s);
  const hand: Point3 = [s * (0.3 + 0.28 * k), 0.43, 0.52 + 0.68 * k];
  return {
    shoulder: [0.3 * s, 0.4, 0.5],
    elbow: [s * (0.3 + 0.4 * k), 0.41, 0.52 + 0.22 * k],
    wrist: [s * (0.3 + 0.32 * k), 0.42, 0.52 + 0.46 * k],
    hand,
    finger: [hand[0] - 0.12 * s * k, 0.43, hand[2] + 0.18 * k],
  };
}

const crystal = (from: Point3, to: Point3, radius: number): ShapePart =>
  coneSpan(from, to, radius, CRYSTAL, { to: GLASS_DARK, seg: 4, glow: 0.22 });

/** Each lump has its own grain. */
function lumpMaker(): (pos: Point3, radii: Point3, rot: Point3) => ShapePart {
  // Counts up with each call, giving seeds 1.7, 3.4 and so on. The grain of a lump therefore
  // depends on the order in which the lumps are made.
  let count = 0;
  return (pos, radii, rot) => egg(pos, radii, GLASS, { rot, ...glass(1.7 * ++count) }, 0);
}

type LumpMaker = ReturnType<typeof lumpMaker>;

/**
 * A half ring of radius 1 stretched to the body's half width and half height, so it arches over
 * the back and leaves the belly free.
 */
const seam = (z: number, sx: number, sy: number): ShapePart => ({
  geo: torusArcGeo(1, 0.028, Math.PI, 6),
  color: GLOW,
  pos: [0, 0.43, z],
  scale: [sx, sy, 1],
  glow: 0.95,
});

const face = (s: 1 | -1, lump: LumpMaker): PartList => [
  lump([0.26 * s, 0.5, 0.36], [0.16, 0.08, 0.2], [0, 0.5 * s, -0.35 * s]),
  crystal([0.3 * s, 0.5, 0.12], [0.5 * s, 0.74, -0.02], 0.05),
  crystal([0.36 * s, 0.48, 0.34], [0.56 * s, 0.62, 0.3], 0.04),
  ember([0.075 * s, 0.6, 0.46], 0.045, JOINT, {}, 1),
  [0, 1, 2].map((k) => ember([s * (0.25 + 0.035 * k), 0.52 - 0.012 * k, 0.58 - 0.05 * k], 0.024, GLOW)),
  coneSpan([0.09 * s, 0.4, 0.62], [0.05 * s, 0.3, 0.78], 0.05, JOINT, { to: GLASS_DARK, glow: 0.5 }),
];

/**
 * Not points, despite the type: each entry is z, half width and half height.
 */
const PLATES: readonly Point3[] = [
  [0.02, 0.45, 0.165],
  [-0.19, 0.47, 0.17],
  [-0.39, 0.44, 0.165],
  [-0.57, 0.38, 0.15],
  [-0.73, 0.3, 0.135],
];

/**
 * Plates reach 0.135 to either side of z and sit about 0.2 apart, so they overlap. The seam at z +
 * 0.105 falls into the joint with the plate in front: for -0.19 that is -0.085, midway to 0.02.
 * The first plate gets none, as trunk adds its own front seam.
 */
const backPlate = ([z, sx, sy]: Point3, a: number): PartList => [
  egg([0, 0.43, z], [sx, sy, 0.135], GLASS, { rot: [-0.14, 0, 0], ...glass(10 + a) }),
  mirrored((s) => crystal([0.8 * sx * s, 0.5, z - 0.02], [s * (sx + 0.16), 0.62 + (a % 2) * 0.06, z - 0.12], 0.04)),
  a > 0 && seam(z + 0.105, 0.93 * sx, 0.96 * sy),
];

const trunk = (lump: LumpMaker): PartList => [
  egg([0, 0.44, 0.3], [0.43, 0.17, 0.38], GLASS, glass(1)),
  lump([0, 0.56, 0.2], [0.2, 0.09, 0.24], [0.1, 0, 0]),
  mirrored((s) => face(s, lump)),
  ember([0, 0.36, 0.64], 0.06, CORE, { scale: [1.6, 0.8, 1], glow: 0.9 }),
  PLATES.map(backPlate),
  seam(0.14, 0.4, 0.15),
  egg([0, 0.33, -0.3], [0.34, 0.09, 0.56], GLOW, { to: CORE, glow: 0.7 }),
  [0.02, -0.19, -0.39, -0.57].map((z, k) => ({
    geo: facetGeo(0.07),
    color: CRYSTAL,
    pos: [0, 0.61 - 0.012 * k, z - 0.02],
    rot: [0.3, 0.6, 0],
    scale: [0.7, 1.5, 1],
    glow: 0.25,
  })),
];

/**
 * Takes e from 0 to 4. The radius shrinks from 0.155 to 0.099, and each segment also narrows
 * towards its far end.
 */
function tailSegment(e: number): PartList {
  const [from, to] = [SCORPION_TAIL[e], SCORPION_TAIL[e + 1]] as [Point3, Point3];
  const r = 0.155 - 0.014 * e;
  const way = subVec(to, from);
  const [, my, mz] = lerpPoint(from, to, 0.5);
  // Dividing by the length makes the vector below a unit one, square to the segment in the yz
  // plane. The sign turns it to the rear on the first three segments and to the front on the last
  // two; segment 0 gives about (-0.71, -0.71). The side crystals are pushed out along it.
  const sign = (e < 3 ? -1 : 1) / Math.hypot(...way);
  const [qy, qz] = [-way[2] * sign, way[1] * sign];
  // A point at fraction k along the segment, moved sideways by x; it places the glowing strips on
  // the flanks.
  const beside = (x: number, k: number): Point3 => addScaled(addScaled(from, way, k), [x, 0, 0]);
  return [
    cylSpan(from, to, r, GLASS, { r1: 0.86 * r, ...glass(30 + e) }),
    ember(from, 0.82 * r, JOINT, { glow: 0.95 }),
    ball(addScaled(from, way, 0.86), 1.08 * r, GLASS, { rot: [0.4, 0, 0], scale: [1.05, 0.8, 0.8], ...glass(40 + e) }),
    mirrored((s) => [
      crystal(
        [0.5 * r * s, my + 0.7 * r * qy, mz + 0.7 * r * qz],
        [s * (r + 0.1), my + (r + 0.16) * qy, mz + (r + 0.16) * qz],
        0.034,
      ),
      cylSpan(beside(0.9 * r * s, 0.25), beside(0.84 * r * s, 0.7), 0.018, GLOW, { seg: 3, glow: 0.9 }),
    ]),
  ];
}

/**
 * Starts at the last tail point, the pivot of igne, and curves forward and down, so a positive
 * turn there swings the tip back under the tail.
 */
const stinger = (): PartList => [
  ember(SCORPION_TAIL[5], 0.1, JOINT, { glow: 0.95 }),
  egg([0, 1.87, -0.2], [0.17, 0.17, 0.23], JOINT, { rot: [0.35, 0, 0], to: CORE, glow: 0.85 }),
  mirrored((s) =>
    egg([0.1 * s, 1.88, -0.22], [0.1, 0.17, 0.22], GLASS, { rot: [0.35, 0, 0.2 * s], ...glass(50 + s) }, 0),
  ),
  block([0.07, 0.05, 0.36], [0, 2.02, -0.22], [0.3, 0, 0], GLASS_DARK),
  cylSpan([0, 1.82, -0.04], [0, 1.7, 0.1], 0.07, STING, { r1: 0.05, seg: 5, to: JOINT, glow: 1 }),
  coneSpan([0, 1.7, 0.1], [0, 1.5, 0.16], 0.05, STING, { glow: 1 }),
  ember([0, 1.44, 0.17], 0.03, STING, { wind: 0.4 }),
];

/** They point into the gap between the fingers. */
const teeth = (from: Point3, to: Point3, inward: number, k: number): PartList =>
  [0.25, 0.5, 0.75].map((f) => {
    const root = lerpPoint(from, to, f);
    // inward is the x direction of the gap. The fixed finger passes -s and the moving one s, so
    // the two rows of teeth face each other.
    const tip = addScaled(root, [0.09 * k * inward, 0, 0.02]);
    return coneSpan(root, tip, 0.03 * k, JOINT, { seg: 4, glow: 0.9 });
  });

/**
 * Holds the forearm, the palm and the fixed outer finger, which all turn with the elbow. The
 * moving finger is built separately because it has a bone of its own.
 */
function hand(s: 1 | -1, lump: LumpMaker): PartList {
  const k = clawSize(s);
  const { elbow, wrist, hand: palm } = clawJoints(s);
  // Offsets from the palm, mirrored by s and scaled by k in x and z only. Callers multiply y by k
  // themselves where the height should shrink with the claw.
  const at = (x: number, y: number, z: number): Point3 => addScaled(palm, [x * s * k, y, z * k]);
  const base = at(0.17, 0, 0.16);
  const knuckle = at(0.2, 0, 0.46);
  return [
    ember(elbow, 0.105 * k, JOINT, { glow: 0.95 }),
    ember(wrist, 0.1 * k, JOINT, { glow: 0.95 }),
    cylSpan(elbow, wrist, 0.09 * k, GLASS, { r1: 0.12 * k, ...glass(62 + s) }),
    egg(palm, [0.27 * k, 0.17 * k, 0.3 * k], GLASS, { rot: [0, 0.25 * s, 0], paint: obsidianPainter(64 + s, 1.2) }),
    lump(at(0.06, 0.13 * k, -0.04), [0.15 * k, 0.07 * k, 0.2 * k], [0, 0.3 * s, 0.3 * s]),
    crystal(at(0.2, 0.05, -0.1), at(0.42, 0.2 * k, -0.24), 0.05 * k),
    crystal(at(0.14, 0.1 * k, -0.2), at(0.24, 0.34 * k, -0.34), 0.045 * k),
    cylSpan(base, knuckle, 0.105 * k, GLASS, { r1: 0.08 * k, seg: 5, ...glass(66 + s) }),
    coneSpan(knuckle, at(0.07, 0, 0.72), 0.08 * k, GLOSS, { to: GLASS_DARK }),
    teeth(base, knuckle, -s, k),
    block(
      [0.05 * k, 0.05 * k, 0.26 * k],
      [palm[0] + 0.02 * s * k, palm[1], palm[2] + 0.24 * k],
      [0, 0.1 * s, 0],
      CORE,
      {
        glow: 0.95,
      },
    ),
  ];
}

/**
 * Built in its shut position. On the left claw its tip ends at x 0.56, beside the fixed finger's
 * tip at 0.65, so opening has to turn it inward, away from the hand.
 */
function finger(s: 1 | -1): PartList {
  const k = clawSize(s);
  const base = clawJoints(s).finger;
  const knuckle = addScaled(base, [-0.03 * s, 0, 0.28], k);
  return [
    ember(base, 0.085 * k, JOINT, { glow: 0.95 }),
    cylSpan(base, knuckle, 0.085 * k, GLASS, { r1: 0.065 * k, ...glass(68 + s) }),
    coneSpan(knuckle, addScaled(base, [0.1 * s, 0, 0.52], k), 0.065 * k, GLOSS, { to: GLASS_DARK }),
    teeth(base, knuckle, s, k),
  ];
}

/**
 * One group per joint, shoulder to finger. The upper arm starts thicker than k alone would make
 * it, 0.085 instead of 0.062 on the right, and tapers to the scaled width at the elbow.
 */
function claw(s: 1 | -1, lump: LumpMaker): PartList {
  const k = clawSize(s);
  const { shoulder, elbow } = clawJoints(s);
  const side = sideName(s);
  return [
    boneGroup(`kol${side}`, [
      cylSpan(shoulder, elbow, 0.1 * (0.6 + 0.4 * k), GLASS, { r1: 0.09 * k, ...glass(60 + s) }),
      crystal(addScaled(elbow, [0, 0.06, -0.06]), addScaled(elbow, [0.14 * s * k, 0.24 * k, -0.1]), 0.04 * k),
    ]),
    boneGroup(`onKol${side}`, hand(s, lump)),
    boneGroup(`kiskac${side}`, finger(s)),
  ];
}

/**
 * The foot ends on the ground at x = 1 while the hip sits at 0.34. That reach of 0.66 is what the
 * pose code divides the body's drop by to keep the feet down, so the two must change together.
 */
function leg(s: 1 | -1, a: number): PartList {
  const [, z2, z3] = LEGS[a] as Point3;
  const hip = scorpionHip(s, a);
  const knee: Point3 = [0.7 * s, 0.68 - 0.02 * a, z2];
  // Its z lies 70 percent of the way from knee to tip: in the front row 0.42 and 0.62 give 0.56.
  const ankle: Point3 = [0.93 * s, 0.3, (z2 + z3) / 2 + 0.2 * (z3 - z2)];
  return [
    cylSpan(hip, knee, 0.075, GLASS, { r1: 0.06, seg: 5, ...glass(70 + a) }),
    ember(knee, 0.07, JOINT, { glow: 0.95 }),
    ball(addScaled(knee, [0.02 * s, 0.04, 0]), 0.085, GLASS, {
      rot: [0.5, 0, 0],
      scale: [1, 0.6, 1],
      ...glass(75 + a),
    }),
    cylSpan(knee, ankle, 0.06, GLASS, { r1: 0.045, ...glass(80 + a) }),
    ember(ankle, 0.045, GLOW, { glow: 0.9 }),
    coneSpan(ankle, [s, 0, z3], 0.045, GLOSS, { to: GLASS_DARK, seg: 4 }),
    crystal(addScaled(knee, [0, 0.03, 0]), addScaled(knee, [0.1 * s, 0.2, -0.04]), 0.03),
  ];
}

/**
 * The group names are composed at run time and have to match the bone list of the creature, from
 * kuyruk1 to kuyruk5 and bacak1 to bacak4 with a side name.
 */
export function buildScorpion(): PartList {
  const lump = lumpMaker();
  return [
    boneGroup('govde', trunk(lump)),
    [0, 1, 2, 3, 4].map((e) => boneGroup(`kuyruk${e + 1}`, tailSegment(e))),
    boneGroup('igne', stinger()),
    mirrored((s) => claw(s, lump)),
    mirrored((s) => LEGS.map((_, a) => boneGroup(`bacak${a + 1}${sideName(s)}`, leg(s, a)))),
  ];
}
