/** Colours of the Mech Works. */

export const WORKS = {
  ground: 0x837c70,
  slab: 0x6a665f,
  rail: 0x9098a4,
  plinth: 0x7d7569,
  brick: 0x9c4f3a,
  pier: 0x7e3d2e,
  trim: 0xcabda4,
  slate: 0x4c5866,
  batten: 0x343c48,
  pipe: 0xa8703c,
  ridge: 0x3a4450,
  dark: 0x2e3138,
  mid: 0x4c525e,
  steel: 0x6d7a8c,
  warning: [0xf0c020, 0x24242a],
  gear: 0xb07a34,
  glass: 0xffc868,
  furnace: 0xff8a34,
  lamp: 0xffe0a0,
  beacon: 0xff6a2a,
} as const;
