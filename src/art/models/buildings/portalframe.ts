import type { Point3 } from '../kit';

/** The ring of the warp machine, shared by its stones and by what moves in it. */

export const PORTAL_FRAME = {
  /** The ring stands in the y-z plane there. */
  px: -0.6,
  floor: 0.9,
  cy: 2.3,
  r: 2.35,
  R: 2.9,
  thick: 0.6,
} as const;

/** Three steps lead up to the floor, toward -x; each ends at its own x. */
export const STEP_H = 0.3;
export const STAIR_ENDS = [2.15, 2.55, 2.95] as const;
/** From the ring's plane to each of its faces. */
export const RING_FACE = 0.3;

const { px, cy, r, R, floor } = PORTAL_FRAME;

export const RING_MID_RADIUS = (r + R) / 2;
export const FLOAT_CRYSTAL_Y = cy + R + 1.45;
export const PILLAR_LAMP = { x: -2.2, z: 3, h: 3.6, ly: 4.64 } as const;
export const LAMP_STAND = { x: 2.95, z: 2.05, y: 1.13 } as const;

/** The angle runs from the top toward +z. */
export const ringPointAt = (angle: number, radius: number, x: number = px): Point3 => [
  x,
  cy + radius * Math.cos(angle),
  radius * Math.sin(angle),
];

/** Eight around the ring, without those that the floor hides. */
export const RING_LAMP_ANGLES: readonly number[] = Array.from(
  { length: 8 },
  (_, k) => ((k + 0.5) * Math.PI) / 4,
).filter((angle) => cy + RING_MID_RADIUS * Math.cos(angle) > floor + 0.35);

export const ringStudAngles = (level: number): number[] =>
  [0.6, 1.25, 1.85].slice(0, Math.min(3, Math.max(1, level))).flatMap((angle) => [angle, -angle]);
