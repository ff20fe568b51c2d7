/*
 * Builds two models as nested lists of coloured, placed shapes: a water temple, and a mossy statue
 * in two forms. waterTemple and mossStatue are the ways in; they gather what the helpers return
 * and leave the lists unmerged. One random source is handed down to the helpers that grow moss,
 * vines and uneven stone, so the order of calls decides which numbers each of them draws. Left and
 * right halves come from the same helper, run with side 1 or -1. Positions are absolute within the
 * model, so a piece resting on another depends on that one's height and centre.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { moved } from '../points';
import {
  ballGeo,
  boxGeo,
  coneGeo,
  cylGeo,
  extrudeGeo,
  facetGeo,
  flatDisc,
  type Point2,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { boxSpan, coneSpan, cylSpan, limbChain, mirrored } from '../shapes/parts';
import {
  FALLS_FOAM,
  FALLS_LEAF,
  FALLS_SHADOW,
  FALLS_STONE,
  FALLS_STONE_DARK,
  FALLS_WATER_GLOW,
  fallsRockPainter,
  flowerColor,
  grassTuft,
  hangingVine,
  mossCushion,
  ribbonGeometry,
  smallFlower,
  terraceGeometry,
} from './falls-kit';

/** Dressed stone that the moss has taken back: the temple of the water, and its statues. */

const TRIM = 0xd6e2da;
const SPRAY = 0xd8fbff;

/** A foot that rolls up into a curl. */
const WAVE_SCROLL_OUTLINE: readonly Point2[] = [
  [0, 0],
  [1, 0],
  [1.35, 0.3],
  [1.45, 0.75],
  [1.2, 1.1],
  [0.8, 1.05],
  [0.62, 0.8],
  [0.85, 0.85],
  [1, 0.65],
  [0.9, 0.4],
  [0.5, 0.32],
  [0, 0.32],
];

/**
 * Callers often add side to a base seed so that the two halves weather from different seeds: 3 +
 * side gives 4 on the right and 2 on the left.
 */
const templeStone = (seed: number, moss = 0.5): VertexPainter =>
  fallsRockPainter(seed, { dark: FALLS_STONE_DARK, light: 0xc8d4cc, moss });
const statueStone = (seed: number, moss = 0.6): VertexPainter =>
  fallsRockPainter(seed, { dark: FALLS_STONE_DARK, light: 0xc4d0c8, moss });

/**
 * Half of one 90-degree segment. A four-sided cylinder starts with a corner on the axis, and this
 * turn brings a flat face to the front instead.
 */
const SQUARE: Point3 = [0, Math.PI / 4, 0];
/**
 * The same half-segment turn for eight sides: 360 / 8 / 2 is 22.5 degrees. The basin's overflow
 * counts on a flat side facing +z.
 */
const OCTAGON: Point3 = [0, Math.PI / 8, 0];

/** Turned about on the left, so that both curls read alike. */
function scroll(pos: Point3, side: 1 | -1, size: number, depth = 0.08): ShapePart {
  // A half turn is used rather than a negative scale, which would flip the winding of the
  // triangles. It also reverses z, so the thickness runs the other way on the left. Size scales
  // the outline alone; depth keeps the value passed in.
  return {
    geo: extrudeGeo(WAVE_SCROLL_OUTLINE, depth),
    color: TRIM,
    to: FALLS_STONE,
    pos,
    rot: [0, side > 0 ? 0 : Math.PI, 0],
    scale: [size, size, 1],
    paint: templeStone(pos[0] + 5, 0.3),
  };
}

/**
 * Stacks one pillar from the ground up to 4.55, which is exactly the underside of the main beam in
 * lintel. Change a height here and the beam floats or sinks.
 */
function templePillar(side: 1 | -1): PartList {
  const x = 2.2 * side;
  const z = -1.4;
  // The shaft runs from 0.5 to 4 and narrows from radius 0.74 to 0.62. Across its flats that is
  // 0.523 to 0.438, a lean of 0.085 over 3.5, or about 0.024 radians. The glowing strip is tilted
  // back by that same angle so that it lies along the front face from end to end.
  return [
    { geo: boxGeo(1.35, 0.5, 1.35), color: FALLS_STONE, pos: [x, 0.25, z], paint: templeStone(3 + side, 0.6) },
    {
      geo: cylGeo(0.62, 0.74, 3.5, 4),
      color: FALLS_STONE,
      to: FALLS_STONE_DARK,
      pos: [x, 2.25, z],
      rot: SQUARE,
      paint: templeStone(5 + side, 0.25),
    },
    { geo: boxGeo(1.02, 0.14, 1.02), color: TRIM, pos: [x, 1, z] },
    { geo: boxGeo(0.94, 0.14, 0.94), color: TRIM, pos: [x, 3.6, z] },
    { geo: boxGeo(1.25, 0.3, 1.25), color: TRIM, pos: [x, 4.15, z], paint: templeStone(7 + side, 0.4) },
    { geo: boxGeo(1, 0.26, 1), color: FALLS_STONE, pos: [x, 4.42, z] },
    { geo: boxGeo(0.12, 2.3, 0.06), color: FALLS_WATER_GLOW, pos: [x, 2.3, -0.9], rot: [-0.024, 0, 0], glow: 0.75 },
    scroll([1.9 * side, 0.04, -0.7], side, 0.42),
    scroll([2.85 * side, 4.62, z], side, 0.9, 1),
  ];
}

function stoneLantern(side: 1 | -1): PartList {
  // Shares one vertical axis among the stacked pieces, so the lantern moves as a whole when x or z
  // changes here.
  const at = (y: number): Point3 => [3.3 * side, y, 0.9];
  // Positions are centres, so each height is worked out from half sizes: the foot ends at 0.2 +
  // 0.15 = 0.35, and the post, 1.2 high and centred on 0.95, starts there and ends at 1.55, just
  // inside the slab above.
  return [
    { geo: boxGeo(0.6, 0.3, 0.6), color: FALLS_STONE, pos: at(0.2), paint: templeStone(9 + side, 0.6) },
    { geo: cylGeo(0.2, 0.26, 1.2, 6), color: TRIM, to: FALLS_STONE, pos: at(0.95) },
    { geo: boxGeo(0.5, 0.1, 0.5), color: FALLS_STONE, pos: at(1.58) },
    { geo: ballGeo(0.2, 1), color: SPRAY, to: FALLS_WATER_GLOW, pos: at(1.85), glow: 1 },
    {
      geo: coneGeo(0.44, 0.32, 4),
      color: FALLS_STONE_DARK,
      pos: at(2.22),
      rot: SQUARE,
      paint: templeStone(11 + side, 0.8),
    },
  ];
}

/** Leads water from the basin to a small one of its own. */
function sideChannel(rng: Rng, side: 1 | -1): PartList {
  // Side doubles as an angle in radians: the channel leaves the basin 1 radian, about 57 degrees,
  // to the right or left of straight ahead.
  const [sin, cos] = [Math.sin(side), Math.cos(side)];
  // Measures outward from the basin's centre at z 0.9, not from the model's origin. On the right,
  // 3.25 out lands near x 2.73, z 2.66.
  const at = (out: number, y: number): Point3 => [out * sin, y, 0.9 + out * cos];
  // Turning by the same angle lines the long z side of the boxes up with the direction that at
  // walks along.
  const rot: Point3 = [0, side, 0];
  const [x, , z] = at(3.25, 0);
  // The trough covers 1.5 to 3 from the basin's centre. Its near end tucks under the big basin's
  // rim and its far end reaches into the small bowl, which begins at about 2.63, so no gap shows
  // at either join. The bowl is a solid drum, and its water is a thin disc whose top, 0.18, clears
  // the stone at 0.16.
  return [
    {
      geo: boxGeo(0.62, 0.12, 1.5),
      color: FALLS_STONE,
      pos: at(2.25, 0.05),
      rot,
      paint: templeStone(13 + side, 0.3),
    },
    { geo: boxGeo(0.32, 0.04, 1.5), color: FALLS_WATER_GLOW, pos: at(2.25, 0.1), rot, glow: 0.7 },
    {
      geo: cylGeo(0.55, 0.62, 0.17, 8),
      color: FALLS_STONE,
      pos: at(3.25, 0.075),
      paint: templeStone(15 + side, 0.5),
    },
    { geo: cylGeo(0.42, 0.42, 0.03, 8), color: FALLS_WATER_GLOW, pos: at(3.25, 0.165), glow: 0.75 },
    { geo: flatDisc(0.16, 6, 0.3, rng), color: FALLS_LEAF, pos: [x + 0.1, 0.185, z - 0.08] },
    smallFlower([x + 0.1, 0.2, z - 0.08], 0.11, flowerColor(side > 0 ? 0 : 3)),
  ];
}

function lintel(): PartList {
  // Eight slanted teeth, 0.55 wide on a step of 0.6, leave gaps of 0.05 and run from -2.4 to 2.35.
  const teeth = Array.from({ length: 8 }, (_, e): Triangle => {
    const x = -2.4 + 0.6 * e;
    // The corners go counter-clockwise as seen from the front, so the face points to +z. The
    // beam's front is at -1.4 + 0.575 = -0.825; a depth of -0.8 keeps the teeth just clear of it,
    // where they would otherwise flicker or vanish into the stone.
    return [
      [x, 4.7, -0.8],
      [x + 0.55, 4.7, -0.8],
      [x + 0.46, 5.1, -0.8],
    ];
  });
  // Three beams step inward as they rise, the upper two starting where the one below ends: 4.55 to
  // 5.25, then to about 5.6, then to 5.85. The round boss is a cylinder tipped by a right angle so
  // that its flat end looks forward, with the gem set into it.
  return [
    {
      geo: boxGeo(5.9, 0.7, 1.15),
      color: FALLS_STONE,
      to: FALLS_STONE_DARK,
      pos: [0, 4.9, -1.4],
      paint: templeStone(20, 0.4),
    },
    { geo: boxGeo(4.4, 0.35, 0.95), color: TRIM, pos: [0, 5.42, -1.4], paint: templeStone(21, 0.35) },
    { geo: boxGeo(3, 0.25, 0.7), color: FALLS_STONE, pos: [0, 5.72, -1.4], paint: templeStone(22, 0.5) },
    { geo: trianglesGeometry(teeth), color: 0xc8f2ea, glow: 0.18 },
    { geo: boxGeo(5, 0.07, 0.05), color: FALLS_WATER_GLOW, pos: [0, 4.61, -0.81], glow: 0.7 },
    { geo: cylGeo(0.5, 0.5, 0.2, 8), color: TRIM, pos: [0, 5.42, -0.9], rot: [RIGHT_ANGLE, 0, 0] },
    { geo: facetGeo(0.24), color: FALLS_WATER_GLOW, pos: [0, 5.42, -0.78], scale: [1, 1.3, 0.5], glow: 1 },
  ];
}

/**
 * Falls from the dark mouth at z -0.7 to just above the basin's water, whose top is 0.765. The
 * last point must stay close to the foam disc at z 0.02, which hides where the stream lands.
 */
const SPOUT: readonly Point3[] = [
  [0, 1.92, -0.7],
  [0, 1.8, -0.38],
  [0, 1.4, -0.12],
  [0, 0.78, 0],
];
/**
 * Stays above the rim's top at 0.74 until it has passed the rim's flat edge near z 2.33, then
 * drops to 0.12, the top of the water in the front channel. Raising the rim means raising the
 * first two points as well.
 */
const OVERFLOW: readonly Point3[] = [
  [0, 0.76, 2.1],
  [0, 0.75, 2.4],
  [0, 0.12, 2.5],
];

function fountain(): PartList {
  // Basin and rim are filled drums rather than hollow ones. The water is a disc laid on top, and
  // it shows because its upper face, 0.765, lies above the rim's 0.74. The dark box on the spout
  // block stands in for an opening in the same way.
  return [
    {
      geo: boxGeo(1.7, 2.6, 0.8),
      color: FALLS_STONE,
      to: FALLS_STONE_DARK,
      pos: [0, 1.3, -1.5],
      paint: templeStone(24, 0.3),
    },
    { geo: boxGeo(1.95, 0.25, 1), color: TRIM, pos: [0, 2.72, -1.5], paint: templeStone(25, 0.45) },
    { geo: boxGeo(0.62, 0.46, 0.5), color: TRIM, pos: [0, 2.05, -0.95] },
    { geo: boxGeo(0.36, 0.16, 0.1), color: FALLS_SHADOW, pos: [0, 1.95, -0.7] },
    { geo: ribbonGeometry(SPOUT, 0.32, 0.46), color: SPRAY, to: FALLS_WATER_GLOW, glow: 0.75 },
    {
      geo: cylGeo(1.42, 1.55, 0.62, 8),
      color: FALLS_STONE,
      to: FALLS_STONE_DARK,
      pos: [0, 0.31, 0.9],
      rot: OCTAGON,
      paint: templeStone(27, 0.3),
    },
    { geo: cylGeo(1.55, 1.5, 0.14, 8), color: TRIM, pos: [0, 0.67, 0.9], rot: OCTAGON, paint: templeStone(28, 0.45) },
    { geo: cylGeo(1.24, 1.24, 0.04, 8), color: FALLS_WATER_GLOW, pos: [0, 0.745, 0.9], rot: OCTAGON, glow: 0.8 },
    { geo: cylGeo(0.3, 0.3, 0.03, 6), color: FALLS_FOAM, pos: [0, 0.775, 0.02], glow: 0.9 },
    { geo: cylGeo(0.16, 0.24, 0.55, 6), color: TRIM, pos: [0, 0.98, 0.9] },
    { geo: ballGeo(0.23, 1), color: 0xe6fbff, to: FALLS_WATER_GLOW, pos: [0, 1.42, 0.9], glow: 1 },
    { geo: boxGeo(0.7, 0.12, 1.4), color: FALLS_STONE, pos: [0, 0.05, 3.1], paint: templeStone(30, 0.3) },
    { geo: boxGeo(0.36, 0.04, 1.4), color: FALLS_WATER_GLOW, pos: [0, 0.1, 3.1], glow: 0.7 },
    { geo: ribbonGeometry(OVERFLOW, 0.36, 0.36), color: SPRAY, to: FALLS_WATER_GLOW, glow: 0.75 },
  ];
}

function templeGrowth(rng: Rng): PartList {
  // Entries are evaluated from top to bottom, and those given rng draw from it in turn, so adding
  // or moving one changes the shape of the growth after it. Three of the vines start at 4.56, just
  // inside the underside of the beam, so that their tops are attached.
  return [
    mossCushion(rng, [-1.5, 5.3, -1.3], 0.5, { squash: 0.35 }),
    mossCushion(rng, [1.9, 5.3, -1.5], 0.4, { squash: 0.35, detail: 0 }),
    mossCushion(rng, [0.3, 5.9, -1.4], 0.4, { squash: 0.35 }),
    mossCushion(rng, [-0.6, 2.9, -1.4], 0.36, { squash: 0.4, detail: 0 }),
    hangingVine(rng, [-1.5, 4.56, -0.8], 1.7, { w: 0.22, leaves: 3 }),
    hangingVine(rng, [1.1, 4.56, -0.8], 1.2, { w: 0.2 }),
    hangingVine(rng, [1.75, 4.56, -0.8], 2, { w: 0.22, leaves: 3 }),
    hangingVine(rng, [-2.75, 4, -0.75], 1.4, { w: 0.2 }),
    {
      geo: boxGeo(0.6, 0.4, 0.5),
      color: FALLS_STONE,
      pos: [-3.3, 0.2, -0.5],
      rot: [0.1, 0.5, 0.05],
      paint: templeStone(33, 0.8),
    },
    {
      geo: boxGeo(0.45, 0.3, 0.4),
      color: FALLS_STONE,
      pos: [3.4, 0.14, -0.6],
      rot: [0, 0.9, 0.12],
      paint: templeStone(34, 0.8),
    },
    grassTuft(rng, [-3.5, 0, 0.1], 6, 0.6),
    grassTuft(rng, [3.6, 0, 1.9], 5, 0.5),
    grassTuft(rng, [-1.3, 0, 3.7], 5, 0.45),
    smallFlower([-3.4, 0.35, 0.3], 0.12, flowerColor(2)),
    smallFlower([1.4, 0.3, 3.6], 0.12, flowerColor(1)),
    grassTuft(rng, [1.4, 0, 3.6], 4, 0.4),
  ];
}

export function waterTemple(rng: Rng): PartList {
  // The broad terrace rises to 0.05 and is squeezed to 0.82 in z; the smaller one rises to 0.075
  // on top of it. Inside the mirrored part, the small glowing gems sit on the front of the spout
  // block, above its mouth, and so must move with fountain.
  return [
    {
      geo: terraceGeometry(rng, 4, -0.1, 0.05, 12, 0.97, 0.08),
      color: FALLS_STONE,
      pos: [0, 0, 0.6],
      scale: [1, 1, 0.82],
      paint: templeStone(1, 0.42),
    },
    {
      geo: terraceGeometry(rng, 2.55, 0.03, 0.075, 10, 0.97, 0.06),
      color: TRIM,
      pos: [0, 0, 0.8],
      paint: templeStone(2, 0.15),
    },
    mirrored((side) => [
      templePillar(side),
      stoneLantern(side),
      sideChannel(rng, side),
      scroll([0.32 * side, 0.75, -1.08], side, 0.42),
      { geo: facetGeo(0.05), color: FALLS_WATER_GLOW, pos: [0.17 * side, 2.17, -0.69], glow: 1 },
    ]),
    lintel(),
    fountain(),
    templeGrowth(rng),
  ];
}

interface BlockOptions {
  readonly rot?: Point3;
  readonly scale?: Point3;
  /**
   * When left out it reaches statueStone as undefined, which brings in the default of 0.6. An
   * explicit 0 is kept as 0.
   */
  readonly moss?: number;
}

/** A stone of a statue; each weathers by its height. */
type Carve = (geo: BufferGeometry, pos: Point3, opts?: BlockOptions) => ShapePart;

/**
 * Takes corners in the statue's own coordinates, with no position to add, for thin parts such as
 * fins and crests.
 */
const triangle = (...corners: [Point3, Point3, Point3]): ShapePart => ({
  geo: trianglesGeometry([corners]),
  color: TRIM,
});

function seaSerpent(rng: Rng, carve: Carve): PartList {
  // The first point is buried in the upper coil and the last in the back of the head, which hides
  // both ends of the chain.
  const neck: readonly Point3[] = [
    [0.36, 1.3, 0.05],
    [0.32, 1.85, 0.12],
    [0.02, 2.35, 0],
    [-0.12, 2.85, 0.18],
    [0, 3.2, 0.5],
  ];
  // Starts inside the lower coil and curls around its front, thinning to a point.
  const tail: readonly Point3[] = [
    [-0.45, 0.8, 0.15],
    [-0.52, 0.78, 0.45],
    [-0.3, 0.76, 0.56],
    [0.1, 0.72, 0.58],
  ];
  // The lower coil's underside, 0.86 - 0.22 = 0.64, settles just into the plinth's top at 0.645.
  // Back fins grow from the three inner neck points, since slice(1, 4) drops the two buried ends.
  // For the point at height 1.85 and z 0.12, the fin's base spans 1.63 to 2.07 at z -0.02, and its
  // tip reaches back to z -0.4.
  return [
    carve(torusArcGeo(0.5, 0.22, Math.PI * 2, 9), [0, 0.86, 0], { rot: [RIGHT_ANGLE, 0, 0] }),
    carve(torusArcGeo(0.4, 0.2, Math.PI * 2, 8), [0.03, 1.2, 0], { rot: [RIGHT_ANGLE, 0, 0.6] }),
    limbChain(neck, 0.21, 0.16, FALLS_STONE, { seg: 6, paint: statueStone(4, 0.4) }),
    carve(ballGeo(0.3, 1), [0, 3.25, 0.78], { scale: [0.85, 0.7, 1.35] }),
    carve(boxGeo(0.3, 0.2, 0.4), [0, 3.18, 1.15], { rot: [0.15, 0, 0] }),
    { geo: boxGeo(0.26, 0.07, 0.5), color: FALLS_STONE_DARK, pos: [0, 3.02, 1.02], rot: [-0.25, 0, 0] },
    mirrored((side) => [
      triangle([0.2 * side, 3.35, 0.7], [0.62 * side, 3.62, 0.42], [0.24 * side, 3.3, 0.4]),
      { geo: facetGeo(0.06), color: FALLS_WATER_GLOW, pos: [0.22 * side, 3.33, 0.98], glow: 1 },
    ]),
    neck
      .slice(1, 4)
      .map((at) => triangle(moved(at, 0, -0.22, -0.14), moved(at, 0, 0.22, -0.14), moved(at, 0, 0.06, -0.52))),
    limbChain(tail, 0.15, 0.05, FALLS_STONE, { seg: 5, point: true, paint: statueStone(6, 0.5) }),
    mossCushion(rng, [0, 3.45, 0.6], 0.22, { detail: 0 }),
    mossCushion(rng, [-0.3, 1.45, -0.2], 0.36),
    mossCushion(rng, [0.55, 0.7, 0.5], 0.3, { detail: 0 }),
    hangingVine(rng, [-0.15, 2.8, 0], 1, { dir: [-1, 0], out: 0.1 }),
    hangingVine(rng, [0.66, 0.64, 0.3], 0.5, { dir: [1, 0], out: 0.03 }),
  ];
}

function guardianSide(side: 1 | -1): PartList {
  // Shared by upper arm and forearm so that they meet. The forearm ends at z 0.64, close to the
  // trident's shaft at 0.66; move one and the hand loses its grip.
  const elbow: Point3 = [0.42 * side, 1.8, 0.4];
  return [
    boxSpan([0.5 * side, 2.4, 0.05], elbow, 0.2, FALLS_STONE, { paint: statueStone(3 + side, 0.5) }),
    boxSpan(elbow, [0.08 * side, 1.98, 0.64], 0.17, FALLS_STONE, { paint: statueStone(5 + side, 0.3) }),
    { geo: ballGeo(0.085, 0), color: FALLS_WATER_GLOW, pos: [0.27 * side, 3.1, 0.3], glow: 1 },
    triangle([0.28 * side, 3.02, 0], [0.78 * side, 3.22, -0.25], [0.28 * side, 2.76, -0.15]),
    coneSpan([0.22 * side, 3.42, 0.66], [0.3 * side, 3.82, 0.66], 0.07, TRIM, { seg: 4 }),
  ];
}

function tridentGuardian(rng: Rng, carve: Carve): PartList {
  // Body and shaft both start at 0.645, the top of the plinth. The jaws leave a gap from 2.76 to
  // 2.88, which the dark box fills exactly to look like an open mouth. The outer prongs come from
  // guardianSide and stand on the crossbar at 3.42.
  return [
    carve(cylGeo(0.36, 0.6, 1.75, 6), [0, 1.52, 0], { moss: 0.3 }),
    carve(cylGeo(0.3, 0.66, 0.4, 6), [0, 2.5, 0], { scale: [1, 1, 0.72] }),
    { geo: torusArcGeo(0.47, 0.07, Math.PI * 2, 8), color: TRIM, pos: [0, 1.75, 0], rot: [RIGHT_ANGLE, 0, 0] },
    mirrored(guardianSide),
    cylSpan([0, 0.645, 0.66], [0, 3.45, 0.66], 0.055, FALLS_STONE_DARK, { seg: 5 }),
    boxSpan([-0.3, 3.42, 0.66], [0.3, 3.42, 0.66], 0.08, FALLS_STONE_DARK),
    coneSpan([0, 3.42, 0.66], [0, 4, 0.66], 0.08, TRIM, { seg: 4 }),
    { geo: facetGeo(0.07), color: FALLS_WATER_GLOW, pos: [0, 3.28, 0.7], glow: 0.9 },
    carve(ballGeo(0.42, 1), [0, 2.98, 0.08], { scale: [0.72, 0.95, 1.2] }),
    { geo: boxGeo(0.3, 0.12, 0.14), color: FALLS_SHADOW, pos: [0, 2.82, 0.56] },
    carve(boxGeo(0.42, 0.08, 0.2), [0, 2.92, 0.52]),
    carve(boxGeo(0.38, 0.08, 0.2), [0, 2.72, 0.48]),
    triangle([0, 3.35, 0.35], [0, 3.82, -0.1], [0, 3.3, -0.35]),
    triangle([0, 3.3, -0.35], [0, 3.55, -0.62], [0, 2.9, -0.45]),
    mossCushion(rng, [-0.4, 2.62, -0.05], 0.26, { detail: 0 }),
    mossCushion(rng, [0.05, 3.4, 0], 0.2, { detail: 0 }),
    mossCushion(rng, [0.5, 0.7, -0.45], 0.32),
    hangingVine(rng, [0.5, 2.3, 0.1], 0.9, { dir: [1, 0], out: 0.05 }),
    hangingVine(rng, [-0.66, 0.64, 0.2], 0.5, { dir: [-1, 0], out: 0.03 }),
  ];
}

export function mossStatue(rng: Rng, variant: number): PartList {
  // Closes over variant so that the statue helpers need not know it. The seed follows the height,
  // so blocks at equal height share one: the block at 0.2 gets 0.6 in variant 0 and 7.6 in variant
  // 1.
  const carve: Carve = (geo, pos, { rot, scale, moss } = {}) => ({
    geo,
    color: FALLS_STONE,
    pos,
    rot,
    scale,
    paint: statueStone(3 * pos[1] + 7 * variant, moss),
  });
  // The two plinth blocks end at 0.645, the floor that both statues are measured from. A variant
  // other than 0 gives the guardian.
  return [
    carve(boxGeo(1.6, 0.4, 1.6), [0, 0.2, 0]),
    carve(boxGeo(1.3, 0.25, 1.3), [0, 0.52, 0], { moss: 0.8 }),
    variant === 0 ? seaSerpent(rng, carve) : tridentGuardian(rng, carve),
  ];
}
