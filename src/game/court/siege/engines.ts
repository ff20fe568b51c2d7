/*
 * Runs one engine for one step: engineStep either leaves a siege tower to siegeTowerStep or finds
 * a target, then fires if it is in range and rolls closer if not. The target is a unit in `tu` or
 * a building in `tb`, each -1 when there is none, and a unit goes first. `retgt` counts down the
 * steps until the engine looks around again, while `aim` holds an ordered target that goes before
 * its own choice. A siege tower deals no blows; it docks at a wall and lays a bridge.
 */
import { dist } from '../../../core/math';
import {
  COURT_ENGINES,
  COURT_SIDE,
  COURT_TUNING,
  isScored,
  isTower,
  SIEGE_DOCK_TIME,
} from '../../../core/tables/courtgrid';
import {
  damageBuilding,
  engineFactor,
  hasCome,
  hurt,
  isActive,
  isStanding,
  isTarget,
  placed,
  rageFactor,
} from './damage';
import { moveEngine } from './move';
import { distTo, isStillAfter, LOOK_AROUND, nearestBuilding, nearestFoe } from './targets';
import type { CourtBuilding, CourtSection, CourtState, CourtUnit } from './types';

/** Siege engines: the catapult, the ram, the ballista and the siege tower. */

/** How near a ram or a siege tower comes to what it is at. */
const AT_FOOT = 1.3;

/**
 * A range of 0 in the table counts as none, so such an engine has to come to the foot of its
 * target.
 */
const rangeOf = ({ spec }: CourtUnit): number => (spec.eng ? COURT_ENGINES[spec.eng].r : 0) || AT_FOOT;

function largestTower(state: CourtState, unit: CourtUnit, least: number): number {
  let best: CourtBuilding | undefined;
  for (const b of state.b) {
    if (b.dead || !isTower(b.k) || distTo(unit, b) < least) continue;
    // Full health decides, not what is left of it; between equals the nearer one wins.
    if (!best || b.mx > best.mx || (b.mx === best.mx && distTo(unit, b) < distTo(unit, best))) best = b;
  }
  return best?.id ?? -1;
}

function pickEngineTarget(state: CourtState, unit: CourtUnit): void {
  const { eng } = unit.spec;
  unit.tu = -1;
  // An ordered target holds for as long as it stands; once it has fallen the order is forgotten
  // and the engine chooses for itself.
  if (unit.aim >= 0 && isStanding(state.b[unit.aim])) {
    unit.tb = unit.aim;
    return;
  }
  unit.aim = -1;
  const least = eng === 'cat' ? COURT_ENGINES.cat.min : 0;
  const nearest = (fits: (kind: string) => boolean): number =>
    nearestBuilding(state, unit, (b, away) => away >= least && b.k !== 'moat' && fits(b.k));
  const wall = (): number => nearest((kind) => kind === 'wall' || kind === 'gate');
  let found = -1;
  if (eng === 'bal') {
    // Foes up on a wall come before any building, and `tb` is emptied so that only one target is
    // set.
    unit.tu = nearestFoe(state, unit, ({ top }) => top >= 0);
    if (unit.tu >= 0) {
      unit.tb = -1;
      return;
    }
    found = largestTower(state, unit, least);
  } else if (eng === 'ram') {
    found = nearest((kind) => kind === 'gate');
    if (found < 0) found = wall();
  } else {
    found = wall();
    if (found < 0) found = nearest(isTower);
  }
  // The last resort for all kinds. If this finds nothing either, engineStep neither moves nor
  // fires.
  unit.tb = found >= 0 ? found : nearest(isScored);
}

function fireEngine(state: CourtState, unit: CourtUnit, b?: CourtBuilding, foe?: CourtUnit): void {
  const { eng, atk, cd } = unit.spec;
  if (!eng || !hasCome(state, unit.cd) || !(b || foe)) return;
  const { ud, bd } = COURT_ENGINES[eng];
  // Rage is read at the shot, so a shell in flight keeps it even if the rage ends before it lands.
  const power = atk * rageFactor(state, unit);
  if (eng === 'ram') {
    if (!b) return;
    unit.cd = state.t + cd;
    state.fx.push({ k: 'ram', u: unit.i, b: b.id });
    damageBuilding(state, b, power * bd * engineFactor(b));
    return;
  }
  unit.cd = state.t + cd;
  // The spot is fixed at the shot: a shell doesn't follow a foe who walks on.
  const x = b?.cx ?? foe?.x ?? 0;
  const z = b?.cz ?? foe?.z ?? 0;
  const land = state.t + (eng === 'cat' ? COURT_ENGINES.cat.delay : 0);
  state.fx.push({ k: 'fire', u: unit.i, b: b?.id ?? -1, v: foe?.i ?? -1, x, z, land });
  if (eng === 'cat') {
    state.shells.push({ x, z, t: land, dmg: power * ud, r: COURT_ENGINES.cat.aoe, a: unit.i, bd: power * bd });
  } else if (b) damageBuilding(state, b, power * bd * engineFactor(b));
  else if (foe) hurt(state, foe, power * ud * (foe.top >= 0 ? COURT_TUNING.topBal : 1), unit.i);
}

// The siege tower

const canDock = (section: CourtSection | undefined): section is CourtSection =>
  section !== undefined && !section.dead && !section.gate && section.dock < 0;

/**
 * Of 5 pieces the one at place 2, of 4 also place 2; an empty section has no middle.
 */
const middleOf = ({ b }: CourtState, { bs }: CourtSection): CourtBuilding | undefined =>
  b[bs[Math.floor(bs.length / 2)] ?? -1];

/** The wall with the most defenders on it, and of those the nearest. */
function pickWall(state: CourtState, unit: CourtUnit): number {
  const manned = state.sec.map(() => 0);
  for (const other of state.u) {
    const sec = placed(state.b, other.top)?.sec ?? -1;
    if (sec >= 0 && isActive(other)) manned[sec] = (manned[sec] ?? 0) + 1;
  }
  // Starts below 0 so that a wall with nobody on it can still be chosen.
  let best = -1;
  let most = -1;
  let least = 0;
  for (const section of state.sec) {
    const middle = canDock(section) && middleOf(state, section);
    if (!middle) continue;
    const men = manned[section.id] ?? 0;
    const away = distTo(unit, middle);
    // With 2 men at a distance of 10, 3 at 25 and 3 at 18, the last wins: men count first,
    // distance only between equals.
    if (men < most || (men === most && away >= least)) continue;
    best = middle.id;
    most = men;
    least = away;
  }
  return best;
}

const sectionAt = (state: CourtState, b: number): CourtSection | undefined =>
  placed(state.sec, placed(state.b, b)?.sec ?? -1);

function siegeTowerStep(state: CourtState, unit: CourtUnit): void {
  // A docked tower rests until undock sets `dkS` back to -1.
  if (unit.dkS >= 0) return;
  if (unit.aim >= 0 && !canDock(sectionAt(state, unit.aim))) unit.aim = -1;
  if (unit.aim >= 0) unit.tb = unit.aim;
  else if (--unit.retgt <= 0 || !canDock(sectionAt(state, unit.tb))) {
    unit.retgt = LOOK_AROUND;
    unit.tb = pickWall(state, unit);
  }
  const section = sectionAt(state, unit.tb);
  const middle = section && middleOf(state, section);
  if (!middle) return;
  if (distTo(unit, middle) > AT_FOOT) {
    // Having to move again cancels the docking, so the whole wait starts over at the next wall.
    unit.dkT = -1;
    moveEngine(state, unit, middle.x, middle.z, 1, 1);
  } else if (unit.dkT < 0) unit.dkT = state.t + SIEGE_DOCK_TIME;
  else if (hasCome(state, unit.dkT)) {
    // Section and tower name each other here, and undock has to clear both sides together.
    section.dock = unit.i;
    section.bridge = middle.z * COURT_SIDE + middle.x;
    unit.dkS = section.id;
    state.ver++;
    state.fx.push({ k: 'dock', u: unit.i, s: section.id, on: true });
  }
}

export function engineStep(state: CourtState, unit: CourtUnit): void {
  const { eng } = unit.spec;
  if (eng === 'tower') {
    siegeTowerStep(state, unit);
    return;
  }
  if (--unit.retgt <= 0 || !isStillAfter(state, unit)) {
    pickEngineTarget(state, unit);
    unit.retgt = LOOK_AROUND;
  }
  const range = rangeOf(unit);
  const foe = placed(state.u, unit.tu);
  const b = placed(state.b, unit.tb);
  if (foe && isTarget(foe)) {
    if (dist(unit.x, unit.z, foe.x, foe.z) <= range) fireEngine(state, unit, undefined, foe);
    else moveEngine(state, unit, Math.floor(foe.x), Math.floor(foe.z), 1, range);
  } else if (b) {
    if (distTo(unit, b) <= range) fireEngine(state, unit, b);
    else {
      moveEngine(state, unit, b.x, b.z, b.s, eng === 'ram' ? 1 : range);
      // Walled off from it, a ram begins with the wall.
      const bar = placed(state.b, unit.wb);
      // moveEngine clears `wb` before it looks for a way, so a bar seen here belongs to this very
      // step.
      if (eng === 'ram' && bar) fireEngine(state, unit, bar);
    }
  }
}
