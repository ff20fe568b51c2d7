/*
 * Builds a stair, a gate, two kinds of watchtower and a stone bridge as nested lists of coloured
 * shapes. The four exported builders pass one random source down to helpers, which set boxes,
 * cylinders and extruded outlines at mostly fixed coordinates. Small height functions for the
 * stair's slope, the arch and the bridge deck keep neighbouring parts in contact, so a change
 * there moves whatever reads them. Random draws follow the order of the lists, so a draw added
 * early changes what later parts receive.
 */
import { TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { ballGeo, boxGeo, coneGeo, cylGeo, extrudeGeo, facetGeo, type Point2 } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { boxSpan, coneSpan, mirrored, radial, shapePart } from '../shapes/parts';
import { icePainter, iciclePart, latticeGeo, snowPainter } from './loft';
import {
  frostBrazier,
  frostFlame,
  GIANT_BRIDGE_DECK,
  iceCrystal,
  LEDGE,
  LIT,
  litWindow,
  raggedBanner,
  runeGlow,
  runeGlyph,
  SNOWY,
  SUMMIT_BANNERS,
  SUMMIT_COLORS,
  slatePart,
  snowHeap,
  snowPart,
  stonePart,
  summitStonePainter,
  timberPart,
} from './summit-kit';

/** Ways into the fortress: its stair, its gate, its watchtower and its bridge. */

const { darkIron, ice, iron, opening, rune, snow, stone, stoneDark } = SUMMIT_COLORS;
/**
 * A four-sided cone starts with its corners on the axes; this turn lines its flat sides up with
 * the square tower below. At radius 5 the sides then stand about 3.54 from the centre, within the
 * cap's half width of 3.7.
 */
const EIGHTH = Math.PI / 4;

/** Climbs 4 over 10 toward -z. */
const slope = (z: number): number => -0.4 * z;
/**
 * Sixteen treads share a run of 10, so one is 0.625 deep; with a rise of 0.25 each they make up
 * the climb of 4.
 */
const TREAD = 10 / 16;

/** [x, step] of the treads that froze over. */
const ICY_TREADS = [
  [-1.2, 3],
  [1, 7],
  [-0.4, 11],
  [1.6, 13],
] as const;

/**
 * Given as (distance along the stair, height). The quarter turn in stairSide sends +x to -z, so
 * the high end at 5.4 lands at z -5.4, where the stair is highest. The coping there repeats the
 * two upper corners as plain numbers, so both must change together.
 */
const CHEEK: readonly Point2[] = [
  [-5.4, -4],
  [-5.4, -0.9],
  [5.4, 3.1],
  [5.4, -4],
];

/**
 * Step 0 is the lowest, with its top at -1.75 and its middle at z 4.6875; step 15 reaches y 2 at z
 * -4.6875. The blocks all go down to y -4, so nothing is hollow under the treads.
 */
function stairStep(k: number): ShapePart[] {
  const top = -2 + 0.25 * (k + 1);
  const z = 5 - TREAD * (k + 0.5);
  const look = { ...LIT, snowAt: 0.55, tone: k % 2 ? 0.94 : 1.04 };
  // The depth of 0.645 is 0.02 more than a tread, so neighbouring blocks overlap and show no slit.
  // The dark strip is centred on the front face, at half that depth, and half of it stands out as
  // a nosing.
  return [
    stonePart(boxGeo(8.1, top + 4, 0.645), [0, top - (top + 4) / 2, z], 1.7 * k, look),
    shapePart(boxGeo(8.05, 0.06, 0.06), stoneDark, [0, top - 0.04, z + 0.3225]),
  ];
}

/**
 * Snow lying along one side: eleven rows of three points, from the high outer edge (k 0) to a thin
 * inner edge 0.02 above the slope. The sign s mirrors x and also shifts the noise, so the two
 * banks are not exact mirror images.
 */
function snowBank(s: number): ShapePart {
  const row = (j: number, k: number): Point3 => {
    const z = 5.2 - (10.4 * j) / 10;
    const m = 0.5 + 0.8 * (valueNoise3(0.7 * z + 5 * s, 1, 2) - 0.5);
    if (k === 0) return [4.05 * s, slope(z) + 0.55 + 0.3 * m, z];
    return k === 1 ? [s * (3.4 - 0.3 * m), slope(z) + 0.3, z] : [s * (2.5 - 0.5 * m), slope(z) + 0.02, z];
  };
  // Takes the middle of the strip between rows j and j + 1, hence the half step. The point lies
  // further out than the snow and 3 below the slope, behind the surface as seen from the stair.
  const away = (j: number): Point3 => {
    const z = 5.2 - (10.4 * (j + 0.5)) / 10;
    return [6 * s, slope(z) - 3, z];
  };
  return { geo: latticeGeo(10, 2, row, away), color: snow, paint: snowPainter(s + 3) };
}

function stairPier(s: number, z: number, height: number): PartList {
  // The foot stands at y -4 like the steps. A height of 4.8 gives a top of 0.8 and a cap up to
  // 1.2; 8.7 gives 4.7 and 5.1, which is the height stairSide uses for its brazier.
  const top = height - 4;
  const x = 4.6 * s;
  return [
    stonePart(boxGeo(1.7, height, 1.7), [x, top - height / 2, z], z + s),
    stonePart(boxGeo(2, 0.4, 2), [x, top + 0.2, z], 2 * z + s, LEDGE),
  ];
}

function stairSide(rng: Rng, s: number): PartList {
  const coping = { d: 0.35, paint: summitStonePainter(s + 30, { ...LIT, snowAt: 0.45 }) };
  const knob = { ...LIT, snowAt: 0.4, rot: [0, 0.4, 0] } as const;
  // Heights here depend on stairPier: the knob of radius 0.6 at y 1.65 sinks 0.15 into the lower
  // cap. The rune at z 6.02 sits just in front of the pier's face at z 6, as it would otherwise be
  // buried.
  return [
    stonePart(extrudeGeo(CHEEK, 1).rotateY(RIGHT_ANGLE), [4.55 * s, 0, 0], 4 * s + 20, SNOWY),
    boxSpan([4.55 * s, -0.9, 5.4], [4.55 * s, 3.1, -5.4], 1.3, stone, coping),
    stairPier(s, 5.15, 4.8),
    stonePart(ballGeo(0.6, 0), [4.6 * s, 1.65, 5.15], 3, knob),
    runeGlyph(s > 0 ? 2 : 4, 0.8, [4.6 * s, -0.6, 6.02]),
    stairPier(s, -5.15, 8.7),
    frostBrazier([4.6 * s, 5.1, -5.15], 1.3),
    [3.8, 1.8, -0.2, -2.2, -4.2].map((z) => iciclePart(5.25 * s, slope(z) + 0.6, z, rng.range(0.5, 1.2), 0.1)),
  ];
}

/** Joins two levels of the ground, from y -2 to y 2. */
export function grandStair(rng: Rng): PartList {
  return [
    Array.from({ length: 16 }, (_, k) => stairStep(k)),
    mirrored(snowBank),
    ICY_TREADS.map(([x, step], seed) => {
      // Repeats the height and z of stairStep, so the two must stay in step. The extra 0.02 is
      // half the sheet's thickness, which rests it on the tread: step 3 has its top at -1, so the
      // sheet is centred at y -0.98 and z 2.8125.
      const at: Point3 = [x, -2 + 0.25 * (step + 1) + 0.02, 5 - TREAD * (step + 0.5)];
      const sheet = boxGeo(rng.range(1.4, 2.4), 0.04, 0.5);
      return shapePart(sheet, ice, at, [0, rng.range(-0.3, 0.3), 0], { glow: 0.08, paint: icePainter({ seed }) });
    }),
    mirrored((s) => stairSide(rng, s)),
  ];
}

/** The gate's opening: half its width, and where its arch begins. */
export const GATE_ARCH_RADIUS = 4.6;
/**
 * archY adds a half circle to this height: 14.1 at x 0, down to 9.5 at x 4.6. Outside the radius
 * the root is held at 0, so the result stays 9.5 instead of turning into NaN.
 */
export const ARCH_SPRING = 9.5;
/** The arch's inner height. */
const archY = (x: number): number => ARCH_SPRING + Math.sqrt(Math.max(0, GATE_ARCH_RADIUS ** 2 - x * x));

/** [dx, dz, width, depth] */
const GATE_PARAPET = [
  [0, 3.75, 7.4, 0.5],
  [0, -3.75, 7.4, 0.5],
  [3.45, 0, 0.5, 7],
  [-3.45, 0, 0.5, 7],
] as const;

function gateTower(rng: Rng, s: number): PartList {
  // With a shaft 6.4 wide, this centre puts its inner face at 4.6, equal to the arch radius, so
  // the towers close the gate's sides.
  const x = 7.8 * s;
  // Stacked by hand: plinth to 2.6, shaft to 18.2, cap to 19.05, parapet to 19.95, merlons to
  // 20.9. The pieces touch or overlap slightly, so changing one height means moving those above
  // it, as well as the roof, banner and icicles.
  return [
    stonePart(boxGeo(7, 2.6, 7.8), [x, 1.3, 0], s + 1, { foot: 1.4, ...SNOWY }),
    stonePart(boxGeo(6.4, 15.6, 7), [x, 10.4, 0], 3 * s + 5, { foot: 3 }),
    [7, 12.5].map((y) => stonePart(boxGeo(6.6, 0.4, 7.2), [x, y, 0], y + s)),
    stonePart(boxGeo(7.4, 0.9, 8), [x, 18.6, 0], s + 7, LIT),
    GATE_PARAPET.map(([dx, dz, w, d]) => stonePart(boxGeo(w, 0.9, d), [x + dx, 19.5, dz], dx + dz + s, SNOWY)),
    [-2.6, 0, 2.6].map((dx) =>
      [3.75, -3.75].map((dz) => stonePart(boxGeo(1.1, 1, 0.6), [x + dx, 20.4, dz], 3 * dx + dz, SNOWY)),
    ),
    slatePart(coneGeo(5, 9.5, 4), [x, 23.75, 0], s + 2, { rot: [0, EIGHTH, 0] }),
    shapePart(facetGeo(0.5), rune, [x, 28.9, 0], undefined, { scale: [1, 2, 1], glow: 1 }),
    [5, 10, 15].map((y) => litWindow([x, y, 3.52], 0.7, 1.9)),
    litWindow([11.02 * s, 10, 0], 0.7, 1.9, RIGHT_ANGLE),
    litWindow([11.02 * s, 15, 1.5], 0.7, 1.9, RIGHT_ANGLE),
    timberPart(boxGeo(1.3, 2.3, 0.2), [9.4 * s, 1.15, 3.92], s),
    raggedBanner(2.4, 8.5, SUMMIT_BANNERS[0], [x, 18, 3.6], 0, s + 20),
    stonePart(cylGeo(0.8, 1, 2.6, 8), [5.9 * s, 1.3, 4.7], s + 13, SNOWY),
    frostBrazier([5.9 * s, 2.6, 4.7], 1.5),
    Array.from({ length: 6 }, () => iciclePart(x + rng.range(-3, 3), 18.12, 3.95, rng.range(0.6, 1.8), 0.13)),
  ];
}

function gateArch(rng: Rng): PartList {
  const r = GATE_ARCH_RADIUS;
  // One closed outline with the opening cut in from below, so no hole is needed. The two points at
  // ARCH_SPRING are written out, and the curve adds the eleven between them at 15 to 165 degrees.
  const outline: Point2[] = [
    [-r, 19],
    [r, 19],
    [r, ARCH_SPRING],
    ...Array.from({ length: 11 }, (_, i): Point2 => {
      const angle = ((i + 1) * Math.PI) / 12;
      return [r * Math.cos(angle), ARCH_SPRING + r * Math.sin(angle)];
    }),
    [-r, ARCH_SPRING],
  ];
  return [
    stonePart(extrudeGeo(outline, 4.4), [0, 0, 0], 70),
    Array.from({ length: 9 }, (_, k) => {
      const angle = (k * Math.PI) / 8;
      const at: Point3 = [5.25 * Math.cos(angle), ARCH_SPRING + 5.25 * Math.sin(angle), 2.35];
      const block = k === 4 ? boxGeo(1.4, 1.9, 0.5) : boxGeo(1.05, 1.45, 0.5);
      // Subtracting a right angle points the block's height along the radius: the keystone, k 4 at
      // 90 degrees, stays upright, while k 0 lies on its side.
      return stonePart(block, at, 3 * k + 1, { ...LIT, rot: [0, 0, angle - RIGHT_ANGLE] });
    }),
    runeGlyph(3, 0.9, [0, 14.8, 2.62]),
    Array.from({ length: 7 }, (_, j) => {
      const x = -3.6 + 1.2 * j + rng.range(-0.2, 0.2);
      return iciclePart(x, archY(x) - 0.05, 2, rng.range(0.4, 1), 0.1);
    }),
  ];
}

/** Drawn up under the arch. */
function portcullis(): PartList {
  const rail = archY(4.2) - 0.9;
  return [
    Array.from({ length: 11 }, (_, i) => {
      const x = 0.8 * (i - 5);
      // The bar is 2 long and starts 1.3 under the arch, so its upper 0.7 hides in the masonry. At
      // x 0 it starts at 12.8 and its spike ends at 12.35.
      const y = archY(x) - 1.3;
      return [
        shapePart(boxGeo(0.18, 2, 0.18), iron, [x, y + 1, 0.6], undefined, { to: darkIron }),
        coneSpan([x, y + 0.02, 0.6], [x, y - 0.45, 0.6], 0.14, iron, { seg: 4 }),
      ];
    }),
    boxSpan([-4.2, rail, 0.6], [4.2, rail, 0.6], 0.16, darkIron),
  ];
}

export function giantGate(rng: Rng): PartList {
  return [
    mirrored((s) => gateTower(rng, s)),
    gateArch(rng),
    portcullis(),
    stonePart(boxGeo(9.4, 0.7, 5), [0, 19.3, 0], 81, LIT),
    [-3, -1, 1, 3].map((x) => stonePart(boxGeo(1.1, 1.1, 0.7), [x, 20.2, 2.2], x + 90, SNOWY)),
    stonePart(boxGeo(9.2, 0.12, 7), [0, 0.03, 0], 5, { snowAt: 0.9, dark: 0x1a202b, light: 0x3a4456 }),
    mirrored((s) => snowHeap(rng, 2.4, 1.2, 0.9, [9.2 * s, 0, 4.6], 0.3 * s, 7)),
  ];
}

/** Crenellated, with a beacon on top. */
function towerBeacon(rng: Rng, top: number): PartList {
  // The lowest ring flares from 2.75 to 3.5 to carry a parapet wider than the shaft. Heights count
  // from top: the pedestal ends at top + 4.2, exactly where the brazier stands.
  return [
    stonePart(cylGeo(3.5, 2.75, 1.6, 10), [0, top + 0.8, 0], 9, LIT),
    stonePart(cylGeo(3.55, 3.55, 1, 10), [0, top + 2.1, 0], 12, { snowAt: 0.45 }),
    radial(8, (sin, cos, i, angle) =>
      stonePart(boxGeo(1.1, 1, 0.7), [3.2 * sin, top + 3.1, 3.2 * cos], i + 20, { snowAt: 0.45, rot: [0, angle, 0] }),
    ),
    stonePart(cylGeo(1, 1.4, 1.6, 8), [0, top + 3.4, 0], 30),
    frostBrazier([0, top + 4.2, 0], 2.6),
    Array.from({ length: 10 }, (_, k) => {
      const bearing = (TAU * k) / 10 + 0.3;
      // Leaves out roughly three icicles in ten. A skipped one uses a single draw and a kept one
      // two, so this also affects later draws; the part list accepts the null.
      if (rng() < 0.3) return null;
      return iciclePart(3 * Math.sin(bearing), top + 0.05, 3 * Math.cos(bearing), rng.range(0.6, 1.6), 0.12);
    }),
    raggedBanner(1.8, 6.5, SUMMIT_BANNERS[2], [0, top + 1.4, 3.6], 0, 4),
  ];
}

/** [bearing offset, height] */
const TOWER_CRACK = [
  [0, 11.2],
  [0.35, 9.9],
  [-0.15, 8.6],
  [0.3, 7.2],
  [-0.1, 6],
] as const;

/** A glowing crack down the shaft. */
function towerCrack(): ShapePart[] {
  const points = TOWER_CRACK.map(([offset, y]): Point3 => {
    const bearing = 0.55 + 0.3 * offset;
    const r = 3.2 - 0.04 * y;
    return [r * Math.sin(bearing), y, r * Math.cos(bearing)];
  });
  // Joins neighbouring points: after slice(1), index i still names the point before `to`, so five
  // points give four segments.
  return points
    .slice(1)
    .map((to, i) => boxSpan(points[i] as Point3, to, 0.13, rune, { ...runeGlow, d: 0.3, glow: 0.9 }));
}

/** Broken off, with ice and a blue flame in its open top. */
function towerRuin(rng: Rng, top: number): PartList {
  return [
    Array.from({ length: 12 }, (_, k) => {
      const bearing = (TAU * k) / 12;
      // Ragged without using the random source. Every fourth stone is held to 0.3 of the swing: k
      // 0 is about 1.06 high, k 1 about 3.19.
      const height = 0.6 + 3.2 * Math.abs(Math.sin(1.7 * k + 0.5)) * (k % 4 ? 1 : 0.3);
      const at: Point3 = [2.45 * Math.sin(bearing), top + height / 2 - 0.1, 2.45 * Math.cos(bearing)];
      const rot: Point3 = [rng.range(-0.08, 0.08), bearing, rng.range(-0.08, 0.08)];
      return stonePart(boxGeo(1.5, height, 0.9), at, 3 * k + 5, { snowAt: 0.4, rot });
    }),
    shapePart(cylGeo(2.3, 2.3, 0.2, 10), stoneDark, [0, top - 0.2, 0]),
    [0, 1, 2, 3].map((seed) => {
      const foot: Point3 = [rng.range(-0.8, 0.8), top - 0.2, rng.range(-0.8, 0.8)];
      const tip: Point3 = [rng.range(-1.4, 1.4), top + 1.6 + 0.5 * seed, rng.range(-1.4, 1.4)];
      return iceCrystal(foot, tip, 0.4, { glow: 0.5, paint: { seed, hi: 0xe8fbff } });
    }),
    frostFlame([0, top - 0.1, 0], 2.2),
    Array.from({ length: 6 }, (_, k) => {
      const bearing = rng.range(-1.2, 2.2);
      const out = rng.range(4.2, 6.5);
      const block = boxGeo(rng.range(0.9, 1.6), rng.range(0.6, 1), rng.range(0.8, 1.3));
      const rot: Point3 = [rng.range(-0.3, 0.3), rng.range(0, 3), rng.range(-0.3, 0.3)];
      return stonePart(block, [out * Math.sin(bearing), 0.35, out * Math.cos(bearing)], 7 * k, { ...SNOWY, rot });
    }),
    towerCrack(),
  ];
}

export function watchTower(rng: Rng, variant: number): PartList {
  // Zero gives the tall tower with a beacon and five windows; a nonzero variant gives the ruin
  // with three, whose highest window at y 10.6 stays below the broken edge.
  const top = variant ? 13.5 : 18.5;
  return [
    stonePart(cylGeo(3.5, 3.9, 2.2, 10), [0, 1.1, 0], variant, { foot: 1.4, ...SNOWY }),
    stonePart(cylGeo(2.7, 3.15, top - 2.2, 10), [0, 2.2 + (top - 2.2) / 2, 0], variant + 3, { foot: 4 }),
    [6.5, 11].map((y) => stonePart(cylGeo(3.1 - 0.025 * y, 3.15 - 0.025 * y, 0.4, 10), [0, y, 0], y, LIT)),
    shapePart(boxGeo(1.5, 2.6, 0.5), opening, [0, 2.2, 3.35]),
    timberPart(boxGeo(1.2, 2.3, 0.2), [0, 2.05, 3.5], variant),
    [0, 1, 2].map((k) => stonePart(boxGeo(2.2, 0.3, 0.6), [0, 0.15 + 0.3 * k, 4.6 - 0.5 * k], k, LEDGE)),
    // Windows climb with the stairs inside.
    Array.from({ length: variant ? 3 : 5 }, (_, k) => {
      const bearing = 0.8 + 1.9 * k;
      const y = 5 + 2.8 * k;
      // Shrinks with height to follow the tapering shaft, so the windows neither float nor sink.
      // The bearing doubles as yaw, which turns them outward.
      const r = 3.05 - 0.022 * y;
      return litWindow([r * Math.sin(bearing), y, r * Math.cos(bearing)], 0.55, 1.5, bearing);
    }),
    variant ? towerRuin(rng, top) : towerBeacon(rng, top),
    snowHeap(rng, 2.2, 1.4, 0.8, [-2.8, 0, 2.6], 0.5, 7),
    snowHeap(rng, 2, 1.2, 0.7, [3.2, 0, -1.4], 1.2, 7),
  ];
}

const { L: BRIDGE_LENGTH, H: BRIDGE_RISE } = GIANT_BRIDGE_DECK;
const BRIDGE_REACH = BRIDGE_LENGTH / 2;
/**
 * A parabola: 1.6 in the middle, 1.2 at x 4, and level at 0 from x 8 outward.
 */
const deckY = (x: number): number => (Math.abs(x) < BRIDGE_REACH ? BRIDGE_RISE * (1 - (x / BRIDGE_REACH) ** 2) : 0);
/**
 * The angle of deckY's slope, for turning pieces to lie along it: at x 4 the slope is -0.2. It has
 * no cut-off at the ends, so it suits x within the reach.
 */
const deckTilt = (x: number): number => Math.atan((-2 * BRIDGE_RISE * x) / BRIDGE_REACH ** 2);

/** The opening under the deck, from its right foot over to its left. */
function bridgeArch(): Point2[] {
  // Radius of the circle through both feet, 6.8 from the middle, with a rise of 4: (46.24 + 16) /
  // 8 = 7.78. The crown comes out at y 1, below the deck stones, whose underside is at 1.2 there.
  const radius = (6.8 ** 2 + 16) / 8;
  return Array.from({ length: 13 }, (_, k): Point2 => {
    const x = 6.8 - (13.6 * k) / 12;
    // The feet are set to -3 outright, so rounding cannot lift them off the base line.
    return [x, k % 12 ? -3 + Math.sqrt(radius ** 2 - x * x) - (radius - 4) : -3];
  });
}

function bridgeSide(rng: Rng, s: number): PartList {
  const z = 3.25 * s;
  return [
    Array.from({ length: 8 }, (_, k) => {
      // Each wall piece ends where the next begins, so the straight pieces follow the curve
      // unbroken; the snow cap at a covers the joint.
      const [a, b] = [-7.4 + (14.8 * k) / 8, -7.4 + (14.8 * (k + 1)) / 8];
      const wall = { d: 0.5, paint: summitStonePainter(k + 3 * s, { snowAt: 0.45 }) };
      return [
        boxSpan([a, deckY(a) + 0.55, z], [b, deckY(b) + 0.55, z], 1, stone, wall),
        snowPart(boxGeo(0.6, 0.12, 0.7), [a, deckY(a) + 1.1, z], k, { rot: [0, 0, deckTilt(a)] }),
      ];
    }),
    [-4, 0, 4].map((x) => stonePart(boxGeo(0.75, 1.6, 0.75), [x, deckY(x) + 0.8, z], x + s, LEDGE)),
    mirrored((e) => [
      stonePart(boxGeo(1.5, 3, 1.5), [8.3 * e, 1.5, z + 0.3 * s], e + s + 7, { foot: 1 }),
      stonePart(boxGeo(1.8, 0.35, 1.8), [8.3 * e, 3.15, z + 0.3 * s], e - s, LEDGE),
      frostBrazier([8.3 * e, 3.3, z + 0.3 * s]),
      snowHeap(rng, 1.6, 1, 0.6, [9 * e, 0, z + s], 0, 7),
    ]),
    Array.from({ length: 8 }, (_, k) => {
      const x = -5.5 + 1.6 * k + rng.range(-0.3, 0.3);
      return iciclePart(x, deckY(x) - 0.25, 3.52 * s, rng.range(0.5, 1.4), 0.1);
    }),
  ];
}

export function giantStoneBridge(rng: Rng): PartList {
  const arch = bridgeArch();
  // Runs left to right along the deck, then back under it. This works because bridgeArch goes from
  // right to left; reversing it would make the outline cross itself.
  const side: Point2[] = [
    [-8.6, -3],
    ...Array.from({ length: 11 }, (_, k): Point2 => {
      const x = -8.6 + (17.2 * k) / 10;
      return [x, deckY(x) - 0.12];
    }),
    [8.6, -3],
    ...arch,
  ];
  // Used for a solid that fills the arch between the two side walls. Its ends lie 0.6 behind their
  // outer faces, so dark colours and no snow make it read as a shadowed opening.
  const shade = { dark: 0x161c27, light: 0x2c3444, snow: 0 };
  return [
    Array.from({ length: 14 }, (_, k) => {
      const x = -BRIDGE_REACH + (BRIDGE_LENGTH * (k + 0.5)) / 14;
      const look = { ...LIT, snowAt: 0.4, tone: k % 2 ? 0.95 : 1.04, rot: [0, 0, deckTilt(x)] } as const;
      return stonePart(boxGeo(BRIDGE_LENGTH / 14 - 0.04, 0.5, 6.4), [x, deckY(x) - 0.15, 0], 1.3 * k, look);
    }),
    mirrored((s) => stonePart(extrudeGeo(side, 0.8), [0, 0, 3.1 * s], s + 5, SNOWY)),
    stonePart(extrudeGeo(arch, 5.8), [0, 0, 0], 9, shade),
    mirrored((s) => bridgeSide(rng, s)),
    runeGlyph(3, 0.8, [0, deckY(0) - 0.85, 3.53]),
    runeGlyph(5, 0.8, [0, deckY(0) - 0.85, -3.53], Math.PI),
  ];
}
