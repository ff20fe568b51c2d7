import type { EffectTable } from '../types';

/** Ice, fire from the sky and lightning: the mages. */

export const MAGE: EffectTable = {};
