import type { EffectTable } from '../types';

/** Falling rock, poison and bats. */

export const CAVE: EffectTable = {};
