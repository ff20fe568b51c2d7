/*
 * Builds the small summit props as nested lists of coloured parts and hands those lists back;
 * nothing is merged or drawn here. Heights count from the ground at y = 0 and most pieces are
 * placed by their centres, so changing one height means moving whatever rests on it. Randomness
 * comes from the caller's rng and is used in the order the arrays are evaluated, so adding or
 * moving a draw reshapes what follows. The crevasse is the most involved prop: one edge function
 * feeds both its ice bands and its snow lips, which keeps them joined.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../core/math';
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, domeGeo, extrudeGeo, facetGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { boxSpan, coneSpan, cylSpan, mirrored, placeGroup, radial, shapePart } from '../shapes/parts';
import { icePainter, iciclePart, latticeGeo, snowPainter } from './loft';
import {
  type BannerColors,
  frostBrazier,
  frostFlame,
  iceCrystal,
  LEDGE,
  LIT,
  raggedBanner,
  runeGlow,
  runeGlyph,
  SNOWY,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  slatePart,
  snowBoulder,
  snowHeap,
  snowPart,
  stonePart,
  sweepPart,
  timberPart,
} from './summit-kit';

/** Small things of the summit: banners, fires, rune stones, ice and lost armour. */

const { darkIron, deepIce, ember, gold, ice, iceBlue, iron, opening, paleIce, rope, rune, snow, snowShade, timber } =
  SUMMIT_COLORS;
/**
 * A four-sided cone or cylinder starts with its corners on the x and z axes; this turn brings its
 * flat sides to face them instead.
 */
const EIGHTH = Math.PI / 4;
const RUNE_STONE = { snowAt: 0.45 } as const;

/** The violet one glows. */
export function summitBannerPole(rng: Rng, variant: number): PartList {
  // The cast only quiets the compiler. A variant outside the banner list gives undefined here and
  // fails at `colors[2]` below.
  const colors = SUMMIT_BANNERS[variant] as BannerColors;
  const violet = variant === 2;
  // The rope bows upward between the pole and the tip of the arm: a straight line would pass x =
  // 0.9 at about y = 7.69, while the middle point sits at 7.85.
  const line: Point3[] = [
    [0, 7.9, 0],
    [0.9, 7.85, 0],
    [1.75, 7.5, 0],
  ];
  return [
    stonePart(boxGeo(1, 0.5, 1), [0, 0.25, 0], variant, { ...SNOWY, rot: [0, 0.3, 0] }),
    cylSpan([0, 0.3, 0], [0, 8, 0], 0.15, iron, { r1: 0.1, to: darkIron }),
    cylSpan([-0.15, 7.45, 0], [1.75, 7.45, 0], 0.07, darkIron, { seg: 5 }),
    coneSpan([0, 8, 0], [0, 8.6, 0], 0.16, gold, { seg: 4 }),
    shapePart(facetGeo(0.13), colors[2], [1.8, 7.45, 0], undefined, { glow: violet ? 1 : 0 }),
    raggedBanner(1.5, 5.2, colors, [0.85, 7.4, 0], 0, 3 * variant + 1, { wind: 1, emblemGlow: violet ? 0.8 : 0 }),
    sweepPart(line, 0.025, rope, { n: 3 }),
    snowHeap(rng, 0.9, 0.8, 0.35, [0.2, 0, 0.3], 0, 6),
  ];
}

/**
 * The pieces overlap slightly so that no gap shows. The four posts run from y = 2.645 to 3.595,
 * which sinks them into the plate below (top at 2.675) and the roof above (foot at 3.575). The two
 * nested `mirrored` calls give one post for each combination of signs, hence four corners.
 */
function stoneLantern(): PartList {
  return [
    stonePart(boxGeo(1.2, 0.45, 1.2), [0, 0.22, 0], 3, SNOWY),
    stonePart(boxGeo(0.7, 2, 0.7), [0, 1.45, 0], 4),
    stonePart(boxGeo(1, 0.25, 1), [0, 2.55, 0], 5, LIT),
    mirrored((s) => mirrored((t) => shapePart(boxGeo(0.12, 0.95, 0.12), darkIron, [0.4 * s, 3.12, 0.4 * t]))),
    slatePart(coneGeo(0.85, 0.75, 4), [0, 3.95, 0], 2, { rot: [0, EIGHTH, 0] }),
    shapePart(facetGeo(0.18), rune, [0, 4.45, 0], undefined, { glow: 1 }),
    shapePart(facetGeo(0.2), ember, [0, 2.95, 0], undefined, { glow: 1 }),
    frostFlame([0, 2.68, 0], 0.62),
    runeGlyph(1, 0.4, [0, 1.6, 0.37]),
  ];
}

export function frostTorch(rng: Rng, variant: number): PartList {
  // The lantern takes no rng, so this variant leaves the random sequence untouched, while the
  // brazier form draws from it for its snow heap.
  if (variant === 1) return stoneLantern();
  return [
    stonePart(cylGeo(0.7, 0.85, 0.3, 6), [0, 0.15, 0], 1, SNOWY),
    radial(3, (sin, cos) =>
      boxSpan([0.6 * sin, 0.3, 0.6 * cos], [0.25 * sin, 1.4, 0.25 * cos], 0.12, iron, { to: darkIron }),
    ),
    stonePart(cylGeo(0.22, 0.3, 1.2, 6), [0, 0.9, 0], 2, LIT),
    frostBrazier([0, 1.45, 0], 1.1),
    snowHeap(rng, 1, 0.8, 0.3, [0.2, 0, 0.2], 0, 6),
  ];
}

/** A square frustum; `top` is its upper width as a share of the lower. */
function slabGeo(width: number, height: number, depth: number, top: number): BufferGeometry {
  // Corner radius of a square with sides of 1. After the eighth turn the corners lie at ±0.5 on x
  // and z, so the scale factors become the real width and depth. The turn has to come before the
  // scale, or the stretch would pull a diamond along its diagonals. With width 1.3 and top 0.7,
  // the foot is 1.3 wide and the upper end 0.91.
  const half = Math.SQRT1_2;
  return cylGeo(top * half, half, height, 4)
    .rotateY(EIGHTH)
    .scale(width, 1, depth);
}

/**
 * Variant 0 is a tall capped slab, 1 a broad slab with a ring of runes, and any other value a
 * leaning slab with ice at its foot. On the tall one the runes move outward as they go down, from
 * z = 0.33 at the top to 0.405 at the lowest, because the slab thickens towards its foot.
 */
function runeStone(variant: number): PartList {
  if (variant === 0)
    return [
      stonePart(slabGeo(1.3, 3.8, 0.7, 0.7), [0, 1.85, 0], 1, { ...RUNE_STONE, rot: [0.04, 0, 0.03] }),
      stonePart(coneGeo(0.62, 0.6, 4), [0, 4.05, 0], 2, { ...RUNE_STONE, rot: [0, EIGHTH, 0], scale: [1.3, 1, 0.7] }),
      [0, 1, 2, 3].map((k) => runeGlyph(k, 0.48, [0, 3.2 - 0.72 * k, 0.33 + 0.025 * k], 0, { tilt: 0.04 })),
    ];
  if (variant === 1)
    return [
      stonePart(slabGeo(2.4, 2.6, 0.8, 0.8), [0, 1.25, 0], 3, RUNE_STONE),
      shapePart(torusArcGeo(0.7, 0.07, TAU, 16), rune, [0, 1.45, 0.42], undefined, runeGlow),
      Array.from({ length: 6 }, (_, k) => {
        // The angle starts at +x and turns towards +y, in the plane of the slab's face. For k = 1
        // it is 60 degrees, which puts the rune 0.225 to the side and about 0.39 above the ring's
        // centre.
        const angle = (TAU * k) / 6;
        return runeGlyph(k, 0.26, [0.45 * Math.cos(angle), 1.45 + 0.45 * Math.sin(angle), 0.43]);
      }),
      runeGlyph(3, 0.35, [0, 1.45, 0.44]),
    ];
  return [
    stonePart(slabGeo(1.1, 3, 0.65, 0.75), [0.2, 1.3, 0], 5, { ...RUNE_STONE, rot: [0.12, 0, -0.22] }),
    [0, 1, 2].map((k) => {
      const at: Point3 = [0.2 + 0.22 * (0.6 * k + 0.3), 2.3 - 0.6 * k, 0.48 - 0.07 * k];
      return runeGlyph(k + 2, 0.42, at, 0, { tilt: 0.12 });
    }),
    [0, 1, 2].map((k) =>
      iceCrystal([-0.5 + 0.3 * k, 0, 0.3], [-1 + 0.5 * k, 1.2 + 0.4 * k, 0.8], 0.22, {
        glow: 0.5,
        paint: { seed: k, hi: 0xe8fbff },
      }),
    ),
  ];
}

export function iceRuneStone(rng: Rng, variant: number): PartList {
  return [runeStone(variant), snowHeap(rng, 1.1, 0.8, 0.35, [0, 0, 0.1], 0, 7)];
}

/** Ice that ran over the bowl, with icicles under the cup and the basin's rim. */
function frozenOverflow(rng: Rng, k: number): ShapePart[] {
  // Called with k from 0 to 7, so the flows stand 45 degrees apart; the added 0.2 turns the whole
  // set a little off the axes.
  const bearing = (TAU * k) / 8 + 0.2;
  const [sin, cos] = [Math.sin(bearing), Math.cos(bearing)];
  // Each pair is [distance from the axis, height], swung round to this bearing. The flow begins
  // just inside the upper bowl's radius of 2 and ends at y = 0.95, exactly the top of the ice in
  // the basin. The `= 0` defaults satisfy the type checker and are not reached with these full
  // pairs.
  const path = [
    [1.95, 3.8],
    [2.35, 2.9],
    [2.55, 1.9],
    [2.6, 0.95],
  ].map(([out = 0, y = 0]): Point3 => [out * sin, y, out * cos]);
  return [
    sweepPart(path, (along) => 0.28 + 0.2 * along, paleIce, { n: 4, smooth: 5, to: ice, glow: 0.22 }),
    iciclePart(1.03 * sin, 5.25, 1.03 * cos, rng.range(0.3, 0.6), 0.06),
    iciclePart(3.8 * sin, 1, 3.8 * cos, rng.range(0.3, 0.7), 0.08),
  ];
}

export function frozenFountain(rng: Rng): PartList {
  // The basin, its rim and the ice within share this turn so that their eight sides line up;
  // change it for all three together.
  const rot: Point3 = [0, Math.PI / 8, 0];
  return [
    stonePart(cylGeo(3.6, 3.75, 0.95, 8), [0, 0.47, 0], 1, { foot: 0.8, rot }),
    stonePart(cylGeo(3.85, 3.85, 0.25, 8), [0, 1.07, 0], 2, { ...LEDGE, rot }),
    shapePart(cylGeo(3.3, 3.3, 0.1, 8), ice, [0, 0.9, 0], rot, {
      glow: 0.18,
      paint: icePainter({ seed: 3, freq: 0.6 }),
    }),
    stonePart(cylGeo(0.9, 1.15, 2.4, 8), [0, 2.1, 0], 4, LIT),
    stonePart(cylGeo(2, 0.75, 0.65, 8), [0, 3.55, 0], 5, LEDGE),
    shapePart(cylGeo(1.8, 1.8, 0.08, 8), paleIce, [0, 3.85, 0], undefined, { glow: 0.3 }),
    stonePart(cylGeo(0.4, 0.55, 1.4, 8), [0, 4.55, 0], 6, LIT),
    stonePart(cylGeo(1.05, 0.4, 0.42, 8), [0, 5.4, 0], 7, LEDGE),
    // The jet.
    [0, 1, 2, 3, 4].map((seed) => {
      // The feet stay within 0.3 of the axis on x and z, inside the cup, while the tips scatter up
      // to 0.8, so the jet fans out as it rises.
      const foot: Point3 = [rng.range(-0.3, 0.3), 5.55, rng.range(-0.3, 0.3)];
      // Each crystal tops the one before by 0.25: the first reaches y = 6.6 and the fifth 7.6.
      const tip: Point3 = [rng.range(-0.8, 0.8), 6.6 + 0.25 * seed, rng.range(-0.8, 0.8)];
      const paint = { seed, hi: 0xf0fcff, mid: paleIce };
      // Seed 0 is falsy, so the first and shortest crystal is also the thickest, at 0.34.
      return iceCrystal(foot, tip, seed ? 0.22 : 0.34, { glow: 0.65, paint, color: paleIce });
    }),
    Array.from({ length: 8 }, (_, k) => frozenOverflow(rng, k)),
    radial(4, (sin, cos, i, angle) => runeGlyph(i, 0.4, [3.62 * sin, 0.5, 3.62 * cos], angle), Math.PI / 8),
    snowHeap(rng, 1.6, 1, 0.6, [3.2, 0, 2.6], 0.6, 7),
    snowHeap(rng, 1.4, 1, 0.5, [-3.4, 0, -2], 1.4, 7),
  ];
}

/**
 * `height` is the y of the tip, not the length, and `dx` and `dz` shift the tip away from the
 * foot. The foot is sunk 0.2 so that no gap opens where the ground meets a leaning spike. The
 * paint seed is drawn here, after the caller's own draws.
 */
function iceSpike(rng: Rng, x: number, z: number, height: number, dx: number, dz: number, radius: number): ShapePart {
  const paint = { seed: rng.range(0, 40), deep: deepIce, mid: iceBlue, hi: paleIce };
  return iceCrystal([x, -0.2, z], [x + dx, height, z + dz], radius, { glow: 0.25, paint });
}

/** A row that leans to and fro, a burst, or an arc. */
function spikeCluster(rng: Rng, variant: number): ShapePart[] {
  if (variant === 0)
    return Array.from({ length: 8 }, (_, k) => {
      // Feet are 0.92 apart, from -3.2 to 3.24, and the jitter can bring two neighbours no closer
      // than 0.52 along x.
      const x = -3.2 + 0.92 * k + rng.range(-0.2, 0.2);
      const z = rng.range(-0.3, 0.3);
      const height = rng.range(2.2, 4);
      const dx = rng.range(-0.5, 0.5);
      // Odd spikes lean towards +z and even ones towards -z, by at least 0.4, so the alternation
      // stays visible whatever is drawn.
      const dz = (k % 2 ? 1 : -1) * rng.range(0.4, 1);
      return iceSpike(rng, x, z, height, dx, dz, rng.range(0.32, 0.5));
    });
  if (variant === 1)
    return Array.from({ length: 9 }, (_, k) => {
      const bearing = (TAU * k) / 9 + rng.range(-0.2, 0.2);
      const [sin, cos] = [Math.sin(bearing), Math.cos(bearing)];
      // Spike 0 is the centrepiece: it stands on the axis with a fixed height and radius and skips
      // these three draws. The others spread around it and tip outward along their bearing.
      const out = k ? rng.range(0.4, 1.4) : 0;
      const height = k ? rng.range(1.8, 3.2) : 4.2;
      const radius = k ? rng.range(0.3, 0.45) : 0.6;
      return iceSpike(rng, out * sin, out * cos, height, 1.3 * sin, 1.3 * cos, radius);
    });
  return Array.from({ length: 9 }, (_, k) => {
    // Runs from -0.5 to 0.5 and is 0 for the middle spike. There z is -0.4, and at both ends about
    // 0.62, which bends the row into an arc. The drawn height is cut by up to a quarter towards
    // the ends.
    const i = k / 8 - 0.5;
    const height = rng.range(1.8, 3.5) * (1 - 0.5 * Math.abs(i));
    const dz = rng.range(0.3, 0.9);
    return iceSpike(rng, 7 * i, 1.2 - 1.6 * Math.cos(2.4 * i), height, 0.8 * i, dz, rng.range(0.3, 0.48));
  });
}

export function iceSpikes(rng: Rng, variant: number): PartList {
  return [
    spikeCluster(rng, variant),
    Array.from({ length: 4 }, () => {
      const size = rng.range(0.4, 0.7);
      return snowBoulder(rng, size, 0.35, 0.5, [rng.range(-3, 3), 0.1, rng.range(-1, 1.2)]);
    }),
    snowHeap(rng, 3.2, 1.2, 0.4, [0, 0, 0.2], 0, 8),
  ];
}

/**
 * One crack, running along x from `x0` to `x1` before any placement.
 */
interface Crack {
  readonly x0: number;
  readonly x1: number;
  /**
   * Half the opening at mid-length, before the ragged factor, so 1.7 gives a crack roughly 3.4
   * wide.
   */
  readonly w: number;
  /**
   * Sideways swing of the centre line. The wave covers three quarters of a period, so the line
   * reaches +bend a third of the way along and ends at -bend.
   */
  readonly bend: number;
  /** A turned side crack: [yaw, x, z]. */
  readonly placed?: readonly [number, number, number];
}

const CRACKS: readonly (readonly Crack[])[] = [
  [{ x0: -6, x1: 6, w: 1.7, bend: 0.6 }],
  [
    { x0: -6, x1: 4.5, w: 1.5, bend: -0.5 },
    { x0: 0, x1: 5.5, w: 0.9, bend: 0, placed: [0.6, 0.4, 0.3] },
  ],
  [{ x0: -3.8, x1: 3.8, w: 2.4, bend: 0.3 }],
];

/** From the rim inward: [edge, height, colour, glow]. */
const CRACK_BANDS = [
  [1, 0.05, snowShade, 0],
  [0.82, 0.04, paleIce, 0.35],
  [0.6, 0.032, iceBlue, 0.5],
  [0.36, 0.024, deepIce, 0.2],
  [0.12, 0.018, opening, 0],
] as const;

/**
 * Being even, it puts column 8 at the exact middle, where the crack is widest. The edge function
 * and the lattices must use the same number, or the edges would stop short of the tips or run past
 * them.
 */
const CRACK_COLUMNS = 16;

/**
 * `side` is 1 or -1, and `scale` is the share of the half width: 1 is the rim, 0 the centre line.
 * Columns may be fractions.
 */
type CrackEdge = (column: number, side: number, scale: number) => readonly [x: number, z: number];

function crackEdge({ x0, x1, w, bend }: Crack, seed: number): CrackEdge {
  return (column, side, scale) => {
    const u = column / CRACK_COLUMNS;
    const x = x0 + (x1 - x0) * u;
    // The width closes to 0 at both ends and stays full through the middle: with w = 1.7, column 4
    // still has about 1.43. The floor at 0 matters because a negative base raised to 0.7 is NaN.
    const half = w * Math.max(0, 1 - Math.abs(2 * u - 1) ** 2.2) ** 0.7;
    // `side` enters the noise so that the two edges differ. `scale` enters only weakly, so
    // neighbouring bands wander in much the same way.
    const ragged = 0.75 + 0.5 * valueNoise3(0.9 * x + seed + side, 3 * side, 0.3 * scale);
    return [x, bend * Math.sin(1.5 * Math.PI * u) + side * half * scale * ragged];
  };
}

function crackBands(edge: CrackEdge, lift: number): PartList {
  return CRACK_BANDS.map(([scale, height, color, glow], k) =>
    mirrored((s) => {
      // Each band reaches inward to the outer edge of the next one, so their outlines match in x
      // and z and differ only in height. The last band has no successor and runs to 0, where the
      // two mirrored halves meet on the centre line.
      const inner = CRACK_BANDS[k + 1]?.[0] ?? 0;
      const row = (column: number, r: number): Point3 => {
        const [x, z] = edge(column, s, r ? inner : scale);
        return [x, height + lift, z];
      };
      return { geo: latticeGeo(CRACK_COLUMNS, 1, row, [0, 1, 0]), color, glow };
    }),
  );
}

/** A lip of snow, crystals and a side crack along one edge. */
function crackSide(rng: Rng, edge: CrackEdge, seed: number, t: number): PartList {
  // Row 0 sits on the rim at 0.06, just above the outermost band even when that is lifted by
  // 0.003. Row 1 is the uneven crest 0.25 further out, and the last row meets the ground at 0.7.
  const lip = (column: number, row: number): Point3 => {
    const [x, z] = edge(column, t, 1);
    if (row === 0) return [x, 0.06, z];
    return row === 1 ? [x, 0.12 + 0.12 * valueNoise3(x + seed, t, 2), z + 0.25 * t] : [x, 0, z + 0.7 * t];
  };
  const below = (column: number): Point3 => {
    const [x, z] = edge(column, t, 0);
    return [x, -1, z];
  };
  const [x, z] = edge(4.8, t, 1);
  const sliver = extrudeGeo(
    [
      [0, -0.06],
      [0.9, 0],
      [1.8, 0.02],
      [0.9, 0.06],
      [0, 0.06],
    ],
    0.01,
  );
  return [
    { geo: latticeGeo(CRACK_COLUMNS, 2, lip, below), color: snow, paint: snowPainter(seed + t) },
    [0, 1, 2].map((n) => {
      // Slightly inside the rim, so the crystals break out of the inner edge of the snow. Starting
      // at column 2 keeps them off the first tip, where the crack has no width.
      const [cx, cz] = edge(2 + rng.int(12), t, 0.95);
      const tip: Point3 = [cx + rng.range(-0.3, 0.3), rng.range(0.4, 0.9), cz + t * rng.range(0.2, 0.5)];
      return iceCrystal([cx, -0.05, cz], tip, 0.14, { glow: 0.4, paint: { seed: n }, sides: 4 });
    }),
    shapePart(sliver, deepIce, [x, 0.02, z], [-RIGHT_ANGLE, 0, 1.2 * t]),
  ];
}

/** Bands of ice step down from a snowy rim to the dark. */
export function iceCrevasse(rng: Rng, variant: number): PartList {
  return (CRACKS[variant] as readonly Crack[]).map((crack, a) => {
    // Gives each crack its own noise: variant 1 uses 7 for the main crack and 10 for the side one.
    const seed = 7 * variant + 3 * a;
    const edge = crackEdge(crack, seed);
    // The second crack is lifted by 0.003 to keep it off the planes of the first where they cross.
    // That is less than the smallest step between bands, 0.006, so the order of heights holds.
    const parts = [crackBands(edge, 0.003 * a), mirrored((t) => crackSide(rng, edge, seed, t))];
    if (!crack.placed) return parts;
    const [yaw, x, z] = crack.placed;
    return placeGroup(parts, [0, yaw, 0], [x, 0, z]);
  });
}

function roundShield(at: Point3, turn: Point3, [top, bottom]: BannerColors): ShapePart[] {
  // Stands the disc up with its axis along z, so the boss comes out in front. `turn` and `at` then
  // move the finished shield as one piece.
  const flat: Point3 = [RIGHT_ANGLE, 0, 0];
  const parts = [
    shapePart(cylGeo(0.45, 0.45, 0.1, 10), top, undefined, flat, { to: bottom }),
    shapePart(cylGeo(0.12, 0.12, 0.12, 6), gold, [0, 0, 0.05], flat),
  ];
  return placeGroup(parts, turn, at);
}

/**
 * The origin is at the middle of the lower rim, so `at` says where the rim sits and `turn` tips
 * the helmet about that point.
 */
function lostHelmet(at: Point3, turn: Point3): ShapePart[] {
  const parts = [
    shapePart(cylGeo(0.2, 0.22, 0.32, 7), iron, [0, 0.16, 0], undefined, { to: darkIron }),
    shapePart(domeGeo(0.2, 7, 2), iron, [0, 0.32, 0]),
    shapePart(boxGeo(0.22, 0.04, 0.05), opening, [0, 0.2, 0.2]),
  ];
  return placeGroup(parts, turn, at);
}

function lostSword(from: Point3, to: Point3): ShapePart[] {
  // `from` is the buried point of the blade and `to` the end of the hilt. For a sword rising from
  // y = -0.1 to 1.15, the guard lands at 0.875.
  const guard = lerpPoint(from, to, 0.78);
  return [
    boxSpan(from, to, 0.08, iron, { d: 0.02 }),
    boxSpan(guard, [guard[0] + 0.18, guard[1], guard[2]], 0.05, gold),
  ];
}

/**
 * The second shield takes the next colour set and wraps from 2 back to 0, so the two shields use
 * different entries. Only variant 1 adds the banner and the crate; for the others the expression
 * leaves `false` in the list.
 */
export function armourPile(rng: Rng, variant: number): PartList {
  const breastplate = { to: darkIron, scale: [1, 1, 0.7] } as const;
  return [
    snowHeap(rng, 1.3, 1, 0.45, [0, 0, 0], 0, 8),
    roundShield([0.3, 0.45, 0.55], [-0.5, 0.3, 0.1], SUMMIT_BANNERS[variant] as BannerColors),
    roundShield([-0.55, 0.35, -0.1], [-1.2, -0.6, 0.3], SUMMIT_BANNERS[(variant + 1) % 3] as BannerColors),
    lostHelmet([0.1, 0.35, -0.3], [0.4, 0.3, 0.6]),
    lostHelmet([-0.7, 0.05, 0.6], [1.4, 0.8, 0]),
    shapePart(cylGeo(0.32, 0.26, 0.6, 7), iron, [0.6, 0.25, -0.3], [0.2, 0.4, 1.3], breastplate),
    lostSword([0.9, -0.1, 0.4], [1, 1.15, 0.2]),
    lostSword([-0.4, -0.1, -0.6], [-0.75, 1, -0.8]),
    cylSpan([0.2, 0, 0.9], [-0.6, 1.6, -0.2], 0.035, timber, { seg: 4 }),
    coneSpan([-0.6, 1.6, -0.2], [-0.72, 1.85, -0.35], 0.06, iron, { seg: 4 }),
    variant === 1 && [
      raggedBanner(0.5, 1, SUMMIT_BANNERS[0], [-0.6, 1.5, -0.15], 0.6, 3),
      timberPart(boxGeo(0.9, 0.5, 0.6), [0.2, 0.25, -0.9], 2, { rot: [0, 0.3, 0] }),
    ],
    snowPart(boxGeo(0.6, 0.12, 0.4), [0.2, 0.6, 0.1], 1, { rot: [0.2, 0.3, 0] }),
  ];
}
