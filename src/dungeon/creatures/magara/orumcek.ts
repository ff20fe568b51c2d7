/*
 * Supplies `kristalOrumcek` to the `magara` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kristalOrumcek: CreatureDef | null = null;
