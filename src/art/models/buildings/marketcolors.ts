/** What the market is made of, shared by its stalls, its well and its arcade. */

export const MARKET_COBBLE = 0xa3967e;
export const MARKET_KERB = 0xbdb29c;
export const MARKET_PAVING = 0xcdbf9f;
export const MARKET_STONE = 0xc6bba4;
export const MARKET_BASE = 0x8e8676;
export const MARKET_WATER = 0x4c9fc4;
export const MARKET_SPRAY = 0xc4e8f4;
export const MARKET_WOOD = 0x9a6a3e;
export const MARKET_BOARD = 0xc0925a;
export const MARKET_TIMBER = 0x5e4028;
export const MARKET_PLASTER = 0xeadcc0;
export const MARKET_TILE = 0xb8532f;
export const MARKET_ROOF = 0xa84a30;
/**
 * Cloth A, B and C recur in the cloth wares and in the pennants, and B in some of the pots, so a
 * new value here shows in several models at once.
 */
export const MARKET_CLOTH_A = 0xc83a30;
export const MARKET_CLOTH_B = 0x2f6ea8;
export const MARKET_CLOTH_C = 0x3f8a4c;
export const MARKET_CLOTH_D = 0xe0a030;
/**
 * Awning strips and hems alternate between this and the stall's own colour.
 */
export const MARKET_STRIPE = 0xf6ecd6;
export const MARKET_GLOW = 0xffd070;
export const MARKET_BASKET = 0xc29a58;
