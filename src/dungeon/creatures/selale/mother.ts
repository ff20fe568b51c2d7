/*
 * Supplies `selaleDevi` to the `selale` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const selaleDevi: CreatureDef | null = null;
