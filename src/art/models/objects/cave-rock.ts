/*
 * Builds the rock and crystal formations of a cave, from columns and stalagmites to fallen
 * boulders and a wide crater. Hand-set tables give sizes and positions, usually one row set per
 * variant, while rng roughens outlines and scatters small pieces. Two shapes are made here ring by
 * ring, the column hull and the crater rim; the rest come from shared rock, crystal and floor
 * helpers. Random angles such as bearing and phase are drawn once and reused, so that pieces
 * placed by them stay lined up.
 */
import type { BufferGeometry } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  boulderGeometry,
  boxGeo,
  cylGeo,
  extrudeGeo,
  facetGeo,
  type Triangle,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, coneSpan, radial, shapePart } from '../shapes/parts';
import {
  CAVE_COLORS,
  CRYSTAL_PALETTES,
  type CrystalPalette,
  caveRockPainter,
  caveRockPart,
  coats,
  crystalCorePart,
  crystalPainter,
  crystalPart,
  dripstonePainter,
  earthPainter,
  floorPatchGeo,
  GIANT_CRYSTAL_TIP,
  stalactiteGeo,
  stalagmitePart,
  tintPainter,
  VARIANT_CRYSTALS,
} from './cave-kit';
import { crackGeo, ellipseRing, loftGeo, pushFacingTri, ringCentroid, ringJitter, spikeSpan } from './loft';

/** Rock that stands in a cave: columns, stalagmites, crystals, rubble and what a worm left behind. */

const { boneDark, dripLight, dripMid, emptiness, moss, rust, shadow, stoneMid, timber, timberDark, timberLight } =
  CAVE_COLORS;
const { camgobegi, mor } = CRYSTAL_PALETTES;

/**
 * Rings from the foot upward. The order matters: the last entry is taken as the top, both for
 * closing the hull and for the darkening in rockColumn.
 */
type ColumnProfile = readonly (readonly [y: number, radius: number])[];

/** A fluted hull whose axis snakes gently. */
function columnGeo(rng: Rng, profile: ColumnProfile, sides = 12, flute = 0.16, sway = 0.25): BufferGeometry {
  const phase = rng.range(0, TAU);
  // Odd sides are pulled in and even ones pushed out. With a flute of 0.16 a groove gets a factor
  // between 0.808 and 0.904 and a ridge one between 1.096 and 1.192. An odd number of sides would
  // put two ridges next to each other where the ring closes.
  const flutes = Array.from({ length: sides }, (_, k) => 1 + (k % 2 ? -flute : flute) * rng.range(0.6, 1.2));
  const swayPhase = rng.range(0, TAU);
  const rings = profile.map(([y, r], i) => {
    // The flute factors are drawn once for the hull, so grooves run its full height; this small
    // change per ring only keeps them from looking machined.
    const factors = flutes.map((factor) => factor * rng.range(0.94, 1.06));
    const rz = r * rng.range(0.9, 1.05);
    // The axis shift depends on y alone, so neighbouring rings move little against each other and
    // the hull bends without kinks. A full wave in x takes about 12.6 units of height, more than
    // the tallest column has.
    const x = sway * Math.sin(0.5 * y + swayPhase);
    const z = 0.6 * sway * Math.cos(0.4 * y + swayPhase);
    // Each ring turns 0.05 further than the one below, so the grooves of an 11-ring column twist
    // by 0.5 radians in all.
    return ellipseRing(y, r, rz, factors, x, z, phase + 0.05 * i);
  });
  // The end point is taken from the finished last ring, because sway has moved its centre off the
  // axis. The first ring gets no such point; it lies at -0.15, under the floor.
  const [x, y, z] = ringCentroid(rings[rings.length - 1] as Point3[]);
  return loftGeo(rings, { b: [x, y + 0.15, z] });
}

interface Column {
  readonly at: readonly [x: number, z: number];
  readonly sides: number;
  readonly flute: number;
  readonly seed: number;
  readonly profile: ColumnProfile;
}

/**
 * Indexed by variant. Each profile narrows to a waist and widens again toward the ceiling. The two
 * columns of variant 1 stand about 1.18 apart, so their nominal radii overlap at the foot (0.95 +
 * 0.85) and at the top, but leave a gap at the waist (0.4 + 0.36).
 */
const COLUMNS: readonly (readonly Column[])[] = [
  [
    {
      at: [0, 0],
      sides: 12,
      flute: 0.17,
      seed: 1,
      profile: [
        [-0.15, 1.45],
        [0.35, 1.2],
        [1.2, 0.92],
        [2.5, 0.68],
        [3.9, 0.52],
        [4.6, 0.5],
        [5.4, 0.62],
        [6.6, 0.9],
        [7.7, 1.3],
        [8.4, 1.75],
        [8.7, 1.95],
      ],
    },
  ],
  [
    {
      at: [-0.55, 0.1],
      sides: 10,
      flute: 0.18,
      seed: 2,
      profile: [
        [-0.15, 0.95],
        [0.5, 0.72],
        [2, 0.48],
        [3.6, 0.4],
        [5, 0.5],
        [6.1, 0.8],
        [7, 1.2],
        [7.4, 1.4],
      ],
    },
    {
      at: [0.6, -0.15],
      sides: 10,
      flute: 0.18,
      seed: 3,
      profile: [
        [-0.15, 0.85],
        [0.5, 0.62],
        [1.8, 0.42],
        [3.2, 0.36],
        [4.6, 0.46],
        [5.8, 0.75],
        [6.8, 1.15],
        [7.3, 1.35],
      ],
    },
  ],
  [
    {
      at: [0, 0],
      sides: 12,
      flute: 0.14,
      seed: 4,
      profile: [
        [-0.15, 1.7],
        [0.4, 1.45],
        [1.3, 1.15],
        [2.6, 0.98],
        [3.6, 1],
        [4.6, 1.2],
        [5.5, 1.55],
        [6.2, 1.85],
        [6.4, 1.95],
      ],
    },
  ],
];

/** What stands by the column of each variant. */
function columnExtra(rng: Rng, variant: number, seed: number): PartList {
  // A collar of dripstone around the waist, where the profile of variant 0 narrows to about 0.5.
  // It has to move if that profile changes.
  if (variant === 0)
    return shapePart(cylGeo(0.6, 0.56, 0.22, 10), dripLight, [0, 4.32, 0], [0, 0.3, 0], {
      paint: dripstonePainter(seed, { bands: 6 }),
    });
  if (variant === 1) return null;
  return [
    shapePart(stalactiteGeo(rng, 2, 0.45, 6), dripLight, [1.8, 0.4, 1], [0.2, 0.6, RIGHT_ANGLE + 0.1], {
      paint: dripstonePainter(seed + 9, { bands: 3 }),
    }),
    caveRockPart(rng, 0.3, 0.22, 0.28, [2.4, 0.08, 0.3], { paint: { flow: 1 } }),
    caveRockPart(rng, 0.22, 0.18, 0.2, [1.2, 0.06, 1.6], { paint: { flow: 1 } }),
  ];
}

/** From floor to ceiling, fading into the dark up there. */
export function rockColumn(rng: Rng, variant: number): PartList {
  const seed = rng.range(0, 40);
  const columns = (COLUMNS[variant] as readonly Column[]).map(({ at, sides, flute, seed: own, profile }) => {
    const top = (profile[profile.length - 1] as ColumnProfile[number])[0];
    // The shadow coat comes second so that it darkens the finished bands. It is measured from the
    // column's own top: at a height of 8.7 it sets in at 5.1 and reaches its full 0.95 at 8.1.
    const paint = coats(
      dripstonePainter(seed + 7.3 * own, { wet: 0.9, bands: 1.8 }),
      tintPainter(shadow, (_, c) => 0.95 * smoothstep(top - 3.6, top - 0.6, c.y)),
    );
    return shapePart(columnGeo(rng, profile, sides, flute), dripMid, [at[0], 0, at[1]], undefined, { paint });
  });
  const extra = columnExtra(rng, variant, seed);
  // Roughly the radius of the foot for each variant. Everything set around the column is placed
  // relative to it, so a wider profile needs a larger value here.
  const reach = [1.45, 1.4, 1.7][variant] as number;
  const stalagmites = radial(
    4,
    (sin, cos) => {
      const height = rng.range(0.35, 0.8);
      return stalagmitePart(rng, sin * (reach + 0.3), cos * (reach + 0.3), height, rng.range(0.12, 0.2));
    },
    rng.range(0, 3),
  );
  const bearing = rng.range(0, TAU);
  const crystals = [0, 1, 2].map((j) => {
    const angle = bearing + 0.35 * (j - 1);
    const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
    // Starts 0.15 inside the reach, so the crystal grows out of the rock and not beside it.
    const foot: Point3 = [sin * (reach - 0.15), 0.05, cos * (reach - 0.15)];
    const tip: Point3 = [foot[0] + 0.5 * sin, 0.55 + 0.15 * j, foot[2] + 0.5 * cos];
    return crystalPart(foot, tip, j === 1 ? 0.14 : 0.1, VARIANT_CRYSTALS[variant] as CrystalPalette, { n: 5 });
  });
  // Negating sine and cosine puts the moss on the far side of the column from the crystals.
  const opposite: Point3 = [-Math.sin(bearing) * (reach + 0.2), 0, -Math.cos(bearing) * (reach + 0.2)];
  return [
    columns,
    extra,
    stalagmites,
    crystals,
    shapePart(floorPatchGeo(rng, reach + 0.6, reach + 0.5, 10, 0.18, 0.015), 0x2a3a40),
    shapePart(floorPatchGeo(rng, 0.5, 0.35, 7, 0.3, 0.025), moss, opposite, undefined, { glow: 0.45 }),
  ];
}

/** [x, z, height, radius] */
const STALAGMITES: readonly (readonly (readonly [number, number, number, number])[])[] = [
  [
    [0, 0, 2.7, 0.42],
    [0.55, 0.25, 1.3, 0.26],
    [-0.45, 0.35, 0.95, 0.22],
    [-0.2, -0.5, 1.6, 0.28],
    [0.45, -0.45, 0.6, 0.16],
  ],
  [
    [-0.35, 0, 1.75, 0.34],
    [0.4, 0.15, 1.35, 0.3],
    [0.05, -0.45, 1.05, 0.25],
    [0.7, -0.4, 0.45, 0.14],
  ],
  [
    [-0.6, 0.1, 0.9, 0.28],
    [0.1, -0.3, 1.15, 0.3],
    [0.65, 0.2, 0.75, 0.24],
    [-0.15, 0.55, 0.5, 0.18],
    [0.55, -0.7, 0.55, 0.18],
    [-0.75, -0.55, 0.4, 0.15],
  ],
];

export function stalagmiteCluster(rng: Rng, variant: number): PartList {
  // The lean grows with distance from the centre and with height, so the cluster fans outward. The
  // stone at [0.55, 0.25] with height 1.3 leans 0.086 in x and 0.039 in z, and one at the origin
  // stays upright.
  const stones = (STALAGMITES[variant] as (typeof STALAGMITES)[number]).map(([x, z, height, radius]) =>
    stalagmitePart(rng, x, z, height, radius, { lean: [0.12 * x * height, 0.12 * z * height] }),
  );
  const mound = boulderGeometry(rng, { sx: 0.95, sy: 0.16, sz: 0.85, rough: 0.25, detail: 0 });
  const yaw = rng.range(0, 3);
  const paint = dripstonePainter(rng.range(0, 30), { bands: 6 });
  const pool = { to: 0x2a8ab0, glow: 0.55 };
  return [
    stones,
    shapePart(mound, dripMid, [0, 0.02, 0], [0, yaw, 0], { paint }),
    variant === 2 && shapePart(cylGeo(0.3, 0.3, 0.02, 7), 0x9ff4ff, [0.05, 0.12, 0.2], [0, 0.3, 0], pool),
    variant === 0 && [
      crystalPart([0.35, 0.05, 0.55], [0.6, 0.55, 0.85], 0.09, camgobegi, { n: 5 }),
      crystalPart([0.25, 0.05, 0.6], [0.2, 0.42, 0.95], 0.07, camgobegi, { n: 4 }),
    ],
  ];
}

type Grown = readonly [foot: Point3, tip: Point3, radius: number];

const CRYSTALS: readonly (readonly Grown[])[] = [
  [
    [[0, 0.2, 0], [0.15, 2, -0.1], 0.27],
    [[0.3, 0.15, 0.2], [0.9, 1.25, 0.45], 0.2],
    [[-0.3, 0.15, 0.15], [-0.95, 1.1, 0.5], 0.19],
    [[-0.15, 0.15, -0.3], [-0.5, 1.4, -0.85], 0.2],
    [[0.3, 0.1, -0.25], [0.75, 0.85, -0.7], 0.15],
  ],
  [
    [[-0.1, 0.2, 0], [-0.75, 1.75, 0.1], 0.25],
    [[0.1, 0.2, -0.1], [0.35, 2.15, -0.3], 0.27],
    [[0.3, 0.15, 0.2], [1.1, 1.3, 0.4], 0.22],
    [[0, 0.1, 0.35], [-0.2, 0.85, 0.95], 0.16],
  ],
  [
    [[0.4, 0.1, 0.05], [0.85, 1.15, 0.15], 0.24],
    [[-0.35, 0.1, 0.2], [-0.8, 1, 0.45], 0.22],
    [[0.05, 0.15, -0.4], [0.15, 1.35, -0.85], 0.24],
    [[-0.3, 0.1, -0.3], [-0.7, 0.75, -0.6], 0.18],
    [[0.2, 0.1, 0.4], [0.4, 0.8, 0.85], 0.18],
    [[0, 0.2, 0], [0.03, 1.5, 0.05], 0.22],
  ],
];

export function caveCrystalCluster(rng: Rng, variant: number): PartList {
  const palette = VARIANT_CRYSTALS[variant] as CrystalPalette;
  return [
    caveRockPart(rng, 0.75, 0.35, 0.65, [0, 0.05, 0], { paint: { cap: 0.9 } }),
    (CRYSTALS[variant] as readonly Grown[]).map(([foot, tip, radius], d) =>
      crystalPart(foot, tip, radius, palette, { spin: d, tip: rng.range(0.24, 0.36), seed: 5 * d + variant }),
    ),
    crystalCorePart([0.1, 0.2, 0.3], [0.25, 1, 0.65], 0.12, palette),
    [0, 1, 2, 3].map((i) => {
      // Steps of 1.7 radians spread the four small crystals around the rock with one narrower gap
      // of about 1.18; adding the variant turns the set.
      const angle = 1.7 * i + variant;
      const out = rng.range(0.85, 1.1);
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const tip: Point3 = [cos * (out + 0.15), rng.range(0.25, 0.45), sin * (out + 0.15)];
      return crystalPart([cos * out, -0.05, sin * out], tip, 0.08, palette, { n: 4, tip: 0.6, glow: 0.6 });
    }),
    shapePart(floorPatchGeo(rng, 0.9, 0.8, 9, 0.2, 0.012), palette.deep, undefined, undefined, { glow: 0.3 }),
  ];
}

const SIDE_CRYSTALS: readonly (readonly [...Grown, palette: CrystalPalette])[] = [
  [[0.5, 0.3, 0.2], [1.9, 3.4, 0.7], 0.42, camgobegi],
  [[-0.5, 0.3, 0.1], [-1.6, 3, 0.4], 0.4, camgobegi],
  [[-0.2, 0.3, -0.5], [-0.8, 3.7, -1.6], 0.44, mor],
  [[0.45, 0.3, -0.35], [1.3, 2.4, -1.3], 0.3, camgobegi],
  [[0, 0.3, 0.55], [0.2, 2.1, 1.6], 0.3, mor],
];

export function giantCrystal(rng: Rng): PartList {
  // Shared by the centre spike and the side ones. The spin also feeds the painter's seed, and the
  // callers pass 0.2 and then 1 to 5, so no two spikes get the same pattern.
  const big = (
    foot: Point3,
    tip: Point3,
    radius: number,
    spin: number,
    palette: CrystalPalette,
    glow: number,
  ): ShapePart => {
    const paint = crystalPainter(palette, 3 * spin);
    return spikeSpan(foot, tip, radius, palette.hi, {
      n: 6,
      tip: 0.24,
      base: 0.72,
      spin,
      to: palette.deep,
      glow,
      paint,
    });
  };
  // A slimmer spike running up inside the centre crystal at full glow. Its ends are literals, so a
  // change to GIANT_CRYSTAL_TIP does not move it.
  const heart = { n: 5, tip: 0.3, to: camgobegi.mid, glow: 1 };
  return [
    caveRockPart(rng, 1.75, 0.65, 1.5, [0, 0.15, 0], { detail: 1, flatTop: 0.5, paint: { cap: 0.9, flow: 0.6 } }),
    caveRockPart(rng, 0.7, 0.5, 0.6, [1.55, 0.1, 0.7], { paint: { cap: 0.9 } }),
    caveRockPart(rng, 0.55, 0.4, 0.5, [-1.45, 0.05, 0.85], { paint: { cap: 0.9 } }),
    caveRockPart(rng, 0.6, 0.45, 0.55, [-1.1, 0.05, -1.25]),
    big([0, 0.4, 0], GIANT_CRYSTAL_TIP, 0.85, 0.2, camgobegi, 0.5),
    spikeSpan([0.08, 1, 0.25], [0.3, 5.2, 0.1], 0.32, camgobegi.core, heart),
    SIDE_CRYSTALS.map(([foot, tip, radius, palette], i) => big(foot, tip, radius, i + 1, palette, 0.42)),
    // Shards that float around it.
    Array.from({ length: 7 }, (_, e) => {
      // Seven steps of 0.9 radians come to about one full circle. Distance alternates between 1.3
      // and 1.7 while height cycles through 2.4, 3.3 and 4.2, so the shards look scattered
      // although no random number is used.
      const angle = 0.9 * e + 0.3;
      const out = 1.3 + 0.4 * (e % 2);
      const at: Point3 = [Math.cos(angle) * out, 2.4 + 0.9 * (e % 3), Math.sin(angle) * out];
      const look = { scale: [0.7, 1.8, 0.7], glow: 1, wind: 0.7 } as const;
      return shapePart(facetGeo(0.13), 0xe8fbff, at, [0.3, angle, 0.2], look);
    }),
    Array.from({ length: 6 }, (_, r) => {
      const angle = (TAU * r) / 6 + 0.4;
      const out = rng.range(1.9, 2.3);
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const tip: Point3 = [cos * (out + 0.25), rng.range(0.4, 0.8), sin * (out + 0.25)];
      // Picks r = 1 and r = 4, which face each other across the crystal.
      const palette = r % 3 === 1 ? mor : camgobegi;
      return crystalPart([cos * out, -0.05, sin * out], tip, 0.12, palette, { n: 4, tip: 0.5, glow: 0.6 });
    }),
    shapePart(floorPatchGeo(rng, 2.6, 2.4, 12, 0.15, 0.012), 0x2f9ab8, undefined, undefined, { glow: 0.22 }),
  ];
}

type Fallen = readonly [sx: number, sy: number, sz: number, at: Point3, detail?: number];

/**
 * Only the largest boulder of the first two variants asks for more detail; a row without a fifth
 * entry falls back to 0. Variant 2 is a low spread of flat pieces, none centred higher than 0.16.
 */
const FALLEN: readonly (readonly Fallen[])[] = [
  [
    [1.1, 0.95, 0.95, [0, 0.45, 0], 1],
    [0.75, 0.65, 0.7, [1.1, 0.25, 0.4]],
    [0.7, 0.6, 0.65, [-1.05, 0.25, 0.3]],
    [0.6, 0.55, 0.55, [0.2, 0.25, -1]],
    [0.5, 0.45, 0.45, [0.35, 1.25, 0.15]],
    [0.35, 0.3, 0.32, [-0.6, 0.12, 1.1]],
    [0.28, 0.24, 0.26, [1.5, 0.1, -0.5]],
  ],
  [
    [0.9, 0.8, 0.8, [-0.4, 0.35, 0], 1],
    [0.75, 0.6, 0.7, [0.75, 0.3, -0.2]],
    [0.45, 0.4, 0.42, [0.2, 0.95, 0.1]],
    [0.35, 0.3, 0.32, [1.3, 0.1, 0.7]],
  ],
  [
    [0.8, 0.35, 0.6, [-1.3, 0.14, 0]],
    [0.75, 0.4, 0.6, [-0.3, 0.16, 0.3]],
    [0.65, 0.3, 0.55, [0.6, 0.12, -0.1]],
    [0.5, 0.25, 0.45, [1.4, 0.1, 0.3]],
    [0.45, 0.2, 0.4, [-0.8, 0.08, -0.6]],
    [0.4, 0.2, 0.35, [0.2, 0.08, 0.75]],
  ],
];

/** The prop of a mine that gave way. */
function brokenProp(): ShapePart[] {
  const rail = { to: rust };
  return [
    boxSpan([-1.6, 0.1, 0.6], [0.6, 1.6, -0.1], 0.26, timber, { to: timberDark, paint: noisePainter(0.15, 1) }),
    boxSpan([1.7, 0.05, -0.8], [0.3, 1.1, 0.4], 0.22, timberLight, { to: timber, paint: noisePainter(0.15, 2) }),
    shapePart(boxGeo(0.9, 0.05, 0.22), timberLight, [-0.9, 0.06, 1], [0, 0.6, 0.05]),
    shapePart(boxGeo(0.7, 0.05, 0.2), 0xa07e56, [1, 0.05, 1.1], [0, -0.4, 0]),
    shapePart(boxGeo(1.2, 0.07, 0.07), 0x9a7a62, [0.2, 0.08, 1.4], [0, 0.2, 0.1], rail),
  ];
}

export function caveInPile(rng: Rng, variant: number): PartList {
  const slide = variant === 2;
  const pebble = (): ShapePart => caveRockPart(rng, 0.13, 0.1, 0.12, [rng.range(-2, 2), 0.04, rng.range(-0.9, 1.1)]);
  return [
    (FALLEN[variant] as readonly Fallen[]).map(([sx, sy, sz, at, detail = 0]) => {
      const rot: Point3 = [rng.range(-0.3, 0.3), rng.range(0, TAU), rng.range(-0.3, 0.3)];
      return caveRockPart(rng, sx, sy, sz, at, { detail, rough: 0.34, rot, paint: { cap: 0.9, flow: 0.3 } });
    }),
    variant === 1 && brokenProp(),
    slide && Array.from({ length: 6 }, pebble),
    shapePart(floorPatchGeo(rng, slide ? 2.2 : 1.6, slide ? 1.2 : 1.5, 10, 0.22, 0.012), 0x5a5650),
  ];
}

/**
 * Corners in each ring of the crater. The pit disc in wormHole repeats this number as a literal
 * and uses the same phase, so that its corners line up with the rim; change both together.
 */
const CRATER_SIDES = 14;

/** The raised rim, sloping down to the pit. */
function craterGeo(rng: Rng, phase: number): BufferGeometry {
  // One set of factors shapes all six rings, so a bulge runs from the outer edge down to the pit.
  // The two rings at and just outside the crest vary it a little more.
  const rim = ringJitter(rng, CRATER_SIDES, 0.08);
  const uneven = (amount: number): number[] => rim.map((factor) => factor * rng.range(1 - amount, 1 + amount));
  const ring = (y: number, radius: number, factors: readonly number[]): Point3[] =>
    ellipseRing(y, radius, radius, factors, 0, 0, phase);
  // Listed from the outside in: up from below the floor to a crest of 0.62 at radius 3.05, then
  // down to 0.05. The disc of radius 1.75 reaches slightly under the innermost ring, which hides
  // the seam.
  const rings = [
    ring(-0.05, 4.1, rim),
    ring(0.3, 3.55, uneven(0.04)),
    ring(0.62, 3.05, uneven(0.06)),
    ring(0.42, 2.6, rim),
    ring(0.16, 2.15, rim),
    ring(0.05, 1.7, rim),
  ];
  const triangles: Triangle[] = [];
  for (let i = 0; i + 1 < rings.length; i++) {
    const [a, b] = [rings[i], rings[i + 1]] as [Point3[], Point3[]];
    for (let k = 0; k < CRATER_SIDES; k++) {
      // Wraps the last corner back to the first; without it the ring would stay open by one
      // segment.
      const next = (k + 1) % CRATER_SIDES;
      const [p, q, r, s] = [a[k], a[next], b[k], b[next]] as [Point3, Point3, Point3, Point3];
      // Each quad is split along the diagonal from p to s. Both halves get the same upward
      // reference, since no part of the slope overhangs.
      pushFacingTri(triangles, p, r, s, [0, 1, 0], true);
      pushFacingTri(triangles, p, s, q, [0, 1, 0], true);
    }
  }
  return trianglesGeometry(triangles);
}

/** Slabs pushed up around the rim, their outer edges raised. */
function craterSlab(rng: Rng, phase: number, r: number): ShapePart {
  // Eleven equal shares of the circle, matching the number of slabs wormHole asks for. Neighbours
  // start 0.57 apart and shift by at most 0.15 each, so they cannot change places.
  const angle = phase + (TAU * r) / 11 + rng.range(-0.15, 0.15);
  const out = rng.range(2.75, 3.3);
  const s = rng.range(0.45, 0.85);
  const geo = boulderGeometry(rng, { sx: s, sy: 0.16, sz: 0.7 * s, rough: 0.25, detail: 0, flatTop: 0.3 });
  const at: Point3 = [Math.cos(angle) * out, 0.35 + rng.range(0, 0.25), Math.sin(angle) * out];
  const paint = caveRockPainter(3 * r, { cap: 1, top: 0xb8bcc4 });
  // The angle is negated because a positive turn about y carries +x toward -z, whereas the
  // position uses +sine for z. The slab's local x thus points outward, and the tilt about z lifts
  // that end.
  return shapePart(geo, stoneMid, at, [0, -angle, rng.range(0.45, 0.85)], { paint });
}

export function wormHole(rng: Rng): PartList {
  // Shared by rim, disc, slabs, cracks and slime, so the whole hole turns as one.
  const phase = rng.range(0, TAU);
  // The edges run from large to small so that the tint grows inward: nothing from radius 2.9
  // outward, about half strength at 2.35 and the full 0.95 from 1.8 in, where the slope meets the
  // black disc.
  const earth = coats(
    earthPainter(4),
    tintPainter(emptiness, (_, c) => 0.95 * smoothstep(2.9, 1.8, Math.hypot(c.x, c.z))),
  );
  const scale = extrudeGeo(
    [
      [0, 0],
      [0.6, 0.1],
      [0.7, 0.55],
      [0.1, 0.6],
    ],
    0.04,
  );
  return [
    { geo: craterGeo(rng, phase), color: 0x5a4e42, paint: earth },
    shapePart(cylGeo(1.75, 1.75, 0.04, 14), emptiness, [0, 0.03, 0], [0, phase, 0]),
    shapePart(floorPatchGeo(rng, 0.55, 0.5, 7, 0.3, 0.055), 0x1f3a14, undefined, undefined, { glow: 0.5 }),
    Array.from({ length: 11 }, (_, r) => craterSlab(rng, phase, r)),
    Array.from({ length: 7 }, (_, r) => {
      const angle = phase + (TAU * r) / 7 + 0.3;
      const out = 4 + rng.range(1, 2);
      // The outer end is turned 0.1 radians further than the inner one, so the cracks slant
      // instead of pointing straight at the centre.
      const far = [out * Math.cos(angle + 0.1), out * Math.sin(angle + 0.1)] as const;
      return shapePart(crackGeo([4 * Math.cos(angle), 4 * Math.sin(angle)], far, 0.12, 0.016), 0x0e0f12);
    }),
    // Slime on the inner slope.
    Array.from({ length: 6 }, (_, e) => {
      const angle = phase + 1.1 * e;
      // At radius 2.45 the slope is about 0.33 high, so a flattened blob centred at 0.38 sits
      // partly sunk in it. Changing the rings in craterGeo would bury or lift the slime.
      const at: Point3 = [2.45 * Math.cos(angle), 0.38, 2.45 * Math.sin(angle)];
      const look = { scale: [1.6, 0.3, 0.8], to: 0x4a8a2a, glow: 0.7 } as const;
      return shapePart(ballGeo(0.22, 0), 0xb8ff6a, at, [0, angle, 0], look);
    }),
    coneSpan([3.8, 0.05, 1.6], [4.6, 0.25, 2.4], 0.22, 0xe8e0c8, { to: boneDark }),
    shapePart(scale, 0x8a7a9a, [-3.9, 0.04, -1.9], [-RIGHT_ANGLE, 0, 0.4], { to: 0x4a3a5a }),
  ];
}
