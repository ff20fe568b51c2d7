import type { EffectTable } from '../types';

/** Shadows, daggers and smoke: the rogues. */

export const ROGUE: EffectTable = {};
