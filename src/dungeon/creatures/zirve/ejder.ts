/*
 * Supplies `kiragiEjderi` to the `zirve` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kiragiEjderi: CreatureDef | null = null;
