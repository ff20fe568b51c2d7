/** Colours of the commons around the fire. */

export const COMMONS = {
  stone: 0x9a9388,
  flag: 0xb0a890,
  grass: 0x6c9a48,
  soil: 0x7a5c3e,
  post: 0x6a4830,
  trunk: 0x6e4c30,
  log: 0x80583a,
  plank: 0xa87c4c,
  leafDark: 0x3e7a34,
  leafLight: 0x8ab84c,
  slate: 0x54657a,
  string: 0x4a3a2c,
  lantern: 0xffd070,
  pennants: [0xc8443a, 0xe8b040, 0x3a78a8, 0x5a9a4a, 0xf0e6d0],
} as const;

/**
 * Flame tones from the rim of the fire to its middle: the six low tongues take outer, and core
 * goes to a single small one.
 */
export const BONFIRE = { outer: 0xf2541c, inner: 0xff8c24, bright: 0xffc444, core: 0xfff4c4 } as const;
