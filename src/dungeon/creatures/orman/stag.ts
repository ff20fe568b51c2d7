/*
 * Supplies `uluGeyik` to the `orman` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const uluGeyik: CreatureDef | null = null;
