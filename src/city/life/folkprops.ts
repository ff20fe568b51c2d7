/*
 * Builds the shapes of the hand tools, the bench and the guard from small coloured primitives,
 * joined by `bendable` into one geometry per function. Nothing is shared between the functions but
 * colours and the plank material. The two exported points are in the tools' own coordinates: the
 * work poses have the crowd place them in the world, and dust or water starts there.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../../art/models/detail';
import { boxPrim, coloredMesh, conePrim, cylinderPrim, domePrim, RIGHT_ANGLE, spherePrim } from '../../art/models/kit';
import { SKIN_TONES } from './villagerlooks';
import { bendable } from './villagers';

/** What the townsfolk hold and sit on, and the watch. A tool's origin is where the hand grips it. */

/** The tip of the brush, and the mouth of the can's spout. */
export const BROOM_TIP = [0, -0.83, 0] as const;
export const SPOUT_MOUTH = [0.27, 0.01, 0] as const;

/**
 * The brush is 0.18 high around y -0.74, so its lower end lies at -0.83, the height of
 * `BROOM_TIP`. Change both together, or the dust rises beside the brush.
 */
export function broomGeometry(): BufferGeometry {
  return bendable([
    coloredMesh(cylinderPrim(0.018, 0.018, 1, 5), 0xa07a48, { y: -0.15 }),
    coloredMesh(cylinderPrim(0.035, 0.045, 0.06, 7), 0x7a4a2a, { y: -0.64 }),
    coloredMesh(cylinderPrim(0.04, 0.1, 0.18, 8), 0xc8a050, { y: -0.74 }),
  ]);
}

/**
 * The half ring is the handle, its top close to the origin where the hand is. The spout leans
 * towards +x and ends near (0.244, -0.005); `SPOUT_MOUTH` lies just beyond its head and must
 * follow it.
 */
export function wateringCanGeometry(): BufferGeometry {
  return bendable([
    coloredMesh(cylinderPrim(0.085, 0.1, 0.16, 9), 0x4a7a6a, { y: -0.13 }),
    coloredMesh(cylinderPrim(0.088, 0.088, 0.02, 9), 0x6a9a8a, { y: -0.05 }),
    coloredMesh(new TorusGeometry(0.06, 0.012, 4, 8, Math.PI), 0x3a5a4a, { y: -0.05 }),
    coloredMesh(cylinderPrim(0.015, 0.025, 0.24, 6), 0x4a7a6a, { x: 0.15, y: -0.08, rz: -0.9 }),
    coloredMesh(cylinderPrim(0.04, 0.02, 0.04, 7), 0x6a9a8a, { x: 0.255, y: 0.003, rz: -0.9 }),
  ]);
}

const BOARD = 0x9a6a3a;
const POST = 0x6a4424;

/** Looks along +x; one sits 0.21 m above the ground. */
export function benchGeometry(): BufferGeometry {
  const m = DETAIL_MAT.PLANK;
  // The seat's top is 0.185 + 0.05 / 2 = 0.21. The legs reach up to 0.17, a little into the board,
  // so no gap shows.
  return bendable([
    coloredMesh(boxPrim(0.32, 0.05, 1.06), BOARD, { x: -0.02, y: 0.185, m }),
    coloredMesh(boxPrim(0.035, 0.08, 1.06), BOARD, { x: -0.2, y: 0.36, rz: 0.12, m }),
    coloredMesh(boxPrim(0.035, 0.08, 1.06), BOARD, { x: -0.215, y: 0.48, rz: 0.12, m }),
    ...[-0.47, 0.47].flatMap((z) => [
      coloredMesh(boxPrim(0.045, 0.36, 0.05), POST, { x: -0.19, y: 0.36, z, rz: 0.12 }),
      coloredMesh(boxPrim(0.045, 0.17, 0.05), POST, { x: -0.14, y: 0.085, z }),
      coloredMesh(boxPrim(0.045, 0.17, 0.05), POST, { x: 0.11, y: 0.085, z }),
    ]),
  ]);
}

/** A guard with spear and shield, who stands. */
export function watchmanGeometry(body: number, trim = 0xc83a3a): BufferGeometry {
  // Faces +x like the bench, with the shield at -z and the spear at +z.
  return bendable([
    ...[-0.11, 0.11].map((z) => coloredMesh(boxPrim(0.16, 0.45, 0.16), 0x3a3028, { y: 0.225, z })),
    coloredMesh(cylinderPrim(0.24, 0.32, 0.66, 7), body, { y: 0.76 }),
    coloredMesh(cylinderPrim(0.27, 0.27, 0.12, 9), 0x8a8a90, { y: 1.02 }),
    coloredMesh(spherePrim(0.18, 10, 7), SKIN_TONES[1], { y: 1.24 }),
    ...[-0.07, 0.07].map((z) => coloredMesh(spherePrim(0.025, 6, 4), 0x221812, { x: 0.162, y: 1.25, z })),
    coloredMesh(domePrim(0.21), 0x9a9aa4, { y: 1.3 }),
    coloredMesh(boxPrim(0.05, 0.12, 0.3), trim, { y: 1.52 }),
    coloredMesh(cylinderPrim(0.3, 0.3, 0.06, 12), trim, { x: 0.06, y: 0.8, z: -0.36, rx: RIGHT_ANGLE }),
    coloredMesh(cylinderPrim(0.025, 0.025, 1.9, 5), 0x8a6a2a, { y: 0.95, z: 0.34 }),
    coloredMesh(conePrim(0.06, 0.22, 6), 0xd0d4d8, { y: 2, z: 0.34 }),
  ]);
}
