/** Colours of the skill school. */

export const SCHOOL_WALL = 0xcfc0a2;
export const SCHOOL_DRESSED = 0xf0e8d6;
export const SCHOOL_SLATE = 0x2f5c70;
export const SCHOOL_PALE = 0xd8cfba;
/**
 * Used for the edges of the slate gables and for the slanted bracket below each wing's little
 * turret.
 */
export const SCHOOL_BARGE = 0x6e4428;
export const SCHOOL_DOOR = 0x8c4a2a;
export const SCHOOL_LAMP = 0xffdc8a;
export const SCHOOL_PAGE = 0xfdf6e4;
export const SCHOOL_BOARD = 0x24463a;
