import type { LandTones } from '../../art/models/landlook';
import type { Rgb } from '../../core/color';
import type { SkyBiome } from '../../core/map/isles';

/** What the land of an isle is coloured with and what grows on it, by its biome. */

export interface Soil {
  readonly grass: number;
  /** The ground inside the walls. */
  readonly city: number;
  readonly blot: readonly [string, string, string];
  readonly moss: Rgb;
  readonly dirt: Rgb;
  readonly lit: Rgb;
  /** How much of each shower never reaches the ground as rain: it dries up in hot air, or falls as snow. */
  readonly dry: number;
}

export type IsleBiome = SkyBiome | 'none';

// biome-ignore format: a table
export const BIOME_PALETTES: Readonly<Record<IsleBiome, Soil>> = {
  none: { grass: 0x619a58, city: 0x8cb67c, moss: [58, 108, 62], dirt: [132, 120, 82], lit: [150, 196, 104],
    blot: ['rgba(70,128,64,0.16)', 'rgba(118,170,80,0.14)', 'rgba(170,190,100,0.1)'], dry: 0 },
  cloud: { grass: 0x51915f, city: 0x88b27e, moss: [40, 94, 64], dirt: [118, 112, 84], lit: [140, 192, 128],
    blot: ['rgba(58,116,74,0.16)', 'rgba(100,160,100,0.14)', 'rgba(190,214,204,0.1)'], dry: 0 },
  bloom: { grass: 0x66a05a, city: 0x94bb7a, moss: [62, 120, 62], dirt: [146, 128, 88], lit: [176, 210, 110],
    blot: ['rgba(84,146,66,0.16)', 'rgba(136,188,86,0.14)', 'rgba(226,180,204,0.1)'], dry: 0 },
  crystal: { grass: 0x51947e, city: 0x88b590, moss: [44, 104, 96], dirt: [120, 112, 118], lit: [140, 204, 170],
    blot: ['rgba(58,128,104,0.16)', 'rgba(104,172,140,0.14)', 'rgba(172,152,232,0.09)'], dry: 0.3 },
  frost: { grass: 0x94b4ba, city: 0xb4cac8, moss: [104, 136, 150], dirt: [150, 150, 146], lit: [236, 242, 248],
    blot: ['rgba(220,232,240,0.2)', 'rgba(140,170,178,0.15)', 'rgba(245,248,252,0.18)'], dry: 1 },
  ember: { grass: 0x6c6a4a, city: 0x988e70, moss: [70, 74, 52], dirt: [58, 48, 44], lit: [150, 140, 96],
    blot: ['rgba(86,76,58,0.18)', 'rgba(122,110,78,0.14)', 'rgba(64,54,48,0.12)'], dry: 0.7 },
};

/** Light from below the last ring of every isle, where the void has torn the ground open. */
const rift = 0x8a2cff;

/** What an isle does to all that was painted and built on it, also inside the walls. */
export const ISLE_TONES: Readonly<Record<IsleBiome, LandTones>> = {
  none: { rift },
  cloud: { rift, earth: [0x5a9468, 0.45], cover: [0xd2e4e6, 0.4], leaves: [0x9cc8c0, 0.6] },
  bloom: { rift, earth: [0x86ac66, 0.5], cover: [0xf2a6c8, 0.45], leaves: [0xf08cba, 0.9] },
  crystal: {
    rift,
    earth: [0xc8b4ec, 0.84],
    day: [0x7cb492, 0xdacdf6, 0xc8b6f7],
    ashes: [0x26204e, 0x5a1ee0, 0xee38ce, 0x70dcff],
    leaves: [0x52c8ae, 0.85],
    roads: [0xa89cae, 0.85],
    cracks: 0x2a86a8,
    afar: 0.3,
    gems: 0x7cd4ff,
    sun: [0xffdc9c, 0.8],
  },
  frost: {
    rift,
    earth: [0xb4c8d8, 0.5],
    cover: [0xe6eef6, 0.9],
    leaves: [0x7c9ca4, 0.5],
    roads: [0xc2cad8, 0.9],
    snow: 1,
  },
  ember: {
    rift,
    earth: [0x4a3a38, 0.85],
    day: [0x8a9a4a, 0x4a3a38, 0x4a3a38],
    cover: [0x2c2424, 0.6],
    leaves: [0xa84a24, 0.85],
    roads: [0x8a7a72, 0.85],
    cracks: 0xff5a14,
    afar: 0.3,
  },
};

export type FloraKind = 'pine' | 'round' | 'rock' | 'crystal' | 'dead' | 'tuft';

type FloraRow = readonly [kind: FloraKind, weight: number, colors: readonly number[], least: number, most: number];

/** `keep` is the largest share of places where something grows. */
// biome-ignore format: a table
export const BIOME_FLORA: Readonly<Record<IsleBiome, { readonly keep: number; readonly mix: readonly FloraRow[] }>> = {
  none: { keep: 0.72, mix: [
    ['pine', 45, [0x3a7a48, 0x2f6a3a], 0.9, 1.4],
    ['round', 35, [0x5aa848, 0x4a9a3a], 0.9, 1.3],
    ['rock', 10, [0x9a948a], 0.6, 1.3],
    ['tuft', 10, [0x8ad05a], 1.3, 1.8],
  ] },
  cloud: { keep: 0.8, mix: [
    ['pine', 55, [0x3c7458, 0x34684e, 0x4a8262], 1, 1.6],
    ['round', 18, [0x4f8a5e, 0x5e9a6a], 0.9, 1.3],
    ['rock', 10, [0x8a9494], 0.7, 1.5],
    ['tuft', 17, [0x6aa878], 1.3, 1.8],
  ] },
  bloom: { keep: 0.7, mix: [
    ['round', 50, [0xf0a8c8, 0xf6eef2, 0xf4c0d8, 0x9cc070], 0.8, 1.25],
    ['tuft', 30, [0xe890b8, 0xf4d070, 0xf8f0f8], 1.3, 1.9],
    ['pine', 10, [0x4e8a50], 0.9, 1.3],
    ['rock', 10, [0xa09a90], 0.6, 1.2],
  ] },
  crystal: { keep: 0.7, mix: [
    ['crystal', 35, [0x9ad8e0, 0xc090ff, 0x8ff0f0], 0.9, 1.6],
    ['pine', 35, [0x4a8a86, 0x3e7a7e], 0.9, 1.4],
    ['rock', 20, [0x8a80a0], 0.7, 1.6],
    ['tuft', 10, [0x7ab8a8], 1.3, 1.8],
  ] },
  frost: { keep: 0.7, mix: [
    ['pine', 50, [0xe6eef6, 0xc8d8e4], 0.9, 1.5],
    ['rock', 30, [0xc8d4e0, 0xb0bcc8], 0.7, 1.7],
    ['crystal', 10, [0xa8e0ff], 0.8, 1.3],
    ['tuft', 10, [0xd8e4ec], 1.2, 1.7],
  ] },
  ember: { keep: 0.65, mix: [
    ['dead', 35, [0xffffff, 0xd0b0a0], 0.9, 1.3],
    ['rock', 40, [0x5a4a44, 0x4a3e3a, 0x6a5a50], 0.8, 1.9],
    ['crystal', 15, [0xff7a3a, 0xffa040], 0.7, 1.2],
    ['tuft', 10, [0x8a7a50], 1.2, 1.7],
  ] },
};

/** What hangs from the edge of the isle; where no vines grow, only roots do. */
// biome-ignore format: a table
export const EDGE_GROWTH: Readonly<Record<IsleBiome, { readonly vines: readonly number[]; readonly roots: readonly number[] }>> = {
  none: { vines: [0x4a8a48, 0x3e7a44, 0x5a9650], roots: [0x6a543c, 0x5a4a36] },
  cloud: { vines: [0x4a8a48, 0x3e7a44, 0x5a9650], roots: [0x6a543c, 0x5a4a36] },
  bloom: { vines: [0x5a9a48, 0x6aa450, 0xe8a0c4], roots: [0x6a543c, 0x5a4a36] },
  crystal: { vines: [0x4a8a7a, 0x5a9a86], roots: [0x6a5a4e, 0x9a86d8] },
  frost: { vines: [], roots: [0xd8ecff, 0xbcdcf4] },
  ember: { vines: [], roots: [0x4a3a30, 0x5a4636] },
};
