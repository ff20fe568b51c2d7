/** What the smithy is made of, shared by house, forge and yard. */

export const SMITH_WALL = 0x8f8a84;
export const SMITH_FOOT = 0x716c68;
export const SMITH_DRESSED = 0xb0a796;
export const SMITH_TIMBER = 0x54361f;
/**
 * The weapon rack's lower shelf runs this through shadeColor at 0.85, so a change here shifts that
 * shelf too.
 */
export const SMITH_BOARD = 0x946238;
/**
 * The sledgehammer's striking face is derived from this one with shadeColor at 1.5.
 */
export const SMITH_IRON = 0x3a3d46;
export const SMITH_FLAME = 0xff8a24;
export const SMITH_WHITE_HOT = 0xffe69a;
export const SMITH_EMBER = 0xf0561c;
export const SMITH_SOOT = 0x241e1e;
export const SMITH_BLADE = 0xd0d4da;
export const SMITH_WATER = 0x4a86a8;
export const SMITH_SHUTTER = 0x9a3a28;
export const SMITH_GLASS = 0xf8c468;
export const SMITH_PLASTER = 0xe0cba6;
export const SMITH_SLATE = 0x4c5566;
/**
 * Only a starting tone for the yard's bushes, which jitter it by their position.
 */
export const SMITH_TUFT = 0x6a8a42;
export const SMITH_BRAZIER = 0x6a5f5a;
export const SMITH_DOOR = 0x6e3d22;
export const SMITH_EMBLEM = 0xff7a20;
export const YARD_PAVING = 0x6e665c;
export const SMITH_BRICK = 0xa0553a;
export const SMITH_COLLAR = 0x7a4230;
