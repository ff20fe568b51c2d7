/** The guild's stone, plaster and timber; everything else wears the colour of its discipline. */

export const GUILD_STONE = 0xa39b8c;
export const GUILD_PLINTH = 0x7a7166;
export const GUILD_TRIM = 0xd9cfb8;
export const GUILD_SANDSTONE = 0xd4b98e;
export const GUILD_PLASTER = 0xeee2c6;
export const GUILD_TIMBER = 0x4a2e1a;
export const GUILD_GLASS = 0xf2cf86;
export const GUILD_DOOR = 0x5e3820;
export const GUILD_YARD = 0xd9c291;
export const GUILD_COBBLE = 0xb8ad98;
export const GUILD_SHADOW = 0x2a2520;
export const GUILD_CREAM = 0xf0e8d6;
export const GUILD_GOLD = 0xf6d25a;
export const GUILD_ROOF_BASE = 0x71829a;

/**
 * Roof banners, shields, cloths and yard props take their accent from this table, so a new
 * discipline needs its entry here.
 */
const CLASS_COLORS = new Map([
  ['melee', 0xc83a3a],
  ['ranged', 0x3a8a4a],
  ['magic', 0x6a4ac8],
]);

/**
 * An unknown kind gets the melee red. That fits the emblem and the yard, which also treat any
 * other kind as melee.
 */
export const guildColor = (kind: string): number => CLASS_COLORS.get(kind) ?? 0xc83a3a;
