/*
 * Supplies `buzdisiMors` to the `buzul` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const buzdisiMors: CreatureDef | null = null;
