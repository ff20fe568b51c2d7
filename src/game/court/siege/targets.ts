import { inCourt, squareDist } from '../../../core/formulas/courtterrain';
import { dist2 } from '../../../core/math';
import { COURT_SIDE, COURT_TUNING, isScored, isTower } from '../../../core/tables/courtgrid';
import type { CourtAim } from '../../../core/types/siege';
import { isActive, isStanding, isTarget, placed } from './damage';
import { BLOCKED, costField, openGround } from './paths';
import type { CourtBuilding, CourtState, CourtUnit } from './types';

/** Whom and what units go for. */

/** Grace on a reach, so that nobody stops a hair too far away. */
export const GRACE = 0.3;
/** Steps after which everybody looks around again. */
export const LOOK_AROUND = 15;
const SEEN_BY_GUARD = 5;
const SEEN_BY_ATTACKER = 3.5;
/** Seconds for which a hit is remembered. */
const GRUDGE = 2;

export const distTo = (unit: CourtUnit, b: CourtBuilding): number => squareDist(unit.x, unit.z, b.x, b.z, b.s);

/** To somebody, or to the piece of wall under his feet. */
export function distToUnit(state: CourtState, unit: CourtUnit, other: CourtUnit): number {
  const wall = placed(state.b, other.top);
  return wall ? distTo(unit, wall) : Math.sqrt(dist2(unit.x, unit.z, other.x, other.z));
}

const regionAt = (region: Int16Array, x: number, z: number): number =>
  inCourt(x, z) ? (region[Math.floor(z) * COURT_SIDE + Math.floor(x)] ?? 0) : 0;

/** Whether he can get at somebody without breaking a wall first. */
export function canEngage(state: CourtState, unit: CourtUnit, other: CourtUnit): boolean {
  if (distToUnit(state, unit, other) <= unit.spec.range + GRACE) return true;
  const region = openGround(state, unit.side === 0 ? 0 : 1);
  const here = regionAt(region, unit.x, unit.z);
  if (here === 0) return true;
  const { x, z } = other;
  if (other.top < 0) return regionAt(region, x, z) === here;
  return [
    regionAt(region, x + 1, z),
    regionAt(region, x - 1, z),
    regionAt(region, x, z + 1),
    regionAt(region, x, z - 1),
  ].includes(here);
}

const hitLately = (state: CourtState, { byU, byT }: CourtUnit, other: CourtUnit): boolean =>
  byU === other.i && state.t - byT <= GRUDGE;

/** The nearest of the other side whom `fits` lets through; of equals the first. */
export function nearestFoe(
  state: CourtState,
  unit: CourtUnit,
  fits: (foe: CourtUnit, away2: number) => boolean,
): number {
  let best = -1;
  let least = Number.POSITIVE_INFINITY;
  for (const foe of state.u) {
    if (foe.side === unit.side || !isTarget(foe)) continue;
    const away2 = dist2(unit.x, unit.z, foe.x, foe.z);
    if (away2 >= least || !fits(foe, away2)) continue;
    least = away2;
    best = foe.i;
  }
  return best;
}

const inLeash = ({ px, pz }: CourtUnit, { x, z }: CourtUnit): boolean =>
  dist2(px, pz, x, z) <= COURT_TUNING.leash * COURT_TUNING.leash;

/** Somebody could walk up to it, walls or not: now and then a house stands shut in between rocks. */
function canReach(state: CourtState, unit: CourtUnit, b: CourtBuilding): boolean {
  if (distTo(unit, b) <= unit.spec.range) return true;
  const [cost] = costField(state, 0);
  for (let i = 0; i < b.s; i++) {
    for (const [x, z] of [
      [b.x + i, b.z - 1],
      [b.x + i, b.z + b.s],
      [b.x - 1, b.z + i],
      [b.x + b.s, b.z + i],
    ] as const) {
      if (inCourt(x, z) && (cost[z * COURT_SIDE + x] ?? BLOCKED) < BLOCKED) return true;
    }
  }
  return false;
}

export function nearestBuilding(
  state: CourtState,
  unit: CourtUnit,
  fits: (b: CourtBuilding, away: number) => boolean,
): number {
  let best = -1;
  let least = Number.POSITIVE_INFINITY;
  for (const b of state.b) {
    if (b.dead) continue;
    const away = distTo(unit, b);
    if (away >= least || !fits(b, away)) continue;
    least = away;
    best = b.id;
  }
  return best;
}

const WANTED: Readonly<Record<CourtAim, (kind: string) => boolean>> = {
  tower: isTower,
  wall: (kind) => kind === 'wall' || kind === 'gate',
  hq: (kind) => kind === 'hq',
  near: isScored,
};

function pickBuilding(state: CourtState, unit: CourtUnit): number {
  const wanted = WANTED[unit.pri];
  const found = nearestBuilding(state, unit, (b) => wanted(b.k) && canReach(state, unit, b));
  return found >= 0 ? found : nearestBuilding(state, unit, (b) => isScored(b.k) && canReach(state, unit, b));
}

export function retarget(state: CourtState, unit: CourtUnit): void {
  unit.tu = -1;
  if (unit.side === 1) {
    unit.tb = -1;
    const seen2 = SEEN_BY_GUARD * SEEN_BY_GUARD;
    unit.tu = nearestFoe(
      state,
      unit,
      (foe, away2) => (away2 <= seen2 || hitLately(state, unit, foe)) && inLeash(unit, foe),
    );
    return;
  }
  const focus = state.focus[unit.grp] ?? -1;
  if (isStanding(placed(state.b, focus))) {
    if (unit.tb !== focus) unit.wb = -1;
    unit.tb = focus;
    return;
  }
  const seen2 = SEEN_BY_ATTACKER * SEEN_BY_ATTACKER;
  unit.tu = nearestFoe(
    state,
    unit,
    (foe, away2) => (away2 <= seen2 || hitLately(state, unit, foe)) && canEngage(state, unit, foe),
  );
  if (unit.tu >= 0 || isStanding(placed(state.b, unit.tb))) return;
  unit.tb = pickBuilding(state, unit);
  unit.wb = -1;
}

/** Whether what he is after is still worth it; whoever is after nothing has time. */
export function isStillAfter(state: CourtState, unit: CourtUnit): boolean {
  const foe = placed(state.u, unit.tu);
  if (foe) return isTarget(foe) && (unit.side === 0 || inLeash(unit, foe));
  return unit.tb < 0 || isStanding(placed(state.b, unit.tb));
}

/** The most wounded of those, by share of health; the first of equals, and -1 when all are whole. */
export function mostWounded(state: CourtState, fits: (unit: CourtUnit) => boolean): number {
  let best = -1;
  let least = 1;
  for (const unit of state.u) {
    const share = unit.hp / unit.mx;
    if (share >= least || !isActive(unit) || !fits(unit)) continue;
    least = share;
    best = unit.i;
  }
  return best;
}

export function dropTargets(unit: CourtUnit): void {
  unit.tb = -1;
  unit.tu = -1;
  unit.wb = -1;
  unit.retgt = 0;
}

export function turnBack(unit: CourtUnit): void {
  unit.back = true;
  dropTargets(unit);
}
