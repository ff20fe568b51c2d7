/*
 * Builds the part lists for four kinds of cave scenery that give off light, each shaped by a
 * variant number that selects table rows, palettes or counts. A part couples a geometry with
 * colours, a place and settings such as glow and wind; the lists nest freely and may hold false
 * for something left out. The caller's rng passes through the helpers in evaluation order, so
 * adding or moving a draw changes the numbers that later parts receive.
 */
import { Color } from 'three';
import { clamp, smoothstep, TAU } from '../../../core/math';
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  bladeGeometry,
  cylGeo,
  domeGeo,
  facetGeo,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { coneSpan, radial, shapePart } from '../shapes/parts';
import { CAVE_COLORS, caveRockPart, floorPatchGeo, GLOW_MUSHROOM_PALETTES, glowMushroom } from './cave-kit';
import { pushFacingTri, tubePart } from './loft';

/** What glows in a cave: mushrooms, moss, and daylight that falls in from above. */

export function glowMushroomPatch(rng: Rng, variant: number): PartList {
  const slender = variant === 2;
  return Array.from({ length: variant === 1 ? 3 : 4 }, (_, k) => {
    // The first mushroom stands at the centre and the rest gather around it. Its angle is drawn
    // all the same, but a distance of 0 cancels it.
    const main = k === 0;
    const angle = rng.range(0, TAU);
    const out = main ? 0 : rng.range(0.18, 0.42);
    const height = slender ? rng.range(0.4, 0.8) * (main ? 1.4 : 1) : rng.range(0.24, 0.44) * (main ? 1.5 : 1);
    // Only a stocky main mushroom gets a wider cap, 0.195 to 0.255; a slender one gains height
    // alone.
    const cap = slender ? rng.range(0.1, 0.14) : rng.range(0.13, 0.17) * (main ? 1.5 : 1);
    const look = { ...GLOW_MUSHROOM_PALETTES[variant], flatCap: slender ? 0.9 : 0.6, wind: 0.15, spots: main };
    return glowMushroom(rng, Math.cos(angle) * out, Math.sin(angle) * out, height, cap, look);
  });
}

/** Violet on top, darker underneath. */
function treeCapPainter(seed: number): VertexPainter {
  const [deep, bright, under] = [new Color(0x5a3aa8), new Color(0xa070e8), new Color(0x3a2a7a)];
  return (color, n, c) => {
    const s = valueNoise3(2.2 * c.x + seed, 2 * c.y, 2.2 * c.z);
    // A face pointing straight up with noise at 0.5 ends 0.8 of the way to bright. Noise of 1
    // would push that to 1.1, and noise of 0 on an upright wall would give -0.3, hence the clamp.
    color.lerpColors(deep, bright, clamp(0.8 * smoothstep(0, 0.9, n.y) + 0.6 * (s - 0.5), 0, 1));
    if (n.y < 0.3) color.lerp(under, 0.6);
  };
}

/**
 * Sampling more slowly in y (1.3 against 5) stretches the noise along the height, so the stem gets
 * upright streaks instead of spots. Noise of 0.5 dims the colour to 0.9.
 */
const stemGrain: VertexPainter = (color, _, c) => {
  color.multiplyScalar(0.8 + 0.2 * valueNoise3(5 * c.x, 1.3 * c.y, 5 * c.z));
};

interface GiantMushroom {
  readonly at: readonly [x: number, z: number];
  readonly height: number;
  readonly cap: number;
  readonly bend: readonly [x: number, z: number];
  readonly spores: number;
}

/**
 * Indexed by variant, which must be 0, 1 or 2: one, two or three mushrooms, the tallest first.
 */
const MUSHROOM_TREES: readonly (readonly GiantMushroom[])[] = [
  [{ at: [0, 0], height: 4.6, cap: 1.9, bend: [0.3, -0.2], spores: 6 }],
  [
    { at: [-0.5, 0], height: 3.7, cap: 1.55, bend: [-0.5, 0.1], spores: 4 },
    { at: [0.9, 0.35], height: 2.5, cap: 1.05, bend: [0.45, 0.25], spores: 2 },
  ],
  [
    { at: [0, -0.3], height: 3.2, cap: 1.3, bend: [0.2, -0.5], spores: 4 },
    { at: [-1.1, 0.5], height: 2.3, cap: 0.95, bend: [-0.6, 0.3], spores: 2 },
    { at: [1, 0.6], height: 1.6, cap: 0.7, bend: [0.5, 0.4], spores: 1 },
  ],
];

/**
 * Lays out the stem first and then hangs cap, gills, rim, spots and spores on its top point
 * through around, so a change of height or bend carries the whole head along.
 */
function giantMushroom(rng: Rng, { at: [x, z], height, cap: r, bend, spores }: GiantMushroom): PartList {
  const turn = rng.range(0, TAU);
  const girth = r / 1.9;
  // Here e runs from foot to top. The bend grows with its square, so a third of the way up only
  // about 0.11 of it shows and the stem leaves the ground upright. At e = 0 the wave is 0 too,
  // which keeps the foot at x, z, sunk 0.1 into the floor.
  const path = [0, 0.33, 0.66, 1].map((e): Point3 => {
    const wave = 0.12 * e;
    return [
      x + bend[0] * e * e + wave * Math.sin(3 * e + turn),
      -0.1 + height * e,
      z + bend[1] * e * e + wave * Math.cos(3 * e + turn),
    ];
  });
  const top = path[3] as Point3;
  const around = (angle: number, d: number, y: number): Point3 => [
    top[0] + Math.cos(angle) * d,
    top[1] + y,
    top[2] + Math.sin(angle) * d,
  ];
  // The sixth power flares only the lowest part: with girth 1 the radius is 0.46 at the foot,
  // about 0.28 halfway and 0.22 at the top. The flare does not shrink with girth.
  const stem = (along: number): number => (0.34 - 0.12 * along) * girth + 0.12 * (1 - along) ** 6;
  const skirt = lerpPoint(path[2] as Point3, top, 0.45);
  const tilt: Point3 = [rng.range(-0.08, 0.08), turn, rng.range(-0.08, 0.08)];
  return [
    tubePart(path, stem, 0xe0dcec, { n: 6, smooth: 6, to: 0x6a6488, paint: stemGrain }),
    radial(
      4,
      (sin, cos) => {
        const foot: Point3 = [x + 0.7 * sin, -0.05, z + 0.7 * cos];
        return coneSpan([x + 0.2 * sin, 0.35, z + 0.2 * cos], foot, 0.12, 0xb8b2cc, { seg: 4, to: 0x5a5470 });
      },
      turn,
    ),
    shapePart(cylGeo(0.3 * girth, 0.52 * girth, 0.14, 8), 0xd8d0f0, skirt, undefined, { to: 0x8a80b0 }),
    shapePart(domeGeo(r, 10, 3), 0x8a5ad8, around(0, 0, -0.05), tilt, {
      scale: [1, 0.48, 1],
      paint: treeCapPainter(turn),
    }),
    shapePart(cylGeo(0.97 * r, 0.25 * r, 0.28 * r, 10), 0x9ff8ff, around(0, 0, -0.05 - 0.14 * r), [0, turn, 0], {
      to: 0x3fb8e8,
      glow: 1,
    }),
    shapePart(torusArcGeo(0.99 * r, 0.05 + 0.02 * r, TAU, 9), 0xbffcff, around(0, 0, -0.04), [RIGHT_ANGLE, 0, 0], {
      glow: 1,
    }),
    Array.from({ length: 6 }, (_, k) => {
      const angle = turn + 1.05 * k + rng.range(-0.2, 0.2);
      const d = r * rng.range(0.25, 0.75);
      // Sets the spot on the dome, which is flattened to 0.48 of its radius: at d = 0.5 r it sits
      // 0.416 r above the dome's base. The Math.max keeps the root real should d ever exceed r.
      const spot = around(angle, d, -0.05 + 0.48 * r * Math.sqrt(Math.max(0, 1 - (d / r) ** 2)));
      const look = { scale: [1, 0.35, 1], glow: 0.35 } as const;
      return shapePart(ballGeo(r * rng.range(0.07, 0.11), 0), 0xe8dcff, spot, [0, angle, 0], look);
    }),
    // Spores that sink from the gills.
    Array.from({ length: spores }, () => {
      const angle = rng.range(0, TAU);
      const d = r * rng.range(0.4, 0.85);
      const at = around(angle, d, -0.3 * r - rng.range(0.1, 0.9));
      return shapePart(facetGeo(0.05), 0xd8ffff, at, undefined, { glow: 1, wind: 0.9 });
    }),
  ];
}

export function mushroomTree(rng: Rng, variant: number): PartList {
  const trees = (MUSHROOM_TREES[variant] as readonly GiantMushroom[]).map((tree) => giantMushroom(rng, tree));
  return [
    trees,
    glowMushroom(rng, 0.7, -0.6, 0.22, 0.1, GLOW_MUSHROOM_PALETTES[0]),
    glowMushroom(rng, -0.6, -0.7, 0.16, 0.08, GLOW_MUSHROOM_PALETTES[0]),
  ];
}

interface MossCarpet {
  readonly dark: number;
  readonly bright: number;
  /**
   * A colour, not a count; the sprouts of variant 2 share it with the lumps.
   */
  readonly dots: number;
  /** [x, z, radius along x, radius along z] */
  readonly patches: readonly (readonly [number, number, number, number])[];
}

const MOSS: readonly MossCarpet[] = [
  {
    dark: 0x2a8a5a,
    bright: 0x7affb0,
    dots: 0xd8ffe0,
    patches: [
      [0, 0, 1, 0.75],
      [0.8, 0.4, 0.5, 0.42],
      [-0.7, -0.3, 0.55, 0.4],
    ],
  },
  {
    dark: 0x2a5a9a,
    bright: 0x6fc8ff,
    dots: 0xd8f4ff,
    patches: [
      [0, 0, 0.8, 0.5],
      [0.95, 0.15, 0.55, 0.32],
      [-0.9, -0.1, 0.5, 0.3],
      [1.6, 0.3, 0.3, 0.2],
    ],
  },
  {
    dark: 0x6a8a2a,
    bright: 0xc8f070,
    dots: 0xf4ffd0,
    patches: [
      [0, 0, 0.6, 0.55],
      [0.5, -0.6, 0.45, 0.4],
      [-0.55, 0.45, 0.4, 0.38],
    ],
  },
];

export function glowMoss(rng: Rng, variant: number): PartList {
  const { dark, bright, dots, patches } = MOSS[variant] as MossCarpet;
  const carpets = patches.map(([x, z, rx, rz], s) => {
    // Overlapping patches need separate heights or their surfaces would flicker through each
    // other. With four patches the highest dark layer lies at 0.018, still under the lowest bright
    // one at 0.022, so no dark patch covers a neighbour's bright middle. A sixth patch would bring
    // its dark layer level with the first bright one.
    const lift = 0.002 * s;
    const outer = floorPatchGeo(rng, rx, rz, 8, 0.28, 0.012 + lift);
    const inner = floorPatchGeo(rng, 0.55 * rx, 0.55 * rz, 6, 0.3, 0.022 + lift);
    const at: Point3 = [x + rng.range(-0.1, 0.1), 0, z + rng.range(-0.1, 0.1)];
    return [
      shapePart(outer, dark, [x, 0, z], undefined, { glow: 0.35 }),
      shapePart(inner, bright, at, undefined, { glow: 0.65 }),
    ];
  });
  const lumps = Array.from({ length: 9 }, (_, k) => {
    const [x, z, rx, rz] = patches[k % patches.length] as MossCarpet['patches'][number];
    const angle = rng.range(0, TAU);
    const u = rng.range(0.2, 0.9);
    const at: Point3 = [x + Math.cos(angle) * rx * u, 0.03, z + Math.sin(angle) * rz * u];
    const look = { scale: [1, 0.6, 1], glow: 1 } as const;
    return shapePart(ballGeo(rng.range(0.035, 0.06), 0), dots, at, [0, angle, 0], look);
  });
  const sprout = (): ShapePart => {
    const blade = bladeGeometry(rng.range(0.12, 0.2), 0.05, 0.05);
    const at: Point3 = [rng.range(-0.4, 0.4), 0, rng.range(-0.4, 0.4)];
    return shapePart(blade, dots, at, [0, rng.range(0, TAU), 0], { to: dark, glow: 0.6 });
  };
  return [carpets, lumps, variant === 2 && Array.from({ length: 4 }, sprout)];
}

/** The opening in the ceiling that a light shaft falls from. */
const OPENING_Y = 9.6;

/** A thin slanted sheet, bright at the floor, fading toward the opening. */
function lightRay(rng: Rng, k: number, rays: number, half: number, openingZ: number): ShapePart {
  // Centres each ray in its own slot across -half to half, then jitters it. With 12 rays and half
  // = 1.7 the first lands near -1.56 and the last near 1.56, before the jitter.
  const x = ((k + 0.5) / rays - 0.5) * 2 * half + rng.range(-0.12, 0.12);
  const z = rng.range(-0.55, 0.55);
  const width = rng.range(0.07, 0.2) * (k % 4 === 1 ? 1.8 : 1);
  // At the opening x shrinks to 0.32 and the width to 0.6 of their floor values, so the rays draw
  // together as they rise.
  const top = (dx: number): Point3 => [0.32 * x + dx, OPENING_Y, openingZ + 0.3 * z];
  // The foot ends at 0.03, just above the highest light pool at 0.028.
  const foot = (dx: number): Point3 => [x + dx, 0.03, z];
  const triangles: Triangle[] = [];
  pushFacingTri(triangles, foot(-width / 2), foot(width / 2), top(0.3 * width), [0, 0.3, 1], true);
  pushFacingTri(triangles, foot(-width / 2), top(0.3 * width), top(-0.3 * width), [0, 0.3, 1], true);
  const look = k % 2 ? { to: CAVE_COLORS.shaftLight, glow: 0.8 } : { to: 0xa89a78, glow: 0.5 };
  return { geo: trianglesGeometry(triangles), color: 0x1a1814, ...look };
}

export function lightShaft(rng: Rng, variant: number): PartList {
  const [rays, half, blades] = variant ? ([9, 1.25, 4] as const) : ([12, 1.7, 7] as const);
  const openingZ = -2.6 - 0.5 * variant;
  // Three pools are stacked at 0.012, 0.02 and 0.028, each smaller and brighter than the one
  // below, which imitates a soft falloff. Each call draws from rng, so their order in the list
  // matters.
  const pool = (rx: number, rz: number, points: number, jitter: number, y: number, color: number, glow: number) =>
    shapePart(floorPatchGeo(rng, rx, rz, points, jitter, y), color, undefined, undefined, { glow });
  return [
    Array.from({ length: rays }, (_, k) => lightRay(rng, k, rays, half, openingZ)),
    // Dust in the light.
    Array.from({ length: 16 }, (_, k) => {
      // The share of the way up, which also pulls the mote inward and back along the slant of the
      // rays. At 0.5 it floats at 5.2, with x reduced to 0.7 and z midway between its floor value
      // and openingZ.
      const up = rng.range(0.04, 0.6);
      const x = rng.range(-half, half) * (1 - 0.6 * up);
      const floor = rng.range(-0.5, 0.5);
      const at: Point3 = [x, 0.4 + OPENING_Y * up, floor + up * (openingZ - floor)];
      const mote = facetGeo(rng.range(0.025, 0.045));
      return shapePart(mote, 0xfff8e0, at, [0, k, 0], { glow: 1, wind: rng.range(0.6, 1.2) });
    }),
    pool(half + 0.5, 1.1, 11, 0.12, 0.012, 0x5a5038, 0.35),
    pool(half + 0.05, 0.75, 10, 0.12, 0.02, 0xb8a878, 0.5),
    { ...pool(0.5 * half, 0.42, 8, 0.15, 0.028, 0xfff6d8, 0.85), pos: [0.1, 0, 0] as const },
    Array.from({ length: blades }, () => {
      const angle = rng.range(0, TAU);
      const out = rng.range(0.15, 0.8 * half);
      const at: Point3 = [Math.cos(angle) * out, 0, 0.5 * Math.sin(angle) * out];
      const blade = bladeGeometry(rng.range(0.22, 0.42), 0.07, 0.06);
      return shapePart(blade, 0xc8f08a, at, [0, angle, 0], { to: 0x3f7a3a, wind: [0, 0.4] });
    }),
    variant === 1 && [
      caveRockPart(rng, 0.35, 0.25, 0.3, [0.5, 0.05, 0.2], { paint: { cap: 1, moss: 0.8 } }),
      caveRockPart(rng, 0.22, 0.16, 0.2, [-0.6, 0.04, -0.2], { paint: { cap: 1 } }),
    ],
  ];
}
