/** Numbers by which the particle and ground shaders know their patterns. This file imports nothing: everybody may read it. */

export const SHAPE = {
  GLOW: 0,
  /** A short bright bar; stretched along its way it is a streak. */
  SPARK: 1,
  RING: 2,
  SMOKE: 3,
  STAR: 4,
  SKULL: 5,
  /** A chip, one half darker. */
  SHARD: 6,
  DOT: 7,
  /** The plus of healing. */
  CROSS: 8,
  /** The hexagon of shields. */
  HEX: 9,
  SNOW: 10,
  /** Arrows upward: somebody grows stronger. */
  CHEVRON: 11,
  BUBBLE: 12,
  BAT: 13,
} as const;

export const DECAL = {
  SHOCKWAVE: 0,
  /** Fills from the centre to the rim while it lasts: the time left before a blow. */
  AOE: 1,
  RUNE: 2,
  SCORCH: 3,
  SOFT: 4,
  VORTEX: 5,
  CRACK: 6,
  HEX: 7,
  FROST: 8,
  HEAL: 9,
  TRAP: 10,
  AURA: 11,
} as const;

export type ShapeId = (typeof SHAPE)[keyof typeof SHAPE];
export type DecalId = (typeof DECAL)[keyof typeof DECAL];
