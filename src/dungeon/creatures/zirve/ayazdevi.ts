/*
 * Supplies `ayazDevi` to the `zirve` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const ayazDevi: CreatureDef | null = null;
