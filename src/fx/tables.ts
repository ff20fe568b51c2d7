/** Colours that many effects share. */

/** Of each element: light, main and dark. */
export const FX_ELEMENT_COLORS = {
  fire: [0xffd27a, 0xe0401a, 0x5a4a40],
  frost: [0xeaf8ff, 0x4aa8ff, 0xb8d8f0],
  void: [0xf0d8ff, 0x8a3aff, 0x3a2050],
  poison: [0xeaffb0, 0x5ab82a, 0x5a7a30],
  soul: [0xe0fff4, 0x3ac8a0, 0x406a60],
  earth: [0xffe6b8, 0xb07a3a, 0x9a8a70],
  storm: [0xf2f6ff, 0x6a8aff, 0x5a6070],
  wind: [0xf4fffa, 0x8ad8c4, 0xb8c8c0],
  water: [0xdcf6ff, 0x2a8ac8, 0x6a9ab0],
  holy: [0xfff6d0, 0xe8a820, 0xc8b080],
  blood: [0xffc0b0, 0xc01a2a, 0x4a1a20],
  star: [0xfffae0, 0xffc84a, 0x6a6080],
  crystal: [0xf0f4ff, 0x9a7aff, 0x8a8ab0],
} as const;

export type FxElement = keyof typeof FX_ELEMENT_COLORS;

/** The element of each world boss's effects. */
export const WB_ELEMENT: Readonly<Record<string, FxElement>> = {
  worldboss: 'fire',
  wb_frost: 'frost',
  wb_reaper: 'soul',
  wb_lich: 'void',
};
