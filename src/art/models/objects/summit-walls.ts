/*
 * Builds two kinds of wall piece of equal length, a low dam and a tall rampart, by layering stone
 * facing over a dark core and then adding snow, icicles and extras for the variant. Variant 2 is
 * the damaged one in both: the dam drops facing blocks so that its core shows, while the rampart
 * leaves out a stretch and fills it with rubble. The edges of the snow are computed from column
 * and row and lose their noise toward the ends. Lists are evaluated from top to bottom and share
 * one rng, so reordering entries that draw from it changes the look.
 */
import { smoothstep } from '../../../core/math';
import type { Point3 } from '../kit';
import { boxGeo, cylGeo, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { mirrored, shapePart } from '../shapes/parts';
import { icePainter, iciclePart, latticeGeo, snowPainter } from './loft';
import {
  LEDGE,
  LIT,
  raggedBanner,
  runeGlyph,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  sideProfileSlab,
  snowBoulder,
  snowHeapGeo,
  snowPart,
  stonePart,
  sweepPart,
} from './summit-kit';

/** Walls that are laid piece by piece along x, their fronts toward +z. */

const { ice, iron, opening, paleIce, snow } = SUMMIT_COLORS;

const DAM_HALF_LENGTH = 4.03;
const DAM_HEIGHT = 4.2;
/**
 * Both walls run from -D to D, which makes a piece 8.06 long.
 */
const D = DAM_HALF_LENGTH;
/** Nothing wavers where the next piece begins. */
const taper = (x: number): number => smoothstep(D, D - 0.9, Math.abs(x));

/** [foot, height, front, where its first block begins before the end] */
const DAM_COURSES = [
  [0, 1.5, 1.22, 0],
  [1.5, 1.4, 1.08, 1.5],
  [2.9, 1.3, 0.94, 0.6],
] as const;

/** Blocks of random length; the third wall lost some of the top course. */
function damFacing(rng: Rng, variant: number): ShapePart[] {
  const blocks: ShapePart[] = [];
  DAM_COURSES.forEach(([base, height, front, offset], c) => {
    // Starting before the end and clipping gives a shorter first block. In the second course a
    // length of 2.3 runs from -5.53 to -3.23, and 0.8 of it remains. The largest offset, 1.5, is
    // below the shortest length, so the first block always reaches into the wall.
    let from = -D - offset;
    for (let d = 0; from < D; d++) {
      const length = rng.range(2.3, 3.3);
      const x0 = Math.max(-D, from);
      const x1 = Math.min(D, from + length);
      const middle = (x0 + x1) / 2;
      // Judged by the middle of the block. The window is 3.4 wide and neighbouring middles are at
      // most 3.3 apart, so at least one block is always missing.
      const breached = variant === 2 && c === 2 && middle > -1.6 && middle < 1.8;
      // A sliver at the end is left out, since 0.1 is taken off the length for the joint and
      // little or nothing would remain.
      if (x1 - x0 > 0.25 && !breached) {
        const look = { tone: rng.range(0.8, 1.16), foot: c ? 0 : 1.2 };
        const block = boxGeo(x1 - x0 - 0.1, height - 0.1, 0.6);
        blocks.push(stonePart(block, [middle, base + height / 2, front - 0.3], 7 * c + 3 * d + variant, look));
      }
      // Must run for skipped blocks too, or the loop would not advance.
      from += length;
    }
  });
  return blocks;
}

function damSnow(variant: number): ShapePart[] {
  const waver = (x: number, k: number): number => valueNoise3(0.9 * x + 7 * variant + k, k, 1.7) - 0.5;
  const column = (e: number): number => -D + (2 * D * e) / 12;
  // The rows wrap from the back over the top to the front lip and in beneath it, written as height
  // and depth. At the ends m is 0.5 in every variant, so the snow lines up with the next piece.
  const cap = (e: number, row: number): Point3 => {
    const x = column(e);
    const m = 0.5 + 1.2 * taper(x) * waver(x, 1);
    const rows: readonly Point2[] = [
      [4.18, -0.85],
      [4.36 + 0.08 * m, -0.3],
      [4.4 + 0.12 * m, 0.6],
      [4.26, 1.12 + 0.22 * m],
      [4.04 - 0.06 * m, 1.1 + 0.18 * m],
      [3.96, 0.96],
    ];
    return [x, ...(rows[row] as Point2)];
  };
  const apron = (e: number, row: number): Point3 => {
    const x = column(e);
    const m = 0.5 + 1.1 * taper(x) * waver(x, 4);
    // The outer edge dips just below the ground and the inner one rises against the wall, so
    // neither shows a gap.
    return row ? [x, -0.05, 2.1 + 0.7 * m] : [x, 0.55 + 0.5 * m, 1.15];
  };
  return [
    { geo: latticeGeo(12, 5, cap, (e) => [column(e + 0.5), 3.8, 0.2]), color: snow, paint: snowPainter(5 * variant) },
    { geo: latticeGeo(12, 1, apron, [0, 0.6, 1]), color: snow, paint: snowPainter(5 * variant + 2) },
  ];
}

/**
 * Pairs of depth and height. It begins at 0.8, behind the front of the facing, and below the
 * ground, so it joins both without a gap.
 */
const DAM_BUTTRESS: readonly Point2[] = [
  [0.8, -0.1],
  [2.5, -0.1],
  [2.5, 0.5],
  [1.8, 2.5],
  [1.8, 2.8],
  [1.3, 4.2],
  [0.8, 4.2],
];

function damButtress(x: number): ShapePart[] {
  return [
    stonePart(sideProfileSlab(DAM_BUTTRESS, 1.4), [x, 0, 0], 3 * x + 11, { snowAt: 0.45, foot: 1.2 }),
    stonePart(boxGeo(1.2, 0.75, 1.1), [x, 4.57, 0.45], x + 2, LEDGE),
    snowPart(cylGeo(0.5, 0.62, 0.22, 6), [x, 5.05, 0.45], x),
  ];
}

/**
 * Runs from the spout to the ground, so the growing width in damExtra makes the ice spread from
 * 0.22 to 0.54 as it falls.
 */
const SPILL: readonly Point3[] = [
  [-0.8, 3.2, 1.85],
  [-0.75, 2.5, 1.55],
  [-0.85, 1.3, 1.5],
  [-0.8, 0.2, 1.9],
];

function damExtra(rng: Rng, variant: number): PartList {
  if (variant === 0)
    return [damButtress(0), runeGlyph(3, 0.75, [2.3, 2.2, 1.12]), runeGlyph(1, 0.75, [-2.3, 2.2, 1.12])];
  if (variant === 1)
    return [
      stonePart(boxGeo(0.7, 0.55, 1.2), [-0.8, 3.35, 1.3], 7, LIT),
      shapePart(boxGeo(0.36, 0.2, 0.3), opening, [-0.8, 3.28, 1.86]),
      sweepPart(SPILL, (along) => 0.22 + 0.32 * along, paleIce, { n: 5, smooth: 6, to: ice, glow: 0.25 }),
      shapePart(snowHeapGeo(rng, 1, 0.7, 0.45, 6), ice, [-0.8, 0, 2.1], undefined, {
        paint: icePainter({ seed: 2, snow: 0.4 }),
        glow: 0.15,
      }),
      damButtress(2.6),
    ];
  return [
    damButtress(2),
    stonePart(boxGeo(2.3, 1.1, 0.7), [-1, 0.5, 2.6], 4, { tone: 0.95, rot: [0.1, 0.4, 0.15] }),
    [0, 1, 2].map((j) => snowBoulder(rng, 0.5, 0.4, 0.45, [-2.2 + 0.9 * j, 0.15, 2 + 0.3 * j])),
    raggedBanner(1.3, 3, SUMMIT_BANNERS[0], [-2.6, 3.95, 1.32], 0, 5),
    mirrored((s) => shapePart(boxGeo(0.14, 0.3, 0.14), iron, [-2.6 + 0.5 * s, 4, 1.25])),
  ];
}

export function damWall(rng: Rng, variant: number): PartList {
  // The core sits behind the faces of the blocks, so its dark colour shows in the joints and the
  // breach.
  const core = { dark: 0x121823, light: 0x283040, snow: 0 };
  return [
    stonePart(boxGeo(2 * D, DAM_HEIGHT, 2.2), [0, DAM_HEIGHT / 2, -0.25], variant, core),
    damFacing(rng, variant),
    stonePart(boxGeo(2 * D, 0.42, 2), [0, 3.99, 0.12], 50 + variant, LEDGE),
    Array.from({ length: 14 }, (_, j) => {
      const x = -D + 0.3 + ((2 * D - 0.6) * j) / 13 + rng.range(-0.15, 0.15);
      // About a quarter are dropped. The test comes first, so a dropped icicle draws no length or
      // width, which shifts later draws.
      return rng() >= 0.25 && iciclePart(x, 4.02, 1.1, rng.range(0.4, 1.6), rng.range(0.09, 0.15));
    }),
    damSnow(variant),
    damExtra(rng, variant),
  ];
}

const WALK_FOOT = 2.2;
/**
 * Six courses share the 8.8 between the top of the base at 2.2 and the underside of the walk at
 * about 11.
 */
const COURSE = 8.8 / 6;

/** A stretch of the rampart from one x to another. */
function rampartStretch(rng: Rng, x0: number, x1: number, variant: number): PartList {
  const length = x1 - x0;
  const m = (x0 + x1) / 2;
  const parapet = { snowAt: 0.5 };
  return [
    stonePart(boxGeo(length, 8.8, 2.8), [m, 6.6, 0], m, { dark: 0x161c27, light: 0x2c3444, snow: 0 }),
    [0, 1, 2, 3, 4, 5].map((t) =>
      mirrored((s) => {
        // Drawn separately for front and back. Alternate courses are lighter, and the small random
        // part is too weak to hide that.
        const tone = 0.86 + 0.14 * (t % 2) + rng.range(-0.04, 0.04);
        const at: Point3 = [m, WALK_FOOT + t * COURSE + COURSE / 2, 1.45 * s];
        return stonePart(boxGeo(length, COURSE - 0.08, 0.3), at, 5 * t + m + s, { tone });
      }),
    ),
    stonePart(boxGeo(length, 0.55, 3.7), [m, 11.27, 0], m + 40, LIT),
    [-3.5, -2.5, -1.5, -0.5, 0.5, 1.5, 2.5, 3.5].map(
      (x) => x > x0 + 0.2 && x < x1 - 0.2 && stonePart(boxGeo(0.42, 0.55, 0.45), [x, 10.73, 1.75], x + 3),
    ),
    stonePart(boxGeo(length, 1.1, 0.7), [m, 12.1, 1.5], m + 9, parapet),
    stonePart(boxGeo(length, 0.7, 0.55), [m, 11.9, -1.55], m + 19, parapet),
    snowPart(boxGeo(length, 0.14, 2.3), [m, 11.6, 0], m),
    [-3, -1, 1, 3].map(
      (x) =>
        x - 0.55 > x0 && x + 0.55 < x1 && stonePart(boxGeo(1.15, 1.15, 0.8), [x, 13.22, 1.5], 7 * x + variant, parapet),
    ),
    Array.from({ length: 10 }, () => {
      const x = x0 + 0.25 + rng() * (length - 0.5);
      return rng() >= 0.3 && iciclePart(x, 10.98, 1.8, rng.range(0.5, 1.7), rng.range(0.1, 0.16));
    }),
  ];
}

const RAMPART_BUTTRESS: readonly Point2[] = [
  [1.5, -0.1],
  [3.4, -0.1],
  [3.4, 1.2],
  [2.3, 6],
  [2.3, 6.4],
  [1.5, 9.2],
];

/** A ragged gap, its stones lying before and behind it. */
function rampartBreach(rng: Rng): PartList {
  // The middle of the gap between -1.9 and 1.6, whose half width is the 1.75 below.
  const centre = -0.15;
  const columns: ShapePart[] = [];
  for (let k = 0; k < 6; k++) {
    const x = -1.62 + 0.56 * k;
    // Lowest near the centre and rising toward the sides. Before the random part, the column at
    // 0.06 ends near 3.38 and the one at -1.62 near 8.8. Even with 0.7 taken off, the lowest stays
    // above WALK_FOOT, so the box keeps a positive height.
    const top = 3 + 7.4 * (Math.abs(x - centre) / 1.75) ** 1.4 + rng.range(-0.7, 0.7);
    const column = boxGeo(0.6, top - WALK_FOOT, 2.7 - rng.range(0, 0.6));
    const at: Point3 = [x, WALK_FOOT + (top - WALK_FOOT) / 2, rng.range(-0.2, 0.2)];
    columns.push(stonePart(column, at, 11 * x, { snowAt: 0.45, rot: [0, 0, rng.range(-0.05, 0.05)] }));
  }
  return [
    columns,
    Array.from({ length: 9 }, (_, j) => {
      const n = rng.range(0.6, 1.4);
      const x = centre + rng.range(-2.4, 2.4);
      // The fifth boulder lies highest and the first and last 0.8 lower. The alternating sign of z
      // then spreads them over both sides of the wall.
      const y = WALK_FOOT + 0.1 * n - 0.2 * Math.abs(j - 4);
      return snowBoulder(rng, n, 0.7 * n, n, [x, y, rng.range(-1.2, 3.4) * (j % 2 ? 1 : -1)], { snow: 1.4 });
    }),
    snowBoulder(rng, 1.8, 1.2, 1.4, [centre, 2.6, 2.6], { snow: 1.6 }),
    snowBoulder(rng, 1.6, 1, 1.4, [centre + 0.5, 2.4, -2.6], { snow: 1.6 }),
  ];
}

function iceSheet(x: number, y: number, height: number): ShapePart {
  return shapePart(boxGeo(0.6, height, 0.14), paleIce, [x, y, 1.66], undefined, { to: ice, glow: 0.12 });
}

function rampartExtra(rng: Rng, variant: number): PartList {
  if (variant === 0) {
    const buttress = sideProfileSlab(RAMPART_BUTTRESS, 1.6);
    return [stonePart(buttress, [0, 0, 0], 61, { snowAt: 0.45, foot: 1.4 }), iceSheet(-1.5, 6.6, 6.5)];
  }
  if (variant === 2) return rampartBreach(rng);
  return [
    raggedBanner(2, 7, SUMMIT_BANNERS[1], [-1.5, 12.6, 1.9], 0, 11),
    raggedBanner(2, 6.2, SUMMIT_BANNERS[1], [1.5, 12.6, 1.9], 0, 12),
    mirrored((s) => shapePart(boxGeo(0.16, 0.5, 0.3), iron, [1.5 * s, 12.55, 1.9])),
    iceSheet(3.4, 7.6, 5),
  ];
}

/**
 * Placed to stay clear of what rampartExtra adds: the central buttress, the banners at 1.5 to
 * either side, and the gap.
 */
const ARROW_SLITS = [
  [-2.4, 2.4],
  [-3, 0, 3],
  [-3.1, 3],
] as const;

/** The third one is breached. */
export function castleRampart(rng: Rng, variant: number): PartList {
  const stretches =
    variant === 2
      ? ([
          [-D, -1.9],
          [1.6, D],
        ] as const)
      : ([[-D, D]] as const);
  // s is the side, 1 for the front and -1 for the back. It mirrors the depth and the facing, and
  // also shifts the noise so the two drifts differ.
  const apron = (s: number): ShapePart => {
    const row = (j: number, k: number): Point3 => {
      const x = -D + (2 * D * j) / 10;
      const m = 0.5 + 1.2 * (valueNoise3(0.8 * x + s + 3 * variant, 2, 1) - 0.5) * taper(x);
      return k ? [x, -0.05, s * (3 + 0.8 * m)] : [x, 2.4 + 0.4 * m, 1.95 * s];
    };
    return { geo: latticeGeo(10, 1, row, [0, 0.6, s]), color: snow, paint: snowPainter(s + variant) };
  };
  return [
    stonePart(boxGeo(2 * D, 2.2, 3.9), [0, 1.1, 0.1], variant, { foot: 1.4, snowAt: 0.5 }),
    stretches.map(([x0, x1]) => rampartStretch(rng, x0, x1, variant)),
    ARROW_SLITS[variant]?.map((x) => [
      shapePart(boxGeo(0.5, 2, 0.2), opening, [x, 7.2, 1.62]),
      shapePart(boxGeo(0.2, 1.6, 0.1), 0xaee8ff, [x, 7.2, 1.71], undefined, { to: 0x3c8cff, glow: 0.85 }),
    ]),
    rampartExtra(rng, variant),
    mirrored(apron),
  ];
}
