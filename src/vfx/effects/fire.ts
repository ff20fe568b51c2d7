import type { EffectTable } from '../types';

/** Volcanoes, falling fire and lava. */

export const FIRE: EffectTable = {};
