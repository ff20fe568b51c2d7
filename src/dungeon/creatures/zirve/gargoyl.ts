/*
 * Supplies `kiragiGargoyli` to the `zirve` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kiragiGargoyli: CreatureDef | null = null;
