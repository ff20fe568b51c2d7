import { COURT_ENGINES, COURT_TUNING, type CourtEngineKind } from '../../../core/tables/courtgrid';
import type { CourtFighter, CourtStrength } from '../../../core/types/siege';
import type { CourtSpec } from './types';

/** What fights in a court without being a hero. */

const NOBODY = { cls: '', crit: 0, regen: 0, mech: false, power: 0 } as const;
const ARM = 1.9;
/** Seconds for which frost slows a unit. */
export const SLOWED = 2;

/** The mean of the attackers, for engines that no city has measured. */
export function strengthOf(att: readonly CourtFighter[]): CourtStrength {
  if (att.length === 0) return { atk: 10, hp: 100 };
  let atk = 0;
  let hp = 0;
  for (const one of att) {
    atk += one.atk / one.cd;
    hp += one.hp;
  }
  return { atk: atk / att.length, hp: hp / att.length };
}

export function engineSpec(eng: CourtEngineKind, lv: number, ref: CourtStrength, unit: number): CourtSpec {
  const { hp, speed, r: range, cd } = COURT_ENGINES[eng];
  const mul = COURT_TUNING.engineMul(lv);
  return {
    ...NOBODY,
    id: unit,
    name: '',
    role: 'ranged',
    eng,
    hp: hp * ref.hp * mul,
    atk: ref.atk * cd * mul,
    cd,
    range,
    speed,
  };
}

export const soldierSpec = (unit: number, hp: number, atk: number): CourtSpec => ({
  ...NOBODY,
  id: unit,
  name: '',
  role: 'melee',
  hp,
  atk,
  cd: 1,
  range: ARM,
  speed: 4,
});
