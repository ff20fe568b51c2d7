/** Colours of the two keep towns, on the map and on the island itself; red, green and blue up to 255. */

import type { Rgb } from '../color';

export interface KeepTheme {
  readonly stone: Rgb;
  readonly top: Rgb;
  readonly roof: Rgb;
  readonly dome: Rgb;
  readonly trim: Rgb;
  readonly glow: Rgb;
  readonly water: Rgb;
  readonly pave: Rgb;
  readonly road: Rgb;
  readonly plaster: Rgb;
  /** Houses and barns choose among these. */
  readonly roofs: readonly Rgb[];
  readonly grass: Rgb;
  readonly rock: Rgb;
  /** The banner of a keep without an owner. */
  readonly ban: string;
  /** Envelope of the airships. */
  readonly env: Rgb;
}

/** By keep. */
// biome-ignore format: one colour a line
export const KEEP_WORLD_THEMES: readonly [KeepTheme, KeepTheme] = [
  {
    stone: [198, 186, 160],
    top: [226, 216, 192],
    roof: [50, 80, 150],
    dome: [226, 178, 74],
    trim: [240, 196, 86],
    glow: [255, 214, 110],
    water: [64, 128, 186],
    pave: [210, 200, 176],
    road: [192, 178, 148],
    plaster: [234, 224, 202],
    roofs: [[178, 86, 58], [152, 72, 50], [86, 100, 132], [98, 86, 96], [170, 144, 84]],
    grass: [112, 150, 72],
    rock: [124, 108, 92],
    ban: '#325096',
    env: [232, 222, 200],
  },
  {
    stone: [174, 170, 190],
    top: [208, 204, 222],
    roof: [104, 66, 168],
    dome: [196, 210, 238],
    trim: [220, 226, 240],
    glow: [170, 232, 255],
    water: [92, 206, 234],
    pave: [198, 194, 212],
    road: [180, 174, 192],
    plaster: [224, 220, 232],
    roofs: [[112, 78, 160], [64, 120, 134], [82, 88, 114], [142, 86, 120], [160, 140, 98]],
    grass: [104, 146, 92],
    rock: [112, 106, 122],
    ban: '#6842a8',
    env: [214, 210, 232],
  },
];

/** Ripe corn, greens, cabbage, ploughed soil, stubble. */
export const FIELD_COLORS: readonly Rgb[] = [
  [216, 186, 94],
  [126, 168, 70],
  [168, 198, 100],
  [152, 118, 78],
  [200, 162, 72],
];
export const STALL_COLORS: readonly Rgb[] = [
  [204, 62, 52],
  [62, 122, 196],
  [226, 176, 52],
];
/** Violet and cyan. */
export const CRYSTAL_COLORS: readonly Rgb[] = [
  [178, 142, 252],
  [138, 226, 248],
];
export const WOOD_COLOR: Rgb = [122, 86, 54];
