/*
 * Makes the lower half of a machine as lists of coloured solids, which the rig joins into one
 * geometry for each limb. Thigh and shin reach down along negative y and take a side that flips z,
 * which puts their outer armour on the outside. Pelvis and foot are alike on both sides and take
 * none. Higher marks only add solids to the lists.
 */
import type { BufferGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { RIGHT_ANGLE, SIDES } from '../kit';
import { MECH } from './colors';
import { bolts, fitting, jointDrum, ringOf, rod } from './fittings';

/** From the hips down. Each part hangs from its joint at the origin; +x is forward, `side` 1 the right. */

/** What a part is painted with, and how far its machine has been built out. */
export interface MechPaint {
  readonly primary: number;
  readonly secondary: number;
  /**
   * Tested with "at least", so a mark keeps what lower ones gained: at 5 a foot has the brass
   * strip of mark 4 and the nozzle too.
   */
  readonly mk: number;
}

export const mechPelvis = ({ primary, secondary, mk }: MechPaint): BufferGeometry[] => [
  boxAt(0.64, 0.34, 0.94, MECH.frame, 0, 0, 0),
  boxAt(0.7, 0.07, 0.84, MECH.plate, 0, 0.17, 0),
  ...SIDES.flatMap((side) => [
    jointDrum(0.25, 0.1, primary, 0, 0, 0.5 * side),
    jointDrum(0.1, 0.05, MECH.brass, 0, 0, 0.56 * side),
  ]),
  drumAt(0.5, 0.56, 0.1, 18, MECH.plate, 0, 0.24, 0),
  drumAt(0.44, 0.44, 0.03, 18, MECH.brass, 0, 0.3, 0),
  ...bolts([0.33, 0.06, -0.3], [0.33, 0.06, 0.3], 'x', 4),
  ...(mk >= 3
    ? [
        boxAt(0.08, 0.4, 0.56, primary, 0.4, -0.12, 0, { rz: 0.16 }),
        boxAt(0.09, 0.06, 0.6, secondary, 0.43, -0.3, 0, { rz: 0.16 }),
        ...bolts([0.44, 0, -0.2], [0.44, 0, 0.2], 'x', 4, MECH.brass),
        boxAt(0.07, 0.34, 0.5, MECH.plate, -0.37, -0.1, 0, { rz: -0.12 }),
      ]
    : []),
];

/**
 * The outer plate is 0.06 thick around 0.16, so its face lies at 0.19 and the bolts at 0.195 stand
 * out from it. The tilt of the mark 3 guard carries the side as well, or one of the two would lean
 * the wrong way.
 */
export const mechThigh = (side: number, { primary, secondary, mk }: MechPaint): BufferGeometry[] => [
  jointDrum(0.21, 0.3, MECH.frame),
  jointDrum(0.08, 0.36, MECH.plate),
  boxAt(0.34, 0.6, 0.28, MECH.plate, 0, -0.34, 0),
  boxAt(0.06, 0.46, 0.32, primary, 0.19, -0.34, 0),
  boxAt(0.36, 0.46, 0.06, primary, 0, -0.34, 0.16 * side),
  ...[-0.2, -0.5].map((y) => boxAt(0.4, 0.06, 0.35, secondary, 0.01, y, 0.01 * side)),
  ...[-0.28, -0.42].flatMap((y) => bolts([0.225, y, -0.1], [0.225, y, 0.1], 'x', 3)),
  ...bolts([-0.11, -0.34, 0.195 * side], [0.11, -0.34, 0.195 * side], 'z', 3),
  ...fitting(-0.2, -0.34, 0, 0.14),
  ...(mk >= 3
    ? [
        boxAt(0.3, 0.3, 0.06, secondary, 0.02, -0.62, 0.24 * side, { rx: -0.22 * side }),
        ...bolts([-0.07, -0.62, 0.28 * side], [0.11, -0.62, 0.28 * side], 'z', 2, MECH.brass),
      ]
    : []),
];

/**
 * The front bolts run over both values of z because they line the two edges of the plate; only the
 * mark 3 armour follows the side.
 */
export const mechShin = (side: number, { primary, secondary, mk }: MechPaint): BufferGeometry[] => [
  jointDrum(0.17, 0.32, MECH.frame),
  jointDrum(0.07, 0.38, MECH.iron),
  boxAt(0.1, 0.28, 0.3, primary, 0.18, 0.02, 0, { rz: -0.25 }),
  boxAt(0.3, 0.56, 0.25, MECH.plate, 0, -0.32, 0),
  boxAt(0.07, 0.46, 0.3, primary, 0.17, -0.34, 0),
  boxAt(0.08, 0.4, 0.07, secondary, 0.18, -0.34, 0),
  ...SIDES.flatMap((z) => bolts([0.21, -0.48, 0.11 * z], [0.21, -0.2, 0.11 * z], 'x', 2)),
  rod([-0.2, -0.06, 0], [-0.19, -0.56, 0], 0.045, MECH.piston),
  drumAt(0.065, 0.065, 0.2, 8, MECH.frame, -0.2, -0.16, 0),
  ...(mk >= 3
    ? [
        boxAt(0.28, 0.36, 0.05, secondary, 0, -0.32, 0.15 * side),
        boxAt(0.3, 0.05, 0.06, MECH.brass, 0, -0.16, 0.155 * side),
      ]
    : []),
];

/** Its sole lies 0.22 below the ankle. */
export const mechFoot = ({ primary, mk }: MechPaint): BufferGeometry[] => [
  ballAt(0.15, MECH.frame, 0, 0, 0),
  drumAt(0.15, 0.2, 0.07, 10, MECH.plate, 0, -0.07, 0),
  boxAt(0.62, 0.15, 0.5, MECH.frame, 0.1, -0.145, 0),
  boxAt(0.34, 0.12, 0.44, primary, 0.14, -0.05, 0, { rz: -0.28 }),
  ...[0.09, 0.22].flatMap((x) =>
    bolts([x, 0.035 - 0.3 * (x - 0.09), -0.14], [x, 0.035 - 0.3 * (x - 0.09), 0.14], 'y', 3),
  ),
  ...[-0.17, 0, 0.17].flatMap((z) => [
    boxAt(0.2, 0.12, 0.13, MECH.plate, 0.48, -0.15, z),
    coneAt(0.055, 0.18, 6, MECH.iron, 0.65, -0.17, z, { rz: -RIGHT_ANGLE }),
  ]),
  boxAt(0.14, 0.16, 0.34, MECH.plate, -0.25, -0.13, 0),
  ...(mk >= 4 ? [boxAt(0.16, 0.04, 0.3, MECH.brass, 0.2, 0.01, 0, { rz: -0.28 })] : []),
  ...(mk >= 5 ? bootNozzle() : []),
];

/**
 * A const cannot be used before its line has run, so mechFoot may be called only once the module
 * has loaded. The centre of the ring has to agree with BOOT in the rig, where the flame is hung.
 */
const bootNozzle = (): BufferGeometry[] => [
  ringOf(0.22, 0.025, MECH.brass, 'y', 0.05, -0.215, 0),
  drumAt(0.17, 0.17, 0.012, 14, MECH.dark, 0.05, -0.213, 0),
  ...Array.from({ length: 6 }, (_, k) => {
    // Steps of 60 degrees around the ring: k = 1 lands at x 0.15 and z 0.173.
    const a = (k * Math.PI) / 3;
    return drumAt(0.02, 0.02, 0.03, 6, MECH.frame, 0.05 + 0.2 * Math.cos(a), -0.212, 0.2 * Math.sin(a));
  }),
  ...SIDES.map((z) => rod([-0.1, -0.02, 0.2 * z], [0.05, -0.2, 0.22 * z], 0.02, MECH.strut)),
];
