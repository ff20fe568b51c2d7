/*
 * Builds a basalt wall, clusters of columns, glassy shards and glowing rocks, with the variant
 * choosing the layout and a random source varying sizes and positions. The exported builders work
 * out where things stand and leave the shapes and paint to the volcano kit, wrapping its calls in
 * small local helpers that keep the placing rules in one spot. The random source is shared by
 * these helpers, so the order of the entries in a returned list also decides which numbers a shape
 * gets.
 */
import { smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { boulderGeometry, cylGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { boxSpan, mirrored, placeGroup, shapePart, times } from '../shapes/parts';
import { gaussBump } from './loft';
import {
  aroundY,
  type BasaltColumnOptions,
  basaltBoulder,
  basaltColumn,
  basaltPainter,
  columnGeometry,
  crackedLavaRock,
  lavaPainter,
  type ShardOptions,
  shardGeometry,
  shardPainter,
  VOLCANO_BASALT,
  VOLCANO_LAVA,
  VOLCANO_LAVA_HOT,
  VOLCANO_OBSIDIAN,
} from './volcano-kit';

/** Basalt, glass and half-cooled rocks. */

/** Heights of the spine: of its peaks and saddles, where, how wide and how high. */
const RIDGE_PEAKS = [
  [[-0.3, 0.42, 2.2]],
  [
    [-0.55, 0.28, 1.9],
    [0.4, 0.3, 2.3],
    [-0.08, 0.2, -0.5],
  ],
  [
    [-0.62, 0.3, 1.7],
    [0.68, 0.26, 1.5],
    [0.05, 0.25, -0.7],
  ],
] as const;

/** A wall of columns along x, 6 m long; lava falls through the middle of the last variant. */
export function basaltRidge(rng: Rng, variant: number): PartList {
  const gated = variant === 2;
  // Sums the variant's bumps on a base of 5.7, with negative heights cutting saddles. Positions
  // are shares of the half length 3, so a peak at 0.4 stands at x 1.2. An unknown variant has no
  // bumps and stays level.
  const spineAt = (x: number): number =>
    (RIDGE_PEAKS[variant] ?? []).reduce((sum, [at, width, height]) => sum + height * gaussBump(x / 3, at, width), 5.7);
  const spine = times(8, (k) => {
    const x = -3 + (6 * k) / 7;
    const [px, pz, r] = [x + rng.range(-0.05, 0.05), rng.range(-0.2, 0.2), rng.range(0.66, 0.78)];
    return basaltColumn(px, pz, r, spineAt(x) + rng.range(-0.45, 0.45), rng);
  });
  const flanks = mirrored((side) => [
    times(7, (j) => {
      // Starting half a step in puts the flank columns between those of the spine; j 3 lands at
      // about x 0, where the gate goes.
      const x = -2.57 + (6 * j) / 7;
      if (gated && j === 3) return lavaGate(rng, side, x, spineAt(x));
      const height = spineAt(x) * (side > 0 ? rng.range(0.42, 0.72) : rng.range(0.55, 0.85));
      const [px, pz, r] = [x + rng.range(-0.1, 0.1), side * rng.range(0.86, 1.06), rng.range(0.5, 0.6)];
      return basaltColumn(px, pz, r, height, rng);
    }),
    outerColumns(rng, side, gated),
    times(2, () => {
      const s = rng.range(0.25, 0.42);
      return basaltBoulder(rng, s, 0.75 * s, s, [rng.range(-2.6, 2.6), 0.25 * s, side * rng.range(2, 2.3)]);
    }),
  ]);
  return [spine, flanks];
}

function outerColumns(rng: Rng, side: number, gated: boolean): PartList {
  const count = side > 0 ? 5 : 4;
  return times(count, (i): PartList => {
    // Cuts the length into equal slots and keeps a column within the middle 0.6 of its slot, so
    // neighbouring centres stay at least 0.4 of a slot apart.
    const x = -2.7 + ((i + rng.range(0.2, 0.8)) * 5.4) / count;
    // Keeps the way free for the lava; null stands for no part in the list.
    if (gated && Math.abs(x) < 0.85) return null;
    const [z, r] = [side * rng.range(1.5, 1.8), rng.range(0.36, 0.48)];
    return basaltColumn(x, z, r, rng.range(0.4, 1.7), rng);
  });
}

/** Lava pours from the spine onto a column and over its edge. */
function lavaGate(rng: Rng, side: number, x: number, spine: number): PartList {
  const height = side > 0 ? 2.5 : 3.3;
  const z = 0.98 * side;
  // Where the column's flat face ends at the top: 0.84 is the cosine of 30 degrees times the taper
  // 0.97, and 0.58 is the radius. The fall and the pool are placed from here. A new radius has to
  // be changed here, in the column and in the disc, whose 0.4292 is 0.74 of it.
  const edge = z + 0.84 * 0.58 * side;
  const lava = { glow: 1 };
  // The stream starts 1.3 under the smooth spine height, more than the 0.45 by which spine columns
  // vary, so it comes out of the wall and not from above it. The fall leans out by 0.02 towards
  // its foot, away from the column's face.
  return [
    basaltColumn(x, z, 0.58, height, rng, {
      spin: Math.PI / 6,
      sx: 0,
      sz: 0,
      taper: 0.97,
      paint: { warm: 0xa8431c, warmY: 1.6 * height },
    }),
    shapePart(cylGeo(0.4292, 0.4292, 0.06, 6), VOLCANO_LAVA_HOT, [x, height + 0.02, z], [0, 0, 0], lava),
    boxSpan([x, spine - 1.3, 0.5 * side], [x + 0.04, height, 0.64 * side], 0.16, VOLCANO_LAVA, {
      ...lava,
      to: VOLCANO_LAVA_HOT,
    }),
    boxSpan([x, height + 0.03, edge + 0.015 * side], [x + 0.05, 0.02, edge + 0.035 * side], 0.17, VOLCANO_LAVA_HOT, {
      ...lava,
      d: 0.05,
      to: VOLCANO_LAVA,
    }),
    shapePart(
      boulderGeometry(rng, { sx: 0.62, sy: 0.12, sz: 0.5, rough: 0.3, detail: 0 }),
      VOLCANO_LAVA_HOT,
      [x + 0.1, 0.03, edge + 0.4 * side],
      [0, 0, 0],
      { ...lava, paint: lavaPainter(side + 3, { f: 2.5 }) },
    ),
  ];
}

/** Around a cell of the columns' hexagonal grid. */
const NEIGHBOURS = [
  [1, 0],
  [0, 1],
  [-1, 1],
  [-1, 0],
  [0, -1],
  [1, -1],
] as const;

/**
 * The centre, its six neighbours, then the six cells in the notches between those. The order
 * matters, because basaltColumnCluster raises one step by its index.
 */
const STAIRCASE = [[0, 0], ...NEIGHBOURS, [2, -1], [1, 1], [-1, 2], [-2, 1], [-1, -1], [1, -2]] as const;

export function basaltColumnCluster(rng: Rng, variant: number): PartList {
  const column = (a: number, b: number, height: number, options: BasaltColumnOptions = {}): ShapePart => {
    // Turns a grid cell into a position: neighbouring centres lie 0.6 apart in all six directions,
    // since 0.5196 is 0.6 times the sine of 60 degrees.
    const x = 0.6 * (a + b / 2) + rng.range(-0.025, 0.025);
    const z = 0.5196 * b + rng.range(-0.025, 0.025);
    const tall = height * rng.range(0.94, 1.06);
    return basaltColumn(x, z, 0.36, tall, rng, { spin: rng.range(-0.07, 0.07), ...options });
  };
  const pebbles = (count: number, from: number, to: number): ShapePart[] =>
    times(count, () => {
      const angle = rng.range(0, Math.PI * 2);
      const s = rng.range(0.12, 0.24);
      return basaltBoulder(rng, s, 0.8 * s, s, aroundY(angle, rng.range(from, to), 0.3 * s));
    });
  if (variant === 0) {
    // Follows the order of NEIGHBOURS, so reordering that table would hand the heights to other
    // cells.
    const heights = [3.2, 2.5, 1.9, 1.3, 2.9, 3.5];
    return [
      column(0, 0, 4),
      NEIGHBOURS.map(([a, b], i) => column(a, b, heights[i] as number)),
      column(2, -1, 0.75),
      column(-2, 1, 1.05),
      column(1, 1, 1.6),
      column(-1, -1, 0.5),
      pebbles(3, 1, 1.3),
    ];
  }
  if (variant === 1) {
    const leaning = [
      column(0, 0, 3),
      column(1, 0, 2.2),
      column(0, 1, 1.6),
      column(-1, 1, 2.6),
      column(0, -1, 1.2),
      column(-1, 0, 0.8),
    ];
    const fallen = columnGeometry(0.33, 1.9, { y0: 0, sx: 0.3, taper: 0.97 });
    const stub = columnGeometry(0.33, 0.55, { y0: 0, sx: -0.3, sz: 0.2 });
    // The standing columns tilt as one group and so keep their spacing. The quarter turn about z
    // lays the fallen one on its side, with its axis 0.31 up, a little under its radius of 0.33.
    return [
      placeGroup(leaning, [0.05, 0, 0.16], [-0.1, -0.05, -0.1]),
      shapePart(fallen, VOLCANO_BASALT, [0, 0.31, 0.78], [0.02, 0.35, -Math.PI / 2], {
        paint: basaltPainter(7, { tone: 1.05, cap: 0.6 }),
      }),
      shapePart(stub, VOLCANO_BASALT, [0.85, 0.02, 0.2], [0.12, 0.8, 0.1], { paint: basaltPainter(11) }),
      pebbles(4, 0.9, 1.3),
    ];
  }
  const stairs = STAIRCASE.map(([a, b], k) => {
    // Steps go down towards +x: a + b / 2 is x in units of 0.6, so cell (-2, 1) gets 1.54 and cell
    // (2, -1) gets 0.46 before jitter. Index 4 is cell (-1, 0), which stands out at 2.3 where the
    // slope would give 1.36.
    const height = k === 4 ? 2.3 : Math.max(0.3, 1 - 0.36 * (a + b / 2) + rng.range(-0.12, 0.12));
    return column(a, b, height, { sx: rng.range(-0.1, 0.1), sz: rng.range(-0.1, 0.1) });
  });
  return [stairs, pebbles(3, 1.2, 1.5)];
}

export function obsidianShards(rng: Rng, variant: number): PartList {
  const shard = (
    x: number,
    z: number,
    r: number,
    height: number,
    lean: readonly [x: number, z: number],
    options: ShardOptions = {},
  ): ShapePart => {
    // A missing `n` is drawn before the geometry takes its own numbers. Giving `n` skips that draw
    // and so shifts the shapes that follow.
    const geo = shardGeometry(r, height, rng, { lean, n: options.n ?? 4 + rng.int(2), shoulder: options.shoulder });
    return shapePart(geo, VOLCANO_OBSIDIAN, [x, 0, z], [0, 0, 0], {
      glow: 0.12,
      paint: shardPainter(rng.range(0, 50)),
    });
  };
  const chip = (x: number, z: number, s: number): ShapePart =>
    shapePart(
      boulderGeometry(rng, { sx: s, sy: 0.7 * s, sz: 0.8 * s, rough: 0.4, detail: 0 }),
      VOLCANO_OBSIDIAN,
      [x, 0.25 * s, z],
      [rng.range(0, 3), rng.range(0, 3), 0],
      { glow: 0.1, paint: shardPainter(rng.range(0, 50)) },
    );
  if (variant === 0) {
    return [
      shard(0, -0.05, 0.36, 2.35, [0.18, -0.1]),
      shard(0.42, 0.2, 0.25, 1.35, [0.36, 0.2]),
      shard(-0.4, 0.22, 0.23, 1.05, [-0.34, 0.24]),
      shard(-0.18, -0.42, 0.27, 1.6, [-0.24, -0.34]),
      shard(0.3, -0.38, 0.19, 0.75, [0.3, -0.3]),
      chip(0.1, 0.6, 0.14),
      chip(-0.62, -0.2, 0.11),
    ];
  }
  if (variant === 1) {
    return [
      times(5, (k) => {
        // u runs from -0.5 to 0.5 and fans the shards out: the middle one is 1.95 tall without
        // sideways lean, the outer two are 1.1 tall and lean 0.75 outwards, before the jitter in
        // height.
        const u = k / 4 - 0.5;
        const side = Math.abs(u);
        const height = 1.95 - 1.7 * side + rng.range(-0.1, 0.1);
        const lean = [1.5 * u, 0.35 - 0.3 * side] as const;
        return shard(u, -0.1 + 0.3 * side, 0.24 - 0.08 * side, height, lean, { n: 4, shoulder: 0.45 });
      }),
      shard(0.1, 0.42, 0.17, 0.6, [0.1, 0.4]),
      chip(-0.5, 0.45, 0.13),
      chip(0.55, 0.4, 0.1),
    ];
  }
  return [
    shard(-0.2, 0, 0.42, 1, [-0.15, 0.1], { shoulder: 0.72, n: 5 }),
    shard(0.36, -0.2, 0.34, 0.8, [0.3, -0.1], { shoulder: 0.7 }),
    shard(0.2, 0.36, 0.26, 0.6, [0.25, 0.3], { shoulder: 0.66 }),
    shard(-0.5, -0.38, 0.22, 0.52, [-0.3, -0.25]),
    shard(-0.55, 0.4, 0.18, 0.4, [-0.3, 0.3]),
    shapePart(
      shardGeometry(0.2, 1.05, rng, { n: 4, shoulder: 0.5 }),
      VOLCANO_OBSIDIAN,
      [0.55, 0.14, 0.5],
      [1.35, 0.6, 0],
      { glow: 0.12, paint: shardPainter(9) },
    ),
    chip(0.75, -0.1, 0.12),
    chip(-0.05, -0.62, 0.1),
  ];
}

/** Opens the lower part of a rock into wide seams, but never drops a face. */
const glowingFoot = (height: number) => (_x: number, y: number) => 0.58 * smoothstep(0, -0.55 * height, y);

export function lavaRock(rng: Rng, variant: number): PartList {
  const puddle = (x: number, z: number, s: number): ShapePart =>
    shapePart(
      boulderGeometry(rng, { sx: s, sy: 0.07, sz: 0.8 * s, rough: 0.3, detail: 0 }),
      VOLCANO_LAVA_HOT,
      [x, 0.025, z],
      [0, 0, 0],
      { glow: 1, paint: lavaPainter(5 * x, { f: 3 }) },
    );
  // A rock's turn is drawn before the rock itself.
  const rock = (options: Parameters<typeof crackedLavaRock>[1], at: Point3, rot: Point3): PartList =>
    crackedLavaRock(rng, { detail: 1, rough: 0.3, ...options }, at, rot);
  const turn = (): number => rng.range(0, 6);
  if (variant === 0) {
    // glowingFoot is given the rock's own sy: with 1 it returns 0 from y 0 upwards and reaches
    // 0.58 at y -0.55. Change the two together.
    return [
      rock({ sx: 0.92, sy: 1, sz: 0.82, warmY: 0.5, extra: glowingFoot(1) }, [0, 0.5, 0], [0, turn(), 0]),
      basaltBoulder(rng, 0.34, 0.3, 0.3, [0.85, 0.1, 0.45]),
      basaltBoulder(rng, 0.22, 0.2, 0.22, [-0.8, 0.07, 0.5]),
      puddle(0.35, 0.72, 0.3),
    ];
  }
  // The detail of 0 wins over the 1 that `rock` sets, because options are spread after the
  // defaults.
  const small = { detail: 0, gap: 0.3, vein: 3 };
  if (variant === 1) {
    return [
      rock({ sx: 0.74, sy: 0.72, sz: 0.7, warmY: 0.4, extra: glowingFoot(0.72) }, [-0.32, 0.36, -0.05], [0, turn(), 0]),
      rock({ sx: 0.5, sy: 0.55, sz: 0.46, rough: 0.34, warmY: 0.4, gap: 0.42 }, [0.55, 0.28, 0.22], [0.3, turn(), 0.2]),
      rock({ sx: 0.3, sy: 0.32, sz: 0.3, ...small }, [0.05, 0.92, 0], [0.4, 1, 0]),
      puddle(0.15, 0.62, 0.36),
    ];
  }
  const spire = { sx: 0.66, sy: 1.75, sz: 0.6, rough: 0.34, flatTop: 1.5, warmY: 0.6, vein: 2.1 };
  return [
    rock({ ...spire, extra: glowingFoot(1.75) }, [0, 0.86, 0], [0, turn(), 0.08]),
    rock({ sx: 0.42, sy: 0.4, sz: 0.4, ...small }, [0.68, 0.18, 0.3], [0, 2, 0]),
    basaltBoulder(rng, 0.3, 0.26, 0.28, [-0.7, 0.09, 0.35]),
    basaltBoulder(rng, 0.2, 0.18, 0.2, [-0.3, 0.06, 0.8]),
  ];
}
