/*
 * Builds one house model as a flat list of three.js geometries, in fixed coordinates with the
 * front toward +x, y up and the ground at 0. The entry function only joins the lists of its
 * helpers; the accent colour reaches the openings, the porch and the garden. The helpers share no
 * running state, but they do share measures: both wall boxes end at 3.5, where the roofs start,
 * and the wing's front at x = 0.55 carries the door and the porch roof. Whoever changes such a
 * number must carry it into the other helpers by hand.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { flowerClump, gardenPath, hangingLantern, onHomeSide, vegetableBed } from './homeparts';
import { gableTruss, leanToSlateRoof, slateGableRoof } from './homeroofs';
import { shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { roofFinial } from './kit/roofs';
import { chimney, chimneySmoke, halfTimbering, plinthStones } from './kit/walls';
import { barrel, bush, crate, logPile, picketFence, pottedPlant } from './props';
import { shopSign } from './shopsign';

/** A half-timbered house of two storeys with a gable over its door and a kitchen garden. */

const { CLOTH, PLANK, PLASTER, STONE, THATCH } = DETAIL_MAT;
/**
 * Middle of the main body along x. With a width of 3.7 its walls run from -1.7 - 1.85 = -3.55 to
 * 0.15.
 */
const AXIS = -1.7;
const WALL = 0xf2ebdc;
const TIMBER = 0x4a2e1c;
const ROOF = 0x7e5a44;
const FOOT = 0xa49a88;
export const PORCH_TIMBER = 0x5a3a20;
const FENCE = 0xe8dcc0;

export function timberHouseLook(accent: number): BufferGeometry[] {
  return [...mainBody(), ...wing(), ...openings(accent), ...porch(accent), ...kitchenGarden(accent), ...yard()];
}

/**
 * Spread into both roofs, so that the wing's gable cannot drift from the main one.
 */
const gable = { barge: TIMBER, fill: WALL, ridge: shadeColor(ROOF, 0.7) } as const;

function mainBody(): BufferGeometry[] {
  // Front and back lie half the width away, 1.85, the ends half the depth, 2.25; slightly larger
  // distances such as 1.87 keep timber from sharing a plane with the wall. The roof's cut follows
  // the slopes of the wing's roof: the ridge is at 3.5 + 1.6 = 5.1, and 1.42 from the middle the
  // slope has dropped to 5.1 - 1.42 * 1.6 / 1.12 = 3.0714. A new span or rise for the wing needs
  // new numbers here.
  return [
    ...plinthStones(3.7, 4.5, 0.45, FOOT, { x: AXIS, out: 0.1 }),
    boxAt(3.7, 3.5, 4.5, WALL, AXIS, 1.75, 0, { m: PLASTER }),
    ...(['f', 'b'] as const).flatMap((side) => [
      ...onHomeSide(halfTimbering(4.5, 2.45, 0, TIMBER, 0.88, side === 'b'), side, AXIS, 1.85, 0, 0.45),
      ...onHomeSide([boxAt(0.08, 0.12, 4.54, TIMBER, 0, 0, 0, { m: PLANK })], side, AXIS, 1.87, 0, 3.44),
    ]),
    ...(['l', 'r'] as const).flatMap((side) => [
      ...onHomeSide(halfTimbering(3.7, 2.45, 0, TIMBER, 0.88), side, AXIS, 2.25, 0, 0.45),
      ...onHomeSide(gableTruss(3.7, 2.45, TIMBER), side, AXIS, 2.26, 0, 3.5),
    ]),
    ...slateGableRoof(3.7, 4.5, 2.45, 3.5, ROOF, {
      x: AXIS,
      over: 0.34,
      end: 0.28,
      ...gable,
      cut: { side: 1, half: 1.42, from: 3.0714, to: 5.1 },
    }),
    ...chimney(-2.25, -1.45, 3.5, 2.7, 0x9a5a44),
    ...chimneySmoke(-2.15, 6.55, -1.37),
  ];
}

/** Juts out in the middle of the front. */
function wing(): BufferGeometry[] {
  // The box runs from x = -1.1 to 0.55, so its rear is buried in the main body. The roof reaches
  // back to -0.575 - 2.25 / 2 = -1.7, under the main ridge, since the two roofs only meet above
  // the walls.
  return [
    ...plinthStones(1.65, 2.24, 0.45, FOOT, { x: -0.275, out: 0.1 }),
    boxAt(1.65, 3.5, 2.24, WALL, -0.275, 1.75, 0, { m: PLASTER }),
    ...placeParts(halfTimbering(2.24, 2.45, 0, TIMBER, 0.75, false), { x: 0.55, y: 0.45 }),
    ...SIDES.map((side) => boxAt(0.1, 3.05, 0.1, TIMBER, 0.58, 1.975, 1.08 * side, { m: PLANK })),
    boxAt(0.09, 0.12, 2.34, TIMBER, 0.59, 3.44, 0, { m: PLANK }),
    ...placeParts(gableTruss(2.24, 1.6, TIMBER, false), { x: 0.56, y: 3.5 }),
    ...slateGableRoof(2.24, 2.25, 1.6, 3.5, ROOF, { x: -0.575, ridgeX: true, over: 0.26, end: 0.2, ...gable }),
    ...roofFinial(0.77, 5.2, 0, TIMBER, 0.9),
  ];
}

function openings(accent: number): BufferGeometry[] {
  // A function and not a stored list: placeParts moves the geometries it is given, so each opening
  // needs its own.
  const window = (w: number, h: number, flowers = false) =>
    windowParts({ w, h, frame: TIMBER, shutter: accent, flowers });
  return [
    ...placeParts(doorParts({ w: 0.9, h: 2, color: accent, frame: TIMBER, frameM: PLANK, step: false }), {
      x: 0.57,
      y: 0.4,
    }),
    // Three steps lead down to the porch.
    boxAt(0.34, 0.38, 1.1, 0xa8a090, 0.72, 0.19, 0, { m: STONE }),
    boxAt(0.5, 0.22, 1, 0xb0a898, 0.84, 0.11, 0, { m: STONE }),
    ...SIDES.flatMap((side) => [
      ...placeParts(window(0.52, 0.66, true), { x: 0.18, y: 1.75, z: 1.72 * side }),
      ...onHomeSide(window(0.5, 0.62), 'l', AXIS, 2.27, 0.8 * side, 1.75),
      ...onHomeSide(window(0.5, 0.62), 'r', AXIS, 2.27, 0.8 * side, 1.75),
    ]),
    ...onHomeSide(window(0.5, 0.62), 'b', AXIS, 1.87, 0.8, 1.75),
  ];
}

function porch(accent: number): BufferGeometry[] {
  // The lean-to starts at the wing's front and passes the posts by 0.2. Above them it is at 3.1 -
  // 0.5 * 1.17 / 1.37 = 2.67, just over the beam's top at 2.66.
  return [
    boxAt(1.32, 0.05, 2.8, 0x9a7048, 1.135, 0.1, 0, { m: PLANK }),
    ...SIDES.flatMap((side) => [
      boxAt(0.11, 2.6, 0.11, PORCH_TIMBER, 1.72, 1.3, 1.3 * side, { m: PLANK }),
      boxAt(0.2, 0.12, 0.2, FOOT, 1.72, 0.15, 1.3 * side, { m: STONE }),
      boxAt(0.07, 0.4, 0.07, PORCH_TIMBER, 1.59, 2.45, 1.3 * side, { rz: 0.75, m: PLANK }),
    ]),
    boxAt(0.11, 0.12, 2.8, PORCH_TIMBER, 1.72, 2.6, 0, { m: PLANK }),
    ...leanToSlateRoof([0.55, 3.1], [1.92, 2.6], 3, ROOF),
    ...hangingLantern(1.42, 2.6, 0, 0.14, 0.85),
    ...placeParts(shopSign(accent, 'shield'), { x: 1.72, y: 2.5, z: -1.3, ry: RIGHT_ANGLE }),
  ];
}

function kitchenGarden(accent: number): BufferGeometry[] {
  const [x, z] = [-3.15, 4];
  // The fences meet at the corners (-3.75, 4.3) and (0.7, 4.3): the long one is 4.45 around
  // -1.525. Its length and both side fences have to change together.
  return [
    ...picketFence(0.7, 3.8, 1, 0.55, FENCE, 'z', true),
    ...picketFence(-3.75, 3.425, 1.75, 0.55, FENCE, 'z', true),
    ...picketFence(-1.525, 4.3, 4.45, 0.55, FENCE, 'x', true),
    ...vegetableBed(-2.1, 3, 2.6, 0.5),
    ...vegetableBed(-1.7, 3.8, 2.2, 0.5),
    // The scarecrow.
    drumAt(0.02, 0.025, 1, 5, 0x6a4a2a, x, 0.5, z),
    boxAt(0.5, 0.04, 0.04, 0x6a4a2a, x, 0.82, z),
    ballAt(0.12, 0xd8c070, x, 1.02, z, { m: THATCH }),
    boxAt(0.22, 0.3, 0.12, accent, x, 0.72, z, { m: CLOTH }),
  ];
}

const yard = (): BufferGeometry[] => [
  ...logPile(-2.2, -2.61, 0.55, 4),
  ...barrel(0.5, -2.35, { color: 0x7a5232 }),
  drumAt(0.2, 0.2, 0.02, 10, 0x4a7aa8, 0.5, 0.56, -2.35),
  ...crate(-0.25, -2.75, 0.4, { ry: 0.4 }),
  ...bush(-3.6, -2.6, 0.7, 0x4a8a3a, 0xff8ab8),
  ...pottedPlant(0.65, 1, 0.8),
  ...flowerClump(2.05, -3, 1, [0xff5a8a, 0xffffff, 0xffe070], 3),
  ...flowerClump(2.05, 3, 1, [0xc89aff, 0xff8a3a, 0xffffff], 7),
  ...gardenPath(1.87, 2, 0xb8b0a0),
];
