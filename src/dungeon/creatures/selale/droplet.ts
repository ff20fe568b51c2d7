/*
 * Supplies `damlacik` to the `selale` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const damlacik: CreatureDef | null = null;
