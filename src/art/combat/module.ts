import { DECAL, SHAPE } from '../effects/ids';
import { VFXSystem } from '../effects/system';
import { basis, DEBRIS, DUST, dustRing, impact, theme } from '../effects/vocab';
import { SFXPlayer } from '../sound/made/player';
import { comboPulseFx, comboStartFx } from './comboshows';
import { drawKill, drawWindUp, plainBlow } from './herobasic';
import { castSkill } from './herocast';
import { SKILL_RECIPES } from './recipes/registry';
import { RelicEffect } from './relicseals';

/**
 * All that loads once the first skill is to be seen or heard: the pools, the named effects, the recipes, the shows of
 * heroes, and the sounds. Directors get it from `effectModule()`, recipes as `ctx.P`; only rooms that load
 * on demand themselves import from `effects/`.
 */
export const EFFECT_MODULE = {
  VFXSystem,
  SFXPlayer,
  SKILL_RECIPES,
  RelicEffect,
  SHAPE,
  DECAL,
  DUST,
  DEBRIS,
  theme,
  impact,
  dustRing,
  basis,
  plainBlow,
  drawKill,
  drawWindUp,
  castSkill,
  comboStartFx,
  comboPulseFx,
} as const;

export type EffectModule = typeof EFFECT_MODULE;
