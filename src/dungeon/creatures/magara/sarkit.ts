/*
 * Supplies `sarkitGolemi` to the `magara` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const sarkitGolemi: CreatureDef | null = null;
