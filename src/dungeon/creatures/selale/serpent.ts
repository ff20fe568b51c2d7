/*
 * Supplies `caglayanYilani` to the `selale` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const caglayanYilani: CreatureDef | null = null;
