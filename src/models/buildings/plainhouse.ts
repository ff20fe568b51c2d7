import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { hashPair, jitterColor, TIMBER_COLOR } from './kit/color';
import { boxAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableRoof } from './kit/roofs';
import { halfTimbering, pavedPad, plinthStones } from './kit/walls';
import { barrel, bush, crate, lampPost } from './props';
import { type ShopSymbol, shopSign } from './shopsign';

/** A decent house with a sign over its door: how a trade lives before it has a house of its own kind. */

const { PLASTER, STONE } = DETAIL_MAT;

const LOOKS: readonly { readonly wall: number; readonly roof: number; readonly door: number }[] = [
  { wall: 0xe6d6b4, roof: 0x9c4a32, door: 0x6a4424 },
  { wall: 0xdcc8a4, roof: 0x51647e, door: 0x4a5a3a },
  { wall: 0xe9dcc6, roof: 0x7a5a8a, door: 0x5a3428 },
  { wall: 0xd8cbb2, roof: 0x5c7a4a, door: 0x70402c },
  { wall: 0xe2d2b8, roof: 0xb0743a, door: 0x3e4a62 },
];

const SIGNS: Readonly<Record<string, readonly [symbol: ShopSymbol, color: number]>> = {
  academy: ['book', 0x3a6ac8],
  alchemist: ['potion', 0x6ac86a],
  anvil: ['anvil', 0xd0d4da],
  armorer: ['shield', 0xb8382c],
  arena: ['sword', 0xd0d4da],
  bank: ['coin', 0xe8b83a],
  casino: ['coin', 0xe8b83a],
  gym: ['shield', 0x3a8a4a],
  merc: ['sword', 0xd0d4da],
  motel: ['mug', 0xc88a3a],
  school: ['book', 0xc83a3a],
  warhall: ['sword', 0xd0d4da],
  workshop: ['anvil', 0xc8963e],
};

const seedOf = (kind: string): number => [...kind].reduce((sum, sign) => (sum * 7 + sign.charCodeAt(0)) % 997, 5);

export function plainHouse(kind: string, level: number): BufferGeometry[] {
  const seed = seedOf(kind);
  const { wall, roof, door } = LOOKS[seed % LOOKS.length] ?? { wall: 0xe6d6b4, roof: 0x9c4a32, door: 0x6a4424 };
  const grown = Math.min(10, level) - 1;
  const depth = 2.6 + 0.06 * grown;
  const width = 3.1 + 0.09 * grown;
  const floors = level >= 7 ? 3 : level >= 4 ? 2 : 1;
  const high = 0.3 + 1.25 * floors;
  const parts = [
    ...pavedPad(4.7, 4.7, 0xa89c86, { tile: 0.55 }),
    ...plinthStones(depth, width, 0.34, 0x9a9284),
    boxAt(depth, high, width, wall, 0, high / 2, 0, { m: PLASTER }),
    ...gableRoof(depth, width, 1.15 + 0.05 * grown, high, roof, { fill: wall, barge: TIMBER_COLOR, over: 0.28 }),
  ];
  for (let floor = 0; floor < floors; floor++) {
    const base = 0.32 + 1.25 * floor;
    for (const side of ['f', 'b'] as const) {
      parts.push(...mountOnFace(halfTimbering(width, 1.2, base, TIMBER_COLOR), side, depth / 2, 0));
      const windows = floor === 0 && side === 'f' ? [0.95] : [-0.85, 0.85];
      for (const along of windows) {
        const pane = windowParts({ w: 0.46, h: 0.56, shutter: door, flowers: floor === 1 && side === 'f' });
        parts.push(...mountOnFace(pane, side, depth / 2 + 0.02, along, base + 0.66));
      }
    }
    for (const side of ['l', 'r'] as const) {
      parts.push(...mountOnFace(halfTimbering(depth, 1.2, base, TIMBER_COLOR), side, width / 2, 0));
      parts.push(...mountOnFace(windowParts({ w: 0.44, h: 0.54 }), side, width / 2 + 0.02, 0, base + 0.66));
    }
  }
  parts.push(...mountOnFace(doorParts({ w: 0.72, h: 1.15, color: door, arch: true }), 'f', depth / 2, -0.35));
  const [symbol, color] = SIGNS[kind] ?? ['star', 0xe8b83a];
  parts.push(...mountOnFace(shopSign(color, symbol), 'f', depth / 2 + 0.03, -1.2, 1.75));
  parts.push(...barrel(1.75, 1.75, { r: 0.2, h: 0.46 }));
  if (level >= 2) parts.push(...crate(1.3, 2, 0.34, { ry: hashPair(seed, 1) }));
  if (level >= 3) parts.push(...bush(1.9, -1.9, 0.9, jitterColor(0x4a8a3a, seed, 0.1), 0xff9ac0));
  if (level >= 5) parts.push(...lampPost(2.1, 0.5, 1.6));
  if (level >= 8) parts.push(boxAt(0.5, 1.2, 0.5, 0x8a5040, -0.5, high + 0.9, 0.7, { m: STONE }));
  return parts;
}
