/** Colours of the fellowship's log hall. */

export const LODGE_GROUND = 0x8c7a56;
export const LODGE_FLAG = 0xb0a590;
export const LODGE_STONE = 0x8e877a;
export const LODGE_LOG = 0x94633a;
export const LODGE_ROOF = 0x4e6a50;
export const LODGE_RIDGE = 0x38503c;
export const LODGE_TRIM = 0x6c4426;
export const LODGE_CARVED = 0x7e3e26;
export const LODGE_ACCENT = 0xeebc3e;
export const LODGE_SHUTTER = 0x3e6a86;
export const LODGE_STEP = 0xa29a8a;
export const LODGE_BONE = 0xeee4cc;
/**
 * The first four colour the cones of the flames; ember is for the coals in the pit's bed.
 */
export const LODGE_FLAMES = {
  outer: 0xff5c14,
  inner: 0xff9a26,
  core: 0xfff0a0,
  tongue: 0xff7a1a,
  ember: 0xff4a14,
} as const;
/**
 * partyColor picks from this list by index, so its order decides which colour each shield, banner
 * and pennant shows.
 */
export const PARTY_COLORS = [0xb83228, 0x2c62a4, 0x3c8a4a, 0xd49a2c] as const;
export const PELT_COLORS = [0x8a6a4c, 0xb8a890, 0x5c4a3c, 0xa8703e] as const;
