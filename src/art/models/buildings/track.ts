/*
 * Builds the running track for one level as a flat list of coloured pieces, which the caller
 * receives unmerged. Ground, oval, stand, gate, trough and balance beams come at each level;
 * higher levels add further groups, and some pieces also grow or change with the level. The pieces
 * share one set of coordinates, with the middle of the ground at 0. The oval's bands are made
 * round and then stretched along x, and what stands on the lane takes its place and turn from that
 * same stretch.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { weaponRack } from './arms';
import { IRON_COLOR, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { gableRoof } from './kit/roofs';
import { cylinderAt } from './kit/solids';
import { picketFence, sack, sackHeap } from './props';
import { barBetween } from './towerdeck';
import {
  climbingFrame,
  grandstand,
  TRACK_ROPE,
  TRACK_STONE,
  TRACK_STRIPE,
  TRACK_TIMBER,
  TRACK_WOOD,
  trackGate,
  trackTower,
} from './trackparts';

/** A running track with all that makes heroes sweat; its gate is at +x, the stand at -z. */

const { CLOTH, COBBLE, GRASS, LOG, PLANK, SOIL } = DETAIL_MAT;
const LANE = 0xc87a4c;
const SAND = 0xe8d09a;

/** The oval is a circle drawn out along x. */
const OVAL = { x: -0.2, z: 0.42, stretch: 1.3 } as const;
/**
 * Halfway between the lane's radii of 1.15 and 1.6, so it has to move with them.
 */
const LANE_MIDDLE = 1.375;

function ovalBand(inner: number, outer: number, high: number, color: number, m: number, seg = 40): BufferGeometry[] {
  return placeParts([cylinderAt(inner, outer, high, color, { seg, m })], { x: OVAL.x, z: OVAL.z, sx: OVAL.stretch });
}

/** On the lane; the turn lays the z axis across it. */
function onLane(angle: number): { x: number; z: number; ry: number } {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // The outward normal of an ellipse is (cos / stretch, sin), not the direction from its middle.
  // At angle 0 the turn is a quarter circle and z points to +x; at RIGHT_ANGLE the turn is 0 and z
  // stays as it was.
  return {
    x: OVAL.x + OVAL.stretch * LANE_MIDDLE * cos,
    z: OVAL.z + LANE_MIDDLE * sin,
    ry: Math.atan2(cos / OVAL.stretch, sin),
  };
}

export function trackGeometry(level: number): BufferGeometry[] {
  return [
    ...oval(level),
    ...grandstand(level),
    ...trackGate(level),
    ...trough(),
    ...balanceBeams(level),
    ...(level >= 2
      ? [
          ...climbingFrame(level),
          ...picketFence(-0.05, 2.4, 2.9, 0.55, TRACK_WOOD, 'x'),
          ...picketFence(-2.4, 0.2, 2.6, 0.55, TRACK_WOOD, 'z'),
        ]
      : []),
    ...(level >= 3
      ? [...trackTower(level), ...placeParts(weaponRack(0.9, 'mix', TRACK_WOOD), { x: 0.55, z: 2.15, ry: RIGHT_ANGLE })]
      : []),
    ...(level >= 4 ? [...ropeClimb(), ...sandbag(), ...startingBell()] : []),
  ];
}

/**
 * Angles on the lane in the order in which levels bring them in: level 1 shows the first two,
 * level 5 all six. Reordering them changes what the lower levels show.
 */
const HURDLES = [RIGHT_ANGLE + 0.15, Math.PI - 0.1, -RIGHT_ANGLE - 0.35, 0.8, -2.45, 2.3] as const;

const hurdle = (): BufferGeometry[] => [
  boxAt(0.05, 0.07, 0.42, TRACK_STRIPE, 0, 0.3, 0, { m: PLANK }),
  boxAt(0.055, 0.075, 0.12, 0xc8402e, 0, 0.3, 0),
  ...SIDES.flatMap((side) => [
    boxAt(0.05, 0.3, 0.04, TRACK_WOOD, 0, 0.15, 0.19 * side, { m: PLANK }),
    boxAt(0.24, 0.035, 0.05, TRACK_TIMBER, 0.05, 0.02, 0.19 * side, { m: PLANK }),
  ]),
];

function oval(level: number): BufferGeometry[] {
  const infield = drumAt(1.15, 1.15, 0.07, 32, 0x7cb452, 0, 0.035, 0, { m: GRASS });
  const entrance = level < 5 ? ([LANE, SOIL] as const) : ([TRACK_STONE, COBBLE] as const);
  return [
    boxAt(4.84, 0.05, 4.84, 0x6aa046, 0, 0.025, 0, { m: GRASS }),
    ...ovalBand(1.15, 1.6, 0.08, LANE, SOIL),
    ...ovalBand(1.36, 1.4, 0.087, 0xf0dcc0, SOIL, 32),
    ...placeParts([infield], { x: OVAL.x, z: OVAL.z, sx: OVAL.stretch }),
    ...ovalBand(1.09, 1.16, 0.13, TRACK_TIMBER, LOG, 32),
    ...ovalBand(1.6, 1.67, 0.14, TRACK_WOOD, PLANK, 32),
    boxAt(0.7, 0.09, 1.05, entrance[0], 2.1, 0.045, 0, { m: entrance[1] }),
    ...placeParts([boxAt(0.07, 0.09, 0.46, TRACK_STRIPE, 0, 0.045, 0)], onLane(-0.32)),
    ...HURDLES.slice(0, Math.min(6, level + 1)).flatMap((angle) => placeParts(hurdle(), { ...onLane(angle), y: 0.08 })),
  ];
}

const trough = (): BufferGeometry[] => [
  boxAt(0.42, 0.32, 0.8, TRACK_WOOD, 2, 0.2, 1.72, { m: PLANK }),
  boxAt(0.34, 0.02, 0.72, 0x4a9ac0, 2, 0.355, 1.72),
  ...SIDES.map((side) => boxAt(0.48, 0.06, 0.06, IRON_COLOR, 2, 0.26, 1.72 + 0.3 * side)),
  ...sack(1.68, 2.22, { s: 0.85, y: 0.03 }),
  ...sack(2.08, 2.25, { s: 0.9, y: 0.03, color: 0xb89c70 }),
  ...sack(1.9, 2.25, { s: 0.75, y: 0.32 }),
  ...sackHeap(-2.1, -0.95, 0.8),
];

function balanceBeams(level: number): BufferGeometry[] {
  const beams = [[0.45, 0.78, 1.15, 0.78], [0.18, 1.38, 0.85, 1.2]] as const; // biome-ignore format: two beams
  return beams.slice(0, level >= 4 ? 2 : 1).flatMap(([x0, z0, x1, z1]) => {
    // The distance of 0.06 from each end as a share of the beam's length: the first beam is 0.7
    // long, so its posts stand at 0.086 and 0.914 of it. The two ends of a beam must differ, or
    // this divides by zero.
    const inset = 0.06 / Math.hypot(x1 - x0, z1 - z0);
    return [
      barBetween([x0, 0.43, z0], [x1, 0.43, z1], 0.075, TRACK_WOOD, 7),
      ...[inset, 1 - inset].map((t) =>
        drumAt(0.1, 0.12, 0.32, 8, TRACK_TIMBER, x0 + t * (x1 - x0), 0.21, z0 + t * (z1 - z0), { m: LOG }),
      ),
    ];
  });
}

// From level 4

/** A rope over a pit of sand. */
const ropeClimb = (): BufferGeometry[] => [
  ...placeParts([drumAt(0.38, 0.38, 0.03, 14, SAND, 0, 0, 0, { m: SOIL })], { x: 0.75, y: 0.08, z: 0.02, sx: 1.4 }),
  ...[0.32, 1.18].map((x) => barBetween([x, 0, 0.02], [x, 2, 0.02], 0.06, TRACK_WOOD, 7)),
  barBetween([0.22, 1.98, 0.02], [1.28, 1.98, 0.02], 0.065, TRACK_TIMBER, 7),
  barBetween([0.75, 1.96, 0.02], [0.98, 0.95, 0.12], 0.022, TRACK_ROPE, 5, CLOTH),
  ballAt(0.07, TRACK_ROPE, 0.99, 0.92, 0.12),
];

/**
 * Rope and bag have to stay in line: the rope runs from 1.425, the top of the bag, to 1.855, just
 * inside the arm, whose underside is at 1.84.
 */
const sandbag = (): BufferGeometry[] => [
  boxAt(0.1, 1.95, 0.1, TRACK_TIMBER, -0.85, 0.975, 2.36, { m: LOG }),
  boxAt(0.08, 0.08, 0.5, TRACK_TIMBER, -0.85, 1.88, 2.14, { m: LOG }),
  drumAt(0.015, 0.015, 0.43, 4, TRACK_ROPE, -0.85, 1.64, 1.95),
  drumAt(0.16, 0.16, 0.55, 8, 0xb89c70, -0.85, 1.15, 1.95, { m: CLOTH }),
  drumAt(0.165, 0.165, 0.05, 8, shadeColor(0xb89c70, 0.7), -0.85, 1.38, 1.95),
];

const startingBell = (): BufferGeometry[] => [
  boxAt(0.12, 1.8, 0.12, TRACK_TIMBER, 2.05, 0.9, -1.95, { m: LOG }),
  boxAt(0.1, 0.1, 0.6, TRACK_TIMBER, 2.05, 1.72, -1.73, { m: LOG }),
  ...gableRoof(0.36, 0.7, 0.16, 1.82, 0x8a5c3a, { x: 2.05, z: -1.73, kind: 'shingle', over: 0.06, fill: TRACK_WOOD }),
  coneAt(0.14, 0.24, 10, 0xb88a3a, 2.05, 1.52, -1.57),
  ballAt(0.06, 0xb88a3a, 2.05, 1.64, -1.57),
  drumAt(0.012, 0.012, 0.16, 4, IRON_COLOR, 2.06, 1.36, -1.57, { rz: 0.3 }),
];
