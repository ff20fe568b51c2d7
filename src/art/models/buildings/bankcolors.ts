/** Colours of the bank: pale stone, slate, copper and money. */

export const BANK_WALL = 0xebe1c8;
export const BANK_TRIM = 0xf6efdd;
export const BANK_TRIM_DARK = 0xd0c19f;
export const BANK_PLINTH = 0xb0926a;
export const BANK_STEP = 0xc6aa80;
export const BANK_FOOT = 0x86704f;
export const BANK_ROOF = 0x4f6884;
export const BANK_ROOF_DARK = 0x3b5068;
export const BANK_TYMPANUM = 0x5a7591;
/**
 * Clads the dome and the annex roof, with the darker copper as a ring under the dome.
 */
export const BANK_COPPER = 0x5c9e88;
export const BANK_VERDIGRIS = 0x84c2aa;
export const BANK_COPPER_DARK = 0x3e7766;
/**
 * Laid as raised detail on coins whose body is GOLD_COLOR, so the two golds have to stay
 * distinguishable for rims, crowns and bars to show.
 */
export const BANK_GOLD = 0xf6d65e;
export const BANK_STEEL = 0x5a5f6a;
export const BANK_STEEL_DARK = 0x3a3d46;
export const BANK_GLASS = 0xf2cf86;
export const BANK_TIMBER = 0x4a2e1a;
export const BANK_PLASTER = 0xefe2c0;
export const BANK_FIELDSTONE = 0xa59680;
export const BANK_DOOR = 0x3e2a1a;
export const BANK_COBBLE = 0xcfc3a6;
export const BANK_TERRACE = 0xc08a68;
