import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import {
  HEARTH_DOOR,
  HEARTH_FENCE,
  HEARTH_FLOWER_A,
  HEARTH_FLOWER_B,
  HEARTH_FOUNDATION,
  HEARTH_LAWN,
  HEARTH_LEAF,
  HEARTH_LOWER,
  HEARTH_ROOF,
  HEARTH_STONE,
  HEARTH_TIMBER,
  HEARTH_TRIM,
  HEARTH_UPPER,
} from './hearthcolors';
import {
  chimneyStack,
  cottagePane,
  familyEmblem,
  gardenPatch,
  gardenShrub,
  roofDormer,
  roundGableWindow,
  wallFraming,
  washingLine,
} from './hearthparts';
import { blossomTree, dogKennel, picnicTable, rockingHorse, sandbox } from './hearthyard';
import { hashPair, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { mountOnFace, type Side } from './kit/place';
import { gableRoof, leanToRoof, pyramidRoof } from './kit/roofs';
import { lampPost, lanternParts, picketFence } from './props';

/** The home of a family: a cottage that grows a wing, a storey and a tower, in a garden that grows toys. */

const { FIELD, GRASS, PLANK, PLASTER, SOIL, STONE } = DETAIL_MAT;
const HOUSE = { x: -0.5, z: -0.4, length: 2.7, depth: 1.9 } as const;
const UPSTAIRS = { x: -0.44, z: -0.4, length: 2.82, depth: 2.14 } as const;
const FRONT = 0.85;
const DOOR_Z = -0.85;
const plain = { flowers: false, shutters: false } as const;
const boxed = { shutters: false } as const;

export function hearthGeometry(level: number): BufferGeometry[] {
  return [
    boxAt(4.8, 0.06, 4.8, HEARTH_LAWN, 0, 0.03, 0, { m: GRASS }),
    ...steppingStones(level),
    ...groundStorey(level),
    ...frontDoor(),
    ...mainRoof(level),
    ...gardenGate(),
    ...yard(level),
    ...(level >= 2 ? porch(level) : doorCanopy()),
    ...(level >= 3 ? sideWing(level) : []),
    ...(level >= 4 ? upperStorey(level) : []),
    ...(level >= 5 ? [...roundTower(), ...balcony(), ...dogKennel(0.1, -2.05, -RIGHT_ANGLE)] : []),
  ];
}

type Mass = { readonly x: number; readonly z: number };
const onMass = ({ x, z }: Mass, parts: BufferGeometry[], side: Side, distance: number, offset: number, y: number) =>
  placeParts(mountOnFace(parts, side, distance, offset, y), { x, z });

function steppingStones(level: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  for (let i = 0, x = FRONT + (level < 2 ? 0.5 : 0.78); x <= 2.42; i++, x += 0.4) {
    const radius = 0.19 + 0.04 * hashPair(i, 3);
    const z = DOOR_Z + (i % 2 ? 0.06 : -0.05);
    parts.push(drumAt(radius, 0.21, 0.05, 7, jitterColor(HEARTH_STONE, i, 0.08), x, 0.075, z, { ry: i, m: STONE }));
  }
  return parts;
}

// The house

function groundStorey(level: number): BufferGeometry[] {
  const { x, z, length, depth } = HOUSE;
  const corners = [-1.35, -0.45, 0.45, 1.35];
  const framing = (posts: readonly number[], width: number, rail: boolean) =>
    wallFraming(width, 1.5, 0.2, posts, [], rail ? [0.75] : []);
  return [
    boxAt(2.84, 0.24, 2.04, HEARTH_FOUNDATION, x, 0.12, z, { m: FIELD }),
    boxAt(length, 1.5, depth, HEARTH_LOWER, x, 0.95, z, { m: PLASTER }),
    ...onMass(HOUSE, framing([-0.95, 0.05, 0.95], depth, false), 'f', length / 2, 0, 0),
    ...onMass(HOUSE, framing([-0.95, 0.95], depth, true), 'b', length / 2, 0, 0),
    ...onMass(HOUSE, framing(corners, length, true), 'l', depth / 2, 0, 0),
    ...onMass(HOUSE, framing(corners, length, true), 'r', depth / 2, 0, 0),
    ...placeParts(cottagePane(0.46, 0.56, boxed), { x: FRONT, y: 1.08, z: 0.1 }),
    ...gardenPatch(1.09, 0.1, 0.26, 0.56, [HEARTH_FLOWER_A, 0xffe070, 0xffffff], 2),
    ...onMass(HOUSE, cottagePane(0.42, 0.5, plain), 'l', depth / 2, -0.9, 1.1),
    ...onMass(HOUSE, cottagePane(0.42, 0.5, boxed), 'l', depth / 2, 0.9, 1.1),
    ...onMass(HOUSE, cottagePane(0.42, 0.5, boxed), 'r', depth / 2, -0.9, 1.1),
    ...(level < 3 ? onMass(HOUSE, cottagePane(0.42, 0.5, plain), 'r', depth / 2, 0.9, 1.1) : []),
    ...onMass(HOUSE, cottagePane(0.4, 0.5, plain), 'b', length / 2, 0.45, 1.1),
  ];
}

/** With a wreath on it. */
function frontDoor(): BufferGeometry[] {
  const wreath = [
    coloredMesh(new TorusGeometry(0.14, 0.045, 5, 12).rotateY(RIGHT_ANGLE), 0x3e7a34),
    ...[0, 1, 2, 3, 4, 5].map((k) => {
      const angle = 0.3 + (k * Math.PI) / 3;
      return ballAt(0.03, k % 2 ? HEARTH_FLOWER_A : 0xffffff, 0.04, 0.14 * Math.sin(angle), 0.14 * Math.cos(angle));
    }),
    familyEmblem(0.075, HEARTH_FLOWER_B, 0.03, 0.02),
  ];
  return [
    ...placeParts(doorParts({ w: 0.72, h: 1.32, arch: true, color: HEARTH_DOOR, frame: HEARTH_STONE }), {
      x: FRONT,
      y: 0.2,
      z: DOOR_Z,
    }),
    ...placeParts(wreath, { x: 0.95, y: 1.12, z: DOOR_Z }),
    ...lanternParts(0.99, 1.15, -0.25, 0xffd070),
  ];
}

function mainRoof(level: number): BufferGeometry[] {
  const storeyed = level >= 4;
  const mass = storeyed ? UPSTAIRS : HOUSE;
  const base = storeyed ? 2.95 : 1.7;
  const rise = storeyed ? 0.98 : 0.8 + 0.03 * level;
  const span = mass.depth;
  const front = mass.x + mass.length / 2;
  const ridge = base + rise;
  const fall = (0.27 * span * rise) / (span / 2);
  const parts = [
    ...gableRoof(span, mass.length, rise, base, HEARTH_ROOF, {
      x: mass.x,
      z: mass.z,
      ridgeX: true,
      kind: 'shingle',
      over: 0.2,
      barge: HEARTH_TRIM,
      fill: storeyed ? HEARTH_UPPER : HEARTH_LOWER,
    }),
    ...placeParts(roundGableWindow(storeyed ? 0.3 : 0.24), { x: front, y: base + 0.36 * rise, z: mass.z }),
    boxAt(0.08, 0.08, span + 0.04, HEARTH_TRIM, front + 0.02, base + 0.02, mass.z, { m: PLANK }),
    ...placeParts(roundGableWindow(0.12), { x: -1.86, y: base + 0.42 * rise, z: -0.78, ry: Math.PI }),
    ...placeParts(chimneyStack(ridge + 0.45), { x: -2.07, z: -0.1, ry: -RIGHT_ANGLE }),
  ];
  for (const side of SIDES) {
    const x = side > 0 && level >= 5 ? 0.4 : 0.2;
    const at = { x, y: ridge - fall, z: mass.z + 0.27 * span * side, ry: -side * RIGHT_ANGLE };
    parts.push(...placeParts(roofDormer(storeyed ? 0.36 : 0.3), at));
  }
  return parts;
}

const bracket = (x: number, y: number, z: number, long: number, tilt: number): BufferGeometry =>
  boxAt(long, 0.06, 0.06, HEARTH_TIMBER, x, y, z, { rz: tilt, m: PLANK });

const doorCanopy = (): BufferGeometry[] => [
  ...leanToRoof(0.4, 1, 0.16, 1.82, HEARTH_ROOF, { x: FRONT, z: DOOR_Z }),
  ...SIDES.map((side) => bracket(0.98, 1.6, DOOR_Z + 0.42 * side, 0.34, 0.65)),
];

// The garden

function gardenGate(): BufferGeometry[] {
  const x = 2.32;
  const arch = (tube: number, color: number) =>
    coloredMesh(new TorusGeometry(0.48, tube, 5, 12, Math.PI).rotateY(RIGHT_ANGLE), color, { x, y: 1.12, z: DOOR_Z });
  const blossoms = [HEARTH_FLOWER_A, HEARTH_FLOWER_B, 0xffffff] as const;
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.12, 1.12, 0.12, HEARTH_FENCE, x, 0.56, DOOR_Z + 0.48 * side, { m: PLANK }),
      ballAt(0.07, HEARTH_FENCE, x, 1.16, DOOR_Z + 0.48 * side),
    ]),
    arch(0.05, HEARTH_FENCE),
    arch(0.08, HEARTH_LEAF),
    ...Array.from({ length: 7 }, (_, k) => {
      const angle = (k * Math.PI) / 6;
      const [y, z] = [1.12 + 0.48 * Math.sin(angle), DOOR_Z + 0.48 * Math.cos(angle)];
      return ballAt(0.065, blossoms[k % 3] ?? HEARTH_FLOWER_A, x + (k % 2 ? 0.07 : -0.06), y, z);
    }),
    ...placeParts([familyEmblem(0.17, HEARTH_FLOWER_B, 0.06)], { x: 2.37, y: 1.74, z: DOOR_Z }),
    ...placeParts([familyEmblem(0.11, HEARTH_FLOWER_A, 0.04)], { x: 2.41, y: 1.74, z: DOOR_Z }),
    ...picketFence(x, -1.84, 1.02, 0.55, HEARTH_FENCE, 'z', true),
    ...picketFence(x, 0.99, 2.72, 0.55, HEARTH_FENCE, 'z', true),
    ...picketFence(1.66, 2.35, 1.32, 0.55, HEARTH_FENCE, 'x', true),
  ];
}

function yard(level: number): BufferGeometry[] {
  return [
    ...gardenShrub(2.12, DOOR_Z - 0.66, 1.2, 1),
    ...gardenShrub(2.12, DOOR_Z + 0.66, 1.2, 3),
    ...gardenShrub(-2.05, -1.6, 1.3, 4),
    ...gardenShrub(1.05, -1.5, 1.1, 6),
    ...blossomTree(1.76, -1.96, level >= 5 ? 1.15 : level >= 3 ? 0.95 : 0.78, level >= 5),
    ...sandbox(1.82, 1.62),
    ...washingLine(-1.75, -0.45, -2.25, Math.min(5, 2 + level)),
    ...(level < 2 ? gardenShrub(0.2, 1.4, 1.3, 5) : []),
    ...(level >= 3
      ? [...lampPost(2.05, -0.25, 1.5), ...gardenShrub(-0.33, 1.85, 1.3, 7), ...gardenShrub(-1.5, 2.15, 1.1, 3)]
      : []),
  ];
}

// From level 2

function porch(level: number): BufferGeometry[] {
  const wood = { m: PLANK };
  return [
    ...SIDES.flatMap((side) => [
      boxAt(0.11, 1.68, 0.11, HEARTH_TIMBER, 1.43, 0.84, DOOR_Z + 0.5 * side, wood),
      boxAt(0.16, 0.08, 0.16, HEARTH_STONE, 1.43, 0.08, DOOR_Z + 0.5 * side, { m: STONE }),
      bracket(1.3, 1.48, DOOR_Z + 0.5 * side, 0.32, -0.75),
    ]),
    boxAt(0.62, 0.08, 1.12, HEARTH_TIMBER, 1.15, 1.68, DOOR_Z, wood),
    ...(level < 5 ? leanToRoof(0.66, 1.22, 0.22, 1.94, HEARTH_ROOF, { x: FRONT, z: DOOR_Z }) : []),
    boxAt(0.26, 0.05, 0.6, 0x9a6a3a, 1.05, 0.36, -1.6, wood),
    ...[-1.35, -1.85].map((z) => boxAt(0.22, 0.34, 0.05, 0x7a5030, 1.05, 0.17, z, wood)),
    ...rockingHorse(1.85, 0.42, -0.5),
    ...picnicTable(0.62, 1.88),
    boxAt(1.25, 0.12, 0.44, 0x5a3a24, -1.1, 0.08, -1.85, { m: SOIL }),
    ...Array.from({ length: 8 }, (_, k) => {
      const color = k % 4 === 3 ? 0xff8a2a : k % 2 ? 0x6ab048 : 0x8ac860;
      return ballAt(0.1, color, -1.6 + 0.33 * Math.floor(k / 2), 0.2, -1.95 + 0.2 * (k % 2));
    }),
  ];
}

// From level 3

const WING = { x: -1.2, z: 1.25 } as const;

function sideWing(level: number): BufferGeometry[] {
  const rise = 0.7;
  // Its roof reaches in under the lower main roof.
  const mainRise = 0.8 + 0.03 * level;
  const from = level >= 4 ? 0.55 : 0.55 - 0.5 / (mainRise / (HOUSE.depth / 2)) - 0.05;
  const sides = wallFraming(1.4, 1.3, 0.2, [-0.65, 0.7], [], [0.75]);
  const back = wallFraming(1.4, 1.3, 0.2, [-0.7, 0.65], [], [0.75]);
  const gable = wallFraming(1.3, 1.3, 0.2, [-0.65, 0.65], [[-0.6, -0.15], [0.6, 0.15]]); // biome-ignore format: one wall
  const hearts = [[0.3, HEARTH_FLOWER_B], [0.22, HEARTH_FLOWER_A], [0.12, HEARTH_TRIM]] as const; // biome-ignore format: three hearts
  return [
    boxAt(1.44, 0.24, 1.47, HEARTH_FOUNDATION, WING.x, 0.12, 1.285, { m: FIELD }),
    boxAt(1.3, 1.3, 1.4, HEARTH_LOWER, WING.x, 0.85, WING.z, { m: PLASTER }),
    ...onMass(WING, sides, 'f', 0.65, 0, 0),
    ...onMass(WING, back, 'b', 0.65, 0, 0),
    ...onMass(WING, gable, 'r', 0.7, 0, 0),
    ...gableRoof(1.3, 1.95 - from, rise, 1.5, HEARTH_ROOF, {
      x: WING.x,
      z: (1.95 + from) / 2,
      kind: 'shingle',
      over: 0.14,
      fill: HEARTH_UPPER,
      barge: HEARTH_TRIM,
    }),
    ...hearts.flatMap(([size, color], k) =>
      placeParts([familyEmblem(size, color, 0.04)], { x: WING.x, y: 1.74, z: 1.97 + 0.02 * k, ry: -RIGHT_ANGLE }),
    ),
    ...onMass(WING, cottagePane(0.5, 0.46), 'r', 0.7, 0, 0.8),
    ...onMass(WING, cottagePane(0.42, 0.5), 'f', 0.65, level >= 5 ? 0.4 : 0.15, 0.95),
    ...onMass(WING, cottagePane(0.4, 0.5, plain), 'b', 0.65, -0.1, 0.95),
  ];
}

// From level 4

function upperStorey(level: number): BufferGeometry[] {
  const { x, z, length, depth } = UPSTAIRS;
  const frame = (
    width: number,
    posts: readonly number[],
    braces: readonly (readonly [number, number])[],
    rails = [] as number[],
  ) => wallFraming(width, 1.25, 1.7, posts, braces, rails);
  const front = frame(depth, [-1.07, -0.83, -0.05, 0.72, 1.07], [[-1.02, -0.85], [1.02, 0.74]]); // biome-ignore format: one wall
  const back = frame(depth, [-1.07, 0, 1.07], [[-1.02, -0.05], [1.02, 0.05]]); // biome-ignore format: one wall
  const side = () => frame(length, [-1.41, -0.47, 0.47, 1.41], [[-0.42, 0], [0.42, 0]], [2.15]); // biome-ignore format: one wall
  const door = { w: 0.56, h: 1.05, color: HEARTH_DOOR, frame: HEARTH_TIMBER, frameM: PLANK, step: false };
  return [
    boxAt(length, 1.25, depth, HEARTH_UPPER, x, 2.325, z, { m: PLASTER }),
    boxAt(length + 0.06, 0.12, depth + 0.06, HEARTH_TIMBER, x, 1.72, z, { m: PLANK }),
    ...Array.from({ length: 7 }, (_, k) =>
      boxAt(0.22, 0.08, 0.08, shadeColor(HEARTH_TIMBER, 0.9), 0.87, 1.62, -1.2 + 0.267 * k, { m: PLANK }),
    ),
    ...onMass(UPSTAIRS, front, 'f', length / 2, 0, 0),
    ...onMass(UPSTAIRS, back, 'b', length / 2, 0, 0),
    ...(['l', 'r'] as const).flatMap((face) => [
      ...onMass(UPSTAIRS, side(), face, depth / 2, 0, 0),
      ...SIDES.flatMap((end) => onMass(UPSTAIRS, cottagePane(0.4, 0.48, plain), face, depth / 2, 0.94 * end, 2.4)),
    ]),
    ...(level >= 5
      ? placeParts(doorParts(door), { x: 0.97, y: 1.78, z: DOOR_Z })
      : placeParts(cottagePane(0.42, 0.52), { x: 0.97, y: 2.4, z: DOOR_Z })),
    ...placeParts(cottagePane(0.4, 0.5, plain), { x: 0.97, y: 2.4, z: -0.07 }),
  ];
}

// Level 5

function roundTower(): BufferGeometry[] {
  const tower = { x: -0.5, z: 0.78 } as const;
  const top = 3.85;
  const drum = (radius: number, from: number, to: number, color: number, m: number) =>
    drumAt(radius, radius, to - from, 16, color, 0, (from + to) / 2, 0, { m });
  /** On the round wall; the angle runs from +x toward +z. */
  const onWall = (parts: BufferGeometry[], degrees: number, radius: number, y: number) => {
    const angle = (degrees * Math.PI) / 180;
    return placeParts(parts, { x: radius * Math.cos(angle), y, z: radius * Math.sin(angle), ry: -angle });
  };
  const window = (h: number) => cottagePane(0.32, h, plain);
  return placeParts(
    [
      drumAt(0.67, 0.7, 0.3, 16, HEARTH_FOUNDATION, 0, 0.15, 0, { m: FIELD }),
      drum(0.6, 0.3, 1.7, HEARTH_LOWER, PLASTER),
      drum(0.64, 1.7, top, HEARTH_UPPER, PLASTER),
      drum(0.68, 1.65, 1.75, HEARTH_TIMBER, PLANK),
      drum(0.68, top - 0.09, top + 0.01, HEARTH_TIMBER, PLANK),
      ...onWall(window(0.5), 36, 0.59, 1.05),
      ...onWall(window(0.46), 36, 0.63, 2.32),
      ...onWall(window(0.46), 108, 0.63, 2.32),
      ...onWall(roundGableWindow(0.15), 36, 0.63, top - 0.42),
      ...pyramidRoof(1.2, 1.2, 1.45, top, HEARTH_ROOF, { sides: 10, rows: 4, over: 0.16 }),
      ballAt(0.07, HEARTH_TRIM, 0, top + 1.5, 0),
      drumAt(0.02, 0.025, 0.55, 5, 0x3a3a40, 0, top + 1.75, 0),
      ...placeParts([familyEmblem(0.13, HEARTH_FLOWER_B, 0.04)], { y: top + 1.95 }),
      ...placeParts([familyEmblem(0.08, HEARTH_FLOWER_A, 0.04)], { x: 0.02, y: top + 1.95 }),
    ],
    tower,
  );
}

/** Where the porch had its roof. */
function balcony(): BufferGeometry[] {
  const wood = { m: PLANK };
  const blossoms = [HEARTH_FLOWER_A, 0xffffff, HEARTH_FLOWER_B, 0xffd040] as const;
  return [
    boxAt(0.56, 0.09, 1.14, 0x8a5a34, 1.22, 1.75, DOOR_Z, wood),
    boxAt(0.07, 0.06, 1.08, HEARTH_TIMBER, 1.43, 2.21, DOOR_Z, wood),
    ...SIDES.map((side) => boxAt(0.5, 0.06, 0.07, HEARTH_TIMBER, 1.22, 2.21, DOOR_Z + 0.505 * side, wood)),
    ...Array.from({ length: 6 }, (_, k) => boxAt(0.04, 0.42, 0.04, HEARTH_FENCE, 1.43, 1.99, -1.34 + 0.196 * k)),
    boxAt(0.16, 0.14, 0.98, 0x7a4a2a, 1.53, 2.15, DOOR_Z, wood),
    ballAt(0.1, HEARTH_LEAF, 1.53, 2.24, DOOR_Z, { sz: 4.9 }),
    ...Array.from({ length: 6 }, (_, k) => {
      const z = -1.25 + 0.16 * k;
      const flower = ballAt(0.055, blossoms[k % 4] ?? HEARTH_FLOWER_A, 1.61, 2.31, z);
      return k % 2 ? [flower, ballAt(0.06, HEARTH_LEAF, 1.61, 2.01, z, { sy: 1.8 })] : [flower];
    }).flat(),
  ];
}
