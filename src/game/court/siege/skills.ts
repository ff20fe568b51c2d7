/*
 * Holds the big skill of each role and the choice of when defenders use it. `wantsBigSkill` only
 * answers, while `castBigSkill` marks the skill as used and runs the entry for the unit's role.
 * Skills act at once on the state: they hurt, heal, or set times until which an effect lasts.
 */
import { dist2 } from '../../../core/math';
import type { CourtRole } from '../../../core/types/siege';
import { breakFactor, damageAround, damageBuilding, hurt, isTarget, rageFactor, unitFactor } from './damage';
import { canEngage } from './targets';
import type { CourtState, CourtUnit } from './types';

/** The one big skill that everybody has in a battle, by his role. */

const SHIELD = 6;
const RAGE = 8;
const ALLIES_R = 6;

type Skill = (state: CourtState, unit: CourtUnit) => void;

/**
 * The caster is at distance 0 from himself, so he gets his own skill too. Engines are left out.
 */
function eachAlly(state: CourtState, unit: CourtUnit, act: (ally: CourtUnit) => void): void {
  for (const ally of state.u) {
    const near = dist2(unit.x, unit.z, ally.x, ally.z) <= ALLIES_R * ALLIES_R;
    if (near && ally.side === unit.side && isTarget(ally) && !ally.spec.eng) act(ally);
  }
}

function eachFoe(
  state: CourtState,
  unit: CourtUnit,
  x: number,
  z: number,
  r: number,
  act: (foe: CourtUnit) => void,
): void {
  for (const foe of state.u) {
    if (foe.side !== unit.side && isTarget(foe) && dist2(x, z, foe.x, foe.z) <= r * r) act(foe);
  }
}

const powerOf = (state: CourtState, unit: CourtUnit): number => unit.spec.atk * rageFactor(state, unit);

function whirl(state: CourtState, unit: CourtUnit): void {
  const { x, z } = unit;
  const blow = 3 * powerOf(state, unit);
  eachFoe(state, unit, x, z, 2, (foe) => {
    if (canEngage(state, unit, foe)) hurt(state, foe, blow, unit.i);
  });
  // Only attackers harm buildings; a defender's whirl would otherwise strike his own court.
  if (unit.side === 0) damageAround(state, x, z, 2, (b) => blow * breakFactor(unit, b));
  state.fx.push({ k: 'boom', x, z, r: 2 });
}

/**
 * A unit goes before a building, which is hit only if there is no such target. With power 100 and
 * factors of 1 the target takes 500 and other foes within 1.5 of it 250 each.
 */
function heavyShot(state: CourtState, unit: CourtUnit): void {
  const power = powerOf(state, unit);
  const target = state.u[unit.tu];
  const b = state.b[unit.tb];
  if (!target) {
    if (b) damageBuilding(state, b, 5 * power * breakFactor(unit, b));
    return;
  }
  const { x, z } = target;
  hurt(state, target, 5 * power * unitFactor(unit, target), unit.i);
  eachFoe(state, unit, x, z, 1.5, (foe) => {
    if (foe !== target) hurt(state, foe, 2.5 * power * unitFactor(unit, foe), unit.i);
  });
}

const SKILLS: Readonly<Record<CourtRole, Skill>> = {
  tank: (state, unit) => {
    // Shields, taunts and rage hold the time at which they end, so nothing has to count them down.
    unit.shield = state.t + SHIELD;
    unit.shieldF = 0.5;
    if (unit.side === 0) unit.taunt = state.t + SHIELD;
  },
  melee: whirl,
  ranged: heavyShot,
  heal: (state, unit) =>
    eachAlly(state, unit, (ally) => {
      // Heals 35% of full health but not beyond it: 80 of 100 becomes 100, not 115.
      ally.hp = Math.min(ally.mx, ally.hp + 0.35 * ally.mx);
    }),
  buff: (state, unit) =>
    eachAlly(state, unit, (ally) => {
      ally.rage = state.t + RAGE;
      ally.rageF = 1.3;
    }),
  ward: (state, unit) =>
    eachAlly(state, unit, (ally) => {
      ally.shield = state.t + SHIELD;
      // The smaller factor stays, so a ward doesn't replace a tank's 0.5 by 0.6, even if that
      // shield has run out.
      ally.shieldF = Math.min(0.6, ally.shieldF);
    }),
};

/**
 * Doesn't ask whether the skill is still unused; that is up to the caller.
 */
export function castBigSkill(state: CourtState, unit: CourtUnit): void {
  unit.ult = 1;
  unit.wantUlt = false;
  state.fx.push({ k: 'ult', u: unit.i });
  SKILLS[unit.spec.role](state, unit);
}

/** Health below which a defender calls for help, and foes around him that are worth a blow. */
const IN_NEED = 0.6;

/** Defenders use theirs when it pays; attackers wait for their lord's word. */
export function wantsBigSkill(state: CourtState, unit: CourtUnit): boolean {
  if (unit.side === 0 || !state.u[unit.tu]) return false;
  const { role } = unit.spec;
  if (role === 'ranged' || role === 'buff') return true;
  if (role === 'tank') return unit.hp < unit.mx * IN_NEED;
  if (role === 'melee') {
    let near = 0;
    eachFoe(state, unit, unit.x, unit.z, 2, () => near++);
    // Two foes within reach are enough; a single one counts only when the unit is below 60% of its
    // health.
    return near > 1 || (near > 0 && unit.hp < unit.mx * IN_NEED);
  }
  // Healers and wards are left: one ally in need is enough, and the caster counts as one.
  let need = false;
  eachAlly(state, unit, (ally) => {
    need ||= ally.hp < ally.mx * IN_NEED;
  });
  return need;
}
