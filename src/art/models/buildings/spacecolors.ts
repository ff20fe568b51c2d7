/** Colours of the space technology centre: stone and plaster, slate, brass, and the light of the aether. */

export const SPACE_BASE = 0x8a8478;
export const SPACE_PAD = 0xa8a294;
export const SPACE_STONE = 0xd0c6b0;
export const SPACE_PLASTER = 0xf0e6d0;
export const SPACE_SLATE = 0x3e5278;
export const SPACE_HULL = 0xf2eee4;
export const SPACE_STRIPE = 0x3e5278;
export const SPACE_AETHER = 0x5cd4ff;
export const SPACE_STEEL = 0x6c7684;
export const SPACE_CHECK_A = 0xe8a82c;
export const SPACE_CHECK_B = 0x2c3038;
export const SPACE_ACCENT = 0xb8442e;
export const SPACE_JIB = 0xe8a82c;
export const SPACE_BEACON = 0xff5040;
export const SPACE_FLAME = 0xfff4c8;
