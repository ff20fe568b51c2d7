/*
 * Builds the drone as one joined geometry out of small coloured solids, with +x forward and y up.
 * droneGeometry lists the hull, eye, gun and aerial once, then adds the parts of rotorPod four
 * times, each set turned about the vertical axis.
 */
import type { BufferGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { joinParts, placeParts, RIGHT_ANGLE, rodBetween, SIDES } from '../kit';
import { MECH } from './colors';

/** The drone that a hero hires: four ducted rotors around a hull with a twin gun. */

const HULL = 0x46505c;
const DISC = 0xa8bccb;
const LENS = 0x58e0ff;
const LAMP = 0xffc848;

/** From the middle to the hub of a rotor. */
const ROTOR = 0.62;

/** Reaches out along +x. */
const rotorPod = (body: number): BufferGeometry[] => [
  boxAt(0.5, 0.07, 0.12, body, 0.43, 0.05, 0),
  drumAt(0.07, 0.09, 0.16, 8, MECH.iron, ROTOR, 0.02, 0),
  drumAt(0.3, 0.3, 0.07, 16, MECH.plate, ROTOR, 0.12, 0),
  drumAt(0.26, 0.26, 0.01, 16, MECH.iron, ROTOR, 0.16, 0),
  drumAt(0.25, 0.25, 0.012, 16, DISC, ROTOR, 0.164, 0),
  ...[0.4, 0.4 + RIGHT_ANGLE].map((ry) => boxAt(0.48, 0.016, 0.055, HULL, ROTOR, 0.182, 0, { ry })),
  coneAt(0.05, 0.08, 8, HULL, ROTOR, 0.22, 0),
];

/**
 * Only the belt around the hull and the four rotor arms take the body colour. The pods stand at
 * 0.5, 1.5, 2.5 and 3.5 right angles, that is at 45, 135, 225 and 315 degrees, which keeps the
 * arms clear of the eye and gun on +x. rotorPod runs anew for each turn, so the pods start from
 * separate geometries.
 */
export function droneGeometry(body: number): BufferGeometry {
  return joinParts([
    ballAt(0.34, HULL, 0, 0, 0, { sy: 0.62 }),
    drumAt(0.36, 0.36, 0.08, 18, body, 0, 0, 0),
    drumAt(0.22, 0.3, 0.1, 14, MECH.iron, 0, -0.15, 0, { rx: Math.PI }),
    ballAt(0.12, MECH.plate, 0, 0.2, 0, { sy: 0.6 }),
    // The eye that it aims with.
    drumAt(0.09, 0.12, 0.18, 10, MECH.iron, 0.34, 0.02, 0, { rz: -RIGHT_ANGLE }),
    ballAt(0.075, LENS, 0.43, 0.02, 0),
    ballAt(0.03, LAMP, 0.36, 0.14, 0),
    boxAt(0.2, 0.1, 0.16, MECH.plate, 0.06, -0.24, 0),
    ...SIDES.flatMap((s) => [
      drumAt(0.035, 0.035, 0.42, 7, MECH.iron, 0.3, -0.24, 0.045 * s, { rz: RIGHT_ANGLE }),
      boxAt(0.16, 0.16, 0.02, MECH.iron, -0.38, 0.1, 0.1 * s, { rz: 0.5 }),
    ]),
    boxAt(0.02, 0.06, 0.12, LAMP, 0.51, -0.24, 0),
    boxAt(0.16, 0.12, 0.12, HULL, -0.12, -0.25, 0),
    rodBetween([-0.24, 0.12, 0.08], [-0.3, 0.57, 0.08], 0.012, MECH.iron),
    ballAt(0.03, LENS, -0.3, 0.58, 0.08),
    ...[0.5, 1.5, 2.5, 3.5].flatMap((k) => placeParts(rotorPod(body), { ry: k * RIGHT_ANGLE })),
  ]);
}
