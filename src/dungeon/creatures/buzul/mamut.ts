/*
 * Supplies `buzulMamutu` to the `buzul` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const buzulMamutu: CreatureDef | null = null;
