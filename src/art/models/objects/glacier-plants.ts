/*
 * Builds pines, bare trees, grass and flowers as lists of parts, picking the kind by a variant
 * number. A pine is stacked in a loop of star-shaped tiers that climb and shrink, each with a
 * matching shell of snow, while a bare tree comes nearly whole from a table of points and draws
 * random numbers just for its snow. The small plants scatter blades or needles round the origin.
 * Foliage and its snow, or a stalk and its head, share a wind strength so they sway together;
 * change one and its partner has to follow.
 */
import { type BufferGeometry, Color } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { bladeGeometry, coneGeo, facetGeo, petalFan, type Triangle, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { coneSpan, radial, tiltQuat } from '../shapes/parts';
import {
  ICE,
  ICE_PALE,
  PINE,
  PINE_BARK,
  PINE_BARK_DARK,
  PINE_DARK,
  SNOW,
  snowCapPart,
  snowMoundPart,
  snowTuft,
} from './glacier-kit';
import { gaussBump, iciclePart, pushFacingTri, snowPainter, spikeSpan, tubePart } from './loft';

/** What still grows on the ice: pines, dead trees, frosted grass, ice flowers. */

/** How far down the tier the snow reaches, by where around it. */
type SnowProfile = (around: number) => number;

interface PineShape {
  readonly tiers: number;
  readonly radius: number;
  /** Height of the lowest tier. */
  readonly first: number;
  /**
   * Each tier's radius is that of the one below times this.
   */
  readonly shrink: number;
  /**
   * How far the tips hang, as a share of the tier's height.
   */
  readonly droop: number;
  readonly lean: number;
  /**
   * Share of a tier's height climbed before the next one starts; it is below 1 in the table, so
   * the tiers overlap.
   */
  readonly step: number;
  /**
   * How high the snow's upper edge stands above the needles.
   */
  readonly lift: number;
}

const PINES: readonly [PineShape, PineShape, PineShape] = [
  { tiers: 5, radius: 1.8, first: 1.1, shrink: 0.78, droop: 0.24, lean: 0, step: 0.56, lift: 0.17 },
  { tiers: 7, radius: 1.2, first: 0.9, shrink: 0.86, droop: 0.46, lean: 0.03, step: 0.5, lift: 0.13 },
  { tiers: 4, radius: 2.05, first: 1.55, shrink: 0.74, droop: 0.2, lean: 0.1, step: 0.58, lift: 0.17 },
];

/** A star of needles, and the snow that lies on it. */
function snowTierGeo(
  rng: Rng,
  radius: number,
  height: number,
  points: number,
  { droop, lift }: PineShape,
  profile: SnowProfile,
): Record<'foliage' | 'snow', BufferGeometry> {
  // Even corners are tips and odd ones the notches between them; an even count keeps that
  // alternation intact where the star closes.
  const count = 2 * points;
  const rim = Array.from({ length: count }, (_, i): Point3 => {
    const angle = (TAU * i) / count;
    const tip = i % 2 === 0;
    const out = radius * (tip ? rng.range(0.92, 1.08) : rng.range(0.6, 0.7));
    // Tips hang below the tier's base while notches stay a little above it. With droop 0.24 and
    // height 1.45, a tip hangs between 0.24 and 0.42 down.
    const y = tip ? -droop * height * rng.range(0.7, 1.2) : 0.1 * height;
    return [Math.cos(angle) * out, y, Math.sin(angle) * out];
  });
  const apex: Point3 = [0, height, 0];
  const middle: Point3 = [0, 0.45 * height, 0];
  const edge = rim.map((point, i): readonly [upper: Point3, lower: Point3] => {
    // Snow reaches further down in the notches than on the tips, which leaves green points
    // showing: a profile of 0.78 gives about 0.81 and 0.70 before the jitter.
    const reach = profile(i / count) * (i % 2 ? 1.04 : 0.9) * rng.range(0.92, 1.06);
    // Capped so that a strip of needles stays visible and the lip, 0.05 further out, can still lie
    // beyond the upper edge.
    const share = Math.min(0.96, reach);
    const [x, y, z] = lerpPoint(apex, point, share);
    const [lowX, lowY, lowZ] = lerpPoint(apex, point, Math.min(1, share + 0.05));
    // The upper edge floats by lift and the lip dips 0.015 under the needles, so the snow looks
    // thick and shows no gap below.
    return [
      [x, y + lift, z],
      [lowX, lowY - 0.015, lowZ],
    ];
  });
  const foliage: Triangle[] = [];
  const snow: Triangle[] = [];
  for (let i = 0; i < count; i++) {
    const j = (i + 1) % count;
    const [point, next] = [rim[i], rim[j]] as [Point3, Point3];
    pushFacingTri(foliage, apex, next, point, middle);
    // The underside rises to a point at 0.28 of the height, so the tier is hollow from below. It
    // has to face down, hence a direction rather than the inner point.
    pushFacingTri(foliage, [0, 0.28 * height, 0], point, next, [0, -1, 0], true);
    const [upper, lower] = edge[i] as (typeof edge)[0];
    const [nextUpper, nextLower] = edge[j] as (typeof edge)[0];
    pushFacingTri(snow, [0, height + 0.45 * lift, 0], nextUpper, upper, middle);
    pushFacingTri(snow, upper, nextUpper, lower, middle);
    pushFacingTri(snow, nextUpper, nextLower, lower, middle);
  }
  return { foliage: trianglesGeometry(foliage), snow: trianglesGeometry(snow) };
}

/** The wind has swept one side bare; the lowest tier has a second dip. */
const sweptProfile =
  (dip: number, lowest: boolean): SnowProfile =>
  (around) => {
    // Shifts and wraps the position so the bare spot lies 0.62 of the way round, clear of the
    // seam; adding 1 first keeps the remainder positive for positions under 0.12. At 0.62 the
    // reach falls to about 0.8 - 0.42 = 0.38.
    const turned = ((around - 0.12 + 1) % 1) - 0.5;
    return 0.8 - 0.42 * gaussBump(turned, 0, 0.16) - (lowest ? 0.2 * gaussBump(around, dip, 0.2) : 0);
  };

export function snowyPine(rng: Rng, variant: number): PartList {
  // A variant outside the table falls back to the first shape.
  const shape = PINES[variant] ?? PINES[0];
  const { tiers, first, shrink, lean, step } = shape;
  // Sideways shift at height y, growing faster the higher it goes: with lean 0.1 it is 0.528 at y
  // 4. Trunk and tiers both use it, so the tiers stay on the trunk.
  const aside = (y: number): number => lean * y * (1 + 0.08 * y);
  // Tall enough to end inside the cone on top: the first shape gives 5.14, and its cone spans
  // roughly 4.67 to 5.77.
  const trunk = first + 1.3 * tiers * step + 0.4;
  let y = first;
  let radius = shape.radius * rng.range(0.96, 1.05);
  const path: Point3[] = [
    [0, -0.15, 0],
    [aside(trunk / 2), trunk / 2, 0],
    [aside(trunk), trunk, 0],
  ];
  const parts: PartList[] = [
    tubePart(path, [0.27, 0.1], PINE_BARK, { n: 6, to: PINE_BARK_DARK, smooth: 4 }),
    radial(
      4,
      (sin, cos) =>
        coneSpan([0.14 * sin, 0.3, 0.14 * cos], [0.62 * sin, -0.04, 0.62 * cos], 0.12, PINE_BARK_DARK, { seg: 4 }),
      rng.range(0, 3),
    ),
  ];
  for (let s = 0; s < tiers; s++) {
    const height = 1.45 - 0.07 * s;
    const even = variant === 1 ? 0.86 : 0.78;
    const profile: SnowProfile = variant === 2 ? sweptProfile(rng.range(0, 1), s === 0) : () => even;
    const { foliage, snow } = snowTierGeo(rng, radius, height, 7 + (s % 2), shape, profile);
    const pos: Point3 = [aside(y) + rng.range(-0.05, 0.05), y, rng.range(-0.05, 0.05)];
    // Foliage and snow share this placement, random turn included; with separate draws the snow
    // would no longer match the needles. Higher tiers sway more.
    const place = { pos, rot: [0, rng.range(0, 6), 0], wind: 0.07 + 0.04 * s } as const;
    parts.push(
      { geo: foliage, color: PINE, ...place, paint: gradientPainter(PINE_DARK, PINE, 5.1 * s) },
      { geo: snow, color: SNOW, ...place, paint: snowPainter(3.3 * s) },
    );
    // Both change after the tier is placed. In the first shape the second tier starts at 1.1 +
    // 1.45 * 0.56, about 1.91.
    y += height * step;
    radius *= shrink;
  }
  const top = Math.max(0.42, 0.78 * radius);
  const wind = 0.07 + 0.04 * tiers;
  const x = aside(y + 0.45);
  // The snow cone is the green one at 0.66 of its size with its tip about 0.09 higher, so it has
  // the same slope and sits just outside the needles.
  parts.push(
    { geo: coneGeo(top, 1.1, 6), color: PINE, pos: [x, y + 0.45, 0], wind, paint: gradientPainter(PINE_DARK, PINE, 9) },
    { geo: coneGeo(0.66 * top, 0.726, 6), color: SNOW, pos: [x, y + 0.727, 0], wind, paint: snowPainter(2) },
    snowMoundPart(rng, 0.95, 0.85, 0.3, [0.1, 0, 0.1], rng.range(0, 6), 8),
  );
  // Drifts on the side the tree leans to.
  if (variant === 2)
    parts.push(
      snowMoundPart(rng, 0.8, 0.6, 0.5, [1.25, 0, 0.5], 0.5, 7),
      snowMoundPart(rng, 0.45, 0.4, 0.3, [1.75, 0, -0.2], 1.5, 6),
    );
  return parts;
}

interface Limb {
  readonly path: readonly Point3[];
  readonly r: readonly [start: number, end: number];
  readonly sides?: number;
}

interface DeadTree {
  readonly trunk: Limb & { readonly smooth: number };
  readonly branches: readonly Limb[];
  readonly twigs: readonly (readonly [from: Point3, to: Point3, radius?: number])[];
  readonly spikes: readonly (readonly [from: Point3, to: Point3])[];
  readonly icicles: readonly (readonly [x: number, y: number, z: number, length: number])[];
  /**
   * Same order as snowCapPart's parameters after the generator, since frozenTree spreads it into
   * the call.
   */
  readonly cap: readonly [rx: number, rz: number, height: number, at: Point3, yaw: number, sides: number, sink: number];
}

/**
 * Side branches start on or near the limb that carries them: in the first tree the third branch
 * begins at [-0.7, 3, 0.1], the second point of the first. Moving a point means moving whatever
 * grows there, spikes and icicles included.
 */
const DEAD_TREES: readonly [DeadTree, DeadTree, DeadTree] = [
  {
    trunk: {
      path: [
        [0, -0.15, 0],
        [0.09, 1.1, 0.03],
        [-0.05, 2.15, 0],
      ],
      r: [0.27, 0.17],
      sides: 6,
      smooth: 4,
    },
    branches: [
      {
        path: [
          [-0.05, 2, 0],
          [-0.7, 3, 0.1],
          [-0.92, 4, -0.1],
          [-0.6, 4.75, -0.2],
        ],
        r: [0.16, 0.02],
        sides: 5,
      },
      {
        path: [
          [-0.05, 2, 0],
          [0.6, 2.9, -0.1],
          [1.1, 3.7, 0.15],
          [1, 4.45, 0.3],
        ],
        r: [0.15, 0.02],
        sides: 5,
      },
      {
        path: [
          [-0.7, 3, 0.1],
          [-1.45, 3.45, 0.5],
          [-1.95, 3.3, 0.72],
        ],
        r: [0.075, 0.015],
      },
      {
        path: [
          [1.1, 3.7, 0.15],
          [1.7, 3.95, -0.3],
          [2.05, 4.35, -0.42],
        ],
        r: [0.07, 0.015],
      },
      {
        path: [
          [0.04, 1.55, 0.05],
          [0.32, 2.05, 0.7],
          [0.36, 2.65, 1.2],
        ],
        r: [0.08, 0.015],
      },
      {
        path: [
          [-0.9, 3.8, -0.1],
          [-1.3, 4.3, -0.5],
          [-1.35, 4.8, -0.75],
        ],
        r: [0.055, 0.012],
      },
    ],
    twigs: [
      [
        [0.82, 3.25, 0.02],
        [1.3, 3.3, 0.5],
      ],
      [
        [-0.4, 2.55, 0.05],
        [-0.75, 2.6, -0.5],
      ],
      [
        [1.05, 4.1, 0.2],
        [0.65, 4.55, 0.42],
      ],
    ],
    spikes: [
      [
        [-1.75, 3.38, 0.64],
        [-2.2, 3.12, 0.84],
      ],
      [
        [0.35, 2.5, 1.08],
        [0.38, 2.95, 1.42],
      ],
      [
        [1.92, 4.2, -0.38],
        [2.22, 4.62, -0.5],
      ],
    ],
    icicles: [
      [-1.2, 3.3, 0.38, 0.5],
      [-1.55, 3.36, 0.55, 0.36],
      [1.45, 3.82, -0.1, 0.42],
      [0.3, 1.98, 0.6, 0.4],
      [0.75, 3.02, -0.05, 0.3],
      [-0.5, 2.7, 0.08, 0.3],
    ],
    cap: [0.26, 0.22, 0.13, [-0.05, 2.12, 0], 0, 6, 0.05],
  },
  {
    trunk: {
      path: [
        [0, -0.15, 0],
        [0.25, 1, 0],
        [0.9, 2, 0.1],
        [1.75, 2.75, 0.15],
      ],
      r: [0.26, 0.13],
      sides: 6,
      smooth: 6,
    },
    branches: [
      {
        path: [
          [1.7, 2.7, 0.15],
          [2.3, 3.3, 0.3],
          [3, 3.6, 0.2],
          [3.55, 3.55, 0.05],
        ],
        r: [0.12, 0.015],
        sides: 5,
      },
      {
        path: [
          [0.9, 2, 0.1],
          [1.5, 2.9, -0.3],
          [2.2, 3.6, -0.6],
          [2.9, 4.1, -0.7],
        ],
        r: [0.1, 0.015],
        sides: 5,
      },
      {
        path: [
          [0.5, 1.4, 0.05],
          [1.3, 1.85, 0.6],
          [2.1, 1.95, 0.9],
        ],
        r: [0.075, 0.015],
      },
      {
        path: [
          [2.3, 3.3, 0.3],
          [2.7, 3.9, 0.7],
          [3.3, 4.2, 0.9],
        ],
        r: [0.06, 0.012],
      },
    ],
    twigs: [
      [
        [2.2, 3.6, -0.6],
        [2.6, 3.5, -1.1],
      ],
      [
        [1.25, 2.4, 0.12],
        [1.5, 2.3, 0.7],
      ],
    ],
    spikes: [
      [
        [3.35, 3.58, 0.1],
        [3.9, 3.45, -0.05],
      ],
      [
        [1.9, 1.94, 0.82],
        [2.45, 1.92, 1.02],
      ],
      [
        [2.75, 4, -0.68],
        [3.2, 4.3, -0.76],
      ],
    ],
    icicles: [
      [2.6, 3.42, 0.26, 0.55],
      [3, 3.56, 0.2, 0.4],
      [1.4, 1.84, 0.62, 0.42],
      [1.8, 1.9, 0.78, 0.3],
      [1.85, 3.22, -0.45, 0.4],
      [1.2, 2.3, 0.1, 0.36],
      [2.5, 3.8, -0.64, 0.3],
    ],
    cap: [0.3, 0.2, 0.12, [0.95, 2.14, 0.1], 0.6, 6, 0.05],
  },
  {
    trunk: {
      path: [
        [0, -0.15, 0],
        [-0.06, 1.4, 0.04],
        [0.05, 3.1, 0],
      ],
      r: [0.36, 0.24],
      sides: 7,
      smooth: 4,
    },
    branches: [
      {
        path: [
          [0, 1.9, 0],
          [-0.9, 2.5, 0.2],
          [-1.9, 2.75, 0.3],
          [-2.5, 3.5, 0.2],
          [-2.6, 4.3, 0],
        ],
        r: [0.17, 0.02],
        sides: 5,
      },
      {
        path: [
          [-1.9, 2.75, 0.3],
          [-2.5, 2.6, 0.8],
          [-3, 2.8, 1.1],
        ],
        r: [0.07, 0.015],
      },
      {
        path: [
          [0.1, 2.4, 0],
          [0.8, 3, -0.3],
          [1.3, 3.9, -0.4],
        ],
        r: [0.09, 0.015],
      },
    ],
    twigs: [
      [
        [-2.45, 3.4, 0.2],
        [-3, 3.75, -0.1],
      ],
      [
        [0.75, 2.95, -0.3],
        [1.25, 2.9, 0.1],
      ],
      // The trunk broke off here.
      [[0.19, 3, 0], [0.26, 3.85, 0], 0.1],
      [[-0.07, 3, 0.1], [-0.13, 3.6, 0.15], 0.1],
      [[0.05, 3, -0.16], [0.05, 3.7, -0.24], 0.1],
    ],
    spikes: [
      [
        [-2.85, 2.74, 1.02],
        [-3.3, 2.95, 1.28],
      ],
      [
        [1.22, 3.75, -0.4],
        [1.42, 4.3, -0.46],
      ],
    ],
    icicles: [
      [-0.5, 2.2, 0.12, 0.45],
      [-0.85, 2.42, 0.2, 0.75],
      [-1.2, 2.52, 0.24, 0.55],
      [-1.55, 2.62, 0.28, 0.9],
      [-1.9, 2.66, 0.3, 0.5],
      [-2.3, 2.6, 0.62, 0.4],
      [0.6, 2.78, -0.22, 0.4],
    ],
    cap: [0.3, 0.28, 0.16, [0.03, 3.08, 0], 0, 7, 0.06],
  },
];

const BARK = 0x5c5048;

/** Darker at the foot, rimed on top. */
function rimePainter(): VertexPainter {
  const [dark, bark, rime] = [new Color(0x2a2422), new Color(BARK), new Color(0xd6e6f2)];
  return (color, n, { y }) => {
    // Sets the colour outright from the height, so it has to come before the rime, which is
    // blended over it.
    color.lerpColors(dark, bark, smoothstep(0, 2.6, y));
    // A level surface at height 5 or more gets 0.85 + 0.1 = 0.95 rime; an upright one gets at most
    // 0.1.
    color.lerp(rime, clamp(0.85 * smoothstep(0.1, 0.8, n.y) + 0.1 * smoothstep(2, 5, y), 0, 1));
  };
}

export function frozenTree(rng: Rng, variant: number): PartList {
  const { trunk, branches, twigs, spikes, icicles, cap } = DEAD_TREES[variant] ?? DEAD_TREES[0];
  const paint = rimePainter();
  return [
    tubePart(trunk.path, trunk.r, BARK, { n: trunk.sides, smooth: trunk.smooth, paint }),
    branches.map(({ path, r, sides = 4 }) =>
      tubePart(path, r, BARK, { n: sides, smooth: 2 * (path.length - 1), point: true, paint }),
    ),
    twigs.map(([from, to, radius = 0.035]) => coneSpan(from, to, radius, BARK, { seg: 4, paint })),
    spikes.map(([from, to]) =>
      spikeSpan(from, to, 0.085, ICE_PALE, { n: 4, tip: 0.5, base: 0.6, to: ICE, glow: 0.22, bottom: true }),
    ),
    icicles.map(([x, y, z, length]) => iciclePart(x, y, z, length, 0.04)),
    snowCapPart(rng, ...cap),
    snowMoundPart(rng, 0.75, 0.7, 0.3, [0.05, 0, 0.05], rng.range(0, 6), 8),
  ];
}

function frostBlade(rng: Rng, variant: number, i: number): ShapePart {
  const swept = variant === 1;
  // The second variant points its blades within 0.55 radians of one direction, as if combed; the
  // others spread all round.
  const angle = swept ? 1.2 + rng.range(-0.55, 0.55) : rng.range(0, 6.28);
  // The first blade stands at the centre, so a tuft has no bare middle; it also draws one number
  // less.
  const out = i ? rng.range(0.03, 0.2) : 0;
  const height = ([0.46, 0.62, 0.3][variant] ?? 0.46) * rng.range(0.6, 1.15);
  const frosted = rng() < 0.35;
  // A share of the height, so long and short blades bend alike.
  const lean = swept ? rng.range(0.6, 0.95) : rng.range(0.2, 0.55);
  return {
    geo: bladeGeometry(height, 0.075, height * lean),
    color: frosted ? 0xe9e2c0 : 0xd2e8f2,
    to: frosted ? 0x6f6842 : 0x3f5a48,
    pos: [out * Math.sin(angle), 0, out * Math.cos(angle)],
    rot: [0, angle + rng.range(-0.4, 0.4), 0],
    wind: [0, 1],
  };
}

function seedStalk(rng: Rng): ShapePart[] {
  const angle = rng.range(0, 6.28);
  const height = rng.range(0.55, 0.75);
  // The head sits where the blade ends: the stalk bends 0.1 forward and is turned by the same
  // angle, which carries +z to (sin, cos).
  const head: Point3 = [0.1 * Math.sin(angle), height, 0.1 * Math.cos(angle)];
  const stalk = bladeGeometry(height, 0.03, 0.1);
  return [
    { geo: stalk, color: 0xcdb97a, to: 0x5e5638, rot: [0, angle, 0], wind: [0, 1] },
    { geo: facetGeo(0.045), color: 0xe6f2fa, pos: head, scale: [0.8, 1.7, 0.8], wind: 1 },
  ];
}

export function frostGrass(rng: Rng, variant: number): PartList {
  // In the third variant two seed stalks stand in for three blades; elsewhere the condition leaves
  // a false in the list, which PartList accepts.
  return [
    Array.from({ length: variant === 2 ? 7 : 10 }, (_, i) => frostBlade(rng, variant, i)),
    variant === 2 && [seedStalk(rng), seedStalk(rng)],
    snowTuft(rng, snowPainter(variant, { lo: 0x9fb8d4 })),
  ];
}

function iceBlossoms(rng: Rng): PartList {
  const flowers = [0, 1, 2].map((t): ShapePart[] => {
    const yaw = 2.2 * t + rng.range(-0.3, 0.3);
    const out = t ? rng.range(0.14, 0.26) : 0;
    const height = rng.range(0.2, 0.38);
    const [sin, cos] = [Math.sin(yaw), Math.cos(yaw)];
    // The extra 0.05 is the stem's bend, which puts the blossom on the stem's tip.
    const head = (y: number): Point3 => [(out + 0.05) * sin, y, (out + 0.05) * cos];
    const petals = petalFan(rng.range(0.11, 0.14), 6, 0.45, 0.5);
    const rot: Point3 = [rng.range(-0.25, 0.25), rng.range(0, 3), rng.range(-0.25, 0.25)];
    return [
      {
        geo: bladeGeometry(height, 0.03, 0.05),
        color: ICE,
        to: 0x3f7a9a,
        pos: [out * sin, 0, out * cos],
        rot: [0, yaw, 0],
        wind: [0, 0.6],
      },
      { geo: petals, color: 0xbfeeff, pos: head(height), rot, wind: 0.6, glow: 0.5 },
      { geo: facetGeo(0.035), color: 0xf2fdff, pos: head(height + 0.03), wind: 0.6, glow: 1 },
    ];
  });
  const leaves = [0, 1, 2, 3].map(
    (t): ShapePart => ({
      geo: bladeGeometry(rng.range(0.1, 0.18), 0.06, 0.1),
      color: 0x9fd4ea,
      to: 0x4a8aa8,
      rot: [0, 1.6 * t + 0.5, 0],
      wind: [0, 0.5],
    }),
  );
  return [flowers, leaves];
}

/** Barbs that sweep upward and narrow toward the tip. */
function frostFernGeo(length: number, width: number, count: number): BufferGeometry {
  const triangles: Triangle[] = [];
  for (let i = 0; i < count; i++) {
    const [low, high] = [(length * i) / count, (length * (i + 1)) / count];
    // Reach of this pair to either side: with five pairs it falls from the full width to 0.36 of
    // it.
    const half = width * (1 - (0.8 * i) / count);
    for (const side of [1, -1]) {
      // The tip lies a tenth of a section above the section's upper end, which gives the barb its
      // upward sweep.
      const barb: Point3 = [side * half, low + 1.1 * (high - low), 0.02];
      // Asking for +z makes left and right barbs face the same way, although mirroring reverses
      // the order of their corners.
      pushFacingTri(triangles, [0, low, 0], barb, [0, high, 0], [0, 0, 1], true);
    }
  }
  return trianglesGeometry(triangles);
}

function frostRosette(rng: Rng): PartList {
  const fronds = Array.from({ length: 7 }, (_, t): ShapePart => {
    // Neighbours stand about 0.9 radians apart and stray by 0.2 at most, so two fronds can't swap
    // places.
    const yaw = (TAU * t) / 7 + rng.range(-0.2, 0.2);
    return {
      geo: frostFernGeo(rng.range(0.34, 0.5), 0.1, 5),
      color: 0xdaf6ff,
      to: 0x5fb0e0,
      pos: [0, 0.03, 0],
      quat: tiltQuat(rng.range(0.85, 1.2), yaw),
      glow: 0.4,
      wind: [0, 0.35],
    };
  });
  return [fronds, { geo: facetGeo(0.05), color: 0xf2fdff, pos: [0, 0.07, 0], glow: 1 }];
}

function frostStar(rng: Rng): PartList {
  const needles = Array.from({ length: 11 }, (_, t) => {
    const yaw = 2.4 * t + rng.range(-0.2, 0.2);
    const rise = rng.range(0.25, 1.35);
    const length = rng.range(0.16, 0.36);
    // Splitting the length by the rise angle keeps the needle as long as drawn in whatever
    // direction: 0.3 at a rise of 1 goes about 0.16 outward and 0.25 up.
    const flat = length * Math.cos(rise);
    const tip: Point3 = [flat * Math.cos(yaw), 0.08 + length * Math.sin(rise), flat * Math.sin(yaw)];
    return coneSpan([0, 0.08, 0], tip, 0.026, 0xe6faff, { seg: 3, to: 0x6fc0f0, glow: 0.5 });
  });
  return [needles, { geo: facetGeo(0.07), color: 0xf2fdff, pos: [0, 0.09, 0], glow: 1 }];
}

/**
 * Any variant other than 0 and 1 gives the star.
 */
export function iceFlower(rng: Rng, variant: number): PartList {
  if (variant === 0) return iceBlossoms(rng);
  return variant === 1 ? frostRosette(rng) : frostStar(rng);
}
