/** Colours of the wedding chapel: white walls, rose and gold, stained glass. */

export const CHAPEL_LAWN = 0x76a84e;
export const CHAPEL_PAVING = 0xe0d6c2;
export const CHAPEL_PLASTER = 0xf8f0e2;
export const CHAPEL_PLINTH = 0xb0a694;
export const CHAPEL_PLINTH_CAP = 0xd8cebb;
export const CHAPEL_TRIM = 0xe4d8c2;
export const CHAPEL_DARK = 0x6a5a54;
export const CHAPEL_TILE = 0xb0566a;
export const CHAPEL_RIDGE = 0x8c4256;
export const CHAPEL_BELL = 0xe0b040;
export const CHAPEL_BELL_ACCENT = 0xfff0b0;
export const CHAPEL_DOOR = 0x8a5434;
export const CHAPEL_GLASS_A = 0x6cb8e8;
export const CHAPEL_GLASS_B = 0xf0a0c0;
export const CHAPEL_JEWEL = 0xffd860;
export const CHAPEL_FLOWERS = [0xf06a92, 0xffffff, 0xffc24a] as const;
export const CHAPEL_LAMP = 0xffd884;
export const CHAPEL_LEAF = 0x5a9a48;
export const CHAPEL_TIMBER = 0xf0e6d4;
export const CHAPEL_WATER = 0x6cc0e0;
