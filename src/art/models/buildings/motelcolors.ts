/** Colours of the caravanserai: sun-dried clay, glazed tiles and cloth. */

export const MOTEL_WALL = 0xdcae78;
export const MOTEL_DADO = 0xc48e5c;
export const MOTEL_FOOT = 0xa08468;
export const MOTEL_TILE = 0x2a9aa8;
export const MOTEL_TRIM = 0xf2dab0;
export const MOTEL_TILE_2 = 0x2a58a0;
export const MOTEL_EARTH = 0xc69a6a;
export const MOTEL_TIMBER = 0x7a4e2c;
export const MOTEL_DOOR = 0x8a4e2a;
/**
 * Doubles as a signal: archedDoorway draws an opening filled with this colour without planks, seam
 * or knob, so a real door must not use it.
 */
export const MOTEL_SHADOW = 0x3a2820;
export const MOTEL_CAMEL = 0xd2a468;
export const MOTEL_CLOTH_A = 0xc23c34;
export const MOTEL_CLOTH_B = 0x7c3a78;
export const MOTEL_ACCENT = 0xf4d27a;
export const MOTEL_LAMP = 0xffc85a;
