/*
 * Supplies `satoBekcisi` to the `zirve` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const satoBekcisi: CreatureDef | null = null;
