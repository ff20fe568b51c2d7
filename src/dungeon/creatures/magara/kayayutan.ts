/*
 * Supplies `kayaYutan` to the `magara` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kayaYutan: CreatureDef | null = null;
