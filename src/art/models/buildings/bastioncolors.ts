/** Colours of the bastion. */

export const BASTION_ROCK = 0x78716a;
export const BASTION_TRIM = 0xc8beaa;
/**
 * The shaft's courses alternate between this colour and BASTION_B, beginning with this one at the
 * foot; the crown's slab and merlons use it too.
 */
export const BASTION_A = 0xa49a8a;
export const BASTION_B = 0x988e7e;
export const BASTION_WOOD = 0xa07244;
export const BASTION_DARK = 0x5c3c24;
export const BASTION_STOCK = 0x8a5a34;
export const BASTION_BOW = 0x7a4426;
export const BASTION_CORD = 0xdcc898;
export const BASTION_STAKE = 0x8e633c;
export const BASTION_SLATE = 0x3a4c6c;
export const BASTION_COBBLE = 0x8c8578;
export const BASTION_CLOTH = 0x24508c;
