/** Colours of the monument: marble, bronze and gold, with gems in its braziers. */

export const MONUMENT_BASE = 0xa29a8c;
/**
 * Steps above the lowest one use this tone, as do the shaded lines on the top of the base.
 */
export const MONUMENT_STEP = 0xc4bba8;
export const MONUMENT_MARBLE = 0xeee8dc;
export const MONUMENT_TRIM = 0xd8ccb4;
export const MONUMENT_COLUMN = 0xe2dac8;
export const MONUMENT_STELE = 0xb8b2a4;
export const MONUMENT_GOLD = 0xe8b83a;
export const MONUMENT_BRONZE = 0xa8742e;
export const MONUMENT_DARK = 0x3e5650;
export const MONUMENT_STATUE = 0x6c9c8a;
export const MONUMENT_STATUE_LIGHT = 0x9cc8b4;
export const MONUMENT_LIGHT = 0xfff2c4;
export const MONUMENT_CLOTH = 0xb4342e;
export const MONUMENT_ACCENT = 0x34629c;
export const MONUMENT_LEAF = 0x4c8440;
export const MONUMENT_LEAF_LIGHT = 0x74aa54;
/**
 * The three gem tones are mixed within one cluster: this one colours the bed and a leaning
 * crystal, while the other two alternate on the outer shards.
 */
export const MONUMENT_GEM_A = 0x2a9ad8;
export const MONUMENT_GEM_B = 0x54c4f0;
export const MONUMENT_GEM_C = 0xa4ecff;
export const MONUMENT_WATER = 0x4aa0c8;
export const MONUMENT_RIPPLE = 0x8ad0e8;
