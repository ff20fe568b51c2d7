/*
 * Supplies `korBocegi` to the `volkan` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const korBocegi: CreatureDef | null = null;
