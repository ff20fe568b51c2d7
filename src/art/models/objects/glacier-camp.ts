/*
 * Builds two shelters around the origin, an igloo of snow blocks and a ten-sided tent of hides,
 * both with their lit doors towards positive z. Two exported functions collect lists of parts from
 * the helpers, which share no state but the random source handed through them, so the order of the
 * calls is part of the result. Walls come from corner points in polar form, joined into quads.
 * Linings, doors and snow sit at fixed offsets from those walls, so a change of radius or height
 * has to be carried over to them.
 */
import { TAU, wrapAngle } from '../../../core/math';
import type { Point3 } from '../kit';
import { RIGHT_ANGLE } from '../kit';
import {
  ballGeo,
  boxGeo,
  cylGeo,
  extrudeGeo,
  flatDisc,
  type Point2,
  type Triangle,
  torusArcGeo,
  trianglesGeometry,
} from '../shapes/geo';
import type { PartList, ShapePart } from '../shapes/merge';
import type { Rng } from '../shapes/noise';
import { noisePainter } from '../shapes/paint';
import { coneSpan, cylSpan, mirrored, placeGroup } from '../shapes/parts';
import {
  HIDE,
  HIDE_DARK,
  LAMP_AMBER,
  pennantPart,
  pushFacingQuad,
  RED_CLOTH,
  ROPE,
  SNOW,
  snowMoundPart,
  WOOD,
  WOOD_DARK,
} from './glacier-kit';
import { ellipseRing, loftGeo, snowPainter, tubePart } from './loft';

/** Where people sleep on the ice: an igloo and a tent of hides. */

const LIT_DOOR = 0xffd68a;

/**
 * The lining in domeInside has its own radius, 1.84, which must stay below this one or it would
 * cover the blocks.
 */
const DOME = 1.95;
/** Where the rings of snow blocks meet, up to the vent. */
const ELEVATIONS = [0, 0.26, 0.52, 0.78, 1.02, 1.24, 1.42] as const;
/**
 * Ring s lies between ELEVATIONS[s] and ELEVATIONS[s + 1], so six rings need seven elevations.
 * Smaller circles higher up get fewer blocks, which keeps the widths similar: about 0.82 in the
 * lowest ring and 0.66 in the highest.
 */
const BLOCK_RINGS = [
  { blocks: 15, colors: [0xb9d0e8, 0xc9dcee] },
  { blocks: 14, colors: [0xd2e2f2, 0xe1ecf7] },
  { blocks: 12, colors: [0xe3edf8, 0xf0f6fc] },
  { blocks: 10, colors: [0xeaf2fb, 0xf6faff] },
  { blocks: 8, colors: [0xf0f6fc, 0xffffff] },
  { blocks: 6, colors: [0xf6faff, 0xffffff] },
] as const;

/**
 * Azimuth runs from positive x towards positive z, so a right angle points at the door; elevation
 * 0 is the ground.
 */
const onDome = (azimuth: number, elevation: number, radius: number): Point3 => [
  Math.cos(azimuth) * Math.cos(elevation) * radius,
  Math.sin(elevation) * radius,
  Math.sin(azimuth) * Math.cos(elevation) * radius,
];

function snowBlocks(rng: Rng): ShapePart[] {
  return BLOCK_RINGS.flatMap(({ blocks, colors }, s) => {
    const [low, high] = [ELEVATIONS[s] as number, ELEVATIONS[s + 1] as number];
    const phase = rng.range(0, 6.28);
    // An angle covers less distance where the circle is smaller, so dividing by the cosine holds
    // the gap at about 0.016 * 1.95 = 0.03 per block end. At elevation 1.24 the angle has grown to
    // 0.049.
    const gap = 0.016 / Math.cos(low);
    const ring: ShapePart[] = [];
    for (let i = 0; i < blocks; i++) {
      const from = phase + (TAU * i) / blocks + gap;
      const to = phase + (TAU * (i + 1)) / blocks - gap;
      // With the phase added, the middle of a block can pass a full turn, so the difference is
      // wrapped before the comparison: 7.85 is the door's direction again.
      const atDoor = Math.abs(wrapAngle((from + to) / 2 - RIGHT_ANGLE)) < 0.3;
      // Leaves the doorway open up to elevation 0.52, about 0.97 high. A skipped block takes no
      // random draws, so the phase also affects what the later blocks get.
      if (s < 2 && atDoor) continue;
      const radius = DOME * (1 + rng.range(-0.006, 0.02));
      const triangles: Triangle[] = [];
      pushFacingQuad(
        triangles,
        [
          onDome(from, low + 0.014, radius),
          onDome(to, low + 0.014, radius),
          onDome(to, high - 0.014, radius),
          onDome(from, high - 0.014, radius),
        ],
        [0, 0.3, 0],
      );
      ring.push({ geo: trianglesGeometry(triangles), color: rng.pick(colors) });
    }
    return ring;
  });
}

/** Shows through the joints; the vent above it smokes. */
function domeInside(): PartList {
  const even = new Array<number>(12).fill(1);
  const shell = ELEVATIONS.map((e) => {
    const radius = 1.84 * Math.cos(e);
    // The ring at elevation 0 is pushed 0.1 below the ground so that no slit shows at the foot.
    return ellipseRing(1.84 * Math.sin(e) - (e ? 0 : 0.1), radius, radius, even);
  });
  // Height of the upper rim of the blocks, about 1.93; 1.42 repeats the last of ELEVATIONS. The
  // glowing disc lies 0.015 above the dark one and is narrower, which leaves a dark rim around it.
  const top = DOME * Math.sin(1.42);
  return [
    { geo: loftGeo(shell), color: 0x86a3c6, to: 0x5f7fa8 },
    { geo: cylGeo(0.3, 0.3, 0.05, 8), color: 0x3a3430, pos: [0, top - 0.1, 0] },
    { geo: cylGeo(0.2, 0.2, 0.05, 8), color: LAMP_AMBER, pos: [0, top - 0.085, 0], glow: 0.85 },
    { geo: ballGeo(0.16, 0), color: 0xc9d0d8, pos: [0.05, top + 0.4, 0], wind: 1.2 },
    { geo: ballGeo(0.22, 0), color: 0xdde3ea, pos: [0.2, top + 0.85, 0.05], wind: 1.8 },
  ];
}

const TUNNEL_BLOCKS = [0xd2e2f2, 0xe3edf8, 0xf0f6fc, 0xc4d8ee] as const;

function tunnelArch(rng: Rng, z: number, outer: boolean): PartList {
  return [
    mirrored((side) => ({
      geo: boxGeo(0.32, 0.5, 0.7),
      color: rng.pick(TUNNEL_BLOCKS),
      to: 0xb5cbe4,
      pos: [0.8 * side, 0.22, z],
    })),
    Array.from({ length: 6 }, (_, k): ShapePart => {
      // Keeps 0.14 rad free at both ends and centres six blocks in the rest, from about 0.38 to
      // 2.76 rad.
      const angle = 0.14 + ((Math.PI - 0.28) * (k + 0.5)) / 6;
      return {
        geo: boxGeo(0.42, 0.32, outer && k % 2 ? 0.76 : 0.7),
        color: rng.pick(TUNNEL_BLOCKS),
        pos: [0.8 * Math.cos(angle), 0.46 + 0.8 * Math.sin(angle), z],
        rot: [0, 0, angle - RIGHT_ANGLE],
        paint: noisePainter(0.03, k),
      };
    }),
  ];
}

function iglooDoor(): PartList {
  // The ends at 0 and 180 degrees are already in the outline below, so the arch adds 30 to 150.
  // Its radius 0.64 is the inner edge of the tunnel blocks: 0.8 less half of 0.32.
  const arch = [1, 2, 3, 4, 5].map((e): Point2 => {
    const angle = (Math.PI * e) / 6;
    return [0.64 * Math.cos(angle), 0.46 + 0.64 * Math.sin(angle)];
  });
  const door: readonly Point2[] = [[-0.64, 0], [0.64, 0], [0.64, 0.46], ...arch, [-0.64, 0.46]];
  const flap: readonly Point2[] = [
    [-0.66, 0.02],
    [-0.3, 0.02],
    [-0.2, 0.5],
    [-0.26, 0.86],
    [-0.5, 0.98],
    [-0.66, 0.7],
  ];
  return [
    { geo: extrudeGeo(door, 0.02), color: 0xa8481c, to: LIT_DOOR, pos: [0, 0, 2.86], glow: 0.9 },
    { geo: extrudeGeo(flap, 0.03), color: HIDE, to: HIDE_DARK, pos: [0, 0, 2.9] },
  ];
}

/**
 * Stands upright around x. The cross bars shift sideways by d * sin(tilt) to stay on the leaning
 * axis: tilt -0.1 and d 0.24 move a bar by 0.024.
 */
function snowshoe(x: number, tilt: number): PartList {
  const rot: Point3 = [0, 0, tilt];
  return [
    {
      geo: torusArcGeo(0.2, 0.022, TAU, 8),
      color: WOOD,
      to: WOOD_DARK,
      pos: [x, 0.36, 0],
      rot,
      scale: [0.62, 1.55, 1],
    },
    { geo: boxGeo(0.035, 0.18, 0.035), color: WOOD_DARK, pos: [x, 0, 0], rot },
    [-0.12, 0.06, 0.24].map(
      (d): ShapePart => ({
        geo: boxGeo(0.24, 0.02, 0.02),
        color: ROPE,
        pos: [x - d * Math.sin(tilt), 0.36 + d, 0.004],
        rot,
      }),
    ),
    [0.35, -0.35].map(
      (cross): ShapePart => ({
        geo: boxGeo(0.02, 0.5, 0.02),
        color: ROPE,
        pos: [x, 0.38, 0.004],
        rot: [0, 0, tilt + cross],
      }),
    ),
  ];
}

/** Banked against the wall: x, z, yaw. */
const IGLOO_BANKS: readonly Point3[] = [
  [-1.75, 0.9, 0.5],
  [-1.9, -0.7, 2.2],
  [-0.6, -1.95, 3],
  [1.2, -1.7, 4],
  [2, -0.2, 4.9],
  [1.5, 1.35, 5.6],
];

export function igloo(rng: Rng): PartList {
  return [
    snowBlocks(rng),
    domeInside(),
    tunnelArch(rng, 2.08, false),
    tunnelArch(rng, 2.8, true),
    iglooDoor(),
    IGLOO_BANKS.map(([x, z, yaw]) => snowMoundPart(rng, 0.9, 0.5, 0.34, [x, 0, z], yaw)),
    mirrored((side) => snowMoundPart(rng, 0.5, 0.75, 0.28, [1.15 * side, 0, 2.55], 0)),
    { geo: flatDisc(0.62, 7, 0, rng), color: HIDE, pos: [0.1, 0.025, 3.75], rot: [0, 0.4, 0], scale: [1, 1, 0.8] },
    placeGroup([snowshoe(-0.17, 0.06), snowshoe(0.19, -0.1)], [-0.42, 0.75, 0], [1.72, 0.1, 1.42], 1.25),
    cylSpan([-1.95, -0.05, 1.75], [-1.7, 2.35, 1.55], 0.032, WOOD, { seg: 5, to: WOOD_DARK }),
    coneSpan([-1.7, 2.35, 1.55], [-1.66, 2.72, 1.52], 0.05, 0xb8c4d0, { seg: 4 }),
    pennantPart([-1.72, 2.2, 1.57], 0.55, 0.16, -RIGHT_ANGLE - 0.35),
  ];
}

const HIDES = [0xb08a62, 0x9a7250, 0xc09a6c, 0x86603e, 0xa98058] as const;
/**
 * Wraps round the five hides, so callers can step by 2 or 3 and still give neighbours in a row
 * different colours. A negative i would find no colour.
 */
const hideColor = (i: number): number => HIDES[i % 5] as number;

/** Ten corners; the door is between the first two. */
const cornerAngle = (e: number): number => RIGHT_ANGLE - Math.PI / 10 + (TAU * e) / 10;

/**
 * Corner 10 falls on corner 0 again, which closes the ring, and a fraction such as n + 0.5 gives
 * the direction of a panel's middle.
 */
const tentCorner = (e: number, radius: number, y: number): Point3 => [
  radius * Math.cos(cornerAngle(e)),
  y,
  radius * Math.sin(cornerAngle(e)),
];

function hidePanel(corners: readonly [Point3, Point3, Point3, Point3], color: number, to: number): ShapePart {
  const triangles: Triangle[] = [];
  pushFacingQuad(triangles, corners, [0, 1, 0]);
  return { geo: trianglesGeometry(triangles), color, to };
}

function tentWalls(): PartList {
  return Array.from({ length: 10 }, (_, e): PartList => {
    // The wall ends at radius 1.9 and height 1.3, while the roof starts at 2.04 and 1.24, so it
    // overhangs and covers the joint.
    const panels = [
      hidePanel(
        [
          tentCorner(e, 2.1, -0.05),
          tentCorner(e + 1, 2.1, -0.05),
          tentCorner(e + 1, 1.9, 1.3),
          tentCorner(e, 1.9, 1.3),
        ],
        hideColor(3 * e),
        HIDE_DARK,
      ),
      hidePanel(
        [
          tentCorner(e, 2.04, 1.24),
          tentCorner(e + 1, 2.04, 1.24),
          tentCorner(e + 1, 0.3, 2.95),
          tentCorner(e, 0.3, 2.95),
        ],
        hideColor(2 * e + 1),
        0x6c4e36,
      ),
    ];
    if (e % 2) return panels;
    // The roof pole runs on past the axis to the other side, so the five of them, at the even
    // corners, cross at about y = 3.12, just above the roof's opening at 2.95.
    const eave = tentCorner(e, 2.06, 1.26);
    return [
      panels,
      cylSpan(tentCorner(e, 2.13, -0.05), tentCorner(e, 1.93, 1.3), 0.04, WOOD_DARK, { seg: 4 }),
      cylSpan(eave, [-0.24 * eave[0], 3.57, -0.24 * eave[2]], 0.036, WOOD, { seg: 4, to: WOOD_DARK }),
    ];
  });
}

/** How far up the roof the snow starts at each corner: from the eave at the back, near the top in front. */
const SNOW_STARTS = [0.66, 0.62, 0.3, 0.06, 0, 0.12, 0, 0.04, 0.34, 0.6] as const;

function roofSnow(): ShapePart {
  // Share 0 is the eave and 1 the top, with the same radii and heights as the roof panels in
  // tentWalls; 0.5 gives radius 1.17 and height 2.095.
  const onRoof = (e: number, share: number): Point3 =>
    tentCorner(e, 2.04 + (0.3 - 2.04) * share, 1.24 + (2.95 - 1.24) * share);
  const lifted = (e: number, share: number): Point3 => {
    const [x, y, z] = onRoof(e, share);
    return [1.035 * x, y + 0.085, 1.035 * z];
  };
  // The last panel asks for corner 10, which has to find the start of corner 0 again.
  const start = (e: number): number => SNOW_STARTS[e % 10] as number;
  const lower = (e: number): Point3 => {
    // The lip reaches a little further down the slope than the snow; the limit of 0 stops it at
    // the eave where the snow already begins there.
    const [x, y, z] = onRoof(e, Math.max(0, start(e) - 0.045));
    return [x, y - 0.02, z];
  };
  const triangles: Triangle[] = [];
  for (let e = 0; e < 10; e++) {
    const [left, right] = [lifted(e, start(e)), lifted(e + 1, start(e + 1))];
    // The sheet stops at 0.92 and leaves the top of the roof bare. The second quad starts from the
    // same lower edge and goes down to the hides, which closes the gap under the raised snow.
    pushFacingQuad(triangles, [left, right, lifted(e + 1, 0.92), lifted(e, 0.92)], [0, 1.2, 0]);
    pushFacingQuad(triangles, [left, right, lower(e + 1), lower(e)], [0, 1.2, 0]);
  }
  return { geo: trianglesGeometry(triangles), color: SNOW, paint: snowPainter(4) };
}

const TENT_DOOR: readonly Point2[] = [
  [-0.5, 0],
  [0.5, 0],
  [0.42, 1.1],
  [0, 1.28],
  [-0.42, 1.1],
];
const TENT_FLAP: readonly Point2[] = [
  [0.12, 0.02],
  [0.54, 0.02],
  [0.46, 1.12],
  [0.05, 1.3],
  [0.2, 0.7],
];

function tentFront(rng: Rng): PartList {
  // Measured to the middle of the front wall, not to its corners: 2.1 * cos(18°) is about 2.0, and
  // 0.07 more brings the door in front of the hides.
  const face = 2.1 * Math.cos(Math.PI / 10) + 0.07;
  const tilt: Point3 = [-0.15, 0, 0];
  return [
    { geo: extrudeGeo(TENT_DOOR, 0.03), color: 0x9a3c16, to: LIT_DOOR, pos: [0, 0, face], rot: tilt, glow: 0.9 },
    { geo: extrudeGeo(TENT_FLAP, 0.04), color: HIDE, to: HIDE_DARK, pos: [0, 0, face + 0.03], rot: tilt },
    mirrored((side) => {
      const tusk: Point3[] = [
        [0.95 * side, -0.1, face + 0.2],
        [1.15 * side, 0.9, face + 0.32],
        [0.9 * side, 1.75, face + 0.2],
        [0.3 * side, 2.2, face - 0.12],
      ];
      const radius = (t: number): number => 0.13 * (1 - t) ** 0.7 + 0.02;
      return tubePart(tusk, radius, 0xe6d8b2, { n: 5, smooth: 8, point: true, to: 0x9a8258 });
    }),
    pennantPart([0.32, 2.14, face - 0.08], 0.5, 0.12, Math.PI - 0.15, RED_CLOTH, { wind: 0.6 }),
    pennantPart([-0.3, 2.14, face - 0.08], 0.38, 0.11, Math.PI + 0.1, 0xb8442e, { wind: 0.6 }),
    { geo: flatDisc(0.75, 8, 0, rng), color: HIDE, pos: [0.05, 0.025, face + 0.9], scale: [1, 1, 0.75] },
  ];
}

/** Hides on posts behind the tent, sagging between them. */
function windbreak(rng: Rng): PartList {
  const post = (n: number): readonly [x: number, z: number] => {
    const angle = 3.3 + 0.42 * n;
    return [3.55 * Math.cos(angle), 3.55 * Math.sin(angle)];
  };
  const posts = [0, 1, 2, 3, 4].map((n) => {
    const [x, z] = post(n);
    return cylSpan([x, -0.05, z], [1.02 * x, 1.6 + 0.12 * (n % 2), 1.02 * z], 0.045, WOOD, { seg: 4, to: WOOD_DARK });
  });
  // Two panels per hide meet at a middle edge 1.22 high, 0.2 lower than at the posts. Four hides
  // need five posts, because post n + 1 is read too.
  const hides = [0, 1, 2, 3].map((n) => {
    const [x, z] = post(n);
    const [nextX, nextZ] = post(n + 1);
    const [midX, midZ] = [(x + nextX) / 2, (z + nextZ) / 2];
    const [foot, sag]: [Point3, Point3] = [
      [midX, 0, midZ],
      [midX, 1.22, midZ],
    ];
    return [
      hidePanel([[x, 0.05, z], foot, sag, [x, 1.42, z]], hideColor(n), HIDE_DARK),
      hidePanel([foot, [nextX, 0.05, nextZ], [nextX, 1.42, nextZ], sag], hideColor(n + 2), HIDE_DARK),
      snowMoundPart(rng, 0.85, 0.5, 0.5, [1.14 * midX, 0, 1.14 * midZ], RIGHT_ANGLE - Math.atan2(midZ, midX), 7),
    ];
  });
  return [posts, hides];
}

export function furTent(rng: Rng): PartList {
  return [
    tentWalls(),
    { geo: cylGeo(0.32, 0.32, 0.04, 8), color: 0x241a14, pos: [0, 2.94, 0] },
    { geo: ballGeo(0.17, 0), color: 0xc4ccd6, pos: [0.1, 3.5, 0], wind: 1.3 },
    { geo: ballGeo(0.24, 0), color: 0xdbe2ea, pos: [0.3, 4, 0.05], wind: 1.9 },
    roofSnow(),
    tentFront(rng),
    windbreak(rng),
    [1, 3, 5, 7, 8, 9].map((n) => {
      // Half a step on from the corner is the middle of a panel; panel 0 is not in the list, as
      // the door is there. A right angle minus this polar angle is the yaw that turns the mound's
      // z axis outward.
      const angle = cornerAngle(n + 0.5);
      return snowMoundPart(rng, 0.8, 0.42, 0.36, tentCorner(n + 0.5, 2.2, 0), RIGHT_ANGLE - angle, 7);
    }),
  ];
}
