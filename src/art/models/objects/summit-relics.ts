/*
 * Builds the large relics of the summit as nested part lists. Compound pieces such as the sword,
 * capital, skull and bell are modelled upright around their own origin and then turned and moved
 * as a group, so their inner numbers are local, not scene positions. `variant` chooses between
 * whole arrangements that share those pieces. The chain and the neck instead follow a smooth
 * curve, sampled by distance along it. Random draws come from the caller's rng in evaluation
 * order, so a new draw alters the ones after it.
 */
import { type BufferGeometry, CatmullRomCurve3, Quaternion, Vector3 } from 'three';
import { TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  boxGeo,
  cylGeo,
  extrudeGeo,
  facetGeo,
  type Point2,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { boxSpan, coneSpan, cylSpan, mirrored, placeGroup, radial, shapePart, standAlong } from '../shapes/parts';
import { ellipseRing, iciclePart, loftGeo, pushFacingTri } from './loft';
import {
  bronzePart,
  iceCrystal,
  LEDGE,
  LIT,
  patinaPainter,
  placePoint,
  raggedBanner,
  runeGlow,
  runeGlyph,
  SNOWY,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  snowBoulder,
  snowHeap,
  snowPart,
  stonePart,
  summitStonePainter,
  sweepPart,
  timberPainter,
} from './summit-kit';

/** What giants left on the summit: a sword, columns, chains, bells, and the bones of a dragon. */

const { bone, bronze, darkIron, frost, gold, iron, leather, oldBone, opening, rune, rust, stone, stoneDark, timber } =
  SUMMIT_COLORS;
/**
 * Shared by each chain link as its spin axis. Vector methods in three change the object they are
 * called on, so clone this before doing arithmetic with it.
 */
const UP = new Vector3(0, 1, 0);

/**
 * Measured down from the guard. Placed at y = 8.4, the blade ends at -1.2, so its blunt lower edge
 * stays in the ground and needs no point.
 */
const BLADE: readonly Point2[] = [
  [-0.82, 0],
  [0.82, 0],
  [0.68, -9.6],
  [-0.68, -9.6],
];

/** Upright, its point below the ground. */
function swordParts(rng: Rng): PartList {
  // Height 0 is ground level, so the later lean turns the sword about the spot where it enters the
  // ground. The dark strip down the blade is 0.38 deep and ends at z = ±0.19; the runes sit at
  // ±0.2 to clear it, and those on the back are turned by half a circle to face outward.
  return [
    stonePart(extrudeGeo(BLADE, 0.34), [0, 8.4, 0], 3, { dark: 0x4a5468, light: 0xb4c2d4, snowAt: 0.8 }),
    shapePart(boxGeo(0.26, 8.6, 0.38), stoneDark, [0, 3.8, 0]),
    shapePart(boxGeo(4.4, 0.6, 0.85), darkIron, [0, 8.7, 0], undefined, { to: iron }),
    shapePart(boxGeo(1.3, 0.9, 1), gold, [0, 8.75, 0], undefined, { to: 0x7a5a2a }),
    mirrored((s) => [
      coneSpan([2.1 * s, 8.7, 0], [2.6 * s, 9.9, 0], 0.32, iron, { seg: 4 }),
      shapePart(facetGeo(0.25), rune, [1.6 * s, 8.7, 0.45], undefined, { glow: 1 }),
    ]),
    cylSpan([0, 9, 0], [0, 11.1, 0], 0.32, leather),
    [9.4, 9.9, 10.4].map((y) => shapePart(cylGeo(0.36, 0.36, 0.12, 6), gold, [0, y, 0])),
    shapePart(facetGeo(0.72), rune, [0, 11.75, 0], [0, 0.4, 0], { scale: [1, 1.25, 1], ...runeGlow }),
    [0, 1, 2, 3, 4].map((k) => [
      runeGlyph(k, 0.62, [0, 7.3 - 1.25 * k, 0.2]),
      runeGlyph(k + 2, 0.62, [0, 7.3 - 1.25 * k, -0.2], Math.PI),
    ]),
    Array.from({ length: 6 }, () => {
      // The guard is 4.4 wide and its underside is at y = 8.4, so icicles drawn within ±2 hang
      // from metal along its whole length.
      const x = rng.range(-2, 2);
      const z = rng.range(-0.3, 0.3);
      return iciclePart(x, 8.4, z, rng.range(0.4, 1.2), 0.09);
    }),
  ];
}

/** Thrust into the ground; its runes crack the stone around it. */
export function giantSword(rng: Rng): PartList {
  // Used twice: for the whole sword and for the banner's anchor. The banner is not part of the
  // group, so a different lean there would detach it from the guard.
  const lean: Point3 = [0.1, 0.35, -0.08];
  const sword = placeGroup(swordParts(rng), lean, [0, 0, 0]);
  return [
    sword,
    raggedBanner(1.2, 4.8, SUMMIT_BANNERS[0], placePoint([1.3, 8.4, 0.5], lean, [0, 0, 0]), 0.35, 2),
    Array.from({ length: 7 }, (_, k) => {
      const bearing = (TAU * k) / 7 + rng.range(-0.3, 0.3);
      const out = rng.range(1.3, 2.4);
      const [sin, cos] = [Math.sin(bearing), Math.cos(bearing)];
      // Odd places get boulders and even ones crystals, three and four of them. The two branches
      // draw different amounts from rng, so changing the test also changes the later shapes.
      if (k % 2) return snowBoulder(rng, rng.range(0.4, 0.8), 0.4, 0.5, [sin * out, 0.1, cos * out]);
      const tip: Point3 = [sin * (out + 0.7), rng.range(0.8, 1.6), cos * (out + 0.7)];
      return iceCrystal([sin * out, -0.1, cos * out], tip, 0.25, { glow: 0.3, paint: { seed: k } });
    }),
    Array.from({ length: 5 }, (_, k) => {
      const bearing = (TAU * k) / 5 + 0.4;
      // The cracks stand at even bearings, 72 degrees apart; only their length is random.
      const length = rng.range(2.4, 3.8);
      const sliver: Point2[] = [
        [0, -0.12],
        [0.5 * length, -0.05],
        [length, 0],
        [0.5 * length, 0.05],
        [0, 0.12],
      ];
      const at: Point3 = [0.6 * Math.sin(bearing), 0.03, 0.6 * Math.cos(bearing)];
      // The outline lies in the xy plane. Turning it about z first and then tipping it by a
      // quarter turn lays it flat and points it along (sin, cos) of the bearing, straight away
      // from the blade. For the first crack, at 0.4, that is about 0.39 on x and 0.92 on z.
      const turn: Point3 = [-RIGHT_ANGLE, 0, bearing - RIGHT_ANGLE];
      // `glow` has to follow the spread, since the later key wins.
      return shapePart(extrudeGeo(sliver, 0.02), rune, at, turn, { ...runeGlow, glow: 0.7 });
    }),
    snowHeap(rng, 1.4, 1.2, 0.5, [0, 0, 0], 0, 8),
  ];
}

/** Twenty flutes around a drum, every other one darker. */
function flutePainter(seed: number): VertexPainter {
  // Made once per drum and reused for all its points, with the same seed throughout.
  const stony = summitStonePainter(seed, LIT);
  return (color, n, c) => {
    // The stone colour goes first, because the flute darkening multiplies whatever colour is
    // there.
    stony(color, n, c);
    // Turns the direction of the surface into a number from 10 to 30. Facing +x gives 20 and stays
    // light; 18 degrees round gives 21 and is darkened. The seam at -x can yield 10 or 30, both
    // even, so it does not show as a break.
    const flute = Math.round((Math.atan2(n.z, n.x) / TAU) * 20 + 20);
    // The test on n.y leaves the flat ends of the drum out, where the direction around the axis
    // means nothing.
    if (Math.abs(n.y) < 0.5 && flute % 2) color.multiplyScalar(0.8);
  };
}

/**
 * `pos` is the middle of the drum. The whole column's shaft, 9.2 high at y = 5.9, therefore runs
 * from 1.3, the top of the base, to 10.5, where the capital begins.
 */
function flutedDrum(height: number, pos: Point3, rot: Point3, seed: number): ShapePart {
  return { geo: cylGeo(1.05, 1.12, height, 20), color: stone, pos, rot, paint: flutePainter(seed) };
}

/**
 * The origin is at the foot. The flared part fills 0 to 0.8 and the slab 0.8 to 1.4, so a capital
 * at 10.5 ends at 11.9, where the snow slab starts.
 */
function columnCapital(seed: number): ShapePart[] {
  return [
    stonePart(cylGeo(1.55, 1.1, 0.8, 10), [0, 0.4, 0], seed, LIT),
    stonePart(boxGeo(3.1, 0.6, 3.1), [0, 1.1, 0], seed + 1, LEDGE),
  ];
}

/**
 * Stands on its origin and ends at y = 1.3; the upright shafts above count on that height.
 */
function columnBase(seed: number): ShapePart[] {
  return [
    stonePart(boxGeo(3.3, 0.8, 3.3), [0, 0.4, 0], seed, { ...SNOWY, foot: 0.7 }),
    stonePart(cylGeo(1.3, 1.45, 0.5, 10), [0, 1.05, 0], seed + 1, LIT),
  ];
}

/**
 * The iron is a little wider than the shaft's largest radius of 1.12, and the runes stand at 1.2
 * to stay in front of the iron.
 */
function runeBand(y: number): PartList {
  return [
    shapePart(cylGeo(1.17, 1.17, 0.6, 10), darkIron, [0, y, 0], undefined, { to: iron }),
    radial(5, (sin, cos, i, angle) => runeGlyph(i, 0.4, [1.2 * sin, y, 1.2 * cos], angle, { d: 0.05 })),
  ];
}

/**
 * Describes a ring of broken cones around a vertical axis.
 */
interface Stubs {
  readonly count: number;
  /**
   * Centre of the ring and the height of the cone feet; its z is always 0.
   */
  readonly at: readonly [x: number, y: number];
  /** How far out they stand, and how thick they are. */
  readonly out: number;
  readonly thick: number;
  /**
   * Added to each bearing, in radians.
   */
  readonly turn: number;
  /**
   * Range of random height, on top of a fixed 0.2.
   */
  readonly grow: readonly [min: number, max: number];
  readonly seed: number;
}

/** Jagged edges where a column snapped. */
function columnStubs(rng: Rng, { count, at: [x, y], out, thick, turn, grow, seed }: Stubs): ShapePart[] {
  return Array.from({ length: count }, (_, k) => {
    const bearing = (TAU * k) / count + turn;
    const [sin, cos] = [Math.sin(bearing), Math.cos(bearing)];
    // The tips lean out by 0.1. For the snapped column, with feet at 6.4 and growth from 0.2 to
    // 1.4, they end between 6.8 and 8.
    const tip: Point3 = [x + (out + 0.1) * sin, y + 0.2 + rng.range(...grow), (out + 0.1) * cos];
    const paint = summitStonePainter(k + seed, LIT);
    return coneSpan([x + out * sin, y, out * cos], tip, thick, stone, { seg: 4, paint });
  });
}

/**
 * Covers what stands above the base and what fell beside it; the caller adds the base. The dark
 * disc hides the clean top of the shaft at 6.5 behind the stubs. A quarter turn about z lays the
 * fallen drum down, and its centre at 1.05 lets it rest on the ground.
 */
function snappedColumn(rng: Rng): PartList {
  return [
    flutedDrum(5.2, [0, 3.9, 0], [0, 0, 0], 2),
    runeBand(4.4),
    columnStubs(rng, { count: 6, at: [0, 6.4], out: 0.75, thick: 0.45, turn: 0.3, grow: [0.2, 1.4], seed: 5 }),
    shapePart(cylGeo(1, 1, 0.2, 10), stoneDark, [0, 6.45, 0]),
    flutedDrum(2.6, [2.9, 1.05, 1.6], [0.3, 0.5, RIGHT_ANGLE], 4),
    placeGroup(columnCapital(6), [0.12, 0.5, RIGHT_ANGLE + 0.08], [-2, 1.45, 2.6]),
    snowHeap(rng, 1.6, 1, 0.5, [2.6, 0, 2.5], 0, 7),
    snowHeap(rng, 1.2, 0.9, 0.4, [-2.6, 0, 1], 0, 7),
  ];
}

/** [x, z, length] of the snow on the fallen drums. */
const DRUM_SNOW = [
  [-2.2, 0.1, 3.4],
  [1.5, -0.35, 3],
  [4.6, 0.45, 2.2],
] as const;

/**
 * The three drums lie end to end along x with small gaps: roughly -4 to -0.4, -0.15 to 3.15 and
 * 3.35 to 5.85. The capital follows at 6.9. Moving a drum means moving its entry in the snow table
 * too, since the two are not linked.
 */
function fallenColumn(rng: Rng): PartList {
  return [
    placeGroup(columnBase(9), [0, 0, 0], [-5.6, 0, 0]),
    flutedDrum(1.2, [-5.6, 1.85, 0], [0, 0, 0], 3),
    columnStubs(rng, { count: 4, at: [-5.6, 2.4], out: 0.7, thick: 0.4, turn: 0, grow: [0.1, 0.8], seed: 0 }),
    flutedDrum(3.6, [-2.2, 1.05, 0.1], [0.05, 0.05, RIGHT_ANGLE], 5),
    flutedDrum(3.3, [1.5, 1.05, -0.35], [0.4, -0.12, RIGHT_ANGLE], 6),
    flutedDrum(2.5, [4.6, 1, 0.45], [1.2, 0.22, RIGHT_ANGLE], 7),
    placeGroup(columnCapital(8), [0.25, 0.3, RIGHT_ANGLE + 0.15], [6.9, 1.45, 0.7]),
    DRUM_SNOW.map(([x, z, length]) => snowPart(boxGeo(length, 0.22, 0.9), [x, 2.2, z], x)),
    snowHeap(rng, 2, 1.2, 0.6, [0, 0, 1.5], 0.2, 7),
    snowHeap(rng, 1.6, 1, 0.5, [3, 0, -1.4], 0.8, 7),
  ];
}

/** Whole, snapped or fallen. */
export function giantColumn(rng: Rng, variant: number): PartList {
  // Any value other than 1 or 2 gives the whole column. The fallen form brings its own base, away
  // from the centre.
  if (variant === 2) return fallenColumn(rng);
  if (variant === 1) return [columnBase(4), snappedColumn(rng)];
  return [
    columnBase(0),
    flutedDrum(9.2, [0, 5.9, 0], [0, 0, 0], 1),
    runeBand(4.4),
    placeGroup(columnCapital(3), [0, 0, 0], [0, 10.5, 0]),
    snowPart(boxGeo(3, 0.3, 3), [0, 12.05, 0], 2),
    Array.from({ length: 8 }, () => {
      const bearing = rng.range(0, TAU);
      return iciclePart(1.5 * Math.sin(bearing), 10.75, 1.5 * Math.cos(bearing), rng.range(0.4, 1.2), 0.09);
    }),
    raggedBanner(1, 4, SUMMIT_BANNERS[1], [0, 10.4, 1.25], 0, 6),
  ];
}

/**
 * The curve passes through each point and does not close. The centripetal form avoids loops and
 * cusps where points are unevenly spaced.
 */
function openCurve(points: readonly Point3[]): CatmullRomCurve3 {
  return new CatmullRomCurve3(
    points.map((point) => new Vector3(...point)),
    false,
    'centripetal',
  );
}

/** Oval links, every other one turned a quarter about the chain. */
export function chainLinks(points: readonly Point3[], spacing = 1.55): ShapePart[] {
  // The curve needs at least two distinct points to have a length and a direction.
  const curve = openCurve(points);
  // Rounding to whole links means the real gap differs a little from `spacing`: a length of 12
  // gives 7.74, so 8 links sit 1.5 apart. Very short chains still get two.
  const count = Math.max(2, Math.round(curve.getLength() / spacing));
  return Array.from({ length: count }, (_, k) => {
    // Puts each link in the middle of its own share of the length, so with 8 links the first is at
    // 1/16 and none is centred on an end.
    const along = (k + 0.5) / count;
    const quat = standAlong(curve.getTangentAt(along).toArray());
    // Multiplying on the right applies the spin first, about the link's own long axis, before it
    // is swung into the chain's direction. On the left it would spin about the world's vertical
    // and twist sloping links out of line.
    quat.multiply(new Quaternion().setFromAxisAngle(UP, k % 2 ? RIGHT_ANGLE : 0.15));
    const pos = curve.getPointAt(along).toArray();
    // Stretched along the chain, a link is about 2.2 long against a spacing of 1.55, so neighbours
    // overlap and appear threaded. A much larger spacing would pull them apart.
    return { geo: torusArcGeo(0.5, 0.17, TAU, 8), color: iron, to: rust, pos, quat, scale: [1, 1.65, 1] };
  });
}

/**
 * Goes from above the anchor block at x = -5 up to the ring on the rock at x = 4.3. The icicles in
 * `chainToRock` repeat its slope with their own numbers and must be moved along with it.
 */
const RISING_CHAIN: readonly Point3[] = [
  [-5, 1.9, 0],
  [-3, 3, 0.2],
  [0, 4, 0.3],
  [2.5, 5.2, 0.2],
  [4, 6.3, 0.1],
];
/**
 * Listed from the pillar down to the anchor. The middle points stay near y = 0.4, where the chain
 * lies on the ground.
 */
const SLACK_CHAIN: readonly Point3[] = [
  [4, 3.1, 0.2],
  [3.2, 1.2, 0.6],
  [2, 0.45, 1.3],
  [0, 0.4, 1.8],
  [-2, 0.4, 1.2],
  [-3, 0.45, -0.6],
  [-4.4, 1, -0.2],
  [-5, 1.6, 0],
];

function chainToRock(rng: Rng): PartList {
  return [
    snowBoulder(rng, 2.2, 3.2, 2, [5, 1.5, 0], { detail: 1, rough: 0.25, snow: 1.3 }),
    snowBoulder(rng, 1.6, 2.6, 1.5, [5.2, 5, 0.2], { snow: 1.3 }),
    shapePart(cylGeo(1.2, 1.2, 0.8, 8), darkIron, [5.1, 6.4, 0.1], undefined, { to: iron }),
    shapePart(torusArcGeo(0.75, 0.22, TAU, 8), darkIron, [4.3, 6.4, 0.1], [0, RIGHT_ANGLE, 0], { to: rust }),
    chainLinks(RISING_CHAIN),
    runeGlyph(2, 0.7, [5.1, 6.4, 1.25]),
    [0, 1, 2, 3].map((k) => iciclePart(-1.5 + 1.6 * k, 3.5 + 0.6 * k, 0.3, rng.range(0.3, 0.7), 0.07)),
  ];
}

function chainToPillar(rng: Rng): PartList {
  // The iron band takes the same turn as the pillar, so it stays flush with the leaning sides.
  const rot: Point3 = [0, 0.2, 0.06];
  return [
    stonePart(boxGeo(1.6, 3.6, 1.6), [4.8, 1.8, 0], 12, { ...SNOWY, rot }),
    shapePart(boxGeo(1.75, 0.5, 1.75), darkIron, [4.8, 3.1, 0], rot, { to: iron }),
    [0, 1, 2, 3].map((k) => {
      // Runs through the four sign pairs, one for each corner of the broken top at y = 3.6.
      const [sx, sz] = [k % 2 ? 1 : -1, k < 2 ? 1 : -1];
      const tip: Point3 = [4.8 + 0.5 * sx, 4 + rng.range(0, 0.6), 0.5 * sz];
      return coneSpan([4.8 + 0.4 * sx, 3.6, 0.4 * sz], tip, 0.4, stone, { seg: 4, paint: summitStonePainter(k) });
    }),
    chainLinks(SLACK_CHAIN),
    snowHeap(rng, 1.4, 0.8, 0.5, [-0.5, 0, 2.2], 0.3, 7),
    snowHeap(rng, 1.2, 0.8, 0.45, [-3.2, 0, -1.2], 1, 7),
  ];
}

/**
 * Both forms share the anchor block at x = -5, and both chains end just above it. Variant 0 leads
 * to the rock and any other value to the pillar.
 */
export function giantChain(rng: Rng, variant: number): PartList {
  const rot: Point3 = [0, 0.3, 0];
  return [
    stonePart(boxGeo(2.4, 1, 2.4), [-5, 0.4, 0], variant, { ...SNOWY, rot }),
    bronzePart(boxGeo(1.5, 0.12, 1.5), [-5, 0.95, 0], variant, { rot }),
    runeGlyph(variant + 1, 0.6, [-5, 0.42, 1.25], 0.3),
    shapePart(torusArcGeo(0.7, 0.2, TAU, 8), darkIron, [-5, 1.45, 0], rot, { to: rust }),
    variant ? chainToPillar(rng) : chainToRock(rng),
  ];
}

const bonePainter = (seed: number): VertexPainter =>
  summitStonePainter(seed, { dark: oldBone, light: bone, snowAt: 0.6, f: 1.2 });

/** Ice that grew on the bones. */
function boneCrystal(rng: Rng, [x, y, z]: Point3, k: number): ShapePart {
  // A higher `k` makes a taller crystal: the rise is 1 for 0 and 2.2 for 4, the last rib.
  const tip: Point3 = [x + rng.range(-0.4, 0.4), y + 1 + 0.3 * k, z + rng.range(-0.4, 0.4)];
  return iceCrystal([x, y, z], tip, 0.22, { glow: 0.45, paint: { seed: k, hi: 0xe8fbff } });
}

function dragonRibs(rng: Rng): PartList {
  return [
    [-5.4, -2.7, 0, 2.7, 5.4].map((z, t) => {
      // Lowers the ribs towards the ends of the cage: at z = ±5.4 the factor is 0.811, which
      // brings the rib's root from 9.3 down to about 7.54. Only the three upper points use it, so
      // the lower ends still reach into the ground.
      const a = 1 - 0.035 * Math.abs(z);
      return [
        mirrored((s) => {
          const path: Point3[] = [
            [0.5 * s, 9.3 * a, z],
            [3.4 * s, 8.6 * a, z],
            [5.6 * s, 6.2 * a, z + 0.1 * s],
            [6.4 * s, 3, z],
            [5.8 * s, 0.4, z],
            [5.3 * s, -0.4, z],
          ];
          return sweepPart(path, (along) => 0.5 - 0.25 * along, bone, { smooth: 10, paint: bonePainter(t + s) });
        }),
        mirrored((s) => boneCrystal(rng, [4.8 * s, 7.4 * a, z], t)),
      ];
    }),
    Array.from({ length: 9 }, (_, k) => {
      const z = -6.4 + 1.6 * k;
      // Falls at nearly the same rate as the rib roots: at z = 5.4 it would give 7.58 against
      // their 7.54. Change both slopes together, or the ribs come away from the spine.
      const y = 9.2 - 0.3 * Math.abs(z);
      const crest: Point3 = [0, y + 2 - 0.08 * Math.abs(z), z - 0.6];
      return [
        shapePart(boxGeo(1.3, 1, 1.25), bone, [0, y, z], [0.1, 0, 0], { paint: bonePainter(3 * k) }),
        coneSpan([0, y + 0.4, z], crest, 0.4, bone, { seg: 4, paint: bonePainter(k) }),
      ];
    }),
    mirrored((s) => snowHeap(rng, 1.6, 6.6, 0.9, [5.7 * s, 0, 0], 0, 9)),
  ];
}

/**
 * Starts beside the skull and ends below ground. All points have z = 0, and the spines in
 * `neckBones` depend on that.
 */
const NECK: readonly Point3[] = [
  [4.6, 2.6, 0],
  [3.6, 7, 0],
  [0, 9.6, 0],
  [-3.6, 7.6, 0],
  [-5.6, 3.2, 0],
  [-6, -0.5, 0],
];

function neckBones(): PartList {
  const curve = openCurve(NECK);
  return Array.from({ length: 11 }, (_, k) => {
    // Runs from 0 to 1 inclusive, so a vertebra sits on each end of the curve.
    const along = k / 10;
    const [x, y, z] = curve.getPointAt(along).toArray();
    const ahead = curve.getTangentAt(along);
    // The direction of travel turned by a quarter circle within the xy plane, which is square to
    // the neck only while the curve stays in that plane.
    const up = new Vector3(-ahead.y, ahead.x, 0).normalize();
    // The turn points down along this arch, so it is flipped to make the spines stand on the outer
    // side.
    if (up.y < 0) up.negate();
    // The bones shrink from 0.95 at the skull to 0.7 at the ground. The spine's tip adds 1.3 to
    // this radius, so each one stands out equally far.
    const size = 0.95 - 0.25 * along;
    const tip: Point3 = [x + (size + 1.3) * up.x, y + (size + 1.3) * up.y, z];
    // Passed to the ball only. The differing turns below keep the coarse balls from showing the
    // same facets.
    const look = { scale: [1, 1, 1.3], paint: bonePainter(k) } as const;
    return [
      shapePart(ballGeo(size, 0), bone, [x, y, z], [k, 0.7 * k, 0], look),
      coneSpan([x, y, z], tip, 0.3, bone, { seg: 4, paint: bonePainter(k + 9) }),
    ];
  });
}

/**
 * The centre of the braincase is the origin and the snout points along +z. The glowing eye sits
 * 0.3 further forward than its dark socket, so that the socket does not swallow it.
 */
function dragonSkull(): PartList {
  return [
    shapePart(ballGeo(1.8, 1), bone, undefined, undefined, { scale: [1, 0.8, 1.3], paint: bonePainter(31) }),
    cylSpan([0, -0.3, 1.4], [0, -0.5, 4.6], 1.1, bone, { r1: 0.65, paint: bonePainter(32) }),
    mirrored((s) => {
      const horn: Point3[] = [
        [1.1 * s, 0.8, -1.2],
        [2.2 * s, 1.6, -2.6],
        [2.3 * s, 3, -3.8],
        [1.6 * s, 4.2, -4.4],
      ];
      // The seed uses the side, so the left and right horns differ in pattern.
      const look = { smooth: 8, point: true, paint: bonePainter(33 + s) };
      return [
        shapePart(ballGeo(0.55, 0), opening, [0.95 * s, 0.35, 1.45]),
        shapePart(facetGeo(0.32), frost, [0.95 * s, 0.38, 1.75], undefined, { glow: 1 }),
        sweepPart(horn, (along) => 0.5 * (1 - along) + 0.05, oldBone, look),
        [1.8, 2.6, 3.4, 4.2].map((z, j) => {
          // The rows of teeth close in towards the tip of the snout, from 0.75 to 0.54 off the
          // middle, following its taper.
          const x = s * (0.75 - 0.07 * j);
          return coneSpan([x, -0.8, z], [x, -1.6, z + 0.1], 0.16, bone, { seg: 4 });
        }),
      ];
    }),
  ];
}

/**
 * Kept apart from the skull so that it can be placed lower and at another angle, which leaves the
 * mouth open. The teeth start at 0.3, the top of the bone.
 */
function dragonJaw(): PartList {
  return [
    shapePart(boxGeo(1.6, 0.6, 5), bone, [0, 0, 1.6], undefined, { paint: bonePainter(40) }),
    [0.4, 1.4, 2.4, 3.4].map((z) =>
      mirrored((s) => coneSpan([0.6 * s, 0.3, z], [0.6 * s, 1, z], 0.15, bone, { seg: 4 })),
    ),
  ];
}

/** [x, z] */
const DRAGON_CLAWS = [
  [5.9, -4.2],
  [-5.9, -4.2],
  [-5.9, 4.2],
  [5.9, 4.4],
] as const;

/** A ribcage along z, or a neck that arches over to the skull. */
export function dragonBones(rng: Rng, variant: number): PartList {
  if (variant === 0) return dragonRibs(rng);
  return [
    neckBones(),
    placeGroup(dragonSkull(), [0, -0.25, 0.12], [6.4, 2.1, 0.2]),
    placeGroup(dragonJaw(), [0.08, -0.35, 0], [6.6, 0.3, 0.8]),
    DRAGON_CLAWS.map(([x, z]) => {
      // Starts below ground, bows out by a twentieth and then comes back in: for x = 5.9 it passes
      // 6.195 and ends at 5.605.
      const path: Point3[] = [
        [x, -0.3, z],
        [1.05 * x, 2, 0.95 * z],
        [0.95 * x, 3.4, 0.9 * z],
      ];
      return sweepPart(path, [0.45, 0.2], bone, { paint: bonePainter(x + z) });
    }),
    snowHeap(rng, 3.2, 2.6, 0.9, [6.4, 0, 0.6], 0, 9),
    snowHeap(rng, 1.4, 1.2, 0.6, [-5.9, 0, 0], 0, 7),
    boneCrystal(rng, [3, 8, 0.4], 1),
    boneCrystal(rng, [-2.4, 8.6, -0.4], 2),
  ];
}

/** [radius, height], from the mouth up to below the crown. */
const BELL = [
  [2.2, 0],
  [2, 0.3],
  [1.55, 1.2],
  [1.4, 2.4],
  [1.3, 3.2],
  [0.9, 3.7],
] as const;

/** The bronze, and what is seen of it from below. */
function bellGeometry(): [outer: BufferGeometry, inner: BufferGeometry] {
  // Twelve equal factors make a plain round ring. The loops below also count to 12 and must change
  // with it.
  const even = new Array<number>(12).fill(1);
  const middle: Point3 = [0, 1.6, 0];
  const outer = BELL.map(([r, y]) => ellipseRing(y, r, r, even));
  // The lining is the first five rings, drawn in by 0.22 and raised by 0.12, so the mouth ring
  // goes from radius 2.2 to 1.98 and stays inside the bronze.
  const inner = BELL.slice(0, 5).map(([r, y]) => ellipseRing(y + 0.12, r - 0.22, r - 0.22, even));
  const triangles: Triangle[] = [];
  for (let i = 0; i + 1 < inner.length; i++) {
    const [ring, next] = [inner[i], inner[i + 1]] as [Point3[], Point3[]];
    for (let k = 0; k < 12; k++) {
      // Wraps from the last point to the first and so closes the ring.
      const j = (k + 1) % 12;
      const [p, q, r, s] = [ring[k], ring[j], next[k], next[j]] as [Point3, Point3, Point3, Point3];
      // Each four-cornered patch becomes two triangles along the shared diagonal from `p` to `s`.
      pushFacingTri(triangles, p, r, s, middle);
      pushFacingTri(triangles, p, s, q, middle);
    }
  }
  // Swapping two corners reverses the winding and with it the visible side, so the lining shows
  // from within the bell.
  const inward = triangles.map(([a, b, c]): Triangle => [a, c, b]);
  return [loftGeo(outer, { ref: middle, b: [0, 3.95, 0] }), trianglesGeometry(inward)];
}

function bellParts(variant: number): PartList {
  const [outer, inner] = bellGeometry();
  // The rings are modelled standing up; this lays them around the vertical axis. The gold one has
  // radius 1.4, close to the bell's own at that height.
  const flat: Point3 = [RIGHT_ANGLE, 0, 0];
  return [
    { geo: outer, color: bronze, paint: patinaPainter(variant) },
    { geo: inner, color: 0x14201e },
    bronzePart(torusArcGeo(2.15, 0.12, TAU, 12), [0, 0.12, 0], 3, { rot: flat }),
    shapePart(torusArcGeo(1.4, 0.1, TAU, 12), gold, [0, 2.6, 0], flat),
    bronzePart(boxGeo(0.8, 0.9, 0.6), [0, 4.3, 0], 4),
    radial(4, (sin, cos, i, angle) => runeGlyph(i, 0.5, [1.62 * sin, 1.6, 1.62 * cos], angle)),
  ];
}

/** A square beam. */
export function timberBeam(from: Point3, to: Point3, width: number, seed: number): ShapePart {
  return boxSpan(from, to, width, timber, { paint: timberPainter(seed) });
}

/** Fallen among broken beams, or hanging between two pillars. */
export function giantBell(rng: Rng, variant: number): PartList {
  if (variant === 0)
    return [
      placeGroup(bellParts(variant), [1.25, 0.4, 0.15], [0, 2, -0.4]),
      shapePart(cylGeo(0.4, 0.5, 1.2, 6), darkIron, [1.6, 0.3, 2.4], [1.4, 0.4, 0]),
      shapePart(ballGeo(0.55, 0), darkIron, [1.9, 0.5, 3]),
      timberBeam([-3.2, 0.3, -1.2], [-0.8, 0.5, -3.2], 0.5, 1),
      timberBeam([2.4, 0.3, -2], [3.6, 0.6, 0.6], 0.45, 2),
      snowHeap(rng, 2.6, 1.4, 0.7, [0, 0, 1.6], 0, 8),
      snowHeap(rng, 1.4, 1, 0.55, [-0.2, 2, -0.6], 0, 7),
    ];
  // The heights are fitted to each other: at scale 0.95 and y = 2.8 the crown ends near 7.31, just
  // touching the beam's underside at 7.3. The clapper and the icicles are placed outside the
  // group, so they do not follow if the bell is moved.
  return [
    mirrored((s) => [
      stonePart(boxGeo(1, 7, 1.2), [2.9 * s, 3.5, 0], s + 2, { foot: 1 }),
      stonePart(boxGeo(1.3, 0.4, 1.5), [2.9 * s, 7.2, 0], s, LEDGE),
    ]),
    timberBeam([-3.3, 7.6, 0], [3.3, 7.6, 0], 0.6, 5),
    snowPart(boxGeo(6.8, 0.2, 0.7), [0, 8, 0], 2),
    placeGroup(bellParts(variant), [0, 0, 0.04], [0, 2.8, 0], 0.95),
    shapePart(ballGeo(0.45, 0), darkIron, [0, 2.6, 0]),
    cylSpan([0, 2.6, 0], [0, 6, 0], 0.1, darkIron, { seg: 4 }),
    Array.from({ length: 6 }, (_, k) =>
      iciclePart(-1.8 + 0.7 * k, 2.85, 1.4 * rng.range(-1, 1), rng.range(0.3, 0.7), 0.07),
    ),
    snowHeap(rng, 2, 1.4, 0.5, [0, 0, 1.2], 0, 8),
  ];
}
