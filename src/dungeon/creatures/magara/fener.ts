/*
 * Supplies `isikYem` to the `magara` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const isikYem: CreatureDef | null = null;
