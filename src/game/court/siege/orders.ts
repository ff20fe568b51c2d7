/*
 * Takes one order, finds its handler in ORDERS by its kind and reports whether it was accepted.
 * Handlers check everything before they write, so a refused order leaves the state as it was. Most
 * of them only set a wish, such as `aim`, `focus` or `wantUlt`, for the steps that follow to act
 * on.
 */
import { inStrip } from '../../../core/formulas/courtterrain';
import {
  COURT_SIDE,
  isScored,
  SIEGE_AIMS,
  SIEGE_FLAGS_MAX,
  SIEGE_GROUPS,
  T_ROCK,
} from '../../../core/tables/courtgrid';
import type { CourtEvent, CourtOrder } from '../../../core/types/siege';
import { hasCome, isActive, isBreakable, isStanding } from './damage';
import { undock } from './fall';
import { dropTargets, turnBack } from './targets';
import type { CourtBuilding, CourtState, CourtUnit } from './types';

/** What the attackers' lord can order. An order that doesn't fit the moment changes nothing. */

type Orders = { readonly [K in CourtOrder['k']]: (state: CourtState, order: Extract<CourtOrder, { k: K }>) => boolean };

/** Seconds until a group or an engine takes another target. */
const NEW_TARGET = 4;

/** Records come from outside: only whole numbers in range name something. */
const attacker = ({ u, nAtt }: CourtState, i: number): CourtUnit | undefined =>
  Number.isInteger(i) && i >= 0 && i < nAtt ? u[i] : undefined;
const building = ({ b }: CourtState, id: number): CourtBuilding | undefined => {
  // A whole number outside the list finds nothing by itself, so only fractions need the test.
  const found = Number.isInteger(id) ? b[id] : undefined;
  return isStanding(found) ? found : undefined;
};
const isGroup = (g: number): boolean => Number.isInteger(g) && g >= 0 && g < SIEGE_GROUPS;

const groupOf = ({ u }: CourtState, g: number): CourtUnit[] => u.filter(({ side, grp }) => side === 0 && grp === g);
const canTurnBack = (unit: CourtUnit): boolean => isActive(unit) && !unit.back && !unit.spec.eng;

const ORDERS: Orders = {
  drop(state, { u, x, z }) {
    const unit = attacker(state, u);
    if (!unit || unit.dep || unit.out || !Number.isInteger(x) || !Number.isInteger(z) || !inStrip(x, z)) return false;
    const cell = z * COURT_SIDE + x;
    // Stricter than spawnPlace: even a cell with a trap on it is refused, as any entry in `occ`
    // counts.
    if (state.terr[cell] === T_ROCK || state.occ[cell] !== -1) return false;
    unit.dep = true;
    unit.depT = state.t;
    unit.x = x + 0.5;
    unit.z = z + 0.5;
    return true;
  },
  focus(state, { g, b }) {
    const target = building(state, b);
    if (!isGroup(g) || !hasCome(state, state.focusCd[g] ?? 0) || !isBreakable(target)) return false;
    state.focus[g] = b;
    // Only an accepted order starts the wait: after one at 10, the next is refused until 14.
    state.focusCd[g] = state.t + NEW_TARGET;
    for (const unit of groupOf(state, g)) dropTargets(unit);
    return true;
  },
  flag(state, { b }) {
    const target = building(state, b);
    if (state.flags >= SIEGE_FLAGS_MAX || !target || !isScored(target.k) || target.flag) return false;
    target.flag = true;
    state.flags++;
    return true;
  },
  ult(state, { u }) {
    const unit = attacker(state, u);
    if (!unit || !isActive(unit) || unit.ult || unit.spec.eng) return false;
    // Notes the wish without marking it as used, so `ult` stays as it is here.
    unit.wantUlt = true;
    return true;
  },
  back(state, { u }) {
    const unit = attacker(state, u);
    if (!unit || !canTurnBack(unit)) return false;
    turnBack(unit);
    return true;
  },
  aim(state, { u, b }) {
    const unit = attacker(state, u);
    const target = building(state, b);
    // `dep` isn't asked, so an engine can be given its target before it is dropped.
    if (!unit?.spec.eng || unit.out || !hasCome(state, unit.aimCd) || !isBreakable(target)) return false;
    if (unit.spec.eng === 'tower' && target.sec < 0) return false;
    // A docked tower has to let go first, since siegeTowerStep does nothing while `dkS` names a
    // section.
    const docked = state.sec[unit.dkS];
    if (docked) undock(state, docked);
    unit.aim = b;
    unit.tb = b;
    unit.tu = -1;
    // Makes engineStep choose again in its next step, where `aim` goes first.
    unit.retgt = 0;
    unit.dkT = -1;
    unit.aimCd = state.t + NEW_TARGET;
    return true;
  },
  pri(state, { g, p }) {
    if (!isGroup(g) || !SIEGE_AIMS.includes(p)) return false;
    state.gpri[g] = p;
    for (const unit of groupOf(state, g)) {
      unit.pri = p;
      dropTargets(unit);
    }
    return true;
  },
  retreat(state) {
    // Heroes hold the first `nHero` places; those who can't turn back are left out, and with
    // nobody left the order is refused.
    const heroes = state.u.filter((unit) => unit.i < state.nHero && canTurnBack(unit));
    for (const unit of heroes) turnBack(unit);
    return heroes.length > 0;
  },
  end(state) {
    state.end = 'quit';
    return true;
  },
};

/** Carries one out; false when it was refused. */
export function applyOrder(state: CourtState, event: CourtEvent): boolean {
  // Names that every object inherits, such as `toString`, would otherwise pass for an order.
  if (!Object.hasOwn(ORDERS, event.k)) return false;
  // The compiler can't tie the kind of an event to the handler of that kind, hence the cast.
  const order = ORDERS[event.k] as (state: CourtState, order: CourtOrder) => boolean;
  return order(state, event);
}
