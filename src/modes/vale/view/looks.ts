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

/** A day ends on this road: the party leaves its camp at dusk, and the last land lies in the dark. */
export const BIOME_LOOK: OfBiomes<BiomeLook> = [
  {
    floor: [116, 146, 74],
    rim: [92, 126, 58],
    wall: [72, 106, 50],
    glow: 0xffd27a,
    sky: 0x3c4c78,
    fog: [34, 92],
    hemi: [0xa0b0ec, 0x465040, 1.15],
    sun: [0xffbe88, 1.5],
  },
  {
    floor: [204, 158, 110],
    rim: [176, 116, 74],
    wall: [146, 86, 56],
    glow: 0xffb45a,
    sky: 0xb8684e,
    fog: [32, 88],
    hemi: [0xdcb4cc, 0x8a4a3c, 1.25],
    sun: [0xffbc80, 2.5],
  },
  {
    floor: [206, 222, 236],
    rim: [176, 202, 224],
    wall: [142, 174, 204],
    glow: 0x7fd8ff,
    sky: 0x3a5888,
    fog: [28, 80],
    hemi: [0xa4c4ff, 0x54689c, 1.15],
    sun: [0xd8e6ff, 1.4],
  },
  {
    floor: [98, 84, 77],
    rim: [62, 49, 45],
    wall: [40, 31, 30],
    glow: 0xff7a2a,
    sky: 0x3c1c16,
    fog: [26, 78],
    hemi: [0xffc4a0, 0x9a3e24, 2],
    sun: [0xffc098, 2.4],
  },
  {
    floor: [98, 88, 118],
    rim: [66, 54, 88],
    wall: [44, 34, 62],
    glow: 0xb070ff,
    sky: 0x1c1038,
    fog: [26, 80],
    hemi: [0xc0a8ff, 0x5c3c9c, 2.2],
    sun: [0xe8d8ff, 2.3],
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
