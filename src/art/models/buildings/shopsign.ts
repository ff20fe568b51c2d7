/*
 * Builds a hanging sign as a flat list of coloured geometries: an iron arm with a brace, two thin
 * hangers, a plank board and one symbol drawn on both faces. The symbol functions carry their own
 * x and y, measured from the arm's root at the wall, so they fit only a board centred at x 0.45, y
 * -0.37. Just the colour and the signed z of the face come from the caller.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, type Placement, RIGHT_ANGLE, spherePrim } from '../kit';
import { GOLD_COLOR, IRON_COLOR, shadeColor } from './kit/color';

/**
 * SYMBOLS is a Record over these names, so a name added here does not compile until it has a
 * drawing.
 */
type ShopSymbol = 'mug' | 'sword' | 'shield' | 'potion' | 'note' | 'book' | 'coin' | 'anvil' | 'star';

/**
 * The depth of 0.02 suits a z of 0.035: a block spans 0.025 to 0.045, its back flush with the
 * board's face.
 */
const block = (width: number, height: number, color: number, at: Placement) =>
  coloredMesh(boxPrim(width, height, 0.02), color, at);
const ball = (radius: number, color: number, flat: number, at: Placement) =>
  coloredMesh(spherePrim(radius, 9, 6), color, { ...at, sz: flat });
const disc = (radius: number, sides: number, thick: number, color: number, at: Placement) =>
  coloredMesh(cylinderPrim(radius, radius, thick, sides), color, { ...at, rx: RIGHT_ANGLE });

/** Drawn on a face of the board; `z` is that face, `color` the shop's. */
const SYMBOLS: Readonly<Record<ShopSymbol, (color: number, z: number) => BufferGeometry[]>> = {
  mug: (color, z) => [
    block(0.15, 0.18, color, { x: 0.43, y: -0.37, z }),
    block(0.05, 0.1, color, { x: 0.53, y: -0.37, z }),
    block(0.17, 0.05, 0xffffff, { x: 0.43, y: -0.27, z }),
  ],
  sword: (color, z) => [
    block(0.04, 0.3, 0xd8dce0, { x: 0.45, y: -0.33, z }),
    block(0.16, 0.035, color, { x: 0.45, y: -0.46, z }),
  ],
  // Multiplying z pushes the boss outward on either face: 0.035 becomes 0.056, and -0.035 becomes
  // -0.056.
  shield: (color, z) => [
    disc(0.13, 8, 0.025, color, { x: 0.45, y: -0.37, z }),
    ball(0.03, GOLD_COLOR, 1, { x: 0.45, y: -0.37, z: 1.6 * z }),
  ],
  potion: (color, z) => [
    ball(0.1, color, 0.25, { x: 0.45, y: -0.4, z }),
    block(0.04, 0.08, 0xe8e8f0, { x: 0.45, y: -0.27, z }),
  ],
  note: (color, z) => [
    ball(0.05, color, 0.3, { x: 0.41, y: -0.45, z }),
    block(0.02, 0.2, color, { x: 0.46, y: -0.36, z }),
    block(0.08, 0.03, color, { x: 0.5, y: -0.27, z, rz: -0.4 }),
  ],
  book: (color, z) => [
    block(0.22, 0.16, color, { x: 0.45, y: -0.37, z, rz: 0.08 }),
    coloredMesh(boxPrim(0.02, 0.16, 0.025), 0xf0e8d0, { x: 0.45, y: -0.37, z, rz: 0.08 }),
  ],
  coin: (color, z) => [
    disc(0.11, 10, 0.02, color, { x: 0.45, y: -0.37, z }),
    disc(0.06, 10, 0.025, shadeColor(color, 0.8), { x: 0.45, y: -0.37, z }),
  ],
  anvil: (color, z) => [
    block(0.24, 0.06, color, { x: 0.45, y: -0.32, z }),
    block(0.1, 0.1, color, { x: 0.45, y: -0.4, z }),
    block(0.18, 0.04, color, { x: 0.45, y: -0.47, z }),
  ],
  // The turned square is 0.005 thicker, so the two fronts do not share a plane and flicker.
  star: (color, z) => [
    block(0.15, 0.15, color, { x: 0.45, y: -0.37, z }),
    coloredMesh(boxPrim(0.15, 0.15, 0.025), color, { x: 0.45, y: -0.37, z, rz: Math.PI / 4 }),
  ],
};

/** A board on an arm that reaches out from a wall along +x, with the trade's symbol on both faces. */
export function shopSign(color: number, symbol: ShopSymbol = 'star'): BufferGeometry[] {
  // The hangers end at y -0.16, the board's top edge (-0.37 + 0.21). A symbol name unknown at run
  // time leaves the board blank.
  return [
    coloredMesh(boxPrim(0.7, 0.05, 0.05), IRON_COLOR, { x: 0.35 }),
    coloredMesh(boxPrim(0.05, 0.25, 0.05), IRON_COLOR, { x: 0.08, y: -0.1, rz: 0.7 }),
    ...[-0.2, 0.2].map((side) =>
      coloredMesh(cylinderPrim(0.008, 0.008, 0.16, 3), IRON_COLOR, { x: 0.45 + side, y: -0.08 }),
    ),
    coloredMesh(boxPrim(0.56, 0.42, 0.05), 0x6b4a2a, { x: 0.45, y: -0.37, m: DETAIL_MAT.PLANK }),
    ...[-0.035, 0.035].flatMap((z) => SYMBOLS[symbol]?.(color, z) ?? []),
  ];
}
