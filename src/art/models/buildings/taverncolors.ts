/** The tavern's colours: ochre plaster, orange tiles, green shutters and cloth. */

export const TAVERN_FIELDSTONE = 0x9c9080;
export const TAVERN_PLINTH = 0x7e7668;
export const TAVERN_DRESSED = 0xc4b696;
export const TAVERN_PLASTER = 0xe8cb94;
export const TAVERN_TIMBER = 0x4e3220;
export const TAVERN_TABLE = 0xa8743e;
export const TAVERN_LOGS = 0x96673c;
export const TAVERN_EAVE_ROLL = 0xa07c3e;
export const TAVERN_THATCH = 0xc4993e;
export const TAVERN_THATCH_TOP = 0xdcb860;
export const TAVERN_THATCH_RIDGE = 0x9a7434;
export const TAVERN_SHUTTER = 0x3f7a4c;
export const TAVERN_DOOR = 0x2f5e3e;
export const TAVERN_MUG = 0xd09038;
/** Yellowish, since white balls this high would pass for smoke. */
export const TAVERN_FOAM = 0xf6e6b8;
export const TAVERN_CLOTH = 0x2f6a46;
export const TAVERN_SECOND_CLOTH = 0xb8392e;
export const TAVERN_ROOF = 0xc4682e;
export const TAVERN_COPPER = 0xc8703a;
export const TAVERN_SLATE = 0x5c6678;
