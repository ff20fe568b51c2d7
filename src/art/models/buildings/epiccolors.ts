/** Colours of the paragon market: white marble, gold and gems. */

export const EPIC_FOUNDATION = 0xa8a094;
export const EPIC_PALE = 0xe6dfd2;
export const EPIC_COLUMN = 0xf8f4ec;
export const EPIC_WALL = 0xeee6d8;
export const EPIC_TRIM = 0xe0b04a;
export const EPIC_DOME = 0x6a4ab0;
export const EPIC_DOOR = 0x5a2e6a;
export const EPIC_METAL = 0xffd860;
export const EPIC_STATUE = 0xc8a24a;
/**
 * Picked by position, so the order matters: the first is the main jewel, and the halo uses all
 * four in turn.
 */
export const EPIC_GEMS = [0xe83a5c, 0x38c8e8, 0xb45cf0, 0x58e08c] as const;
/**
 * Windows on the drum alternate between these two.
 */
export const EPIC_GLASS = [0xa6dcff, 0xe2b8ff] as const;
export const EPIC_CARPET = 0x8c2448;
export const EPIC_BANNER = 0x4c2e8a;
