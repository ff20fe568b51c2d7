/*
 * Builds the parts of the trunkless body: torso, legs and tail, with the fur, snow, ice, flags and
 * arrows on them. Four overlapping ellipsoids form the torso, and their coat is laid over them in
 * rows. Everything on the back is placed by fixed points that were fitted to these ellipsoids, so
 * a change of shape means moving them as well. The joint functions serve both the meshes here and
 * the skeleton. One generator, carried in the pelt, is drawn from in call order, so the order of
 * the parts affects how they look.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import {
  ballGeo,
  cylGeo,
  extrudeGeo,
  facetGeo,
  noisyRock,
  type Point2,
  torusArcGeo,
} from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import type { Rng } from '../../../../art/models/shapes/noise';
import { coneSpan, cylSpan, limbChain } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { type Ellipsoid, orientedLeaf, shadePainter, skinPainter } from '../kit';
import { sideName } from '../motion';
import { type FurRow, furRings, furRows, hangingIce, otherSide, type Pelt } from './fur';
import {
  BANNER,
  BANNER_BASE,
  crystal,
  FUR,
  FUR_DARK,
  FUR_LIGHT,
  FUR_MID,
  FUR_PALE,
  furBody,
  furPaint,
  lock,
  METAL,
  ROPE,
  SKIN,
  SNOW_SHADE,
  WRINKLE,
} from './mamutcoat';

/** The mammoth's back with all that hunters left on it, its legs and its tail. */

const POLE = 0x8c6642;
const POLE_DARK = 0x5a3e2a;
const PENNANT = 0xe4a834;
const PENNANT_BASE = 0x9a5a1c;
const RIBBON = 0x63ccd2;
const RIBBON_BASE = 0x1f5a6e;
const TOENAIL = 0xdccfba;

/**
 * The HUMP is the highest of the four, with its top at 3.15 + 0.98 = 4.13. The harness peak at
 * 4.14 and the tallest ridge entry at 4.12 depend on that height.
 */
const BODY: Ellipsoid = { centre: [0, 2.75, -0.35], radii: [1.15, 0.92, 1.5] };
const HUMP: Ellipsoid = { centre: [0, 3.15, 0.6], radii: [0.95, 0.98, 0.85] };
const FLANKS: Ellipsoid = { centre: [0, 2.6, 0.2], radii: [1.14, 1, 1.2] };
const RUMP: Ellipsoid = { centre: [0, 2.5, -1.25], radii: [1, 0.82, 0.9] };

/**
 * These points are bone pivots as well as the ends of the leg meshes. If the two differed, a limb
 * would turn about a point beside its joint. HIP_REACH in the creature's definition also rests on
 * the hip: its z of -1.2 lies 1.15 behind the body bone at -0.05.
 */
export const shoulder = (s: 1 | -1): Point3 => [0.8 * s, 2, 0.86];
export const knee = (s: 1 | -1): Point3 => [0.78 * s, 1.15, 0.9];
export const hip = (s: 1 | -1): Point3 => [0.74 * s, 1.95, -1.2];
export const hock = (s: 1 | -1): Point3 => [0.72 * s, 1.05, -1.25];
export const TAIL: Point3 = [0, 2.95, -2.02];

const { PI } = Math;

/**
 * Azimuth 0 points ahead and PI / 2 to the +x side, so the arc from 0.75 to 2.4 covers one flank
 * around its middle. The other flank gets the same rows through otherSide.
 */
const FLANK_ROWS: readonly FurRow[] = [
  [0.78, 4, 0.75, 2.4, 0.8, 0.64, FUR_LIGHT, FUR],
  [0.42, 5, 0.75, 2.4, 0.95, 0.68, FUR_MID, FUR],
  [0.06, 6, 0.75, 2.4, 1, 0.68, FUR_PALE, FUR_DARK],
  [-0.3, 6, 0.75, 2.4, 1.05, 0.66, FUR_MID, FUR_DARK],
  [-0.62, 5, 0.75, 2.4, 1, 0.62, FUR, FUR_DARK],
];

/**
 * Where an arc runs from some angle a to 2 * PI - a, it leaves a gap towards the head, at the end
 * where the next ellipsoid overlaps. The lower rows of BODY go from -PI to PI, right round.
 */
function coat(pelt: Pelt): PartList {
  const down: Point3 = [0, -1, -0.18];
  return [
    furRows(pelt, BODY, down, [
      [0.75, 8, 0.9, 2 * PI - 0.9, 0.8, 0.64, FUR_LIGHT, FUR],
      [0.42, 12, 0.6, 2 * PI - 0.6, 0.95, 0.68, FUR_MID, FUR],
      [0.06, 14, -PI, PI, 1, 0.68, FUR_MID, FUR_DARK],
      [-0.3, 14, -PI, PI, 1.05, 0.66, FUR_PALE, FUR_DARK],
      [-0.62, 12, -PI, PI, 1, 0.62, FUR_MID, FUR_DARK],
    ]),
    furRows(pelt, FLANKS, down, [...FLANK_ROWS, ...otherSide(FLANK_ROWS)]),
    furRows(pelt, RUMP, down, [
      [0.78, 7, 1, 2 * PI - 1, 0.75, 0.62, FUR_LIGHT, FUR],
      [0.42, 10, 1, 2 * PI - 1, 0.9, 0.66, FUR_MID, FUR],
      [0.06, 11, 1, 2 * PI - 1, 1, 0.66, FUR_MID, FUR_DARK],
      [-0.3, 11, 1, 2 * PI - 1, 1.05, 0.64, FUR_PALE, FUR_DARK],
      [-0.62, 10, 1, 2 * PI - 1, 0.95, 0.6, FUR_MID, FUR_DARK],
    ]),
    furRows(
      pelt,
      HUMP,
      [0, -1, -0.3],
      [
        [0.95, 5, -PI, PI, 0.55, 0.56, FUR_LIGHT, SNOW_SHADE],
        [0.5, 9, 0.5, 2 * PI - 0.5, 0.75, 0.62, FUR_LIGHT, FUR],
        [0.12, 10, 0.5, 2 * PI - 0.5, 0.85, 0.64, FUR_MID, FUR],
      ],
    ),
  ];
}

/**
 * The lump is sunk by 0.34 * size so that it beds into the fur: at size 0.55 its centre lies 0.19
 * under the given point. The seed changes only the paint, while shape and turn come from the
 * generator, whose draws must keep their order.
 */
function snow(rng: Rng, seed: number, pos: Point3, size: number): ShapePart {
  const geo = noisyRock(0.72 * size, rng, { jitter: 0.34, squash: 0.78 });
  const rot: Point3 = [0, rng.range(0, 6), 0];
  const paint = skinPainter(FUR_LIGHT, SNOW_SHADE, { seed, lo: -0.3, hi: 0.5 });
  return { geo, color: FUR_LIGHT, pos: addScaled(pos, [0, -0.34 * size, 0]), rot, paint };
}

/** Clusters along the back, from its hump to its tail. */
const RIDGE = [
  { z: 1.05, y: 3.98, length: 0.42, radius: 0.075, x: 0.03 },
  { z: 0.82, y: 4.1, length: 0.62, radius: 0.105, x: -0.04 },
  { z: 0.55, y: 4.12, length: 0.7, radius: 0.12, x: 0.05 },
  { z: 0.26, y: 4.06, length: 0.6, radius: 0.105, x: -0.03 },
  { z: -0.02, y: 3.92, length: 0.5, radius: 0.09, x: 0.04 },
  { z: -0.3, y: 3.76, length: 0.44, radius: 0.08, x: -0.05 },
  { z: -0.6, y: 3.64, length: 0.4, radius: 0.075, x: 0.03 },
  { z: -0.9, y: 3.56, length: 0.36, radius: 0.07, x: -0.03 },
  { z: -1.2, y: 3.45, length: 0.32, radius: 0.062, x: 0.04 },
  { z: -1.5, y: 3.32, length: 0.28, radius: 0.055, x: -0.02 },
  { z: -1.78, y: 3.12, length: 0.22, radius: 0.05, x: 0.02 },
] as const;

/**
 * Each entry gives one tall crystal and two thinner ones beside it, rooted 0.14 and 0.2 below the
 * listed height so that no gap shows. The entry at z 0.55 runs from y 3.98 to 4.82 and leans back
 * by 0.32 * 0.7 = 0.22. The sign of x alternates along the back, and the factor 2.5 spreads the
 * tips to either side.
 */
const ridge = (): PartList =>
  RIDGE.map(({ x, y, z, length, radius }) => [
    crystal([x, y - 0.14, z], [2.5 * x, y + length, z - 0.32 * length], radius, 0.8),
    crystal([x + 0.2, y - 0.2, z + 0.1], [x + 0.38, y + 0.5 * length, z - 0.02], 0.62 * radius, 0.8, { seg: 4 }),
    crystal([x - 0.2, y - 0.2, z - 0.1], [x - 0.4, y + 0.42 * length, z - 0.24], 0.56 * radius, 0.8, { seg: 4 }),
  ]);

/**
 * Listed heights are a middle mark: the ice starts 0.3 above and ends 0.12 below it, or 0.24 below
 * for odd indices. The second one thus runs from 1.72 down to 1.18.
 */
const BELLY_ICE: readonly Point3[] = [
  [0.7, 1.5, 0.9],
  [-0.75, 1.42, 0.3],
  [0.8, 1.45, -0.5],
  [-0.7, 1.5, -1],
  [0.3, 1.38, 0.2],
  [-0.2, 1.36, -0.7],
];

/** Hangs from its top edge, so its lower one flutters. */
function banner(outline: readonly Point2[], color: number, to: number, pos: Point3, rot: Point3): ShapePart {
  return { geo: extrudeGeo(outline, 0.035), color, to, pos, rot, wind: [0.8, 0] };
}

function ropeRing(radius: number, tube: number, pos: Point3, rot: Point3): ShapePart {
  return { geo: torusArcGeo(radius, tube, PI * 2, 6), color: ROPE, pos, rot };
}

/**
 * The top edge lies on y = 0 and the cloth goes down from there, so the position given to the
 * banner is that of its upper edge. The uneven points at the bottom make the torn hem.
 */
const WAR_BANNER: readonly Point2[] = [
  [-0.36, 0],
  [0.36, 0],
  [0.36, -0.82],
  [0.22, -1.08],
  [0.1, -0.84],
  [-0.03, -1.12],
  [-0.17, -0.86],
  [-0.3, -1],
  [-0.36, -0.7],
];

/**
 * This one is fixed at its short side on x = 0 and runs out to x = 0.7, so its position is where
 * it meets the pole.
 */
const PENNANT_OUTLINE: readonly Point2[] = [
  [0, 0],
  [0, -0.3],
  [0.3, -0.28],
  [0.62, -0.42],
  [0.5, -0.2],
  [0.7, -0.06],
  [0.34, -0.04],
];

/**
 * The banner's turn copies the slant of its crossbar, which over 0.8 in x rises 0.06 and goes back
 * 0.12: about 0.07 around z and 0.15 around y. The flattened emblem has the same turn so that it
 * lies along the cloth. If the bar moves, all three must follow.
 */
const flags = (): PartList => [
  cylSpan([-0.25, 3.55, -0.45], [-0.55, 4.72, -1.2], 0.05, POLE, { seg: 5, paint: shadePainter(0.15, 3) }),
  cylSpan([-0.92, 4.5, -1.02], [-0.12, 4.56, -1.14], 0.035, POLE_DARK, { seg: 5 }),
  coneSpan([-0.55, 4.72, -1.2], [-0.6, 4.9, -1.32], 0.05, METAL, { seg: 4 }),
  banner(WAR_BANNER, BANNER, BANNER_BASE, [-0.52, 4.5, -1.1], [0.12, 0.15, 0.07]),
  {
    geo: facetGeo(0.15),
    color: 0xf3f7fb,
    pos: [-0.52, 4.08, -1.1],
    rot: [0.12, 0.15, 0.07],
    scale: [0.9, 1.4, 0.2],
    wind: 0.3,
  },
  ropeRing(0.07, 0.022, [-0.5, 4.52, -1.08], [0.3, 0.2, 0]),
  cylSpan([0.5, 3.72, 0.25], [1.05, 4.6, -0.2], 0.042, POLE, { seg: 5, paint: shadePainter(0.15, 5) }),
  coneSpan([1.05, 4.6, -0.2], [1.12, 4.7, -0.26], 0.042, POLE_DARK, { seg: 4 }),
  banner(PENNANT_OUTLINE, PENNANT, PENNANT_BASE, [0.98, 4.5, -0.15], [0.1, 1.9, 0.5]),
  ropeRing(0.06, 0.02, [0.9, 4.36, -0.08], [0.9, 0.3, 0.5]),
];

/**
 * The ribbons and the cord start on the pole itself: at x -1.5 the pole passes y 3.72 and z -0.44,
 * just where the first ribbon begins. They don't follow by themselves if the pole's ends change.
 */
const poles = (): PartList => [
  cylSpan([-0.95, 3.2, -0.2], [-1.75, 3.95, -0.55], 0.04, POLE, { seg: 5, paint: shadePainter(0.15, 7) }),
  { geo: cylGeo(0.05, 0.05, 0.1, 5), color: METAL, pos: [-1.72, 3.92, -0.535], rot: [0.3, 0, 0.8] },
  cylSpan([-1.2, 3.44, -0.3], [-1.26, 3.1, -0.26], 0.014, ROPE, { seg: 4, wind: [0, 0.3] }),
  orientedLeaf([-1.5, 3.72, -0.44], [-1.6, 3.3, -0.3], 0.2, RIBBON, [-1, 0.3, 0.4], {
    to: RIBBON_BASE,
    wind: [0, 0.6],
    d: 0.03,
  }),
  orientedLeaf([-1.52, 3.74, -0.46], [-1.78, 3.44, -0.62], 0.16, 0x3f9aa6, [-0.4, 0.5, -1], {
    to: RIBBON_BASE,
    wind: [0, 0.7],
    d: 0.03,
  }),
  cylSpan([0.42, 3.22, -1.45], [0.78, 3.8, -1.85], 0.04, POLE_DARK, { seg: 5 }),
  coneSpan([0.78, 3.8, -1.85], [0.84, 3.9, -1.9], 0.04, POLE, { seg: 4 }),
];

/**
 * The first point of each pair lies inside BODY, so the shaft seems to stick in the hide. The
 * second is the feathered end.
 */
const ARROWS: readonly (readonly [Point3, Point3])[] = [
  [
    [0.95, 3, 0.05],
    [1.5, 3.45, -0.1],
  ],
  [
    [1, 2.8, -0.2],
    [1.58, 3.15, -0.42],
  ],
  [
    [0.92, 3.1, -0.4],
    [1.4, 3.6, -0.66],
  ],
];

const arrows = (): PartList =>
  ARROWS.map(([from, to]) => {
    // The feathers cover the last 28 percent of the shaft and reach slightly past its end. Two
    // leaves with different up vectors cross each other, so they can be seen from the side as well
    // as from above.
    const fletching = (up: Point3): ShapePart =>
      orientedLeaf(lerpPoint(from, to, 0.72), addScaled(to, [0.02, 0.03, 0]), 0.13, 0xf0f0e8, up, {
        to: 0x9a2430,
        d: 0.012,
      });
    return [cylSpan(from, to, 0.018, POLE, { seg: 4 }), fletching([0, 0.3, 1]), fletching([1, 0.3, 0])];
  });

/**
 * Passes over the hump from one flank to the other, just outside the ellipsoids. The small ball in
 * body() is the knot and hangs 0.04 below the last point.
 */
const HARNESS: readonly Point3[] = [
  [-1.05, 3.2, 0.3],
  [-0.6, 3.92, 0.34],
  [0, 4.14, 0.36],
  [0.62, 3.9, 0.34],
  [1.08, 3.15, 0.3],
  [1.12, 2.6, 0.36],
];

/**
 * The coat and the four snow lumps draw from the pelt's generator, and head and legs draw after
 * them. A lump added in between therefore also changes the shapes that follow.
 */
export const body = (pelt: Pelt): PartList => [
  furBody(BODY, 1),
  furBody(HUMP, 2, 1),
  furBody(FLANKS, 3),
  furBody(RUMP, 4),
  { geo: ballGeo(1, 1), color: FUR_DARK, pos: [0, 2, -0.25], scale: [0.95, 0.7, 1.35], paint: furPaint(40, 0) },
  coat(pelt),
  snow(pelt.rng, 5, [0.15, 3.98, 0.1], 0.55),
  snow(pelt.rng, 6, [-0.2, 3.62, -0.55], 0.62),
  snow(pelt.rng, 7, [0.12, 3.4, -1.15], 0.55),
  snow(pelt.rng, 8, [-0.35, 3.92, 0.75], 0.4),
  ridge(),
  BELLY_ICE.map(([x, y, z], i) => hangingIce([x, y + 0.3, z], [x, y - 0.12 - 0.12 * (i % 2), z], 0.05)),
  flags(),
  poles(),
  arrows(),
  limbChain(HARNESS, 0.035, 0.03, ROPE, { seg: 4 }),
  { geo: ballGeo(0.07, 0), color: ROPE, pos: [1.12, 2.56, 0.36] },
];

/**
 * The sole is 0.34 high and centred at 0.17, so it stands exactly on y = 0. The toenails fan out
 * at 0.55 * k radians from straight ahead: k = 0.4 puts one 0.09 aside and 0.44 ahead of the given
 * z.
 */
const foot = (x: number, z: number): PartList => [
  { geo: cylGeo(0.4, 0.47, 0.34, 9), color: SKIN, to: WRINKLE, pos: [x, 0.17, z + 0.02] },
  [-1.2, -0.4, 0.4, 1.2].map((k) => ({
    geo: ballGeo(0.11, 0),
    color: TOENAIL,
    pos: [x + 0.43 * Math.sin(0.55 * k), 0.1, z + 0.02 + 0.43 * Math.cos(0.55 * k)] as Point3,
    scale: [1, 1.1, 0.6] as Point3,
  })),
];

/**
 * Upper and lower leg are separate groups because each follows its own bone. The ball at the knee
 * or hock belongs to the lower one and is slightly thicker than the leg ends that meet there, 0.38
 * against 0.37 and 0.36, so a bent joint shows no gap.
 */
export function legs(pelt: Pelt, s: 1 | -1): PartList {
  const side = sideName(s);
  const upper = { rings: 3, count: 8, length: 0.6, width: 0.46 };
  const lower = { rings: 3, count: 8, span: 0.75 };
  return [
    boneGroup(`on${side}Ust`, [
      { geo: ballGeo(1, 1), color: FUR, pos: shoulder(s), scale: [0.5, 0.78, 0.56], paint: furPaint(50 + s, 0) },
      cylSpan([0.78 * s, 1.9, 0.87], knee(s), 0.43, FUR, { r1: 0.37, seg: 8, paint: furPaint(52 + s, 0) }),
      furRings(pelt, [0.79 * s, 2.3, 0.87], knee(s), 0.52, 0.42, upper),
    ]),
    boneGroup(`on${side}Alt`, [
      { geo: ballGeo(0.38, 1), color: FUR, pos: knee(s), paint: furPaint(54 + s, 0) },
      cylSpan(knee(s), [0.78 * s, 0.25, 0.88], 0.36, FUR, { r1: 0.4, seg: 8, paint: furPaint(56 + s, 0) }),
      furRings(pelt, knee(s), [0.78 * s, 0.2, 0.88], 0.39, 0.44, { ...lower, length: 0.42, width: 0.42 }),
      foot(0.78 * s, 0.88),
    ]),
    boneGroup(`arka${side}Ust`, [
      { geo: ballGeo(1, 1), color: FUR, pos: hip(s), scale: [0.5, 0.82, 0.64], paint: furPaint(60 + s, 0) },
      cylSpan([0.72 * s, 1.85, -1.2], hock(s), 0.45, FUR, { r1: 0.35, seg: 8, paint: furPaint(62 + s, 0) }),
      furRings(pelt, [0.73 * s, 2.25, -1.2], hock(s), 0.52, 0.4, upper),
    ]),
    boneGroup(`arka${side}Alt`, [
      { geo: ballGeo(0.36, 1), color: FUR, pos: hock(s), paint: furPaint(64 + s, 0) },
      cylSpan(hock(s), [0.72 * s, 0.25, -1.2], 0.34, FUR, { r1: 0.38, seg: 8, paint: furPaint(66 + s, 0) }),
      furRings(pelt, hock(s), [0.72 * s, 0.2, -1.2], 0.37, 0.42, { ...lower, length: 0.4, width: 0.4 }),
      foot(0.72 * s, -1.2),
    ]),
  ];
}

/**
 * The tail starts at the pivot of its bone. Its tuft begins at y 2.2, above the end of the stem at
 * 2.1, which hides the cut end, and the middle lock hangs 0.1 lower than its neighbours.
 */
export const tail = (): PartList => [
  cylSpan(TAIL, [0, 2.1, -2.34], 0.1, FUR, { r1: 0.06 }),
  [-0.1, 0, 0.1].map((x, i) =>
    lock([0.4 * x, 2.2, -2.3], [1.6 * x, 1.6 - 0.1 * (i % 2), -2.42], 0.26, [0, 0, -1], FUR_MID, FUR_DARK),
  ),
  lock([0, 2.95, -2], [0, 2.5, -2.3], 0.4, [0, 0.3, -1], FUR, FUR_DARK),
  hangingIce([0, 2.16, -2.34], [0.04, 1.86, -2.5], 0.04, { belt: 0.15 }),
];
