/** Colours of the family hearth. */

export const HEARTH_LAWN = 0x78aa4e;
export const HEARTH_STONE = 0xb8ae9c;
export const HEARTH_FOUNDATION = 0x9a8e7c;
export const HEARTH_LOWER = 0xf4e6c8;
export const HEARTH_UPPER = 0xfbf2de;
/**
 * Base tone for the framing: wallFraming jitters it from post to post and passes it through
 * shadeColor for the braces, so a change here shifts them all together.
 */
export const HEARTH_TIMBER = 0x6a452a;
export const HEARTH_DOOR = 0x3e7a8c;
export const HEARTH_ROOF = 0xc25e40;
export const HEARTH_TRIM = 0xfdf6e8;
export const HEARTH_GLASS = 0xf8da94;
export const HEARTH_SHUTTER = 0x4a8e9e;
export const HEARTH_LEAF = 0x58984a;
export const HEARTH_FLOWER_A = 0xf0506e;
export const HEARTH_FLOWER_B = 0xff8a9e;
export const HEARTH_FENCE = 0xfaf4e8;
export const HEARTH_TREE = 0xe0a4b4;
