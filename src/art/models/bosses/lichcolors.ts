/*
 * Holds the shared palette as 0xRRGGBB numbers, the pair of tones a robe is shaded between, and a
 * small maker of faceted stones.
 */
import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { coloredMesh } from '../kit';

/** What the Black Lich is made of, by colour. */

export const GOLD = 0x8a7a40;
export const SOUL = 0x60ff9a;
export const PALE = 0xc8ffe0;
export const BONE = 0xd8d0b8;
export const OLD_BONE = 0x9a9078;
export const IRON = 0x3a3a42;
export const IRON_LIGHT = 0x6a6a74;
export const WOOD = 0x2a2018;
export const GRAVE = 0x5a5a62;
export const WAX = 0xe8e0c8;
export const LEATHER = 0x3a1a14;
export const PAGES = 0xe8dcc0;
export const VOID = 0x08100c;
export const RED_GEM = 0xc02030;

export interface Robe {
  readonly dark: number;
  readonly light: number;
}

/**
 * Detail 0 leaves the icosahedron at its twenty flat faces, so the stone looks cut and not round.
 */
export const gem = (radius: number, color: number, at: Parameters<typeof coloredMesh>[2]): BufferGeometry =>
  coloredMesh(new IcosahedronGeometry(radius, 0), color, at);
