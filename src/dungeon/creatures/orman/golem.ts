/*
 * Supplies `yosunGolemi` to the `orman` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const yosunGolemi: CreatureDef | null = null;
