/*
 * Chooses whom a tower shoots and turns the shot into damage as a salvo, a lobbed shell, a chain
 * or a single hit. Direct shots hurt at once, while shells wait in the state until landShells
 * finds them due and strikes whoever stands there by then. Shells thrown by engines land through
 * the same code, but hit defenders and buildings instead of attackers.
 */
import { dist, dist2 } from '../../../core/math';
import {
  COURT_TOWER_STATS,
  COURT_TUNING,
  type CourtTowerKind,
  HILL_RANGE,
  isTower,
} from '../../../core/tables/courtgrid';
import { damageAround, engineFactor, hasCome, hurt, isActive, isTarget, towerFactor } from './damage';
import { SLOWED } from './specs';
import { distTo } from './targets';
import type { CourtBuilding, CourtShell, CourtState, CourtUnit } from './types';

/** Towers and what flies through the air. */

const BEFORE_ALL = -1e12;
/**
 * Added to the distance, so preferred targets still rank by nearness among themselves. BEFORE_ALL
 * replaces the distance, and equals there go by unit number.
 */
const BEFORE_MOST = -1e9;
/**
 * Measured from the unit struck last, not from the tower.
 */
const CHAIN_R = 2.5;
const BURNS = 3;

/**
 * The lowest score is shot first. For 'strong', one point of health outweighs 1000 cells: 5000
 * health at 5 cells scores -4999995. Such scores stay behind a taunt as long as health is below
 * 1e9.
 */
function scoreOf({ t }: CourtState, { cx, cz, pri }: CourtBuilding, { x, z, mx, taunt, spec }: CourtUnit): number {
  if (taunt > t) return BEFORE_ALL;
  const away = dist(x, z, cx, cz);
  if (pri === 'strong') return away - 1000 * mx;
  if (pri === 'heal' && spec.role === 'heal') return away + BEFORE_MOST;
  return pri === 'mech' && (spec.mech || spec.eng) ? away + BEFORE_MOST : away;
}

/** Whom the tower shoots first. */
function towerOrder(state: CourtState, b: CourtBuilding, list: readonly CourtUnit[]): CourtUnit[] {
  return list
    .map((unit) => ({ unit, place: scoreOf(state, b, unit) }))
    .sort((a, other) => a.place - other.place || a.unit.i - other.unit.i)
    .map(({ unit }) => unit);
}

interface Shot {
  readonly b: CourtBuilding;
  readonly kind: CourtTowerKind;
  readonly base: number;
  /**
   * Only those in range, and at least one; `foes` is the whole list, so that splash can reach
   * units the tower itself can't.
   */
  readonly order: readonly [CourtUnit, ...CourtUnit[]];
  readonly foes: readonly CourtUnit[];
}

const within = (a: CourtUnit, b: CourtUnit, r: number): boolean => dist2(a.x, a.z, b.x, b.z) <= r * r;

function hit(state: CourtState, { b, kind }: Shot, unit: CourtUnit, amount: number): void {
  state.fx.push({ k: 'shot', b: b.id, u: unit.i, tw: kind });
  hurt(state, unit, amount * towerFactor(unit, kind), -1);
}

function salvo(state: CourtState, shot: Shot): void {
  const { b, kind, base, order, foes } = shot;
  const { aoe = 0 } = COURT_TOWER_STATS[kind];
  // Missiles go round the targets in order: five missiles on two targets give the first three and
  // the second two.
  for (let k = 0; k < COURT_TUNING.salvo(b.lv); k++) {
    const unit = order[k % order.length] ?? order[0];
    // Neighbours take half of this amount, so the mech multiplier of the main target carries over
    // to them.
    const dealt = base * (unit.spec.mech ? COURT_TUNING.missileMech : 1);
    hit(state, shot, unit, dealt);
    for (const other of foes) {
      if (other !== unit && within(unit, other, aoe)) hurt(state, other, (dealt / 2) * towerFactor(other, kind), -1);
    }
  }
}

function chain(state: CourtState, shot: Shot, links: number): void {
  const { slow = 1 } = COURT_TOWER_STATS[shot.kind];
  const struck = new Set<CourtUnit>();
  let unit: CourtUnit | undefined = shot.order[0];
  for (let k = 0; k < links && unit; k++) {
    const from: CourtUnit = unit;
    struck.add(from);
    hit(state, shot, from, shot.base);
    from.slow = state.t + SLOWED;
    from.slowF = slow;
    unit = undefined;
    // Starts at the limit itself, so a unit exactly 2.5 away still counts. Of equally near ones
    // the first in the list is kept, and nobody is struck twice.
    let least = CHAIN_R * CHAIN_R;
    for (const other of shot.foes) {
      const away2 = dist2(from.x, from.z, other.x, other.z);
      if (struck.has(other) || !isActive(other) || away2 > least || (unit && away2 === least)) continue;
      least = away2;
      unit = other;
    }
  }
}

function single(state: CourtState, shot: Shot): void {
  const { b, kind, base, order, foes } = shot;
  const { burn = 0, aoe = 0 } = COURT_TOWER_STATS[kind];
  const [target] = order;
  hit(state, shot, target, base);
  if (!burn) return;
  // Damage a second, worked out apart from the blow.
  const heat = state.ref.hp * burn * COURT_TUNING.levelMul(b.lv) * state.tdm;
  // The target is at distance 0 from itself and so burns too. A new burn replaces the old one
  // instead of adding to it.
  for (const other of foes) {
    if (!within(target, other, aoe)) continue;
    const factor = towerFactor(other, kind);
    if (other !== target) hurt(state, other, (base / 2) * factor, -1);
    other.burn = heat * factor;
    other.burnT = state.t + BURNS;
  }
}

/**
 * Sets the cooldown but doesn't look at it, so the caller must ask whether the tower is ready.
 */
export function towerFire(state: CourtState, b: CourtBuilding, foes: readonly CourtUnit[]): void {
  const { k: kind } = b;
  if (!isTower(kind)) return;
  const { r, min = 0, dmg, cd, salvo: many, delay, chain: links, aoe = 1 } = COURT_TOWER_STATS[kind];
  const range = r * (b.hill ? HILL_RANGE : 1);
  const seen: CourtUnit[] = [];
  for (const unit of foes) {
    // Counted from about the edge: a tower of side 2 sees a unit 6 from its centre as 5 away.
    const away = dist(unit.x, unit.z, b.cx, b.cz) - b.s / 2;
    if (away <= range && away >= min && isActive(unit)) seen.push(unit);
  }
  // Leaves the cooldown alone, so the tower can shoot as soon as somebody comes into range.
  if (seen.length === 0) return;
  const [first, ...others] = towerOrder(state, b, seen);
  if (!first) return;
  const base = state.ref.hp * dmg * COURT_TUNING.levelMul(b.lv) * state.tdm;
  const shot: Shot = { b, kind, base, order: [first, ...others], foes };
  if (many) salvo(state, shot);
  else if (delay) {
    // The aim is fixed on where the target stands now; whoever walks on can get out from under it.
    const { x, z } = first;
    const land = state.t + delay;
    state.shells.push({ x, z, t: land, dmg: base, r: aoe });
    state.fx.push({ k: 'shell', b: b.id, x, z, land });
  } else if (links) chain(state, shot, links);
  else single(state, shot);
  b.cd = state.t + cd;
}

/** On the very building, not beside it. */
const ON_IT = 0.05;

function land(state: CourtState, { x, z, r, dmg, a, bd = 0 }: CourtShell): void {
  // Without a thrower it is a tower's shell and strikes attackers.
  const side = a === undefined ? 0 : 1;
  for (const unit of state.u) {
    if (unit.side !== side || !isTarget(unit) || dist2(x, z, unit.x, unit.z) > r * r) continue;
    const factor = a === undefined ? towerFactor(unit, 'catapult') : unit.top >= 0 ? COURT_TUNING.topCat : 1;
    hurt(state, unit, dmg * factor, a ?? -1);
  }
  if (a !== undefined) {
    // distTo reads only the position, so a bare point will do. With bd 400, a building under the
    // point takes 400 and others in reach 200, before engineFactor.
    const at = { x, z } as CourtUnit;
    damageAround(state, x, z, r, (b) => (distTo(at, b) <= ON_IT ? bd : bd / 2) * engineFactor(b));
  }
  state.fx.push({ k: 'boom', x, z, r });
}

export function landShells(state: CourtState): void {
  if (state.shells.length === 0) return;
  const due = state.shells.filter(({ t }) => hasCome(state, t));
  if (due.length === 0) return;
  // The due ones leave the list before they strike, so each lands once.
  state.shells = state.shells.filter(({ t }) => !hasCome(state, t));
  for (const shell of due) land(state, shell);
}
