import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { roundShield, swordParts, weaponRack } from './arms';
import { clothesLine, flowerClump, gardenPath, grassTuft, hangingLantern, hideFrame, onHomeSide } from './homeparts';
import { roundThatchRoof, slateGableRoof, stoneChimneyStack } from './homeroofs';
import { PORCH_TIMBER } from './hometimber';
import { hashPair, IRON_COLOR, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { prismPart } from './kit/solids';
import { logWalls, plinthStones } from './kit/walls';
import { barrel, bush, logPile } from './props';

/** A log cottage under a round roof of thatch. */

const { FIELD, LOG, PLANK, STONE, THATCH } = DETAIL_MAT;
const AXIS = -1.7;
const COTTAGE_STONE = 0x8e887a;
const STRAW = 0xd2aa5c;
const FRAME = 0x4a2e18;
const OLD_WOOD = 0x7a5232;
const RIM = 0xc8b070;

export function cottageLook(accent: number): BufferGeometry[] {
  return [...body(accent), ...porch(accent), ...yard(accent)];
}

function body(accent: number): BufferGeometry[] {
  const window = (w: number, h: number, shutter?: number, flowers = false) =>
    windowParts({ w, h, frame: FRAME, shutter, flowers });
  return [
    ...plinthStones(3.9, 4, 0.41, COTTAGE_STONE, { x: AXIS, out: 0.12, m: FIELD }),
    boxAt(3.8, 0.35, 3.9, shadeColor(COTTAGE_STONE, 0.9), AXIS, 0.175, 0, { m: FIELD }),
    ...placeParts(logWalls(3.8, 3.9, 2.25, 0x8a5e38, AXIS), { y: 0.35 }),
    ...roundThatchRoof(
      {
        x: AXIS,
        z: 0,
        halfWidth: 2.24,
        halfDepth: 2.29,
        taper: 0.8,
        eave: 2.65,
        height: 2.4,
        brow: { z: 0, width: 1, lift: 0.72 },
      },
      STRAW,
    ),
    ...stoneChimneyStack(-2.25, -1.05, 2.3, 3.05, COTTAGE_STONE),
    ...placeParts(doorParts({ w: 0.86, h: 1.85, color: accent, frame: FRAME, frameM: PLANK, step: false }), {
      x: 0.3,
      y: 0.35,
    }),
    boxAt(0.5, 0.12, 1, 0x9a9486, 0.5, 0.14, 0, { m: STONE }),
    ...placeParts(window(0.48, 0.56, accent, true), { x: 0.3, y: 1.55, z: 1.25 }),
    ...onHomeSide(window(0.52, 0.58, accent), 'r', AXIS, 2.05, 0.2, 1.55),
    ...onHomeSide(window(0.46, 0.52), 'b', AXIS, 2, 0, 1.55),
    ...SIDES.flatMap((side) =>
      placeParts(swordParts(0.8, 0xd0d4da, RIM), { x: 0.34, y: 1.4, z: -1.2 - 0.26 * side, rx: 0.7 * side }),
    ),
    ...placeParts(roundShield(0.34, accent, RIM), { x: 0.36, y: 1.7, z: -1.2 }),
  ];
}

function porch(accent: number): BufferGeometry[] {
  const timber = { m: PLANK };
  return [
    boxAt(1.75, 0.06, 2.9, 0x9a7048, 1.05, 0.11, 0, timber),
    ...SIDES.flatMap((side) => [
      drumAt(0.08, 0.09, 2.3, 8, PORCH_TIMBER, 1.7, 1.15, 1.18 * side, { m: LOG }),
      drumAt(0.14, 0.16, 0.12, 8, COTTAGE_STONE, 1.7, 0.16, 1.18 * side, { m: STONE }),
      boxAt(0.06, 0.42, 0.07, PORCH_TIMBER, 1.7, 2.12, 1.02 * side, { rx: 0.7 * side, m: PLANK }),
    ]),
    boxAt(0.12, 0.12, 2.56, PORCH_TIMBER, 1.7, 2.3, 0, timber),
    ...slateGableRoof(2.61, 1.6, 0.62, 2.32, shadeColor(STRAW, 0.92), {
      x: 1,
      ridgeX: true,
      over: 0.16,
      end: 0.14,
      t: 0.13,
      m: THATCH,
      ridge: shadeColor(STRAW, 0.72),
    }),
    prismPart([[-1.18, 0], [1.18, 0], [0, 0.6]], 0.06, OLD_WOOD, { x: 1.72, y: 2.34, ry: RIGHT_ANGLE, m: PLANK }), // biome-ignore format: one gable
    ...placeParts(roundShield(0.16, accent, RIM), { x: 1.75, y: 2.57 }),
    ...hangingLantern(1.25, 2.75, 0, 0.3, 0.85),
  ];
}

function yard(accent: number): BufferGeometry[] {
  const axe = { rz: 0.5 };
  return [
    ...placeParts(weaponRack(1.1, 'mix', OLD_WOOD), { x: -0.95, z: -2.8, ry: RIGHT_ANGLE }),
    ...placeParts(hideFrame(0x8a6a4a), { x: -2.55, z: -2.95, ry: RIGHT_ANGLE }),
    ...barrel(0.65, -1.95, { color: OLD_WOOD }),
    drumAt(0.2, 0.2, 0.02, 10, 0x4a7aa8, 0.65, 0.56, -1.95),
    ...logPile(-2.3, 2.33, 0.55, 4),
    ...logPile(-1.3, 2.33, 0.55, 3),
    drumAt(0.21, 0.24, 0.38, 10, 0x6a4424, 0.7, 0.19, 2.3, { m: LOG }),
    drumAt(0.2, 0.2, 0.02, 10, 0xc8a070, 0.7, 0.39, 2.3),
    drumAt(0.022, 0.026, 0.55, 5, 0x8a6a3a, 0.78, 0.58, 2.3, axe),
    boxAt(0.035, 0.14, 0.18, IRON_COLOR, 0.68, 0.44, 2.3, axe),
    ...clothesLine(-4.3, -1.6, 3.65, [0xe8e0d0, accent, 0x8a6a4a, 0xe8e0d0]),
    ...bush(-3.6, -1.4, 0.75, 0x4a8a3a),
    ...bush(-3, 2.3, 0.6, 0x5a9a44, 0xffe070),
    ...bush(1.95, -3.2, 0.6, 0x5a9a44, 0xff8ab8),
    ...flowerClump(0.55, 1.95, 0.9, [0xffe070, 0xffffff, 0xff7aa8], 2),
    ...flowerClump(0.5, -1.5, 0.8, [0xc89aff, 0xffffff], 5),
    ...gardenPath(1.95, 2, 0xa8a090),
    ...[0, 1, 2, 3, 4, 5].map((j) =>
      grassTuft(1.9 + 0.45 * hashPair(j, 4), (hashPair(j, 8) > 0.5 ? 1 : -1) * (2.5 + 1.2 * hashPair(j, 6)), j),
    ),
  ];
}
