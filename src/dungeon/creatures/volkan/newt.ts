/*
 * Supplies `lavSemenderi` to the `volkan` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const lavSemenderi: CreatureDef | null = null;
