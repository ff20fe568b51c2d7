/*
 * Assembles three cave hazards from the shared kit: a gas vent, a spider's web with its prey, and
 * a rock arch hung with bats. Fixed tables hold the layout, such as chimney profiles, web anchors
 * and bat places, while the caller's `rng` varies outlines, tilts and small debris. Each builder
 * returns a nested part list and leaves merging to its caller. The vent and the web choose their
 * layout by variant, and their tables hold entries for 0 and 1 only. Parts are built in list order
 * from one generator, so reordering entries that draw from it changes the look.
 */
import { smoothstep, TAU } from '../../../core/math';
import { lerpPoint, type Point3, RIGHT_ANGLE } from '../kit';
import { ballGeo, boulderGeometry, facetGeo, type Triangle, torusArcGeo, trianglesGeometry } from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import { type Rng, valueNoise3 } from '../shapes/noise';
import { boxSpan, coneSpan, cylSpan, mirrored, placeGroup, shapePart } from '../shapes/parts';
import {
  CAVE_COLORS,
  caveBone,
  caveRockPainter,
  caveRockPart,
  caveSkull,
  coats,
  earthPainter,
  floorPatchGeo,
  stalactitePart,
  stalagmitePart,
  tintPainter,
  VENT_MOUTH_Y,
} from './cave-kit';
import { crackGeo, ellipseRing, loftGeo, pushFacingTri, ringJitter, tubeGeo } from './loft';

/** Where it is not safe to rest: vents of gas, a spider's web, a roost of bats. */

const { gas, gasDark, gasPale, stoneMid, web } = CAVE_COLORS;

interface Chimney {
  /**
   * Foot of the chimney; the profile and throat are built about its own axis and then moved here.
   */
  readonly at: Point3;
  /**
   * Runs from foot to mouth. The last entry must be the mouth, since the throat starts there, and
   * the first lies just below the floor.
   */
  readonly profile: readonly (readonly [radius: number, y: number])[];
  /** Depth of the throat, and its width there as a share of the mouth's. */
  readonly depth: number;
  readonly narrow: number;
}

/**
 * Indexed by variant. The first chimney of each group is the main one, at the origin, where the
 * gas balls rise.
 */
const CHIMNEYS: readonly (readonly Chimney[])[] = [
  [
    {
      at: [0, 0, 0],
      profile: [
        [0.95, -0.06],
        [0.75, 0.22],
        [0.55, 0.48],
        [0.38, VENT_MOUTH_Y],
      ],
      depth: 0.3,
      narrow: 0.55,
    },
    {
      at: [0.75, 0, 0.45],
      profile: [
        [0.42, -0.05],
        [0.3, 0.16],
        [0.18, 0.32],
      ],
      depth: 0.12,
      narrow: 0.55,
    },
  ],
  [
    {
      at: [0, 0, 0],
      profile: [
        [0.7, -0.06],
        [0.55, 0.3],
        [0.32, VENT_MOUTH_Y],
      ],
      depth: 0.26,
      narrow: 0.55,
    },
    {
      at: [-0.95, 0, 0.3],
      profile: [
        [0.45, -0.05],
        [0.3, 0.2],
      ],
      depth: 0.1,
      narrow: 0.5,
    },
    {
      at: [0.9, 0, -0.35],
      profile: [
        [0.38, -0.05],
        [0.24, 0.16],
      ],
      depth: 0.08,
      narrow: 0.5,
    },
  ],
];

function chimneyParts(rng: Rng, { at, profile, depth, narrow }: Chimney, seed: number): ShapePart[] {
  const phase = rng.range(0, TAU);
  // Every second ring is turned by 0.2 radians and each has its own jitter, which breaks up
  // straight edges along the cone.
  const rings = profile.map(([r, y], i) => ellipseRing(y, r, r, ringJitter(rng, 9, 0.13), 0, 0, phase + 0.2 * (i % 2)));
  // The throat reuses these very points, so crust and throat meet without a gap.
  const mouth = rings[rings.length - 1] as Point3[];
  const top = (mouth[0] as Point3)[1];
  // Scaling x and z about the axis narrows the ring. For the first main chimney a mouth of 0.38 at
  // 0.7 becomes about 0.21 at 0.4.
  const inside = mouth.map(([x, y, z]): Point3 => [x * narrow, y - depth, z * narrow]);
  // Thick crust may shine brighter than its own colour.
  const crust = tintPainter(0xc8e04a, (_, c) => {
    const patch = smoothstep(0.3, 0.55, valueNoise3(3 * c.x + seed, 2 * c.y, 3 * c.z));
    // Starts at 35% of the mouth's height and is fullest at the rim: with a mouth at 0.7 nothing
    // shows below 0.245.
    return 1.1 * smoothstep(0.35 * top, top, c.y) * patch;
  });
  // The rock must come first, since it overwrites the colour; the crust is then mixed into it.
  const paint = coats(caveRockPainter(seed, { cap: 0.5 }), crust);
  // Closes in a point 0.05 below the narrowed ring, so the glowing throat has a bottom.
  const throat = loftGeo([mouth, inside], { b: [0, top - depth - 0.05, 0] });
  return [
    shapePart(loftGeo(rings), stoneMid, at, undefined, { paint }),
    shapePart(throat, gasPale, at, undefined, { to: gasDark, glow: 1 }),
  ];
}

export function gasVent(rng: Rng, variant: number): PartList {
  // One seed for the whole vent, so its chimneys share the same field of rock and crust patches.
  const seed = rng.range(0, 40);
  return [
    (CHIMNEYS[variant] as readonly Chimney[]).map((chimney) => chimneyParts(rng, chimney, seed)),
    variant === 1 && [
      { geo: crackGeo([-1.8, 0.6], [1.8, -0.7], 0.12, 0.016), color: gas, glow: 0.8 },
      { geo: crackGeo([-0.5, -0.2], [-0.2, -1.2], 0.07, 0.016), color: gas, glow: 0.7 },
    ],
    Array.from({ length: 6 }, (_, k) => {
      // Six balls climb from 0.85, just above the main mouth, to 2.25, and drift up to 0.2 along x
      // as they rise.
      const at: Point3 = [rng.range(-0.12, 0.12) + 0.04 * k, 0.85 + 0.28 * k, rng.range(-0.12, 0.12)];
      // Higher balls glow less, from 0.85 down to 0.5, and sway more, from 0.8 up to 2.05.
      const look = { to: gas, glow: 0.85 - 0.07 * k, wind: 0.8 + 0.25 * k };
      return shapePart(ballGeo(0.06 + 0.018 * k, 0), gasPale, at, [k, k, 0], look);
    }),
    Array.from({ length: 4 }, () => {
      const angle = rng.range(0, TAU);
      // Beyond the foot of the main chimney, which reaches 0.95 at most before jitter.
      const out = rng.range(1, 1.35);
      const size = { sx: rng.range(0.16, 0.26), sy: 0.06, sz: rng.range(0.12, 0.2), rough: 0.3, detail: 0 };
      const at: Point3 = [Math.sin(angle) * out, 0.02, Math.cos(angle) * out];
      return shapePart(boulderGeometry(rng, size), 0xb8d84a, at, [0, angle, 0], { glow: 0.2 });
    }),
    placeGroup(caveSkull(0.6), [0, 0.8, 0.3], [-0.95, 0.07, 0.75]),
    caveBone([-0.6, 0.03, 0.95], [-0.25, 0.03, 1.1], 0.025),
  ];
}

interface Web {
  readonly hub: Point3;
  /**
   * Listed in order round the hub, because each capture thread joins an anchor's spoke to the next
   * one's.
   */
  readonly anchors: readonly Point3[];
  /** How far out each capture ring lies. */
  readonly rings: readonly number[];
}

/**
 * The anchors are matched by hand to the supports that `spiderWeb` sets up for the same variant;
 * move both together.
 */
const WEBS: readonly Web[] = [
  {
    hub: [0, 1.45, 0],
    anchors: [
      [-1.75, 2.45, 0],
      [-1.68, 1.5, 0],
      [-1.6, 0.6, 0],
      [-0.7, 0.02, 0.05],
      [0.5, 0.02, 0.05],
      [1.7, 0.5, 0],
      [1.8, 1.4, 0],
      [1.75, 2.15, 0],
      [0.3, 2.9, -0.1],
    ],
    rings: [0.3, 0.6, 0.9, 1.2],
  },
  {
    hub: [0.05, 1.05, 0.05],
    anchors: [
      [-1.05, 1.75, 0],
      [-0.95, 0.9, 0.1],
      [-1, 0.25, 0.2],
      [0.2, 0.02, 0.3],
      [1.55, 0.4, 0.1],
      [1.65, 1.2, 0.1],
      [1.6, 1.85, 0.05],
    ],
    rings: [0.3, 0.55, 0.8],
  },
];

/**
 * Spins one spoke to each anchor and then the rings between neighbouring spokes. The first web has
 * 9 spokes and 32 ring threads, the second 7 spokes and 17 ring threads.
 */
function webThreads(variant: number): ShapePart[] {
  const { hub, anchors, rings } = WEBS[variant] as Web;
  const strand = (a: Point3, b: Point3, width = 0.022): ShapePart =>
    boxSpan(a, b, width, web, { glow: 0.3, to: 0xb8c0cc });
  /** The first web has an open sector, the second was torn. */
  const missing = (ring: number, k: number): boolean =>
    variant === 0 ? k === anchors.length - 1 : ring > 0 && (k === 3 || k === 4);
  const threads = anchors.map((anchor) => strand(hub, anchor));
  rings.forEach((out, ring) => {
    anchors.forEach((anchor, k) => {
      // Sector k lies between anchor k and the next. Only ring threads are left out, so the spokes
      // beside a gap remain; the torn web also keeps its innermost ring whole.
      if (missing(ring, k)) return;
      // `out` times 0.8 is the share of the way from hub to anchor, so the outermost ring at 1.2
      // lies at 0.96, still short of the anchors. Rings therefore follow the uneven outline
      // instead of being round.
      const [x, y, z] = lerpPoint(hub, anchors[(k + 1) % anchors.length] as Point3, 0.8 * out);
      // The far end hangs 0.04 lower, which makes the thread look slack.
      threads.push(strand(lerpPoint(hub, anchor, 0.8 * out), [x, y - 0.04, z], 0.016));
    });
  });
  return threads;
}

/** What the spider keeps for later. */
function cocoon(rng: Rng, top: Point3, length: number, size: number): ShapePart[] {
  const [x, y, z] = top;
  // The ball is 0.4 across at size 1, so dividing by 0.4 makes the body as long as `length`. Size
  // scales that too: length 0.5 at size 0.8 gives a body 0.4 long.
  const body = { scale: [0.75, length / 0.4, 0.75], to: 0xa89a80, wind: 0.2 } as const;
  return [
    cylSpan(top, [x, y - 0.25, z], 0.01, web, { seg: 3, glow: 0.3 }),
    shapePart(ballGeo(0.2 * size, 1), 0xe0d8c8, [x, y - 0.25 - length / 2, z], [0, x, 0], body),
    ...[0, 1, 2].map((j) => {
      // The right angle lays the rings flat round the upright body; the random part makes the
      // wrapping uneven.
      const tilt: Point3 = [RIGHT_ANGLE + rng.range(-0.3, 0.3), 0, rng.range(-0.3, 0.3)];
      // At a quarter, half and three quarters of the length, below the 0.25 of thread.
      const at: Point3 = [x, y - 0.25 - length * (0.25 + 0.25 * j), z];
      return shapePart(torusArcGeo(0.14 * size, 0.012, TAU, 8), web, at, tilt, { glow: 0.25 });
    }),
  ];
}

function eggs(): ShapePart[] {
  return Array.from({ length: 7 }, (_, k) => {
    const angle = (TAU * k) / 7;
    // The first egg sits in the middle and, at 0.24, on top; the other six lie round it. As the
    // circle is cut in seven, the place at angle 0 stays empty.
    const out = k ? 0.22 : 0;
    // The centre, x 0.55 and z 0.75, is the same as that of the web patch on the floor in
    // `spiderWeb`.
    const at: Point3 = [0.55 + Math.cos(angle) * out, k ? 0.12 : 0.24, 0.75 + Math.sin(angle) * out];
    return shapePart(ballGeo(0.13, 0), 0xd8f0a0, at, [k, k, 0], { to: 0x7a9a3a, glow: 0.5 });
  });
}

/** Spun upright between two supports. */
export function spiderWeb(rng: Rng, variant: number): PartList {
  // Two leaning stalagmites carry the first web. Any other variant goes on to the second layout,
  // whose threads exist for variant 1 only.
  if (variant === 0)
    return [
      stalagmitePart(rng, -1.85, 0, 3, 0.42, { lean: [-0.15, 0] }),
      stalagmitePart(rng, 1.9, -0.05, 2.6, 0.38, { lean: [0.12, 0] }),
      stalagmitePart(rng, 1.45, 0.35, 0.9, 0.2),
      webThreads(variant),
      cocoon(rng, [-0.9, 2.2, 0.08], 0.7, 1),
      cocoon(rng, [1.1, 1.95, 0.08], 0.5, 0.8),
      placeGroup(caveSkull(0.8), [0.3, 0.6, 0], [-0.3, 0.1, 0.45]),
      caveBone([0.4, 0.04, 0.6], [0.9, 0.04, 0.35], 0.03),
    ];
  // A boulder on the left and a stalagmite on the right hold this web; the egg clutch lies in
  // front of it on a patch raised 0.015 off the floor.
  return [
    caveRockPart(rng, 1, 1.2, 0.85, [-1.8, 0.35, 0], { detail: 1, paint: { cap: 0.9, flow: 0.5 } }),
    stalagmitePart(rng, 1.75, 0.1, 2.2, 0.36),
    webThreads(variant),
    cocoon(rng, [0.6, 1.6, 0.1], 0.6, 1),
    eggs(),
    shapePart(floorPatchGeo(rng, 0.5, 0.4, 7, 0.3, 0.015), web, [0.55, 0, 0.75], undefined, { glow: 0.2 }),
  ];
}

/** Hangs head down and looks along +z. */
function hangingBat(at: Point3, s: number): PartList {
  // `at` is the grip on the rock, and the body is measured downward from it. The ear tips reach
  // 0.48 times `s` below, about 0.82 for a large bat.
  const [x, y, z] = at;
  const body = 0x3e3044;
  const wing = (side: number): ShapePart => {
    const triangles: Triangle[] = [];
    const shoulder: Point3 = [x + side * 0.05 * s, y - 0.04 * s, z];
    const tip: Point3 = [x + side * 0.08 * s, y - 0.33 * s, z + 0.04 * s];
    // A folded wing is a single triangle from shoulder to tip, turned to face +z.
    pushFacingTri(triangles, shoulder, [x + side * 0.16 * s, y - 0.1 * s, z + 0.03 * s], tip, [0, 0, 1], true);
    return { geo: trianglesGeometry(triangles), color: 0x9a74a0, to: 0x3a2a3e, wind: 0.3 };
  };
  // The feet get no wind while the rest does, so the bat sways from a fixed hold.
  return [
    cylSpan(at, [x, y - 0.06 * s, z], 0.012, 0x1a1418, { seg: 3 }),
    shapePart(ballGeo(0.1 * s, 0), body, [x, y - 0.16 * s, z], undefined, {
      scale: [0.9, 1.5, 0.8],
      to: 0x4a3a50,
      wind: 0.25,
    }),
    shapePart(ballGeo(0.065 * s, 0), body, [x, y - 0.34 * s, z + 0.02 * s], undefined, { wind: 0.25 }),
    mirrored((side) => {
      // Upside down, so the ears start below the centre of the head and point at the floor.
      const ear: Point3 = [x + side * 0.035 * s, y - 0.4 * s, z + 0.02 * s];
      const tip: Point3 = [x + side * 0.06 * s, y - 0.48 * s, z + 0.02 * s];
      const eye: Point3 = [x + side * 0.028 * s, y - 0.35 * s, z + 0.07 * s];
      return [
        wing(side),
        coneSpan(ear, tip, 0.025 * s, body, { seg: 3, wind: 0.25 }),
        shapePart(facetGeo(0.028 * s), 0xff6a3a, eye, undefined, { glow: 1, wind: 0.25 }),
      ];
    }),
  ];
}

/**
 * Runs from the left foot to the right one; both ends lie 0.4 below the floor so that the open
 * ends of the tube stay hidden.
 */
const ARCH: readonly Point3[] = [
  [-3, -0.4, 0],
  [-2.75, 1.6, 0.1],
  [-2.3, 3.3, 0],
  [-1.2, 4.1, 0.15],
  [0.3, 4.3, 0.1],
  [1.6, 4, -0.05],
  [2.45, 3.1, 0],
  [2.75, 1.6, 0.05],
  [2.9, -0.4, 0],
];

/** Every third one is large. */
const BATS: readonly Point3[] = [
  [-2, 3, 1.05],
  [-1.45, 3.4, 1.2],
  [-0.9, 3.55, 1.1],
  [-0.25, 3.65, 1.3],
  [0.4, 3.65, 1.15],
  [1, 3.55, 1.25],
  [1.55, 3.3, 1.05],
  [2.05, 2.95, 1],
  [-0.6, 3.6, 0.3],
  [0.7, 3.6, 0.4],
];

/**
 * x, z and width of each heap; the depth is 0.7 of the width.
 */
const GUANO = [
  [-1.2, 0.5, 0.9],
  [0.2, 0.3, 0.75],
  [1.4, 0.45, 0.6],
] as const;

/** A rock arch with bats under its crown. */
export function batRoost(rng: Rng): PartList {
  // A heavy left leg, a lighter right one.
  const girth = (along: number): number =>
    along < 0.5 ? 0.95 + 0.55 * (1 - 2 * along) ** 2 : 0.8 + 0.25 * (2 * along - 1) ** 2;
  // By `girth` the tube measures 1.5 at the left foot and 1.05 at the right, and is thinnest near
  // the crown. Bats and stalactites have fixed heights under it, so a thicker crown would swallow
  // them.
  const arch = tubeGeo(ARCH, girth, 7, { smooth: 14, sx: 1.25, sy: 0.85, up: [0, 0, 1], rng, rough: 0.12 });
  return [
    { geo: arch, color: stoneMid, paint: caveRockPainter(5, { flow: 0.9, cap: 0.85 }) },
    caveRockPart(rng, 1.3, 0.55, 1, [-1, 4.45, 0], { detail: 1, flatTop: 0.4, paint: { cap: 0.95, flow: 0.4 } }),
    caveRockPart(rng, 0.9, 0.45, 0.8, [0.9, 4.45, -0.1], { paint: { cap: 0.95 } }),
    caveRockPart(rng, 1.1, 0.8, 1, [-3.3, 0.25, 0.4], { detail: 1, paint: { cap: 0.9, flow: 0.6 } }),
    caveRockPart(rng, 0.55, 0.4, 0.5, [3.3, 0.1, -0.5], { paint: { cap: 0.9 } }),
    [
      [-1.6, 3.35],
      [-0.4, 3.62],
      [0.9, 3.55],
      [1.9, 2.95],
    ].map(([x = 0, y = 0]) => stalactitePart(rng, [x, y, rng.range(-0.2, 0.2)], rng.range(0.4, 0.8), 0.13)),
    BATS.map((at, k) => hangingBat(at, k % 3 ? 1.4 : 1.7)),
    GUANO.map(([x, z, s]) => {
      const geo = boulderGeometry(rng, { sx: s, sy: 0.08, sz: 0.7 * s, rough: 0.35, detail: 0 });
      // The seed comes from x, so the heaps differ from each other without a random draw.
      const paint = earthPainter(9 * x, { dark: 0x8a8270, mid: 0xbab09a, light: 0xe8e0cc });
      return shapePart(geo, 0xd8d0b8, [x, 0, z], undefined, { paint });
    }),
  ];
}
