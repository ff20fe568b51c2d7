import { shadeColor } from '../../../art/models/buildings/kit/color';

/** The only chance in walls and engines: every device builds the same ones. */

/** 0 up to 1, the same for the same pair. */
export function sineHash(a: number, b: number): number {
  const v = Math.sin(12.9898 * a + 78.233 * b) * 43758.5453;
  return v - Math.floor(v);
}

/** A little lighter or darker; greys stay grey. */
export function tintJitter(color: number, seed: number, amount = 0.06): number {
  return shadeColor(color, 1 + (sineHash(seed, 7.1) - 0.5) * 2 * amount);
}

/** The same cell always draws the same numbers. */
export function cellRandom(x: number, z: number): () => number {
  let state = Math.imul(x + 1, 73_856_093) ^ Math.imul(z + 1, 19_349_663);
  return () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return state / 0x7fffffff;
  };
}
