/*
 * Models the fittings that the tower mounts: loopholes, a ballista with one of two bows, a plank
 * gallery and a conical roof. They are built around a local origin, and the caller places, turns
 * or scales them; the roof alone takes its height as an argument. The ballista's base and stock
 * are shared, and a flag picks the bow that is fixed to them.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, RIGHT_ANGLE, SIDES } from '../kit';
import { BASTION_BOW, BASTION_CORD, BASTION_DARK, BASTION_STOCK, BASTION_TRIM, BASTION_WOOD } from './bastioncolors';
import { IRON_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { leanToRoof } from './kit/roofs';
import { halfDisc } from './kit/solids';
import { barBetween } from './towerdeck';
import { crossBar, hoop } from './towerkit';

/** What defends the bastion. What has a front looks along +x. */

const { CLOTH, PLANK, SLATE, STONE } = DETAIL_MAT;
/**
 * Also used for the roofs of the stair hut and the small gate, so a change recolours those along
 * with the hoarding.
 */
export const SHINGLES = 0x8a4a2e;

/** A loophole; framed in dressed stone when `framed`. */
export const towerLoop = (size: number, framed: boolean): BufferGeometry[] => [
  boxAt(0.1, 1.3 * size, 0.3 * size, 0x1c1a1e, 0, 0, 0),
  boxAt(0.1, 0.2 * size, 0.62 * size, 0x1c1a1e, 0, 0.12 * size, 0),
  ...(framed
    ? [
        ...SIDES.map((side) =>
          boxAt(0.09, 1.4 * size, 0.16 * size, BASTION_TRIM, 0, 0, 0.42 * size * side, { m: STONE }),
        ),
        halfDisc(0.5 * size, 0.09, BASTION_TRIM, { y: 0.7 * size, m: STONE }),
      ]
    : []),
  boxAt(0.16, 0.1 * size, 1.1 * size, BASTION_TRIM, 0.02, -0.72 * size, 0, { m: STONE }),
];

const strut = (a: Point3, b: Point3, radius: number, color: number, sides = 5, m = 0): BufferGeometry =>
  barBetween(a, b, radius, color, sides, m);

/** It shoots toward +x: a large crossbow, or a heavier one on twisted cord. */
export function bastionBallista(heavy: boolean): BufferGeometry[] {
  const bolt = heavy ? 0.038 : 0.03;
  // Stacked upward from y 0: base to 0.14, post to 0.58, then the head and the stock, centred at
  // 0.66. The bolt's head is centred at x 1 and 0.24 long, so it overlaps the shaft's end at 0.9
  // by 0.02. Both bows end their cords at the iron block at x -0.36, y 0.76; move it and their end
  // points must follow.
  return [
    drumAt(0.44, 0.5, 0.14, 14, BASTION_WOOD, 0, 0.07, 0, { m: PLANK }),
    hoop(0.47, 0.035, IRON_COLOR, 0.14, {}, 16),
    drumAt(0.13, 0.17, 0.44, 8, BASTION_DARK, 0, 0.36, 0),
    boxAt(0.34, 0.1, 0.3, BASTION_DARK, 0, 0.55, 0),
    boxAt(1.75, 0.17, 0.28, BASTION_STOCK, 0.05, 0.66, 0, { m: PLANK }),
    boxAt(1.6, 0.03, 0.08, 0x2a1810, 0.08, 0.75, 0),
    ...[-0.55, 0.15, 0.62].map((x) => boxAt(0.06, 0.21, 0.32, IRON_COLOR, x, 0.66, 0)),
    strut([-0.42, 0.79, 0], [0.9, 0.79, 0], bolt, 0xc89a5e, 6, PLANK),
    coneAt(3 * bolt, 0.24, 4, 0xb8bec8, 1, 0.79, 0, { rz: -RIGHT_ANGLE }),
    ...SIDES.map((side) => boxAt(0.2, 0.015, 0.1, 0xf0e8d8, -0.3, 0.8, 0.05 * side)),
    boxAt(0.1, 0.08, 0.14, IRON_COLOR, -0.36, 0.76, 0),
    ...(heavy ? heavyBow() : lightBow()),
  ];
}

/**
 * The limbs sweep back from x 0.8 to 0.54, and each tip's coordinates appear three times: limb
 * end, iron cap and cord start. They must stay equal or the cord comes loose.
 */
const lightBow = (): BufferGeometry[] => [
  ...SIDES.flatMap((side) => [
    strut([0.8, 0.7, 0.12 * side], [0.54, 0.7, 0.78 * side], 0.052, BASTION_DARK),
    boxAt(0.1, 0.1, 0.1, IRON_COLOR, 0.54, 0.7, 0.78 * side),
    strut([0.54, 0.7, 0.78 * side], [-0.36, 0.76, 0], 0.018, BASTION_CORD, 4),
  ]),
  boxAt(0.18, 0.18, 0.3, IRON_COLOR, 0.8, 0.7, 0),
];

/**
 * Two cord bundles stand at z 0.29 on either side, each between a pair of upright boards. An arm
 * is two straight struts that meet at z 0.72, the outer one thinner, which reads as a curve; the
 * iron clamp covers the joint. In the first board, side means above or below, not left or right.
 */
function heavyBow(): BufferGeometry[] {
  const y = 0.66;
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.24, 0.12, 0.98, BASTION_BOW, 0.6, y + 0.26 * side, 0, { m: PLANK }),
      drumAt(0.1, 0.1, 0.42, 8, BASTION_CORD, 0.6, y, 0.29 * side, { m: CLOTH }),
      ...SIDES.map((end) => drumAt(0.14, 0.14, 0.05, 8, IRON_COLOR, 0.6, y + 0.33 * end, 0.29 * side)),
      strut([0.6, y, 0.36 * side], [0.48, y, 0.72 * side], 0.078, BASTION_BOW, 6),
      strut([0.48, y, 0.72 * side], [0.26, y, 1.02 * side], 0.06, BASTION_BOW, 6),
      ballAt(0.075, IRON_COLOR, 0.26, y, 1.02 * side),
      boxAt(0.12, 0.16, 0.06, IRON_COLOR, 0.48, y, 0.72 * side, { ry: 0.6 * side }),
      strut([0.26, y, 1.02 * side], [-0.36, 0.76, 0], 0.02, BASTION_CORD, 4),
      coloredMesh(new TorusGeometry(0.16, 0.03, 5, 14), BASTION_DARK, { x: -0.68, y, z: 0.3 * side }),
      ...[0.4, 0.4 + RIGHT_ANGLE].map((rz) => boxAt(0.32, 0.03, 0.03, BASTION_DARK, -0.68, y, 0.3 * side, { rz })),
    ]),
    ...[-0.47, -0.1, 0.1, 0.47].map((z) => boxAt(0.2, 0.5, 0.08, BASTION_BOW, 0.6, y, z, { m: PLANK })),
    crossBar(0.05, 0.62, IRON_COLOR, { x: -0.68, y }),
    crossBar(0.07, 0.3, BASTION_CORD, { x: -0.68, y, m: CLOTH }),
  ];
}

/** A covered gallery of planks that hangs on a wall; its floor is at the origin. */
export function hoarding(w: number): BufferGeometry[] {
  const wood = { m: PLANK };
  // The wall is at x 0 and the gallery reaches out along +x, with braces running down to y -0.62,
  // so the wall must continue below it. The dark boxes stand 0.01 proud of the front boards and
  // pass for openings without any hole being cut.
  return [
    boxAt(0.56, 0.08, w + 0.08, BASTION_DARK, 0.26, 0, 0, wood),
    boxAt(0.08, 0.62, w, BASTION_WOOD, 0.52, 0.31, 0, wood),
    ...SIDES.flatMap((side) => [
      boxAt(0.5, 0.62, 0.06, jitterColor(BASTION_WOOD, side, 0.08), 0.27, 0.31, side * (w / 2 - 0.03), wood),
      boxAt(0.1, 0.66, 0.1, BASTION_DARK, 0.53, 0.33, side * (w / 2 - 0.02), wood),
      strut([0.02, -0.62, 0.32 * w * side], [0.48, -0.06, 0.32 * w * side], 0.045, BASTION_DARK, 4, PLANK),
    ]),
    ...[-1, 0, 1].map((j) => boxAt(0.05, 0.14, 0.14, 0x1a1612, 0.545, 0.34, 0.3 * w * j)),
    ...leanToRoof(0.72, w + 0.18, 0.34, 0.94, SHINGLES, { x: -0.05, kind: 'shingle' }),
  ];
}

/**
 * Here y is the height of the eaves. The cone is placed by its centre, hence the half height, and
 * its point ends at y + high, which the stair turret relies on for its finial.
 */
export const conicalRoof = (r: number, high: number, color: number, y: number): BufferGeometry[] => [
  coneAt(r, high, 12, color, 0, y + high / 2, 0, { m: SLATE }),
  drumAt(r + 0.01, r + 0.01, 0.06, 12, color, 0, y, 0, { m: SLATE }),
];
