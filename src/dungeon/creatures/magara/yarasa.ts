/*
 * Supplies `magaraYarasasi` to the `magara` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const magaraYarasasi: CreatureDef | null = null;
