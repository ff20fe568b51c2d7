/*
 * Supplies `caliKurdu` to the `orman` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const caliKurdu: CreatureDef | null = null;
