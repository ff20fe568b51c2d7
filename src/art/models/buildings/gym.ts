import type { BufferGeometry } from 'three';
import { DETAIL_MAT, marble } from '../detail';
import { placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { bandRoof } from './bandroof';
import { GYM_ACCENT, GYM_DARK, GYM_MARBLE, GYM_PALE, GYM_RIDGE, GYM_TILE, GYM_YARD } from './gymcolors';
import {
  architrave,
  gymRing,
  gymShed,
  gymSign,
  gymWall,
  liftingStones,
  pedestal,
  pilasterWall,
  punchingBag,
  ropeFrame,
  strongman,
  torchPillar,
  trophy,
  weightRack,
} from './gymparts';
import { GOLD_COLOR, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { columnParts, ledgeBand, pavedPad, signBoard } from './kit/walls';
import { barrel, crate, logPile, picketFence } from './props';

/** Where heroes lift: a fenced yard at first, then a hall of marble around a court. */

const { CLOTH, MARBLE, PLANK, SOIL, STONE } = DETAIL_MAT;
const WALL_TOP = 1.74;
const FLOOR = 0.2;

export const gymGeometry = (level: number): BufferGeometry[] => (level < 3 ? openYard(level) : palaestra(level));

// Levels 1 and 2

function openYard(level: number): BufferGeometry[] {
  const edge = 2.38;
  return [
    boxAt(4.9, 0.08, 4.9, GYM_YARD, 0, 0.04, 0, { m: SOIL }),
    ...picketFence(-edge, 0, 2 * edge, 0.66, WOOD_COLOR, 'z'),
    ...SIDES.flatMap((side) => [
      // The corners have their posts.
      ...picketFence(0, edge * side, 2 * edge - 0.14, 0.66, WOOD_COLOR, 'x'),
      ...picketFence(edge, 1.6 * side, 1.56, 0.66, WOOD_COLOR, 'z'),
    ]),
    ...yardGate(level),
    ...placeParts(gymShed(1.35, 2.4), { x: -1.62, y: 0.03, z: -1 }),
    ...barrel(-0.82, -2.05, { r: 0.22, h: 0.55, y: 0.05 }),
    ...crate(-0.75, -1.5, 0.38, { y: 0.05 }),
    ...placeParts(weightRack(level), { x: -1.65, y: 0.06, z: 1.2 }),
    ...placeParts(logPile(-1.85, 2.05, 0.9, 2), { y: 0.06 }),
    ...placeParts(liftingStones(level + 2, 1.5), { x: 1.95, y: 0.05, z: 1.55 }),
    ...(level === 1
      ? placeParts(punchingBag(), { x: 1.75, y: 0.06, z: -1.75 })
      : [...placeParts(ropeFrame(), { x: 1.45, y: 0.06, z: -1.85 }), ...yardFlag()]),
    ...placeParts(gymRing(level, 0.95), { x: 0.55, y: 0.03, z: 0.3 }),
  ];
}

function yardGate(level: number): BufferGeometry[] {
  const high = level === 1 ? 1.15 : 1.95;
  const x = 2.38;
  const posts = SIDES.flatMap((side) => [
    boxAt(0.16, high, 0.16, TIMBER_COLOR, x, high / 2, 0.82 * side, { m: PLANK }),
    ballAt(0.1, GYM_ACCENT, x, high + 0.06, 0.82 * side),
  ]);
  if (level === 1) return posts;
  return [
    ...posts,
    boxAt(0.16, 0.16, 2, TIMBER_COLOR, x, high - 0.12, 0, { m: PLANK }),
    ...SIDES.map((side) => boxAt(0.08, 0.36, 0.08, TIMBER_COLOR, x, high - 0.36, 0.66 * side, { rx: 0.7 * side })),
    ...placeParts(gymSign(0.95, 0.38), { x: 2.42, y: high - 0.46 }),
  ];
}

const yardFlag = (): BufferGeometry[] => [
  drumAt(0.04, 0.05, 2.9, 6, 0x4a4a52, 2.1, 1.45, 2.15),
  ballAt(0.07, GOLD_COLOR, 2.1, 2.94, 2.15),
  boxAt(0.03, 0.5, 0.8, GYM_ACCENT, 2.1, 2.5, 1.72, { m: CLOTH }),
  coneAt(0.25, 0.3, 3, GYM_ACCENT, 2.1, 2.5, 1.17, { rx: -RIGHT_ANGLE, sx: 0.12, m: CLOTH }),
];

// From level 3

function palaestra(level: number): BufferGeometry[] {
  const armed = level >= 4;
  /** Where the arms end. */
  const end = level >= 5 ? 0.8 : -0.15;
  const columns = armed ? [-1.39, -0.72, 0, 0.72, 1.39] : [-2.16, -1.44, -0.72, 0, 0.72, 1.44, 2.16];
  const outline = armed
    ? ([[-2.46, -2.46], [-2.46, 2.46], [end, 2.46], [end, 1.21], [-1.21, 1.21], [-1.21, -1.21], [end, -1.21], [end, -2.46]] as const) // biome-ignore format: one roof
    : ([[-2.46, -2.46], [-2.46, 2.46], [-1.21, 2.46], [-1.21, -2.46]] as const); // biome-ignore format: one roof
  const ring = level >= 5 ? 0.9 : 1;
  return [
    boxAt(4.96, 0.08, 4.96, GYM_PALE, 0, 0.04, 0, { m: STONE }),
    ...pavedPad(3.65, 4.8, 0xdccba6, { x: 0.62, y: 0.065, tile: 0.62 }),
    boxAt(1.25, FLOOR, 4.92, GYM_MARBLE, -1.835, FLOOR / 2, 0, marble),
    ledgeBand(1.01, 4.68, FLOOR, GYM_PALE, { x: -1.835, t: 0.03, out: 0.02 }),
    ...gymWall(4.8, 'z', -2.32, 0, FLOOR, WALL_TOP),
    ...placeParts(pilasterWall(4.52, FLOOR, WALL_TOP), { x: -2.43, ry: Math.PI }),
    ...SIDES.flatMap((side) =>
      placeParts(signBoard(0.95, 0.36, GYM_ACCENT, GOLD_COLOR), { x: -2.235, y: 1.05, z: 0.72 * side }),
    ),
    ...columns.flatMap((z) => column(-1.39, z)),
    ...architrave(armed ? 3.08 : 4.8, 'z', -1.39, 0, 1.8),
    ...SIDES.flatMap((side) => (armed ? arm(end, side) : closedSide(side))),
    ...bandRoof(
      { outline, width: 1.25, eave: 1.82, rise: 0.5 },
      { tile: GYM_TILE, ridge: GYM_RIDGE, fascia: GYM_DARK, soffit: GYM_PALE },
    ),
    ...placeParts(gymRing(level, ring), { x: 0.78, y: 0.08 }),
    ...centrePiece(level),
    ...placeParts(weightRack(2), { x: 1.42, y: 0.08, z: -1.47, ry: -RIGHT_ANGLE }),
    ...placeParts(liftingStones(5, 1.6), { x: 1.55, y: 0.06, z: -2.08, ry: RIGHT_ANGLE }),
    ...placeParts(ropeFrame(), { x: armed ? 1.5 : 1.35, y: 0.08, z: armed ? 1.94 : 1.75 }),
    ...SIDES.flatMap((side) => placeParts(torchPillar(level), { x: 2.2, y: 0.05, z: 0.9 * side })),
  ];
}

const column = (x: number, z: number): BufferGeometry[] =>
  placeParts(columnParts(1.24, 0.12, GYM_MARBLE, { sides: 8, m: MARBLE, cap: GYM_PALE, base: GYM_PALE }), {
    x,
    y: FLOOR,
    z,
  });

/** Level 3: a short wall, and a balustrade along the court. */
const closedSide = (side: number): BufferGeometry[] => {
  const z = 2.34 * side;
  return [
    ...gymWall(0.97, 'x', -1.905, z, FLOOR, WALL_TOP),
    boxAt(1.62, 0.12, 0.22, GYM_PALE, -0.25, 0.14, z, marble),
    boxAt(1.62, 0.1, 0.26, GYM_MARBLE, -0.25, 0.74, z, marble),
    ...[-0.92, -0.52, -0.12, 0.28].map((x) => drumAt(0.05, 0.07, 0.52, 6, GYM_MARBLE, x, 0.45, z, marble)),
    boxAt(0.2, 0.86, 0.3, GYM_PALE, 0.6, 0.43, z, marble),
    ballAt(0.09, GOLD_COLOR, 0.6, 0.93, z),
  ];
};

/** From level 4: a wing along the court. */
function arm(end: number, side: number): BufferGeometry[] {
  const last = end - 0.2;
  const length = end + 1.21;
  const places = last > 0 ? [-0.72, 0.02, last] : [-0.72, last];
  return [
    boxAt(length, FLOOR, 1.25, GYM_MARBLE, (end - 1.21) / 2, FLOOR / 2, 1.835 * side, marble),
    ...places.flatMap((x) => column(x, 1.39 * side)),
    ...architrave(last + 1.69, 'x', (last - 1.39) / 2, 1.39 * side, 1.8),
    ...gymWall(last + 2.56, 'x', (last - 2.36) / 2, 2.32 * side, FLOOR, WALL_TOP),
    ...placeParts(pilasterWall(last + 2.06, FLOOR, WALL_TOP), {
      x: (last - 2.16) / 2,
      z: 2.43 * side,
      ry: -side * RIGHT_ANGLE,
    }),
    ...gymWall(0.95, 'z', last, 1.985 * side, FLOOR, WALL_TOP),
    ...placeParts(signBoard(0.95, 0.36, GYM_ACCENT, GOLD_COLOR), { x: last + 0.085, y: 1.08, z: 1.985 * side }),
    boxAt(0.9, 0.06, 0.3, WOOD_COLOR, -0.4, 0.6, 1.96 * side, { m: PLANK }),
    ...[-0.75, -0.05].map((x) => boxAt(0.06, 0.38, 0.26, TIMBER_COLOR, x, 0.39, 1.96 * side)),
  ];
}

/** A block of stone at first, then a trophy, then the strongest of all. */
function centrePiece(level: number): BufferGeometry[] {
  if (level === 3) {
    return [
      boxAt(0.5, 0.34, 0.34, 0x9a948a, -0.66, 0.25, -0.95, { m: STONE }),
      boxAt(0.4, 0.04, 0.24, 0xf4f2ec, -0.66, 0.43, -0.95),
    ];
  }
  const x = -0.81;
  if (level === 4) {
    return [...placeParts(pedestal(0.35, 0.78), { x, y: 0.08 }), ...placeParts(trophy(), { x, y: 0.87 })];
  }
  return [...placeParts(pedestal(0.9, 0.78), { x, y: 0.08 }), ...placeParts(strongman(), { x, y: 1.42, s: 0.88 })];
}
