/*
 * Assembles what people left in a cave: a timber frame, a length of track, a lantern on a post and
 * a camp. Most coordinates are literals chosen so that pieces touch, with rng adding small shifts
 * and shaping the rocks, so moving one piece usually means moving those that rest on it. Variant
 * flags swap or drop pieces, and null or false in a list marks a gap. The small helpers return
 * parts already in the coordinates of the finished model.
 */
import { TAU } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  boxGeo,
  coneGeo,
  cylGeo,
  extrudeGeo,
  facetGeo,
  type Point2,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { boxSpan, cylSpan, mirrored, radial, shapePart } from '../shapes/parts';
import { CAVE_COLORS, caveRockPainter, caveRockPart, floorPatchGeo } from './cave-kit';
import { latticeGeo, pushFacingTri, tubePart } from './loft';

/** What miners and explorers left underground: props, rails, lanterns and a camp. */

const { canvas, canvasDark, iron, lamp, lampGlow, rope, rust, steel, timber, timberDark, timberLight } = CAVE_COLORS;
const PLANK = 0xa07e56;
const RED = 0xc83a2a;

function hangingLamp(): ShapePart[] {
  return [
    cylSpan([1.38, 2.2, 0.17], [1.38, 2, 0.24], 0.012, iron, { seg: 3 }),
    shapePart(boxGeo(0.14, 0.18, 0.14), lamp, [1.38, 1.88, 0.26], undefined, { glow: 1 }),
    shapePart(coneGeo(0.12, 0.08, 4), iron, [1.38, 2, 0.26], [0, 0.78, 0]),
  ];
}

/** A timber gallery frame in the xy plane; the second one gives way. */
export function mineScaffold(rng: Rng, variant: number): PartList {
  const broken = variant === 1;
  // How far the middle of the top beam drops. The beam halves, the glowing cross and the planks
  // read it together, so they sink as one.
  const sag = broken ? 0.22 : 0;
  const grain = (k: number): { paint: VertexPainter } => ({ paint: noisePainter(0.16, k) });
  const beam = { d: 0.36, to: timber };
  // The beam is 0.36 deep, so its face lies at 0.18; a strip 0.02 thick centred on 0.19 rests
  // flush against it. Two calls with opposite angles make the X.
  const cross = (angle: number): ShapePart =>
    shapePart(boxGeo(0.5, 0.04, 0.02), lamp, [0, 3.17 - sag, 0.19], [0, 0, angle], { glow: 0.5 });
  const bar = (angle: number): ShapePart => shapePart(boxGeo(0.62, 0.07, 0.02), RED, [-1.55, 1.5, 0.2], [0, 0, angle]);
  return [
    mirrored((s) => {
      const lean = broken && s < 0 ? 0.12 : 0.03;
      // Lean is inward shift per unit of height: 0.03 puts the head at 1.46 from the middle, while
      // the left post of the broken frame, with 0.12, ends at 1.17.
      const head: Point3 = [s * (1.55 - 3.15 * lean), 3.15, 0];
      return [
        boxSpan([1.55 * s, -0.1, 0], head, 0.3, timber, { to: timberDark, ...grain(s + 2) }),
        caveRockPart(rng, 0.38, 0.32, 0.36, [1.8 * s, 0.08, 0.3], { paint: { cap: 0.95 } }),
        caveRockPart(rng, 0.3, 0.26, 0.3, [1.65 * s, 0.06, -0.35], { paint: { cap: 0.95 } }),
        !(broken && s > 0) &&
          boxSpan([1.5 * s, 2.3, 0], [0.8 * s, 3.03, 0], 0.16, timberLight, { to: timber, ...grain(s + 5) }),
        shapePart(boxGeo(0.36, 0.08, 0.36), iron, [1.53 * s, 2.85, 0]),
      ];
    }),
    boxSpan([-2, 3.2, 0], [0, 3.2 - sag, 0], 0.34, timberLight, { ...beam, ...grain(1) }),
    boxSpan([0, 3.2 - sag, 0], [2, 3.2, 0], 0.34, timberLight, { ...beam, ...grain(3) }),
    Array.from({ length: 6 }, (_, k) => {
      const x = -1.6 + 0.64 * k + rng.range(-0.05, 0.05);
      // Leaves a gap near x = 0.96. The draw for x has already been made, but the four that follow
      // are skipped, which shifts the numbers for later parts.
      if (broken && k === 4) return null;
      const plank = boxGeo(0.26, 0.06, rng.range(1.5, 1.9));
      // Follows the two sloping beam halves, which are lowest at x = 0 and unsagged at 2 to either
      // side. With a sag of 0.22, a plank at x = 1.6 drops 0.044 and one at x = 0.32 drops 0.185.
      const at: Point3 = [x, 3.42 - sag * (1 - Math.abs(x) / 2), rng.range(-0.08, 0.08)];
      const turn: Point3 = [rng.range(-0.04, 0.04), rng.range(-0.08, 0.08), 0];
      return shapePart(plank, k % 2 ? timberLight : PLANK, at, turn, grain(3 * k));
    }),
    cross(0.6),
    cross(-0.6),
    broken
      ? [
          boxSpan([0.6, 0.08, 0.7], [1.4, 0.12, 0.35], 0.15, timber, grain(9)),
          caveRockPart(rng, 0.45, 0.3, 0.4, [0.8, 0.05, -0.6], { paint: { cap: 0.9 } }),
          caveRockPart(rng, 0.3, 0.22, 0.28, [-0.3, 0.04, -0.8]),
          caveRockPart(rng, 0.2, 0.16, 0.2, [0.35, 0.04, -0.3]),
          shapePart(boxGeo(0.6, 0.4, 0.04), timberLight, [-1.55, 1.5, 0.17], [0, 0, 0.05], grain(4)),
          bar(0.55),
          bar(-0.55),
        ]
      : [hangingLamp(), shapePart(torusArcGeo(0.16, 0.04, TAU, 8), rope, [-1.35, 1.3, 0.2])],
  ];
}

const SLEEPERS = [-0.75, -0.25, 0.25, 0.75] as const;

/** A piece of track along x; the second one is old. */
export function mineRail(rng: Rng, variant: number): PartList {
  const old = variant === 1;
  // A grid point of the gravel bed: i = 0 to 4 runs along x from -1.03 to 1.03 and k = 0 to 2
  // across it. The middle row is raised by 0.05, and odd i push the edges out from 0.62 to 0.651
  // to roughen the outline.
  const bed = (i: number, k: number): Point3 => [
    -1.03 + 0.515 * i,
    k === 1 ? 0.05 : 0,
    0.62 * (k - 1) * (i % 2 ? 1.05 : 1),
  ];
  const ballast = { dark: 0x3a3836, mid: 0x5a5650, light: 0x7a766e, top: 0x6a665e, cap: 0.3 };
  const rail = old ? { color: 0x9a7a62, to: rust } : { color: 0xb4bac4, to: 0x4a4e58 };
  const wood = (k: number): Partial<ShapePart> => ({ to: 0x2e241c, paint: noisePainter(0.2, k) });
  const sleeper = 0x4a382a;
  return [
    { geo: latticeGeo(4, 2, bed, [0, 1, 0]), color: 0x5a5650, paint: caveRockPainter(7 * variant, ballast) },
    SLEEPERS.map((x, a) => {
      // The third sleeper of the old track is broken in two. Each half still lies under one rail,
      // at z = -0.34 or 0.34, with a gap between them.
      if (old && a === 2)
        return [
          shapePart(boxGeo(0.17, 0.07, 0.5), sleeper, [x, 0.07, -0.26], [0, 0.12, 0], { paint: noisePainter(0.2, 2) }),
          shapePart(boxGeo(0.17, 0.07, 0.4), sleeper, [x + 0.08, 0.07, 0.36], [0.1, -0.3, 0], {
            paint: noisePainter(0.2, 5),
          }),
        ];
      // The top of a sleeper is at 0.07 + 0.035 = 0.105, which is also the underside of the rails,
      // so a change to either height or thickness must be matched in the other.
      return shapePart(boxGeo(0.18, 0.07, 1.02), sleeper, [x, 0.07, 0], [0, rng.range(-0.06, 0.06), 0], wood(a));
    }),
    mirrored((s) => ({ geo: boxGeo(2.04, 0.07, 0.07), ...rail, pos: [0, 0.14, 0.34 * s] as const })),
    SLEEPERS.map((x) => mirrored((s) => shapePart(boxGeo(0.05, 0.04, 0.05), iron, [x, 0.12, 0.42 * s]))),
    old && [
      caveRockPart(rng, 0.14, 0.1, 0.12, [0.4, 0.05, 0.65]),
      caveRockPart(rng, 0.1, 0.08, 0.1, [-0.6, 0.04, -0.62]),
    ],
  ];
}

const ARROW: readonly Point2[] = [
  [0, 0],
  [0.55, 0],
  [0.7, 0.11],
  [0.55, 0.22],
  [0, 0.22],
];

/**
 * Variant 0 gets an upright post with an arrow sign; other variants get a leaning one wedged in a
 * ring of five stones. Both come close enough to x = 0 at the top for the arm in mineLantern to
 * start inside the timber.
 */
function lanternPost(rng: Rng, variant: number): PartList {
  const wood = { to: timberDark, paint: noisePainter(0.12, variant + 1) };
  if (variant === 0)
    return [
      boxSpan([0, -0.1, 0], [0, 2.75, 0], 0.16, timber, wood),
      caveRockPart(rng, 0.32, 0.22, 0.3, [0.05, 0.05, 0.2], { paint: { cap: 0.95 } }),
      caveRockPart(rng, 0.26, 0.2, 0.24, [-0.2, 0.05, -0.18], { paint: { cap: 0.95 } }),
      shapePart(extrudeGeo(ARROW, 0.04), timberLight, [-0.08, 1.55, 0.1], [0, -0.4, 0], {
        paint: noisePainter(0.12, 4),
      }),
    ];
  return [
    boxSpan([0.05, -0.2, 0.05], [-0.06, 2.75, 0], 0.16, timber, wood),
    radial(
      5,
      (sin, cos, k) =>
        caveRockPart(rng, 0.3 - 0.06 * (k % 2), 0.24, 0.28, [0.35 * sin, 0.08, 0.35 * cos], { paint: { cap: 0.95 } }),
      0.4,
    ),
    caveRockPart(rng, 0.22, 0.18, 0.2, [0.02, 0.38, 0.05], { paint: { cap: 1 } }),
  ];
}

export function mineLantern(rng: Rng, variant: number): PartList {
  // Shared by chain, roof, lamp, cage and flame, which hang in one column below the arm. The arm
  // ends at 0.7, so a much larger value would leave the lantern hanging from nothing.
  const x = 0.62;
  const flame = { scale: [1, 1.6, 1], glow: 1 } as const;
  return [
    lanternPost(rng, variant),
    boxSpan([0, 2.6, 0], [0.7, 2.65, 0], 0.1, timberDark),
    boxSpan([0, 2.1, 0], [0.38, 2.62, 0], 0.07, timberDark),
    [0, 1, 2].map((k) =>
      shapePart(k % 2 ? boxGeo(0.02, 0.07, 0.05) : boxGeo(0.05, 0.07, 0.02), steel, [x, 2.55 - 0.07 * k, 0]),
    ),
    shapePart(coneGeo(0.17, 0.14, 4), iron, [x, 2.41, 0], [0, 0.78, 0]),
    shapePart(boxGeo(0.18, 0.24, 0.18), lamp, [x, 2.2, 0], undefined, { glow: 1, to: lampGlow }),
    radial(4, (sin, cos) => shapePart(boxGeo(0.03, 0.26, 0.03), iron, [x + 0.1 * sin, 2.2, 0.1 * cos]), 0.785),
    shapePart(boxGeo(0.22, 0.03, 0.22), iron, [x, 2.07, 0]),
    shapePart(facetGeo(0.045), 0xfff4d0, [x, 2.2, 0], undefined, flame),
  ];
}

/** Of the tent: along the ridge, across it, and height. */
type CanvasPoint = readonly [u: number, v: number, y: number];

const TENT_X = -1.3;
const TENT_Z = -0.9;
const RIDGE = 1.5;

/**
 * Maps tent coordinates to the model. The factor 1 - y / RIDGE narrows the width with height, so
 * both sides meet at the ridge whatever v is: [1, 1, 0] becomes [-0.1, 0, 0.25] and [1, 1, 1.5]
 * becomes [-0.1, 1.5, -0.9].
 */
const canvasPoint = ([u, v, y]: CanvasPoint): Point3 => [TENT_X + 1.2 * u, y, TENT_Z + 1.15 * v * (1 - y / RIDGE)];

/** A panel of the tent's cloth, a fan from its first corner. */
function tentPanel(outline: readonly CanvasPoint[], k: number): ShapePart {
  const triangles: Triangle[] = [];
  const [first, ...others] = outline.map(canvasPoint) as [Point3, ...Point3[]];
  // An outline of n corners gives n - 2 triangles, so two for the whole side and six for the torn
  // one; fewer than three corners give none.
  for (let i = 0; i + 1 < others.length; i++)
    pushFacingTri(triangles, first, others[i] as Point3, others[i + 1] as Point3, [TENT_X, -2, TENT_Z]);
  const paint: VertexPainter = (color, _, c) => {
    color.multiplyScalar(0.85 + 0.25 * valueNoise3(3 * c.x + k, 3 * c.y, 3 * c.z));
  };
  return { geo: trianglesGeometry(triangles), color: canvas, to: canvasDark, paint };
}

const WHOLE_SIDE: readonly CanvasPoint[] = [
  [-1, 1, 0],
  [1, 1, 0],
  [1, 1, RIDGE],
  [-1, 1, RIDGE],
];
/**
 * The side at v = -1, away from the campfire. Its lower edge climbs from the floor at u = -0.2 to
 * 1.2 at u = 1, which opens the hole.
 */
const TORN_SIDE: readonly CanvasPoint[] = [
  [-1, -1, 0],
  [-0.2, -1, 0],
  [-0.05, -1, 0.55],
  [0.25, -1, 0.7],
  [0.35, -1, 1.1],
  [1, -1, 1.2],
  [1, -1, RIDGE],
  [-1, -1, RIDGE],
];
const TORN_FLAP: readonly Point2[] = [
  [0, 0],
  [0.5, -0.05],
  [0.42, -0.55],
  [0.15, -0.8],
];
/**
 * A quarter turn lays the 0.9 base along z, from the middle of the tent at -0.9 out to 0, at the
 * end where x = -0.1. It therefore covers only one half of the entrance.
 */
const DOOR_FLAP: readonly Point2[] = [
  [0, 0],
  [0.9, 0],
  [0.45, 1.3],
];

function tent(): PartList {
  return [
    tentPanel(WHOLE_SIDE, 1),
    tentPanel(TORN_SIDE, 2),
    shapePart(extrudeGeo(TORN_FLAP, 0.02), canvas, canvasPoint([0.4, -1, 1.12]), [0.3, 0, 0.2], {
      to: canvasDark,
      wind: [0, 0.8],
    }),
    shapePart(extrudeGeo(DOOR_FLAP, 0.02), canvasDark, [-0.1, 0, TENT_Z], [0, -RIGHT_ANGLE, 0], { to: 0x5a5040 }),
    boxSpan([-2.65, 1.55, TENT_Z], [0.05, 1.55, TENT_Z], 0.07, timberDark),
    [TENT_X - 1.25, TENT_X + 1.25].map((x) =>
      [-1.5, -0.3].map((z) => boxSpan([x, -0.05, z], [x, 1.6, TENT_Z], 0.06, timber)),
    ),
    shapePart(boxGeo(1.6, 0.06, 0.6), 0x6a3a2a, [TENT_X, 0.03, -0.75], [0, 0.05, 0], { to: 0x3a2018 }),
    shapePart(cylGeo(0.12, 0.12, 0.62, 7), 0x8a4a3a, [-0.35, 0.12, -0.75], [RIGHT_ANGLE, RIGHT_ANGLE, 0]),
  ];
}

function supplies(): PartList {
  // Here y is the height of the crate's underside, and the box is 0.8 of its size tall. The
  // stacked crate starts at 0.56 because the one below is 0.8 * 0.7 high; its own top at 0.92 is
  // where the glowing jar stands. Resizing a crate means adjusting what rests on it.
  const crate = (x: number, y: number, z: number, size: number, yaw: number): ShapePart[] => [
    shapePart(boxGeo(size, 0.8 * size, size), timberLight, [x, y + 0.4 * size, z], [0, yaw, 0], {
      to: timber,
      paint: noisePainter(0.14, 9 * x),
    }),
    ...[y + 0.8 * size, y + 0.03].map((height) =>
      shapePart(boxGeo(1.04 * size, 0.05, 1.04 * size), timberDark, [x, height, z], [0, yaw, 0]),
    ),
  ];
  const hoop = (y: number): ShapePart =>
    shapePart(torusArcGeo(0.3, 0.025, TAU, 10), iron, [2.6, y, -1.55], [RIGHT_ANGLE, 0, 0]);
  return [
    crate(1.7, 0, -1.2, 0.7, 0.2),
    crate(2.35, 0, -0.55, 0.55, -0.3),
    crate(1.75, 0.56, -1.15, 0.45, 0.6),
    shapePart(cylGeo(0.3, 0.27, 0.75, 8), 0x7a5a3a, [2.6, 0.375, -1.55], undefined, {
      to: timberDark,
      paint: noisePainter(0.14, 3),
    }),
    hoop(0.6),
    hoop(0.15),
    shapePart(cylGeo(0.1, 0.1, 0.2, 7), 0xb8fff0, [1.85, 1.02, -1.05], undefined, { glow: 0.85, to: 0x4fd8c8 }),
    shapePart(cylGeo(0.11, 0.11, 0.04, 7), iron, [1.85, 1.14, -1.05]),
  ];
}

/** Gone out, but for one ember. */
function campfire(rng: Rng): PartList {
  // Centre of the stone ring, the tripod and the pot. The two logs and the ember's x are literals,
  // so they have to be moved by hand along with it.
  const [x, z] = [0.7, 0.8];
  return [
    radial(8, (sin, cos) =>
      caveRockPart(rng, 0.14, 0.12, 0.13, [x + 0.48 * sin, 0.05, z + 0.48 * cos], { paint: { cap: 0.95 } }),
    ),
    shapePart(floorPatchGeo(rng, 0.38, 0.38, 8, 0.2, 0.02), 0x5a5654, [x, 0, z]),
    boxSpan([0.4, 0.06, 0.7], [0.95, 0.1, 0.95], 0.08, 0x2a2220),
    boxSpan([0.6, 0.06, 1.1], [0.8, 0.12, 0.5], 0.07, 0x3a302a),
    shapePart(ballGeo(0.05, 0), 0xff8a3a, [0.75, 0.06, z], undefined, { glow: 0.4 }),
    radial(
      3,
      (sin, cos) => cylSpan([x + 0.6 * sin, -0.02, z + 0.6 * cos], [x, 1.1, z], 0.025, timberDark, { seg: 4 }),
      0.4,
    ),
    cylSpan([x, 1.1, z], [x, 0.62, z], 0.008, iron, { seg: 3 }),
    shapePart(cylGeo(0.2, 0.15, 0.22, 8), iron, [x, 0.5, z], undefined, { to: 0x1e2228 }),
  ];
}

/**
 * The curve of the pick's head, whose middle point lies close to the upper end of the handle at
 * [2.25, 1, -0.62].
 */
const PICK: readonly Point3[] = [
  [2.02, 1, -0.28],
  [2.22, 1.05, -0.6],
  [2.42, 0.95, -0.88],
];

/** [x, z, yaw] of the sheets of a map. */
const SHEETS = [
  [0.1, 1.5, 0.3],
  [0.45, 1.75, -0.4],
  [-0.4, 2.1, 1.1],
] as const;

function tools(): PartList {
  return [
    cylSpan([2, 0, -0.45], [2.25, 1, -0.62], 0.03, timberLight, { seg: 5, to: timber }),
    tubePart(PICK, [0.04, 0.012], steel, { n: 4, smooth: 4, point: true, to: iron }),
    boxSpan([2.6, 0.05, 0.6], [1.6, 0.08, 1.4], 0.04, timber),
    shapePart(boxGeo(0.3, 0.02, 0.36), steel, [2.7, 0.04, 0.52], [0, 0.66, 0]),
    shapePart(boxGeo(0.45, 0.5, 0.3), 0x6a5a3a, [-0.2, 0.25, 0.9], [0.25, 0.5, 0], {
      to: 0x3a3020,
      paint: noisePainter(0.14, 7),
    }),
    shapePart(cylGeo(0.12, 0.12, 0.4, 7), 0x8a3a2a, [-0.2, 0.55, 0.92], [0, 0.5, RIGHT_ANGLE]),
    shapePart(torusArcGeo(0.24, 0.06, TAU, 10), rope, [-0.6, 0.06, 1.65], [RIGHT_ANGLE, 0, 0], { to: 0x8a7650 }),
    shapePart(torusArcGeo(0.17, 0.05, TAU, 9), rope, [-0.6, 0.15, 1.65], [RIGHT_ANGLE, 0, 0.1]),
    SHEETS.map(([x, z, yaw]) => shapePart(boxGeo(0.22, 0.01, 0.3), 0xf0e8d0, [x, 0.012, z], [0, yaw, 0])),
  ];
}

/**
 * Only the campfire draws from rng, so tent, supplies and tools stand in the same places in each
 * camp.
 */
export function explorerCamp(rng: Rng): PartList {
  return [tent(), supplies(), campfire(rng), tools()];
}
