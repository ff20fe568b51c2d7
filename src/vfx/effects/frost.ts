import type { EffectTable } from '../types';

/** The frost castle: its cannon and its dragon. */

export const FROST: EffectTable = {};
