import { CITY_RADII, isDistrictSlot, PLOT_SLOTS, PORTAL_PLOT, polarPoint } from '../../core/map/layout';
import type { MuralSpot } from '../types';

/** Where the painted panels hang on the wall, and where one stands to see them. */

/** Directions of the eight panels, in the home city and in the New Realm. */
export const MURAL_SPOTS: readonly [readonly number[], readonly number[]] = [
  [0, 28, 61, 84, 133, 180, 225, 332],
  [0, 28, 61, 84, 133, 180, 225, 332],
];
/** Degrees that a panel spans, its width along the wall, and its height. */
export const MURAL_SPAN = 11;
export const MURAL_WIDTH = 10.18;
export const MURAL_H = 2.99;
/** Middle of a panel on a wall of height 1, and its distance from the stones. */
export const MURAL_Y = 2;
export const MURAL_LIFT = 0.02;

/** A point of the ground before a panel's inner (0) or outer (1) face, and the panel's direction in radians. */
export function muralViewSpot(world: 0 | 1, panel: number, face: 0 | 1): { x: number; z: number; a: number } {
  const degrees = MURAL_SPOTS[world][panel] ?? 0;
  const [x, z] = polarPoint(CITY_RADII.wallR + (face ? 1 : -1), degrees);
  return { x, z, a: (degrees * Math.PI) / 180 };
}

/** As far as a painter stands from the wall, and half of what a house takes beside him. */
const PAINTER = 30;
const HOUSE = 4;

/** Whatever stands there comes between a painter and that face of the panel. */
export function hidesMural(world: 0 | 1, panel: number, face: 0 | 1, at: { x: number; z: number }): boolean {
  const { x, z, a } = muralViewSpot(world, panel, face);
  const [dx, dz] = [at.x - x, at.z - z];
  const before = (face ? 1 : -1) * (dx * Math.cos(a) + dz * Math.sin(a));
  const beside = Math.abs(dz * Math.cos(a) - dx * Math.sin(a));
  return before > 0 && before < PAINTER && beside < MURAL_WIDTH / 2 + HOUSE;
}

/** An angle's way from 0, in degrees from -180 to 180. */
export const wrapDeg = (degrees: number): number => ((((degrees + 180) % 360) + 360) % 360) - 180;

/** Where people stop before a panel. */
const LOOK_R = 51.6;
/** Half of what a plot takes of the ring, in degrees. */
const PLOT_HALF = { big: 6.5, small: 3.6 } as const;
const LOOK_OFFSETS = Array.from({ length: 19 }, (_, i) => (i - 9) / 2);

/** Where townsfolk stand to look at a panel's inner face; null when buildings leave no room before it. */
export function muralLookSpot(world: 0 | 1, panel: number): MuralSpot | null {
  const centre = MURAL_SPOTS[world][panel];
  if (centre === undefined) return null;
  const plots = PLOT_SLOTS.filter(
    (_, i) => isDistrictSlot(i) || i === PORTAL_PLOT || (world === 1 && i > PORTAL_PLOT && i <= PORTAL_PLOT + 3),
  );
  let best = 0;
  let room = Number.NEGATIVE_INFINITY;
  for (const offset of LOOK_OFFSETS) {
    const gaps = plots.map(
      ({ a, big }) => Math.abs(wrapDeg(centre + offset - a)) - (big ? PLOT_HALF.big : PLOT_HALF.small),
    );
    const score = Math.min(...gaps) - 0.05 * Math.abs(offset);
    if (score <= room) continue;
    room = score;
    best = offset;
  }
  if (room < 0.5) return null;
  const [x, z] = polarPoint(LOOK_R, centre + best);
  const [tx, tz] = polarPoint(CITY_RADII.wallR, centre);
  return { x, z, tx, tz };
}
