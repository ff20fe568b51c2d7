/*
 * Supplies `golKurbagasi` to the `orman` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const golKurbagasi: CreatureDef | null = null;
