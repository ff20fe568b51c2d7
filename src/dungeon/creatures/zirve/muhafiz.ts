/*
 * Supplies `ayazMuhafizi` to the `zirve` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const ayazMuhafizi: CreatureDef | null = null;
