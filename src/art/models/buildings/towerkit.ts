import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  distanceBetween,
  layBetween,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
} from '../kit';
import { drumAt } from './kit/forms';
import { cylinderAt, flatNormals } from './kit/solids';

/** What the weapons on the city wall are put together from. They look out along -x; the city lies at +x. */

/** What takes the light of the day, and what shines by itself. */
export interface LitAndGlow {
  readonly lit: BufferGeometry[];
  readonly glow: BufferGeometry[];
}

/** Height above the base of the tower, and distance from its middle toward the field. */
export type Muzzle = readonly [height: number, out: number];

/** An upright point on a circle; the angle runs from +x toward +z. */
export const ringPoint = (angle: number, radius: number, y: number): [number, number, number] => [
  radius * Math.cos(angle),
  y,
  radius * Math.sin(angle),
];

/** A hoop that lies flat. */
export function hoop(radius: number, tube: number, color: number, y: number, at: Placement = {}, sides = 20) {
  return coloredMesh(new TorusGeometry(radius, tube, 5, sides).rotateX(RIGHT_ANGLE), color, { y, ...at });
}

/** A hoop around an axle along z. */
export function wheelRim(radius: number, tube: number, color: number, at: Placement = {}, m = 0) {
  return coloredMesh(new TorusGeometry(radius, tube, 5, 16), color, { ...at, m });
}

/** A band of metal around something round. */
export function bandRing(radius: number, thickness: number, color: number, y: number, sides = 16): BufferGeometry {
  return cylinderAt(radius - 0.02, radius + thickness / 2, 2 * thickness, color, { y: y - thickness, seg: sides });
}

/** A squared beam from one point to the other. */
export function squareBeam(
  a: Point3,
  b: Point3,
  width: number,
  depth: number,
  color: number,
  m: number = DETAIL_MAT.LOG,
): BufferGeometry {
  return coloredMesh(layBetween(boxPrim(width, distanceBetween(a, b), depth), a, b), color, { m });
}

/** A round bar along z through a point. */
export function crossBar(radius: number, length: number, color: number, at: Placement, sides = 8): BufferGeometry {
  return coloredMesh(cylinderPrim(radius, radius, length, sides).rotateX(RIGHT_ANGLE), color, at);
}

/** A cone whose foot stands at one point and whose tip aims at another. */
export function spikeToward(
  base: Point3,
  aim: Point3,
  radius: number,
  length: number,
  color: number,
  sides = 6,
): BufferGeometry {
  const share = length / distanceBetween(base, aim);
  const tip: Point3 = [
    base[0] + (aim[0] - base[0]) * share,
    base[1] + (aim[1] - base[1]) * share,
    base[2] + (aim[2] - base[2]) * share,
  ];
  return coloredMesh(layBetween(conePrim(radius, length, sides), base, tip), color);
}

/** Eight sides on a height; by its faces or by its corners along +x. */
export const octPrism = (
  top: number,
  bottom: number,
  high: number,
  color: number,
  y: number,
  m: number = DETAIL_MAT.STONE,
  faces = false,
): BufferGeometry =>
  flatNormals(drumAt(top, bottom, high, 8, color, 0, y + high / 2, 0, { ry: faces ? Math.PI / 8 : 0, m }));
