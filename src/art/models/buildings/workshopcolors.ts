/** Colours of the workshop: pale stone and slate, copper, and crystal light. */

export const WORKSHOP_STONE = 0xb4a890;
export const WORKSHOP_BASE = 0x8a8070;
export const WORKSHOP_TRIM = 0xd2c6ac;
export const WORKSHOP_PLASTER = 0xeee0c4;
export const WORKSHOP_DARK_WOOD = 0x56381f;
export const WORKSHOP_WOOD = 0xa87848;
export const WORKSHOP_SLATE = 0x4c5a72;
export const WORKSHOP_BARGE = 0x6c4426;
export const WORKSHOP_COPPER = 0xc07844;
/**
 * Also blended into other colours: half and half with WORKSHOP_GLASS in the skylight, and with
 * dark blues for the surfaces in barrel and trough. Changing it shifts those too, as well as the
 * first entry of CRYSTALS.
 */
export const WORKSHOP_GLOW = 0x48e8d4;
export const WORKSHOP_CRYSTAL = 0x8a7cf0;
export const WORKSHOP_CORE = 0xe4fffa;
export const WORKSHOP_GLASS = 0xf2d890;
export const WORKSHOP_SHUTTER = 0x3a7a78;
export const WORKSHOP_AWNING_A = 0x2c7a7c;
export const WORKSHOP_AWNING_B = 0xf2e8d2;
export const WORKSHOP_OPENING = 0x231f24;
export const WORKSHOP_DOME_TRIM = 0xd8a050;
