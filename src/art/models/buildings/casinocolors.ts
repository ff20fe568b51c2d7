/** Colours of the gambling hall: plaster, marble, velvet and gold. */

export const HALL_PLASTER = 0xf0dcb4;
export const HALL_GOLD = 0xe8b83a;
export const HALL_MARBLE = 0xf6f0e6;
export const HALL_DARK_MARBLE = 0xc8b8a0;
export const HALL_VELVET = 0x9c1e34;
export const HALL_SLATE = 0x3e2c52;
export const HALL_FIRST_SLATE = 0x5c4a5e;
export const HALL_DOME = 0x4c2a5c;
export const HALL_YARD = 0xa4967e;
export const HALL_FORECOURT = 0xe4d8c2;
export const HALL_PLINTH = 0xa08e78;
export const HALL_RIM = 0xffd24a;
export const HALL_LIT = 0xffdc8c;
/**
 * Lamps with an even number, counted from 0, take this colour and the odd ones take HALL_BULB_B,
 * so a string starts with this one and an arc of eleven both starts and ends with it.
 */
export const HALL_BULB_A = 0xfff0b0;
export const HALL_BULB_B = 0xff8a3a;
export const HALL_BLACK = 0x221c24;
export const HALL_FELT = 0x1e7a4a;
export const HALL_CARPET = 0xb01e2c;
export const HALL_LEAD = 0x4a3426;
