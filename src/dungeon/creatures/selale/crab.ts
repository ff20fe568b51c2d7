/*
 * Supplies `kayaYengeci` to the `selale` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kayaYengeci: CreatureDef | null = null;
