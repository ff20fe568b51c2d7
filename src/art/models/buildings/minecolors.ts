/** Colours of the miners' guild. */

export const MINE_STONE = 0xa89a86;
export const MINE_PLINTH = 0x7e7468;
export const MINE_QUOIN = 0xc8bca4;
export const MINE_PLASTER = 0xeedcb8;
export const MINE_TIMBER = 0x553720;
export const MINE_PLANK = 0x9c6c40;
export const MINE_TILE = 0xa84e34;
export const MINE_DOOR = 0x6c4426;
export const MINE_SHUTTER = 0x3e6a8c;
export const MINE_GLOW = 0xffd070;
export const MINE_ROCK = 0x77706a;
export const MINE_HEAP = 0x8c8276;
/**
 * Order matters: a number picks its ore by the remainder on division by the length, and the first
 * entry is both the fallback colour and the lump on the ore scale.
 */
export const MINE_ORES = [0xe8b83a, 0x5cc4e0, 0xd8724a, 0xa47ae0] as const;
export const MINE_RAIL = 0x5a5e66;
export const MINE_WHEEL = 0x8a5a32;
export const MINE_HOIST_ROOF = 0x6e4a34;
export const MINE_ROPE = 0xd8c098;
