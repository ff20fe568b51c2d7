/*
 * Builds the arms and the hammer as separate pieces that meet through shared points rather than
 * through a common parent. An arm is strung between a shoulder, an elbow and a hand, with s as 1
 * or -1 choosing the side, and the hammer is made upright around its head and then leaned so that
 * its handle passes through FIST.
 */
import type { BufferGeometry } from 'three';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexScale,
  joinParts,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import { addScaled } from '../points';
import { directionTo, recolorVertices, standAlong, torusArc } from './bosskit';
import { BRASS, BRONZE, BRONZE_DARK, LEATHER, type Look, RUNE, STONE, WOAD, WOOD } from './giantkingcolors';
import { ballPart, blockPart } from './solids';
import { coilPart, limbTube } from './tubes';

/** The giant king's arms and his rune hammer. */

// Arms

export function giantArm({ skin, limb }: Look, s: number, elbow: Point3, hand: Point3): BufferGeometry[] {
  // The same point as the arm bone in giantkingModel, (0, 2.25, 0.68 * s), so the shoulder ball
  // stays in place when the arm turns.
  const joint: Point3 = [0, 2.25, 0.68 * s];
  const forearm = directionTo(elbow, hand);
  const upper = directionTo(joint, elbow);
  // Their radius of 0.16 is larger than the bracer's 0.155 to 0.13, which lets them stand out as
  // ridges.
  const ridges = [0.5, 0.68, 0.86].map((f) =>
    standAlong(coloredMesh(cylinderPrim(0.16, 0.16, 0.025, 12), BRONZE_DARK), lerpPoint(elbow, hand, f), forearm),
  );
  return [
    ballPart(0.22, skin, joint),
    limbTube([joint, lerpPoint(joint, elbow, 0.5), elbow], 0.2, 0.15, 0.04, limb),
    limbTube([elbow, lerpPoint(elbow, hand, 0.5), hand], 0.15, 0.11, 0.03, limb),
    ballPart(0.15, skin, elbow),
    tubeBetween(lerpPoint(elbow, hand, 0.45), lerpPoint(elbow, hand, 0.92), 0.155, 0.13, BRONZE, 12),
    ...ridges,
    standAlong(torusArc(0.215, 0.025, BRONZE, { rx: RIGHT_ANGLE }), lerpPoint(joint, elbow, 0.3), upper),
    coilPart(addScaled(lerpPoint(joint, elbow, 0.6), [0, 0, 0.2 * s]), [0, 0, s], 0.07, 2, WOAD, 0.01),
  ];
}

export const knuckles = ([x, y, z]: Point3, r: number, color: number, down: number): BufferGeometry[] =>
  [0, 1, 2, 3].map((k) => ballPart(r, color, [x, y - 0.02 * down, z + 0.075 * (k - 1.5)], 8, 6));

export const FIST: Point3 = [0.86, 1.6, 0.98];

/** Its head rests on the ground, its handle runs through the fist. */
export function runeHammer(): BufferGeometry {
  const handle = recolorVertices(tubeBetween([0, 0.25, 0], [0, 2, 0], 0.075, 0.065, WOOD, 8), (_x, y) =>
    Math.sin(25 * y) > 0.8 ? hexScale(WOOD, 0.7) : WOOD,
  );
  const parts = [
    blockPart([0, 0, 0], [0.85, 0.55, 0.55], STONE, {}, 2, 5),
    ...SIDES.flatMap((s) => [
      coilPart([0.12 * s, 0, 0.29 * s], [0, 0, s], 0.13, 2, RUNE, 0.014),
      coloredMesh(boxPrim(0.02, 0.4, 0.02), RUNE, { x: -0.25 * s, z: 0.28 * s }),
      coloredMesh(boxPrim(0.05, 0.57, 0.57), BRASS, { x: 0.15 * s }),
    ]),
    handle,
    ...Array.from({ length: 8 }, (_, k) =>
      coloredMesh(cylinderPrim(0.08, 0.08, 0.04, 10), k % 2 ? hexScale(LEATHER, 0.7) : LEATHER, { y: 1.3 + 0.045 * k }),
    ),
    ballPart(0.09, BRONZE, [0, 2.02, 0]),
  ];
  // From here to FIST is about 1.34, and the leather bands are stacked from 1.3 to 1.615 along the
  // handle, so the hand closes on the lowest bands. Moving either point changes both the lean and
  // the grip.
  const foot: Point3 = [1.25, 0.32, 1];
  return standAlong(joinParts(parts), foot, directionTo(foot, FIST));
}
