/*
 * Builds clothing for the torso and legs as separate coloured parts, with sizes fixed here and
 * colours from the caller. beltedJerkin returns untagged parts that stay with the body, while
 * tallBoots tags each leg so that addLimbMorphs can swing, lift and seat it.
 */
import type { BufferGeometry } from 'three';
import { boxPrim, coloredMesh, cylinderPrim, spherePrim, tagLimb, tubeBetween } from '../kit';
import { LIMB_LEFT_LEG, LIMB_RIGHT_LEG, lathePart, openCylinderPrim } from './parts';

/** Travelling clothes of ranger and rocket: a belted jerkin over tall boots. */

interface JerkinColors {
  readonly jerkin: number;
  readonly skirt: number;
  readonly belt: number;
  readonly buckle: number;
}

export function beltedJerkin(colors: JerkinColors, lash: boolean): BufferGeometry[] {
  // The lash look is a tenth narrower here and the same elsewhere.
  const waist = lash ? 0.297 : 0.33;
  return [
    lathePart(
      [
        [0.3, 0.42],
        [waist, 0.58],
        [0.36, 0.76],
        [0.35, 0.94],
        [0.2, 1.1],
        [0, 1.14],
      ],
      12,
      colors.jerkin,
    ),
    coloredMesh(openCylinderPrim(0.33, 0.4, 0.17, 12), colors.skirt, { y: 0.4 }),
    coloredMesh(openCylinderPrim(0.345, 0.345, 0.07, 12), colors.belt, { y: 0.5 }),
    coloredMesh(boxPrim(0.05, 0.1, 0.12), colors.buckle, { x: 0.345, y: 0.5 }),
  ];
}

interface BootCuff {
  readonly color: number;
  readonly top: number;
  readonly bottom: number;
  readonly y: number;
}

export function tallBoots(trousers: number, boots: number, cuff: BootCuff): BufferGeometry[] {
  // Left is -z, as in the walk morph. The trousers start at 0.3, inside a boot shaft that ends at
  // 0.32, so their open end is hidden, and they lean in to 0.9 of `z` at the hip.
  return [-0.17, 0.17].flatMap((z) =>
    tagLimb(z < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
      tubeBetween([0.02, 0.3, z], [0, 0.46, 0.9 * z], 0.1, 0.105, trousers, 6),
      coloredMesh(cylinderPrim(0.122, 0.112, 0.24, 8), boots, { x: 0.02, y: 0.2, z }),
      coloredMesh(openCylinderPrim(cuff.top, cuff.bottom, 0.085, 8), cuff.color, { x: 0.022, y: cuff.y, z }),
      coloredMesh(spherePrim(0.15, 8, 5), boots, { x: 0.09, y: 0.085, z, sx: 1.5, sy: 0.66 }),
    ]),
  );
}
