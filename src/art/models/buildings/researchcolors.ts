/** Colours of the research center. */

export const LAB = {
  plinth: 0x8f8778,
  brick: 0xa8563c,
  trim: 0xd6c9ae,
  pilaster: 0x8c4430,
  door: 0x3c5a52,
  iron: 0x33373f,
  underlay: 0x35404c,
  slateA: 0x4a6170,
  slateB: 0x5d7a88,
  metal: 0x3e4650,
  accent: 0xb98a3c,
  copper: 0xc06c34,
  coil: 0x8e96a2,
  insulator: 0xe8e0d0,
  spark: 0x9fe6ff,
  lamp: 0xffd684,
  warning: 0xf0c020,
  mark: 0x201c18,
  board: 0x26332e,
  glass: 0x9fd0d8,
} as const;
