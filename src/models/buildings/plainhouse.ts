import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { placeParts } from '../kit';
import { hashPair, jitterColor, TIMBER_COLOR } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { mountOnFace } from './kit/place';
import { gableRoof } from './kit/roofs';
import { halfTimbering, merlonRing, pavedPad, plinthStones } from './kit/walls';
import { barrel, bench, bush, crate, lampPost, pennantPole } from './props';
import { type ShopSymbol, shopSign } from './shopsign';

/** A decent house with a sign over its door: how a trade lives before it has a house of its own kind. */

const { PLANK, PLASTER, STONE } = DETAIL_MAT;

const LOOKS: readonly { readonly wall: number; readonly roof: number; readonly door: number }[] = [
  { wall: 0xe6d6b4, roof: 0x9c4a32, door: 0x6a4424 },
  { wall: 0xdcc8a4, roof: 0x51647e, door: 0x4a5a3a },
  { wall: 0xe9dcc6, roof: 0x7c5a62, door: 0x5a3428 },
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

const ON_WALLS: readonly string[] = ['ballista', 'flametower', 'frosttower', 'catapult', 'missile'];

export function plainHouse(kind: string, level: number, variant = ''): BufferGeometry[] {
  if (ON_WALLS.includes(kind)) return lookoutPost(level);
  // Those who live here sit on a bench before the house, so its door stands aside. No two neighbours look alike.
  const home = kind === 'home';
  const seed = seedOf(home ? kind + variant : kind);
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
      const windows = floor === 0 && side === 'f' ? [home ? 0.45 : 0.95] : [-0.85, 0.85];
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
  parts.push(
    ...mountOnFace(doorParts({ w: 0.72, h: 1.15, color: door, arch: true }), 'f', depth / 2, home ? -0.95 : -0.35),
  );
  const [symbol, color] = SIGNS[kind] ?? ['star', 0xe8b83a];
  parts.push(
    boxAt(0.09, 1.6, 0.09, TIMBER_COLOR, 2.1, 0.8, -1.5, { m: PLANK }),
    ...placeParts(shopSign(color, symbol), { x: 2.1, y: 1.5, z: -1.47, ry: -Math.PI / 2 }),
  );
  if (home) parts.push(...bench(1.95, 0, 1.36));
  parts.push(...barrel(1.75, 1.75, { r: 0.2, h: 0.46 }));
  if (level >= 2) parts.push(...crate(1.3, 2, 0.34, { ry: hashPair(seed, 1) }));
  if (level >= 3) parts.push(...bush(1.9, -2, 0.7, jitterColor(0x4a8a3a, seed, 0.1), 0xff9ac0));
  if (level >= 5) parts.push(...lampPost(2.1, home ? 1.1 : 0.5, 1.6));
  if (level >= 8) parts.push(boxAt(0.5, 1.2, 0.5, 0x8a5040, -0.5, high + 0.9, 0.7, { m: STONE }));
  return parts;
}

/** Holds a place on the wall until its engine is built. */
function lookoutPost(level: number): BufferGeometry[] {
  const high = 0.7 + 0.06 * level;
  return [
    drumAt(0.62, 0.72, high, 10, 0xb8ac96, 0, high / 2, 0, { m: STONE }),
    drumAt(0.76, 0.7, 0.16, 10, 0x9a9080, 0, high + 0.06, 0, { m: STONE }),
    ...merlonRing(0.66, high + 0.14, 0xb8ac96, 7, { h: 0.28, t: 0.16 }),
    ...pennantPole(0, high + 0.1, 0, 0xb8382c, 1.5, 0.5),
  ];
}
