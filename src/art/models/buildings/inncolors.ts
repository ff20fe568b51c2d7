/** The inn's colours: warm plaster, dark oak, red tiles, blue shutters. */

export const INN_PLASTER = 0xeedbb2;
export const INN_FIELDSTONE = 0xa89c86;
export const INN_FOOTING = 0x8a8272;
export const INN_DRESSED = 0xcabd9e;
export const INN_TIMBER = 0x5c3a24;
export const INN_PLANK = 0xa87a4a;
export const INN_DOOR = 0x8a3a2a;
export const INN_SHUTTER = 0x35708a;
export const INN_LEAVES = 0x4e8e3c;
export const INN_TANKARD = 0xb07a3c;
/** Yellowish, since white balls this high would pass for smoke. */
export const INN_FOAM = 0xf4e4b8;
export const INN_HORSE = 0x8a5430;
export const INN_AWNING_A = 0xc8443a;
export const INN_AWNING_B = 0xf4e6c6;
export const INN_LIGHT = 0xffd070;
export const INN_ROOF = 0xb4532f;
export const INN_RIDGE = 0x8a3d26;
export const INN_SIGN = 0x2e4c74;
