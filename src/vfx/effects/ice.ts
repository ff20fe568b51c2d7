import type { EffectTable } from '../types';

/** Icicles, avalanches, cracking ice and blizzards. */

export const ICE: EffectTable = {};
