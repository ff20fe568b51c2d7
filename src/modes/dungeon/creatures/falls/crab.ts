/*
 * Builds the parts, bone table and poses of a crab that carries a garden on its back. Parts are
 * placed in model coordinates and grouped under bone names, and the bones pivot on the same joint
 * points, so shape and skeleton have to change together. One seeded random source runs through the
 * garden and the big pincer, which makes the order of those calls part of the shape. A pose lays
 * idle motion, attack, hit and fall over one another in that order, then sets the limbs from the
 * result.
 */
import type { Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import {
  ballGeo,
  bladeGeometry,
  boulderGeometry,
  boxGeo,
  cylGeo,
  domeGeo,
  noisyRock,
  petalFan,
  torusArcGeo,
} from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { gradientPainter, rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type BoneMap, defineCreature } from '../def';
import { orientedLeaf, type SkinPaint, type SurfaceFrame, shadePainter, skinPainter, surfaceFrame } from '../kit';
import { curve, SIDES, type Side, sideName } from '../motion';
import { hitShake } from '../track';
import { sweptTube } from '../tubes';

/** A crab under a garden: a mossy boulder with ferns, flowers and a snail that rides along. */

const CARAPACE = 0xdf6238;
const DETAIL = 0xf4dcb4;
const JOINT = 0x9a3626;
const CLAW_TIP = 0x46292c;
const EYE = 0xffd04a;
const BOULDER = 0xa4aca2;
const BOULDER_SHADE = 0x5b6763;
const STONE = 0xb9bdb0;
const STONE_SHADE = 0x767e78;
const WEED = 0x6aa84a;
const WEED_LIGHT = 0x86bc4e;
const WEED_ROOT = 0x2f6238;
const SNAIL = 0xf2dca0;
const SPIRAL = 0xffd7a0;

/**
 * Centre and radii of the carapace's ellipsoid; the rim spikes are placed on it as well, so they
 * follow when it changes.
 */
const SHELL: Point3 = [0, 0.56, 0.02];
const SHELL_RADII: Point3 = [0.8, 0.28, 0.68];
/**
 * The surface on which the garden is planted. The large boulder is centred here but has a rough
 * shape of its own, so plants and stones are sunk a little to hide gaps.
 */
const ROCK: Point3 = [0, 0.86, -0.06];
const ROCK_RADII: Point3 = [0.66, 0.4, 0.58];

/**
 * Joints of the big arm, on the +x side. Each is both a bone's pivot and the centre of a joint
 * ball, so the ball stays in place while the limb turns about it.
 */
const SHOULDER: Point3 = [0.56, 0.5, 0.42];
const ELBOW: Point3 = [0.74, 0.5, 0.82];
const FINGER: Point3 = [0.72, 0.76, 1.44];
const SMALL_SHOULDER: Point3 = [-0.5, 0.47, 0.42];
const SMALL_ELBOW: Point3 = [-0.68, 0.47, 0.74];
const SMALL_FINGER: Point3 = [-0.64, 0.56, 1.08];

interface CrabLeg {
  /** Where its hip sits along the rim. */
  readonly z: number;
  /** Forward of straight sideways, in radians. */
  readonly turn: number;
  readonly reach: number;
}

/**
 * From front to back. The position in this list gives the leg its number in the bone names,
 * starting from 1, so the count has to agree with `NUMBERS`.
 */
const LEGS: readonly CrabLeg[] = [
  { z: 0.26, turn: 0.42, reach: 0.94 },
  { z: 0.06, turn: 0.1, reach: 1 },
  { z: -0.16, turn: -0.26, reach: 1 },
  { z: -0.36, turn: -0.68, reach: 0.9 },
];

/**
 * The options come last, so a caller can replace the spots or even the seed.
 */
const shellPaint = (seed: number, options: SkinPaint = {}): VertexPainter =>
  skinPainter(0xe36a3e, 0xf0b684, { spot: 0xffc088, seed, ...options });

const onRock = (azimuth: number, elevation: number, offset: number): SurfaceFrame =>
  surfaceFrame(ROCK, ROCK_RADII, azimuth, elevation, offset);

/**
 * Lays a leg out in a vertical plane through its hip, turned by `turn`. For the front left knee,
 * 0.38 * 0.94 is 0.357 outwards, which puts it near [0.906, 0.74, 0.406]. Reach stretches only the
 * horizontal distance, so the heights are equal for all legs and each tip ends at 0.015, just over
 * the ground.
 */
function legJoints(s: 1 | -1, { z, turn, reach }: CrabLeg): [hip: Point3, knee: Point3, ankle: Point3, tip: Point3] {
  const at = (out: number, y: number): Point3 => {
    const far = out * reach;
    return [s * (0.58 + far * Math.cos(turn)), y, z + far * Math.sin(turn)];
  };
  return [at(0, 0.5), at(0.38, 0.74), at(0.66, 0.34), at(0.8, 0.015)];
}

/**
 * Passed through the calls that plant the garden. Both fields change as they are used, so adding,
 * removing or moving a call changes what the later ones make.
 */
interface Garden {
  readonly rng: Rng;
  stones: number;
}

function stone(garden: Garden, azimuth: number, elevation: number, radius: number, squash = 0.36): ShapePart {
  const geo = noisyRock(radius, garden.rng, { jitter: 0.22, squash });
  // The running count is the seed, so the stones are painted differently: 1, 2, 3 in the order of
  // the calls.
  const paint = gradientPainter(STONE_SHADE, STONE, ++garden.stones);
  // Sunk into the rock by 12% of its radius, about 0.04 for the largest.
  return { geo, color: STONE, pos: onRock(azimuth, elevation, -0.12 * radius).pos, paint };
}

function fern(azimuth: number, elevation: number, size = 1): ShapePart[] {
  const { pos } = onRock(azimuth, elevation, -0.02);
  return Array.from({ length: 7 }, (_, j) => {
    // Seven leaves 0.9 apart come to 6.3, about a full turn. The azimuth shifts the start, so
    // ferns in different places don't look alike.
    const angle = 0.9 * j + azimuth;
    const out: Point3 = [0.34 * Math.cos(angle), 0.26 + 0.09 * (j % 2), 0.34 * Math.sin(angle)];
    return orientedLeaf(pos, addScaled(pos, out, size), 0.14 * size, j % 2 ? 0x8ecb5a : 0x6fb24a, [0, 1, 0], {
      to: 0x3f7a3a,
      wind: [0, 0.55],
    });
  });
}

function grass({ rng }: Garden, azimuth: number, elevation: number, size = 1): ShapePart[] {
  const { pos } = onRock(azimuth, elevation, -0.02);
  return Array.from({ length: 5 }, (_, j) => {
    // Five blades at 1.26 also go once round. Each draws its own height from the garden's random
    // numbers, so changing the count of blades alters what is drawn after them.
    const turn = 1.26 * j;
    return {
      geo: bladeGeometry(0.26 * size * (0.8 + 0.4 * rng()), 0.06 * size, 0.1 * size),
      color: 0xb8d86a,
      to: 0x4f8f3a,
      pos: addScaled(pos, [0.04 * Math.cos(turn), 0, 0.04 * Math.sin(turn)]),
      rot: [0, turn, 0],
      wind: [0, 0.9],
    };
  });
}

/**
 * Head and centre take the same 0.5 of wind as the upper end of the stem, so that they sway along
 * with it and don't come off.
 */
function flower(azimuth: number, elevation: number, color: number, radius = 0.07): PartList {
  const { pos } = onRock(azimuth, elevation, -0.01);
  const up = (y: number): Point3 => addScaled(pos, [0, y, 0]);
  return [
    cylSpan(pos, up(0.13), 0.011, 0x5fa648, { seg: 4, wind: [0, 0.5] }),
    { geo: petalFan(radius, 5, 0.35), color, pos: up(0.135), rot: [0, 3 * azimuth, 0], wind: 0.5 },
    { geo: ballGeo(0.32 * radius, 0), color: 0xffd84a, pos: up(0.15), wind: 0.5, glow: 0.4 },
  ];
}

function barnacle(azimuth: number, elevation: number, size = 1): PartList {
  const { pos, n, quat } = onRock(azimuth, elevation, 0.01);
  // The dark opening is moved out along the surface normal by slightly more than half the height
  // of the cone, 0.026 against 0.025, so that it shows on top.
  return [
    { geo: cylGeo(0.022 * size, 0.05 * size, 0.05 * size, 6), color: DETAIL, pos, quat },
    { geo: cylGeo(0.016 * size, 0.016 * size, 0.012, 6), color: 0x3a3430, pos: addScaled(pos, n, 0.026 * size), quat },
  ];
}

/**
 * Hangs straight down by `length`, while x and z grow by 6% to keep the lower end off the rock's
 * side. The leaf faces outwards, away from the middle of the model.
 */
function weed(azimuth: number, elevation: number, length: number, width: number, color = WEED): ShapePart {
  const [x, y, z] = onRock(azimuth, elevation, 0).pos;
  const end: Point3 = [1.06 * x, y - length, 1.06 * z];
  return orientedLeaf([x, y, z], end, width, color, [x, 0.2, z], { to: WEED_ROOT, wind: [0, 0.5] });
}

function rocks(rng: Rng): ShapePart[] {
  const paint = (moss: number, seed: number): VertexPainter => rockPainter(BOULDER_SHADE, BOULDER, { moss, seed });
  const rock = (sx: number, sy: number, sz: number, pos: Point3, turn: number, moss: number, seed: number) => ({
    geo: boulderGeometry(rng, { sx, sy, sz, rough: 0.25 }),
    color: BOULDER,
    pos,
    rot: [0, turn, 0] as Point3,
    paint: paint(moss, seed),
  });
  // Made before the two smaller rocks below, so it draws the first random numbers of the garden.
  const large = boulderGeometry(rng, { sx: 0.68, sy: 0.46, sz: 0.6, rough: 0.22, detail: 2, flatTop: 0.7 });
  return [
    { geo: large, color: BOULDER, pos: ROCK, rot: [0, 0.3, 0], paint: paint(0.7, 4) },
    rock(0.3, 0.24, 0.28, [-0.3, 1.02, -0.26], 1, 0.8, 9),
    rock(0.2, 0.16, 0.2, [0.42, 0.96, -0.3], 2, 0.4, 12),
  ];
}

/**
 * Azimuths in pairs of opposite sign, so that both sides match. The range from -0.38 to 0.38 stays
 * free of spikes.
 */
const RIM = [-1.25, -0.95, -0.65, -0.38, 0.38, 0.65, 0.95, 1.25, 1.75, -1.75, 2.3, -2.3] as const;

const rimSpikes = (): ShapePart[] =>
  RIM.map((azimuth, j) => {
    const { pos, n } = surfaceFrame(SHELL, SHELL_RADII, azimuth, 0.12, -0.02);
    // Follows only the horizontal part of the normal and rises by a fixed 0.06, so that all the
    // spikes lean upwards alike.
    const end: Point3 = [pos[0] + 0.13 * n[0], pos[1] + 0.06, pos[2] + 0.13 * n[2]];
    return coneSpan(pos, end, 0.045 - 0.008 * (j % 2), DETAIL, { to: JOINT, seg: 4 });
  });

/**
 * To mirror a part, x and the turns about y and z change sign with `s`, while the tilt about x
 * stays.
 */
const mouth = (s: 1 | -1): PartList => [
  {
    geo: boxGeo(0.1, 0.17, 0.05),
    color: DETAIL,
    pos: [0.058 * s, 0.43, 0.64],
    rot: [-0.18, 0, -0.08 * s],
    paint: shadePainter(0.06, 5),
  },
  { geo: boxGeo(0.05, 0.1, 0.04), color: JOINT, pos: [0.15 * s, 0.46, 0.625], rot: [-0.18, 0.3 * s, -0.2 * s] },
  cylSpan([0.09 * s, 0.56, 0.64], [0.2 * s, 0.62, 0.86], 0.012, JOINT, { seg: 4 }),
  { geo: ballGeo(0.02, 0), color: DETAIL, pos: [0.2 * s, 0.62, 0.86] },
];

/**
 * The calls that take the garden must keep their order: the rocks draw first, then the stones,
 * then the tufts of grass. The other plants draw nothing from it, so they can be moved freely.
 */
function body(garden: Garden): PartList {
  return [
    {
      geo: ballGeo(1, 2),
      color: CARAPACE,
      pos: SHELL,
      scale: SHELL_RADII,
      paint: shellPaint(1, { lo: -0.5, hi: 0.2 }),
    },
    {
      geo: ballGeo(1, 1),
      color: DETAIL,
      pos: [0, 0.4, -0.04],
      scale: [0.5, 0.14, 0.46],
      paint: shadePainter(0.08, 3),
    },
    rocks(garden.rng),
    rimSpikes(),
    mirrored(mouth),
    stone(garden, 0.4, 1.25, 0.34),
    stone(garden, -2.2, 0.9, 0.3, 0.3),
    stone(garden, 2.6, 0.7, 0.22, 0.34),
    fern(-2.4, 1.05, 1.15),
    fern(2.2, 0.75, 0.8),
    fern(-0.9, 0.62, 0.6),
    grass(garden, 1.2, 1.1),
    grass(garden, -0.3, 1, 0.8),
    grass(garden, 3, 1, 0.9),
    flower(0.75, 0.82, 0xffffff),
    flower(1.7, 1.15, 0xff9ac4, 0.075),
    flower(-1.4, 1.1, 0xffe27a, 0.06),
    flower(-0.2, 1.35, 0xffffff, 0.06),
    barnacle(0.5, 0.25),
    barnacle(0.68, 0.36, 0.8),
    barnacle(0.36, 0.42, 0.7),
    barnacle(-1.5, 0.3),
    barnacle(-1.7, 0.42, 0.75),
    barnacle(2.9, 0.3, 0.9),
    weed(1.9, 0.25, 0.3, 0.13),
    weed(2.5, 0.2, 0.4, 0.14, WEED_LIGHT),
    weed(-2.7, 0.22, 0.34, 0.13),
    weed(3.14, 0.18, 0.26, 0.12, WEED_LIGHT),
    weed(-1.1, 0.3, 0.2, 0.1),
  ];
}

/**
 * Serves both as the origin of the snail's parts and as the pivot of its bone, so the snail turns
 * on its spot on the rock.
 */
const SNAIL_AT = onRock(0.95, 0.98, 0).pos;

function snail(): PartList {
  const at = (x: number, y: number, z: number): Point3 => addScaled(SNAIL_AT, [x, y, z]);
  return [
    cylSpan(at(-0.13, 0.025, -0.03), at(0.12, 0.03, 0.05), 0.036, SNAIL, { r1: 0.03 }),
    { geo: ballGeo(0.04, 1), color: SNAIL, pos: at(0.14, 0.05, 0.06) },
    {
      geo: ballGeo(0.105, 1),
      color: 0xff8e7c,
      to: 0xd85a48,
      pos: at(-0.03, 0.12, 0),
      rot: [0, -0.35, 0],
      scale: [1, 1, 0.6],
    },
    mirrored((e) => [
      {
        geo: torusArcGeo(0.06, 0.016, 1.6 * Math.PI, 9),
        color: SPIRAL,
        pos: at(-0.03 + 0.022 * e, 0.12, 0.06 * e),
        rot: [0, -0.35, 0.6],
      },
      { geo: ballGeo(0.022, 0), color: SPIRAL, pos: at(-0.03 + 0.024 * e, 0.12, 0.066 * e) },
      cylSpan(at(0.15, 0.07, 0.06 + 0.012 * e), at(0.2, 0.16, 0.07 + 0.045 * e), 0.008, SNAIL, { seg: 4 }),
      { geo: ballGeo(0.016, 0), color: 0x2a2a30, pos: at(0.2, 0.165, 0.07 + 0.045 * e) },
    ]),
  ];
}

/**
 * The stalk starts at the pivot of its eye bone, [0.17, 0.6, 0.53] on the left. Moving one without
 * the other would make the stalk swing about a point outside its foot.
 */
const eye = (s: 1 | -1): PartList => [
  cylSpan([0.17 * s, 0.6, 0.53], [0.2 * s, 0.97, 0.66], 0.034, CARAPACE, { r1: 0.028, to: JOINT }),
  { geo: ballGeo(0.088, 1), color: EYE, pos: [0.2 * s, 1.01, 0.67], glow: 0.65 },
  { geo: boxGeo(0.12, 0.036, 0.04), color: 0x1c1206, pos: [0.2 * s, 1.01, 0.745] },
  { geo: domeGeo(0.096, 8, 2), color: JOINT, pos: [0.2 * s, 1.03, 0.665], rot: [-0.5, 0, -0.2 * s] },
];

function leg(s: 1 | -1, entry: CrabLeg, j: number): PartList {
  const [hip, knee, ankle, tip] = legJoints(s, entry);
  // Halfway between hip and knee; the small spike on the upper leg stands there.
  const middle = addScaled(addScaled([0, 0, 0], hip, 0.5), knee, 0.5);
  const rough = { lo: -0.6, hi: 0.1 };
  // Must give the same names as `LEG_BONES`, or the parts find no bone. The lower half has a bone
  // of its own, with `Alt` at the end.
  const name = `bacak${sideName(s)}${j + 1}`;
  return [
    boneGroup(name, [
      { geo: ballGeo(0.092, 1), color: JOINT, pos: hip },
      cylSpan(hip, knee, 0.08, CARAPACE, { r1: 0.06, paint: shellPaint(20 + j, rough) }),
      coneSpan(addScaled(middle, [0, 0.05, 0]), addScaled(middle, [0, 0.16, 0]), 0.03, DETAIL, { seg: 4 }),
    ]),
    boneGroup(`${name}Alt`, [
      { geo: ballGeo(0.074, 1), color: JOINT, pos: knee },
      cylSpan(knee, ankle, 0.062, CARAPACE, { r1: 0.048, paint: shellPaint(30 + j, rough) }),
      { geo: ballGeo(0.05, 0), color: JOINT, pos: ankle },
      coneSpan(ankle, tip, 0.048, CLAW_TIP, { to: CARAPACE }),
    ]),
  ];
}

/**
 * `up` is 1 for teeth on the lower jaw and -1 for those on the finger. A tooth is 1.7 times as
 * long as its radius, so one of 0.05 is 0.085 long.
 */
const tooth = (y: number, z: number, r: number, up: 1 | -1): ShapePart =>
  coneSpan([0.72, y, z], [0.72, y + 1.7 * r * up, z + 0.01], r, DETAIL, { seg: 4 });

/**
 * Holds the lower, fixed half of the pincer with the palm; the upper half moves on its own bone.
 * The stone on top uses the garden's random source, after the body is done with it.
 */
function bigPalm(rng: Rng): PartList {
  const jaw = sweptTube(
    [
      [0.72, 0.42, 1.42, 0.17],
      [0.72, 0.37, 1.66, 0.14],
      [0.72, 0.36, 1.88, 0.095],
      [0.72, 0.4, 2.04, 0.04],
    ],
    7,
    { w: 0.85, up: [0, 1, 0] },
  );
  const bump = (dx: number, y: number, z: number, r: number): ShapePart => {
    return { geo: ballGeo(r, 0), color: DETAIL, pos: [0.72 + dx, y, z], scale: [1, 0.7, 1] };
  };
  const hanging = { to: WEED_ROOT, wind: [0, 0.4] } as const;
  return [
    { geo: ballGeo(0.125, 1), color: JOINT, pos: ELBOW },
    cylSpan(ELBOW, [0.72, 0.54, 1.02], 0.105, CARAPACE, { r1: 0.17, seg: 7, paint: shellPaint(41) }),
    {
      geo: ballGeo(1, 2),
      color: CARAPACE,
      pos: [0.72, 0.58, 1.3],
      scale: [0.25, 0.33, 0.42],
      paint: shellPaint(42, { lo: -0.7, hi: 0, spotAmount: 0.9 }),
    },
    { geo: jaw, color: JOINT, paint: shellPaint(43, { lo: -0.7, hi: 0 }) },
    coneSpan([0.72, 0.39, 1.98], [0.72, 0.47, 2.13], 0.055, DETAIL),
    tooth(0.5, 1.62, 0.05, 1),
    tooth(0.47, 1.76, 0.045, 1),
    tooth(0.45, 1.88, 0.038, 1),
    bump(0.06, 0.9, 1.2, 0.05),
    bump(-0.08, 0.88, 1.34, 0.042),
    bump(0.1, 0.84, 1.46, 0.036),
    bump(0.24, 0.66, 1.2, 0.04),
    bump(0.25, 0.56, 1.4, 0.034),
    {
      geo: noisyRock(0.2, rng, { jitter: 0.22, squash: 0.3 }),
      color: STONE,
      pos: [0.7, 0.88, 1.12],
      paint: gradientPainter(STONE_SHADE, STONE, 31),
    },
    orientedLeaf([0.52, 0.8, 1.1], [0.42, 0.5, 1.08], 0.12, WEED, [-1, 0.2, 0], hanging),
    orientedLeaf([0.54, 0.78, 1.3], [0.43, 0.56, 1.32], 0.1, WEED_LIGHT, [-1, 0.2, 0], hanging),
    { geo: torusArcGeo(0.12, 0.03, Math.PI * 2, 9), color: CLAW_TIP, pos: [0.72, 0.53, 1], scale: [1.25, 1.5, 1] },
  ];
}

/**
 * Modelled closed. Its front tooth ends at 0.7 - 0.085 = 0.615 and the one below at 0.5 + 0.085 =
 * 0.585, so they nearly meet when the finger isn't turned. Opening is left to the pose.
 */
function bigFinger(): PartList {
  const finger = sweptTube(
    [
      [0.72, 0.77, 1.42, 0.16],
      [0.72, 0.84, 1.66, 0.135],
      [0.72, 0.78, 1.9, 0.09],
      [0.72, 0.64, 2.04, 0.04],
    ],
    7,
    { w: 0.85, up: [0, 1, 0] },
  );
  return [
    { geo: ballGeo(0.13, 1), color: JOINT, pos: FINGER, scale: [0.85, 1, 1] },
    { geo: finger, color: CARAPACE, paint: shellPaint(44, { lo: -0.9, hi: -0.3 }) },
    coneSpan([0.72, 0.66, 2], [0.72, 0.53, 2.1], 0.05, DETAIL),
    tooth(0.7, 1.62, 0.05, -1),
    tooth(0.68, 1.77, 0.045, -1),
    tooth(0.65, 1.9, 0.036, -1),
  ];
}

const smallArm = (): PartList => [
  boneGroup('kolKucuk', [
    { geo: ballGeo(0.085, 1), color: JOINT, pos: SMALL_SHOULDER },
    cylSpan(SMALL_SHOULDER, SMALL_ELBOW, 0.07, CARAPACE, { r1: 0.06, paint: shellPaint(50) }),
  ]),
  boneGroup('penseKucuk', [
    { geo: ballGeo(0.075, 0), color: JOINT, pos: SMALL_ELBOW },
    cylSpan(SMALL_ELBOW, [-0.64, 0.5, 0.92], 0.06, CARAPACE, { r1: 0.075 }),
    {
      geo: ballGeo(1, 1),
      color: CARAPACE,
      pos: [-0.64, 0.5, 1.02],
      scale: [0.1, 0.125, 0.17],
      paint: shellPaint(51, { lo: -0.7, hi: 0 }),
    },
    coneSpan([-0.64, 0.45, 1.1], [-0.64, 0.47, 1.38], 0.055, DETAIL, { to: JOINT }),
  ]),
  boneGroup('parmakKucuk', coneSpan(SMALL_FINGER, [-0.64, 0.5, 1.38], 0.05, DETAIL, { to: CARAPACE })),
];

/**
 * The fixed seed gives the same crab on each build, and the count of stones starts afresh. The
 * body has to be built before the palm, since both draw from the one source.
 */
function build(): PartList {
  const garden: Garden = { rng: makeRng(311), stones: 0 };
  return [
    boneGroup('govde', body(garden)),
    boneGroup('salyangoz', snail()),
    mirrored((s) => boneGroup(`goz${sideName(s)}`, eye(s))),
    mirrored((s) => LEGS.map((entry, j) => leg(s, entry, j))),
    boneGroup('kolBuyuk', [
      { geo: ballGeo(0.13, 1), color: JOINT, pos: SHOULDER },
      cylSpan(SHOULDER, ELBOW, 0.115, CARAPACE, { r1: 0.1, seg: 7, paint: shellPaint(40) }),
    ]),
    boneGroup('penseBuyuk', bigPalm(garden.rng)),
    boneGroup('parmakBuyuk', bigFinger()),
    smallArm(),
  ];
}

/** Overhead with the big pincer. */
const SLAM = {
  raise: curve([0, 0], [0.4, 1.6, 'yavas'], [0.5, 1.65], [0.57, -0.02, 'hizli'], [0.74, 0], [1, 0]),
  fold: curve([0, 1], [0.32, 0.15], [0.57, 0], [0.76, 0.05], [1, 1]),
  swing: curve([0, 0], [0.4, 0.3], [0.57, 0.55], [0.76, 0.5], [1, 0]),
  pitch: curve([0, 0], [0.4, -0.2], [0.5, -0.22], [0.57, 0.16, 'hizli'], [0.76, 0.1], [1, 0]),
  roll: curve([0, 0], [0.4, 0.05], [0.57, -0.04], [1, 0]),
  open: curve([0, 0.1], [0.3, 0.5], [0.5, 0.05], [1, 0.1]),
  ahead: curve([0, 0], [0.4, -0.2], [0.57, 0.5, 'hizli'], [0.8, 0.4], [1, 0]),
  sink: curve([0, 0], [0.57, 0], [0.62, 0.07], [0.8, 0.03], [1, 0]),
};

/** From the side, the finger snapping shut. */
const SNIP = {
  fold: curve([0, 1], [0.24, 0.8], [0.44, 0, 'hizli'], [0.62, 0.08], [1, 1]),
  swing: curve([0, 0], [0.44, 0.5], [0.62, 0.45], [1, 0]),
  open: curve([0, 0.1], [0.24, 0.9], [0.4, 0.95], [0.46, 0, 'hizli'], [0.72, 0.04], [1, 0.1]),
  yaw: curve([0, 0], [0.24, 0.32], [0.44, -0.28, 'hizli'], [0.66, -0.2], [1, 0]),
  raise: curve([0, 0], [0.24, 0.25], [0.44, 0], [1, 0]),
  ahead: curve([0, 0], [0.24, -0.16], [0.44, 0.45, 'hizli'], [0.7, 0.32], [1, 0]),
};

/**
 * Down by half of the time, a small bounce back to 0.86, then at rest from 0.78. That is just
 * before 0.8, where the creature starts to dissolve, so it doesn't fade in mid-bounce.
 */
const falls = curve([0, 0], [0.5, 1, 'hizli'], [0.64, 0.86], [0.78, 1], [1, 1]);

const NUMBERS = [1, 2, 3, 4] as const;

type LegBone = `bacak${Side}${(typeof NUMBERS)[number]}`;

/** Neighbours step in turn; a standing leg twitches now and then. */
function poseLegs(
  bones: BoneMap<LegBone | `${LegBone}Alt`>,
  t: number,
  walk: number,
  phase: number,
  pitch: number,
  splay: number,
): void {
  for (const [side, s] of SIDES) {
    for (const number of NUMBERS) {
      const j = number - 1;
      // Each leg is half a turn and 0.35 behind its neighbour, and the two sides are half a turn
      // apart. The extra 0.35 keeps the legs from moving in two stiff groups.
      const angle = phase + Math.PI * j + (s === 1 ? 0 : Math.PI) + 0.35 * j;
      // Only the top of the sine gets past 0.94, so the twitch is short and at most 5 * 0.06 =
      // 0.3, which lifts the leg by 0.075 radians. The offsets for leg and side keep them from
      // twitching together.
      const twitch = 5 * Math.max(0, Math.sin(0.9 * t + 1.9 * j + s) - 0.94);
      const lift = 0.4 * walk * Math.max(0, Math.cos(angle)) + 0.25 * twitch;
      const name: LegBone = `bacak${side}${number}`;
      // While the cosine is positive the leg is lifted and its sine rises, which carries the foot
      // forwards; on the ground it goes back and pushes. The signs with `s` make both sides do the
      // same in mirror image.
      bones[name].rotation.set(0, -s * 0.4 * walk * Math.sin(angle), s * (lift + 0.42 * splay));
      // The lower half bends back by half of the lift, so the foot doesn't swing out as far as the
      // upper leg alone would take it.
      bones[`${name}Alt`].rotation.z = -s * (0.5 * lift - 0.12 * splay);
    }
    if (pitch >= 0) continue;
    // Rearing back, its front legs hold on to the ground.
    bones[`bacak${side}1`].rotation.z -= 2.2 * pitch * s;
    bones[`bacak${side}2`].rotation.z -= 1.2 * pitch * s;
  }
}

/**
 * Comes from the same joints as the leg parts, so pivots and shapes agree. Each upper bone stands
 * before its lower one, because the skeleton needs a parent before its children; the list must
 * also follow `govde` in the table.
 */
const LEG_BONES = LEGS.flatMap((entry, j) =>
  SIDES.flatMap(([side, s]) => {
    const [hip, knee] = legJoints(s, entry);
    const name = `bacak${side}${j + 1}` as LegBone;
    return [
      [name, 'govde', hip],
      [`${name}Alt`, name, knee],
    ] as const;
  }),
);

/**
 * The blow has to land where its curve strikes: 0.44 of 1 second for the snip, and 1.026 / 1.8 =
 * 0.57 for the slam. Changing a duration therefore means changing `hitAt` or the keys as well. The
 * order of the attacks counts too, since the pose picks the slam by its index, 1.
 */
export const kayaYengeci = defineCreature({
  name: 'Taşkabuk Yengeç',
  tier: 'normal',
  desc: 'Sırtında yosunlu bir kaya bahçesi taşır; eğreltiler, çiçekler, bir de yolcu salyangoz. Koca kıskacı taşı kırar.',
  color: CARAPACE,
  edge: 0xffd9a0,
  radius: 1,
  height: 1.5,
  hp: 240,
  speed: 3,
  stride: 8,
  dissolveScale: 2.8,
  attacks: [
    { name: 'Yan Kıskaç', duration: 1, hitAt: 0.44, range: 2.1, damage: 16, area: 1 },
    { name: 'Kıskaç Balyozu', duration: 1.8, hitAt: 1.026, range: 2.4, damage: 24, area: 2 },
  ],
  death: 1.4,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', [0, 0.5, 0]],
    ['salyangoz', 'govde', SNAIL_AT],
    ['gozSol', 'govde', [0.17, 0.6, 0.53]],
    ['gozSag', 'govde', [-0.17, 0.6, 0.53]],
    ...LEG_BONES,
    ['kolBuyuk', 'govde', SHOULDER],
    ['penseBuyuk', 'kolBuyuk', ELBOW],
    ['parmakBuyuk', 'penseBuyuk', FINGER],
    ['kolKucuk', 'govde', SMALL_SHOULDER],
    ['penseKucuk', 'kolKucuk', SMALL_ELBOW],
    ['parmakKucuk', 'penseKucuk', SMALL_FINGER],
  ],
  build,
  // Gathers most of the motion in local values and writes them to the bones at the end, so that a
  // later stage can replace or add to an earlier one. Positions are changed with += and -= because
  // they start at rest, not at zero.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { kok, govde, gozSol, gozSag } = bones;
    const breath = Math.sin(1.8 * t);
    let pitch = 0;
    let roll = 0.06 * walk * Math.sin(phase);
    let yaw = 0;
    let fold = 1;
    // Now and then the pincer opens a little by itself: the sine counts only above 0.8, which adds
    // at most 1.6 * 0.2 = 0.32 to the 0.1 it keeps at rest.
    let open = 0.1 + 1.6 * Math.max(0, Math.sin(0.8 * t) - 0.8) + 0.45 * alert;
    let raise = 0.3 * alert;
    let smallOpen = 0.25 + 0.18 * Math.sin(4.2 * t);
    let swing = 0;
    let splay = 0;
    // Taking the absolute sine makes the body bob twice in each round of the gait.
    govde.position.y += 0.014 * breath + 0.035 * walk * Math.abs(Math.sin(phase));
    // It walks half sideways.
    kok.rotation.y = 0.5 * walk;
    const look = 0.1 * walk * Math.sin(2 * phase);
    // The eyes run on different speeds and offsets, so that they wander apart, while `look` turns
    // them in opposite directions during a walk.
    gozSol.rotation.set(0.12 * Math.sin(1.3 * t) - 0.25 * alert + look, 0, -0.08 + 0.16 * Math.sin(0.9 * t));
    gozSag.rotation.set(0.12 * Math.sin(1.1 * t + 2) - 0.25 * alert - look, 0, 0.08 + 0.16 * Math.sin(0.7 * t + 1));
    bones.salyangoz.rotation.y = 0.25 * Math.sin(0.5 * t);
    // Progress is 0 when no attack runs, so the kind left over from the last one has no effect.
    // During an attack the curves replace fold, opening and raise, and the alert stance with them;
    // they start and end near the idle values, so there is little to jump.
    if (atk > 0 && atkKind === 1) {
      raise = SLAM.raise(atk);
      fold = SLAM.fold(atk);
      swing = SLAM.swing(atk);
      pitch = SLAM.pitch(atk);
      roll += SLAM.roll(atk);
      open = SLAM.open(atk);
      // Moves the root back by 0.2 while the pincer rises, then 0.5 ahead as it comes down. The
      // creature's place in the world doesn't change.
      kok.position.z += SLAM.ahead(atk);
      govde.position.y -= SLAM.sink(atk);
      smallOpen = 0.9;
    } else if (atk > 0) {
      fold = SNIP.fold(atk);
      swing = SNIP.swing(atk);
      open = SNIP.open(atk);
      yaw = SNIP.yaw(atk);
      raise = SNIP.raise(atk);
      kok.position.z += SNIP.ahead(atk);
    }
    // Added on top of whatever the crab is doing, so a hit in mid-attack tips it back without
    // breaking off the blow.
    if (hit > 0) {
      pitch -= 0.12 * hit;
      roll += 0.12 * hitShake(hit, 15);
      gozSol.rotation.x += 0.6 * hit;
      gozSag.rotation.x += 0.6 * hit;
    }
    // Comes after the attack and the hit, so its values win wherever it assigns them. Death has
    // already ended any attack, so no lunge is left over. Fully fallen, the body lies 0.2 lower,
    // the big pincer is half unfolded, at 0.45, and its finger stands open at 0.6.
    if (dead > 0) {
      const fall = falls(dead);
      splay = fall;
      govde.position.y -= 0.2 * fall;
      roll = 0.07 * fall;
      fold = 1 - 0.55 * fall;
      open = 0.1 + 0.5 * fall;
      raise = -0.04 * fall;
      smallOpen = 0.25 + 0.5 * fall;
      gozSol.rotation.set(1.2 * fall, 0, -0.5 * fall);
      gozSag.rotation.set(fall, 0, 0.7 * fall);
    }
    govde.rotation.set(pitch, yaw, roll);
    // Tilting would push the low end of the body towards the ground. Raising the root by what a
    // point 0.78 from the pivot drops makes up for it, about 0.17 at a pitch of -0.22.
    kok.position.y += 0.78 * Math.abs(Math.sin(pitch));
    poseLegs(bones, t, walk, phase, pitch, splay);
    // A fold of 1 holds the pincer bent in front of the crab, and 0 stretches the arm out for a
    // blow. A positive raise needs a negative turn about x to lift the arm.
    bones.kolBuyuk.rotation.set(-raise, 0.18 * fold - swing, 0);
    bones.penseBuyuk.rotation.set(-0.12 * raise, -1.18 * fold + 0.03 * breath, 0);
    // The finger is modelled shut, so 0 closes it and a negative turn lifts it. The widest snip,
    // 0.95, opens it by about 0.71 radians.
    bones.parmakBuyuk.rotation.x = -0.75 * open;
    bones.kolKucuk.rotation.set(-0.3 * alert, -0.1, 0);
    bones.penseKucuk.rotation.y = 0.75 + 0.12 * Math.sin(2.1 * t);
    bones.parmakKucuk.rotation.x = -smallOpen;
  },
});
