/** Colours of the warp machine. */

export const WARP = {
  stone: 0x8f889c,
  marble: 0xd9d2e2,
  weathered: 0x8d8676,
  terrace: 0x9b94ac,
  dark: 0x57506c,
  light: 0xece6f4,
  iron: 0x4a4854,
  bronze: 0xb98748,
  rune: 0xb184ff,
  scaffold: 0x94683c,
  field: 0x847d70,
} as const;
