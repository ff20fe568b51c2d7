import type { EffectTable } from '../types';

/** Arrows in series, in flight, from the sky, and one that kills: the rangers. */

export const VOLLEY: EffectTable = {};
