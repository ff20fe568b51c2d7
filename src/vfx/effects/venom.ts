import type { EffectTable } from '../types';

/** Poison, traps and arrows that bounce: the rangers. */

export const VENOM: EffectTable = {};
