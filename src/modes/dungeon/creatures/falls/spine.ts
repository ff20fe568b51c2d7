import { hexMix, type Point3 } from '../../../../art/models/kit';
import { type OwnPoint, subVec, unitVec } from '../../../../art/models/points';
import { pathPoint, type Ring } from '../tubes';

/** How the cascade serpent lies: from the tip of its tail through two turns on the ground up to its head. */

/** Where the coil starts, where the neck leaves it, and the head. */
export const COIL = 5;
export const NECK = 25;
export const LAST = 33;

/** Around the vertical axis; 0 is the front, a quarter turn the left. */
const around = (angle: number, out: number, y: number, radius: number): Ring => [
  out * Math.sin(angle),
  y,
  out * Math.cos(angle),
  radius,
];

const COIL_FROM = 2.81;
const COIL_STEP = 0.62;

/** The outer turn lies on the ground, the inner one climbs onto it. */
const coil = Array.from({ length: NECK - COIL }, (_, k): Ring => {
  const out = k < 10 ? 1.06 - 0.051 * k : 0.55 - 0.017 * (k - 10);
  const climb = Math.min(1, Math.max(0, (k - 8) / 12));
  const radius = 0.24 + 0.04 * Math.sin((Math.PI * k) / 20);
  return around(COIL_FROM + COIL_STEP * k, out, radius + 0.55 * climb * climb * (3 - 2 * climb), radius);
});

export const SPINE: readonly Ring[] = [
  around(1.22, 1.56, 0.07, 0.05),
  around(1.5, 1.34, 0.1, 0.1),
  around(1.82, 1.18, 0.15, 0.15),
  around(2.16, 1.09, 0.19, 0.19),
  around(2.5, 1.06, 0.22, 0.22),
  ...coil,
  [0.17, 0.84, -0.34, 0.27],
  [0.03, 1.1, -0.43, 0.265],
  [0, 1.42, -0.43, 0.255],
  [0, 1.75, -0.36, 0.245],
  [0, 2.06, -0.25, 0.235],
  [0, 2.35, -0.17, 0.225],
  [0, 2.61, -0.12, 0.215],
  [0, 2.85, -0.03, 0.205],
  [0, 3, 0.18, 0.2],
];

/** Also between two entries. */
export function spineRing(index: number): Ring {
  const at = Math.min(LAST, Math.max(0, index));
  return pathPoint(SPINE, Math.floor(at), at - Math.floor(at));
}

export function spinePoint(index: number): OwnPoint {
  const [x, y, z] = spineRing(index);
  return [x, y, z];
}

export const spineRadius = (index: number): number => spineRing(index)[3];

export function spineAxis(index: number): OwnPoint {
  return unitVec(subVec(spinePoint(index + 1), spinePoint(index - 1)));
}

export const spineColor = (index: number): number => hexMix(0x2b66d4, 0x25c2c4, index / LAST);

const HEAD_PITCH = 0.17;
export const HEAD_UP: Point3 = [0, Math.cos(HEAD_PITCH), Math.sin(HEAD_PITCH)];

/** From the head's own frame: x to its left, z along its snout. */
export function headPoint(x: number, y: number, z: number): OwnPoint {
  const [hx, hy, hz] = spinePoint(LAST);
  const [, cos, sin] = HEAD_UP;
  return [hx + x, hy + y * cos - z * sin, hz + y * sin + z * cos];
}
