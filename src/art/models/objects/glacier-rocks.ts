/*
 * Produces the part lists for ice rocks, crystal spires, snow-capped stones and snow drifts. Each
 * exported function takes an rng and a variant number: the variant picks a fixed layout, and the
 * rng varies details such as outlines, lengths and paint offsets. Spikes, lofted rings and
 * boulders supply the shapes, and loose mounds cover the foot of all but the drifts. The draws
 * form one sequence, so inserting one shifts the results after it.
 */
import type { Point3 } from '../kit';
import { boulderGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import type { Spike } from './glacier-ice';
import {
  ICE,
  ICE_BLUE,
  ICE_GLOW,
  ICE_PALE,
  iceLumpPart,
  ROCK_GREY,
  SNOW,
  snowCapPart,
  snowMoundPart,
  snowRockPainter,
} from './glacier-kit';
import { ellipseRing, icePainter, iciclePart, loftGeo, ringJitter, snowPainter, spikeSpan } from './loft';

/** Ice, stone and drifted snow. */

const tumbled = (rng: Rng): Point3 => [rng.range(-0.2, 0.2), 0, rng.range(-0.2, 0.2)];

/**
 * Each entry is start, end and radius. The starts lie at heights 0.2 to 0.35, sunk in the 0.55
 * base lump of the last iceHeap layout, so that the crystals seem to grow out of it.
 */
const ROCK_CRYSTALS: readonly Spike[] = [
  [[-0.2, 0.3, -0.1], [-0.35, 1.75, -0.2], 0.3],
  [[0.3, 0.3, 0.1], [0.62, 1.4, 0.2], 0.24],
  [[0, 0.35, 0.36], [-0.05, 1.05, 0.72], 0.2],
  [[-0.5, 0.2, 0.3], [-0.98, 0.8, 0.5], 0.16],
];

/**
 * Variants 0 and 1 have their own layouts, and any other number gives the crystal one. Where
 * tumbled is passed as an argument, its two tilt draws happen before iceLumpPart starts.
 */
function iceHeap(rng: Rng, variant: number): PartList {
  if (variant === 0) {
    const geo = boulderGeometry(rng, { sx: 0.98, sy: 1.25, sz: 0.88, rough: 0.42, freq: 2.4, detail: 0, flatTop: 0.9 });
    // The yaw range of 0 to 6 is nearly a full turn, so one boulder recipe can show many sides.
    const rot: Point3 = [0.12, rng.range(0, 6), 0.1];
    return [
      { geo, color: ICE, pos: [0, 0.5, 0], rot, paint: icePainter({ seed: 3, snow: 0.95, ground: 0.6 }) },
      iceLumpPart(rng, 0.42, 0.52, 0.36, [0.92, 0, 0.42], { rot: tumbled(rng) }),
      iceLumpPart(rng, 0.3, 0.32, 0.3, [-0.85, 0, 0.62], { rot: tumbled(rng) }),
      snowCapPart(rng, 0.52, 0.46, 0.2, [0.02, 1.36, 0], 0, 7, 0.08),
    ];
  }
  // A stack: the second lump rests on the first at y 0.5, which is why it alone sets ground to 0.
  // The third is a tall slab leaning by 0.5 radians against the pile.
  if (variant === 1)
    return [
      iceLumpPart(rng, 0.98, 0.62, 0.74, [0, 0, 0], { n: 5 }),
      iceLumpPart(rng, 0.72, 0.5, 0.56, [0.2, 0.5, -0.06], { rot: [0.22, 0.6, -0.24], n: 4, ground: 0 }),
      iceLumpPart(rng, 0.3, 1.25, 0.5, [-0.72, -0.1, 0.36], { rot: [0.1, 0.3, 0.5], n: 4 }),
      iceLumpPart(rng, 0.26, 0.26, 0.24, [0.95, 0, 0.6], { rot: tumbled(rng) }),
    ];
  return [
    iceLumpPart(rng, 0.9, 0.55, 0.8, [0, 0, 0], { n: 6 }),
    ROCK_CRYSTALS.map(([from, to, r], i) => {
      const paint = icePainter({ seed: 7 * i, snow: 0.5, snowAt: 0.6 });
      return spikeSpan(from, to, r, ICE_PALE, { n: 5, tip: 0.4, to: ICE_BLUE, paint });
    }),
    iceLumpPart(rng, 0.28, 0.24, 0.26, [0.9, 0, -0.5], { rot: tumbled(rng) }),
  ];
}

export function iceRock(rng: Rng, variant: number): PartList {
  return [
    iceHeap(rng, variant),
    snowMoundPart(rng, 0.75, 0.45, 0.26, [-0.35, 0, 0.72], 0.4),
    snowMoundPart(rng, 0.6, 0.4, 0.22, [0.6, 0, -0.62], 2.2),
  ];
}

interface SpireCluster {
  readonly crystals: readonly Spike[];
  /** Bright shards at the heart. */
  readonly core: readonly Spike[];
}

/**
 * Crystals start at y -0.12, below the ground, and mostly lean away from the middle. The third
 * layout has no tall centre crystal but a ring around its core. The fixed tuple type lets iceSpire
 * fall back on SPIRES[0] without a check for undefined.
 */
const SPIRES: readonly [SpireCluster, SpireCluster, SpireCluster] = [
  {
    crystals: [
      [[0, -0.12, 0], [0.12, 3.45, -0.05], 0.42],
      [[0.42, -0.12, 0.2], [1.05, 1.9, 0.5], 0.3],
      [[-0.4, -0.12, 0.25], [-1, 1.55, 0.62], 0.27],
      [[-0.25, -0.12, -0.42], [-0.6, 2.25, -0.95], 0.3],
      [[0.36, -0.12, -0.36], [0.95, 1.3, -0.85], 0.22],
    ],
    core: [
      [[0.2, 0, 0.42], [0.42, 1.25, 0.82], 0.2],
      [[-0.1, 0, 0.5], [-0.2, 0.7, 0.9], 0.13],
    ],
  },
  {
    crystals: [
      [[-0.22, -0.12, 0], [-1.25, 2.3, 0.1], 0.38],
      [[0.15, -0.12, -0.1], [0.5, 2.75, -0.35], 0.4],
      [[0.4, -0.12, 0.2], [1.45, 1.75, 0.45], 0.32],
      [[-0.1, -0.12, 0.42], [-0.35, 1.05, 1], 0.22],
      [[0.1, -0.12, -0.5], [-0.3, 1.2, -1.1], 0.22],
    ],
    core: [
      [[0.02, 0, 0.3], [0.1, 1.45, 0.62], 0.22],
      [[-0.5, 0, 0.3], [-0.75, 0.7, 0.62], 0.13],
    ],
  },
  {
    crystals: [
      [[0.55, -0.12, 0.1], [1.05, 1.5, 0.2], 0.3],
      [[-0.5, -0.12, 0.25], [-1, 1.25, 0.5], 0.28],
      [[0.1, -0.12, -0.55], [0.2, 1.75, -1], 0.3],
      [[-0.42, -0.12, -0.38], [-0.95, 1, -0.8], 0.24],
      [[0.3, -0.12, 0.55], [0.55, 1.05, 1.05], 0.24],
      [[-0.1, -0.12, 0.6], [-0.3, 0.75, 1.1], 0.18],
    ],
    core: [
      [[0, 0, 0], [0.03, 1.3, 0.03], 0.26],
      [[0.18, 0, 0.3], [0.3, 0.75, 0.5], 0.14],
    ],
  },
];

export function iceSpire(rng: Rng, variant: number): PartList {
  // An unknown variant borrows the first layout, yet its own number still feeds the spin and the
  // shard angles below.
  const { crystals, core } = SPIRES[variant] ?? SPIRES[0];
  return [
    crystals.map(([from, to, r], i) => {
      // Serves as both the crystal's spin and its paint seed. Values differ within one spire but
      // repeat between variants: crystal 3 of variant 0 and crystal 0 of variant 1 both get 3,
      // hence seed 15.9.
      const spin = i + 3 * variant;
      const tip = rng.range(0.24, 0.36);
      const paint = icePainter({ seed: 5.3 * spin, deep: 0x3f8fdc, mid: 0x7fc8f2, hi: 0xd8f6ff, ground: 0.9 });
      return spikeSpan(from, to, r, 0xd8f6ff, { n: 6, tip, base: 0.72, spin, to: 0x3f8fdc, glow: 0.24, paint });
    }),
    core.map(([from, to, r]) => spikeSpan(from, to, r, 0xf2fdff, { n: 5, tip: 0.5, to: ICE_GLOW, glow: 1 })),
    [0, 1, 2, 3].map((i) => {
      // Steps of 1.7 radians, about 97 degrees, put the four shards nearly a quarter turn apart
      // with a narrower last gap. Adding variant turns the whole set.
      const angle = 1.7 * i + variant;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const out = rng.range(0.85, 1.15);
      // The tip keeps the angle of the base but lies 0.14 further out, so the shard leans away
      // from the spire.
      const to: Point3 = [(out + 0.14) * cos, rng.range(0.3, 0.55), (out + 0.14) * sin];
      return spikeSpan([out * cos, -0.05, out * sin], to, 0.11, 0xd8f6ff, { n: 4, tip: 0.6, to: ICE_BLUE, glow: 0.3 });
    }),
    snowMoundPart(rng, 1.15, 1, 0.22, [0, 0, 0], rng.range(0, 6), 9),
  ];
}

interface StoneOptions {
  /**
   * Height at which the stone is placed, 0.3 of its sy by default; a stone resting on others has
   * to set it.
   */
  readonly y?: number;
  readonly rough?: number;
  readonly flatTop?: number;
  readonly snow?: number;
  readonly cap?: boolean;
  /** Thickness and width of the cap, and how high it sits, as shares of the stone's size. */
  readonly t?: number;
  readonly over?: number;
  readonly rim?: number;
  /** Where icicles hang around the cap's rim. */
  readonly icicles?: readonly number[];
}

function cappedStone(
  rng: Rng,
  [sx, sy, sz]: Point3,
  [x, z]: readonly [x: number, z: number],
  opts: StoneOptions = {},
): ShapePart[] {
  const { y = 0.3 * sy, rough = 0.32, flatTop = 0.75, snow = 0.5, cap = true } = opts;
  const { t = 0.3, over = 0.72, rim = 0.66, icicles = [] } = opts;
  const geo = boulderGeometry(rng, { sx, sy, sz, rough, detail: 1, flatTop });
  // as const keeps pos a tuple of three numbers; as a plain array it would widen to number[].
  const stone = { geo, color: ROCK_GREY, pos: [x, y, z], paint: snowRockPainter(rng.range(0, 40), snow) } as const;
  // Returns before the cap and icicle draws, so icicles passed along with cap: false have no
  // effect.
  if (!cap) return [stone];
  const [rx, rz] = [sx * over, sz * over];
  // For the stone of size 1.2, 1.4, 1.05 with default options, y is 0.42 and the cap sits at 0.42
  // + 1.4 * 0.66 = 1.344, with radii of 0.864 and 0.756.
  const capY = y + sy * rim;
  const capZ = z + 0.08 * sz;
  return [
    stone,
    snowCapPart(rng, rx, rz, sy * t, [x, capY, capZ], 0, 9, 0.14),
    ...icicles.map((angle) => {
      const length = rng.range(0.25, 0.6);
      // Using 0.9 of the cap's radii tucks the icicle roots under its rim. Angles between 0 and pi
      // fall on the +z side, and the lists in this module stay within that half.
      const [atX, atZ] = [x + 0.9 * rx * Math.cos(angle), capZ + 0.9 * rz * Math.sin(angle)];
      return iciclePart(atX, capY - 0.08, atZ, length, rng.range(0.05, 0.075));
    }),
  ];
}

/**
 * Positions are in the frame of the finished group, with the pillar's z offset of -0.35 already
 * counted in. They have to be adjusted by hand if the pillar's rings move.
 */
const PILLAR_ICICLES: readonly (readonly [x: number, y: number, z: number, length: number])[] = [
  [-0.25, 2, 0.72, 0.7],
  [0, 2.3, 0.84, 0.95],
  [0.28, 2.1, 0.76, 0.75],
  [0.1, 2.62, 0.92, 0.55],
  [-0.42, 1.7, 0.56, 0.45],
  [0.5, 1.8, 0.56, 0.5],
];

function leaningPillar(rng: Rng): PartList {
  // One set of factors serves all four rings, so a bulge or dent runs up the pillar as a
  // continuous edge. The last ring argument moves the centre toward +z, from 0 to 0.95, which
  // makes the lean.
  const factors = ringJitter(rng, 6, 0.14);
  const pillar = loftGeo(
    [
      ellipseRing(-0.2, 1, 0.95, factors),
      ellipseRing(0.95, 0.85, 0.8, factors, 0.03, 0.1),
      ellipseRing(1.95, 0.6, 0.55, factors, 0.08, 0.55),
      ellipseRing(2.65, 0.32, 0.3, factors, 0.1, 0.95),
    ],
    { b: [0.12, 3.05, 1.3] },
  );
  // At y 1.95 the pillar's front reaches 0.55 + 0.55 - 0.35 = 0.75 before jitter, which is where
  // the icicle at y 2 hangs with its z of 0.72.
  return [
    { geo: pillar, color: ROCK_GREY, pos: [0, 0, -0.35], paint: snowRockPainter(7, 0.9) },
    snowCapPart(rng, 0.46, 0.4, 0.22, [0.06, 2.42, 0.32], 0, 7, 0.1),
    PILLAR_ICICLES.map(([x, y, z, length]) => iciclePart(x, y, z, length, 0.07)),
    cappedStone(rng, [0.75, 0.68, 0.7], [-1.15, 0.5], { t: 0.36, snow: 0.3, icicles: [1, 1.6, 2.2] }),
    cappedStone(rng, [0.45, 0.45, 0.42], [1.05, 0.6], { t: 0.4, snow: 0.3 }),
  ];
}

function snowyStones(rng: Rng, variant: number): PartList {
  if (variant === 0)
    return [
      cappedStone(rng, [1.2, 1.4, 1.05], [0, 0], {
        snow: 0.3,
        icicles: [0.45, 0.85, 1.25, 1.65, 2.05, 2.45, 2.85],
      }),
      cappedStone(rng, [0.52, 0.55, 0.48], [1.3, 0.6], { t: 0.4, snow: 0.3 }),
    ];
  if (variant === 1) return leaningPillar(rng);
  // Two bare stones carry a flat slab. The slab sets y to 0.98, since the default would leave it
  // at 0.126, down between its supports. The supports skip their caps because the slab covers
  // them.
  return [
    cappedStone(rng, [1, 0.85, 0.85], [-0.7, -0.05], { cap: false, snow: 0.25 }),
    cappedStone(rng, [0.9, 0.75, 0.85], [0.85, 0.2], { cap: false, snow: 0.25 }),
    cappedStone(rng, [1.3, 0.42, 0.95], [0.05, 0], {
      y: 0.98,
      flatTop: 0.3,
      rough: 0.22,
      rim: 0.5,
      t: 0.5,
      over: 0.74,
      snow: 0.3,
      icicles: [0.4, 0.8, 1.2, 1.6, 2, 2.4, 2.8],
    }),
    cappedStone(rng, [0.42, 0.42, 0.4], [-1.45, 0.75], { t: 0.4, snow: 0.3 }),
  ];
}

export function snowyRock(rng: Rng, variant: number): PartList {
  return [
    snowyStones(rng, variant),
    snowMoundPart(rng, 0.9, 0.5, 0.3, [0.5, 0, 1], 0.2),
    snowMoundPart(rng, 0.8, 0.5, 0.28, [-0.8, 0, -0.75], 2.6),
  ];
}

interface Drift {
  /**
   * Half-lengths of the footprint along x and z, before jitter, bend and yaw.
   */
  readonly rx: number;
  readonly rz: number;
  readonly height: number;
  readonly at: readonly [x: number, z: number];
  readonly yaw: number;
  /** How far its horns curve forward. */
  readonly bend: number;
}

/**
 * The first layout is a strongly curved drift with a small one beside it, the second three long
 * and nearly parallel ridges, the third three rounder heaps set close together.
 */
const DRIFTS: readonly (readonly Drift[])[] = [
  [
    { rx: 1.75, rz: 1, height: 0.52, at: [0, 0], yaw: 0.15, bend: 0.55 },
    { rx: 0.6, rz: 0.4, height: 0.2, at: [1.5, 0.95], yaw: 0.5, bend: 0.2 },
  ],
  [
    { rx: 1.9, rz: 0.5, height: 0.42, at: [0.1, -0.55], yaw: 0.1, bend: 0.1 },
    { rx: 1.5, rz: 0.42, height: 0.34, at: [-0.35, 0.3], yaw: 0.02, bend: 0.12 },
    { rx: 1.1, rz: 0.36, height: 0.26, at: [0.5, 1], yaw: 0.14, bend: 0.1 },
  ],
  [
    { rx: 1.15, rz: 1, height: 0.56, at: [-0.45, 0], yaw: 0.9, bend: 0.2 },
    { rx: 0.85, rz: 0.7, height: 0.42, at: [0.8, 0.3], yaw: -0.5, bend: 0.15 },
    { rx: 0.5, rz: 0.42, height: 0.24, at: [0.1, 1], yaw: 0.3, bend: 0 },
  ],
];

/**
 * A variant outside DRIFTS yields undefined in place of a list; there is no fallback layout as in
 * iceSpire.
 */
export function snowPile(rng: Rng, variant: number): PartList {
  return DRIFTS[variant]?.map(({ rx, rz, height, at, yaw, bend }): ShapePart => {
    const factors = ringJitter(rng, 10, 0.1);
    // Ring centres shift toward +z as they rise, which makes a long back slope and a steep front:
    // from base to upper ring the back runs 1.34 * rz and the front 0.46 * rz. The bend then adds
    // z with the square of x / rx, so the middle hardly moves while an end at x = rx shifts by
    // bend * rz, 0.55 for the first drift.
    const rings = [
      ellipseRing(-0.03, rx, rz, factors),
      ellipseRing(0.55 * height, 0.7 * rx, 0.55 * rz, factors, 0, 0.2 * rz),
      ellipseRing(0.93 * height, 0.44 * rx, 0.1 * rz, factors, 0.04 * rx, 0.44 * rz),
    ].map((ring) => ring.map(([x, y, z]): Point3 => [x, y, z + bend * (x / rx) ** 2 * rz]));
    // The closing point sits at full height just ahead of the top ring's centre, 0.46 against 0.44
    // of rz, so the crest continues the forward lean.
    return {
      geo: loftGeo(rings, { b: [0.04 * rx, height, 0.46 * rz] }),
      color: SNOW,
      pos: [at[0], 0, at[1]],
      rot: [0, yaw, 0],
      paint: snowPainter(rng.range(0, 40), { lo: 0x86a5c8, mid: 0xb9d0e6, hi: 0xffffff }),
    };
  });
}
