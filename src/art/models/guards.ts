/*
 * Models two guards as single joined geometries of coloured primitives. Both look along +x, with y
 * up and +z on their right, and paired parts are mirrored by the sign of z or by a list of
 * corners. The soldier stands on y 0, while the drone is built around its own centre.
 */
import type { BufferGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  domePrim,
  joinParts,
  RIGHT_ANGLE,
  rodBetween,
  spherePrim,
} from './kit';

/** Those who keep watch on the wall: a soldier of the company, and a drone of the fleet. Both face +x. */

const COAT = 0x2f4a7a;
const STEEL = 0xa9b2bd;
const LEATHER = 0x4a3424;
const SKIN = 0xe8c39a;
const GOLD = 0xe0b040;

/**
 * The boots are 0.13 high and centred at 0.065, which puts their soles on the ground. The shield
 * is layered along x: the blue disc is smaller than the steel one but reaches further forward,
 * 0.4075 against 0.39, so a steel rim stays visible around it.
 */
export function guardGeometry(): BufferGeometry {
  const sides = [-1, 1] as const;
  return joinParts([
    ...sides.flatMap((s) => [
      coloredMesh(cylinderPrim(0.12, 0.11, 0.5, 8), 0x3a3a44, { y: 0.32, z: 0.13 * s }),
      coloredMesh(boxPrim(0.32, 0.13, 0.17), LEATHER, { x: 0.05, y: 0.065, z: 0.13 * s }),
      coloredMesh(spherePrim(0.15, 10, 8), STEEL, { y: 1.12, z: 0.31 * s, sy: 0.8 }),
    ]),
    coloredMesh(cylinderPrim(0.27, 0.34, 0.68, 12), COAT, { y: 0.84, sx: 0.8 }),
    coloredMesh(cylinderPrim(0.31, 0.32, 0.09, 12), LEATHER, { y: 0.72, sx: 0.84 }),
    coloredMesh(boxPrim(0.06, 0.1, 0.12), GOLD, { x: 0.27, y: 0.72 }),
    coloredMesh(spherePrim(0.22, 12, 10), SKIN, { y: 1.38 }),
    // Helmet with its brim and crest.
    coloredMesh(domePrim(0.25), STEEL, { y: 1.42 }),
    coloredMesh(cylinderPrim(0.3, 0.31, 0.05, 14), STEEL, { y: 1.43 }),
    coloredMesh(boxPrim(0.34, 0.16, 0.05), 0xb03a2e, { x: -0.03, y: 1.7 }),
    ...sides.map((s) => coloredMesh(spherePrim(0.035, 6, 5), 0x1a1410, { x: 0.2, y: 1.37, z: 0.08 * s })),
    // The spear stands on the ground in the right hand, the shield hangs on the left arm.
    rodBetween([0.02, 1.1, 0.34], [0.36, 0.86, 0.4], 0.08, COAT, 0.07),
    coloredMesh(spherePrim(0.085, 8, 6), SKIN, { x: 0.38, y: 0.86, z: 0.4 }),
    rodBetween([0.38, 0.02, 0.4], [0.38, 1.95, 0.4], 0.03, 0x6b4a2a),
    coloredMesh(conePrim(0.075, 0.32, 4), STEEL, { x: 0.38, y: 2.1, z: 0.4 }),
    rodBetween([0.02, 1.1, -0.34], [0.28, 0.88, -0.38], 0.08, COAT, 0.07),
    coloredMesh(cylinderPrim(0.32, 0.32, 0.06, 16), STEEL, { x: 0.36, y: 0.88, z: -0.36, rz: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.27, 0.27, 0.075, 16), COAT, { x: 0.37, y: 0.88, z: -0.36, rz: RIGHT_ANGLE }),
    coloredMesh(spherePrim(0.08, 8, 6), GOLD, { x: 0.41, y: 0.88, z: -0.36 }),
  ]);
}

/**
 * The origin is the middle of the hull, so parts reach below y 0 and the height of flight has to
 * come from the placement.
 */
export function guardDroneGeometry(): BufferGeometry {
  // Each pair is the x and z of a rotor. Its arm starts 0.1 out from the centre on both axes, with
  // the corner's signs, and so never crosses the hull to the other side.
  const corners = [
    [0.36, 0.4],
    [0.36, -0.4],
    [-0.36, 0.4],
    [-0.36, -0.4],
  ] as const;
  return joinParts([
    coloredMesh(spherePrim(0.3, 14, 10), 0x39424e, { sy: 0.62, sx: 1.15 }),
    coloredMesh(cylinderPrim(0.3, 0.33, 0.06, 16), 0x6fc8ff, { sx: 1.12 }),
    coloredMesh(spherePrim(0.1, 8, 6), 0xff5030, { x: 0.31, y: 0.03 }),
    rodBetween([0.12, -0.17, 0], [0.5, -0.2, 0], 0.045, 0x20262e),
    ...corners.flatMap(([x, z]) => [
      rodBetween([0.1 * Math.sign(x), 0.02, 0.1 * Math.sign(z)], [x, 0.1, z], 0.035, 0x20262e),
      coloredMesh(cylinderPrim(0.06, 0.06, 0.12, 8), 0x20262e, { x, y: 0.13, z }),
      coloredMesh(cylinderPrim(0.22, 0.22, 0.02, 14), 0xaab4be, { x, y: 0.2, z }),
    ]),
  ]);
}
