/** What watchtowers are made of, the wooden ones and those of stone. */

export const TOWER_PLANK = 0xa87a4a;
export const TOWER_STONE = 0xa39b8c;
export const TOWER_LIGHT_STONE = 0xc4bba8;
export const TOWER_LOG = 0x8a6038;
export const TOWER_DARK_LOG = 0x60401f;
export const TOWER_BASE = 0x8a8478;
export const TOWER_THATCH = 0xc69e56;
export const TOWER_BANNER_A = 0xb8342c;
/**
 * The arrow buckets on tower decks use this too: arrows with an even index, counted from 0, get a
 * tail of this colour, so a change here shows on more than the banners.
 */
export const TOWER_BANNER_B = 0x2f5f9a;
export const TOWER_MERLON_CAP = 0xd6cdb8;
export const TOWER_SILL = 0x7c7466;
export const TOWER_TURRET_ROOF = 0x3f5f86;
export const TOWER_HOARD_ROOF = 0xa04a30;
export const TOWER_APRON = 0x9a9078;
export const TOWER_SOCLE = 0x8c8576;
export const TOWER_SHAFT = 0xb9b09d;
