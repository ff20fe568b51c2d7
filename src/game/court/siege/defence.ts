/*
 * Once a step, defenceStep gathers the active attackers from the front of `state.u` and hands that
 * one list to each stage in a fixed order, from spotting to the towers. Spotting comes first so
 * that a scout's find takes the surprise out of ambushes and traps. The list isn't renewed in
 * between, so strike and stonePulse ask isActive again about foes who fell earlier in the step.
 * Soldiers who come out are added behind the attackers and never enter the list.
 */
import { squareDist } from '../../../core/formulas/courtterrain';
import { dist2 } from '../../../core/math';
import {
  BOND_PULSE,
  COURT_SIDE,
  COURT_TRAPS,
  COURT_TUNING,
  type CourtTrap,
  isTower,
  isTrap,
  TRAP_SCOUTS,
} from '../../../core/tables/courtgrid';
import { hasCome, hurt, isActive } from './damage';
import { reveal, spawnPlace } from './fall';
import { SLOWED, soldierSpec } from './specs';
import { newUnit } from './state';
import { distTo } from './targets';
import { towerFire } from './towers';
import type { CourtBuilding, CourtState, CourtUnit } from './types';

/** What a court does by itself: ambushes, traps, fires, barracks, the stone and the towers. */

const SCOUT_R = 4;
const AMBUSH_R = 3;
const ALARM_R = 6;
/** Traps whose blast can be seen. */
const BLASTS: readonly string[] = ['spike', 'icetrap', 'barrel', 'bomb'];

// These are asked of every trap and tower in every step.
const within = ({ x, z }: CourtUnit, px: number, pz: number, r: number): boolean => dist2(x, z, px, pz) <= r * r;

function anyWithin(foes: readonly CourtUnit[], x: number, z: number, r: number): boolean {
  for (const foe of foes) if (isActive(foe) && within(foe, x, z, r)) return true;
  return false;
}

/**
 * Compares whole cells, not distances: a trap at x 5, z 7 is stepped on at 5.9, 7.2 but no longer
 * at 6, 7.2.
 */
function anyOn(foes: readonly CourtUnit[], { x, z }: CourtBuilding): boolean {
  for (const foe of foes) if (isActive(foe) && Math.floor(foe.x) === x && Math.floor(foe.z) === z) return true;
  return false;
}

/**
 * Unlike anyWithin it doesn't ask isActive: ambush runs before any blow has fallen, and stonePulse
 * filters afterwards.
 */
function anyBeside(foes: readonly CourtUnit[], b: CourtBuilding, r: number): boolean {
  for (const foe of foes) if (distTo(foe, b) <= r) return true;
  return false;
}

function spot(state: CourtState, foes: readonly CourtUnit[]): void {
  for (const scout of foes) {
    if (!TRAP_SCOUTS.includes(scout.spec.cls)) continue;
    for (const b of state.b) {
      if (b.dead || b.seen || !isTrap(b.k) || !within(scout, b.cx, b.cz, SCOUT_R)) continue;
      b.seen = true;
      state.ver++;
    }
    for (const unit of state.u) {
      if (unit.hid !== 2 || !isActive(unit) || !within(scout, unit.x, unit.z, SCOUT_R)) continue;
      // Cleared here because reveal leaves `amb` alone when it is given no tower.
      unit.amb = false;
      reveal(state, unit);
    }
  }
}

function hostOf({ b }: CourtState, { i }: CourtUnit): CourtBuilding | undefined {
  for (const tower of b) if (tower.guard === i) return tower;
  return undefined;
}

function ambush(state: CourtState, foes: readonly CourtUnit[]): void {
  for (const unit of state.u) {
    if (unit.hid === 0 || !isActive(unit)) continue;
    if (unit.hid === 2) {
      if (anyWithin(foes, unit.x, unit.z, AMBUSH_R)) reveal(state, unit);
      continue;
    }
    // Whoever is left hides in a tower. Any damage to it brings him out, and so does a foe beside
    // it; without a host he just becomes visible where he is.
    const tower = hostOf(state, unit);
    if (!tower) unit.hid = 0;
    else if (tower.hp < tower.mx || anyBeside(foes, tower, AMBUSH_R)) reveal(state, unit, tower);
  }
}

/** Soldiers of nobody, side by side around the building that they come out of. */
function spawnSoldiers(
  state: CourtState,
  b: CourtBuilding,
  count: number,
  hp: number,
  atk: number,
  surprise = false,
): void {
  const mul = COURT_TUNING.levelMul(b.lv);
  for (let k = 0; k < count; k++) {
    // Every third free place: around a building one square wide with all 8 free, four soldiers
    // take places 0, 3, 6 and, as spawnPlace wraps, 9 % 8 = 1.
    const [x, z] = spawnPlace(state, b, 3 * k);
    const i = state.u.length;
    const spec = soldierSpec(i, state.ref.hp * hp * mul, state.ref.atk * atk * mul);
    const own = { npc: true, x, z, dep: true, depT: state.t, ult: 1, amb: surprise } as const;
    state.u.push(newUnit(i, 1, spec, own));
    state.fx.push({ k: 'spawn', u: i, b: b.id });
  }
}

// Traps

function arm(state: CourtState, b: CourtBuilding, fuse: number): void {
  // The moment of the blast; 0 stands for not lit, which springTraps and the chain of bombs both
  // rely on.
  b.arm = state.t + fuse;
  state.fx.push({ k: 'fuse', b: b.id });
}

/** Everybody in its radius; gives those whom it holds. */
function strike(state: CourtState, b: CourtBuilding, trap: CourtTrap, foes: readonly CourtUnit[]): number[] {
  const { r, dmg = 0, eng = 1, stun = 0, estun = 1, slow } = trap;
  const held: number[] = [];
  const blow = state.ref.hp * dmg * COURT_TUNING.levelMul(b.lv);
  for (const unit of foes) {
    if (!isActive(unit) || !within(unit, b.cx, b.cz, r)) continue;
    const engine = unit.spec.eng !== undefined;
    if (blow > 0) hurt(state, unit, blow * (engine ? eng : 1), -1);
    // The blow may have felled him, and the fallen are neither stunned, slowed nor held.
    if (!isActive(unit)) continue;
    if (stun > 0) {
      // A shorter stun doesn't cut a longer one: stunned until 10 and struck at 7 for 2, he stays
      // stunned until 10, not 9.
      unit.stun = Math.max(unit.stun, state.t + stun * (engine ? estun : 1));
      held.push(unit.i);
    }
    if (slow !== undefined) {
      unit.slow = state.t + SLOWED;
      unit.slowF = slow;
    }
  }
  return held;
}

function fireTrap(state: CourtState, b: CourtBuilding, foes: readonly CourtUnit[]): void {
  if (!isTrap(b.k)) return;
  const trap: CourtTrap = COURT_TRAPS[b.k];
  const { r, fire, fireT = 0, ghp, gatk = 0 } = trap;
  const { cx: x, cz: z } = b;
  const held = strike(state, b, trap, foes);
  if (fire) {
    const dps = state.ref.hp * fire * COURT_TUNING.levelMul(b.lv);
    // burn comes after springTraps in a step, so a fire laid here already catches those who stand
    // in it.
    state.fires.push({ x, z, r, dps, end: state.t + fireT, b: b.id });
  }
  b.dead = true;
  state.occ[b.z * COURT_SIDE + b.x] = -1;
  state.ver++;
  state.fx.push({ k: 'trap', b: b.id });
  if (BLASTS.includes(b.k)) state.fx.push({ k: 'boom', x, z, r });
  if (b.k === 'net' && held.length > 0) state.fx.push({ k: 'net', b: b.id, us: held });
  if (b.k === 'bomb') {
    for (const other of state.b) {
      const unlit = other.k === 'bomb' && !other.dead && other.arm === 0;
      // Neighbours are lit rather than fired, so fireTrap never calls itself. Those already lit
      // are passed over, or each blast nearby would put their fuse off again.
      if (unlit && dist2(x, z, other.cx, other.cz) <= r * r) arm(state, other, COURT_TUNING.chainFuse);
    }
  }
  if (ghp) spawnSoldiers(state, b, COURT_TUNING.lurkers(b.lv), ghp, gatk, !b.seen);
}

function springTraps(state: CourtState, foes: readonly CourtUnit[]): void {
  for (const b of state.b) {
    if (b.dead || !isTrap(b.k)) continue;
    if (b.arm > 0) {
      // Once lit, a trap goes off at its time even if everybody has left its reach by then.
      if (hasCome(state, b.arm)) fireTrap(state, b, foes);
      continue;
    }
    const { near, fuse }: CourtTrap = COURT_TRAPS[b.k];
    // Without `near` a trap waits for a foe on its own cell, otherwise for one within that
    // distance of its middle.
    if (near === undefined ? !anyOn(foes, b) : !anyWithin(foes, b.cx, b.cz, near)) continue;
    if (fuse) arm(state, b, fuse);
    else fireTrap(state, b, foes);
  }
}

const AFTERBURN = 1;

function burn(state: CourtState, foes: readonly CourtUnit[]): void {
  for (const { x, z, r, dps } of state.fires) {
    for (const unit of foes) {
      if (!within(unit, x, z, r)) continue;
      const heat = dps * (unit.spec.eng === 'ram' ? COURT_TUNING.fireRam : 1);
      // Fires don't add up: in two of 20 and 30 a unit burns at 30. A weaker fire lowers the value
      // only once the old burning is over.
      unit.burn = unit.burnT > state.t ? Math.max(unit.burn, heat) : heat;
      unit.burnT = Math.max(unit.burnT, state.t + AFTERBURN);
    }
  }
  if (state.fires.length === 0) return;
  // Sorted out after the burning, so a fire still burns in the step in which it ends.
  const left = state.fires.filter(({ end }) => !hasCome(state, end));
  if (left.length === state.fires.length) return;
  state.fires = left;
  state.ver++;
}

function alarm(state: CourtState, foes: readonly CourtUnit[]): void {
  for (const b of state.b) {
    if (b.k !== 'barracks' || b.dead || state.barrOn[b.id]) continue;
    if (!anyWithin(foes, b.cx, b.cz, ALARM_R)) continue;
    state.barrOn[b.id] = true;
    spawnSoldiers(state, b, COURT_TUNING.soldiers(b.lv), 1, COURT_TUNING.soldierAtk);
  }
}

const between = ([from, to]: readonly [number, number], share: number): number => from + (to - from) * share;

/** The City Stone lashes out at whoever comes close: the fuller it is, the farther and the harder. */
function stonePulse(state: CourtState, foes: readonly CourtUnit[]): void {
  const stone = state.b[state.stone];
  if (!stone || stone.dead || state.fill < 0 || !hasCome(state, stone.cd)) return;
  const { cd, r: reach, dmg } = COURT_TUNING.pulse;
  const r = between(reach, state.fill);
  if (!anyBeside(foes, stone, r)) return;
  const struck = foes.filter((foe) => isActive(foe) && squareDist(foe.x, foe.z, stone.x, stone.z, stone.s) <= r);
  if (struck.length === 0) return;
  // The wait begins only when somebody is struck; until then the stone stays ready.
  stone.cd = state.t + cd;
  const blow = state.ref.hp * between(dmg, state.fill) * (1 + BOND_PULSE * state.bond);
  for (const foe of struck) hurt(state, foe, blow, -1);
  state.fx.push({ k: 'pulse', b: stone.id, r, us: struck.map(({ i }) => i) });
}

export function defenceStep(state: CourtState): void {
  const foes: CourtUnit[] = [];
  for (let i = 0; i < state.nAtt; i++) {
    const unit = state.u[i];
    if (unit && isActive(unit)) foes.push(unit);
  }
  spot(state, foes);
  ambush(state, foes);
  springTraps(state, foes);
  burn(state, foes);
  alarm(state, foes);
  stonePulse(state, foes);
  for (const b of state.b) if (!b.dead && isTower(b.k) && hasCome(state, b.cd)) towerFire(state, b, foes);
}
