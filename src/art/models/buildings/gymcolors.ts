/** Colours of the strength hall. */

export const GYM_TILE = 0xc05a38;
export const GYM_RIDGE = 0xa84a2c;
export const GYM_DARK = 0x5c3a2c;
export const GYM_PALE = 0xe0d4bc;
export const GYM_MARBLE = 0xf6efe2;
export const GYM_BRONZE = 0xb87a3c;
export const GYM_BRONZE_DARK = 0x7a4c28;
export const GYM_BRONZE_LIGHT = 0xe8b868;
export const GYM_PLATE = 0x44484f;
export const GYM_STEEL = 0xb4bac4;
export const GYM_ACCENT = 0xb82e34;
export const GYM_CANVAS = 0xf2e6cc;
export const GYM_STONE = 0x8e8a84;
export const GYM_YARD = 0xc0985e;
export const GYM_FLOOR = 0xdcb87c;
export const GYM_SHINGLE = 0x84583a;
