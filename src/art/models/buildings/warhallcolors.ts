/** Colours of the war hall. */

export const WAR_PLASTER = 0xe6d6b4;
export const WAR_STONE = 0xa0988a;
export const WAR_DARK_STONE = 0x7c756c;
export const WAR_TIMBER = 0x5a3820;
export const WAR_PLANK = 0x96663c;
export const WAR_GLASS = 0xf6cc74;
export const WAR_THATCH = 0xcaa254;
export const WAR_SHINGLE = 0x6c3e34;
export const WAR_CLOTH = 0xa82626;
export const WAR_IRON = 0x3c404a;
export const WAR_SOIL = 0xb89868;
/**
 * The first colour repeats the red of WAR_CLOTH as a literal, so a new cloth colour does not reach
 * this list by itself.
 */
export const WAR_SHIELDS = [0xa82626, 0x2c5a8c, 0xc8902c, 0x3e7a46] as const;
