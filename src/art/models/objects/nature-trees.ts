/*
 * Builds living trees, a dead one, a stump and a fallen log as lists of parts. A trunk comes first
 * in each tree, and boughs, leaves and roots are placed from the same top point, curve or running
 * height, so they follow when the trunk changes. Leaf clumps are painted from the darker to the
 * lighter foliage colour, with a different last argument to the painter for each clump of a tree.
 * All variety comes from draws on the random source, whose order decides the shape.
 */
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../kit';
import { boxGeo, coneGeo, cylGeo, noisyRock, starCone } from '../shapes/geo';
import type { PartList } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter } from '../shapes/paint';
import { coneSpan, cylSpan, limbChain, radial, shapePart, times } from '../shapes/parts';
import { mushroomCluster, NATURE_BARK, NATURE_BARK_DARK } from './nature-kit';

/** Trees of the forest and what is left of them. */

export interface Foliage {
  /** Faces that look down. */
  readonly lo: number;
  readonly hi: number;
}

/**
 * Without bark colours of its own a tree gets the shared ones from the kit.
 */
interface TreeColors extends Foliage {
  readonly bark?: number;
  readonly barkDark?: number;
}

/** A short leaning trunk under a heap of leafy clumps. */
export function broadleafTree(colors: TreeColors): (rng: Rng) => PartList {
  const { lo, hi, bark = NATURE_BARK, barkDark = NATURE_BARK_DARK } = colors;
  return (rng) => {
    const height = rng.range(1.9, 2.5);
    const lx = rng.range(-0.3, 0.3);
    const lz = rng.range(-0.3, 0.3);
    const top: Point3 = [lx, height, lz];
    // Halfway up, the trunk has moved only a quarter of its full lean, so it curves instead of
    // tilting. With lx 0.2 the bend is at 0.05 and the top at 0.2.
    const bend: Point3 = [lx * 0.25, height * 0.5, lz * 0.25];
    const trunk = limbChain([[0, -0.1, 0], bend, top], 0.34, 0.2, bark, { seg: 7, to: barkDark });
    const roots = radial(
      4,
      (sin, cos) => {
        // The two distances are drawn separately, so a root's foot strays a little from the
        // straight line outwards.
        const foot: Point3 = [sin * rng.range(0.55, 0.75), -0.04, cos * rng.range(0.55, 0.75)];
        return coneSpan([sin * 0.16, 0.34, cos * 0.16], foot, 0.13, barkDark, { seg: 5 });
      },
      rng.range(0, 3),
    );
    // All places and sizes of the crown are drawn before the first clump is shaped.
    const crown = crownClumps(rng, top).map(({ at, r }, k): PartList => {
      // A bough ends four fifths of the way from the trunk's top to the clump's middle, measured
      // sideways, and 0.2 below that middle, so its end is hidden in the leaves.
      const bough: Point3 = [at[0] * 0.8 + lx * 0.2, at[1] - 0.2, at[2] * 0.8 + lz * 0.2];
      // Boughs go to clumps 1 to 3, the first of the ring. Clump 0 sits right over the trunk and
      // needs none.
      return [
        k >= 1 && k <= 3 && cylSpan(top, bough, 0.1, barkDark, { seg: 5, r1: 0.05 }),
        shapePart(noisyRock(r, rng, { jitter: 0.2 }), hi, at, [0, rng.range(0, 6), 0], {
          wind: 0.75,
          paint: gradientPainter(lo, hi, k * 3.7),
        }),
      ];
    });
    return [trunk, roots, crown];
  };
}

/** The middle one, a ring around it, one on top. */
function crownClumps(rng: Rng, [lx, height, lz]: Point3): { at: Point3; r: number }[] {
  // The order of the result matters: broadleafTree picks the clumps that get a bough by their
  // index, with the middle one at 0 and the ring from 1.
  const count = 4 + rng.int(2);
  // The radius is at least 1.35 and the middle 1.25 above the trunk's top, so the clump reaches
  // down over the trunk's end.
  const middle = { at: [lx, height + 1.25, lz] as const, r: rng.range(1.35, 1.6) };
  const start = rng.range(0, 6.28);
  const ring = times(count, (i) => {
    const angle = start + (i / count) * Math.PI * 2 + rng.range(-0.25, 0.25);
    const out = rng.range(1, 1.4);
    const y = height + rng.range(0.55, 1.35);
    return { at: [lx + Math.cos(angle) * out, y, lz + Math.sin(angle) * out] as const, r: rng.range(0.85, 1.2) };
  });
  const tip = [lx + rng.range(-0.3, 0.3), height + 2.25, lz + rng.range(-0.3, 0.3)] as const;
  return [middle, ...ring, { at: tip, r: rng.range(0.85, 1.05) }];
}

export function pineTree({ lo, hi }: Foliage): (rng: Rng) => PartList {
  return (rng) => {
    const tiers = 4 + rng.int(2);
    const clear = rng.range(1, 1.4);
    // Radius and y are carried from tier to tier and read again for the tip, so tiers must be
    // built from the bottom up and before the tip. From radius 1.8 and y 1.2, the second tier gets
    // about 1.4 and 2.01.
    let radius = rng.range(1.65, 1.9);
    let y = clear;
    // The trunk ends between the bases of the second and third tier, where the boughs cover it.
    const trunk = cylSpan([0, -0.1, 0], [0, clear + 1.2, 0], 0.26, NATURE_BARK, {
      seg: 6,
      r1: 0.14,
      to: NATURE_BARK_DARK,
    });
    const boughs = times(tiers, (k) => {
      const height = 1.45 - 0.08 * k;
      // Tiers take 7 and 8 by turns for the star, so that the points of neighbouring tiers do not
      // line up.
      const tier = shapePart(
        starCone(radius, height, 7 + (k % 2), rng),
        hi,
        [rng.range(-0.06, 0.06), y, rng.range(-0.06, 0.06)],
        [0, rng.range(0, 6), 0],
        { wind: [0.12, 0.42], paint: gradientPainter(lo, hi, 5.1 * k) },
      );
      // A tier rises by only 0.56 of its height, so each one overlaps the tier below.
      y += 0.56 * height;
      radius *= 0.78;
      return tier;
    });
    const tip = shapePart(coneGeo(radius * 0.75, 1, 6), hi, [0, y + 0.42, 0], [0, 0, 0], {
      wind: 0.5,
      paint: gradientPainter(lo, hi, 9),
    });
    return [trunk, boughs, tip];
  };
}

export function birchTree(rng: Rng): PartList {
  const height = rng.range(3.4, 4.2);
  const bx = rng.range(-0.35, 0.35);
  const bz = rng.range(-0.35, 0.35);
  // The middle of the trunk at share f of its height. Squaring f bends it more towards the top:
  // halfway up it has moved a quarter of bx and bz. Marks and branches use this too and so stay on
  // the trunk.
  const trunkAt = (f: number): Point3 => [bx * f * f, height * f, bz * f * f];
  const trunk = limbChain([[0, -0.1, 0], trunkAt(0.35), trunkAt(0.7), trunkAt(1)], 0.16, 0.06, 0xece8dc, {
    seg: 6,
    to: 0xcfc9b8,
  });
  const marks = times(6, () => {
    const f = rng.range(0.08, 0.7);
    const angle = rng.range(0, 6.28);
    // The trunk's radius at f, thinning from 0.16 to 0.06 as in the chain above; at 0.5 it is
    // 0.11. This puts the marks on the bark.
    const out = 0.16 - 0.1 * f;
    const [x, y, z] = trunkAt(f);
    const at: Point3 = [x + Math.sin(angle) * out, y, z + Math.cos(angle) * out];
    return shapePart(boxGeo(0.11, 0.04, 0.03), 0x3a342e, at, [0, angle, 0]);
  });
  const clusters = 5 + rng.int(2);
  const leaves = times(clusters, (k): PartList => {
    const f = 0.55 + (0.5 * k) / clusters;
    // A step of 2.4 radians, about 137 degrees, keeps clusters that follow each other on different
    // sides.
    const angle = 2.4 * k + rng.range(-0.3, 0.3);
    // The last and highest cluster sits on the trunk's line and gets no twig.
    const out = k < clusters - 1 ? rng.range(0.35, 0.75) : 0;
    const from = trunkAt(Math.min(1, f));
    const at: Point3 = [
      from[0] + Math.cos(angle) * out,
      height * f + rng.range(-0.1, 0.2),
      from[2] + Math.sin(angle) * out,
    ];
    return [
      out > 0 && cylSpan(from, at, 0.04, 0xcfc9b8, { seg: 4, r1: 0.02 }),
      shapePart(noisyRock(rng.range(0.55, 0.8), rng, { jitter: 0.25, squash: 0.8 }), 0xd3e66a, at, [0, 0, 0], {
        wind: 1,
        paint: gradientPainter(0x6f9a2e, 0xd3e66a, 2.3 * k),
      }),
    ];
  });
  return [trunk, marks, leaves];
}

const DEAD_WOOD = 0x7a6a5a;
const DEAD_WOOD_DARK = 0x52463c;

export function deadTree(rng: Rng): PartList {
  const height = rng.range(2.4, 3);
  const lx = rng.range(-0.4, 0.4);
  const lz = rng.range(-0.3, 0.3);
  const top: Point3 = [lx, height, lz];
  const trunk = limbChain([[0, -0.1, 0], [lx * 0.2, height * 0.55, 0.05], top], 0.3, 0.14, DEAD_WOOD, {
    seg: 6,
    to: DEAD_WOOD_DARK,
  });
  const roots = radial(
    3,
    (sin, cos) =>
      coneSpan([sin * 0.14, 0.3, cos * 0.14], [sin * 0.6, -0.04, cos * 0.6], 0.11, DEAD_WOOD_DARK, { seg: 5 }),
    rng.range(0, 3),
  );
  const count = 4 + rng.int(2);
  const branches = times(count, (k) => {
    const angle = (k / count) * Math.PI * 2 + rng.range(-0.4, 0.4);
    const from = lerpPoint([0, 0, 0], top, rng.range(0.55, 1));
    const length = rng.range(0.9, 1.6);
    // A point reached from another one by going outwards and up, with turn added to the branch's
    // own direction.
    const away = (turn: number, out: number, up: number, [x, y, z]: Point3): Point3 => [
      x + Math.cos(angle + turn) * out,
      y + up,
      z + Math.sin(angle + turn) * out,
    ];
    // Branches steepen after the elbow. With length 1.2 the elbow is 0.66 out and 0.42 up, and the
    // tip 1.2 out and 1.14 up. The side twig turns the other way from the tip.
    const elbow = away(0, 0.55 * length, 0.35 * length, from);
    const tip = away(0.3, length, 0.95 * length, from);
    return [
      limbChain([from, elbow, tip], 0.09, 0.03, DEAD_WOOD, { seg: 5, point: true }),
      coneSpan(elbow, away(-0.9, 0.5, 0.45, elbow), 0.04, DEAD_WOOD, { seg: 4 }),
    ];
  });
  return [trunk, roots, branches];
}

const CUT_WOOD = 0xd2ae78;
const CUT_RING = 0xb9925c;
/**
 * Having no glow, these mushrooms get white spots.
 */
const BRACKET = { cap: 0xd9a05a, gill: 0xa86a32 };
const MOSS = 0x86ac4a;
const MOSS_DARK = 0x4f7a34;

/**
 * The cut face is a stack of discs that get narrower and end a little higher each time, at about
 * 0.52, 0.526 and 0.532 over the wood's 0.5. Equal heights would make the rings flicker.
 */
export function treeStump(rng: Rng): PartList {
  return [
    shapePart(cylGeo(0.4, 0.52, 0.5, 8), NATURE_BARK, [0, 0.25, 0], [0, rng.range(0, 3), 0], { to: NATURE_BARK_DARK }),
    shapePart(cylGeo(0.37, 0.37, 0.03, 8), CUT_WOOD, [0, 0.505, 0]),
    shapePart(cylGeo(0.2, 0.2, 0.035, 8), CUT_RING, [0, 0.508, 0]),
    shapePart(cylGeo(0.07, 0.07, 0.04, 6), 0x8a6a3f, [0.02, 0.512, 0.01]),
    radial(
      4,
      (sin, cos) =>
        coneSpan([sin * 0.3, 0.2, cos * 0.3], [sin * 0.85, -0.03, cos * 0.85], 0.14, NATURE_BARK_DARK, { seg: 5 }),
      rng.range(0, 3),
    ),
    mushroomCluster(rng, [0.45, 0, 0.2], 0.7, BRACKET),
    shapePart(noisyRock(0.2, rng, { squash: 0.4 }), MOSS, [-0.2, 0.5, -0.12], [0, 0, 0], {
      paint: gradientPainter(MOSS_DARK, MOSS),
    }),
  ];
}

export function fallenLog(rng: Rng): PartList {
  const length = rng.range(1.9, 2.5);
  const end = length / 2;
  // Lays a cylinder along x at the log's height. The turn brings its top to the negative end, so
  // r0 is the radius there and r1 the one at the positive end. That is why the cut faces differ:
  // 0.27 inside 0.3, and 0.27 is too small for the 0.34 end, which has 0.3.
  const lying = (r0: number, r1: number, long: number, color: number, x: number, to = color): PartList =>
    shapePart(cylGeo(r0, r1, long, 8), color, [x, 0.3, 0], [0, 0, RIGHT_ANGLE], { to });
  return [
    lying(0.3, 0.34, length, NATURE_BARK, 0, NATURE_BARK_DARK),
    lying(0.27, 0.27, 0.03, CUT_WOOD, -end - 0.005),
    lying(0.13, 0.13, 0.04, CUT_RING, -end - 0.01),
    lying(0.3, 0.3, 0.03, CUT_WOOD, end + 0.005),
    lying(0.15, 0.15, 0.04, CUT_RING, end + 0.01),
    cylSpan([0.2 * length, 0.45, 0.1], [0.3 * length, 0.85, 0.4], 0.08, NATURE_BARK_DARK, { seg: 5, r1: 0.05 }),
    shapePart(noisyRock(0.3, rng, { squash: 0.35 }), MOSS, [-0.2 * length, 0.6, 0.03], [0, 0, 0], {
      scale: [1.5, 1, 0.9],
      paint: gradientPainter(MOSS_DARK, MOSS),
    }),
    mushroomCluster(rng, [-0.05 * length, 0, 0.42], 0.6, BRACKET),
  ];
}
