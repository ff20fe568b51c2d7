import type { EffectTable } from '../types';

/** Bonds, circles and marches that keep friends on their feet. */

export const SUPPORT: EffectTable = {};
