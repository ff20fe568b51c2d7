/** The academy's colours: cream stone, green slate and copper roofs, blue banners. */

export const ACADEMY_WALL = 0xcfc0a2;
export const ACADEMY_TRIM = 0xe8dcc2;
export const ACADEMY_FOOTING = 0x948a7a;
export const ACADEMY_SLATE = 0x41706a;
export const ACADEMY_TIMBER = 0x5c3c26;
/**
 * Also covers the observatory dome and the lantern's cap, so a change reaches beyond the ridges.
 */
export const ACADEMY_RIDGE = 0x6fb3a0;
export const ACADEMY_DOOR = 0x74452a;
export const ACADEMY_HERALD = 0x2f4fa0;
export const ACADEMY_PAGE = 0xf6ecd4;
/**
 * Replaces the usual colour of crest star and pinnacle balls at level ten.
 */
export const ACADEMY_GILT = 0xf4cc52;
export const ACADEMY_GLASS = 0xf6d890;
export const ACADEMY_ROSE_GLASS = 0x8fd2f2;
export const ACADEMY_CLOCK_HANDS = 0x2a2c3c;
export const ACADEMY_BOARD = 0x24483c;
export const ACADEMY_LAWN = 0x86ac50;
export const ACADEMY_HEDGE = 0x44803c;
export const ACADEMY_DOME_RIB = 0x4c8676;
/**
 * `as const` makes this a readonly tuple; code that receives it cannot sort or extend it in place.
 */
export const ACADEMY_BOOKS = [0xa8383a, 0x2f5a9a, 0x3f7a4a, 0xc89a3a, 0x6a3f82, 0x9a5a34, 0x2f7f86] as const;
