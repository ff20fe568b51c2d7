/*
 * Supplies `obsidyenAkrep` to the `volkan` habitat, under that same id.
 */
import type { CreatureDef } from '../def';

export const obsidyenAkrep: CreatureDef | null = null;
