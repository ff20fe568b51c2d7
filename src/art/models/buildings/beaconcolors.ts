/** Colours of the beacon. */

export const BEACON = {
  field: 0x958b7c,
  trim: 0xc9bda6,
  dark: 0x6f6557,
  upper: 0xb6ab98,
  timber: 0x5e3d26,
  rail: 0x845a36,
  plank: 0xa67a4a,
  slate: 0x46566e,
  log: 0x875a38,
  cloth: 0xb23a26,
  basket: 0x34302e,
  rope: 0xc8b088,
} as const;

/** From the outside in. */
export const BEACON_FIRE = {
  outer: 0xf0481a,
  middle: 0xff8420,
  inner: 0xffbe3c,
  core: 0xfff2bc,
  spark: 0xffa040,
} as const;
