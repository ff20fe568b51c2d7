/*
 * Grows the plants of the hunting forest: glowing mushrooms, a thorn bush, a huge hollow tree and
 * an arch of roots. A builder first works out a few points of a stem, cane, limb or root, then
 * hangs caps, thorns, leaves or lamps on those same points or on the same curve, so the pieces
 * stay joined when sizes vary. The draws from `rng` happen in the order in which the code runs, so
 * moving a call changes the look of what comes after it. Lists may hold `undefined` or `false`
 * where a piece is left out. The moss colours are exported for the relics as well.
 */
import { lerpPoint, type Point3 } from '../kit';
import { ballGeo, boulderGeometry, coneGeo, cylGeo, domeGeo, facetGeo, noisyRock } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { gradientPainter, noisePainter, rockPainter } from '../shapes/paint';
import { coneSpan, cylSpan, leafSpan, limbChain, mirrored, radial, shapePart, times } from '../shapes/parts';
import {
  HUNT_BARK,
  HUNT_BARK_DARK,
  HUNT_CAP,
  HUNT_CAP_DARK,
  HUNT_LAMP,
  HUNT_RUNE,
  HUNT_SHADOW,
  HUNT_STONE,
  HUNT_STONE_DARK,
} from './hunt-kit';

/** What has grown old and strange in the hunting forest. */

export const MOSS_DARK = 0x3f6a34;
export const MOSS = 0x86ac4a;

/**
 * Picks one of three hand-made groups, each with one tall mushroom and two smaller ones. Heights
 * and some radii vary by `rng`, while the feet and the lean are fixed.
 */
export function giantMushrooms(rng: Rng, variant: number): PartList {
  const grow = (x: number, z: number, height: number, radius: number, dx: number, dz: number): PartList =>
    giantMushroom(rng, [x, z], height, radius, [dx, dz]);
  // The groups are functions so that only the chosen one is built. Plain lists would build all
  // three and use up draws for two that are thrown away. An index outside 0 to 2 gives
  // `undefined`, and then just the moss below remains.
  const group = [
    () => [
      grow(0, 0, rng.range(3.6, 4.2), rng.range(1.55, 1.8), 0.3, -0.2),
      grow(1.15, 0.6, 1.25, 0.6, 0.12, 0.1),
      grow(-0.9, 0.9, 0.7, 0.38, -0.05, 0.08),
    ],
    () => [
      grow(-0.3, 0, rng.range(3, 3.5), 1.4, -0.55, 0.1),
      grow(0.75, 0.3, rng.range(2, 2.4), 1.05, 0.5, 0.2),
      grow(0.2, 1.1, 0.8, 0.42, 0.05, 0.12),
    ],
    () => [
      grow(0, 0, rng.range(4.6, 5.2), 1.25, 0.2, 0.25),
      grow(-0.85, -0.5, 1.7, 0.7, -0.25, -0.1),
      grow(0.8, 0.7, 1, 0.5, 0.15, 0.1),
    ],
  ][variant];
  return [
    group?.(),
    shapePart(noisyRock(0.5, rng, { squash: 0.3 }), MOSS, [0.25, 0.05, -0.35], [0, 0, 0], {
      paint: gradientPainter(MOSS_DARK, MOSS),
    }),
  ];
}

/** Stands at `foot`; its cap hangs over by `lean`. */
function giantMushroom(
  rng: Rng,
  [x, z]: readonly [x: number, z: number],
  height: number,
  radius: number,
  [dx, dz]: readonly [x: number, z: number],
): PartList {
  const cx = x + dx;
  const cz = z + dz;
  // A point on the stalk: `lean` is the share of the sideways shift, `y` the share of the height.
  // The lean lags behind the height at first and catches up near the top, which bends the stalk.
  // With a height of 4 and a `dx` of 0.3, `stem(0.7, 0.8)` lies 0.21 to the side and 3.2 up.
  const stem = (lean: number, y: number): Point3 => [x + lean * dx, y * height, z + lean * dz];
  // The collar at `stem(0.62, 0.74)` falls almost on the stretch between the second and third
  // points of the stalk, so it encloses the stalk. The gills reach from 0.16 below to 0.04 above
  // `height`, in radii, and the cap starts at 0.03, so their upper edge is hidden inside it.
  return [
    limbChain(
      [[x, -0.1, z], stem(0.2, 0.45), stem(0.7, 0.8), [cx, height, cz]],
      0.22 * radius,
      0.12 * radius,
      0xf2ead8,
      { seg: 7, to: 0xc9bea2 },
    ),
    shapePart(coneGeo(0.34 * radius, 0.3 * radius, 8), 0xe9dfc6, stem(0.62, 0.74), [0, 0, 0], { to: 0xbfb294 }),
    shapePart(
      cylGeo(0.97 * radius, 0.2 * radius, 0.2 * radius, 10),
      0xc8fff0,
      [cx, height - 0.06 * radius, cz],
      [0, 0, 0],
      { to: 0x7fd8cc, glow: 0.4 },
    ),
    shapePart(domeGeo(radius, 10, 3), HUNT_CAP, [cx, height + 0.03 * radius, cz], [0, rng.range(0, 3), 0], {
      to: HUNT_CAP_DARK,
      scale: [1, 0.6, 1],
      glow: 0.45,
    }),
    times(5 + Math.round(3 * radius), (k) => {
      // Steps of 2.4 radians are close to the golden angle, so the spots spread evenly around the
      // cap whatever their number: 6 on a cap of radius 0.38, 10 on one of 1.8.
      const turn = 2.4 * k + rng.range(-0.3, 0.3);
      // The angle above the cap's rim. The range stops short of both 0 and a right angle (1.57),
      // which keeps spots off the rim and the very top.
      const rise = rng.range(0.25, 1.25);
      // Together with the 0.59 in the height below, this follows the flattened dome (1 wide, 0.6
      // high) just under its surface, so the spots are partly sunk in.
      const side = Math.cos(rise) * 0.97 * radius;
      const on: Point3 = [
        cx + Math.cos(turn) * side,
        height + (0.03 + Math.sin(rise) * 0.59) * radius,
        cz + Math.sin(turn) * side,
      ];
      return shapePart(ballGeo(rng.range(0.07, 0.13) * radius, 0), 0xeafffa, on, [0, 0, 0], {
        scale: [1, 0.45, 1],
        glow: 0.9,
      });
    }),
    times(3, () => {
      const turn = rng.range(0, 6.28);
      const out = radius * rng.range(0.35, 0.85);
      // Spores float under the cap, within 0.85 of its radius. Even the smallest mushroom, 0.7
      // high with a radius of 0.38, keeps them at least 0.35 above the ground.
      const spore: Point3 = [
        cx + Math.cos(turn) * out,
        height - radius * rng.range(0.3, 0.9),
        cz + Math.sin(turn) * out,
      ];
      return shapePart(ballGeo(0.045, 0), 0xb8fff2, spore, [0, 0, 0], { glow: 1, wind: 1.3 });
    }),
  ];
}

const THORN = 0x3a2630;

/** Canes that rise and bend back to the ground. */
export function thornBush(rng: Rng): PartList {
  const count = 5 + rng.int(3);
  const canes = times(count, (i) => {
    // Canes start at even steps around the circle. With five of them the step is 1.26, more than
    // the 0.6 that two jitters can take away, so neighbours do not change places.
    const angle = (i / count) * Math.PI * 2 + rng.range(-0.3, 0.3);
    const swing = rng.range(0.9, 2.2);
    // Odd and even canes swing opposite ways, which makes them cross and tangle.
    const turn = angle + (i % 2 ? swing : -swing);
    const spread = rng.range(0.75, 1.2);
    const height = rng.range(0.75, 1.35);
    const at = (heading: number, out: number, y: number): Point3 => [
      Math.cos(heading) * out,
      y,
      Math.sin(heading) * out,
    ];
    // Starts below ground near the middle, rises to `height`, then turns sideways and comes down
    // again at up to 1.25 * 1.2 = 1.5 from the centre. `thornsAlong` relies on there being four
    // points.
    const cane: Point3[] = [
      at(angle, 0.22, -0.05),
      at(angle, 0.6 * spread, height),
      at(turn, 0.9 * spread, 0.62 * height),
      at(turn, 1.25 * spread, 0.02),
    ];
    return [limbChain(cane, 0.075, 0.035, 0x6a4250, { seg: 5, to: THORN }), thornsAlong(rng, cane)];
  });
  const leaves = times(3, (k) => {
    const angle = rng.range(0, 6.28);
    const out = rng.range(0, 0.5);
    const r = rng.range(0.3, 0.46);
    const at: Point3 = [Math.cos(angle) * out, 0.3 + rng.range(0, 0.35), Math.sin(angle) * out];
    const clump = shapePart(noisyRock(r, rng, { jitter: 0.3, squash: 0.7 }), 0x5f8a3e, at, [0, 0, 0], {
      wind: [0.1, 0.4],
      paint: gradientPainter(0x1f452c, 0x5f8a3e, 3.3 * k),
    });
    const berries = times(3, () => {
      const turn = rng.range(0, 6.28);
      // At 0.9 of the clump's radius the berries sit half buried in the leaves instead of hovering
      // beside them.
      const on: Point3 = [
        at[0] + Math.cos(turn) * 0.9 * r,
        at[1] + rng.range(0, 0.5 * r),
        at[2] + Math.sin(turn) * 0.9 * r,
      ];
      return shapePart(ballGeo(0.05, 0), 0x8a2a5a, on, [0, 0, 0], { glow: 0.12 });
    });
    return [clump, berries];
  });
  return [canes, leaves];
}

/**
 * Sets five thorns at even steps over the three stretches of the cane. Needs at least four points;
 * a stretch after the third would get no thorns.
 */
function thornsAlong(rng: Rng, cane: readonly Point3[]): ShapePart[] {
  return times(5, (j) => {
    // Runs through 0.3, 0.9, 1.5, 2.1 and 2.7. The whole part picks the stretch and the rest is
    // the share along it: 2.1 is a tenth of the way from the third point to the fourth.
    const f = ((j + 0.5) / 5) * 3;
    const stretch = Math.min(2, Math.floor(f));
    const from = lerpPoint(cane[stretch] as Point3, cane[stretch + 1] as Point3, f - stretch);
    const turn = rng.range(0, 6.28);
    // The tip is at least 0.08 higher than its root, so thorns point outward and up.
    const tip: Point3 = [
      from[0] + Math.cos(turn) * 0.2,
      from[1] + rng.range(0.08, 0.22),
      from[2] + Math.sin(turn) * 0.2,
    ];
    return coneSpan(from, tip, 0.034, 0xf0e2c0, { seg: 4, to: THORN });
  });
}

/** Where the trunk of the ancient tree ends and its limbs begin. */
const TRUNK_TOP: Point3 = [0.1, 6, 0];

const bark = { to: HUNT_BARK_DARK } as const;

/** About 12 m tall; the lamp in its hollow shines along +z. */
export function ancientTree(rng: Rng): PartList {
  const trunk = limbChain([[0, -0.2, 0], [0.18, 2.2, 0.1], [-0.12, 4.3, -0.05], TRUNK_TOP], 1.3, 0.72, HUNT_BARK, {
    ...bark,
    seg: 10,
    paint: noisePainter(0.2, 4, { moss: 1.2, mossTop: 3.5 }),
  });
  // Trunk, hollow and fungi take no `rng`. The hollow and the fungi are placed by hand against the
  // trunk's fixed shape and must be moved with it.
  return [trunk, ancientRoots(rng), treeHollow(), bracketFungi(), ancientCrown(rng), mossMounds(rng)];
}

/**
 * Each of the seven roots is a thick cone that props the trunk from a height of 1.5, with a
 * thinner root that creeps on beyond it. Both end below ground, so no blunt tips show.
 */
function ancientRoots(rng: Rng): PartList {
  return radial(
    7,
    (sin, cos, i) => {
      const reach = rng.range(2.6, 3.6);
      const swing = rng.range(-0.5, 0.5);
      // 0.9 is about a seventh of a full turn (6.283 / 7 = 0.898), one step per root. The caller
      // passes `swing` and then twice `swing`, so a root keeps curving to the same side.
      const away = (turn: number, out: number, y: number): Point3 => [
        Math.sin(0.9 * i + turn) * out,
        y,
        Math.cos(0.9 * i + turn) * out,
      ];
      return [
        coneSpan([sin * 0.75, 1.5, cos * 0.75], [sin * 0.8 * reach, -0.1, cos * 0.8 * reach], 0.55, HUNT_BARK_DARK),
        limbChain(
          [[sin * 1.1, 0.5, cos * 1.1], away(swing, 0.75 * reach, 0.24), away(2 * swing, 1.15 * reach, -0.06)],
          0.24,
          0.07,
          HUNT_BARK,
          { ...bark, seg: 5 },
        ),
      ];
    },
    0.3,
  );
}

/**
 * Everything is centred on x 0.06. The dark ball reaches z 1.32 and the lamp 1.34, so the lamp
 * just breaks through the darkness; set further back it would vanish inside. The mirrored limbs
 * bow out to 0.6 at mid height and close again above and below, as the lips of the opening.
 */
function treeHollow(): PartList {
  return [
    shapePart(ballGeo(1, 1), HUNT_SHADOW, [0.06, 1.4, 1.02], [0, 0, 0], { scale: [0.46, 0.8, 0.3] }),
    shapePart(ballGeo(0.14, 1), HUNT_LAMP, [0.06, 1.25, 1.2], [0, 0, 0], { glow: 1 }),
    shapePart(ballGeo(0.06, 0), 0xfff2c8, [0.2, 1.62, 1.22], [0, 0, 0], { glow: 1, wind: 0.8 }),
    mirrored((side) =>
      limbChain(
        [
          [0.06 + 0.12 * side, 0.5, 1.3],
          [0.06 + 0.6 * side, 1.4, 1.26],
          [0.06 + 0.1 * side, 2.35, 1.06],
        ],
        0.15,
        0.09,
        HUNT_BARK,
        { ...bark, seg: 6 },
      ),
    ),
  ];
}

/** x, y, z and radius. */
const FUNGI = [
  [1.05, 2.6, 0.55, 0.5],
  [1, 3, 0.75, 0.36],
  [-1.1, 2, 0.4, 0.46],
  [-0.9, 3.6, 0.7, 0.34],
] as const;

/**
 * The pale underside is a disc that narrows downward. Its top lies 0.005 above the foot of the cap
 * and at 0.95 of its radius, so the edge is covered.
 */
function bracketFungi(): PartList {
  return FUNGI.map(([x, y, z, r]) => [
    shapePart(domeGeo(r, 8, 2), HUNT_CAP, [x, y, z], [0, 0, 0], {
      to: HUNT_CAP_DARK,
      scale: [1, 0.45, 1],
      glow: 0.55,
    }),
    shapePart(cylGeo(0.95 * r, 0.5 * r, 0.07, 8), 0xc8fff0, [x, y - 0.03, z], [0, 0, 0], { glow: 0.3 }),
  ]);
}

function ancientCrown(rng: Rng): PartList {
  // `seed` varies the painter from clump to clump. The middle uses 1 and limb `n` uses 3n + 2 and
  // 3n + 3, so no two clumps share a value.
  const clump = (at: Point3, r: number, seed: number): ShapePart =>
    shapePart(noisyRock(r, rng, { jitter: 0.22 }), 0x8fcf58, at, [0, rng.range(0, 6), 0], {
      wind: 0.6,
      paint: gradientPainter(0x1d5633, 0x8fcf58, seed),
    });
  const middle = clump([0.1, 9.3, 0], 2.7, 1);
  const limbs = times(6, (n): PartList => {
    // A sixth of a full turn for each limb, with a jitter too small to let two limbs swap places.
    const angle = 1.047 * n + rng.range(-0.2, 0.2);
    const reach = rng.range(3, 3.7);
    const height = rng.range(7.2, 8.1);
    const at = (turn: number, out: number, y: number): Point3 => [
      Math.cos(angle + turn) * out,
      y,
      Math.sin(angle + turn) * out,
    ];
    // A limb runs from the trunk's top into a leaf clump whose radius of at least 2 hides its end.
    // Even limbs carry a second, lower clump further out; odd ones get a lamp fruit on their vine.
    // The vine starts about 1.7 to 1.8 from the clump's centre, still within that radius, so it
    // seems to grow out of the leaves.
    return [
      limbChain([TRUNK_TOP, at(0, 0.5 * reach, 6.7), at(0, reach, height)], 0.42, 0.16, HUNT_BARK, { ...bark, seg: 6 }),
      clump(at(0, reach, height + 0.6), rng.range(2, 2.4), 3 * n + 2),
      n % 2 === 0 && clump(at(0.5, reach + 1.4, height - 1), rng.range(1.3, 1.6), 3 * n + 3),
      hangingVine(at(0.25, reach - 0.4, height - 0.9), rng.range(1.6, 2.8), n % 2 === 1),
    ];
  });
  return [middle, limbs];
}

/**
 * Hangs straight down by `length` from the given point, which is its upper end.
 */
function hangingVine([x, y, z]: Point3, length: number, fruit: boolean): PartList {
  return [
    cylSpan([x, y, z], [x, y - length, z], 0.03, 0x4a7f34, { seg: 4, r1: 0.015, wind: [0, 0.55] }),
    [1, 2, 3].map((e) => {
      // Dividing by 3.4 instead of 3 keeps the last leaf off the tip: on a vine of length 2 the
      // leaves sit 0.59, 1.18 and 1.76 down. Their `wind` climbs in thirds to 0.55, the value at
      // the vine's end and on the fruit, so that they sway with it.
      const from = y - (length * e) / 3.4;
      const tip: Point3 = [x + Math.cos(2.2 * e) * 0.3, from - 0.2, z + Math.sin(2.2 * e) * 0.3];
      return leafSpan([x, from, z], tip, 0.16, 0x8ecb5a, { to: 0x3f7a3a, wind: (0.55 * e) / 3 });
    }),
    fruit &&
      shapePart(facetGeo(0.12), HUNT_LAMP, [x, y - 0.15 - length, z], [0, 0.5, 0], {
        scale: [1, 1.4, 1],
        glow: 1,
        wind: 0.55,
      }),
  ];
}

function mossMounds(rng: Rng): PartList {
  return times(4, (n) => {
    // Four steps of 1.6, slightly more than a quarter turn, put the mounds around the foot of the
    // trunk.
    const angle = 1.6 * n + 0.4;
    const mound = noisyRock(rng.range(0.45, 0.65), rng, { squash: 0.3 });
    return shapePart(mound, MOSS, [Math.cos(angle) * 1.9, 0.35, Math.sin(angle) * 1.9], [0, 0, 0], {
      paint: gradientPainter(MOSS_DARK, 0x9acb58, n),
    });
  });
}

/** x, y, z and radius. */
const ARCH_LEAVES = [
  [-0.9, 3.55, 0.1, 0.75],
  [0.5, 3.75, -0.1, 0.9],
  [1.5, 3.1, 0.15, 0.6],
  [-1.8, 2.6, -0.1, 0.55],
] as const;

/** x, length of the string, radius and colour. */
const ARCH_LIGHTS = [
  [-0.7, 0.9, 0.1, HUNT_LAMP],
  [0.3, 1.2, 0.07, HUNT_RUNE],
  [1.1, 0.7, 0.09, HUNT_LAMP],
] as const;

/** Roots that cross over a path which runs along z. */
export function rootArch(rng: Rng): PartList {
  // Half a sine wave from `x0` to `x1`, lowered by 0.1 so that both ends are in the ground. The
  // small waves in x and z depend on `z` and `x0`, so the roots wind differently without using
  // `rng`.
  const root = (x0: number, x1: number, height: number, z: number, r0: number, r1: number): PartList => {
    const points = times(9, (i): Point3 => {
      const f = i / 8;
      const x = x0 + (x1 - x0) * f + Math.sin(9 * f + 3 * z) * 0.12;
      return [x, Math.sin(Math.PI * f) * height - 0.1, z + Math.sin(6.3 * f + x0) * 0.22];
    });
    return limbChain(points, r0, r1, HUNT_BARK, { ...bark, seg: 7 });
  };
  return [
    root(-2.3, 2.3, 3.7, 0, 0.36, 0.3),
    root(2.5, -2, 3.3, 0.3, 0.2, 0.14),
    root(-2.6, 1.9, 3, -0.3, 0.16, 0.12),
    ARCH_LEAVES.map(([x, y, z, r], k) =>
      shapePart(noisyRock(r, rng, { jitter: 0.25, squash: 0.6 }), 0x9acb58, [x, y, z], [0, 0, 0], {
        wind: [0.2, 0.6],
        paint: gradientPainter(0x2a6236, 0x9acb58, 2.1 * k),
      }),
    ),
    ARCH_LIGHTS.map(([x, length, r, color]) => {
      // Repeats the curve of the first root, which spans 4.6 from -2.3 and rises to 3.7, but 0.35
      // lower, so that strings start near its underside. At x 0.3 that gives 3.17, and a string of
      // 1.2 ends at 1.97. Change these numbers together with that root.
      const y = Math.sin(((x + 2.3) / 4.6) * Math.PI) * 3.7 - 0.45;
      return [
        cylSpan([x, y, 0], [x, y - length, 0], 0.012, 0x4a7f34, { seg: 3, wind: [0, 0.45] }),
        shapePart(facetGeo(r), color, [x, y - length - r, 0], [0, 0.5, 0], {
          scale: [1, 1.4, 1],
          glow: 1,
          wind: 0.45,
        }),
      ];
    }),
    mirrored((side) =>
      shapePart(
        boulderGeometry(rng, { sx: 0.5, sy: 0.4, sz: 0.45, rough: 0.3 }),
        HUNT_STONE,
        [2.9 * side, 0.12, 0.5],
        [0, 0, 0],
        { paint: rockPainter(HUNT_STONE_DARK, HUNT_STONE, { moss: 0.8 }) },
      ),
    ),
  ];
}
