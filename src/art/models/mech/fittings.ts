import { type BufferGeometry, TorusGeometry } from 'three';
import { boxAt, drumAt } from '../buildings/kit/forms';
import { coloredMesh, type Placement, type Point3, RIGHT_ANGLE, tubeBetween } from '../kit';
import { MECH } from './colors';

/** Small metal things that all parts of a machine share. */

type Axis = 'x' | 'y' | 'z';

const LYING: Readonly<Record<Axis, Placement>> = { x: { rz: -RIGHT_ANGLE }, y: {}, z: { rx: RIGHT_ANGLE } };

/** A row of bolt heads between two points that face along an axis. */
export function bolts(
  a: Point3,
  b: Point3,
  axis: Axis,
  count: number,
  color: number = MECH.stud,
  size = 0.028,
): BufferGeometry[] {
  return Array.from({ length: count }, (_, k) => {
    const t = count > 1 ? k / (count - 1) : 0.5;
    const [x, y, z] = [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t, a[2] + (b[2] - a[2]) * t];
    return drumAt(size, 1.15 * size, 0.03, 6, color, x, y, z, LYING[axis]);
  });
}

/** Lies across the limb. */
export const jointDrum = (radius: number, length: number, color: number, x = 0, y = 0, z = 0): BufferGeometry =>
  drumAt(radius, radius, length, 12, color, x, y, z, LYING.z);

export const ringOf = (
  radius: number,
  tube: number,
  color: number,
  axis: Axis,
  x: number,
  y: number,
  z: number,
): BufferGeometry =>
  coloredMesh(new TorusGeometry(radius, tube, 6, 18), color, {
    x,
    y,
    z,
    ...(axis === 'x' ? { ry: RIGHT_ANGLE } : axis === 'y' ? { rx: RIGHT_ANGLE } : {}),
  });

export const rod = (a: Point3, b: Point3, radius: number, color: number, end = radius): BufferGeometry =>
  tubeBetween(a, b, radius, end, color, 7);

/** A lid with a bolt: something is behind it. */
export const fitting = (x: number, y: number, z: number, size = 0.1): BufferGeometry[] => [
  boxAt(size, size, 1.3 * size, MECH.frame, x, y, z),
  drumAt(0.25 * size, 0.25 * size, 1.1 * size, 6, MECH.brass, x, y, z, LYING.x),
];
