import type { EffectTable } from '../types';

/** Shields and shaken ground: the tanks. */

export const TANK: EffectTable = {};
