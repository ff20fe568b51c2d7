/** The temple's colours: white marble and gold under blue tiles. */

export const TEMPLE_MARBLE = 0xe9e3d6;
export const TEMPLE_PLINTH = 0xc9c0ae;
export const TEMPLE_TRIM = 0xf4efe4;
export const TEMPLE_SHAFT = 0xf0eadc;
export const TEMPLE_ACCENT = 0x2f5f9e;
export const TEMPLE_GOLD = 0xe8b440;
export const TEMPLE_BRONZE = 0xa8702e;
export const TEMPLE_BASE = 0x9c9484;
export const TEMPLE_PODIUM = 0xc4baa6;
export const TEMPLE_DOOR = 0x7a4628;
export const TEMPLE_ROOF = 0x4a7ba4;
export const TEMPLE_GLASS = 0x8fd4ee;
/**
 * Read as 0xRRGGBB, the three flame colours keep red at 0xff while green falls from 0xf0 through
 * 0xa0 to 0x6a, so they shift from pale yellow to red-orange.
 */
export const TEMPLE_FLAME_CORE = 0xfff0a8;
export const TEMPLE_FLAME = 0xffa030;
export const TEMPLE_FLAME_TONGUE = 0xff6a20;
