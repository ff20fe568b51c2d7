import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { BALCONY, balconySet, flowerClump, gardenPath, hangingLantern, onHomeSide, porchBench } from './homeparts';
import { gableTruss, slateGableRoof } from './homeroofs';
import { shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts, type WindowOptions, windowParts } from './kit/openings';
import { roofFinial } from './kit/roofs';
import { flatNormals, prismPart } from './kit/solids';
import { chimney, chimneySmoke, halfTimbering, pavedPad, plinthStones, signBoard } from './kit/walls';
import { barrel, bush, lampPost, pennantPole, picketFence, smallTree } from './props';

/** A manor with a corner tower and a balcony over its terrace. */

const { LOG, PLANK, PLASTER, SLATE, STONE } = DETAIL_MAT;
/** Middles of the ground floor and of the upper one, which juts out to the back and the sides. */
const GROUND = -1.7;
const UPPER = -1.83;
const WALL = 0xd2bc92;
const LIME = 0xf4e8cc;
const TIMBER = 0x3e2a1c;
const ROOF = 0x56667c;
const DARK_STONE = 0x9a8e7c;
const FRAME = 0xb4a688;
const TOWER_FRAME = 0x8a7a62;
const FINIAL = 0xc8a040;
const RAIL = 0xf0e6d2;

export function manorLook(accent: number): BufferGeometry[] {
  return [
    ...storeys(),
    ...roofs(accent),
    ...cornerTower(accent),
    ...openings(accent),
    ...balcony(accent),
    ...balconySet(accent),
    ...garden(accent),
  ];
}

const gable = { ridgeX: true, barge: TIMBER, fill: LIME, ridge: shadeColor(ROOF, 0.7) } as const;

function storeys(): BufferGeometry[] {
  const framing = (width: number, spacing: number, braces = true) =>
    halfTimbering(width, 2.11, 0, TIMBER, spacing, braces);
  const bracket = () => [prismPart([[0, 0], [0.26, 0], [0, -0.26]], 0.1, TIMBER, { m: PLANK })]; // biome-ignore format: one bracket
  return [
    boxAt(4, 3.3, 4.6, WALL, GROUND, 1.65, 0, { m: STONE }),
    ...plinthStones(4, 4.6, 0.35, DARK_STONE, { x: GROUND, out: 0.1 }),
    boxAt(4.26, 2.25, 5.12, LIME, UPPER, 4.425, 0, { m: PLASTER }),
    boxAt(4.34, 0.14, 5.2, TIMBER, UPPER, 3.33, 0, { m: PLANK }),
    ...placeParts(framing(5.12, 0.62, false), { x: 0.3, y: 3.4 }),
    ...onHomeSide(framing(5.12, 0.75), 'b', UPPER, 2.13, 0, 3.4),
    ...(['l', 'r'] as const).flatMap((side) => [
      ...onHomeSide(framing(4.26, 0.75), side, UPPER, 2.56, 0, 3.4),
      ...[-1.65, -0.55, 0.55, 1.65].flatMap((x) => onHomeSide(bracket(), side, GROUND, 2.3, x, 3.26)),
    ]),
    ...[-1.9, -0.6333, 0.6333, 1.9].flatMap((z) => onHomeSide(bracket(), 'b', GROUND, 2, z, 3.26)),
  ];
}

function roofs(accent: number): BufferGeometry[] {
  return [
    ...slateGableRoof(4.26, 5.12, 2.6, 5.55, ROOF, {
      ...gable,
      ridgeX: false,
      x: UPPER,
      over: 0.3,
      end: 0.28,
      cut: { side: 1, half: 1.47, from: 5.242, to: 7.3 },
    }),
    ...(['l', 'r'] as const).flatMap((side) => onHomeSide(gableTruss(4.26, 2.6, TIMBER), side, UPPER, 2.57, 0, 5.55)),
    ...SIDES.flatMap((side) => roofFinial(UPPER, 8.21, 2.81 * side, FINIAL, 0.9)),
    ...slateGableRoof(2.5, 2.18, 1.75, 5.55, ROOF, { ...gable, x: -0.745, over: 0.22, end: 0.28 }),
    ...placeParts(gableTruss(2.5, 1.75, TIMBER), { x: 0.35, y: 5.55 }),
    ...roofFinial(0.6, 7.4, 0, FINIAL, 0.9),
    // The dormer.
    boxAt(1, 0.95, 0.8, LIME, -0.7, 6.325, 1.8, { m: PLASTER }),
    ...SIDES.map((side) => boxAt(0.08, 0.95, 0.08, TIMBER, -0.19, 6.325, 1.8 + 0.38 * side, { m: PLANK })),
    ...placeParts(windowParts({ w: 0.38, h: 0.42, frame: TIMBER, shutter: accent }), { x: -0.2, y: 6.4, z: 1.8 }),
    ...slateGableRoof(0.84, 1.15, 0.42, 6.8, ROOF, { ...gable, x: -0.75, z: 1.8, over: 0.1, end: 0.12 }),
    ...chimney(-2.68, 1.4, 6.15, 2.5, 0x9a5a44),
    ...chimneySmoke(-2.58, 9, 1.48),
  ];
}

function cornerTower(accent: number): BufferGeometry[] {
  const [x, z] = [0.05, -2.75];
  const octagon = (top: number, bottom: number, high: number, color: number, y: number, m: number) =>
    flatNormals(drumAt(top, bottom, high, 8, color, x, y, z, { ry: Math.PI / 8, m }));
  return [
    octagon(1.08, 1.12, 6.3, WALL, 3.15, STONE),
    octagon(1.2, 1.22, 0.35, DARK_STONE, 0.175, STONE),
    octagon(1.16, 1.14, 0.14, TIMBER, 3.33, PLANK),
    octagon(1.24, 1.1, 0.3, DARK_STONE, 6.25, STONE),
    octagon(1.48, 1.48, 0.1, shadeColor(ROOF, 0.75), 6.42, SLATE),
    flatNormals(coneAt(1.46, 2.9, 8, ROOF, x, 7.85, z, { ry: Math.PI / 8, m: SLATE })),
    ...roofFinial(x, 9.25, z, FINIAL, 1),
    ...pennantPole(x, 9.5, z, accent, 0.9, 0.5),
    ...[1.75, 4.45].flatMap((y) =>
      placeParts(windowParts({ w: 0.34, h: 0.62, arch: true, frame: TOWER_FRAME, shutter: accent }), {
        x: x + 1.03,
        y,
        z,
      }),
    ),
  ];
}

function openings(accent: number): BufferGeometry[] {
  const window = (w: number, h: number, options: WindowOptions = {}) =>
    windowParts({ w, h, frame: FRAME, shutter: accent, ...options });
  const upstairs = (w: number, h: number, options: WindowOptions = {}) => window(w, h, { frame: TIMBER, ...options });
  const door = doorParts({ w: 0.95, h: 2.05, arch: true, color: accent, frame: FRAME, step: false });
  const balconyDoor = doorParts({
    w: 0.95,
    h: 1.7,
    double: true,
    color: accent,
    frame: TIMBER,
    frameM: PLANK,
    step: false,
  });
  return [
    ...placeParts(door, { x: 0.3, y: 0.3 }),
    boxAt(0.4, 0.28, 1.1, 0xb8ae9c, 0.5, 0.16, 0, { m: STONE }),
    ...placeParts(window(0.56, 0.8, { arch: true }), { x: 0.3, y: 1.75, z: 1.55 }),
    ...[-0.9, 0.7].flatMap((x) => onHomeSide(window(0.52, 0.76), 'r', GROUND, 2.3, x, 1.75)),
    ...onHomeSide(window(0.5, 0.72, { shutter: undefined }), 'l', GROUND, 2.3, -0.6, 1.75),
    ...placeParts(balconyDoor, { x: 0.32, y: BALCONY - 0.02 }),
    ...placeParts(upstairs(0.5, 0.62, { flowers: true }), { x: 0.34, y: 4.45, z: 1.95 }),
    ...onHomeSide(upstairs(0.48, 0.6), 'r', UPPER, 2.58, -1.1, 4.45),
    ...onHomeSide(upstairs(0.48, 0.6, { flowers: true }), 'r', UPPER, 2.58, 0.4, 4.45),
    ...onHomeSide(upstairs(0.48, 0.6, { shutter: undefined }), 'l', UPPER, 2.58, -0.8, 4.45),
    ...onHomeSide(upstairs(0.48, 0.6), 'b', UPPER, 2.15, 0, 4.45),
  ];
}

// The balcony

const baluster = (x: number, z: number): BufferGeometry[] => [
  drumAt(0.026, 0.034, 0.5, 6, RAIL, x, BALCONY + 0.25, z),
  ballAt(0.045, RAIL, x, BALCONY + 0.2, z),
];

function balcony(accent: number): BufferGeometry[] {
  const high = BALCONY - 0.14;
  const wood = { m: PLANK };
  return [
    ...pavedPad(1.8, 3.1, 0xb8ae9c, { x: 1.195, y: 0.05, tile: 0.6, m: STONE }),
    boxAt(1.73, 0.14, 3.18, 0x7a5232, 1.125, BALCONY - 0.07, 0, wood),
    // A little lower than the floor, or their tops would flicker where they cross.
    boxAt(0.1, 0.2, 3.2, TIMBER, 1.95, BALCONY - 0.11, 0, wood),
    ...SIDES.flatMap((side) => [
      boxAt(0.15, high, 0.15, TIMBER, 1.87, high / 2, 1.47 * side, wood),
      boxAt(0.26, 0.16, 0.26, DARK_STONE, 1.87, 0.16, 1.47 * side, { m: STONE }),
      boxAt(0.08, 0.6, 0.08, TIMBER, 1.87, BALCONY - 0.37, 1.25 * side, { rx: 0.75 * side, m: PLANK }),
      boxAt(0.08, 0.6, 0.08, TIMBER, 1.65, BALCONY - 0.37, 1.47 * side, { rz: 0.75, m: PLANK }),
      ...[1, 2, 3, 4].flatMap((j) => baluster(0.3 + 0.33 * j, 1.51 * side)),
      boxAt(1.65, 0.07, 0.1, RAIL, 1.125, BALCONY + 0.56, 1.51 * side, wood),
      boxAt(0.12, 0.68, 0.12, RAIL, 1.91, BALCONY + 0.34, 1.51 * side, wood),
      ballAt(0.07, RAIL, 1.91, BALCONY + 0.7, 1.51 * side),
      ...flowerBox(0.85 * side, accent),
    ]),
    ...Array.from({ length: 12 }, (_, j) => baluster(1.91, -1.49 + 0.2709 * j)).flat(),
    boxAt(0.12, 0.07, 3.16, RAIL, 1.91, BALCONY + 0.56, 0, wood),
    ...placeParts(signBoard(0.8, 0.5, accent, 0xe8c050), { x: 2, y: BALCONY - 0.62 }),
    ...hangingLantern(1.025, BALCONY - 0.14, 0, 0.1, 0.85),
    ...gardenPath(2, 1, 0xb8b0a0),
  ];
}

/** Hangs on the front rail. */
function flowerBox(z: number, accent: number): BufferGeometry[] {
  const blossoms = [0xff5a8a, 0xffe070, 0xffffff, accent] as const;
  const first = z > 0 ? 1 : 0;
  return [
    boxAt(0.16, 0.14, 0.9, 0x7a4a2a, 2.03, BALCONY + 0.44, z, { m: PLANK }),
    ballAt(0.1, 0x4a8a3a, 2.05, BALCONY + 0.54, z, { sy: 0.8, sz: 4.2 }),
    ...[0, 1, 2, 3].map((j) =>
      ballAt(0.05, blossoms[(first + j) % 4] ?? accent, 2.11, BALCONY + 0.59, z - 0.33 + 0.22 * j),
    ),
  ];
}

function garden(accent: number): BufferGeometry[] {
  const [houseX, houseZ] = [2.05, -3.9];
  return [
    ...lampPost(2.2, -2.15, 1.75),
    ...lampPost(2.2, 2.2, 1.75),
    ...porchBench(1.1, 3.45, 3, accent),
    ...smallTree(2, 3.85, 0.8, 0x5a9a3a),
    ...[0, 1, 2, 3, 4].map((j) => {
      const angle = 1.25 * j + 0.3;
      const fruit = j % 3 ? 0xd8302a : 0xf0a020;
      return ballAt(0.06, fruit, 2 + 0.33 * Math.cos(angle), 0.7 + 0.09 * (j % 3), 3.85 + 0.33 * Math.sin(angle));
    }),
    // A house for birds.
    drumAt(0.03, 0.035, 1.35, 5, 0x6a4a2a, houseX, 0.675, houseZ, { m: LOG }),
    boxAt(0.24, 0.26, 0.22, 0xc8a060, houseX, 1.45, houseZ, { m: PLANK }),
    ...slateGableRoof(0.3, 0.28, 0.14, 1.58, ROOF, { x: houseX, z: houseZ, ridgeX: true, over: 0.06, end: 0.04 }),
    drumAt(0.04, 0.04, 0.02, 8, 0x2a1a10, houseX + 0.125, 1.47, houseZ, { rz: -RIGHT_ANGLE }),
    ...flowerClump(0.65, 2.05, 1, [0xff5a8a, 0xffe070, 0xc89aff], 1),
    ...flowerClump(-2.1, 2.65, 0.9, [0xffffff, 0xff7aa8], 4),
    ...bush(0.95, -3.95, 0.65, 0x4a8a3a, 0xff8ab8),
    ...picketFence(-1.95, -4.3, 5.9, 0.6, 0xf4f0e8, 'x'),
    ...picketFence(-1.95, 4.4, 5.9, 0.6, 0xf4f0e8, 'x'),
    ...barrel(-4, -3.2, { color: 0x7a5232 }),
  ];
}
