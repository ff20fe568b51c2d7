import { type BufferGeometry, OctahedronGeometry } from 'three';
import { coloredMesh, type Point3, spherePrim } from '../kit';

/** What the fire dragon is made of, by colour. */

export const GOLD = 0xd0a060;
export const BROWN = 0x8a5a2a;
export const EMBER = 0xff6a10;
export const AMBER = 0xffb030;
export const WHITE_HOT = 0xfff0b0;
export const HORN = 0x1c1412;
export const BONE = 0xeadcb8;
export const CLAW = 0x140c0a;
export const SAIL = 0x4a0a0e;
export const SAIL_EDGE = 0xd8481a;
export const BRONZE = 0x5a3a14;
export const COLLAR = 0xb07a30;
export const TOOTH = 0xfff4dc;

export interface Hide {
  readonly body: number;
  readonly dark: number;
}

export const ball = (r: number, color: number, [x, y, z]: Point3, sx = 1, sy = 1, sz = 1): BufferGeometry =>
  coloredMesh(spherePrim(r, 14, 10), color, { x, y, z, sx, sy, sz });

export const gem = (r: number, color: number, [x, y, z]: Point3, sy = 1): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(r), color, { x, y, z, sx: 1, sy, sz: 1 });
