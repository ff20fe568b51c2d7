/*
 * Plays one unit's turn within a step. unitStep first settles healing and burning, then sends
 * engines, wall-top defenders and retreating heroes their own ways; the rest may cast, look for a
 * target, and then heal, chase, besiege or walk back to their post. Targets are kept between turns
 * as places in the state's lists, and are looked up afresh before use. Blows and healing share one
 * cooldown, so a healer does one or the other.
 */
import { courtRand } from '../../../core/formulas/courtterrain';
import { dist, dist2 } from '../../../core/math';
import { COURT_TUNING, SIEGE_DT } from '../../../core/tables/courtgrid';
import {
  breakFactor,
  damageBuilding,
  fell,
  hasCome,
  hurt,
  isActive,
  isClose,
  isStanding,
  isTarget,
  placed,
  rageFactor,
  unitFactor,
} from './damage';
import { engineStep } from './engines';
import { moveUnit, retreat } from './move';
import { castBigSkill, wantsBigSkill } from './skills';
import {
  canEngage,
  distTo,
  distToUnit,
  GRACE,
  isStillAfter,
  LOOK_AROUND,
  mostWounded,
  nearestFoe,
  retarget,
  turnBack,
} from './targets';
import type { CourtBuilding, CourtState, CourtUnit } from './types';

/** What every unit does in its turn. */

/** Between walls a blow spreads less than on a hunting ground: over so much of its reach there. */
const SPLASH_REACH = 0.6;

/**
 * Callers see to the reach; only the cooldown is checked here. Given both a foe and a building, he
 * hits the foe.
 */
function strike(state: CourtState, unit: CourtUnit, foe?: CourtUnit, b?: CourtBuilding): void {
  if (!hasCome(state, unit.cd)) return;
  const { atk, cd, crit, splash } = unit.spec;
  unit.cd = state.t + cd;
  let blow = atk * rageFactor(state, unit);
  // Draws from the siege's own random numbers, and only if he can crit at all. An extra or missing
  // draw would shift all later ones, and a replay would run differently.
  if (crit > 0 && courtRand(state.rng) < crit) blow *= 2;
  // Spent on the first blow, even one against a wall, and multiplied with a crit.
  if (unit.amb) {
    blow *= COURT_TUNING.ambush;
    unit.amb = false;
  }
  if (!foe) {
    if (!b) return;
    state.fx.push({ k: 'hit', u: unit.i, v: b.id, on: 'b' });
    damageBuilding(state, b, blow * breakFactor(unit, b));
    return;
  }
  state.fx.push({ k: 'hit', u: unit.i, v: foe.i, on: 'u' });
  const { x, z } = foe;
  hurt(state, foe, blow * unitFactor(unit, foe), unit.i);
  if (!splash) return;
  // A splash of 5 reaches 0.6 * 5 = 3 cells here, so the squared limit is 9.
  const r2 = SPLASH_REACH * SPLASH_REACH * splash.r * splash.r;
  let left = splash.n;
  for (const other of state.u) {
    if (left <= 0) return;
    if (other === foe || other.side === unit.side || !isTarget(other) || dist2(x, z, other.x, other.z) > r2) continue;
    // Somebody behind a wall is passed over without using up one of the `n` places. Those go by
    // list order, not by nearness.
    if (!canEngage(state, unit, other)) continue;
    left--;
    hurt(state, other, blow * splash.f * unitFactor(unit, other), unit.i);
  }
}

function heal(state: CourtState, unit: CourtUnit, other: CourtUnit): void {
  if (!hasCome(state, unit.cd)) return;
  unit.cd = state.t + unit.spec.cd;
  const won = unit.spec.atk * rageFactor(state, unit) * COURT_TUNING.heal;
  // Never above full health; what is left over is lost, but the cooldown has been spent all the
  // same.
  other.hp = Math.min(other.mx, other.hp + won);
  state.fx.push({ k: 'heal', u: unit.i, v: other.i });
}

function nearestAlly(state: CourtState, unit: CourtUnit, fits: (ally: CourtUnit) => boolean): CourtUnit | undefined {
  let best: CourtUnit | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const ally of state.u) {
    const away2 = dist2(unit.x, unit.z, ally.x, ally.z);
    if (away2 >= least || !fits(ally)) continue;
    least = away2;
    best = ally;
  }
  return best;
}

/** True when the healer has healed or moved; alone or among the unhurt he fights. */
function healerStep(state: CourtState, unit: CourtUnit): boolean {
  const isAlly = (ally: CourtUnit): boolean =>
    ally !== unit && ally.side === unit.side && isTarget(ally) && ally.spec.eng === undefined;
  // Inside this function the name hides the imported `hurt`.
  const hurt = placed(state.u, mostWounded(state, isAlly));
  const { range } = unit.spec;
  if (hurt) {
    const away = dist(unit.x, unit.z, hurt.x, hurt.z);
    if (away <= range + GRACE) heal(state, unit, hurt);
    else moveUnit(state, unit, Math.floor(hurt.x), Math.floor(hurt.z), 1, range);
    return true;
  }
  const ally = nearestAlly(state, unit, isAlly);
  if (!ally) return false;
  // Close enough to stay put: with no foe the turn ends here, with one he goes on to fight.
  if (dist(unit.x, unit.z, ally.x, ally.z) <= 2) return unit.tu < 0;
  moveUnit(state, unit, Math.floor(ally.x), Math.floor(ally.z), 1, 1.5);
  return true;
}

/** A defender on a wall never leaves it. */
function wallTopStep(state: CourtState, unit: CourtUnit): void {
  useBigSkill(state, unit);
  const { topReach, topRange } = COURT_TUNING;
  // Close fighters get a fixed reach from the wall, whatever their own range; the others get
  // theirs multiplied.
  const reach = isClose(unit) ? topReach + 0.5 : unit.spec.range * topRange;
  const isNear = (other: CourtUnit): boolean => dist2(unit.x, unit.z, other.x, other.z) <= reach * reach;
  if (unit.spec.role === 'heal') {
    const isAlly = (ally: CourtUnit): boolean => ally !== unit && ally.side === 1 && isTarget(ally) && isNear(ally);
    const hurt = placed(state.u, mostWounded(state, isAlly));
    if (hurt) {
      heal(state, unit, hurt);
      return;
    }
  }
  const foe = placed(state.u, unit.tu);
  // The old target is kept while it is in reach, even if another comes nearer. The leash and the
  // regular looking around don't apply up here.
  if (!foe || !isTarget(foe) || !isNear(foe)) unit.tu = nearestFoe(state, unit, isNear);
  const target = placed(state.u, unit.tu);
  if (target) strike(state, unit, target);
}

function useBigSkill(state: CourtState, unit: CourtUnit): void {
  if (unit.ult === 0 && (unit.wantUlt || wantsBigSkill(state, unit))) castBigSkill(state, unit);
}

/** Heals, burns; false when there is nothing more to do for him in this step. */
function livesOn(state: CourtState, unit: CourtUnit): boolean {
  const { regen } = unit.spec;
  // regen is a share of full health per second: 0.02 of 5000 gives 100 a second, of which one step
  // brings SIEGE_DT.
  if (regen > 0 && unit.hp < unit.mx) unit.hp = Math.min(unit.mx, unit.hp + unit.mx * regen * SIEGE_DT);
  if (unit.burnT > state.t) {
    // Taken straight from his health and not through `hurt`, so his fall has to be reported here.
    unit.hp -= unit.burn * SIEGE_DT;
    if (unit.hp <= 0) {
      fell(state, unit);
      return false;
    }
  }
  // Asked last, so that a stunned unit still heals and burns.
  return unit.stun <= state.t;
}

function chase(state: CourtState, unit: CourtUnit, foe: CourtUnit): void {
  const { range } = unit.spec;
  if (distToUnit(state, unit, foe) <= range + GRACE) {
    strike(state, unit, foe);
    return;
  }
  // Cleared before the move, so that a wall found there afterwards comes from this very move and
  // not from an earlier path.
  unit.wb = -1;
  moveUnit(state, unit, Math.floor(foe.x), Math.floor(foe.z), 1, range);
  // Sometimes the quickest way to him is through a wall.
  const bar = placed(state.b, unit.wb);
  if (bar) strike(state, unit, undefined, bar);
}

function besiege(state: CourtState, unit: CourtUnit, b: CourtBuilding): void {
  const { range } = unit.spec;
  const bar = placed(state.b, unit.wb);
  // A wall that has fallen is forgotten; one still standing but out of reach is kept, and he walks
  // on towards the building.
  if (!isStanding(bar)) unit.wb = -1;
  else if (distTo(unit, bar) <= range + GRACE) {
    strike(state, unit, undefined, bar);
    return;
  }
  // No grace here, unlike for the wall in his way: he keeps walking until the building is truly
  // within range.
  if (distTo(unit, b) <= range) strike(state, unit, undefined, b);
  else moveUnit(state, unit, b.x, b.z, b.s, range);
}

export function unitStep(state: CourtState, unit: CourtUnit): void {
  // livesOn changes health and so comes last: hidden units neither heal nor burn.
  if (!isActive(unit) || unit.hid || !livesOn(state, unit)) return;
  if (unit.spec.eng) {
    engineStep(state, unit);
    return;
  }
  if (unit.top >= 0) {
    wallTopStep(state, unit);
    return;
  }
  // Only attackers on foot go home, and only once their big skill is used. With a retreat share of
  // 0.25, one of 5000 health turns back below 1250.
  const spent = unit.side === 0 && !unit.back && unit.ult === 1 && !unit.spec.mech;
  if (spent && unit.hp < unit.mx * COURT_TUNING.retreat) turnBack(unit);
  if (unit.back) {
    retreat(state, unit);
    return;
  }
  useBigSkill(state, unit);
  // The count starts at 0, so a new unit looks around in its first turn, and then every 15th turn
  // or as soon as its target is no longer worth it.
  if (--unit.retgt <= 0 || !isStillAfter(state, unit)) {
    retarget(state, unit);
    unit.retgt = LOOK_AROUND;
  }
  if (unit.spec.role === 'heal' && healerStep(state, unit)) return;
  // A foe comes before the building; an attacker keeps his tb during the chase and can return to
  // it afterwards.
  const foe = placed(state.u, unit.tu);
  const b = placed(state.b, unit.tb);
  if (foe) chase(state, unit, foe);
  else if (b) besiege(state, unit, b);
  else if (unit.side === 1) moveUnit(state, unit, Math.floor(unit.px), Math.floor(unit.pz), 1, 0.3);
}
