/*
 * Assembles four pieces of ice scenery as nested lists of parts, each pairing a geometry with
 * colours, a placement and often a painter that tints by normal and position. Each exported
 * builder hands one random generator to its helpers, so the order of the list is also the order of
 * the draws: moving or adding a randomised part changes the look of those after it. On the bridge,
 * planks, beams, posts and icicles take their height from one deck curve.
 */
import { Color } from 'three';
import { clamp } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import { boulderGeometry, boxGeo, cylGeo, facetGeo, torusArcGeo } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { coneSpan, cylSpan, mirrored, placeGroup } from '../shapes/parts';
import {
  BONE,
  BONE_SHADE,
  bonePart,
  hornedSkull,
  ICE,
  ICE_BLUE,
  ICE_DEEP,
  ICE_PALE,
  iceLumpGeo,
  iceLumpPart,
  ROPE,
  SNOW,
  snowCapPart,
  snowMoundPart,
  WOOD,
  WOOD_DARK,
} from './glacier-kit';
import {
  crackGeo,
  ellipseRing,
  icePainter,
  iciclePart,
  loftGeo,
  ringJitter,
  spikeSpan,
  tubeGeo,
  tubePart,
} from './loft';

/** An arch, a cave's mouth, a bridge and drifting floes. */

export type Spike = readonly [from: Point3, to: Point3, radius: number];

/**
 * Centre line from the left foot to the right. Both feet end at y -0.25, under the ground, which
 * is why iceArch can leave the tube's ends uncapped.
 */
const ARCH: readonly Point3[] = [
  [-2.8, -0.25, 0],
  [-2.92, 1.3, 0.05],
  [-2.4, 2.95, -0.05],
  [-1.15, 4.1, 0],
  [0.2, 4.4, 0.06],
  [1.45, 3.95, 0],
  [2.4, 2.85, -0.06],
  [2.78, 1.3, 0],
  [2.66, -0.25, 0.04],
];
const ARCH_SPIKES: readonly Spike[] = [
  [[-3.3, -0.1, 0.3], [-3.75, 1.9, 0.5], 0.36],
  [[-2.6, -0.1, 0.75], [-2.95, 1.5, 1.15], 0.3],
  [[-3.2, -0.1, -0.5], [-3.6, 1.2, -0.85], 0.28],
  [[3.15, -0.1, 0.35], [3.6, 1.6, 0.6], 0.34],
  [[2.6, -0.1, -0.6], [2.85, 1.35, -1], 0.3],
];
/**
 * The third number is the icicle's length, not a z. iceArch works out z from the index, giving
 * -0.2, 0.02 and 0.24 in turn.
 */
const ARCH_ICICLES: readonly Point3[] = [
  [-1.5, 3.3, 0.5],
  [-0.95, 3.58, 0.75],
  [-0.4, 3.78, 0.45],
  [0.15, 3.86, 0.95],
  [0.7, 3.8, 0.55],
  [1.25, 3.56, 0.7],
  [1.75, 3.2, 0.4],
];

/** Lighter on the inside. */
function archPainter(): VertexPainter {
  const ice = icePainter({
    seed: 5,
    deep: 0x3f8fd6,
    mid: 0x86cdf2,
    hi: 0xd4f3ff,
    snow: 0.9,
    snowAt: 0.62,
    ground: 1.2,
  });
  const light = new Color(0xd4f3ff);
  return (color, n, c) => {
    ice(color, n, c);
    const y = c.y - 1.4;
    // How far the normal points at the axis x 0, y 1.4: 1 is straight at it, -1 straight away.
    // Under the crown at (0, 4.4) a downward normal gives 1, so the colour moves 0.75 * 0.75,
    // about 0.56, toward the light tint. The fallback to 1 avoids dividing by zero on the axis
    // itself.
    const inward = -(n.x * c.x + n.y * y) / (Math.hypot(c.x, y) || 1);
    if (inward > 0.25) color.lerp(light, 0.75 * (inward - 0.25));
  };
}

export function iceArch(rng: Rng): PartList {
  // Thinnest just past the middle, 0.5 at t 0.52, and thicker toward both feet: about 1.09 at t 0
  // and 0.97 at t 1.
  const radius = (t: number): number => 0.5 + 2.85 * 0.5 * Math.abs(t - 0.52) ** 1.5 + (t < 0.5 ? 0.06 : 0);
  const arch = tubeGeo(ARCH, radius, 6, { smooth: 14, rough: 0.13, rng, sy: 1.25, capA: false, capB: false });
  return [
    { geo: arch, color: ICE, glow: 0.07, paint: archPainter() },
    ARCH_SPIKES.map(([from, to, r], i) => {
      const paint = icePainter({ seed: 4 * i, snow: 0.6, ground: 0.6 });
      return spikeSpan(from, to, r, ICE_PALE, { n: 5, tip: 0.4, to: ICE_BLUE, paint });
    }),
    iceLumpPart(rng, 0.42, 0.4, 0.36, [-2.2, 0, 1.05], { rot: [0.1, 0, 0.2] }),
    iceLumpPart(rng, 0.3, 0.3, 0.3, [3.3, 0, -0.7]),
    snowCapPart(rng, 1.25, 0.7, 0.36, [-0.9, 4.48, 0], 0.25, 9, 0.2),
    snowCapPart(rng, 1.15, 0.66, 0.4, [0.75, 4.62, 0.04], -0.2, 9, 0.2),
    snowCapPart(rng, 0.8, 0.6, 0.3, [2.05, 3.82, 0], -0.75, 8, 0.2),
    snowCapPart(rng, 0.7, 0.55, 0.28, [-2.3, 3.72, 0], 0.8, 8, 0.2),
    ARCH_ICICLES.map(([x, y, length], i) => iciclePart(x, y + 0.06, 0.22 * (i % 3) - 0.2, length, 0.075)),
    snowMoundPart(rng, 1.3, 1, 0.4, [-3, 0, 0.2], 0.3, 8),
    snowMoundPart(rng, 1.2, 0.95, 0.38, [2.9, 0, 0.1], 2, 8),
  ];
}

const CAVE_ICE = { deep: ICE_DEEP, mid: ICE_BLUE, hi: ICE } as const;

/**
 * Suggests depth without a hole: in front of a dark panel stand three discs, each smaller,
 * brighter and more strongly glowing than the one behind. Their centres lie 0.03 apart in z, so no
 * two front faces share a plane and flicker.
 */
function caveMouth(rng: Rng): PartList {
  const facing: Point3 = [RIGHT_ANGLE, 0, 0];
  const jamb = { n: 6, ground: 1.2, ...CAVE_ICE };
  return [
    { geo: boxGeo(2.9, 2.7, 0.2), color: 0x081428, pos: [0, 1.3, 1] },
    {
      geo: cylGeo(1.12, 1.12, 0.04, 12),
      color: 0x12408c,
      pos: [0, 1.16, 1.12],
      rot: facing,
      scale: [1, 1, 1.12],
      glow: 0.4,
    },
    {
      geo: cylGeo(0.72, 0.72, 0.04, 10),
      color: 0x2a7ae0,
      pos: [0.06, 0.92, 1.15],
      rot: facing,
      scale: [1, 1, 1.1],
      glow: 0.65,
    },
    { geo: cylGeo(0.36, 0.36, 0.04, 8), color: 0xa8e8ff, pos: [0.1, 0.72, 1.18], rot: facing, glow: 1 },
    { geo: boxGeo(3, 0.1, 0.8), color: 0x3f78b4, to: 0x2a5a94, pos: [0, 0, 1.35] },
    iceLumpPart(rng, 0.85, 2.7, 0.95, [-1.85, 0, 1.25], jamb),
    iceLumpPart(rng, 0.8, 2.5, 0.9, [1.85, 0, 1.3], jamb),
    {
      geo: iceLumpGeo(rng, 2.2, 0.85, 0.85, 6),
      color: ICE,
      pos: [0, 2.5, 1.25],
      paint: icePainter({ seed: 2, snow: 1, ...CAVE_ICE }),
    },
    snowCapPart(rng, 2, 0.9, 0.4, [0, 3.2, 1.15], 0, 10, 0.18),
    Array.from({ length: 9 }, (_, n) => {
      // Nine icicles from x -1.12 to 1.12. The length grows with the distance from the middle,
      // from 0.42 to about 0.92 before the random part, which keeps the middle of the opening
      // clear.
      const x = -1.12 + 0.28 * n;
      const aside = x + rng.range(-0.04, 0.04);
      const z = 1.42 + rng.range(-0.05, 0.05);
      return iciclePart(aside, 2.56, z, 0.42 + 0.45 * Math.abs(x) + rng.range(0, 0.18), 0.105);
    }),
    CAVE_TEETH.map(([x, h, r]) => coneSpan([x, 0, 1.5], [1.04 * x, h, 1.55], r, ICE_PALE, { seg: 4, to: ICE_BLUE })),
  ];
}

/**
 * Each entry is x, height and radius rather than a position. The gap between -0.72 and 0.82 leaves
 * the way in open. caveMouth stands above this constant, which works because it reads the table
 * when called and not while the module loads.
 */
const CAVE_TEETH: readonly Point3[] = [
  [-1.02, 0.6, 0.12],
  [-0.72, 0.36, 0.1],
  [0.82, 0.42, 0.1],
  [1.06, 0.7, 0.13],
];
const CAVE_SPIKES: readonly Spike[] = [
  [[-2.5, 1.7, -0.6], [-2.9, 2.9, -0.5], 0.26],
  [[2.3, 1.9, -0.8], [2.75, 3, -0.9], 0.24],
  [[0.6, 3, -1], [0.8, 4.2, -1.2], 0.3],
  [[-0.6, 3.1, -1.4], [-1, 3.95, -1.6], 0.22],
];
/** What lives in there sharpens its claws outside: from x, z to x, z. */
const CLAW_MARKS: readonly (readonly [number, number, number, number])[] = [
  [-0.5, 2.3, -0.75, 3.5],
  [-0.25, 2.35, -0.42, 3.62],
  [0, 2.35, -0.1, 3.6],
  [0.25, 2.3, 0.22, 3.45],
  [1, 3, 1.5, 4.05],
  [1.22, 2.92, 1.75, 3.92],
  [1.44, 2.84, 2, 3.76],
];

/**
 * Built upright around its own origin, then turned and moved as one group, so the scratches and
 * the snow stay on the slab. The slab's front lies at z 0.18 and the scratches reach 0.195; pushed
 * back by 0.015 or more they would vanish inside.
 */
function scoredSlab(rng: Rng): ShapePart[] {
  const slab: PartList = [
    { geo: boxGeo(1, 1.6, 0.36), color: 0xa9def5, to: ICE_BLUE, pos: [0, 0.75, 0], paint: noisePainter(0.1, 4) },
    [-0.22, 0, 0.22].map(
      (x, i): ShapePart => ({
        geo: boxGeo(0.075, 0.95 - 0.08 * i, 0.05),
        color: 0x153c70,
        pos: [x, 0.95 - 0.03 * i, 0.17],
        rot: [0, 0, 0.3],
      }),
    ),
    snowCapPart(rng, 0.5, 0.24, 0.16, [0, 1.52, 0], 0, 6, 0.06),
  ];
  return placeGroup(slab, [-0.1, -0.5, 0.12], [-2.9, 0, 2.3]);
}

/**
 * Takes no generator, so each cave shows the same remains. The ribs are half circles standing on
 * the ground, with radii falling from 0.3 to 0.225 along the row.
 */
function preyRemains(): PartList {
  return [
    placeGroup(hornedSkull(1.5), [0.3, 0.6, 0.2], [1.5, 0.2, 2.75]),
    bonePart([-1.5, 0.06, 3.1], [-0.75, 0.06, 3.5]),
    bonePart([0.3, 0.06, 3.2], [0.95, 0.06, 3.75], 0.035),
    bonePart([2.2, 0.06, 2.6], [2.6, 0.06, 3.2], 0.032),
    [0, 1, 2, 3].map(
      (i): ShapePart => ({
        geo: torusArcGeo(0.3 - 0.025 * i, 0.028, Math.PI, 6),
        color: BONE,
        to: BONE_SHADE,
        pos: [-1.5 + 0.2 * i, 0, 3.9 + 0.06 * i],
        rot: [0, RIGHT_ANGLE + 0.3, 0],
      }),
    ),
  ];
}

export function iceCave(rng: Rng): PartList {
  return [
    {
      geo: boulderGeometry(rng, { sx: 3.5, sy: 2.9, sz: 2.8, rough: 0.24, detail: 2, flatTop: 0.55 }),
      color: SNOW,
      pos: [0, 0.35, -1.4],
      paint: icePainter({
        seed: 9,
        deep: ICE_DEEP,
        mid: ICE_BLUE,
        hi: 0xa9def5,
        snow: 1,
        snowAt: 0.52,
        freq: 0.9,
      }),
    },
    caveMouth(rng),
    CAVE_SPIKES.map(([from, to, r], i) =>
      spikeSpan(from, to, r, 0xd8f6ff, { n: 5, tip: 0.4, to: ICE_BLUE, glow: 0.3, spin: i }),
    ),
    CLAW_MARKS.map(([x, z, toX, toZ]): ShapePart => ({ geo: crackGeo([x, z], [toX, toZ], 0.05), color: 0x5a7ba6 })),
    scoredSlab(rng),
    preyRemains(),
    snowMoundPart(rng, 1.5, 1, 0.6, [-3.1, 0, 0.6], 0.5, 9),
    snowMoundPart(rng, 1.4, 1, 0.55, [3, 0, 0.5], 2.4, 9),
    snowMoundPart(rng, 1, 0.6, 0.3, [2.6, 0, 1.9], 0.3, 8),
  ];
}

/**
 * A parabola: 0.5 at the middle, 0.375 at x 2, 0 at x 4 and below zero beyond that. Its slope is
 * -x / 16, which iceBridge writes out by hand, so both must change together.
 */
const deckHeight = (x: number): number => 0.5 * (1 - (x / 4) ** 2);

function deckPainter(seed: number): VertexPainter {
  const [low, high] = [new Color(0xb9def2), new Color(0xe9f3fb)];
  const [blue, ice] = [new Color(ICE_BLUE), new Color(ICE)];
  return (color, n, { x, y, z }) => {
    const q = valueNoise3(1.3 * x + seed, 2 * y, 1.3 * z);
    // Upward faces are coloured as snow. The clamp matters because the sum can leave the range 0
    // to 1: a q of 0.8 gives 1.1 and is held at the lighter colour.
    if (n.y > 0.5) color.lerpColors(low, high, clamp(1.5 * q - 0.1, 0, 1));
    else color.lerpColors(blue, ice, q);
  };
}

function bridgeRail(rng: Rng, side: 1 | -1): PartList {
  const z = 1.24 * side;
  const tops: Point3[] = [];
  // Fills tops as a side effect, so the posts must be built before rope is called; the ropes then
  // follow the jittered posts.
  const posts = [0, 1, 2, 3, 4].map((i): PartList => {
    const x = -3.7 + 1.85 * i;
    const top: Point3 = [x + rng.range(-0.04, 0.04), deckHeight(x) + 1.02, z + 0.05 * side];
    tops.push(top);
    return [
      cylSpan([x, deckHeight(x) - 0.35, z], top, 0.06, WOOD, { seg: 5, to: WOOD_DARK }),
      { geo: facetGeo(0.1), color: SNOW, pos: [top[0], top[1] + 0.03, top[2]], scale: [1, 0.6, 1] },
      { geo: cylGeo(0.075, 0.075, 0.09, 5), color: ROPE, pos: [top[0], top[1] - 0.14, top[2]] },
    ];
  });
  const rope = (drop: number, sag: number, radius: number): ShapePart => {
    // Neighbouring posts get a low point halfway between them, so five posts give nine path
    // points. With drop -0.14 and sag 0.2 the rope hangs 0.34 below the average of the two tops.
    // The last post has no next one and adds just itself.
    const path = tops.flatMap(([x, y, at], i): Point3[] => {
      const held: Point3 = [x, y + drop, at];
      const next = tops[i + 1];
      return next ? [held, [(x + next[0]) / 2, (y + next[1]) / 2 + drop - sag, z + 0.04 * side]] : [held];
    });
    return tubePart(path, radius, ROPE, { n: 3, to: 0x8a7650 });
  };
  return [posts, rope(-0.14, 0.2, 0.024), rope(-0.56, 0.12, 0.02)];
}

function bridgeIcicles(rng: Rng, side: 1 | -1): ShapePart[] {
  return Array.from({ length: 9 }, (_, i) => {
    const x = -2.5 + 0.62 * i + rng.range(-0.15, 0.15);
    // The limit stops long icicles near the ends: hung at deck height minus 0.2, a tip ends no
    // lower than y -0.06. At x -2.5 the deck is about 0.305 high, so a draw of 0.3 is cut to
    // 0.165.
    return { x, length: Math.min(rng.range(0.16, 0.42), deckHeight(x) - 0.14) };
  })
    .filter(({ length }) => length > 0.1)
    .map(({ x, length }) => iciclePart(x, deckHeight(x) - 0.2, 1.36 * side, length, 0.045));
}

export function iceBridge(rng: Rng): PartList {
  const planks = Array.from({ length: 14 }, (_, t): ShapePart => {
    const x = -4 + (8 * (t + 0.5)) / 14;
    const geo = boxGeo(8 / 14 - 0.035, 0.36, 2.24 + rng.range(-0.06, 0.06));
    const pos: Point3 = [x, deckHeight(x) - 0.08, rng.range(-0.02, 0.02)];
    // The tilt is the angle of the deck curve's slope, so planks lie along the arch: the first, at
    // x -3.71, gets atan(0.232), about 0.23 radians, rising toward the middle.
    return { geo, color: ICE_PALE, pos, rot: [0, 0, Math.atan(-x / 16)], paint: deckPainter(3.1 * t) };
  });
  return [
    planks,
    mirrored((side) => {
      const path = Array.from({ length: 9 }, (_, i): Point3 => {
        const x = -4.1 + (8.2 * i) / 8;
        return [x, deckHeight(x) - 0.06, 1.18 * side];
      });
      return tubePart(path, 0.15, 0x8a6846, { n: 5, to: WOOD_DARK });
    }),
    [-2.9, -1, 1, 2.9].map((x) => {
      const y = deckHeight(x) - 0.2;
      return cylSpan([x, y, -1.54], [x, y, 1.54], 0.1, WOOD, { seg: 6, to: WOOD_DARK });
    }),
    mirrored((side) => bridgeRail(rng, side)),
    mirrored((side) => bridgeIcicles(rng, side)),
    mirrored((side) =>
      mirrored((end) => snowMoundPart(rng, 0.7, 0.45, 0.3, [4.05 * end, 0, 1.45 * side], 0.3 * end * side, 6)),
    ),
    mirrored((end) => ({
      geo: boxGeo(0.8, 1.5, 1.968),
      color: ICE,
      to: ICE_DEEP,
      pos: [1.55 * end, deckHeight(1.55) - 0.95, 0],
      paint: noisePainter(0.1, 1.55 * end),
    })),
  ];
}

/** Snow on top, clear at the edge, dark under water. */
function floePainter(seed: number): VertexPainter {
  const [shade, white] = [new Color(0xd4e8f7), new Color(0xffffff)];
  const [sunk, blue] = [new Color(0x2a70b4), new Color(ICE_BLUE)];
  const [edge, pale] = [new Color(0x7fc8f0), new Color(ICE_PALE)];
  return (color, n, { x, y, z }) => {
    const a = valueNoise3(2.1 * x + seed, 1.3, 2.1 * z);
    if (n.y > 0.5) color.lerpColors(shade, white, clamp(1.6 * a - 0.15, 0, 1));
    else if (y < -0.05) color.lerpColors(sunk, blue, a);
    else color.lerpColors(edge, pale, a);
  };
}

function floeSlab(rng: Rng, rx: number, rz: number, pos: Point3, yaw: number, sides = 8, top = 0.14): ShapePart {
  // One set of corner factors serves all four rings, so the corners stay in line and the sides
  // don't twist, apart from the small turn given to the innermost ring.
  const factors = ringJitter(rng, sides, 0.2);
  const phase = rng.range(0, 6);
  const ring = (y: number, size: number, turn = 0): Point3[] =>
    ellipseRing(y, size * rx, size * rz, factors, 0, 0, phase + turn);
  const uneven = (points: readonly Point3[]): Point3[] =>
    points.map(([x, y, z]) => [x, y + rng.range(-0.025, 0.03), z]);
  // From the bottom up: a narrow underside, the widest ring near the waterline, the rim and a
  // smaller inner ring. The two upper rings get a random height per corner, so the top isn't flat.
  const rings = [ring(-0.38, 0.7), ring(-0.03, 1), uneven(ring(top, 0.93)), uneven(ring(top + 0.03, 0.5, 0.3))];
  const geo = loftGeo(rings, { b: true });
  return { geo, color: ICE_PALE, pos, rot: [0, yaw, 0], paint: floePainter(rng.range(0, 30)) };
}

/**
 * The height 0.185 fits a slab with the default top of 0.14, whose inner ring lies at about 0.17.
 * On a slab with a lower top the crack would float.
 */
const floeCrack = (
  from: readonly [x: number, z: number],
  to: readonly [x: number, z: number],
  half = 0.035,
): ShapePart => ({ geo: crackGeo(from, to, half, 0.185), color: 0x3f86c8 });

/**
 * Variant 0 is one cracked slab, 1 a group of three pieces, and any other number a slab with a
 * tilted block on it.
 */
export function iceFloe(rng: Rng, variant: number): PartList {
  if (variant === 0)
    return [
      floeSlab(rng, 1.5, 1.2, [0, 0, 0], 0, 9),
      floeCrack([-0.9, -0.3], [0.5, 0.25]),
      floeCrack([0.2, 0.12], [0.75, -0.5], 0.028),
      iceLumpPart(rng, 0.26, 0.24, 0.22, [0.5, 0.12, 0.45], { snow: 1 }),
    ];
  if (variant === 1)
    return [
      floeSlab(rng, 1, 0.8, [-0.6, 0, -0.15], 0.3, 7),
      floeSlab(rng, 0.75, 0.6, [0.85, 0, 0.35], -0.5, 6, 0.11),
      floeSlab(rng, 0.34, 0.3, [0.35, 0, -0.85], 1, 5, 0.09),
    ];
  return [
    floeSlab(rng, 1.1, 0.9, [0, 0, 0], 0.5, 8, 0.12),
    {
      geo: iceLumpGeo(rng, 0.62, 0.8, 0.5, 5),
      color: ICE,
      pos: [-0.2, 0.05, -0.1],
      rot: [0.1, 0.4, 0.3],
      paint: icePainter({ seed: 3, snow: 1, snowAt: 0.45 }),
    },
    iceLumpPart(rng, 0.22, 0.2, 0.2, [0.6, 0.12, 0.35], { snow: 1 }),
  ];
}
