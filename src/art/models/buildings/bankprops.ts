/*
 * Builds the small props that stand around the bank or are loaded onto one another. Each function
 * returns new geometry resting at about y 0 around its own origin, ready for placeParts. goldCart
 * shows the reuse: it sets scaled moneySack copies and two coinStack drums on its bed.
 */
import { type BufferGeometry, CylinderGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { BANK_FOOT, BANK_ROOF, BANK_ROOF_DARK, BANK_STEEL, BANK_TRIM } from './bankcolors';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, shadeColor, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals } from './kit/solids';

/** Money, and what it is kept and carried in. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;

export function treasureChest(scale = 1): BufferGeometry[] {
  // Half a cylinder, with its round side towards +x at first. The first turn brings that side up
  // and the second lays the axis along z, the length of the chest; swapping them would leave the
  // lid wrongly turned.
  const lid = new CylinderGeometry(0.21, 0.21, 0.56, 8, 1, false, 0, Math.PI).rotateZ(RIGHT_ANGLE).rotateY(RIGHT_ANGLE);
  // Makes a new half hoop for each strap. Its radius is 0.005 more than the lid's, and it gets the
  // same 0.6 flattening below, so it keeps to the lid's curve.
  const strap = () => new TorusGeometry(0.215, 0.022, 4, 8, Math.PI);
  return placeParts(
    [
      boxAt(0.42, 0.28, 0.56, TIMBER_COLOR, 0, 0.14, 0, { m: PLANK }),
      coloredMesh(lid, shadeColor(TIMBER_COLOR, 1.1), { y: 0.28, sy: 0.6, m: PLANK }),
      ...SIDES.flatMap((side) => [
        boxAt(0.45, 0.31, 0.045, IRON_COLOR, 0, 0.145, 0.19 * side),
        coloredMesh(strap(), IRON_COLOR, { y: 0.28, z: 0.19 * side, sy: 0.6 }),
      ]),
      boxAt(0.04, 0.1, 0.08, GOLD_COLOR, 0.225, 0.26, 0),
    ],
    { s: scale },
  );
}

/**
 * The ball reaches 0.042 below the origin, so the sack looks settled on its support instead of
 * touching it at a point.
 */
export const moneySack = (scale = 1): BufferGeometry[] =>
  placeParts(
    [
      ballAt(0.22, 0xc8b088, 0, 0.2, 0, { sy: 1.1, m: CLOTH }),
      drumAt(0.05, 0.09, 0.1, 7, 0xb09a74, 0, 0.45, 0, { m: CLOTH }),
      drumAt(0.06, 0.06, 0.03, 7, GOLD_COLOR, 0, 0.42, 0),
    ],
    { s: scale },
  );

/**
 * Draws the stack as a single drum, 0.018 high for each coin, with `y` as its underside: five
 * coins make 0.09.
 */
export function coinStack(count: number, x = 0, z = 0, y = 0, radius = 0.05): BufferGeometry {
  const high = 0.018 * count;
  return drumAt(radius, radius, high, 8, GOLD_COLOR, x, y + high / 2, z);
}

/**
 * The cords span 0.11 to 0.2, from the pans up to the beam; move them together.
 */
export const balanceScales = (): BufferGeometry[] => [
  drumAt(0.05, 0.06, 0.02, 8, BRASS_COLOR, 0, 0.01, 0),
  drumAt(0.01, 0.012, 0.2, 5, BRASS_COLOR, 0, 0.1, 0),
  boxAt(0.015, 0.015, 0.24, BRASS_COLOR, 0, 0.2, 0),
  ...SIDES.flatMap((side) => [
    drumAt(0.045, 0.03, 0.015, 8, BRASS_COLOR, 0, 0.11, 0.11 * side),
    drumAt(0.004, 0.004, 0.09, 3, IRON_COLOR, 0, 0.155, 0.11 * side),
  ]),
];

/** Its door faces +x, a pike leans beside it. */
export const sentryBox = (): BufferGeometry[] => [
  boxAt(0.6, 0.08, 0.6, BANK_FOOT, 0, 0.04, 0, { m: STONE }),
  boxAt(0.5, 1.12, 0.5, BANK_TRIM, 0, 0.64, 0, { m: PLANK }),
  ...SIDES.flatMap((side) => [
    ...SIDES.map((end) => boxAt(0.07, 1.12, 0.07, BANK_ROOF, 0.25 * end, 0.64, 0.25 * side, { m: PLANK })),
    boxAt(0.1, 1.12, 0.02, BANK_ROOF, 0, 0.64, 0.255 * side, { m: PLANK }),
  ]),
  boxAt(0.03, 0.82, 0.3, 0x2a2420, 0.25, 0.49, 0),
  boxAt(0.56, 0.08, 0.56, BANK_ROOF_DARK, 0, 1.22, 0),
  flatNormals(coneAt(0.48, 0.44, 4, BANK_ROOF, 0, 1.48, 0, { ry: Math.PI / 4, m: SLATE })),
  ballAt(0.05, GOLD_COLOR, 0, 1.74, 0),
  drumAt(0.015, 0.015, 1.5, 5, TIMBER_COLOR, 0.36, 0.75, 0.2),
  boxAt(0.02, 0.1, 0.18, BANK_STEEL, 0.36, 1.36, 0.29),
  coneAt(0.035, 0.14, 4, BANK_STEEL, 0.36, 1.56, 0.2),
];

export function goldCart(): BufferGeometry[] {
  // A timber shade, not a direction: in the loop below it is `z` that holds the sign of the side.
  const side = shadeColor(TIMBER_COLOR, 0.9);
  // Scale, x and z of each sack. They start at 0.38, slightly inside the bed, whose upper face is
  // at 0.395.
  const sacks = [[0.62, -0.22, -0.1], [0.58, 0.12, 0.08], [0.5, -0.18, 0.16]] as const; // biome-ignore format: one load
  return [
    boxAt(0.9, 0.07, 0.58, TIMBER_COLOR, 0, 0.36, 0, { m: PLANK }),
    boxAt(0.05, 0.16, 0.58, side, -0.43, 0.46, 0, { m: PLANK }),
    drumAt(0.025, 0.025, 0.76, 6, IRON_COLOR, 0, 0.22, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.1, 0.12, 0.3, side, 0, 0.28, 0, { m: PLANK }),
    ...SIDES.flatMap((z) => [
      boxAt(0.9, 0.16, 0.05, side, 0, 0.46, 0.27 * z, { m: PLANK }),
      coloredMesh(new TorusGeometry(0.22, 0.035, 5, 14), 0x5a3a20, { y: 0.255, z: 0.36 * z }),
      ...[0, RIGHT_ANGLE].map((rz) => boxAt(0.42, 0.035, 0.035, 0x6a4a2a, 0, 0.255, 0.36 * z, { rz })),
      boxAt(0.34, 0.04, 0.04, TIMBER_COLOR, 0.58, 0.28, 0.2 * z, { rz: -0.5, m: PLANK }),
    ]),
    ...sacks.flatMap(([scale, x, z]) => placeParts(moneySack(scale), { x, y: 0.38, z })),
    coinStack(5, 0.3, -0.16, 0.4),
    coinStack(3, 0.34, -0.02, 0.4),
  ];
}
