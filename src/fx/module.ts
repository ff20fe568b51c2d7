import { DECAL, SHAPE } from '../vfx/ids';
import { VFXSystem } from '../vfx/system';
import { basis, DEBRIS, DUST, dustRing, impact, theme } from '../vfx/vocab';
import { SKILL_RECIPES } from './recipes/registry';

/**
 * All that loads once the first skill is to be seen or heard: the pools, the named effects and the recipes. Directors
 * get it from `effectModule()`, recipes as `ctx.P`; only rooms that load on demand themselves import from `vfx/`.
 */
export const EFFECT_MODULE = {
  VFXSystem,
  SKILL_RECIPES,
  SHAPE,
  DECAL,
  DUST,
  DEBRIS,
  theme,
  impact,
  dustRing,
  basis,
} as const;

export type EffectModule = typeof EFFECT_MODULE;
