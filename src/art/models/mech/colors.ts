/** Colours of the war machines that heroes ride. */

export type MechKind = 'brawler' | 'medic' | 'gunner' | 'flamer';

/** Hull and trim by kind. */
export const MECH_KIND_COLORS: Readonly<Record<MechKind, readonly [primary: number, secondary: number]>> = {
  brawler: [0xb8432c, 0xe0b23a],
  medic: [0xe8e4d8, 0x3c9a78],
  gunner: [0x4a6a8c, 0xd08a34],
  flamer: [0x6a4a3a, 0xe0662a],
};

/**
 * Shared by the mech arms and the colossus, so changing a value recolours both. Paint that differs
 * between kinds belongs in MECH_KIND_COLORS; as const makes these entries read-only to the
 * compiler and keeps their literal types.
 */
export const MECH = {
  frame: 0x5c616c,
  plate: 0x8a909c,
  iron: 0x34373f,
  brass: 0xc8963e,
  stud: 0x9aa0aa,
  piston: 0xc4cad2,
  dark: 0x1c1e24,
  marking: 0xf2ead6,
  signal: 0xd83a30,
  hazard: 0xf0c020,
  tank: 0xa8642e,
  strut: 0x6e7480,
  visor: 0x8ce8ff,
  vent: 0xff8a3c,
  heal: 0x6cff9e,
  pilot: 0xffa040,
  blade: 0x8e9096,
  fuller: 0x5a5c62,
} as const;
