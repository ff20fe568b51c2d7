/*
 * Builds burnt trees, tufts of glowing grass and ashen bushes as nested part lists, shaped by a
 * random source and a variant number. A tree first fixes its trunk as two functions of height, one
 * for the middle and one for the thickness; crowns, hollows and cracks are placed through the same
 * functions, which keeps them on the wood. Numbers are drawn in the order the code runs, so
 * adding, removing or moving a draw changes the shapes that follow for the same seed.
 */
import { Color } from 'three';
import { clamp, smoothstep } from '../../../core/math';
import { lerpPoint, type Point3 } from '../kit';
import { moved } from '../points';
import { ballGeo, bladeGeometry, coneGeo, cylGeo, facetGeo, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart, VertexPainter } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { boxSpan, coneSpan, radial, shapePart, times } from '../shapes/parts';
import {
  aroundY,
  twistTubePart,
  VOLCANO_CHAR,
  VOLCANO_CHARRED_WOOD,
  VOLCANO_EMBER,
  VOLCANO_LAVA_HOT,
  VOLCANO_SOOT,
} from './volcano-kit';

/** What burned on the slopes, and the little that grows there again. */

const ember = { to: VOLCANO_EMBER, glow: 1 } as const;

/** Replaces the part's colour: ash streaks over dark wood, darkest at the foot. */
function charredPainter(seed: number): VertexPainter {
  const [dark, light, ash] = [new Color(0x2a2325), new Color(0x7c7274), new Color(0xb9afae)];
  return (color, n, c) => {
    // Noise moves slower along y (1.1 against 3), which stretches its patches into upright
    // streaks.
    const v = valueNoise3(3 * c.x + seed, 1.1 * c.y, 3 * c.z);
    color.lerpColors(dark, light, clamp(0.42 + (v - 0.5) * 1.4 + 0.5 * n.y, 0, 1));
    if (v > 0.58) color.lerp(ash, Math.min(1, (v - 0.58) * 2.4));
    color.multiplyScalar(0.8 + 0.2 * smoothstep(0, 1.4, c.y));
  };
}

interface BurntTrunk {
  readonly rng: Rng;
  readonly paint: VertexPainter;
  /** The middle and the radius at a share of the height. */
  readonly at: (f: number) => Point3;
  readonly radius: (f: number) => number;
}

/**
 * Builds trunk and roots, then lets the variant choose the crown. An unknown variant takes the
 * fallback sizes and stays without a crown, since the optional call yields undefined.
 */
export function burntTree(rng: Rng, variant: number): PartList {
  const seed = rng.range(0, 40);
  const height = ([5.7, 5.3, 4.7][variant] ?? 5.7) * rng.range(0.95, 1.05);
  const lx = rng.range(-0.5, 0.5) + (variant === 1 ? 0.5 : 0);
  const lz = rng.range(-0.3, 0.3);
  const phase = rng.range(0, 6);
  const width = variant === 2 ? 0.34 : 0.28;
  const tree: BurntTrunk = {
    rng,
    paint: charredPainter(seed),
    // The sideways sway is multiplied by f, so the foot stays at x 0 and z 0 however the trunk
    // bends.
    at: (f) => [
      lx * f + 0.3 * f * Math.sin(4.2 * f + phase),
      height * f - 0.15,
      lz * f + 0.26 * f * Math.cos(3.4 * f + phase),
    ],
    // The first term tapers the trunk, 0.06 keeps the top from closing to nothing, and the eighth
    // power flares the foot: at width 0.28 the radius is 0.54 at f 0 and 0.06 at f 1.
    radius: (f) => width * (1 - f) ** 0.7 + 0.06 + 0.2 * (1 - f) ** 8,
  };
  const { paint, at, radius } = tree;
  // Share of the full height that still stands. It must match where the crown starts, 0.8 in
  // snappedCrown and 0.45 in stumpCrown, or the crown floats or sinks into the wood.
  const length = [1, 0.8, 0.45][variant] ?? 1;
  const points = variant === 2 ? 5 : 8;
  const trunk = twistTubePart(
    times(points, (k) => at((k / (points - 1)) * length)),
    (u) => radius(u * length),
    VOLCANO_CHARRED_WOOD,
    { seg: 6, twist: 0.4, cap1: true, paint },
  );
  const roots = radial(
    4,
    (sin, cos) => {
      const foot: Point3 = [sin * rng.range(0.65, 0.9), -0.05, cos * rng.range(0.65, 0.9)];
      return coneSpan([0.2 * sin, 0.42, 0.2 * cos], foot, 0.14, VOLCANO_CHAR, { paint });
    },
    rng.range(0, 3),
  );
  return [trunk, roots, [wholeCrown, snappedCrown, stumpCrown][variant]?.(tree)];
}

/**
 * Turns 2.4 radians (about 137 degrees) from one branch to the next, so that neighbours do not
 * line up. Higher ones are shorter: the length factor drops from 0.96 at f 0.48 to 0.78 at 0.93.
 */
function wholeCrown(tree: BurntTrunk): PartList {
  const { rng, at, radius } = tree;
  const start = rng.range(0, 6);
  return [
    [0.48, 0.6, 0.72, 0.84, 0.93].map((f, i) => {
      const length = rng.range(1.3, 2) * (1.15 - 0.4 * f);
      const rise = rng.range(0.55, 1);
      return burntBranch(tree, at(f), start + 2.4 * i, { length, rise, radius: 0.62 * radius(f), lit: i % 2 === 0 })
        .parts;
    }),
    branchTip(tree, at(1), at(0.9), radius(1), false, 1.6),
    glowingHollow(tree, 0.22, 0.3, 1),
    emberCrack(tree, 0.34, 0.5, -0.5),
  ];
}

/** Broken off at four fifths of its height, with fire still inside. */
function snappedCrown(tree: BurntTrunk): PartList {
  const { rng, paint, at, radius } = tree;
  const end = at(0.8);
  const r = radius(0.8);
  // The hot disc has radius 0.78 r, just inside the splinters standing at 0.8 r, so it glows
  // between them. Odd splinters rise 0.95 and even ones 0.45, which makes the break ragged.
  return [
    shapePart(cylGeo(0.78 * r, 0.78 * r, 0.05, 6), VOLCANO_LAVA_HOT, moved(end, 0, 0.01, 0), [0, 0, 0], { glow: 1 }),
    radial(
      5,
      (sin, cos, i) =>
        coneSpan(
          moved(end, 0.8 * r * sin, -0.15, 0.8 * r * cos),
          moved(end, 1.15 * r * sin, i % 2 ? 0.95 : 0.45, 1.15 * r * cos),
          0.5 * r,
          VOLCANO_CHARRED_WOOD,
          { seg: 4, paint },
        ),
      rng.range(0, 3),
    ),
    burntBranch(tree, at(0.5), 2.2 + rng.range(-0.4, 0.4), {
      length: 2.3,
      rise: 0.7,
      radius: 0.7 * radius(0.5),
      lit: true,
      bends: 4,
    }).parts,
    burntBranch(tree, at(0.36), -1, { length: 0.8, rise: 0.5, radius: 0.55 * radius(0.36), lit: false, bends: 2 })
      .parts,
    burntBranch(tree, at(0.68), -2.2, { length: 1.2, rise: 0.9, radius: 0.6 * radius(0.68), lit: true }).parts,
    glowingHollow(tree, 0.2, 0.2, 1.35),
    emberCrack(tree, 0.3, 0.55, 0.6),
    emberCrack(tree, 0.5, 0.7, -0.9),
  ];
}

function stumpCrown(tree: BurntTrunk): PartList {
  const { rng, paint, at, radius } = tree;
  const start = rng.range(0, 6);
  return [
    times(3, (i) => {
      const angle = start + 2.1 * i + rng.range(-0.25, 0.25);
      const length = rng.range(2.2, 2.8);
      const limb = burntBranch(tree, at(0.45), angle, {
        length,
        rise: rng.range(0.9, 1.1),
        radius: 0.78 * radius(0.45),
        lit: i !== 1,
        bends: 4,
      });
      // The middle of the limb's five points, as `bends` is 4 here; it takes at least 2 bends for
      // this entry to exist.
      const from = limb.points[2] as Point3;
      const twig = start + 2.1 * i + 1.6;
      const tip = moved(from, 0.8 * Math.sin(twig), 0.75, 0.8 * Math.cos(twig));
      return [limb.parts, coneSpan(from, tip, 0.07, VOLCANO_CHARRED_WOOD, { seg: 4, paint })];
    }),
    glowingHollow(tree, 0.2, 0, 1.2),
    emberCrack(tree, 0.08, 0.2, 2.2),
  ];
}

interface Branch {
  readonly length: number;
  /** Height gained, as a share of the length. */
  readonly rise: number;
  readonly radius: number;
  /** Ends in a glowing tip. */
  readonly lit: boolean;
  readonly bends?: number;
}

/**
 * Bends a limb outward from `start`, then adds a tip and a side twig. Angles count from +z towards
 * +x. The points are returned too, because stumpCrown hangs a further twig on them.
 */
function burntBranch(
  tree: BurntTrunk,
  start: Point3,
  angle: number,
  branch: Branch,
): { parts: PartList; points: Point3[] } {
  const { rng, paint } = tree;
  const { length, rise, radius, lit, bends = 3 } = branch;
  const curl = rng.range(-0.7, 0.7);
  const points = times(bends + 1, (j): Point3 => {
    if (!j) return start;
    const f = j / bends;
    const heading = angle + curl * f;
    // The sine makes the limb run outward quickly at first, while the power 1.7 holds back its
    // climb, so it curves upwards. At f 1 the two shares sum to 1 and `out` equals `length`.
    const out = length * (0.55 * f + 0.45 * Math.sin((f * Math.PI) / 2));
    const sag = j === 1 ? 0.04 : 0;
    return moved(start, Math.sin(heading) * out, rise * length * f ** 1.7 - sag, Math.cos(heading) * out);
  });
  const last = points[bends] as Point3;
  const before = points[bends - 1] as Point3;
  const limb = twistTubePart(points, (u) => radius * (1 - 0.72 * u), VOLCANO_CHARRED_WOOD, { twist: 0.3, paint });
  // The limb has thinned to 0.28 of its radius here, so a tip of 0.3 covers the joint.
  const tip = branchTip(tree, last, before, 0.3 * radius, lit);
  const from = points[Math.max(1, bends - 1)] as Point3;
  const heading = angle + curl + (rng() < 0.5 ? 1.1 : -1.1);
  const end = moved(from, 0.34 * length * Math.sin(heading), 0.3 * length, 0.34 * length * Math.cos(heading));
  const twig = coneSpan(from, end, 0.42 * radius, VOLCANO_CHARRED_WOOD, { seg: 4, paint });
  return { parts: [limb, tip, twig], points };
}

/** Goes on from `end` the way it came from `before`. */
function branchTip(
  { paint }: BurntTrunk,
  end: Point3,
  before: Point3,
  radius: number,
  lit: boolean,
  share = 0.35,
): ShapePart {
  // The negative share extrapolates past `end`: with 0.35 the tip lies 35 percent of the last
  // segment further on.
  const tip = moved(lerpPoint(end, before, -share), 0, 0.06, 0);
  if (lit) return coneSpan(end, tip, radius, VOLCANO_LAVA_HOT, { ...ember, seg: 4 });
  return coneSpan(end, tip, radius, VOLCANO_CHARRED_WOOD, { seg: 4, paint });
}

/**
 * The dark ball is flattened along the direction `side` faces, and the turn about y keeps that
 * flat side outwards. The hot ball sits 0.05 k further out and reaches 0.13 k against the soot's
 * 0.1 k, so it shows, low in the hollow.
 */
function glowingHollow({ at, radius }: BurntTrunk, f: number, side: number, k: number): PartList {
  const [sin, cos] = [Math.sin(side), Math.cos(side)];
  const out = 0.82 * radius(f);
  const mouth = moved(at(f), out * sin, 0, out * cos);
  const turn: Point3 = [0, side, 0];
  return [
    shapePart(ballGeo(1, 0), VOLCANO_SOOT, mouth, turn, { scale: [0.17 * k, 0.32 * k, 0.1 * k] }),
    shapePart(ballGeo(1, 0), VOLCANO_LAVA_HOT, moved(mouth, 0.05 * k * sin, -0.09 * k, 0.05 * k * cos), turn, {
      ...ember,
      scale: [0.1 * k, 0.15 * k, 0.08 * k],
    }),
  ];
}

/**
 * Two bars meet at a middle point taken from the trunk itself, so the crack follows the bend. Both
 * shares must stay below the standing part of the trunk, or the crack hangs in the air.
 */
function emberCrack({ at, radius }: BurntTrunk, from: number, to: number, side: number): PartList {
  const on = (f: number): Point3 => {
    const out = 0.93 * radius(f);
    return moved(at(f), out * Math.sin(side), 0, out * Math.cos(side));
  };
  const middle = on((from + to) / 2);
  return [
    boxSpan(on(from), middle, 0.045, VOLCANO_EMBER, { d: 0.05, glow: 1 }),
    boxSpan(middle, on(to), 0.035, VOLCANO_LAVA_HOT, { ...ember, d: 0.05 }),
  ];
}

/** Blades, height and how far they spread. */
const EMBER_GRASS = [
  [10, 0.38, 0.2],
  [8, 0.62, 0.15],
  [9, 0.26, 0.34],
] as const;

export function emberGrass(rng: Rng, variant: number): PartList {
  const [count, height, spread] = EMBER_GRASS[variant] ?? EMBER_GRASS[0];
  const low = variant === 2;
  const blades = times(count, (k) => {
    const angle = rng.range(0, Math.PI * 2);
    // The first blade stands in the middle, so that the tuft is not hollow.
    const out = k ? rng.range(0, spread) : 0;
    const h = height * rng.range(0.6, 1.15);
    const lean = h * rng.range(0.25, 0.6) * (variant === 1 ? 1.3 : 1);
    const turn: Point3 = [0, angle + rng.range(-0.5, 0.5), 0];
    const lit = rng() < (low ? 0.8 : 0.6);
    const w = 0.15 * height + 0.025;
    const a: Point3 = [-w / 2, 0, 0];
    const b: Point3 = [w / 2, 0, 0];
    // The lean is 0.32 of its full value at 0.55 of the height, so the blade curves over instead
    // of tilting straight. The lower and upper pieces share these two corners and both have wind
    // 0.55 here; changing one alone would split the blade as it sways.
    const c: Point3 = [-0.36 * w, 0.55 * h, 0.32 * lean];
    const d: Point3 = [0.36 * w, 0.55 * h, 0.32 * lean];
    const lower = trianglesGeometry([
      [a, b, d],
      [a, d, c],
    ]);
    const at = aroundY(angle, out);
    return [
      shapePart(lower, low ? 0x8a735a : 0xc4a672, at, turn, { to: 0x3a2e28, wind: [0, 0.55] }),
      shapePart(trianglesGeometry([[c, d, [0, h, lean]]]), lit ? VOLCANO_LAVA_HOT : 0xe0cc98, at, turn, {
        to: lit ? VOLCANO_EMBER : 0xc4a672,
        glow: lit ? 0.95 : 0,
        wind: [0.55, 1],
      }),
    ];
  });
  const sparks = times(low ? 3 : 2, () => {
    const at: Point3 = [rng.range(-0.2, 0.2), height * rng.range(0.9, 1.6), rng.range(-0.2, 0.2)];
    return shapePart(facetGeo(0.022), VOLCANO_LAVA_HOT, at, [0, 0, 0], { glow: 1, wind: 1.4 });
  });
  return [blades, sparks];
}

/** Branches, height and reach. */
const ASH_BUSH = [
  [6, 1.1, 0.7],
  [5, 1.55, 0.5],
  [6, 0.75, 0.95],
] as const;

const ASH_TWIG = 0xa39a98;
const ASH_TWIG_DARK = 0x4a4446;

/**
 * Spreads the stems round the circle with some jitter. A stem's wind ends at 0.35, and the bud or
 * leaf on its tip starts from the same value, so that it stays attached while swaying.
 */
export function ashBush(rng: Rng, variant: number): PartList {
  const [count, tall, wide] = ASH_BUSH[variant] ?? ASH_BUSH[0];
  return times(count, (k) => {
    const angle = (2 * Math.PI * k) / count + rng.range(-0.3, 0.3);
    const turn = angle + rng.range(-0.8, 0.8);
    const height = tall * rng.range(0.72, 1.1);
    const reach = wide * rng.range(0.7, 1.1);
    const elbow = aroundY(angle, 0.4 * reach, 0.5 * height);
    const tip = aroundY(turn, reach, height);
    const [x, , z] = lerpPoint(elbow, tip, 0.5);
    // Halfway between elbow and tip in plan, but at 0.82 of the height where a straight line would
    // pass 0.75, which arches the stem.
    const bend: Point3 = [x + rng.range(-0.08, 0.08), 0.82 * height, z + rng.range(-0.08, 0.08)];
    const side = turn + (k % 2 ? 1.3 : -1.3);
    const twig = moved(elbow, 0.5 * reach * Math.sin(side), 0.32 * height, 0.5 * reach * Math.cos(side));
    // Even stems carry a bud. Odd ones draw a number first and get a bud below 0.25, otherwise a
    // leaf; the short circuit spares even stems that draw.
    return [
      twistTubePart([aroundY(angle, 0.07, -0.05), elbow, bend, tip], (u) => 0.055 - 0.04 * u, ASH_TWIG, {
        seg: 4,
        to: ASH_TWIG_DARK,
        wind: [0, 0.35],
      }),
      coneSpan(elbow, twig, 0.03, ASH_TWIG, { seg: 3, to: ASH_TWIG_DARK, wind: 0.2 }),
      [0.35, 0.75].map((f) => {
        const from = lerpPoint(elbow, tip, f);
        const heading = rng.range(0, Math.PI * 2);
        const end = moved(from, 0.16 * Math.sin(heading), rng.range(0.02, 0.14), 0.16 * Math.cos(heading));
        return coneSpan(from, end, 0.02, 0xe6dcd6, { seg: 3, wind: 0.3 });
      }),
      k % 2 === 0 || rng() < 0.25
        ? emberBud(rng, tip)
        : shapePart(bladeGeometry(0.2, 0.07, 0.08), 0x9a8a96, tip, [0, turn, 0], { to: 0x5a4c56, wind: [0.35, 0.6] }),
    ];
  });
}

/**
 * The cap sits 0.09 above the tip, on the ball's stretched top at about 0.08, and shares its wind
 * so that the two move together.
 */
const emberBud = (rng: Rng, tip: Point3): PartList => [
  shapePart(ballGeo(0.075, 0), VOLCANO_LAVA_HOT, moved(tip, 0, -0.02, 0), [rng.range(0, 3), 0, 0], {
    to: VOLCANO_EMBER,
    scale: [1, 1.35, 1],
    glow: 0.95,
    wind: 0.35,
  }),
  shapePart(coneGeo(0.05, 0.07, 4), ASH_TWIG_DARK, moved(tip, 0, 0.09, 0), [0, 0, 0], { wind: 0.35 }),
];
