/*
 * Supplies `volkanKaplumbagasi` to the `volkan` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const volkanKaplumbagasi: CreatureDef | null = null;
