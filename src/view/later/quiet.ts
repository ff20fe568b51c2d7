import type {
  BattleShow,
  BeamTurret,
  ComboEffects,
  HeroEffects,
  MechFleet,
  MechHooks,
  ShowHooks,
  SkillHooks,
  TownsFolk,
} from '../types';

/** Stand-ins that keep still, for what other areas will hang into the city. */

const nothing = (): void => {};
const no = (): boolean => false;

export const makeHeroEffects = (_hooks: SkillHooks): HeroEffects => ({
  live: false,
  setQuality: nothing,
  update: nothing,
  cast: nothing,
});

export const makeComboEffects = (): ComboEffects => ({
  live: false,
  setQuality: nothing,
  update: nothing,
  start: nothing,
});

export const makeBeam = (): BeamTurret => ({ live: false, update: nothing, fire: nothing });

export const makeMechs = (_hooks: MechHooks): MechFleet => ({
  live: false,
  puffs: { sparks: nothing, steam: nothing },
  pickables: nothing,
  update: nothing,
  dig: nothing,
  step: () => null,
  shield: nothing,
  seat: nothing,
  attack: no,
  event: nothing,
  drop: nothing,
});

export const makeFolk = (): TownsFolk => ({
  trees: [],
  murals: () => [],
  moving: 0,
  setEnabled: nothing,
  update: nothing,
});

export const makeShow = (_hooks: ShowHooks): BattleShow => ({
  active: false,
  frozen: false,
  epic: null,
  duelCards: null,
  endAge: -1,
  ax: 0,
  az: 0,
  cam: null,
  start: nothing,
  stop: nothing,
  update: nothing,
  skip: nothing,
  keep: nothing,
  epicStat: nothing,
});
