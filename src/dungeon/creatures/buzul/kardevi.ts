/*
 * Supplies `karAdami` to the `buzul` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const karAdami: CreatureDef | null = null;
