import { inCourt } from '../../../core/formulas/courtterrain';
import { COURT_SIDE, COURT_TUNING, isTrap, T_ROCK } from '../../../core/tables/courtgrid';
import { isActive } from './damage';
import type { CourtBuilding, CourtSection, CourtState, CourtUnit } from './types';

/** What happens when things fall, and to those who were in, on or beside them. */

const isFree = ({ terr, occ, b }: CourtState, x: number, z: number): boolean => {
  if (!inCourt(x, z) || terr[z * COURT_SIDE + x] === T_ROCK) return false;
  const there = b[occ[z * COURT_SIDE + x] ?? -1];
  return !there || isTrap(there.k);
};

/** The k-th free place around a building, clockwise from its upper left corner; its middle when it is walled in. */
export function spawnPlace(
  state: CourtState,
  { x, z, s, cx, cz }: CourtBuilding,
  k: number,
): readonly [number, number] {
  const free: (readonly [number, number])[] = [];
  const look = (px: number, pz: number): void => {
    if (isFree(state, px, pz)) free.push([px + 0.5, pz + 0.5]);
  };
  for (let i = -1; i < s; i++) look(x + i, z - 1);
  for (let i = -1; i < s; i++) look(x + s, z + i);
  for (let i = s; i > -1; i--) look(x + i, z + s);
  for (let i = s; i > -1; i--) look(x - 1, z + i);
  return free[k % Math.max(1, free.length)] ?? [cx, cz];
}

/** A hidden defender springs out; out of a tower that has fallen he can only tumble. */
export function reveal(state: CourtState, unit: CourtUnit, tower?: CourtBuilding, fallen = false): void {
  unit.hid = 0;
  if (tower) {
    tower.guard = -1;
    [unit.x, unit.z] = spawnPlace(state, tower, 0);
    unit.px = unit.x;
    unit.pz = unit.z;
    unit.amb = !fallen;
    if (fallen) unit.stun = Math.max(unit.stun, state.t + COURT_TUNING.fallStun);
  }
  state.fx.push({ k: 'ambush', u: unit.i });
}

/** Takes a siege tower's bridge away. */
export function undock(state: CourtState, section: CourtSection): void {
  const tower = state.u[section.dock];
  if (!tower) return;
  section.dock = -1;
  section.bridge = -1;
  tower.dkS = -1;
  tower.dkT = -1;
  state.ver++;
  state.fx.push({ k: 'dock', u: tower.i, s: section.id, on: false });
}

function loseFocus({ focus }: CourtState, b: number): void {
  for (const [g, at] of focus.entries()) if (at === b) focus[g] = -1;
}

/** A wall comes down with those on it; they live, but it hurts. */
function collapse(state: CourtState, section: CourtSection): void {
  if (section.dead) return;
  section.dead = true;
  section.hp = 0;
  section.st = 3;
  undock(state, section);
  for (const piece of section.bs) {
    const b = state.b[piece];
    if (!b) continue;
    b.dead = true;
    b.hp = 0;
    const cell = b.z * COURT_SIDE + b.x;
    state.occ[cell] = -1;
    state.rub[cell] = 1;
    loseFocus(state, b.id);
    state.fx.push({ k: 'down', b: b.id });
  }
  state.ver++;
  state.fx.push({ k: 'sec', s: section.id, st: 4 });
  if (state.breach < 0) state.breach = state.t;
  for (const unit of state.u) {
    if (unit.top < 0 || !isActive(unit) || state.b[unit.top]?.sec !== section.id) continue;
    unit.top = -1;
    unit.hp = Math.max(1, unit.hp - unit.mx * COURT_TUNING.topFall);
    unit.stun = Math.max(unit.stun, state.t + COURT_TUNING.fallStun);
    state.fx.push({ k: 'fall', u: unit.i });
  }
}

function houseFalls(state: CourtState, b: CourtBuilding): void {
  b.dead = true;
  b.hp = 0;
  for (let z = b.z; z < b.z + b.s; z++) {
    for (let x = b.x; x < b.x + b.s; x++) state.occ[z * COURT_SIDE + x] = -1;
  }
  state.ver++;
  state.fx.push({ k: 'down', b: b.id });
  const guard = state.u[b.guard];
  if (guard && isActive(guard)) reveal(state, guard, b, true);
  loseFocus(state, b.id);
}

/** Everything that this step has broken comes down. */
export function collapseBroken(state: CourtState): void {
  for (const section of state.sec) {
    if (section.dock >= 0 && state.u[section.dock]?.out) undock(state, section);
  }
  for (const b of state.b) {
    if (b.dead || b.mx <= 0 || b.hp > 0 || isTrap(b.k)) continue;
    const section = state.sec[b.sec];
    if (section) collapse(state, section);
    else houseFalls(state, b);
  }
}
