/** Colours of the mercenaries' lodge and their camp. */

export const MERC_FOUNDATION = 0x7e776c;
export const MERC_LOG = 0x845836;
export const MERC_STONE = 0x9e968a;
export const MERC_TIMBER = 0x46301f;
export const MERC_PLASTER = 0xe2d4b6;
export const MERC_SLATE = 0x4a4e5e;
export const MERC_GLASS = 0xf4cf7c;
export const MERC_SHUTTER = 0x7a2a2a;
export const MERC_PATH = 0xa08c68;
export const MERC_WOOD = 0x9c6e44;
export const MERC_PARCHMENT = 0xf0e2bc;
export const MERC_RED = 0xa82a2a;
export const MERC_NIGHT = 0x2a3046;
export const MERC_CANVAS_A = 0xe6d8b6;
export const MERC_CANVAS_B = 0xc8b084;
export const MERC_STEEL = 0xc4cad4;
export const MERC_EMBER = 0xff5018;
/**
 * Read by position in `roastFire`: outer, middle and core flame, from deep orange to pale yellow,
 * so the order matters. `as const` keeps the length known, and unpacking gives plain numbers.
 */
export const MERC_FLAMES = [0xff6a1a, 0xffa42e, 0xfff0a0] as const;
