/*
 * Builds the wolf as a nested list of coloured shapes, placed in the coordinates of the standing
 * body and grouped under the bone that moves them. The chest and hips are two ellipsoids, and much
 * of what lies on them is positioned through surface frames of those same ellipsoids. Paired
 * pieces are written once with a side factor s of 1 or -1 and mirrored. Variation comes from sines
 * of an index instead of random numbers, so each build gives the same shapes. Joint points have to
 * agree with the creature's bone table, or limbs turn about the wrong spot.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, boxGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored, type SpanOptions, times } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { orientedLeaf, type SurfaceFrame, skinPainter, surfaceFrame, surfaceStrip } from '../kit';
import { sideName } from '../motion';

/** The bramble wolf's body: hoops of bramble about a heart of embers, with leaves for fur. */

export const COAT = 0x7a5a40;
const COAT_2 = 0x5a4230;
const COAT_BELLY = 0x3c2b20;
const WOOD = 0x4b3526;
const VINE = 0x6f8f3a;
const THORN = 0xe2c48e;
const BERRY = 0xd9304f;
export const EMBER = 0xff7a2c;
const EYE = 0xffc640;
const LEAF_1 = 0x86b84a;
const LEAF_2 = 0xd8682c;
const LEAF_3 = 0x5f9440;
const LEAF_FOOT = 0x35602f;
const LEAF_2_FOOT = 0x8a3a1c;
const FANG = 0xfff4dc;

/**
 * Neighbouring leaves take successive entries, so the order sets the pattern, and the two greens
 * listed twice are the commonest.
 */
const LEAVES = [LEAF_1, LEAF_3, LEAF_2, 0xa9c958, LEAF_3, LEAF_1, 0xe0a23c] as const;

/**
 * These centres and radii shape the meshes in trunk and also place slashes, vines and berries, so
 * resizing a body carries its ornaments along.
 */
const CHEST: Point3 = [0, 0.86, 0.4];
const CHEST_RADII: Point3 = [0.33, 0.36, 0.42];
const HIPS: Point3 = [0, 0.82, -0.56];
const HIP_RADII: Point3 = [0.27, 0.28, 0.3];

/**
 * Each coat piece passes its own seed so that the mottling does not repeat from one to the next;
 * mirrored limbs share theirs.
 */
const coatPaint = (seed: number): VertexPainter =>
  skinPainter(COAT, COAT_BELLY, { seed, freq: 4, lo: -0.7, hi: 0.5, spot: COAT_2, spotAmount: 0.7 });

/**
 * A positive offset stands off the surface and a negative one sinks in. Negating the azimuth gives
 * the matching spot on the other flank.
 */
const onChest = (azimuth: number, elevation: number, offset: number): SurfaceFrame =>
  surfaceFrame(CHEST, CHEST_RADII, azimuth, elevation, offset);
const onHips = (azimuth: number, elevation: number, offset: number): SurfaceFrame =>
  surfaceFrame(HIPS, HIP_RADII, azimuth, elevation, offset);

/**
 * Wraps around, so 9 gives entry 2. The index must be a whole number of at least 0: the cast would
 * hide an undefined colour.
 */
const leafColor = (k: number): number => LEAVES[k % LEAVES.length] as number;

function leaf(from: Point3, to: Point3, width: number, color: number, up: Point3, opts: SpanOptions = {}): ShapePart {
  // The options are spread last, so a caller's own foot colour wins over the green default.
  return orientedLeaf(from, to, width, color, up, { to: LEAF_FOOT, ...opts });
}

/** Of the mane and the tail, where autumn leaves stay red to their stalks. */
function furLeaf(from: Point3, to: Point3, width: number, color: number, up: Point3, sway: number): ShapePart {
  // Only LEAF_2 itself gets the red foot; the paler orange at the end of LEAVES still fades to
  // green.
  return leaf(from, to, width, color, up, { to: color === LEAF_2 ? LEAF_2_FOOT : LEAF_FOOT, wind: [0, sway] });
}

const spur = (from: Point3, to: Point3, radius: number): ShapePart =>
  coneSpan(from, to, radius, THORN, { to: WOOD, seg: 4 });

/**
 * The chest ends at z -0.02 and the hips begin at -0.26; three hoops at 0, -0.12 and -0.24 bridge
 * that gap and let the embers show between them. Each is narrower than the one before: 0.335,
 * 0.305, 0.275.
 */
function hoop(k: number): ShapePart[] {
  const out = 0.335 - 0.03 * k;
  const points = times(9, (i): Point3 => {
    // Measured from the top of the back, 2.25 radians down either side, which leaves the hoop open
    // under the belly.
    const angle = -2.25 + (4.5 * i) / 8;
    return [Math.sin(angle) * out, 0.83 + Math.cos(angle) * out * 1.05, -0.12 * k + 0.025 * Math.sin(1.9 * i + k)];
  });
  return limbChain(points, 0.05, 0.045, k === 1 ? COAT : COAT_2, { seg: 5 });
}

const SLASHES: readonly (readonly [azimuth: number, elevation: number, direction: Point3, length: number])[] = [
  [1.15, 0.25, [0, 1, 0.5], 0.2],
  [1, -0.05, [0, 1, -0.6], 0.16],
  [1.75, 0.1, [0, 1, 0.2], 0.14],
];

function embers(): PartList {
  return [
    { geo: ballGeo(0.17, 1), color: EMBER, pos: [0, 0.82, -0.12], scale: [1.05, 1.1, 1.5], glow: 0.9 },
    {
      geo: ballGeo(0.1, 0),
      color: 0xffd27a,
      pos: [0, 0.84, -0.12],
      rot: [0.4, 0.3, 0],
      scale: [1.05, 1.1, 1.7],
      glow: 1,
    },
    mirrored((s) =>
      SLASHES.map(([azimuth, elevation, direction, length]) => {
        // Only the azimuth is mirrored. The directions in SLASHES have no x part, so they serve
        // both flanks unchanged; a sideways one would need its x multiplied by s.
        const { pos, n } = onChest(s * azimuth, elevation, -0.004);
        return surfaceStrip(pos, n, direction, length, 0.035, EMBER, { glow: 0.95 });
      }),
    ),
  ];
}

/** z, y and length. */
const SPIKES = [
  [0.62, 1.2, 0.36],
  [0.4, 1.24, 0.34],
  [0.16, 1.24, 0.3],
  [-0.08, 1.2, 0.25],
  [-0.32, 1.14, 0.2],
  [-0.56, 1.1, 0.17],
  [-0.76, 1.03, 0.13],
] as const;

/**
 * Spikes lean left and right by turns and rake backward by 0.55 of their length. The first, 0.36
 * long, starts at z 0.62 and ends at about 0.42. Roots start 0.06 below the listed height, so that
 * the bases are buried in the back.
 */
function spikes(): PartList {
  return SPIKES.map(([z, y, length], i) => {
    const side = i % 2 ? 1 : -1;
    const tip: Point3 = [0.05 * side, y + length, z - 0.55 * length];
    return coneSpan([0.03 * side, y - 0.06, z], tip, 0.055 + 0.06 * length, THORN, { to: WOOD });
  });
}

/** Lies over the back from flank to flank; beyond a quarter turn it is on the other side. */
function vine(
  body: (azimuth: number, elevation: number, offset: number) => SurfaceFrame,
  count: number,
  [fromAngle, toAngle]: readonly [number, number],
  [fromZ, toZ]: readonly [number, number],
): PartList {
  // Needs a count of at least 2, since the position along the vine divides by count - 1.
  const points = times(count, (l) => {
    const u = l / (count - 1);
    const angle = fromAngle + (toAngle - fromAngle) * u;
    // An elevation cannot pass the top, so beyond a quarter turn the point is taken from the
    // opposite flank at π minus the angle. Three quarters along the chest vine the angle is about
    // 2.61, which becomes elevation 0.54 on the far side.
    const { pos, n } =
      angle <= RIGHT_ANGLE ? body(RIGHT_ANGLE, angle, 0.02) : body(3 * RIGHT_ANGLE, Math.PI - angle, 0.02);
    // Height and width come from the body's middle section while z slides on its own, which draws
    // the vine slantwise across the back. It therefore stands further off where the body tapers.
    const at: Point3 = [pos[0], pos[1], fromZ + (toZ - fromZ) * u];
    return { at, n };
  });
  return [
    limbChain(
      points.map(({ at }) => at),
      0.032,
      0.026,
      VINE,
      { seg: 5 },
    ),
    points.map(({ at, n }, l) => {
      const tip = addScaled(addScaled(at, n, 0.13), [0, 0, -0.03]);
      // Thorns sit on odd points only; the others yield false, which adds no shape. With 13 or 11
      // points both ends stay bare.
      return l % 2 === 1 && coneSpan(at, tip, 0.03, THORN, { to: VINE, seg: 4 });
    }),
  ];
}

/**
 * Offsets from the cluster's centre with radii. Each outer berry lies closer to the first than
 * their radii add up to, so the bunch holds together without gaps.
 */
const CLUSTER: readonly (readonly [Point3, number])[] = [
  [[0, 0, 0], 0.05],
  [[0.07, -0.03, 0.03], 0.042],
  [[-0.03, -0.05, 0.07], 0.045],
  [[0.03, 0.04, -0.06], 0.036],
];

const berry = (pos: Point3, radius: number): ShapePart => ({ geo: ballGeo(radius, 1), color: BERRY, pos, glow: 0.22 });

/**
 * Everything here rides on one bone, so hoops, vines and both body halves can overlap freely
 * without shearing apart in motion. The two vines run in opposite directions, one climbing from
 * each flank.
 */
function trunk(): PartList {
  const sway = { wind: [0, 0.3] } as const;
  return [
    { geo: ballGeo(1, 1), color: COAT, pos: CHEST, scale: CHEST_RADII, paint: coatPaint(1) },
    { geo: ballGeo(1, 1), color: COAT, pos: HIPS, scale: HIP_RADII, paint: coatPaint(2) },
    limbChain(
      [
        [0, 1.16, 0.2],
        [0, 1.15, -0.05],
        [0, 1.1, -0.3],
        [0, 1.05, -0.5],
      ],
      0.11,
      0.09,
      WOOD,
    ),
    limbChain(
      [
        [0, 0.5, 0.2],
        [0, 0.52, -0.1],
        [0, 0.6, -0.42],
      ],
      0.06,
      0.05,
      WOOD,
      { seg: 5 },
    ),
    times(3, hoop),
    embers(),
    spikes(),
    vine(onChest, 13, [-0.5, Math.PI + 0.5], [0.62, 0.2]),
    vine(onHips, 11, [Math.PI + 0.4, -0.4], [-0.42, -0.72]),
    [onChest(1.3, 0.75, 0.03), onChest(-1.5, 0.55, 0.03), onHips(-1.2, 0.8, 0.03)].map(({ pos }) =>
      CLUSTER.map(([offset, radius]) => berry(addScaled(pos, offset), radius)),
    ),
    leaf([0.12, 1.2, 0.5], [0.34, 1.13, 0.22], 0.2, LEAF_1, [0.3, 1, 0], sway),
    leaf([-0.1, 1.11, -0.42], [-0.3, 1.05, -0.66], 0.18, LEAF_2, [-0.3, 1, 0], { to: LEAF_2_FOOT, ...sway }),
    leaf([0.08, 1.12, -0.5], [0.26, 1.05, -0.76], 0.16, LEAF_3, [0.3, 1, 0], sway),
    [-0.2, -0.1, 0, 0.1, 0.2].map((x, i) => {
      // Distance from the midline shortens the chest tuft toward its edges: the middle leaf hangs
      // from y 0.74 to 0.42, the outermost from 0.68 to 0.47.
      const out = Math.abs(x);
      const to: Point3 = [1.5 * x, 0.42 + 0.25 * out, 0.86 - 0.5 * out];
      const look = { wind: [0, 0.5] } as const;
      return leaf([x, 0.74 - 0.3 * out, 0.8 - 0.25 * out], to, 0.17, leafColor(i + 1), [x, 0.3, 1], look);
    }),
  ];
}

/** Leaves in a row, z, ring radius, length, slant, width and where in the colours it starts. */
const MANE = [
  [11, 0.5, 0.31, 0.58, 0.85, 0.24, 0],
  [9, 0.64, 0.27, 0.44, 0.6, 0.2, 3],
  [7, 0.76, 0.22, 0.32, 0.45, 0.16, 5],
] as const;

function neck(): PartList {
  return [
    cylSpan([0, 0.98, 0.56], [0, 1.12, 0.9], 0.25, COAT, { r1: 0.19, seg: 7, paint: coatPaint(3) }),
    MANE.map(([count, z, ring, size, slant, width, first]) =>
      times(count, (j) => {
        // Spans 2.3 radians either side of the top, both ends included, so the throat stays free
        // of mane. A row needs at least two leaves.
        const angle = -2.3 + (4.6 * j) / (count - 1);
        const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
        const length = size * (0.85 + 0.3 * Math.abs(Math.sin(2.7 * j + first)));
        const root: Point3 = [sin * ring, 1 + cos * ring, z];
        // Dividing by the hypotenuse makes the outward and backward parts add up to the wanted
        // length whatever the slant. In the first row a length of 0.493 over 1.167 gives a factor
        // of 0.42. The extra 0.12 lifts the tips slightly and is not counted in that length.
        const tip = addScaled(root, [0.8 * sin, 0.8 * cos + 0.12, -slant], length / Math.hypot(0.8, slant));
        return furLeaf(root, tip, width, leafColor(j + first), [sin, cos, 0.9], 0.55);
      }),
    ),
  ];
}

const fang = (from: Point3, to: Point3, radius: number): ShapePart => coneSpan(from, to, radius, FANG, { seg: 4 });

/**
 * Mirroring across x = 0 flips turns about y and z but not about x, so those two carry s and the
 * brow's tilt of 0.3 does not. The fangs hang at z 1.43, 1.32 and 1.23, leaving room for the lower
 * ones.
 */
const face = (s: 1 | -1): PartList => [
  { geo: ballGeo(0.085, 0), color: WOOD, pos: [0.135 * s, 1.215, 1.06] },
  {
    geo: ballGeo(0.055, 1),
    color: EYE,
    pos: [0.15 * s, 1.22, 1.1],
    rot: [0, 0.5 * s, 0],
    scale: [0.75, 0.62, 1.3],
    glow: 1,
  },
  { geo: boxGeo(0.19, 0.065, 0.14), color: WOOD, pos: [0.14 * s, 1.295, 1.075], rot: [0.3, 0.35 * s, 0.42 * s] },
  orientedLeaf([0.13 * s, 1.3, 0.9], [0.27 * s, 1.72, 0.76], 0.23, COAT_2, [0.25 * s, 0.2, 1], { to: WOOD, d: 0.04 }),
  leaf([0.14 * s, 1.32, 0.925], [0.26 * s, 1.63, 0.8], 0.12, LEAF_1, [0.25 * s, 0.2, 1]),
  leaf([0.2 * s, 1.13, 0.98], [0.47 * s, 1.06, 0.74], 0.19, LEAF_3, [s, 0.5, 0.6], { wind: [0, 0.4] }),
  leaf([0.2 * s, 1.2, 0.94], [0.45 * s, 1.24, 0.68], 0.17, LEAF_1, [s, 0.6, 0.5], { wind: [0, 0.4] }),
  fang([0.062 * s, 1.045, 1.43], [0.07 * s, 0.915, 1.45], 0.03),
  fang([0.085 * s, 1.05, 1.32], [0.09 * s, 0.98, 1.33], 0.022),
  fang([0.1 * s, 1.055, 1.23], [0.105 * s, 0.995, 1.235], 0.02),
];

/**
 * Holds the skull, muzzle and upper teeth only. The lower jaw is a group of its own because it has
 * to open against them.
 */
function head(): PartList {
  return [
    { geo: ballGeo(0.235, 1), color: COAT, pos: [0, 1.17, 0.94], scale: [1.05, 0.84, 1.15], paint: coatPaint(4) },
    cylSpan([0, 1.15, 1.04], [0, 1.09, 1.5], 0.17, COAT, { r1: 0.095, paint: coatPaint(5) }),
    { geo: ballGeo(0.062, 0), color: 0x130e0b, pos: [0, 1.115, 1.53] },
    { geo: boxGeo(0.1, 0.035, 0.34), color: COAT_2, pos: [0, 1.235, 1.25], rot: [0.14, 0, 0] },
    coneSpan([0, 1.32, 0.98], [0, 1.5, 0.84], 0.045, THORN, { to: WOOD }),
    coneSpan([0, 1.3, 0.86], [0, 1.44, 0.7], 0.04, THORN, { to: WOOD }),
    mirrored(face),
  ];
}

/**
 * Starts exactly at the joint of its bone, so it hinges at the back of the mouth. Its fangs at z
 * 1.39 and 1.28 close into the gaps between the upper ones.
 */
function jaw(): PartList {
  return [
    cylSpan([0, 1.035, 1.02], [0, 1, 1.43], 0.115, WOOD, { r1: 0.07 }),
    { geo: boxGeo(0.13, 0.03, 0.3), color: 0x8e2a2a, pos: [0, 1.062, 1.22], rot: [0.08, 0, 0] },
    mirrored((s) => [
      fang([0.05 * s, 1.03, 1.39], [0.055 * s, 1.13, 1.4], 0.024),
      fang([0.075 * s, 1.04, 1.28], [0.078 * s, 1.1, 1.285], 0.018),
    ]),
    leaf([0, 0.97, 1.1], [0, 0.8, 1.02], 0.11, LEAF_3, [0, 0.2, 1], { wind: [0, 0.5] }),
  ];
}

/**
 * The flattened ball just clears the ground: with radius 0.115 its half height is 0.069 against a
 * centre at 0.07. A larger radius needs a higher centre. The three claws splay outward and drop
 * toward their tips.
 */
const paw = (x: number, pawZ: number, clawZ: number, radius: number): PartList => [
  { geo: ballGeo(radius, 1), color: WOOD, pos: [x, 0.07, pawZ], scale: [1, 0.6, 1.45] },
  [-1, 0, 1].map((k) =>
    coneSpan([x + 0.055 * k, 0.06, clawZ + 0.09], [x + 0.075 * k, 0.015, clawZ + 0.24], 0.028, THORN, { seg: 4 }),
  ),
];

function foreleg(s: 1 | -1): PartList {
  // Both leg groups meet here, and the lower bone pivots on this point. The ball centred on it
  // belongs to the lower group and fills the crease as the leg bends.
  const elbow: Point3 = [0.27 * s, 0.46, 0.5];
  return [
    boneGroup(`on${sideName(s)}Ust`, [
      {
        geo: ballGeo(0.19, 1),
        color: COAT,
        pos: [0.275 * s, 0.84, 0.42],
        scale: [0.8, 1.25, 1.05],
        paint: coatPaint(6),
      },
      cylSpan([0.265 * s, 0.8, 0.42], elbow, 0.115, COAT, { r1: 0.075, paint: coatPaint(7) }),
      spur([0.28 * s, 0.5, 0.44], [0.31 * s, 0.58, 0.2], 0.04),
      leaf([0.36 * s, 0.9, 0.44], [0.5 * s, 0.66, 0.3], 0.17, LEAF_3, [s, 0.4, 0], { wind: [0, 0.4] }),
    ]),
    boneGroup(`on${sideName(s)}Alt`, [
      { geo: ballGeo(0.085, 0), color: WOOD, pos: elbow },
      cylSpan(elbow, [0.27 * s, 0.12, 0.46], 0.07, WOOD, { r1: 0.06 }),
      {
        geo: torusArcGeo(0.082, 0.024, Math.PI * 2, 8),
        color: VINE,
        pos: [0.27 * s, 0.24, 0.475],
        rot: [RIGHT_ANGLE, 0, 0],
      },
      paw(0.27 * s, 0.52, 0.54, 0.115),
    ]),
  ];
}

/**
 * The knee is fixed within the upper group and never bends; the lower bone turns at the hock.
 * Moving the hock means moving that bone's joint as well.
 */
function hindleg(s: 1 | -1): PartList {
  const knee: Point3 = [0.26 * s, 0.5, -0.36];
  const hock: Point3 = [0.25 * s, 0.36, -0.76];
  return [
    boneGroup(`arka${sideName(s)}Ust`, [
      {
        geo: ballGeo(0.23, 1),
        color: COAT,
        pos: [0.235 * s, 0.78, -0.54],
        scale: [0.72, 1.2, 1.15],
        paint: coatPaint(8),
      },
      cylSpan([0.24 * s, 0.74, -0.52], knee, 0.14, COAT, { r1: 0.085, paint: coatPaint(9) }),
      { geo: ballGeo(0.09, 0), color: WOOD, pos: knee },
      cylSpan(knee, hock, 0.082, WOOD, { r1: 0.06 }),
      spur([0.25 * s, 0.38, -0.76], [0.27 * s, 0.5, -0.94], 0.035),
    ]),
    boneGroup(`arka${sideName(s)}Alt`, [
      { geo: ballGeo(0.07, 0), color: WOOD, pos: hock },
      cylSpan(hock, [0.26 * s, 0.1, -0.64], 0.06, WOOD, { r1: 0.055 }),
      paw(0.26 * s, -0.58, -0.56, 0.11),
    ]),
  ];
}

function tailLeaves(from: Point3, to: Point3, count: number, width: number, first: number): PartList {
  return times(count, (k) => {
    // Half steps keep leaves off both ends: six of them sit from 0.08 to 0.92 of the way, so none
    // lands on a joint.
    const f = (k + 0.5) / count;
    // The x of both ends is ignored, so the tail must rest on the midline.
    const root: Point3 = [0, from[1] + (to[1] - from[1]) * f, from[2] + (to[2] - from[2]) * f];
    // A turn of 2.4 radians, close to the golden angle, keeps successive leaves from lining up.
    // The same start value also shifts the colours.
    const angle = 2.4 * k + first;
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    const tip = addScaled(root, [0.75 * sin, 0.75 * cos, -0.65], 0.3 + 0.1 * Math.sin(1.7 * k));
    return furLeaf(root, tip, width, leafColor(k + first), [sin, cos, 0.8], 0.7);
  });
}

/**
 * The joint ends the first group and starts the second, with a ball on it to hide the bend. The
 * second row of leaves runs past the cylinder's end at z -1.58 to dress the pointed tip.
 */
function tail(): PartList {
  const root: Point3 = [0, 0.98, -0.78];
  const joint: Point3 = [0, 1.04, -1.18];
  return [
    boneGroup('kuyruk1', [
      cylSpan(root, joint, 0.085, WOOD, { r1: 0.065 }),
      tailLeaves(root, joint, 6, 0.2, 1),
      berry([0.07, 1.06, -0.92], 0.045),
      berry([0.02, 1.1, -1], 0.04),
    ]),
    boneGroup('kuyruk2', [
      { geo: ballGeo(0.066, 0), color: WOOD, pos: joint },
      cylSpan(joint, [0, 1, -1.58], 0.065, WOOD, { r1: 0.035 }),
      coneSpan([0, 1, -1.58], [0, 0.9, -1.84], 0.035, WOOD),
      tailLeaves(joint, [0, 0.94, -1.76], 8, 0.22, 4),
    ]),
  ];
}

/**
 * Legs and tail wrap their own groups because each spans two bones; the other pieces get their
 * bone here. A group's name must match an entry in the creature's bone table. The root bone gets
 * no shapes and only moves the whole.
 */
export const wolfParts = (): PartList => [
  boneGroup('govde', trunk()),
  boneGroup('boyun', neck()),
  boneGroup('kafa', head()),
  boneGroup('cene', jaw()),
  mirrored(foreleg),
  mirrored(hindleg),
  tail(),
];
