/*
 * Builds one wing panel as two lists, metal and light, running along z from a hinge at the origin.
 * Nearly everything is placed by t, which goes from 0 at the hinge to 1 at the far end; chord
 * turns it into a width and z into a distance on the right side.
 */
import type { BufferGeometry } from 'three';
import { ballAt, boxAt, coneAt } from '../buildings/kit/forms';
import { RIGHT_ANGLE } from '../kit';
import { MECH } from './colors';
import { bolts, fitting, jointDrum, ringOf, rod } from './fittings';
import type { MechPaint } from './legs';

/** Wings of the fifth mark: two panels a side that lie folded on the back. */

export const WING_SPAN = { inner: 0.95, outer: 1.05 } as const;

/** One panel from its hinge outward along z, and its light. */
export function mechWing(
  side: number,
  outer: boolean,
  { primary, secondary }: MechPaint,
): [BufferGeometry[], BufferGeometry[]] {
  const span = outer ? WING_SPAN.outer : WING_SPAN.inner;
  const [wide, narrow] = outer ? [0.62, 0.28] : [0.8, 0.64];
  // A straight taper: halfway along the inner panel it is 0.8 - 0.16 * 0.5 = 0.72.
  const chord = (t: number) => wide + (narrow - wide) * t;
  const z = (t: number) => side * span * t;
  const body = [
    rod([0.04, 0, 0], [0.04, 0, z(1)], 0.035, MECH.brass),
    jointDrum(outer ? 0.05 : 0.08, 0.12, MECH.frame, 0, 0, 0),
    ...(outer ? [] : [ringOf(0.09, 0.02, MECH.brass, 'z', 0, 0, z(0.08))]),
  ];
  for (let k = 0; k < 4; k++) {
    const t = k / 3;
    // Centred half a chord behind 0.04, so the front end stays on the brass rod while the rear end
    // tapers.
    body.push(boxAt(chord(t), 0.04, 0.035, MECH.frame, 0.04 - chord(t) / 2, 0, z(t)));
  }
  for (let k = 0; k < 3; k++) {
    const t = (k + 0.5) / 3;
    body.push(
      boxAt(chord(t) - 0.04, 0.02, span / 3 - 0.03, k % 2 ? secondary : primary, 0.02 - chord(t) / 2, 0, z(t)),
      ...bolts([0, 0.015, z(t)], [0.1 - chord(t), 0.015, z(t)], 'y', 3, MECH.brass, 0.016),
    );
  }
  const feathers = outer ? 4 : 3;
  for (let i = 0; i < feathers; i++) {
    const t = (i + 0.5) / feathers;
    const long = outer ? 0.34 + 0.12 * i : 0.24 + 0.05 * i;
    // The feather starts 0.02 in front of the ribs' rear end at 0.04 - chord(t), so that it
    // overlaps the panel.
    const x = 0.06 - chord(t) - long / 2;
    body.push(
      boxAt(long, 0.018, 0.17, MECH.plate, x, -0.01, z(t) + 0.05 * side, { ry: 0.22 * side }),
      boxAt(0.04, 0.022, 0.175, MECH.brass, x + 0.36 * long, -0.01, z(t) + 0.02 * side, { ry: 0.22 * side }),
    );
  }
  if (!outer)
    return [[...body, ...fitting(-0.12, 0.05, z(0.12), 0.09)], [ballAt(0.035, MECH.vent, 0.06, 0.05, z(0.2))]];
  // Only the outer panel ends in a tip; the cone's turn carries the side, so it points outward on
  // both.
  body.push(
    ballAt(0.05, MECH.brass, 0.04, 0, z(1)),
    coneAt(0.04, 0.2, 6, MECH.brass, 0.04, 0, z(1) + 0.12 * side, { rx: side * RIGHT_ANGLE }),
  );
  return [body, [ballAt(0.045, side < 0 ? MECH.signal : MECH.heal, 0.1, 0.03, z(0.97))]];
}
