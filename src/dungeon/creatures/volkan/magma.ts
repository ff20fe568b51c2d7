/*
 * Supplies `magmaDevi` to the `volkan` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const magmaDevi: CreatureDef | null = null;
