import type { BufferGeometry } from 'three';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, type Placement, spherePrim } from '../../kit';

/** The four plain forms, coloured and set in their place in one go; the place is their middle. */

type More = Omit<Placement, 'x' | 'y' | 'z'>;

export const boxAt = (
  w: number,
  h: number,
  d: number,
  color: number,
  x: number,
  y: number,
  z: number,
  more: More = {},
): BufferGeometry => coloredMesh(boxPrim(w, h, d), color, { x, y, z, ...more });

export const drumAt = (
  top: number,
  bottom: number,
  h: number,
  sides: number,
  color: number,
  x: number,
  y: number,
  z: number,
  more: More = {},
): BufferGeometry => coloredMesh(cylinderPrim(top, bottom, h, sides), color, { x, y, z, ...more });

export const coneAt = (
  r: number,
  h: number,
  sides: number,
  color: number,
  x: number,
  y: number,
  z: number,
  more: More = {},
): BufferGeometry => coloredMesh(conePrim(r, h, sides), color, { x, y, z, ...more });

/** Small balls, like flowers and rivets, need fewer faces. */
export const ballAt = (r: number, color: number, x: number, y: number, z: number, more: More = {}): BufferGeometry =>
  coloredMesh(r < 0.075 ? spherePrim(r, 6, 4) : spherePrim(r, 8, 6), color, { x, y, z, ...more });
