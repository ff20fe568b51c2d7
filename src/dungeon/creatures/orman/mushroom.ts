/*
 * Supplies `mantarbas` to the `orman` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const mantarbas: CreatureDef | null = null;
