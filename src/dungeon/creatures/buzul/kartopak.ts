/*
 * Supplies `kartopak` to the `buzul` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const kartopak: CreatureDef | null = null;
