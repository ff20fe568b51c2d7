import type { EffectTable } from '../types';

/** Streams, geysers, waves and thunderstorms. */

export const WATER: EffectTable = {};
