/** The potion shop's colours: warm stone under a purple hat, and green light everywhere. */

export const ALCHEMIST_TOWER = 0xbcaa88;
export const ALCHEMIST_BASE_STONE = 0x7a6a56;
export const ALCHEMIST_PALE_STONE = 0xd6c6a2;
export const ALCHEMIST_TIMBER = 0x4a2e1e;
export const ALCHEMIST_WOOD = 0x7e5032;
export const ALCHEMIST_PLASTER = 0xecd9b0;
export const ALCHEMIST_BRICK = 0x9a5236;
/**
 * Roof colour of the turret's bridge and of the furnace.
 */
export const ALCHEMIST_SLATE = 0x62308c;
export const ALCHEMIST_SASH = 0xd49a3a;
export const ALCHEMIST_COPPER = 0xc8743a;
export const ALCHEMIST_VERDIGRIS = 0x5aa894;
export const ALCHEMIST_IRON = 0x2c2a32;
/**
 * Shared by runes, lanterns, shop sign and the still's flask, so a change here recolours them
 * together.
 */
export const ALCHEMIST_GLOW = 0x5cff9c;
export const ALCHEMIST_BUBBLE = 0xd2ffe6;
export const ALCHEMIST_GLASS = 0x8affc8;
export const ALCHEMIST_PANE_LIGHT = 0xa6e2d6;
/**
 * Tints the lower panes of the glasshouse, the ones with the glass material.
 */
export const ALCHEMIST_PANE_DARK = 0x6eae7e;
export const ALCHEMIST_SOIL = 0x5a4030;
export const ALCHEMIST_HERB = 0x5a9a44;
export const ALCHEMIST_DOOR = 0x5a3422;
export const ALCHEMIST_GARDEN_DOOR = 0x3e5a4a;

/**
 * The first entry equals ALCHEMIST_GLOW and the fifth CRYSTAL_VIOLET, but as separate literals;
 * change both places to keep them matched.
 */
export const POTION_COLOURS = [0x5cff9c, 0xff5a9a, 0x5ac8ff, 0xffd04d, 0xc87aff, 0xff8a3a] as const;
/** From the lowest puff to the highest. */
export const STEAM_COLOURS = [0x6cf5a0, 0x9cfcc0, 0xc4ffdc, 0xe2fff0] as const;
export const CRYSTAL_BLUE = 0x7ad8ff;
export const CRYSTAL_VIOLET = 0xc87aff;
