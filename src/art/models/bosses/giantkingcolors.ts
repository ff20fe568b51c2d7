/*
 * Keeps the fixed colours of the king's gear and surroundings as RGB numbers, while Look carries
 * the tones that giantkingModel works out from the colour it is given.
 */
import type { TubePaint } from './tubes';

/** What the giant king is made of, by colour. */

export const WOAD = 0x2a4a9a;
export const FUR = 0x6a5a48;
export const FUR_DARK = 0x3a3024;
export const FUR_LIGHT = 0x9a8a70;
export const LEATHER = 0x5a3a22;
export const BRONZE = 0xc08a3a;
export const BRONZE_DARK = 0x7a5220;
export const STONE = 0x8a8a90;
export const RUNE = 0x80d0ff;
export const BRASS = 0xa08a60;
export const WOOD = 0x6a4a2a;
export const EYE = 0x1a1410;
export const IRIS = 0xd8f0ff;
export const TOOTH = 0xe8dcc0;
export const MOSS = 0x8a9a5a;
export const HEATHER = 0x9a4aa0;
export const GRASS = 0x4a6a3a;

export interface Look {
  readonly skin: number;
  readonly shade: number;
  readonly light: number;
  readonly hair: number;
  /**
   * A function, not a number, because the limbs are shaded around their girth.
   */
  readonly limb: TubePaint;
}
