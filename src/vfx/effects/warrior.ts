import type { EffectTable } from '../types';

/** Heavy blades and a charge: the warriors. */

export const WARRIOR: EffectTable = {};
