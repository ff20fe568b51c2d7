import type { TubePaint } from './tubes';

/** What the demon is made of, by colour. */

export const ORANGE = 0xff6a10;
export const YELLOW = 0xffd040;
export const WHITE_HOT = 0xfff8e0;
export const OBSIDIAN = 0x1a1418;
export const SLATE = 0x3e3444;
export const HORN = 0x2a2018;
export const HORN_TIP = 0xcab89a;
export const FUR = 0x2a1a14;
export const GOLD = 0xd8a030;
export const IRON = 0x2a2224;
export const LEATHER = 0x3a1810;
export const HOOF = 0x141010;
export const FANG = 0xf4ecd8;
export const SKULL = 0xe4dcc4;
export const MOUTH = 0x200404;
export const PUPIL = 0x400800;

export interface Skin {
  readonly base: number;
  readonly shade: number;
  readonly light: number;
  /** Limbs are lit on one side. */
  readonly limb: TubePaint;
}
