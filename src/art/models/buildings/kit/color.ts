import { clamp } from '../../../../core/math';

/** Colours of the buildings, and chance that never changes: the same seeds give the same shade on every device. */

export const GLASS_COLOR = 0xf2cf86;
export const IRON_COLOR = 0x3c404a;
export const BRASS_COLOR = 0xc8963e;
export const GOLD_COLOR = 0xe8b83a;
export const WOOD_COLOR = 0x9a6a3e;
export const TIMBER_COLOR = 0x5a3a22;
export const FLAME_ORANGE = 0xff7a20;
export const FLAME_YELLOW = 0xffd860;

/** 0 up to 1, the same for the same pair; takes fractions and negative numbers. */
export function hashPair(a: number, b: number): number {
  const v = Math.sin(127.1 * a + 311.7 * b + 0.5) * 43758.5453;
  return v - Math.floor(v);
}

function mapChannels(color: number, change: (channel: number, shift: number) => number): number {
  let mapped = 0;
  for (const shift of [16, 8, 0]) mapped |= clamp(Math.round(change((color >> shift) & 255, shift)), 0, 255) << shift;
  return mapped;
}

export function shadeColor(color: number, factor: number): number {
  return mapChannels(color, (channel) => channel * factor);
}

export function mixColor(color: number, other: number, t: number): number {
  return mapChannels(color, (channel, shift) => channel + (((other >> shift) & 255) - channel) * t);
}

/** A little lighter or darker by chance; greys stay grey. */
export function jitterColor(color: number, seed: number, amount: number): number {
  return shadeColor(color, 1 + (hashPair(seed, 7.3) * 2 - 1) * amount);
}
