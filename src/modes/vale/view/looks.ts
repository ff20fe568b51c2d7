import type { Rgb } from '../../../core/color';
import type { Biome } from '../../../game/vale/types';

/** How the five lands of the Vale look. Every table of the view keeps this order. */
export const BIOMES = ['camp', 'canyon', 'ice', 'fire', 'void'] as const satisfies readonly Biome[];
export type BiomeIndex = 0 | 1 | 2 | 3 | 4;

export const biomeIndex = (biome: Biome): BiomeIndex => BIOMES.indexOf(biome) as BiomeIndex;

export interface BiomeLook {
  /** The ground one walks on, the ground beside it, and the ground far off. */
  readonly floor: Rgb;
  readonly rim: Rgb;
  readonly wall: Rgb;
  /** Light of runes, gates and cracks. */
  readonly glow: number;
  readonly sky: number;
  readonly fog: readonly [near: number, far: number];
  readonly hemi: readonly [sky: number, ground: number, intensity: number];
  readonly sun: readonly [color: number, intensity: number];
}

type OfBiomes<T> = readonly [camp: T, canyon: T, ice: T, fire: T, void: T];

export const BIOME_LOOK: OfBiomes<BiomeLook> = [
  {
    floor: [116, 146, 74],
    rim: [92, 126, 58],
    wall: [72, 106, 50],
    glow: 0xffd27a,
    sky: 0xb4d8e6,
    fog: [34, 92],
    hemi: [0xdcecff, 0x7a8452, 1.5],
    sun: [0xfff0d0, 2.4],
  },
  {
    floor: [204, 158, 110],
    rim: [176, 116, 74],
    wall: [146, 86, 56],
    glow: 0xffb45a,
    sky: 0xe8c49a,
    fog: [32, 88],
    hemi: [0xffe8cc, 0x9a6444, 1.4],
    sun: [0xffe2b4, 2.5],
  },
  {
    floor: [206, 222, 236],
    rim: [176, 202, 224],
    wall: [142, 174, 204],
    glow: 0x7fd8ff,
    sky: 0xc4dcee,
    fog: [28, 80],
    hemi: [0xdcecff, 0x8aa0b8, 1.35],
    sun: [0xf4f6ff, 1.9],
  },
  {
    floor: [98, 84, 77],
    rim: [62, 49, 45],
    wall: [40, 31, 30],
    glow: 0xff7a2a,
    sky: 0x5a3028,
    fog: [26, 78],
    hemi: [0xffe0c8, 0x9a5238, 2.6],
    sun: [0xffdcbc, 3.1],
  },
  {
    floor: [98, 88, 118],
    rim: [66, 54, 88],
    wall: [44, 34, 62],
    glow: 0xb070ff,
    sky: 0x2e1e4a,
    fog: [26, 80],
    hemi: [0xe4dcff, 0x7a5ca4, 2.8],
    sun: [0xf8ecff, 3],
  },
];

export const PATH_COLOR: OfBiomes<Rgb> = [
  [172, 150, 112],
  [196, 168, 130],
  [170, 186, 204],
  [90, 82, 80],
  [108, 98, 132],
];

/** How much of the paving shows through what lies on it. */
export const PATH_MASK: OfBiomes<number> = [0.75, 0.8, 0.5, 0.85, 0.8];

/** What the ground is dappled with. */
export const PATCHES: OfBiomes<readonly (readonly [rgb: string, alpha: number])[]> = [
  [
    ['80,130,50', 0.35],
    ['120,150,60', 0.3],
    ['110,90,60', 0.25],
  ],
  [
    ['150,80,50', 0.25],
    ['210,170,110', 0.25],
    ['120,70,45', 0.2],
  ],
  [
    ['255,255,255', 0.35],
    ['150,200,235', 0.25],
    ['230,240,250', 0.3],
  ],
  [
    ['30,24,24', 0.35],
    ['90,80,76', 0.25],
    ['60,30,20', 0.25],
  ],
  [
    ['30,20,50', 0.35],
    ['90,70,130', 0.2],
    ['60,40,90', 0.25],
  ],
];

/** Towers and statues at the arenas. */
export const GATE_STONE: OfBiomes<number> = [0x8a8478, 0x9a7458, 0xa8bccc, 0x3e3430, 0x3e3250];
export const GATE_TRIM: OfBiomes<number> = [0x6a6458, 0x7a5438, 0x7890a8, 0x2a2220, 0x2a2038];
