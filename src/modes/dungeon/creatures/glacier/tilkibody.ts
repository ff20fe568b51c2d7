/*
 * Builds the ice fox as a nested list of small shapes, placed directly in the coordinates of its
 * rest pose: y is up, +z lies ahead and +x is its left. Joints and ellipsoids come first, so that
 * limbs and fur can start from the same points. The functions after them each return the parts of
 * one region, and named bone groups decide which shapes move together. One seeded generator runs
 * through body, neck and tail in that order, so a draw added or removed early on reshapes
 * everything that draws after it.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, extrudeGeo, type Point2 } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { makeRng, type Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, mirrored, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, skinPainter } from '../kit';
import { sideName } from '../motion';
import { type BladeOptions, bladeSpan, ICE_BRIGHT, ICE_DEEP, shardSpan } from '../summit/kit';
import { coatPainter, surfaceBlade } from './fur';

/** The ice fox: a coat of blades, a tail that ends in crystals, and the frost that it draws with it. */

export const FUR = 0xcfe6fa;
/**
 * The blades take their tip and base colours mostly from these, and the contrast between the two
 * makes single tufts readable.
 */
const FUR_SHADE = 0x94b8de;
const FUR_LIGHT = 0xf6fcff;
const FUR_DEEP = 0x6288be;
/**
 * Goes under `FUR_LIGHT` tips wherever fur faces the sky: the ridge, the crown, the top of the
 * ruff and the upper side of the tail.
 */
const RIDGE_BASE = 0xabcdec;
const DARK = 0x2b3858;
const EYE = 0x66f2ff;
const TEAR = 0x4a6598;
const INNER_EAR = 0xdc9fba;

/**
 * Serves twice, as the drawn ball and as the surface on which `flanks` and `bib` root their
 * blades, so both follow a change here. The chest ends at z -0.02 and the haunch starts at z
 * -0.06; the ball at `WAIST` bridges that gap.
 */
const CHEST: Ellipsoid = { centre: [0, 0.7, 0.3], radii: [0.235, 0.25, 0.32] };
const HAUNCH: Ellipsoid = { centre: [0, 0.68, -0.36], radii: [0.22, 0.235, 0.3] };

export const WAIST: Point3 = [0, 0.64, -0.03];
export const NECK_BASE: Point3 = [0, 0.8, 0.5];
export const NECK_TOP: Point3 = [0, 1.02, 0.8];
export const JAW: Point3 = [0, 0.985, 0.96];
export const ear = (s: 1 | -1): Point3 => [0.1 * s, 1.15, 0.84];
export const elbow = (s: 1 | -1): Point3 => [0.2 * s, 0.33, 0.37];
export const hock = (s: 1 | -1): Point3 => [0.2 * s, 0.27, -0.52];

/** From its root to its tip. */
export const TAIL: readonly [Point3, Point3, Point3, Point3] = [
  [0, 0.76, -0.62],
  [0, 0.9, -1],
  [0, 0.95, -1.42],
  [0, 0.88, -1.84],
];

/**
 * Each place that calls this passes its own seed, from 1 to 14; the two legs of a pair share
 * theirs.
 */
const foxPaint = (seed: number): VertexPainter => coatPainter(FUR_DEEP, seed, 0.7, 3.4);

/**
 * Takes `up` before the two colours, whereas `bladeSpan` wants the tip colour before `up`. Since
 * `opts` is spread last, a `to` in it would win over `base`.
 */
function tuft(
  from: Point3,
  to: Point3,
  width: number,
  up: Point3,
  tip: number,
  base: number,
  opts: BladeOptions = {},
): ShapePart {
  return bladeSpan(from, to, width, tip, up, { to: base, ...opts });
}

/**
 * Angles are radians on the ellipsoid, and `count` is for one flank, not for both.
 */
type Row = readonly [elevation: number, count: number, length: number, tip: number, base: number];

/** Lies on both flanks, from one azimuth back to another. */
function flanks(rng: Rng, body: Ellipsoid, from: number, to: number, rows: readonly Row[]): PartList {
  return rows.map(([elevation, count, length, tip, base]) =>
    mirrored((s) =>
      times(count, (i) => {
        // The half step centres the blades in their shares of the range: 4 blades from 0.5 to 2.5
        // stand at 0.75, 1.25, 1.75 and 2.25 before the jitter. The sign of `s` mirrors the
        // azimuth, but each side draws its own jitter, so the flanks are not exact copies.
        const azimuth = s * (from + ((to - from) * (i + 0.5)) / count + rng.range(-0.06, 0.06));
        const high = elevation + rng.range(-0.05, 0.05);
        const long = length * rng.range(0.9, 1.15);
        return surfaceBlade(body, azimuth, high, long, 0.23, [0, -0.5, -1], tip, base);
      }),
    ),
  );
}

/**
 * Nine stations run from z 0.56 at the shoulders to z -0.56 at the rump. Only the middle blade is
 * jittered; the pair beside it is exactly symmetrical.
 */
const ridge = (rng: Rng): PartList =>
  times(9, (k) => {
    const z = 0.56 - 0.14 * k;
    // The back is highest near z 0.1 and falls off both ways, faster behind z -0.3. At the last
    // station that gives 0.955 - 0.04 - 0.031, about 0.884.
    const y = 0.955 - 0.06 * Math.abs(z - 0.1) - (z < -0.3 ? 0.12 * (-0.3 - z) : 0);
    // Lengths cycle through 0.3, 0.34 and 0.38. Even the shortest spans more than two steps of
    // 0.14, so the blades overlap like shingles and leave no bare gaps along the spine.
    const long = 0.3 + 0.04 * (k % 3);
    const from: Point3 = [rng.range(-0.02, 0.02), y - 0.04, z];
    const to: Point3 = [rng.range(-0.03, 0.03), y + 0.2 * long, z - long];
    return [
      tuft(from, to, 0.24, [0, 1, 0.3], FUR_LIGHT, RIDGE_BASE),
      mirrored((s) => {
        const end: Point3 = [0.2 * s, y + 0.02 * long, z - 0.9 * long];
        return tuft([0.11 * s, y - 0.06, z + 0.05], end, 0.22, [0.6 * s, 1, 0.2], FUR_LIGHT, RIDGE_BASE);
      }),
    ];
  });

/**
 * Three rows of five blades fan out around azimuth 0, the front of the chest, at elevations 0.3,
 * -0.06 and -0.42. Lower rows are slightly longer, and the last has the darkest roots.
 */
const bib = (rng: Rng): PartList =>
  times(3, (r) =>
    [-2, -1, 0, 1, 2].map((m) => {
      const azimuth = 0.26 * m + rng.range(-0.04, 0.04);
      const base = r === 2 ? FUR_DEEP : FUR_SHADE;
      return surfaceBlade(CHEST, azimuth, 0.3 - 0.36 * r, 0.28 + 0.02 * r, 0.2, [0, -1, 0.25], FUR, base, { out: 0.3 });
    }),
  );

/**
 * Six tufts step back from z 0.34 to z -0.36, each hanging 0.11 down and trailing 0.1 behind its
 * root.
 */
const underside = (rng: Rng): ShapePart[] =>
  times(6, (i) => {
    const from: Point3 = [rng.range(-0.05, 0.05), 0.44, 0.34 - 0.14 * i];
    const to: Point3 = [rng.range(-0.06, 0.06), 0.33, 0.24 - 0.14 * i];
    return tuft(from, to, 0.14, [0, -0.3, -1], FUR_SHADE, FUR_DEEP);
  });

/**
 * Each row holds z, y, height and sideways offset. The root sinks 0.04 into the back, and the tip
 * leans to twice the offset and backward by three quarters of the height. The last one, 0.18 high,
 * thus ends at y 1.05 and z -0.695 with a radius of 0.052.
 */
const SPINES = [
  [0.22, 0.97, 0.07, 0.02],
  [0.02, 0.97, 0.09, -0.02],
  [-0.2, 0.95, 0.12, 0.03],
  [-0.4, 0.92, 0.15, -0.02],
  [-0.56, 0.87, 0.18, 0.01],
] as const;

const body = (rng: Rng): PartList => [
  { geo: ballGeo(1, 2), color: FUR, pos: CHEST.centre, scale: CHEST.radii, paint: foxPaint(1) },
  { geo: ballGeo(1, 1), color: FUR, pos: WAIST, scale: [0.215, 0.225, 0.42], paint: foxPaint(2) },
  { geo: ballGeo(1, 2), color: FUR, pos: HAUNCH.centre, scale: HAUNCH.radii, paint: foxPaint(3) },
  flanks(rng, CHEST, 0.5, 2.5, [
    [0.62, 4, 0.3, FUR_SHADE, FUR_LIGHT],
    [0.3, 5, 0.32, FUR, FUR_SHADE],
    [-0.02, 5, 0.31, FUR, FUR_SHADE],
    [-0.36, 4, 0.28, FUR, FUR_DEEP],
  ]),
  flanks(rng, HAUNCH, 0.9, 2.9, [
    [0.6, 3, 0.28, FUR_SHADE, FUR_LIGHT],
    [0.28, 4, 0.3, FUR, FUR_SHADE],
    [-0.06, 4, 0.29, FUR, FUR_DEEP],
  ]),
  ridge(rng),
  bib(rng),
  underside(rng),
  SPINES.map(([z, y, h, x]) =>
    shardSpan([x, y - 0.04, z], [2 * x, y + h, z - 0.75 * h], 0.03 + 0.12 * h, ICE_BRIGHT, { glow: 0.75 }),
  ),
];

/**
 * `f` is the place along the neck from base to top, `out` the radius of the ring, and `back` how
 * strongly its blades sweep backward. The rings shrink toward the head as the neck tapers.
 */
const RUFF = [
  { f: 0.05, out: 0.215, count: 9, length: 0.4, width: 0.26, back: 0.9 },
  { f: 0.4, out: 0.185, count: 8, length: 0.33, width: 0.23, back: 0.8 },
  { f: 0.75, out: 0.155, count: 7, length: 0.26, width: 0.2, back: 0.7 },
] as const;

const neck = (rng: Rng): PartList => [
  cylSpan(NECK_BASE, NECK_TOP, 0.2, FUR, { r1: 0.145, seg: 7, paint: foxPaint(4) }),
  { geo: ballGeo(0.2, 1), color: FUR, pos: NECK_BASE, paint: foxPaint(5) },
  RUFF.map(({ f, out, count, length, width, back }) => {
    // The neck lies in the middle plane, so x is dropped. For `f` 0.4 the ring sits at y 0.888 and
    // z 0.62.
    const [, y, z] = lerpPoint(NECK_BASE, NECK_TOP, f);
    return times(count, (i) => {
      // Angle 0 is the top of the ring. The turn by `3 * f` shifts the rings against each other,
      // so that their blades don't line up.
      const angle = (Math.PI * 2 * i) / count + 3 * f;
      const [p, m] = [Math.sin(angle), Math.cos(angle)];
      // Tilts the ring with the rising neck: its top moves back and its bottom moves forward.
      const root: Point3 = [out * p, y + 0.9 * out * m, z - 0.35 * out * m];
      // The divisor is the length of the direction below for a blade that points straight down, so
      // only that one gets its full length. One at the top comes out shorter, about 0.33 instead
      // of 0.4, while those on the underside gain another 15 percent.
      const long = (length * rng.range(0.85, 1.2) * (m < -0.3 ? 1.15 : 1)) / Math.hypot(0.75, back);
      const end = addScaled(root, [0.55 * p, 0.55 * m - 0.2, -back], long);
      const [tip, base] = m > 0.5 ? [FUR_LIGHT, RIDGE_BASE] : [FUR, FUR_SHADE];
      return tuft(root, end, width, [p, m, 0.6], tip, base);
    });
  }),
];

/**
 * The eye is three balls, each reaching a little farther out than the one before: about 0.164,
 * 0.173 and 0.178 in x, leaving their turns aside. Moving or scaling one of them can bury the
 * next.
 */
const face = (s: 1 | -1): PartList => [
  { geo: ballGeo(0.066, 1), color: DARK, pos: [0.118 * s, 1.1, 0.985], rot: [0, 0.5 * s, 0], scale: [0.7, 0.8, 1.3] },
  {
    geo: ballGeo(0.052, 1),
    color: EYE,
    pos: [0.142 * s, 1.103, 1],
    rot: [0, 0.55 * s, 0],
    scale: [0.6, 0.78, 1.2],
    glow: 1,
  },
  { geo: ballGeo(0.02, 0), color: DARK, pos: [0.166 * s, 1.103, 1.03], scale: [0.6, 1.3, 1] },
  cylSpan([0.095 * s, 1.075, 1.03], [0.05 * s, 1.025, 1.2], 0.013, TEAR, { seg: 4 }),
  { geo: boxGeo(0.14, 0.035, 0.1), color: FUR, pos: [0.125 * s, 1.165, 0.975], rot: [0.25, 0.4 * s, 0.3 * s] },
  tuft([0.16 * s, 1.06, 0.92], [0.4 * s, 0.98, 0.76], 0.2, [s, 0.4, 0.6], FUR, FUR_SHADE),
  tuft([0.16 * s, 1, 0.94], [0.36 * s, 0.86, 0.82], 0.19, [s, 0.2, 0.7], FUR, FUR_SHADE),
  tuft([0.15 * s, 1.11, 0.86], [0.36 * s, 1.12, 0.66], 0.17, [s, 0.6, 0.4], FUR, FUR_DEEP),
  coneSpan([0.035 * s, 0.965, 1.27], [0.038 * s, 0.905, 1.28], 0.014, 0xffffff, { seg: 4 }),
];

/**
 * Takes no generator, as the jaw, ears and legs don't either, so edits here leave the random
 * shapes elsewhere as they are.
 */
const head = (): PartList => [
  { geo: ballGeo(0.19, 1), color: FUR, pos: [0, 1.07, 0.88], scale: [1.15, 0.92, 1.1], paint: foxPaint(6) },
  cylSpan([0, 1.05, 0.98], [0, 0.985, 1.33], 0.105, FUR, { r1: 0.045, paint: foxPaint(7) }),
  { geo: ballGeo(0.043, 1), color: DARK, pos: [0, 0.995, 1.35] },
  { geo: boxGeo(0.07, 0.03, 0.26), color: FUR_LIGHT, pos: [0, 1.09, 1.13], rot: [0.2, 0, 0] },
  mirrored(face),
  tuft([0, 1.2, 0.9], [0, 1.3, 0.74], 0.13, [0, 1, 0.5], FUR_LIGHT, RIDGE_BASE),
  tuft([0.05, 1.19, 0.86], [0.09, 1.26, 0.7], 0.11, [0.3, 1, 0.4], FUR_LIGHT, RIDGE_BASE),
];

/**
 * Forms a bone group apart from the head, so that the mouth can open. Its teeth point up at z
 * 1.24, just behind the upper fangs at z 1.27, so the two pairs pass each other when it is shut.
 */
const jaw = (): PartList => [
  cylSpan(JAW, [0, 0.94, 1.27], 0.066, FUR_SHADE, { r1: 0.034 }),
  { geo: boxGeo(0.07, 0.02, 0.2), color: 0x7a2a3a, pos: [0, 0.975, 1.14], rot: [0.14, 0, 0] },
  mirrored((s) => coneSpan([0.028 * s, 0.955, 1.24], [0.03 * s, 1, 1.245], 0.012, 0xffffff, { seg: 4 })),
  tuft([0, 0.95, 1], [0, 0.84, 0.9], 0.11, [0, -0.3, 1], FUR, FUR_DEEP),
];

/**
 * Two blades stand 0.005 apart and face opposite ways, which gives the front and the back of the
 * ear different colours. The inner ear lies in front of both, and the dark cone reaches to y
 * 1.528, past the blades' tips at 1.5, to cap them.
 */
const earParts = (s: 1 | -1): PartList => [
  tuft(ear(s), [0.225 * s, 1.5, 0.76], 0.25, [0.2 * s, 0.15, 1], FUR, FUR_SHADE, { d: 0.03 }),
  tuft([0.1 * s, 1.15, 0.835], [0.225 * s, 1.5, 0.755], 0.25, [-0.2 * s, -0.15, -1], FUR_SHADE, FUR_LIGHT, { d: 0.07 }),
  tuft([0.115 * s, 1.2, 0.868], [0.2 * s, 1.4, 0.815], 0.12, [0.2 * s, 0.15, 1], INNER_EAR, 0x5a4a5e, { d: 0.01 }),
  coneSpan([0.172 * s, 1.352, 0.794], [0.234 * s, 1.528, 0.754], 0.094, DARK, { seg: 4, scale: [1, 1, 0.5] }),
];

/**
 * The ground is y 0. The ball's half height is 0.062 * 0.62, about 0.038, so from its centre at
 * 0.042 it clears the ground by less than 0.004. The claws end at 0.012.
 */
const paw = (x: number, z: number): PartList => [
  { geo: ballGeo(0.062, 1), color: DARK, pos: [x, 0.042, z + 0.035], scale: [1, 0.62, 1.5] },
  [-1, 0, 1].map((k) =>
    coneSpan([x + 0.03 * k, 0.035, z + 0.1], [x + 0.04 * k, 0.012, z + 0.17], 0.013, ICE_BRIGHT, { seg: 3, glow: 0.3 }),
  ),
];

/**
 * Four tufts stand a quarter turn apart, since 1.57 is nearly half of pi; the 0.6 turns them off
 * the axes.
 */
const cuff = (x: number, y: number, z: number): ShapePart[] =>
  times(4, (k) => {
    const [sin, cos] = [Math.sin(1.57 * k + 0.6), Math.cos(1.57 * k + 0.6)];
    const from: Point3 = [x + 0.035 * sin, y + 0.05, z + 0.035 * cos];
    const to: Point3 = [x + 0.075 * sin, y - 0.06, z + 0.075 * cos - 0.02];
    return tuft(from, to, 0.085, [sin, 0.2, cos], FUR, FUR_SHADE);
  });

/**
 * Upper and lower leg meet at `elbow`, and each belongs to its own bone. The ball there has a
 * radius of 0.056, wider than both spans that end in it, so no gap opens when the leg bends.
 */
function foreleg(s: 1 | -1): PartList {
  const side = sideName(s);
  const joint = elbow(s);
  const up: Point3 = [s, 0, -0.5];
  return [
    boneGroup(`on${side}Ust`, [
      { geo: ballGeo(0.15, 1), color: FUR, pos: [0.2 * s, 0.66, 0.32], scale: [0.72, 1.25, 1], paint: foxPaint(8) },
      cylSpan([0.195 * s, 0.6, 0.32], joint, 0.085, FUR, { r1: 0.052, paint: foxPaint(9) }),
      tuft([0.21 * s, 0.5, 0.27], [0.23 * s, 0.36, 0.14], 0.12, up, FUR, FUR_DEEP),
      tuft([0.21 * s, 0.6, 0.26], [0.25 * s, 0.46, 0.1], 0.13, up, FUR_SHADE, FUR_DEEP),
    ]),
    boneGroup(`on${side}Alt`, [
      { geo: ballGeo(0.056, 0), color: FUR_SHADE, pos: joint },
      cylSpan(joint, [0.2 * s, 0.07, 0.345], 0.047, DARK, { r1: 0.04, to: TEAR }),
      cuff(0.2 * s, 0.27, 0.36),
      paw(0.2 * s, 0.345),
    ]),
  ];
}

/**
 * The lower bone starts at the hock, not at the knee. Thigh, knee and shank all belong to the
 * upper group, so the angle at the knee is fixed by the shape and doesn't change in motion.
 */
function hindleg(s: 1 | -1): PartList {
  const side = sideName(s);
  const joint = hock(s);
  const knee: Point3 = [0.2 * s, 0.37, -0.25];
  const back: Point3 = [0.5 * s, 0, -1];
  return [
    boneGroup(`arka${side}Ust`, [
      {
        geo: ballGeo(0.19, 1),
        color: FUR,
        pos: [0.185 * s, 0.63, -0.38],
        scale: [0.7, 1.2, 1.12],
        paint: foxPaint(10),
      },
      cylSpan([0.19 * s, 0.58, -0.36], knee, 0.105, FUR, { r1: 0.062, paint: foxPaint(11) }),
      { geo: ballGeo(0.064, 0), color: FUR_SHADE, pos: knee },
      cylSpan(knee, joint, 0.06, FUR_SHADE, { r1: 0.045 }),
      tuft([0.2 * s, 0.62, -0.5], [0.22 * s, 0.42, -0.68], 0.15, back, FUR, FUR_DEEP),
      tuft([0.21 * s, 0.5, -0.44], [0.23 * s, 0.34, -0.6], 0.13, back, FUR_SHADE, FUR_DEEP),
      tuft([0.24 * s, 0.7, -0.4], [0.3 * s, 0.5, -0.56], 0.14, [s, 0.2, -0.3], FUR, FUR_DEEP),
    ]),
    boneGroup(`arka${side}Alt`, [
      { geo: ballGeo(0.048, 0), color: TEAR, pos: joint },
      cylSpan(joint, [0.2 * s, 0.07, -0.45], 0.043, DARK, { r1: 0.038, to: TEAR }),
      paw(0.2 * s, -0.45),
    ]),
  ];
}

interface Spiral {
  /** Of the tail's three parts. */
  readonly part: 0 | 1 | 2;
  /**
   * Thickness of the fur at the start and the end of the part; the blades' roots stand inside it.
   */
  readonly r0: number;
  readonly r1: number;
  readonly count: number;
  readonly length: number;
  readonly width: number;
  readonly tip: number;
  readonly base: number;
}

function spiral(rng: Rng, { part, r0, r1, count, length, width, tip, base }: Spiral): ShapePart[] {
  return times(count, (i) => {
    const q = (i + 0.5) / count;
    // `part` is at most 2, so the index after it stays within the four points of `TAIL`; the cast
    // tells the compiler so.
    const [x, y, z] = lerpPoint(TAIL[part], TAIL[part + 1] as Point3, q);
    // A step of 2.4 radians, about 137.5 degrees, puts successive blades on different sides, so
    // they wind around the tail without forming rows. Adding `part` gives each section another
    // start.
    const angle = 2.4 * i + part;
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    // Keeps the roots below the fur's surface. Halfway along the second part this is 0.7 * 0.255,
    // about 0.18, well inside the ball of radius 0.26.
    const out = 0.7 * (r0 + (r1 - r0) * q);
    const root: Point3 = [x + out * sin, y + out * cos, z];
    const end = addScaled(root, [0.3 * sin, 0.3 * cos, -0.95], length * rng.range(0.85, 1.2));
    // Only blades with plain fur tips are lightened on top, so the frosted last part keeps its own
    // two colours all round.
    const light = cos > 0.45 && tip === FUR;
    return tuft(root, end, width, [sin, cos, 0.5], light ? FUR_LIGHT : tip, light ? RIDGE_BASE : base);
  });
}

/** The crystals at the tail's tip: where they spread to, their length and radius. */
const BURST = [
  [0, 0, 0.62, 0.085],
  [0.5, 0.75, 0.46, 0.065],
  [-0.55, 0.6, 0.44, 0.065],
  [0.7, -0.45, 0.4, 0.06],
  [-0.65, -0.55, 0.4, 0.06],
  [0.05, 1.05, 0.36, 0.05],
  [0, -1, 0.32, 0.05],
  [1.05, 0.15, 0.32, 0.05],
  [-1.05, 0.1, 0.32, 0.05],
] as const;

function tail(rng: Rng): PartList {
  const [root, first, second, tip] = TAIL;
  // Stretches the ball along z alone, which suits a tail that runs almost level.
  const fluff = (at: Point3, radius: number, long: number, color: number, paint: VertexPainter): ShapePart => {
    return { geo: ballGeo(radius, 1), color, pos: at, scale: [1, 0.95, long], paint };
  };
  const coat = { tip: FUR, base: FUR_SHADE };
  const frost = skinPainter(0xdcefff, 0x7fa4cc, { seed: 15 });
  return [
    boneGroup('kuyruk1', [
      cylSpan(root, first, 0.1, FUR, { r1: 0.15, seg: 7, paint: foxPaint(12) }),
      fluff(lerpPoint(root, first, 0.75), 0.2, 1.3, FUR, foxPaint(13)),
      spiral(rng, { part: 0, r0: 0.1, r1: 0.2, count: 10, length: 0.36, width: 0.24, ...coat }),
    ]),
    boneGroup('kuyruk2', [
      fluff(lerpPoint(first, second, 0.45), 0.26, 1.4, FUR, foxPaint(14)),
      spiral(rng, { part: 1, r0: 0.24, r1: 0.27, count: 14, length: 0.42, width: 0.28, ...coat }),
    ]),
    boneGroup('kuyruk3', [
      fluff(lerpPoint(second, tip, 0.4), 0.23, 1.4, FUR_SHADE, frost),
      spiral(rng, {
        part: 2,
        r0: 0.25,
        r1: 0.14,
        count: 12,
        length: 0.3,
        width: 0.24,
        tip: 0xcdeeff,
        base: 0x7fb0dc,
      }),
      BURST.map(([dx, dy, length, radius]) => {
        // Starts 0.08 ahead of the tail's tip, so that the crystals' roots are hidden in the fur.
        const from = addScaled(tip, [0.05 * dx, 0.05 * dy, 0.08]);
        // Dividing by the length of the direction makes each crystal as long as its row says,
        // however far it spreads. For 0.5, 0.75 and 0.46 the divisor is about 1.21 and the reach
        // 0.38.
        const reach = length / Math.hypot(0.75 * dx, 0.75 * dy, 1);
        const to = addScaled(from, [0.75 * dx, 0.75 * dy, -1], reach);
        return shardSpan(from, to, radius, ICE_BRIGHT, { glow: 0.95 });
      }),
      { geo: ballGeo(0.1, 0), color: ICE_DEEP, pos: addScaled(tip, [0, 0, 0.04]), rot: [0.4, 0.3, 0], glow: 0.8 },
    ]),
  ];
}

/** Blunt where it starts, pointed where it ends. */
function arcOutline(radius: number, width: number, start: number, sweep: number): Point2[] {
  const at = (i: number, out: number): Point2 => {
    const angle = start - (sweep * i) / 10;
    return [out * Math.sin(angle), out * Math.cos(angle)];
  };
  // Starts at 35 percent of the width, swells until `f` is 0.2 and then thins out to nothing. For
  // a width of 0.34 that is 0.119 at the start, about 0.284 at the widest and 0 at the end.
  const thickness = (f: number): number => width * (1 - f) ** 0.8 * (0.35 + 0.65 * Math.min(1, 5 * f));
  const outer = times(11, (i) => at(i, radius));
  // Walks back along the inner edge to close the outline. It begins at step 9, because at step 10
  // the thickness is 0 and the point would repeat the last outer one; 11 and 10 points make 21.
  const inner = times(10, (i) => at(9 - i, radius - thickness((9 - i) / 10)));
  return [...outer, ...inner];
}

/** Lies around its left side, from behind it to its front. */
function frostArc(): PartList {
  // Lays the flat outline level, so that its second coordinate becomes z and matches the sine and
  // cosine used for the shards below.
  const rot: Point3 = [RIGHT_ANGLE, 0, 0];
  const band = (outline: Point2[], color: number, y: number, glow: number): ShapePart => {
    return { geo: extrudeGeo(outline, 0.03), color, pos: [0, y, 0], rot, glow };
  };
  return [
    band(arcOutline(1.9, 0.34, Math.PI - 0.3, 1.9), ICE_DEEP, 0.84, 0.55),
    band(arcOutline(1.93, 0.13, Math.PI - 0.32, 1.6), ICE_BRIGHT, 0.87, 0.9),
    [0.45, 0.8, 1.2, 1.6].map((e, i) => {
      // `e` counts from straight behind, like the starts of the bands, and stays within the lower
      // band's range of 0.3 to 2.2.
      const angle = Math.PI - e;
      const f = 1 - 0.2 * i;
      // The shards shrink toward the front: `f` falls from 1 to 0.4, so their tips reach out to
      // 2.24 at first and to about 2.04 at last. The 0.12 taken off the angle leans them along the
      // sweep.
      const out = 1.9 + 0.34 * f;
      const from: Point3 = [1.86 * Math.sin(angle), 0.86, 1.86 * Math.cos(angle)];
      const to: Point3 = [out * Math.sin(angle - 0.12), 0.95, out * Math.cos(angle - 0.12)];
      return shardSpan(from, to, 0.05 * f, ICE_BRIGHT, { seg: 4, glow: 0.9 });
    }),
  ];
}

/**
 * The order of `body`, `neck` and `tail` is part of the shape, since they share the generator. The
 * group names are what ties the shapes to bones, so they must match the skeleton's.
 */
export function foxParts(): PartList {
  const rng = makeRng(2291);
  return [
    boneGroup('govde', body(rng)),
    boneGroup('boyun', neck(rng)),
    boneGroup('kafa', head()),
    boneGroup('cene', jaw()),
    mirrored((s) => boneGroup(`kulak${sideName(s)}`, earParts(s))),
    mirrored((s) => [foreleg(s), hindleg(s)]),
    tail(rng),
    boneGroup('ayaz', frostArc()),
  ];
}
