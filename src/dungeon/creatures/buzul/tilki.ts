/*
 * Supplies `buzTilkisi` to the `buzul` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const buzTilkisi: CreatureDef | null = null;
