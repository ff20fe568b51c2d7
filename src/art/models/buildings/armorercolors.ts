/** The armour shop's colours: pale stone, steel-blue slate, and red and blue for its coats of arms. */

export const ARMORER_STONE = 0xb9ae9c;
export const ARMORER_FOOTING = 0x80766a;
export const ARMORER_DRESSED = 0xd8ccb4;
export const ARMORER_CORNICE = 0xcdbfa4;
export const ARMORER_ROOF = 0x44607e;
export const ARMORER_FRAME = 0x4e3422;
export const ARMORER_ACCENT = 0x2e5c96;
export const ARMORER_HERALD = 0xb23234;
export const ARMORER_DOOR = 0x6a3f24;
export const ARMORER_IRONWORK = 0x34373f;

/** Steel, bronze and blued plate. */
export const ARMOUR_METAL_A = 0xaab6c6;
export const ARMOUR_METAL_B = 0xc49a5c;
export const ARMOUR_METAL_C = 0x6f84a4;
