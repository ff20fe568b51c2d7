/*
 * Supplies `sazBalikcili` to the `selale` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const sazBalikcili: CreatureDef | null = null;
