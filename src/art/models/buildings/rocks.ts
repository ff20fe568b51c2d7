/*
 * Builds heaps of rock and ore, and a cart that carries such a heap. Every stone's place, tilt and
 * colour comes from hashes of its index and the seed, without random numbers, so a seed repeats
 * its heap. The cart makes its load with the same heap builder, lifts it into the tub and then
 * moves everything together.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, cylinderPrim, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { BRASS_COLOR, GOLD_COLOR, hashPair, IRON_COLOR, jitterColor } from './kit/color';
import { flatNormals } from './kit/solids';

/** What comes out of the ground, in heaps and in carts. */

const { PLANK, STONE } = DETAIL_MAT;
const ROCK = 0x7a7268;
const ORES = [GOLD_COLOR, 0x6ad8e8, 0xd07ae8] as const;

/** Every third stone carries ore, and so does each of the first `nuggets`. */
export function rockPile(x: number, z: number, radius: number, seed: number, nuggets = 0): BufferGeometry[] {
  const parts = [coloredMesh(spherePrim(radius, 8, 6), ROCK, { y: 0.25 * radius, sy: 0.55, m: STONE })];
  // The stones keep one size, so a wider heap gets more of them: radius 0.32 gives 6 + 3 = 9.
  const count = 6 + Math.round(8 * radius);
  for (let k = 0; k < count; k++) {
    const angle = 2 * Math.PI * hashPair(k, seed);
    // Swapped arguments and the 7 keep this from hashing the same pair as the angle.
    const away = 0.85 * radius * hashPair(seed, k + 7);
    const at = {
      x: away * Math.cos(angle),
      y: 0.25 * radius + 0.3 * (radius - away),
      z: away * Math.sin(angle),
    };
    const lie = { rx: angle, rz: 0.7 * angle, m: STONE };
    parts.push(coloredMesh(boxPrim(0.16, 0.13, 0.15), jitterColor(ROCK, k + seed, 0.18), { ...at, ...lie }));
    // In the cart's load of 9 with 3 nuggets, stones 0, 1, 2, 3 and 6 carry ore.
    if (k % 3 && k >= nuggets) continue;
    const ore = ORES[(k + seed) % ORES.length] ?? GOLD_COLOR;
    const tilt = { y: at.y + 0.08, rx: Math.PI / 4, rz: Math.PI / 4 };
    parts.push(coloredMesh(boxPrim(0.07, 0.07, 0.07), ore, { ...at, ...tilt }));
  }
  return placeParts(parts, { x, z });
}

/** A loaded mine cart, its long side along z. */
export function oreCart(x: number, z: number, seed: number): BufferGeometry[] {
  // Turning the four-sided tub before it is stretched sets its walls square to the axes; stretched
  // first, it would become a skewed diamond.
  const tub = cylinderPrim(0.42, 0.32, 0.42, 4).rotateY(Math.PI / 4);
  const parts = [
    flatNormals(coloredMesh(tub, 0x5a4a3a, { y: 0.42, sz: 1.45, m: PLANK })),
    coloredMesh(boxPrim(0.62, 0.05, 0.86), IRON_COLOR, { y: 0.62 }),
    coloredMesh(boxPrim(0.5, 0.05, 0.74), IRON_COLOR, { y: 0.26 }),
  ];
  for (const side of [-1, 1]) {
    for (const end of [-0.26, 0.26]) {
      parts.push(
        coloredMesh(cylinderPrim(0.11, 0.11, 0.05), 0x2a2a30, { x: 0.27 * side, y: 0.13, z: end, rz: RIGHT_ANGLE }),
        coloredMesh(cylinderPrim(0.035, 0.035, 0.06, 6), BRASS_COLOR, {
          x: 0.3 * side,
          y: 0.13,
          z: end,
          rz: RIGHT_ANGLE,
        }),
      );
    }
  }
  parts.push(...placeParts(rockPile(0, 0, 0.32, seed, 3), { y: 0.52 }));
  return placeParts(parts, { x, z });
}
