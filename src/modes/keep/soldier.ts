/*
 * Builds a soldier from simple shapes as two joined geometries: one in fixed colours, one all
 * white, so that a colour multiplied onto it comes out unchanged. Both use the same coordinates,
 * with the feet at about y = 0, and fit together only when they are placed alike.
 */
import type { BufferGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  eyePair,
  joinParts,
  RIGHT_ANGLE,
  spherePrim,
} from '../../art/models/kit';
import { WHITE } from '../../core/color';

/** A soldier of any side: his own colours, and what he wears in those of his lord. He looks along +x. */

const SKIN = 0xf1c27d;
const STEEL = 0xb9c2cf;
const IRON = 0x6c7380;
const BOOTS = 0x4a3426;
const BELT = 0x5a3a20;
const BUCKLE = 0xe0b030;
const SHAFT = 0x8a5a2b;

export function soldierGeometry(): { readonly body: BufferGeometry; readonly tint: BufferGeometry } {
  // Shared by the iron rim and the white face, so that they stay on one axis. The face has radius
  // 0.41 against 0.46 and sits 0.04 farther out, which leaves an iron edge of 0.05 around it.
  const shield = { x: 0.22, y: 0.7, rx: RIGHT_ANGLE };
  const foot = (z: number): BufferGeometry =>
    coloredMesh(spherePrim(0.17, 7, 5), BOOTS, { x: 0.1, y: 0.08, z, sx: 1.45, sy: 0.6 });
  // Spear parts must move together: the shaft ends at 1.15 + 2.7 / 2 = 2.5, just where the tip
  // begins, 2.68 - 0.36 / 2.
  const body = joinParts([
    coloredMesh(spherePrim(0.58, 14, 10), SKIN, { y: 0.78, sy: 1.2 }),
    ...eyePair(0.5, 0.93, 0.17, 0.1),
    coloredMesh(domePrim(0.62), STEEL, { y: 1.08, sy: 0.78 }),
    coloredMesh(cylinderPrim(0.64, 0.64, 0.09, 14), IRON, { y: 1.08 }),
    coloredMesh(boxPrim(0.07, 0.3, 0.08), STEEL, { x: 0.6, y: 0.98 }),
    coloredMesh(conePrim(0.06, 0.26, 6), IRON, { y: 1.62 }),
    coloredMesh(cylinderPrim(0.6, 0.6, 0.08, 14), BELT, { y: 0.66 }),
    coloredMesh(boxPrim(0.05, 0.11, 0.13), BUCKLE, { x: 0.6, y: 0.66 }),
    foot(-0.25),
    foot(0.25),
    coloredMesh(spherePrim(0.12, 8, 6), SKIN, { x: 0.36, y: 0.6, z: 0.46 }),
    coloredMesh(cylinderPrim(0.035, 0.035, 2.7, 6), SHAFT, { x: 0.36, y: 1.15, z: 0.46 }),
    coloredMesh(conePrim(0.085, 0.36, 6), STEEL, { x: 0.36, y: 2.68, z: 0.46 }),
    coloredMesh(cylinderPrim(0.46, 0.46, 0.07, 14), IRON, { ...shield, z: -0.66 }),
    coloredMesh(spherePrim(0.09, 6, 4), STEEL, { x: 0.22, y: 0.7, z: -0.74 }),
  ]);
  // The last box hangs on the spear: from z = 0.72 - 0.25 = 0.47 outward, beside the shaft at
  // 0.46.
  const tint = joinParts([
    coloredMesh(cylinderPrim(0.33, 0.63, 0.52, 14), WHITE, { y: 0.4 }),
    coloredMesh(boxPrim(0.06, 1, 0.86), WHITE, { x: -0.6, y: 0.72, rz: -0.14 }),
    coloredMesh(cylinderPrim(0.41, 0.41, 0.08, 14), WHITE, { ...shield, z: -0.7 }),
    coloredMesh(boxPrim(0.02, 0.32, 0.5), WHITE, { x: 0.36, y: 2.25, z: 0.72 }),
  ]);
  return { body, tint };
}
