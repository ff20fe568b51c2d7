/*
 * Builds the legs, pelvis, trunk, head and jaw of the magma giant as lists of parts. All of it is
 * placed in one body space with the ground at y 0, not relative to a bone; the legs alone name
 * their bones here. Each builder draws its stones from the Quarry passed in, whose count runs on
 * from call to call. The order of entries and of calls therefore decides the grain of later stones
 * and which way later cracks zigzag.
 */
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList } from '../../../../art/models/shapes/merge';
import { mirrored } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { sideName } from '../motion';
import { block, ember } from './kit';
import {
  BAND,
  CHAR,
  drip,
  glowBall,
  horn,
  MAGMA,
  MOLTEN,
  type Quarry,
  ROCK,
  SLAB,
  VEIN,
  WHITE_HEAT,
} from './magmastone';

/** Legs, trunk and head of the magma giant. */

/** Tips of the chimneys on its shoulders. */
export const VENT_LEFT: Point3 = [0.77, 3.3, -0.35];
/**
 * Both tips serve as the upper ends of chimneys in shoulders, so moving one stretches or tilts its
 * chimney while the foot stays put. They are deliberately uneven numbers, not mirror images: this
 * one is 0.14 lower than the left.
 */
export const VENT_RIGHT: Point3 = [-0.74, 3.16, -0.4];

/**
 * The sign s picks the side: it flips the x positions and chooses the bone names. The upper group
 * holds the thigh, the lower one, ending in Alt, everything from the glowing knee at y 0.62 down,
 * so the knee glow moves with the shin. The names must match the bones of the skeleton that the
 * parts are bound to.
 */
export const leg = (s: 1 | -1, { lump, slab, column, vein }: Quarry): PartList => [
  boneGroup(`bacak${sideName(s)}`, [
    lump([0.46 * s, 0.86, 0], [0.29, 0.42, 0.31]),
    vein([0.6 * s, 0.94, 0.25], [0.5 * s, 0.1, 0.85], [0.1, 1, 0], 0.34),
    vein([0.66 * s, 0.78, 0.18], [0.7 * s, 0, 0.7], [0.6, -1, 0], 0.2, 0.035, VEIN),
  ]),
  boneGroup(`bacak${sideName(s)}Alt`, [
    glowBall([0.5 * s, 0.62, 0.04], 0.17),
    column(0.52 * s, 0.04, 0.14, 0.62, 0.21),
    column(0.72 * s, 0.16, 0.12, 0.48, 0.13, [0, 0.4, 0]),
    column(0.36 * s, 0.2, 0.12, 0.42, 0.12, [0, 0.2, 0]),
    column(0.58 * s, -0.2, 0.12, 0.54, 0.14, [0, 0.7, 0]),
    lump([0.54 * s, 0.26, 0.1], [0.4, 0.24, 0.5], { flatTop: 0.4 }),
    [-1, 0, 1].map((k) => {
      // Three toes, with the middle one furthest forward at z 0.58 and the others at 0.51. The
      // offset k needs no s because the row is symmetric about the foot. Toes are 0.16 thick and
      // centred at 0.08, so they rest exactly on y 0.
      const at: Point3 = [0.54 * s + 0.21 * k, 0.08, 0.58 - 0.07 * Math.abs(k)];
      return slab([0.17, 0.16, 0.3], at, [0, -0.28 * k, 0], CHAR);
    }),
    vein([0.63 * s, 0.36, 0.2], [0.4 * s, 0, 0.9], [0, 1, 0], 0.3, 0.04, VEIN),
    vein([0.44 * s, 0.3, 0.23], [-0.3 * s, 0, 0.95], [0, 1, 0], 0.22, 0.035),
    {
      geo: torusArcGeo(0.23, 0.035, Math.PI * 2, 8),
      color: VEIN,
      pos: [0.52 * s, 0.5, 0.04],
      rot: [RIGHT_ANGLE, 0, 0],
      glow: 0.8,
    },
  ]),
];

/**
 * Drips hang in a row along the front edge. From left to right their lengths are 0.3, 0.44, 0.4,
 * 0.44 and 0.3, and those further out start further back, z 0.275 at x 0.42 against 0.375 near the
 * middle, to follow the curve of the stone.
 */
export const pelvis = ({ lump, vein }: Quarry): PartList => [
  lump([0, 1.1, 0], [0.62, 0.42, 0.47]),
  vein([0.05, 1.12, 0.47], [0, 0.1, 1], [1, 0.25, 0], 0.5),
  vein([-0.3, 1.04, 0.42], [-0.3, 0, 1], [1, -0.5, 0], 0.26, 0.035, VEIN),
  [-0.42, -0.2, 0.02, 0.22, 0.42].map((x, k) =>
    drip([x, 0.98, 0.38 - 0.25 * Math.abs(x)], 0.3 + 0.14 * (k % 2) + (k === 2 ? 0.1 : 0), 0.075),
  ),
  mirrored((s) => drip([0.56 * s, 1, -0.1], 0.26)),
];

/**
 * Sets the glowing heart in front of one large back stone. The stone reaches forward to about z
 * 0.38 and the ember to 0.67, so the lava bulges out towards the bars that chest puts at z 0.69
 * and 0.7. Four separate lumps form the waist around a glow ball, whose light shows between them.
 * The back stone gets finer detail and less roughness than the default, being the largest.
 */
const core = ({ lump }: Quarry): PartList => [
  ember([0, 1.98, 0.2], 0.47, MOLTEN, { to: MAGMA, glow: 0.95 }, 2),
  ember([0, 2, 0.52], 0.22, WHITE_HEAT, { rot: [0.4, 0.3, 0], scale: [1.1, 1.2, 0.6] }, 1),
  lump([0.44, 1.46, 0.2], [0.21, 0.34, 0.21]),
  lump([-0.44, 1.48, 0.18], [0.2, 0.32, 0.22]),
  lump([0.34, 1.48, -0.3], [0.23, 0.34, 0.21]),
  lump([-0.32, 1.46, -0.3], [0.21, 0.3, 0.23]),
  glowBall([0, 1.44, 0], 0.26, MAGMA, 0.85),
  lump([0, 2.22, -0.22], [1.04, 0.84, 0.6], { detail: 2, rough: 0.26 }),
];

/** Leaves the molten core open behind bars. */
const chest = ({ slab, vein }: Quarry): PartList => [
  mirrored((s) => [
    slab([0.48, 0.92, 0.22], [0.54 * s, 2.02, 0.54], [0, 0.38 * s, -0.08 * s]),
    slab([0.26, 0.52, 0.14], [0.4 * s, 2.16, 0.69], [0, 0.3 * s, 0.14 * s], ROCK),
    vein([0.58 * s, 2.2, 0.66], [0.38 * s, 0, 0.92], [0.5 * s, 1, 0], 0.4),
    vein([0.64 * s, 1.86, 0.63], [0.38 * s, 0, 0.92], [s, -0.5, 0], 0.26, 0.035, VEIN),
    vein([0.7 * s, 2.36, 0.6], [0.38 * s, 0, 0.92], [s, 0.3, 0], 0.2, 0.035, VEIN),
  ]),
  slab([0.96, 0.22, 0.32], [0, 2.5, 0.54], [-0.16, 0, 0]),
  slab([0.72, 0.2, 0.28], [0, 1.55, 0.5], [0.18, 0, 0.03]),
  block([0.075, 0.8, 0.075], [-0.15, 2.02, 0.69], [0, 0, -0.1], BAND),
  block([0.075, 0.8, 0.075], [0.14, 2.02, 0.69], [0, 0, 0.07], BAND),
  block([0.6, 0.065, 0.065], [0, 1.84, 0.7], [0, 0, 0.05], BAND),
  block([0.2, 0.3, 0.05], [0.2, 1.5, 0.66], [0.2, 0, 0.04], VEIN, { glow: 0.95 }),
  drip([0.2, 1.4, 0.68], 0.2),
];

/**
 * The two big chimneys begin at or near the centre of their shoulder stones, so the feet are
 * buried and no gap opens at the base. The third, small one has its tip written in place and isn't
 * exported.
 */
const shoulders = ({ lump, vent, vein }: Quarry): PartList => [
  lump([0.7, 2.86, -0.26], [0.4, 0.3, 0.36]),
  vent([0.7, 2.86, -0.26], VENT_LEFT, 0.17),
  lump([-0.62, 2.82, -0.3], [0.42, 0.28, 0.36]),
  vent([-0.66, 2.8, -0.3], VENT_RIGHT, 0.14),
  vent([-0.36, 2.84, -0.46], [-0.36, 3.04, -0.56], 0.1),
  vein([0.56, 3.02, -0.06], [0, 0.8, 0.6], [1, 0, 0.3], 0.3, 0.04, VEIN),
  vein([-0.5, 2.98, -0.1], [0, 0.8, 0.6], [1, 0, -0.4], 0.26, 0.04),
];

/**
 * A negative x turn leans the tops of the columns backward. The turn is about the middle of each
 * column, so the heights given are those before leaning: the first is 0.86 long around y 2.63 and
 * its top ends a little under 3.06.
 */
const back = ({ column, vein }: Quarry): PartList => [
  column(0.14, -0.72, 2.2, 3.06, 0.17, [-0.28, 0.3, 0]),
  column(-0.16, -0.76, 2.1, 2.9, 0.15, [-0.34, 0, 0.05]),
  column(0.42, -0.68, 2.1, 2.72, 0.13, [-0.3, 0.6, -0.08]),
  column(-0.46, -0.66, 2, 2.6, 0.12, [-0.3, 0.2, 0.1]),
  mirrored((s) => vein([0.3 * s, 2.3, -0.82], [0, 0.2, -1], [0, 1, 0], 0.5, 0.04, s > 0 ? MAGMA : VEIN)),
  vein([0, 1.8, -0.78], [0, 0, -1], [0.3, 1, 0], 0.4),
  vein([0.5, 2.5, -0.78], [0.2, 0.3, -1], [0.5, 1, 0], 0.55, 0.055),
  vein([-0.55, 2.42, -0.76], [-0.2, 0.2, -1], [-0.4, 1, 0], 0.5, 0.05, VEIN),
  vein([0.12, 3.04, -0.3], [0, 1, 0.1], [1, 0, 0.3], 0.6, 0.06, MOLTEN),
  vein([-0.18, 3, -0.52], [0, 1, -0.3], [0.4, 0, 1], 0.4, 0.05),
  vein([0.3, 2.94, 0.12], [0, 1, 0.5], [1, 0, -0.2], 0.36, 0.045, VEIN),
];

/**
 * The four calls run from left to right on the same quarry. Swapping them leaves every position as
 * it is but changes the shapes of the lumps, the grain and the cracks.
 */
export const torso = (quarry: Quarry): PartList => [core(quarry), chest(quarry), shoulders(quarry), back(quarry)];

/**
 * The white of each eye is 0.0075 further forward than the molten slit around it, 0.7275 against
 * 0.72, so it isn't swallowed by it. The glowing mouth at y 2.6 fills the gap between the skull
 * and the separate jaw.
 */
export const head = ({ lump, slab, column, vein }: Quarry): PartList => [
  lump([0, 2.74, 0.38], [0.33, 0.34, 0.32]),
  slab([0.66, 0.14, 0.34], [0, 2.86, 0.56], [0.3, 0, 0], ROCK),
  mirrored((s) => [
    block([0.15, 0.065, 0.06], [0.15 * s, 2.74, 0.69], [0, 0, 0.3 * s], MOLTEN, { glow: 1 }),
    block([0.05, 0.05, 0.065], [0.13 * s, 2.735, 0.695], [0, 0, 0.3 * s], WHITE_HEAT, { glow: 1 }),
  ]),
  block([0.34, 0.1, 0.24], [0, 2.6, 0.5], [0, 0, 0], MOLTEN, { glow: 1 }),
  column(0.08, 0.28, 2.92, 3.18, 0.1, [-0.15, 0.3, -0.1]),
  column(-0.14, 0.24, 2.9, 3.08, 0.085, [-0.1, 0, 0.2]),
  horn([0.24, 2.9, 0.26], [0.42, 3.16, 0.14], 0.07),
  horn([-0.26, 2.88, 0.3], [-0.46, 3.06, 0.2], 0.06),
  vein([0.02, 2.98, 0.5], [0, 0.6, 0.8], [0.3, 0, -1], 0.2, 0.035),
];

/**
 * A list apart from head, so it can be bound to another bone than the skull. The teeth reach down
 * to y 2.545 and the jaw plate up to about 2.565, which roots them in it, and they stand in front
 * of the glowing mouth.
 */
export const jaw = ({ slab, vein }: Quarry): PartList => [
  slab([0.5, 0.17, 0.32], [0, 2.48, 0.54], [-0.08, 0, 0], ROCK),
  [-0.16, 0, 0.16].map((x) => block([0.08, 0.09, 0.07], [x, 2.59, 0.67], [0, 0, 0], SLAB)),
  vein([0, 2.44, 0.71], [0, 0, 1], [0, 1, 0], 0.12, 0.04, VEIN),
];
