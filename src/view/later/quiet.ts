import type { BattleShow, ShowHooks } from '../types';

/** Stand-ins that keep still, for what other areas will hang into the city. */

const nothing = (): void => {};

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
